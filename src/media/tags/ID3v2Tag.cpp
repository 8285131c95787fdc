#include "tags/ID3v2Tag.h"

#include <id3v1genres.h>

#include <algorithm>
#include <array>
#include <iterator>
#include <optional>

#include "tags/Languages.h"
#include "tags/TagDates.h"
#include "tags/TagFormats.h"
#include "tags/TagPlaces.h"
#include "tags/TagText.h"
#include "text/Characters.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

using Values = std::vector<std::string>;

// Who gave a rating. The first name is written; the ratings of the others go up to 100 instead of 255.
constexpr std::string_view ownRater = "lorimel@velquor.example";
constexpr std::string_view ratersTo100[] = {"rating@velquor.example", "user@example.com", "name@example.com"};

enum class Form { Text, Number, Decimal, Date };

// Where a value stands: in all texts of a frame, or in a TXXX frame with a name.
struct Source {
    std::string_view id = {}, userName = {};
    bool hasManyValues = false;
    bool isMade = true; // when it is missing
};
constexpr Source frame(std::string_view id) {
    return {.id = id};
}
constexpr Source frames(std::string_view id) {
    return {.id = id, .hasManyValues = true};
}
constexpr Source user(std::string_view name) {
    return {.id = "TXXX", .userName = name};
}
constexpr Source users(std::string_view name) {
    return {.id = "TXXX", .userName = name, .hasManyValues = true};
}
// Read, but never made.
constexpr Source older(std::string_view id) {
    return {.id = id, .isMade = false};
}

