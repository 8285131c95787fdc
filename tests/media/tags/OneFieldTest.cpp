/*
 * Checks that saving a song through VQTagFile touches only what was edited. Each made song is
 * written to a temporary folder, opened for writing, perhaps edited, and saved; then the bytes on
 * disk are compared with those it was made of. After an edit, SongParts::changes names the pieces
 * that differ, and each must belong to the edited field. The other tests save without an edit, or
 * set the values that are already there, and expect no change.
 */
#include <gtest/gtest.h>

#include "support/TempFolder.h"
#include "tags/MadeSongs.h"
#include "tags/SaveSong.h"
#include "tags/SongParts.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

// A song is edited by one field after the other, and taken apart each time: nothing else may have changed.

namespace {

// One field with its new value, and the names that it has in the different kinds of tags.
struct Edit {
    VQTagKey key; // none for the cover
    const char* value;
    QByteArrayList pieces; // that may change
};

// The first piece also names the edit when a test fails, so that no list of pieces may be empty.
// Key 0 leads to setimg(), and the value beside it is not used.
const QList<Edit>& edits() {
    static const QList<Edit> list = {
        {VQTagKey_Title, "New title", {"TIT2", "title", "Title", "TITLE", "\251nam", "INAM", "NAME"}},
        {VQTagKey_Artist, "You; Me", {"TPE1", "artist", "Artist", "ARTIST", "\251ART", "IART", "ISTR"}},
        {VQTagKey_Year, "2001", {"TDRC", "TYER", "year", "DATE", "\251day", "ICRD"}},
        {VQTagKey_Track,
         "7/12",
         {"TRCK", "track", "TRACKNUMBER", "TRACKNUM", "TRACKTOTAL", "trkn", "ITRK", "IPRT"}},
        {VQTagKey_Comment, "New note", {"COMM", "comment", "COMMENT", "DESCRIPTION", "\251cmt", "ICMT"}},
        {VQTagKey(0), "", {"APIC", "picture", "covr", "Cover Art (Front)"}},
    };
    return list;
}

// Only the size is compared after saving, not the pixels.
QImage newCover() {
    QImage image(8, 8, QImage::Format_RGB32);
    image.fill(Qt::blue);
    return image;
}

} // namespace

TEST(OneField, ChangesAloneInEverySong) {
    const TempFolder folder;
    for (const MadeSong& song : madeSongs()) {
        if (QLatin1StringView(song.what) == "an old tag"_L1) continue; // gets a new one
        for (const Edit& edit : edits()) {
            // The small tag has no room for these, so that the song gets another one with everything in it.
            const bool isTooMuch = !edit.key || edit.key == VQTagKey_Track;
            if (isTooMuch && QLatin1StringView(song.what) == "the small tag alone"_L1) continue;
            SCOPED_TRACE(std::string(song.extension) + ", " + song.what + ": " +
                         edit.pieces.front().constData());
            const QString name = u"song."_s + QLatin1StringView(song.extension);
            // The original bytes are written again before each edit, so that edits do not add up.
            const std::string path = folder.write(name, song.bytes).toStdString();
            const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
            ASSERT_TRUE(file);
            if (edit.key)
                file->setTagValue(edit.value, edit.key);
            else
                file->setimg(newCover());
            ASSERT_TRUE(file->save());

            const QByteArrayList changed = SongParts::changes(song.bytes, folder.read(name));
            EXPECT_FALSE(changed.isEmpty());
            for (const QByteArray& piece : changed) {
                if (piece.startsWith("ID3v2") && !song.bytes.contains("ID3")) continue; // all of a new tag
                // Takes the bare name out of a piece: "APE Cover Art (Front)#1" would give "Cover
                // Art (Front)". It has to be the first space, as names may have spaces themselves.
                // Without a slash or space both searches give -1, and the name begins at 0.
                const QByteArray field = piece.left(piece.lastIndexOf('#'))
                                             .mid(std::max(piece.lastIndexOf('/'), piece.indexOf(' ')) + 1);
                EXPECT_TRUE(edit.pieces.contains(field) || edit.pieces.contains(field.toUpper()) ||
                            field == "hdlr")
                    << piece.constData();
            }
            // Opened anew, so that the value comes from the file and not from the object that was
            // edited.
            const auto saved = VQTagFile::createWithPath(path);
            if (edit.key)
                EXPECT_EQ(saved->getTagValue(edit.key), edit.value);
            else
                EXPECT_EQ(saved->getimg().size(), newCover().size());
        }
    }
}

TEST(OneField, NothingChangesWithoutAnEdit) {
    const TempFolder folder;
    for (const MadeSong& song : madeSongs()) {
        const QString name = u"song."_s + QLatin1StringView(song.extension);
        const std::string path = folder.write(name, song.bytes).toStdString();
        EXPECT_TRUE(VQTagFile::createWithPath(path, VQTagFile::ForWriting)->save());
        // This compares the bytes themselves and not the pieces, so that even a rewrite with the
        // same content would fail.
        EXPECT_EQ(folder.read(name), song.bytes) << song.extension << ' ' << song.what;
    }
}

// As when all rows are saved. Several tags of a song agree afterwards on what is shown.
TEST(OneField, ChangesNothingWhenItGetsTheValueThatItHas) {
    const TempFolder folder;
    // Whole descriptions are compared: "both tags" leaves out the WAV song, but not the AIFF song
    // "both tags behind the sound".
    const QByteArrayList severalTags = {"all kinds of tags", "ID3 tags around", "two comments", "both tags",
                                        "two lists"};
    for (const MadeSong& song : madeSongs()) {
        if (severalTags.contains(song.what)) continue;
        const QString name = u"song."_s + QLatin1StringView(song.extension);
        const std::string path = folder.write(name, song.bytes).toStdString();
        const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
        // The loop counts with an integer, as a plain enum has no ++, and needs keys without gaps
        // between the first and the last.
        for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
            file->setTagValue(file->getTagValue(VQTagKey(key)), VQTagKey(key));
        EXPECT_TRUE(file->save());
        EXPECT_EQ(SongParts::changes(song.bytes, folder.read(name)), QByteArrayList())
            << song.extension << ' ' << song.what;
    }
}
