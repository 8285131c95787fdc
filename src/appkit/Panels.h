#pragma once

#include <QFileDialog>
#include <string>
#include <vector>

// Chooses files, folders or both. Opened with `SheetRegistry::attach`.
class VQNSOpenPanel : public QFileDialog {
    Q_OBJECT

  public:
    explicit VQNSOpenPanel(QWidget* parent = nullptr);

    void setCanChooseFiles(bool can);
    void setCanChooseDirectories(bool can);
    void setAllowsMultipleSelection(bool allows);
    void setAllowedExtensions(const QStringList& extensions); // without dots; none allows every file

    void setPrompt(const QString& prompt); // on the button that accepts
    void setMessage(const QString& message);

    // Folders for which this answers false can be entered but not chosen.
    void setMayChoose(std::function<bool(const std::string& path)> mayChoose);

    std::vector<std::string> paths() const; // what was chosen

  protected:
    void accept() override;
};

VQNSOpenPanel* VQNSOpenPanelCreate();
QFileDialog* VQNSSavePanelCreate();
