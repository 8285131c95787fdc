#pragma once

#include <QDBusConnection>

namespace lorimel {

// Shows the program in dark colours while the desktop prefers them and Qt has not noticed.
void followColorScheme(const QDBusConnection& bus = QDBusConnection::sessionBus());

} // namespace lorimel
