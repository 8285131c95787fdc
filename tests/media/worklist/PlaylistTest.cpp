/*
 * Renders playlists in each format and parses them again, so that names, titles and durations can
 * be compared on both sides. Reading takes several steps: VQPlaylistParse() or
 * VQPlaylistReadFile() finds the format and the entries, then VQPlaylistSanitize() and
 * VQPlaylistResolve() turn these into paths. The expected format is merely a hint, which the text
 * can overrule.
 */
#include "worklist/Playlist.h"

#include <gmock/gmock.h>

#include <QXmlStreamReader>

#include "agreed/Playlists.h"
#include "files/WriteWholeFile.h"
#include "jobs/ProcessInterface.h"
#include "platform/AppInfo.h"
#include "support/TempFolder.h"
#include "worklist/PlaylistPaths.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

VQProcessInterfaceStd nobody;

VQPlaylistEntry song(const std::string& location, const std::string& title = {},
                     const std::string& artist = {}) {
    VQPlaylistEntry entry;
    entry.location = location;
    entry.title = title;
    entry.artist = artist;
    entry.isPath = true;
    return entry;
}

// "location|title|duration" of each entry, behind the format.
std::vector<std::string> parse(std::string_view text, unsigned expected = VQPlaylistFormat_None) {
    const auto playlist = VQPlaylistParse(nobody, text, expected);
    // A refused text has to differ from an empty list, which gives the format alone.
    if (!playlist) return {"nothing"};
    std::vector<std::string> lines = {std::to_string(playlist->format)};
    for (const VQPlaylistEntry& entry : playlist->entries)
        lines.push_back(entry.location + '|' + entry.title + '|' + std::to_string(entry.duration));
    return lines;
}

bool isStrictXML(const std::string& text) {
    // atEnd() is also true after an error, so the loop ends on broken XML too, and hasError()
    // tells the two apart.
    QXmlStreamReader reader(QByteArray::fromStdString(text));
    while (!reader.atEnd()) reader.readNext();
    return !reader.hasError();
}

} // namespace

TEST(Playlist, BringsEveryFileNameBack) {
    const TempFolder folder;
    VQPlaylist playlist;
    // Each name holds something that a format could take for its own syntax or cannot hold as it
    // is. The one with a line break has to stay last, because the comparison at the end of the
    // test cuts it off there.
    for (const QString& name :
         {u"My%20Song.mp3"_s, u"A & B #1?.mp3"_s, u"#5.mp3"_s, u"Ночь.flac"_s,
          u"CD 1/'AC\\DC' <live> +100%.mp3"_s, u"@home.mp3"_s, u"B: Side.mp3"_s, u" [1] \"a\" = b.mp3"_s,
          u"none\uFFFF.mp3"_s, u"Don\u0092t \x07.mp3"_s, u"\x01 two\nlines.mp3"_s})
        playlist.entries.push_back(song(folder.write(name).toStdString(), "\"A\" & <B>\x01\uFFFE", "C's"));
    const std::vector<std::string> files = VQPlaylistLocations(playlist);
    VQPlaylist relative = playlist;
    VQPlaylistMakeRelative(nobody, relative, folder.path().toStdString());
    EXPECT_EQ(relative.entries.at(2).location, "./#5.mp3");

    for (const VQPlaylistFormat format : playlistFormats()) {
        for (VQPlaylist* written : {&playlist, &relative}) {
            SCOPED_TRACE(testing::Message()
                         << "format " << format << ", relative " << (written == &relative));
            written->format = format;
            VQPlaylist fitting = *written;
            std::erase_if(fitting.entries,
                          [&](const auto& entry) { return !fitsIntoPlaylist(entry.location, format); });
            // A format that stores one location per line cannot hold a line break. The flag counts
            // as 1 below: of 11 names such a format keeps 10.
            const bool isOfLines = !fitsIntoPlaylist("\n", format);
            ASSERT_EQ(fitting.entries.size(), files.size() - isOfLines);
            const QString path =
                folder.path(u"list"_s + QString::fromStdString(VQPlaylistExtensionOfFormat(format)));
            ASSERT_TRUE(writeFileAtOnce(path.toStdString(), *VQPlaylistRender(nobody, fitting, format)));
            const std::string text = TempFolder::readFile(path).toStdString();
            const bool isXML = text.starts_with('<');
            EXPECT_TRUE(!isXML || isStrictXML(text)) << text;
            // Only relative paths outside XSPF have to show the name unescaped; absolute ones and
            // XSPF may use addresses with escapes.
            const bool isAddress = written != &relative || format == VQPlaylistFormat_XSPF;
            EXPECT_TRUE(isAddress || text.find("Ночь.flac") != text.npos) << "players unescape no path";

            auto read = VQPlaylistReadFile(nobody, path.toStdString());
            ASSERT_TRUE(read);
            EXPECT_EQ(read->format, format);
            // The same steps as for a list from elsewhere. Both the absolute and the relative
            // version have to end in the same full paths.
            VQPlaylistSanitize(*read, path.toStdString());
            VQPlaylistResolve(nobody, *read, path.toStdString());
            EXPECT_EQ(VQPlaylistLocations(*read), std::vector(files.begin(), files.end() - isOfLines))
                << text;
        }
    }
}

