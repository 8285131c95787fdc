#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

struct VQCueSheetTrack {
    std::string title, performer, isrc;
    std::string flags;
    std::string file;             // as it is written in the sheet
    std::int64_t positionMs = -1; // where the track begins in the file
    int number = -1;
};

// A text file that describes the tracks of one or more sound files.
struct VQCueSheet {
    std::string path;
    std::string title, performer, genre, date, discId, comment, catalog;
    std::vector<VQCueSheetTrack> tracks; // all with a number and a position

    // False when the file cannot be read; a file without tracks is a sheet as well.
    bool Load(const std::string& path);
    void Parse(std::string_view text);
};

bool VQPathIsCueSheet(std::string_view path);

// The existing files that the sheet describes, each once. A file that is missing may lie beside the sheet in
// another format, or have the name of the sheet.
std::vector<std::string> VQMediaReferenceResolve(const VQCueSheet& sheet);

} // namespace lorimel
