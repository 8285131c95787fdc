/*
 * Answers the name of a fact with the value that a column shows or a table sorts by. Song::fact
 * looks into its own table first, where each key stands beside a small function, and asks the
 * sound properties only for a name it does not find there. Both lookup tables are built at their
 * first use and stay until the program ends. A name that neither table knows gives an invalid
 * QVariant, and so does the name of a sound value while the song has no sound properties.
 */
#include <pwd.h>

#include <QHash>
#include <QStringList>
#include <mutex>

#include "audio/SoundTable.h"
#include "files/Path.h"
#include "songs/FieldTexts.h"
#include "songs/SongData.h"
#include "tags/TagText.h"
#include "text/Dates.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// Facts that nobody edits, and the numbers that a table sorts by.

namespace {

QString asText(const std::string& utf8) {
    return QString::fromStdString(utf8);
}

// Each thread keeps the names it has found, so the lock and the system call are needed once per
// user and thread. An id without an account is kept as an empty name and is not asked for again.
QString ownerName(std::optional<unsigned> owner) {
    if (!owner) return {};
    static thread_local QHash<unsigned, QString> names;
    const auto known = names.constFind(*owner);
    if (known != names.constEnd()) return *known;
    // getpwuid may return storage that the next call overwrites, whichever thread makes it. The
    // lock therefore has to last until pw_name has been copied into a QString.
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    const passwd* account = getpwuid(*owner);
    return *names.insert(*owner, account ? QString::fromLocal8Bit(account->pw_name) : QString());
}

int number(const QString& text) {
    return int(parseInt(text.toStdString()));
}

// A null pointer, as in a File whose readTags never ran, gives an empty list.
QStringList textList(const std::vector<std::string>* texts) {
    QStringList list;
    if (texts)
        for (const std::string& each : *texts) list.append(asText(each));
    return list;
}

QVariant soundFact(const VQAudioPropertiesInfo& sound, const QString& name) {
    struct Fact {
        const SoundRow* row;
        bool isSortValue;
    };
    // Holds pointers into soundRows() and no copies, so those rows have to stay where they are for
    // as long as the program runs. A numeric row is entered twice: its name leads to the text, its
    // sort key to the value to compare.
    static const auto& facts = *new QHash<QString, Fact>([] {
        QHash<QString, Fact> byName;
        for (const SoundRow& row : soundRows()) {
            byName.insert(QString::fromLatin1(row.name), {&row, false});
            if (row.isNumber()) byName.insert(QString::fromLatin1(row.sortKey()), {&row, true});
        }
        return byName;
    }());
    const auto fact = facts.constFind(name);
    if (fact == facts.cend()) return {};
    return fact->isSortValue ? QVariant(fact->row->sortValue(sound)) : asText(fact->row->shown(sound));
}

} // namespace

QVariant Song::fact(const QString& name) const {
    struct Fact {
        const char* key;
        QVariant (*value)(const Song& song, const File& file);
    };
    // The functions capture nothing, so they fit a plain function pointer and get the song and its
    // file passed in. The array is static because factsByName keeps the addresses of its rows.
    static constexpr Fact facts[] = {
        {"path", [](const Song&, const File& f) -> QVariant { return asText(f.path); }},
        {"pathext",
         [](const Song&, const File& f) -> QVariant {
             // Leaves out the first character, the dot: ".mp3" becomes "mp3". An empty extension
             // stays empty.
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
             // An edited picture comes before that of the file, so this size follows an edit that
             // is not saved yet. Null means that the file could not be read and no picture was set
             // since.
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
    static const auto& factsByName = *new QHash<QString, const Fact*>([] {
        QHash<QString, const Fact*> byName;
        for (const Fact& row : facts) byName.insert(QString::fromLatin1(row.key), &row);
        return byName;
    }());
    // value() gives a null pointer for an unknown key, which sends the name on to the sound table.
    if (const Fact* row = factsByName.value(name)) return row->value(*this, *d->file);
    return d->audio ? soundFact(*d->audio, name) : QVariant();
}

} // namespace lorimel
