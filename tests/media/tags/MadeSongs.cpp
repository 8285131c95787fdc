/*
 * Builds songs as byte strings in five formats, with their tags laid out by hand. Small helpers
 * each frame one piece, such as a frame, block, atom or chunk, and a list for each format joins
 * these pieces with sound that mostly comes from the test media. Sizes are computed from the real
 * content; where a song has to lie about one, the false number stands beside bytes that are all
 * there. Many literals hold zero bytes and come with an explicit length, without which QByteArray
 * would stop at the first zero.
 */
#include "tags/MadeSongs.h"

#include <algorithm>

#include "support/TempFolder.h"
#include "support/TestMedia.h"
#include "tags/RawID3v2.h"

using namespace Qt::StringLiterals;

namespace lorimel {

using namespace RawID3v2;

namespace {

const QByteArray png = "\x89PNG\r\n\x1A\n";

// number() puts the highest byte first, so its four bytes are turned round: little(2000) is D0 07
// 00 00.
QByteArray little(qsizetype value) {
    QByteArray bytes = number(value, 8);
    std::reverse(bytes.begin(), bytes.end());
    return bytes;
}

// MP3

QByteArray mp3() {
    return TempFolder::readFile(TestMedia::path(u"music.mp3"_s));
}

QByteArray id3v1() {
    // The lengths add up to the fixed 128 bytes: 3 + 30 + 30 + 30 + 4 + 28 + 3. The zero before
    // the 3 marks that byte as a track number, and 0x11 is genre 17.
    return "TAG" + QByteArray("Old").leftJustified(30, ' ') + QByteArray("Somebody").leftJustified(30, '\0') +
           QByteArray("Album").leftJustified(30, '\0') + "1999" + QByteArray("note").leftJustified(28, '\0') +
           QByteArray("\0\3\x11", 3);
}

QByteArray ape(bool hasHead = false) {
    const auto item = [](const QByteArray& name, const QByteArray& value) {
        return little(value.size()) + little(0) + name + '\0' + value;
    };
    // The artist has two values with a zero between them. The brackets around the zero and png are
    // needed: "a.png" + '\0' would add 0 to a pointer, and the zero between file name and image
    // would be lost.
    const QByteArrayList items = {item("Title", "Old"), item("Artist", QByteArray("A\0B", 3)),
                                  item("MP3GAIN_UNDO", "+003,+003,N"),
                                  item("Cover Art (Front)", "a.png" + ('\0' + png))};
    // The size counts the items and one end of 32 bytes, but not the head, so that head and foot
    // give the same number. The top bit of the flags says that the tag has a head; 0x20000000,
    // which is also in 0xA0000000, says that this is the head.
    const auto end = [&](qsizetype flags) {
        return "APETAGEX" + little(2000) + little(items.join().size() + 32) + little(items.size()) +
               little(flags) + QByteArray(8, '\0');
    };
    return hasHead ? end(0xA0000000) + items.join() + end(0x80000000) : items.join() + end(0);
}

Frames foreignFrames(int version) {
    // The chapter ends at 0x3E8 = 1000 milliseconds, and the eight FF bytes say that it has no
    // byte offsets. It holds a TIT2 frame of its own, which must not be taken for the title of the
    // song.
    const QByteArray chapter = QByteArray("c1\0\0\0\0\0\0\0\3\xE8", 11) + QByteArray(8, '\xFF') +
                               frame(version, "TIT2", latin1({"Chapter"}));
    // text() and latin1() begin with the encoding, but a comment needs its language right behind
    // that byte, hence a prefix with both and mid(1). The back cover stands before the front one,
    // and the comments with a description or in German before the plain English one, so that
    // taking the first of a kind gives the wrong one.
    return {
        {"PRIV", QByteArray("owner\0\1\2\xFF\3", 10)},
        {"TIT2", latin1({"Old"})},
        {"TXXX", latin1({"replaygain_track_gain", "-6 dB"})},
        {"TPE1", text({u"A"_s, u"B"_s})},
        {"COMM", "\1eng" + text({u"iTunNORM"_s, u" 000001"_s}).mid(1)},
        {"COMM", QByteArray("\0ger", 4) + latin1({"", "Notiz"}).mid(1)},
        {"COMM", QByteArray("\0eng", 4) + latin1({"", "note"}).mid(1)},
        {"TIT3", QByteArray(1, '\0')},
        {"TRCK", latin1({"03/012"})},
        {"POPM", QByteArray("other@example.org\0\xC4\0\0\0\7", 23)},
        {"APIC", QByteArray("\0image/png\0\4back\0", 17) + png + "back"},
        {"APIC", QByteArray("\0image/png\0\3front\0", 18) + png + "front"},
        {"GEOB", QByteArray("\0application/x\0name\0\0\xFF\0\xFE", 24)},
        {"CHAP", chapter},
        {version == 4 ? "TDRC" : "TYER", latin1({version == 4 ? "1999-05-01" : "1999"})},
        {version == 4 ? "TDOR" : "TORY", latin1({"1971"})},
        {"XABC", "anything"},
        {"ZZZZ", "last"},
    };
}

// Above 127 bytes, so that their sizes look like others.
Frames longFrames() {
    // COMM has 5 + 200 = 205 bytes. Version 2.4 writes this with seven bits to a byte as 01 4D,
    // which as a plain number would be 333.
    return {{"TIT2", latin1({"Old"})},
            {"COMM", QByteArray("\3eng\0", 5) + QByteArray("note ").repeated(40)},
            {"TALB", latin1({"Album"})},
            {"APIC", QByteArray("\0image/png\0\3front\0", 18) + png + QByteArray("front").repeated(90)},
            {"TPE1", latin1({"Somebody"})},
            {"USLT", "\1eng" + text({u""_s, u"La la la, "_s.repeated(30)}).mid(1)}};
}

// Version 2.2 has a head of six bytes without flags: three letters, and a size of three bytes,
// which mid(1) leaves of the four.
QByteArray oldFrame(const QByteArray& id, const QByteArray& content) {
    return id + number(content.size(), 8).mid(1) + content;
}

QByteArray oldFrames() {
    return oldFrame("TT2", latin1({"Old"})) + oldFrame("TP1", text({u"Ночь"_s})) +
           oldFrame("COM", QByteArray("\0eng\0note", 9)) +
           oldFrame("PIC", QByteArray("\0PNG\3front\0", 11) + png + QByteArray("front").repeated(60)) +
           oldFrame("TAL", latin1({"Album"})) + oldFrame("TCO", latin1({"(17)"}));
}

QList<MadeSong> mp3Songs() {
    const QByteArray sound = mp3(), title = frame(4, "TIT2", latin1({"Old"})),
                     kept = frame(4, "PRIV", "o\xFF");
    // These are 305 bytes. Their plain size, 01 31, gives 177 when it is read with seven bits to a
    // byte, and a reader would land in the middle of the text.
    const QByteArray lyrics = QByteArray("\3eng\0", 5) + QByteArray(300, 'l');
    const QByteArray short3 = frame(3, "TIT2", latin1({"Old"})) + frame(3, "PRIV", "kept");
    // In the grouped frame, 0x43 is 0x40 for the group byte, 0x01 for the length and 0x02 for
    // unsynchronised content: the four bytes o FF 00 01 stand for three. In the unsynchronised 2.3
    // tag the zero behind FF is not part of the frame's size, in the 2.4 tag it is. A footer
    // repeats the head with 3DI for ID3. The 6 of the extended header leaves out its own four
    // bytes. TALB claims 9999 bytes, far more than its tag has.
    return {
        {"frames of others, 2.3", "mp3", tag(3, foreignFrames(3), 100) + sound},
        {"frames of others, 2.4", "mp3", tag(4, foreignFrames(4)) + sound},
        {"long frames", "mp3", tag(4, longFrames(), 500) + sound},
        {"an old tag", "mp3", tag(2, oldFrames(), 100) + sound},
        {"no tag", "mp3", sound},
        {"all kinds of tags", "mp3", tag(3, foreignFrames(3), 100) + sound + ape() + id3v1()},
        {"the small tag alone", "mp3", sound + id3v1()},
        {"an APE tag alone", "mp3", sound + ape()},
        {"an APE tag with a head", "mp3", sound + ape(true)},
        {"two tags", "mp3", tag(4, title) + tag(4, title + kept) + sound},
        {"junk in front", "mp3", "junk" + tag(4, title + kept) + sound},
        {"a group, a length and unsynchronised", "mp3",
         tag(4, title + frame(4, "PRIV", "g" + number(3, 7) + QByteArray("o\xFF\0\1", 4),
                              QByteArray("\0\x43", 2))) +
             sound},
        {"an unsynchronised tag, 2.3", "mp3",
         tag(3, frame(3, "PRIV", "o\xFF") + QByteArray(1, '\0') + short3, 20, char(0x80)) + sound},
        {"an unsynchronised tag, 2.4", "mp3",
         tag(4, frame(4, "PRIV", QByteArray("o\xFF\0", 3)) + title, 20, char(0x80)) + sound},
        {"a footer", "mp3",
         tag(4, title + kept, 0, 0x10) + "3DI" + tag(4, title + kept, 0, 0x10).mid(3, 7) + sound},
        {"an extended header", "mp3", tag(3, number(6, 8) + QByteArray(6, '\0') + short3, 0, 0x40) + sound},
        {"plain sizes", "mp3",
         tag(4, "USLT" + number(lyrics.size(), 8) + QByteArray(2, '\0') + lyrics + title + kept) + sound},
        {"a frame that is too long", "mp3",
         tag(3, short3 + "TALB" + number(9'999, 8) + "\0\0\0cut", 50) + sound},
    };
}

// FLAC

QByteArray comment(const QByteArrayList& entries) {
    // Unlike the other numbers in FLAC blocks, those in a comment have the lowest byte first.
    QByteArray bytes = little(6) + "vendor" + little(entries.size());
    for (const QByteArray& entry : entries) bytes += little(entry.size()) + entry;
    return bytes;
}

QByteArray picture(int type, const QByteArray& bytes) {
    return number(type, 8) + number(9, 8) + "image/png" + number(4, 8) + "name" + number(1, 8) +
           number(1, 8) + number(24, 8) + number(0, 8) + number(bytes.size(), 8) + bytes;
}

struct Block {
    int type;
    QByteArray data;
    // When it is not negative, it stands in the head instead of the true size; the data is written
    // whole either way.
    qsizetype wrongSize = -1;
};

// Puts the given blocks between the first block and the sound of the test file. The list must not
// be empty, as its last block carries the mark that ends the blocks.
QByteArray flac(const QList<Block>& blocks) {
    const QByteArray music = TempFolder::readFile(TestMedia::path(u"music.flac"_s));
    qsizetype soundStart = 4;
    // The low 24 bits of a block's head are its size, and the top bit marks the last block. A
    // first block of 34 bytes leads from 4 to 4 + 4 + 34 = 42.
    for (bool isLast = false; !isLast; soundStart += 4 + (readNumber(music, soundStart, 8) & 0xFFFFFF))
        isLast = music[soundStart] & 0x80;
    QByteArray bytes = "fLaC" + music.mid(4, 38);
    bytes[4] = 0;
    for (const Block& block : blocks) {
        QByteArray head = number(block.wrongSize < 0 ? block.data.size() : block.wrongSize, 8);
        // Type and mark replace the top byte of the size, so that a size must stay below 2^24. The
        // last block is known by its address, which works only while the loop goes by reference.
        head[0] = char(block.type | (&block == &blocks.last() ? 0x80 : 0));
        bytes += head + block.data;
    }
    return bytes + music.mid(soundStart);
}

QList<MadeSong> flacSongs() {
    const QByteArray entries =
        comment({"Title=Old", "ARTIST=A", "artist=B", "DATE=1999-05-01", "COMMENT=note",
                 "DESCRIPTION=no note", "TRACKNUMBER=03", "TOTALTRACKS=12", "My_Own=\xFF no text",
                 "no separator", "REPLAYGAIN_TRACK_GAIN=-6 dB"});
    const Block padding = {1, QByteArray(50, '\0')};
    return {
        {"fields of others", "flac",
         flac({{3, QByteArray(36, 's')},
               {4, entries},
               {2, "APPLdata"},
               {6, picture(4, png + "back")},
               {6, picture(3, png + "front")},
               padding})},
        {"two comments", "flac", flac({{4, entries}, {4, comment({"TITLE=Older", "ALBUM=Album"})}})},
        {"a comment with a wrong size", "flac", flac({{4, entries, 20}, {2, "APPLdata"}})},
        {"a picture with a wrong size", "flac",
         flac({{6, picture(3, png + QByteArray(99, 'p')), 7}, {4, entries}, padding})},
        {"ID3 tags around", "flac", tag(3, foreignFrames(3), 100) + flac({{4, entries}}) + id3v1()},
        {"no comment", "flac", flac({{2, "APPLdata"}})},
    };
}

// MP4

QByteArray atom(const QByteArray& type, const QByteArray& content) {
    // The size includes the head of eight bytes itself.
    return number(content.size() + 8, 8) + type + content;
}
QByteArray item(const QByteArray& type, const QByteArray& value, int kind = 1) {
    return atom(type, atom("data", number(kind, 8) + QByteArray(4, '\0') + value));
}

QByteArray mp4(const QByteArray& udta) {
    // The table holds a position counted from the start of the file, and moov stands in front of
    // the sound, so that the position depends on the size of moov. moov(0) is made just to measure
    // it, as an entry takes four bytes whatever its value. With n bytes of udta the sound begins
    // at 12 + 74 + n + 8.
    const auto moov = [&](qsizetype offset) {
        const QByteArray table = atom("stco", number(0, 8) + number(1, 8) + number(offset, 8));
        return atom("moov", atom("mvhd", "header") +
                                atom("trak", atom("mdia", atom("minf", atom("stbl", table)))) + udta);
    };
    const QByteArray head = atom("ftyp", "M4A ");
    return head + moov(head.size() + moov(0).size() + 8) + atom("mdat", QByteArray(500, 's'));
}

QList<MadeSong> mp4Songs() {
    const QByteArray own =
        atom("----", atom("mean", number(0, 8) + "org.example") + atom("name", number(0, 8) + "a:b") +
                         atom("data", number(1, 8) + QByteArray(4, '\0') + "mine"));
    // Octal 22 is 18, which is genre 17 counted from one, and octal 170 is a tempo of 120, here in
    // four bytes. The cover has a name atom behind its data, and "XYZ " holds plain text where
    // others have a data atom.
    const QByteArray items =
        item("\251nam", "Old") + item("\251day", "1999-05-01T07:00:00Z") +
        item("gnre", QByteArray("\0\22", 2), 0) + own + item("tmpo", QByteArray("\0\0\0\170", 4), 21) +
        atom("covr", atom("data", number(14, 8) + number(0, 8) + png) + atom("name", "note")) +
        atom("XYZ ", "no data") + item("trkn", QByteArray("\0\0\0\3\0\14\0\0", 8), 0) +
        item("\251cmt", "note");
    const QByteArray meta = atom("meta", number(0, 8) + atom("hdlr", "handler") + atom("ilst", items));
    return {
        {"items of others", "m4a", mp4(atom("udta", meta + atom("chpl", "chapters")))},
        {"no list", "m4a", mp4(atom("udta", atom("chpl", "chapters")))},
    };
}

// WAV and AIFF

QByteArray chunk(const QByteArray& id, const QByteArray& content, bool isBig = false) {
    // Content of odd length gets a zero behind it that the size does not count: INAM with "Old"
    // takes 8 + 3 + 1 bytes and says 3.
    return id + (isBig ? number(content.size(), 8) : little(content.size())) + content +
           QByteArray(content.size() % 2, '\0');
}

QList<MadeSong> chunkSongs() {
    const QByteArray music = TempFolder::readFile(TestMedia::path(u"music.wav"_s));
    // This needs a test file with a head of 12 bytes, a format chunk of 8 + 16 bytes and the sound
    // directly behind.
    const QByteArray format = music.mid(12, 24), sound = music.mid(36), data = sound.mid(8);
    const QByteArray info = chunk("LIST", "INFO" + chunk("INAM", "Old") + chunk("IXYZ", "\xFF mine") +
                                              chunk("ISBJ", "Trains") + chunk("ICRD", "1999-05-01") +
                                              chunk("ISFT", "Encoder")),
                     more = chunk("bext", QByteArray(603, 'b')) +
                            chunk("LIST", "adtl" + chunk("labl", "Chorus"));
    const auto wav = [](const QByteArray& chunks) {
        return "RIFF" + little(chunks.size() + 4) + "WAVE" + chunks;
    };
    const auto aiff = [](const QByteArray& chunks) {
        return "FORM" + number(chunks.size() + 4, 8) + "AIFF" + chunks;
    };
    // The true size of the sound takes eight bytes from the ninth on; its upper half is the first
    // four of the zeros.
    const QByteArray sizes = little(0) + little(0) + little(data.size()) + QByteArray(16, '\0');
    const QByteArray common = chunk("COMM", QByteArray(18, 'c'), true),
                     named = common + chunk("NAME", "Old", true),
                     big = chunk("SSND", QByteArray(501, 's'), true) + chunk("MARK", "markers", true);
    // The long recording has FFFFFFFF for its sizes, which sends a reader to the ds64 chunk. The
    // three bytes behind INAM are too few for the head of another chunk.
    return {
        {"both tags", "wav",
         wav(format + info + sound + more + chunk("id3 ", tag(3, foreignFrames(3), 100)))},
        {"two lists", "wav",
         wav(format + sound + info + chunk("LIST", "INFO" + chunk("INAM", "Older") + chunk("IART", "A")))},
        {"a list alone", "wav", wav(more + format + sound + info)},
        {"a list that ends with something else", "wav",
         wav(format + sound + chunk("LIST", "INFO" + chunk("INAM", "Old") + "\1\2\3"))},
        {"no tag", "wav", wav(format + sound)},
        {"a long recording", "wav",
         "RF64" + little(0xFFFFFFFF) + "WAVE" + chunk("ds64", sizes) + format + "data" + little(0xFFFFFFFF) +
             data + info},
        {"both tags behind the sound", "aiff",
         aiff(named + big + chunk("ID3 ", tag(4, foreignFrames(4)), true))},
        {"a tag in front of the sound", "aiff",
         aiff(named + chunk("ID3 ", tag(3, foreignFrames(3)), true) + big)},
        {"no tag", "aiff", aiff(common + big)},
    };
}

} // namespace

// The description alone does not identify a song: "no tag" is there as mp3, wav and aiff.
QList<MadeSong> madeSongs() {
    return mp3Songs() + flacSongs() + mp4Songs() + chunkSongs();
}

} // namespace lorimel
