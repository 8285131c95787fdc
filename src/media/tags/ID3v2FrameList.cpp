/*
 * Reads a whole tag into a list of frames, lets callers find and change them, converts the list
 * between versions and renders it again. A reader walks from frame to frame and tests sizes by
 * what they lead to, since files may have wrong sizes, names or marks. Bytes that are no frames
 * can be kept and are then rendered along with the others. `read` sets the major version that
 * later lookups, changes and rendering go by. Frames of version 2.2 are held as those of 2.3 and
 * get their old names back only in `render`.
 */
#include "tags/ID3v2FrameList.h"

#include <id3v2header.h>
#include <id3v2synchdata.h>

#include <algorithm>
#include <cctype>
#include <cstdint>
#include <stdexcept>

#include "tags/Bytes.h"
#include "tags/TagPadding.h"
#include "text/Characters.h"

namespace lorimel {

using TagLib::ByteVector;
using TagLib::ID3v2::Header;
namespace SynchData = TagLib::ID3v2::SynchData;

namespace {

constexpr unsigned tagHeadSize = 10, frameHeadSize = 10;
constexpr long largestTag = 0x0FFFFFFF;

// The names since version 2.3 of the frames of version 2.2.
constexpr std::pair<std::string_view, std::string_view> newNames[] = {
    {"BUF", "RBUF"}, {"CNT", "PCNT"}, {"COM", "COMM"}, {"CRA", "AENC"}, {"EQU", "EQUA"}, {"ETC", "ETCO"},
    {"GEO", "GEOB"}, {"GP1", "GRP1"}, {"IPL", "IPLS"}, {"LNK", "LINK"}, {"MCI", "MCDI"}, {"MLL", "MLLT"},
    {"MVI", "MVIN"}, {"MVN", "MVNM"}, {"PCS", "PCST"}, {"PIC", "APIC"}, {"POP", "POPM"}, {"REV", "RVRB"},
    {"RVA", "RVAD"}, {"SLT", "SYLT"}, {"STC", "SYTC"}, {"TAL", "TALB"}, {"TBP", "TBPM"}, {"TCM", "TCOM"},
    {"TCO", "TCON"}, {"TCP", "TCMP"}, {"TCR", "TCOP"}, {"TCT", "TCAT"}, {"TDA", "TDAT"}, {"TDR", "TDRL"},
    {"TDS", "TDES"}, {"TDY", "TDLY"}, {"TEN", "TENC"}, {"TFT", "TFLT"}, {"TID", "TGID"}, {"TIM", "TIME"},
    {"TKE", "TKEY"}, {"TKW", "TKWD"}, {"TLA", "TLAN"}, {"TLE", "TLEN"}, {"TMT", "TMED"}, {"TOA", "TOPE"},
    {"TOF", "TOFN"}, {"TOL", "TOLY"}, {"TOR", "TORY"}, {"TOT", "TOAL"}, {"TP1", "TPE1"}, {"TP2", "TPE2"},
    {"TP3", "TPE3"}, {"TP4", "TPE4"}, {"TPA", "TPOS"}, {"TPB", "TPUB"}, {"TRC", "TSRC"}, {"TRD", "TRDA"},
    {"TRK", "TRCK"}, {"TS2", "TSO2"}, {"TSA", "TSOA"}, {"TSC", "TSOC"}, {"TSI", "TSIZ"}, {"TSP", "TSOP"},
    {"TSS", "TSSE"}, {"TST", "TSOT"}, {"TT1", "TIT1"}, {"TT2", "TIT2"}, {"TT3", "TIT3"}, {"TXT", "TEXT"},
    {"TXX", "TXXX"}, {"TYE", "TYER"}, {"UFI", "UFID"}, {"ULT", "USLT"}, {"WAF", "WOAF"}, {"WAR", "WOAR"},
    {"WAS", "WOAS"}, {"WCM", "WCOM"}, {"WCP", "WCOP"}, {"WFD", "WFED"}, {"WPB", "WPUB"}, {"WXX", "WXXX"},
};

const std::string_view* newNameOf(std::string_view name) {
    const auto* row = std::find_if(std::begin(newNames), std::end(newNames),
                                   [&](const auto& row) { return row.first == name; });
    return row == std::end(newNames) ? nullptr : &row->second;
}

// Pictures had a format of three letters.
ByteVector currentPicture(const ByteVector& old) {
    // The five bytes are the encoding, the three letters and the type. "JPG" becomes "image/jpeg"
    // and "PNG" becomes "image/png", each with a zero behind it. From the type on the bytes stay.
    if (old.size() < 5) return old;
    const std::string format = asLowerCase(viewOf(old.mid(1, 3)));
    return old.mid(0, 1) + ("image/" + (format == "jpg" ? "jpeg" : format)).c_str() + '\0' + old.mid(4);
}

ByteVector oldPicture(const ByteVector& current) {
    const int end = current.find('\0', 1);
    if (end < 0) return current;
    const std::string_view type = viewOf(current).substr(1, std::size_t(end) - 1);
    // "image/jpeg" gives "JPG" and "image/png" gives "PNG". Without a slash, `find` plus one wraps
    // around to 0 and the whole name is used. The result is cut or filled with spaces to three
    // bytes.
    std::string format(type == "image/jpeg" ? "jpg" : type.substr(type.find('/') + 1));
    format.resize(3, ' ');
    std::ranges::transform(format, format.begin(), [](unsigned char c) { return char(std::toupper(c)); });
    return current.mid(0, 1) + bytesOf(format) + current.mid(unsigned(end) + 1);
}

// As version 2.2 has it. What has no name there is left out.
void appendOldFrame(std::vector<ByteVector>& parts, const ID3v2Frame& frame) {
    constexpr unsigned largest = 0xFFFFFF;
    const auto row = std::ranges::find(newNames, frame.id(), [](const auto& row) { return row.second; });
    const std::string_view name = row == std::end(newNames) ? frame.id() : row->first;
    if (name.size() > 3) return;
    // This has a value: frames of a 2.2 tag are read without format flags, so `content` returns
    // their bytes as they are.
    ByteVector content = *frame.content(ID3v2Version::v3);
    if (frame.id() == "APIC") content = oldPicture(content);
    if (content.size() > largest) throw FileError("The tags are too large.");
    parts.push_back(bytesOf(name) + ByteVector::fromUInt(content.size()).mid(1));
    parts.push_back(content);
}

// Bytes that were unsynchronised never look like the beginning of sound.
bool canBeUnsynchronised(const ByteVector& bytes) {
    // Sound begins with eleven set bits. Unsynchronising would have turned FF FB into FF 00 FB, so
    // finding the pair shows that nothing was inserted.
    const auto isSound = [](char first, char second) { return first == '\xFF' && (second & 0xE0) == 0xE0; };
    return std::adjacent_find(bytes.begin(), bytes.end(), isSound) == bytes.end();
}

// `readAll` has to run first: `damaged`, `rest`, `position` and `end` then tell what it passed
// over and where it stopped. Positions count from behind the head of the tag.
class FrameReader {
  public:
    FrameReader(const Header& header, TagFileStream& file, long start, unsigned size,
                bool believesMark = true)
        : m_version(std::clamp(header.majorVersion(), 2u, 4u)),
          m_isUnsynchronised(believesMark && header.unsynchronisation()),
          m_file(file),
          m_start(start),
          m_size(size) {
        // Some programs mark tags whose bytes they have left as they were.
        if (m_isUnsynchronised && m_version < 4) {
            // This second reader takes the bytes as they stand and, as it ignores the mark, makes
            // no third one. It finds out how far the frames reach, so that sound behind them stays
            // out of the test. In 2.4 `readFrame` tests each frame by itself.
            FrameReader reader(header, file, start, size, false);
            reader.readAll();
            m_isUnsynchronised = canBeUnsynchronised(reader.bytes(0, reader.position()));
        }
        if (m_isUnsynchronised && m_version < 4) {
            // The sizes of frames in these versions count decoded bytes, so the tag is decoded as
            // a whole, and `m_size` and `m_position` count decoded bytes as well.
            m_decoded = SynchData::decode(bytes(0, size));
            m_size = m_decoded.size();
        }
        if (header.extendedHeader() && m_version > 2) skipExtendedHeader();
    }

