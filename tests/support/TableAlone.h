#pragma once

#include "commands/CommandTable.h"
#include "support/PrivateSettings.h"
#include "support/TempFolder.h"

// A table without a view: what commands need. What it reports is kept.
class TableAlone : public lorimel::Table {
  public:
    explicit TableAlone(const QStringList& shown = {QStringLiteral("title"), QStringLiteral("artist")}) {
        columns.setShown(shown);
        connect(this, &Table::report, [this](const lorimel::Report& report) {
            reports.append(report.title + QStringLiteral(": ") + report.message);
        });
    }

    using Table::select;
    void select(int firstRow, int lastRow, const QString& first, const QString& last = {}) {
        const int column = columns.placeOf(first);
        lorimel::CellSelection selected = selection();
        selected.select({column, firstRow, last.isEmpty() ? column : columns.placeOf(last), lastRow},
                        {firstRow, column});
        select(selected);
    }
    void run(const char* command, int tag = 0) {
        lorimel::run(*this, *lorimel::findCommand(QLatin1String(command)), tag);
    }
    VQTagLibRecordPtr record(int row) const { return records.objectAtIndexSafe(row); }
    void set(int row, const QString& column, const QVariant& value) {
        record(row)->setValueForKey(value, column);
    }
    QStringList texts(const QString& column) const { // of all rows
        QStringList texts;
        for (const VQTagLibRecordPtr& record : records.arrangedObjects())
            texts.append(record->textForKey(column));
        return texts;
    }

    QStringList reports;
};
