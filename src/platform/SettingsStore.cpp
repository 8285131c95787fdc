/*
 * Keeps settings in an INI file through QSettings, with one mutex around each access. A change is
 * synced to the disk at once unless a batch is open; the end of the last open batch then writes
 * for all. The store of the program is made on first use and can be exchanged.
 */
#include "platform/SettingsStore.h"

#include <QDir>
#include <QFile>
#include <QSettings>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Guards the pointer to the shared store, not the settings in it.
std::mutex sharedMutex;

std::shared_ptr<SettingsStore>& sharedStore() {
    // Never deleted, so the pointer is still there for code that runs while the program's statics
    // are destroyed.
    static auto* const store = new std::shared_ptr<SettingsStore>;
    return *store;
}

// QSettings takes "/" for a group and drops a leading or doubled one.
QString storedKey(QString key) {
    // "~" goes first, or the "~" of a new "~1" would be replaced again. "a/b~c" becomes "a~1b~0c".
    return key.replace(u'~', "~0"_L1).replace(u'/', "~1"_L1);
}

QString originalKey(QString key) {
    // The opposite order of `storedKey`: "~01" stands for "~1", and replacing "~0" first would
    // turn it into "/".
    return key.replace("~1"_L1, "/"_L1).replace("~0"_L1, "~"_L1);
}

} // namespace

std::shared_ptr<SettingsStore> SettingsStore::shared() {
    std::lock_guard lock(sharedMutex);
    auto& store = sharedStore();
    if (!store) {
        const QString folder =
            QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/lorimel"_L1;
        QDir().mkpath(folder);
        QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        store = std::make_shared<SettingsStore>(folder + "/settings.ini"_L1);
    }
    return store;
}

void SettingsStore::replaceShared(std::shared_ptr<SettingsStore> store) {
    std::lock_guard lock(sharedMutex);
    // Whoever holds the former store keeps it alive and goes on using it.
    sharedStore() = std::move(store);
}

SettingsStore::SettingsStore(const QString& filePath)
    : m_settings(std::make_unique<QSettings>(filePath, QSettings::IniFormat)) {}

// Stands here because QSettings is an incomplete type in the header.
SettingsStore::~SettingsStore() = default;

std::optional<QString> SettingsStore::text(const QString& key) const {
    const QVariant stored = value(key);
    if (!stored.isValid()) return std::nullopt;
    return stored.toString();
}

QVariant SettingsStore::value(const QString& key, const QVariant& fallback) const {
    std::lock_guard lock(m_mutex);
    return m_settings->value(storedKey(key), fallback);
}

bool SettingsStore::contains(const QString& key) const {
    std::lock_guard lock(m_mutex);
    return m_settings->contains(storedKey(key));
}

QStringList SettingsStore::keys() const {
    std::lock_guard lock(m_mutex);
    QStringList keys = m_settings->allKeys();
    for (QString& key : keys) key = originalKey(key);
    return keys;
}

void SettingsStore::setText(const QString& key, const QString& text) {
    // A null text would read back as a missing one.
    setValue(key, text.isNull() ? QString(""_L1) : text);
}

void SettingsStore::setValue(const QString& key, const QVariant& value) {
    if (!value.isValid()) return remove(key);
    std::lock_guard lock(m_mutex);
    // A missing key reads as an invalid value, which equals no valid one, so a new key is always
    // written.
    if (m_settings->value(storedKey(key)) == value) return; // every write goes down to the disk
    m_settings->setValue(storedKey(key), value);
    writeUnlessBatched();
}

void SettingsStore::remove(const QString& key) {
    std::lock_guard lock(m_mutex);
    m_settings->remove(storedKey(key));
    writeUnlessBatched();
}

// The caller holds the mutex, which guards the counter too.
void SettingsStore::writeUnlessBatched() {
    if (m_openBatches == 0) m_settings->sync();
}

SettingsStore::Batch::Batch(std::shared_ptr<SettingsStore> store) : m_store(std::move(store)) {
    std::lock_guard lock(m_store->m_mutex);
    // Counts the batches of all threads: with two open, the first to end leaves 1 and writes
    // nothing, the second reaches 0 and syncs.
    ++m_store->m_openBatches;
}

SettingsStore::Batch::~Batch() {
    // The lock is released before `m_store` is destroyed, so the mutex outlives it even if this
    // was the last owner.
    std::lock_guard lock(m_store->m_mutex);
    --m_store->m_openBatches;
    m_store->writeUnlessBatched();
}

} // namespace lorimel