    std::vector<ID3v2Frame> readAll() {
        // A frame of a few bytes takes a hundred times as much memory.
        const std::size_t mostFrames = 5'000 + m_size / 64;
        std::vector<ID3v2Frame> frames;
        // A head with no byte behind it is left out. The comparison also keeps `m_size -
        // m_position - headSize()` in the methods below from wrapping around.
        while (m_position + headSize() < m_size) {
            const std::string head = shortBytes(m_position, headSize());
            const Step step = this->step(head);
            if (!step.isPossible) break;
            if (frames.size() == mostFrames) throw std::length_error("Too many frames");
            // Bytes under a damaged name are kept together with their head. Frames without content
            // are passed over and dropped. Each step is at least a head long, so the loop ends.
            if (!step.isFrame)
                m_damaged.append(bytes(m_position, step.end - m_position));
            else if (const unsigned start = m_position + headSize(); start < step.end)
                readFrame(frames, head, start, step.end - start);
            m_position = step.end;
        }
        return frames;
    }

    // Between the frames.
    const ByteVector& damaged() const { return m_damaged; }
    // Behind the frames, up to the last byte that is not zero.
    ByteVector rest() const {
        const ByteVector bytes = this->bytes(m_position, m_size - m_position);
        return bytes.mid(0, unsigned(viewOf(bytes).find_last_not_of('\0') + 1));
    }
    unsigned position() const { return m_position; }
    // Where the frames end in the file.
    long end() const {
        if (m_decoded.isEmpty()) return m_start + m_position;
        long end = m_start;
        m_file.seek(m_start);
        char last = 0;
        ByteVector block;
        for (unsigned count = 0; count < m_position && !(block = m_file.readBlock(4096)).isEmpty();) {
            for (const char byte : block) {
                if (count == m_position) break;
                // The zero behind an FF is not counted, as decoding takes it out, but it moves
                // `end` on: FF 00 E0 in the file counts as two bytes and takes three.
                count += last != '\xFF' || byte != 0;
                last = byte;
                ++end;
            }
        }
        return end;
    }

