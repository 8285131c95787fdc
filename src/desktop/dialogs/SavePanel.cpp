#include "dialogs/SavePanel.h"

#include <QGridLayout>
#include <QLineEdit>
#include <QListView>
#include <QStandardPaths>

#include "appkit/PanelLook.h"
#include "msgbox/MessageBox.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Not a way to a folder, which the panel follows.
bool isNameOfFile(const QString& text) {
    const QString last = text.section(u'/', -1);
    return !last.isEmpty() && last != "."_L1 && last != ".."_L1 && last != "~"_L1;
}

} // namespace

SavePanel::SavePanel() {
    setAttribute(Qt::WA_DeleteOnClose);
    setOption(DontUseNativeDialog); // it has no place for further choices
    setOption(DontConfirmOverwrite);
    setOption(HideNameFilterDetails);
    setAcceptMode(AcceptSave);
    setLabelText(LookIn, u"Folder:"_s);
    setDirectory(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
    addMusicFolder(*this);
    tidy(*this);
    // Qt's own button offers to open a folder that has the name without the extension.
    connect(nameField(), &QLineEdit::textChanged, this, [this](const QString& name) {
        if (isNameOfFile(name)) setLabelText(Accept, m_prompt);
    });
}

void SavePanel::setPrompt(const QString& prompt) {
    m_prompt = prompt;
    setLabelText(Accept, prompt);
}

void SavePanel::setMessage(const QString& message) {
    showMessage(*this, message);
}

void SavePanel::setNameFieldLabel(const QString& label) {
    setLabelText(FileName, label);
}

void SavePanel::setAccessoryView(QWidget* view) {
    auto* grid = qobject_cast<QGridLayout*>(layout());
    auto* types = findChild<QWidget*>(u"fileTypeCombo"_s); // never to be seen, its filter follows the name
    int row, column, rowSpan, columnSpan;
    grid->getItemPosition(grid->indexOf(types), &row, &column, &rowSpan, &columnSpan);
    grid->addWidget(view, row, column, rowSpan, columnSpan);
}

QLineEdit* SavePanel::nameField() const {
    return findChild<QLineEdit*>(u"fileNameEdit"_s);
}

void SavePanel::setAllowedExtensions(const QStringList& allowed, const QStringList& others) {
    m_allowed = allowed;
    m_others = others;
    QStringList patterns;
    for (const QString& extension : allowed) patterns += "*."_L1 + extension;
    const QString typed = nameField()->text();
    setNameFilter(patterns.join(u' ')); // would change the name in its own way
    nameField()->setText(typed);
    completeName();
    for (const auto* name : {"fileTypeLabel", "fileTypeCombo"}) // there is nothing to choose
        if (auto* view = findChild<QWidget*>(QLatin1String(name))) view->hide();
}

void SavePanel::setName(const QString& name) {
    nameField()->setText(name);
    completeName();
}

void SavePanel::completeName() {
    QString name = nameField()->text();
    if (m_allowed.isEmpty() || !isNameOfFile(name)) return;
    const QString extension = QFileInfo(name).suffix();
    if (m_allowed.contains(extension, Qt::CaseInsensitive)) return;
    if (m_others.contains(extension, Qt::CaseInsensitive)) name.chop(extension.size() + 1);
    // What is selected, such as a folder that has the name without the extension, would count for more.
    if (const auto* files = findChild<QListView*>(u"listView"_s)) files->selectionModel()->clearSelection();
    nameField()->setText(name + u'.' + m_allowed.first());
}

// What one would type anew is selected.
void SavePanel::showEvent(QShowEvent* event) {
    QFileDialog::showEvent(event);
    nameField()->setFocus();
    nameField()->setSelection(0, int(QFileInfo(nameField()->text()).completeBaseName().size()));
}

std::string SavePanel::path() const {
    return QFile::encodeName(selectedFiles().value(0)).toStdString();
}

void SavePanel::accept() {
    completeName();
    const QFileInfo file(selectedFiles().value(0));
    if (file.exists() && !file.isDir())
        askToReplace(file.fileName());
    else
        QFileDialog::accept();
}

void SavePanel::askToReplace(const QString& name) {
    MessageBoxOptions options;
    options.title = u"Replace File"_s;
    options.message = u'"' + name + u"\" already exists.\nDo you want to replace it?"_s;
    options.defaultButton = u"Replace"_s;
    options.alternateButton = u"Cancel"_s;
    options.flags = VQMessageBoxFlagAlternateIsDefault;
    VQMessageBoxRun(this, options, this, [this](int button, bool) {
        if (button == VQAlertResultDefault) QFileDialog::accept();
    });
}

SavePanel* VQNSSavePanelCreate() {
    return new SavePanel;
}

} // namespace lorimel
