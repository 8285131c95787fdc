/*
 * Holds the fixed data behind the table's columns: the ColumnRow of each field or fact, the
 * AccessoryRow of each column with a button, and the default lists of titles that such a button
 * can offer. allColumnRows() joins the constant rows with those made by columnOf() from the sound
 * table, once, and hands out the same storage ever after. A caller can go from a field to
 * findAccessoryRow(), and from the row's Titles value to accessoryTitles(), which turns the
 * matching list into a QStringList. The rows do not change once they are made, so pointers to them
 * stay valid.
 */
#include "columns/ColumnTable.h"

#include <algorithm>

#include "audio/SoundTable.h"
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
    {"image", "Artwork", Kind::Artwork, MainCategory | NetworkCategory | MusicCategory | ArtworkCategory | ListedFirst, DefaultVisible, 50, 120, 120, "imageSortValue", Sort::Number},
    {Fact{"imageSize"}, "Artwork Size", Kind::Text, ArtworkCategory, Searchable | AlignRight, 100, 100, 120, "imageSizeSort", Sort::Number},
    {"imageTitle", "Artwork Title", Kind::Text, ArtworkCategory, Searchable, 100, 110, 800, "imageTitle", Sort::Text},
    {"imageFormat", "Artwork Format", Kind::Text, ArtworkCategory, Searchable | AlignCentre, 120, 120, 200, "imageFormat", Sort::Text},
    {"imageType", "Artwork Type", Kind::Text, ArtworkCategory, Searchable | AlignCentre, 110, 110, 200, "imageType", Sort::Text},
    {"title", "Title", Kind::Text, MainCategory | NetworkCategory | MusicCategory, Searchable | DefaultVisible | LoadsTagsFromPaths, 70, 270, 1200, "title", Sort::Text},
    {"artist", "Artist", Kind::Text, MainCategory | PeopleCategory | NetworkCategory | MusicCategory, Searchable | DefaultVisible | LoadsTagsFromPaths, 50, 150, 1200, "artist", Sort::Text},
    {"album", "Album", Kind::Text, MainCategory | NetworkCategory | MusicCategory, Searchable | DefaultVisible | LoadsTagsFromPaths, 50, 150, 1200, "album", Sort::Text},
    {"genre", "Genre", Kind::Genre, MainCategory | MoodCategory | NetworkCategory | MusicCategory, Searchable | DefaultVisible | LoadsTagsFromPaths | SizesAfterCommit, 90, 100, 600, "genre", Sort::Text},
    {"year", "Year", Kind::Text, MainCategory | NetworkCategory | MusicCategory, Searchable | DefaultVisible | AlignRight, 40, 50, 60, "year", Sort::Number},
    {"albumArtist", "Album Artist", Kind::Text, MainCategory | PeopleCategory | NetworkCategory | MusicCategory, Searchable | DefaultVisible | LoadsTagsFromPaths, 80, 150, 1200, "albumArtist", Sort::Text},
    {"trackNumber", "Track #", Kind::TrackNumber, MainCategory | NetworkCategory | MusicCategory, Searchable | AlignRight | LoadsTagsFromPaths, 55, 70, 75, "trackNumber", Sort::Number},
    {"tracksTotal", "Tracks Total", Kind::TrackNumber, MainCategory | NetworkCategory | MusicCategory, Searchable | AlignRight, 70, 85, 90, "tracksTotal", Sort::Number},
    {"discNumber", "Disc #", Kind::Text, MainCategory | NetworkCategory | MusicCategory, Searchable | AlignRight, 55, 70, 75, "discNumber", Sort::Number},
    {"discsTotal", "Discs Total", Kind::Text, MainCategory | NetworkCategory | MusicCategory, Searchable | AlignRight, 70, 85, 90, "discsTotal", Sort::Number},
    {"playCounter", "Plays", Kind::Text, MainCategory | MusicCategory, Searchable | AlignCentre, 60, 60, 60, "playCounterSortValue", Sort::Number},
    {"rating", "Rating", Kind::Text, MainCategory | MusicCategory, Searchable | AlignCentre, 60, 60, 60, "rating", Sort::Text},
    {"grouping", "Grouping", Kind::Text, MainCategory | MusicCategory, Searchable | LoadsTagsFromPaths | SizesAfterCommit | CompletesFromMenu, 70, 100, 400, "grouping", Sort::Text},
    {"tags", "Tags", Kind::Genre, MainCategory | NetworkCategory, Searchable | LoadsTagsFromPaths, 70, 100, 600, "tags", Sort::Text},
    {"radioStationName", "Radio Station", Kind::Text, MainCategory, Searchable, 90, 120, 400, "radioStationName", Sort::Text},
    {"trackSubtitle", "Track Subtitle", Kind::Text, MainCategory, Searchable, 90, 120, 400, "trackSubtitle", Sort::Text},
    {"discSubtitle", "Disc Subtitle", Kind::Text, MainCategory, Searchable, 90, 120, 400, "discSubtitle", Sort::Text},
    {"comment", "Comment", Kind::Multiline, MainCategory | MusicCategory, Searchable | DefaultVisible | LoadsTagsFromPaths, 70, 270, 600, "comment", Sort::Text},
    {"lyrics", "Lyrics", Kind::Multiline, MainCategory | MusicCategory, Searchable, 70, 270, 600, "lyrics", Sort::Text},
    {"isCompilation", "Is Compilation", Kind::Text, MainCategory | MusicCategory, Searchable | AlignCentre, 80, 110, 120, "isCompilation", Sort::Text},
    {"language", "Language", Kind::Text, MainCategory, Searchable | CompletesFromMenu, 110, 70, 400, "language", Sort::Text},
    {"media", "Media Kind", Kind::Text, MainCategory | PodcastCategory | MusicCategory, Searchable | CompletesFromMenu, 110, 110, 400, "media", Sort::Text},
    {"filename", "File Name", Kind::File, MainCategory | FilePropertiesCategory | NetworkCategory | ListedFirst, Searchable | DefaultVisible, 60, 200, 600, "filename", Sort::Text},
    {"isClassical", "Is Classical", Kind::Text, ClassicalCategory | MusicCategory | ListedFirst, Searchable | AlignCentre, 80, 110, 120, "isClassical", Sort::Text},
    {"composer", "Composer", Kind::Text, ClassicalCategory | PeopleCategory | NetworkCategory | MusicCategory, Searchable, 70, 150, 400, "composer", Sort::Text},
    {"performer", "Performer", Kind::Text, ClassicalCategory | PeopleCategory | NetworkCategory, Searchable, 70, 150, 400, "performer", Sort::Text},
    {"conductor", "Conductor", Kind::Text, ClassicalCategory | PeopleCategory, Searchable, 70, 150, 400, "conductor", Sort::Text},
    {"ensemble", "Ensemble", Kind::Text, ClassicalCategory | PeopleCategory, Searchable, 70, 150, 400, "ensemble", Sort::Text},
    {"choir", "Choir", Kind::Text, ClassicalCategory | PeopleCategory, Searchable, 70, 150, 400, "choir", Sort::Text},
    {"orchestra", "Orchestra", Kind::Text, ClassicalCategory | PeopleCategory, Searchable, 70, 150, 400, "orchestra", Sort::Text},
    {"instrument", "Instrument", Kind::Text, ClassicalCategory, Searchable, 70, 150, 400, "instrument", Sort::Text},
    {"classicalNickname", "Classical Nickname", Kind::Text, ClassicalCategory, Searchable, 120, 150, 400, "classicalNickname", Sort::Text},
    {"classicalCatalog", "Classical Catalog", Kind::Text, ClassicalCategory, Searchable, 120, 150, 400, "classicalCatalog", Sort::Text},
    {"movement", "Movement Name", Kind::Text, ClassicalCategory | MusicCategory, Searchable, 120, 150, 400, "movement", Sort::Text},
    {"movementNumber", "Movement #", Kind::Text, ClassicalCategory | MusicCategory, Searchable | AlignRight, 90, 90, 120, "movementNumber", Sort::Number},
    {"movementsTotal", "Movements Total", Kind::Text, ClassicalCategory | MusicCategory, Searchable | AlignRight, 110, 110, 130, "movementsTotal", Sort::Number},
    {"part", "Part", Kind::Text, ClassicalCategory, Searchable, 70, 150, 400, "part", Sort::Text},
    {"partType", "Part Type", Kind::Text, ClassicalCategory, Searchable, 70, 150, 400, "partType", Sort::Text},
    {"partNumber", "Part Number", Kind::Text, ClassicalCategory, Searchable, 90, 150, 400, "partNumber", Sort::Text},
    {"opus", "Opus", Kind::Text, ClassicalCategory, Searchable, 70, 150, 400, "opus", Sort::Text},
    {"ranking", "Ranking", Kind::Text, ClassicalCategory, Searchable, 70, 150, 400, "ranking", Sort::Text},
    {"work", "Work (Grouping)", Kind::Text, ClassicalCategory | MusicCategory, Searchable | LoadsTagsFromPaths | SizesAfterCommit | CompletesFromMenu, 70, 150, 400, "work", Sort::Text},
    {"workType", "Work Type", Kind::Text, ClassicalCategory, Searchable, 90, 150, 400, "workType", Sort::Text},
    {"workOverall", "Work Overall", Kind::Text, ClassicalCategory, Searchable, 90, 150, 400, "workOverall", Sort::Text},
    {"sortChoir", "Sort Choir", Kind::Text, ClassicalCategory | SortingCategory, Searchable, 100, 150, 400, "sortChoir", Sort::Text},
    {"sortComposer", "Sort Composer", Kind::Text, ClassicalCategory | SortingCategory | MusicCategory, Searchable, 100, 150, 400, "sortComposer", Sort::Text},
    {"sortConductor", "Sort Conductor", Kind::Text, ClassicalCategory | SortingCategory, Searchable, 100, 150, 400, "sortConductor", Sort::Text},
    {"sortEnsemble", "Sort Ensemble", Kind::Text, ClassicalCategory | SortingCategory, Searchable, 100, 150, 400, "sortEnsemble", Sort::Text},
    {"sortOrchestra", "Sort Orchestra", Kind::Text, ClassicalCategory | SortingCategory, Searchable, 100, 150, 400, "sortOrchestra", Sort::Text},
    {"sortPerformer", "Sort Performer", Kind::Text, ClassicalCategory | SortingCategory, Searchable, 100, 150, 400, "sortPerformer", Sort::Text},
    {"copyright", "Copyright", Kind::Text, CommerceCategory, Searchable, 70, 270, 600, "copyright", Sort::Text},
    {"label", "Label", Kind::Text, CommerceCategory | NetworkCategory, Searchable, 110, 70, 400, "label", Sort::Text},
    {"ISRC", "ISRC", Kind::Text, CommerceCategory | NetworkCategory, Searchable, 60, 70, 150, "ISRC", Sort::Text},
    {"amazonId", "ASIN", Kind::Text, CommerceCategory | NetworkCategory, Searchable, 60, 70, 150, "amazonId", Sort::Text},
    {"barCode", "Bar Code", Kind::Text, CommerceCategory | NetworkCategory, Searchable, 70, 70, 150, "barCode", Sort::Text},
    {"catalogNumber", "Catalog #", Kind::Text, CommerceCategory | NetworkCategory, Searchable, 70, 100, 300, "catalogNumber", Sort::Text},
    {"initialKey", "Initial Key", Kind::Text, MoodCategory, Searchable | AlignCentre | LoadsTagsFromPaths, 70, 120, 120, "initialKey", Sort::Text},
    {"tempo", "BPM", Kind::Text, MoodCategory | MusicCategory, Searchable | AlignRight, 40, 50, 60, "tempo", Sort::Number},
    {"energyLevel", "Energy", Kind::Text, MoodCategory, Searchable | AlignCentre, 60, 70, 80, "energyLevel", Sort::Number},
    {"mood", "Mood", Kind::Text, MoodCategory, Searchable | SizesAfterCommit | CompletesFromMenu, 120, 150, 400, "mood", Sort::Text},
    {"DJMixer", "DJ Mixer", Kind::Text, PeopleCategory, Searchable, 70, 150, 400, "DJMixer", Sort::Text},
    {"lyricist", "Lyricist", Kind::Text, PeopleCategory | NetworkCategory, Searchable, 70, 150, 400, "lyricist", Sort::Text},
    {"remixer", "Remixer", Kind::Text, PeopleCategory, Searchable, 70, 150, 400, "remixer", Sort::Text},
    {"producer", "Producer", Kind::Text, PeopleCategory, Searchable, 70, 150, 400, "producer", Sort::Text},
    {"mixer", "Mixer", Kind::Text, PeopleCategory, Searchable, 70, 150, 400, "mixer", Sort::Text},
    {"engineer", "Engineer", Kind::Text, PeopleCategory, Searchable, 70, 150, 400, "engineer", Sort::Text},
    {"arranger", "Arranger", Kind::Text, PeopleCategory, Searchable, 70, 150, 400, "arranger", Sort::Text},
    {"originalArtist", "Original Artist", Kind::Text, PeopleCategory, Searchable, 110, 150, 400, "originalArtist", Sort::Text},
    {"originalLyricist", "Original Lyricist", Kind::Text, PeopleCategory, Searchable, 110, 150, 400, "originalLyricist", Sort::Text},
    {"sortTitle", "Sort Title", Kind::Text, SortingCategory | MusicCategory, Searchable, 100, 150, 400, "sortTitle", Sort::Text},
    {"sortArtist", "Sort Artist", Kind::Text, SortingCategory | MusicCategory, Searchable, 100, 150, 400, "sortArtist", Sort::Text},
    {"sortAlbumArtist", "Sort Album Artist", Kind::Text, SortingCategory | MusicCategory, Searchable, 110, 150, 400, "sortAlbumArtist", Sort::Text},
    {"sortAlbum", "Sort Album", Kind::Text, SortingCategory | MusicCategory, Searchable, 100, 150, 400, "sortAlbum", Sort::Text},
    {"sortArranger", "Sort Arranger", Kind::Text, SortingCategory, Searchable, 100, 150, 400, "sortArranger", Sort::Text},
    {"sortLyricist", "Sort Lyricist", Kind::Text, SortingCategory, Searchable, 100, 150, 400, "sortLyricist", Sort::Text},
    {"isPodcast", "Is Podcast", Kind::Text, PodcastCategory | MusicCategory | ListedFirst, Searchable | AlignCentre, 80, 110, 120, "isPodcast", Sort::Text},
    {"podcastCategory", "Category", Kind::Text, MainCategory | PodcastCategory | MusicCategory, Searchable | SizesAfterCommit | CompletesFromMenu, 120, 200, 400, "podcastCategory", Sort::Text},
    {"podcastId", "Podcast Id", Kind::Text, PodcastCategory, Searchable, 100, 200, 400, "podcastId", Sort::Text},
    {"podcastDescription", "Description", Kind::Multiline, PodcastCategory | MusicCategory, Searchable, 150, 270, 600, "podcastDescription", Sort::Text},
    {"podcastURL", "Podcast URL", Kind::Text, PodcastCategory, Searchable, 120, 200, 400, "podcastURL", Sort::Text},
    {"releaseDate", "Release Date", Kind::Text, PodcastCategory | MusicCategory, Searchable, 100, 200, 200, "releaseDate", Sort::Text},
    {"tagFormat", "Tag Format", Kind::TagFormat, MainCategory | AudioPropertiesCategory | ListedFirst, Searchable | DefaultVisible, 80, 100, 180, "tagFormat", Sort::Text},
    // Those about the sound stand here; their rows are in `audio/SoundTable.cpp`.
    {"encodedBy", "Encoder", Kind::Text, AudioPropertiesCategory, Searchable, 70, 270, 400, "encodedBy", Sort::Text},
    {Fact{"folder"}, "Folder", Kind::Text, FilePropertiesCategory | NetworkCategory, Searchable, 60, 200, 600, "folder", Sort::Text},
    {Fact{"pathext"}, "Extension", Kind::Text, FilePropertiesCategory, Searchable | AlignRight, 70, 70, 70, "pathext", Sort::Text},
    {Fact{"path"}, "Path", Kind::Text, FilePropertiesCategory, Searchable, 70, 150, 800, "path", Sort::Text},
    {Fact{"sizeStr"}, "Size", Kind::Text, FilePropertiesCategory, Searchable | AlignRight, 60, 70, 100, "size", Sort::Number},
    {Fact{"ownerAccountName"}, "Owner", Kind::Text, FilePropertiesCategory, Searchable, 60, 70, 120, "ownerAccountName", Sort::Text},
    {Fact{"dateCreatedStr"}, "Date Created", Kind::Text, FilePropertiesCategory, Searchable | AlignRight, 120, 130, 160, "dateCreated", Sort::Number},
    {Fact{"dateModifiedStr"}, "Date Modified", Kind::Text, FilePropertiesCategory, Searchable | AlignRight, 120, 130, 160, "dateModified", Sort::Number},
    {"tunesAdvisory", "iTunes Advisory", Kind::Text, MusicCategory, Searchable | AlignCentre, 100, 100, 100, "tunesAdvisory", Sort::Text},
};

