#include "appkit/Workspace.h"

#include <gtest/gtest.h>

#include <QDesktopServices>
#include <QDir>
#include <QStandardPaths>
#include <QUrl>

#include "support/EventLoop.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class Browser : public QObject {
    Q_OBJECT
  public:
    Q_INVOKABLE void open(const QUrl& url) { opened += QString::fromLatin1(url.toEncoded()); }
    QStringList opened;
};

TEST(Workspace, OpensWebAndMailAddressesAlone) {
    Browser browser;
    const QStringList schemes{u"https"_s, u"mailto"_s, u"file"_s, u"smb"_s};
    for (const QString& scheme : schemes) QDesktopServices::setUrlHandler(scheme, &browser, "open");
    EXPECT_TRUE(VQNSWorkspaceOpenURL(u"https://example.org/a?b=c%20d"_s));
    EXPECT_TRUE(VQNSWorkspaceOpenURL(u"mailto:help@example.org"_s));
    for (const QString& address : {u""_s, u"file:///etc/passwd"_s, u"smb://host/x"_s, u"https://exa mple/"_s})
        EXPECT_FALSE(VQNSWorkspaceOpenURL(address));
    EXPECT_EQ(browser.opened,
              QStringList({u"https://example.org/a?b=c%20d"_s, u"mailto:help@example.org"_s}));
    for (const QString& scheme : schemes) QDesktopServices::unsetUrlHandler(scheme);
}

TEST(Workspace, StartsApplicationsWithoutAShell) {
    const TempFolder folder;
    const QString applications = QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation);
    QDir().mkpath(applications);
    QFile entry(applications + u"/org.example.Player.desktop"_s);
    ASSERT_TRUE(entry.open(QFile::WriteOnly));
    const QString made = folder.path(u"made; touch x"_s);
    entry.write("[Desktop Entry]\nExec=touch \"" + made.toUtf8() +
                "\" %U\n[Desktop Action New]\nExec=false\n");
    entry.close();

    std::optional<bool> started;
    const auto note = [&](bool isStarted) { started = isStarted; };
    EXPECT_TRUE(VQNSWorkspaceLaunchApplication(u"org.example.Player"_s, note));
    EXPECT_TRUE(waitUntil([&] { return started && QFile::exists(made); }));
    EXPECT_TRUE(started.value_or(false));

    started.reset();
    EXPECT_FALSE(VQNSWorkspaceLaunchApplication(u"org.example.Missing"_s, note));
    EXPECT_TRUE(waitUntil([&] { return started.has_value(); }));
    EXPECT_FALSE(started.value_or(true));
    started.reset();
    EXPECT_FALSE(VQNSWorkspaceLaunchApplication({}, note));
    runPendingEvents();
    EXPECT_FALSE(started.has_value());
}

#include "WorkspaceTest.moc"
