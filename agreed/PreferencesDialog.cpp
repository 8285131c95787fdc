/*
 * Extends the preferences dialog with flexible spaces, tooltips, a help button and a size
 * remembered for each panel. A change of panel runs through welcomePanel, which saves the size of
 * the panel left behind, fits the window to the new one and then posts the notification. Resizing
 * only marks a panel in m_resized; storeSize writes it after a pause, at a change of panel or when
 * the window hides. Panels that are not a PreferencesPanel get a fixed size and none of the
 * extras.
 */
#include "agreed/PreferencesDialog.h"

#include <QEvent>
#include <QHBoxLayout>
#include <QToolButton>
#include <algorithm>

#include "app/AppLinkMenus.h"
#include "app/Icons.h"
#include "appinfo/AppLinks.h"
#include "appinfo/WebPages.h"
#include "msgbox/IntroToolTip.h"
#include "platform/AppInfo.h"
#include "platform/MainQueue.h"
#include "platform/NotificationCentre.h"
#include "platform/SettingsStore.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

using Panels = QList<VQPreferencesViewController*>;

VQPreferencesViewController* panelCalled(const QString& identifier, const Panels& panels) {
    const auto found = std::ranges::find(panels, identifier, &VQPreferencesViewController::identifier);
    return found == panels.end() ? nullptr : *found;
}

// The dialog begins with the panel that was shown last: where there was none, that is the default one.
Panels withDefault(Panels panels, int defaultIndex) {
    // Looked up before the null pointers go, because the index counts the flexible spaces too.
    // They must be gone before panelCalled, which reads the identifier through each pointer. The
    // base class gets the list only after this has run, so the setting is in place by then.
    const VQPreferencesViewController* usual = panels.value(defaultIndex);
    panels.removeAll(nullptr);
    const QString key = u"VQPreferences Selected Identifier View"_s;
    const auto settings = SettingsStore::shared();
    if (usual && !panelCalled(settings->value(key).toString(), panels))
        settings->setText(key, usual->identifier());
    return panels;
}

// The identifier is part of the key: a panel that changes it loses its stored size, and two panels
// with the same one would share it.
QString sizeKey(const VQPreferencesViewController& panel) {
    return u"VQPreferences %1 Frame"_s.arg(panel.identifier());
}

// "{{0, 0}, {300, 200}}"; an invalid size when nothing is stored.
QSize storedSize(const VQPreferencesViewController& panel) {
    double x, y, width, height;
    const QByteArray text = SettingsStore::shared()->value(sizeKey(panel)).toString().toLatin1();
    // All four numbers must be read for the text to count; the position is then dropped.
    if (std::sscanf(text.constData(), "{{%lf, %lf}, {%lf, %lf}}", &x, &y, &width, &height) != 4) return {};
    return QSizeF(width, height).toSize();
}

} // namespace

PreferencesDialog::PreferencesDialog(const Panels& panels, const PreferencesDialogOptions& options)
    : VQPreferencesDialogController(withDefault(panels, options.defaultIndex)) {
    // Going upwards keeps the positions in step with the list: for a panel, a null pointer and a
    // panel, the stretch goes in at 1, between the two buttons.
    for (int index = 0; index < panels.size(); ++index)
        if (!panels[index]) buttonRow()->insertStretch(index);
    for (int index = 0; index < buttons().size(); ++index) dressButton(index);
    if (options.hasHelpButton) addHelpButton(options);
    connect(this, &PreferencesDialog::panelChanged, this, &PreferencesDialog::welcomePanel);
    // The connection only catches later changes, so the panel that is already selected is welcomed
    // by hand.
    welcomePanel();
}

void PreferencesDialog::addViewController(VQPreferencesViewController* panel) {
    if (!panel) return buttonRow()->addStretch();
    addPanel(panel);
    dressButton(int(buttons().size()) - 1);
    // With a panel on show only the fit is renewed, since another button can raise the least width
    // of the window.
    if (selectedPanel())
        fitToPanel();
    else
        selectControllerAtIndex(0);
}

// Relies on panels and buttons having the same order, without the flexible spaces.
void PreferencesDialog::dressButton(int index) {
    const auto* panel = dynamic_cast<PreferencesPanel*>(panels()[index]);
    if (!panel) return;
    QToolButton* button = buttons()[index];
    button->setToolTip(panel->toolbarItemTooltip());
    QIcon image = button->icon();
    const QIcon highlighted = panel->toolbarItemHighlightedImage();
    if (image.isNull() || highlighted.isNull()) return;
    // The On state is what a checked button shows, so the normal picture stays for the other
    // panels.
    image.addPixmap(highlighted.pixmap(button->iconSize()), QIcon::Normal, QIcon::On);
    button->setIcon(image);
}

VQPreferencesViewController* PreferencesDialog::viewControllerForIdentifier(const QString& identifier) const {
    return panelCalled(identifier, panels());
}

void PreferencesDialog::welcomePanel() {
    if (!selectedPanel()) return;
    // Must come before fitToPanel: that may resize the window, and resizeEvent would then put the
    // new panel in m_resized and the size of the old one would be lost.
    storeSize();
    fitToPanel();
    if (const PreferencesPanel* shown = panel()) {
        setWindowTitle(shown->titleLabel());
        if (QWidget* first = shown->initialKeyView()) first->setFocus();
    }
    // Posted last, so that observers find the size, title and focus already set.
    NotificationCentre::post(u"VQPreferencesDialogKey_DialogDidChange"_s, this);
}

