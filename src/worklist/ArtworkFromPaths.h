#pragma once

#include <string>
#include <vector>

#include "pictures/Picture.h"

// The first picture that one of the files is or, as a song, holds. Shortcuts are followed. Null without one.
lorimel::Picture VQArtworkFromPaths(const std::vector<std::string>& paths);
