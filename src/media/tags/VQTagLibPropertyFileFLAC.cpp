/*
 * Reads and rewrites the metadata blocks between the fLaC mark and the sound. openFile adds the
 * picture tag and an empty comment first, so they are m_parts[0] and m_parts[1]; readBlocks counts
 * on these places when it puts in the comments it finds. Pictures works straight on m_blocks, the
 * same list that readBlocks fills and writeBlocks turns back into bytes. When saving, writeParts
 * replaces the blocks, corrects the positions of the tags behind them and leaves those other tags
 * to the base class.
 */
#include "tags/VQTagLibPropertyFileFLAC.h"

#include <algorithm>

#include "tags/Bytes.h"
#include "tags/FLACPicture.h"
#include "tags/TagPadding.h"
#include "tags/XiphComment.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

enum BlockType : unsigned char { StreamInfo = 0, Padding = 1, Comment = 4, PictureBlock = 6 };
// Shares a byte with the type: 0x84 is a comment block that is also the last block.
constexpr unsigned char lastBlockFlag = 0x80;
constexpr long blockHeadSize = 4;
// The size in a block head has 24 bits.
constexpr unsigned largestBlock = 0xFFFFFF;
constexpr std::size_t mostBlocks = 10'000; // no song has that many

constexpr long longestJunk = 64 * 1024;

using Block = VQTagLibPropertyFileFLAC::Block;

// The pictures that stand in blocks of their own.
class Pictures final : public Tag {
  public:
    explicit Pictures(std::vector<Block>& blocks) : m_blocks(blocks) {}

    std::uint32_t format() const override { return TagFormat_Vorbis; }
    int fieldCount() const override {
        return int(std::count_if(m_blocks.begin(), m_blocks.end(), isPicture));
    }
    std::string read(VQTagKey) const override { return {}; }
    bool canHold(VQTagKey, const std::string&) const override { return false; }

    std::vector<TagPicture> pictures() const override {
        std::vector<TagPicture> pictures;
        for (std::size_t i = 0; i < m_blocks.size(); ++i) {
            auto found = isPicture(m_blocks[i]) ? FLACPicture::parse(m_blocks[i].data) : std::nullopt;
            if (!found || !found->canBeShown()) continue;
            // The index in m_blocks, by which storePicture finds the block again. It holds until a
            // block is inserted or erased.
            found->picture.place = int(i);
            pictures.push_back(std::move(found->picture));
        }
        return pictures;
    }
    bool canHoldPictures() const override { return true; }
    // Nothing to render here: the pictures are written from m_blocks by writeBlocks.
    ByteVector render(long, long) const override { return {}; }

  private:
    static bool isPicture(const Block& block) { return block.type == PictureBlock; }
    void store(VQTagKey, const std::string&) override {}
    void clear() override { std::erase_if(m_blocks, isPicture); }

    // An old picture with empty data is erased, one with data is changed in its place, and without
    // an old one a new block goes to the end.
    void storePicture(const TagPicture* old, const ByteVector& data,
                      const VQTagLibPropertyImageAttributes* attributes) override {
        if (old && data.isEmpty()) {
            m_blocks.erase(m_blocks.begin() + old->place);
            return;
        }
        if (!old) m_blocks.push_back({.type = PictureBlock});
        // Taken after the push_back, which may move all blocks and leave an earlier reference
        // dangling.
        Block& block = old ? m_blocks[std::size_t(old->place)] : m_blocks.back();
        // Starts from the fields already in the block; a new or unreadable one starts from a
        // default picture.
        FLACPicture picture = FLACPicture::parse(block.data).value_or(FLACPicture());
        picture.replace(data, attributes);
        block.data = picture.render();
        // Has to follow the data, because writeBlocks checks this number to refuse pictures that
        // are too large.
        block.sizeInHead = block.data.size();
    }

    std::vector<Block>& m_blocks;
};

} // namespace

VQTagLibPropertyFileFLAC::VQTagLibPropertyFileFLAC(const std::string& path, unsigned openFlags)
    : VQTagLibPropertyFile(path, openFlags) {
    open();
}

TagFileError VQTagLibPropertyFileFLAC::openFile() {
    add(std::make_unique<Pictures>(m_blocks));
    add(std::make_unique<XiphComment>());
    const long offset = addID3v2(0);
    addID3v1();
    if (!readBlocks(offset)) return TagFileError::NotThisKind;
    // The sound reaches from the end of the blocks to the last part, so this needs both the ID3v1
    // step and the values set by readBlocks.
    m_soundSize = m_parts.back().start - m_blocksStart - m_blocksSize;
    return TagFileError::None;
}

