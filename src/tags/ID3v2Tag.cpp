/*
 * Turns the program's tag keys into frames of an ID3v2 tag and back, and readies a tag for its
 * place in a file. VQID3v2TagRead and VQID3v2TagWrite look a key up in a sorted table of frames
 * first, then among the roles of the people lists, and at last among the keys with functions of
 * their own. The Tag passed in holds the state: helpers change its frames in place, and the tag
 * owns what they add. Encodings and people lists are settled only in VQID3v2PrepareForSave, which
 * therefore has to run after the last write and before rendering.
 */
#include "tags/ID3v2Tag.h"

#include <attachedpictureframe.h>
#include <commentsframe.h>
#include <id3v1genres.h>
#include <podcastframe.h>
#include <popularimeterframe.h>
#include <textidentificationframe.h>
#include <unsynchronizedlyricsframe.h>

#include <algorithm>

#include "core/Characters.h"
#include "tags/ID3v2StoredFrame.h"
#include "tags/Languages.h"
#include "tags/TagDates.h"
#include "tags/TagLibText.h"
#include "tags/TagText.h"
#include "tags/TextHandlers.h"

using namespace TagLib::ID3v2;
using TagLib::ByteVector;
using TagLib::String;
using TagLib::StringList;

namespace {

// Who gave a rating. The first name is written; the ratings of the others go up to 100 instead of 255.
constexpr char ownRater[] = "lorimel@velquor.example";
constexpr std::string_view ratersTo100[] = {"rating@velquor.example", "user@example.com", "name@example.com"};

// Applied on reading alone: readMapping parses and prints Number and Decimal anew, while writing
// stores the value that VQID3v2TagWrite hands over.
enum class Form { Text, Number, Decimal };

// Where a value stands: in all texts of a frame, or in a TXXX frame with a description.
struct Source {
    ByteVector id;
    // Empty for a plain frame. findTextFrame, readSource and writeSource choose between the two
    // kinds by this and not by the id.
    String description;
    // If set, the value is split into a list on writing and joined again on reading; otherwise it
    // is written as a single field.
    bool hasManyValues;
};
Source frame(const char* id) {
    return {id, {}, false};
}
Source frames(const char* id) {
    return {id, {}, true};
}
Source user(const char* description) {
    return {"TXXX", description, false};
}
Source users(const char* description) {
    return {"TXXX", description, true};
}

// One row of the table that serves both directions, so that what is written for a key can also be
// found again.
struct Mapping {
    VQTagKey key;
    // In order of preference: reading stops at the first source with a text, writing goes to each
    // of them. A year is read from TDRC before TYER but stored in both.
    std::vector<Source> sources;
    Form form = Form::Text;
};

// The keys that are missing here have rules of their own.
const std::vector<Mapping>& mappings() {
    // Rows have to stand in ascending order of their keys, since findMapping searches by halving:
    // a row out of place can be missed, and its key would then read as empty. The table is built
    // at the first call and never deleted, so it outlives other statics.
    static const auto* table = new std::vector<Mapping>{
        {VQTagKey_Title, {frame("TIT2")}},
        {VQTagKey_Artist, {frames("TPE1")}},
        {VQTagKey_Album, {frame("TALB")}},
        {VQTagKey_Year, {frame("TDRC"), frame("TYER")}},
        {VQTagKey_Track, {frame("TRCK")}},
        {VQTagKey_Disc, {frame("TPOS")}},
        {VQTagKey_AlbumArtist, {frame("TPE2")}},
        {VQTagKey_Tempo, {frame("TBPM")}, Form::Decimal},
        {VQTagKey_InitialKey, {frame("TKEY")}},
        {VQTagKey_Grouping, {frames("GRP1")}},
        {VQTagKey_Copyright, {frame("TCOP")}},
        {VQTagKey_IsCompilation, {frame("TCMP")}, Form::Number},
        {VQTagKey_IsClassical, {user("IS_CLASSICAL")}, Form::Number},
        {VQTagKey_Composer, {frames("TCOM")}},
        {VQTagKey_Performer, {users("PERFORMER_NAME"), users("PERFORMER")}},
        {VQTagKey_Conductor, {frames("TPE3")}},
        {VQTagKey_Ensemble, {user("ENSEMBLE")}},
        {VQTagKey_Choir, {user("CHOIR")}},
        {VQTagKey_Orchestra, {user("ORCHESTRA")}},
        {VQTagKey_Instrument, {user("INSTRUMENT")}},
        {VQTagKey_ClassicalNickname, {user("CLASSICAL_NICKNAME")}},
        {VQTagKey_ClassicalCatalog, {user("CLASSICAL_CATALOG")}},
        {VQTagKey_Movement, {frame("MVNM")}},
        {VQTagKey_Part, {user("PART")}},
        {VQTagKey_PartType, {user("PART_TYPE")}},
        {VQTagKey_PartNumber, {user("PARTNUMBER")}},
        {VQTagKey_Work, {frames("TIT1"), users("WORK")}},
        {VQTagKey_WorkType, {user("WORK_TYPE")}},
        {VQTagKey_WorkOverall, {user("OVERALL_WORK")}},
        {VQTagKey_Opus, {user("OPUS")}},
        {VQTagKey_Ranking, {user("RANKING")}},
        {VQTagKey_SortChoir, {user("CHOIR_SORT")}},
        {VQTagKey_SortComposer, {frame("TSOC")}},
        {VQTagKey_SortConductor, {user("CONDUCTOR_SORT")}},
        {VQTagKey_SortEnsemble, {user("ENSEMBLE_SORT")}},
        {VQTagKey_SortOrchestra, {user("ORCHESTRA_SORT")}},
        {VQTagKey_SortPerformer, {user("PERFORMER_NAME_SORT")}},
        {VQTagKey_EnergyLevel, {user("EnergyLevel")}},
        {VQTagKey_Tags, {users("TAGS")}},
        {VQTagKey_ISRC, {frame("TSRC")}},
        {VQTagKey_Label, {frame("TPUB")}},
        {VQTagKey_AmazonId, {user("ASIN")}},
        {VQTagKey_BarCode, {user("BARCODE")}},
        {VQTagKey_Media, {frame("TMED")}},
        {VQTagKey_Lyricist, {frames("TEXT")}},
        {VQTagKey_Remixer, {frames("TPE4")}},
        {VQTagKey_SortTitle, {frame("TSOT")}},
        {VQTagKey_SortArtist, {frame("TSOP")}},
        {VQTagKey_SortAlbumArtist, {frame("TSO2")}},
        {VQTagKey_SortAlbum, {frame("TSOA")}},
        {VQTagKey_SortArranger, {user("ARRANGER_SORT")}},
        {VQTagKey_SortLyricist, {user("LYRICIST_SORT")}},
        {VQTagKey_Mood, {frames("TMOO")}},
        {VQTagKey_PodcastCategory, {frames("TCAT")}},
        {VQTagKey_PodcastId, {frame("TGID")}},
        {VQTagKey_PodcastDescription, {frame("TDES")}},
        {VQTagKey_PodcastURL, {frame("WFED")}},
        {VQTagKey_CatalogNumber, {user("CATALOGNUMBER")}},
        {VQTagKey_OriginalArtist, {frame("TOPE")}},
        {VQTagKey_OriginalLyricist, {frame("TOLY")}},
        {VQTagKey_RadioStationName, {frame("TRSN")}},
        {VQTagKey_EncodedBy, {frame("TENC"), frame("TSSE"), user("HANDLER_NAME")}},
        {VQTagKey_Advisory, {user("RATING")}},
        {VQTagKey_TrackSubtitle, {frame("TIT3")}},
        {VQTagKey_DiscSubtitle, {frame("TSST")}},
    };
    return *table;
}

// In the order in which readReleaseDate tries them; a write goes to all of them.
constexpr const char* releaseDateFrames[] = {"TDRL", "TDOR", "TORY", "TRDA", "TDAT"};

// Frames

// Unlike the tag's own list, this makes no entry for every name that is asked for.
const FrameList& framesOf(const Tag& tag, const ByteVector& id) {
    // One shared empty list, so that a reference can be returned for a missing id too. Otherwise
    // the reference is to the tag's own list, which changes as frames are added or removed.
    static const auto* none = new FrameList;
    const auto it = tag.frameListMap().find(id);
    return it == tag.frameListMap().end() ? *none : it->second;
}

// Leaves the first `keep` frames of that id and deletes the rest; with fewer frames than that,
// nothing happens.
void removeFrames(Tag& tag, const ByteVector& id, std::size_t keep = 0) {
    // A copy, because removeFrame takes entries out of the tag's list while this loop walks it.
    const FrameList all = framesOf(tag, id);
    auto it = all.begin();
    for (; it != all.end() && keep > 0; --keep) ++it;
    for (; it != all.end(); ++it) tag.removeFrame(*it);
}

// Looks at the first frame alone: null if there is none, but also if that one is of another class,
// even where a later one would fit.
template <typename FrameType>
FrameType* firstFrame(const Tag& tag, const ByteVector& id) {
    const FrameList& all = framesOf(tag, id);
    return all.isEmpty() ? nullptr : dynamic_cast<FrameType*>(all.front());
}

// The tag owns the frame from here on. The reference keeps the concrete type, so that the caller
// can go on to fill it.
template <typename FrameType>
FrameType& addFrame(Tag& tag, FrameType* frame) {
    tag.addFrame(frame);
    return *frame;
}

// The values behind the description of a user text; all of them of any other frame.
StringList valuesOf(const TextIdentificationFrame& frame) {
    StringList values = frame.fieldList();
    if (frame.frameID() == "TXXX" && !values.isEmpty()) values.erase(values.begin());
    return values;
}

// Empty values add no blank: "A", "" and "B" become "A B".
String joinWithBlanks(const StringList& values) {
    String text;
    for (const String& value : values) {
        if (!text.isEmpty() && !value.isEmpty()) text += " ";
        text += value;
    }
    return text;
}

String firstValue(const StringList& values) {
    const auto it =
        std::find_if(values.begin(), values.end(), [](const String& value) { return !value.isEmpty(); });
    return it == values.end() ? String() : *it;
}

// Descriptions are compared exactly, including case, so "Work" is not found as "WORK". The first
// match counts.
UserTextIdentificationFrame* findUserText(const Tag& tag, const String& description) {
    for (Frame* frame : framesOf(tag, "TXXX")) {
        auto* text = dynamic_cast<UserTextIdentificationFrame*>(frame);
        if (text && text->description() == description) return text;
    }
    return nullptr;
}

const TextIdentificationFrame* findTextFrame(const Tag& tag, const Source& source) {
    return source.description.isEmpty() ? firstFrame<TextIdentificationFrame>(tag, source.id)
                                        : findUserText(tag, source.description);
}

// A missing frame reads as empty. With a single value expected, a plain frame that holds "A" and
// "B" gives "A B", but a TXXX frame with the same values gives "A".
String readSource(const Tag& tag, const Source& source) {
    const TextIdentificationFrame* frame = findTextFrame(tag, source);
    if (!frame) return {};
    const StringList values = valuesOf(*frame);
    if (source.hasManyValues) return VQTagLibStringListJoin(values);
    return source.description.isEmpty() ? joinWithBlanks(values) : firstValue(values);
}

// Leaves exactly one frame of the id with these values, or none if the list is empty. An existing
// text frame is reused.
void writeTextFrame(Tag& tag, const ByteVector& id, const StringList& values) {
    removeFrames(tag, id, values.isEmpty() ? 0 : 1);
    if (values.isEmpty()) return;
    auto* frame = firstFrame<TextIdentificationFrame>(tag, id);
    if (!frame) {
        // The one frame that was kept may be of another class, such as a stored frame. It has to
        // go, or it would stay in front of the new one and firstFrame would not find the text.
        removeFrames(tag, id);
        // Latin-1 is only a start; setTextEncodings picks the final encoding.
        frame = &addFrame(tag, new TextIdentificationFrame(id, String::Latin1));
    }
    frame->setText(values);
}

// There should be one of each name. Where there are more, other programs read the last one.
void removeUserTexts(Tag& tag, const String& description, const Frame* kept) {
    const FrameList all = framesOf(tag, "TXXX");
    for (Frame* frame : all) {
        const auto* text = dynamic_cast<const UserTextIdentificationFrame*>(frame);
        if (text && frame != kept && text->description() == description) tag.removeFrame(frame);
    }
}

void writeUserText(Tag& tag, const String& description, const StringList& values) {
    // No values means no frame to keep, so the next line removes each one with this description.
    UserTextIdentificationFrame* frame = values.isEmpty() ? nullptr : findUserText(tag, description);
    removeUserTexts(tag, description, frame);
    if (values.isEmpty()) return;
    if (!frame) {
        frame = &addFrame(tag, new UserTextIdentificationFrame(String::Latin1));
        frame->setDescription(description);
    }
    // Replaces the values only; TagLib keeps the description as the first field of the frame.
    frame->setText(values);
}

// An empty single value leaves the list empty, which both writers take as an order to remove the
// frame. This is how a field is cleared.
void writeSource(Tag& tag, const Source& source, const String& value) {
    StringList values;
    if (source.hasManyValues)
        values = VQTagLibStringSplit(value);
    else if (!value.isEmpty())
        values.append(value);
    source.description.isEmpty() ? writeTextFrame(tag, source.id, values)
                                 : writeUserText(tag, source.description, values);
}

// Fields with rules of their own

String genreName(const String& value) {
    bool isNumber = false;
    const int number = value.toInt(&isNumber);
    if (!isNumber || number < 0 || number > 255) return value;
    const String name = TagLib::ID3v1::genre(number);
    // A number without a name, such as 200, stays as it is, while 255 gives an empty text.
    return name.isEmpty() && number != 255 ? value : name;
}

// Older tags refer to genres by number, with or without the name behind it: "(17)(51)My own".
void appendGenres(StringList& genres, String value) {
    String name;
    for (int end; value.startsWith("(") && (end = value.find(")")) > 0; value = value.substr(end + 1)) {
        const String reference = value.substr(1, end - 1);
        name = genreName(reference);
        // Not a genre number, as in "(live) Rock": the parentheses belong to the text, so the loop
        // ends and the rest is added whole.
        if (name == reference) break;
        genres.append(name);
    }
    if (value != name) genres.append(value);
}

String readGenre(const Tag& tag) {
    const auto* frame = firstFrame<TextIdentificationFrame>(tag, "TCON");
    if (!frame) return {};
    StringList genres;
    for (const String& value : frame->fieldList()) appendGenres(genres, value);
    // A number without parentheses is looked up only if it is the sole value. In a list of
    // several, "17" remains "17".
    return genres.size() == 1 ? genreName(genres.front()) : VQTagLibStringListJoin(genres);
}

void writeGenre(Tag& tag, const String& value) {
    StringList genres = VQTagLibStringSplit(value);
    // The same rule as in readGenre: a lone number is stored by its name, numbers in a longer list
    // stay.
    if (genres.size() == 1) genres.front() = genreName(genres.front());
    writeTextFrame(tag, "TCON", genres);
}

String readRating(const Tag& tag) {
    const auto* frame = firstFrame<PopularimeterFrame>(tag, "POPM");
    if (!frame) return {};
    const std::string rater = VQTagLibStringToStdString(frame->email());
    // The scale depends on who rated: a stored 100 is the top for the raters listed above, but
    // only 100 of 255 for anybody else. Case does not matter in the comparison.
    const bool isTo100 = std::any_of(std::begin(ratersTo100), std::end(ratersTo100),
                                     [&](std::string_view other) { return VQStrCaseEqual(other, rater); });
    return VQIntFormat(VQRatingToStars(frame->rating(), isTo100 ? 100 : 255));
}

void writeRating(Tag& tag, const String& value) {
    const int rating = VQRatingFromStars(value.toInt(), 255);
    // No stars means no frame rather than a frame with a rating of 0.
    if (rating == 0) return removeFrames(tag, "POPM");
    if (framesOf(tag, "POPM").isEmpty()) tag.addFrame(new PopularimeterFrame);
    auto* frame = firstFrame<PopularimeterFrame>(tag, "POPM");
    if (!frame) return;
    // The name has to change along with the rating: under one of ratersTo100 the new number, which
    // goes up to 255, would be read against 100.
    frame->setEmail(ownRater);
    frame->setCounter(0);
    frame->setRating(rating);
}

// The program writes the number as a text. Others write it in binary.
String readPlayCounter(const Tag& tag) {
    const FrameList& all = framesOf(tag, "PCNT");
    if (all.isEmpty()) return {};
    const auto* stored = dynamic_cast<const VQID3v2StoredFrame*>(all.front());
    if (!stored) return all.front()->toString();
    const ByteVector& bytes = stored->content();
    // The counter is stored with its highest byte first and in varying length, so zeros are put in
    // front to make eight bytes: 01 02 becomes 00 00 00 00 00 00 01 02, which is 258. Longer
    // counters do not fit the type and read as empty.
    return bytes.size() > 8
               ? String()
               : String(VQIntFormat(ByteVector(ByteVector(8 - bytes.size(), '\0') + bytes).toLongLong()));
}

// A language name found for the code wins over the text in LANGUAGE. That text is used if the code
// is unknown or absent, and the bare code only if there is no such text.
String readLanguage(const Tag& tag) {
    const String given = readSource(tag, user("LANGUAGE"));
    String code = readSource(tag, frame("TLAN"));
    if (code.isEmpty()) code = readSource(tag, user("TLAN"));
    const std::string name = VQLanguageNameFromCode(VQTagLibStringToStdString(code));
    if (!name.empty()) return VQTagLibStringFromUTF8(name);
    return given.isEmpty() ? code : given;
}

// The text goes to LANGUAGE as it was given. If no code is found for it, the empty code removes
// both TLAN sources, so that readLanguage falls back to the text and no older code hides it.
void writeLanguage(Tag& tag, const String& value) {
    const String code = VQLanguageCodeFromText(VQTagLibStringToStdString(value));
    writeSource(tag, user("LANGUAGE"), value);
    writeSource(tag, frame("TLAN"), code);
    writeSource(tag, user("TLAN"), code);
}

String readLyrics(const Tag& tag) {
    const FrameList& all = framesOf(tag, "USLT");
    return all.isEmpty() ? String() : all.front()->toString();
}

void writeLyrics(Tag& tag, const String& value) {
    if (value.isEmpty()) return removeFrames(tag, "USLT");
    if (framesOf(tag, "USLT").isEmpty()) tag.addFrame(new UnsynchronizedLyricsFrame(String::UTF8));
    // Changes the first frame alone, the same one that readLyrics reads; further USLT frames keep
    // their text.
    framesOf(tag, "USLT").front()->setText(value);
}

String readMovementNumber(const Tag& tag) {
    const String pair = readSource(tag, frame("MVIN"));
    if (!pair.isEmpty()) return pair;
    // A missing number or total counts as 0 here.
    return VQIntPairFormat(
        {readSource(tag, user("MOVEMENT_NO")).toInt(), readSource(tag, user("MOVEMENT_TOTAL")).toInt()});
}

// MVIN takes the value as it is, while number and total are parsed and stored apart, since
// readMovementNumber accepts either form.
void writeMovementNumber(Tag& tag, const String& value) {
    const VQIntPair pair = VQIntPairParse(VQTagLibStringToStdString(value));
    writeSource(tag, frame("MVIN"), value);
    writeSource(tag, user("MOVEMENT_NO"), VQIntFormat(pair.number));
    writeSource(tag, user("MOVEMENT_TOTAL"), VQIntFormat(pair.total));
}

String readReleaseDate(const Tag& tag) {
    for (const char* id : releaseDateFrames) {
        // A text that does not normalize to a date is passed over, and the next frame gets its
        // turn.
        const std::string date = VQDateNormalize(VQTagLibStringToStdString(readSource(tag, frame(id))));
        if (!date.empty()) return date;
    }
    return {};
}

// People. Since version 2.4 the list is TIPL, before that IPLS; other programs may have left either.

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

StringList readPeople(const Tag& tag, const char* id) {
    const auto* frame = firstFrame<TextIdentificationFrame>(tag, id);
    return frame ? frame->fieldList() : StringList();
}

// The list that suits the tag's version is asked first, the other one only if that has nobody for
// the role.
String readPerson(const Tag& tag, const char* role) {
    const bool is4 = tag.header()->majorVersion() == 4;
    const String person = VQStringListPairGet(readPeople(tag, is4 ? "TIPL" : "IPLS"), role);
    return person.isEmpty() ? VQStringListPairGet(readPeople(tag, is4 ? "IPLS" : "TIPL"), role) : person;
}

void writePerson(Tag& tag, const char* role, const String& person) {
    for (const char* id : {"TIPL", "IPLS"}) {
        StringList people = readPeople(tag, id);
        // A person is set in both lists, and a missing list is created. An empty person takes the
        // role out of the lists that have it; a list that becomes empty loses its frame.
        if (!person.isEmpty())
            VQStringListPairSet(people, role, person);
        else if (!VQStringListPairRemove(people, role))
            continue;
        writeTextFrame(tag, id, people);
    }
}

using People = std::vector<std::pair<String, String>>; // role and person

// Adds what is new. Where both lists name somebody for a role, the first one in `more` is an older version of
// the first one here.
void mergePeople(People& people, const StringList& more) {
    const People before = people;
    // Roles are compared without regard to case, whereas the test for a pair that is already there
    // is exact.
    const auto hasRole = [](const People& list, const String& role) {
        return std::any_of(list.begin(), list.end(),
                           [&](const auto& pair) { return pair.first.upper() == role.upper(); });
    };
    People seen;
    // Fields come in pairs of role and person; an odd one at the end is ignored.
    for (auto it = more.begin(); it != more.end() && std::next(it) != more.end(); std::advance(it, 2)) {
        const std::pair<String, String> pair(*it, *std::next(it));
        if (pair.first.isEmpty() || pair.second.isEmpty()) continue;
        const bool isOlderVersion = !hasRole(seen, pair.first) && hasRole(before, pair.first);
        seen.push_back(pair);
        if (!isOlderVersion && std::find(people.begin(), people.end(), pair) == people.end())
            people.push_back(pair);
    }
}

void updatePeopleFrames(Tag& tag) {
    const bool is3 = tag.header()->majorVersion() == 3;
    const StringList musicians = readPeople(tag, "TMCL"), involved = readPeople(tag, "TIPL"),
                     old = readPeople(tag, "IPLS");
    // Nothing to convert: the tag has no list that belongs to the other version. A version other
    // than 2.3 is treated like 2.4.
    if (is3 ? musicians.isEmpty() && involved.isEmpty() : old.isEmpty()) return;

    // The order matters: the 2.4 lists go in first, so that their names prevail over those in
    // IPLS.
    People people;
    mergePeople(people, musicians);
    // mergePeople only appends, so the musicians stay in front. For 2.4 they first keep their own
    // entries in IPLS from being added and are then cut off: with two musicians and three others,
    // TIPL gets the three, while TMCL stays untouched.
    const std::size_t musicianCount = people.size();
    mergePeople(people, involved);
    mergePeople(people, old);
    // Version 2.4 has a list of their own for the musicians.
    if (!is3) people.erase(people.begin(), people.begin() + musicianCount);

    StringList fields;
    for (const auto& [role, person] : people) fields.append(role).append(person);
    writeTextFrame(tag, is3 ? "IPLS" : "TIPL", fields);
    if (!is3) removeFrames(tag, "IPLS");
}

// Comments

// Other programs keep data in comments, of which the user knows nothing.
bool isUsersComment(const CommentsFrame& comment) {
    // Covers descriptions such as "iTunNORM", in any case.
    if (comment.description().upper().startsWith("ITUN")) return false;
    const std::string language = VQTagLibStringToStdString(String(comment.language()));
    // No language or "xxx" is accepted; any other has to be one that VQLanguageCodeFromText knows.
    return language.empty() || VQStrCaseEqual(language, "xxx") || !VQLanguageCodeFromText(language).empty();
}

// The vector is separate from the tag's list, so callers may remove frames while they walk it. The
// comments themselves still belong to the tag.
std::vector<CommentsFrame*> usersComments(const Tag& tag) {
    std::vector<CommentsFrame*> comments;
    for (Frame* frame : framesOf(tag, "COMM")) {
        auto* comment = dynamic_cast<CommentsFrame*>(frame);
        if (comment && isUsersComment(*comment)) comments.push_back(comment);
    }
    return comments;
}

// The last comment with a text wins.
String readComment(const Tag& tag) {
    String text;
    for (const CommentsFrame* comment : usersComments(tag))
        if (!comment->text().isEmpty()) text = comment->text();
    return text;
}

// Of comments with the same language and description, ignoring case, the first one stays. Their
// texts are not compared, because writeComment then gives the same value to all that are left.
void removeDoubledComments(Tag& tag) {
    std::vector<std::pair<String, String>> seen;
    for (CommentsFrame* comment : usersComments(tag)) {
        const std::pair<String, String> name(String(comment->language()).upper(),
                                             comment->description().upper());
        if (std::find(seen.begin(), seen.end(), name) == seen.end())
            seen.push_back(name);
        else
            tag.removeFrame(comment);
    }
}

void writeComment(Tag& tag, const String& value) {
    if (value.isEmpty()) return removeFrames(tag, "COMM");
    removeDoubledComments(tag);
    // If no user's comment has an empty description, or there is none at all, a plain one is added
    // next to those that were changed.
    bool hasPlainComment = false;
    for (CommentsFrame* comment : usersComments(tag)) {
        comment->setText(value);
        hasPlainComment |= comment->description().isEmpty();
    }
    if (hasPlainComment) return;
    auto& comment = addFrame(tag, new CommentsFrame(String::Latin1));
    comment.setLanguage("eng");
    comment.setText(value);
}

// Saving

// Latin-1 is read as UTF-8 where it can be: a few texts would come back as others.
bool isSafeInLatin1(const String& text) {
    const auto isASCII = [](wchar_t c) { return c < 128; };
    // The two characters U+00C3 and U+00A9 would be stored as the bytes C3 A9, which read as UTF-8
    // are a single "é", so such a text is not safe. Texts beyond Latin-1 pass, since TagLib does
    // not write them in it.
    return std::all_of(text.begin(), text.end(), isASCII) || !text.isLatin1() ||
           VQTagTextDecode(text.data(String::Latin1)) == text;
}

// Version 2.3 knows no UTF-8. TagLib takes a wider encoding by itself where Latin-1 does not suffice.
void setTextEncodings(const Tag& tag) {
    const bool is3 = tag.header()->majorVersion() == 3;
    // Generic because TagLib declares setTextEncoding in each of these classes and not in Frame. A
    // single unsafe text moves the whole frame to UTF-8.
    const auto setEncoding = [&](auto* frame, const StringList& texts) {
        const bool isSafe = std::all_of(texts.begin(), texts.end(), isSafeInLatin1);
        frame->setTextEncoding(is3 ? String::UTF16 : isSafe ? String::Latin1 : String::UTF8);
    };
    for (Frame* frame : tag.frameList()) {
        if (auto* text = dynamic_cast<TextIdentificationFrame*>(frame))
            setEncoding(text, text->fieldList());
        else if (auto* comment = dynamic_cast<CommentsFrame*>(frame))
            setEncoding(comment, StringList(comment->description()).append(comment->text()));
        else if (auto* lyrics = dynamic_cast<UnsynchronizedLyricsFrame*>(frame))
            setEncoding(lyrics, StringList(lyrics->description()).append(lyrics->text()));
        else if (auto* picture = dynamic_cast<AttachedPictureFrame*>(frame))
            setEncoding(picture, picture->description());
    }
}

void removeEmptyTextFrames(Tag& tag) {
    // A copy of the tag's own list would delete the frames a second time.
    const std::vector<Frame*> all(tag.frameList().begin(), tag.frameList().end());
    for (Frame* frame : all) {
        const auto* text = dynamic_cast<const TextIdentificationFrame*>(frame);
        // The description of a TXXX frame is among its fields, so a frame with a description but
        // no value stays.
        if (text && firstValue(text->fieldList()).isEmpty()) tag.removeFrame(frame);
    }
}

bool isTagChunk(const VQRIFFChunks::Chunk& chunk) {
    return chunk.id == "ID3 " || chunk.id == "id3 ";
}

const Mapping* findMapping(VQTagKey key) {
    // The search gives the first row that is not below the key, which may be the row of a higher
    // key or the end; hence the check that follows.
    const auto mapping =
        std::lower_bound(mappings().begin(), mappings().end(), key,
                         [](const Mapping& row, VQTagKey wanted) { return row.key < wanted; });
    return mapping != mappings().end() && mapping->key == key ? &*mapping : nullptr;
}

String readMapping(const Tag& tag, const Mapping& mapping) {
    for (const Source& source : mapping.sources) {
        const String text = readSource(tag, source);
        // The first source with any text decides, even if that text turns out not to be a number.
        if (text.isEmpty()) continue;
        switch (mapping.form) {
            case Form::Text:
                return text;
            case Form::Number:
                return VQIntFormat(VQIntParse(VQTagLibStringToStdString(text)));
            case Form::Decimal:
                return VQDoubleFormat(VQDoubleParse(VQTagLibStringToStdString(text)));
        }
    }
    return {};
}

} // namespace

