#pragma once

#include <QPainterPath>
#include <QPointer>
#include <QWidget>
#include <functional>

namespace lorimel {

// A framed bubble that points at a place in a view.
class Popover : public QWidget {
    Q_OBJECT

  public:
    // The side of the anchor on which the bubble stands when there is room for it.
    enum Edge { Left = 0, Above = 1, Right = 2, Below = 3 };

    explicit Popover(QWidget* content);

    // Opens the bubble at the rectangle (in the view's coordinates). A transient one closes with the first
    // click outside it, another stays until it is closed. False, and nothing opens, when the rectangle is
    // not to be seen.
    bool show(QWidget* view, const QRect& rectangle, Edge edge, bool transient);

    // Asks first whether the popover may close. Its window and Escape do not ask.
    bool closePopover();
    bool isShown() const { return m_shown; }
    QWidget* content() const { return m_content; }

    void setMayClose(std::function<bool()> mayClose) { m_mayClose = std::move(mayClose); }

  Q_SIGNALS:
    void didClose(); // exactly once for each time it was shown

  protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    void end();
    void updatePosition();
    QPainterPath outline(qreal grow = 0) const;
    Edge edgeWithRoom(const QRect& anchor, const QRect& screen, const QSize& size) const;

    QWidget* m_content;
    QPointer<QWidget> m_view;
    QRect m_rectangle;
    Edge m_preferredEdge = Below;
    Edge m_edge = Below;
    int m_arrowPosition = 0;
    bool m_transient = true;
    bool m_shown = false;
    bool m_hasTransparency = true;
    std::function<bool()> m_mayClose;
};

} // namespace lorimel
