#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "jobs/ProcessInterface.h"

namespace lorimel {

// What the web service is asked. An empty text and a number below its smallest are left out.
struct MusicBrainzQuestion {
    std::string_view entity;        // "artist", "release" or "recording"
    std::string_view id = {};       // of one of them
    std::string_view includes = {}; // with blanks between them
    int limit = 100, offset = 0;
    std::string_view query = {}; // of a search
};
std::string VQMusicBrainzQueryURL(std::string_view address, const MusicBrainzQuestion& question);

// Answers the reply. Nothing when the service refuses the question, cannot be reached, or the job is stopped.
// One question at a time for the whole program; of several servers the one that answered last is asked first.
std::optional<std::string> VQMusicBrainzRequest(VQProcessInterface& process,
                                                const MusicBrainzQuestion& question);

} // namespace lorimel