// Makes a sound row look like the hand-written rows above, with the members in the same order:
// value, title, kind, categories, flags, the three widths, sort key and kind of sorting. Widths go
// least, usual, most, as in 50, 150, 1200 for Artist, and ColumnSet clamps a stored width between
// the outer two. The caller passes only sound rows that have a title.
ColumnRow columnOf(const SoundRow& sound) {
    // A Fact leaves value.field empty, so showsField() gives false for such a row. Everything from
    // the sound table becomes searchable plain text in one category; isNumber() settles both the
    // alignment and the sorting, so the two cannot drift apart.
    return {Fact{sound.name},
            sound.title,
            Kind::Text,
            AudioPropertiesCategory,
            Searchable | (sound.isNumber() ? AlignRight : 0U),
            sound.minWidth,
            sound.width,
            sound.maxWidth,
            sound.sortKey(),
            sound.isNumber() ? Sort::Number : Sort::Text};
}

// Stands apart from columnRows, so allColumnRows() does not include it. Its categories are 0, for
// which VQTagLibTableColumnCategoryName() gives an empty name, and it lacks the Searchable flag.
// ColumnSet::width() takes the width of the row-number column as a floor: more digits widen it
// past that, and the greatest width is not applied there.
constexpr ColumnRow rowNumberColumn{Fact{"num"}, "", Kind::RowNumber, 0, AlignRight, 50, 50, 50, "", Sort::Number};

