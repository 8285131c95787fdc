/*
 * Tells which keys the chosen sources can fill and what these sources are called in a text. The
 * answers come from fixed tables and from the music library, whose description lives in one shared
 * object. Registering overwrites that object without a lock, so it has to be done before other
 * threads ask.
 */
#include "loadtags/ImportSources.h"

#include <algorithm>
#include <utility>

namespace {

using Identifiers = std::vector<std::string>;

const Identifiers pathIdentifiers = {"title", "artist",      "album", "albumArtist",
                                     "year",  "trackNumber", "image"};
const Identifiers networkIdentifiers = {
    "artist",     "album",         "title",    "albumArtist", "year",  "trackNumber", "tracksTotal",
    "discNumber", "discsTotal",    "genre",    "tags",        "label", "composer",    "lyricist",
    "performer",  "catalogNumber", "amazonId", "barCode",     "ISRC",  "image"};

// Made on first use, so a library can be registered even while other static objects are still
// being set up. Until then its list and functions are empty.
VQTagLibImportMusicLibrary& musicLibrary() {
    static VQTagLibImportMusicLibrary library;
    return library;
}

// Keeps the order of first appearance, which later becomes the order of the wanted keys in
// `TagImport`.
void addNew(Identifiers& identifiers, const Identifiers& more) {
    for (const std::string& each : more)
        if (std::ranges::find(identifiers, each) == identifiers.end()) identifiers.push_back(each);
}

// Three names give "a, b and c", two "a and b", and one stands alone.
std::string enumerated(const std::vector<std::string>& names) {
    std::string text;
    for (std::size_t i = 0; i < names.size(); ++i) {
        if (i > 0) text += i + 1 == names.size() ? " and " : ", ";
        text += names[i];
    }
    return text;
}

} // namespace

Identifiers VQTagLibImportSupportedIdentifiers(unsigned importFlags) {
    Identifiers identifiers;
    if (importFlags & kVQTagLibImportPaths) addNew(identifiers, pathIdentifiers);
    if (importFlags & kVQTagLibImportNetwork) addNew(identifiers, networkIdentifiers);
    if (importFlags & kVQTagLibImportMusicLibrary) {
        addNew(identifiers, musicLibrary().identifiers);
        // Added whether or not the registered list names it; `addNew` prevents a second entry.
        addNew(identifiers, {"image"});
    }
    // Options such as missing-only are no source, so on their own they lead to the path's keys
    // too.
    return identifiers.empty() ? pathIdentifiers : identifiers;
}

bool VQTagLibImportTestIdentifiers(const Identifiers& identifiers, unsigned importFlags) {
    const Identifiers supported = VQTagLibImportSupportedIdentifiers(importFlags);
    return std::ranges::find_first_of(identifiers, supported) != identifiers.end();
}

VQTagLibImportSourceNames VQTagLibImportGetSourceNames(unsigned importFlags) {
    constexpr struct {
        unsigned flag;
        const char *inSentence, *inTitle;
    } sources[] = {{kVQTagLibImportNetwork, "network", "Network"},
                   {kVQTagLibImportMusicLibrary, "Music", "Music"},
                   {kVQTagLibImportPaths, "paths", "Paths"}};
    std::vector<std::string> inSentence, inTitle;
    for (const auto& source : sources)
        if (importFlags & source.flag) {
            inSentence.push_back(source.inSentence);
            inTitle.push_back(source.inTitle);
        }
    return {enumerated(inSentence), enumerated(inTitle)};
}

void VQTagLibImportRegisterMusicLibrary(VQTagLibImportMusicLibrary library) {
    musicLibrary() = std::move(library);
}

const VQTagLibImportMusicLibrary& VQTagLibImportRegisteredMusicLibrary() {
    return musicLibrary();
}
