#pragma once

#include <QString>

namespace lorimel {

// `textReadAgain` by the number of an encoding.
QString VQStringEncodingRoundTrip(const QString& text, std::int64_t encoding);

} // namespace lorimel
