#pragma once

#include <QString>
#include <QWidget>
#include <functional>

namespace lorimel {

enum class MusicPermission { Granted, MustAsk, Refused, Unreachable };

// Whether the program may use the music library. Runs on a worker, and asks the user only when it may.
// Without another one, the permissions of the library's files decide.
using MusicPermissionProvider = std::function<MusicPermission(bool mayAsk)>;
void setMusicPermissionProvider(MusicPermissionProvider provider);

// Finds out whether the music library may be used, and tells the user how to allow it. The completion
// always runs, on the main thread, unless its receiver is gone.
void VQScriptingBridgeiTunesPermissionMessage(QWidget* window, const QString& title, QObject* receiver,
                                              std::function<void(bool isGranted)> completion);

} // namespace lorimel