// Lookup takes the first match, so a field should stand here once. Rows with Titles::None name a
// context-menu item in place of a list; rows with a list leave that text empty. An empty text
// means that there is no such item: the cell code reads its first character, so write "" and not a
// null pointer. Only lists with an edit-list text get a menu item for changing them, which leaves
// out the image formats, picture types, tag formats and advisory values.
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
    // Tells tag fields from facts: "title" fills value.field, while Fact{"folder"} leaves it
    // empty. It is constexpr because the static_assert below calls it.
    return row.value.field.has_value();
}
// Breaks the build when a field is added without a column row, or when the row of a field is
// removed. Fact rows are left out of the count, so they can come and go freely. It compares totals
// and not names, so a mix-up between two fields has to be noticed by eye.
static_assert(std::ranges::count_if(columnRows, showsField) == Field::count, "each field has a column");

// Choosing a menu title passes its text to setCell() as it stands, so a changed spelling here
// changes what is written. toStrings() keeps this order, which is not alphabetical: "Podcast"
// comes after "TV Show". A cell that holds "music" still gets its check mark at "Music", as the
// menu compares without regard to case.
constexpr const char* mediaKinds[] = {"Audiobook",   "iTunes U", "Home Video", "Movie",   "Music",
                                      "Music Video", "Ringtone", "TV Show",    "Podcast", "Voice Memo"};

