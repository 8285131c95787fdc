#include "cells/VQTagLibTableCellView.h"

#include "cells/VQTagLibTableCellViewText.h"
#include "core/UsageEvents.h"
#include "table/core/VQTagLibTableContentView.h"

using namespace Qt::StringLiterals;

namespace {

// The table looks the same in every theme.
const QColor currentColor = QColor::fromRgbF(0.95f, 0.95f, 1.0f),
             selectedColor(50, 100, 210), modifiedColor = QColor::fromRgbF(0.9f, 0.9f, 0.9f),
             oddRowColor = QColor::fromRgbF(0.9529f, 0.9647f, 0.9804f), evenRowColor(Qt::white),
             outlineColor(71, 71, 71), gridColor = QColor::fromRgbF(0.693f, 0.693f, 0.693f);

} // namespace

std::unique_ptr<VQTagLibTableCellView> VQTagLibTableCellView::make(VQTagLibTableColumn::CellKind kind) {
    if (kind == VQTagLibTableColumn::CellKind::Artwork) return std::make_unique<VQTagLibTableCellView>();
    return std::make_unique<VQTagLibTableCellViewText>();
}

VQTagLibTableCellView::VQTagLibTableCellView() = default;

VQTagLibTableCellView::~VQTagLibTableCellView() {
    if (m_record) m_record->observerRemove(this);
}

VQTagLibTableContentView* VQTagLibTableCellView::tableView() const {
    return m_tableColumn ? m_tableColumn->tableView() : nullptr;
}

void VQTagLibTableCellView::prepare(VQTagLibTableColumn* column, int row, const VQTagLibRecordPtr& record) {
    m_tableColumn = column;
    m_identifier = column->identifier();
    m_row = row;
    m_selectedEdges = 0;
    setObjectValue(record);
}

void VQTagLibTableCellView::setObjectValue(const VQTagLibRecordPtr& record) {
    if (record == m_record) return;
    const bool observes = m_tableColumn && !m_tableColumn->observedProperties.isEmpty();
    if (m_record) m_record->observerRemove(this);
    m_record = record;
    if (m_record && observes) m_record->observerAdd(this);
}

void VQTagLibTableCellView::cleanup() {
    unregisterAsCurrentEditCell();
    popoverDismiss();
    setObjectValue(nullptr);
    m_tableColumn = nullptr;
    m_row = -1;
    m_initialValueRead = m_readOnly = m_modified = m_selected = m_lastSelected = false;
    m_selectedEdges = 0;
}

void VQTagLibTableCellView::valueChanged(VQTagLibRecord&, const QString& identifier) {
    if (m_tableColumn && m_tableColumn->observedProperties.contains(identifier, Qt::CaseInsensitive))
        refreshState();
}

// ---- State
// ----------------------------------------------------------------------------------------------------

void VQTagLibTableCellView::setSelected(bool selected) {
    if (std::exchange(m_selected, selected) != selected) requestRedraw();
}

void VQTagLibTableCellView::setLastSelected(bool lastSelected) {
    if (std::exchange(m_lastSelected, lastSelected) != lastSelected) requestRedraw();
}

void VQTagLibTableCellView::setSelectedEdges(int edges) {
    if (std::exchange(m_selectedEdges, edges) != edges) requestRedraw();
}

void VQTagLibTableCellView::updateReadOnlyStatus() {
    m_readOnlyMessage.clear();
    m_readOnly = m_tableColumn && m_tableColumn->readOnly;
    if (m_readOnly || !m_record) return;
    m_readOnly = !m_record->isEditable(m_identifier);
}

void VQTagLibTableCellView::refreshState() {
    if (!m_tableColumn) return;
    updateReadOnlyStatus();
    m_modified = !m_readOnly && m_record && m_record->isModified(m_identifier);
    updateContent();
    m_initialValueRead = true;
    if (VQTagLibTableContentView* view = tableView())
        view->selectionUpdateCell(*this, view->columnWithIdentifier(m_identifier));
    requestRedraw();
}

QRect VQTagLibTableCellView::rect() const {
    const VQTagLibTableContentView* view = tableView();
    return view ? view->cellRect(m_row, view->columnWithIdentifier(m_identifier)) : QRect();
}

void VQTagLibTableCellView::requestRedraw() {
    if (VQTagLibTableContentView* view = tableView()) view->viewport()->update(rect());
}

// ---- Painting
// -------------------------------------------------------------------------------------------------

QColor VQTagLibTableCellView::backgroundColor() const {
    if (m_lastSelected) return currentColor;
    if (m_selected) return selectedColor;
    if (m_modified) return modifiedColor;
    return m_row % 2 ? oddRowColor : evenRowColor;
}

