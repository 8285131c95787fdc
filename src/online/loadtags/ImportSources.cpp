/*
 * Tells which fields the chosen sources can fill and how these sources are called in a text. Paths
 * and network have fixed sets, while that of the music library is built on each call from what was
 * registered. The registered source is one shared object without a lock, so registration has to
 * come before other threads ask.
 */
#include "loadtags/ImportSources.h"

#include <utility>

namespace lorimel {

namespace {

constexpr Fields pathFields = {"title", "artist",      "album",      "albumArtist",
                               "year",  "trackNumber", "discNumber", "image"};
constexpr Fields networkFields = {"title",         "artist",      "album",      "albumArtist", "year",
                                  "trackNumber",   "tracksTotal", "discNumber", "discsTotal",  "genre",
                                  "tags",          "label",       "composer",   "lyricist",    "performer",
                                  "catalogNumber", "amazonId",    "barCode",    "ISRC",        "image"};

// Made at the first call and never destroyed, so it can be used while other static objects are
// still being set up or already taken down.
MusicLibrarySource& musicLibrary() {
    static auto& library = *new MusicLibrarySource;
    return library;
}

Fields musicLibraryFields() {
    Fields fields = {"image"};
    // Names that are no known field are skipped. Before anything is registered only "image" is
    // left.
    for (const std::string& identifier : musicLibrary().identifiers)
        if (const auto field = Field::named(QString::fromStdString(identifier))) fields.insert(*field);
    return fields;
}

std::string enumerated(const std::vector<std::string>& names) {
    std::string text;
    // Only the last name gets "and": three names give "a, b and c", two "a and b", one stands
    // alone, and none gives an empty text.
    for (std::size_t i = 0; i < names.size(); ++i) {
        if (i > 0) text += i + 1 == names.size() ? " and " : ", ";
        text += names[i];
    }
    return text;
}

} // namespace

Fields VQTagLibImportSupportedIdentifiers(unsigned importFlags) {
    Fields fields;
    if (importFlags & ImportPaths) fields |= pathFields;
    if (importFlags & ImportNetwork) fields |= networkFields;
    if (importFlags & ImportMusicLibrary) fields |= musicLibraryFields();
    return fields.isEmpty() ? pathFields : fields;
}

bool VQTagLibImportTestIdentifiers(const Fields& fields, unsigned importFlags) {
    // One common field is enough. Without a source the path fields are tested, because the set
    // then falls back to them.
    return !(fields & VQTagLibImportSupportedIdentifiers(importFlags)).isEmpty();
}

ImportSourceNames VQTagLibImportGetSourceNames(unsigned importFlags) {
    // The order of the rows, not of the flag values, decides the text: all three give "network,
    // Music and paths".
    constexpr struct {
        unsigned flag;
        const char *inSentence, *inTitle;
    } sources[] = {{ImportNetwork, "network", "Network"},
                   {ImportMusicLibrary, "Music", "Music"},
                   {ImportPaths, "paths", "Paths"}};
    std::vector<std::string> inSentence, inTitle;
    for (const auto& source : sources)
        if (importFlags & source.flag) {
            inSentence.push_back(source.inSentence);
            inTitle.push_back(source.inTitle);
        }
    return {enumerated(inSentence), enumerated(inTitle)};
}

void registerMusicLibrarySource(MusicLibrarySource library) {
    // Replaces the content in place, so references handed out earlier stay valid but show the new
    // source.
    musicLibrary() = std::move(library);
}

const MusicLibrarySource& registeredMusicLibrarySource() {
    return musicLibrary();
}

} // namespace lorimel
