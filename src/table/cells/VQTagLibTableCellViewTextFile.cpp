/*
 * Lets the user choose in a popover which tags and which style make up a file name. The check
 * boxes start with the stored flags, and every toggle composes an example from the song of the
 * shown cell. Return stores the flags and passes them with the cells of the edit to
 * `composeFileNames`.
 */
#include "cells/VQTagLibTableCellViewTextFile.h"

#include <QCheckBox>
#include <QGridLayout>

#include "appkit/Views.h"
#include "commands/Cells.h"
#include "commands/TableSettings.h"
#include "loadtags/FileNames.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// The check boxes are created in this order, and `currentComposeFlags` finds the flag of a box by
// its index here. Rows and columns are just places in the grid; row 3 belongs to the example.
constexpr struct {
    const char* title;
    unsigned flag;
    int row, column;
} options[] = {
    {"Track #", FileNameTrackNumber, 0, 0},
    {"Artist", FileNameArtist, 1, 0},
    {"Title", FileNameTitle, 2, 0},
    {"Album Artist", FileNameAlbumArtist, 0, 1},
    {"Album", FileNameAlbum, 1, 1},
    {"Year", FileNameYear, 2, 1},
    {"Use Hyphen", FileNameDashes, 0, 2},
    {"Use Underscores", FileNameUnderscores, 1, 2},
    {"Use Lower Case", FileNameLowercase, 2, 2},
};
constexpr unsigned anyTag = 0xFFF;

} // namespace

// A name that the file could not take.
bool VQTagLibTableCellViewTextFile::hasError() const {
    return VQTagLibTableCellViewText::hasError() || (objectValue()->hasRenameError() && modified());
}

std::unique_ptr<CellEdit> VQTagLibTableCellViewTextFile::editByButton(const Cells& cells) const {
    return std::make_unique<VQTagLibTableCellViewTextFilePopoverController>(table(), objectValue(), cells);
}

QWidget* VQTagLibTableCellViewTextFilePopoverController::makeView() {
    auto* view = new QWidget;
    auto* layout = new QGridLayout(view);
    layout->setHorizontalSpacing(layout->horizontalSpacing() * 3);
    const unsigned flags = VQTableSettingComposeFileNameFlags();
    for (const auto& option : options) {
        auto* checkBox = new QCheckBox(QLatin1String(option.title));
        checkBox->setChecked(flags & option.flag);
        // Connected after `setChecked`, whose signal would otherwise reach `updateExampleField`
        // while there is no `exampleField` yet.
        connect(checkBox, &QCheckBox::toggled, this, [this] { updateExampleField(); });
        layout->addWidget(checkBox, option.row, option.column);
        m_checkBoxes.append(checkBox);
    }
    exampleField = new QLabel;
    exampleField->setTextFormat(Qt::PlainText);
    exampleField->setWordWrap(true);
    // Keeps two lines free, so a name that wraps once needs no more height.
    exampleField->setMinimumHeight(2 * exampleField->fontMetrics().lineSpacing());
    layout->addWidget(exampleField, 3, 0, 1, 3);
    m_doneButton = makeDoneButton();
    layout->addWidget(m_doneButton, 4, 2, Qt::AlignRight);
    updateExampleField();
    return view;
}

void VQTagLibTableCellViewTextFilePopoverController::popoverDidShow() {
    moveWithArrows(m_checkBoxes, {m_doneButton});
    m_checkBoxes.first()->setFocus(Qt::TabFocusReason);
}

unsigned VQTagLibTableCellViewTextFilePopoverController::currentComposeFlags() const {
    unsigned flags = 0;
    for (qsizetype i = 0; i < m_checkBoxes.size(); ++i)
        if (m_checkBoxes[i]->isChecked()) flags |= options[i].flag;
    return flags;
}

void VQTagLibTableCellViewTextFilePopoverController::updateExampleField() {
    const unsigned flags = currentComposeFlags();
    QString example = u"Undefined options. Renaming will have no effect."_s;
    // Without a bit of `anyTag` there is nothing to make a name of and the first message stays. An
    // empty name, from a song that lacks the chosen tags, gets the second.
    if (flags & anyTag) example = fileNameOf(shown()->song(), flags);
    if (example.isEmpty()) example = u"Undefined tags. Renaming will have no effect."_s;
    exampleField->setText(example);
    exampleField->setToolTip(plainToolTip(example));
}

bool VQTagLibTableCellViewTextFilePopoverController::commit(VQEditEnd reason) {
    // Closing in another way leaves both the stored flags and the file names as they were.
    if (reason != VQEditEnd::Return) return false;
    VQTableSettingComposeFileNameFlags(currentComposeFlags());
    composeFileNames(table(), cells(), currentComposeFlags());
    return true;
}

} // namespace lorimel
