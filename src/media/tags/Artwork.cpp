/*
 * Translates between the ways to describe a picture: its first bytes, MIME types, names of
 * formats, numbers of ID3v2 picture types and free text. The functions keep no state. Names by
 * number come from one table, and numbers by text from a second one that is searched from top to
 * bottom.
 */
#include "tags/Artwork.h"

#include <algorithm>
#include <iterator>

#include "filetypes/ContentSignature.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

// The index is the type number, so the order must not change.
constexpr const char* typeNames[] = {
    "Other",
    "File Icon, PNG/32x32",
    "File Icon",
    "Front Cover",
    "Back Cover",
    "Leaflet Page",
    "Media",
    "Lead Artist",
    "Artist or Performer",
    "Conductor",
    "Band or Orchestra",
    "Composer",
    "Lyricist",
    "Recording Location",
    "Artists During Recording",
    "Artists During Performance",
    "Picture from Movie",
    "Coloured Fish",
    "Track Illustration",
    "Performer Logo",
    "Publisher Logo",
};

// A text that has all the words of a row means its type. The first row counts.
struct TypeWords {
    std::string_view words[3];
    unsigned type;
};
// Narrow rows stand before wider ones: Band Logo must meet band with logo, 19, before band alone,
// 10. Further down, the narrow row would never be reached.
constexpr TypeWords typeWords[] = {
    {{"other"}, 0},
    {{"front", "cover"}, 3},
    {{"back", "cover"}, 4},
    {{"recording", "location"}, 13},
    {{"record", "when"}, 14},
    {{"record", "during"}, 14},
    {{"publish", "logo"}, 20},
    {{"perform", "when"}, 15},
    {{"perform", "logo"}, 19},
    {{"perform", "during"}, 15},
    {{"perform"}, 8},
    {{"orchestr"}, 10},
    {{"movie"}, 16},
    {{"media"}, 6},
    {{"lyricist"}, 12},
    {{"leaf", "page"}, 5},
    {{"lead", "artist"}, 7},
    {{"illustr"}, 18},
    {{"fish"}, 17},
    {{"file", "icon", "png"}, 1},
    {{"file", "icon"}, 2},
    {{"conductor"}, 9},
    {{"composer"}, 11},
    {{"band", "logo"}, 19},
    {{"band"}, 10},
    {{"artist"}, 8},
    {{"album", "itself"}, 6},
};

} // namespace

std::string VQImageMimeTypeOfData(std::string_view bytes) {
    return VQImageMimeType(VQFileFormatMagickTypeOfData(bytes));
}

std::string VQImageFormatName(std::string_view text) {
    if (text.empty()) return {};
    if (VQStrCaseStr(text, "png")) return "PNG";
    return VQStrCaseStr(text, "bmp") ? "BMP" : "JPEG";
}

void VQImageAttributesSetFormat(VQTagLibPropertyImageAttributes& attributes, std::string_view format) {
    const std::string name = VQImageFormatName(format);
    attributes.mimeType = "image/" + (name.empty() ? "jpeg" : asLowerCase(name));
}

std::vector<std::string> VQImageFormatNames() {
    return {"BMP", "JPEG", "PNG"};
}

std::string VQPictureTypeName(unsigned type) {
    // Numbers past the table, from 21 on, read as Other.
    return typeNames[type < std::size(typeNames) ? type : 0];
}

unsigned VQPictureTypeFromText(std::string_view text) {
    const auto isMeant = [&](const TypeWords& row) {
        // Rows with fewer than three words are filled up with empty ones, which must count as
        // found.
        return std::all_of(std::begin(row.words), std::end(row.words),
                           [&](std::string_view word) { return word.empty() || VQStrCaseStr(text, word); });
    };
    const auto* row = std::find_if(std::begin(typeWords), std::end(typeWords), isMeant);
    return row == std::end(typeWords) ? 0 : row->type;
}

std::vector<std::string> VQPictureTypeNames() {
    // The position is no type number: File Icon, PNG/32x32 stands at 3 here but is type 1.
    // VQPictureTypeFromText turns each of these names into its number, Movie Frame into 16 by the
    // word movie.
    return {"Other",
            "Front Cover",
            "Back Cover",
            "File Icon, PNG/32x32",
            "File Icon",
            "Leaflet Page",
            "Media",
            "Lead Artist",
            "Artist or Performer",
            "Conductor",
            "Band or Orchestra",
            "Composer",
            "Lyricist",
            "Recording Location",
            "Artists During Recording",
            "Artists During Performance",
            "Movie Frame",
            "Track Illustration",
            "Performer or Band Logo",
            "Publisher Logo"};
}

} // namespace lorimel
