/*
 * Shows a field as one line of text and edits it in place. updateContent() fetches text and
 * colours, and paint() fits the text to the cell only when the text, the highlights or the width
 * have changed, with m_fittedWidth at -1 as the mark for that. An edit places a live editor over
 * the cell; editorEnded() passes its end on, commitEditingImpl() checks and stores the text, and
 * endEditingImpl() removes the editor. commitText() takes the same way without an editor.
 */
#include "cells/VQTagLibTableCellViewText.h"

#include <QCoreApplication>
#include <QHeaderView>
#include <QKeyEvent>
#include <QMenu>
#include <algorithm>

#include "cells/CellColors.h"
#include "columns/LetterWidths.h"
#include "commands/Reports.h"
#include "core/TextLines.h"
#include "msgbox/IntroToolTip.h"
#include "table/VQTagLibTableContentView.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int buttonRoom = 17; // at the right end of the cells of a column with buttons

// Shaping a text is most of the work of showing it. Letters that neither join nor carry loose accents look
// the same without it.
bool needsNoShaping(QChar letter) {
    // A composed letter such as 0xe9 passes, while the loose accent 0x301 and the surrogates of an
    // emoji do not. A letter outside these ranges only costs the time for shaping.
    const char16_t c = letter.unicode();
    return c < 0x300 || (c >= 0x370 && c < 0x483) || (c >= 0x48a && c < 0x530) ||
           (c >= 0x1e00 && c < 0x2000) || (c >= 0x2010 && c < 0x2028);
}

struct Fonts {
    explicit Fonts(const QFont& font) : shaped(font), unshaped(font), letters(font) {
        unshaped.setStyleStrategy(QFont::PreferNoShaping);
    }
    // Kept for one font at a time and rebuilt when another is asked for. The comparison uses the
    // shaped font, because the unshaped one has a changed style strategy and would not equal the
    // font passed in.
    static Fonts& of(const QFont& font) {
        static std::optional<Fonts> fonts;
        if (!fonts || fonts->shaped != font) fonts.emplace(font);
        return *fonts;
    }

    QFont shaped, unshaped;
    VQLetterWidths letters;
};

} // namespace

// The cast is unchecked: this cell may only be used in a text column.
VQTagLibTableColumnText* VQTagLibTableCellViewText::tableColumnText() const {
    return static_cast<VQTagLibTableColumnText*>(tableColumn());
}

void VQTagLibTableCellViewText::cleanup() {
    // The editor goes first, while the table can still be reached to take back the focus. Its text
    // is not committed.
    endEditingImpl();
    VQTagLibTableCellView::cleanup();
    m_text.clear();
    // Asks for no repaint here, since the base class has already reset the state.
    setHighlights({});
}

// ---- Showing the value

void VQTagLibTableCellViewText::updateContent() {
    const VQTagLibTableColumnText* column = tableColumnText();
    const VQTagLibRecordPtr& record = objectValue();
    QVariant shown;
    // The column's own source comes first. When it gives no valid value, the first line of the
    // record's field is shown; without a record the text is empty.
    if (column->dataSourceBlock) shown = column->dataSourceBlock(*this, {}, VQTagLibTableColumn::ShownText);
    const QString text =
        shown.isValid() || !record ? shown.toString() : VQTextFirstLine(record->textForKey(identifier()));
    if (text != m_text) {
        m_text = text;
        m_fittedWidth = -1;
    }
    if (column->findHighlightBlock && !column->findHighlightBlock(*this)) setHighlights({});

    const VQTagLibCellColors& colors = VQTagLibCellColors::of(tableView());
    // An error in loading or writing takes precedence over the read-only colours.
    if (record && (record->hasLoadError() || record->hasWriteError())) {
        m_textColor = colors.error;
        m_textColorHighlighted = colors.selectedError;
    } else {
        m_textColor = readOnly() ? colors.readOnlyText : colors.text;
        m_textColorHighlighted = readOnly() ? colors.selectedReadOnlyText : colors.selectedText;
    }
}

