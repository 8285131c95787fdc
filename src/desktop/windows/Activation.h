#pragma once

#include <QByteArray>
#include <QWidget>

namespace lorimel {

// Desktops let a program come to the front when the user has just started it, and give it a permission for
// that. A program that hands its files to the running one hands the permission on as well.

// Before the application object exists: it takes the permission out of the environment.
QByteArray permissionToComeForward();

// Without a permission X takes it for the wish of the user, and Wayland decides.
void comeForward(QWidget& window, const QByteArray& permission);

// From another window of the program that is about to close. Until the desktop has noticed, a key would reach
// nobody. False: there is no way.
bool passKeyboardTo(const QWidget& window);

} // namespace lorimel
