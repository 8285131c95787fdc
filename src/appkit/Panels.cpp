/*
 * Builds the panels for opening and saving on top of Qt's file dialog. The kind of choice decides
 * between the desktop's dialog and Qt's own, and only the latter can take a replaced button, a
 * message label or greyed-out rows. When files and folders can both be chosen, the replacement
 * button collects the selection itself; otherwise Qt's accepting applies. The panels delete
 * themselves on closing, so the chosen paths must be read while the result is being handled.
 */
#include "appkit/Panels.h"

#include <QDialogButtonBox>
#include <QFileSystemModel>
#include <QHeaderView>
#include <QIdentityProxyModel>
#include <QLabel>
#include <QLayout>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QScreen>
#include <QSplitter>
#include <QStandardPaths>
#include <QTreeView>

#include "platform/SettingsStore.h"

using namespace Qt::StringLiterals;

namespace {

std::string systemPath(const QString& path) {
    return QFile::encodeName(path).toStdString();
}

// Greys out the rows that the caller's test refuses. The test runs whenever a view asks for a
// row's flags, so it should be quick, and it must not be an empty function.
class ChoosablePaths : public QIdentityProxyModel {
  public:
    ChoosablePaths(VQNSOpenPanel::MayChoose mayChoose, QObject* parent)
        : QIdentityProxyModel(parent), m_mayChoose(std::move(mayChoose)) {}

