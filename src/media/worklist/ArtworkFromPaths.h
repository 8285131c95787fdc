#pragma once

#include <string>
#include <vector>

#include "pictures/Picture.h"

namespace lorimel {

// The first picture that one of the files is or, as a song, holds. Shortcuts are followed. Null without one.
Picture VQArtworkFromPaths(const std::vector<std::string>& paths);

// Where a picture comes from: the files, which may be slow and are for a job, or else what is at hand.
struct PictureSource {
    std::vector<std::string> files = {};
    Picture picture = {};

    bool isEmpty() const { return files.empty() && picture.isNull(); }
    Picture read() const {
        const Picture found = VQArtworkFromPaths(files);
        return found.isNull() ? picture : found;
    }
};

} // namespace lorimel
