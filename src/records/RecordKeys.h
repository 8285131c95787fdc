/*
 * Holds one constant table that fixes the name, the form, the tag field and the limits of each
 * value that can be edited. A value is then known by its row: the record content stores texts
 * under that number, and the function at the end turns a name into it during compilation. The
 * table is inline and constexpr, so the sources that include it share one copy and nothing has to
 * be set up at start. Inserting a row shifts the numbers of those after it, whereas the names stay
 * as they are.
 */
#pragma once

#include <QString>
#include <cstdint>
#include <span>
#include <string_view>

#include "tags/TagKeys.h"

// Every value of a record that can change, in the fixed order of `VQTagLibRecord::tagKeys`. Loading, saving,
// validation, revert and access by key all go by this table.
struct VQTagLibRecordKey {
    // Tells what kind of text a row holds, so that code can choose by form instead of by name. One
    // byte is enough for it.
    enum Form : std::uint8_t {
        Text,
        Number, // a whole one
        // Apart from Number, which is for whole numbers, though its row has limits as well.
        Tempo,
        Date,
        Flag,      // "Y"
        Advisory,  // "E" or "C"
        // The row has the name of the first half, such as "trackNumber" in row 6, and its total,
        // "tracksTotal", is row 7. Code that has one half can therefore reach the other by adding
        // or subtracting 1.
        Pair,      // the first half of a number with its total, which stands in the next row
        // Must directly follow its Pair and name the same tag field, as both track rows name
        // VQTagKey_Track. A row put between the two would break the pair.
        PairTotal, //
        // This form and the four below it belong to one row each, the last five of the table.
        // Those rows name no tag field.
        FileName,
        ImageFormat,
        ImageTitle,
        ImageType,
        TagFormat,
    };

    // Compared exactly, with case: "ISRC" and "DJMixer" are found only in this spelling. The view
    // does not own its characters; in the table below they are string literals, which last as long
    // as the program.
    std::string_view name;
    Form form = Text;
    VQTagKey tagKey = {}; // none for what is no field of a tag

    // What numbers are allowed, and how messages call the field.
    std::string_view title = {};
    // Both stay 0 in rows without limits, such as the texts and the release date. The rows of the
    // forms Number, Tempo, Pair and PairTotal set them, for example 1500 and 2100 for the year.
    // Their minimum is at least 1, so 0 is below the range in each of them.
    int minimum = 0, maximum = 0;
};

