/*
 * Picks the class that handles a media file and runs the steps that all kinds share. A file is
 * matched by extension first and by content second, and the object is handed out only if its tags
 * could be read. Edits change the tags in memory; saveChange then lets the kind's class rewrite
 * the stream, commits it, and reads everything again if that fails. Files opened for reading are
 * skimmed at first, and readWhole ends that before anything needs complete data.
 */
#include "tags/VQTagLibPropertyFile.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <mutex>

#include "core/FileInfo.h"
#include "core/Path.h"
#include "filetypes/AudioFormat.h"
#include "tags/TagLibText.h"
#include "tags/TextHandlers.h"
#include "tags/VQTagLibPropertyFileAIFF.h"
#include "tags/VQTagLibPropertyFileFLAC.h"
#include "tags/VQTagLibPropertyFileMP3.h"
#include "tags/VQTagLibPropertyFileMP4.h"
#include "tags/VQTagLibPropertyFileWAV.h"

using TagLib::ByteVector;
using TagLib::String;

namespace {

struct FileType {
    VQAudioFormat format;
    std::string_view extensions; // each between blanks
    std::unique_ptr<VQTagLibPropertyFile> (*create)(const std::string& path, unsigned openFlags);
};

// Gives each class a plain function for the table, since the address of a constructor cannot be
// taken.
template <typename Kind>
std::unique_ptr<VQTagLibPropertyFile> create(const std::string& path, unsigned openFlags) {
    return std::make_unique<Kind>(path, openFlags);
}

constexpr FileType VQTagFileTypeTable[] = {
    {VQAudioFormat_AIFF, " aif aiff aifc ", create<VQTagLibPropertyFileAIFF>},
    {VQAudioFormat_FLAC, " flac fla ", create<VQTagLibPropertyFileFLAC>},
    {VQAudioFormat_MP3, " mp3 ", create<VQTagLibPropertyFileMP3>},
    {VQAudioFormat_MP4, " m4a m4b m4r m4v mp4 mov 3gp 3g2 m4p ", create<VQTagLibPropertyFileMP4>},
    {VQAudioFormat_WAV, " wav ", create<VQTagLibPropertyFileWAV>},
};

const FileType* typeOfExtension(std::string_view path) {
    std::string extension = VQFileExt::GetLowerExtension(path);
    extension.erase(0, extension.find_first_not_of('.'));
    if (extension.empty()) return nullptr;
    // The blanks on both sides make the match exact: " mp3 " is found in the table, while " mp "
    // is not, though "mp" is part of several entries.
    const std::string wanted = ' ' + extension + ' ';
    const auto* type =
        std::find_if(std::begin(VQTagFileTypeTable), std::end(VQTagFileTypeTable),
                     [&](const FileType& row) { return row.extensions.find(wanted) != row.extensions.npos; });
    return type == std::end(VQTagFileTypeTable) ? nullptr : type;
}

// Asks about the content alone first and brings in the extension only if that is not enough. Null
// also means that the content agrees with the name, since the class for that format has already
// failed. The exception is a file named as WAV or MP4 that begins with an ID3 tag: it is tried as
// MP3.
const FileType* typeOfContent(const std::string& path, VQAudioFormat formatByName) {
    VQFileHead head;
    VQAudioFormat format = VQAudioFormatOfFile(path, {}, &head);
    if (format == VQAudioFormat_Unknown)
        format = VQAudioFormatOfFile(path, VQFileExt::GetLowerExtension(path));
    // An MP3 stream under another name.
    if (format == formatByName && (format == VQAudioFormat_WAV || format == VQAudioFormat_MP4) &&
        head.kind == VQFileFormatMagickType_ID3)
        format = VQAudioFormat_MP3;
    if (format == formatByName) return nullptr;
    const auto* type = std::find_if(std::begin(VQTagFileTypeTable), std::end(VQTagFileTypeTable),
                                    [&](const FileType& row) { return row.format == format; });
    return type == std::end(VQTagFileTypeTable) ? nullptr : type;
}

std::unique_ptr<VQTagLibPropertyFile> createAs(const FileType* type, const std::string& path,
                                               unsigned openFlags) {
    std::unique_ptr<VQTagLibPropertyFile> file = type ? type->create(path, openFlags) : nullptr;
    return file && file->isOk() ? std::move(file) : nullptr;
}

} // namespace

// Cannot call `open` itself: openFile is virtual, and the derived part does not exist yet. m_error
// gets its first value there, so each derived constructor has to call it. The text handlers must
// be in place before that first read.
VQTagLibPropertyFile::VQTagLibPropertyFile(const std::string& path, unsigned openFlags)
    : m_stream(path, openFlags & ForWriting ? TagFileStream::ForWriting : TagFileStream::ForReading),
      m_openFlags(openFlags),
      m_path(path) {
    m_stream.setSkimming(!(openFlags & ForWriting));
    VQTagLibInstallTextHandlers();
}

