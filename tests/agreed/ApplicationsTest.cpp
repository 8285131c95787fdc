/*
 * Installs a small desktop entry in the applications folder, launches it by identifier and waits
 * in the event loop until the callback has reported and the started command has left its file.
 */
#include "agreed/Applications.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QStandardPaths>

#include "support/EventLoop.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(Applications, StartWithoutAShell) {
    const TempFolder folder;
    const QString applications = QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation);
    QDir().mkpath(applications);
    QFile entry(applications + u"/org.example.Player.desktop"_s);
    ASSERT_TRUE(entry.open(QFile::WriteOnly));
    // A shell would split this path at the semicolon. A file of exactly this name therefore shows
    // that the quoted argument reached the program whole.
    const QString made = folder.path(u"made; touch x"_s);
    entry.write("[Desktop Entry]\nExec=touch \"" + made.toUtf8() +
                "\" %U\n[Desktop Action New]\nExec=false\n");
    entry.close();

    std::optional<bool> started;
    const auto note = [&](bool isStarted) { started = isStarted; };
    EXPECT_TRUE(VQNSWorkspaceLaunchApplication(u"org.example.Player"_s, note));
    EXPECT_TRUE(waitUntil([&] { return started && QFile::exists(made); }));
    EXPECT_TRUE(started.value_or(false));

    // An unknown identifier returns false and still reports false to the callback; an empty one
    // returns false without calling it.
    started.reset();
    EXPECT_FALSE(VQNSWorkspaceLaunchApplication(u"org.example.Missing"_s, note));
    EXPECT_TRUE(waitUntil([&] { return started.has_value(); }));
    EXPECT_FALSE(started.value_or(true));
    started.reset();
    EXPECT_FALSE(VQNSWorkspaceLaunchApplication({}, note));
    runPendingEvents();
    EXPECT_FALSE(started.has_value());
}