  private:
    unsigned headSize() const { return m_version == 2 ? 6 : frameHeadSize; }

    // Fewer at the end of the tag.
    ByteVector bytes(unsigned position, unsigned length, bool isPicture = false) const {
        if (!m_decoded.isEmpty()) return m_decoded.mid(position, length);
        if (position >= m_size) return {};
        m_file.seek(m_start + position);
        length = std::min(length, m_size - position);
        return isPicture ? m_file.readPicture(length) : m_file.readBlock(length);
    }

    // These need no memory of their own.
    std::string shortBytes(unsigned position, unsigned length) const {
        if (position >= m_size) return {};
        length = std::min(length, m_size - position);
        if (!m_decoded.isEmpty()) return std::string(viewOf(m_decoded).substr(position, length));
        std::string bytes(length, '\0');
        m_file.read(m_start + position, bytes.data(), length);
        return bytes;
    }

    // From version 2.3 on a zero may stand in place of the fourth letter if the other three are an
    // old name: "TT2" and a zero passes, and `readFrame` turns it into TIT2.
    bool isFrameId(std::string_view bytes) const {
        const auto isIdByte = [](char byte) {
            return (byte >= 'A' && byte <= 'Z') || (byte >= '0' && byte <= '9');
        };
        return bytes.size() >= 4 && std::all_of(bytes.begin(), bytes.begin() + 3, isIdByte) &&
               (m_version == 2 || isIdByte(bytes[3]) || (bytes[3] == 0 && newNameOf({bytes.data(), 3})));
    }
    // Texts in capital letters look like names, but are followed by no size.
    bool isFrameAt(unsigned position) const {
        // The byte tested is the highest one of the size. In a 2.3 tag the text "CHORUS" has "U"
        // there, which is 85 and would mean a frame of more than a gigabyte. The cast keeps bytes
        // from 128 on from looking negative.
        const std::string head = shortBytes(position, headSize());
        const int sizeAt = m_version == 2 ? 3 : 4;
        return head.size() == headSize() && isFrameId(head) && static_cast<unsigned char>(head[sizeAt]) < ' ';
    }

