/*
 * Writes numbers and dates in the text forms that tags hold; a number given as text is parsed and
 * formatted anew.
 */
#include "agreed/TagValues.h"

#include "songs/FieldTexts.h"
#include "tags/TagText.h"

using namespace Qt::StringLiterals;

namespace lorimel {

void setTagValueInt(VQTagFile& file, std::int64_t value, VQTagKey key) {
    file.setTagValue(VQIntFormat(value), key);
}

void setTagValueIntStr(VQTagFile& file, std::string_view value, VQTagKey key) {
    setTagValueInt(file, parseInt(value), key);
}

QString VQDateToISO8601String(const QDateTime& date) {
    // The format has no zone or offset, so the time stands as the date itself shows it.
    return VQNSDateStringNormalize(date.toString(u"yyyy-MM-ddTHH:mm:ss"_s));
}

} // namespace lorimel
