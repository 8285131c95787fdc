#pragma once

#include "records/VQTagLibRecordArrayController.h"

namespace lorimel {

// The same file may be a row of several tables. After one of them has saved its songs, of `before` as
// `after`, the others read these files again, under the names that they have now. Their own edits stay on
// top.
void showSavedInOtherTables(const VQTagLibRecordArrayController& saver, const QList<Song>& before,
                            const QList<Song>& after);

} // namespace lorimel