    // Its size counts itself since version 2.4, and not everybody knows that. A long one is none: the flag is
    // damaged.
    void skipExtendedHeader() {
        constexpr std::uint32_t longest = 32;
        const ByteVector start = bytes(0, 4);
        if (start.size() < 4) return;
        const std::uint32_t size = m_version == 3 ? start.toUInt() : SynchData::toUInt(start);
        if (size > longest) return;
        // A size of 6 means 10 bytes in 2.3 and 6 in 2.4. The other reading wins only if it leads
        // to a frame and the usual one does not.
        const unsigned usual = m_version == 3 ? size + 4 : size, other = m_version == 3 ? size : size + 4;
        m_position = std::min(m_size, !isFrameAt(usual) && isFrameAt(other) ? other : usual);
    }

    // With 7 bits of each byte, 00 00 02 01 is 257; with 8 it is 513. The mask also removes the
    // sign that a `char` may have.
    static std::uint32_t number(std::string_view bytes, int bitsOfEach = 8) {
        std::uint32_t number = 0;
        for (const char byte : bytes) number = number << bitsOfEach | (byte & ((1 << bitsOfEach) - 1));
        return number;
    }
    std::uint32_t usualSize(std::string_view head) const {
        return m_version == 2 ? number(head.substr(3, 3)) : number(head.substr(4, 4), m_version == 3 ? 8 : 7);
    }

    // Some programs write plain sizes into tags of version 2.4, too. They differ from 128 on, and one with a
    // high bit is nothing else. Where such a one leads nowhere, others do not agree on it.
    std::uint32_t frameSize(std::string_view head) const {
        const std::uint32_t usual = usualSize(head), plain = number(head.substr(4, 4));
        if (m_version < 4 || plain < 128) return usual;
        const bool isPlain = plain & 0x80808080;
        // The likelier size is tried first. With `m_size` as the second argument, free room has to
        // reach to the end of the tag, a stricter test than the four zeros that are usually
        // enough.
        for (const std::uint32_t size : {isPlain ? plain : usual, isPlain ? usual : plain})
            if (isEndOfFrame(size, m_size)) return size;
        // The frame behind it may be damaged, but for its name.
        const auto leadsToName = [&](std::uint32_t size) {
            return size < m_size && isFrameId(shortBytes(m_position + headSize() + size, 4));
        };
        if (leadsToName(plain) && !leadsToName(usual)) return plain;
        // With a high bit and no good end the result is `m_size`. That is more than what is left,
        // so `step` fails and reading stops here.
        return isPlain ? m_size : usual;
    }

    // Of the next frame, if it has that size: another one begins there, or nothing. Zeros do not begin in the
    // middle of others. A few stand in damaged frames, too.
    bool isEndOfFrame(std::uint32_t size, unsigned zeros = 4) const {
        if (size > m_size - m_position - headSize()) return false;
        const unsigned end = m_position + headSize() + size;
        const auto isFree = [&](unsigned from, unsigned length) {
            return shortBytes(from, length).find_first_not_of('\0') == std::string::npos;
        };
        // The four bytes before the end must not all be zero, or a size that is too large could
        // point into the middle of the free room and still pass.
        return isFrameAt(end) || end == m_size || (isFree(end, zeros) && !isFree(end - 4, 4));
    }

