/*
 * Gives the selected cells a sequence of track numbers, as chosen in a popover. `makeView` builds
 * the fields, fills them from the settings and then connects them, so that a new start number also
 * renews the tracks total. Return stores the choices and passes them to `numberTracks`.
 */
#include "cells/VQTagLibTableCellViewTextTrackNumber.h"

#include <QFormLayout>

#include "commands/Cells.h"
#include "files/Settings.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// The choices are stored under this name; with another one the stored ones would no longer be
// found.
constexpr const char* domain = "VQTagLibTableTrackNumberPopoverSetting";
constexpr int largest = 99999;

QSpinBox* makeNumberField(const QString& tip) {
    auto* field = new QSpinBox;
    // A spin box forces values into its range: a stored start of 0 becomes 1, and a total beyond
    // `largest` stops there. As no field can hold 0, `commit` can use it for "no total".
    field->setRange(1, largest);
    field->setToolTip(tip);
    return field;
}

} // namespace

// A path has one track number only.
CellAction VQTagLibTableCellViewTextTrackNumber::loadTagsFromPathMenuItem() const {
    return loadPathPartItem(loadTagsFromPathMenuItemTitle(), "trackNumber");
}

std::unique_ptr<CellEdit> VQTagLibTableCellViewTextTrackNumber::editByButton(const Cells& cells) const {
    // A sequence needs two cells or more; for fewer there is a message and no popover.
    if (cells.records.size() > 1)
        return std::make_unique<VQTagLibTableCellViewTextTrackNumberPopoverController>(table(), objectValue(),
                                                                                       cells);
    showRefusal(
        u"Assign Track Numbers"_s,
        u"Please select a few cells with Track Numbers.\nCells can be selected by mouse or by pressing "
        "Shift and Arrows."_s);
    return nullptr;
}

QWidget* VQTagLibTableCellViewTextTrackNumberPopoverController::makeView() {
    auto* view = new QWidget;
    auto* layout = new QFormLayout(view);
    textFieldStartWithTrackNumber = makeNumberField(
        u"Start Track Number\n\nEnter the start track number here. The generated sequence of Track Numbers "
        "will start with this number."_s);
    checkBoxUpdateTracksTotal = new QCheckBox(u"Update tracks total:"_s);
    checkBoxUpdateTracksTotal->setToolTip(
        u"Update Tracks Total\n\nCheck this option when 'Tracks Total' should be updated along with the "
        "Track Numbers."_s);
    textFieldUpdateTracksTotal = makeNumberField(
        u"Tracks Total\n\nThe value of Tracks Total is calculated automatically with the use of Start Track "
        "Number and the length of the selected sequence. If the calculated value does not suit, enter your "
        "own here."_s);
    checkBoxRandomize = new QCheckBox(u"Randomize"_s);
    checkBoxRandomize->setToolTip(
        u"Randomize\n\nCheck this option to put generated track numbers at random places in selection."_s);
    layout->addRow(u"Start with track number:"_s, textFieldStartWithTrackNumber);
    layout->addRow(checkBoxUpdateTracksTotal, textFieldUpdateTracksTotal);
    layout->addRow(checkBoxRandomize);

    QPushButton* done = makeDoneButton();
    layout->addRow(done);
    layout->setAlignment(done, Qt::AlignRight);

    // Comes before the connections: it sets the total and whether its field is enabled without
    // their help.
    loadSettings();
    // Replaces a total that the user entered, so an own total has to be typed after the start
    // number.
    connect(textFieldStartWithTrackNumber, &QSpinBox::valueChanged, this,
            [this] { textFieldUpdateTracksTotal->setValue(lastNumber()); });
    connect(checkBoxUpdateTracksTotal, &QCheckBox::toggled, textFieldUpdateTracksTotal, &QWidget::setEnabled);
    return view;
}

void VQTagLibTableCellViewTextTrackNumberPopoverController::popoverDidShow() {
    textFieldStartWithTrackNumber->setFocus();
    // The first digit typed then replaces the old number.
    textFieldStartWithTrackNumber->selectAll();
}

void VQTagLibTableCellViewTextTrackNumberPopoverController::loadSettings() {
    textFieldStartWithTrackNumber->setValue(VQSettingGetInt(domain, "StartTrackNumber", 1));
    // Follows the start field, as the last number depends on the number in it.
    textFieldUpdateTracksTotal->setValue(lastNumber());
    checkBoxUpdateTracksTotal->setChecked(VQSettingGetBool(domain, "TracksTotalCheckbox", true));
    textFieldUpdateTracksTotal->setEnabled(checkBoxUpdateTracksTotal->isChecked());
    checkBoxRandomize->setChecked(VQSettingGetBool(domain, "Randomize", false));
}

// The total is not stored, since it depends on the selection and is calculated anew whenever the
// popover opens.
void VQTagLibTableCellViewTextTrackNumberPopoverController::saveSettings() const {
    VQSettingSetInt(domain, "StartTrackNumber", textFieldStartWithTrackNumber->value());
    VQSettingSetBool(domain, "TracksTotalCheckbox", checkBoxUpdateTracksTotal->isChecked());
    VQSettingSetBool(domain, "Randomize", checkBoxRandomize->isChecked());
}

bool VQTagLibTableCellViewTextTrackNumberPopoverController::commit(VQEditEnd reason) {
    // Any other way of closing keeps the numbers and the stored choices as they were.
    if (reason != VQEditEnd::Return) return false;
    saveSettings();
    // The field of the total keeps its number while disabled, so the check box decides: with 14 in
    // the field and no check mark, 0 is passed.
    numberTracks(table(), cells(),
                 {.start = textFieldStartWithTrackNumber->value(),
                  .total = checkBoxUpdateTracksTotal->isChecked() ? textFieldUpdateTracksTotal->value() : 0,
                  .isShuffled = checkBoxRandomize->isChecked()});
    return true;
}

} // namespace lorimel
