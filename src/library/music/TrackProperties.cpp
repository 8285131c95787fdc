/*
 * Converts between the properties of a library track and the texts of a song's tags, row by row
 * through one table whose type picks the rule. tagText() makes a text from the properties,
 * newValue() finds what a text changes in them. Both get the name of the media kind and the stars
 * from the same two functions, so a value that already reads the same is left alone.
 */
#include "music/TrackProperties.h"

#include <algorithm>

#include "music/TrackDatabase.h"
#include "tags/TagText.h"
#include "text/TextRepair.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

using Row = VQTagLibTunesTrackPropertyRecord;

constexpr int ratingOfStar = 20;

constexpr QLatin1StringView yes = "Y"_L1, musicName = "Music"_L1, videoName = "Music Video"_L1;

QString textOf(const TagDictionary& tags, std::string_view key) {
    const auto found = tags.find(key);
    return found == tags.end() ? QString() : QString::fromStdString(found->second);
}

QString property(const Row& row) {
    return QString::fromLatin1(row.tunesPropertyName);
}

bool isMusic(const QVariantMap& properties) {
    return VQScriptingBridgeiTunesMediaKindName(properties) == musicName;
}

QString tagText(const Row& row, const QVariantMap& properties) {
    const QVariant value = properties.value(property(row));
    const auto text = [&](const QString& name) { return properties.value(name).toString(); };
    switch (row.type) {
        case VQTunesTrackPropertyTypeText:
            return value.toString();
        case VQTunesTrackPropertyTypeInteger:
            // The row sets the limit: a tempo of 19 or a year of 0 gives no text, a tempo of 20
            // does.
            return value.toInt() >= row.smallest ? QString::number(value.toInt()) : QString();
        case VQTunesTrackPropertyTypeCompilation:
            return value.toInt() > 0 ? QString(yes) : QString();
        case VQTunesTrackPropertyTypeMediaKind:
            return VQScriptingBridgeiTunesMediaKindName(properties);
        case VQTunesTrackPropertyTypeRating:
            return VQScriptingBridgeiTunesRating(properties);
        case VQTunesTrackPropertyTypeComment:
            // The first that has text wins, the comment itself before the two descriptions.
            for (const QString& name : {property(row), u"objectDescription"_s, u"longDescription"_s})
                if (const QString comment = text(name); !comment.isEmpty()) return comment;
            return {};
        case VQTunesTrackPropertyTypeClassical:
            // Worked out rather than looked up: a piece of music counts when it has both a name
            // and a number for its movement.
            return isMusic(properties) && !text(u"movement"_s).isEmpty() &&
                           properties.value(u"movementNumber"_s).toInt() != 0
                       ? QString(yes)
                       : QString();
        case VQTunesTrackPropertyTypeWork:
            return isMusic(properties) ? value.toString() : QString();
        case VQTunesTrackPropertyTypePodcast:
        case VQTunesTrackPropertyTypeReleaseDate:
            break;
    }
    return {};
}