bool VQTagLibPropertyFileFLAC::readBlocks(long offset) {
    m_blocks.clear();
    m_stream.seek(offset);
    // Junk before the mark is passed over: with offset 0 and the mark at 100, the blocks start at
    // 104.
    const int mark = m_stream.readBlock(longestJunk).find("fLaC");
    if (mark < 0) return false;
    m_blocksStart = offset + mark + 4;

    long position = m_blocksStart;
    bool hasComment = false;
    for (bool isLast = false; !isLast;) {
        // Needed in every round, as endOfBlock and the reading of the data move the stream.
        m_stream.seek(position);
        const ByteVector head = m_stream.readBlock(blockHeadSize);
        if (head.size() != blockHeadSize || m_blocks.size() == mostBlocks) return false;
        isLast = head[0] & lastBlockFlag;
        // The bytes 84 00 01 00 give type 4, last block, size 256.
        Block block = {static_cast<unsigned char>(head[0] & ~lastBlockFlag), head.toUInt(1u, 3u), {}};
        const long start = position + blockHeadSize;
        const std::optional<long> end = endOfBlock(block, start, isLast);
        // The first block must be StreamInfo. This also keeps m_blocks from being empty later,
        // when writeBlocks inserts behind its first element.
        if (!end || *end > m_stream.length() || (m_blocks.empty() && block.type != StreamInfo)) return false;
        position = *end;
        // Padding is not kept, but position has passed it, so it counts in m_blocksSize and is
        // room that writeBlocks can use.
        if (block.type == Padding) continue;

        m_stream.seek(start);
        const auto size = unsigned(*end - start);
        block.data = block.type == PictureBlock ? m_stream.readPicture(size) : m_stream.readBlock(size);
        block.data.resize(size, '\0'); // where a picture was not read to its end
        if (block.type == Comment) {
            auto comment = std::make_unique<XiphComment>(block.data);
            // The tag is owned by m_parts; the pointer tells writeBlocks which block to render
            // from it. The first comment takes the place of the empty one at index 1, further ones
            // go in at index 2, before the ID3 tags.
            block.comment = comment.get();
            // There should be one only.
            if (std::exchange(hasComment, true))
                m_parts.insert(m_parts.begin() + 2, {std::move(comment), Part::Second});
            else
                m_parts[1].tag = std::move(comment);
        }
        m_blocks.push_back(std::move(block));
    }
    m_blocksSize = position - m_blocksStart;
    return true;
}

// Some programs write a wrong size in front of comments and pictures, and others read these by the lengths
// that they hold. Nothing when the block cannot be told from what follows.
std::optional<long> VQTagLibPropertyFileFLAC::endOfBlock(const Block& block, long start, bool isLast) {
    const long end = start + long(block.sizeInHead);
    if ((block.type != Comment && block.type != PictureBlock) || isBlockOrSound(end, isLast)) return end;
    const long ownEnd = start + ownSize(block, start);
    if (isBlockOrSound(ownEnd, isLast)) return ownEnd;
    // Neither end is followed by something known. With 100 in the head and 90 by its own lengths
    // the block ends at 100; with 120 by its own lengths there is no answer and the file is not
    // opened.
    return ownEnd <= end ? std::optional(end) : std::nullopt;
}

// Looks at four bytes: behind the last block they must start a frame, FF followed by F8 to FB,
// elsewhere a block head of type 1 to 6 whose data end within the file.
bool VQTagLibPropertyFileFLAC::isBlockOrSound(long position, bool isSound) {
    m_stream.seek(position);
    const ByteVector head = m_stream.readBlock(blockHeadSize);
    if (head.size() != blockHeadSize) return false;
    if (isSound) return head[0] == '\xFF' && (head[1] & 0xFC) == 0xF8;
    // A char may be signed, so 0x84 can arrive as a negative number; the second mask drops the
    // extended bits and leaves 4.
    const int type = head[0] & ~lastBlockFlag & 0xFF;
    return type != StreamInfo && type <= PictureBlock &&
           position + blockHeadSize + long(head.toUInt(1u, 3u)) <= m_stream.length();
}

