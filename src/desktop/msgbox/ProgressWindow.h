#pragma once

#include <QDialog>
#include <QProgressBar>
#include <QToolButton>
#include <functional>
#include <optional>

#include "appkit/TextFields.h"
#include "msgbox/RemainingTime.h"
#include "windows/HeldKeys.h"

namespace lorimel {

// What one sees of a progress box. The page below keeps the keyboard, but nothing there reacts.
class ProgressWindow : public QDialog {
  public:
    explicit ProgressWindow(std::function<void()> stop);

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
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    VQNSTextFieldTrackingArea* addLine(const QRect& place, QFont::Weight weight);

    std::function<void()> m_stop;
    QProgressBar* m_bar;
    std::optional<HeldKeys> m_keys;
    KeyMonitor::Token m_escape = 0; // typed into the page
};

} // namespace lorimel