void VQTagLibTableCellViewText::setHighlights(const Highlights& highlights) {
    // Most calls clear what is already clear, and need neither a new fitting nor a repaint.
    if (highlights.isEmpty() && m_highlights.isEmpty()) return;
    m_highlights = highlights;
    m_fittedWidth = -1;
    requestRedraw();
}

QRect VQTagLibTableCellViewText::textRect(const QRect& cellRect) const {
    // In a cell 100 wide the text gets 92, or 75 beside a button.
    return cellRect.adjusted(4, 2, -4 - (hasAccessoryButton() ? buttonRoom : 0), -2);
}

// Prepares everything that paint() draws for this width. At a width of 80, a text of 500 letters
// is cut to its first and last 80 before it is measured, which keeps the cost independent of its
// length.
void VQTagLibTableCellViewText::fitText(const QPainter& painter, int width) {
    m_fittedWidth = width;
    Fonts& fonts = Fonts::of(tableView()->font());
    // Of a long text the ends are enough.
    const QString ends = m_text.size() > 2 * width ? m_text.left(width) + m_text.right(width) : m_text;
    // One letter that needs shaping is enough to have the whole text shaped.
    m_isShaped = !std::all_of(ends.begin(), ends.end(), needsNoShaping);
    const QFont& font = m_isShaped ? fonts.shaped : fonts.unshaped;
    const bool fits = fonts.letters.widthOfFirstLine(ends) <= width;
    const QString fitted = fits ? ends : QFontMetrics(font).elidedText(ends, Qt::ElideMiddle, width);
    if (!m_fittedText) m_fittedText.emplace().setTextFormat(Qt::PlainText);
    m_fittedText->setText(fitted);
    // The static text is prepared for the scale of the device and for the font that paint() will
    // set, so that it need not be laid out again when drawn. The position does not matter for that
    // and is left out.
    const QTransform& device = painter.deviceTransform();
    m_fittedText->prepare(QTransform(device.m11(), device.m12(), device.m21(), device.m22(), 0, 0), font);
    m_highlightedText.reset(m_highlights.isEmpty() ? nullptr : layoutHighlights(fitted, font));
}

// The middle of the text may be missing: what is highlighted there is not to be seen.
QTextLayout* VQTagLibTableCellViewText::layoutHighlights(const QString& fitted, const QFont& font) const {
    // With "abcdefghij" shown as "abc…hij", 3 letters are missing and the common start is 3 long.
    // Position 2 stays, and position 8 becomes 5, which is the "i" in both. A highlight from 4 to
    // 6 lies in the gap: both its ends become 4, so its length is 0.
    const int missing = int(m_text.size() - fitted.size());
    int start = 0;
    while (start < fitted.size() && fitted[start] == m_text[start]) ++start;
    const auto placeOf = [&](int position) {
        return position <= start ? position : std::max(start + 1, position - missing);
    };
    Highlights highlights = m_highlights;
    for (QTextLayout::FormatRange& range : highlights) {
        // The end has to be found before range.start is overwritten.
        const int end = placeOf(range.start + range.length);
        range.start = placeOf(range.start);
        range.length = end - range.start;
    }
    auto* layout = new QTextLayout(fitted, font);
    layout->setFormats(highlights);
    layout->beginLayout();
    // As many columns as there are letters keep the text on one line.
    layout->createLine().setNumColumns(int(fitted.size()));
    layout->endLayout();
    return layout;
}