// Reached through Titles::Moods. The list is alphabetical and nothing in this file sorts it, so a
// new mood belongs at its alphabetical place.
constexpr const char* moods[] = {"Angry", "Groovy",   "Happy",  "Party",  "Quirky", "Rocking",
                                 "Sad",   "Soothing", "Spooky", "Trippy", "Work"};

// The row for tunesAdvisory has no edit-list text, so contextMenuSpecialItemsBottom() offers no
// item to change these. They are full words and not codes, because the menu hands the chosen title
// itself to setCell().
constexpr const char* advisoryValues[] = {"Unknown", "Explicit", "Clean"};

// One flat list; where a name begins with another, the longer one comes first, as "Business News"
// before "Business" and "Science Fiction" before "Science". Keep to that when adding names, since
// toStrings() takes over the order as it is. The ampersand in names such as "TV & Film" is part of
// the text.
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

// Works for arrays of const char* as well as for containers whose items convert to
// std::string_view, so the constant lists here and those returned by functions share one path. An
// empty range gives an empty list, and the order and any repeated texts are kept. The argument is
// a const reference, so a list returned by value lives until the call is over.
template <typename Texts>
QStringList toStrings(const Texts& texts) {
    QStringList strings;
    // The conversion to std::string_view measures a C string up to its closing zero, so no entry
    // may be null. Decoding as UTF-8 keeps letters beyond ASCII intact; read as Latin-1, a
    // two-byte letter would become two characters.
    for (const auto& text : texts) strings.append(QString::fromUtf8(std::string_view(text)));
    return strings;
}

} // namespace

