#pragma once

#include <QByteArray>
#include <QList>

namespace lorimel {

// Short songs with tags of every kind, made byte by byte: what other programs leave behind, and what stands
// in unusual places.
struct MadeSong {
    const char* what;
    const char* extension;
    QByteArray bytes;
};
QList<MadeSong> madeSongs();

} // namespace lorimel
