/*
 * Builds the preferences from two tables of check boxes and keeps the boxes in step with the
 * stored settings. A click stores the state of the whole panel, and a change of the settings makes
 * the panel load its boxes anew. The dialog is made when it is first shown and deleted once it has
 * agreed to close.
 */
#include "app/VQTagLibTablePreferences.h"

#include <QCheckBox>
#include <QLabel>
#include <QPointer>
#include <QVBoxLayout>

#include "app/Icons.h"
#include "commands/TableSettings.h"
#include "records/SongJobs.h"
#include "windows/WindowFrame.h"

namespace lorimel {

namespace {

constexpr SwitchPanelTexts general{"VQTagLibTablePreferencesWindowGeneralPanel", "General", "preferences"};
// A row has either a setting of its own or a bit in the shared preprocess flags. A null heading
// leaves it in the group above.
constexpr Switch generalSwitches[] = {
    {"New windows", "Show the find bar", &VQTableSettingShowFindInterfaceInNewWindow},
    {"Opened files", "Fit the columns to the texts", &VQTableSettingAdjustColumnWidthsAtOpening},
    {nullptr, "Unlock locked files", &VQTableSettingUnlockFilesAtOpening},
    {nullptr, "Fill missing tags from the names of files and folders", nullptr, ReadOptions::FillFromPath},
    {nullptr, "Remove extra spaces from tags", nullptr, ReadOptions::RemoveExtraSpaces},
};

constexpr SwitchPanelTexts confirmations{"VQTagLibTablePreferencesWindowConfirmationPanel", "Confirmations",
                                         "confirmations"};
constexpr Switch confirmationSwitches[] = {
    {"Ask before", "Closing a window", &VQTableSettingShowConfirmationBeforeClosingTheWindow},
    {nullptr, "Removing rows", &VQTableSettingShowConfirmationBeforeRemovingRows},
    {nullptr, "Applying a command to a single cell", &VQTableSettingShowConfirmationAboutExtendingSelection},
    {"Show a message about", "Tags changed while opening files",
     &VQTableSettingShowConfirmationAfterTagsUpdateAtOpening},
    {nullptr, "Tags changed by a command", &VQTableSettingShowConfirmationAfterTagsUpdate},
};

constexpr int margin = 24, indent = 12, gapAboveHeading = 12;

} // namespace

// Keeps a reference and a span rather than copies, so the texts and the table must outlive the
// panel, as the constants above do.
SwitchPanel::SwitchPanel(const SwitchPanelTexts& texts, std::span<const Switch> switches)
    : m_texts(texts), m_switches(switches) {
    auto* layout = new QVBoxLayout(this);
    // The top margin is 24 - 12 = 12, because the gap above the first heading adds the other 12.
    layout->setContentsMargins(margin, margin - gapAboveHeading, margin, margin);
    for (const Switch& each : switches) {
        if (each.heading) {
            auto* heading = new QLabel(QString::fromLatin1(each.heading));
            QFont bold = heading->font();
            bold.setBold(true);
            heading->setFont(bold);
            layout->addSpacing(gapAboveHeading);
            layout->addWidget(heading);
        }
        auto* box = new QCheckBox(QString::fromLatin1(each.title));
        auto* line = new QHBoxLayout;
        line->addSpacing(indent);
        line->addWidget(box);
        layout->addLayout(line);
        // Appended in the order of the switches: loadSettings and commitEditing pair box i with
        // switch i.
        m_boxes += box;
        // By mouse, keyboard or a screen reader.
        connect(box, &QCheckBox::toggled, this, &SwitchPanel::commitEditing);
    }
    loadSettings();
    // A message may have been told not to come again.
    VQTableSettingsObserverAdd(this, [this] { loadSettings(); });
}

QIcon SwitchPanel::toolbarItemImage() const {
    return appSymbol(m_texts.symbol);
}

void SwitchPanel::showEvent(QShowEvent* event) {
    loadSettings();
    VQPreferencesViewController::showEvent(event);
}

void SwitchPanel::loadSettings() {
    for (std::size_t i = 0; i < m_switches.size(); ++i) {
        const Switch& each = m_switches[i];
        QCheckBox* const box = m_boxes[qsizetype(i)];
        const QSignalBlocker blocker(box); // to show a setting is not to store it
        // A row without its own setting is on when its bit is set, as any nonzero result of the &
        // turns into true.
        box->setChecked(each.setting ? (*each.setting)()
                                     : VQTableSettingPreprocessFlags() & each.preprocessFlag);
    }
}

// Each stored setting shows all of them anew, so the boxes are read before.
bool SwitchPanel::commitEditing() {
    QList<bool> isOn;
    for (const QCheckBox* box : std::as_const(m_boxes)) isOn += box->isChecked();
    // One collects the bits of the ticked boxes, the other the bits this panel has at all. Were
    // there two rows with bits 1 and 2 and just the second ticked, they would end as 2 and 3.
    int preprocessFlags = 0, knownFlags = 0;
    for (qsizetype i = 0; const Switch& each : m_switches) {
        const bool value = isOn[i++];
        if (each.setting) (*each.setting)(value);
        if (value) preprocessFlags |= each.preprocessFlag;
        knownFlags |= each.preprocessFlag;
    }
    // The confirmations have no bits, so knownFlags stays 0 there and the flags are left alone.
    // Without the test, a click in that panel would store 0 over what the general panel has set.
    if (knownFlags) VQTableSettingPreprocessFlags(preprocessFlags);
    return true;
}

namespace {
// Becomes null by itself when the dialog is deleted, so the next show() makes a new one.
QPointer<VQPreferencesDialogController> dialog;
}

void VQTagLibTablePreferences::show() {
    if (!dialog)
        dialog = new VQPreferencesDialogController({new SwitchPanel(general, generalSwitches),
                                                    new SwitchPanel(confirmations, confirmationSwitches)});
    dialog->showWindow();
}

void VQTagLibTablePreferences::close() {
    // When a panel refuses, the dialog is kept, along with what was entered in it.
    if (dialog && dialog->closeWindow()) delete dialog;
}

void VQTagLibTablePreferences::setStayInFront(bool stay) {
    WindowFrame::setStayInFront(dialog, stay);
}

} // namespace lorimel
