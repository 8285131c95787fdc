#pragma once

#include "loadtags/NetworkAlbum.h"
#include "loadtags/TagValues.h"

namespace lorimel {

// Everything that a song says of itself.
struct KnownSong {
    TagDictionary tags;    // its own
    TagDictionary guessed; // from the names of file and folders
    int seconds = 0;       // 0: nobody knows how long it is
};

// What an answer of the services proves about a song. An album needs no recording, since no service knows
// every bonus song; an edition needs its album.
struct Proof {
    bool recording = false, album = false, edition = false;
    bool isExchanged = false; // the artist stands in the song's title, and the other way round
};
Proof proofOf(const KnownSong& song, const VQTagLibImportNetworkAlbum& answer);

// What of the found tags may get into the song: what is proven fills empty fields, and a text that is there
// is exchanged for the same in a better spelling.
TagDictionary provenTags(const KnownSong& song, const VQTagLibImportNetworkAlbum& answer,
                         const TagDictionary& found, const Proof& proof);

} // namespace lorimel