// Keys that nothing here handles read as empty, just like fields that are absent.
String VQID3v2TagRead(const Tag& tag, VQTagKey key) {
    if (const Mapping* mapping = findMapping(key)) return readMapping(tag, *mapping);
    if (const char* role = peopleRole(key)) return readPerson(tag, role);
    switch (key) {
        case VQTagKey_Genre:
            return readGenre(tag);
        case VQTagKey_Comment:
            return readComment(tag);
        case VQTagKey_Rating:
            return readRating(tag);
        case VQTagKey_IsPodcast:
            return framesOf(tag, "PCST").isEmpty() ? "" : "1";
        case VQTagKey_Language:
            return readLanguage(tag);
        case VQTagKey_Lyrics:
            return readLyrics(tag);
        case VQTagKey_MovementNumber:
            return readMovementNumber(tag);
        case VQTagKey_PlayCounter:
            return readPlayCounter(tag);
        case VQTagKey_ReleaseDate:
            return readReleaseDate(tag);
        default:
            return {};
    }
}

void VQID3v2TagWrite(Tag& tag, VQTagKey key, const String& text) {
    String value = VQTagValueNormalize(text, key);
    // This has to come before the lookup, as the year has a row in the table and would otherwise
    // be stored unreduced.
    if (key == VQTagKey_Year) value = VQIntFormat(VQIntParse(VQTagLibStringToStdString(value)));
    if (const Mapping* mapping = findMapping(key)) {
        // All sources are written, even to clear them: if only TDRC were emptied, the year in TYER
        // would show up at the next read.
        for (const Source& source : mapping->sources) writeSource(tag, source, value);
        return;
    }
    if (const char* role = peopleRole(key)) return writePerson(tag, role, value);
    switch (key) {
        case VQTagKey_Genre:
            return writeGenre(tag, value);
        case VQTagKey_Comment:
            return writeComment(tag, value);
        case VQTagKey_Rating:
            return writeRating(tag, value);
        case VQTagKey_IsPodcast:
            if (value.isEmpty()) return removeFrames(tag, "PCST");
            // The mere presence of the frame is the value, so one is enough.
            if (framesOf(tag, "PCST").isEmpty()) tag.addFrame(new PodcastFrame);
            return;
        case VQTagKey_Language:
            return writeLanguage(tag, value);
        case VQTagKey_Lyrics:
            return writeLyrics(tag, value);
        case VQTagKey_MovementNumber:
            return writeMovementNumber(tag, value);
        case VQTagKey_PlayCounter:
            // A binary counter is not a text frame, so writeTextFrame replaces it with a text
            // under the same id.
            return writeSource(tag, frame("PCNT"), value);
        case VQTagKey_ReleaseDate:
            for (const char* id : releaseDateFrames) writeSource(tag, frame(id), value);
            return;
        default:
            return;
    }
}

