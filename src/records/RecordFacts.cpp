/*
 * Works out named values of a record on demand. Two constant tables pair a name with a function:
 * one kind of function takes the whole content, the other only the audio properties. The member
 * function at the end turns each table into a hash on first use, looks the name up among the
 * record facts, then among the audio facts if there are audio properties, and calls the function
 * it finds. Several facts come in two shapes, a text to show and a number to sort by.
 */
#include <pwd.h>

#include <QHash>
#include <QStringList>
#include <mutex>

#include "core/Dates.h"
#include "core/Path.h"
#include "matching/TextCleanup.h"
#include "records/RecordContent.h"
#include "records/RecordValues.h"
#include "tags/TagText.h"

using namespace Qt::StringLiterals;

// What a record tells besides its 87 keys: facts that nobody edits, and the numbers that the table sorts by.

namespace {

using Content = VQTagLibRecordContent;

QString text(const std::string& utf8) {
    return QString::fromStdString(utf8);
}

// The lock covers the call and the copying of its result, because getpwuid may hand back storage
// that its next call overwrites. An id without an account is remembered too, as an empty name, so
// the system is asked once for each id while the program runs.
QString ownerName(const Content& record) {
    if (!record.owner) return {};
    static std::mutex mutex;
    static QHash<unsigned, QString> names;
    const std::lock_guard lock(mutex);
    const auto known = names.constFind(*record.owner);
    if (known != names.constEnd()) return *known;
    const passwd* account = getpwuid(*record.owner);
    return *names.insert(*record.owner, account ? QString::fromLocal8Bit(account->pw_name) : QString());
}

// A 0 stands for a value that is not known: 0 gives "-", 320 gives "320".
QString numberOrDash(int number) {
    return number ? QString::number(number) : u"-"_s;
}

QString channelsText(const VQAudioPropertiesInfo& audio) {
    return audio.channels ? text(VQStringCapitalizeWords(audio.channelsText)) : u"-"_s;
}

// Mono, then stereo, then the rest, and within those by name.
int channelsSortValue(const VQAudioPropertiesInfo& audio) {
    const QString name = text(audio.channelsText);
    // Only the first letter counts, in upper case. One channel and a name with "m" give 256 + 77 =
    // 333, two channels and "s" give 512 + 83 = 595. The count decides first as long as the letter
    // is below 256.
    return audio.channels * 256 + (name.isEmpty() ? 0 : name.front().toUpper().unicode());
}

// Nothing that can be heard lasts 0:00:00.
QString durationText(const VQAudioPropertiesInfo& audio) {
    if (audio.duration == 0) return u"-"_s;
    // A duration of 700 is formatted as 1000, while 499 or less is passed on unchanged.
    const bool isShort = audio.duration >= 500 && audio.duration < 1000;
    return text(VQDurationFormat(isShort ? 1000 : audio.duration));
}

// The content keeps these values as texts. Sorted as texts, "10" would come before "9".
int intValue(const Content& record, int key) {
    return int(VQIntParse(record.text(key).toStdString()));
}

// The content only points to its list and the pointer may be null. That gives an empty list, which
// is still a valid value.
QStringList tagFormatList(const Content& record) {
    QStringList formats;
    if (record.tagFormatList)
        for (const std::string& format : *record.tagFormatList) formats.append(text(format));
    return formats;
}

// A plain function pointer lets the table be constexpr, so the lambdas in it cannot capture
// anything.
struct Fact {
    const char* key;
    QVariant (*value)(const Content&);
};
// Names must differ within the table, since a later row would replace an earlier one in the hash.
// A name that is here also hides the same name among the audio facts.
constexpr Fact facts[] = {
    {"path", [](const Content& r) -> QVariant { return text(r.path); }},
    {"pathext",
     [](const Content& r) -> QVariant { return text(VQFileExt::GetLowerExtension(r.path)).mid(1); }},
    {"folder",
     [](const Content& r) -> QVariant {
         return text(VQPath::GetFullFileNameFromPath(VQPath::GetFolderFromPath(r.path)));
     }},
    {"size", [](const Content& r) -> QVariant { return r.size; }},
    {"sizeStr", [](const Content& r) -> QVariant { return text(VQByteSize::Format(r.size)); }},
    {"ownerAccountName", [](const Content& r) -> QVariant { return ownerName(r); }},
    {"dateModified", [](const Content& r) -> QVariant { return r.dateModified; }},
    {"dateModifiedStr", [](const Content& r) -> QVariant { return VQRecordDateText(r.dateModified); }},
    {"dateCreated", [](const Content& r) -> QVariant { return r.dateCreated; }},
    {"dateCreatedStr", [](const Content& r) -> QVariant { return VQRecordDateText(r.dateCreated); }},
    {"hasAudioProperties", [](const Content& r) -> QVariant { return r.audio != nullptr; }},
    {"tagFormatList", [](const Content& r) -> QVariant { return tagFormatList(r); }},

    {"imageSize",
     [](const Content& r) -> QVariant { return r.artwork ? text(r.artwork->imageSize()) : QString(); }},
    {"imageSizeSort",
     [](const Content& r) -> QVariant { return r.artwork ? r.artwork->imageSizeSort() : 0; }},
    {"imageSortValue", [](const Content& r) -> QVariant { return r.artwork ? r.artwork->sortValue() : 4; }},
    {"ratingSortValue",
     [](const Content& r) -> QVariant { return intValue(r, VQTagLibRecordKeyOf("rating")); }},
    {"playCounterSortValue",
     [](const Content& r) -> QVariant { return intValue(r, VQTagLibRecordKeyOf("playCounter")); }},
};

// These functions get a reference and need no test for null: the caller makes sure first that
// there are audio properties.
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
    {"audioFormat", [](const VQAudioPropertiesInfo& a) -> QVariant { return text(a.formatText); }},
    {"audioCodec", [](const VQAudioPropertiesInfo& a) -> QVariant { return text(a.codecText); }},
};

template <typename Row>
QHash<QString, const Row*> hashOf(std::span<const Row> rows) {
    // The hash points into the table, so the rows must outlive it.
    QHash<QString, const Row*> hash;
    for (const Row& row : rows) hash.insert(QString::fromLatin1(row.key), &row);
    return hash;
}

} // namespace

QVariant VQTagLibRecordContent::fact(const QString& key) const {
    static const QHash<QString, const Fact*> factsByKey = hashOf<Fact>(facts);
    static const QHash<QString, const AudioFact*> audioFactsByKey = hashOf<AudioFact>(audioFacts);
    if (const Fact* row = factsByKey.value(key)) return row->value(*this);
    // Without audio properties "bitrate" gives an invalid value. The dash appears only when the
    // properties are there and the number is 0.
    const AudioFact* row = audio ? audioFactsByKey.value(key) : nullptr;
    return row ? row->value(*audio) : QVariant();
}
