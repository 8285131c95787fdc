#pragma once

#include <QString>
#include <QVariantMap>
#include <optional>
#include <string>
#include <vector>

#include "loadtags/TagValues.h"
#include "songs/Song.h"

namespace lorimel {

// Between the texts of a song's tags, by the keys of a record, and the properties of a track of the music
// library.

// How a value is converted.
enum VQTunesTrackPropertyType {
    VQTunesTrackPropertyTypeText = 1,
    VQTunesTrackPropertyTypeInteger,
    VQTunesTrackPropertyTypeCompilation,
    VQTunesTrackPropertyTypeMediaKind,
    VQTunesTrackPropertyTypeRating,
    VQTunesTrackPropertyTypePodcast, // the library tells no podcasts apart: neither read nor written
    VQTunesTrackPropertyTypeComment, // also read from the descriptions
    VQTunesTrackPropertyTypeClassical,
    VQTunesTrackPropertyTypeWork,
    VQTunesTrackPropertyTypeReleaseDate, // of podcasts only
};

struct VQTagLibTunesTrackPropertyRecord {
    TagName tagLibPropertyName;
    const char* tunesPropertyName;
    VQTunesTrackPropertyType type = VQTunesTrackPropertyTypeText;
    int smallest = 1; // what is below is no value

    // The record keys of all rows, some of them twice.
    static const std::vector<std::string>& propertyNames();
};

inline constexpr VQTagLibTunesTrackPropertyRecord trackPropertyTable[] = {
    {"title", "name"},
    {"album", "album"},
    {"albumArtist", "albumArtist"},
    {"artist", "artist"},
    {"comment", "comment", VQTunesTrackPropertyTypeComment},
    {"composer", "composer"},
    {"genre", "genre"},
    {"grouping", "grouping"},
    {"lyrics", "lyrics"},
    {"sortAlbum", "sortAlbum"},
    {"sortArtist", "sortArtist"},
    {"sortAlbumArtist", "sortAlbumArtist"},
    {"podcastCategory", "category"},
    {"podcastDescription", "objectDescription"},
    {"sortTitle", "sortName"},
    {"sortAlbum", "sortAlbum"},
    {"sortAlbumArtist", "sortAlbumArtist"},
    {"sortArtist", "sortArtist"},
    {"sortComposer", "sortComposer"},
    {"work", "work", VQTunesTrackPropertyTypeWork},
    {"movement", "movement", VQTunesTrackPropertyTypeWork},
    {"isClassical", "work", VQTunesTrackPropertyTypeClassical},
    {"tempo", "bpm", VQTunesTrackPropertyTypeInteger, 20},
    {"discNumber", "discNumber", VQTunesTrackPropertyTypeInteger},
    {"discsTotal", "discCount", VQTunesTrackPropertyTypeInteger},
    {"trackNumber", "trackNumber", VQTunesTrackPropertyTypeInteger},
    {"tracksTotal", "trackCount", VQTunesTrackPropertyTypeInteger},
    {"year", "year", VQTunesTrackPropertyTypeInteger, 1900},
    {"isCompilation", "compilation", VQTunesTrackPropertyTypeCompilation},
    {"media", "mediaKind", VQTunesTrackPropertyTypeMediaKind},
    {"rating", "rating", VQTunesTrackPropertyTypeRating},
    {"playCounter", "playedCount", VQTunesTrackPropertyTypeInteger},
    {"isPodcast", "mediaKind", VQTunesTrackPropertyTypePodcast},
    {"releaseDate", "releaseDate", VQTunesTrackPropertyTypeReleaseDate},
    {"movementNumber", "movementNumber", VQTunesTrackPropertyTypeInteger},
    {"movementsTotal", "movementCount", VQTunesTrackPropertyTypeInteger},
};

// The texts of a song.
TagDictionary textsOf(const Song& song);

// Without empty texts. Nothing for a track that is gone, which has no properties at all.
std::optional<TagDictionary> VQTunesTrackToTagDictionary(const QVariantMap& properties);

// The properties that change when a track takes over the tags of its song: an empty text clears one, an empty
// or zero number never does.
QVariantMap VQTunesTrackApplyTags(const QVariantMap& properties, const TagDictionary& tags);

// "Music" or "Music Video".
QString VQScriptingBridgeiTunesMediaKindName(const QVariantMap& properties);

// The stars of a track as a text, "1" to "5"; empty without any. A loved track has five, a disliked one at
// least one.
QString VQScriptingBridgeiTunesRating(const QVariantMap& properties);

} // namespace lorimel
