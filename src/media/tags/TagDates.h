#pragma once

#include <string>
#include <string_view>

namespace lorimel {

// Reads year, month and day, and perhaps the time, in this order and with anything between them:
// "2019-03-07" or "2019-03-07T14:05:09Z". Empty when that is no date.
std::string VQDateNormalize(std::string_view text);

} // namespace lorimel
