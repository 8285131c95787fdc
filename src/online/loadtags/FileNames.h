#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace lorimel {

enum FileNameFlags : unsigned {
    FileNameTrackNumber = 0x1,
    FileNameArtist = 0x2,
    FileNameTitle = 0x4,
    FileNameAlbumArtist = 0x8,
    FileNameAlbum = 0x10,
    FileNameYear = 0x20,
    FileNameDashes = 0x1000, // " - " between the parts instead of a space
    FileNameUnderscores = 0x2000,
    FileNameLowercase = 0x4000,
};

// A file name without extension, made of a record's values; empty when the flags choose nothing, or a title
// that is missing. `value` answers the text of a key such as "trackNumber" or "filename", the old name.
std::string VQFileNameFromTags(const std::function<std::string(std::string_view key)>& value, unsigned flags);

} // namespace lorimel
