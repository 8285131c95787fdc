#pragma once

#include <QDateTime>

#include "msgbox/PopoverMessage.h"

namespace lorimel {

// Tips that point the user at a control the first time it matters. Main thread only.

struct IntroToolTipRules {
    int periodSeconds = 0;           // after which the tip may come again; 0: it comes once
    int delayShows = 0;              // seconds since the last tip of any kind
    bool afterConfiguration = false; // only once the online configuration has been read
};

// Starts watching for sheets and closing windows, after which tips wait a moment.
void VQMessagePopoverIntroToolTipInit();

// Shows the tip when the window is calm and the rules allow it; true when it did. Unless the options say
// otherwise, the tip stands below the anchor and stays until its "OK" is pressed. `action` runs when the tip
// was closed by its button.
bool VQIntroToolTipShow(QWidget* anchor, const QString& identifier, PopoverMessageOptions options,
                        const IntroToolTipRules& rules = {}, PopoverMessageCompletion action = {});

// Seconds since 1970, 0 for never.
qint64 VQIntroToolTipWasShown(const QString& identifier);

// Who knows the online configuration tells here whether it has been read, and when the user last opened one
// of its links (in seconds since 1970). Until then it counts as read, and no link as opened.
struct IntroToolTipConfiguration {
    std::function<bool()> isLoadFinished;
    std::function<qint64()> linkOpenTime;
};
void setIntroToolTipConfiguration(IntroToolTipConfiguration configuration);

} // namespace lorimel
