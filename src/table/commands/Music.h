#pragma once

#include "commands/Report.h"
#include "commands/Table.h"
#include "music/ExportFiles.h"

namespace lorimel {

// What a table does with the playlists of the music library.

// Not while a job works with the library.
bool isMusicIdle(const Table& table);

void importFromMusic(Table& table);
void reloadMusic(Table& table);
void exportToMusic(Table& table);

Report aboutMusicExport(const MusicExport& result);

// Opens files in a window that has room for them. Registered by who has the windows.
void setFilesOpener(std::function<void(const std::vector<std::string>&)> opener);

} // namespace lorimel