// The position in this list is the number of the key: "title" is 0, "artist" is 1 and "year" is 4.
// Names must be unique, because a search from the top stops at the first match and a second row of
// the same name would not be reached. A new row needs no change to the count below, which is taken
// from the array.
inline constexpr VQTagLibRecordKey VQTagLibRecordKeys[] = {
    {"title", VQTagLibRecordKey::Text, VQTagKey_Title},
    {"artist", VQTagLibRecordKey::Text, VQTagKey_Artist},
    {"album", VQTagLibRecordKey::Text, VQTagKey_Album},
    {"genre", VQTagLibRecordKey::Text, VQTagKey_Genre},
    {"year", VQTagLibRecordKey::Number, VQTagKey_Year, "Year", 1500, 2100},
    {"comment", VQTagLibRecordKey::Text, VQTagKey_Comment},
    {"trackNumber", VQTagLibRecordKey::Pair, VQTagKey_Track, "Track #", 1, 32767},
    {"tracksTotal", VQTagLibRecordKey::PairTotal, VQTagKey_Track, "Tracks Total", 1, 32767},
    {"discNumber", VQTagLibRecordKey::Pair, VQTagKey_Disc, "Disc #", 1, 32767},
    {"discsTotal", VQTagLibRecordKey::PairTotal, VQTagKey_Disc, "Discs Total", 1, 32767},
    {"albumArtist", VQTagLibRecordKey::Text, VQTagKey_AlbumArtist},
    {"tempo", VQTagLibRecordKey::Tempo, VQTagKey_Tempo, "BPM", 10, 250},
    {"initialKey", VQTagLibRecordKey::Text, VQTagKey_InitialKey},
    {"grouping", VQTagLibRecordKey::Text, VQTagKey_Grouping},
    {"copyright", VQTagLibRecordKey::Text, VQTagKey_Copyright},
    {"rating", VQTagLibRecordKey::Number, VQTagKey_Rating, "Rating", 1, 5},
    {"isCompilation", VQTagLibRecordKey::Flag, VQTagKey_IsCompilation},
    {"isPodcast", VQTagLibRecordKey::Flag, VQTagKey_IsPodcast},
    {"isClassical", VQTagLibRecordKey::Flag, VQTagKey_IsClassical},
    {"composer", VQTagLibRecordKey::Text, VQTagKey_Composer},
    {"performer", VQTagLibRecordKey::Text, VQTagKey_Performer},
    {"conductor", VQTagLibRecordKey::Text, VQTagKey_Conductor},
    {"ensemble", VQTagLibRecordKey::Text, VQTagKey_Ensemble},
    {"choir", VQTagLibRecordKey::Text, VQTagKey_Choir},
    {"orchestra", VQTagLibRecordKey::Text, VQTagKey_Orchestra},
    {"instrument", VQTagLibRecordKey::Text, VQTagKey_Instrument},
    {"classicalNickname", VQTagLibRecordKey::Text, VQTagKey_ClassicalNickname},
    {"classicalCatalog", VQTagLibRecordKey::Text, VQTagKey_ClassicalCatalog},
    {"movement", VQTagLibRecordKey::Text, VQTagKey_Movement},
    {"part", VQTagLibRecordKey::Text, VQTagKey_Part},
    {"partType", VQTagLibRecordKey::Text, VQTagKey_PartType},
    {"partNumber", VQTagLibRecordKey::Text, VQTagKey_PartNumber},
    {"work", VQTagLibRecordKey::Text, VQTagKey_Work},
    {"workType", VQTagLibRecordKey::Text, VQTagKey_WorkType},
    {"workOverall", VQTagLibRecordKey::Text, VQTagKey_WorkOverall},
    {"opus", VQTagLibRecordKey::Text, VQTagKey_Opus},
    {"ranking", VQTagLibRecordKey::Text, VQTagKey_Ranking},
    {"sortChoir", VQTagLibRecordKey::Text, VQTagKey_SortChoir},
    {"sortComposer", VQTagLibRecordKey::Text, VQTagKey_SortComposer},
    {"sortConductor", VQTagLibRecordKey::Text, VQTagKey_SortConductor},
    {"sortEnsemble", VQTagLibRecordKey::Text, VQTagKey_SortEnsemble},
    {"sortOrchestra", VQTagLibRecordKey::Text, VQTagKey_SortOrchestra},
    {"sortPerformer", VQTagLibRecordKey::Text, VQTagKey_SortPerformer},
    {"tags", VQTagLibRecordKey::Text, VQTagKey_Tags},
    {"ISRC", VQTagLibRecordKey::Text, VQTagKey_ISRC},
    {"label", VQTagLibRecordKey::Text, VQTagKey_Label},
    {"amazonId", VQTagLibRecordKey::Text, VQTagKey_AmazonId},
    {"barCode", VQTagLibRecordKey::Text, VQTagKey_BarCode},
    {"media", VQTagLibRecordKey::Text, VQTagKey_Media},
    {"energyLevel", VQTagLibRecordKey::Text, VQTagKey_EnergyLevel},
    {"DJMixer", VQTagLibRecordKey::Text, VQTagKey_DJMixer},
    {"lyricist", VQTagLibRecordKey::Text, VQTagKey_Lyricist},
    {"remixer", VQTagLibRecordKey::Text, VQTagKey_Remixer},
    {"producer", VQTagLibRecordKey::Text, VQTagKey_Producer},
    {"mixer", VQTagLibRecordKey::Text, VQTagKey_Mixer},
    {"engineer", VQTagLibRecordKey::Text, VQTagKey_Engineer},
    {"arranger", VQTagLibRecordKey::Text, VQTagKey_Arranger},
    {"sortTitle", VQTagLibRecordKey::Text, VQTagKey_SortTitle},
    {"sortArtist", VQTagLibRecordKey::Text, VQTagKey_SortArtist},
    {"sortAlbumArtist", VQTagLibRecordKey::Text, VQTagKey_SortAlbumArtist},
    {"sortAlbum", VQTagLibRecordKey::Text, VQTagKey_SortAlbum},
    {"sortArranger", VQTagLibRecordKey::Text, VQTagKey_SortArranger},
    {"sortLyricist", VQTagLibRecordKey::Text, VQTagKey_SortLyricist},
    {"language", VQTagLibRecordKey::Text, VQTagKey_Language},
    {"mood", VQTagLibRecordKey::Text, VQTagKey_Mood},
    {"podcastCategory", VQTagLibRecordKey::Text, VQTagKey_PodcastCategory},
    {"podcastId", VQTagLibRecordKey::Text, VQTagKey_PodcastId},
    {"podcastDescription", VQTagLibRecordKey::Text, VQTagKey_PodcastDescription},
    {"podcastURL", VQTagLibRecordKey::Text, VQTagKey_PodcastURL},
    {"catalogNumber", VQTagLibRecordKey::Text, VQTagKey_CatalogNumber},
    {"lyrics", VQTagLibRecordKey::Text, VQTagKey_Lyrics},
    {"originalArtist", VQTagLibRecordKey::Text, VQTagKey_OriginalArtist},
    {"originalLyricist", VQTagLibRecordKey::Text, VQTagKey_OriginalLyricist},
    {"radioStationName", VQTagLibRecordKey::Text, VQTagKey_RadioStationName},
    {"movementNumber", VQTagLibRecordKey::Pair, VQTagKey_MovementNumber, "Movement #", 1, 32767},
    {"movementsTotal", VQTagLibRecordKey::PairTotal, VQTagKey_MovementNumber, "Movements Total", 1, 32767},
    {"encodedBy", VQTagLibRecordKey::Text, VQTagKey_EncodedBy},
    {"playCounter", VQTagLibRecordKey::Number, VQTagKey_PlayCounter, "Plays", 1, 999999},
    {"releaseDate", VQTagLibRecordKey::Date, VQTagKey_ReleaseDate, "Release Date"},
    {"tunesAdvisory", VQTagLibRecordKey::Advisory, VQTagKey_Advisory},
    {"trackSubtitle", VQTagLibRecordKey::Text, VQTagKey_TrackSubtitle},
    {"discSubtitle", VQTagLibRecordKey::Text, VQTagKey_DiscSubtitle},
    {"filename", VQTagLibRecordKey::FileName},
    {"imageFormat", VQTagLibRecordKey::ImageFormat},
    {"imageTitle", VQTagLibRecordKey::ImageTitle},
    {"imageType", VQTagLibRecordKey::ImageType},
    {"tagFormat", VQTagLibRecordKey::TagFormat},
};
// An int, like the row numbers themselves, which are signed so that -1 can mean that a key was not
// found.
inline constexpr int VQTagLibRecordKeyCount = int(std::size(VQTagLibRecordKeys));

// The row of a key that is known to be there.
consteval int VQTagLibRecordKeyOf(std::string_view name) {
    // The loop needs no test for the end. A misspelt name would read past the table, which is not
    // allowed while compiling, so the build stops there; consteval rules out a call at run time.
    // For "year" the loop passes four rows and answers 4.
    int key = 0;
    while (VQTagLibRecordKeys[key].name != name) ++key;
    return key;
}
