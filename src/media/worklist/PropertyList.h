#pragma once

#include <string>
#include <string_view>

namespace lorimel {

// The text that a property list holds under a key; empty when there is none. The file is binary or XML in
// UTF-8.
std::string propertyListText(std::string_view file, std::string_view key);

} // namespace lorimel
