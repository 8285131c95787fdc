#pragma once

#include <gtest/gtest.h>

#include <QRegularExpression>
#include <string>

#include "files/Settings.h"
#include "jobs/ProcessInterface.h"
#include "net/OnlineServices.h"
#include "pictures/Images.h"
#include "platform/Library.h"
#include "support/FakeClock.h"
#include "support/HttpServer.h"
#include "support/PrivateSettings.h"

namespace lorimel {

// Services on this machine, with nothing in their caches. Pauses between requests take no time.
struct ServicesTest : testing::Test {
    PrivateSettings settings;
    FakeClock clock;
    HttpServer server;
    VQProcessInterfaceStd process;

    ServicesTest() {
        VQLibraryClearCaches();
        VQNetworkPacing::beginLookup();
    }

    // Without keys the service stays off.
    void use(const OnlineService& service, const std::string& keys) {
        VQSettingSet("Services", service.name, address());
        VQSettingSet("Services", std::string(service.name) + "Keys", keys);
    }
    std::string address(const char* path = "") const {
        return server.url(QString::fromLatin1(path)).toStdString();
    }

    // What was asked for, without the parameter that is new each time.
    QList<QByteArray> asked() const {
        QList<QByteArray> paths;
        for (const HttpServer::Request& request : server.requests())
            paths.append(QString::fromLatin1(request.path)
                             .remove(QRegularExpression(u"&(?!autocorrect)[a-z]{3,14}=\\d{1,5}(?=&|$)"_s))
                             .toLatin1());
        return paths;
    }

    static QByteArray picture(Qt::GlobalColor colour) {
        QImage image(8, 8, QImage::Format_RGB32);
        image.fill(colour);
        return VQNSImageRepresentation(image, BitmapPNG);
    }
};

} // namespace lorimel
