/*
 * Edits FLAC files, whose tags may sit in a Vorbis comment, in picture blocks and in ID3 tags
 * around the stream. Reading prefers the comment and falls back to ID3v2, then ID3v1; an edit goes
 * to each of them that is there, so that no old value shows through. All metadata blocks except
 * padding are held in m_blocks and written back as one region, from m_blocksStart over
 * m_blocksSize bytes. Both numbers have to follow each save, or the next one would replace the
 * wrong bytes.
 */
#include "tags/VQTagLibPropertyFileFLAC.h"

#include <flacpicture.h>

#include <algorithm>
#include <stdexcept>

#include "tags/ID3v2Tag.h"
#include "tags/JoinBytes.h"
#include "tags/TagLibText.h"
#include "tags/TagPadding.h"

using TagLib::ByteVector;
using TagLib::String;
using TagLib::FLAC::Picture;

namespace {

// Only the types that need treatment are named; blocks of other types are kept and written back as
// they were.
enum BlockType : unsigned char { StreamInfo = 0, Padding = 1, Comment = 4, PictureBlock = 6 };
constexpr unsigned char lastBlockFlag = 0x80;
constexpr long blockHeadSize = 4;
// The size field of a block head has 24 bits.
constexpr unsigned largestBlock = 0xFFFFFF;
constexpr std::size_t mostBlocks = 10'000; // no song has that many

constexpr long longestJunk = 64 * 1024;

// Answers what the visitor does; true for bytes that are no picture.
bool visitPicture(const Picture& picture, const VQTagLibPropertyFile::ImageVisitor& visitor) {
    const ByteVector data = picture.data();
    VQTagLibPropertyImageAttributes attributes;
    attributes.width = picture.width();
    attributes.height = picture.height();
    attributes.type = picture.type();
    // The type is taken from the bytes, not from what the block claims.
    attributes.mimeType = VQImageMimeTypeOfData({data.data(), data.size()});
    attributes.title = VQTagLibStringToStdString(picture.description());
    return attributes.mimeType.empty() || visitor(data, attributes);
}

} // namespace

VQTagLibPropertyFileFLAC::VQTagLibPropertyFileFLAC(const std::string& path, unsigned openFlags)
    : VQTagLibPropertyFile(path, openFlags) {
    open();
}

VQTagFileError VQTagLibPropertyFileFLAC::openFile() {
    // Comes first because readBlocks starts its search for "fLaC" at the end of this tag.
    m_id3v2 = VQID3v2Block::read(m_stream, 0);
    m_id3v1 = VQID3v1Block::read(m_stream);
    return readBlocks() ? VQTagFileError::None : VQTagFileError::NotThisKind;
}

bool VQTagLibPropertyFileFLAC::readBlocks() {
    m_blocks.clear();
    m_comment = {};
    m_stream.seek(m_id3v2.size);
    const int mark = m_stream.readBlock(longestJunk).find("fLaC");
    if (mark < 0) return false;
    m_blocksStart = m_id3v2.size + mark + 4;

    long position = m_blocksStart;
    bool hasComment = false;
    for (bool isLast = false; !isLast;) {
        m_stream.seek(position);
        const ByteVector head = m_stream.readBlock(blockHeadSize);
        if (head.size() != blockHeadSize) return false;
        const unsigned size = head.toUInt(1u, 3u);
        isLast = head[0] & lastBlockFlag;
        Block block = {static_cast<unsigned char>(head[0] & ~lastBlockFlag), {}};
        position += blockHeadSize + size;
        // A block may not reach past the end of the file, and StreamInfo has to come first, even
        // before padding. writeBlocks relies on that when it inserts behind the first block.
        if (position > m_stream.length() || (m_blocks.empty() && block.type != StreamInfo)) return false;
        // Padding is dropped, but its bytes still count in m_blocksSize, which makes them free
        // space for the next save.
        if (block.type == Padding) continue;

        block.data = block.type == PictureBlock ? m_stream.readPicture(size) : m_stream.readBlock(size);
        block.data.resize(size, '\0'); // where a picture was not read to its end
        if (block.type == Comment) {
            // There should be one only.
            const VQXiphComment comment(block.data);
            m_comment = hasComment ? m_comment : comment;
            m_comment.merge(comment);
            // The first comment block keeps its place in the list; later ones are merged into
            // m_comment and not stored, so a save leaves a single one.
            if (std::exchange(hasComment, true)) continue;
        }
        if (m_blocks.size() == mostBlocks) return false;
        m_blocks.push_back(std::move(block));
    }
    m_blocksSize = position - m_blocksStart;
    return true;
}

