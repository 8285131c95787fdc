#pragma once

#include <map>
#include <string>

#include "tags/TagFormats.h"
#include "tags/VQTagFile.h"

// Saves all values of a file as a song's record does, with one of them changed.
inline bool saveSong(const std::string& path, VQTagKey changed, const std::string& value,
                     const std::string& format = {}) {
    const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
    if (!file) return false;
    const std::uint32_t flags = VQTagFormatFlagsFromText(format.empty() ? file->tagFormat() : format);
    std::map<std::uint32_t, std::string> record;
    for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
        record[key] = key == changed ? value : file->getTagValue(VQTagKey(key));
    for (const auto& [key, text] : record) file->updateTagValue(text, VQTagKey(key), flags);
    return file->save(flags);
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
