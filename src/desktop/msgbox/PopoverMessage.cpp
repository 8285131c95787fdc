/*
 * Shows a short message in a popover beside a view and reports once how it ended. A popover that
 * could open enters shownPopovers and then closes by a click, a key, its button, a sheet about to
 * begin or closeAllPopoverMessages. These ways meet in closePopover, and didClose then leads to
 * closed, which takes it off the list and hands m_closeFlags to the completion. A locked one
 * refuses until the button has set its flag or closeAnyway has lifted the lock.
 */
#include "msgbox/PopoverMessage.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

#include "appkit/Views.h"
#include "msgbox/MessageText.h"
#include "platform/NotificationCentre.h"
#include "platform/Receiver.h"
#include "windows/KeyMonitor.h"
#include "windows/KeyboardLetters.h"
#include "windows/Responder.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr int fontSize = 12;
constexpr int textWidth = 300;
// 300 * 3 / 2 makes 450 pixels.
constexpr int widestLine = textWidth * 3 / 2; // a text that is not much longer stays on one line
constexpr int narrowestButton = 89;

class MessagePopover;
// Holds plain pointers that own nothing. A popover leaves the list in closed or at the latest in
// its destructor, so none of them dangles.
QList<MessagePopover*>& shownPopovers() {
    static auto* const popovers = new QList<MessagePopover*>;
    return *popovers;
}

class MessagePopover : public Popover {
  public:
    MessagePopover(const PopoverMessageOptions& options, PopoverMessageCompletion completion)
        : Popover(new QWidget), m_completion(std::move(completion)) {
        if (m_completion) m_completion = heardBy(options.fromView, std::move(m_completion));
        // Asked while closing. The button sets its flag first, which gets it past the lock.
        setMayClose([this] { return !m_isLocked || m_closeFlags & PopoverClosedByButton; });
        connect(this, &Popover::didClose, this, &MessagePopover::closed);
        build(options);
        setAccessibleName(options.title);
        setAccessibleDescription(options.message);
    }
    // Also reached without closed, for instance after a failed open, so the list is tidied here
    // again. removeOne does nothing for a popover that has left already.
    ~MessagePopover() override {
        KeyMonitor::remove(m_keyMonitor);
        shownPopovers().removeOne(this);
    }

    // Registers the popover and listens for sheets and keys once it is really on the screen. On
    // false the caller still owns it and must delete it.
    bool open(const PopoverMessageOptions& options) {
        QWidget* view = options.fromView;
        if (!show(view, options.fromViewRect.value_or(view->rect()), options.fromViewRectEdge.value_or(Above),
                  true))
            return false;
        shownPopovers().append(this);
        passCommandsOn();
        NotificationCentre::add(this, SheetRegistry::willBeginNotification, nullptr,
                                [this](const auto& sheet) {
                                    // A sheet on another window leaves the popover alone. If the
                                    // sender is no widget, the window is unknown and the popover
                                    // closes to be sure.
                                    const auto* asked = qobject_cast<QWidget*>(sheet.sender);
                                    if (!asked || asked->window() == parentWidget()) closeAnyway();
                                });
        // The user works on: the key goes where it belongs. Escape belongs to what lies on top.
        m_keyMonitor = KeyMonitor::install(view->window(), [this](const QKeyEvent* event) {
            // A key still held down from before does not close the popover by its repeats. A
            // repeated Escape is swallowed nevertheless.
            if (!event->isAutoRepeat()) closeForKey(*event);
            return event->key() == Qt::Key_Escape ? KeyMonitor::Swallow : KeyMonitor::Pass;
        });
        return true;
    }

    // The lock must go first, or the check given to setMayClose would refuse.
    void closeAnyway() {
        m_isLocked = false;
        closePopover();
    }

  protected:
    bool event(QEvent* event) override {
        // Qt sends this event before it looks for a shortcut. The focus in the window may have
        // moved since the popover opened, so the target is set anew.
        if (event->type() == QEvent::ShortcutOverride) passCommandsOn();
        return Popover::event(event);
    }
    void mousePressEvent(QMouseEvent*) override { closePopover(); }
    // Its button has Return and the space bar. All else was meant for the window, which gets the keyboard
    // back.
    void keyPressEvent(QKeyEvent* event) override {
        const int key = event->key();
        // Goes through click, so that the close flag is set as with the mouse. Without a button
        // these keys close the popover like others.
        if (m_button && (key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Space))
            return m_button->click();
        // Fetched before closing, and guarded, because the completion may delete the window with
        // the widget in it. If a lock keeps the popover open, the key is still passed on.
        const QPointer<QWidget> typedInto = parentWidget()->focusWidget();
        closeForKey(*event);
        if (!typedInto || key == Qt::Key_Escape) return;
        typedInto->activateWindow();
        QCoreApplication::sendEvent(typedInto, event);
    }