void VQTagLibPropertyFileFLAC::writeBlocks() {
    const auto isComment = [](const Block& block) { return block.type == Comment; };
    // The list holds only the place of the comment; its content lives in m_comment and is rendered
    // here. A file without a comment block gets one at index 1, right behind StreamInfo, if there
    // is something to write.
    auto comment = std::find_if(m_blocks.begin(), m_blocks.end(), isComment);
    if (comment == m_blocks.end() && !m_comment.isEmpty())
        comment = m_blocks.insert(m_blocks.begin() + 1, {Comment, {}});
    if (comment != m_blocks.end()) comment->data = m_comment.render();

    std::vector<ByteVector> parts;
    long size = 0;
    const auto append = [&](unsigned char type, const ByteVector& data) {
        // A larger size would spill into the type byte of the head. The exception ends in
        // saveChange, which restores the file's state.
        if (data.size() > largestBlock) throw std::length_error("Too large for a FLAC file");
        parts.push_back(ByteVector::fromUInt(unsigned(type) << 24 | data.size()));
        parts.push_back(data);
        size += blockHeadSize + data.size();
    };
    for (const Block& block : m_blocks) append(block.type, block.data);

    // Filling the old region exactly spares moving the audio. With 5000 bytes before and 4600 now,
    // 400 are left: a head of 4 and 396 zeros. If the rest is negative, too small for a head or
    // above the limit, padding of the standard size is added instead and the audio moves.
    const long rest = m_blocksSize - size;
    if (rest != 0) {
        const bool fits =
            rest >= blockHeadSize && rest - blockHeadSize <= VQTagPaddingLimit(m_stream.length());
        append(Padding, ByteVector(unsigned(fits ? rest - blockHeadSize : VQTagPadding), '\0'));
    }
    // Heads and data alternate in `parts`, so the last head is the second entry from the end. The
    // flag was removed from each type on reading and is set only here.
    ByteVector& lastHead = parts[parts.size() - 2];
    lastHead[0] = char(lastHead[0] | lastBlockFlag);
    const ByteVector bytes = VQJoinBytes(parts);
    m_stream.insert(bytes, m_blocksStart, m_blocksSize);
    m_blocksSize = bytes.size();
}

String VQTagLibPropertyFileFLAC::readValue(VQTagKey key) const {
    // Each further tag is asked only while the text is still empty.
    String text = readSavedValue(key, 0);
    if (text.isEmpty()) text = VQID3v2TagRead(*m_id3v2.tag, key);
    return text.isEmpty() && m_id3v1.tag ? VQGenericTagRead(*m_id3v1.tag, key) : text;
}

void VQTagLibPropertyFileFLAC::writeValue(VQTagKey key, const String& text) {
    // Clearing a value in the comment alone would let readValue find the old one in an ID3 tag.
    VQXiphTagWrite(m_comment, key, VQTagLibStringToStdString(text));
    VQID3v2TagWrite(*m_id3v2.tag, key, text);
    if (m_id3v1.tag) VQGenericTagWrite(*m_id3v1.tag, key, text);
}

String VQTagLibPropertyFileFLAC::readSavedValue(VQTagKey key, std::uint32_t) const {
    return VQTagLibStringFromUTF8(VQXiphTagRead(m_comment, key));
}

