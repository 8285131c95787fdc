/*
 * Shows the preferences as a dialog with a row of page buttons above a container for one panel at
 * a time. m_panels and m_buttons are filled together, so an index means the same page in both.
 * Clicks, shortcuts and the page remembered from last time all lead to selectControllerAtIndex(),
 * which leaves a panel only when that has committed its edits; closing the window asks for the
 * same. The place is stored when the window has come to rest, the visibility when it is shown or
 * hidden.
 */
#include "app/VQPreferencesDialogController.h"

#include <QAccessibleWidget>
#include <QCloseEvent>
#include <QGuiApplication>
#include <QPainter>
#include <QScreen>
#include <QShortcut>
#include <QToolButton>
#include <QVBoxLayout>
#include <algorithm>
#include <mutex>

#include "app/VQTagLibTableApp.h"
#include "appkit/PanelContainerView.h"
#include "appkit/Views.h"
#include "files/Settings.h"
#include "platform/MainQueue.h"
#include "platform/SettingsStore.h"
#include "windows/CornerOnScreen.h"
#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr char visibilityDomain[] = "VQPreferences", visibilityKey[] = "LastVisibilityStatus";
constexpr int symbolSize = 28, buttonMargin = 10, restMs = 300;

QString panelKey() {
    return u"VQPreferences Selected Identifier View"_s;
}
QString placeKey() {
    return u"VQPreferences Frame Top Left"_s;
}

// "{12, 34}"
QString textOfPoint(QPoint point) {
    return u"{%1, %2}"_s.arg(point.x()).arg(point.y());
}

std::optional<QPoint> pointOfText(const QString& text) {
    double x, y;
    // Reads fractions as well and rounds them: "{12.5, 34}" gives (13, 34). Text without two
    // numbers in this form gives no point.
    if (std::sscanf(text.toLatin1().constData(), "{%lf, %lf}", &x, &y) != 2) return std::nullopt;
    return QPointF(x, y).toPoint();
}

// The screen of the corner may be gone.
QPoint insideScreens(QPoint corner, QSize size) {
    // It is enough that the corner itself is on a screen; the rest of the window may reach beyond
    // it.
    if (QGuiApplication::screenAt(corner)) return corner;
    return cornerOnScreen(corner, size, QGuiApplication::primaryScreen()->availableGeometry());
}

// A screen reader tells it as a page among others.
class PageButton : public QToolButton {
  public:
    static void makeAccessible() {
        static std::once_flag isDone;
        // The factory is for the whole program, so a second dialog must not install it again.
        std::call_once(isDone, [] {
            QAccessible::installFactory([](const QString&, QObject* object) -> QAccessibleInterface* {
                // Qt may ask the factory about objects of other classes, too, and null lets it
                // look further. PageButton has no Q_OBJECT, so the class name that Qt passes
                // cannot tell it from a plain QToolButton; the cast can.
                auto* const button = dynamic_cast<PageButton*>(object);
                return button ? new Interface(button) : nullptr;
            });
        });
    }

  private:
    class Interface : public QAccessibleWidget {
      public:
        explicit Interface(PageButton* button) : QAccessibleWidget(button, QAccessible::PageTab) {}

        QString text(QAccessible::Text kind) const override {
            return kind == QAccessible::Name ? button()->text() : QAccessibleWidget::text(kind);
        }
        QAccessible::State state() const override {
            QAccessible::State state = QAccessibleWidget::state();
            state.selectable = true;
            state.selected = button()->isChecked();
            return state;
        }
        QStringList actionNames() const override { return {pressAction()}; }
        void doAction(const QString& action) override {
            // Takes the same way as the mouse: the click checks the button, and its toggled signal
            // changes the page.
            if (action == pressAction()) button()->click();
        }

      private:
        QToolButton* button() const { return static_cast<QToolButton*>(object()); }
    };
};

