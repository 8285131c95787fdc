#pragma once

#include "commands/Table.h"

namespace lorimel {

// Pages that tell more of the song in the current row.

enum WebSearch : int {
    GoogleArtist = 1,
    GoogleAlbum,
    GoogleTitle,
    GoogleLyrics,
    GeniusLyrics,
    MusicBrainzAlbum,
    MusicBrainzTitle,
    DiscogsAlbum,
    DiscogsTitle,
    IFPIAlbum,
    IFPITitle,
    IFPICode,
};
void searchWeb(Table& table, int search);

bool hasArtist(const Table& table);
bool hasArtistOrAlbum(const Table& table);
bool hasArtistOrTitle(const Table& table);
bool hasRecordingCode(const Table& table);

} // namespace lorimel
