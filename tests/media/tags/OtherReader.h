/*
 * Reads a song with TagLib into a set of "name: value" strings and the bytes of its sound, so that
 * the states before and after a change can be compared. The constructor chooses a reader by the
 * extension; the readers find the tags and pass their fields to add(), and ID3v2 tags take the
 * same way from whichever file they come. missing() is then called on the later state with the
 * earlier one. Much of the code is for damaged files, where TagLib may take foreign bytes for a
 * field: such finds go to m_doubtful or are left out.
 */
#pragma once

#include <aifffile.h>
#include <apetag.h>
#include <attachedpictureframe.h>
#include <flacfile.h>
#include <id3v1tag.h>
#include <id3v2extendedheader.h>
#include <id3v2header.h>
#include <id3v2synchdata.h>
#include <id3v2tag.h>
#include <infotag.h>
#include <mp4atom.h>
#include <mp4file.h>
#include <mpegfile.h>
#include <tbytevectorstream.h>
#include <tpropertymap.h>
#include <unknownframe.h>
#include <wavfile.h>
#include <xiphcomment.h>

#include <algorithm>
#include <cwctype>
#include <fstream>
#include <functional>
#include <iterator>
#include <map>
#include <set>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

namespace lorimel {

// What another program finds in a song: all that TagLib reads of its tags but the title, and the sound.
class OtherReader {
  public:
    // MP3 and FLAC files are opened again by their path, the others are read from the copy in
    // memory. The extension must be in small letters; with an unknown one nothing is found, and as
    // the earlier state such an object misses nothing.
    explicit OtherReader(const std::string& path) : m_stream(readFile(path)) {
        const std::string extension = path.substr(path.rfind('.') + 1);
        if (extension == "mp3") readMPEG(path);
        if (extension == "flac") readFLAC(path);
        if (extension == "wav") readChunks<TagLib::RIFF::WAV::File>("data");
        if (extension == "aiff") readChunks<TagLib::RIFF::AIFF::File>("SSND");
        if (extension == "m4a") readMP4();
    }

    // The first thing that was there before and is not here any more; empty when all of it is. Some of it may
    // have become longer.
    std::string missing(const OtherReader& before) const {
        // Doubtful finds of the later state may stand for something that was there before, but
        // those of the earlier state are not asked for.
        std::set<std::string> left = m_found;
        left.insert(m_doubtful.begin(), m_doubtful.end());
        // A longer text sorts behind its own beginning, so going backwards lets it choose first.
        // Before: "ab" and "abc"; now: "abc" and "abd". Backwards, "abc" takes "abc" and "ab"
        // takes "abd"; forwards, "ab" would take "abc" and leave nothing for "abc".
        for (auto each = before.m_found.rbegin(); each != before.m_found.rend();
             ++each) { // longer ones first
            // If anything begins with the text, lower_bound finds the first that does. It is
            // erased, so that it cannot stand for two earlier entries.
            const auto it = left.lower_bound(*each);
            if (it == left.end() || !it->starts_with(*each)) return *each;
            left.erase(it);
        }
        // No sound in the earlier state means that it could not be located, and then it is not
        // compared.
        return before.m_sound.isEmpty() || before.m_sound == m_sound ? std::string() : "the sound";
    }

  private:
    using Bytes = TagLib::ByteVector;

    static Bytes readFile(const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        const std::string content(std::istreambuf_iterator<char>(file), {});
        return {content.data(), unsigned(content.size())};
    }

    // Zeros at the end say nothing.
    void add(const std::string& name, const std::string& value) {
        // When there are only zeros, or nothing, the search gives npos, and npos + 1 is 0: the
        // value becomes empty, but the name is still recorded.
        m_found.insert(name + ": " + value.substr(0, value.find_last_not_of('\0') + 1));
    }
    void add(const std::string& name, const TagLib::String& value) { add(name, value.to8Bit(true)); }
    void add(const std::string& name, const Bytes& value) {
        add(name, std::string(value.data(), value.size()));
    }
    static std::string nameOf(const Bytes& id) { return {id.data(), id.size()}; }

