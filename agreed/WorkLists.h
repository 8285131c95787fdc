#pragma once

#include "worklist/WorkList.h"

namespace lorimel {

// The folder that holds all these paths and what playlists and shortcuts among them name; may be empty. Ends
// with the list.
std::string processPathList(VQCList& list, const std::vector<std::string>& paths);

// What the title of a playlist's entry tells about "ARTIST", "YEAR" and others.
std::string valueInTitle(const VQCListItem& item, std::string_view name);

} // namespace lorimel