// ---- Its size, which follows from the layout where the panel leaves the user no choice

void PreferencesDialog::fitToPanel() {
    const PreferencesPanel* shown = panel();
    const bool isWide = shown && shown->hasResizableWidth(), isHigh = shown && shown->hasResizableHeight();
    QWidget* room = selectedPanel()->parentWidget();
    // A maximum equal to the minimum fixes the width.
    room->setMaximumWidth(isWide ? QWIDGETSIZE_MAX : room->minimumWidth());
    room->setSizePolicy(QSizePolicy::Preferred, isHigh ? QSizePolicy::Expanding : QSizePolicy::Fixed);
    // SetFixedSize lets the layout hold the window at its size hint. Without a constraint the
    // limits have to be set by hand, as below.
    layout()->setSizeConstraint(isWide || isHigh ? QLayout::SetNoConstraint : QLayout::SetFixedSize);
    if (!isWide && !isHigh) return;

    const QSize least = sizeHint();
    // What the dialog needs around the panel. With a least size of 420 by 360, a room 400 wide and
    // a panel 250 high it is 20 by 110, so a stored 500 by 300 opens the window at 520 by 410.
    // With nothing stored the sum is 19 by 109, which resize raises to the least size.
    const QSize others = least - QSize(room->minimumWidth(), shown->sizeHint().height());
    setMinimumSize(least);
    setMaximumSize(isWide ? QWIDGETSIZE_MAX : least.width(), isHigh ? QWIDGETSIZE_MAX : least.height());
    resize(storedSize(*shown) + others);
}

// One write when the window comes to rest, not one for each step of the mouse.
void PreferencesDialog::resizeEvent(QResizeEvent* event) {
    VQPreferencesDialogController::resizeEvent(event);
    // Equal limits mean that the user has no choice, so there is nothing to remember.
    if (!isVisible() || minimumSize() == maximumSize()) return;
    m_resized = selectedPanel();
    // Each event drops the waiting call and starts the delay anew.
    MainQueue::cancel(this, u"size"_s);
    MainQueue::after(this, u"size"_s, 300, [this] { storeSize(); });
}

void PreferencesDialog::hideEvent(QHideEvent* event) {
    // Does not wait for the delayed call, which then finds m_resized empty and writes nothing.
    storeSize();
    VQPreferencesDialogController::hideEvent(event);
}

void PreferencesDialog::storeSize() {
    // Taking the pointer out makes a second call harmless. The size is that of the panel, not of
    // the window, as fitToPanel adds the surroundings again.
    if (const auto* resized = std::exchange(m_resized, nullptr))
        SettingsStore::shared()->setText(
            sizeKey(*resized), u"{{0, 0}, {%1, %2}}"_s.arg(resized->width()).arg(resized->height()));
}

// ---- Help

void PreferencesDialog::addHelpButton(const PreferencesDialogOptions& options) {
    m_helpButtonRightOffset = options.helpButtonRightOffset;
    m_helpButton = new QToolButton;
    m_helpButton->setText(options.helpButtonCaption);
    m_helpButton->setToolTip(u"Help\n\nLearn how to get most out of preferences."_s);
    m_helpButton->setIcon(options.helpButtonImage.isNull() ? appSymbol("help") : options.helpButtonImage);
    m_helpButton->setIconSize({28, 28}); // as those of the panels
    m_helpButton->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
    m_helpButton->setAutoRaise(true);
    connect(m_helpButton, &QToolButton::clicked, this, &PreferencesDialog::openHelp);
    // The cast is unchecked: the widget that holds the button row must have a horizontal box as
    // its layout. Adding the button there also gives it its parent.
    auto* row = static_cast<QHBoxLayout*>(buttonRow()->parentWidget()->layout());
    row->addWidget(m_helpButton);
    row->addSpacing(m_helpButtonRightOffset);
}

std::string PreferencesDialog::helpKeyword() const {
    return panel() ? panel()->getAppInfoNetworkMenuKeyword() : std::string();
}

void PreferencesDialog::openHelp() {
    if (const std::string keyword = helpKeyword(); !keyword.empty())
        VQAppInfoNetworkLinksPopUp(m_helpButton, keyword, m_helpButtonRightOffset, 2);
    else if (!panel() || !panel()->handleHelpCommand(m_helpButton))
        openPage(VQBaseAppInfoGetSupportURL());
}

// Points at the button as long as that has something to offer.
void PreferencesDialog::changeEvent(QEvent* event) {
    VQPreferencesDialogController::changeEvent(event);
    // Losing the activation sends the same event, hence the test for the active window.
    if (event->type() != QEvent::ActivationChange || !isActiveWindow() || !m_helpButton) return;
    const std::string keyword = helpKeyword();
    // A keyword that is not empty also proves that panel() is not null, which the message below
    // depends on.
    if (keyword.empty() || VQBaseAppInfoNetworkLinksForTag(keyword).empty()) return;
    const PopoverMessageOptions options = {
        .title = u"Help"_s,
        .message = "Learn how to get most out of '"_L1 + panel()->toolbarItemLabel() + "' preferences."_L1,
        .popoverLocked = false};
    VQIntroToolTipShow(
        m_helpButton, u"PreferencesHelpButton"_s, options, {.delayShows = 10, .afterConfiguration = true},
        [this](unsigned) { MainQueue::after(this, u"help"_s, 300, [this] { m_helpButton->click(); }); });
}

} // namespace lorimel
