#pragma once

#include <QVariantMap>
#include <string>

#include "music/SongTags.h"

namespace lorimel {

// What tells one song from another. Names alone prove nothing: an album has two parts called "Intro", and a
// folder without tags many called "Track 01". 0 is unknown.
struct SongTraits {
    std::string names; // with the kind of file; empty without a title
    int disc = 0, place = 0;
    qint64 size = 0, length = 0; // in bytes and milliseconds

    static SongTraits of(const std::string& path, const SongTags& tags);
    // As the library remembers a song, whose file may be gone.
    static SongTraits remembered(const std::string& path, const QVariantMap& properties);
};

enum class Sameness {
    None,
    Likely, // the same names, and nothing speaks against it
    Sure,   // and the same size or length
};
Sameness sameness(const SongTraits& a, const SongTraits& b);

// Tells songs apart by the format, title, album and artist; empty for a song without a title.
std::string VQScriptingBridgeiTunesTagContentDigest(const std::string& path, const TagDictionary& tags);

} // namespace lorimel
