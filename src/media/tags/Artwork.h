#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// What a tag knows of a picture besides its bytes.
struct VQTagLibPropertyImageAttributes {
    int width = 0, height = 0; // pixels; 0 when the tag does not tell
    unsigned type = 3;         // what the picture shows, numbered as in ID3v2; 3 is the front cover
    std::string mimeType;
    std::string title;
};

// "image/png", "image/jpeg", "image/gif" or "image/bmp" by the first bytes; empty for anything else.
std::string VQImageMimeTypeOfData(std::string_view bytes);

// "PNG", "BMP" or else "JPEG" for a MIME type or the name of a format; empty for an empty text.
std::string VQImageFormatName(std::string_view text);
// Sets the MIME type of that format.
void VQImageAttributesSetFormat(VQTagLibPropertyImageAttributes& attributes, std::string_view format);
std::vector<std::string> VQImageFormatNames();

// "Front Cover" for 3.
std::string VQPictureTypeName(unsigned type);
// Guesses by the words of the text, so that "cover (front)" is 3 as well; 0 when it says nothing.
unsigned VQPictureTypeFromText(std::string_view text);
// What to offer the user; another list than the names above.
std::vector<std::string> VQPictureTypeNames();

} // namespace lorimel