    // To the next frame. Others step over a damaged name, too, when the size leads to one.
    struct Step {
        bool isPossible = false, isFrame = false;
        unsigned end = 0;
    };
    Step step(std::string_view head) const {
        const std::uint32_t size = frameSize(head);
        if (size > m_size - m_position - headSize()) return {};
        Step step = {.isFrame = isFrameId(head), .end = m_position + headSize() + size};
        // A good name with content is enough, so the last frame is read even if rubbish follows
        // it. A bad name needs a frame at its end. A good name with size 0 needs a frame, free
        // room or the end of the tag there.
        step.isPossible = isFrameAt(step.end) || (step.isFrame && (size > 0 || isEndOfFrame(size)));
        return step;
    }

    void readFrame(std::vector<ID3v2Frame>& frames, std::string_view head, unsigned start, unsigned size) {
        std::string_view id(head.data(), m_version == 2 || head[3] == 0 ? 3 : 4);
        const bool isOldPicture = m_version == 2 && id == "PIC";
        if (id.size() == 3)
            if (const std::string_view* newName = newNameOf(id)) id = *newName;
        const unsigned char status = m_version == 2 ? 0 : head[8];
        unsigned char format = m_version == 2 ? 0 : head[9];
        ByteVector content = bytes(start, size, id == "APIC" && format == 0 && !m_isUnsynchronised);
        // The tag says it of all its frames, and is going to say nothing.
        if (m_version == 4 && m_isUnsynchronised && canBeUnsynchronised(content)) format |= 0x02;
        if (isOldPicture) content = currentPicture(content);
        // Version 2.2 counts as 2.3 from here on, as names and pictures have been brought up to
        // date. An old name that has no new one keeps its three letters, by which `convert` and
        // `appendOldFrame` know it.
        frames.emplace_back(id, status, format, content,
                            m_version == 4 ? ID3v2Version::v4 : ID3v2Version::v3);
    }

