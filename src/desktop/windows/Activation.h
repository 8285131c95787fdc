#pragma once

#include <QByteArray>
#include <QWidget>
#include <functional>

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

// Whether an event of X is a press of a mouse button. Qt hands on none for a window that is blocked.
bool isMousePress(const QByteArray& type, const void* event);

// Calls now, or when the user is back from another program; meanwhile the task bar asks for him. Never when
// the window is gone by then.
void whenUserIsHere(QWidget& window, const std::function<void()>& call);

} // namespace lorimel
