/*
 * Reads a WAVE file's ID3v2 chunks and INFO lists as parts, merges them for each value and decides
 * which of the two kinds to write. openFile notes in m_isDamaged whether the chunks were not
 * whole. This makes formatsToWrite add ID3v2 to a plain INFO list and makes commit repair the file
 * instead of saving it the usual way.
 */
#include "tags/VQTagLibPropertyFileWAV.h"

#include <algorithm>

#include "audio/DecoderFactory.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "tags/TagText.h"
#include "text/TextEncoding.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

constexpr char infoType[] = "INFO";

bool isPlayable(const std::string& path) {
    const VQAudioDecoderRef decoder = VQAudioDecoderCanUseFFmpeg()
                                          ? VQAudioDecoderOpenFFmpeg(path)
                                          : VQAudioDecoderOpen(path, AudioDecoderFlag_NoFFmpeg);
    return decoder->status == MediaError_None;
}

// Some programs keep one byte of each character in an INFO list, whatever the script.
bool isSqueezed(const std::string& info, const std::string& original) {
    std::string squeezed;
    // The Cyrillic letter U+042F keeps its low byte 0x2F and becomes a slash.
    for (const QChar c : VQStringUTF8ToUTF16(original)) squeezed += char(c.unicode() & 0xFF);
    return !tagTextToLatin1(original) && info == decodeTagText(squeezed);
}

} // namespace

VQTagLibPropertyFileWAV::VQTagLibPropertyFileWAV(const std::string& path, unsigned openFlags)
    : RIFFPropertyFile(path, openFlags) {
    // By now m_isDamaged has its initial value, which openFile adds to.
    open();
}

TagFileError VQTagLibPropertyFileWAV::openFile() {
    m_chunks.emplace(m_stream, RIFFChunks::RIFF);
    if (m_chunks->type() != "WAVE") return TagFileError::NotThisKind;
    // Asked before makeWhole changes the chunks.
    m_isDamaged |= !m_chunks->isWhole(); // until it is saved
    m_chunks->makeWhole();

    addID3v2Chunks();
    Part::Role role = Part::Main;
    for (const RIFFChunks::Chunk& chunk : m_chunks->chunks()) {
        if (chunk.id != "LIST" || !m_chunks->startsWith(chunk, infoType)) continue;
        // Skips the four letters of the list type, which contentOf puts back.
        add(std::make_unique<RIFFInfo>(m_chunks->content(chunk).mid(4)), chunk.start, chunk.size, role);
        role = Part::Second;
    }
    // Without a list, an empty one stands in as the main part.
    if (role == Part::Main) add(std::make_unique<RIFFInfo>());
    return TagFileError::None;
}

std::string VQTagLibPropertyFileWAV::readValue(VQTagKey key) const {
    std::string info, id3v2;
    for (const Part& part : m_parts) {
        std::string& value = part.tag->format() == TagFormat_Info ? info : id3v2;
        // Within each kind the first part that has a value wins.
        if (value.empty()) value = part.tag->read(key);
    }
    // For these fields ID3v2 wins over INFO; for others INFO does, unless it is empty or squeezed.
    const bool isID3v2First = key == VQTagKey_Track || key == VQTagKey_Disc || key == VQTagKey_EncodedBy;
    if (id3v2.empty()) return info;
    return info.empty() || isID3v2First || isSqueezed(info, id3v2) ? id3v2 : info;
}

std::uint32_t VQTagLibPropertyFileWAV::formatsToWrite(std::uint32_t flags) {
    flags = chooseID3v2Format(flags);
    // With neither kind asked for, both are written.
    if (!(flags & (TagFormat_Info | TagFormat_ID3v2Written)))
        return flags | TagFormat_Info | TagFormat_ID3v24;
    // Of a damaged list not everything may have been read.
    if (!(flags & TagFormat_ID3v2Written) && (m_isDamaged || needsID3v2()))
        return tagFormatsWithID3v2(flags | (currentFormatFlags() & TagFormat_ID3v2Any));
    return flags;
}

// Whether there is something for which an INFO list has no place.
bool VQTagLibPropertyFileWAV::needsID3v2() {
    if (hasImage()) return true;
    for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
        if (!RIFFInfo().canHold(VQTagKey(key), readValue(VQTagKey(key)))) return true;
    return false;
}

ByteVector VQTagLibPropertyFileWAV::contentOf(const Part& part) {
    const ByteVector content = RIFFPropertyFile::contentOf(part);
    // Empty content stays empty, so that no list with a bare type comes out.
    return part.tag->format() == TagFormat_Info && !content.isEmpty() ? ByteVector(infoType) + content
                                                                      : content;
}

void VQTagLibPropertyFileWAV::commit() {
    if (!m_isDamaged) return m_stream.commit();
    constexpr std::uint64_t copiesThatMustFit = 5;
    const std::uint64_t room = VQVolumeFreeSpace(VQPath::GetFolderFromPath(path()));
    // A file of 100 MB needs 500 MB free.
    if (room < copiesThatMustFit * VQFileSizeOfPath(path()))
        throw FileError("The disk has too little room to repair the file.");
    m_stream.commitRepair(isPlayable);
    // Not reached if commitRepair throws, so the file still counts as damaged.
    m_isDamaged = false;
    m_wasRepaired = true;
}

} // namespace lorimel