  private:
    // They are for what has the keyboard in the window.
    void passCommandsOn() { Responder::setNext(content(), parentWidget()->focusWidget()); }

    // Escape closes one that is locked, too.
    void closeForKey(const QKeyEvent& event) {
        if (event.key() == Qt::Key_Escape)
            closeAnyway();
        else
            closePopover();
    }

    void build(const PopoverMessageOptions& options) {
        auto* layout = new QVBoxLayout(content());
        layout->setContentsMargins(12, 9, 12, 10);
        layout->setSpacing(4);
        QFont plain = font();
        plain.setPixelSize(fontSize);
        QFont bold = plain;
        bold.setBold(true);

        const int titleWidth = widthOfMessageText(options.title, bold, widestLine);
        // Measured without a limit first, which gives the width of the longest line as written.
        int messageWidth = widthOfMessageText(options.message, plain, QWIDGETSIZE_MAX);
        // A message 430 wide keeps its lines. One of 460 is wrapped at 300, or at 380 under a
        // title that wide, so that the text is not narrower than its title.
        if (messageWidth > widestLine) messageWidth = std::max(textWidth, titleWidth);
        if (!options.title.isEmpty())
            layout->addWidget(makeMessageText(options.title, bold, titleWidth), 0, Qt::AlignHCenter);
        if (!options.message.isEmpty())
            layout->addWidget(makeMessageText(options.message, plain, messageWidth), 0, Qt::AlignHCenter);
        if (options.customView) layout->addWidget(options.customView);
        // Leaves before the lock is read: without a button popoverLocked has no effect, and the
        // popover does not take the focus here.
        if (options.defaultButton.isEmpty()) return;

        m_button = new QPushButton(withPlainAmpersands(options.defaultButton));
        m_button->setToolTip(plainToolTip(options.defaultButtonToolTip));
        m_button->setMinimumWidth(narrowestButton);
        m_button->setDefault(true);
        connect(m_button, &QPushButton::clicked, this, [this] {
            // Must come before closePopover, since both the lock and the completion look at it.
            m_closeFlags = PopoverClosedByButton;
            closePopover();
        });
        layout->addSpacing(4);
        layout->addWidget(m_button, 0, Qt::AlignHCenter);
        // The content holds the keyboard instead of the button. Keys that it ignores travel up to
        // keyPressEvent, which clicks the button or passes them to the window.
        m_button->setFocusPolicy(Qt::NoFocus);
        content()->setFocusPolicy(Qt::StrongFocus);
        content()->setFocus();
        m_isLocked = options.popoverLocked.value_or(false);
    }

    // Runs inside the popover's own signal, so the object may not be deleted on the spot. It
    // leaves the list before the completion, which therefore finds it no longer shown and may open
    // another.
    void closed() {
        deleteLater();
        shownPopovers().removeOne(this);
        // Moved into a local, so that the function being called survives if it deletes the
        // popover.
        const auto completion = std::move(m_completion);
        if (completion) completion(m_closeFlags); // may delete the window with all that is in it
    }

    PopoverMessageCompletion m_completion;
    QPushButton* m_button = nullptr;
    KeyMonitor::Token m_keyMonitor = 0;
    unsigned m_closeFlags = 0;
    bool m_isLocked = false;
};

} // namespace

void VQPopoverMessageShowWithOptions(const PopoverMessageOptions& options,
                                     PopoverMessageCompletion completion) {
    if (!options.fromView || !options.fromView->isVisible()) return;
    auto* popover = new MessagePopover(options, std::move(completion));
    // Nothing was shown, so the completion is dropped without being called.
    if (!popover->open(options)) delete popover;
}

bool VQPopoverMessageIsShown() {
    return !shownPopovers().isEmpty();
}

// Relies on closed taking each popover off the list before closeAnyway returns; otherwise the loop
// would not end. The list is read afresh each time, since a completion may change it.
void closeAllPopoverMessages() {
    while (!shownPopovers().isEmpty()) shownPopovers().last()->closeAnyway();
}

} // namespace lorimel
