#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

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

} // namespace lorimel