    // Rubbish in the sound may begin like one.
    static bool isTag(const Bytes& head) {
        // Each size byte uses seven bits, so that a set top bit rules out a tag. Fewer than ten
        // bytes, as at the end of a file, are no tag either, which also ends the loop in
        // readMPEG().
        constexpr int versionAt = 3, sizeAt = 6, headSize = 10;
        return head.size() >= headSize && head.startsWith("ID3") && head[versionAt] <= 4 &&
               std::none_of(head.begin() + sizeAt, head.begin() + headSize, [](char c) { return c & 0x80; });
    }

    // An extended header that claims at least as many bytes as there are is not counted.
    static unsigned startOfFrames(const Bytes& bytes, const TagLib::ID3v2::Tag& tag) {
        const unsigned extendedSize = tag.extendedHeader() ? tag.extendedHeader()->size() : 0;
        return 10 + (extendedSize < bytes.size() ? extendedSize : 0);
    }

    // The newest TagLib leaves out frames without content, and reads on.
    static unsigned startOf(const TagLib::ID3v2::Frame& frame, const Bytes& bytes, unsigned behindLast) {
        constexpr unsigned sizeAt = 4, headSize = 10;
        // The frame at hand has content, but the size at this place is zero: so another, empty
        // frame stands here, and its head of ten bytes is stepped over. One such head is skipped
        // per call.
        const bool isOtherLeftOut = frame.size() > 0 && bytes.mid(behindLast + sizeAt, 4) == Bytes(4, '\0');
        return behindLast + (isOtherLeftOut ? headSize : 0);
    }

    // A damaged flag lets TagLib take bytes of the frames behind. True when there is none.
    static bool clearFlags(Bytes& bytes, const TagLib::ID3v2::Tag& tag) {
        // Walks over the frames by the sizes that TagLib found and clears all bits of the second
        // flag byte but the unsynchronised one. The bytes are changed in place; the tag was parsed
        // from the old ones, so the caller has to parse again when this returns false. Heads
        // before version 2.3 have no flags.
        constexpr unsigned headSize = 10, flagsAt = 9;
        constexpr char unsynchronised = 2;
        if (tag.header()->majorVersion() < 3) return true;
        bool isClean = true;
        unsigned at = startOfFrames(bytes, tag);
        for (const TagLib::ID3v2::Frame* frame : tag.frameList()) {
            at = startOf(*frame, bytes, at);
            if (at + flagsAt >= bytes.size()) break;
            char& flags = bytes[at + flagsAt];
            isClean &= (flags & ~unsynchronised) == 0;
            flags &= unsynchronised;
            at += headSize + frame->size();
        }
        return isClean;
    }

    // With a damaged size. Only chapters hold other frames, and no text has control characters.
    static bool hasSwallowedOthers(const Bytes& id, const Bytes& content, const TagLib::String& text) {
        constexpr wchar_t firstPrinted = ' ';
        if (std::any_of(text.begin(), text.end(),
                        [](wchar_t c) { return c < firstPrinted && !std::iswspace(c); }))
            return true;
        static const std::vector<const char*> names = {"CHAP", "TIT2", "TPE1", "TALB", "TRCK", "TXXX", "COMM",
                                                       "USLT", "APIC", "PRIV", "TT2",  "TP1",  "TAL",  "TRK",
                                                       "TYE",  "TXX",  "COM",  "ULT",  "PIC"};
        // For a chapter only the first name, CHAP itself, is looked for, since it may hold any of
        // the others.
        const auto last = id == "CHAP" ? names.begin() + 1 : names.end();
        // A name counts only with a zero behind it, which is the top byte of the size of any frame
        // that is not huge. Ordinary text with such letters in it does not match.
        return std::any_of(names.begin(), last,
                           [&](const char* name) { return content.find(Bytes(name) + Bytes(1, '\0')) >= 0; });
    }

