/*
 * Starts an installed application from its desktop entry. The identifier is turned into a file
 * name, the entry's command line is split into arguments, and the first of them is run as a
 * detached process with the rest. The outcome goes back both as the return value and to the
 * completion, if there is one.
 */
#include "agreed/Applications.h"

#include <QFile>
#include <QProcess>
#include <QStandardPaths>

#include "platform/MainQueue.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// The command of a desktop entry as a list of arguments, without the places for files and the like.
QStringList commandOf(const QString& identifier) {
    const QString path =
        QStandardPaths::locate(QStandardPaths::ApplicationsLocation, identifier + ".desktop"_L1);
    QFile entry(path);
    if (path.isEmpty() || !entry.open(QFile::ReadOnly)) return {};
    bool isMainGroup = false;
    while (!entry.atEnd()) {
        const QString line = QString::fromUtf8(entry.readLine()).trimmed();
        // Other groups, such as "[Desktop Action new-window]", can have an Exec line of their own,
        // which must not be taken for the main command.
        if (line.startsWith(u'[')) isMainGroup = line == "[Desktop Entry]"_L1;
        if (!isMainGroup || !line.startsWith("Exec="_L1)) continue;
        QStringList command = QProcess::splitCommand(line.mid(5));
        // "Exec=app --new %U" becomes "app" and "--new".
        command.removeIf([](const QString& part) { return part.size() == 2 && part.startsWith(u'%'); });
        return command;
    }
    return {};
}

} // namespace

bool VQNSWorkspaceLaunchApplication(const QString& identifier, std::function<void(bool)> completion) {
    // The identifier becomes part of a file name, so a slash would lead to another folder.
    if (identifier.isEmpty() || identifier.contains(u'/')) return false;
    QStringList command = commandOf(identifier);
    // startDetached takes the list by reference, so it sees the arguments without the program,
    // whichever argument is evaluated first.
    const bool isStarted = !command.isEmpty() && QProcess::startDetached(command.takeFirst(), command);
    if (completion)
        MainQueue::post([completion = std::move(completion), isStarted] { completion(isStarted); });
    return isStarted;
}

} // namespace lorimel