struct Mapping {
    VQTagKey key;
    std::array<Source, 5> sources;
    Form form = Form::Text;
};
// The frames of each key in the order in which they are read: the first one with a value counts. A new value
// goes to all of them, but to an `older` one only where the song has it. The keys that are missing here have
// rules of their own.
constexpr Mapping mappings[] = {
    {VQTagKey_Title, {{frame("TIT2")}}},
    {VQTagKey_Artist, {{frames("TPE1")}}},
    {VQTagKey_Album, {{frame("TALB")}}},
    {VQTagKey_Year, {{frame("TDRC"), frame("TYER")}}},
    {VQTagKey_Track, {{frame("TRCK")}}},
    {VQTagKey_Disc, {{frame("TPOS")}}},
    {VQTagKey_AlbumArtist, {{frame("TPE2")}}},
    {VQTagKey_Tempo, {{frame("TBPM")}}, Form::Decimal},
    {VQTagKey_InitialKey, {{frame("TKEY")}}},
    {VQTagKey_Grouping, {{frames("GRP1")}}},
    {VQTagKey_Copyright, {{frame("TCOP")}}},
    {VQTagKey_IsCompilation, {{frame("TCMP")}}, Form::Number},
    {VQTagKey_IsClassical, {{user("IS_CLASSICAL")}}, Form::Number},
    {VQTagKey_Composer, {{frames("TCOM")}}},
    {VQTagKey_Performer, {{users("PERFORMER_NAME"), users("PERFORMER")}}},
    {VQTagKey_Conductor, {{frames("TPE3")}}},
    {VQTagKey_Ensemble, {{user("ENSEMBLE")}}},
    {VQTagKey_Choir, {{user("CHOIR")}}},
    {VQTagKey_Orchestra, {{user("ORCHESTRA")}}},
    {VQTagKey_Instrument, {{user("INSTRUMENT")}}},
    {VQTagKey_ClassicalNickname, {{user("CLASSICAL_NICKNAME")}}},
    {VQTagKey_ClassicalCatalog, {{user("CLASSICAL_CATALOG")}}},
    {VQTagKey_Movement, {{frame("MVNM")}}},
    {VQTagKey_Part, {{user("PART")}}},
    {VQTagKey_PartType, {{user("PART_TYPE")}}},
    {VQTagKey_PartNumber, {{user("PARTNUMBER")}}},
    {VQTagKey_Work, {{frames("TIT1"), users("WORK")}}},
    {VQTagKey_WorkType, {{user("WORK_TYPE")}}},
    {VQTagKey_WorkOverall, {{user("OVERALL_WORK")}}},
    {VQTagKey_Opus, {{user("OPUS")}}},
    {VQTagKey_Ranking, {{user("RANKING")}}},
    {VQTagKey_SortChoir, {{user("CHOIR_SORT")}}},
    {VQTagKey_SortComposer, {{frame("TSOC")}}},
    {VQTagKey_SortConductor, {{user("CONDUCTOR_SORT")}}},
    {VQTagKey_SortEnsemble, {{user("ENSEMBLE_SORT")}}},
    {VQTagKey_SortOrchestra, {{user("ORCHESTRA_SORT")}}},
    {VQTagKey_SortPerformer, {{user("PERFORMER_NAME_SORT")}}},
    {VQTagKey_EnergyLevel, {{user("EnergyLevel")}}},
    {VQTagKey_Tags, {{users("TAGS")}}},
    {VQTagKey_ISRC, {{frame("TSRC")}}},
    {VQTagKey_Label, {{frame("TPUB")}}},
    {VQTagKey_AmazonId, {{user("ASIN")}}},
    {VQTagKey_BarCode, {{user("BARCODE")}}},
    {VQTagKey_Media, {{frame("TMED")}}},
    {VQTagKey_Lyricist, {{frames("TEXT")}}},
    {VQTagKey_Remixer, {{frames("TPE4")}}},
    {VQTagKey_SortTitle, {{frame("TSOT")}}},
    {VQTagKey_SortArtist, {{frame("TSOP")}}},
    {VQTagKey_SortAlbumArtist, {{frame("TSO2")}}},
    {VQTagKey_SortAlbum, {{frame("TSOA")}}},
    {VQTagKey_SortArranger, {{user("ARRANGER_SORT")}}},
    {VQTagKey_SortLyricist, {{user("LYRICIST_SORT")}}},
    {VQTagKey_Mood, {{frames("TMOO")}}},
    {VQTagKey_PodcastCategory, {{frames("TCAT")}}},
    {VQTagKey_PodcastId, {{frame("TGID")}}},
    {VQTagKey_PodcastDescription, {{frame("TDES")}}},
    {VQTagKey_PodcastURL, {{frame("WFED")}}},
    {VQTagKey_CatalogNumber, {{user("CATALOGNUMBER")}}},
    {VQTagKey_OriginalArtist, {{frame("TOPE")}}},
    {VQTagKey_OriginalLyricist, {{frame("TOLY")}}},
    {VQTagKey_RadioStationName, {{frame("TRSN")}}},
    {VQTagKey_EncodedBy, {{frame("TENC"), frame("TSSE"), user("HANDLER_NAME")}}},
    {VQTagKey_ReleaseDate,
     {{frame("TDRL"), older("TDOR"), older("TORY"), older("TRDA"), older("TDAT")}},
     Form::Date},
    {VQTagKey_Advisory, {{user("RATING")}}},
    {VQTagKey_TrackSubtitle, {{frame("TIT3")}}},
    {VQTagKey_DiscSubtitle, {{frame("TSST")}}},
};

std::span<const Source> placesOf(const Mapping& mapping) {
    return {mapping.sources.begin(), std::ranges::find(mapping.sources, std::string_view(), &Source::id)};
}

std::string firstValue(const Values& values) {
    const auto it =
        std::find_if(values.begin(), values.end(), [](const auto& value) { return !value.empty(); });
    return it == values.end() ? std::string() : *it;
}

std::string joinWithBlanks(const Values& values) {
    std::string text;
    for (const std::string& value : values) {
        if (!text.empty() && !value.empty()) text += ' ';
        text += value;
    }
    return text;
}

std::string readSource(const ID3v2FrameList& tag, const Source& source) {
    const Values values = tag.values(source.id, source.userName);
    if (source.hasManyValues) return VQStringListJoin(values);
    return source.userName.empty() ? joinWithBlanks(values) : firstValue(values);
}

