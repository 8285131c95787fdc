/*
 * Keeps the INFO list and the ID3v2 tag of a WAV file in memory and makes them agree when they are
 * saved. Reading picks one of the two for each key, and writing a value goes to both. Before a
 * save, equalizeTags copies the shown values into both tags, and only then may one of them be
 * dropped. A file found damaged at opening is remembered as such, which forces an ID3v2 tag on
 * saving and sends commit through a repair instead of a plain commit.
 */
#include "tags/VQTagLibPropertyFileWAV.h"

#include <algorithm>

#include "audio/DecoderFactory.h"
#include "core/FileInfo.h"
#include "core/Path.h"
#include "tags/ID3v2Tag.h"
#include "tags/TagLibText.h"
#include "tags/TextHandlers.h"

using TagLib::ByteVector;
using TagLib::String;

namespace {

constexpr char infoType[] = "INFO";

std::uint32_t savedFormats(std::uint32_t flags) {
    // When neither an INFO list nor an ID3v2 tag is asked for, both are written, the latter as
    // version 2.4.
    flags = VQTagFormatFlagsChooseID3v2(flags);
    constexpr std::uint32_t both = VQTagFormat_Info | VQTagFormat_ID3v24;
    return flags & (VQTagFormat_Info | VQTagFormat_ID3v2Written) ? flags : flags | both;
}

bool isPlayable(const std::string& path) {
    // Serves commit as the test that a repaired file can still be opened by a decoder.
    const VQAudioDecoderRef decoder = VQAudioDecoderCanUseFFmpeg()
                                          ? VQAudioDecoderOpenFFmpeg(path)
                                          : VQAudioDecoderOpen(path, VQAudioDecoderFlag_NoFFmpeg);
    return decoder->status == VQMediaError_None;
}

// Some programs keep one byte of each character in an INFO list, whatever the script.
bool isSqueezed(const String& info, const String& original) {
    // Latin-1 output keeps the low byte of each character, so U+0416 is left as 0x16. If decoding
    // such bytes gives exactly the INFO text, that text is a ruined copy of the original. Text
    // that fits into Latin-1 loses nothing and is never taken for one.
    return !original.isLatin1() && info == VQTagTextDecode(original.data(String::Latin1));
}

// Whether the tag has something for which there is no place in an INFO list.
bool needsID3v2(const TagLib::ID3v2::Tag& tag) {
    if (VQID3v2HasPicture(tag)) return true;
    for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
        if (!VQRIFFInfoHolds(VQTagKey(key)) && !VQID3v2TagRead(tag, VQTagKey(key)).isEmpty()) return true;
    return false;
}

} // namespace

VQTagLibPropertyFileWAV::VQTagLibPropertyFileWAV(const std::string& path, unsigned openFlags)
    : VQTagLibPropertyFile(path, openFlags) {
    open();
}

VQTagFileError VQTagLibPropertyFileWAV::openFile() {
    m_chunks.emplace(m_stream, VQRIFFChunks::RIFF);
    if (m_chunks->type() != "WAVE") return VQTagFileError::NotThisKind;
    // Has to be asked before makeWhole, which is there to end that very state.
    m_isDamaged = !m_chunks->isWhole();
    m_chunks->makeWhole();

    m_info = {};
    // A file may have several INFO lists, and all go into one. The first four bytes of each are
    // the list type and no field.
    for (const VQRIFFChunks::Chunk& chunk : m_chunks->chunks())
        if (isInfo(chunk)) m_info.merge(VQRIFFInfo(m_chunks->content(chunk).mid(4)));
    m_id3v2 = VQID3v2ReadChunk(*m_chunks);
    // Only after their fields were read above, and only in a damaged file.
    if (m_isDamaged)
        for (const char* id : {"LIST", "DISP"}) m_chunks->disable(id);
    return VQTagFileError::None;
}

bool VQTagLibPropertyFileWAV::isInfo(const VQRIFFChunks::Chunk& chunk) const {
    return chunk.id == "LIST" && m_chunks->startsWith(chunk, infoType);
}

String VQTagLibPropertyFileWAV::readInfo(VQTagKey key) const {
    return VQTagLibStringFromUTF8(VQRIFFInfoTagRead(m_info, key));
}

String VQTagLibPropertyFileWAV::readValue(VQTagKey key) const {
    const String info = readInfo(key), id3v2 = VQID3v2TagRead(*m_id3v2, key);
    // For these keys ID3v2 wins when both tags have a value. For others INFO wins, unless it is
    // empty or a squeezed copy of the ID3v2 text.
    const bool isID3v2First = key == VQTagKey_Track || key == VQTagKey_Disc || key == VQTagKey_EncodedBy;
    if (id3v2.isEmpty()) return info;
    return info.isEmpty() || isID3v2First || isSqueezed(info, id3v2) ? id3v2 : info;
}

void VQTagLibPropertyFileWAV::writeValue(VQTagKey key, const String& text) {
    VQID3v2TagWrite(*m_id3v2, key, text);
    writeInfo(key, text);
}

// Leaves "2019-05-01" alone where "2019" is shown of it.
void VQTagLibPropertyFileWAV::writeInfo(VQTagKey key, const String& text) {
    if (!VQTagValueIsSame(readInfo(key), text, key))
        VQRIFFInfoTagWrite(m_info, key, VQTagLibStringToStdString(text));
}

