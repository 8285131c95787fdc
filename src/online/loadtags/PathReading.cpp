/*
 * Guesses artist, album, title, track, disc and year from the names of a file and its folders.
 * Reader goes through the folders first, because the same file name means different things
 * depending on which artist and album they tell. The file name then loses its copy mark, number,
 * date and brackets, and what remains is split at its dashes. All ways through it end in
 * readFront, for what stands before the title, and readTitle. Both write to the shared m_reading,
 * which result() completes and moves out.
 */
#include "loadtags/PathReading.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "loadtags/NamePieces.h"
#include "matching/Genres.h"
#include "matching/NameMatch.h"
#include "matching/Remarks.h"
#include "matching/Spelling.h"
#include "text/Dates.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

bool isOfMany(const QString& folder) {
    static const auto& names = *new Pattern(u"^(?:va|v\\.a\\.|various(?: artists)?)$"_s, "vV");
    return names.isIn(folder);
}

// Folders that sort others: "Singles", "A-F", "Rock" at the top.
bool isShelf(const QString& folder, bool isTop) {
    static const QString
        kinds =
            u"albums|singles|eps|compilations|samplers?|soundtracks|scores|audio ?books|hörspiele|"
            "hörbücher|cassettes|kassetten|tapes|vinyl|(?:schall)?platten"_s,
        others =
            u"ost|bootlegs|audio|mp3s?|flac|lossless|misc|other|unsorted|new(?: folder)?|favou?rites|"
            "playlists?|discography|my music|musi[ck]a?|música|musique|muziek|muzyka"_s;
    // Takes single letters, ranges such as "A-F", and the kinds with at most one word before them:
    // "Live Albums" is a shelf, "My Live Albums" is not. The others must stand alone.
    static const auto& names =
        *new Pattern(uR"(^(?:[a-z#]|\w ?- ?\w|(?:\w+ )?(?:%1)|%2)$)"_s.arg(kinds, others));
    constexpr unsigned genres = kVQGenreClassID3v1Genre | kVQGenreClassDiscogsGenre;
    const std::string name = folder.toStdString();
    // A genre counts at the top only, since further down "Blues" may well be an album.
    return names.isIn(folder) || standsForNoName(name) || (isTop && VQGenreClassify(name).flags & genres);
}

class Reader {
  public:
    Reader(const QString& file, const QStringList& folders) : m_folders(folders) {
        readFolders(file);
        readFile(file);
    }

    // Moves the reading out, so it can be asked for once, of a Reader that is no longer needed.
    PathReading result() && {
        PathReading& reading = m_reading;
        // An album without an artist of its own may have many.
        if (m_isOfMany)
            reading.albumArtist = u"Various Artists"_s;
        else if (!m_artist.isEmpty() || m_album.isEmpty())
            reading.albumArtist = m_artist.isEmpty() ? reading.artist : m_artist;
        // The song's own artist comes first. m_folderArtist is used beside it because reading the
        // file may have replaced or cleared m_artist. Names that differ in spelling alone are
        // listed once.
        for (const QString& artist : {reading.artist, m_folderArtist, m_parent})
            if (!artist.isEmpty() && std::ranges::none_of(reading.artists, [&](const QString& other) {
                    return isSameName(artist, other);
                }))
                reading.artists += artist;
        return std::move(reading);
    }

  private:
    void note(int year) {
        // The first year found stays, so the order of the calls is the order of trust. 0 means
        // that none is known.
        if (m_reading.year == 0) m_reading.year = year;
    }

