#include "files/Settings.h"

#include <QString>
#include <cstdlib>
#include <type_traits>

#include "platform/SettingsStore.h"
#include "text/Codecs.h"
#include "text/TextEncoding.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr char tableDomain[] = "VQTagLibTableSetting";

const QString& tableSettingsChanged() {
    static const auto* const name = new QString(u"VQTableSettingsChanged"_s);
    return *name;
}

QString storeKey(std::string_view domain, std::string_view key) {
    return QString::fromStdString(VQSettingComposeKey(domain, key));
}

} // namespace

std::string VQSettingComposeKey(std::string_view domain, std::string_view key) {
    std::string composed(domain);
    if (!composed.ends_with('/')) composed += '/';
    return composed += key;
}

std::optional<std::string> VQSettingGet(std::string_view domain, std::string_view key) {
    const auto text = SettingsStore::shared()->text(storeKey(domain, key));
    if (!text) return std::nullopt;
    return text->toStdString();
}

std::string VQSettingGet(std::string_view domain, std::string_view key, std::string_view fallback) {
    return VQSettingGet(domain, key).value_or(std::string(fallback));
}

void VQSettingSet(std::string_view domain, std::string_view key, std::string_view value) {
    SettingsStore::shared()->setText(storeKey(domain, key), VQStringUTF8ToUTF16(value));
}

bool VQSettingGetBool(std::string_view domain, std::string_view key, bool fallback) {
    return VQSettingGetInt(domain, key, fallback) != 0;
}

void VQSettingSetBool(std::string_view domain, std::string_view key, bool value) {
    VQSettingSet(domain, key, value ? "1" : "0");
}

int32_t VQSettingGetInt(std::string_view domain, std::string_view key, int32_t fallback) {
    const std::string text = VQSettingGet(domain, key, {});
    return text.empty() ? fallback : int32_t(std::strtoll(text.c_str(), nullptr, 10));
}

void VQSettingSetInt(std::string_view domain, std::string_view key, int32_t value) {
    VQSettingSet(domain, key, std::to_string(value));
}

std::string VQSettingGetData(std::string_view domain, std::string_view key) {
    return VQBase64Decode(VQSettingGet(domain, key, {}));
}

void VQSettingSetData(std::string_view domain, std::string_view key, std::string_view bytes) {
    VQSettingSet(domain, key, VQBase64Encode(bytes, Base64_NoPadding | Base64_NoLineBreaks));
}

template <typename Value>
Value TableSetting<Value>::operator()() const {
    if constexpr (std::is_same_v<Value, bool>)
        return VQSettingGetBool(tableDomain, key, fallback);
    else
        return Value(VQSettingGetInt(tableDomain, key, int32_t(fallback)));
}

template <typename Value>
void TableSetting<Value>::operator()(Value value) const {
    const bool changes = (*this)() != value;
    VQSettingSetInt(tableDomain, key, int32_t(value));
    if (notifies && changes) VQTableSettingsNotify();
}

template struct TableSetting<bool>;
template struct TableSetting<int32_t>;
template struct TableSetting<uint32_t>;

NotificationCentre::Token VQTableSettingsObserverAdd(QObject* owner, std::function<void()> changed) {
    return NotificationCentre::add(owner, tableSettingsChanged(), nullptr,
                                   [changed = std::move(changed)](const auto&) { changed(); });
}

void VQTableSettingsObserverRemove(NotificationCentre::Token token) {
    NotificationCentre::remove(token);
}

void VQTableSettingsNotify() {
    NotificationCentre::post(tableSettingsChanged(), nullptr);
}

} // namespace lorimel
