#include "tags/XiphComment.h"

#include <algorithm>
#include <array>

#include "tags/FLACPicture.h"
#include "tags/TagDates.h"
#include "tags/TagFormats.h"
#include "tags/TagPlaces.h"
#include "text/Characters.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

constexpr char pictureName[] = "METADATA_BLOCK_PICTURE", oldPictureName[] = "COVERART";

std::string_view nameOf(std::string_view entry) {
    return entry.substr(0, entry.find('='));
}

bool isNamed(std::string_view entry, std::string_view name) {
    return entry.size() > name.size() && entry[name.size()] == '=' &&
           equalsIgnoringCase(entry.substr(0, name.size()), name);
}

// What a field holds. Ratings are on the scale that the form names.
enum class Form { Text, Values, Number, Decimal, Date };

struct Mapping {
    VQTagKey key;
    Form form;
    std::array<const char*, 4> names;
};
// The keys that are missing here have rules of their own.
constexpr Mapping mappings[] = {
    {VQTagKey_Title, Form::Text, {"TITLE"}},
    {VQTagKey_Artist, Form::Values, {"ARTIST"}},
    {VQTagKey_Album, Form::Text, {"ALBUM"}},
    {VQTagKey_Genre, Form::Values, {"GENRE"}},
    {VQTagKey_Comment, Form::Text, {"COMMENT", "DESCRIPTION"}},
    {VQTagKey_AlbumArtist, Form::Text, {"ALBUMARTIST", "ALBUMARTIST2"}},
    {VQTagKey_Tempo, Form::Decimal, {"BPM"}},
    {VQTagKey_InitialKey, Form::Text, {"INITIALKEY"}},
    {VQTagKey_Grouping, Form::Values, {"GROUPING", "CONTENTGROUP"}},
    {VQTagKey_Copyright, Form::Text, {"COPYRIGHT"}},
    {VQTagKey_IsCompilation, Form::Number, {"COMPILATION"}},
    {VQTagKey_IsPodcast, Form::Number, {"PODCAST"}},
    {VQTagKey_IsClassical, Form::Number, {"IS_CLASSICAL"}},
    {VQTagKey_Composer, Form::Values, {"COMPOSER"}},
    {VQTagKey_Performer, Form::Values, {"PERFORMER", "PERFORMER_NAME"}},
    {VQTagKey_Conductor, Form::Values, {"CONDUCTOR"}},
    {VQTagKey_Ensemble, Form::Text, {"ENSEMBLE"}},
    {VQTagKey_Choir, Form::Text, {"CHOIR"}},
    {VQTagKey_Orchestra, Form::Text, {"ORCHESTRA"}},
    {VQTagKey_Instrument, Form::Text, {"INSTRUMENT"}},
    {VQTagKey_ClassicalNickname, Form::Text, {"CLASSICAL_NICKNAME"}},
    {VQTagKey_ClassicalCatalog, Form::Text, {"CLASSICAL_CATALOG"}},
    {VQTagKey_Movement, Form::Text, {"MOVEMENT"}},
    {VQTagKey_Part, Form::Text, {"PART"}},
    {VQTagKey_PartType, Form::Text, {"PART_TYPE"}},
    {VQTagKey_PartNumber, Form::Text, {"PARTNUMBER"}},
    {VQTagKey_Work, Form::Values, {"WORK"}},
    {VQTagKey_WorkType, Form::Text, {"WORK_TYPE"}},
    {VQTagKey_WorkOverall, Form::Text, {"OVERALL_WORK"}},
    {VQTagKey_Opus, Form::Text, {"OPUS"}},
    {VQTagKey_Ranking, Form::Text, {"RANKING"}},
    {VQTagKey_SortChoir, Form::Text, {"CHOIR_SORT"}},
    {VQTagKey_SortComposer, Form::Text, {"COMPOSERSORT"}},
    {VQTagKey_SortConductor, Form::Text, {"CONDUCTOR_SORT"}},
    {VQTagKey_SortEnsemble, Form::Text, {"ENSEMBLE_SORT"}},
    {VQTagKey_SortOrchestra, Form::Text, {"ORCHESTRA_SORT"}},
    {VQTagKey_SortPerformer, Form::Text, {"PERFORMER_NAME_SORT"}},
    {VQTagKey_EnergyLevel, Form::Text, {"ENERGYLEVEL"}},
    {VQTagKey_Tags, Form::Values, {"TAGS"}},
    {VQTagKey_ISRC, Form::Text, {"ISRC"}},
    {VQTagKey_Label, Form::Text, {"LABEL", "PUBLISHER", "ORGANIZATION"}},
    {VQTagKey_AmazonId, Form::Text, {"ASIN"}},
    {VQTagKey_BarCode, Form::Text, {"BARCODE"}},
    {VQTagKey_Media, Form::Text, {"MEDIA"}},
    {VQTagKey_Lyricist, Form::Values, {"LYRICIST"}},
    {VQTagKey_Remixer, Form::Values, {"REMIXER", "MIXARTIST"}},
    {VQTagKey_Mixer, Form::Text, {"MIXER"}},
    {VQTagKey_DJMixer, Form::Text, {"DJMIXER"}},
    {VQTagKey_Producer, Form::Text, {"PRODUCER"}},
    {VQTagKey_Engineer, Form::Text, {"ENGINEER"}},
    {VQTagKey_Arranger, Form::Text, {"ARRANGER"}},
    {VQTagKey_SortTitle, Form::Text, {"TITLESORT"}},
    {VQTagKey_SortArtist, Form::Text, {"ARTISTSORT"}},
    {VQTagKey_SortAlbumArtist, Form::Text, {"ALBUMARTISTSORT"}},
    {VQTagKey_SortAlbum, Form::Text, {"ALBUMSORT"}},
    {VQTagKey_SortArranger, Form::Text, {"ARRANGER_SORT"}},
    {VQTagKey_SortLyricist, Form::Text, {"LYRICIST_SORT"}},
    {VQTagKey_Language, Form::Text, {"LANGUAGE"}},
    {VQTagKey_Mood, Form::Values, {"MOOD"}},
    {VQTagKey_PodcastCategory, Form::Values, {"ITUNESPODCASTCATEGORY", "PODCASTCATEGORY"}},
    {VQTagKey_PodcastId, Form::Text, {"ITUNESPODCASTID", "PODCASTID"}},
    {VQTagKey_PodcastDescription, Form::Text, {"ITUNESPODCASTDESC", "PODCASTDESC"}},
    {VQTagKey_PodcastURL, Form::Text, {"ITUNESPODCASTURL", "PODCASTURL"}},
    {VQTagKey_CatalogNumber, Form::Text, {"CATALOGNUMBER", "LABELNO"}},
    {VQTagKey_Lyrics, Form::Text, {"LYRICS"}},
    {VQTagKey_OriginalArtist, Form::Text, {"ORIGINALARTIST", "ORIGINAL_ARTIST", "ORIGINAL ARTIST"}},
    {VQTagKey_OriginalLyricist, Form::Text, {"ORIGINALLYRICIST", "ORIGINAL_LYRICIST", "ORIGINAL LYRICIST"}},
    {VQTagKey_RadioStationName, Form::Text, {"RADIOSTATIONNAME"}},
    {VQTagKey_EncodedBy, Form::Text, {"ENCODEDBY"}},
    {VQTagKey_PlayCounter, Form::Text, {"PLAYCOUNTER", "PLAY_COUNTER"}},
    {VQTagKey_ReleaseDate, Form::Date, {"RELEASEDATE", "RELEASETIME"}},
    {VQTagKey_Advisory, Form::Number, {"ITUNESADVISORY"}},
    {VQTagKey_TrackSubtitle, Form::Text, {"SUBTITLE"}},
    {VQTagKey_DiscSubtitle, Form::Text, {"DISCSUBTITLE"}},
};

