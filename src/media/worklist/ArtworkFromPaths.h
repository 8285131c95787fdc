#pragma once

#include <string>
#include <vector>

#include "pictures/Picture.h"

namespace lorimel {

// The first picture that one of the files is or, as a song, holds. Shortcuts are followed. Null without one.
Picture VQArtworkFromPaths(const std::vector<std::string>& paths);

// Where a picture comes from: the files, or else what is at hand, maybe as another program has made it. To
// read it takes time and is for a job.
struct PictureSource {
    std::vector<std::string> files = {};
    Picture picture = {};
    QByteArray foreign = {};

    bool isEmpty() const { return files.empty() && picture.isNull() && foreign.isEmpty(); }
    int countToRead() const { return int(files.size()) + !foreign.isEmpty(); }
    Picture read() const {
        const Picture found = VQArtworkFromPaths(files);
        if (!found.isNull()) return found;
        // Other programs offer a photograph as a PNG, too: it is stored as a photograph.
        return picture.isNull() ? Picture(VQNSImageCreateWithData(foreign)) : picture;
    }
};

} // namespace lorimel