// Takes a set of category bits and answers with one name. The order of categoryNames decides, not
// the order in which the bits were combined: Genre carries Main, Mood, Network and Music and is
// called "Main Category", while BPM, with Mood and Music, is called "Mood". Moving a line in that
// table can therefore rename the category of many columns.
QString VQTagLibTableColumnCategoryName(unsigned category) {
    const auto* found = std::find_if(std::begin(categoryNames), std::end(categoryNames),
                                     [&](const auto& name) { return name.first & category; });
    // With 0, or with bits that the table does not name, the answer is a null QString, which also
    // counts as empty. The names are plain ASCII, so Latin-1 reads them correctly.
    return found == std::end(categoryNames) ? QString() : QString::fromLatin1(found->second);
}

// Gives the rows of all columns but the row numbers, in a fixed order: columnRows up to Tag
// Format, then the sound rows that have a title, then Encoder and the rest. The span owns nothing;
// it looks into a vector that lives as long as the program.
std::span<const ColumnRow> allColumnRows() {
    // Made in the first call; C++ lets threads that arrive together wait until one of them has
    // finished it. The vector is created with new and not deleted, so rows can still be read while
    // other static objects are destroyed at exit. The reference is const, so no rows are added
    // later and their addresses hold.
    static const auto& all = *new std::vector<ColumnRow>([] {
        std::vector<ColumnRow> rows(std::begin(columnRows), std::end(columnRows));
        // value.field is optional, and an empty optional equals no Field, so the Fact rows simply
        // fail the test and need no check of their own.
        const auto isTagFormat = [](const ColumnRow& row) { return row.value.field == Field("tagFormat"); };
        // Points just behind Tag Format, in front of Encoder. The Tag Format row must stay in
        // columnRows: if the search found nothing it would give end(), and a step past that is not
        // allowed.
        auto place = std::ranges::find_if(rows, isTagFormat) + 1;
        // Each insert can move the vector's storage, which makes older iterators invalid, so place
        // is taken anew from what insert() returns. The + 1 steps over the row just added and
        // keeps the order of soundRows(): titled sounds A, B and C come out as Tag Format, A, B,
        // C, Encoder, where without it they would stand as C, B, A. A sound without a title gets
        // no column.
        for (const SoundRow& sound : soundRows())
            if (sound.title) place = rows.insert(place, columnOf(sound)) + 1;
        return rows;
    }());
    return all;
}

