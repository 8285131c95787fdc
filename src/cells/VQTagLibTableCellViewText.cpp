#include "cells/VQTagLibTableCellViewText.h"

#include <QCoreApplication>
#include <QFocusEvent>
#include <QKeyEvent>

#include "platform/window/Responder.h"
#include "table/core/VQTagLibTableContentView.h"

using namespace Qt::StringLiterals;

namespace {

QString firstLine(const QString& text) {
    return text.left(text.indexOf(u'\n'));
}

} // namespace

// ---- The editor
// -----------------------------------------------------------------------------------------------

VQTagLibTableCellEditor::VQTagLibTableCellEditor(QWidget* parent) : QLineEdit(parent) {
    setFrame(false);
    // Colours of its own: a dark desktop would write white on white.
    QPalette colors;
    colors.setColor(QPalette::Base, QColor(255, 255, 230));
    colors.setColor(QPalette::Text, Qt::black);
    setPalette(colors);
}

void VQTagLibTableCellEditor::undo(QObject* sender) {
    if (isUndoAvailable())
        undo();
    else
        Responder::send(u"undo"_s, sender, parentWidget());
}

void VQTagLibTableCellEditor::end(VQEditEnd reason) {
    if (std::exchange(m_ended, true)) return;
    Q_EMIT ended(reason);
}

bool VQTagLibTableCellEditor::event(QEvent* event) {
    if (event->type() == QEvent::KeyPress) {
        switch (static_cast<QKeyEvent*>(event)->key()) {
            case Qt::Key_Return:
            case Qt::Key_Enter:
                end(VQEditEnd::Return);
                return true;
            case Qt::Key_Tab:
                end(VQEditEnd::Tab);
                return true;
            case Qt::Key_Backtab:
                end(VQEditEnd::Backtab);
                return true;
            case Qt::Key_Escape:
                end(VQEditEnd::Escape);
                return true;
            default:
                break;
        }
    }
    return QLineEdit::event(event);
}

void VQTagLibTableCellEditor::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    // A menu, or another window for a while, is no click elsewhere.
    const Qt::FocusReason reason = event->reason();
    if (reason != Qt::PopupFocusReason && reason != Qt::ActiveWindowFocusReason &&
        reason != Qt::MenuBarFocusReason)
        end(VQEditEnd::FocusLost);
}

// ---- The cell
// -------------------------------------------------------------------------------------------------

VQTagLibTableColumnText* VQTagLibTableCellViewText::tableColumnText() const {
    return tableColumn() && tableColumn()->isText() ? static_cast<VQTagLibTableColumnText*>(tableColumn())
                                                    : nullptr;
}

void VQTagLibTableCellViewText::cleanup() {
    endEditingImpl();
    VQTagLibTableCellView::cleanup();
    m_text.clear();
    m_elidedWidth = -1;
}

void VQTagLibTableCellViewText::updateContent() {
    QVariant shown;
    if (const auto& dataSource = tableColumn()->dataSourceBlock)
        shown = dataSource(*this, {}, VQTagLibTableColumn::ShownText);
    if (!shown.isValid() && objectValue()) shown = objectValue()->textForKey(identifier());
    const QString text = firstLine(shown.toString());
    if (text == m_text) return;
    m_text = text;
    m_elidedWidth = -1;
}

QColor VQTagLibTableCellViewText::textColor() const {
    const VQTagLibRecordPtr record = objectValue();
    if (record && (record->hasLoadError() || record->hasWriteError())) return Qt::red;
    const bool isHighlighted = selected() && !lastSelected();
    if (readOnly()) return isHighlighted ? Qt::lightGray : Qt::darkGray;
    return isHighlighted ? Qt::white : Qt::black;
}

QRect VQTagLibTableCellViewText::textRect(const QRect& cellRect) const {
    return cellRect.adjusted(3, 2, -3, -2);
}

