#pragma once

#include "agreed/Records.h"
#include "commands/CommandTable.h"
#include "support/Alerts.h"
#include "support/OrdinaryPermissions.h"
#include "support/PrivateSettings.h"
#include "support/TestMedia.h"
#include "support/Told.h"

namespace lorimel {

// What there must be before a table.
struct TestHome {
    OrdinaryPermissions permissions; // before the first job starts a thread
    PrivateSettings settings;
    TempFolder folder;
};

// A table without a view, as commands know it. Its songs are titled "Song 1", "Song 2" and so on, which their
// files do not have yet; what it reports is kept.
class TableAlone : public TestHome, public Table, public Alerts {
  public:
    explicit TableAlone(int songs = 0) {
        for (int number = 1; number <= songs; ++number)
            add(QStringLiteral("song%1.mp3").arg(number, 4, 10, QChar(u'0')))
                ->setValueForKey(QStringLiteral("Song %1").arg(number), QStringLiteral("title"));
        connect(this, &Table::report, [this](const Report& report) { reports.append(told(report)); });
    }
    VQTagLibRecordPtr add(const QString& name) {
        const QString path = folder.path(name);
        QDir().mkpath(QFileInfo(path).path());
        const auto record = makeRecord(TestMedia::copyTo(path).toStdString());
        records.addObjects({record});
        return record;
    }

    using Table::select;
    void select(int firstRow, int lastRow, QAnyStringView first, QAnyStringView last = {}) {
        const int column = placeOf(first);
        CellSelection selected = selection();
        selected.select({column, firstRow, last.isEmpty() ? column : placeOf(last), lastRow},
                        {firstRow, column});
        select(selected);
    }
    void run(const char* command) { lorimel::run(*this, *findCommand(QLatin1String(command))); }
    bool isPossible(const char* command) const {
        return lorimel::isPossible(*this, *findCommand(QLatin1String(command)));
    }

    int placeOf(QAnyStringView column) const {
        return columns.placeOf(*VQTagLibTableColumn::find(column.toString()));
    }
    VQTagLibRecordPtr record(int row) const { return records.objectAtIndexSafe(row); }
    void set(int row, QAnyStringView column, const QVariant& value) const {
        record(row)->setValueForKey(value, column.toString());
    }
    QString text(int row, QAnyStringView column) const { return record(row)->textForKey(column.toString()); }
    QStringList texts(QAnyStringView column) const { // of all rows
        QStringList texts;
        for (int row = 0; row < records.arrangedCount(); ++row) texts.append(text(row, column));
        return texts;
    }

    QStringList reports;
};

} // namespace lorimel
