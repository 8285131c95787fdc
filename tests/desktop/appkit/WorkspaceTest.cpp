/*
 * Checks that web and mail addresses are handed to the desktop, while local files, network shares,
 * an empty address and a malformed one are refused.
 */
#include "appkit/Workspace.h"

#include <gtest/gtest.h>

#include <QDesktopServices>
#include <QUrl>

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
    // The schemes to be refused get a handler too, so an address that slipped through would turn
    // up in opened and fail the comparison at the end.
    for (const QString& scheme : schemes) QDesktopServices::setUrlHandler(scheme, &browser, "open");
    EXPECT_TRUE(VQNSWorkspaceOpenURL(u"https://example.org/a?b=c%20d"_s));
    EXPECT_TRUE(VQNSWorkspaceOpenURL(u"mailto:help@example.org"_s));
    for (const QString& address : {u""_s, u"file:///etc/passwd"_s, u"smb://host/x"_s, u"https://exa mple/"_s})
        EXPECT_FALSE(VQNSWorkspaceOpenURL(address));
    EXPECT_EQ(browser.opened,
              QStringList({u"https://example.org/a?b=c%20d"_s, u"mailto:help@example.org"_s}));
    for (const QString& scheme : schemes) QDesktopServices::unsetUrlHandler(scheme);
}

#include "WorkspaceTest.moc"
