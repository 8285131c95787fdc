/*
 * Composes one value from the genres found in the selected cells. `composeContent` weighs the
 * values of their records and, if these yield at least two genres, opens a popover with a
 * checkable button for each of the first thirty; otherwise it shows a refusal. Every toggle shows
 * the composed result, and Return writes it through `commitText`.
 */
#include "cells/VQTagLibTableCellViewTextGenre.h"

#include <QGroupBox>
#include <QVBoxLayout>

#include "appkit/Views.h"
#include "commands/Reports.h"
#include "windows/KeyboardLetters.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr std::size_t mostGenres = 30;
constexpr int columns = 3, longestTitle = 12;

QPushButton* makeButton(const QString& genre) {
    // "Progressive Metal" becomes "Progressive ...", its first 12 letters and the dots; the tool
    // tip has the whole name.
    const QString title = genre.size() > longestTitle ? genre.left(longestTitle) + "..."_L1 : genre;
    // A button takes "&" for the mark of a shortcut, so "R&B" would lose it.
    auto* button = new QPushButton(withPlainAmpersands(title));
    button->setToolTip(plainToolTip(genre));
    button->setCheckable(true);
    // In a dialog, an auto-default button with the focus takes Return for itself.
    button->setAutoDefault(false);
    return button;
}

// That it is pressed would hardly be seen.
void showChoice(QAbstractButton* button) {
    // Begins with a fresh palette each time, which removes the highlight from a button that is no
    // longer checked.
    QPalette palette;
    if (button->isChecked()) {
        palette.setColor(QPalette::Button, palette.color(QPalette::Highlight));
        palette.setColor(QPalette::ButtonText, palette.color(QPalette::HighlightedText));
    }
    button->setPalette(palette);
}

} // namespace

QList<CellAction> VQTagLibTableCellViewTextGenre::accessoryButtonMenuContextMenuSpecialItemsTop() const {
    // The action keeps a pointer to this cell, so it must not be run after the cell is gone.
    return {{.title = "Compose "_L1 + column().title + "..."_L1,
             .run = [this](const Cells& cells) { return composeContent(cells); }}};
}

std::unique_ptr<CellEdit> VQTagLibTableCellViewTextGenre::composeContent(const Cells& cells) const {
    const QString title = "Compose "_L1 + column().title;
    // Stays empty for a read-only cell, where more values would not help.
    QString problem;
    if (!readOnly()) {
        QStringList values;
        for (const VQTagLibRecordPtr& record : cells.records) values.append(record->textForKey(identifier()));
        GenreWeights weights = VQGenreWeightsCompose(values);
        // Counts genres, not cells: one cell with two genres is enough, and several cells that
        // share a single genre are not.
        if (VQGenreListFromWeights(weights).size() > 1)
            return std::make_unique<VQTagLibTableCellViewTextGenrePopoverController>(
                table(), objectValue(), cells, std::move(weights));
        problem =
            u"Please enter two or more values, separated by ';' or '//' characters.\n\nThis operation can "
            "be applied to several cells at the same time.\nCells can be selected by mouse or by pressing "
            "Shift and Arrows."_s;
    }
    showRefusal(title, problem);
    return nullptr;
}

VQTagLibTableCellViewTextGenrePopoverController::VQTagLibTableCellViewTextGenrePopoverController(
    Table& table, const VQTagLibRecordPtr& shown, const Cells& cells, GenreWeights weights)
    : VQTagLibTableCellViewPopoverController(table, shown, cells),
      m_weights(std::move(weights)),
      m_genres(VQGenreListFromWeights(m_weights)) {
    // Cut before the buttons are made, so that buttons and genres have the same indexes.
    if (m_genres.size() > mostGenres) m_genres.resize(mostGenres);
}

QWidget* VQTagLibTableCellViewTextGenrePopoverController::makeView() {
    auto* view = new QWidget;
    auto* layout = new QVBoxLayout(view);
    auto* box = new QGroupBox("Compose "_L1 + VQTagLibTableColumn::of(field()).title);
    auto* grid = new QGridLayout(box);
    int width = 0;
    for (const std::string& genre : m_genres) {
        QPushButton* button = makeButton(QString::fromStdString(genre));
        // Genres above half the weight start checked; exactly 0.5 does not.
        button->setChecked(VQGenreWeightGet(m_weights, genre) > 0.5);
        showChoice(button);
        // Connected after `setChecked`, because `showResult` needs the label that is made further
        // down. That is why the first `showChoice` is called directly.
        connect(button, &QPushButton::toggled, this, [this, button] {
            showChoice(button);
            showResult();
        });
        width = std::max(width, button->sizeHint().width());
        const int number = int(m_buttons.size());
        // Filled row by row: button 4 goes to row 1, column 1.
        grid->addWidget(button, number / columns, number % columns);
        m_buttons.append(button);
    }
    // All columns get the width of the widest button, so hints of 60, 90 and 75 make each at least
    // 90 wide.
    for (int column = 0; column < columns; ++column) grid->setColumnMinimumWidth(column, width);
    popoverExampleLabel = new QLabel;
    popoverExampleLabel->setTextFormat(Qt::PlainText);
    popoverExampleLabel->setWordWrap(true);
    // `rowCount` is the first free row: seven genres fill rows 0 to 2 and the label goes to row 3.
    grid->addWidget(popoverExampleLabel, grid->rowCount(), 0, 1, columns);
    layout->addWidget(box);
    m_doneButton = makeDoneButton();
    layout->addWidget(m_doneButton, 0, Qt::AlignRight);
    showResult();
    return view;
}

void VQTagLibTableCellViewTextGenrePopoverController::popoverDidShow() {
    moveWithArrows(m_buttons, {m_doneButton});
    m_buttons.first()->setFocus(Qt::TabFocusReason);
}

// Takes the names from `m_genres`, as the titles of the buttons may be shortened.
QString VQTagLibTableCellViewTextGenrePopoverController::composeResult() const {
    std::vector<std::string> chosen;
    for (qsizetype i = 0; i < m_buttons.size(); ++i)
        if (m_buttons[i]->isChecked()) chosen.push_back(m_genres[i]);
    return QString::fromStdString(VQGenreComposeResult(chosen));
}

void VQTagLibTableCellViewTextGenrePopoverController::showResult() {
    const QString result = composeResult();
    popoverExampleLabel->setText(result.isEmpty() ? u"Undefined options. Composing will have no effect"_s
                                                  : result);
}

bool VQTagLibTableCellViewTextGenrePopoverController::commit(VQEditEnd reason) {
    const QString result = composeResult();
    // With no genre chosen the result can be empty; then nothing is written, even with Return.
    return reason == VQEditEnd::Return && !result.isEmpty() && commitText(result, reason);
}

} // namespace lorimel
