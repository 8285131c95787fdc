/*
 * Parses the address strictly and hands it to the desktop only if its scheme is http, https or
 * mailto; otherwise answers false.
 */
#include "appkit/Workspace.h"

#include <QDesktopServices>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace lorimel {

bool VQNSWorkspaceOpenURL(const QString& address) {
    const QUrl url(address, QUrl::StrictMode);
    const QStringList schemes{u"http"_s, u"https"_s, u"mailto"_s};
    return url.isValid() && schemes.contains(url.scheme()) && QDesktopServices::openUrl(url);
}

} // namespace lorimel