TEST(Playlist, WritesWhatPlayersExpect) {
    VQBaseAppInfoRecord program;
    program.appName = "Lorimel";
    program.companyDomain = "example.org";
    // The name and domain set here appear in the head of both outputs below.
    VQBaseAppInfoSet(program);
    VQPlaylist playlist;
    playlist.entries = {song("/music/a b.mp3", "One\nline", "Artist"), song("http://example.org/a%20b?c&d")};
    // Seconds go into EXTINF as they are and into XSPF as milliseconds, 61 as 61000. The track
    // number shows up in XSPF alone.
    playlist.entries[0].duration = 61;
    playlist.entries[0].trackNumber = 7;
    // The line break in the title becomes a space, or the rest of the title would be read as a
    // location.
    EXPECT_EQ(VQPlaylistRender(nobody, playlist, VQPlaylistFormat_Plain), R"(#EXTM3U

#EXTCMT: M3U playlist, 2 tracks
#EXTCMT: Created by Lorimel (example.org)

#EXTINF: 61, Artist - One line
/music/a b.mp3

#EXTINF: 0
http://example.org/a%20b?c&d

)");
    EXPECT_EQ(VQPlaylistRender(nobody, playlist, VQPlaylistFormat_XSPF),
              R"(<?xml version="1.0" encoding="UTF-8"?>
<playlist version="1" xmlns="http://xspf.org/ns/0/">

<title>XSPF PlayList, 2 tracks</title>
<info>Lorimel (example.org)</info>

<trackList>

<track>
<location>file:///music/a%20b.mp3</location>
<title>One line</title>
<creator>Artist</creator>
<trackNum>7</trackNum>
<duration>61000</duration>
</track>

<track>
<location>http://example.org/a%20b?c&amp;d</location>
</track>

</trackList>
</playlist>
)");
    // A format that cannot be written gives no text at all, not an empty one.
    EXPECT_FALSE(VQPlaylistRender(nobody, playlist, VQPlaylistFormat(2)));
}

TEST(Playlist, OfLinesKeepsTabsInNames) {
    VQPlaylist playlist;
    playlist.entries.push_back(song("/music/Side\tA.mp3", "Side\tA", {}));
    // Unlike a line break, a tab is part of the name: replaced by a space, it would lead to
    // another file.
    for (const VQPlaylistFormat format : {VQPlaylistFormat_M3U, VQPlaylistFormat_PLS})
        EXPECT_THAT(*VQPlaylistRender(nobody, playlist, format), testing::HasSubstr("/music/Side\tA.mp3\n"));
}

TEST(Playlist, ReadsEveryFormat) {
    // The a.mp3 that repeats the one before it is left out, and -5 becomes -1, an unknown length.
    // "%DE" in a given title is not unescaped, but a title made from a file name is: "c%20c.mp3"
    // gives "c c".
    EXPECT_THAT(parse("#EXTM3U\r\n#EXTINF:123,Artist - Title\r\n a.mp3 \r\n# remark\r\na.mp3\r\n"
                      "#EXTINF:-5,100%DEEP\r\nb%20b.mp3\r\nc%20c.mp3"),
                ElementsAre("16", "a.mp3|Artist - Title|123", "b%20b.mp3|100%DEEP|-1", "c%20c.mp3|c c|0"));
    // The numbers of the keys decide the order, not the lines, and case does not matter. Title3
    // has no file, so it makes no entry.
    EXPECT_THAT(
        parse("[playlist]\nFile2=b.mp3\nTitle2=B\nLength2=7\nfile1=a.mp3\nTitle3=no file\nVersion=2\n"),
        ElementsAre("32", "a.mp3|a|0", "b.mp3|B|7"));
    // 2999 ms are cut to 2 s, and the address loses its escapes but keeps its scheme.
    EXPECT_THAT(
        parse(
            "<PLAYLIST><TRACKLIST><TRACK><LOCATION>file:///a%20b.mp3</LOCATION><TITLE>A &amp; B</TITLE>"
            "<DURATION>2999</DURATION></TRACK><TRACK><TITLE>no file</TITLE></TRACK></TRACKLIST></PLAYLIST>"),
        ElementsAre("128", "file:///a b.mp3|A & B|2"));
    // Each ref becomes an entry of its own under the shared title.
    EXPECT_THAT(
        parse("<asx><entry><title>T</title><ref href='a.mp3'/><ref href='b.mp3'/></entry><entry/></asx>"),
        ElementsAre("8", "a.mp3|T|0", "b.mp3|T|0"));
    EXPECT_THAT(parse("<?wpl version='1.0'?><smil><body><seq><media src='..\\a.mp3'/></seq></body></smil>"),
                ElementsAre("64", "..\\a.mp3|a|0"));
}