    void readFolders(const QString& file) {
        qsizetype at = 0, count = m_folders.size();
        BareName album;
        static const auto& medium = *new Pattern(
            uR"(^(?:side [a-h]|(?:lp|dvd|vinyl|tape|cassette|volume|vol\.?|part|book) ?\d+)$)"_s);
        // Climbs past folders that only tell a disc: from "Ann/Tides/CD 2" it notes disc 2 and
        // stops at "Tides". One like "Side A" is passed only if at least two folders lie above it;
        // otherwise it may be the album itself. If nothing stops the loop, at equals count and no
        // album is read.
        for (; at < count; ++at) {
            album = bareFolder(m_folders[at]);
            if (album.disc) m_reading.disc = album.disc;
            if (!album.name.isEmpty() && !(at + 2 < count && medium.isIn(album.name))) break;
        }
        // The collection of another disk or user
        if (const qsizetype music = m_folders.indexOf(u"Music"_s, at + 1); music > 0) count = music;
        // Sees count after the cut above, so the top is the last folder of the collection and not
        // that of the disk.
        const auto hasName = [&](qsizetype index) {
            const QString& name = m_folders[index];
            return !isShelf(name, index == count - 1) && !isNameWithoutMusic(name.toStdString());
        };
        int yearBetween = 0; // "Artist/1998/Album"
        // The nearest folder above the album with a usable name becomes the parent. Years on the
        // way are no names, so "Ann/1998/Tides" gives the parent "Ann" and the year 1998.
        for (qsizetype i = at + 1; i < count && m_parent.isEmpty(); ++i) {
            if (hasName(i)) m_parent = bareFolder(m_folders[i]).name;
            if (const int number = m_folders[i].toInt(); VQYearIsPlausible(number)) yearBetween = number;
        }
        // Only a first guess: readAlbum replaces it if the album's folder names an artist itself.
        m_artist = m_parent;
        // "Artist/1984/03 Song" and "Artist/Album/05 Song": here the album is called so.
        const auto isCalledSo = [&] {
            return !m_parent.isEmpty() && !isShelf(m_folders[at], false) &&
                   frontNumberOf(file, true).length > 0;
        };
        if (at < count && (hasName(at) || isCalledSo())) {
            // The year in the album's folder goes before one inside the album's name, and both
            // before that of a folder in between.
            note(album.year);
            readAlbum(album.name);
            note(yearBetween);
        }
        // Asked after readAlbum, so "VA - Hits" is noticed as well as a folder "VA" above.
        // Clearing the artist lets the file name its own.
        m_isOfMany = isOfMany(m_artist);
        if (m_isOfMany) m_artist.clear();
        if (isOfMany(m_parent)) m_parent.clear();
        // Kept apart, as readFile and readParts may still change m_artist.
        m_folderArtist = m_artist;
    }

    // "Artist - Album", "Artist - 2003 - Album", "Album - 2003" or "Album"
    void readAlbum(QString name) {
        static const auto
            &onlyYear = *new Pattern(u"^%1$"_s.arg(Pattern::year), Pattern::digits),
            &episode = *new Pattern(uR"(^(?:folge|episode|teil|part|band|book|vol\.?|volume) ?\d+$)"_s,
                                    Pattern::digits),
            &edition = *new Pattern(
                uR"(^(?:deluxe|remaster|expanded|live|bonus|single|ep\b|volume|vol\b|part\b)|edition$)"_s);
        std::vector<NamePart> parts = partsOf(name);
        const auto takeYear = [&](std::size_t index) {
            if (index >= parts.size() || !onlyYear.isIn(parts[index].text)) return false;
            note(parts[index].text.toInt());
            parts.erase(parts.begin() + index);
            return true;
        };
        // Taken before any part is erased, as it marks where the last part begins in the name.
        const qsizetype last = parts.empty() ? 0 : parts.back().start;
        if (parts.size() > 2) takeYear(1);
        // Without a parent, "Ann - 1999" keeps its year as the name of the album. Below a folder
        // "Ann", "Tides - 2003" gives the album "Tides" and the year 2003.
        if (parts.size() > (m_parent.isEmpty() ? 2 : 1) && takeYear(parts.size() - 1))
            name = withoutSigns(name.first(last));
        // Below "Ann", the folder "Ben - Tides" is an album by Ben, but "Tides - Deluxe Edition"
        // is a single name. "Episode 3 - Tides" never begins with an artist.
        const bool hasArtist =
            parts.size() > 1 && !episode.isIn(parts[0].text) &&
            (m_parent.isEmpty() || isSameName(parts[0].text, m_parent) || !edition.isIn(parts[1].text));
        if (hasArtist) m_artist = parts[0].text;
        m_album = hasArtist ? name.sliced(parts[1].start) : name;
    }

