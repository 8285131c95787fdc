#pragma once

#include <string>

#include "tags/TagFormats.h"
#include "tags/VQTagFile.h"

namespace lorimel {

// Saves one new value. Without a format the file keeps its tags.
inline bool saveSong(const std::string& path, VQTagKey changed, const std::string& value,
                     const std::string& format = {}) {
    const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
    if (!file) return false;
    file->setTagValue(value, changed);
    return file->save(VQTagFormatFlagsFromText(format));
}

// A value for each key, in the form in which it is stored.
inline std::string sampleValue(std::uint32_t key) {
    switch (key) {
        case VQTagKey_Year:
            return "1999";
        case VQTagKey_Track:
        case VQTagKey_Disc:
        case VQTagKey_MovementNumber:
            return "3/12";
        case VQTagKey_Tempo:
            return "120.5";
        case VQTagKey_Rating:
            return "4";
        case VQTagKey_IsCompilation:
        case VQTagKey_IsPodcast:
        case VQTagKey_IsClassical:
            return "1";
        case VQTagKey_Language:
            return "German";
        case VQTagKey_PlayCounter:
            return "5000000000";
        case VQTagKey_ReleaseDate:
            return "2019-03-07";
        case VQTagKey_Advisory:
            return "2";
        default:
            return "Ночь; B";
    }
}

} // namespace lorimel
