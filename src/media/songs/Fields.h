/*
 * Lists the editable fields of a song in one constant table and refers to them by their place in
 * it. A Field is an index into the table, and a Fields is a set of such indexes, one bit for each.
 * The order of the rows is therefore also the order in which a set is visited. A name written in
 * the code becomes an index while compiling, one that arrives at run time goes through
 * Field::named. New rows must leave the picture last and the table within 128 rows.
 */
#pragma once

#include <QStringList>
#include <algorithm>
#include <array>
#include <bit>
#include <compare>
#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <optional>
#include <string_view>

#include "tags/TagKeys.h"

namespace lorimel {

// One row of the table. The form decides how Song checks a typed text and where it stores it, so a
// new form needs a case in Song::accept, and one in Song::store when it belongs to the artwork.
struct FieldRow {
    enum Form : std::uint8_t {
        Text,
        Number, // a whole one
        Tempo,
        Date,
        Flag,      // "Y"
        Advisory,  // "E" or "C"
        Pair,      // the first half of a number with its total, which stands in the next row
        PairTotal, //
        FileName,
        ImageFormat,
        ImageTitle,
        ImageType,
        TagFormat,
        Image, // no text
    };

    // Has to be unique. If two rows had the same name, a literal would give the first of them and
    // Field::named the last.
    std::string_view name;
    Form form = Text;
    VQTagKey tagKey = {}; // none for what is no field of a tag