    static std::string dateAtStart(const std::string& text) {
        // "1999-05-01T07:00" becomes "1999-05-01". Text of digits and hyphens alone stays whole,
        // as npos takes everything.
        return text.substr(0, text.find_first_not_of("0123456789-"));
    }

    // A tag alone: TagLib would read on behind a chunk that is too short for it.
    void readID3v2(Bytes bytes) {
        // The constructor of a tag wants a file, and TagLib::File is abstract; this gives it one
        // over bytes in memory, with nothing else to offer.
        struct TagFile final : TagLib::File {
            explicit TagFile(TagLib::IOStream* stream) : File(stream) {}
            TagLib::Tag* tag() const override { return nullptr; }
            TagLib::AudioProperties* audioProperties() const override { return nullptr; }
            bool save() override { return false; }
        };
        constexpr int versionAt = 3, flagsAt = 5, headSize = 10;
        constexpr char unsynchronised = char(0x80);
        // Before version 2.4 the whole tag is unsynchronised, and the sizes of frames do not count
        // the inserted zeros. Decoding first makes these sizes fit the offsets used below. The
        // flag is cleared so that TagLib does not decode again, and zeros fill the tag up to the
        // length that its head still claims.
        if (bytes.size() > headSize && bytes[versionAt] < 4 && bytes[flagsAt] & unsynchronised) {
            const unsigned size = bytes.size();
            bytes = bytes.mid(0, headSize) + TagLib::ID3v2::SynchData::decode(bytes.mid(headSize));
            bytes.resize(size);
            bytes[flagsAt] &= ~unsynchronised;
        }
        TagLib::ByteVectorStream stream(bytes);
        TagFile file(&stream);
        const TagLib::ID3v2::Tag tag(&file, 0);
        if (tag.header()->majorVersion() > 4) return; // there is no such version
        constexpr unsigned longestHeader = 32;
        if (tag.extendedHeader() && tag.extendedHeader()->size() > longestHeader) return; // nor such a header
        // This ends, because each further call has at least one flag less and none is ever set.
        if (!clearFlags(bytes, tag)) return readID3v2(bytes);
        // Where a tag claims more than there is, the last frame may be cut off, or have the sound in it.
        const bool claimsTooMuch = headSize + TagLib::ID3v2::Header(bytes).tagSize() > bytes.size();
        // The head has three letters and three size bytes in version 2.2, later four letters, four
        // size bytes and two flag bytes.
        const unsigned frameHeadSize = tag.header()->majorVersion() < 3 ? 6 : 10;
        unsigned end = startOfFrames(bytes, tag);
        for (const TagLib::ID3v2::Frame* frame : tag.frameList()) {
            end = startOf(*frame, bytes, end);
            // The zero at the end lets hasSwallowedOthers() also find the name of a frame that is
            // cut off right behind it.
            const Bytes content = bytes.mid(end + frameHeadSize, frame->size()) + Bytes(1, '\0');
            end += frameHeadSize + frame->size();
            if (claimsTooMuch && frame == tag.frameList().back()) break;
            // A tag may be written in another version when it is saved. Under one name, a TYER of
            // "1999" is still found when it has become a TDRC of "1999-05-01", as missing()
            // accepts longer values.
            static const std::map<std::string, std::string> newNames = {
                {"TYER", "TDRC"}, {"TRDA", "TDRC"}, {"TORY", "TDOR"}, {"IPLS", "TIPL"}};
            const auto newName = newNames.find(nameOf(frame->frameID()));
            const std::string name =
                "ID3v2 " + (newName == newNames.end() ? nameOf(frame->frameID()) : newName->second);
            const bool isOlderName = frame->frameID().size() < 4; // that has no successor
            const bool isNobody = name == "ID3v2 TIPL" && frame->toString().find(" ") < 0; // without a role
            if (name == "ID3v2 TIT2" || isOlderName || isNobody) continue;
            if (hasSwallowedOthers(frame->frameID(), content, frame->toString())) {
                m_doubtful.insert(name + ": " + frame->toString().to8Bit(true));
                continue;
            }
            // Frames unknown to TagLib are compared by their raw bytes and pictures by the image
            // alone, so that a new type or description of a picture is not noticed.
            if (const auto* other = dynamic_cast<const TagLib::ID3v2::UnknownFrame*>(frame))
                add(name, other->data());
            else if (const auto* picture = dynamic_cast<const TagLib::ID3v2::AttachedPictureFrame*>(frame))
                add(name, picture->picture());
            else if (name == "ID3v2 TDRC")
                add(name, dateAtStart(frame->toString().to8Bit(true)));
            else
                add(name, frame->toString());
        }
    }

