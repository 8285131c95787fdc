#include "records/OtherTables.h"

#include <unordered_map>

#include "core/Job.h"

namespace lorimel {

namespace {

using Records = VQTagLibRecordArrayController::Records;

struct Row {
    VQTagLibRecordPtr record;
    Song asRead, now;
    std::string path;
};

std::vector<Row> readAgain(std::vector<Row> rows) {
    VQProcessInterfaceStd job;
    inOrder(
        job, int(rows.size()),
        [&](int index) {
            Row& row = rows[index];
            row.now.readAgain(row.path, row.now.hasSound() ? unsigned(Song::WithSound) : 0);
        },
        [](int) {});
    return rows;
}

} // namespace

void showSavedInOtherTables(const VQTagLibRecordArrayController& saver, const QList<Song>& before,
                            const QList<Song>& after) {
    std::unordered_map<std::string, std::string> newPaths;
    for (VQTagLibRecordArrayController* table : VQTagLibRecordArrayController::all()) {
        if (table == &saver || table->unarrangedCount() == 0) continue;
        if (newPaths.empty())
            for (qsizetype i = 0; i < before.size(); ++i) newPaths[before[i].path()] = after[i].path();
        std::vector<Row> rows;
        for (const VQTagLibRecordPtr& record : table->unarrangedObjects()) {
            const auto saved = newPaths.find(record->path());
            if (saved == newPaths.end()) continue;
            Song asRead = record->song();
            asRead.revert(Fields::all()); // so that the edits count as later ones
            rows.push_back({record, asRead, asRead, saved->second});
        }
        if (rows.empty()) continue;
        runBehind(
            table, [rows = std::move(rows)] { return readAgain(rows); },
            [](const Outcome<std::vector<Row>>& outcome) {
                if (!outcome.value) return;
                for (const Row& row : *outcome.value) row.record->take(row.asRead, row.now);
            });
    }
}

} // namespace lorimel
