/*
 * Damages songs at random, gives them a new title or none, and checks that another reader still
 * finds all it had found before. Each seed fixes the song, the damage and the length of the title
 * by itself, so a failure can be repeated alone.
 */
#include <gtest/gtest.h>

#include <random>

#include "support/TempFolder.h"
#include "tags/MadeSongs.h"
#include "tags/OtherReader.h"
#include "tags/SaveSong.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Bytes that are damaged lie among the tags: the sound of these songs is longer than all else.
constexpr int tagsLength = 2000;

QByteArray damaged(QByteArray song, std::mt19937& random) {
    const auto below = [&](qsizetype limit) { return qsizetype(random() % std::size_t(limit)); };
    const auto place = [&] {
        const qsizetype length = std::min<qsizetype>(song.size(), tagsLength);
        // Three of four places lie in the first 2000 bytes, the others in the last: in a song of
        // 10,000 bytes at 0 to 1999 or 8000 to 9999.
        return random() % 4 ? below(length) : song.size() - 1 - below(length);
    };
    for (qsizetype count = 1 + below(3); count > 0; --count) {
        const qsizetype at = place();
        switch (random() % 8) {
            case 0:
                song.remove(at, 1 + below(20));
                break;
            case 1:
                song.insert(at, QByteArray(1 + below(20), char(random() % 3 ? 0 : random())));
                break;
            case 2:
                // At least one byte stays, as below() divides by its limit.
                song.truncate(std::max<qsizetype>(1, song.size() - below(200)));
                break;
            default:
                song[at] = char(random());
        }
    }
    return song;
}

} // namespace

// Another program reads the same in a damaged song after it got a new title or none. TEST_SEED repeats a
// song, and TEST_SONGS makes a longer run.
TEST(DamagedSongs, KeepAllThatOthersFindInThem) {
    const unsigned first =
        qEnvironmentVariableIsSet("TEST_SEED") ? qgetenv("TEST_SEED").toUInt() : std::random_device()();
    const unsigned count = qEnvironmentVariable("TEST_SONGS", u"300"_s).toUInt();
    std::printf("TEST_SEED=%u\n", first);
    const TempFolder folder;
    const QList<MadeSong> songs = madeSongs();
    unsigned saved = 0, lost = 0;
    // The loop ends early after ten losses. The sum may wrap, hence the !=.
    for (unsigned seed = first; seed != first + count && lost < 10; ++seed) {
        std::mt19937 random(seed);
        const MadeSong& song = songs[qsizetype(random() % std::size_t(songs.size()))];
        const QString name = u"song."_s + QLatin1StringView(song.extension);
        const std::string path = folder.write(name, damaged(song.bytes, random)).toStdString();
        // Has to read the file before saveSong changes it.
        const OtherReader before(path);
        const std::size_t length = random() % 4 ? random() % 300 : 0; // without a title
        // A save that is refused loses nothing and is only left out of the count.
        if (!saveSong(path, VQTagKey_Title, std::string(length, 't'))) continue;
        ++saved;
        const std::string missing = OtherReader(path).missing(before);
        if (missing.empty()) continue;
        ++lost;
        ADD_FAILURE() << "TEST_SEED=" << seed << " TEST_SONGS=1: " << song.extension << ", " << song.what
                      << ", loses "
                      << QByteArray::fromStdString(missing).left(100).toPercentEncoding(" :/").constData();
    }
    // More than half must be saved, 151 of 300, or else refusing everything would pass.
    EXPECT_GT(saved, count / 2);
}
