#pragma once

#include <QLabel>
#include <QPlainTextEdit>
#include <optional>

namespace lorimel {

// A line of plain text that ends with "..." where there is no room for more. While it has text and is enabled
// the mouse pointer takes a form of its own over it.
class VQNSTextFieldTrackingArea : public QLabel {
    Q_OBJECT

  public:
    explicit VQNSTextFieldTrackingArea(QWidget* parent = nullptr);

    QString stringValue() const { return text(); }
    void setStringValue(const QString& text); // from any thread
    void setPointer(std::optional<Qt::CursorShape> pointer);

    QSize minimumSizeHint() const override;

  protected:
    void paintEvent(QPaintEvent* event) override;
    void changeEvent(QEvent* event) override;
    bool isActive() const { return isEnabled() && !text().isEmpty(); }

  private:
    void updatePointer();

    std::optional<Qt::CursorShape> m_pointer;
};

// A line that looks and acts like a link. `clicked` comes a moment after the click; clicks that follow faster
// than the delay are dropped, and each of them begins the delay anew.
class VQNSTextFieldLink : public VQNSTextFieldTrackingArea {
    Q_OBJECT

  public:
    explicit VQNSTextFieldLink(QWidget* parent = nullptr);

    bool hyperLinkEnabled() const { return m_isLink; }
    void setHyperLinkEnabled(bool enabled);
    void setHyperLinkEnabledOnMouseOverOnly(bool only) { m_onMouseOverOnly = only; }
    void setHyperLinkClickDelay(int ms) { m_clickDelay = ms; }

  Q_SIGNALS:
    void clicked();

  protected:
    void changeEvent(QEvent* event) override;
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

  private:
    void updateStyle();

    bool m_isLink = true;
    bool m_onMouseOverOnly = false;
    int m_clickDelay = 1000;
    std::optional<qint64> m_lastClick;
};

// For `event` of what the user types into, or of what holds it. Alt with an arrow moves rows of a table, but
// not now: true when this was such a key.
bool keepsRowsInPlace(QEvent& event);

// A field of several lines, which Tab leaves like any other.
class MultilineField : public QPlainTextEdit {
    Q_OBJECT

  public:
    explicit MultilineField(const QString& text = {}, QWidget* parent = nullptr);

  protected:
    void insertFromMimeData(const QMimeData* source) override;
    void keyPressEvent(QKeyEvent* event) override;
};

} // namespace lorimel
