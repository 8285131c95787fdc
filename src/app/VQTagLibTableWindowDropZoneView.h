/*
 * Declares the view that lies over an empty table, reachable for the table view through the
 * DropZoneOwner interface. The owner sets the actions, the view calls them on a click or a drop,
 * and setHidden brings it in or takes it away.
 */
#pragma once

#include <QLabel>
#include <QPushButton>

#include "view/VQTagLibTableView.h"

class QPropertyAnimation;

namespace lorimel {

// Lies over a table without records and invites the user to drop files on it.
class VQTagLibTableWindowDropZoneView : public QWidget, public DropZoneOwner {
    Q_OBJECT

  public:
    explicit VQTagLibTableWindowDropZoneView(QWidget* parent = nullptr);

    QWidget* widget() override { return this; }
    void setButtonAction(std::function<void()> action) override { m_buttonAction = std::move(action); }
    void setImportAction(std::function<void()> action) override { m_importAction = std::move(action); }
    void setDropAction(ChosenFiles action) override { m_dropAction = std::move(action); }
    void setHidden(bool hidden, bool animated) override;

  protected:
    void changeEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragLeaveEvent(QDragLeaveEvent* event) override;
    void dropEvent(QDropEvent* event) override;

  private:
    bool accepts(const QDropEvent& event);
    void setHighlighted(bool highlighted);
    void updateLabelColor();
    void runButtonAction();

    // Either may be empty; both are tested before a call, so the view can be shown before its
    // owner has set them.
    std::function<void()> m_buttonAction, m_importAction;
    ChosenFiles m_dropAction;
    // Created without a parent and then owned by this view through its layout, so it is not
    // deleted by hand.
    QLabel* m_label;
    QPropertyAnimation* m_fade;
    bool m_isHidden = false; // or will be, when the fade is over
    bool m_isHighlighted = false;
};

} // namespace lorimel
