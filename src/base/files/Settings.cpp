/*
 * Keeps settings as texts in one shared store: numbers, flags and bytes become text on the way in
 * and are parsed on the way out. Reads end in the VQSettingGet that returns an optional, writes in
 * VQSettingSet. Both take the key from the same function, so a value is found again under the
 * domain and key it was set with.
 */
#include "files/Settings.h"

#include <QString>
#include <cstdlib>

#include "platform/SettingsStore.h"
#include "text/Codecs.h"
#include "text/TextEncoding.h"

namespace lorimel {

namespace {

QString storeKey(std::string_view domain, std::string_view key) {
    return QString::fromStdString(VQSettingComposeKey(domain, key));
}

} // namespace

std::string VQSettingComposeKey(std::string_view domain, std::string_view key) {
    std::string composed(domain);
    // "a" and "b" give "a/b", and so do "a/" and "b".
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
    // The fallback passes through as 1 or 0, and numbers other than 0 count as true.
    return VQSettingGetInt(domain, key, fallback) != 0;
}

void VQSettingSetBool(std::string_view domain, std::string_view key, bool value) {
    VQSettingSet(domain, key, value ? "1" : "0");
}

int32_t VQSettingGetInt(std::string_view domain, std::string_view key, int32_t fallback) {
    const std::string text = VQSettingGet(domain, key, {});
    // "12px" gives 12; a text with no number in front, such as "on", gives 0 and not the fallback.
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

} // namespace lorimel
