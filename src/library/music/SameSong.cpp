/*
 * Boils a song down to a few traits and compares two such sets. A file's tags and the properties a
 * library remembers both pass through of(), so the two give comparable values. The names decide
 * first, and numbers only count where both sides know them.
 */
#include "music/SameSong.h"

#include <cstdlib>

#include "files/Path.h"
#include "filetypes/AudioFormat.h"
#include "music/TrackProperties.h"
#include "text/Characters.h"
#include "text/Codecs.h"

using namespace Qt::StringLiterals;

namespace lorimel {

SongTraits SongTraits::of(const std::string& path, const SongTags& tags) {
    const auto number = [&](TagName name) { return numberAtStart(trimBlanks(valueOf(tags.texts, name))); };
    return {.names = VQScriptingBridgeiTunesTagContentDigest(path, tags.texts),
            .disc = number("discNumber"),
            .place = number("trackNumber"),
            .size = tags.file.size,
            .length = tags.length};
}

SongTraits SongTraits::remembered(const std::string& path, const QVariantMap& properties) {
    SongTags tags;
    tags.texts = VQTunesTrackToTagDictionary(properties).value_or(TagDictionary());
    tags.file.size = properties[u"fileSize"_s].toLongLong();
    tags.length = properties[u"duration"_s].toLongLong();
    // A song without properties gets an empty dictionary above, hence no title and empty names,
    // and sameness() then answers None.
    return of(path, tags);
}

// Each number counts against a match only if both are above 0. Lengths of 200'000 and 202'500
// differ by less than the limit and leave it at Likely, unless the sizes are equal; 204'000 gives
// None.
Sameness sameness(const SongTraits& a, const SongTraits& b) {
    constexpr qint64 longestDifference = 3'000;
    const auto differ = [](qint64 one, qint64 other, qint64 allowed = 0) {
        return one > 0 && other > 0 && std::abs(one - other) > allowed;
    };
    const auto areEqual = [](qint64 one, qint64 other) { return one > 0 && one == other; };
    if (a.names.empty() || a.names != b.names || differ(a.disc, b.disc) || differ(a.place, b.place) ||
        differ(a.length, b.length, longestDifference))
        return Sameness::None;
    return areEqual(a.size, b.size) || areEqual(a.length, b.length) ? Sameness::Sure : Sameness::Likely;
}

std::string VQScriptingBridgeiTunesTagContentDigest(const std::string& path, const TagDictionary& tags) {
    constexpr std::size_t longest = 31;
    const auto value = [&](std::string_view key) {
        const auto found = tags.find(key);
        return found == tags.end() ? QString() : QString::fromStdString(found->second).toUpper();
    };
    if (value("title").isEmpty()) return {};
    const QString artist = value("artist").isEmpty() ? value("albumArtist") : value("artist");
    const std::string extension = VQFileExt::GetLowerExtension(path);

    // Up to 31 bytes the text stays readable, beyond that its digest stands for it. With a
    // one-digit format, a three-byte extension and "C", 17 bytes are taken, which leaves 14 for
    // title, album and artist.
    std::string text = std::to_string(VQAudioFormatOfFile(path, extension)) + "\t\n" + extension + "\t\n";
    for (const QString& part :
         {value("title"), value("album"), artist, value("isCompilation").isEmpty() ? u"C"_s : QString()})
        text += part.toStdString() + "\t\n";
    return text.size() > longest ? VQMD5HexDigest(text) : text;
}

} // namespace lorimel