// Runs again after skimming, after stripping and after a failed save, so openFile has to replace
// whatever an earlier run left behind. An exception from a damaged file ends as NotThisKind.
void VQTagLibPropertyFile::open() try {
    if (m_path.empty())
        m_error = VQTagFileError::NoPath;
    else if (m_stream.isOpen())
        m_error = openFile();
    else
        m_error = VQFileSystem::PathExists(m_path) ? VQTagFileError::NotThisKind : VQTagFileError::NoFile;
} catch (const std::exception&) {
    m_error = VQTagFileError::NotThisKind;
}

String VQTagLibPropertyFile::getValue(VQTagKey key) const {
    return isOk() ? readValue(key) : String();
}

void VQTagLibPropertyFile::setValue(VQTagKey key, const String& text) {
    if (!isOk() || isReadOnly()) return;
    // Has to come before the edit, because reading the file again would discard it. Once skimming
    // is off, further calls do nothing, so earlier edits stay.
    readWhole();
    writeValue(key, text);
}

void VQTagLibPropertyFile::setImage(const ByteVector& data,
                                    const VQTagLibPropertyImageAttributes* attributes) {
    if (!isOk() || isReadOnly()) return;
    readWhole();
    writeImage(data, attributes);
}

void VQTagLibPropertyFile::readWhole() {
    if (!m_stream.isSkimming()) return;
    m_stream.setSkimming(false);
    open();
}

void VQTagLibPropertyFile::updateValue(VQTagKey key, const String& text, std::uint32_t saveFlags) {
    if (!isOk()) return;
    // A value is gone only when no tag has it.
    const String stored = text.isEmpty() ? readValue(key) : readSavedValue(key, saveFlags);
    // A stored "2019-05-01" is left alone when the new text is "2019", which keeps the month and
    // day. If the save changes the tag's version, a text that is not empty is written even when it
    // is the same.
    if (VQTagValueIsSame(stored, text, key) && (text.isEmpty() || !changesVersion(saveFlags))) return;
    setValue(key, text);
}

bool VQTagLibPropertyFile::save(std::uint32_t flags, std::uint32_t* written) {
    // writeTags corrects `flags` through the reference, so `written` reports what was really
    // saved, and it stays untouched on failure.
    if (!saveChange([&] { return writeTags(flags); })) return false;
    if (written) *written = flags;
    return true;
}

bool VQTagLibPropertyFile::stripTags() {
    if (!saveChange([&] { return removeTags(); })) return false;
    // The tags in memory may still hold old values, so they are read again from the stripped file.
    open();
    return true;
}

bool VQTagLibPropertyFile::saveChange(const std::function<bool()>& change) {
    if (!isOk() || isReadOnly()) return false;
    // A picture that was only skimmed would otherwise be written back incomplete.
    readWhole();
    bool saved = false;
    try {
        saved = change() && commit();
    } catch (const std::exception&) {
    }
    if (!saved) {
        // The stream may be half changed by now. It is reopened first, then the tags are read from
        // it, which also drops edits that were not saved.
        m_stream.reopen();
        open();
    }
    return saved;
}

std::unique_ptr<VQTagLibPropertyFile> VQTagLibPropertyFileCreate(const std::string& path,
                                                                 unsigned openFlags) {
    const FileType* type = typeOfExtension(path);
    if (auto file = createAs(type, path, openFlags)) return file;
    // An unknown extension ends here; only VQTagLibPropertyFileCreateAny looks at the content of
    // such files.
    if (!type || !VQFileSystem::PathExists(path)) return nullptr;
    return createAs(typeOfContent(path, type->format), path, openFlags);
}

std::unique_ptr<VQTagLibPropertyFile> VQTagLibPropertyFileCreateAny(const std::string& path,
                                                                    unsigned openFlags) {
    if (VQTagFileIsSupportedExtension(path)) return VQTagLibPropertyFileCreate(path, openFlags);
    // With Unknown as the format by name, every format that is recognized counts as a difference
    // and is looked up in the table.
    return createAs(typeOfContent(path, VQAudioFormat_Unknown), path, openFlags);
}

bool VQTagFileIsSupportedExtension(std::string_view path) {
    return typeOfExtension(path) != nullptr;
}

ByteVector VQTagLibPropertyFileReadFirstImage(VQTagLibPropertyFile& file,
                                              VQTagLibPropertyImageAttributes* attributes) {
    // Without this a file opened for reading might yield only the beginning of the picture.
    // `attributes` keeps its old content when there is no picture.
    file.readWhole();
    ByteVector first;
    file.enumerateImages([&](const ByteVector& data, const VQTagLibPropertyImageAttributes& found) {
        first = data;
        if (attributes) *attributes = found;
        return false;
    });
    return first;
}
