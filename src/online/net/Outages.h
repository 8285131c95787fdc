#pragma once

#include <cstdint>
#include <string>

#include "net/OnlineServices.h"

namespace lorimel {

// Who keeps the program waiting is left alone until something new begins. Else thousands of songs would wait
// for the same service, one after the other.

inline constexpr std::int64_t patienceMs = 20'000;

bool isOut(const OnlineService& service);

// Why its last request got no answer; empty when it got one.
std::string failureOf(const OnlineService& service);

struct ServiceFailure {
    std::string reason;
    bool isFinal = false;                 // another try would not help
    std::int64_t tookMs = 0, pauseMs = 0; // to learn of it, and until the next try
};
void markFailure(const OnlineService& service, const ServiceFailure& failure);
void markAnswer(const OnlineService& service);

// Whoever begins something new gives them all another chance.
void forgetOutages();

} // namespace lorimel
