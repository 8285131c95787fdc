/*
 * Turns the names of fields into frames of an ID3v2 tag and back. A colon in front of a name leads
 * to a TXXX frame, an equals sign to a role in the lists of people, a name in specialFrames to its
 * own pair of functions, and what is left goes straight to the frame list. The functions keep
 * nothing between calls: they work on the ID3v2FrameList that the tag owns and hand on its version
 * wherever a frame is decoded or encoded. Pictures are known by their index in that list, so
 * frames must not move between pictures() and storePicture().
 */
#include "tags/ID3v2Tag.h"

#include <id3v1genres.h>

#include <algorithm>
#include <iterator>
#include <optional>

#include "tags/Languages.h"
#include "tags/TagDates.h"
#include "tags/TagFormats.h"
#include "tags/TagText.h"
#include "text/Characters.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

using Values = std::vector<std::string>;

// Who gave a rating. The first name is written; the ratings of the others go up to 100 instead of 255.
constexpr std::string_view ownRater = "lorimel@velquor.example";
constexpr std::string_view ratersTo100[] = {"rating@velquor.example", "user@example.com", "name@example.com"};

// Several values come back as one text with spaces between them.
std::string read(const ID3v2FrameList& tag, std::string_view id, std::string_view userName = {}) {
    return VQStringListJoin(tag.values(id, userName), " ");
}

// An empty value has to become an empty list, since that is what removes the frame.
void write(ID3v2FrameList& tag, const std::string& value, std::string_view id,
           std::string_view userName = {}) {
    tag.setValues(value.empty() ? Values() : Values{value}, id, userName);
}

// Numbers up to 255 are looked up: "17" becomes Rock, while "1999" stays a text. A number without
// a name stays as it is, except 255, which means no genre and becomes empty.
std::string genreName(const std::string& value) {
    const bool isNumber = !value.empty() && std::all_of(value.begin(), value.end(), isDigitByte);
    // The length is checked first, so parseInt never sees more than three digits here.
    if (!isNumber || value.size() > 3 || parseInt(value) > 255) return value;
    const int number = int(parseInt(value));
    const std::string name = TagLib::ID3v1::genre(number).to8Bit(true);
    return name.empty() && number != 255 ? value : name;
}

// Older tags refer to genres by number, with or without the name behind it: "(17)(51)My own".
void appendGenres(Values& genres, std::string_view value) {
    std::string name;
    // Takes one reference off the front in each round: "(17)(51)My own" gives the names of 17 and
    // 51 and leaves "My own" in value.
    for (std::size_t end; value.starts_with('(') && (end = value.find(')')) != value.npos;
         value.remove_prefix(end + 1)) {
        const std::string reference(value.substr(1, end - 1));
        name = genreName(reference);
        // What is no known number stays in value with its parentheses, so "(Live) Set" remains one
        // genre.
        if (name == reference) break;
        genres.push_back(name);
    }
    // The text behind a number often repeats its name: "(17)Rock" gives Rock once, not twice.
    if (value != name) genres.emplace_back(value);
}

std::string readGenre(const ID3v2FrameList& tag) {
    Values genres;
    for (const std::string& value : tag.values("TCON")) appendGenres(genres, value);
    // A bare number is looked up only when it is the sole genre: "17" alone reads as Rock.
    return genres.size() == 1 ? genreName(genres.front()) : VQStringListJoin(genres);
}

void writeGenre(ID3v2FrameList& tag, const std::string& value) {
    Values genres = VQStringTokenize(value);
    // A single number that was typed in is stored as its name. Without any genre the list is empty
    // and the frame goes.
    if (genres.size() == 1) genres.front() = genreName(genres.front());
    tag.setValues(genres, "TCON");
}

// Who rated, a zero byte, the rating, and how often the song was played.
struct Rating {
    std::string rater;
    int rating = 0;
    // Kept as raw bytes of any length, so that a count survives a change of the rating unaltered.
    // A new one has four zero bytes.
    std::string counter = std::string(4, '\0');

