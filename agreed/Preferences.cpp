/*
 * Tells whether the preferences window counts as hidden, from the widgets that exist and a stored
 * setting.
 */
#include "agreed/Preferences.h"

#include <QApplication>
#include <algorithm>

#include "app/VQPreferencesDialogController.h"
#include "files/Settings.h"

namespace lorimel {

bool preferencesLastVisibilityStatus() {
    return VQSettingGetBool("VQPreferences", "LastVisibilityStatus", false);
}

bool preferencesHidden() {
    const auto isDialog = [](const QWidget* window) {
        return qobject_cast<const VQPreferencesDialogController*>(window) != nullptr;
    };
    // Either is enough: no such dialog among the top-level widgets, or a stored status of false,
    // which is also the default.
    return std::ranges::none_of(QApplication::topLevelWidgets(), isDialog) ||
           !preferencesLastVisibilityStatus();
}

} // namespace lorimel