std::span<const char* const> placesOf(const Mapping& mapping) {
    return {mapping.names.begin(), std::find(mapping.names.begin(), mapping.names.end(), nullptr)};
}

std::string readText(const XiphComment& comment, const char* name) {
    std::string text;
    for (const std::string& value : comment.values(name)) {
        if (!text.empty() && !value.empty()) text += ' ';
        text += value;
    }
    return text;
}

std::string readField(const XiphComment& comment, const char* name, Form form) {
    if (form == Form::Values) return VQStringListJoin(comment.values(name));
    const std::string text = readText(comment, name);
    switch (form) {
        case Form::Number:
            return VQIntFormat(parseInt(text));
        case Form::Decimal:
            return VQDoubleFormat(parseDouble(text));
        case Form::Date:
            return VQDateNormalize(text);
        default:
            return trimBlanks(text).empty() ? std::string() : text;
    }
}

void writeText(XiphComment& comment, const char* name, const std::string& text) {
    comment.setValues(name, text.empty() ? std::vector<std::string>() : std::vector{text});
}

// Numbers with a total. The total has a field of its own, but may also stand behind the number.
struct PairNames {
    std::array<const char*, 2> numbers, totals;
};
constexpr PairNames trackNames = {{"TRACKNUMBER", "TRACKNUM"}, {"TRACKTOTAL", "TOTALTRACKS"}},
                    discNames = {{"DISCNUMBER"}, {"DISCTOTAL", "TOTALDISCS"}};

