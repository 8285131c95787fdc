/*
 * Lets the user choose files, folders or both, with the desktop's dialog where that can do it and
 * with Qt's where it cannot. For files and folders together, a button of its own replaces Qt's,
 * and choose() ends the dialog past QFileDialog, which would enter a folder. Typed text and
 * selected rows can disagree, so m_isTyped keeps which of them is meant, and the rest is
 * deselected before accepting. The result is read through paths().
 */
#include "appkit/Panels.h"

#include <QDialogButtonBox>
#include <QFileSystemModel>
#include <QIdentityProxyModel>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>

#include "appkit/PanelLook.h"

#include "platform/SettingsStore.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

std::string systemPath(const QString& path) {
    return QFile::encodeName(path).toStdString();
}

class ChoosablePaths : public QIdentityProxyModel {
  public:
    ChoosablePaths(OpenPanel::MayChoose mayChoose, QObject* parent)
        : QIdentityProxyModel(parent), m_mayChoose(std::move(mayChoose)) {}

    // Views ask for flags again and again, so the test should be quick. A refused path loses both
    // flags and can be neither clicked nor selected, but it can still be typed, which accept()
    // checks.
    Qt::ItemFlags flags(const QModelIndex& index) const override {
        const Qt::ItemFlags flags = QIdentityProxyModel::flags(index);
        const QString path = index.data(QFileSystemModel::FilePathRole).toString();
        return m_mayChoose(systemPath(path)) ? flags : flags & ~(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
    }

  private:
    OpenPanel::MayChoose m_mayChoose;
};

} // namespace

OpenPanel::OpenPanel(Choice choice) : m_choice(choice) {
    setAttribute(Qt::WA_DeleteOnClose);
    // The desktop's own dialogs take either files or folders.
    setOption(DontUseNativeDialog, choice == FilesAndFolders);
    setFileMode(choice == Folders ? Directory : ExistingFiles);
    setOption(ShowDirsOnly, choice == Folders);
    setOption(HideNameFilterDetails);
    setOption(ReadOnly); // F2 and Delete would change the files
    if (choice != Folders) beginWhereLastUsed();
    addMusicFolder(*this);
    // Needs Qt's own widgets, which exist because the native dialog was switched off above for
    // this choice.
    if (choice == FilesAndFolders) replaceButton();
    if (!isDrawnByQt()) return;
    tidy(*this);
    watchWhatIsMeant();
}

// The dialogs of a desktop have no layout here.
bool OpenPanel::isDrawnByQt() const {
    return layout() != nullptr;
}

void OpenPanel::beginWhereLastUsed() {
    const QString key = u"VQNSOpenPanel/Folder"_s;
    const QString folder = SettingsStore::shared()->value(key).toString();
    if (QFileInfo(folder).isDir()) setDirectory(folder);
    connect(this, &QDialog::accepted, this, [this, key] {
        const QString chosen = QFile::decodeName(paths().front().c_str()), shown = directory().path();
        // For a chosen "/music/a.flac" or "/music/Live", "/music" is kept. If the shown folder
        // "/music" was itself chosen it is kept as it is, since its parent would be "/".
        SettingsStore::shared()->setValue(key, chosen == shown ? shown : QFileInfo(chosen).path());
    });
}

// Qt's own button enters a selected folder instead of choosing it.
void OpenPanel::replaceButton() {
    auto* box = findChild<QDialogButtonBox*>();
    QPushButton* own = box->button(QDialogButtonBox::Open);
    // With ActionRole the box does not accept by itself, so a click reaches acceptSelection alone.
    m_button = box->addButton(own->text(), QDialogButtonBox::ActionRole);
    m_button->setDefault(true);
    own->hide();
    connect(m_button, &QPushButton::clicked, this, &OpenPanel::acceptSelection);
}

void OpenPanel::setAllowsMultipleSelection(bool allows) {
    // Another file mode would turn a panel for folders into one for files.
    if (m_choice != Folders) setFileMode(allows ? ExistingFiles : ExistingFile);
}

void OpenPanel::setAllowedExtensions(const QString& description, const QStringList& extensions) {
    QStringList patterns;
    for (const QString& extension : extensions) patterns += "*."_L1 + extension;
    // "Audio" with mp3 and flac gives "Audio (*.mp3 *.flac)". An empty list leaves the filter as
    // it was.
    if (!patterns.isEmpty()) setNameFilter(description + " ("_L1 + patterns.join(u' ') + u')');
}