    // What numbers are allowed, and how messages call the field.
    std::string_view title = {};
    // Both ends are allowed: a year may be 1500 or 2100. Song compares numbers, tempo and both
    // halves of a pair with them; a date has a title but leaves them at 0.
    int minimum = 0, maximum = 0;
};

// Everything of a song that can be edited, in a fixed order. Reading, saving, checking and taking back all go
// by this table.
inline constexpr FieldRow fieldRows[] = {
    {"title", FieldRow::Text, VQTagKey_Title},
    {"artist", FieldRow::Text, VQTagKey_Artist},
    {"album", FieldRow::Text, VQTagKey_Album},
    {"genre", FieldRow::Text, VQTagKey_Genre},
    {"year", FieldRow::Number, VQTagKey_Year, "Year", 1500, 2100},
    {"comment", FieldRow::Text, VQTagKey_Comment},
    {"trackNumber", FieldRow::Pair, VQTagKey_Track, "Track #", 1, 32767},
    {"tracksTotal", FieldRow::PairTotal, VQTagKey_Track, "Tracks Total", 1, 32767},
    {"discNumber", FieldRow::Pair, VQTagKey_Disc, "Disc #", 1, 32767},
    {"discsTotal", FieldRow::PairTotal, VQTagKey_Disc, "Discs Total", 1, 32767},
    {"albumArtist", FieldRow::Text, VQTagKey_AlbumArtist},
    {"tempo", FieldRow::Tempo, VQTagKey_Tempo, "BPM", 10, 250},
    {"initialKey", FieldRow::Text, VQTagKey_InitialKey},
    {"grouping", FieldRow::Text, VQTagKey_Grouping},
    {"copyright", FieldRow::Text, VQTagKey_Copyright},
    {"rating", FieldRow::Number, VQTagKey_Rating, "Rating", 1, 5},
    {"isCompilation", FieldRow::Flag, VQTagKey_IsCompilation},
    {"isPodcast", FieldRow::Flag, VQTagKey_IsPodcast},
    {"isClassical", FieldRow::Flag, VQTagKey_IsClassical},
    {"composer", FieldRow::Text, VQTagKey_Composer},
    {"performer", FieldRow::Text, VQTagKey_Performer},
    {"conductor", FieldRow::Text, VQTagKey_Conductor},
    {"ensemble", FieldRow::Text, VQTagKey_Ensemble},
    {"choir", FieldRow::Text, VQTagKey_Choir},
    {"orchestra", FieldRow::Text, VQTagKey_Orchestra},
    {"instrument", FieldRow::Text, VQTagKey_Instrument},
    {"classicalNickname", FieldRow::Text, VQTagKey_ClassicalNickname},
    {"classicalCatalog", FieldRow::Text, VQTagKey_ClassicalCatalog},
    {"movement", FieldRow::Text, VQTagKey_Movement},
    {"part", FieldRow::Text, VQTagKey_Part},
    {"partType", FieldRow::Text, VQTagKey_PartType},
    {"partNumber", FieldRow::Text, VQTagKey_PartNumber},
    {"work", FieldRow::Text, VQTagKey_Work},
    {"workType", FieldRow::Text, VQTagKey_WorkType},
    {"workOverall", FieldRow::Text, VQTagKey_WorkOverall},
    {"opus", FieldRow::Text, VQTagKey_Opus},
    {"ranking", FieldRow::Text, VQTagKey_Ranking},
    {"sortChoir", FieldRow::Text, VQTagKey_SortChoir},
    {"sortComposer", FieldRow::Text, VQTagKey_SortComposer},
    {"sortConductor", FieldRow::Text, VQTagKey_SortConductor},
    {"sortEnsemble", FieldRow::Text, VQTagKey_SortEnsemble},
    {"sortOrchestra", FieldRow::Text, VQTagKey_SortOrchestra},
    {"sortPerformer", FieldRow::Text, VQTagKey_SortPerformer},
    {"tags", FieldRow::Text, VQTagKey_Tags},
    {"ISRC", FieldRow::Text, VQTagKey_ISRC},
    {"label", FieldRow::Text, VQTagKey_Label},
    {"amazonId", FieldRow::Text, VQTagKey_AmazonId},
    {"barCode", FieldRow::Text, VQTagKey_BarCode},
    {"media", FieldRow::Text, VQTagKey_Media},
    {"energyLevel", FieldRow::Text, VQTagKey_EnergyLevel},
    {"DJMixer", FieldRow::Text, VQTagKey_DJMixer},
    {"lyricist", FieldRow::Text, VQTagKey_Lyricist},
    {"remixer", FieldRow::Text, VQTagKey_Remixer},
    {"producer", FieldRow::Text, VQTagKey_Producer},
    {"mixer", FieldRow::Text, VQTagKey_Mixer},
    {"engineer", FieldRow::Text, VQTagKey_Engineer},
    {"arranger", FieldRow::Text, VQTagKey_Arranger},
    {"sortTitle", FieldRow::Text, VQTagKey_SortTitle},
    {"sortArtist", FieldRow::Text, VQTagKey_SortArtist},
    {"sortAlbumArtist", FieldRow::Text, VQTagKey_SortAlbumArtist},
    {"sortAlbum", FieldRow::Text, VQTagKey_SortAlbum},
    {"sortArranger", FieldRow::Text, VQTagKey_SortArranger},
    {"sortLyricist", FieldRow::Text, VQTagKey_SortLyricist},
    {"language", FieldRow::Text, VQTagKey_Language},
    {"mood", FieldRow::Text, VQTagKey_Mood},
    {"podcastCategory", FieldRow::Text, VQTagKey_PodcastCategory},
    {"podcastId", FieldRow::Text, VQTagKey_PodcastId},
    {"podcastDescription", FieldRow::Text, VQTagKey_PodcastDescription},
    {"podcastURL", FieldRow::Text, VQTagKey_PodcastURL},
    {"catalogNumber", FieldRow::Text, VQTagKey_CatalogNumber},
    {"lyrics", FieldRow::Text, VQTagKey_Lyrics},
    {"originalArtist", FieldRow::Text, VQTagKey_OriginalArtist},
    {"originalLyricist", FieldRow::Text, VQTagKey_OriginalLyricist},
    {"radioStationName", FieldRow::Text, VQTagKey_RadioStationName},
    {"movementNumber", FieldRow::Pair, VQTagKey_MovementNumber, "Movement #", 1, 32767},
    {"movementsTotal", FieldRow::PairTotal, VQTagKey_MovementNumber, "Movements Total", 1, 32767},
    {"encodedBy", FieldRow::Text, VQTagKey_EncodedBy},
    {"playCounter", FieldRow::Number, VQTagKey_PlayCounter, "Plays", 1, 999999},
    {"releaseDate", FieldRow::Date, VQTagKey_ReleaseDate, "Release Date"},
    {"tunesAdvisory", FieldRow::Advisory, VQTagKey_Advisory},
    {"trackSubtitle", FieldRow::Text, VQTagKey_TrackSubtitle},
    {"discSubtitle", FieldRow::Text, VQTagKey_DiscSubtitle},
    {"filename", FieldRow::FileName},
    {"imageFormat", FieldRow::ImageFormat},
    {"imageTitle", FieldRow::ImageTitle},
    {"imageType", FieldRow::ImageType},
    {"tagFormat", FieldRow::TagFormat},
    {"image", FieldRow::Image},
};
// A row whose key lies behind VQTagKey_Last stops the build here.
static_assert(std::ranges::all_of(fieldRows, [](const FieldRow& row) { return row.tagKey <= VQTagKey_Last; }),
              "VQTagKey_Last is the last key");

// One field: `song.text("title")`. A name that is not in the table does not compile; the fields that belong
// to the columns of a table come from `Field::named`.
class Field {
  public:
    static constexpr int count = int(std::size(fieldRows));
    // Relies on "image" being the last row: the indexes below this are the fields that have a
    // text.
    static constexpr int textCount = count - 1; // the picture is the last one

