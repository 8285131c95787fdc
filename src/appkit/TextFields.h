#pragma once

#include <QLabel>

// A line of plain text that shows a cursor of its own while it has text and is enabled. A text that is too
// long ends with "...".
class VQNSTextFieldTrackingArea : public QLabel {
    Q_OBJECT

  public:
    explicit VQNSTextFieldTrackingArea(QWidget* parent = nullptr);

    QString stringValue() const { return m_text; }
    void setStringValue(const QString& text); // from any thread

  private:
    QString m_text;
};

// A line that looks and acts like a link. `clicked` comes a moment after the click; clicks that follow faster
// than the delay are dropped, and each begins the delay anew.
class VQNSTextFieldLink : public VQNSTextFieldTrackingArea {
    Q_OBJECT

  public:
    explicit VQNSTextFieldLink(QWidget* parent = nullptr);

    void setHyperLinkEnabled(bool enabled);
    bool hyperLinkEnabled() const;
    void setHyperLinkEnabledOnMouseOverOnly(bool only);
    void setHyperLinkClickDelay(int ms);

  Q_SIGNALS:
    void clicked();
};
