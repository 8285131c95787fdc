#include <pwd.h>

#include <QHash>
#include <QStringList>
#include <mutex>
#include <span>

#include "files/Path.h"
#include "songs/FieldTexts.h"
#include "songs/SongData.h"
#include "tags/TagText.h"
#include "text/Dates.h"
#include "text/Unicode.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// Facts that nobody edits, and the numbers that a table sorts by.

namespace {

QString asText(const std::string& utf8) {
    return QString::fromStdString(utf8);
}

QString ownerName(std::optional<unsigned> owner) {
    if (!owner) return {};
    static thread_local QHash<unsigned, QString> names;
    const auto known = names.constFind(*owner);
    if (known != names.constEnd()) return *known;
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    const passwd* account = getpwuid(*owner);
    return *names.insert(*owner, account ? QString::fromLocal8Bit(account->pw_name) : QString());
}

QString numberOrDash(int number) {
    return number ? QString::number(number) : u"-"_s;
}

QString channelsText(const VQAudioPropertiesInfo& audio) {
    if (!audio.channels) return u"-"_s;
    thread_local std::pair<std::string, QString> last; // most songs have the same
    if (last.first != audio.channelsText)
        last = {audio.channelsText, asText(VQStringCapitalizeWords(audio.channelsText))};
    return last.second;
}

// Mono, then stereo, then the rest, and within those by name.
int channelsSortValue(const VQAudioPropertiesInfo& audio) {
    const QString name = asText(audio.channelsText);
    return audio.channels * 256 + (name.isEmpty() ? 0 : name.front().toUpper().unicode());
}

// Nothing that can be heard lasts 0:00:00.
QString durationText(const VQAudioPropertiesInfo& audio) {
    if (audio.duration == 0) return u"-"_s;
    const bool isShort = audio.duration >= 500 && audio.duration < 1000;
    return asText(VQDurationFormat(isShort ? 1000 : audio.duration));
}

int number(const QString& text) {
    return int(parseInt(text.toStdString()));
}

QStringList textList(const std::vector<std::string>* texts) {
    QStringList list;
    if (texts)
        for (const std::string& each : *texts) list.append(asText(each));
    return list;
}

struct AudioFact {
    const char* key;
    QVariant (*value)(const VQAudioPropertiesInfo&);
};
constexpr AudioFact audioFacts[] = {
    {"frequency", [](const VQAudioPropertiesInfo& a) -> QVariant { return numberOrDash(a.sampleRate); }},
    {"frequencySortValue", [](const VQAudioPropertiesInfo& a) -> QVariant { return a.sampleRate; }},
    {"bitrate", [](const VQAudioPropertiesInfo& a) -> QVariant { return numberOrDash(a.bitRate); }},
    {"bitrateSortValue", [](const VQAudioPropertiesInfo& a) -> QVariant { return a.bitRate; }},
    {"channels", [](const VQAudioPropertiesInfo& a) -> QVariant { return channelsText(a); }},
    {"channelsSortValue", [](const VQAudioPropertiesInfo& a) -> QVariant { return channelsSortValue(a); }},
    {"duration", [](const VQAudioPropertiesInfo& a) -> QVariant { return durationText(a); }},
    {"durationSortValue", [](const VQAudioPropertiesInfo& a) -> QVariant { return a.duration; }},
    {"audioFormat", [](const VQAudioPropertiesInfo& a) -> QVariant { return asText(a.formatText); }},
    {"audioCodec", [](const VQAudioPropertiesInfo& a) -> QVariant { return asText(a.codecText); }},
};

template <typename Row>
QHash<QString, const Row*> hashOf(std::span<const Row> rows) {
    QHash<QString, const Row*> hash;
    for (const Row& row : rows) hash.insert(QString::fromLatin1(row.key), &row);
    return hash;
}

} // namespace

QVariant Song::fact(const QString& name) const {
    struct Fact {
        const char* key;
        QVariant (*value)(const Song& song, const File& file);
    };
    static constexpr Fact facts[] = {
        {"path", [](const Song&, const File& f) -> QVariant { return asText(f.path); }},
        {"pathext",
         [](const Song&, const File& f) -> QVariant {
             return asText(VQFileExt::GetLowerExtension(f.path)).mid(1);
         }},
        {"folder",
         [](const Song&, const File& f) -> QVariant {
             return asText(VQPath::GetFullFileNameFromPath(VQPath::GetFolderFromPath(f.path)));
         }},
        {"size", [](const Song&, const File& f) -> QVariant { return f.size; }},
        {"sizeStr",
         [](const Song&, const File& f) -> QVariant { return asText(VQByteSize::Format(f.size)); }},
        {"ownerAccountName", [](const Song&, const File& f) -> QVariant { return ownerName(f.owner); }},
        {"dateModified", [](const Song&, const File& f) -> QVariant { return f.dateModified; }},
        {"dateModifiedStr",
         [](const Song&, const File& f) -> QVariant { return recordDateText(f.dateModified); }},
        {"dateCreated", [](const Song&, const File& f) -> QVariant { return f.dateCreated; }},
        {"dateCreatedStr",
         [](const Song&, const File& f) -> QVariant { return recordDateText(f.dateCreated); }},
        {"hasAudioProperties", [](const Song& s, const File&) -> QVariant { return s.hasSound(); }},
        {"tagFormatList", [](const Song&, const File& f) -> QVariant { return textList(f.formats); }},

        {"imageSize",
         [](const Song& s, const File&) -> QVariant {
             const VQTagLibArtworkRecord* artwork = s.d->shownArtwork();
             return artwork ? asText(artwork->imageSize()) : QString();
         }},
        {"imageSizeSort",
         [](const Song& s, const File&) -> QVariant {
             const VQTagLibArtworkRecord* artwork = s.d->shownArtwork();
             return artwork ? artwork->imageSizeSort() : 0;
         }},
        {"imageSortValue",
         [](const Song& s, const File&) -> QVariant {
             const VQTagLibArtworkRecord* artwork = s.d->shownArtwork();
             return artwork ? artwork->sortValue() : 4;
         }},
        {"ratingSortValue", [](const Song& s, const File&) -> QVariant { return number(s.text("rating")); }},
        {"playCounterSortValue",
         [](const Song& s, const File&) -> QVariant { return number(s.text("playCounter")); }},
    };
    static const auto& factsByName = *new QHash(hashOf<Fact>(facts));
    static const auto& audioFactsByName = *new QHash(hashOf<AudioFact>(audioFacts));
    if (const Fact* row = factsByName.value(name)) return row->value(*this, *d->file);
    const AudioFact* row = d->audio ? audioFactsByName.value(name) : nullptr;
    return row ? row->value(*d->audio) : QVariant();
}

} // namespace lorimel
