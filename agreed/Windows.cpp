/*
 * Selects windows by class, controller class, exclusions and test bits, and passes the work on
 * frames, tabs and sheets to WindowFrame and SheetRegistry, where that state is kept. The search
 * for the top window and the enumeration build the same query, so they agree on what matches. The
 * enumeration starts with the result of that search, and activating the modal windows is an
 * enumeration in turn.
 */
#include "agreed/Windows.h"

#include <QPointer>

#include "windows/Responder.h"
#include "windows/SheetRegistry.h"
#include "windows/WindowFrame.h"

namespace lorimel {

namespace {

// The conditions of one search. The excluded windows are held by reference, so a query must not
// outlive the call that received the list. Each bit set in `tests` adds a condition; 0 leaves
// class and exclusions.
struct WindowQuery {
    const QMetaObject* windowClass;
    const QMetaObject* controllerClass;
    const WindowList& excluded;
    unsigned tests;

    bool matches(QMainWindow* window) const {
        // A null window is refused here by the class check, so callers may pass a candidate they
        // did not find.
        if (excluded.contains(window) || !VQNSWindowHasClass(window, windowClass, controllerClass))
            return false;
        // This asks about the whole tab group, the next test about the window alone. With tabs A
        // and B and a sheet on A, B fails both tests.
        if ((tests & WindowWithoutSheetInTabs) && VQNSWindowTabHasAttachedSheet(window)) return false;
        if ((tests & WindowWithSheet) && !SheetRegistry::sheetOf(window)) return false;
        return !(tests & WindowMinimized) || WindowFrame::isMinimized(window);
    }
};

} // namespace

QObject* windowControllerOf(const QWidget* window) {
    return window ? Responder::next(window) : nullptr;
}

bool VQNSWindowHasClass(const QWidget* window, const QMetaObject* windowClass,
                        const QMetaObject* controllerClass) {
    // A missing window class matches nothing, whereas a missing controller class matches any
    // controller, or none. Derived classes count as well.
    if (!window || !windowClass || !window->metaObject()->inherits(windowClass)) return false;
    if (!controllerClass) return true;
    const QObject* controller = windowControllerOf(window);
    return controller && controller->metaObject()->inherits(controllerClass);
}

QMainWindow* VQNSApplicationWindowTop(const QMetaObject* windowClass, const QMetaObject* controllerClass,
                                      const WindowList& excluded, unsigned tests) {
    const WindowQuery query{windowClass, controllerClass, excluded, tests};
    QMainWindow* candidate = WindowFrame::key();
    // The main window steps in only when there is no key window or it is excluded. A key window
    // that fails the class or a test leads straight to the search from front to back.
    if (!candidate || excluded.contains(candidate)) candidate = WindowFrame::main();
    if (query.matches(candidate)) return candidate;
    for (QMainWindow* window : WindowFrame::ordered())
        if (query.matches(window)) return window;
    return nullptr;
}

void VQNSApplicationWindowEnumerate(const QMetaObject* windowClass, const QMetaObject* controllerClass,
                                    const WindowList& excluded, unsigned tests,
                                    const std::function<void(QMainWindow*)>& visit) {
    const WindowQuery query{windowClass, controllerClass, excluded, tests};
    // All matches are gathered before the first visit, because `visit` may change the order or the
    // number of windows. A QPointer turns null when its window is destroyed, and that window is
    // then passed over; one that was merely hidden is still visited.
    QList<QPointer<QMainWindow>> windows;
    QMainWindow* top = VQNSApplicationWindowTop(windowClass, controllerClass, excluded, tests);
    if (top) windows.append(top);
    // The top window is already in the list and would otherwise be visited twice.
    for (QMainWindow* window : WindowFrame::ordered())
        if (window != top && query.matches(window)) windows.append(window);
    for (const auto& window : windows)
        if (window) visit(window);
}

bool VQNSApplicationWindowActivateModals(const QMetaObject* windowClass, const QMetaObject* controllerClass,
                                         const WindowList& excluded) {
    QMainWindow* front = nullptr;
    VQNSApplicationWindowEnumerate(windowClass, controllerClass, excluded, WindowWithSheet,
                                   [&](QMainWindow* window) {
                                       VQNSWindowDeminiaturize(window);
                                       // The first window visited is the top one. It is activated
                                       // once, after all the others have been restored.
                                       if (!front) front = window;
                                   });
    if (front) WindowFrame::activate(front);
    return front != nullptr;
}

void VQNSApplicationActivate() {
    if (QMainWindow* window = WindowFrame::main()) WindowFrame::activate(window);
}

bool VQNSWindowDeminiaturize(QWidget* window) {
    return WindowFrame::restore(window);
}

void VQNSWindowSetStayInFront(QWidget* window, bool stay) {
    WindowFrame::setStayInFront(window, stay);
}

bool VQNSWindowIsStayInFront(QWidget* window) {
    return WindowFrame::staysInFront(window);
}

bool VQNSApplicationHasStayInFrontWindow() {
    return WindowFrame::anyStaysInFront();
}

NotificationToken VQNSWindowObserveWillBeginSheet(QWidget* window) {
    // The window to activate is taken from the notification's sender, so the block keeps no
    // pointer to it. The token returned is what the removal below needs.
    return VQNSNotificationBlockAddUnique(
        SheetRegistry::willBeginNotification, window,
        [](const auto& notification) { WindowFrame::activate(qobject_cast<QWidget*>(notification.sender)); });
}

bool VQNSWindowObserveWillBeginSheetRemove(NotificationToken token) {
    return VQNSNotificationBlockRemoveUnique(token);
}

WindowList VQNSWindowTabGetArray(QWidget* window) {
    return WindowFrame::tabs(window);
}

bool VQNSWindowTabAdd(QMainWindow* host, QMainWindow* window) {
    // Only the window is required here; a null host is passed on, as it has a meaning of its own.
    return window && WindowFrame::addTab(host, window);
}

void VQNSWindowTabBarShow(QWidget* window) {
    WindowFrame::showTabBar(window);
}

void VQNSWindowTabBarHide(QWidget* window) {
    WindowFrame::showTabBar(window, false);
}

bool VQNSWindowTabHasAttachedSheet(QWidget* window) {
    return SheetRegistry::groupHasSheet(window);
}

bool VQNSWindowTabTestInSameGroup(QWidget* a, QWidget* b) {
    return WindowFrame::sameGroup(a, b);
}

// The same answer for every window: both choices, 1 | 2 = 3.
unsigned VQNSWindowTabGetPreferences(const QWidget*) {
    return WindowOffersWindows | WindowOffersTabs;
}

} // namespace lorimel
