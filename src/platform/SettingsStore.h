#pragma once

#include <QString>
#include <QVariant>
#include <memory>
#include <mutex>
#include <optional>

class QSettings;

namespace lorimel {

// The user's settings: texts and typed values under free keys. May be used from any thread.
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

    // Written to the disk before they return, or with the end of the outermost `Batch`. An invalid value
    // removes the key.
    void setText(const QString& key, const QString& text);
    void setValue(const QString& key, const QVariant& value);
    void remove(const QString& key);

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
    void writeUnlessBatched();

    mutable std::recursive_mutex m_mutex;
    std::unique_ptr<QSettings> m_settings;
    int m_openBatches = 0;
};

} // namespace lorimel
