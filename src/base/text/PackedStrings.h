#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// A list of short texts as one line that may stand in a URL. Texts lose their capitals, empty and repeated
// ones are dropped, and each is cut after 259 bytes.
std::string VQStringListPack(const std::vector<std::string>& texts, std::size_t maximum = 65'535);

enum StringListFlags : unsigned { StringList_Escaped = 0, StringList_PlainBase64 = 1 };
// Nothing when the line is damaged or something else.
std::optional<std::vector<std::string>> VQStringListUnpack(std::string_view line,
                                                           StringListFlags flags = StringList_Escaped);

} // namespace lorimel
