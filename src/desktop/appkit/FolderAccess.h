#pragma once

#include <QPointer>
#include <QString>
#include <QWidget>
#include <functional>
#include <string>

namespace lorimel {

// May the program read and write a folder, and what to do when it may not. Each answer is a fresh test. From
// any thread.

bool VQSandBoxAccessForPath(const std::string& folder);

// Explains what is missing and names the folder that is in the way, so that the user can set things right.
// Nothing is asked that this user cannot change. The completion runs on the main thread: with the folder that
// was chosen when the wanted one can be read then, else with an empty text.
using AccessCompletion = std::function<void(const std::string& path)>;
void VQSandBoxRequestAccessPanel(QPointer<QWidget> window, const std::string& folder, const QString& message,
                                 QObject* receiver, AccessCompletion completion);

enum AccessRequestFlags : unsigned {
    AccessRequestWait = 1,     // until the user has answered; never on the main thread
    AccessRequestAsk = 2,      // otherwise nothing is shown
    AccessRequestWritable = 4, // reading is not enough
};
bool VQSandBoxRequestAccessAndWait(QPointer<QWidget> window, const std::string& folder,
                                   const QString& message, unsigned flags);

} // namespace lorimel