    void readFile(const QString& file) {
        static const auto &date = *new Pattern(uR"(^%1-\d\d-\d\d\s)"_s.arg(Pattern::year), Pattern::digits),
                          &sureNumber = *new Pattern(uR"(^0|[-.)\]])"_s), // but "4 Minute Men"
                              &artistInBrackets = *new Pattern(uR"(^\[([^]]+)\]\s*(?=\w))"_s, "["),
                          &artistAndTitle =
                              *new Pattern(uR"(^([^-]*\s[^-]*\w)-\s*(?-i:(?=\p{Lu}))[^-]*$)"_s, "-");
        // As file managers call a copy.
        static const auto& copyMark = *new Pattern(
            uR"(\s*(?:-\s*|\()(?:cop(?:y|ie|ia)|kop(?:ie|ia|io)|kópia)(?:\s*\(?\d+\)?)?\)?$)"_s, "-(");
        BareName whole{file};
        // Has to go before the name is split, or the dash of "Kelp - Copy" would make "Copy" a
        // part.
        whole.take(copyMark);
        const QString name = withDashesApart(whole.name);
        const std::vector<NamePart> parts = partsOf(name);
        const auto isInFront = [&](const QString& known) {
            return parts.size() > 1 && !known.isEmpty() && isSameName(parts[0].text, known);
        };
        // A lone folder "Ann" was read as an album. A file "Ann - Kelp" in it shows that it is the
        // artist, so the name moves over and no album is left.
        if (m_artist.isEmpty() && isInFront(m_album)) m_artist = std::exchange(m_album, {});
        if (isInFront(m_parent)) m_artist = m_parent;

        // After a known artist no number is looked for, so a band called "99 Kites" keeps its 99.
        const FrontNumber front =
            isInFront(m_artist) ? FrontNumber() : frontNumberOf(name, !m_album.isEmpty());
        // A number without a leading zero or a sign behind it may belong to a name. In "4 Minute
        // Men - 07 - Kelp" the 07 is the better one, so the parts behind the dashes are tried
        // first.
        if (!sureNumber.isIn(name.first(front.length)) && readAroundNumber(name, parts)) return;
        takeNumber(front);
        m_isNumbered = front.length > 0;
        // The number goes first, since the date is only recognized at the very start.
        BareName text{name.sliced(front.length)};
        text.take(date);
        text.takeBrackets();
        note(text.year);
        // Without an artist from the folders, "[Ann] Kelp" behind a number and "Ann Lee-Kelp"
        // without one are rewritten with " - ", so that readParts sees two parts. The 1 added
        // skips the bracket or dash behind the name.
        if (m_artist.isEmpty())
            if (const auto match = (front.length > 0 ? artistInBrackets : artistAndTitle).in(text.name);
                match.hasMatch())
                text.name =
                    match.captured(1) + u" - "_s + text.name.sliced(match.capturedEnd(1) + 1).trimmed();
        readParts(text.name);
    }

    // "02-low_tide-kelp" has no blanks to show which dashes separate; the known artist does, too.
    QString withDashesApart(const QString& file) const {
        static const auto& number = *new Pattern(uR"((?<=\p{L})-(\d\d)-(?=\p{L}))"_s, Pattern::digits);
        QString name = withBlanks(file);
        if (const auto match = number.in(name); match.hasMatch())
            name.replace(match.capturedStart(), match.capturedLength(), u" - %1 - "_s.arg(match.captured(1)));
        const qsizetype front = frontNumberOf(name, !m_album.isEmpty()).length;
        // Tries the artist at the start, behind the number and behind the first dash, each time up
        // to every later dash, so that a name with a dash of its own, such as "a-ha", is found
        // too. Without any dash the last start is 0, which does no harm.
        for (const qsizetype start : {qsizetype(0), front, name.indexOf(u'-') + 1})
            for (qsizetype dash = name.indexOf(u'-', start); dash >= 0; dash = name.indexOf(u'-', dash + 1))
                if (!m_artist.isEmpty() && isSameName(name.sliced(start, dash - start), m_artist))
                    return (name.first(start) + u' ' + name.sliced(start, dash - start) + u" - "_s +
                            name.sliced(dash + 1))
                        .simplified();
        // Dashes separate only where underscores stand for the blanks and no dash is set apart.
        // Elsewhere a tight dash belongs to its word.
        if (file.contains(u' ') || file.contains(u"_-_"_s) || !file.contains(u'_')) return name;
        return (name.first(front) + name.sliced(front).replace(u'-', u" - "_s)).simplified();
    }

    void takeNumber(const FrontNumber& number) {
        // The track is overwritten even with 0, but a disc told by the folders stays if the file
        // has none.
        m_reading.track = number.track;
        if (number.disc) m_reading.disc = number.disc;
    }

