/*
 * Holds main windows as pages of desktop windows, each frame pairing a tab bar with a stack of
 * pages. The tab bar keeps the order, and its tab data points to the windows. Changing the tab
 * brings up the page, gives it back its focus and copies its title to the frame. An event filter
 * catches the close events of pages: one that agrees leaves its frame, and the frame closes and is
 * deleted after its last page. A shared list of frames, ordered by use, tells which window was
 * used last.
 */
#include "windows/WindowFrame.h"

#include <QAccessibleWidget>
#include <QApplication>
#include <QCloseEvent>
#include <QStackedWidget>
#include <QVBoxLayout>
#include <algorithm>

#include "platform/NotificationCentre.h"
#include "windows/KeyboardLetters.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// All frames, the last used first.
QList<WindowFrame*>& frames() {
    // Never deleted, so that a frame destroyed while the program exits still finds the list.
    static auto* const list = new QList<WindowFrame*>;
    return *list;
}

// The star of unsaved changes takes the place of this mark; two of them stand for the mark itself.
constexpr auto mark = "[*]"_L1, doubledMark = "[*][*]"_L1;

// A tab's title is plain text: "&" would underline the next letter.
QString tabTitle(const QWidget* window) {
    const QString title = withPlainAmpersands(WindowFrame::plainTitle(window));
    return window->isWindowModified() ? title + u'*' : title;
}

// The frame is the window that is heard of, with its title, and a page a part of it.
QAccessibleInterface* makeHeard(const QString&, QObject* object) {
    if (auto* frame = qobject_cast<WindowFrame*>(object))
        return new QAccessibleWidget(frame, QAccessible::Window);
    if (auto* page = qobject_cast<QMainWindow*>(object))
        return new QAccessibleWidget(page, QAccessible::Grouping);
    // Null hands the object on to the other factories, down to Qt's own.
    return nullptr;
}

} // namespace

WindowFrame::WindowFrame() : m_tabBar(new QTabBar(this)), m_pages(new QStackedWidget(this)) {
    // Qt ignores a factory it already has, so each new frame may install it.
    QAccessible::installFactory(makeHeard);
    setAttribute(Qt::WA_DeleteOnClose);
    m_tabBar->setDocumentMode(true);
    m_tabBar->setTabsClosable(true);
    m_tabBar->setMovable(true);
    m_tabBar->setExpanding(false);
    m_tabBar->setElideMode(Qt::ElideRight);
    m_tabBar->setFocusPolicy(Qt::NoFocus);
    m_tabBar->hide();

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    // Only the pages are in the layout; the tab bar is a child placed by hand in placeTabBar,
    // since it has to lie inside the current page.
    layout->addWidget(m_pages);

    connect(m_tabBar, &QTabBar::currentChanged, this, [this] { showCurrent(); });
    connect(m_tabBar, &QTabBar::tabCloseRequested, this, [this](int index) {
        if (QMainWindow* window = windowAt(index)) window->close();
    });
    frames().prepend(this);
}

WindowFrame::~WindowFrame() {
    frames().removeOne(this);
}

void WindowFrame::open(QMainWindow* window) {
    auto* frame = new WindowFrame;
    frame->resize(window->size());
    frame->insert(window, 0);
}

bool WindowFrame::addTab(QMainWindow* host, QMainWindow* window) {
    if (!host) {
        if (!of(window)) open(window);
        showTabBar(window);
        return true;
    }
    WindowFrame* frame = of(host);
    if (!frame || host == window) return false;
    WindowFrame* previous = of(window);
    if (previous == frame) return true;
    // When this was its last page, the previous frame closes itself here.
    if (previous) previous->remove(window);
    // The new tab goes right after the current one: with tab 1 current it gets index 2. A host
    // that is merely nested in a page is not found in the stack, and -1 makes insertTab append.
    frame->insert(window, frame->m_pages->indexOf(host) < 0 ? -1 : frame->m_tabBar->currentIndex() + 1);
    return true;
}

void WindowFrame::insert(QMainWindow* window, int index) {
    // A main window is a top-level window by its flags; as a plain widget it can be embedded.
    window->setWindowFlags(Qt::Widget);
    m_pages->addWidget(window);
    window->installEventFilter(this);
    // The tab bar lies on the central widget, so its moves and resizes have to be heard too.
    if (QWidget* content = window->centralWidget()) content->installEventFilter(this);
    connect(window, &QObject::destroyed, this, &WindowFrame::remove);
    connect(window, &QWidget::windowTitleChanged, this, [this] { updateTitle(); });

    // The tab bar announces a first tab before it knows its window.
    const QSignalBlocker blocker(m_tabBar);
    index = m_tabBar->insertTab(index, tabTitle(window));
    m_tabBar->setTabData(index, QVariant::fromValue<QObject*>(window));
    m_tabBar->setCurrentIndex(index);
    updateTabBar();
    // The blocked tab bar has not announced its new current tab, so the page is brought up by
    // hand.
    showCurrent();
}