    void readID3v2(TagLib::File& file, unsigned size) {
        // Goes to the first "ID3" and not to 0, as there may be junk in front of the tag.
        file.seek(file.find("ID3"));
        readID3v2(file.readBlock(size));
    }

    void readID3v1(const TagLib::ID3v1::Tag* tag) {
        if (!tag) return;
        add("ID3v1 artist", tag->artist());
        add("ID3v1 album", tag->album());
        add("ID3v1 comment", tag->comment());
        // Three numbers in one entry: a change of any of them makes all three missing.
        add("ID3v1 others", std::to_string(tag->year()) + ' ' + std::to_string(tag->track()) + ' ' +
                                std::to_string(tag->genreNumber()));
    }

    void readAPE(const TagLib::APE::Tag* tag) {
        if (!tag) return;
        // TagLib keeps the keys in capitals, so one comparison finds the title however it was
        // written.
        for (const auto& [name, item] : tag->itemListMap()) {
            if (name == "TITLE") continue;
            if (item.type() == TagLib::APE::Item::Binary)
                add("APE " + name.to8Bit(true), item.binaryData());
            else
                add("APE " + name.to8Bit(true), item.values().toString("|"));
        }
    }

    void readMPEG(const std::string& path) {
        TagLib::MPEG::File file(path.c_str(), false);
        if (!file.isValid()) return;
        if (file.hasID3v2Tag()) readID3v2(file, file.ID3v2Tag()->header()->completeTagSize());
        // Behind all tags: they have bytes that look like it.
        long start = file.hasID3v2Tag() ? file.find("ID3") : 0;
        const auto readHead = [&] {
            file.seek(start);
            return file.readBlock(10);
        };
        // Has to be asked before the loop moves start. TagLib saw a tag, but the first "ID3" is
        // not the head of one, so the place where the sound begins is unknown and the sound is not
        // compared.
        const bool hasOnlyRubbish = file.hasID3v2Tag() && !isTag(readHead()); // and tags may follow
        // Steps over tags that follow each other directly. Each is at least ten bytes long, so
        // start grows every time.
        for (Bytes head = readHead(); isTag(head); head = readHead())
            start += long(TagLib::ID3v2::Header(head).completeTagSize());
        // Damaged sizes give the tags in front and those at the end the same bytes.
        const bool hasID3v1 = file.hasID3v1Tag();
        // If the tags in front reach into the one at the end, neither that tag nor the sound is
        // read.
        if (hasID3v1 && file.length() - lengthOfID3v1 < start) return;
        if (hasID3v1) readID3v1(file.ID3v1Tag());
        if (startOfAPE(file, hasID3v1) < start) return;
        if (file.hasAPETag()) readAPE(file.APETag());
        // The sound goes from the first frame behind the tags up to the last frame, which is
        // itself left out.
        const long first = file.nextFrameOffset(start), last = file.lastFrameOffset();
        if (first >= 0 && last > first && !hasOnlyRubbish) readSound(file, first, last);
    }

    static constexpr long lengthOfID3v1 = 128;
    // Gives the place where the APE tag begins, or where it would end if there is none. The size
    // in the foot has the lowest byte first and counts items and foot, so that for a tag with a
    // head this is its first item. A file shorter than a foot is read from 0.
    static long startOfAPE(TagLib::File& file, bool hasID3v1) {
        constexpr unsigned sizeAt = 12, footSize = 32;
        const long end = file.length() - (hasID3v1 ? lengthOfID3v1 : 0);
        file.seek(std::max(0L, end - long(footSize)));
        const Bytes foot = file.readBlock(footSize);
        return foot.startsWith("APETAGEX") ? end - long(foot.toUInt(sizeAt, false)) : end;
    }

