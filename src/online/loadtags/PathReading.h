#pragma once

#include <QString>
#include <QStringList>

#include "loadtags/PathParts.h"

namespace lorimel {

// What a person reads from the names of a song and its folders. What they leave open stays empty.
struct PathReading {
    QString title, artist, album, albumArtist;
    QStringList artists; // all that are named, the likeliest first
    int year = 0, track = 0, disc = 0;
};

PathReading readNames(const PathNames& names);

} // namespace lorimel