void VQTagLibTableCellViewText::paint(QPainter& painter, const QRect& rect) {
    paintBackground(painter, rect);
    // The editor covers the cell, so the old text must not show around it.
    if (m_editor) return;
    if (accessoryButtonVisible()) drawAccessoryButton(painter);
    if (m_text.isEmpty()) return;

    const QRect area = textRect(rect);
    if (area.width() != m_fittedWidth) fitText(painter, area.width());
    const QSizeF size = m_fittedText->size();
    const Qt::Alignment alignment = tableColumnText()->textAlignment;
    const double room = area.width() - size.width();
    // With an area of 92 and a text of 40 the text starts at 52 when aligned right, at 26 when
    // centred and at 0 otherwise.
    const double left = alignment & Qt::AlignRight ? room : alignment & Qt::AlignHCenter ? room / 2 : 0;
    const QPointF position(area.left() + left, area.top() + (area.height() - size.height()) / 2);
    const Fonts& fonts = Fonts::of(tableView()->font());
    painter.setFont(m_isShaped ? fonts.shaped : fonts.unshaped);
    // The current cell is painted on its own background and not on that of the selection, so it
    // uses the normal colour.
    painter.setPen(selected() && !lastSelected() ? m_textColorHighlighted : m_textColor);
    if (m_highlightedText)
        m_highlightedText->draw(&painter, position);
    else
        painter.drawStaticText(position, *m_fittedText);
}

// ---- Editing in place

void VQTagLibTableCellViewText::setSelected(bool selected) {
    // A cell that leaves the selection ends its edit through stopEditing(), not by dropping the
    // editor.
    if (!selected && m_editor) stopEditing();
    VQTagLibTableCellView::setSelected(selected);
}

void VQTagLibTableCellViewText::startEditingImpl(QInputEvent* event) {
    if (isAccessoryButtonActionToInvoke(event)) {
        accessoryButtonAction();
        // The button's action may have opened a popover, and then the cell goes on being edited.
        // Otherwise the edit is over already.
        if (!popoverIsShown()) unregisterAsCurrentEditCell();
        return;
    }
    VQTagLibTableContentView* view = tableView();
    const VQTagLibTableColumnText* column = tableColumnText();
    const QString value = objectValue()->textForKey(identifier());
    m_editor =
        new VQTagLibTableCellEditor(column->textMultiline ? value : VQTextFirstLine(value), view->viewport());
    m_editor->setFont(view->font());
    m_editor->setAlignment(column->textAlignment);
    connect(m_editor, &VQTagLibTableCellEditor::ended, this, &VQTagLibTableCellViewText::editorEnded);
    // With the editor as context, the connection ends together with it.
    connect(view->horizontalHeader(), &QHeaderView::sectionResized, m_editor, [this] { placeEditor(); });
    if (const auto candidates = column->autoCompletionBlock())
        m_editor->setCandidates(
            [this, candidates](const QString& typed) { return candidates(*this, typed); });
    placeEditor();
    m_editor->show();
    m_editor->setFocus();
    requestRedraw();

    if (!event || event->type() != QEvent::KeyPress) return;
    // A typed letter is the beginning of the new text.
    const QString typed = static_cast<QKeyEvent*>(event)->text().trimmed();
    // Keys such as Return or Space leave nothing after trimming. They open the editor with its
    // value unchanged, and the column may react to the start.
    if (!typed.isEmpty()) {
        m_editor->insert(typed);
        m_editor->offerCandidates(false);
    } else if (column->editingStartedBlock) {
        column->editingStartedBlock(*this);
    }
}

void VQTagLibTableCellViewText::placeEditor() {
    // The inset of 2 leaves the outline of the selection visible around the editor.
    if (m_editor) m_editor->setGeometry(rect().adjusted(2, 2, -2, -2));
}

void VQTagLibTableCellViewText::editorEnded(VQEditEnd reason) {
    if (reason == VQEditEnd::Escape) {
        cancelEditing();
        return;
    }
    // Taken before the commit, after which the cell may have lost its column. From there on only
    // local values are used, and the view is tested in case it is gone too.
    const QPointer<VQTagLibTableContentView> view = tableView();
    const bool isCommitted = finishEditing(reason);
    if (!view) return;
    // The selection moves on only after an accepted value, and not when several cells are
    // selected.
    if (reason == VQEditEnd::Return && isCommitted && view->isSingleSelection())
        view->shiftSelectionByRows(1, 0, false);
    if (reason == VQEditEnd::Tab || reason == VQEditEnd::Backtab) {
        const bool isForwards = reason == VQEditEnd::Tab;
        // The table gets the key as if it had been pressed there, so its own handling of Tab
        // chooses the next cell.
        QKeyEvent tab(QEvent::KeyPress, isForwards ? Qt::Key_Tab : Qt::Key_Backtab,
                      isForwards ? Qt::NoModifier : Qt::ShiftModifier);
        QCoreApplication::sendEvent(view, &tab);
    }
}

