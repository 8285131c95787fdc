#pragma once

#include <QList>
#include <vector>

#include "jobs/ProcessInterface.h"
#include "songs/Song.h"

namespace lorimel {

// Gives the files of these songs their new names, many at once. Each gets the one that it would get if they
// came one after the other: a name that another of them still has is taken over from that one, and a name
// that several want belongs to the first. Answers which ones failed. When the job is stopped, the others keep
// their new names as edits.
std::vector<int> renameSongs(VQProcessInterface& job, QList<Song>& songs, const std::vector<int>& indexes);
std::vector<int> renameOneByOne(VQProcessInterface& job, Song* songs, const std::vector<int>& indexes);

} // namespace lorimel