    Qt::ItemFlags flags(const QModelIndex& index) const override {
        const Qt::ItemFlags flags = QIdentityProxyModel::flags(index);
        const QString path = index.data(QFileSystemModel::FilePathRole).toString();
        return m_mayChoose(systemPath(path)) ? flags : flags & ~(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
    }

  private:
    VQNSOpenPanel::MayChoose m_mayChoose;
};

// Qt opens its dialog with hardly any room for names.
void makeRoomy(QFileDialog& panel) {
    panel.resize(QSize(860, 540).boundedTo(panel.screen()->availableSize() * 0.9));
    // The two widths add up to the 860 of the full size. In a desktop dialog these child widgets
    // do not exist and the steps are skipped.
    if (auto* splitter = panel.findChild<QSplitter*>()) splitter->setSizes({170, 690});
    if (auto* list = panel.findChild<QTreeView*>(u"treeView"_s)) {
        // In Qt's file model column 0 is the name and column 3 the date of change.
        list->header()->resizeSection(0, 360);
        list->header()->resizeSection(3, 150);
    }
}

void addMusicFolder(QFileDialog& panel) {
    const QString music = QStandardPaths::writableLocation(QStandardPaths::MusicLocation);
    QList<QUrl> places = panel.sidebarUrls();
    const QUrl url = QUrl::fromLocalFile(music);
    if (QFileInfo(music).isDir() && !places.contains(url)) panel.setSidebarUrls(places << url);
}

} // namespace

VQNSOpenPanel::VQNSOpenPanel(Choice choice) : m_choice(choice) {
    setAttribute(Qt::WA_DeleteOnClose);
    // The desktop's own dialogs take either files or folders.
    setOption(DontUseNativeDialog, choice == FilesAndFolders);
    setFileMode(choice == Folders ? Directory : ExistingFiles);
    setOption(ShowDirsOnly, choice == Folders);
    setOption(HideNameFilterDetails);
    setOption(ReadOnly); // F2 and Delete would change the files
    addMusicFolder(*this);
    if (choice != Folders) beginWhereLastUsed();
    // Has to follow the option above that turns off the desktop's dialog, since the button box
    // exists only in Qt's own.
    if (choice == FilesAndFolders) replaceButton();
    if (testOption(DontUseNativeDialog)) makeRoomy(*this);
}

void VQNSOpenPanel::beginWhereLastUsed() {
    const QString key = u"VQNSOpenPanel/Folder"_s;
    const QString folder = SettingsStore::shared()->value(key).toString();
    // A remembered folder that has gone is ignored. The new one is stored on acceptance, so
    // cancelling keeps the old; panels for folders alone take no part in this.
    if (QFileInfo(folder).isDir()) setDirectory(folder);
    connect(this, &QDialog::accepted, this,
            [this, key] { SettingsStore::shared()->setValue(key, directory().path()); });
}

// Qt's own button enters a selected folder instead of choosing it.
void VQNSOpenPanel::replaceButton() {
    auto* box = findChild<QDialogButtonBox*>();
    QPushButton* own = box->button(QDialogButtonBox::Open);
    // The action role makes the box itself neither accept nor reject, which leaves the click to
    // the connection below.
    m_button = box->addButton(own->text(), QDialogButtonBox::ActionRole);
    m_button->setDefault(true);
    own->hide();
    connect(m_button, &QPushButton::clicked, this, &VQNSOpenPanel::acceptSelection);
}

void VQNSOpenPanel::setAllowsMultipleSelection(bool allows) {
    // A panel for folders must stay in directory mode, hence the call has no effect there.
    if (m_choice != Folders) setFileMode(allows ? ExistingFiles : ExistingFile);
}

void VQNSOpenPanel::setAllowedExtensions(const QString& description, const QStringList& extensions) {
    QStringList patterns;
    for (const QString& extension : extensions) patterns += "*."_L1 + extension;
    // "Audio" with mp3 and flac becomes "Audio (*.mp3 *.flac)". An empty list leaves the filter as
    // it was.
    if (!patterns.isEmpty()) setNameFilter(description + " ("_L1 + patterns.join(u' ') + u')');
}

void VQNSOpenPanel::setPrompt(const QString& prompt) {
    // Once Qt's button is hidden, its label would not be seen.
    if (m_button)
        m_button->setText(prompt);
    else
        setLabelText(Accept, prompt);
}

void VQNSOpenPanel::setMessage(const QString& message) {
    if (!testOption(DontUseNativeDialog)) return setWindowTitle(message);
    auto* label = new QLabel(message);
    // Plain text keeps a name with "<" or "&" in it from being read as markup.
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setContentsMargins(11, 11, 11, 4);
    layout()->setMenuBar(label); // the place above everything else
}

void VQNSOpenPanel::setMayChoose(MayChoose mayChoose) {
    // Must come first: Qt takes a proxy model only when it uses its own widgets.
    setOption(DontUseNativeDialog);
    setProxyModel(new ChoosablePaths(mayChoose, this));
    // Moved last, after the proxy model has been given its copy.
    m_mayChoose = std::move(mayChoose);
    // Repeated here because the widgets may not have existed when the constructor ran.
    makeRoomy(*this);
}

QStringList VQNSOpenPanel::selectedInView() const {
    QStringList paths;
    const auto* view = findChild<QListView*>(u"listView"_s);
    if (!view) return paths;
    for (const QModelIndex& index : view->selectionModel()->selectedRows())
        paths += index.data(QFileSystemModel::FilePathRole).toString();
    return paths;
}

// Without a selection the folder that is shown is meant. A typed path is followed as in any such dialog.
void VQNSOpenPanel::acceptSelection() {
    const auto* typed = findChild<QLineEdit*>(u"fileNameEdit"_s);
    QStringList selected = selectedInView();
    if (selected.isEmpty() && typed->text().isEmpty()) selected += directory().path();
    // Selected files alone go through the usual accepting. As soon as a folder is among them, the
    // whole selection is kept and the dialog closed directly, since Qt's accepting would enter the
    // folder. While the name field has the keyboard, the typed text counts instead.
    const bool hasFolder =
        std::ranges::any_of(selected, [](const QString& path) { return QFileInfo(path).isDir(); });
    if (!hasFolder || typed->hasFocus()) return accept();
    m_chosen = selected;
    QDialog::accept();
}

void VQNSOpenPanel::accept() {
    // A typed path gets past the greyed-out rows, so it is tested here; one refused path keeps the
    // panel open.
    if (m_mayChoose && !std::ranges::all_of(paths(), m_mayChoose)) return;
    QFileDialog::accept();
}

std::vector<std::string> VQNSOpenPanel::paths() const {
    std::vector<std::string> paths;
    // The kept selection is filled only when a folder was chosen by the button; in other cases Qt
    // knows the files.
    for (const QString& path : m_chosen.isEmpty() ? selectedFiles() : m_chosen)
        paths.push_back(systemPath(path));
    return paths;
}

VQNSOpenPanel* VQNSOpenPanelCreate(VQNSOpenPanel::Choice choice) {
    return new VQNSOpenPanel(choice);
}

QFileDialog* VQNSSavePanelCreate() {
    auto* panel = new QFileDialog;
    // The caller must not use the pointer after the panel has closed.
    panel->setAttribute(Qt::WA_DeleteOnClose);
    panel->setAcceptMode(QFileDialog::AcceptSave);
    return panel;
}