void WindowFrame::remove(QObject* window) {
    for (int index = 0; index < m_tabBar->count(); ++index) {
        // Compares the stored pointers instead of asking windowAt: a window that reports its
        // destruction is no longer a QMainWindow, and that cast would give null.
        if (m_tabBar->tabData(index).value<QObject*>() != window) continue;
        disconnect(window, nullptr, this, nullptr);
        window->removeEventFilter(this);
        if (auto* page = qobject_cast<QWidget*>(window)) m_pages->removeWidget(page);
        m_tabBar->removeTab(index);
        break;
    }
    updateTabBar();
    if (m_tabBar->count() > 0) return showCurrent();
    // With no tabs left closeEvent accepts, and WA_DeleteOnClose disposes of the frame.
    close();
}

void WindowFrame::showCurrent() {
    QMainWindow* window = currentWindow();
    if (!window) return;
    m_pages->setCurrentWidget(window);
    window->show();
    if (QWidget* focus = window->focusWidget()) focus->setFocus();
    placeTabBar();
    updateTitle();
}

void WindowFrame::updateTabBar() {
    m_tabBar->setVisible(m_tabBar->count() > 1 || m_showsLoneTab);
    placeTabBar();
}

// One bar for all pages lies over the shown one, where each of them leaves room for it.
void WindowFrame::placeTabBar() {
    // Asks isHidden and not isVisible, which is false for everything in a frame not yet shown; the
    // pages then have their room before the first show.
    const int height = m_tabBar->isHidden() ? 0 : m_tabBar->sizeHint().height();
    for (int index = 0; index < m_tabBar->count(); ++index)
        if (const QMainWindow* window = windowAt(index); window && window->centralWidget())
            window->centralWidget()->setContentsMargins(0, height, 0, 0);
    const QMainWindow* window = currentWindow();
    const QWidget* content = window ? window->centralWidget() : nullptr;
    const QPoint corner = content ? content->mapTo(this, QPoint()) : QPoint();
    m_tabBar->setGeometry(corner.x(), corner.y(), content ? content->width() : width(), height);
    m_tabBar->raise();
}

void WindowFrame::updateTitle() {
    for (int index = 0; index < m_tabBar->count(); ++index) {
        if (const QMainWindow* window = windowAt(index)) m_tabBar->setTabText(index, tabTitle(window));
    }
    if (const QMainWindow* window = currentWindow()) {
        setWindowTitle(window->windowTitle());
        setWindowModified(window->isWindowModified());
    }
}

QMainWindow* WindowFrame::windowAt(int index) const {
    return qobject_cast<QMainWindow*>(m_tabBar->tabData(index).value<QObject*>());
}

QMainWindow* WindowFrame::currentWindow() const {
    return windowAt(m_tabBar->currentIndex());
}

QString WindowFrame::plainTitle(const QWidget* window) {
    // Splitting at the doubled marks first protects the marks that belong to the text:
    // "a[*][*]b[*]" gives "a" and "b[*]", the single mark is dropped, and joining makes "a[*]b".
    QStringList parts = window->windowTitle().split(doubledMark);
    for (QString& part : parts) part.remove(mark);
    return parts.join(mark);
}

QString WindowFrame::titleOf(QString plainTitle) {
    // The reverse of plainTitle: "a[*]b" becomes "a[*][*]b[*]", where the last mark is the place
    // of the star.
    return plainTitle.replace(mark, doubledMark) + mark;
}

WindowFrame* WindowFrame::of(const QWidget* window) {
    // Climbs through the parents, so any widget inside a page, or a dialog with such a parent,
    // finds the frame as well.
    for (const QWidget* widget = window; widget; widget = widget->parentWidget())
        if (auto* frame = qobject_cast<WindowFrame*>(const_cast<QWidget*>(widget))) return frame;
    return nullptr;
}

// Each page decides for itself and may do so later: the frame goes away with its last page.
void WindowFrame::closeEvent(QCloseEvent* event) {
    // Collected beforehand because closing pages shifts the tab indexes, and guarded because
    // closing one may delete another.
    QList<QPointer<QMainWindow>> windows;
    for (int index = 0; index < m_tabBar->count(); ++index) windows.append(windowAt(index));
    for (const auto& window : windows)
        if (window) window->close();
    // While a page remains the frame stays open; if that page goes later, remove closes the frame
    // again.
    event->setAccepted(m_tabBar->count() == 0);
}

