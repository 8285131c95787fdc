#pragma once

#include <QDateTime>
#include <QString>

#include "tags/VQTagFile.h"

namespace lorimel {

// Numbers as the values of tags. None is 0 or below.
void setTagValueInt(VQTagFile& file, std::int64_t value, VQTagKey key);
void setTagValueIntStr(VQTagFile& file, std::string_view value,
                       VQTagKey key); // the number that it begins with

// "2019-03-07T14:05:09"
QString VQDateToISO8601String(const QDateTime& date);

} // namespace lorimel