void VQTagLibTableCellView::paintBackground(QPainter& painter, const QRect& rect) const {
    painter.fillRect(rect, backgroundColor());
    painter.fillRect(QRect(rect.right(), rect.top(), 1, rect.height()), gridColor);
    painter.fillRect(QRect(rect.left(), rect.bottom(), rect.width(), 1), gridColor);
    if (!m_selectedEdges) return;
    constexpr int line = 2;
    if (m_selectedEdges & LeftEdge)
        painter.fillRect(rect.left(), rect.top(), line, rect.height(), outlineColor);
    if (m_selectedEdges & RightEdge)
        painter.fillRect(rect.right() - line + 1, rect.top(), line, rect.height(), outlineColor);
    if (m_selectedEdges & TopEdge)
        painter.fillRect(rect.left(), rect.top(), rect.width(), line, outlineColor);
    if (m_selectedEdges & BottomEdge)
        painter.fillRect(rect.left(), rect.bottom() - line + 1, rect.width(), line, outlineColor);
}

void VQTagLibTableCellView::paint(QPainter& painter, const QRect& rect) {
    paintBackground(painter, rect);
}

// ---- Editing
// --------------------------------------------------------------------------------------------------

void VQTagLibTableCellView::registerAsCurrentEditCell() {
    if (VQTagLibTableContentView* view = tableView()) view->setEditingCellView(this);
}

void VQTagLibTableCellView::unregisterAsCurrentEditCell() {
    VQTagLibTableContentView* view = tableView();
    if (view && view->editingCellView() == this) view->setEditingCellView(nullptr);
}

void VQTagLibTableCellView::startEditing(QInputEvent* event) {
    VQTagLibTableContentView* view = tableView();
    if (!view || !view->isVisible()) return;
    if (m_readOnly) {
        showCannotEditMessage(u"edit"_s);
        return;
    }
    if (view->editingCellView() == this) return;
    VQUsageEventRecordWithSuffix("ae_lr_cell_edit", m_identifier.toStdString());
    registerAsCurrentEditCell();
    startEditingImpl(event);
}

bool VQTagLibTableCellView::finishEditing(VQEditEnd reason) {
    VQTagLibTableContentView* view = tableView();
    if (m_readOnly || !view || view->editingCellView() != this) return false;
    const bool committed = commitEditing();
    unregisterAsCurrentEditCell();
    endEditingImpl();
    if (committed && m_tableColumn && m_tableColumn->commitBlock) m_tableColumn->commitBlock(*this, reason);
    return committed;
}

void VQTagLibTableCellView::cancelEditing() {
    const VQTagLibTableContentView* view = tableView();
    if (m_readOnly || !view || view->editingCellView() != this) return;
    unregisterAsCurrentEditCell();
    endEditingImpl();
    refreshState();
}

bool VQTagLibTableCellView::commitEditing() {
    if (m_readOnly) return false;
    const bool committed = commitEditingImpl();
    refreshState();
    return committed;
}

void VQTagLibTableCellView::clearContent() {
    if (m_readOnly) {
        showCannotEditMessage(u"clear"_s);
        return;
    }
    clearContentImpl();
    refreshState();
}

QString VQTagLibTableCellView::replaceMessageKeywords(QString text) const {
    return text.replace("{{TITLE}}"_L1, m_tableColumn ? m_tableColumn->title : QString());
}

void VQTagLibTableCellView::showCannotEditMessage(const QString& verb, const QString& message) {
    const VQTagLibTableContentView* view = tableView();
    if (!view || view->columnWithIdentifier(m_identifier) < 1 || !m_tableColumn->messageBlock) return;

    const QString columnTitle = m_tableColumn->title;
    QString reason = message;
    if (reason.isEmpty() && m_tableColumn->readOnly)
        reason = (columnTitle.isEmpty() ? u"This column"_s : u"Column '%1'"_s.arg(columnTitle)) +
                 " is read only."_L1;
    if (reason.isEmpty() && m_record) {
        m_record->isEditable(m_identifier, &reason);
        reason = replaceMessageKeywords(reason);
    }
    if (reason.isEmpty())
        reason = m_record && m_record->hasLoadError() ? u"Tags haven't been loaded from this media file."_s
                                                      : u"This media file is locked or read only."_s;

    const QString title = u"Cannot %1 %2."_s.arg(verb, columnTitle.isEmpty() ? u"cell"_s : columnTitle);
    m_tableColumn->messageBlock(*this, {title, u"Edit"_s, title, reason, VQTagLibCellMessage::AtCell, {}});
}

QList<QAction*> VQTagLibTableCellView::contextMenuSpecialItemsTop(QObject*) {
    return {};
}

QList<QAction*> VQTagLibTableCellView::contextMenuSpecialItemsBottom(QObject*) {
    return {};
}

bool VQTagLibTableCellView::mousePress(const QPoint&, Qt::KeyboardModifiers) {
    return false;
}

QString VQTagLibTableCellView::toolTip(const QPoint&) const {
    return {};
}

// ---- Popover
// --------------------------------------------------------------------------------------------------

bool VQTagLibTableCellView::popoverShow(std::unique_ptr<VQTagLibTableCellViewPopoverController>) {
    return false;
}

bool VQTagLibTableCellView::popoverIsShown() const {
    return false;
}

void VQTagLibTableCellView::popoverDismiss() {}
