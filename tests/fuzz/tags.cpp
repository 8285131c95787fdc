/*
 * Runs the tag code on a real file in a temporary folder. Each input is written twice, because
 * editTitle changes the file and edit has to start from the raw bytes again. Input that cannot be
 * opened or saved is passed over; a broken promise aborts through check, which the fuzzer reports.
 */
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>

#include "memory-watch.h"
#include "tags/OtherReader.h"
#include "tags/TagFormats.h"
#include "tags/VQTagFile.h"
#include "tags/WholeFile.h"

using namespace lorimel;

// Opens a file of any bytes and gives it a new title: other programs find all the rest afterwards. Then reads
// and changes every field, saves and reads again.

namespace {

// Files may take this much memory for each of their bytes.
constexpr std::size_t memoryFactor = 16, memoryAtLeast = 8 * 1024 * 1024;

// Picks the extension by the first bytes, so that mutated input still reaches the reader of its
// format. Whatever is not recognized, even empty input, becomes mp3.
const char* extensionOf(std::string_view bytes) {
    if (bytes.starts_with("fLaC")) return "flac";
    if (bytes.starts_with("RIFF")) return "wav";
    if (bytes.starts_with("FORM")) return "aiff";
    if (bytes.substr(0, 16).find("ftyp") != bytes.npos || bytes.substr(0, 8).ends_with("moov")) return "m4a";
    return "mp3";
}

void editTitle(const std::string& path, std::uint8_t choice) {
    const OtherReader before(path);
    const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
    if (!file) return;
    // Between 1 and 511 letters, depending on the input.
    file->setTagValue(std::string(1 + choice * 2, 't'), VQTagKey_Title);
    if (!file->save()) return;
    const std::string missing = OtherReader(path).missing(before);
    check(missing.empty(), ("Another program no longer finds " + missing.substr(0, 100)).c_str());
}

void edit(const std::string& path, std::uint8_t choice) {
    const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
    if (!file) return;
    file->getimgSize();
    const auto& formats = file->tagFormatList();
    // Once as the file is, and once with other tags.
    for (const std::string& format : {file->tagFormat(), formats[choice % formats.size()]}) {
        const std::uint32_t flags = VQTagFormatFlagsFromText(format);
        for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
            file->setTagValue(file->getTagValue(VQTagKey(key)), VQTagKey(key));
        const std::string title(1 + choice * 20, 't');
        // Set after the loop, which would otherwise write the old title back over it.
        file->setTagValue(title, VQTagKey_Title);
        if (!file->save(flags)) return;
        // Opened anew, to see what is in the file and not what the object remembers.
        const auto saved = VQTagFile::createWithPath(path);
        check(saved && saved->getTagValue(VQTagKey_Title) == title, "A saved title is lost");
    }
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const std::string folder = [] {
        std::string path = std::filesystem::temp_directory_path() / "fuzz-tags-XXXXXX";
        return std::string(mkdtemp(path.data()));
    }();
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    const std::string path = folder + "/song." + extensionOf(bytes);
    // Taken from the input itself, so that a failure can be repeated.
    const std::uint8_t choice = size > 0 ? data[size / 2] : 0;
    const auto write = [&] { std::ofstream(path).write(bytes.data(), std::streamsize(size)); };
    write();
    editTitle(path, choice);
    write();

    // Resets the peak to the present amount, so only what edit adds is measured. An input of 1,000
    // bytes may take 8,388,608 + 16,000 bytes.
    const std::size_t before = most = allocated.load();
    edit(path, choice);
    check(most - before <= memoryAtLeast + memoryFactor * size, "Too much memory");
    VQTagLibRemoveAllTags(path);
    // Empties the folder, as the next input may have another extension.
    for (const auto& left : std::filesystem::directory_iterator(folder)) std::filesystem::remove(left);
    return 0;
}
