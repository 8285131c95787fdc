#pragma once

#include <QWidget>

#include "commands/FindBar.h"

class QCheckBox;
class QLineEdit;
class QMenu;
class QToolButton;

namespace lorimel {

class VQNSSearchFieldWithLabel;

// The bar for finding, filtering and replacing above the rows of a table. It searches nothing: it tells its
// delegate, and is told how many matches there are.
class VQTopBarTextFinderView : public QWidget {
    Q_OBJECT

  public:
    explicit VQTopBarTextFinderView(VQTopBarTextFinderDelegate& delegate, QWidget* parent = nullptr);

    // None of these is told to the delegate.
    const VQTextFinderOptions& options() const { return m_options; }
    void setFilter(bool isOn);
    bool replace() const; // with the second row, for replacing
    void setReplace(bool isOn);
    QString findText() const;
    void setFindText(const QString& text);
    QString rightLabelText() const;
    void setRightLabelText(const QString& text); // the number of matches
    void setEditableOccurrencesFound(bool areFound);

    // Tells everything, for a bar that is shown. The options are those that the user chose last in any bar.
    void postInitialNotifications();
    // A text is told when nothing more is typed for a moment, or now.
    void reportWaitingTexts();

    void makeFirstResponder();
    void makeFirstResponderLastControl();

    VQNSSearchFieldWithLabel* searchField() const { return m_searchField; }
    QLineEdit* replaceField() const { return m_replaceField; }
    QMenu* searchFieldButtonMenu() const { return m_optionsMenu; }

  protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void changeEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

  private:
    QToolButton* makeButton(const QString& text, const QString& tip,
                            void (VQTopBarTextFinderView::*action)());
    void makeOptionsMenu();
    void updateColors();
    void enableControls();
    QString placeholderString() const;

    void textWasTyped(QLineEdit* field);
    void reportText(QLineEdit* field, QWidget* sender = nullptr);
    void changeOptions(const VQTextFinderOptions& options);
    void previous();
    void next();
    void done();
    void replaceCurrent();
    void replaceAll();
    bool handleKey(QLineEdit* field, const QKeyEvent& event);

    VQTopBarTextFinderDelegate& m_delegate;
    VQTextFinderOptions m_options = VQTextFinderOptionsLoad();
    bool m_editableOccurrencesFound = false;

    VQNSSearchFieldWithLabel* m_searchField;
    QLineEdit* m_replaceField;
    QMenu* m_optionsMenu;
    QCheckBox *m_filterCheckBox, *m_replaceCheckBox;
    QToolButton *m_previousButton, *m_nextButton, *m_doneButton, *m_replaceButton, *m_replaceAllButton;
};

} // namespace lorimel