    static std::optional<Rating> read(const ID3v2FrameList& tag, const ID3v2Frame& frame) {
        const auto content = frame.content(tag.version());
        const int end = content ? content->find('\0') : -1;
        // There must be a byte behind the zero, as the rating is read from it. The counter may be
        // missing: substr() then begins right at the end and gives an empty text.
        if (end < 0 || unsigned(end) + 1 >= content->size()) return {};
        const std::string_view bytes(content->data(), content->size());
        return Rating{decodeTagText(bytes.substr(0, end)), static_cast<unsigned char>(bytes[end + 1]),
                      std::string(bytes.substr(end + 2))};
    }
    ByteVector render() const {
        const std::string bytes = rater + '\0' + char(rating) + counter;
        return ByteVector(bytes.data(), unsigned(bytes.size()));
    }
    // Looks at single bytes instead of a number, so the length of the counter does not matter. An
    // empty one counts as not played.
    bool isPlayed() const {
        return std::any_of(counter.begin(), counter.end(), [](char byte) { return byte != 0; });
    }
};

std::string readRating(const ID3v2FrameList& tag) {
    const ID3v2Frame* frame = tag.find("POPM");
    const auto rating = frame ? Rating::read(tag, *frame) : std::nullopt;
    if (!rating) return {};
    const bool isTo100 = std::ranges::any_of(
        ratersTo100, [&](std::string_view other) { return equalsIgnoringCase(other, rating->rater); });
    // Brings both scales to 255: 80 of 100 becomes 80 * 255 / 100 = 204, rounded down.
    return VQIntFormat(isTo100 ? rating->rating * 255 / 100 : rating->rating);
}

// How often others have played the song is none of our business.
void writeRating(ID3v2FrameList& tag, const std::string& value) {
    const int rated = int(parseInt(value));
    if (rated > 0 && !tag.find("POPM")) tag.add("POPM");
    // Runs backwards because remove() moves up the frames behind the removed one. A rating above 0
    // goes into the first POPM frame only; a rating of 0 goes through all of them, removing those
    // without a play count and setting the others to 0.
    for (std::size_t i = tag.frames().size(); i-- > 0;) {
        if (tag[i].id() != "POPM") continue;
        // A frame that cannot be read starts again as an empty Rating, which counts as not played.
        auto rating = Rating::read(tag, tag[i]).value_or(Rating());
        if (rated == 0 && !rating.isPlayed()) {
            tag.remove(i);
        } else if (rated == 0 || &tag[i] == tag.find("POPM")) {
            rating.rating = rated;
            // The rater decides the scale on reading. If one of ratersTo100 stayed here, a written
            // 204 would come back as 204 * 255 / 100 = 520. With 0 the scale makes no difference,
            // so the name can stay.
            if (rated > 0) rating.rater = ownRater;
            tag[i].setContent(rating.render(), tag.version());
        }
    }
}

// A binary number. Earlier versions of the program wrote it as a text.
std::string readPlayCounter(const ID3v2FrameList& tag) {
    const ID3v2Frame* frame = tag.find("PCNT");
    const auto content = frame ? frame->content(tag.version()) : std::nullopt;
    if (!content || content->isEmpty()) return {};
    // Puts the bytes into a text frame to have them decoded as one. Only a single value made of
    // digits is taken as the count; anything else is read as a binary number below.
    ID3v2Frame text("TEXT");
    text.setContent(*content, tag.version());
    const auto number = text.text(tag.version());
    if (number && number->values.size() == 1 && !number->values.front().empty() &&
        std::all_of(number->values.front().begin(), number->values.front().end(), isDigitByte))
        return number->values.front();
    // toLongLong() needs eight bytes with the highest first, so zeros are put in front: the bytes
    // 0, 0, 1, 2 give 258. More than eight do not fit and give an empty text.
    return content->size() > 8 ? std::string()
                               : VQIntFormat((ByteVector(8 - content->size(), '\0') + *content).toLongLong());
}

void writePlayCounter(ID3v2FrameList& tag, const std::string& value) {
    // Begins with eight bytes and drops zeros from the front until four are left, the least that
    // ID3v2 permits: 5 becomes 0, 0, 0, 5, and a count from 2^32 on takes five bytes or more.
    ByteVector number = ByteVector::fromLongLong(parseInt(value));
    while (number.size() > 4 && number[0] == 0) number = number.mid(1);
    if (value.empty())
        tag.remove("PCNT");
    else
        tag.only("PCNT").setContent(number, tag.version());
}