    void readFLAC(const std::string& path) {
        TagLib::FLAC::File file(path.c_str(), false);
        if (!file.isValid()) return;
        if (file.hasID3v2Tag()) readID3v2(file, file.ID3v2Tag()->header()->completeTagSize());
        if (file.hasID3v1Tag()) readID3v1(file.ID3v1Tag());
        if (file.hasXiphComment())
            for (const auto& [name, values] : file.xiphComment()->fieldListMap())
                if (name != "TITLE")
                    for (const TagLib::String& value : values) add("Vorbis " + name.to8Bit(true), value);
        for (const TagLib::FLAC::Picture* picture : file.pictureList()) add("picture", picture->data());

        // Behind the blocks, where their sizes lead to it.
        long position = file.find("fLaC") + 4;
        // Without "fLaC", find() gives -1 and position is 3, so the loop does not run.
        for (bool isLast = position < 4; !isLast;) {
            file.seek(position);
            const Bytes head = file.readBlock(4);
            if (head.size() < 4) return;
            isLast = head[0] & 0x80;
            // The size is in the three bytes behind the type; the four bytes of the head come on
            // top.
            position += 4 + long(head.toUInt(1u, 3u));
        }
        file.seek(position);
        const Bytes start = file.readBlock(2);
        const long end = file.length() - (file.hasID3v1Tag() ? lengthOfID3v1 : 0);
        // A FLAC frame begins with FF and then F8 to FB, as the two lowest bits are not part of
        // the mark. If something else stands here, the sizes led astray, and the sound is left
        // empty.
        if (start.size() == 2 && start[0] == '\xFF' && (start[1] & 0xFC) == 0xF8)
            readSound(file, position, end);
    }

    template <typename File>
    void readChunks(const char* sound) {
        // The chunk functions are protected in TagLib, and a derived class can make them public.
        struct Chunks : File {
            explicit Chunks(TagLib::IOStream* stream) : File(stream, false) {}
            using File::chunkCount, File::chunkData, File::chunkName;
        } file(&m_stream);
        if (!file.isValid()) return;
        // Only the WAV class has an INFO tag; with a plain if, the AIFF version would not compile.
        if constexpr (std::is_same_v<File, TagLib::RIFF::WAV::File>)
            if (file.hasInfoTag())
                for (const auto& [id, value] : file.InfoTag()->fieldListMap())
                    if (id != "INAM") add("INFO " + nameOf(id), value);
        bool hasTag = false;
        for (unsigned i = 0; i < file.chunkCount(); ++i) {
            const Bytes name = file.chunkName(i);
            if (name == sound && m_sound.isEmpty()) m_sound = file.chunkData(i);
            // exchange() runs only when the name fits, so that the first ID3 chunk is read and
            // later ones are not.
            if ((name == "ID3 " || name == "id3 ") && !std::exchange(hasTag, true))
                readID3v2(file.chunkData(i));
        }
    }

    void readMP4() {
        TagLib::MP4::File file(&m_stream, false);
        if (!file.isValid() || !file.tag()) return;
        for (const auto& [name, item] : file.tag()->itemMap()) {
            if (name == "\251nam") continue;
            const std::string id = "MP4 " + name.to8Bit(true);
            // The name goes along twice: in UTF-8 for the entry, and in Latin-1 for the
            // comparison, where the © of "\251mvi" must be the single byte A9.
            addItem(id, name.to8Bit(false), item);
        }
        readSoundByTables(file);
    }

