/*
 * Runs the life of an edit in a cell, from its start to commit or cancel, together with the
 * messages for refused edits and the popover that may stand in for an editor. The table view holds
 * the one cell being edited, and isEditing() compares against it, so there is no flag in the cell
 * to keep in step. Subclasses do the actual work in the Impl methods, which are called between
 * registering and refreshing.
 */
#include <QKeyEvent>

#include "appkit/Views.h"
#include "cells/VQTagLibTableCellViewPopoverController.h"
#include "commands/Reports.h"
#include "core/UsageEvents.h"
#include "platform/Clock.h"
#include "table/VQTagLibTableContentView.h"

using namespace Qt::StringLiterals;

bool VQTagLibTableCellView::isEditing() const {
    const VQTagLibTableContentView* view = tableView();
    return view && view->editingCellView() == this;
}

void VQTagLibTableCellView::registerAsCurrentEditCell() {
    if (isEditing()) return;
    // Ends the edit of another cell before this one takes its place. The check above keeps a cell
    // that is already registered from ending its own edit.
    tableView()->endEditing();
    tableView()->setEditingCellView(this);
}

void VQTagLibTableCellView::unregisterAsCurrentEditCell() {
    // A popover that closes late must not push out a cell that has begun its edit since.
    if (isEditing()) tableView()->setEditingCellView(nullptr);
}

namespace {

// A tip in the way of a typed text would cost its first letter.
bool isTypedLetter(const QInputEvent* event) {
    // Return gives "\r" and arrow keys give no text, so neither counts; digits and punctuation do.
    return event && event->type() == QEvent::KeyPress &&
           !static_cast<const QKeyEvent*>(event)->text().trimmed().isEmpty();
}

} // namespace

void VQTagLibTableCellView::startEditing(QInputEvent* event) {
    VQTagLibTableContentView* view = tableView();
    if (!view || !view->isVisible()) return;
    if (m_readOnly) {
        showCannotEditMessage(u"edit"_s);
        return;
    }
    // If the tip is shown, it uses up this event and no edit begins.
    if (isEditing() || (!isTypedLetter(event) && showIntroductoryToolTip(event))) return;
    VQUsageEventRecordWithSuffix("ae_lr_cell_edit", identifier().toStdString());
    registerAsCurrentEditCell();
    startEditingImpl(event);
}

// The edit is over before its value is written: what that brings about must not end it a second time.
bool VQTagLibTableCellView::finishEditing(VQEditEnd reason) {
    if (!isEditing()) return false;
    unregisterAsCurrentEditCell();
    // The commit precedes endEditingImpl(), while the means of editing are still there. A cell
    // that has become read only meanwhile drops its value.
    const bool isCommitted = !m_readOnly && commitEditingImpl();
    endEditingImpl();
    refreshState();
    if (isCommitted && m_tableColumn->commitBlock) m_tableColumn->commitBlock(*this, reason);
    return isCommitted;
}

void VQTagLibTableCellView::cancelEditing() {
    if (!isEditing()) return;
    unregisterAsCurrentEditCell();
    endEditingImpl();
    refreshState();
}

void VQTagLibTableCellView::clearContent() {
    if (m_readOnly) {
        showCannotEditMessage(u"clear"_s);
        return;
    }
    clearContentImpl();
    refreshState();
}

// ---- Messages

QString VQTagLibTableCellView::replaceMessageKeywords(QString text) const {
    return text.replace("{{TITLE}}"_L1, m_tableColumn ? m_tableColumn->title : QString());
}

QString VQTagLibTableCellView::reasonForReadOnly() const {
    const QString title = m_tableColumn->title;
    // The first reason that applies wins: the column, then what the record says about this field,
    // then a failed load, then the file itself. A refusal without a text falls through to the last
    // two.
    if (m_tableColumn->readOnly)
        return (title.isEmpty() ? u"This column"_s : "Column '"_L1 + title + u'\'') + " is read only."_L1;
    QString reason;
    if (m_record && !m_record->isEditable(identifier(), &reason) && !reason.isEmpty())
        return replaceMessageKeywords(reason);
    return m_record && m_record->hasLoadError() ? u"Tags haven't been loaded from this media file."_s
                                                : u"This media file is locked or read only."_s;
}

void VQTagLibTableCellView::showCannotEditMessage(const QString& verb, const QString& message) {
    if (!tableView() || columnIndex() < 1 || !m_tableColumn->messageBlock) return;
    const QString column = m_tableColumn->title.isEmpty() ? u"cell"_s : m_tableColumn->title;
    // With the verb "edit" and the column "Genre" this reads "Cannot edit Genre."
    const QString title = "Cannot "_L1 + verb + u' ' + column + u'.';
    const QString reason = message.isEmpty() ? reasonForReadOnly() : message;
    m_tableColumn->messageBlock(lorimel::aboutRefusal(title, title, reason, m_record, identifier()));
}

// ---- Popover

bool VQTagLibTableCellView::popoverShow(std::unique_ptr<VQTagLibTableCellViewPopoverController> controller) {
    if (popoverIsShown()) return true;
    popoverCleanup();
    VQTagLibTableContentView* view = tableView();
    if (!controller || !view || !VQNSViewIsVisible(view->viewport(), popoverAnchor())) return false;
    m_popover = std::move(controller);
    if (!m_popover->show(view->viewport(), popoverAnchor())) {
        popoverCleanup();
        return false;
    }
    // Registered only after the popover has opened, so a failed attempt leaves an edit in another
    // cell alone.
    registerAsCurrentEditCell();
    return true;
}

bool VQTagLibTableCellView::popoverIsShown() const {
    return m_popover && m_popover->isShown();
}

void VQTagLibTableCellView::popoverDismiss() {
    if (m_popover) m_popover->dismiss();
}

bool VQTagLibTableCellView::popoverHasJustClosed() const {
    constexpr int sameClick = 100;
    // If it closed at 5000 ms, a press at 5060 still belongs to the same click, and one at 5100
    // does not.
    return m_popoverCloseTime && Clock::monotonicMs() - *m_popoverCloseTime < sameClick;
}

void VQTagLibTableCellView::popoverDidClose() {
    m_popoverCloseTime = Clock::monotonicMs();
    unregisterAsCurrentEditCell();
    popoverCleanup();
}

void VQTagLibTableCellView::popoverCleanup() {
    if (!m_popover) return;
    m_popover->cleanup();
    // Releasing first makes popoverIsShown() false at once, while the object itself lives on until
    // the event loop deletes it.
    m_popover.release()->deleteLater(); // it may be the one that calls
}
