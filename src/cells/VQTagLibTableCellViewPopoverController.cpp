/*
 * Runs one popover for one cell, from show() to the moment its result is handed over. When the
 * popover closes, closed() first lets the subclass apply the result and then tells the cell.
 * cleanup() cuts both ties beforehand, so nothing is applied.
 */
#include "cells/VQTagLibTableCellViewPopoverController.h"

#include "core/UsageEvents.h"

using namespace Qt::StringLiterals;

VQTagLibTableCellViewPopoverController::VQTagLibTableCellViewPopoverController(
    VQTagLibTableCellView& cellView)
    : m_cellView(&cellView), m_record(cellView.objectValue()) {}

VQTagLibTableCellViewPopoverController::~VQTagLibTableCellViewPopoverController() {
    cleanup();
}

QString VQTagLibTableCellViewPopoverController::popoverTitle() const {
    const auto value = [this](const QString& key) {
        return m_record ? m_record->textForKey(key).trimmed() : QString();
    };
    // Empty parts are left out: without an artist the title is "Comment: Title", and without both
    // it is just "Comment".
    QStringList song = {value(u"artist"_s), value(u"title"_s)};
    song.removeAll(QString());
    const QString column = m_cellView ? m_cellView->tableColumn()->title : QString();
    return song.isEmpty() ? column : column + ": "_L1 + song.join(" - "_L1);
}

bool VQTagLibTableCellViewPopoverController::show(QWidget* view, const QRect& anchor) {
    m_popover = new Popover(makeView());
    connect(m_popover, &Popover::didClose, this, &VQTagLibTableCellViewPopoverController::closed);
    if (!m_popover->show(view, anchor, Popover::Below, true)) {
        delete m_popover;
        return false;
    }
    VQUsageEventRecordWithSuffix("ae_lr_cell_popover", m_cellView->identifier().toStdString());
    popoverDidShow();
    return true;
}

void VQTagLibTableCellViewPopoverController::dismiss() {
    if (m_popover) m_popover->closePopover();
}

void VQTagLibTableCellViewPopoverController::closed() {
    if (!m_cellView) return;
    popoverDidClose();
    // Tested again, because applying the result may have led to cleanup() or destroyed the cell.
    if (m_cellView) m_cellView->popoverDidClose();
}

void VQTagLibTableCellViewPopoverController::cleanup() {
    m_cellView = nullptr;
    m_record = nullptr;
    if (!m_popover) return;
    // Disconnected before hiding, so that hiding does not reach closed(). The deletion is
    // deferred, as this may run within a signal of the popover.
    m_popover->disconnect(this);
    m_popover->hide();
    m_popover->deleteLater();
    m_popover = nullptr;
}
