#pragma once

#include <QObject>
#include <QPointer>
#include <memory>

#include "msgbox/Alert.h"
#include "msgbox/KeyboardNavigator.h"
#include "msgbox/MessageBox.h"

namespace lorimel {

// Runs one alert from its first sight to its answer, and then goes away by itself.
class VQAlertSheetController : public QObject {
  public:
    static void begin(QWidget* window, const MessageBoxOptions& options, MessageBoxCompletion completion);

  private:
    VQAlertSheetController(const MessageBoxOptions& options, MessageBoxCompletion completion);

    void show(QWidget* window);
    void alertDidShow();
    void connectButton(QPushButton* button, const AlertButtonAction& action, int code);
    void escape();
    void end(int code);
    void alertDidEnd(int code);

    const MessageBoxOptions m_options;
    const MessageBoxCompletion m_completion;
    QPointer<Alert> m_alert;
    std::unique_ptr<VQKeyboardNavigator> m_navigator;
};

} // namespace lorimel