std::string readFirst(const XiphComment& comment, const std::array<const char*, 2>& names) {
    const std::string text = readText(comment, names[0]);
    return text.empty() && names[1] ? readText(comment, names[1]) : text;
}

std::string readPair(const XiphComment& comment, const PairNames& names) {
    const std::string text = readFirst(comment, names.numbers);
    IntPair pair = VQIntPairParse(text);
    if (text.empty() || pair.total > 0) return text;
    pair.total = VQIntPairParse(readFirst(comment, names.totals)).number;
    return pair.total > 0 ? VQIntPairFormat(pair) : text;
}

// Other programs may know but one of the names and forms: those that the file uses stay.
void writePair(XiphComment& comment, const PairNames& names, const std::string& value) {
    const std::string oldNumber = readFirst(comment, names.numbers),
                      oldTotal = readFirst(comment, names.totals);
    const IntPair pair = VQIntPairParse(value);
    // A total is only looked for where there is a number, and be it 0.
    const bool isSplit = !oldNumber.empty() && !oldTotal.empty() && VQIntPairParse(oldNumber).total == 0 &&
                         (pair.number > 0 || pair.total == 0);
    const auto write = [&](const std::array<const char*, 2>& all, bool isNew, const std::string& text) {
        const bool hasFirst = !comment.values(all[0]).empty(),
                   hasSecond = all[1] && !comment.values(all[1]).empty();
        if (hasFirst || isNew || !hasSecond) writeText(comment, all[0], text);
        if (hasSecond || (isNew && all[1])) writeText(comment, all[1], text);
    };
    write(names.numbers, oldNumber.empty(), isSplit ? VQIntFormat(pair.number) : value);
    write(names.totals, false, VQIntFormat(pair.total));
}

int readNumber(const XiphComment& comment, const char* name) {
    return int(parseInt(readText(comment, name)));
}

std::string readRating(const XiphComment& comment) {
    const int stars = VQRatingToStars(readNumber(comment, "RATING WMP"), 255);
    return VQIntFormat(stars > 0 ? stars : VQRatingToStars(readNumber(comment, "RATING"), 100));
}

} // namespace

XiphComment::XiphComment(const ByteVector& data) {
    unsigned position = 0;
    const auto readNumber = [&]() -> unsigned {
        if (position + 4 > data.size()) return 0;
        position += 4;
        return data.toUInt(position - 4, false);
    };
    const auto readString = [&]() -> std::string {
        const unsigned wanted = readNumber(), length = std::min(wanted, data.size() - position);
        position += length;
        return {data.data() + (position - length), length};
    };
    m_vendor = readString();
    for (unsigned count = readNumber(); count > 0 && position + 4 <= data.size(); --count)
        m_entries.push_back(readString());
}

ByteVector XiphComment::render(long, long) const {
    ByteVector data;
    const auto append = [&](const std::string& text) {
        data.append(ByteVector::fromUInt(unsigned(text.size()), false));
        data.append(ByteVector(text.data(), unsigned(text.size())));
    };
    append(m_vendor);
    data.append(ByteVector::fromUInt(unsigned(m_entries.size()), false));
    for (const std::string& entry : m_entries) append(entry);
    return data;
}

std::vector<std::string> XiphComment::values(std::string_view name) const {
    std::vector<std::string> values;
    for (const std::string& entry : m_entries)
        if (isNamed(entry, name)) values.push_back(entry.substr(name.size() + 1));
    return values;
}

void XiphComment::setValues(std::string_view name, const std::vector<std::string>& values) {
    const auto isOld = [&](const std::string& entry) { return isNamed(entry, name); };
    const auto first = std::find_if(m_entries.begin(), m_entries.end(), isOld);
    const std::string start(first == m_entries.end() ? name : nameOf(*first)); // in its letter case
    std::vector<std::string> entries;
    for (const std::string& value : values) entries.push_back(start + '=' + value);
    const auto position = first - m_entries.begin();
    m_entries.erase(std::remove_if(first, m_entries.end(), isOld), m_entries.end());
    m_entries.insert(m_entries.begin() + position, entries.begin(), entries.end());
}