    unsigned m_version;
    bool m_isUnsynchronised;
    TagFileStream& m_file;
    long m_start;         // of the frames in the file
    ByteVector m_decoded; // the whole tag, where its bytes could not be used as they are
    ByteVector m_damaged;
    unsigned m_size, m_position = 0;
};

// How many zeros there are in the file from there on.
long countZeros(TagFileStream& file, long offset) {
    constexpr unsigned blockSize = 4096;
    long count = 0;
    file.seek(offset);
    for (ByteVector block = file.readBlock(blockSize); !block.isEmpty(); block = file.readBlock(blockSize)) {
        const auto end = std::find_if(block.begin(), block.end(), [](char byte) { return byte != 0; });
        count += end - block.begin();
        if (end != block.end()) break;
    }
    return count;
}

using People = std::vector<std::pair<std::string, std::string>>; // role and person

// Adds those whose role nobody has yet.
void addPeople(People& people, const std::vector<std::string>& more) {
    // Roles are compared with the list as it was. Two guitarists in `more` both come in, but
    // neither does if `people` had a guitarist before. A last role without a person is left out.
    const People before = people;
    for (std::size_t i = 0; i + 1 < more.size(); i += 2) {
        const auto isTaken = [&](const auto& pair) { return equalsIgnoringCase(pair.first, more[i]); };
        if (!more[i].empty() && !more[i + 1].empty() && std::ranges::none_of(before, isTaken))
            people.emplace_back(more[i], more[i + 1]);
    }
}

// The list goes role, person, role, person. Steps of two keep a person from being taken for a
// role, and whatever is found has an `it[1]`. `People` may be const, hence the template.
template <typename People>
auto findRole(People& people, std::string_view role) {
    auto it = people.begin();
    while (people.end() - it >= 2 && !equalsIgnoringCase(*it, role)) it += 2;
    return people.end() - it >= 2 ? it : people.end();
}

} // namespace

// Returns how many bytes the tag takes from `offset` on, or 0 if none begins there. In that case
// the list is empty but keeps its version. `end` cuts off a size that reaches too far.
long ID3v2FrameList::read(TagFileStream& file, long offset, long end, bool isSoundBehind) {
    clear();
    file.seek(offset);
    const ByteVector head = file.readBlock(tagHeadSize);
    if (head.size() < tagHeadSize || !head.startsWith(Header::fileIdentifier())) return 0;
    const Header header(head);
    const long start = offset + tagHeadSize, size = std::min<long>(header.tagSize(), end - start);
    m_majorVersion = int(header.majorVersion());
    if (size <= 0) return end < start + long(header.tagSize()) ? end - offset : tagHeadSize;
    FrameReader reader(header, file, start, unsigned(size));
    m_frames = reader.readAll();
    m_damaged = reader.damaged();
    if (!isSoundBehind || size == long(header.tagSize())) {
        if (!file.isSkimming()) keepRest(reader.rest(), tagHeadSize + reader.position());
        return std::min<long>(header.completeTagSize(), end - offset);
    }
    // It claims to be longer than the file: what follows its frames is the sound.
    const long framesEnd = reader.end();
    return framesEnd + countZeros(file, framesEnd) - offset;
}

void ID3v2FrameList::keepRest(const ByteVector& rest, long start) {
    // `rest` comes without the zeros at its end. Fewer than four in front belong to damaged bytes;
    // four or more are free room, as in `isEndOfFrame`. If the frames end at 500 and 100 zeros
    // follow, the bytes behind them are noted at 600.
    const std::size_t zeros = std::min(viewOf(rest).find_first_not_of('\0'), std::size_t(rest.size()));
    if (zeros < 4 && !rest.isEmpty()) {
        m_damaged.append(rest);
    } else {
        m_behindFreeRoom = rest.mid(unsigned(zeros));
        m_behindFreeRoomAt = start + long(zeros);
    }
}

ByteVector ID3v2FrameList::render(long room, long fileSize) const {
    std::vector<ByteVector> parts(1);
    for (const ID3v2Frame& frame : m_frames)
        m_majorVersion == 2 ? appendOldFrame(parts, frame) : frame.appendTo(parts, version());
    // Without a frame or nothing but free room behind it, a size from 128 on could be taken for a plain one.
    const bool isMoreBehind = !m_damaged.isEmpty() || !m_behindFreeRoom.isEmpty();
    // `parts.back()` is the content of the last frame. The small PRIV frame puts a name right
    // behind it, which lets `frameSize` accept the usual size at once.
    if (isMoreBehind && version() == ID3v2Version::v4 && parts.back().size() > 127)
        ID3v2Frame("PRIV", 0, 0, ByteVector(2, '\0'), version()).appendTo(parts, version());
    parts.push_back(m_damaged);
    long size = tagHeadSize;
    for (const ByteVector& part : parts) size += part.size();
    if (!m_behindFreeRoom.isEmpty()) {
        // The bytes behind the free room stay where they were if they can: noted at 600, with 550
        // bytes before them, they get 50 zeros. With 595 before them only 5 would fit, so 10 are
        // put in and they move to 605.
        long free = m_behindFreeRoomAt - size;
        if (free < frameHeadSize || free > tagPaddingLimit(fileSize)) free = frameHeadSize;
        parts.emplace_back(unsigned(free), '\0');
        parts.push_back(m_behindFreeRoom);
        size += free + m_behindFreeRoom.size();
    }

    // With 4,096 bytes of room and 3,000 in use, 1,096 zeros fill the tag if the limit allows as
    // many, and its length is again `room`. A tag that has outgrown its room gets the usual
    // padding.
    long padding = room - size;
    if (padding < 0 || padding > tagPaddingLimit(fileSize)) padding = tagPadding;
    // The size in the head leaves out the ten bytes of the head itself: a tag of 4,096 bytes says
    // 4,086.
    size += padding - tagHeadSize;
    if (size > largestTag) throw FileError("The tags are too large.");
    parts.emplace_back(unsigned(padding), '\0');

    Header header;
    header.setMajorVersion(unsigned(m_majorVersion));
    header.setTagSize(unsigned(size));
    parts.front() = header.render();
    return joinBytes(parts);
}

// Frames

ID3v2Frame* ID3v2FrameList::find(std::string_view id, std::string_view userName) {
    return const_cast<ID3v2Frame*>(std::as_const(*this).find(id, userName));
}

const ID3v2Frame* ID3v2FrameList::find(std::string_view id, std::string_view userName) const {
    const auto it = std::find_if(m_frames.begin(), m_frames.end(), [&](const ID3v2Frame& frame) {
        return frame.id() == id && frame.userName() == userName;
    });
    return it == m_frames.end() ? nullptr : &*it;
}

ID3v2Frame& ID3v2FrameList::only(std::string_view id, std::string_view userName) {
    bool isFound = false;
    // `std::exchange` runs only for frames that match. It gives false for the first, which stays,
    // and true for later ones, which go. A new frame has no user name until `setText` gives it
    // one.
    std::erase_if(m_frames, [&](const ID3v2Frame& frame) {
        return frame.id() == id && frame.userName() == userName && std::exchange(isFound, true);
    });
    return isFound ? *find(id, userName) : add(id);
}

ID3v2Frame& ID3v2FrameList::add(std::string_view id) {
    return m_frames.emplace_back(id);
}

void ID3v2FrameList::remove(std::string_view id, std::string_view userName) {
    std::erase_if(m_frames,
                  [&](const ID3v2Frame& frame) { return frame.id() == id && frame.userName() == userName; });
}

void ID3v2FrameList::clear() {
    m_frames.clear();
    m_damaged.clear();
    m_behindFreeRoom.clear();
}

std::vector<std::string> ID3v2FrameList::values(std::string_view id, std::string_view userName) const {
    const ID3v2Frame* frame = find(id, userName);
    const auto text = frame ? frame->text(version()) : std::nullopt;
    return text ? text->values : std::vector<std::string>();
}

void ID3v2FrameList::setValues(const std::vector<std::string>& values, std::string_view id,
                               std::string_view userName) {
    if (values.empty()) return remove(id, userName);
    only(id, userName).setText({.description = std::string(userName), .values = values}, version());
}

// Versions

void ID3v2FrameList::convert(ID3v2Version to) {
    const ID3v2Version from = version();
    // `version()` would not do here: a tag of 2.2 already has its frames in the form of 2.3, so a
    // change to 2.3 ends at `from == to` below.
    if (int(to) == m_majorVersion) return;
    if (!canConvert()) throw FileError("The tags are damaged and keep their format.");
    const auto hasNoNewName = [](const ID3v2Frame& frame) { return frame.id().size() == 3; };
    std::erase_if(m_frames, hasNoNewName);
    for (ID3v2Frame& frame : m_frames) frame.convert(from, to);
    // Has to come before the calls below: the frames are in the new version by now, and `values`
    // and `setValues` go by `version()`.
    m_majorVersion = int(to);
    if (from == to) return;
    convertDates(to);
    convertPeople(to);
}

// "2001-05-17T10:30" has been one frame since version 2.4, and three before. Those of the other version stay.
void ID3v2FrameList::convertDates(ID3v2Version to) {
    const auto text = [&](const char* id) {
        const std::vector<std::string> all = values(id);
        return all.empty() ? std::string() : all.front();
    };
    const auto set = [&](const char* id, const std::string& value) {
        setValues(value.empty() ? std::vector<std::string>() : std::vector{value}, id);
    };
    if (to == ID3v2Version::v4) {
        std::string date = text("TYER");
        const std::string day = text("TDAT"), time = text("TIME"), original = text("TORY");
        // "2001", "1705" and "1030" give "2001-05-17T10:30", as TDAT has the day before the month.
        // Parts of another length are left out, and without a day the time is, too.
        if (date.size() == 4 && day.size() == 4) date += '-' + day.substr(2) + '-' + day.substr(0, 2);
        if (date.size() == 10 && time.size() == 4) date += 'T' + time.substr(0, 2) + ':' + time.substr(2);
        // A TDRC that begins with this date may be more exact and stays. Without a TYER the date
        // is empty, any text starts with it, and nothing changes.
        if (!text("TDRC").starts_with(date)) set("TDRC", date);
        if (!text("TDOR").starts_with(original)) set("TDOR", original);
        return;
    }
    const std::string date = text("TDRC"), original = text("TDOR");
    const auto part = [&](std::size_t at) {
        return date.size() >= at + 2 ? date.substr(at, 2) : std::string();
    };
    // On the way back, the characters from 8 and 5 on give "1705", those from 11 and 14 on "1030".
    // "2001-05" has no day, so TDAT and TIME are removed instead of keeping old values.
    if (!date.empty()) {
        set("TYER", date.substr(0, 4));
        set("TDAT", part(8) + (part(8).empty() ? "" : part(5)));
        set("TIME", part(14).empty() ? "" : part(11) + part(14));
    }
    if (!original.empty()) set("TORY", original.substr(0, 4));
}

// Since version 2.4 the list is TIPL, and the musicians have one of their own; before it was IPLS for all.
void ID3v2FrameList::convertPeople(ID3v2Version to) {
    const bool is4 = to == ID3v2Version::v4;
    const std::vector<std::string> involved = values("TIPL"), musicians = values("TMCL"),
                                   old = values("IPLS");
    if (is4 ? old.empty() : involved.empty() && musicians.empty()) return;
    People people;
    addPeople(people, involved);
    const auto musiciansAt = std::ptrdiff_t(people.size());
    addPeople(people, musicians);
    const auto oldAt = std::ptrdiff_t(people.size());
    addPeople(people, old);
    // The musicians keep TMCL. They were in the list only so that their roles are not taken from
    // IPLS again: if TMCL has a guitar and IPLS a guitar and a producer, TIPL gains the producer
    // alone.
    if (is4) people.erase(people.begin() + musiciansAt, people.begin() + oldAt);

    std::vector<std::string> fields;
    for (const auto& [role, person] : people) fields.insert(fields.end(), {role, person});
    setValues(fields, is4 ? "TIPL" : "IPLS");
    if (is4) remove("IPLS");
}

std::string VQStringListPairGet(const std::vector<std::string>& people, std::string_view role) {
    const auto it = findRole(people, role);
    return it == people.end() ? std::string() : it[1];
}

void VQStringListPairSet(std::vector<std::string>& people, const std::string& role,
                         const std::string& person) {
    const auto it = findRole(people, role);
    if (it != people.end()) {
        it[1] = person;
        return;
    }
    // A last role without a person would shift the new pair by one, and `findRole` would take the
    // person for a role.
    if (people.size() % 2 != 0) people.pop_back();
    people.insert(people.end(), {role, person});
}

bool VQStringListPairRemove(std::vector<std::string>& people, std::string_view role) {
    bool isRemoved = false;
    // Erasing makes iterators invalid, so the search starts anew until no pair has the role.
    for (auto it = findRole(people, role); it != people.end(); it = findRole(people, role)) {
        people.erase(it, it + 2);
        isRemoved = true;
    }
    return isRemoved;
}

} // namespace lorimel
