/*
 * Tests how tags of MP4 songs are read and saved, on songs put together byte by byte. The helpers
 * nest atoms, and the fixture writes them to a song in a temporary folder, with a table of offsets
 * that points at the sound. Most tests save a change through the library and read the raw bytes
 * again: the tag must have changed, the atoms of others must still be there, and the table must
 * still lead to the sound, wherever it has moved. The later tests also work on an MP4Tag in
 * memory, to see how fields map to items.
 */
#include <gtest/gtest.h>

#include <functional>

#include "support/TempFolder.h"
#include "support/TestMedia.h"
#include "tags/MP4Tag.h"
#include "tags/RawID3v2.h"
#include "tags/SaveSong.h"
#include "tags/VQTagLibPropertyFile.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Gives four bytes, highest first. The sizes in atom() and the steps of 4 in the tests rely on
// that width.
QByteArray number(qsizetype value) {
    return RawID3v2::number(value, 8);
}
// The size counts its own four bytes and the four of the name: atom("ftyp", "M4A ") is 12 bytes
// long and begins with the number 12.
QByteArray atom(const QByteArray& type, const QByteArray& content) {
    return number(content.size() + 8) + type + content;
}
// A value has 16 bytes in front: size, name, type and four zeros. The types used here are 0 for
// plain bytes, 1 for UTF-8, 13 for JPEG, 14 for PNG and 21 for an integer.
QByteArray data(int type, const QByteArray& value) {
    return atom("data", number(type) + QByteArray(4, '\0') + value);
}
// An item with a free name is known by owner and name together, so two owners can use the same
// name. Both atoms carry four bytes of version and flags before their text.
QByteArray freeItem(const QByteArray& owner, const QByteArray& name, const QByteArray& value) {
    return atom("----", atom("mean", number(0) + owner) + atom("name", number(0) + name) + data(1, value));
}

// The bytes are all alike, yet an offset that is wrong by one still shows: a byte of a neighbour
// gets in, or the file ends too early.
const QByteArray sound = QByteArray(500, 's');

// Each test gets a fixture and a folder of its own. Within a test there is one song.m4a, so a
// second make() replaces the first file and the path stays the same.
class MP4 : public testing::Test {
  protected:
    // The table of the track tells where the sound begins; the sound stands behind everything or in front.
    std::string make(const QByteArray& udta, const QByteArray& behind = {}, bool soundFirst = false) {
        const QByteArray head = atom("ftyp", "M4A ");
        const auto moovWith = [&](qsizetype offset) {
            // Two entries, 100 bytes apart, show whether a save moves the whole table or just its
            // first entry.
            const QByteArray table =
                atom("stco", number(0) + number(2) + number(offset) + number(offset + 100));
            return atom("moov", atom("mvhd", "header") +
                                    atom("trak", atom("mdia", atom("minf", atom("stbl", table)))) + udta);
        };
        const QByteArray mdat = atom("mdat", sound);
        // The offset is a number of fixed width, so moovWith(0) is as long as the final atom and
        // can be measured before the offset is known. With the sound in front this gives 12 + 8 =
        // 20, the first byte behind the header of "mdat".
        const qsizetype offset = head.size() + 8 + (soundFirst ? 0 : moovWith(0).size() + behind.size());
        return folder
            .write(u"song.m4a"_s, soundFirst ? head + mdat + moovWith(offset) + behind
                                             : head + moovWith(offset) + behind + mdat)
            .toStdString();
    }
    // Reads the file anew at each call, so it shows what is on disk now.
    QByteArray saved() const { return folder.read(u"song.m4a"_s); }
    // Goes the way of a player: takes the first offset from the table and cuts out the sound
    // there. The 12 bytes skipped are the name, the version with flags, and the count.
    QByteArray soundByTable() const {
        const qsizetype table = saved().indexOf("stco") + 12;
        EXPECT_EQ(RawID3v2::readNumber(saved(), table + 4, 8) - RawID3v2::readNumber(saved(), table, 8), 100);
        return saved().mid(RawID3v2::readNumber(saved(), table, 8), sound.size());
    }
    // "meta" has four bytes of version and flags before its first child, unlike the other
    // containers built here. The padding stands behind the list, within "meta".
    static QByteArray metaWith(const QByteArray& items, const QByteArray& padding = {}) {
        return atom("meta", number(0) + atom("hdlr", "handler") + atom("ilst", items) + padding);
    }