bool WindowFrame::eventFilter(QObject* object, QEvent* event) {
    const bool isPlaced = event->type() == QEvent::Move || event->type() == QEvent::Resize;
    if (const auto* window = currentWindow(); isPlaced && window && object == window->centralWidget())
        placeTabBar();
    if (event->type() == QEvent::ModifiedChange) updateTitle();
    if (event->type() != QEvent::Close) return false;
    auto* window = qobject_cast<QMainWindow*>(object);
    if (!window) return false;

    // Deliver the question ourselves, to know the answer before the window is gone.
    window->removeEventFilter(this);
    const QPointer<QMainWindow> guard = window;
    QCoreApplication::sendEvent(window, event);
    if (!guard) return true;
    // The page refused: it stays in the frame and must be heard again next time. The event counts
    // as handled, since the page has already had it.
    if (!event->isAccepted()) {
        window->installEventFilter(this);
        return true;
    }
    SheetRegistry::endAll(window);
    NotificationCentre::post(willCloseNotification, guard);
    // Those who hear the notification may delete the window, hence another look at the guard.
    if (guard) {
        remove(window);
        // Taking a page out of the stack leaves it a child of it. Without a parent it survives the
        // frame, whose deletion the line above may have started.
        window->setParent(nullptr);
    }
    return true;
}

void WindowFrame::changeEvent(QEvent* event) {
    if (event->type() == QEvent::ActivationChange && isActiveWindow()) noteUse();
    QWidget::changeEvent(event);
}

void WindowFrame::noteUse() {
    frames().removeOne(this);
    frames().prepend(this);
}

QList<QMainWindow*> WindowFrame::tabs(QWidget* window) {
    const WindowFrame* frame = of(window);
    QList<QMainWindow*> windows;
    // Asks whether the bar is hidden, not how many tabs there are, so a lone window with a shown
    // bar is listed.
    if (!frame || frame->m_tabBar->isHidden()) return windows;
    for (int index = 0; index < frame->m_tabBar->count(); ++index) windows.append(frame->windowAt(index));
    return windows;
}

bool WindowFrame::sameGroup(QWidget* a, QWidget* b) {
    return of(a) && of(a) == of(b) && !tabs(a).isEmpty();
}

void WindowFrame::showTabBar(QWidget* window, bool isShown) {
    if (WindowFrame* frame = of(window)) {
        frame->m_showsLoneTab = isShown;
        frame->updateTabBar();
    }
}

QList<QMainWindow*> WindowFrame::ordered() {
    QList<QMainWindow*> windows;
    for (const WindowFrame* frame : std::as_const(frames())) {
        // The current tab comes first, then the rest in tab order: tabs A, B, C with B current
        // give B, A, C.
        if (QMainWindow* current = frame->currentWindow()) windows.append(current);
        for (int index = 0; index < frame->m_tabBar->count(); ++index)
            if (QMainWindow* window = frame->windowAt(index); window && !windows.contains(window))
                windows.append(window);
    }
    return windows;
}

QMainWindow* WindowFrame::key() {
    const WindowFrame* frame = of(QApplication::activeWindow());
    return frame ? frame->currentWindow() : nullptr;
}

QMainWindow* WindowFrame::main() {
    // Goes by last use and not by activation, so there is an answer even while another program is
    // active and key() gives null.
    for (const WindowFrame* frame : std::as_const(frames()))
        if (frame->isVisible() && !frame->QWidget::isMinimized()) return frame->currentWindow();
    return nullptr;
}

void WindowFrame::activate(QWidget* window) {
    WindowFrame* frame = of(window);
    if (!frame) return;
    // A change of index brings up the page through currentChanged.
    for (int index = 0; index < frame->m_tabBar->count(); ++index)
        if (frame->windowAt(index) == window) frame->m_tabBar->setCurrentIndex(index);
    if (!restore(window)) frame->show();
    frame->raise();
    frame->activateWindow();
    // The desktop may report the activation later, but ordered() and main() should be right at
    // once.
    frame->noteUse();
}

bool WindowFrame::isMinimized(QWidget* window) {
    const WindowFrame* frame = of(window);
    // Qualified, because the static isMinimized of this class hides that of QWidget.
    return frame && frame->QWidget::isMinimized();
}

bool WindowFrame::restore(QWidget* window) {
    if (!isMinimized(window)) return false;
    WindowFrame* frame = of(window);
    frame->setWindowState(frame->windowState() & ~Qt::WindowMinimized);
    return true;
}

bool WindowFrame::isPlacedByDesktop() {
    return QGuiApplication::platformName().startsWith("wayland"_L1);
}

void WindowFrame::setStayInFront(QWidget* window, bool stay) {
    // Setting the flag hides the window, so nothing is touched when it already has the wanted
    // state.
    if (!window || staysInFront(window) == stay) return;
    QWidget* desktopWindow = window->window();
    const bool wasVisible = desktopWindow->isVisible();
    desktopWindow->setWindowFlag(Qt::WindowStaysOnTopHint, stay); // hides the window
    if (wasVisible) desktopWindow->show();
}

bool WindowFrame::staysInFront(QWidget* window) {
    return window && window->window()->windowFlags().testFlag(Qt::WindowStaysOnTopHint);
}

bool WindowFrame::anyStaysInFront() {
    return std::ranges::any_of(ordered(), [](QMainWindow* window) {
        return staysInFront(window) && !SheetRegistry::groupHasSheet(window);
    });
}

} // namespace lorimel
