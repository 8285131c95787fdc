/*
 * Opens a popover with a text field when the edit begins with the button or the value already has
 * several lines; other edits stay in the cell. What was typed to begin the edit is put before the
 * value. `commit` hands the text on with the line breaks that the value had, or no text if nothing
 * was changed.
 */
#include "cells/VQTagLibTableCellViewTextMultiline.h"

#include <QLabel>
#include <QVBoxLayout>

#include "text/TextLines.h"
#include "windows/Responder.h"

using namespace Qt::StringLiterals;

namespace lorimel {

std::unique_ptr<CellEdit> VQTagLibTableCellViewTextMultiline::edit(const Cells& cells,
                                                                   const EditStart& start) const {
    if (start.byButton || VQTextIsMultiline(objectValue()->textForKey(identifier())))
        return std::make_unique<VQTagLibTableCellViewTextMultilinePopoverController>(table(), objectValue(),
                                                                                     cells, start.typed);
    return VQTagLibTableCellViewText::edit(cells, start);
}

std::unique_ptr<CellEdit> VQTagLibTableCellViewTextMultiline::editByButton(const Cells& cells) const {
    return std::make_unique<VQTagLibTableCellViewTextMultilinePopoverController>(table(), objectValue(),
                                                                                 cells);
}

QWidget* VQTagLibTableCellViewTextMultilinePopoverController::makeView() {
    auto* view = new QWidget;
    auto* layout = new QVBoxLayout(view);
    auto* title = new QLabel(popoverTitle());
    title->setTextFormat(Qt::PlainText);
    title->setWordWrap(true);
    layout->addWidget(title);

    textView = new MultilineField(shown()->textForKey(field().name()));
    textView->setAccessibleName(VQTagLibTableColumn::of(field()).title);
    const QFontMetrics metrics = textView->fontMetrics();
    textView->setMinimumSize(metrics.averageCharWidth() * 64, metrics.lineSpacing() * 14);
    layout->addWidget(textView);

    // Return alone makes a new line in the field, so Control has to be held to finish.
    layout->addWidget(makeDoneButton(Qt::ControlModifier), 0, Qt::AlignRight);
    return view;
}

void VQTagLibTableCellViewTextMultilinePopoverController::popoverDidShow() {
    textView->setFocus();
    // A new field has its cursor at the start: "x" typed on "abc" gives "xabc". This also marks
    // the document as modified, so it is taken over even if nothing more is typed.
    textView->insertPlainText(m_typed);
    Responder::setNext(textView, popover()->parentWidget()->focusWidget()); // "Save" is for the table
}

// As in a cell, a click elsewhere takes the text over.
bool VQTagLibTableCellViewTextMultilinePopoverController::commit(VQEditEnd reason) {
    // A text that was not touched is not trimmed either, so blanks around the value do not turn
    // into a change.
    if (!textView->document()->isModified()) return commitText(std::nullopt, reason);
    return commitText(editedText().trimmed(), reason);
}

// The editor knows one kind of line break. A value keeps its own: what was not typed does not change.
QString VQTagLibTableCellViewTextMultilinePopoverController::editedText() const {
    const QString value = shown()->textForKey(field().name());
    // The raw text separates paragraphs by U+2029 and keeps no-break spaces, which `toPlainText`
    // would turn into ordinary ones.
    QString text = textView->document()->toRawText();
    // The pair is looked for first, because it contains "\r", too. "a\r\nb" is "a", U+2029, "b" in
    // the editor and gets its "\r\n" back.
    const QString lineBreak = value.contains("\r\n"_L1) ? u"\r\n"_s
                              : value.contains(u'\r')   ? u"\r"_s
                                                        : u"\n"_s;
    return text.replace(QChar::ParagraphSeparator, lineBreak);
}

} // namespace lorimel
