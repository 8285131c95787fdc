#pragma once

#include <QObject>
#include <functional>
#include <string>
#include <string_view>

namespace lorimel {

// Settings that the maker of the program gives it while it runs: lines of "key=value" from the maker's
// server, with a copy of the latest on the disk. They are fixed once they are there. Without an address of
// the server there are none, and nothing here does anything.

// Takes the copy when it is less than a day old, else asks the server on a thread of its own.
void VQBaseAppInfoNetworkLoadStored(std::string_view identifier);

// Ends the thread; before the application object goes. Everything is then as it was before loading.
void endRemoteConfiguration();

bool VQBaseAppInfoNetworkIsLoadFinished(); // there is a configuration
bool isRemoteConfigurationSettled();       // there is one, or none will come

// The fallback stands for a missing or empty value, and for every number that is not above 0.
std::string VQBaseAppInfoNetworkGetString(std::string_view key, std::string_view fallback = {});
int VQBaseAppInfoNetworkGetInt(std::string_view key, int fallback = 0);

// Calls on the main thread when there is a configuration, once: at once, later or never. Not when the owner,
// which may be null, is gone by then.
void VQBaseAppInfoNetworkObserverAdd(QObject* owner, std::function<void()> call);

} // namespace lorimel