// Adds up the lengths inside the block, little-endian in comments and big-endian in pictures. A
// picture with a MIME type of 10 bytes, no description and 1000 bytes of data gives 4 + 14 + 4 +
// 16 + 1004 = 1042.
long VQTagLibPropertyFileFLAC::ownSize(const Block& block, long start) {
    const bool isComment = block.type == Comment;
    long position = start;
    const auto nextNumber = [&] {
        m_stream.seek(position);
        position += 4;
        return long(m_stream.readBlock(4).toUInt(!isComment));
    };
    // The right side is evaluated first, so the step over the number itself is kept when the
    // length is added.
    const auto skipText = [&] { position += nextNumber(); };
    if (isComment) {
        skipText();
        // A damaged count can be in the billions; the end of the file stops the loop.
        for (long count = nextNumber(); count > 0 && position < m_stream.length(); --count) skipText();
        return position - start;
    }
    nextNumber();
    for (int text = 0; text < 2; ++text) skipText();
    for (int number = 0; number < 4; ++number) nextNumber();
    skipText();
    return position - start;
}

void VQTagLibPropertyFileFLAC::writeParts() {
    const auto isInBlocks = [](const Part& part) { return part.tag->format() == TagFormat_Vorbis; };
    const bool isChanged = std::any_of(m_parts.begin(), m_parts.end(), [&](const Part& part) {
        return isInBlocks(part) && part.tag->isChanged();
    });
    const long oldSize = m_blocksSize;
    if (isChanged) writeBlocks();
    // The base class must not write these again. Erasing frees their tags, so it comes after
    // writeBlocks, which still uses m_parts[1].
    std::erase_if(m_parts, isInBlocks);
    // If the blocks grow from 5000 to 6000 bytes, a tag at 900000 is now at 901000. Tags in front
    // of the blocks stay where they are.
    for (Part& part : m_parts)
        if (part.start > m_blocksStart) part.start += m_blocksSize - oldSize;
    VQTagLibPropertyFile::writeParts();
}

void VQTagLibPropertyFileFLAC::writeBlocks() {
    const Tag* comment = m_parts[1].tag.get();
    const auto isMain = [&](const Block& block) { return block.comment == comment; };
    // A comment that had no block gets one right behind StreamInfo. It is empty until the loop
    // below renders the changed tag into it.
    if (!comment->isEmpty() && std::none_of(m_blocks.begin(), m_blocks.end(), isMain))
        m_blocks.insert(m_blocks.begin() + 1, {Comment, 0, {}, comment});

    std::vector<ByteVector> parts;
    long size = 0;
    const auto append = [&](unsigned char type, unsigned sizeInHead, const ByteVector& data) {
        // The type is the top byte and the size the other three: a comment of 256 bytes gives 04
        // 00 01 00.
        parts.push_back(ByteVector::fromUInt(unsigned(type) << 24 | sizeInHead));
        parts.push_back(data);
        size += blockHeadSize + long(data.size());
    };
    for (Block& block : m_blocks) {
        if (block.comment && block.comment->isChanged()) {
            block.data = block.comment->render(0, 0);
            block.sizeInHead = block.data.size();
        }
        // Tests the number for the head, not the data. An untouched picture that is longer than
        // its head could say passes and keeps the old number.
        if (block.sizeInHead > largestBlock)
            throw FileError(block.type == PictureBlock
                                ? "A FLAC file takes no picture above 16 MB. Please choose a smaller one."
                                : "The tags are too large for a FLAC file.");
        // A wrong size is put right, as far as there is room for the right one.
        append(block.type, block.data.size() > largestBlock ? block.sizeInHead : block.data.size(),
               block.data);
    }

    // Leftover room becomes padding so that the sound need not move: 4200 new bytes in place of
    // 5000 leave 800, a head of 4 and 796 zeros. One to three bytes cannot hold a head; then, as
    // when the blocks have grown or too much would be left, padding of the usual size is added and
    // the sound moves.
    const long rest = m_blocksSize - size;
    if (rest != 0) {
        const bool fits = rest >= blockHeadSize && rest - blockHeadSize <= tagPaddingLimit(m_stream.length());
        const auto padding = unsigned(fits ? rest - blockHeadSize : tagPadding);
        append(Padding, padding, ByteVector(padding, '\0'));
    }
    // Heads and data alternate, so the last head is the second element from the end. The flag was
    // taken off all types when reading and is set here alone.
    ByteVector& lastHead = parts[parts.size() - 2];
    lastHead[0] = char(lastHead[0] | lastBlockFlag);
    const ByteVector bytes = joinBytes(parts);
    m_stream.insert(bytes, m_blocksStart, m_blocksSize);
    // writeParts compares this with the old size to move the parts behind.
    m_blocksSize = long(bytes.size());
}

} // namespace lorimel