void VQTagLibTableCellViewText::paint(QPainter& painter, const QRect& rect) {
    paintBackground(painter, rect);
    if (m_text.isEmpty() || m_editor) return;
    const QRect area = textRect(rect);
    if (area.width() != m_elidedWidth) {
        m_elidedWidth = area.width();
        m_elidedText = painter.fontMetrics().elidedText(m_text, Qt::ElideMiddle, m_elidedWidth);
    }
    const VQTagLibTableColumnText* column = tableColumnText();
    painter.setPen(textColor());
    painter.drawText(
        area, int((column ? column->textAlignment : Qt::AlignLeft) | Qt::AlignVCenter) | Qt::TextSingleLine,
        m_elidedText);
}

void VQTagLibTableCellViewText::setSelected(bool selected) {
    if (!selected) endEditingImpl();
    VQTagLibTableCellView::setSelected(selected);
}

// ---- Editing
// --------------------------------------------------------------------------------------------------

QString VQTagLibTableCellViewText::valueToEdit() const {
    const QString value = objectValue() ? objectValue()->textForKey(identifier()) : QString();
    const VQTagLibTableColumnText* column = tableColumnText();
    return column && column->textMultiline ? value : firstLine(value);
}

void VQTagLibTableCellViewText::startEditingImpl(QInputEvent* event) {
    VQTagLibTableContentView* view = tableView();
    m_textAtStart = valueToEdit();
    m_editor = new VQTagLibTableCellEditor(view->viewport());
    m_editor->setFont(view->font());
    m_editor->setGeometry(rect().adjusted(2, 2, -2, -2));
    m_editor->setText(m_textAtStart);
    m_editor->selectAll();
    connect(m_editor, &VQTagLibTableCellEditor::ended, this, &VQTagLibTableCellViewText::editorEnded);
    m_editor->show();
    m_editor->setFocus();

    // A typed letter is the beginning of the new text.
    const auto* key = event && event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event) : nullptr;
    const QString typed = key ? key->text().trimmed() : QString();
    if (!typed.isEmpty()) {
        m_editor->setText(typed);
    } else if (const auto* column = tableColumnText(); column && column->editingStartedBlock) {
        column->editingStartedBlock(*this);
    }
    requestRedraw();
}

void VQTagLibTableCellViewText::editorEnded(VQEditEnd reason) {
    const QPointer<VQTagLibTableContentView> view = tableView();
    if (reason == VQEditEnd::Escape) {
        cancelEditing();
        return;
    }
    const bool committed = finishEditing(reason);
    if (!view) return;
    if (reason == VQEditEnd::Return && committed && view->isSingleSelection())
        view->shiftSelectionByRows(1, 0, false);
    if (reason == VQEditEnd::Tab || reason == VQEditEnd::Backtab) {
        const bool forwards = reason == VQEditEnd::Tab;
        QKeyEvent tab(QEvent::KeyPress, forwards ? Qt::Key_Tab : Qt::Key_Backtab,
                      forwards ? Qt::NoModifier : Qt::ShiftModifier);
        QCoreApplication::sendEvent(view, &tab);
    }
}

bool VQTagLibTableCellViewText::commitEditingImpl() {
    if (!m_editor || !objectValue()) return false;
    if (m_editor->text() == m_textAtStart) return true;
    QString text = m_editor->text();
    while (text.startsWith(u'\n')) text.remove(0, 1);
    while (text.endsWith(u'\n')) text.chop(1);
    if (const auto* column = tableColumnText(); !column || !column->textMultiline) text = firstLine(text);

    QVariant value = text;
    QString refusal;
    if (!objectValue()->validateValue(value, identifier(), &refusal)) {
        if (tableColumn()->messageBlock)
            tableColumn()->messageBlock(
                *this, {tableColumn()->title, u"Edit"_s, refusal, refusal, VQTagLibCellMessage::AtCell, {}});
        return false;
    }
    objectValue()->setValueForKey(value, identifier());
    return true;
}

void VQTagLibTableCellViewText::clearContentImpl() {
    objectValue()->setValueForKey(QString(), identifier());
}

void VQTagLibTableCellViewText::endEditingImpl() {
    if (!m_editor) return;
    VQTagLibTableCellEditor* editor = m_editor;
    m_editor = nullptr;
    editor->disconnect(this);
    const bool hadFocus = editor->hasFocus();
    editor->hide();
    editor->deleteLater();
    if (VQTagLibTableContentView* view = tableView(); view && hadFocus) view->makeFirstResponder();
    requestRedraw();
}