    TempFolder folder;
};

} // namespace

TEST_F(MP4, KeepsEverythingElseWhenTheTitleChanges) {
    // The escape is octal because it ends after three digits. A hexadecimal one would take the "a"
    // of "nam" as a further digit.
    const QByteArray title = atom("\251nam", data(1, "Old"));
    // A mixture that must come through byte for byte and in order: a full date, a genre number, a
    // cover with a foreign atom between two pictures, items of two owners, and an item without any
    // data atom. Values that begin with a zero byte need their length given, or they would end
    // there.
    const QByteArray items =
        atom("\251day", data(1, "2019-05-01T07:00:00Z")) + atom("gnre", data(0, QByteArray("\0\22", 2))) +
        atom("covr", data(13,
                          "\xFF\xD8\xFF\xE0"
                          "1") +
                         atom("name", "note") + data(14, "\x89PNG\r\n\x1A\n")) +
        freeItem("com.apple.iTunes", "iTunNORM", " 0001") + freeItem("org.example", "a:b", "mine") +
        atom("tmpo", data(21, QByteArray("\0\0\0\170", 4))) + atom("XYZ ", "no data") +
        atom("cnID", data(21, "1234"));
    const QByteArray chapters = atom("chpl", "chapters");
    // The new title is 8 bytes longer than the old one. The padding of 108 bytes can give them up
    // and the file keeps its size; without padding the file has to grow.
    for (const QByteArray& padding : {QByteArray(), atom("free", QByteArray(100, '\0'))}) {
        const std::string path = make(atom("udta", metaWith(title + items, padding) + chapters));
        const qsizetype size = saved().size();
        ASSERT_TRUE(saveSong(path, VQTagKey_Title, "A new title"));
        EXPECT_TRUE(saved().contains(atom("ilst", atom("\251nam", data(1, "A new title")) + items)));
        EXPECT_TRUE(saved().contains(chapters));
        EXPECT_EQ(soundByTable(), sound);
        EXPECT_EQ(saved().size() == size, !padding.isEmpty());
    }
}

// Offsets of the sound stand in several kinds of atoms, 4 or 8 bytes wide, in "moov" as well as in
// fragments and their index. A save that moves the sound must correct each of them.
TEST_F(MP4, EveryKindOfTableFollowsTheSound) {
    const QByteArray zero = number(0), head = atom("ftyp", "M4A ");
    const auto track = [](const QByteArray& table) {
        return atom("moov", atom("trak", atom("mdia", atom("minf", atom("stbl", table)))));
    };
    const auto fragment = [&](const QByteArray& table) {
        return atom("moov", atom("mvhd", "header")) + atom("moof", atom("traf", table));
    };
    const auto index = [&](const QByteArray& table) {
        return atom("moov", atom("mvhd", "header")) + atom("mfra", table);
    };
    // The table ends with the place of the sound.
    struct Row {
        const char* name;
        std::function<QByteArray(const QByteArray&)> wrap;
        // What stands between the name of the atom and the offset; its length is needed again to
        // find the offset in the saved file.
        QByteArray front;
        int width;
    };
    // In "tfhd" the flag 1 says that an offset follows the track number. In "tfra" version 1, set
    // by 1 << 24, makes both time and offset 8 bytes wide, hence two zeros for the time.
    const Row rows[] = {
        {"stco", track, zero + number(1), 4},
        {"co64", track, zero + number(1), 8},
        {"tfhd", fragment, number(1) + number(7), 8},
        {"tfra", index, zero + number(7) + zero + number(1) + number(0), 4},
        {"tfra", index, number(1 << 24) + number(7) + zero + number(1) + zero + zero, 8},
    };
    for (const Row& row : rows) {
        // An entry of "tfra" goes on behind the offset with three numbers, here one byte each
        // because the field for their lengths is 0.
        const QByteArray rest(qstrcmp(row.name, "tfra") == 0 ? 3 : 0, '\1');
        const auto before = [&](qsizetype offset) {
            const QByteArray place = (row.width == 8 ? zero : QByteArray()) + number(offset);
            return head + row.wrap(atom(row.name, row.front + place + rest));
        };
        const QByteArray file = before(before(0).size() + 8) + atom("mdat", sound);
        ASSERT_TRUE(saveSong(folder.write(u"song.m4a"_s, file).toStdString(), VQTagKey_Title, "Title"));
        // Points at the lower four bytes of the offset. For "co64" that is 4 + 8 + 8 - 4 = 16
        // bytes from the start of the name.
        const qsizetype place = saved().indexOf(row.name) + 4 + row.front.size() + row.width - 4;
        // No length is given to mid(), so the sound must also be the last thing in the file. As
        // the file has grown, an offset left as it was would fail here.
        EXPECT_EQ(saved().mid(RawID3v2::readNumber(saved(), place, 8)), sound) << row.name << row.width;
        EXPECT_GT(saved().size(), file.size());
    }
}

