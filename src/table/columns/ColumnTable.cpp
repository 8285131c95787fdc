#include "columns/ColumnTable.h"

#include <algorithm>

#include "matching/Genres.h"
#include "tags/Artwork.h"
#include "tags/Languages.h"
#include "tags/TagFormats.h"

namespace lorimel {

namespace {

using Kind = ColumnRow::Kind;
using Sort = SortDescriptor;
using enum ColumnRow::Flags;
using enum VQTagLibTableColumnCategory;
using Titles = AccessoryRow::Titles;

// clang-format off
constexpr ColumnRow columnRows[] = {
    {"image", "Artwork", Kind::Artwork, MainCategory | NetworkCategory | MusicCategory | ArtworkCategory | ListedFirst, DefaultVisible, 50, 120, 120, "imageSortValue", Sort::Integer},
    {Fact{"imageSize"}, "Artwork Size", Kind::Text, ArtworkCategory, Searchable | AlignRight, 100, 100, 120, "imageSizeSort", Sort::Plain},
    {"imageTitle", "Artwork Title", Kind::Text, ArtworkCategory, Searchable, 100, 110, 800, "imageTitle", Sort::CaseInsensitive},
    {"imageFormat", "Artwork Format", Kind::Text, ArtworkCategory, Searchable | AlignCentre, 120, 120, 200, "imageFormat", Sort::CaseInsensitive},
    {"imageType", "Artwork Type", Kind::Text, ArtworkCategory, Searchable | AlignCentre, 110, 110, 200, "imageType", Sort::CaseInsensitive},
    {"title", "Title", Kind::Text, MainCategory | NetworkCategory | MusicCategory, Searchable | DefaultVisible | LoadsTagsFromPaths, 70, 270, 1200, "title", Sort::CaseInsensitive},
    {"artist", "Artist", Kind::Text, MainCategory | PeopleCategory | NetworkCategory | MusicCategory, Searchable | DefaultVisible | LoadsTagsFromPaths, 50, 150, 1200, "artist", Sort::CaseInsensitive},
    {"album", "Album", Kind::Text, MainCategory | NetworkCategory | MusicCategory, Searchable | DefaultVisible | LoadsTagsFromPaths, 50, 150, 1200, "album", Sort::CaseInsensitive},
    {"genre", "Genre", Kind::Genre, MainCategory | MoodCategory | NetworkCategory | MusicCategory, Searchable | DefaultVisible | LoadsTagsFromPaths | SizesAfterCommit | CompletesGenres, 90, 100, 600, "genre", Sort::CaseInsensitive},
    {"year", "Year", Kind::Text, MainCategory | NetworkCategory | MusicCategory, Searchable | DefaultVisible | AlignRight, 40, 50, 60, "year", Sort::Integer},
    {"albumArtist", "Album Artist", Kind::Text, MainCategory | PeopleCategory | NetworkCategory | MusicCategory, Searchable | DefaultVisible | LoadsTagsFromPaths, 80, 150, 1200, "albumArtist", Sort::CaseInsensitive},
    {"trackNumber", "Track #", Kind::TrackNumber, MainCategory | NetworkCategory | MusicCategory, Searchable | AlignRight | LoadsTagsFromPaths, 55, 70, 75, "trackNumber", Sort::Integer},
    {"tracksTotal", "Tracks Total", Kind::TrackNumber, MainCategory | NetworkCategory | MusicCategory, Searchable | AlignRight, 70, 85, 90, "tracksTotal", Sort::Integer},
    {"discNumber", "Disc #", Kind::Text, MainCategory | NetworkCategory | MusicCategory, Searchable | AlignRight, 55, 70, 75, "discNumber", Sort::Integer},
    {"discsTotal", "Discs Total", Kind::Text, MainCategory | NetworkCategory | MusicCategory, Searchable | AlignRight, 70, 85, 90, "discsTotal", Sort::Integer},
    {"playCounter", "Plays", Kind::Text, MainCategory | MusicCategory, Searchable | AlignCentre, 60, 60, 60, "playCounterSortValue", Sort::Integer},
    {"rating", "Rating", Kind::Text, MainCategory | MusicCategory, Searchable | AlignCentre, 60, 60, 60, "rating", Sort::CaseInsensitive},
    {"grouping", "Grouping", Kind::Text, MainCategory | MusicCategory, Searchable | LoadsTagsFromPaths | SizesAfterCommit | CompletesFromMenu, 70, 100, 400, "grouping", Sort::CaseInsensitive},
    {"tags", "Tags", Kind::Genre, MainCategory | NetworkCategory, Searchable | LoadsTagsFromPaths | CompletesGenres, 70, 100, 600, "tags", Sort::CaseInsensitive},
    {"radioStationName", "Radio Station", Kind::Text, MainCategory, Searchable, 90, 120, 400, "radioStationName", Sort::CaseInsensitive},
    {"trackSubtitle", "Track Subtitle", Kind::Text, MainCategory, Searchable, 90, 120, 400, "trackSubtitle", Sort::CaseInsensitive},
    {"discSubtitle", "Disc Subtitle", Kind::Text, MainCategory, Searchable, 90, 120, 400, "discSubtitle", Sort::CaseInsensitive},
    {"comment", "Comment", Kind::Multiline, MainCategory | MusicCategory, Searchable | DefaultVisible | Multiline | LoadsTagsFromPaths, 70, 270, 600, "comment", Sort::CaseInsensitive},
    {"lyrics", "Lyrics", Kind::Multiline, MainCategory | MusicCategory, Searchable | Multiline, 70, 270, 600, "lyrics", Sort::CaseInsensitive},
    {"isCompilation", "Is Compilation", Kind::Text, MainCategory | MusicCategory, Searchable | AlignCentre, 80, 110, 120, "isCompilation", Sort::CaseInsensitive},
    {"language", "Language", Kind::Text, MainCategory, Searchable | CompletesFromMenu, 110, 70, 400, "language", Sort::CaseInsensitive},
    {"media", "Media Kind", Kind::Text, MainCategory | PodcastCategory | MusicCategory, Searchable | CompletesFromMenu, 110, 110, 400, "media", Sort::CaseInsensitive},
    {"filename", "File Name", Kind::File, MainCategory | FilePropertiesCategory | NetworkCategory | ListedFirst, Searchable | DefaultVisible, 60, 200, 600, "filename", Sort::CaseInsensitive},
    {"isClassical", "Is Classical", Kind::Text, ClassicalCategory | MusicCategory | ListedFirst, Searchable | AlignCentre, 80, 110, 120, "isClassical", Sort::CaseInsensitive},
    {"composer", "Composer", Kind::Text, ClassicalCategory | PeopleCategory | NetworkCategory | MusicCategory, Searchable, 70, 150, 400, "composer", Sort::CaseInsensitive},
    {"performer", "Performer", Kind::Text, ClassicalCategory | PeopleCategory | NetworkCategory, Searchable, 70, 150, 400, "performer", Sort::CaseInsensitive},
    {"conductor", "Conductor", Kind::Text, ClassicalCategory | PeopleCategory, Searchable, 70, 150, 400, "conductor", Sort::CaseInsensitive},
    {"ensemble", "Ensemble", Kind::Text, ClassicalCategory | PeopleCategory, Searchable, 70, 150, 400, "ensemble", Sort::CaseInsensitive},
    {"choir", "Choir", Kind::Text, ClassicalCategory | PeopleCategory, Searchable, 70, 150, 400, "choir", Sort::CaseInsensitive},
    {"orchestra", "Orchestra", Kind::Text, ClassicalCategory | PeopleCategory, Searchable, 70, 150, 400, "orchestra", Sort::CaseInsensitive},
    {"instrument", "Instrument", Kind::Text, ClassicalCategory, Searchable, 70, 150, 400, "instrument", Sort::CaseInsensitive},
    {"classicalNickname", "Classical Nickname", Kind::Text, ClassicalCategory, Searchable, 120, 150, 400, "classicalNickname", Sort::CaseInsensitive},
    {"classicalCatalog", "Classical Catalog", Kind::Text, ClassicalCategory, Searchable, 120, 150, 400, "classicalCatalog", Sort::CaseInsensitive},
    {"movement", "Movement Name", Kind::Text, ClassicalCategory | MusicCategory, Searchable, 120, 150, 400, "movement", Sort::CaseInsensitive},
    {"movementNumber", "Movement #", Kind::Text, ClassicalCategory | MusicCategory, Searchable | AlignRight, 90, 90, 120, "movementNumber", Sort::Integer},
    {"movementsTotal", "Movements Total", Kind::Text, ClassicalCategory | MusicCategory, Searchable | AlignRight, 110, 110, 130, "movementsTotal", Sort::Integer},
    {"part", "Part", Kind::Text, ClassicalCategory, Searchable, 70, 150, 400, "part", Sort::CaseInsensitive},
    {"partType", "Part Type", Kind::Text, ClassicalCategory, Searchable, 70, 150, 400, "partType", Sort::CaseInsensitive},
    {"partNumber", "Part Number", Kind::Text, ClassicalCategory, Searchable, 90, 150, 400, "partNumber", Sort::CaseInsensitive},
    {"opus", "Opus", Kind::Text, ClassicalCategory, Searchable, 70, 150, 400, "opus", Sort::CaseInsensitive},
    {"ranking", "Ranking", Kind::Text, ClassicalCategory, Searchable, 70, 150, 400, "ranking", Sort::CaseInsensitive},
    {"work", "Work (Grouping)", Kind::Text, ClassicalCategory | MusicCategory, Searchable | LoadsTagsFromPaths | SizesAfterCommit | CompletesFromMenu, 70, 150, 400, "work", Sort::CaseInsensitive},
    {"workType", "Work Type", Kind::Text, ClassicalCategory, Searchable, 90, 150, 400, "workType", Sort::CaseInsensitive},
    {"workOverall", "Work Overall", Kind::Text, ClassicalCategory, Searchable, 90, 150, 400, "workOverall", Sort::CaseInsensitive},
    {"sortChoir", "Sort Choir", Kind::Text, ClassicalCategory | SortingCategory, Searchable, 100, 150, 400, "sortChoir", Sort::CaseInsensitive},
    {"sortComposer", "Sort Composer", Kind::Text, ClassicalCategory | SortingCategory | MusicCategory, Searchable, 100, 150, 400, "sortComposer", Sort::CaseInsensitive},
    {"sortConductor", "Sort Conductor", Kind::Text, ClassicalCategory | SortingCategory, Searchable, 100, 150, 400, "sortConductor", Sort::CaseInsensitive},
    {"sortEnsemble", "Sort Ensemble", Kind::Text, ClassicalCategory | SortingCategory, Searchable, 100, 150, 400, "sortEnsemble", Sort::CaseInsensitive},
    {"sortOrchestra", "Sort Orchestra", Kind::Text, ClassicalCategory | SortingCategory, Searchable, 100, 150, 400, "sortOrchestra", Sort::CaseInsensitive},
    {"sortPerformer", "Sort Performer", Kind::Text, ClassicalCategory | SortingCategory, Searchable, 100, 150, 400, "sortPerformer", Sort::CaseInsensitive},
    {"copyright", "Copyright", Kind::Text, CommerceCategory, Searchable, 70, 270, 600, "copyright", Sort::CaseInsensitive},
    {"label", "Label", Kind::Text, CommerceCategory | NetworkCategory, Searchable, 110, 70, 400, "label", Sort::CaseInsensitive},
    {"ISRC", "ISRC", Kind::Text, CommerceCategory | NetworkCategory, Searchable, 60, 70, 150, "ISRC", Sort::CaseInsensitive},
    {"amazonId", "ASIN", Kind::Text, CommerceCategory | NetworkCategory, Searchable, 60, 70, 150, "amazonId", Sort::CaseInsensitive},
    {"barCode", "Bar Code", Kind::Text, CommerceCategory | NetworkCategory, Searchable, 70, 70, 150, "barCode", Sort::CaseInsensitive},
    {"catalogNumber", "Catalog #", Kind::Text, CommerceCategory | NetworkCategory, Searchable, 70, 100, 300, "catalogNumber", Sort::CaseInsensitive},
    {"initialKey", "Initial Key", Kind::Text, MoodCategory, Searchable | AlignCentre | LoadsTagsFromPaths, 70, 120, 120, "initialKey", Sort::CaseInsensitive},
    {"tempo", "BPM", Kind::Text, MoodCategory | MusicCategory, Searchable | AlignRight, 40, 50, 60, "tempo", Sort::Float},
    {"energyLevel", "Energy", Kind::Text, MoodCategory, Searchable | AlignCentre, 60, 70, 80, "energyLevel", Sort::Integer},
    {"mood", "Mood", Kind::Text, MoodCategory, Searchable | SizesAfterCommit | CompletesFromMenu, 120, 150, 400, "mood", Sort::CaseInsensitive},
    {"DJMixer", "DJ Mixer", Kind::Text, PeopleCategory, Searchable, 70, 150, 400, "DJMixer", Sort::CaseInsensitive},
    {"lyricist", "Lyricist", Kind::Text, PeopleCategory | NetworkCategory, Searchable, 70, 150, 400, "lyricist", Sort::CaseInsensitive},
    {"remixer", "Remixer", Kind::Text, PeopleCategory, Searchable, 70, 150, 400, "remixer", Sort::CaseInsensitive},
    {"producer", "Producer", Kind::Text, PeopleCategory, Searchable, 70, 150, 400, "producer", Sort::CaseInsensitive},
    {"mixer", "Mixer", Kind::Text, PeopleCategory, Searchable, 70, 150, 400, "mixer", Sort::CaseInsensitive},
    {"engineer", "Engineer", Kind::Text, PeopleCategory, Searchable, 70, 150, 400, "engineer", Sort::CaseInsensitive},
    {"arranger", "Arranger", Kind::Text, PeopleCategory, Searchable, 70, 150, 400, "arranger", Sort::CaseInsensitive},
    {"originalArtist", "Original Artist", Kind::Text, PeopleCategory, Searchable, 110, 150, 400, "originalArtist", Sort::CaseInsensitive},
    {"originalLyricist", "Original Lyricist", Kind::Text, PeopleCategory, Searchable, 110, 150, 400, "originalLyricist", Sort::CaseInsensitive},
    {"sortTitle", "Sort Title", Kind::Text, SortingCategory | MusicCategory, Searchable, 100, 150, 400, "sortTitle", Sort::CaseInsensitive},
    {"sortArtist", "Sort Artist", Kind::Text, SortingCategory | MusicCategory, Searchable, 100, 150, 400, "sortArtist", Sort::CaseInsensitive},
    {"sortAlbumArtist", "Sort Album Artist", Kind::Text, SortingCategory | MusicCategory, Searchable, 110, 150, 400, "sortAlbumArtist", Sort::CaseInsensitive},
    {"sortAlbum", "Sort Album", Kind::Text, SortingCategory | MusicCategory, Searchable, 100, 150, 400, "sortAlbum", Sort::CaseInsensitive},
    {"sortArranger", "Sort Arranger", Kind::Text, SortingCategory, Searchable, 100, 150, 400, "sortArranger", Sort::CaseInsensitive},
    {"sortLyricist", "Sort Lyricist", Kind::Text, SortingCategory, Searchable, 100, 150, 400, "sortLyricist", Sort::CaseInsensitive},
    {"isPodcast", "Is Podcast", Kind::Text, PodcastCategory | MusicCategory | ListedFirst, Searchable | AlignCentre, 80, 110, 120, "isPodcast", Sort::CaseInsensitive},
    {"podcastCategory", "Category", Kind::Text, MainCategory | PodcastCategory | MusicCategory, Searchable | SizesAfterCommit | CompletesFromMenu, 120, 200, 400, "podcastCategory", Sort::CaseInsensitive},
    {"podcastId", "Podcast Id", Kind::Text, PodcastCategory, Searchable, 100, 200, 400, "podcastId", Sort::CaseInsensitive},
    {"podcastDescription", "Description", Kind::Multiline, PodcastCategory | MusicCategory, Searchable | Multiline, 150, 270, 600, "podcastDescription", Sort::CaseInsensitive},
    {"podcastURL", "Podcast URL", Kind::Text, PodcastCategory, Searchable, 120, 200, 400, "podcastURL", Sort::CaseInsensitive},
    {"releaseDate", "Release Date", Kind::Text, PodcastCategory | MusicCategory, Searchable, 100, 200, 200, "releaseDate", Sort::CaseInsensitive},
    {"tagFormat", "Tag Format", Kind::TagFormat, MainCategory | AudioPropertiesCategory | ListedFirst, Searchable | DefaultVisible, 80, 100, 180, "tagFormat", Sort::CaseInsensitive},
    {Fact{"audioFormat"}, "Audio Format", Kind::Text, AudioPropertiesCategory, Searchable, 90, 100, 350, "audioFormat", Sort::CaseInsensitive},
    {Fact{"audioCodec"}, "Audio Codec", Kind::Text, AudioPropertiesCategory, Searchable, 90, 100, 350, "audioCodec", Sort::CaseInsensitive},
    {Fact{"frequency"}, "Sample Rate, Hz", Kind::Text, AudioPropertiesCategory, Searchable | AlignRight, 110, 110, 130, "frequencySortValue", Sort::Integer},
    {Fact{"bitrate"}, "Bit Rate, kbps", Kind::Text, AudioPropertiesCategory, Searchable | AlignRight, 90, 100, 120, "bitrateSortValue", Sort::Integer},
    {Fact{"duration"}, "Duration", Kind::Text, AudioPropertiesCategory, Searchable | AlignRight, 65, 70, 90, "durationSortValue", Sort::Integer},
    {Fact{"channels"}, "Channels", Kind::Text, AudioPropertiesCategory, Searchable | AlignRight, 65, 75, 120, "channelsSortValue", Sort::Integer},
    {"encodedBy", "Encoder", Kind::Text, AudioPropertiesCategory, Searchable, 70, 270, 400, "encodedBy", Sort::CaseInsensitive},
    {Fact{"folder"}, "Folder", Kind::Text, FilePropertiesCategory | NetworkCategory, Searchable, 60, 200, 600, "folder", Sort::CaseInsensitive},
    {Fact{"pathext"}, "Extension", Kind::Text, FilePropertiesCategory, Searchable | AlignRight, 70, 70, 70, "pathext", Sort::CaseInsensitive},
    {Fact{"path"}, "Path", Kind::Text, FilePropertiesCategory, Searchable, 70, 150, 800, "path", Sort::CaseInsensitive},
    {Fact{"sizeStr"}, "Size", Kind::Text, FilePropertiesCategory, Searchable | AlignRight, 60, 70, 100, "size", Sort::Plain},
    {Fact{"ownerAccountName"}, "Owner", Kind::Text, FilePropertiesCategory, Searchable, 60, 70, 120, "ownerAccountName", Sort::CaseInsensitive},
    {Fact{"dateCreatedStr"}, "Date Created", Kind::Text, FilePropertiesCategory, Searchable | AlignRight, 120, 130, 160, "dateCreated", Sort::Plain},
    {Fact{"dateModifiedStr"}, "Date Modified", Kind::Text, FilePropertiesCategory, Searchable | AlignRight, 120, 130, 160, "dateModified", Sort::Plain},
    {"tunesAdvisory", "iTunes Advisory", Kind::Text, MusicCategory, Searchable | AlignCentre, 100, 100, 100, "tunesAdvisory", Sort::CaseInsensitive},
};

constexpr ColumnRow rowNumberColumn{Fact{"num"}, "", Kind::RowNumber, 0, AlignRight, 50, 50, 50, "", Sort::Plain};

constexpr AccessoryRow accessoryRows[] = {
    {"imageFormat", true, "Press this button to select the Artwork Format.", "", Titles::ImageFormats, "", ""},
    {"imageType", true, "Press this button to select the Artwork Type.", "", Titles::PictureTypes, "", ""},
    {"genre", false, "Press this button to select the Genre from the list.", "", Titles::Genres, "Edit Genres List...", ""},
    {"trackNumber", false, "Press this button to assign track numbers.", "Assign Track Numbers...", Titles::None, "", ""},
    {"tracksTotal", false, "Press this button to assign track numbers.", "Assign Track Numbers...", Titles::None, "", ""},
    {"grouping", false, "Press this button to select the Grouping from the list.", "", Titles::Genres, "Edit Grouping List...", "grouping"},
    {"tags", false, "Press this button to select the Tag from the list.", "", Titles::Genres, "Edit Tags List...", ""},
    {"comment", false, "Press this button to edit the text of Comment.", "Edit Comment...", Titles::None, "", ""},
    {"lyrics", true, "Press this button to edit the text of Lyrics.", "Edit Lyrics...", Titles::None, "", ""},
    {"language", false, "Press this button to select the Language from the list.", "", Titles::Languages, "Edit Languages List...", ""},
    {"media", false, "Press this button to select Media Kind from the list.", "", Titles::MediaKinds, "Edit Media Kinds List...", ""},
    {"filename", false, "Press this button to compose the File Name.", "Rename Files...", Titles::None, "", ""},
    {"work", false, "Press this button to select the Grouping from the list.", "", Titles::Genres, "Edit Grouping List...", "grouping"},
    {"mood", false, "Press this button to select the Mood from the list.", "", Titles::Moods, "Edit Moods List...", ""},
    {"podcastCategory", false, "Press this button to select the Category from the list.", "", Titles::PodcastCategories, "Edit Categories List...", ""},
    {"podcastDescription", true, "Press this button to edit the text of Podcast Description.", "Edit Podcast Description...", Titles::None, "", ""},
    {"tagFormat", true, "Press this button to change the Tag Format.", "", Titles::TagFormats, "", ""},
    {"tunesAdvisory", false, "Press this button to select the iTunes Content Rating from the list.", "", Titles::AdvisoryValues, "", ""},
};
// clang-format on

constexpr bool showsField(const ColumnRow& row) {
    return row.value.field.has_value();
}
static_assert(std::ranges::count_if(columnRows, showsField) == Field::count, "each field has a column");

constexpr const char* mediaKinds[] = {"Audiobook",   "iTunes U", "Home Video", "Movie",   "Music",
                                      "Music Video", "Ringtone", "TV Show",    "Podcast", "Voice Memo"};

constexpr const char* moods[] = {"Angry", "Groovy",   "Happy",  "Party",  "Quirky", "Rocking",
                                 "Sad",   "Soothing", "Spooky", "Trippy", "Work"};

constexpr const char* advisoryValues[] = {"Unknown", "Explicit", "Clean"};

constexpr const char* podcastCategories[] = {"After Shows",
                                             "Alternative Health",
                                             "Animation & Manga",
                                             "Arts",
                                             "Astronomy",
                                             "Automotive",
                                             "Aviation",
                                             "Baseball",
                                             "Basketball",
                                             "Books",
                                             "Buddhism",
                                             "Business News",
                                             "Business",
                                             "Careers",
                                             "Chemistry",
                                             "Christianity",
                                             "Comedy Fiction",
                                             "Comedy Interviews",
                                             "Comedy",
                                             "Courses",
                                             "Crafts",
                                             "Cricket",
                                             "Daily News",
                                             "Design",
                                             "Documentary",
                                             "Drama",
                                             "Earth Sciences",
                                             "Education for Kids",
                                             "Education",
                                             "Entertainment News",
                                             "Entrepreneurship",
                                             "Fantasy Sports",
                                             "Fashion & Beauty",
                                             "Fiction",
                                             "Film History",
                                             "Film Interviews",
                                             "Film Reviews",
                                             "Fitness",
                                             "Food",
                                             "Football",
                                             "Games",
                                             "Golf",
                                             "Government",
                                             "Health & Fitness",
                                             "Hinduism",
                                             "History",
                                             "Hobbies",
                                             "Hockey",
                                             "Home & Garden",
                                             "How To",
                                             "Improv",
                                             "Investing",
                                             "Islam",
                                             "Judaism",
                                             "Kids & Family",
                                             "Language Learning",
                                             "Leisure",
                                             "Life Sciences",
                                             "Management",
                                             "Marketing",
                                             "Mathematics",
                                             "Medicine",
                                             "Mental Health",
                                             "Music Commentary",
                                             "Music History",
                                             "Music Interviews",
                                             "Music",
                                             "Natural Sciences",
                                             "Nature",
                                             "News Commentary",
                                             "News",
                                             "Non-Profit",
                                             "Nutrition",
                                             "Parenting",
                                             "Performing Arts",
                                             "Personal Journals",
                                             "Pets & Animals",
                                             "Philosophy",
                                             "Physics",
                                             "Places & Travel",
                                             "Politics",
                                             "Relationships",
                                             "Religion & Spirituality",
                                             "Religion",
                                             "Rugby",
                                             "Running",
                                             "Science Fiction",
                                             "Science",
                                             "Self-Improvement",
                                             "Sexuality",
                                             "Soccer",
                                             "Social Sciences",
                                             "Society & Culture",
                                             "Spirituality",
                                             "Sports News",
                                             "Sports",
                                             "Stand-Up",
                                             "Stories for Kids",
                                             "Swimming",
                                             "TV & Film",
                                             "TV Reviews",
                                             "Tech News",
                                             "Technology",
                                             "Tennis",
                                             "True Crime",
                                             "Video Games",
                                             "Visual Arts",
                                             "Volleyball",
                                             "Wilderness",
                                             "Wrestling"};

// A column of several categories has the name of the first of these.
constexpr std::pair<unsigned, const char*> categoryNames[] = {
    {MainCategory, "Main Category"},
    {AudioPropertiesCategory, "Audio Properties"},
    {FilePropertiesCategory, "File Properties"},
    {ClassicalCategory, "Classical"},
    {PeopleCategory, "People"},
    {SortingCategory, "Sorting"},
    {MoodCategory, "Mood"},
    {PodcastCategory, "Podcast"},
    {CommerceCategory, "Commerce"},
    {ArtworkCategory, "Artwork"},
    {NetworkCategory, "Network & Paths"},
    {MusicCategory, "Music & iTunes"},
};

template <typename Texts>
QStringList toStrings(const Texts& texts) {
    QStringList strings;
    for (const auto& text : texts) strings.append(QString::fromUtf8(std::string_view(text)));
    return strings;
}

} // namespace

QString VQTagLibTableColumnCategoryName(unsigned category) {
    const auto* found = std::find_if(std::begin(categoryNames), std::end(categoryNames),
                                     [&](const auto& name) { return name.first & category; });
    return found == std::end(categoryNames) ? QString() : QString::fromLatin1(found->second);
}

std::span<const ColumnRow> allColumnRows() {
    return columnRows;
}

const ColumnRow& columnOfRowNumbers() {
    return rowNumberColumn;
}

const AccessoryRow* findAccessoryRow(Field field) {
    const auto* found = std::ranges::find(accessoryRows, field, &AccessoryRow::field);
    return found == std::end(accessoryRows) ? nullptr : found;
}

QStringList accessoryTitles(Titles titles) {
    switch (titles) {
        case Titles::None:
            return {};
        case Titles::ImageFormats:
            return toStrings(VQImageFormatNames());
        case Titles::PictureTypes:
            return toStrings(VQPictureTypeNames());
        case Titles::Genres:
            return toStrings(VQGenreTableDiscogsGenres());
        case Titles::Languages:
            return toStrings(VQLanguageNameList());
        case Titles::MediaKinds:
            return toStrings(mediaKinds);
        case Titles::Moods:
            return toStrings(moods);
        case Titles::PodcastCategories:
            return toStrings(podcastCategories);
        case Titles::TagFormats:
            return toStrings(VQTagFormatDefaultList());
        case Titles::AdvisoryValues:
            return toStrings(advisoryValues);
    }
    return {};
}

} // namespace lorimel