    // Items do not tell what they hold.
    void addItem(const std::string& id, const std::string& name, const TagLib::MP4::Item& item) {
        static const std::set<std::string> flags = {"cpil", "pgap", "pcst", "hdvd", "shwm"},
                                           bytes = {"stik", "rtng", "akID"},
                                           numbers = {"tmpo", "\251mvi", "\251mvc"},
                                           largeNumbers = {"tvsn", "tves", "cnID", "sfID", "atID", "geID"};
        // The name decides which getter is called. Names in none of the groups are asked for text
        // and for bytes.
        if (flags.count(name)) {
            add(id, std::to_string(item.toBool()));
        } else if (bytes.count(name)) {
            add(id, std::to_string(item.toByte()));
        } else if (numbers.count(name)) {
            add(id, std::to_string(item.toInt()));
        } else if (largeNumbers.count(name)) {
            add(id, std::to_string(item.toUInt()));
        } else if (name == "plID") {
            add(id, std::to_string(item.toLongLong()));
        } else if (name == "trkn" || name == "disk") {
            const auto [first, second] = item.toIntPair();
            add(id, std::to_string(first) + '/' + std::to_string(second));
        } else if (name == "covr") {
            for (const TagLib::MP4::CoverArt& cover : item.toCoverArtList()) add(id, cover.data());
        } else {
            for (const TagLib::String& value : item.toStringList()) add(id, value);
            for (const Bytes& value : item.toByteVectorList()) add(id, value);
        }
    }

    // The beginning of each stretch to which a table of the first track leads.
    void readSoundByTables(TagLib::File& file) {
        using TagLib::MP4::Atom, TagLib::MP4::Atoms;
        Atoms atoms(&file);
        Atom* moov = atoms.find("moov");
        if (!moov) return;
        // Members or functions, as the version of TagLib has it.
        const auto& all = std::invoke(&Atoms::atoms, atoms);
        const auto startOf = [](const Atom* atom) { return long(std::invoke(&Atom::offset, atom)); };
        const auto lengthOf = [](const Atom* atom) { return long(std::invoke(&Atom::length, atom)); };
        // The offset must lie behind the eight bytes of an mdat head and leave room for 16 bytes
        // before its end; others are skipped by the loop below.
        const auto isSound = [&](long offset) {
            return std::any_of(all.begin(), all.end(), [&](const Atom* atom) {
                return std::invoke(&Atom::name, atom) == "mdat" && offset >= startOf(atom) + 8 &&
                       offset + 16 <= startOf(atom) + lengthOf(atom);
            });
        };
        Atom* const track = moov->find("trak");
        if (!track) return;
        for (const unsigned width : {4u, 8u}) {
            for (const Atom* table : track->findall(width == 4 ? "stco" : "co64", true)) {
                // Skips the head of eight bytes and the four of version and flags. What is left
                // begins with the number of entries, and the offsets follow from byte 4 on.
                file.seek(startOf(table) + 12);
                const Bytes content = file.readBlock(std::max(0L, lengthOf(table) - 12));
                // In 64 bits, as a damaged count times 8 would not fit into 32. The loop also
                // stops where the content ends, and at 16'000 bytes of sound, which is 1000
                // stretches of 16.
                const std::uint64_t end = 4 + std::uint64_t(width) * content.toUInt();
                for (unsigned at = 4;
                     at + width <= std::min<std::uint64_t>(end, content.size()) && m_sound.size() < 16'000;
                     at += width) {
                    // Offsets are followed but not recorded: they may change when the tags grow,
                    // as long as they lead to the same bytes.
                    const long offset = width == 4 ? long(content.toUInt(at)) : long(content.toLongLong(at));
                    if (!isSound(offset)) continue;
                    file.seek(offset);
                    m_sound.append(file.readBlock(16));
                }
            }
        }
    }

    void readSound(TagLib::File& file, long start, long end) {
        file.seek(start);
        // An end before the start gives an empty sound, which missing() does not compare.
        m_sound = file.readBlock(std::max(0L, end - start));
    }

    TagLib::ByteVectorStream m_stream;
    std::set<std::string> m_found, m_doubtful; // what stands there twice may stand there once
    Bytes m_sound;
};

} // namespace lorimel