// Counts frames by id alone, so it can be true where VQID3v2EnumeratePictures has nothing to show.
bool VQID3v2HasPicture(const Tag& tag) {
    return !framesOf(tag, "APIC").isEmpty();
}

void VQID3v2EnumeratePictures(const Tag& tag, const VQTagLibPropertyFile::ImageVisitor& visitor) {
    for (const Frame* frame : framesOf(tag, "APIC")) {
        const auto* picture = dynamic_cast<const AttachedPictureFrame*>(frame);
        if (!picture) continue;
        const ByteVector data = picture->picture();
        VQTagLibPropertyImageAttributes attributes;
        attributes.type = picture->type();
        // The type comes from the data itself, whatever the frame claims.
        attributes.mimeType = VQImageMimeTypeOfData({data.data(), data.size()});
        attributes.title = VQTagLibStringToStdString(picture->description());
        // Data of an unknown image type is skipped; the visitor ends the walk by returning false.
        if (!attributes.mimeType.empty() && !visitor(data, attributes)) return;
    }
}

// Empty data removes all pictures. Data of an unknown image type is refused with false before
// anything in the tag has changed.
bool VQID3v2PictureSet(Tag& tag, const ByteVector& data, const VQTagLibPropertyImageAttributes* attributes) {
    if (data.isEmpty()) {
        removeFrames(tag, "APIC");
        return true;
    }
    const std::string mimeType = VQImageMimeTypeOfData({data.data(), data.size()});
    if (mimeType.empty()) return false;

    // The first picture is replaced in place, and any others stay.
    const FrameList& all = framesOf(tag, "APIC");
    const auto it = std::find_if(all.begin(), all.end(),
                                 [](Frame* frame) { return dynamic_cast<AttachedPictureFrame*>(frame); });
    auto& picture =
        it == all.end() ? addFrame(tag, new AttachedPictureFrame) : static_cast<AttachedPictureFrame&>(**it);
    picture.setMimeType(mimeType);
    picture.setPicture(data);
    // Without attributes an existing picture keeps its title and type.
    if (attributes) {
        picture.setDescription(VQTagLibStringFromUTF8(attributes->title));
        picture.setType(AttachedPictureFrame::Type(attributes->type));
    }
    return true;
}

