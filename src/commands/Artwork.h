#pragma once

#include "commands/Table.h"

// What changes the artwork of cells, or takes it elsewhere.
namespace lorimel {

// Without a picture the artwork is removed. A song that has the same already stays as it is.
void setArtwork(Table& table, const Cells& cells, const Picture& picture);

// Gives them the artwork of the song.
void spreadArtwork(Table& table, const VQTagLibRecordPtr& shown, const Cells& cells);

// Takes the picture that one of the files is or, as a song, holds. Files without any change nothing.
void loadArtwork(Table& table, const Cells& cells, const std::vector<std::string>& files);
void chooseArtwork(Table& table, const VQTagLibRecordPtr& shown, const Cells& cells); // asks for the file

void exportArtwork(Table& table, const VQTagLibRecordPtr& shown); // asks for the folder

} // namespace lorimel