void writeSource(ID3v2FrameList& tag, const Source& source, const std::string& value) {
    tag.setValues(source.hasManyValues ? VQStringTokenize(value)
                  : value.empty()      ? Values()
                                       : Values{value},
                  source.id, source.userName);
}

std::string readForm(const std::string& text, Form form) {
    switch (form) {
        case Form::Number:
            return VQIntFormat(parseInt(text));
        case Form::Decimal:
            return VQDoubleFormat(parseDouble(text));
        case Form::Date:
            return VQDateNormalize(text);
        default:
            return text;
    }
}

std::string readMapping(const ID3v2FrameList& tag, const Mapping& mapping) {
    return readPlaces(placesOf(mapping),
                      [&](const Source& source) { return readForm(readSource(tag, source), mapping.form); });
}

void writeMapping(ID3v2FrameList& tag, const Mapping& mapping, const std::string& value) {
    for (const Source& source : placesOf(mapping))
        if (source.isMade || !readForm(readSource(tag, source), mapping.form).empty())
            writeSource(tag, source, value);
}

// Fields with rules of their own

std::string genreName(const std::string& value) {
    const bool isNumber = !value.empty() && std::all_of(value.begin(), value.end(), isDigitByte);
    if (!isNumber || value.size() > 3 || parseInt(value) > 255) return value;
    const int number = int(parseInt(value));
    const std::string name = TagLib::ID3v1::genre(number).to8Bit(true);
    return name.empty() && number != 255 ? value : name;
}

// Older tags refer to genres by number, with or without the name behind it: "(17)(51)My own".
void appendGenres(Values& genres, std::string_view value) {
    std::string name;
    for (std::size_t end; value.starts_with('(') && (end = value.find(')')) != value.npos;
         value.remove_prefix(end + 1)) {
        const std::string reference(value.substr(1, end - 1));
        name = genreName(reference);
        if (name == reference) break;
        genres.push_back(name);
    }
    if (value != name) genres.emplace_back(value);
}

std::string readGenre(const ID3v2FrameList& tag) {
    Values genres;
    for (const std::string& value : tag.values("TCON")) appendGenres(genres, value);
    return genres.size() == 1 ? genreName(genres.front()) : VQStringListJoin(genres);
}

void writeGenre(ID3v2FrameList& tag, const std::string& value) {
    Values genres = VQStringTokenize(value);
    if (genres.size() == 1) genres.front() = genreName(genres.front());
    tag.setValues(genres, "TCON");
}

// Who rated, a zero byte, the rating, and how often the song was played.
struct Rating {
    std::string rater;
    int rating = 0;
    std::string counter = std::string(4, '\0');

    static std::optional<Rating> read(const ID3v2FrameList& tag, const ID3v2Frame& frame) {
        const auto content = frame.content(tag.version());
        const int end = content ? content->find('\0') : -1;
        if (end < 0 || unsigned(end) + 1 >= content->size()) return {};
        const std::string_view bytes(content->data(), content->size());
        return Rating{decodeTagText(bytes.substr(0, end)), static_cast<unsigned char>(bytes[end + 1]),
                      std::string(bytes.substr(end + 2))};
    }
    ByteVector render() const {
        const std::string bytes = rater + '\0' + char(rating) + counter;
        return ByteVector(bytes.data(), unsigned(bytes.size()));
    }
    bool isPlayed() const {
        return std::any_of(counter.begin(), counter.end(), [](char byte) { return byte != 0; });
    }
};

std::string readRating(const ID3v2FrameList& tag) {
    const ID3v2Frame* frame = tag.find("POPM");
    const auto rating = frame ? Rating::read(tag, *frame) : std::nullopt;
    if (!rating) return {};
    const bool isTo100 =
        std::any_of(std::begin(ratersTo100), std::end(ratersTo100),
                    [&](std::string_view other) { return equalsIgnoringCase(other, rating->rater); });
    return VQIntFormat(VQRatingToStars(rating->rating, isTo100 ? 100 : 255));
}