// Returns the constant itself and not a copy, so the reference stays valid and has the same
// address at each call. Code that walks allColumnRows() does not meet this row and has to ask for
// it here.
const ColumnRow& columnOfRowNumbers() {
    return rowNumberColumn;
}

// Fields without a row, such as title or year, give null, so test the result before reading a
// member, as contextMenuSpecialItemsBottom() does with the accessory of its column. The pointer
// leads into a constant array, so it can be kept and must not be deleted.
const AccessoryRow* findAccessoryRow(Field field) {
    const auto* found = std::ranges::find(accessoryRows, field, &AccessoryRow::field);
    // The end of the array is no row and must not be read, so it is turned into null here.
    return found == std::end(accessoryRows) ? nullptr : found;
}

// Builds the list anew for each call, so the caller may change its copy without touching the
// constants. The cells' own menus do not come here directly: they ask accessoryMenuTitles(), which
// takes the whole AccessoryRow.
QStringList accessoryTitles(Titles titles) {
    // There is no default branch, so compilers that warn about unhandled enumerators point to this
    // place when Titles gets a new value. A new list needs a case here besides its row in
    // accessoryRows.
    switch (titles) {
        case Titles::None:
            return {};
        case Titles::ImageFormats:
            return toStrings(VQImageFormatNames());
        case Titles::PictureTypes:
            return toStrings(VQPictureTypeNames());
        case Titles::Genres:
            // Four rows share this list: genre, grouping, tags and work. A change to it therefore
            // reaches each of them, although their edit-list items do not all carry the same text.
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
            // For the Tag Format column this is the second choice:
            // VQTagLibTableCellViewTextTagFormat first takes the formats that the song itself
            // lists, and turns to the column's general titles only when that list is empty.
            return toStrings(VQTagFormatDefaultList());
        case Titles::AdvisoryValues:
            return toStrings(advisoryValues);
    }
    // Reached only by a number cast to Titles that matches no enumerator; it gives the same empty
    // list as None and leaves no path without a result.
    return {};
}

} // namespace lorimel
