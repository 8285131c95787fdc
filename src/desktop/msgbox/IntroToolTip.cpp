/*
 * Decides whether a tip may appear now, and shows it in a popover. VQIntroToolTipShow asks first
 * whether the window is calm, then whether the stored times allow the tip, and notes the new time
 * before the popover opens. Stored times are wall clock seconds, since they must outlast the
 * process; the pause after window events uses the monotonic clock.
 */
#include "msgbox/IntroToolTip.h"

#include <cstdlib>

#include "files/Settings.h"
#include "platform/Clock.h"
#include "platform/NotificationCentre.h"
#include "windows/SheetRegistry.h"
#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr char domain[] = "VQCPreferencesIntroToolTips";
constexpr char lastTipKey[] = "LastIntroToolTipTimeStamp";
constexpr qint64 calmMs = 500;

std::optional<qint64> lastWindowEvent; // on the monotonic clock

// Created at first use and never deleted, so it can still be read while the program shuts down.
IntroToolTipConfiguration& configuration() {
    static auto* const shared = new IntroToolTipConfiguration;
    return *shared;
}

qint64 storedTime(std::string_view key) {
    return std::strtoll(VQSettingGet(domain, key, "").c_str(), nullptr, 10);
}

// Climbs past the anchor's own window to the windows that own it, so a sheet on one of those
// counts too.
bool hasSheet(const QWidget* anchor) {
    for (const QWidget* view = anchor; view; view = view->parentWidget())
        if (SheetRegistry::sheetOf(view)) return true;
    return false;
}

bool isCalm(const QWidget* anchor) {
    if (lastWindowEvent && Clock::monotonicMs() - *lastWindowEvent < calmMs) return false;
    return !VQPopoverMessageIsShown() && anchor && anchor->isVisible() && anchor->isEnabled() &&
           anchor->window()->isActiveWindow() && !hasSheet(anchor);
}

bool rulesAllow(const QString& identifier, const IntroToolTipRules& rules, qint64 now) {
    // With delayShows at 3600, a tip shown 1000 seconds ago holds back every other one.
    if (now - storedTime(lastTipKey) < rules.delayShows) return false;
    const auto& [isLoadFinished, linkOpenTime] = configuration();
    // A tip that may come again waits for the configuration even without afterConfiguration,
    // because its period depends on linkOpenTime.
    if ((rules.afterConfiguration || rules.periodSeconds != 0) && isLoadFinished && !isLoadFinished())
        return false;
    if (VQIntroToolTipWasShown(identifier) == 0) return true;
    if (rules.periodSeconds == 0) return false;
    // The period runs from the last opened link, not from the last showing: with 86400, a link
    // opened 50000 seconds ago still blocks the tip.
    return now - (linkOpenTime ? linkOpenTime() : 0) >= rules.periodSeconds;
}

} // namespace

void VQMessagePopoverIntroToolTipInit() {
    static bool isWatching = false;
    // Each tip calls this again, and a second registration would be of no use.
    if (isWatching) return;
    isWatching = true;
    for (const QString& name : {SheetRegistry::willBeginNotification, WindowFrame::willCloseNotification})
        NotificationCentre::add(name, nullptr, [](const auto&) { lastWindowEvent = Clock::monotonicMs(); });
}

bool VQIntroToolTipShow(QWidget* anchor, const QString& identifier, PopoverMessageOptions options,
                        const IntroToolTipRules& rules, PopoverMessageCompletion action) {
    VQMessagePopoverIntroToolTipInit();
    const qint64 now = Clock::now().toSecsSinceEpoch();
    const bool isEmpty = options.title.isEmpty() && options.message.isEmpty() && !options.customView;
    if (isEmpty || !isCalm(anchor) || !rulesAllow(identifier, rules, now)) return false;

    if (!options.fromView) options.fromView = anchor;
    if (!options.fromViewRectEdge) options.fromViewRectEdge = Popover::Below;
    // Null, not empty: a caller who passes an empty but non-null title keeps it.
    if (options.defaultButton.isNull()) options.defaultButton = u"OK"_s;
    if (!options.popoverLocked) options.popoverLocked = true;

    const std::string time = std::to_string(now);
    // The tip counts as shown from here on, however the popover is closed later.
    VQSettingSet(domain, identifier.toStdString(), time);
    VQSettingSet(domain, lastTipKey, time);
    VQPopoverMessageShowWithOptions(options, [action = std::move(action)](unsigned closeFlags) {
        if (action && closeFlags & PopoverClosedByButton) action(closeFlags);
    });
    return true;
}

qint64 VQIntroToolTipWasShown(const QString& identifier) {
    return storedTime(identifier.toStdString());
}

void setIntroToolTipConfiguration(IntroToolTipConfiguration newConfiguration) {
    configuration() = std::move(newConfiguration);
}

} // namespace lorimel