std::string readLanguage(const ID3v2FrameList& tag) {
    std::string code = read(tag, "TLAN");
    if (code.empty()) code = read(tag, "TXXX", "TLAN");
    const std::string name = VQLanguageNameFromCode(code), given = read(tag, "TXXX", "LANGUAGE");
    // A code found in the table wins over the free text, and the bare code is shown only when
    // there is neither.
    return !name.empty() ? name : !given.empty() ? given : code;
}

void writeLanguage(ID3v2FrameList& tag, const std::string& value) {
    // For a language that is not in the table the code is empty, and both frames with a code are
    // removed below. An old code left there would win over the new text in readLanguage().
    const std::string code = VQLanguageCodeFromText(value);
    write(tag, value, "TXXX", "LANGUAGE");
    write(tag, code, "TLAN");
    write(tag, code, "TXXX", "TLAN");
}

std::string readYear(const ID3v2FrameList& tag) {
    return read(tag, "TYER");
}

// TDAT and TIME are looked at even when the year is removed. Each stays only if VQDateNormalize
// makes something of it.
void writeYear(ID3v2FrameList& tag, const std::string& value) {
    write(tag, value, "TYER");
    // The day and the time were those of the old year.
    for (const char* id : {"TDAT", "TIME"})
        if (VQDateNormalize(read(tag, id)).empty()) tag.remove(id);
}

// The frame being there is the whole value; its content is not looked at.
std::string readPodcast(const ID3v2FrameList& tag) {
    return tag.find("PCST") ? "1" : "";
}

void writePodcast(ID3v2FrameList& tag, const std::string& value) {
    if (value.empty()) return tag.remove("PCST");
    // Any value that is not empty sets the mark, even "0". A frame that is already there keeps its
    // content.
    if (!tag.find("PCST")) tag.add("PCST").setContent(ByteVector(4, '\0'), tag.version());
}

// The list of the tag's version first; other programs may have left either.
std::pair<const char*, const char*> peopleFrames(const ID3v2FrameList& tag) {
    return tag.version() == ID3v2Version::v4 ? std::pair("TIPL", "IPLS") : std::pair("IPLS", "TIPL");
}

std::string readPerson(const ID3v2FrameList& tag, std::string_view role) {
    const auto [usual, other] = peopleFrames(tag);
    const std::string person = VQStringListPairGet(tag.values(usual), role);
    // The other list is asked for this role even when the usual one exists but does not name
    // anybody for it.
    return person.empty() ? VQStringListPairGet(tag.values(other), role) : person;
}

void writePerson(ID3v2FrameList& tag, std::string_view role, const std::string& person) {
    const auto [usual, other] = peopleFrames(tag);
    // A person is put into the usual list, which is made if missing, and into the other one only
    // if it exists. Without a person the role is taken out of both, and a list that did not have
    // it is not written again. A list that becomes empty takes its frame with it.
    for (const char* id : {usual, other}) {
        Values people = tag.values(id);
        if (!person.empty() && (id == usual || !people.empty())) // a list that is there stays complete
            VQStringListPairSet(people, std::string(role), person);
        else if (!person.empty() || !VQStringListPairRemove(people, role))
            continue;
        tag.setValues(people, id);
    }
}

// Comments and lyrics: each has a language and a description, and there can be many.

struct Note {
    // Place in the frame list, right only until a frame in front of it is removed.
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

// Comments refused here are neither shown by readComment() nor changed or removed by
// writeComment().
bool isUsers(const ID3v2Frame::Text& comment) {
    const auto beginsWith = [&](auto start) { return startsIgnoringCase(comment.description, start); };
    if (std::ranges::any_of(foreignComments, beginsWith)) return false;
    const std::string language = decodeTagText(comment.language);
    // "xxx" is how ID3v2 says that the language is not known. Any other one must mean something to
    // VQLanguageCodeFromText.
    return language.empty() || equalsIgnoringCase(language, "xxx") ||
           !VQLanguageCodeFromText(language).empty();
}

// The result is in the order of the frames, which writeComment() relies on. Frames whose text
// cannot be read are left out and so stay untouched.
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
    // Goes from the last to the first, so the indexes of the notes still to come stay right after
    // a removal.
    for (auto note = all.rbegin(); note != all.rend(); ++note) {
        const auto isSameName = [&](const Note& other) { return other.isNamedAs(*note); };
        // The range holds the notes further to the front, so the first of each name survives: of
        // A, B, A the last A is removed, and B and the first A get the value.
        if (value.empty() || std::any_of(std::next(note), all.rend(), isSameName))
            tag.remove(note->index);
        else
            tag[note->index].setText({note->text.language, note->text.description, {value}}, tag.version());
    }
    // The notes were collected before the changes, but the answer still holds: if one had no
    // description, the first such one is still there.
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
    // The language and the description of the first frame are kept; only its text is replaced.
    ID3v2Frame::Text text = all.empty() ? ID3v2Frame::Text{.language = "eng"} : all.front().text;
    text.values = {value};
    (all.empty() ? tag.add("USLT") : tag[all.front().index]).setText(text, tag.version());
}

