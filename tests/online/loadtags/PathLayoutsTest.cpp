#include <gtest/gtest.h>

#include <QStandardPaths>
#include <QString>
#include <iostream>
#include <random>

#include "loadtags/PathMerge.h"
#include "loadtags/PathTags.h"

using namespace lorimel;

namespace {

// How people call their songs. A letter behind "%" stands for artist, album, title and year, "#" for the
// track
// ("%n" as "7", "%N" as "07") and "%d" for the disc. What is written with a small letter has underscores and
// small letters. What no sign names cannot be read.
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
};

constexpr const char* plainArtists[] = {"Nova Kestrel", "The Quiet Fleet", "Orla Venn", "Brine Choir"};
constexpr const char* plainAlbums[] = {"Paper Harbour", "Stone Weather", "Low Tide", "Morning Static"};
constexpr const char* plainTitles[] = {"Slow Lanterns", "Pilot Light", "Open Doors", "Kites"};
constexpr const char* artists[] = {"21 Lanterns",
                                   "4 Minute Men",
                                   "Ray-O-Vega",
                                   "A.R.K.O.",
                                   "Dr. Tamsin Vale",
                                   "Mira Stroud & Tobin Lake",
                                   "Dela & Ross",
                                   "M83 Choir",
                                   "小林みどり",
                                   "Земля Ветров",
                                   "Zoë's Choir",
                                   "Blank-182",
                                   "Vale, Tamsin",
                                   "U9",
                                   "1999"};
constexpr const char* albums[] = {
    "1984",     "Twenty",           "Half-Life", "Sub.Zero",        "Live 1999-2003",
    "Vol. 3",   "Greatest Hits",    "III",       "青い夜",          "Тихий порт",
    "Album",    "Live at Dock 9",   "4",         "Nos. 5 & 7",      "Sea Birds (Live)",
    "Discover", "CDs Of The World", "Hits 2",    "Songs From 1979", "EP"};
constexpr const char* titles[] = {"22",
                                  "1999",
                                  "505",
                                  "10,000 Ways",
                                  "Hi-Fi Lo-Fi",
                                  "S.O.S.",
                                  "Kites (Live)",
                                  "Ashes (feat. Tobin Lake)",
                                  "Kites - Live",
                                  "Vol. 2",
                                  "50-50",
                                  "Untitled",
                                  "「月」",
                                  "Ночь",
                                  "X",
                                  "Go",
                                  "What's Up, Doc",
                                  "...And Then Rain",
                                  "3 AM",
                                  "Part 2",
                                  "99 Balloons",
                                  "No. 5",
                                  "Intro",
                                  "Suite No. 1 in G, BWV 1007 - I. Prélude"};

const std::string music = QStandardPaths::writableLocation(QStandardPaths::MusicLocation).toStdString() + '/';

struct Case {
    std::string path;
    TagDictionary tags;
};

class Library {
  public:
    explicit Library(unsigned seed) : m_random(seed) {}

    Case draw(std::string_view layout) {
        const std::string artist = name(plainArtists, artists), album = name(plainAlbums, albums),
                          title = name(plainTitles, titles), year = std::to_string(number(1960, 2024));
        const int track = number(1, 19), disc = number(1, 3);
        Case song{music, {}};
        for (std::size_t i = 0; i < layout.size(); ++i) {
            if (layout[i] != '%') {
                song.path += layout[i];
                continue;
            }
            const auto write = [&](TagName tag, const std::string& text) {
                song.tags[tag] = text;
                song.path += text;
            };
            const auto writeSmall = [&](TagName tag, const std::string& text) {
                song.tags[tag] = text;
                song.path += QString::fromStdString(text).toLower().replace(u' ', u'_').toStdString();
            };
            switch (layout[++i]) {
                case 'A':
                    write("artist", artist);
                    break;
                case 'L':
                    write("album", album);
                    break;
                case 'T':
                    write("title", title);
                    break;
                case 'a':
                    writeSmall("artist", artist);
                    break;
                case 'l':
                    writeSmall("album", album);
                    break;
                case 't':
                    writeSmall("title", title);
                    break;
                case 'Y':
                    write("year", year);
                    break;
                case 'd':
                    write("discNumber", std::to_string(disc));
                    break;
                case 'N':
                    if (track < 10) song.path += '0';
                    [[fallthrough]];
                default:
                    write("trackNumber", std::to_string(track));
            }
        }
        if (layout.find("(Deluxe Edition)") != layout.npos) song.tags["album"] += " (Deluxe Edition)";
        song.path += ".mp3";
        return song;
    }

  private:
    int number(int from, int to) { return std::uniform_int_distribution(from, to)(m_random); }
    template <std::size_t A, std::size_t B>
    std::string name(const char* const (&plain)[A], const char* const (&awkward)[B]) {
        return number(0, 2) ? plain[number(0, A - 1)] : awkward[number(0, B - 1)];
    }
    std::mt19937 m_random;
};

std::string plain(const std::string& text) {
    return QString::fromStdString(text).toCaseFolded().toStdString();
}

constexpr TagName fields[] = {"title", "artist", "album", "year", "trackNumber", "discNumber"};

// Counts in each layout what is read right, and what right tags lose.
struct Count {
    int right = 0, wrong = 0, empty = 0, spoilt = 0;

    void read(const Case& song, const TagDictionary& found) {
        for (const TagName field : fields) {
            const std::string &has = valueOf(found, field), &good = valueOf(song.tags, field);
            if (has.empty() && good.empty()) continue;
            ++(plain(has) == plain(good) ? right : has.empty() ? empty : wrong);
        }
    }
    void compare(const Case& song, TagDictionary found) {
        TagDictionary own = song.tags;
        merge(own,
              {{"artist", "Corin Hale"}, {"album", "Own Record"}, {"year", "1951"}, {"trackNumber", "31"}},
              Merge::FillGaps);
        own["albumArtist"] = own["artist"];
        dropWorseTags(found, own, song.path);
        for (const auto& [field, text] : own)
            if (const std::string& has = valueOf(found, field); field != "discNumber" && !has.empty())
                spoilt += plain(has) != plain(text);
    }
};

} // namespace

TEST(PathLayouts, AreReadAsPeopleReadThem) {
    constexpr int rounds = 10;
    const unsigned seed = std::random_device()() % 100'000;
    Library library(seed);
    Count count;
    for (int round = 0; round < rounds; ++round)
        for (const char* layout : layouts) {
            const Case song = library.draw(layout);
            const TagDictionary found = VQTagLibImportTagsFromPath(song.path);
            count.read(song, found);
            count.compare(song, found);
        }
    const int all = count.right + count.wrong + count.empty;
    std::cout << "seed " << seed << ": " << count.right << " of " << all << " right, " << count.wrong
              << " wrong, " << count.spoilt << " right tags spoilt\n";
    // Some names can be read in two ways, such as the song "3 AM" and the band "1999".
    EXPECT_GE(count.right, all * 95 / 100);
    EXPECT_LE(count.wrong, all * 3 / 100);
    EXPECT_LE(count.spoilt, all / 100);
}