// How often others have played the song is none of our business.
void writeRating(ID3v2FrameList& tag, const std::string& value) {
    const int stars = VQRatingFromStars(int(parseInt(value)), 255);
    if (stars > 0 && !tag.find("POPM")) tag.add("POPM");
    for (std::size_t i = tag.frames().size(); i-- > 0;) {
        if (tag[i].id() != "POPM") continue;
        auto rating = Rating::read(tag, tag[i]).value_or(Rating());
        if (stars == 0 && !rating.isPlayed()) {
            tag.remove(i);
        } else if (stars == 0 || &tag[i] == tag.find("POPM")) {
            rating.rating = stars;
            if (stars > 0) rating.rater = ownRater;
            tag[i].setContent(rating.render(), tag.version());
        }
    }
}

// A binary number. Earlier versions of the program wrote it as a text.
std::string readPlayCounter(const ID3v2FrameList& tag) {
    const ID3v2Frame* frame = tag.find("PCNT");
    const auto content = frame ? frame->content(tag.version()) : std::nullopt;
    if (!content || content->isEmpty()) return {};
    ID3v2Frame text("TEXT");
    text.setContent(*content, tag.version());
    const auto number = text.text(tag.version());
    if (number && number->values.size() == 1 && !number->values.front().empty() &&
        std::all_of(number->values.front().begin(), number->values.front().end(), isDigitByte))
        return number->values.front();
    return content->size() > 8 ? std::string()
                               : VQIntFormat((ByteVector(8 - content->size(), '\0') + *content).toLongLong());
}

void writePlayCounter(ID3v2FrameList& tag, const std::string& value) {
    ByteVector number = ByteVector::fromLongLong(parseInt(value));
    while (number.size() > 4 && number[0] == 0) number = number.mid(1);
    if (value.empty())
        tag.remove("PCNT");
    else
        tag.only("PCNT").setContent(number, tag.version());
}

std::string readLanguage(const ID3v2FrameList& tag) {
    const std::string given = readSource(tag, user("LANGUAGE"));
    std::string code = readSource(tag, frame("TLAN"));
    if (code.empty()) code = readSource(tag, user("TLAN"));
    const std::string name = VQLanguageNameFromCode(code);
    if (!name.empty()) return name;
    return given.empty() ? code : given;
}

void writeLanguage(ID3v2FrameList& tag, const std::string& value) {
    const std::string code = VQLanguageCodeFromText(value);
    writeSource(tag, user("LANGUAGE"), value);
    writeSource(tag, frame("TLAN"), code);
    writeSource(tag, user("TLAN"), code);
}

std::string readMovementNumber(const ID3v2FrameList& tag) {
    const std::string pair = readSource(tag, frame("MVIN"));
    if (!pair.empty()) return pair;
    return VQIntPairFormat({int(parseInt(readSource(tag, user("MOVEMENT_NO")))),
                            int(parseInt(readSource(tag, user("MOVEMENT_TOTAL"))))});
}

void writeMovementNumber(ID3v2FrameList& tag, const std::string& value) {
    const IntPair pair = VQIntPairParse(value);
    writeSource(tag, frame("MVIN"), value);
    writeSource(tag, user("MOVEMENT_NO"), VQIntFormat(pair.number));
    writeSource(tag, user("MOVEMENT_TOTAL"), VQIntFormat(pair.total));
}

// People

const char* peopleRole(VQTagKey key) {
    switch (key) {
        case VQTagKey_Mixer:
            return "MIX";
        case VQTagKey_DJMixer:
            return "DJ-MIX";
        case VQTagKey_Producer:
            return "PRODUCER";
        case VQTagKey_Engineer:
            return "ENGINEER";
        case VQTagKey_Arranger:
            return "ARRANGER";
        default:
            return nullptr;
    }
}

// The list of the tag's version first; other programs may have left either.
std::pair<const char*, const char*> peopleFrames(const ID3v2FrameList& tag) {
    return tag.version() == ID3v2Version::v4 ? std::pair("TIPL", "IPLS") : std::pair("IPLS", "TIPL");
}

