#pragma once

#include <benchmark/benchmark.h>

#include <chrono>
#include <string>
#include <thread>

namespace lorimel {

// A figure of Lorimel beside what it is compared with, both measured in the same run:
//
//   static const Ratio post("post a call", 1.5, [](benchmark::State& state) { for (auto _ : state) ... },
//                           "a queued Qt call", [](benchmark::State& state) { for (auto _ : state) ... });
//
// The limit is what the ratio should stay below; 0 stands for none.
class Ratio {
  public:
    using Function = void (*)(benchmark::State&);

    // What is compared: the time an iteration takes, or what the functions tell by `SetIterationTime`.
    enum Measure { Time, ToldSeconds, ToldBytes };

    Ratio(const std::string& name, double limit, Function ours, const std::string& reference, Function theirs,
          Measure measure = Time);
};

// To compare with what somebody will wait for without a thought.
template <int microseconds>
void allowedTime(benchmark::State& state) {
    for (auto _ : state) std::this_thread::sleep_for(std::chrono::microseconds(microseconds));
}

} // namespace lorimel
