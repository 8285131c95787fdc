#pragma once

#include <QtGlobal>

namespace lorimel {

// The program sees a way to the internet, on a machine without one, too: a proxy that nobody asks.
struct NetworkAtHand {
    NetworkAtHand() {
        qputenv("all_proxy", "http://127.0.0.1:1");
        qputenv("no_proxy", "*");
    }
    ~NetworkAtHand() {
        qunsetenv("all_proxy");
        qunsetenv("no_proxy");
    }
};

} // namespace lorimel
