#pragma once

#include <functional>
#include <string>
#include <string_view>

enum VQFileNameFlags : unsigned {
    kVQFileNameTrackNumber = 0x1,
    kVQFileNameArtist = 0x2,
    kVQFileNameTitle = 0x4,
    kVQFileNameAlbumArtist = 0x8,
    kVQFileNameAlbum = 0x10,
    kVQFileNameYear = 0x20,
    kVQFileNameDashes = 0x1000, // " - " between the parts instead of a space
    kVQFileNameUnderscores = 0x2000,
    kVQFileNameLowercase = 0x4000,
};

// A file name without extension, made of a record's values; empty when the flags choose nothing.
// `value` answers the text of a key such as "trackNumber".
std::string VQFileNameFromTags(const std::function<std::string(std::string_view key)>& value, unsigned flags);
