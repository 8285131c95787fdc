/*
 * Maps a tag key to the names under which each format stores its value, through one table that the
 * compiler fills and checks. The text of a cell is split at "|" into places while compiling, and a
 * cell with more than five of them does not compile. Signs are taken off in the fixed order "?",
 * "#", "/", "%", so a total that is optional must be written "?/TOTALTRACKS"; with the signs
 * swapped, the "?" would stay in the name. A row is found by position alone, so the rows must
 * follow the numbers of the keys.
 */
#include "tags/TagPlaces.h"

#include <iterator>

namespace lorimel {

namespace {

using enum TagField::Form;

// Names that programs have chosen themselves begin with a colon in ID3v2 and MP4 tags, and roles in the ID3v2
// list of people with "=".
constexpr TagField fields[] = {
    {VQTagKey_Title, Text, "TIT2", "\251nam", "TITLE", "INAM", "Title"},
    {VQTagKey_Artist, Texts, "TPE1", "\251ART", "ARTIST", "IART|ISTR", "Artist"},
    {VQTagKey_Album, Text, "TALB", "\251alb", "ALBUM", "IPRD", "Album"},
    {VQTagKey_Genre, Texts, "TCON", "\251gen|gnre", "GENRE", "IGNR", "Genre"},
    {VQTagKey_Year, Text, "#TDRC|#TYER", "#\251day", "#DATE|?#YEAR", "#ICRD", "Year"},
    {VQTagKey_Comment, Text, "COMM", "\251cmt", "COMMENT|DESCRIPTION", "ICMT", "Comment"},
    {VQTagKey_Track, Pair, "TRCK", "trkn", "TRACKNUMBER|TRACKNUM|/TRACKTOTAL|?/TOTALTRACKS", "ITRK|#IPRT",
     "Track"},
    {VQTagKey_Disc, Pair, "TPOS", "disk", "DISCNUMBER|/DISCTOTAL|?/TOTALDISCS", "IFRM", "Disc"},
    {VQTagKey_AlbumArtist, Text, "TPE2", "aART", "ALBUMARTIST|ALBUMARTIST2", "iaar",
     "Album Artist|AlbumArtist"},
    {VQTagKey_Tempo, Text, "TBPM", "tmpo", "BPM", "IBPM", "BPM"},
    {VQTagKey_InitialKey, Text, "TKEY", ":initialkey", "INITIALKEY"},
    {VQTagKey_Grouping, Texts, "GRP1", "\251grp", "GROUPING|CONTENTGROUP", "", "Grouping"},
    {VQTagKey_Copyright, Text, "TCOP", "cprt", "COPYRIGHT", "ICOP", "Copyright"},
    {VQTagKey_Rating, Stars, "POPM", ":rating wmp|%rate", "RATING WMP|%RATING", "%IRTD"},
    {VQTagKey_IsCompilation, Text, "TCMP", "cpil", "COMPILATION", "", "Compilation"},
    {VQTagKey_IsPodcast, Text, "PCST", "pcst", "PODCAST"},
    {VQTagKey_IsClassical, Text, ":IS_CLASSICAL", ":IS_CLASSICAL", "IS_CLASSICAL"},
    {VQTagKey_Composer, Texts, "TCOM", "\251wrt", "COMPOSER", "IMUS", "Composer"},
    {VQTagKey_Performer, Texts, ":PERFORMER_NAME|:PERFORMER", ":Performer|:PERFORMER_NAME",
     "PERFORMER|PERFORMER_NAME"},
    {VQTagKey_Conductor, Texts, "TPE3", ":CONDUCTOR", "CONDUCTOR", "", "Conductor"},
    {VQTagKey_Ensemble, Text, ":ENSEMBLE", ":Ensemble", "ENSEMBLE"},
    {VQTagKey_Choir, Text, ":CHOIR", ":CHOR", "CHOIR"},
    {VQTagKey_Orchestra, Text, ":ORCHESTRA", ":ORCHESTRA", "ORCHESTRA"},
    {VQTagKey_Instrument, Text, ":INSTRUMENT", ":INSTRUMENT", "INSTRUMENT"},
    {VQTagKey_ClassicalNickname, Text, ":CLASSICAL_NICKNAME", ":CLASSICAL_NICKNAME", "CLASSICAL_NICKNAME"},
    {VQTagKey_ClassicalCatalog, Text, ":CLASSICAL_CATALOG", ":CLASSICAL_CATALOG", "CLASSICAL_CATALOG"},
    {VQTagKey_Movement, Text, "MVNM", "\251mvn", "MOVEMENT"},
    {VQTagKey_Part, Text, ":PART", ":PART", "PART"},
    {VQTagKey_PartType, Text, ":PART_TYPE", ":PART_TYPE", "PART_TYPE"},
    {VQTagKey_PartNumber, Text, ":PARTNUMBER", ":PARTNUMBER", "PARTNUMBER"},
    {VQTagKey_Work, Texts, "TIT1|:WORK", "\251wrk", "WORK"},
    {VQTagKey_WorkType, Text, ":WORK_TYPE", ":WORK_TYPE", "WORK_TYPE"},
    {VQTagKey_WorkOverall, Text, ":OVERALL_WORK", ":OVERALL_WORK", "OVERALL_WORK"},
    {VQTagKey_Opus, Text, ":OPUS", ":OPUS", "OPUS"},
    {VQTagKey_Ranking, Text, ":RANKING", ":RANKING", "RANKING"},
    {VQTagKey_SortChoir, Text, ":CHOIR_SORT", ":CHOIR_SORT", "CHOIR_SORT"},
    {VQTagKey_SortComposer, Text, "TSOC", "soco", "COMPOSERSORT"},
    {VQTagKey_SortConductor, Text, ":CONDUCTOR_SORT", ":CONDUCTOR_SORT", "CONDUCTOR_SORT"},
    {VQTagKey_SortEnsemble, Text, ":ENSEMBLE_SORT", ":Ensemble Sort", "ENSEMBLE_SORT"},
    {VQTagKey_SortOrchestra, Text, ":ORCHESTRA_SORT", ":ORCHESTRA_SORT", "ORCHESTRA_SORT"},
    {VQTagKey_SortPerformer, Text, ":PERFORMER_NAME_SORT", ":PERFORMER_NAME_SORT", "PERFORMER_NAME_SORT"},
    {VQTagKey_EnergyLevel, Text, ":EnergyLevel", ":energylevel", "ENERGYLEVEL"},
    {VQTagKey_Tags, Texts, ":TAGS", ":TAGS", "TAGS"},
    {VQTagKey_ISRC, Text, "TSRC", ":ISRC", "ISRC", "ISRC", "ISRC"},
    {VQTagKey_Label, Text, "TPUB", ":LABEL", "LABEL|PUBLISHER|ORGANIZATION", "", "Label|Publisher"},
    {VQTagKey_AmazonId, Text, ":ASIN", ":ASIN", "ASIN"},
    {VQTagKey_BarCode, Text, ":BARCODE", ":BARCODE", "BARCODE", "", "Barcode|EAN/UPC"},
    {VQTagKey_Media, Text, "TMED", "stik", "MEDIA", "", "Media"},
    {VQTagKey_Lyricist, Texts, "TEXT", ":LYRICIST", "LYRICIST", "IWRI", "Lyricist"},
    {VQTagKey_Remixer, Texts, "TPE4", ":REMIXER", "REMIXER|MIXARTIST", "", "MixArtist"},
    {VQTagKey_Mixer, Text, "=MIX", ":MIXER", "MIXER"},
    {VQTagKey_DJMixer, Text, "=DJ-MIX", ":DJMIXER", "DJMIXER"},
    {VQTagKey_Producer, Text, "=PRODUCER", ":PRODUCER", "PRODUCER", "IPRO"},
    {VQTagKey_Engineer, Text, "=ENGINEER", ":ENGINEER", "ENGINEER"},
    {VQTagKey_Arranger, Text, "=ARRANGER", ":ARRANGER", "ARRANGER"},
    {VQTagKey_SortTitle, Text, "TSOT", "sonm", "TITLESORT"},
    {VQTagKey_SortArtist, Text, "TSOP", "soar", "ARTISTSORT"},
    {VQTagKey_SortAlbumArtist, Text, "TSO2", "soaa", "ALBUMARTISTSORT"},
    {VQTagKey_SortAlbum, Text, "TSOA", "soal", "ALBUMSORT"},
    {VQTagKey_SortArranger, Text, ":ARRANGER_SORT", ":ARRANGER_SORT", "ARRANGER_SORT"},
    {VQTagKey_SortLyricist, Text, ":LYRICIST_SORT", ":LYRICIST_SORT", "LYRICIST_SORT"},
    {VQTagKey_Language, Text, "TLAN", ":LANGUAGE", "LANGUAGE", "", "Language"},
    {VQTagKey_Mood, Texts, "TMOO", "mood|:MOOD", "MOOD", "", "Mood"},
    {VQTagKey_PodcastCategory, Texts, "TCAT", "catg", "ITUNESPODCASTCATEGORY|PODCASTCATEGORY"},
    {VQTagKey_PodcastId, Text, "TGID", "pcid", "ITUNESPODCASTID|PODCASTID"},
    {VQTagKey_PodcastDescription, Text, "TDES", "desc", "ITUNESPODCASTDESC|PODCASTDESC"},
    {VQTagKey_PodcastURL, Text, "WFED", "purl", "ITUNESPODCASTURL|PODCASTURL"},
    {VQTagKey_CatalogNumber, Text, ":CATALOGNUMBER", ":CATALOGNUMBER|cat#", "CATALOGNUMBER|LABELNO", "",
     "CatalogNumber|Catalog"},
    {VQTagKey_Lyrics, Text, "USLT", "\251lyr", "LYRICS", "", "Lyrics"},
    {VQTagKey_MovementNumber, Pair, "MVIN|#:MOVEMENT_NO|/:MOVEMENT_TOTAL", "#\251mvi|/\251mvc",
     "#MOVEMENT_NO|/MOVEMENT_TOTAL"},
    {VQTagKey_OriginalArtist, Text, "TOPE", "\251ope|:ORIGINALARTIST|:ORIGINAL ARTIST",
     "ORIGINALARTIST|ORIGINAL_ARTIST|ORIGINAL ARTIST"},
    {VQTagKey_OriginalLyricist, Text, "TOLY", "olyr|:ORIGINALLYRICIST|:ORIGINAL LYRICIST",
     "ORIGINALLYRICIST|ORIGINAL_LYRICIST|ORIGINAL LYRICIST"},
    {VQTagKey_RadioStationName, Text, "TRSN", "rnam", "RADIOSTATIONNAME"},
    {VQTagKey_EncodedBy, Text, "TENC|TSSE|:HANDLER_NAME", "\251too|:tool|:cdec|:Encoding Params", "ENCODEDBY",
     "IENC|ISFT", "EncodedBy"},
    {VQTagKey_PlayCounter, Text, "PCNT", ":PLAYCOUNTER|:PLAY_COUNTER", "PLAYCOUNTER|PLAY_COUNTER"},
    {VQTagKey_ReleaseDate, Text, "TDRL|?TDOR|?TORY|?TRDA|?TDAT", "\251day", "RELEASEDATE|RELEASETIME"},
    {VQTagKey_Advisory, Text, ":RATING", "rtng", "ITUNESADVISORY"},
    {VQTagKey_TrackSubtitle, Text, "TIT3", ":SUBTITLE", "SUBTITLE", "", "Subtitle"},
    {VQTagKey_DiscSubtitle, Text, "TSST", ":DISCSUBTITLE", "DISCSUBTITLE", "", "DiscSubtitle"},
};

// Runs while compiling and goes through the rows with the key that each should have, counting from
// VQTagKey_First. A row that is missing, doubled or out of place differs from the count and ends
// the check with false, and so does an empty cell in the first three formats. The info and ape
// cells are not looked at, because they may be empty. Forms and signs are not checked either, so a
// wrong one still compiles.
constexpr bool isComplete() {
    std::uint32_t key = VQTagKey_First;
    // The key is compared first and counted up with each row, before the cells are looked at. Were
    // the row of VQTagKey_Artist gone, the second row would bring VQTagKey_Album, 3, where 2 is
    // expected.
    for (const TagField& field : fields)
        if (field.key != key++ || field.id3v2.isEmpty() || field.mp4.isEmpty() || field.vorbis.isEmpty())
            return false;
    // Catches rows missing at the end, which the loop cannot see. After all 79 rows the count has
    // gone from 1 to 80, one more than VQTagKey_Last; without the last row it would stop at 79.
    return key == VQTagKey_Last + 1;
}
// tagField takes its index from the key, so it relies on this. To add a field, give its key the
// next number, move VQTagKey_Last to it and put the row at the end: if either the row or the new
// last key is left out, the build stops here.
static_assert(isComplete(),
              "Every key has a row here, in their order, and a place in the first three formats");

} // namespace

// Takes constant time, as the key is turned straight into an index. The row lies in the constant
// table, so the pointer stays valid for the whole run and is not the caller's to free. Callers
// must expect null, as a number cast to VQTagKey can lie outside the known keys.
const TagField* tagField(VQTagKey key) {
    // Both bounds are tested before the subtraction. VQTagKey_Title, 1, gives index 0 and
    // VQTagKey_DiscSubtitle, 79, gives index 78, the last row; a 0 would wrap around to a huge
    // index, as the keys are unsigned.
    return key >= VQTagKey_First && key <= VQTagKey_Last ? &fields[key - VQTagKey_First] : nullptr;
}

} // namespace lorimel
