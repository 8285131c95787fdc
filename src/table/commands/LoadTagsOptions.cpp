/*
 * Shows one check box per import flag and keeps their state in a table setting. flags() builds the
 * bits from the checked boxes, and each toggle stores them and updates which controls are enabled.
 * Loading goes the other way and blocks the signals meanwhile.
 */
#include "commands/LoadTagsOptions.h"

#include <QVBoxLayout>

#include "commands/TableSettings.h"
#include "loadtags/ImportSources.h"

using namespace Qt::StringLiterals;

namespace lorimel {

VQTagLibTableViewLoadTagsViewController::VQTagLibTableViewLoadTagsViewController() {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    addCheckBox(u"File and folder names, and pictures beside the songs"_s, ImportPaths);
    addCheckBox(u"Music"_s, ImportMusicLibrary);
    addCheckBox(u"Online services"_s, ImportNetwork);
    layout->addSpacing(layout->spacing());
    useExistingTagsForNetworkSearch = addCheckBox(u"Search with the tags that are there"_s, ImportUseTags);
    addCheckBox(u"Fill empty cells only"_s, ImportMissingOnly);
    // Comes last, since it sets the boxes in m_options and uses useExistingTagsForNetworkSearch,
    // which is null until its box has been added.
    loadSettings();
}

QCheckBox* VQTagLibTableViewLoadTagsViewController::addCheckBox(const QString& title, unsigned flag) {
    auto* checkBox = new QCheckBox(title, this);
    layout()->addWidget(checkBox);
    connect(checkBox, &QCheckBox::toggled, this, [this] {
        saveSettings();
        enableControls();
    });
    m_options.append({checkBox, flag});
    return checkBox;
}

unsigned VQTagLibTableViewLoadTagsViewController::flags() const {
    unsigned flags = 0;
    for (const auto& [checkBox, flag] : m_options)
        if (checkBox->isChecked()) flags |= flag;
    return flags;
}

QList<QAbstractButton*> VQTagLibTableViewLoadTagsViewController::checkBoxes() const {
    QList<QAbstractButton*> checkBoxes;
    for (const Option& option : m_options) checkBoxes.append(option.checkBox);
    return checkBoxes;
}

void VQTagLibTableViewLoadTagsViewController::setDependendButton(QPushButton* button) {
    dependendButton = button;
    enableControls();
}

void VQTagLibTableViewLoadTagsViewController::loadSettings() {
    const auto flags = unsigned(VQTableSettingLoadTagsFlags());
    for (const auto& [checkBox, flag] : m_options) {
        // Without the blocker each setChecked() that changes a box would store the flags with only
        // part of the boxes set. It also keeps enableControls() from running, hence the call after
        // the loop.
        const QSignalBlocker blocker(checkBox);
        checkBox->setChecked(flags & flag);
    }
    enableControls();
}

void VQTagLibTableViewLoadTagsViewController::saveSettings() {
    VQTableSettingLoadTagsFlags(int32_t(flags()));
}

void VQTagLibTableViewLoadTagsViewController::enableControls() {
    const unsigned flags = this->flags();
    if (dependendButton) dependendButton->setEnabled(flags & ImportAnySource);
    // A disabled box keeps its check mark, so flags() can still contain ImportUseTags when neither
    // source is chosen.
    useExistingTagsForNetworkSearch->setEnabled(flags & (ImportNetwork | ImportMusicLibrary));
}

} // namespace lorimel
