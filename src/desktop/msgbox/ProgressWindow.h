#pragma once

#include <QDialog>
#include <QProgressBar>
#include <QTimer>
#include <QToolButton>
#include <functional>
#include <optional>

#include "appkit/TextFields.h"
#include "msgbox/RemainingTime.h"
#include "windows/HeldKeys.h"

namespace lorimel {

// What one sees of a progress box.
class ProgressWindow : public QDialog {
  public:
    explicit ProgressWindow(std::function<void()> stop);
    ~ProgressWindow() override;
    void setVisible(bool visible) override;
    void done(int result) override;

    // What is typed is meant for the page, also while a question of the job hides the box.
    void holdKeysOf(QWidget* page);

    void setProgress(double fraction);
    void setProgressWithEstimate(double fraction);
    void setIndeterminate(bool indeterminate);

    VQNSTextFieldTrackingArea* text;
    VQNSTextFieldTrackingArea* detailText;
    QToolButton* stopButton;
    std::optional<VQETACalculator> estimate = VQETACalculator(); // of the remaining time, if that is shown

  protected:
    // Escape and the window manager ask the job to stop; the job closes the box.
    void reject() override;
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

  private:
    void waitToShow(bool waits);
    VQNSTextFieldTrackingArea* addLine(const QRect& place, QFont::Weight weight);

    std::function<void()> m_stop;
    QProgressBar* m_bar;
    std::optional<HeldKeys> m_keys;
    KeyMonitor::Token m_pageKeys = 0;
    QTimer m_delay;
};

} // namespace lorimel