// An empty tag has no version and gives 0.
std::uint32_t VQID3v2VersionFlags(const Tag& tag) {
    if (tag.isEmpty()) return 0;
    switch (tag.header()->majorVersion()) {
        case 2:
            return VQTagFormat_ID3v22;
        case 3:
            return VQTagFormat_ID3v23;
        case 4:
            return VQTagFormat_ID3v24;
        default:
            return VQTagFormat_ID3v2Other;
    }
}

// An empty tag counts as 0 here, so it differs from whatever version is to be written.
bool VQID3v2ChangesVersion(const Tag& tag, std::uint32_t saveFlags) {
    const std::uint32_t written = VQTagFormatFlagsWithID3v2(saveFlags) & VQTagFormat_ID3v2Written;
    return VQID3v2VersionFlags(tag) != written;
}

void VQID3v2PrepareForSave(Tag& tag, std::uint32_t& flags) {
    // The version comes first because the next two steps read it from the header. Without a
    // written version in the flags, the tag keeps its own.
    if (flags & VQTagFormat_ID3v2Written) tag.header()->setMajorVersion(unsigned(VQID3v2VersionOf(flags)));
    // Before the encodings are set, as this can add a frame that still has the initial Latin-1.
    updatePeopleFrames(tag);
    setTextEncodings(tag);
    removeEmptyTextFrames(tag);
    // Tested last, since the step before may have removed the final frame. The cleared bits tell
    // the caller that there is no ID3v2 tag to write.
    if (tag.isEmpty()) flags &= ~VQTagFormat_ID3v2Written;
}

// The first tag chunk that can be parsed wins; one that fails is passed over for the next. The
// result is never null: without a readable chunk it is an empty tag.
std::unique_ptr<Tag> VQID3v2ReadChunk(const VQRIFFChunks& file) {
    for (const VQRIFFChunks::Chunk& chunk : file.chunks())
        if (isTagChunk(chunk))
            if (auto tag = VQID3v2Parse(file.stream(), chunk.start, chunk.start + chunk.size)) return tag;
    return std::make_unique<Tag>();
}

void VQID3v2WriteChunk(VQRIFFChunks& file, const Tag& tag, VQID3v2Version version, long fileLength) {
    const auto it = std::find_if(file.chunks().begin(), file.chunks().end(), isTagChunk);
    // The size of the first tag chunk, or 0 if the file has none, handed to the renderer together
    // with the file length.
    const long oldSize = it == file.chunks().end() ? 0 : it->size;
    // An empty tag is not rendered but passed on as empty data.
    file.replace(isTagChunk, "ID3 ",
                 tag.isEmpty() ? ByteVector() : VQID3v2Render(tag, version, oldSize, fileLength));
}
