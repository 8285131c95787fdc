/*
 * Looks for the visible alert among the application's top-level widgets, so a test needs no handle
 * from the code that opened it. Reading the text and answering both start from that search. An
 * answer clicks the real button, then runs the event loop until the alert is hidden or destroyed.
 */
#pragma once

#include <gtest/gtest.h>

#include <QApplication>
#include <QCheckBox>
#include <QLabel>
#include <QPointer>
#include <QPushButton>
#include <algorithm>

#include "msgbox/Alert.h"
#include "support/EventLoop.h"

namespace lorimel {

// Reads and answers what the program asks.
class Alerts {
  public:
    // The question on the screen; null when nothing is asked.
    static Alert* alert() {
        for (QWidget* widget : QApplication::topLevelWidgets())
            if (auto* alert = qobject_cast<Alert*>(widget); alert && alert->isVisible()) return alert;
        return nullptr;
    }
    static QString alertText() {
        QStringList texts;
        if (const Alert* shown = alert())
            for (const auto* label : shown->findChildren<QLabel*>())
                if (label->pixmap().isNull()) texts.append(label->text());
        return texts.join(u'\n');
    }
    static void answer(const QString& title, bool neverAgain = false) {
        // The click may destroy the alert; this pointer then turns null, which the wait checks
        // first.
        const QPointer<Alert> shown = alert();
        ASSERT_TRUE(shown) << "nothing is asked";
        const auto buttons = shown->buttons();
        // An ampersand marks the shortcut letter, so "&Save" is found as "Save".
        const auto plainText = [](const QPushButton* button) { return button->text().remove(u'&'); };
        const auto button = std::ranges::find(buttons, title, plainText);
        ASSERT_NE(button, buttons.end()) << title.toStdString();
        if (neverAgain) shown->suppressionButton()->click();
        (*button)->click();
        waitUntil([&] { return !shown || !shown->isVisible(); });
    }
};

} // namespace lorimel