std::string readPerson(const ID3v2FrameList& tag, const char* role) {
    const auto [usual, other] = peopleFrames(tag);
    const std::string person = VQStringListPairGet(tag.values(usual), role);
    return person.empty() ? VQStringListPairGet(tag.values(other), role) : person;
}

void writePerson(ID3v2FrameList& tag, const char* role, const std::string& person) {
    const auto [usual, other] = peopleFrames(tag);
    for (const char* id : {usual, other}) {
        Values people = tag.values(id);
        if (!person.empty() && (id == usual || !people.empty())) // a list that is there stays complete
            VQStringListPairSet(people, role, person);
        else if (!person.empty() || !VQStringListPairRemove(people, role))
            continue;
        tag.setValues(people, id);
    }
}

// Comments and lyrics: each has a language and a description, and there can be many.

struct Note {
    std::size_t index;
    ID3v2Frame::Text text;
    const std::string& value() const { return text.values.front(); }
    bool isNamedAs(const Note& other) const {
        return equalsIgnoringCase(text.language, other.text.language) &&
               equalsIgnoringCase(text.description, other.text.description);
    }
};

// With these words begin the names of comments in which other programs keep data of their own.
constexpr std::string_view foreignComments[] = {"iTun", "Songs-DB_"};

bool isUsers(const ID3v2Frame::Text& comment) {
    const auto beginsWith = [&](auto start) { return startsIgnoringCase(comment.description, start); };
    if (std::ranges::any_of(foreignComments, beginsWith)) return false;
    const std::string language = decodeTagText(comment.language);
    return language.empty() || equalsIgnoringCase(language, "xxx") ||
           !VQLanguageCodeFromText(language).empty();
}

std::vector<Note> notes(const ID3v2FrameList& tag, std::string_view id) {
    std::vector<Note> found;
    for (std::size_t i = 0; i < tag.frames().size(); ++i) {
        if (tag.frames()[i].id() != id) continue;
        auto text = tag.frames()[i].text(tag.version());
        if (text && (id != "COMM" || isUsers(*text))) found.push_back({i, std::move(*text)});
    }
    return found;
}

// The last one with a text.
std::string readComment(const ID3v2FrameList& tag) {
    std::string shown;
    for (const Note& note : notes(tag, "COMM"))
        if (!note.value().empty()) shown = note.value();
    return shown;
}

// All comments say the same afterwards. There is one of each name, and one without a description, where other
// programs look for it.
void writeComment(ID3v2FrameList& tag, const std::string& value) {
    const std::vector<Note> all = notes(tag, "COMM");
    for (auto note = all.rbegin(); note != all.rend(); ++note) {
        const auto isSameName = [&](const Note& other) { return other.isNamedAs(*note); };
        if (value.empty() || std::any_of(std::next(note), all.rend(), isSameName))
            tag.remove(note->index);
        else
            tag[note->index].setText({note->text.language, note->text.description, {value}}, tag.version());
    }
    const auto isPlain = [](const Note& note) { return note.text.description.empty(); };
    if (!value.empty() && std::ranges::none_of(all, isPlain))
        tag.add("COMM").setText({"eng", {}, {value}}, tag.version());
}

std::string readLyrics(const ID3v2FrameList& tag) {
    const std::vector<Note> all = notes(tag, "USLT");
    return all.empty() ? std::string() : all.front().value();
}

// The others may be translations.
void writeLyrics(ID3v2FrameList& tag, const std::string& value) {
    if (value.empty()) return tag.remove("USLT");
    const std::vector<Note> all = notes(tag, "USLT");
    ID3v2Frame::Text text = all.empty() ? ID3v2Frame::Text{.language = "eng"} : all.front().text;
    text.values = {value};
    (all.empty() ? tag.add("USLT") : tag[all.front().index]).setText(text, tag.version());
}

