/*
 * Keeps all settings in memory and lets one thread bring changes to an INI file. A change goes
 * into both m_values, which readers see at once, and m_unwritten, which the writer takes as a
 * whole. The writer works on the file without holding the mutex, then takes over what the file
 * contains, including values of other processes. Open batches hold the writer back until the last
 * one ends.
 */
#include "platform/SettingsStore.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QSettings>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

std::mutex sharedMutex;

std::shared_ptr<SettingsStore>& sharedStore() {
    static auto* const store = [] {
        // Qt runs this when the application object is destroyed; the store itself is held by a
        // static pointer that is never deleted.
        qAddPostRoutine([] { // at the end of the program
            const std::lock_guard lock(sharedMutex);
            if (sharedStore()) sharedStore()->finishWriting();
        });
        return new std::shared_ptr<SettingsStore>;
    }();
    return *store;
}

// storedKey leaves no "~" in a key, so one that has it is in the other spelling.
bool isSpeltAsBefore(const QString& key) {
    return key.contains(u'~');
}

// QSettings takes "/" for a group, drops a leading or doubled one, and writes all but letters, digits and
// "-_." in a way that nobody recognises.
QString storedKey(QString key) {
    // "-" must go first, since the later steps bring in new ones, and "/" last, after real dots
    // are gone. "a.b/c-d" becomes "a-2b.c-1d".
    return key.replace(u'-', "-1"_L1).replace(u'.', "-2"_L1).replace(u'~', "-3"_L1).replace(u'/', u'.');
}

QString originalKey(QString key) {
    if (isSpeltAsBefore(key)) return key.replace("~1"_L1, "/"_L1).replace("~0"_L1, "~"_L1);
    // The steps of storedKey backwards. "-1" comes last: the key "-2" is stored as "-12", and
    // turning that into "-2" any earlier would make it a dot.
    return key.replace(u'.', u'/').replace("-3"_L1, "~"_L1).replace("-2"_L1, "."_L1).replace("-1"_L1, "-"_L1);
}

} // namespace

std::shared_ptr<SettingsStore> SettingsStore::shared() {
    std::lock_guard lock(sharedMutex);
    auto& store = sharedStore();
    if (!store) {
        const QString folder =
            QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/lorimel"_L1;
        QDir().mkpath(folder);
        // Only the user may enter the folder or list it.
        QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        store = std::make_shared<SettingsStore>(folder + "/settings.ini"_L1);
    }
    return store;
}

void SettingsStore::replaceShared(std::shared_ptr<SettingsStore> store) {
    std::lock_guard lock(sharedMutex);
    sharedStore() = std::move(store);
}

SettingsStore::SettingsStore(const QString& filePath)
    : m_path(filePath),
      m_values(write({})),
      m_writer([this](const std::stop_token& end) { writeChanges(end); }) {}

SettingsStore::~SettingsStore() = default;

// ---- The disk

// Answers all values, since other processes write, too.
SettingsStore::Values SettingsStore::write(const Values& changes) const {
    QSettings file(m_path, QSettings::IniFormat);
    // Renames keys in the other spelling before the changes are applied, so that a change to the
    // same key wins.
    for (const QString& key : file.allKeys()) {
        if (!isSpeltAsBefore(key)) continue;
        file.setValue(storedKey(originalKey(key)), file.value(key));
        file.remove(key);
    }
    for (auto change = changes.begin(); change != changes.end(); ++change) {
        if (change->isValid())
            file.setValue(storedKey(change.key()), *change);
        else
            file.remove(storedKey(change.key()));
    }
    if (!changes.isEmpty()) file.sync();
    Values values;
    for (const QString& key : file.allKeys()) values[originalKey(key)] = file.value(key);
    return values;
}

void SettingsStore::writeChanges(std::stop_token end) {
    std::unique_lock lock(m_mutex);
    const auto mayWrite = [this] { return !m_unwritten.isEmpty() && m_openBatches == 0; };
    // A request to stop ends the wait even with a batch open; the second condition then still
    // writes what is left before the thread ends.
    while (m_hasChanged.wait(lock, end, mayWrite) || !m_unwritten.isEmpty()) {
        const Values changes = std::exchange(m_unwritten, {});
        m_isWriting = true;
        lock.unlock();
        const Values values = write(changes);
        lock.lock();
        m_values = values;
        // Changes made during the write are not in the file's values yet and are laid over them
        // again, or readers would see them vanish for a while.
        for (auto change = m_unwritten.begin(); change != m_unwritten.end(); ++change)
            m_values[change.key()] = *change;
        m_isWriting = false;
        m_isWritten.notify_all();
    }
}

void SettingsStore::finishWriting() {
    std::unique_lock lock(m_mutex);
    // Also waits for a write under way, whose changes have already left m_unwritten. An open batch
    // ends the wait, as its changes are not written before it closes.
    m_isWritten.wait(lock, [this] { return (m_unwritten.isEmpty() || m_openBatches > 0) && !m_isWriting; });
}

// ---- Values

std::optional<QString> SettingsStore::text(const QString& key) const {
    const QVariant stored = value(key);
    if (!stored.isValid()) return std::nullopt;
    return stored.toString();
}

QVariant SettingsStore::value(const QString& key, const QVariant& fallback) const {
    const std::lock_guard lock(m_mutex);
    const QVariant value = m_values.value(key);
    return value.isValid() ? value : fallback;
}

bool SettingsStore::contains(const QString& key) const {
    return value(key).isValid();
}

QStringList SettingsStore::keys() const {
    const std::lock_guard lock(m_mutex);
    QStringList keys;
    for (auto value = m_values.begin(); value != m_values.end(); ++value)
        if (value->isValid()) keys.append(value.key());
    return keys;
}

void SettingsStore::setText(const QString& key, const QString& text) {
    // A null text would read back as a missing one.
    setValue(key, text.isNull() ? QString(""_L1) : text);
}

void SettingsStore::setValue(const QString& key, const QVariant& value) {
    change(key, value);
}

void SettingsStore::remove(const QString& key) {
    change(key, {});
}

void SettingsStore::change(const QString& key, const QVariant& value) {
    const std::lock_guard lock(m_mutex);
    // Setting what is already there causes no write.
    if (m_values.value(key) == value) return;
    m_values[key] = m_unwritten[key] = value;
    m_hasChanged.notify_one();
}

SettingsStore::Batch::Batch(std::shared_ptr<SettingsStore> store) : m_store(std::move(store)) {
    const std::lock_guard lock(m_store->m_mutex);
    ++m_store->m_openBatches;
}

SettingsStore::Batch::~Batch() {
    const std::lock_guard lock(m_store->m_mutex);
    --m_store->m_openBatches;
    // The writer checks the count itself, so waking it while other batches are open does no harm.
    m_store->m_hasChanged.notify_one();
}

} // namespace lorimel