bool VQTagLibPropertyFileFLAC::hasPictureBlock() const {
    return std::any_of(m_blocks.begin(), m_blocks.end(),
                       [](const Block& block) { return block.type == PictureBlock; });
}

bool VQTagLibPropertyFileFLAC::hasImage() const {
    bool isFound = hasPictureBlock() || VQID3v2HasPicture(*m_id3v2.tag);
    // Answering false ends the search at the first picture.
    if (!isFound) m_comment.enumeratePictures([&](const Picture&) { return !(isFound = true); });
    return isFound;
}

void VQTagLibPropertyFileFLAC::enumerateImages(const ImageVisitor& visitor) const {
    bool isFound = false;
    // Notes whether a source delivered a picture, so that the next source is used only if none
    // did. Otherwise a cover stored in several tags would be listed more than once. Bytes that are
    // no picture do not count as found.
    const ImageVisitor counting = [&](const ByteVector& data,
                                      const VQTagLibPropertyImageAttributes& attributes) {
        isFound = true;
        return visitor(data, attributes);
    };
    for (const Block& block : m_blocks) {
        Picture picture;
        if (block.type == PictureBlock && picture.parse(block.data) && !visitPicture(picture, counting))
            return;
    }
    if (!isFound)
        m_comment.enumeratePictures([&](const Picture& picture) { return visitPicture(picture, counting); });
    if (!isFound) VQID3v2EnumeratePictures(*m_id3v2.tag, visitor);
}

void VQTagLibPropertyFileFLAC::writeImage(const ByteVector& data,
                                          const VQTagLibPropertyImageAttributes* attributes) {
    const auto isPicture = [](const Block& block) { return block.type == PictureBlock; };
    VQID3v2PictureSet(*m_id3v2.tag, data, attributes);
    if (data.isEmpty()) {
        m_blocks.erase(std::remove_if(m_blocks.begin(), m_blocks.end(), isPicture), m_blocks.end());
        return;
    }
    const std::string_view bytes(data.data(), data.size());
    const std::string mimeType = VQImageMimeTypeOfData(bytes);
    // Unknown bytes leave the picture blocks as they are.
    if (mimeType.empty()) return;

    auto block = std::find_if(m_blocks.begin(), m_blocks.end(), isPicture);
    if (block == m_blocks.end()) block = m_blocks.insert(block, {PictureBlock, {}});
    Picture picture;
    // A block that was just inserted is empty and cannot be parsed, so it starts as a front cover.
    if (!picture.parse(block->data)) picture.setType(Picture::FrontCover);
    // With the same bytes the stored size and color details stay, and only type, title and MIME
    // type may change. For new bytes a size that cannot be determined becomes 0.
    if (picture.data() != data) {
        const QSize size = VQImageSizeFromData(bytes);
        picture.setWidth(std::max(0, size.width()));
        picture.setHeight(std::max(0, size.height()));
        picture.setColorDepth(0);
        picture.setNumColors(0);
        picture.setData(data);
    }
    picture.setMimeType(mimeType);
    if (attributes) {
        // Type 0 keeps the type that the block already has.
        if (attributes->type != 0) picture.setType(Picture::Type(attributes->type));
        picture.setDescription(VQTagLibStringFromUTF8(attributes->title));
    }
    block->data = picture.render();
}

std::uint32_t VQTagLibPropertyFileFLAC::currentFormatFlags() const {
    std::uint32_t flags = VQTagFormat_FLACFile;
    if (hasPictureBlock() || !m_comment.isEmpty()) flags |= VQTagFormat_Vorbis;
    if (m_id3v1.size > 0 && m_id3v1.fieldCount() > 0) flags |= VQTagFormat_ID3v1;
    return m_id3v2.size > 0 ? flags | VQID3v2VersionFlags(*m_id3v2.tag) : flags;
}

