#include "cells/CellEdit.h"

#include "commands/Cells.h"
#include "windows/Composition.h"

namespace lorimel {

CellEdit::CellEdit(Table& table, const VQTagLibRecordPtr& shown, const Cells& cells)
    : m_table(table), m_shown(shown), m_cells(cells) {}

// It is over before its value is set: what that brings about, such as a question, must not end it again.
void CellEdit::end(VQEditEnd reason) {
    if (std::exchange(m_hasEnded, true)) return;
    finishComposing();
    const bool isCommitted = reason != VQEditEnd::Escape && commit(reason);
    close();
    Q_EMIT ended(reason, isCommitted);
}

bool CellEdit::commitText(const std::optional<QString>& text, VQEditEnd reason) {
    if (text && !setCell(m_table, m_shown, field(), *text)) return false;
    if (reason == VQEditEnd::Return && (text || m_shown->song().has(field())))
        spreadCell(m_table, m_shown, m_cells);
    return true;
}

} // namespace lorimel
