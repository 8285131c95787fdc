#pragma once

#include <QHash>
#include <QString>
#include <QVariant>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>

namespace lorimel {

// The user's settings: texts and typed values under free keys. May be used from any thread, and never waits
// for the disk: what is set counts at once, and is written behind.
class SettingsStore {
  public:
    // The store of the whole program. `replaceShared` puts another in its place (null: the user's own).
    static std::shared_ptr<SettingsStore> shared();
    static void replaceShared(std::shared_ptr<SettingsStore> store);

    explicit SettingsStore(const QString& filePath);
    ~SettingsStore();

    // A missing text is not an empty one.
    std::optional<QString> text(const QString& key) const;
    QVariant value(const QString& key, const QVariant& fallback = {}) const;
    bool contains(const QString& key) const;
    QStringList keys() const;

    // An invalid value removes the key.
    void setText(const QString& key, const QString& text);
    void setValue(const QString& key, const QVariant& value);
    void remove(const QString& key);

    // What was set until now is on the disk.
    void finishWriting();

    // Many changes, one write.
    class Batch {
      public:
        explicit Batch(std::shared_ptr<SettingsStore> store = shared());
        ~Batch();
        Batch(const Batch&) = delete;
        Batch& operator=(const Batch&) = delete;

      private:
        std::shared_ptr<SettingsStore> m_store;
    };

  private:
    using Values = QHash<QString, QVariant>;
    void change(const QString& key, const QVariant& value);
    void writeChanges(std::stop_token end);
    Values write(const Values& changes) const;

    const QString m_path;
    mutable std::mutex m_mutex;
    std::condition_variable_any m_hasChanged, m_isWritten;
    Values m_values;
    Values m_unwritten; // those without a value are removed
    int m_openBatches = 0;
    bool m_isWriting = false;
    std::jthread m_writer;
};

} // namespace lorimel
