/*
 * Passes a text through `textReadAgain` with the encoding that a number stands for; an unknown
 * number leaves the text unchanged.
 */
#include "agreed/Encodings.h"

#include "text/EncodingNumbers.h"
#include "text/TextRepair.h"

namespace lorimel {

QString VQStringEncodingRoundTrip(const QString& text, std::int64_t encoding) {
    const char* name = encodingOfNumber(std::int32_t(encoding));
    return name ? textReadAgain(text, name) : text;
}

} // namespace lorimel
