#pragma once

#include <QList>
#include <QMainWindow>
#include <QMetaObject>
#include <functional>

#include "agreed/Notifications.h"

namespace lorimel {

// The program's windows: finding them, their sheets, their tabs. A window is a page of a window frame (see
// WindowFrame), its controller the next responder after it.

QObject* windowControllerOf(const QWidget* window);

// Whether the window and, when that is given, its controller are of the class.
bool VQNSWindowHasClass(const QWidget* window, const QMetaObject* windowClass,
                        const QMetaObject* controllerClass = nullptr);

enum WindowTests : unsigned {
    WindowWithoutSheetInTabs = 1, // no tab of its frame has a sheet
    WindowWithSheet = 2,
    WindowMinimized = 4,
};
using WindowList = QList<QMainWindow*>;

// The window the user works with: the one with the keyboard, else the one that commands are for, else the
// foremost that matches.
QMainWindow* VQNSApplicationWindowTop(const QMetaObject* windowClass, const QMetaObject* controllerClass,
                                      const WindowList& excluded = {}, unsigned tests = 0);

// The top window first, then the others from front to back. `visit` may close windows.
void VQNSApplicationWindowEnumerate(const QMetaObject* windowClass, const QMetaObject* controllerClass,
                                    const WindowList& excluded, unsigned tests,
                                    const std::function<void(QMainWindow*)>& visit);

// Shows the user the windows that ask something; false when there are none.
bool VQNSApplicationWindowActivateModals(const QMetaObject* windowClass, const QMetaObject* controllerClass,
                                         const WindowList& excluded = {});
void VQNSApplicationActivate();

bool VQNSWindowDeminiaturize(QWidget* window);
void VQNSWindowSetStayInFront(QWidget* window, bool stay);
bool VQNSWindowIsStayInFront(QWidget* window);
bool VQNSApplicationHasStayInFrontWindow();

// Brings the window to the front whenever a sheet is about to open on it. One observation for each window; a
// second one is 0.
NotificationToken VQNSWindowObserveWillBeginSheet(QWidget* window);
bool VQNSWindowObserveWillBeginSheetRemove(NotificationToken token);

// Tabs.
WindowList VQNSWindowTabGetArray(QWidget* window);             // none while no tab bar is shown
bool VQNSWindowTabAdd(QMainWindow* host, QMainWindow* window); // without a host it shows its own tab bar
void VQNSWindowTabBarShow(QWidget* window);
void VQNSWindowTabBarHide(QWidget* window);
bool VQNSWindowTabHasAttachedSheet(QWidget* window); // or any other tab of its frame
bool VQNSWindowTabTestInSameGroup(QWidget* a, QWidget* b);

enum WindowTabChoice : unsigned { WindowOffersWindows = 1, WindowOffersTabs = 2 };
unsigned VQNSWindowTabGetPreferences(const QWidget* window);

} // namespace lorimel