// Frames that hold more than texts.
struct SpecialFrame {
    std::string_view id;
    std::string (*read)(const ID3v2FrameList&);
    void (*write)(ID3v2FrameList&, const std::string&);
};
// Both functions are needed in each row, as they are called without a check. An id without a row
// is handled as a plain text frame.
constexpr SpecialFrame specialFrames[] = {
    {"COMM", readComment, writeComment}, {"PCNT", readPlayCounter, writePlayCounter},
    {"PCST", readPodcast, writePodcast}, {"POPM", readRating, writeRating},
    {"TCON", readGenre, writeGenre},     {"TLAN", readLanguage, writeLanguage},
    {"TYER", readYear, writeYear},       {"USLT", readLyrics, writeLyrics},
};

const SpecialFrame* findSpecialFrame(std::string_view id) {
    const auto* frame = std::ranges::find(specialFrames, id, &SpecialFrame::id);
    return frame == std::end(specialFrames) ? nullptr : frame;
}

} // namespace

Values ID3v2Tag::values(std::string_view name) const {
    if (name.starts_with(':')) return m_frames.values("TXXX", name.substr(1));
    // Roles and special frames give exactly one value, an empty text when there is nothing, and
    // not an empty list.
    if (name.starts_with('=')) return {readPerson(m_frames, name.substr(1))};
    if (const SpecialFrame* frame = findSpecialFrame(name)) return {frame->read(m_frames)};
    return m_frames.values(name);
}

// Of texts with a name that somebody has chosen the first one counts.
std::string ID3v2Tag::text(std::string_view name) const {
    if (!name.starts_with(':')) return FieldTag::text(name);
    // Empty values are passed over: of "" and "a" the answer is "a".
    const Values all = values(name);
    const auto first = std::ranges::find_if_not(all, &std::string::empty);
    return first == all.end() ? std::string() : *first;
}

// Tests the name in the same order as values(), so that both reach the same frame. Roles and
// special frames get the values joined to one text, which writeGenre() takes apart again.
void ID3v2Tag::setValues(std::string_view name, const Values& values) {
    if (name.starts_with(':'))
        m_frames.setValues(values, "TXXX", name.substr(1));
    else if (name.starts_with('='))
        writePerson(m_frames, name.substr(1), VQStringListJoin(values));
    else if (const SpecialFrame* frame = findSpecialFrame(name))
        frame->write(m_frames, VQStringListJoin(values));
    else
        m_frames.setValues(values, name);
}

void ID3v2Tag::setVersion(ID3v2Version version) {
    // Compares majorVersion(), because version() answers v3 for a tag of version 2.2 as well, and
    // such a tag would never become 2.3.
    if (m_frames.majorVersion() == int(version)) return;
    m_frames.convert(version);
    noteChange();
}

void ID3v2Tag::encodeTexts() {
    if (!(format() & TagFormat_ID3v2Written)) return; // a change would convert it
    for (std::size_t i = 0; i < m_frames.frames().size(); ++i)
        if (m_frames[i].encodeText(m_frames.version())) noteChange();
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
        // The index among all frames, not among the pictures: behind one text frame the first
        // picture has place 1. storePicture() finds the frame by it.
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
    // Attributes that are given come first, then those of the old picture, then the defaults, so
    // new data alone keeps the old description.
    frame.setPicture(data, attributes ? *attributes : old ? old->attributes : usual, m_frames.version());
}

ByteVector ID3v2Tag::render(long room, long fileSize) const {
    return m_frames.render(room, fileSize);
}

} // namespace lorimel