// What the property becomes; nothing when it stays.
std::optional<QVariant> newValue(const Row& row, const QVariantMap& properties, const TagDictionary& tags) {
    const QVariant old = properties.value(property(row));
    const QString text = textOf(tags, row.tagLibPropertyName);
    const int number = int(parseInt(text.toStdString()));
    // Nothing for an equal value keeps it out of the changes.
    const auto unlessSame = [](const auto& was, const auto& is) {
        return was == is ? std::nullopt : std::optional<QVariant>(is);
    };
    switch (row.type) {
        case VQTunesTrackPropertyTypeText:
        case VQTunesTrackPropertyTypeComment:
        case VQTunesTrackPropertyTypeWork:
            // A missing property equals an empty text, so only a property that has text is
            // cleared.
            return unlessSame(old.toString(), text);
        case VQTunesTrackPropertyTypeInteger:
            // Too small a number, such as a year of 0, leaves the old one in place.
            return number >= row.smallest ? unlessSame(old.toInt(), number) : std::nullopt;
        case VQTunesTrackPropertyTypeCompilation:
            // Both sides are brought to 0 or 1 before they are compared, and a missing property
            // counts as 0.
            return unlessSame(int(old.toInt() != 0), int(!text.isEmpty()));
        case VQTunesTrackPropertyTypeMediaKind: {
            const bool isPodcast = !textOf(tags, "isPodcast").isEmpty();
            // An unknown kind has an empty name, so it survives a song without this text. A music
            // video does not: its name differs from the empty text, and it becomes music.
            if (!isPodcast && text == VQScriptingBridgeiTunesMediaKindName(properties)) return std::nullopt;
            const bool isVideo = !isPodcast && text.compare(videoName, Qt::CaseInsensitive) == 0;
            return unlessSame(old.toUInt(), quint32(isVideo ? MediaKindMusicVideo : MediaKindMusic));
        }
        case VQTunesTrackPropertyTypeRating:
            // Compares stars, not points: a rating of 70 shows as "3", and the text "3" keeps it
            // at 70 instead of lowering it to 60. Another text is limited to five stars, so "9"
            // gives 100.
            if (text == VQScriptingBridgeiTunesRating(properties)) return std::nullopt;
            return std::clamp(number, 0, 5) * ratingOfStar;
        case VQTunesTrackPropertyTypePodcast:
        case VQTunesTrackPropertyTypeClassical:
        case VQTunesTrackPropertyTypeReleaseDate:
            break;
    }
    return std::nullopt;
}

} // namespace

// Built at the first call and never destroyed, so the reference stays good until the program ends.
const std::vector<std::string>& VQTagLibTunesTrackPropertyRecord::propertyNames() {
    static const auto& names = *[] {
        auto* all = new std::vector<std::string>;
        for (const Row& row : trackPropertyTable) all->emplace_back(row.tagLibPropertyName);
        return all;
    }();
    return names;
}

TagDictionary textsOf(const Song& song) {
    TagDictionary texts;
    song.visitTexts([&](Field field, const QString& text) { texts[field] = text.toStdString(); });
    return texts;
}

std::optional<TagDictionary> VQTunesTrackToTagDictionary(const QVariantMap& properties) {
    if (properties.isEmpty()) return std::nullopt;
    TagDictionary tags;
    // Where two rows share a tag name the later one wins; in this table such rows read the same
    // property.
    for (const Row& row : trackPropertyTable)
        if (const QString text = tagText(row, properties); !text.isEmpty())
            tags.insert_or_assign(row.tagLibPropertyName, text.toStdString());
    return tags;
}

QVariantMap VQTunesTrackApplyTags(const QVariantMap& properties, const TagDictionary& tags) {
    constexpr TagName genre = "genre";
    TagDictionary written = tags;
    // Done in a copy, as the caller's tags stay as they are. A song without a genre gets an empty
    // entry, which newValue() treats like a missing one.
    written[genre] = VQNSStringFirstValue(textOf(tags, genre)).toStdString();
    QVariantMap changes;
    // Several rows may name one property, but "isPodcast" and "isClassical" never give a value, so
    // they cannot override what "media" and "work" have set.
    for (const Row& row : trackPropertyTable)
        if (const auto value = newValue(row, properties, written)) changes.insert(property(row), *value);
    return changes;
}

QString VQScriptingBridgeiTunesMediaKindName(const QVariantMap& properties) {
    // A track without this property counts as music.
    const quint32 kind = properties.value(u"mediaKind"_s, quint32(MediaKindMusic)).toUInt();
    return kind == MediaKindMusic        ? QString(musicName)
           : kind == MediaKindMusicVideo ? QString(videoName)
                                         : QString();
}

// Whole stars only: 70 points give 3, and 10 give none, or 1 if the track is disliked. A loved
// track with 40 points still has 5, since its points are not looked at.
QString VQScriptingBridgeiTunesRating(const QVariantMap& properties) {
    const auto isSet = [&](const QString& name) { return properties.value(name).toBool(); };
    int stars = isSet(u"loved"_s) ? 5 : properties.value(u"rating"_s).toInt() / ratingOfStar;
    if (stars == 0 && isSet(u"disliked"_s)) stars = 1;
    return stars > 0 ? QString::number(stars) : QString();
}

} // namespace lorimel
