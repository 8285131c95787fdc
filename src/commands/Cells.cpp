#include "commands/Cells.h"

#include <algorithm>

#include "commands/Reports.h"

using namespace Qt::StringLiterals;

namespace lorimel {

void revertCells(Table& table, int) {
    const Cells cells = table.cells();
    const int rows = int(std::ranges::count_if(
        cells.records, [](const VQTagLibRecordPtr& record) { return !record->isReadOnly(); }));
    const int columns = int(cells.fields.size()), editable = rows * columns,
              all = int(cells.records.size()) * (columns + cells.readOnlyColumns);
    Fields fields;
    for (const Field field : cells.fields) fields.insert(field);
    table.change(
        u"Revert"_s, cells, [fields](Song& song, int, VQProcessInterface&) { song.revert(fields); },
        Work::Quick,
        [&table, editable, all](int reverted) {
            Q_EMIT table.report(aboutRevertedChanges(reverted, editable, all - editable));
        });
}

} // namespace lorimel
