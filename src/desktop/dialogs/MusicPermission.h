#pragma once

#include <QString>
#include <QWidget>
#include <functional>

namespace lorimel {

// Finds out whether the music library may be used, and tells the user why not. The completion always runs, on
// the main thread, unless its receiver is gone.
void VQScriptingBridgeiTunesPermissionMessage(QWidget* window, const QString& title, QObject* receiver,
                                              std::function<void(bool isGranted)> completion);

} // namespace lorimel