bool VQTagLibTableCellViewText::commitText(const QString& text) {
    registerAsCurrentEditCell();
    // commitEditingImpl() prefers this text to that of an editor.
    m_textToCommit = text;
    return finishEditing(VQEditEnd::Return);
}

bool VQTagLibTableCellViewText::commitEditingImpl() {
    // Taken out at once, so that a refused text is not used again by the next commit.
    std::optional<QString> text = std::exchange(m_textToCommit, std::nullopt);
    if (!text) {
        if (!m_editor) return false;
        text = m_editor->text();
        // Looking is not editing: a value may have more lines than were shown.
        if (text == m_editor->textAtStart()) return true;
    }
    text = VQTextTrimLineBreaks(*text);
    // A single-line column stores only the first line, even of a pasted text with several.
    QVariant value = tableColumnText()->textMultiline ? *text : VQTextFirstLine(*text);
    QString refusal;
    if (!objectValue()->validateValue(value, identifier(), &refusal)) {
        const VQTagLibTableColumn* column = tableColumn();
        if (column->messageBlock)
            column->messageBlock(
                lorimel::aboutRefusal(column->title, refusal, refusal, objectValue(), identifier()));
        // The record keeps its old value when the new one is refused, whether or not the column
        // shows a message.
        return false;
    }
    objectValue()->setValueForKey(value, identifier());
    return true;
}

void VQTagLibTableCellViewText::clearContentImpl() {
    // Written directly, without the validation that an edited text goes through.
    objectValue()->setValueForKey(QString(), identifier());
}

void VQTagLibTableCellViewText::endEditingImpl() {
    if (!m_editor) return;
    VQTagLibTableCellEditor* editor = m_editor;
    // Hiding the editor takes its focus away, which could signal another end of the edit. With the
    // member cleared and the signals disconnected, that does not come back into this cell.
    m_editor = nullptr;
    editor->disconnect(this);
    // Has to be asked before hiding, since a hidden widget has no focus.
    const bool hadFocus = editor->hasFocus();
    editor->hide();
    // Deferred, because this may run within the editor's own signal.
    editor->deleteLater();
    if (hadFocus) tableView()->makeFirstResponder();
    requestRedraw();
}

bool VQTagLibTableCellViewText::showIntroductoryToolTip(QInputEvent* event) {
    VQPopoverMessageOptions options;
    options.fromViewRect = rect();
    options.title = u"Edit"_s;
    options.message =
        u"Several selected cells in column can be edited at the same time.\n"
        "Cells can be selected by mouse or by pressing Shift and Arrows.\n\n"
        "Press Enter or double click to edit one or more selected cells in column.\n"
        "When editing is done, press Enter again to accept changes.\n"_s;
    options.defaultButton = u"Start Editing"_s;
    options.popoverLocked = false;
    // The event lives only as long as its delivery, while the tip is answered later, so a copy is
    // kept. The callbacks share it and the last one frees it.
    const std::shared_ptr<QInputEvent> sameEvent(event ? static_cast<QInputEvent*>(event->clone()) : nullptr);
    const auto start = forThisRecord([this, sameEvent] {
        // Another edit may have begun while the tip was open, and it must not be disturbed.
        if (!tableView()->editingInProgress()) startEditing(sameEvent.get());
    });
    return VQIntroToolTipShow(tableView()->viewport(), u"TextCellStartEditing"_s, options, {.delayShows = 10},
                              [start](unsigned) { start(); });
}
