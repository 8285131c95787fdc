#pragma once

#include "appkit/TextFields.h"

namespace lorimel {

// A line of the status bar. It tells more in a bubble when it is clicked, and clears itself after a while.
class VQTagLibTableWindowStatusbarField : public VQNSTextFieldTrackingArea {
    Q_OBJECT

  public:
    explicit VQTagLibTableWindowStatusbarField(QWidget* parent);

    QString popoverTitle, popoverMessage;
    QString popoverTitleDefault;

    // Which messages may replace the shown one: see the status bar.
    int updatePriority = 0;
    qint64 updateTimestamp = 0;

    void setTooltipDefault(const QString& tooltip); // while there is no text
    void clearText();
    void clearTextDelayed(); // gives up the priority soon and the text later

    // False when there is nothing to tell. The text does not clear itself while the bubble is open;
    // afterwards it does when that is asked for.
    bool showPopoverAndAutoClearText(bool clearsAfterwards, bool atMousePosition);

  Q_SIGNALS:
    void clicked();

  protected:
    void mousePressEvent(QMouseEvent* event) override;

  private:
    QString m_tooltipDefault;
    int m_mouseDownX = 0;
};

} // namespace lorimel
