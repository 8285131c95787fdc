/*
 * Measures how well tags are read from paths, by making up songs whose right tags are known.
 * Library draws names and numbers and writes them into a layout, and the path that results goes
 * through VQTagLibImportTagsFromPath. The guesses are then counted against the tags that went in,
 * and countSpoilt checks what dropWorseTags leaves of them. As the names are random, the test sets
 * limits on the sums instead of asking for each song to be right.
 */
#include <gtest/gtest.h>

#include <QStringList>
#include <iostream>
#include <random>

#include "loadtags/PathMerge.h"
#include "loadtags/PathTags.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// How people call their songs: %A artist, %L album, %T title, %Y year, %N track as "07", %n as "7", %d disc.
// %a, %l and %t are written small, with underscores.
constexpr const char* layouts[] = {
    "%A/%L/%N %T",
    "%A/%L/%N - %T",
    "%A/%L (%Y)/%N. %T",
    "%A/%Y - %L/%N - %T",
    "%A/[%Y] %L/%n. %T",
    "%A - %L (%Y)/%N - %A - %T",
    "%A - %Y - %L/%N %T",
    "%A - %L/%A - %T",
    "%A - %L [%Y, MP3, 320]/%N. %A - %T",
    "%A/%L/CD%d/%N %T",
    "%A/%L (Disc %d)/%N %T",
    "%A/%L/Disc %d - Bonus/%N %T",
    "%A/%L/%d-%N %T",
    "%A/%L/%d%N %T",
    "%A - %L - %N - %T",
    "%A - %L - %N %T",
    "%N - %A - %T",
    "%A - %T",
    "%A - %T (Official Video)",
    "%A/%A - %L - %N - %T",
    "%A/%L/%A - %L - %N - %T",
    "%a-%l-WEB-%Y-XYZ/%N-%a-%t",
    "Rock/%A/%L/%N - %T",
    "%A/Singles/%T",
    "%A/%L [FLAC]/%N - %T",
    "%A/%L (%Y) [FLAC 24-96]/%N - %T",
    "Compilations/%L/%N %T",
    "%A/Albums/%Y - %L/%N - %T",
    "%A/%L Disc %d/%N - %T",
    "%A/%L/%n - %T",
    "%A/%L (Deluxe Edition)/%N %T",
    "%A/%L/%T",
    "%A/%L - %Y/%N_%T",
    "%A/%Y/%L/%N %T",
    "%A/(%Y) %L/%N %T",
    "%A/%L [%Y]/%A - %N - %T",
    "%A - [%Y] %L/%N. %T",
    "%A/%L/Disc %d/%N. %A - %T",
    "%A - %L (%Y) [320]/%N. %T",
    "%A/%L (CD %d)/%N. %T",
    "%a_-_%l_(%Y)/%N_-_%t",
    "Audiobooks/%A/%L/%N - %T",
    "%A/%A - %L (%Y)/%N - %T",
    "%A - %L/%N. %T",
    "[%N] %A - %T",
    "Jazz/%A - %L/%N %T",
    "%A - %T [Official Audio]",
    "%A/%L/CD %d of 2/%N - %T",
    "%A/%L/d%dt%N. %T",
    "%A/%L/Disc %d/%n. %T",
    "%A - Discography/%Y - %L/%N. %T",
    "%A - %L (%Y) FLAC/%N - %T",
    "%A/%L/%d - %N %T",
    "%A/%L/CD%d/CD%d - %N - %T",
    "%A - %L - CD%d - %N - %T",
    "%A/%L/%T - %n",
    "%A/%L/%A - %T - %Y",
    "%A/%L/%N - %T - 128 bpm",
    "%A - %T - 320",
    "%A/%L/%N %T (2)",
};

// Every second name is of the second kind.
struct Names {
    const QStringList usual, awkward;
};
// The awkward names look like tracks, years or discs, or hold the signs that layouts put between
// fields, such as "Kites - Live". A name must hold no slash, which would add a folder to the path,
// and no "|", at which the lists are split.
const Names artists{
    u"Nova Kestrel|The Quiet Fleet|Orla Venn|Brine Choir"_s.split(u'|'),
    (u"21 Lanterns|4 Minute Men|Ray-O-Vega|A.R.K.O.|Dr. Tamsin Vale|Mira Stroud & Tobin Lake|M83 Choir|"
     u"小林みどり|Земля Ветров|Zoë's Choir|Blank-182|Vale, Tamsin|U9|1999"_s)
        .split(u'|')},
    albums{
        u"Paper Harbour|Stone Weather|Low Tide|Morning Static"_s.split(u'|'),
        (u"1984|Twenty|Half-Life|Sub.Zero|Live 1999-2003|Vol. 3|Greatest Hits|III|青い夜|Тихий порт|Album|4|"
         u"Live at Dock 9|Nos. 5 & 7|Sea Birds (Live)|Discover|CDs Of The World|Hits 2|Songs From 1979|EP"_s)
            .split(u'|')},
    titles{u"Slow Lanterns|Pilot Light|Open Doors|Kites"_s.split(u'|'),
           (u"22|1999|505|10,000 Ways|Hi-Fi Lo-Fi|S.O.S.|Kites (Live)|Ashes (feat. Tobin Lake)|Kites - "
            u"Live|Vol. 2|50-50|"
            u"「月」|Ночь|X|Go|What's Up, Doc|...And Then Rain|3 AM|Part 2|99 Balloons|No. 5|Song 2|"
            u"Suite No. 1 in G, BWV 1007 - I. Prélude"_s)
               .split(u'|')};

struct NamedSong {
    QString path;
    TagDictionary tags;
};

class Library {
  public:
    // The same seed draws the same songs again, as long as the layouts, the lists and the order of
    // the draws stay as they are.
    explicit Library(unsigned seed) : m_random(seed) {}

