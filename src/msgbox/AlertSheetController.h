/*
 * Holds what one alert needs between being shown and being answered: its options, its completion,
 * the alert itself and its keyboard navigator. The constructor is private, so other code starts an
 * alert through begin.
 */
#pragma once

#include <QObject>
#include <QPointer>
#include <memory>

#include "msgbox/Alert.h"
#include "msgbox/KeyboardNavigator.h"
#include "msgbox/MessageBox.h"

// Runs one alert from its first sight to its answer, and then goes away by itself.
class VQAlertSheetController : public QObject {
  public:
    static void begin(QWidget* window, const VQMessageBoxOptions& options, VQMessageBoxCompletion completion);

  private:
    VQAlertSheetController(const VQMessageBoxOptions& options, VQMessageBoxCompletion completion);

    void show(QWidget* window);
    void connectButton(QPushButton* button, const VQAlertButtonAction& action, int code);
    void escape();
    void end(int code);
    void alertDidEnd(int code);
    void finish(int result, bool suppressed);

    const VQMessageBoxOptions m_options;
    const VQMessageBoxCompletion m_completion;
    // Becomes null when the alert is destroyed elsewhere, so test it before use.
    QPointer<VQAlert> m_alert;
    std::unique_ptr<VQKeyboardNavigator> m_navigator;
};
