#pragma once

#include <QList>
#include <vector>

#include "jobs/ProcessInterface.h"
#include "songs/Song.h"

namespace lorimel {

struct Renamed {
    std::vector<int> failed; // by index
    int notReached = 0;      // since the job was stopped
};

// Gives the files of these songs their new names, many at once. Each gets the one that it would get if they
// came one after the other: a name that another of them still has is taken over from that one, and a name
// that several want belongs to the first.
Renamed renameSongs(VQProcessInterface& job, QList<Song>& songs, const std::vector<int>& indexes);
Renamed renameOneByOne(VQProcessInterface& job, Song* songs, const std::vector<int>& indexes);

} // namespace lorimel