    // "Artist - Album - 07 - Title", "Artist - 07 Title": what stands before the number is not the title.
    bool readAroundNumber(const QString& name, const std::vector<NamePart>& parts) {
        // Looks for a sure number in all parts before it settles for a likely one, from the last
        // part back to the second.
        for (const bool mustBeSure : {true, false})
            for (std::size_t i = parts.size(); i-- > 1;) {
                const QString rest = name.sliced(parts[i].start);
                const FrontNumber number = frontNumberOf(rest, false);
                const bool isAlone = i + 1 < parts.size() && number.length >= parts[i].text.size();
                // In "Ann - 7 - Kelp" the 7 is merely likely, with one part before it; in "Ann -
                // Tides - 7 - Kelp" it is sure. The 4 of "Ann - 4 Minute Men" is neither and stays
                // in the title.
                const bool isSure = rest[0] == u'0' || (isAlone && i > 1), isLikely = isAlone || i > 1;
                // A number that takes up all of the rest would leave no title.
                if (number.track == 0 || number.length == rest.size() || !(mustBeSure ? isSure : isLikely))
                    continue;
                takeNumber(number);
                readFront({parts.begin(), parts.begin() + i});
                readTitle(rest.sliced(number.length));
                return true;
            }
        return false;
    }

    // The number behind the last dash is the track, the year, the speed or the bit rate. Only "Ann - 22" and
    // "07 Chapter - 10" may be called so.
    bool takeNumberBehind(QString& name, bool isBehindArtist = false) {
        constexpr int highestTrack = 99; // but audio books have hundreds
        static const auto& aNumber = *new Pattern(uR"(^(\d+)( ?(?:bpm|kbps))?$)"_s, Pattern::digits);
        const std::vector<NamePart> parts = partsOf(name);
        if (parts.size() < 2) return false;
        const auto match = aNumber.in(parts.back().text);
        const QString rest = withoutSigns(name.first(parts.back().start));
        if (!match.hasMatch() || rest.isEmpty()) return false;
        if (!match.hasCaptured(2)) {
            const int number = match.captured(1).toInt();
            const bool isSmall = number <= highestTrack, isYear = VQYearIsPlausible(number);
            // With the track known, a small number belongs to the title, as in "07 Chapter - 10".
            if (isSmall && m_reading.track > 0) return false;
            const QString& album = m_album.isEmpty() ? m_artist : m_album;
            // Above 99, a number is a track only right behind the name of the album, or of the
            // artist if there is no album: "Tides - 112" in the album "Tides".
            const bool isTrack = !isYear && (isSmall || isSameName(parts[parts.size() - 2].text, album));
            if (isTrack && m_reading.track == 0) m_reading.track = number;
            // For "Ann - 22" the track is noted, yet the name stays whole, as 22 may be the title.
            // "Ann - 08" does lose its number.
            if (isBehindArtist && match.captured(1)[0] != u'0') return false;
            if (isYear) note(number);
        }
        name = rest;
        return true;
    }

    // "Artist - Album - Title", "Artist - Title" or "Title", as the folders tell which part is what.
    void readParts(const QString& whole) {
        static const auto& trackBehind = *new Pattern(uR"(\s*[(\[](0\d|[12]\d)[)\]]$)"_s, ")]");
        BareName text{whole};
        // Takes the 07 of "Kelp (07)". Two digits up to 29 are asked for, and only while no track
        // is known.
        if (m_reading.track == 0 && text.take(trackBehind))
            m_reading.track = trackBehind.in(whole).captured(1).toInt();
        QString name = text.name;
        const std::vector<NamePart> parts = partsOf(name);
        // "Ann" and "Ann feat. Ben" in a folder of Ann
        const bool isOfFolder = parts.size() > 1 && fitOfCredits(parts[0].text.toStdString(),
                                                                 m_artist.toStdString()) > Fit::Silent;
        // Each call of readParts from here on passes a shorter name, so the recursion ends.
        if (takeNumberBehind(name, parts.size() == 2 && (isOfFolder || m_artist.isEmpty())))
            return readParts(name);
        // "Title - Artist"
        if (parts.size() > 1 && !m_artist.isEmpty() && isSameName(parts.back().text, m_artist))
            return readParts(withoutSigns(name.first(parts.back().start)));
        // Index of the part where the title begins. The lambdas below read it when called, so they
        // look at the next pair of parts once it has moved; those that use title + 1 need
        // isFollowed() to hold.
        std::size_t title = 0;
        const auto isFollowed = [&] { return title + 1 < parts.size(); };
        // "Kites - 2011 Remaster"
        const auto isEdition = [&] {
            static const auto& edition = *new Pattern(
                uR"(^(?:(?:19|20)\d\d )?remaster|^(?:single|album|original|extended) version$)"_s);
            return edition.isIn(parts[title + 1].text);
        };
        // "Kites - Live", "Sonata - II. Andante", "Chapter - 10" in a folder of Ann
        const auto isOneTitle = [&] {
            static const auto &movement = *new Pattern(uR"(^(?:[ivx]+|\d+)\.\s)"_s, "."),
                              &section = *new Pattern(
                                  uR"(^(?:part|chapter|episode|act|scene|kapitel|teil)\s\w+$)"_s);
            const QString next = parts[title + 1].text;
            return movement.isIn(next) || section.isIn(parts[title].text) || isEdition() ||
                   (!m_artist.isEmpty() && next.toInt() > 0) ||
                   !versionOfTitle("Song - " + VQStringStripBracketed(next.toStdString())).empty();
        };
        // "07 Tides - Kelp" in the album "Tides" repeats the album, which is cut off before
        // reading on.
        const bool isOfAlbum =
            isFollowed() && m_isNumbered && isSameName(parts[0].text, m_album) && !isOneTitle();
        // A first part that is not the folder's artist is taken for another one. With a known
        // album it must not look like one title: "Ben - Kelp" names Ben, "Sonata - II. Andante"
        // does not name "Sonata".
        const bool isByAnyone =
            isFollowed() && !isOfFolder && (m_album.isEmpty() ? !isEdition() : !isOneTitle());
        if (isOfAlbum) return readParts(name.sliced(parts[1].start));
        // The artist of the folder no longer holds for this song; m_folderArtist still remembers
        // it.
        if (isByAnyone) m_artist.clear();
        if (isByAnyone || isOfFolder) {
            ++title;
            // With the artist passed, the next part may be the album. A known album must match it.
            // Without one, "Ann - Tides - Kelp" gives the album "Tides", while "Ann - Kelp - Live"
            // keeps "Kelp - Live" as its title.
            if (isFollowed() && (m_album.isEmpty() ? !isOneTitle() : isSameName(parts[1].text, m_album)))
                ++title;
        }
        readFront({parts.begin(), parts.begin() + title});
        // Cut from the whole name and not from one part, so dashes inside the title stay.
        if (!parts.empty()) readTitle(name.sliced(parts[title].start));
    }

