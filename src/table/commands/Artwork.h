#pragma once

#include "commands/Table.h"
#include "worklist/ArtworkFromPaths.h"

namespace lorimel {

// What changes the artwork of cells, or takes it elsewhere.

// Without a picture the artwork is removed. A song that has the same already stays as it is.
void setArtwork(Table& table, const Cells& cells, const Picture& picture);

// Gives them the artwork of the song.
void spreadArtwork(Table& table, const VQTagLibRecordPtr& shown, const Cells& cells);

// A source without a picture changes nothing.
void loadArtwork(Table& table, const Cells& cells, const PictureSource& source);
void chooseArtwork(Table& table, const VQTagLibRecordPtr& shown, const Cells& cells); // asks for the file

void exportArtwork(Table& table, const VQTagLibRecordPtr& shown); // asks for the folder

// The pictures of a few songs are read at once, those of more behind a progress box.
constexpr Work workToRead(int songs) {
    return songs > 10 ? Work::Files : Work::Quick;
}

} // namespace lorimel