TEST_F(MP4, ATableFollowsOnceWhereATrackIsTooShort) {
    make({});
    QByteArray file = saved();
    // With 16 bytes the track ends right after the header of "mdia". The table can then be reached
    // through "mdia" and again through "minf", and adding the shift twice would miss the sound.
    file.replace(file.indexOf("trak") - 4, 4, number(16)); // "minf" seems to stand behind it, too
    const std::string path = folder.write(u"song.m4a"_s, file).toStdString();
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
    EXPECT_EQ(soundByTable(), sound);
}

// The track claims the first bytes of the "udta" behind it, so it is unclear where one ends and
// the other begins. The save must fail and leave the file as it was.
TEST_F(MP4, NothingIsPutIntoAnAtomBehindATrackThatIsTooLong) {
    const std::string path = make(atom("udta", atom("chpl", "chapters")));
    QByteArray song = saved();
    // The last byte of the size, just before the name. It goes from 56 to 62, so the track reaches
    // six bytes into "udta".
    const qsizetype size = song.indexOf("trak") - 1;
    song[size] = char(song[size] + 6);
    folder.write(u"song.m4a"_s, song);
    EXPECT_FALSE(saveSong(path, VQTagKey_Title, "Title"));
    EXPECT_EQ(saved(), song);
}

TEST_F(MP4, AnAtomWithALongSizeKeepsIt) {
    const QByteArray head = atom("ftyp", "M4A ");
    const auto moov = [](qsizetype offset) {
        const QByteArray table = atom("stco", number(0) + number(1) + number(offset)),
                         track = atom("trak", atom("mdia", atom("minf", atom("stbl", table))));
        // A size of 1 means that the true size follows the name in eight bytes, which makes the
        // header 16 bytes long instead of 8.
        return number(1) + "moov" + number(0) + number(track.size() + 16) + track;
    };
    const QByteArray file = head + moov(head.size() + moov(0).size() + 8) + atom("mdat", sound);
    const std::string path = folder.write(u"song.m4a"_s, file).toStdString();
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "Title"));
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "Title");
    // The lower half of the long size, behind 4 bytes of short size, 4 of name and 4 of upper
    // half. It must have grown with the tag, so that "mdat" begins exactly where "moov" ends.
    const qsizetype moovAt = head.size(), size = RawID3v2::readNumber(saved(), moovAt + 12, 8);
    EXPECT_EQ(saved().mid(moovAt, 8), number(1) + "moov");
    EXPECT_EQ(saved().mid(moovAt + size), atom("mdat", sound));
}

TEST_F(MP4, FindsRoomBesideTheSound) {
    // Saves a title into a song with a free atom of the given total size before the sound, and
    // returns by how much the file grew.
    const auto save = [&](qsizetype room) {
        const std::string path = make({}, room > 0 ? atom("free", QByteArray(room - 8, '\0')) : QByteArray());
        const qsizetype size = saved().size();
        EXPECT_TRUE(saveSong(path, VQTagKey_Title, "Title"));
        EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "Title") << room;
        EXPECT_EQ(soundByTable(), sound) << room;
        qsizetype end = 0;
        // Walks from atom to atom by their sizes and must land exactly on the end of the file. The
        // minimum of 8 keeps a size of 0 from stopping the walk forever.
        while (end + 8 <= saved().size())
            end += std::max<qsizetype>(8, RawID3v2::readNumber(saved(), end, 8));
        EXPECT_EQ(end, saved().size()) << "one atom follows the other with room for " << room;
        return saved().size() - size;
    };
    // The growth without any room is exactly what the tag needs, so the cases below are measured
    // from it.
    const qsizetype needed = save(0);
    EXPECT_GT(needed, 0);
    // A remainder of 0 needs no atom and one of 8 is just the header of an empty one. With 4 left
    // over not even a header fits, so the file has to grow.
    for (const qsizetype left : {0, 8, 500}) EXPECT_EQ(save(needed + left), 0) << left;
    EXPECT_GT(save(needed + 4), 0) << "what is left is too small for an atom";
}