// The buttons of the panels.
class PanelBar : public QWidget {
  protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.fillRect(rect(), palette().color(QPalette::Base));
        painter.fillRect(0, height() - 1, width(), 1, borderColor(*this));
    }
};

} // namespace

VQPreferencesDialogController::VQPreferencesDialogController(
    const QList<VQPreferencesViewController*>& panels)
    : m_container(new VQNSPanelContainerView) {
    setAttribute(Qt::WA_QuitOnClose, false); // without a table there is nothing to prefer
    PageButton::makeAccessible();
    auto* bar = new PanelBar;
    auto* row = new QHBoxLayout(bar);
    row->addStretch();
    row->addLayout(m_buttonRow = new QHBoxLayout);
    row->addStretch();
    for (VQPreferencesViewController* panel : panels) addPanel(panel);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->addWidget(bar);
    layout->addWidget(m_container);
    // The dialog keeps to the size hint of its layout, so the user cannot resize it, and it adapts
    // when the contents ask for another size.
    layout->setSizeConstraint(QLayout::SetFixedSize);
    addShortcuts();

    const QString last = SettingsStore::shared()->value(panelKey()).toString();
    const auto found = std::ranges::find(panels, last, &VQPreferencesViewController::identifier);
    // An identifier that no panel has falls back to the first page. Without panels, index 0 is out
    // of range and nothing is selected.
    selectControllerAtIndex(found == panels.end() ? 0 : int(found - panels.begin()));
}

void VQPreferencesDialogController::addPanel(VQPreferencesViewController* panel) {
    m_panels += panel;
    // makeButton() takes the present number of buttons as its index, so it has to run before the
    // new button is in the list, and the panels must come in the same order.
    m_buttons += makeButton(*panel);
    m_buttonRow->addWidget(m_buttons.last());
    int width = 0;
    // The widest button sets the width of all: hints of 50 and 70 pixels give 70 + 20 = 90 for
    // both.
    for (const QToolButton* button : std::as_const(m_buttons))
        width = std::max(width, button->sizeHint().width() + 2 * buttonMargin);
    for (QToolButton* button : std::as_const(m_buttons)) button->setFixedWidth(width);

    // minimumWidth() is the width fixed for the panels before, so the container only grows: after
    // panels of 400 and 350 it stays at 400.
    m_container->setFixedWidth(std::max(m_container->minimumWidth(), panel->sizeHint().width()));
    panel->setParent(m_container);
    panel->hide();
}

QToolButton* VQPreferencesDialogController::makeButton(const VQPreferencesViewController& panel) {
    auto* button = new PageButton;
    button->setText(panel.toolbarItemLabel());
    button->setIcon(panel.toolbarItemImage());
    button->setIconSize({symbolSize, symbolSize});
    button->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
    button->setAutoRaise(true);
    button->setCheckable(true);
    button->setAutoExclusive(true);
    // A click leaves the focus in the field that is being edited. The page change therefore has to
    // commit the edit itself and cannot count on the field losing the focus.
    button->setFocusPolicy(Qt::TabFocus);
    connect(button, &QToolButton::toggled, this, [this, index = m_buttons.size()](bool isChecked) {
        // Checking one button unchecks another, which emits toggled as well; only the one that is
        // now checked may change the page.
        if (isChecked) selectControllerAtIndex(int(index));
    });
    return button;
}

void VQPreferencesDialogController::addShortcuts() {
    connect(new QShortcut(QKeySequence::NextChild, this), &QShortcut::activated, this,
            &VQPreferencesDialogController::goNextTab);
    connect(new QShortcut(QKeySequence::PreviousChild, this), &QShortcut::activated, this,
            &VQPreferencesDialogController::goPreviousTab);
    connect(new QShortcut(QKeySequence::Close, this), &QShortcut::activated, this,
            &VQPreferencesDialogController::closeWindow);
    connect(new QShortcut(QKeySequence::Quit, this), &QShortcut::activated, this,
            &VQTagLibTableAppQuitRequest, Qt::QueuedConnection); // which deletes this window
}