    // Runs only while compiling. A wrong name walks past the end of the table, which a constant
    // expression may not do, so the compiler refuses it. It is not explicit, so that a literal can
    // stand wherever a Field is wanted.
    consteval Field(const char* name) : m_index(0) {
        while (fieldRows[m_index].name != name) ++m_index;
    }
    // The index is not checked. It has to be from 0 to count - 1, or row() reads outside the
    // table.
    static constexpr Field at(int index) { return Field(index); }
    static std::optional<Field> named(const QString& name);

    constexpr int index() const { return m_index; }
    constexpr const FieldRow& row() const { return fieldRows[m_index]; }
    QString name() const;
    // Compares the indexes: a field is less than those in later rows.
    constexpr auto operator<=>(const Field&) const = default;

  private:
    explicit constexpr Field(int index) : m_index(std::uint8_t(index)) {}
    // A byte is enough for 256 rows, more than a Fields can hold.
    std::uint8_t m_index;
};

// A set of fields; it visits them in their fixed order.
class Fields {
  public:
    constexpr Fields() = default;
    constexpr Fields(std::initializer_list<Field> fields) {
        for (const Field field : fields) insert(field);
    }
    // Song::revert compares with this set to see whether everything is taken back.
    static constexpr Fields all() {
        Fields fields;
        for (int index = 0; index < Field::count; ++index) fields.insert(Field::at(index));
        return fields;
    }
    static Fields named(const QStringList& names); // those that are fields
    QStringList names() const;

    // The index divided by 64 picks the word, the remainder picks the bit. "language", at 63, is
    // the top bit of the first word, and "mood", at 64, the lowest of the second.
    constexpr bool contains(Field field) const { return m_bits[field.index() / 64] & bitOf(field); }
    // Does nothing for a field that is already there, as remove does nothing for one that is not.
    constexpr void insert(Field field) { m_bits[field.index() / 64] |= bitOf(field); }
    constexpr void remove(Field field) { m_bits[field.index() / 64] &= ~bitOf(field); }
    constexpr bool isEmpty() const { return !(m_bits[0] | m_bits[1]); }
    constexpr int count() const { return std::popcount(m_bits[0]) + std::popcount(m_bits[1]); }

    // This and the operator below go through the two words by number, as do isEmpty, count and the
    // iterator. A third word would have to be added in all of them.
    constexpr Fields& operator|=(const Fields& other) {
        for (int word : {0, 1}) m_bits[word] |= other.m_bits[word];
        return *this;
    }
    constexpr Fields& operator&=(const Fields& other) {
        for (int word : {0, 1}) m_bits[word] &= other.m_bits[word];
        return *this;
    }
    // The first set is taken by value and that copy is changed, so the operands stay as they are.
    friend constexpr Fields operator|(Fields a, const Fields& b) { return a |= b; }
    friend constexpr Fields operator&(Fields a, const Fields& b) { return a &= b; }
    constexpr bool operator==(const Fields&) const = default;

    // Carries its own copy of the set and takes out each field it has passed. A loop therefore
    // visits what the set held at begin(), even if the set changes meanwhile.
    class Iterator {
      public:
        using iterator_category = std::input_iterator_tag;
        using value_type = Field;
        using difference_type = std::ptrdiff_t;
        using pointer = const Field*;
        using reference = Field;

        constexpr Field operator*() const {
            // The lowest bit that is set is the next field. With only bit 23 left in the second
            // word this gives 64 + 23 = 87, the picture. At the end no bit is left and the result
            // would lie outside the table, so it must not be called there.
            return Field::at(m_bits[0] ? std::countr_zero(m_bits[0]) : 64 + std::countr_zero(m_bits[1]));
        }
        constexpr Iterator& operator++() {
            std::uint64_t& word = m_bits[m_bits[0] ? 0 : 1];
            // Clears the lowest bit that is set: 1100 minus 1 is 1011, and the two together leave
            // 1000. The second word is not touched before the first is empty, which keeps the
            // order of the table.
            word &= word - 1;
            return *this;
        }
        constexpr Iterator operator++(int) {
            const Iterator before = *this;
            ++*this;
            return before;
        }
        // Equal when the same fields are still to come, so one that has passed them all equals
        // end(), which starts with none.
        constexpr bool operator==(const Iterator&) const = default;

      private:
        friend class Fields;
        std::array<std::uint64_t, 2> m_bits = {}; // those still to come
    };
    constexpr Iterator begin() const {
        Iterator first;
        first.m_bits = m_bits;
        return first;
    }
    constexpr Iterator end() const { return {}; }

  private:
    // The 1 is made 64 bits wide before the shift, which goes up to 63 places and would be too far
    // for an int.
    static constexpr std::uint64_t bitOf(Field field) { return std::uint64_t(1) << field.index() % 64; }
    // Bit 0 of the first word is the first row. The 88 rows fill that word and 24 bits of the
    // second.
    std::array<std::uint64_t, 2> m_bits = {};
};

} // namespace lorimel