    // Fills one layout and notes the right tags on the way. A tag is set only if its sign occurs
    // in the layout, so a song from "%A - %T" has an artist and a title but no album, and a
    // guessed album counts as wrong.
    NamedSong draw(const char* layout) {
        const QString artist = name(artists), album = name(albums), title = name(titles),
                      track = QString::number(number(1, 19));
        const auto small = [](const QString& text) { return text.toLower().replace(u' ', u'_'); };
        const struct {
            QString sign, written;
            TagName tag;
            // The right tag is the text as written in the path unless a piece gives another. Track
            // 7 is written "07" for %N but its tag is "7", and "low_tide" for %l still stands for
            // "Low Tide".
            QString text = written;
        } pieces[] = {{u"%A"_s, artist, "artist"},
                      {u"%L"_s, album, "album"},
                      {u"%T"_s, title, "title"},
                      {u"%a"_s, small(artist), "artist", artist},
                      {u"%l"_s, small(album), "album", album},
                      {u"%t"_s, small(title), "title", title},
                      {u"%Y"_s, QString::number(number(1960, 2024)), "year"},
                      {u"%N"_s, track.rightJustified(2, u'0'), "trackNumber", track},
                      {u"%n"_s, track, "trackNumber"},
                      {u"%d"_s, QString::number(number(1, 3)), "discNumber"}};
        NamedSong song{u"/data/"_s + QString::fromUtf8(layout) + u".mp3"_s, {}};
        // The sign must be looked for before it is replaced. Both steps heed case, which keeps %A
        // and %a apart, and a sign that occurs twice gets the same text in both places. Names must
        // not contain any of the signs, or a later piece would write into them.
        for (const auto& piece : pieces) {
            if (song.path.contains(piece.sign)) song.tags[piece.tag] = piece.text.toStdString();
            song.path.replace(piece.sign, piece.written);
        }
        // An edition is part of the album's name, so it is expected in the tag, unlike remarks
        // such as [FLAC] in other layouts.
        if (song.path.contains(u"(Deluxe Edition)"_s)) song.tags["album"] += " (Deluxe Edition)";
        return song;
    }

  private:
    int number(int from, int to) { return std::uniform_int_distribution(from, to)(m_random); }
    QString name(const Names& names) {
        // The kind is drawn first and the name after it, so the longer awkward list does not come
        // up more often than the usual one. Both ends of number() are included, hence the size
        // less one, and neither list may be empty.
        const QStringList& some = number(0, 1) ? names.usual : names.awkward;
        return some[number(0, int(some.size()) - 1)];
    }
    std::mt19937 m_random;
};

// Compares as QString because case must also be ignored outside ASCII, as in "Ночь" and "ночь".
// Layouts with small letters could not be read right otherwise.
bool areSame(const std::string& a, const std::string& b) {
    return QString::fromStdString(a).compare(QString::fromStdString(b), Qt::CaseInsensitive) == 0;
}

// How many right tags the path would make worse.
int countSpoilt(const NamedSong& song, TagDictionary found) {
    // The song gets its right tags, and made-up ones where the layout tells nothing. With "%A -
    // %T" the album becomes "Own Record", so a guessed album that outlives dropWorseTags is
    // counted as spoilt. The copy in found is ours to thin out.
    TagDictionary own = song.tags;
    merge(own, {{"artist", "Corin Hale"}, {"album", "Own Record"}, {"year", "1951"}, {"trackNumber", "31"}},
          Merge::FillGaps);
    own["albumArtist"] = own["artist"];
    dropWorseTags(found, own);
    return int(std::ranges::count_if(own, [&](const auto& tag) {
        const std::string& guess = valueOf(found, tag.first);
        // A guess that was dropped does no harm, and one that equals the tag changes nothing.
        // Discs are left out of the count.
        return tag.first != "discNumber" && !guess.empty() && !areSame(guess, tag.second);
    }));
}

} // namespace

TEST(PathLayouts, AreReadAsPeopleReadThem) {
    constexpr int rounds = 10;
    // Set TEST_SEED to the seed printed by a failed run to get the same songs again.
    const unsigned seed =
        qEnvironmentVariableIsSet("TEST_SEED") ? qgetenv("TEST_SEED").toUInt() : std::random_device()();
    Library library(seed);
    int right = 0, wrong = 0, all = 0, spoilt = 0;
    for (int round = 0; round < rounds; ++round)
        for (const char* layout : layouts) {
            const NamedSong song = library.draw(layout);
            const TagDictionary found = VQTagLibImportTagsFromPath(song.path.toStdString());
            for (constexpr TagName tags[] = {"title", "artist", "album", "year", "trackNumber", "discNumber"};
                 const TagName tag : tags) {
                const std::string &guess = valueOf(found, tag), &good = valueOf(song.tags, tag);
                // Right and wrong do not add up to all. A missing guess counts as neither, while a
                // guess for a tag that the song lacks is wrong without adding to all.
                all += !good.empty();
                right += !good.empty() && areSame(guess, good);
                wrong += !guess.empty() && !areSame(guess, good);
            }
            spoilt += countSpoilt(song, found);
        }
    std::cout << "seed " << seed << ": " << right << " of " << all << " right, " << wrong << " wrong, "
              << spoilt << " right tags spoilt\n";
    // Some names can be read in two ways, such as the song "3 AM" and the band "1999".
    EXPECT_GE(right, all * 95 / 100);
    // The limits are whole numbers, multiplied before they are divided so that little is lost. Of
    // 2000 tags, 1900 must be right, while 80 may be wrong and 20 spoilt.
    EXPECT_LE(wrong, all * 4 / 100);
    EXPECT_LE(spoilt, all / 100);
}