// Room left over is welcome for later saves, but not three million bytes of it: the file must
// shrink when the cover goes, whether or not there was a free atom before.
TEST_F(MP4, ALargeCoverThatGoesLeavesNoRoomBehind) {
    const QByteArray cover = "\x89PNG\r\n\x1A\n" + QByteArray(3'000'000, 'c');
    for (const qsizetype room : {0, 5'000}) {
        const QByteArray items = atom("\251nam", data(1, "Title")) + atom("covr", data(14, cover));
        const std::string path =
            make(atom("udta", metaWith(items)), room ? atom("free", QByteArray(room, '\0')) : QByteArray());
        const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
        file->setimg({});
        ASSERT_TRUE(file->save());
        EXPECT_LT(saved().size(), 50'000);
        EXPECT_EQ(soundByTable(), sound);
    }
}

TEST_F(MP4, MakesTheListWhereItIsMissing) {
    // From nothing at all to a "meta" without a list. Two cases have a "udta" of zeros inside a
    // further track, and the last is nine bytes that make no atom, since their size would read as
    // 0x01010101.
    const QByteArray places[] = {{},
                                 atom("udta", atom("chpl", "c")),
                                 atom("udta", atom("meta", number(0) + atom("hdlr", "handler"))),
                                 atom("trak", atom("udta", QByteArray(4, '\0'))),
                                 atom("trak", atom("udta", QByteArray(12, '\0'))),
                                 QByteArray(9, 1)};
    for (const QByteArray& udta : places) {
        for (const bool soundFirst : {false, true}) {
            const std::string path = make(udta, atom("uuid", "mine"), soundFirst);
            ASSERT_TRUE(saveSong(path, VQTagKey_Title, "Title"));
            EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "Title");
            EXPECT_EQ(soundByTable(), sound);
            // Taking the tag out again may move the sound a second time, so the table is checked
            // after this step too.
            EXPECT_TRUE(VQTagLibPropertyFileCreate(path)->stripTags());
            EXPECT_EQ(VQTagFile::createWithPath(path)->tagFormat(), "No tags");
            EXPECT_EQ(soundByTable(), sound);
        }
    }
}

// The damaged track claims a million bytes, far more than the file has, and a list stands behind
// its header. Adding a new list would leave two tags in the file, so saving must be refused.
TEST_F(MP4, ATagBehindDamagedAtomsIsNotHiddenByANewOne) {
    const QByteArray damaged =
        number(1'000'000) + "trak" + atom("udta", metaWith(atom("tmpo", data(21, "t"))));
    for (const QByteArray& udta : {damaged, atom("udta", atom("meta", number(0) + damaged))}) {
        EXPECT_FALSE(saveSong(make(udta, {}, true), VQTagKey_Title, "Title"));
    }
}

TEST_F(MP4, EveryFieldReadsBackWhatWasWritten) {
    MP4Tag tag;
    // Tempo and year are stored in a form that does not take just any text, so they get values
    // that fit.
    const auto value = [](std::uint32_t key) {
        return key == VQTagKey_Tempo ? "120" : key == VQTagKey_Year ? "2019" : sampleValue(key);
    };
    for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
        tag.write(VQTagKey(key), value(key));
    // Goes through the rendered bytes, so that writing and parsing are both covered. All fields
    // are set at once, which also shows when one overwrites the item of another.
    const MP4Tag again(tag.render());
    for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
        EXPECT_EQ(again.read(VQTagKey(key)), value(key)) << key;
    for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key) tag.write(VQTagKey(key), {});
    EXPECT_EQ(tag.fieldCount(), 1); // "rtng" stays, as 0
    EXPECT_EQ(tag.read(VQTagKey_Advisory), "");
}

