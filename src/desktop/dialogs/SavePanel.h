#pragma once

#include <QFileDialog>
#include <string>

class QLineEdit;

namespace lorimel {

// Lets the user name a new file, and asks before it takes the place of another one. Opened with
// `SheetRegistry::attach`.
class SavePanel : public QFileDialog {
    Q_OBJECT

  public:
    SavePanel();

    void setPrompt(const QString& prompt); // on the button that accepts
    void setMessage(const QString& message);
    void setNameFieldLabel(const QString& label);
    void setAccessoryView(QWidget* view); // further choices, below the name

    // What a name may end with, without dots. One that does not gets the first of them, in place of an
    // extension that belongs to other files of the kind. May change while the panel is open.
    void setAllowedExtensions(const QStringList& allowed, const QStringList& others = {});
    void setName(const QString& name); // without its extension

    std::string path() const;

  protected:
    void accept() override;
    void showEvent(QShowEvent* event) override;

  private:
    QLineEdit* nameField() const;
    void completeName();
    void askToReplace(const QString& name);

    QString m_prompt = QStringLiteral("Save");
    QStringList m_allowed, m_others;
};

SavePanel* VQNSSavePanelCreate();

} // namespace lorimel