std::uint32_t XiphComment::format() const {
    return TagFormat_Vorbis;
}

std::string XiphComment::read(VQTagKey key) const {
    return VQXiphTagRead(*this, key);
}

void XiphComment::store(VQTagKey key, const std::string& value) {
    VQXiphTagWrite(*this, key, value);
}

// Pictures in Base64: whole blocks of a FLAC file, and bare ones of older programs.
std::vector<TagPicture> XiphComment::pictures() const {
    std::vector<TagPicture> pictures;
    for (std::size_t i = 0; i < m_entries.size(); ++i) {
        const bool isBlock = isNamed(m_entries[i], pictureName);
        if (!isBlock && !isNamed(m_entries[i], oldPictureName)) continue;
        const std::string_view value = std::string_view(m_entries[i]).substr(m_entries[i].find('=') + 1);
        const ByteVector bytes = ByteVector::fromBase64(ByteVector(value.data(), unsigned(value.size())));
        FLACPicture found;
        if (isBlock)
            found = FLACPicture::parse(bytes).value_or(found);
        else
            found.replace(bytes, nullptr);
        found.picture.place = int(i);
        if (found.canBeShown()) pictures.push_back(std::move(found.picture));
    }
    return pictures;
}

void XiphComment::storePicture(const TagPicture* old, const ByteVector& data,
                               const VQTagLibPropertyImageAttributes* attributes) {
    if (!old) return;
    std::string& entry = m_entries[std::size_t(old->place)];
    if (data.isEmpty()) {
        m_entries.erase(m_entries.begin() + old->place);
        return;
    }
    FLACPicture picture = {.picture = *old};
    picture.replace(data, attributes);
    const ByteVector text = (isNamed(entry, pictureName) ? picture.render() : data).toBase64();
    entry.resize(entry.find('=') + 1);
    entry.append(text.data(), text.size());
}

std::string VQXiphTagRead(const XiphComment& comment, VQTagKey key) {
    if (const Mapping* mapping = findRowOfTagKey(mappings, key)) {
        return readPlaces(placesOf(*mapping),
                          [&](const char* name) { return readField(comment, name, mapping->form); });
    }
    switch (key) {
        case VQTagKey_Year: {
            const std::string year = readField(comment, "DATE", Form::Number);
            return year.empty() ? readField(comment, "YEAR", Form::Number) : year;
        }
        case VQTagKey_Track:
            return readPair(comment, trackNames);
        case VQTagKey_Disc:
            return readPair(comment, discNames);
        case VQTagKey_MovementNumber:
            return VQIntPairFormat(
                {readNumber(comment, "MOVEMENT_NO"), readNumber(comment, "MOVEMENT_TOTAL")});
        case VQTagKey_Rating:
            return readRating(comment);
        default:
            return {};
    }
}

void VQXiphTagWrite(XiphComment& comment, VQTagKey key, const std::string& text) {
    const std::string value = VQTagValueNormalize(text, key);
    if (const Mapping* mapping = findRowOfTagKey(mappings, key)) {
        const std::vector<std::string> values = mapping->form == Form::Values ? VQStringTokenize(value)
                                                : value.empty()               ? std::vector<std::string>()
                                                                              : std::vector{value};
        for (const char* name : placesOf(*mapping)) comment.setValues(name, values);
        return;
    }
    const IntPair pair = VQIntPairParse(value);
    switch (key) {
        case VQTagKey_Year:
            writeText(comment, "DATE", VQIntFormat(parseInt(value)));
            return writeText(comment, "YEAR", {});
        case VQTagKey_Track:
            return writePair(comment, trackNames, value);
        case VQTagKey_Disc:
            return writePair(comment, discNames, value);
        case VQTagKey_MovementNumber:
            writeText(comment, "MOVEMENT_NO", VQIntFormat(pair.number));
            return writeText(comment, "MOVEMENT_TOTAL", VQIntFormat(pair.total));
        case VQTagKey_Rating:
            writeText(comment, "RATING", VQIntFormat(VQRatingFromStars(pair.number, 100)));
            return writeText(comment, "RATING WMP", VQIntFormat(VQRatingFromStars(pair.number, 255)));
        default:
            return;
    }
}

} // namespace lorimel
