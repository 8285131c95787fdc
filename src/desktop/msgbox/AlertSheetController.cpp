#include "msgbox/AlertSheetController.h"

#include <QTimer>

#include "msgbox/MessageBoxObserver.h"
#include "platform/MainQueue.h"
#include "windows/Activation.h"
#include "windows/SheetRegistry.h"
#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr int noAnswer = SheetRegistry::windowClosed;
constexpr int keysOnTheirWayMs = 1'000;

} // namespace

void VQAlertSheetController::begin(QWidget* window, const MessageBoxOptions& options,
                                   MessageBoxCompletion completion) {
    const auto show = [=] { (new VQAlertSheetController(options, completion))->show(window); };
    if (window && options.flags & VQMessageBoxFlagOutcome)
        whenUserIsHere(*window, show);
    else
        show();
}

VQAlertSheetController::VQAlertSheetController(const MessageBoxOptions& options,
                                               MessageBoxCompletion completion)
    : m_options(options), m_completion(std::move(completion)), m_alert(new Alert(options)) {
    // The button of an alert without titles is no answer.
    connectButton(m_alert->defaultButton(), options.defButtonAction,
                  options.defaultButton.isEmpty() ? noAnswer : int(VQAlertResultDefault));
    connectButton(m_alert->alternateButton(), options.altButtonAction, VQAlertResultAlternate);
    connectButton(m_alert->otherButton(), options.othButtonAction, VQAlertResultOther);
    connect(m_alert, &Alert::escaped, this, &VQAlertSheetController::escape);
    // It may go with its window, and is no alert any more when its end is told.
    connect(m_alert, &QObject::destroyed, this, [this] { m_alert.clear(); });
}

void VQAlertSheetController::connectButton(QPushButton* button, const AlertButtonAction& action, int code) {
    if (!button) return;
    connect(button, &QPushButton::clicked, this, [this, button, action, code] {
        if (!action || action(button)) end(code);
    });
}

void VQAlertSheetController::show(QWidget* window) {
    if (window)
        WindowFrame::activate(window);
    else if (m_options.flags & VQMessageBoxFlagStayInFront || WindowFrame::anyStaysInFront())
        m_alert->setWindowFlag(Qt::WindowStaysOnTopHint);

    connect(m_alert, &Alert::shown, this, &VQAlertSheetController::alertDidShow, Qt::SingleShotConnection);
    SheetRegistry::attach(window, m_alert, [this](int code) { alertDidEnd(code); });
    if (!window) m_alert->activateWindow();
}

void VQAlertSheetController::alertDidShow() {
    VQMessageBoxObserverRaise(VQMessageBoxEventAlertShown, m_alert);
    if (!(m_options.flags & VQMessageBoxFlagNoKeyboardNavigation)) {
        m_navigator = std::make_unique<VQKeyboardNavigator>(m_alert, VQKeyboardNavigator::SortByPosition);
        m_navigator->addButtons(m_alert->buttons());
        if (QCheckBox* suppression = m_alert->suppressionButton()) m_navigator->addCheckboxes({suppression});
    }
    if (m_options.initBlock) m_options.initBlock(*m_alert, m_navigator.get());
    if (m_navigator) m_navigator->run();

    if (QPushButton* alternate = m_alert->alternateButton();
        alternate && m_options.hideAlternateButtonSeconds > 0) {
        alternate->setEnabled(false);
        MainQueue::after(alternate, u"enable"_s, m_options.hideAlternateButtonSeconds * 1000,
                         [alternate] { alternate->setEnabled(true); });
    }
    if (m_options.expirationSeconds > 0)
        MainQueue::after(m_alert, u"expire"_s, m_options.expirationSeconds * 1000, [this] { end(noAnswer); });
}

// Like a click on the Escape button, except that its action is not asked and there is no answer. Without the
// navigator it is a click.
void VQAlertSheetController::escape() {
    QPushButton* button = m_alert->escapeButton();
    if (m_options.flags & VQMessageBoxFlagIgnoreEscape || !button->isEnabled()) return;
    if (m_options.flags & VQMessageBoxFlagNoKeyboardNavigation)
        button->click();
    else
        end(noAnswer);
}

void VQAlertSheetController::end(int code) {
    if (m_alert) SheetRegistry::end(m_alert, code);
}

void VQAlertSheetController::alertDidEnd(int code) {
    m_navigator.reset();
    const QCheckBox* suppression = m_alert ? m_alert->suppressionButton() : nullptr;
    const bool suppressed = suppression && suppression->isChecked();
    VQMessageBoxObserverRaise(VQMessageBoxEventAlertEnded, m_alert);
    // Before the next key reaches the window, which may already be on its way.
    if (m_completion) m_completion(code == noAnswer ? int(VQAlertResultNone) : code, suppressed);
    // A key that is still on its way to a window goes with it.
    if (m_alert) QTimer::singleShot(keysOnTheirWayMs, m_alert, &QObject::deleteLater);
    deleteLater();
}

} // namespace lorimel
