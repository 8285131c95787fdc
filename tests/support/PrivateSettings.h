#pragma once

#include "platform/SettingsStore.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// Gives the program empty settings of its own for as long as the object exists.
class PrivateSettings {
  public:
    PrivateSettings() { reopen(); }
    ~PrivateSettings() { SettingsStore::replaceShared(nullptr); }

    SettingsStore& store() const { return *SettingsStore::shared(); }

    // Reads the settings from the disk again, as the next start of the program would.
    void reopen() {
        SettingsStore::replaceShared(nullptr); // which ends with what it has to write
        SettingsStore::replaceShared(std::make_shared<SettingsStore>(m_folder.path(u"settings.ini"_s)));
    }

  private:
    TempFolder m_folder;
};

} // namespace lorimel
