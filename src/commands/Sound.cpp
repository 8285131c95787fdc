#include "commands/Sound.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace lorimel {

void withSound(Table& table, const VQTagLibRecordArrayController::Records& records,
               const std::function<void()>& next) {
    Cells missing;
    for (const VQTagLibRecordPtr& record : records)
        if (!record->hasAudioProperties()) missing.records.append(record);
    if (missing.records.isEmpty()) return next();
    table.change(
        u"Loading audio properties..."_s, missing,
        [](Song& song, int, VQProcessInterface&) { song.readSound(); }, Work::Files, [next](int) { next(); });
}

} // namespace lorimel