void OpenPanel::setPrompt(const QString& prompt) {
    setWindowTitle(prompt);
    if (m_button)
        m_button->setText(prompt);
    else
        setLabelText(Accept, prompt);
}

void OpenPanel::setMessage(const QString& message) {
    // Without a layout the title is the only place, and there the later of setPrompt and
    // setMessage wins.
    if (isDrawnByQt())
        showMessage(*this, message);
    else
        setWindowTitle(message);
}

void OpenPanel::setMayChoose(MayChoose mayChoose) {
    // Comes first: a proxy model and the widgets searched for below exist only in Qt's own dialog.
    setOption(DontUseNativeDialog);
    setProxyModel(new ChoosablePaths(mayChoose, this));
    // Moved only now, after the proxy has taken its copy; the other way round the proxy would hold
    // an empty function.
    m_mayChoose = std::move(mayChoose);
    tidy(*this);
    // A new model brings a new selection model, so the earlier connection no longer hears
    // anything.
    watchWhatIsMeant();
}

QLineEdit* OpenPanel::textField() const {
    return findChild<QLineEdit*>(u"fileNameEdit"_s);
}

QListView* OpenPanel::view() const {
    return findChild<QListView*>(u"listView"_s);
}

QStringList OpenPanel::selectedInView() const {
    QStringList paths;
    for (const QModelIndex& index : view()->selectionModel()->selectedRows())
        paths += index.data(QFileSystemModel::FilePathRole).toString();
    return paths;
}

// Qt writes the names of selected files into the field, too, but not while somebody types there.
void OpenPanel::watchWhatIsMeant() {
    connect(textField(), &QLineEdit::textChanged, this,
            [this](const QString& text) { m_isTyped = textField()->hasFocus() && !text.isEmpty(); });
    // A selection made while the field has the focus comes from Qt following the text, so typing
    // still counts. Without the focus, the user has selected something and the text no longer
    // leads.
    connect(view()->selectionModel(), &QItemSelectionModel::selectionChanged, this,
            [this] { m_isTyped = m_isTyped && textField()->hasFocus(); });
}

// While one types, Qt selects the folders that the text passes, wherever they are. What is selected would
// count for more than the text.
void OpenPanel::dropWhatIsNotMeant() {
    if (!isDrawnByQt()) return;
    QItemSelection dropped;
    // When the text counts, all rows go; otherwise only those outside the folder that is shown.
    for (const QModelIndex& row : view()->selectionModel()->selectedRows())
        if (m_isTyped || row.parent() != view()->rootIndex()) dropped.select(row, row);
    view()->selectionModel()->select(dropped, QItemSelectionModel::Deselect | QItemSelectionModel::Rows);
}

// The button takes the folder that is shown when nothing else is chosen.
void OpenPanel::acceptSelection() {
    // Must come before the test, or a leftover row would hide that nothing is chosen.
    dropWhatIsNotMeant();
    if (selectedInView().isEmpty() && textField()->text().isEmpty())
        choose({directory().path()});
    else
        accept();
}

// Also of Return behind a typed path. Qt would enter a folder.
void OpenPanel::accept() {
    dropWhatIsNotMeant();
    // Only a panel for files and folders has this button. One folder among the selected is enough
    // to take them all as they are.
    if (m_button) {
        const QStringList selected = selectedFiles();
        if (std::ranges::any_of(selected, [](const QString& path) { return QFileInfo(path).isDir(); }))
            return choose(selected);
    }
    // If one path is refused, the panel stays open and nothing is accepted.
    if (m_mayChoose && !std::ranges::all_of(paths(), m_mayChoose)) return;
    QFileDialog::accept();
}

void OpenPanel::choose(const QStringList& paths) {
    // Set before accepting, because the handler of accepted() that remembers the folder already
    // reads paths().
    m_chosen = paths;
    QDialog::accept();
}

std::vector<std::string> OpenPanel::paths() const {
    std::vector<std::string> paths;
    // What choose() took goes before Qt's own selection; it stays empty unless the panel ended
    // that way.
    for (const QString& path : m_chosen.isEmpty() ? selectedFiles() : m_chosen)
        paths.push_back(systemPath(path));
    return paths;
}

OpenPanel* VQNSOpenPanelCreate(OpenPanel::Choice choice) {
    // The panel deletes itself when it closes, so paths() has to be read before that.
    return new OpenPanel(choice);
}

} // namespace lorimel
