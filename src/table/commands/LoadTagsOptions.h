#pragma once

#include <QCheckBox>
#include <QPointer>
#include <QPushButton>
#include <QWidget>

namespace lorimel {

// The check boxes in the question where tags shall be loaded from. Every change is stored at once.
class VQTagLibTableViewLoadTagsViewController : public QWidget {
  public:
    VQTagLibTableViewLoadTagsViewController();

    unsigned flags() const;
    QList<QAbstractButton*> checkBoxes() const;
    void setDependendButton(QPushButton* button); // enabled while a source is chosen

  private:
    QCheckBox* addCheckBox(const QString& title, unsigned flag);
    void loadSettings();
    void saveSettings();
    void enableControls();

    struct Option {
        QCheckBox* checkBox;
        unsigned flag;
    };
    QList<Option> m_options;
    QCheckBox* useExistingTagsForNetworkSearch = nullptr;
    QPointer<QPushButton> dependendButton;
};

} // namespace lorimel
