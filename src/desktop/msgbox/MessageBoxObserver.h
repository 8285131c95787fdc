#pragma once

#include <cstdint>

namespace lorimel {

class Alert;

// Tells other components that an alert came or went, whoever raised it.
enum MessageBoxEvent { VQMessageBoxEventAlertShown = 1, VQMessageBoxEventAlertEnded = 2 };

// An answer other than 0 keeps the event from the observers behind.
using VQMessageBoxObserverCallback = intptr_t (*)(int event, Alert* alert, void* userData);

// From any thread. A pair that is there already is not added again; 16 find room.
void VQMessageBoxObserverAdd(VQMessageBoxObserverCallback observer, void* userData);
intptr_t VQMessageBoxObserverRaise(int event, Alert* alert);

} // namespace lorimel
