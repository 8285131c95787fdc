#pragma once

#include <string>

#include "net/OnlineServices.h"

namespace lorimel {

// A service that leaves three requests in a row without an answer, for twenty seconds, is left alone for five
// minutes. Else thousands of songs would wait for it, one after the other.

bool isOut(const OnlineService& service);

// Why its last request got no answer; empty when it got one.
std::string failureOf(const OnlineService& service);
void markOutcome(const OnlineService& service, const std::string& failure);

// Whoever begins something new gives them all another chance.
void forgetOutages();

} // namespace lorimel