    void readFront(std::vector<NamePart> parts) {
        // Takes out discs and years while more than two parts are left: "Ann", "1998", "Tides"
        // becomes "Ann", "Tides" with the year 1998. Of just two parts the second is kept, as an
        // album may be called "1999".
        for (std::size_t i = 1; i < parts.size() && parts.size() > 2; ++i) {
            const BareName part = bareFolder(parts[i].text);
            const int number = parts[i].text.toInt();
            if (part.name.isEmpty())
                m_reading.disc = part.disc;
            else if (VQYearIsPlausible(number))
                note(number);
            else
                continue;
            parts.erase(parts.begin() + i);
        }
        m_reading.artist = m_artist;
        m_reading.album = m_album;
        // If only the album stands in front, as in "Tides - 07 - Kelp", what the folders tell is
        // enough.
        if (parts.empty() || (parts.size() == 1 && isSameName(parts[0].text, m_album))) return;
        BareName artist{parts[0].text}, album{parts.size() > 1 ? parts[1].text : QString()};
        album.takeBrackets();
        note(album.year);
        // The file spells its artist best, unless all of it is small.
        if (!isSameName(artist.name, m_artist) || artist.name != artist.name.toLower())
            m_reading.artist = artist.name;
        // The album of the folders goes before that of the file.
        if (m_album.isEmpty()) m_reading.album = album.name;
    }

    void readTitle(const QString& name) {
        BareName text{name};
        text.takeBrackets();
        takeNumberBehind(text.name);
        note(text.year);
        // "05 Track 5"
        const bool isNumber =
            text.name[0].isLetter() && frontNumberOf(text.name, false).length == text.name.size();
        // "Track 5" is a number from end to end, so the title stays empty. A title of digits
        // alone, such as "22", is kept because it does not begin with a letter.
        if (!isNumber) m_reading.title = text.name;
    }

    const QStringList m_folders;
    PathReading m_reading;
    // What the folders said before the file was read. Only the name for various artists is cleared
    // from them.
    QString m_parent, m_folderArtist;
    QString m_artist, m_album; // as the folders tell
    // m_isNumbered is set before readParts, which trusts a leading album name only in a numbered
    // file.
    bool m_isOfMany = false, m_isNumbered = false;
};

} // namespace

// Uses the file and the list of folders alone, since the Reader finds album and artist among the
// folders itself.
PathReading readNames(const PathNames& names) {
    QStringList folders;
    for (const std::string& folder : names.folders) folders += QString::fromStdString(folder);
    return Reader(QString::fromStdString(names.file), folders).result();
}

} // namespace lorimel