TEST(Playlist, ReadsXMLOfOtherPrograms) {
    VQProcessInterfaceStd nobody;
    // The first text is Latin-1 with a namespace prefix. The last is no proper XML: its Ref is
    // never closed and its end tags differ in case, yet it has to be read as well.
    constexpr std::string_view texts[] = {
        "<?xml version='1.0' encoding='ISO-8859-1'?><x:playlist xmlns:x='http://xspf.org/ns/0/'><x:trackList>"
        "<x:track><x:location>\xE9t\xE9.mp3</x:location></x:track></x:trackList></x:playlist>",
        "<AsX Version='3'><eNtry><ReF hRef='été.mp3'/></eNtry></AsX>",
        "<ASX version = \"3.0\">\n<Entry><Title>A</Title><Ref href = "
        "\"été.mp3\"></ENTRY><entry></entry></asx>",
    };
    for (const std::string_view text : texts) {
        const auto playlist = VQPlaylistParse(nobody, text, VQPlaylistFormat_M3U);
        ASSERT_TRUE(playlist) << text;
        EXPECT_THAT(VQPlaylistLocations(*playlist), testing::ElementsAre("été.mp3"));
    }
}

TEST(Playlist, TriesOtherFormatsThanTheExpectedOne) {
    EXPECT_THAT(parse("#EXTM3U\na.mp3", VQPlaylistFormat_XSPF), ElementsAre("16", "a.mp3|a|0"));
    // "[1999]" at the start of a line does not make a PLS file, so these are plain names. The line
    // with "#" is skipped as a remark.
    EXPECT_THAT(parse("a.mp3\n#b.mp3\n[1999] c.mp3", VQPlaylistFormat_PLS),
                ElementsAre("1", "a.mp3|a|0", "[1999] c.mp3|[1999] c|0"));
    EXPECT_THAT(parse("[1999] c.mp3\na.mp3"), ElementsAre("1", "[1999] c.mp3|[1999] c|0", "a.mp3|a|0"));
    EXPECT_THAT(parse("<html><body>a.mp3</body></html>"), ElementsAre("nothing"));
    EXPECT_THAT(parse(""), ElementsAre("1")) << "an empty list";
    // With 2047 characters the first name is one longer than a path may be, so the whole line is
    // dropped instead of being cut.
    EXPECT_THAT(parse(std::string(2047, 'a') + "\nb.mp3"), ElementsAre("1", "b.mp3|b|0"))
        << "half of a path names another file";

    struct : VQProcessInterfaceStd {
        bool isStopRequested() override { return true; }
    } stopped;
    // After a stop there is no result at all, so nobody takes half a list for a whole one.
    EXPECT_FALSE(VQPlaylistParse(stopped, "#EXTM3U\na.mp3", VQPlaylistFormat_M3U));
}

TEST(Playlist, KnowsPlaylistsByTheirExtension) {
    const TempFolder folder;
    const auto formatOf = [&](const QString& name, const QByteArray& content) {
        return VQPlaylistFormatOfPath(folder.write(name, content).toStdString());
    };
    EXPECT_EQ(formatOf(u"a.M3U8"_s, {}), VQPlaylistFormat_M3U);
    // For most names the extension alone decides, whatever the content. An .asx can also be a
    // film, so its beginning is looked at too, and a missing one counts as a playlist.
    EXPECT_EQ(formatOf(u"a.mp3"_s, "#EXTM3U"), VQPlaylistFormat_None);
    EXPECT_EQ(formatOf(u"a.ASX"_s, "  <ASX version=\"3.0\">"), VQPlaylistFormat_ASX);
    EXPECT_EQ(formatOf(u"film.asx"_s, "0&\xB2u"), VQPlaylistFormat_None);
    EXPECT_EQ(VQPlaylistFormatOfPath("/missing.asx"), VQPlaylistFormat_ASX);

    // FF FE marks UTF-16 with the lower byte first. The length of 10 is given because the text is
    // full of zeros, and "\000" needs all three digits, or the 3 of mp3 would become part of the
    // escape.
    const std::string wide =
        folder.write(u"wide.m3u"_s, "\xFF\xFE"_ba + QByteArray("a\0.\0m\0p\0003\0", 10)).toStdString();
    EXPECT_THAT(VQPlaylistLocations(VQPlaylistReadFile(nobody, wide).value_or(VQPlaylist())),
                ElementsAre("a.mp3"));
}