// Both fields live in "\251day": the year is the beginning of the date. Clearing the release date
// leaves the year, while clearing the year takes the whole item.
TEST_F(MP4, YearAndReleaseDateShareAnItem) {
    MP4Tag tag;
    tag.write(VQTagKey_Year, "1999");
    tag.write(VQTagKey_ReleaseDate, "");
    EXPECT_EQ(tag.read(VQTagKey_Year), "1999");
    tag.write(VQTagKey_ReleaseDate, "2019-03-07");
    EXPECT_EQ(tag.read(VQTagKey_Year), "2019");
    tag.write(VQTagKey_Year, "");
    EXPECT_TRUE(tag.isEmpty());

    // Each change starts from 2019-05-01; the last column is what the item must then hold, with an
    // empty text for no item.
    const std::tuple<VQTagKey, const char*, const char*> changes[] = {
        {VQTagKey_Year, "2020", "2020"},
        {VQTagKey_Year, "", ""},
        {VQTagKey_ReleaseDate, "2020-01-02", "2020-01-02"},
        {VQTagKey_ReleaseDate, "", "2019"},
    };
    for (const auto& [key, value, stored] : changes) {
        const std::string path = make(atom("udta", metaWith(atom("\251day", data(1, "2019-05-01")))));
        ASSERT_TRUE(saveSong(path, key, value));
        EXPECT_EQ(saved().contains("\251day"), *stored != '\0') << value;
        // The bytes searched for include the size of the atom, 20 for "2019", so a longer date
        // that merely begins with that year does not match.
        EXPECT_TRUE(saved().contains(data(1, stored)) || *stored == '\0') << value;
    }
}

TEST_F(MP4, FindsAListThatIsTooLongForTheAtomAroundIt) {
    const QByteArray artist = atom("\251ART", data(1, "Artist"));
    QByteArray udta = atom("udta", metaWith(artist));
    // Both sizes are made 8 too small, so the list sticks out of "meta" and "udta" by 8 bytes. The
    // artist in it must still be found and kept when the title is added.
    for (const char* name : {"udta", "meta"}) {
        const qsizetype size = udta.indexOf(name) - 4;
        udta.replace(size, 4, number(RawID3v2::readNumber(udta, size, 8) - 8));
    }
    const std::string path = make(udta);
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "Title"));
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Artist), "Artist");
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "Title");
}

// A label of another owner is neither shown nor changed. The genre number 18, octal 22, counts
// from 1 and means Rock; it must go when the genre is cleared, or Rock would come back.
TEST_F(MP4, LeavesTheItemsOfOthersAndNoOldGenreNumber) {
    const QByteArray theirs = freeItem("org.example", "LABEL", "theirs");
    const std::string path =
        make(atom("udta", metaWith(theirs + atom("gnre", data(0, QByteArray("\0\22", 2))))));
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Label), "");
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Genre), "Rock");
    ASSERT_TRUE(saveSong(path, VQTagKey_Label, "Mine"));
    ASSERT_TRUE(saveSong(path, VQTagKey_Genre, {}));
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Label), "Mine");
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Genre), "");
    EXPECT_TRUE(saved().contains(theirs));
}

TEST_F(MP4, TellsTheKindOfMedia) {
    // The text wins where it names the same kind as the number, otherwise the name of the number
    // is shown. The kind 21, octal 25, shows nothing, and without a number the text stands alone.
    const std::tuple<const char*, const char*, const char*> kinds[] = {{"\2", "Audio Book", "Audio Book"},
                                                                       {"\2", "Something", "Audiobook"},
                                                                       {"\25", "", ""},
                                                                       {nullptr, "Vinyl", "Vinyl"}};
    for (const auto& [kind, text, shown] : kinds) {
        MP4Tag tag;
        tag.write(VQTagKey_Media, text);
        // Set after the text, so that "stik" holds the number of this row whatever write() has put
        // there.
        tag.setData("stik", kind ? std::vector<MP4Tag::Value>{{MP4Tag::Integer, kind}}
                                 : std::vector<MP4Tag::Value>());
        EXPECT_EQ(tag.read(VQTagKey_Media), shown) << text;
    }
    const std::pair<const char*, int> texts[] = {
        {"Music Video", 6}, {"movie", 0}, {"Normal", 1}, {"Podcast", -1}, {"", -1}};
    // Upper and lower case make no difference, and -1 stands for a text without a kind. Normal is
    // 1, so 0 is a real result and not a failure.
    for (const auto& [text, kind] : texts) EXPECT_EQ(VQMP4MediaKindParse(text), kind) << text;
}

