#pragma once

#include <QCheckBox>
#include <QDialog>
#include <QPushButton>
#include <functional>

namespace lorimel {

struct MessageBoxOptions;

// What an alert looks like: icon, title, message, a view of the caller, a check box and up to three buttons.
class Alert : public QDialog {
    Q_OBJECT

  public:
    explicit Alert(const MessageBoxOptions& options);

    QList<QPushButton*> buttons() const; // those that are there: default, alternate, other
    QPushButton* defaultButton() const { return m_defaultButton; }
    QPushButton* alternateButton() const { return m_alternateButton; } // may be null, like the next two
    QPushButton* otherButton() const { return m_otherButton; }
    QCheckBox* suppressionButton() const { return m_suppressionButton; }

    // "Cancel", else the last one. Escape and closing the window ask to press it.
    QPushButton* escapeButton() const { return m_escapeButton; }

  Q_SIGNALS:
    void shown();
    void escaped();

  protected:
    void showEvent(QShowEvent* event) override {
        QDialog::showEvent(event);
        Q_EMIT shown();
    }
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    QLayout* makeContent(const MessageBoxOptions& options);
    QWidget* makeButtons(const MessageBoxOptions& options);
    void underlineLetters();
    void reject() override { Q_EMIT escaped(); }

    QPushButton* m_defaultButton;
    QPushButton* m_alternateButton;
    QPushButton* m_otherButton;
    QPushButton* m_escapeButton = nullptr;
    QCheckBox* m_suppressionButton = nullptr;
};

} // namespace lorimel
