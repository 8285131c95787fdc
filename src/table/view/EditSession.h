#pragma once

#include <QBasicTimer>
#include <optional>

#include "cells/CellEdit.h"

namespace lorimel {

// The one open edit of a table, with the cell that it belongs to wherever that is by now.
class EditSession : public QObject {
    Q_OBJECT

  public:
    CellEdit* edit() const { return m_edit.get(); } // null when there is none
    const VQTagLibRecordPtr& record() const { return m_record; }
    const QString& column() const { return m_column; }
    bool isOf(const VQTagLibRecordPtr& record, const QString& column) const;

    void open(std::unique_ptr<CellEdit> edit, const VQTagLibRecordPtr& record, const QString& column,
              QWidget* view, const QRect& cell);
    void end(VQEditEnd reason);
    bool hasJustEnded() const; // by the same click, perhaps

    // Hands on what is typed into the table while the window of the edit has no keyboard yet: an input method
    // has to finish what it composes before. False: it is for the table.
    bool takes(QEvent& event);

  Q_SIGNALS:
    void ended(VQEditEnd reason, bool isCommitted);

  private:
    void timerEvent(QTimerEvent* event) override;
    void hasEnded(VQEditEnd reason, bool isCommitted);

    std::unique_ptr<CellEdit> m_edit;
    VQTagLibRecordPtr m_record;
    QString m_column;
    std::optional<qint64> m_endTime;
    QBasicTimer m_composing;
};

} // namespace lorimel