String VQTagLibPropertyFileWAV::readSavedValue(VQTagKey key, std::uint32_t saveFlags) const {
    // Tells what the file will hold after a save with these flags: ID3v2 answers if it gets
    // written, or if INFO has no place for the key. A value that only ID3v2 can hold makes
    // writeTags keep that tag anyway.
    const bool isID3v2 = savedFormats(saveFlags) & VQTagFormat_ID3v2Written || !VQRIFFInfoHolds(key);
    return isID3v2 ? VQID3v2TagRead(*m_id3v2, key) : readInfo(key);
}

bool VQTagLibPropertyFileWAV::changesVersion(std::uint32_t saveFlags) const {
    return savedFormats(saveFlags) & VQTagFormat_ID3v2Written && VQID3v2ChangesVersion(*m_id3v2, saveFlags);
}

bool VQTagLibPropertyFileWAV::hasImage() const {
    return VQID3v2HasPicture(*m_id3v2);
}

void VQTagLibPropertyFileWAV::enumerateImages(const ImageVisitor& visitor) const {
    VQID3v2EnumeratePictures(*m_id3v2, visitor);
}

void VQTagLibPropertyFileWAV::writeImage(const ByteVector& data,
                                         const VQTagLibPropertyImageAttributes* attributes) {
    VQID3v2PictureSet(*m_id3v2, data, attributes);
}

std::uint32_t VQTagLibPropertyFileWAV::currentFormatFlags() const {
    const std::uint32_t flags = VQTagFormat_WAVFile | VQID3v2VersionFlags(*m_id3v2);
    return m_info.isEmpty() ? flags : flags | VQTagFormat_Info;
}

int VQTagLibPropertyFileWAV::tagFieldCount() const {
    return std::max(int(m_id3v2->frameList().size()), m_info.fieldCount());
}

// What the file shows is what both tags say afterwards.
void VQTagLibPropertyFileWAV::equalizeTags() {
    // With "A" in INFO and "B" in ID3v2, a title is shown as "A", and ID3v2 gets "A" too. The
    // value is read before either tag is touched, because readValue looks at both. Keys without a
    // place in INFO are passed over and stay in ID3v2 alone. Values that already count as the same
    // are not rewritten.
    for (std::uint32_t number = VQTagKey_First; number <= VQTagKey_Last; ++number) {
        const VQTagKey key = VQTagKey(number);
        if (!VQRIFFInfoHolds(key)) continue;
        const String value = readValue(key);
        if (!VQTagValueIsSame(VQID3v2TagRead(*m_id3v2, key), value, key))
            VQID3v2TagWrite(*m_id3v2, key, value);
        writeInfo(key, value);
    }
}

bool VQTagLibPropertyFileWAV::writeTags(std::uint32_t& flags) {
    flags = savedFormats(flags) | VQTagFormat_WAVFile;
    // Of a damaged list not everything may have been read.
    if (!(flags & VQTagFormat_ID3v2Written) && (m_isDamaged || needsID3v2(*m_id3v2)))
        flags = VQTagFormatFlagsWithID3v2(flags | VQID3v2VersionFlags(*m_id3v2));
    // Must come before either tag is emptied below: a value that only the dropped tag had would be
    // lost otherwise.
    equalizeTags();

    if (flags & VQTagFormat_ID3v2Written)
        VQID3v2PrepareForSave(*m_id3v2, flags);
    else
        m_id3v2 = std::make_unique<TagLib::ID3v2::Tag>();
    if (!(flags & VQTagFormat_Info)) m_info = {};
    // An empty list is not written, so the flags must not report one.
    if (m_info.isEmpty()) flags &= ~VQTagFormat_Info;
    writeChunks(VQID3v2VersionOf(flags));
    return true;
}

bool VQTagLibPropertyFileWAV::removeTags() {
    m_id3v2 = std::make_unique<TagLib::ID3v2::Tag>();
    m_info = {};
    // Both tags are empty by now, so the version has no field to act on.
    writeChunks(VQID3v2Version::v4);
    return true;
}

// The list comes last, for it changes its size more often than the tag, which has room to grow.
void VQTagLibPropertyFileWAV::writeChunks(VQID3v2Version version) {
    VQID3v2WriteChunk(*m_chunks, *m_id3v2, version, m_stream.length());
    // Only lists of type INFO are matched. A LIST chunk of another type is not replaced.
    m_chunks->replace([&](const VQRIFFChunks::Chunk& chunk) { return isInfo(chunk); }, "LIST",
                      m_info.isEmpty() ? ByteVector() : ByteVector(infoType) + m_info.render());
}

bool VQTagLibPropertyFileWAV::commit() {
    // An undamaged file takes the plain way. For a damaged one there must be room for five times
    // its size, so 100 MB need 500 MB free, or nothing is committed. The damage mark is cleared
    // only by a repair that succeeds, so after a failure the next commit tries the repair again.
    if (!m_isDamaged) return m_stream.commit();
    constexpr std::uint64_t copiesThatMustFit = 5;
    const std::uint64_t room = VQVolumeFreeSpace(VQPath::GetFolderFromPath(path()));
    if (room < copiesThatMustFit * VQFileSizeOfPath(path())) return false;
    m_isDamaged = !m_stream.commitRepair(isPlayable);
    return !m_isDamaged;
}
