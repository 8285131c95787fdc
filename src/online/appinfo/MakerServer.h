#pragma once

#include <string>

#include "net/OnlineServices.h"

namespace lorimel {

// What the program asks its maker. The addresses are empty unless a build or the user sets them.

extern const OnlineService configurationServer, usageServer;

// The address of a configuration, with what the server wants to know of the program. Empty when it is off.
std::string configurationUrl(std::string_view identifier);

// Names the program to its maker; the configuration is another one for each version.
inline constexpr char bundleIdentifier[] = "com.velquor.lormix";
std::string configurationIdentifier();

} // namespace lorimel
