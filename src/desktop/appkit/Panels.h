#pragma once

#include <QFileDialog>
#include <functional>
#include <string>
#include <vector>

class QLineEdit;
class QListView;
class QPushButton;

namespace lorimel {

// Lets the user choose existing files, folders or both. Opened with `SheetRegistry::attach`.
class OpenPanel : public QFileDialog {
    Q_OBJECT

  public:
    enum Choice { Files, Folders, FilesAndFolders };
    explicit OpenPanel(Choice choice);

    void setAllowsMultipleSelection(bool allows); // by default it does, but not for folders alone
    void setAllowedExtensions(const QString& description, const QStringList& extensions); // without dots

    void setPrompt(const QString& prompt); // on the button that accepts
    void setMessage(const QString& message);

    // A path for which this answers false is greyed out.
    using MayChoose = std::function<bool(const std::string& path)>;
    void setMayChoose(MayChoose mayChoose);

    std::vector<std::string> paths() const;

  protected:
    void accept() override;

  private:
    bool isDrawnByQt() const;
    void watchWhatIsMeant();
    void dropWhatIsNotMeant();
    void beginWhereLastUsed();
    void replaceButton();
    void acceptSelection();
    void choose(const QStringList& paths);
    QLineEdit* textField() const;
    QListView* view() const;
    QStringList selectedInView() const;

    Choice m_choice;
    QPushButton* m_button = nullptr;
    MayChoose m_mayChoose;
    QStringList m_chosen;
    bool m_isTyped = false; // rather than selected, whatever came last
};

OpenPanel* VQNSOpenPanelCreate(OpenPanel::Choice choice);

} // namespace lorimel