// ---- Panels

int VQPreferencesDialogController::indexOfSelectedController() const {
    // Gives -1 while the container shows none of the panels, as during construction.
    return int(m_panels.indexOf(m_container->currentPanel()));
}

void VQPreferencesDialogController::selectControllerAtIndex(int index) {
    const int shown = indexOfSelectedController();
    // Also ends the recursion: setChecked() below emits toggled, which calls this method again
    // with the page that is already shown. That is why the container changes before the button
    // does.
    if (index == shown || index < 0 || index >= m_panels.size()) return;
    // The clicked button is already checked when the panel refuses to be left. Checking the old
    // one again sets the row right, and the call that follows from it returns above.
    if (shown >= 0 && !m_panels[shown]->commitEditing()) return m_buttons[shown]->setChecked(true);
    m_container->setCurrentPanel(m_panels[index]);
    setWindowTitle(m_panels[index]->toolbarItemLabel());
    SettingsStore::shared()->setText(panelKey(), m_panels[index]->identifier());
    m_buttons[index]->setChecked(true);
    Q_EMIT panelChanged();
}

void VQPreferencesDialogController::step(int by) {
    const int count = int(m_panels.size());
    if (count == 0) return;
    // Adding count keeps the sum from going below zero: of three pages, a step of -1 from the
    // first gives (0 - 1 + 3) % 3 = 2, the last, and a step of 1 from there gives 0.
    selectControllerAtIndex((indexOfSelectedController() + by + count) % count);
}

// ---- The window

void VQPreferencesDialogController::showWindow() {
    WindowFrame::setStayInFront(this, WindowFrame::anyStaysInFront());
    // A window that is already open stays where it is and just comes to the front.
    if (!isVisible()) placeWhereItWasLeft();
    show();
    raise();
    activateWindow();
}

bool VQPreferencesDialogController::closeWindow() {
    // False when the current panel does not commit its edits, because closeEvent() then ignores
    // the event.
    return close();
}

void VQPreferencesDialogController::reject() {
    // QDialog::reject() would hide the dialog without a close event, and so pass over the question
    // to the panel.
    close(); // Escape
}

void VQPreferencesDialogController::closeEvent(QCloseEvent* event) {
    event->setAccepted(!selectedPanel() || selectedPanel()->commitEditing());
}

void VQPreferencesDialogController::showEvent(QShowEvent* event) {
    QDialog::showEvent(event);
    VQSettingSetBool(visibilityDomain, visibilityKey, true);
}

void VQPreferencesDialogController::hideEvent(QHideEvent* event) {
    QDialog::hideEvent(event);
    // A move in the last 300 ms is still waiting to be stored. Storing it now does not depend on
    // the window living until then.
    if (MainQueue::isWaiting(this, u"place"_s)) storePlace();
    VQSettingSetBool(visibilityDomain, visibilityKey, false);
}

// One write when the window comes to rest, not one for each step of the mouse.
void VQPreferencesDialogController::moveEvent(QMoveEvent* event) {
    QDialog::moveEvent(event);
    // Moves before the window is shown come from placing it and need not be stored again.
    if (!isVisible()) return;
    MainQueue::cancel(this, u"place"_s);
    MainQueue::after(this, u"place"_s, restMs, [this] { storePlace(); });
}

// The corner inside the frame: nobody knows how wide the desktop will make that before it does.
void VQPreferencesDialogController::storePlace() const {
    SettingsStore::shared()->setText(placeKey(), textOfPoint(geometry().topLeft()));
}

void VQPreferencesDialogController::placeWhereItWasLeft() {
    // setGeometry() counts without the frame, just as the stored corner does, so the window does
    // not shift by the width of its frame from one time to the next. Without a stored corner its
    // place is left open.
    if (const auto corner = pointOfText(SettingsStore::shared()->value(placeKey()).toString()))
        setGeometry({insideScreens(*corner, sizeHint()), sizeHint()});
}

} // namespace lorimel
