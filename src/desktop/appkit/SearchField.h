#pragma once

#include <QLineEdit>
#include <QPointer>

class QLabel;
class QMenu;

namespace lorimel {

// A search field with a small text at its right end, such as the number of matches. Setting that text shows
// or hides it, and so does every change of what is searched for.
class VQNSSearchFieldWithLabel : public QLineEdit {
    Q_OBJECT

  public:
    explicit VQNSSearchFieldWithLabel(QWidget* parent = nullptr);

    QString rightLabelText() const;
    void setRightLabelText(const QString& text);
    void setRightLabelTooltip(const QString& text);

    // Opens at the magnifying glass.
    void setSearchMenu(QMenu* menu, const QString& tooltip);
    void openSearchMenu();

  protected:
    void resizeEvent(QResizeEvent* event) override;
    void changeEvent(QEvent* event) override;

  private:
    void showRightLabel(bool show);
    void updateLayout();
    void updateIcon();

    QLabel* m_rightLabel;
    QAction* m_searchButton;
    QPointer<QMenu> m_searchMenu;
};

} // namespace lorimel