void writeYear(ID3v2FrameList& tag, const std::string& value) {
    writeMapping(tag, *findRowOfTagKey(mappings, VQTagKey_Year), VQIntFormat(parseInt(value)));
    // The day and the time were those of the old year.
    for (const char* id : {"TDAT", "TIME"})
        if (VQDateNormalize(readSource(tag, frame(id))).empty()) tag.remove(id);
}

} // namespace

void ID3v2Tag::setVersion(ID3v2Version version) {
    if (m_frames.majorVersion() == int(version)) return;
    m_frames.convert(version);
    noteChange();
}

std::uint32_t ID3v2Tag::format() const {
    switch (m_frames.majorVersion()) {
        case 2:
            return TagFormat_ID3v22;
        case 3:
            return TagFormat_ID3v23;
        case 4:
            return TagFormat_ID3v24;
        default:
            return TagFormat_ID3v2Other;
    }
}

std::vector<TagPicture> ID3v2Tag::pictures() const {
    std::vector<TagPicture> pictures;
    for (std::size_t i = 0; i < m_frames.frames().size(); ++i) {
        auto picture = m_frames.frames()[i].picture(m_frames.version());
        if (!picture || picture->attributes.mimeType.empty()) continue;
        picture->place = int(i);
        pictures.push_back(std::move(*picture));
    }
    return pictures;
}

void ID3v2Tag::storePicture(const TagPicture* old, const ByteVector& data,
                            const VQTagLibPropertyImageAttributes* attributes) {
    if (old && data.isEmpty()) return m_frames.remove(std::size_t(old->place));
    ID3v2Frame& frame = old ? m_frames[std::size_t(old->place)] : m_frames.add("APIC");
    const VQTagLibPropertyImageAttributes usual;
    frame.setPicture(data, attributes ? *attributes : old ? old->attributes : usual, m_frames.version());
}

ByteVector ID3v2Tag::render(long room, long fileSize) const {
    return m_frames.render(room, fileSize);
}

std::string VQID3v2TagRead(const ID3v2FrameList& tag, VQTagKey key) {
    if (const Mapping* mapping = findRowOfTagKey(mappings, key)) return readMapping(tag, *mapping);
    if (const char* role = peopleRole(key)) return readPerson(tag, role);
    switch (key) {
        case VQTagKey_Genre:
            return readGenre(tag);
        case VQTagKey_Comment:
            return readComment(tag);
        case VQTagKey_Rating:
            return readRating(tag);
        case VQTagKey_IsPodcast:
            return tag.find("PCST") ? "1" : "";
        case VQTagKey_Language:
            return readLanguage(tag);
        case VQTagKey_Lyrics:
            return readLyrics(tag);
        case VQTagKey_MovementNumber:
            return readMovementNumber(tag);
        case VQTagKey_PlayCounter:
            return readPlayCounter(tag);
        default:
            return {};
    }
}

void VQID3v2TagWrite(ID3v2FrameList& tag, VQTagKey key, const std::string& text) {
    const std::string value = VQTagValueNormalize(text, key);
    if (key == VQTagKey_Year) return writeYear(tag, value);
    if (const Mapping* mapping = findRowOfTagKey(mappings, key)) return writeMapping(tag, *mapping, value);
    if (const char* role = peopleRole(key)) return writePerson(tag, role, value);
    switch (key) {
        case VQTagKey_Genre:
            return writeGenre(tag, value);
        case VQTagKey_Comment:
            return writeComment(tag, value);
        case VQTagKey_Rating:
            return writeRating(tag, value);
        case VQTagKey_IsPodcast:
            if (value.empty()) return tag.remove("PCST");
            if (!tag.find("PCST")) tag.add("PCST").setContent(ByteVector(4, '\0'), tag.version());
            return;
        case VQTagKey_Language:
            return writeLanguage(tag, value);
        case VQTagKey_Lyrics:
            return writeLyrics(tag, value);
        case VQTagKey_MovementNumber:
            return writeMovementNumber(tag, value);
        case VQTagKey_PlayCounter:
            return writePlayCounter(tag, value);
        default:
            return;
    }
}

} // namespace lorimel