int VQTagLibPropertyFileFLAC::tagFieldCount() const {
    // The tags usually repeat the same fields, so the largest count is taken and not the sum.
    // Picture blocks add 1 together, however many there are.
    return std::max({int(m_comment.names().size()) + hasPictureBlock(), m_id3v1.fieldCount(),
                     int(m_id3v2.tag->frameList().size())});
}

// The ID3 tags may be removed with this save.
void VQTagLibPropertyFileFLAC::fillComment() {
    for (const VQTagKey key :
         {VQTagKey_Title, VQTagKey_Artist, VQTagKey_Album, VQTagKey_Comment, VQTagKey_Genre, VQTagKey_Year})
        if (VQXiphTagRead(m_comment, key).empty())
            VQXiphTagWrite(m_comment, key, VQTagLibStringToStdString(readValue(key)));
}

void VQTagLibPropertyFileFLAC::fillID3v2() {
    // Copies over what readValue finds, comment first. Values that count as the same are skipped,
    // so that a full date in the ID3v2 tag is not cut to the year from the comment.
    for (std::uint32_t number = VQTagKey_First; number <= VQTagKey_Last; ++number) {
        const VQTagKey key = VQTagKey(number);
        const String value = readValue(key);
        if (!VQTagValueIsSame(value, VQID3v2TagRead(*m_id3v2.tag, key), key))
            VQID3v2TagWrite(*m_id3v2.tag, key, value);
    }
    VQTagLibPropertyImageAttributes attributes;
    // This calls readWhole, which would discard the edits if the file were still skimmed;
    // saveChange has already ended that.
    const ByteVector picture = VQTagLibPropertyFileReadFirstImage(*this, &attributes);
    VQID3v2PictureSet(*m_id3v2.tag, picture, &attributes);
}

bool VQTagLibPropertyFileFLAC::writeTags(std::uint32_t& flags) {
    // Flags of 0 mean the formats that the file has now.
    flags = VQTagFormatFlagsChooseID3v2(flags == 0 ? currentFormatFlags() : flags) | VQTagFormat_FLACFile |
            VQTagFormat_Vorbis;
    // Must run before the ID3 tags are filled or removed, since they may hold the only copy of
    // these values.
    fillComment();
    if (flags & VQTagFormat_ID3v2Written) {
        fillID3v2();
        VQID3v2PrepareForSave(*m_id3v2.tag, flags);
    }
    if (flags & VQTagFormat_ID3v1) m_id3v1.fill([&](VQTagKey key) { return readValue(key); });
    if (m_id3v1.fieldCount() == 0) flags &= ~VQTagFormat_ID3v1;
    if (m_comment.isEmpty() && !hasPictureBlock()) flags &= ~VQTagFormat_Vorbis;

    // From the end, so that every part stands where it was found.
    if (flags & VQTagFormat_ID3v1)
        m_id3v1.write(m_stream);
    else
        m_id3v1.remove(m_stream);
    writeBlocks();
    // Remembered before the tag is written, because writing changes its size. If it grows from
    // 1000 to 3000 bytes, the blocks start 2000 bytes later.
    const long oldSize = m_id3v2.size;
    if (flags & VQTagFormat_ID3v2Written)
        m_id3v2.write(m_stream, VQID3v2VersionOf(flags));
    else
        m_id3v2.remove(m_stream);
    m_blocksStart += m_id3v2.size - oldSize;
    return true;
}

bool VQTagLibPropertyFileFLAC::removeTags() {
    m_comment.removeAll();
    m_blocks.erase(std::remove_if(m_blocks.begin(), m_blocks.end(),
                                  [](const Block& block) { return block.type == PictureBlock; }),
                   m_blocks.end());
    m_id3v1.remove(m_stream);
    // Works from the end of the file to its start, so m_blocksStart is still right here. Removing
    // the ID3v2 tag then makes it outdated, which is why stripTags reads the file again.
    writeBlocks();
    m_id3v2.remove(m_stream);
    return true;
}
