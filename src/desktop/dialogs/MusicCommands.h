#pragma once

#include <QString>
#include <QWidget>
#include <functional>
#include <string>
#include <vector>

#include "music/ExportFiles.h"

namespace lorimel {

// What the user does with the music library, from the first question to the last message. `window` is where
// it is asked; when it is closed meanwhile, nothing more happens.

// Hands over the songs of a playlist that the user chooses.
void VQScriptingBridgeiTunesDialogImport_Show(QWidget* window, QObject* receiver,
                                              std::function<void(const std::vector<std::string>&)> load);

// Has the library read the songs of a playlist again.
void VQScriptingBridgeiTunesDialogReload_Show(QWidget* window);

// Asks for a playlist and sends the songs there. `done` runs only when they were sent.
void promptForMusicExport(QWidget* window, const QString& message, const QList<Song>& songs,
                          QObject* receiver, std::function<void(const MusicExport&)> done);

} // namespace lorimel
