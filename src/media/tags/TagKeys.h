#pragma once

#include <cstdint>

namespace lorimel {

// The fields of a song. Every format of tags is read and written through these numbers, and every value
// travels as a text: an empty one means that the field is missing, and removes it when written.
//
// Several values of a field are joined with "; ", a number with its total is "3/12" or "3", a set flag is
// "1".
enum VQTagKey : std::uint32_t {
    VQTagKey_Title = 1,
    VQTagKey_Artist = 2,
    VQTagKey_Album = 3,
    VQTagKey_Genre = 4,
    VQTagKey_Year = 5,
    VQTagKey_Comment = 6,
    VQTagKey_Track = 7, // with its total
    VQTagKey_Disc = 8,  // with its total
    VQTagKey_AlbumArtist = 9,
    VQTagKey_Tempo = 10, // beats per minute, up to two decimals
    VQTagKey_InitialKey = 11,
    VQTagKey_Grouping = 12,
    VQTagKey_Copyright = 13,
    VQTagKey_Rating = 14, // 1 to 5 stars
    VQTagKey_IsCompilation = 15,
    VQTagKey_IsPodcast = 16,
    VQTagKey_IsClassical = 17,
    VQTagKey_Composer = 18,
    VQTagKey_Performer = 19,
    VQTagKey_Conductor = 20,
    VQTagKey_Ensemble = 21,
    VQTagKey_Choir = 22,
    VQTagKey_Orchestra = 23,
    VQTagKey_Instrument = 24,
    VQTagKey_ClassicalNickname = 25,
    VQTagKey_ClassicalCatalog = 26,
    VQTagKey_Movement = 27,
    VQTagKey_Part = 28,
    VQTagKey_PartType = 29,
    VQTagKey_PartNumber = 30,
    VQTagKey_Work = 31,
    VQTagKey_WorkType = 32,
    VQTagKey_WorkOverall = 33,
    VQTagKey_Opus = 34,
    VQTagKey_Ranking = 35,
    VQTagKey_SortChoir = 36,
    VQTagKey_SortComposer = 37,
    VQTagKey_SortConductor = 38,
    VQTagKey_SortEnsemble = 39,
    VQTagKey_SortOrchestra = 40,
    VQTagKey_SortPerformer = 41,
    VQTagKey_EnergyLevel = 42,
    VQTagKey_Tags = 43,
    VQTagKey_ISRC = 44,
    VQTagKey_Label = 45,
    VQTagKey_AmazonId = 46,
    VQTagKey_BarCode = 47,
    VQTagKey_Media = 48,
    VQTagKey_Lyricist = 49,
    VQTagKey_Remixer = 50,
    VQTagKey_Mixer = 51,
    VQTagKey_DJMixer = 52,
    VQTagKey_Producer = 53,
    VQTagKey_Engineer = 54,
    VQTagKey_Arranger = 55,
    VQTagKey_SortTitle = 56,
    VQTagKey_SortArtist = 57,
    VQTagKey_SortAlbumArtist = 58,
    VQTagKey_SortAlbum = 59,
    VQTagKey_SortArranger = 60,
    VQTagKey_SortLyricist = 61,
    VQTagKey_Language = 62,
    VQTagKey_Mood = 63,
    VQTagKey_PodcastCategory = 64,
    VQTagKey_PodcastId = 65,
    VQTagKey_PodcastDescription = 66,
    VQTagKey_PodcastURL = 67,
    VQTagKey_CatalogNumber = 68,
    VQTagKey_Lyrics = 69,
    VQTagKey_MovementNumber = 70, // with its total
    VQTagKey_OriginalArtist = 71,
    VQTagKey_OriginalLyricist = 72,
    VQTagKey_RadioStationName = 73,
    VQTagKey_EncodedBy = 74,
    VQTagKey_PlayCounter = 75,
    VQTagKey_ReleaseDate = 76,
    VQTagKey_Advisory = 77, // 1 explicit, 2 clean
    VQTagKey_TrackSubtitle = 78,
    VQTagKey_DiscSubtitle = 79,

    VQTagKey_First = VQTagKey_Title,
    VQTagKey_Last = VQTagKey_DiscSubtitle,
};

} // namespace lorimel
