#pragma once

#include <cstdint>
#include <functional>

#include "platform/NotificationCentre.h"

namespace lorimel {

// A setting of the table. `VQTableSettingStatusBarVisible()` reads it, with an argument it is written.
template <typename Value>
struct TableSetting {
    const char* key;
    Value fallback;
    bool notifies = false; // a changed value calls the observers

    Value operator()() const;
    void operator()(Value value) const;
};

inline constexpr TableSetting<bool> VQTableSettingShowFindInterfaceInNewWindow{"ShowFindInterfaceInNewWindow",
                                                                               true};
inline constexpr TableSetting<bool> VQTableSettingShowConfirmationBeforeClosingTheWindow{
    "ShowConfirmationBeforeClosingTheWindow", true, true};
inline constexpr TableSetting<bool> VQTableSettingShowConfirmationBeforeRemovingRows{
    "ShowConfirmationBeforeRemovingRows", true, true};
inline constexpr TableSetting<bool> VQTableSettingShowConfirmationAfterTagsUpdateAtOpening{
    "VQTagLibTablePreferencesShowConfirmationAfterTagsUpdateAtOpening", true, true};
inline constexpr TableSetting<bool> VQTableSettingShowConfirmationAfterTagsUpdate{
    "VQTagLibTablePreferencesShowConfirmationAfterTagsUpdate", true, true};
inline constexpr TableSetting<bool> VQTableSettingShowConfirmationAboutExtendingSelection{
    "VQTagLibTablePreferencesShowConfirmationAboutExtendingSelection", true, true};
inline constexpr TableSetting<bool> VQTableSettingAdjustColumnWidthsAtOpening{"AdjustColumnWidthsAtOpening",
                                                                              true};
inline constexpr TableSetting<bool> VQTableSettingEnableAutoComplete{
    "VQTagLibTablePreferencesEnableAutoComplete", false};
inline constexpr TableSetting<bool> VQTableSettingUnlockFilesAtOpening{
    "VQTagLibTablePreferencesUnlockFilesAtOpening", true};
inline constexpr TableSetting<bool> VQTableSettingStatusBarVisible{"StatusBarVisible", true};
inline constexpr TableSetting<int32_t> VQTableSettingPreprocessFlags{"PreprocessFlags", 0};
inline constexpr TableSetting<int32_t> VQTableSettingLoadTagsFlags{"LoadTagsFlags", 0x53};
inline constexpr TableSetting<uint32_t> VQTableSettingComposeFileNameFlags{"ComposeFileNameFlags", 0x1007};

// Calls back on the main thread when a confirmation setting has changed, until it is removed or the owner
// (may be null) is destroyed.
NotificationCentre::Token VQTableSettingsObserverAdd(QObject* owner, std::function<void()> changed);
void VQTableSettingsNotify();

} // namespace lorimel