TEST_F(MP4, ReadsRatingsAndReplacesTheFirstPicture) {
    MP4Tag tag;
    // Octal 74 is 60, and 20 points make a star, which gives 3. The other item has a scale of its
    // own with 51 points to a star, so 4 stars become 80 and 204.
    tag.setData("rate", {{MP4Tag::Integer, TagLib::ByteVector("\0\74", 2)}});
    EXPECT_EQ(tag.read(VQTagKey_Rating), "3");
    tag.write(VQTagKey_Rating, "4");
    EXPECT_EQ(tag.text("rate"), "80");
    EXPECT_EQ(tag.text(":rating wmp"), "204");

    const TagLib::ByteVector jpeg("\xFF\xD8\xFF\xE0", 4), png("\x89PNG\r\n\x1A\n", 8);
    tag.setData("covr", {{MP4Tag::JPEG, jpeg}, {MP4Tag::JPEG, jpeg}});
    // Only the picture pointed at is replaced, and its type follows the new bytes from JPEG to
    // PNG. The second picture has the same bytes as the first and must still stay.
    tag.writePicture(&tag.pictures().front(), png, nullptr);
    EXPECT_EQ(tag.data("covr").size(), 2u);
    EXPECT_EQ(tag.data("covr").front().type, MP4Tag::PNG);
    EXPECT_EQ(tag.data("covr").back().data, jpeg);
}

// A field can stand in several items. Writing just one would leave an old value in the other for
// programs that read that one.
TEST_F(MP4, EveryItemOfAFieldIsWrittenAndCleared) {
    MP4Tag tag;
    tag.setValues(":CATALOGNUMBER", {"A"});
    tag.setValues("cat#", {"B"});
    tag.write(VQTagKey_CatalogNumber, "C");
    for (const char* name : {":CATALOGNUMBER", "cat#"}) EXPECT_EQ(tag.text(name), "C") << name;
    tag.write(VQTagKey_CatalogNumber, "");
    EXPECT_TRUE(tag.isEmpty());
}

TEST_F(MP4, AnItemWithDataIsNeitherShownNorWritten) {
    MP4Tag tag;
    // Binary data under a name that can also hold text. The length is given because the zeros
    // inside would cut it short.
    const TagLib::ByteVector data("vers\0\0\0\1acbf\0\0\0\3", 16);
    tag.setData(":Encoding Params", {{MP4Tag::Implicit, data}});
    // The first empty value shows that the data is not taken for text, the last that clearing the
    // field does not remove it. The other items of the field follow each value.
    for (const char* value : {"", "Me", ""}) {
        tag.write(VQTagKey_EncodedBy, value);
        EXPECT_EQ(tag.read(VQTagKey_EncodedBy), value);
        for (const char* name : {"\251too", ":tool", ":cdec"}) EXPECT_EQ(tag.text(name), value) << name;
        EXPECT_EQ(tag.data(":Encoding Params").at(0).data, data);
    }
    // Without such data the same item is an ordinary place for the text.
    MP4Tag other;
    other.write(VQTagKey_EncodedBy, "Me");
    EXPECT_EQ(other.text(":Encoding Params"), "Me");
}

TEST_F(MP4, AZeroAtTheEndIsNoPartOfAText) {
    // An implicit type alone does not make an item binary: a text that merely ends in a zero is
    // still read and replaced.
    for (const MP4Tag::Type type : {MP4Tag::Implicit, MP4Tag::UTF8}) {
        MP4Tag tag;
        tag.setData(":LABEL", {{type, TagLib::ByteVector("Old\0", 4)}});
        EXPECT_EQ(tag.read(VQTagKey_Label), "Old");
        tag.write(VQTagKey_Label, "New");
        EXPECT_EQ(tag.read(VQTagKey_Label), "New");
    }
}

// Reading gives the first of two equal items, but clearing must take both. Otherwise "Older" or
// the second cover would turn up after the save.
TEST_F(MP4, ItemsThatStandThereTwiceAreChangedTogether) {
    const QByteArray cover = atom("covr", data(13, "\xFF\xD8\xFF\xE0"));
    const std::string path = make(atom("udta", metaWith(atom("\251nam", data(1, "Old")) +
                                                        atom("\251nam", data(1, "Older")) + cover + cover)));
    const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
    EXPECT_EQ(file->getTagValue(VQTagKey_Title), "Old");
    file->setTagValue({}, VQTagKey_Title);
    file->setimg({});
    ASSERT_TRUE(file->save());
    EXPECT_EQ(VQTagFile::createWithPath(path)->tagFormat(), "No tags");
}
