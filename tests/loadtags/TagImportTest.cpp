/*
 * Checks how tags for a song are gathered from its path, a music library and the network, which
 * source wins, and when a source is left unasked. Catalogue plays the network and counts requests,
 * while MusicLibrary registers a made-up library for as long as it lives. The load function runs a
 * new TagImport over both for a single song. The cover test builds its own TagImport instead,
 * because there one run has to serve several songs.
 */
#include "loadtags/TagImport.h"

#include <gtest/gtest.h>

#include "loadtags/Catalogue.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"

using lorimel::TagImport;

namespace {

constexpr unsigned paths = kVQTagLibImportPaths, network = kVQTagLibImportNetwork,
                   library = kVQTagLibImportMusicLibrary, missingOnly = kVQTagLibImportMissingOnly,
                   useTags = kVQTagLibImportUseTags;

const std::string songPath = "/Music/The Harbour Band/Night Tides (1998)/01 - Open Water.mp3";

const std::vector<std::string> allKeys = {"title", "artist", "album", "albumArtist",
                                          "year",  "genre",  "image", "trackNumber"};

// The registration is global, so the lifetime of this object bounds it: the destructor registers
// an empty source, and the next test meets no library. Two of them alive at once would disturb
// each other, as the first to go clears the registration for both.
class MusicLibrary {
  public:
    explicit MusicLibrary(const std::string& title) {
        VQTagLibImportMusicLibrary source;
        source.identifiers = {"title", "comment"};
        // Answers the same title for any file. The title is captured by copy, because the callback
        // outlives the constructor's argument.
        source.tagsOfFile = [title](auto&&...) { return VQTagDictionary{{"title", title}}; };
        VQTagLibImportRegisterMusicLibrary(source);
    }
    ~MusicLibrary() { VQTagLibImportRegisterMusicLibrary({}); }
};

TagImport::Found load(Catalogue& catalogue, unsigned flags, const TagImport::Song& song,
                      const std::vector<std::string>& keys = allKeys) {
    VQProcessInterfaceStd process;
    return TagImport(catalogue.services, flags).load(process, song, keys);
}

} // namespace

TEST(TagImport, LaterSourcesKnowBetter) {
    // The path says "Open Water", the library "Library", the network "Network".
    const struct {
        // A row joins the sources asked with the title the song has and the one the library knows.
        // With paths and library, "Own" becomes "Library", as the later source wins. In one row
        // the path's title beats the library's: "01 - open water" is just the file name in other
        // case, so "Open Water" stays.
        unsigned flags;
        const char *own, *library, *title; // null: nothing changes
    } cases[] = {
        {paths, "", "", "Open Water"},
        {paths, "Own", "", "Open Water"},
        {paths | missingOnly, "Own", "", nullptr},
        {paths, "Open Water", "", nullptr},
        {paths | library, "Own", "Library", "Library"},
        {paths | library, "Library", "Library", nullptr},
        {paths | library | missingOnly, "", "Library", "Library"},
        {paths | library, "", "01 - open water", "Open Water"},
        {paths | library | network, "Own", "Library", "Network"},
        {network | missingOnly, "", "", "Network"},
        {network | missingOnly, "Own", "", nullptr},
        {network | useTags, "Nowhere", "", "Network"},
    };
    for (const auto& each : cases) {
        Catalogue catalogue({{"The Harbour Band", "Night Tides", {"Network"}, 1971}});
        catalogue.hear("The Harbour Band", "Night Tides", "Network");
        // Has to be registered before load and to go away with the row. It is there in rows
        // without the library flag too, where it must not matter.
        const MusicLibrary library(each.library);
        const auto found = load(catalogue, each.flags, {songPath, {{"title", each.own}}}, {"title"});
        const std::string why = "flags " + std::to_string(each.flags) + ", own " + each.own;
        VQTagDictionary expected;
        // The whole dictionary is compared, so a title that does not change must be absent from
        // the result, not repeated in it.
        if (each.title) expected["title"] = each.title;
        EXPECT_EQ(found.tags, expected) << why;
    }
}

