#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "files/Sqlite.h"

namespace lorimel {

struct VQAudioPropertiesInfo {
    uint64_t fileSize = 0;
    int64_t modificationTime = 0; // seconds since 1970
    int32_t sampleRate = 0;       // Hz; this and the numbers below are 0 when unknown
    int32_t bitRate = 0;          // kbit/s
    int32_t channels = 0;
    int32_t duration = 0; // ms
    std::string channelsText = {};
    std::string formatText = {};
    std::string codecText = {};
};

// What the audio columns show of a file. Read once and remembered, also for later runs, as long as size and
// modification time of the file stay the same. False when the file cannot be read; the texts tell why.
// Reads the file: not for the main thread.
bool VQAudioPropertiesGet(VQAudioPropertiesInfo& properties, std::string_view path,
                          bool* fromCache = nullptr);

// While it exists, what is read of many files is stored together.
SharedSqlite::Batch audioPropertiesBatch();

// Forgets the properties of every file.
bool VQAudioPropertiesCacheClear();

// "1:02:04" of 3,723,600 ms.
std::string VQDurationFormat(int64_t milliseconds);

} // namespace lorimel
