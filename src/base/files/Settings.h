#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "platform/NotificationCentre.h"

namespace lorimel {

// The user's settings. Each is a text under "domain/key"; numbers and flags are decimal texts. May be used
// from any thread.

std::string VQSettingComposeKey(std::string_view domain, std::string_view key);

// Nothing when there is no such setting; an empty text is one.
std::optional<std::string> VQSettingGet(std::string_view domain, std::string_view key);
std::string VQSettingGet(std::string_view domain, std::string_view key, std::string_view fallback);
void VQSettingSet(std::string_view domain, std::string_view key, std::string_view value);

// Here an empty text counts as a missing setting. Only the number at the front of a text is read.
bool VQSettingGetBool(std::string_view domain, std::string_view key, bool fallback);
void VQSettingSetBool(std::string_view domain, std::string_view key, bool value);
int32_t VQSettingGetInt(std::string_view domain, std::string_view key, int32_t fallback);
void VQSettingSetInt(std::string_view domain, std::string_view key, int32_t value);

// Bytes, stored as Base64. None when there is no such setting.
std::string VQSettingGetData(std::string_view domain, std::string_view key);
void VQSettingSetData(std::string_view domain, std::string_view key, std::string_view bytes);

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
void VQTableSettingsObserverRemove(NotificationCentre::Token token);
void VQTableSettingsNotify();

} // namespace lorimel