TEST(TagImport, AsksTheNetworkOnlyForWhatIsMissing) {
    Catalogue catalogue({{"The Harbour Band", "Night Tides", {"Open Water"}, 1971}});
    catalogue.hear("The Harbour Band", "Night Tides", "Open Water");
    // No path tells a genre, but the song has one. With missingOnly that leaves the title and the
    // artist open, and both stand in the path.
    const TagImport::Song song{songPath, {{"genre", "Folk"}}};
    load(catalogue, paths | network | missingOnly, song, {"title", "artist", "genre"});
    EXPECT_EQ(catalogue.requestCount(), 0) << "the path told everything";

    // Now something stays open after the path, so the network is asked. What it does not know is
    // left out of the result, not returned empty.
    const auto found =
        load(catalogue, paths | network | missingOnly, song, {"title", "composer", "discNumber"});
    EXPECT_EQ(found.tags, (VQTagDictionary{{"title", "Open Water"}}));
    EXPECT_GT(catalogue.requestCount(), 0);
}

TEST(TagImport, TheSongsOfAnAlbumShareItsCover) {
    const TempFolder folder;
    const QByteArray picture = TempFolder::readFile(TestMedia::path(QStringLiteral("picture.jpg")));
    Catalogue catalogue({{"The Harbour Band", "Night Tides", {"Open Water", "Lanterns"}}});
    int covers = 0;
    catalogue.services.cover = [&](auto&, const lorimel::CoverQuery& query) {
        ++covers;
        return query.album == "Night Tides" ? picture : QByteArray();
    };
    // Both songs go through this one TagImport; the load function above would start anew for each.
    TagImport run(catalogue.services, network | useTags);
    const std::vector<std::string> keys = {"image"};
    const auto loadSong = [&](const char* title) {
        VQProcessInterfaceStd process;
        const VQTagDictionary tags = {
            {"artist", "The Harbour Band"}, {"album", "Night Tides"}, {"title", title}};
        // No picture lies in the folder yet, so it has to come from the cover service.
        EXPECT_EQ(run.load(process, {folder.path().toStdString() + "/1.mp3", tags}, keys).picture, picture);
    };
    loadSong("Open Water");
    loadSong("Lanterns");
    EXPECT_EQ(covers, 1);

    // Written only now, or the run above might have met it. The song below has no tags, so the
    // folder is all that leads to a picture.
    folder.write(QStringLiteral("cover.jpg"), picture);
    TagImport local(catalogue.services, paths | network | missingOnly);
    VQProcessInterfaceStd process;
    const std::string path = folder.path().toStdString() + "/1.mp3";
    EXPECT_EQ(local.load(process, {path, {}}, keys).picture, picture);
    EXPECT_TRUE(local.load(process, {path, {}, true}, keys).picture.isEmpty()) << "it has one";
    EXPECT_EQ(covers, 1) << "nobody else was asked";
}

TEST(TagImport, NamesTheSources) {
    // The sources are named in a fixed order, whatever their bits: 0x3 gives "network and paths",
    // 0x4 adds Music between them. 0x10 holds none of the three bits and gives empty texts.
    const struct {
        unsigned flags;
        const char *inSentence, *inTitle;
    } cases[] = {{0x7, "network, Music and paths", "Network, Music and Paths"},
                 {0x3, "network and paths", "Network and Paths"},
                 {0x4, "Music", "Music"},
                 {0x10, "", ""}};
    for (const auto& each : cases) {
        const auto names = VQTagLibImportGetSourceNames(each.flags);
        EXPECT_EQ(names.inSentence, each.inSentence);
        EXPECT_EQ(names.inTitle, each.inTitle);
    }
    EXPECT_EQ(VQTagLibImportSupportedIdentifiers(0x10).size(), 7);
    EXPECT_EQ(VQTagLibImportSupportedIdentifiers(network).size(), 20);
    // Still 20, as an identifier that both sources offer counts once.
    EXPECT_EQ(VQTagLibImportSupportedIdentifiers(paths | network).size(), 20);
    EXPECT_TRUE(VQTagLibImportTestIdentifiers({"comment", "image"}, library));
    EXPECT_FALSE(VQTagLibImportTestIdentifiers({"genre"}, paths));
}
