#pragma once

#include <QStringList>
#include <span>

#include "records/VQTagLibRecordArrayController.h"

namespace lorimel {

enum VQTagLibTableColumnCategory : unsigned {
    MainCategory = 0x1,
    AudioPropertiesCategory = 0x2,
    FilePropertiesCategory = 0x4,
    ClassicalCategory = 0x8,
    PeopleCategory = 0x10,
    SortingCategory = 0x20,
    MoodCategory = 0x40,
    PodcastCategory = 0x80,
    CommerceCategory = 0x100,
    NetworkCategory = 0x200,
    MusicCategory = 0x400,
    ArtworkCategory = 0x800,
    ListedFirst = 0x1000, // stands first in the menus of its categories
};

QString VQTagLibTableColumnCategoryName(unsigned category);

// What nobody can edit: a row in `songs/SongFacts.cpp`, or about the sound one in `audio/SoundTable.cpp`.
struct Fact {
    const char* name;
};

// A column shows a field, which is called by its name alone, or else a fact.
struct ColumnValue {
    consteval ColumnValue(const char* fieldName) : name(fieldName), field(Field(fieldName)) {}
    constexpr ColumnValue(Fact fact) : name(fact.name) {}

    const char* name;
    std::optional<Field> field = {};
};

// Every column of the table in its default order, one row each. What is shown first, how wide, and by what it
// is sorted.
struct ColumnRow {
    enum class Kind { RowNumber, Text, Artwork, Genre, TrackNumber, Multiline, File, TagFormat };
    enum Flags : unsigned {
        Searchable = 0x1,
        DefaultVisible = 0x2,
        AlignRight = 0x4,
        AlignCentre = 0x8,
        LoadsTagsFromPaths = 0x10, // its context menu offers the parts of the file's path
        SizesAfterCommit = 0x20,
        CompletesFromMenu = 0x40,
    };
    ColumnValue value;
    const char* title;
    Kind kind;
    unsigned category; // with what the online services and the Music library know of a song
    unsigned flags;
    int minWidth, width, maxWidth;
    const char* sortKey;
    SortDescriptor::Comparison comparison;

    bool is(Flags flag) const { return flags & flag; }
};

// The button at the right end of a cell and the menu that it opens.
struct AccessoryRow {
    enum class Titles {
        None,
        ImageFormats,
        PictureTypes,
        Genres,
        Languages,
        MediaKinds,
        Moods,
        PodcastCategories,
        TagFormats,
        AdvisoryValues,
    };
    Field field;
    bool only; // the value is edited in no other way
    const char* tooltip;
    const char* contextMenuItem;
    Titles titles;
    const char* editListItem;
    const char* menuIdentifier; // columns with the same one share their list
};

std::span<const ColumnRow> allColumnRows();
const ColumnRow& columnOfRowNumbers(); // always first, and none of them
const AccessoryRow* findAccessoryRow(Field field);
QStringList accessoryTitles(AccessoryRow::Titles titles);

} // namespace lorimel
