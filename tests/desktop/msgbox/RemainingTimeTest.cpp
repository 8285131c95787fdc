/*
 * The estimator is fed progress reports on a fake clock, so its seconds can be worked out by hand,
 * and the phrases are checked at the limits where they change.
 */
#include "msgbox/RemainingTime.h"

#include <gtest/gtest.h>

#include <cmath>

#include "support/FakeClock.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(RemainingTime, IsKnownWhenTwoReportsAgreeAndChangesSlowly) {
    FakeClock clock;
    VQETACalculator estimate;
    // This minute must not count: time runs from the first report, or the first tenth would seem
    // to take 70 seconds.
    clock.pass(60'000); // before the work begins
    estimate.update(0);
    EXPECT_EQ(estimate.remainingSeconds(), -1);
    clock.pass(10'000);
    estimate.update(0.1);
    EXPECT_EQ(estimate.remainingSeconds(), -1);
    // A repeated, falling, negative or undefined value is no report and confirms nothing.
    for (const double ignored : {0.1, 0.05, -1.0, std::nan("")}) estimate.update(ignored);
    EXPECT_EQ(estimate.remainingSeconds(), -1);
    clock.pass(10'000);
    estimate.update(0.2);
    // Two tenths took 10 seconds each, so the remaining 0.8 takes 80.
    EXPECT_EQ(estimate.remainingSeconds(), 80);

    // Now 78 seconds would remain, too small a change to show; at 0.24 it is 76, and the estimate
    // moves.
    clock.pass(2'000);
    estimate.update(0.22);
    EXPECT_EQ(estimate.remainingSeconds(), 80);
    clock.pass(2'000);
    estimate.update(0.24);
    EXPECT_EQ(estimate.remainingSeconds(), 76);

    estimate.update(0.5); // a leap: the last estimate stays
    clock.pass(5'000);
    EXPECT_EQ(estimate.remainingSeconds(), 76);
    estimate.update(1.5);
    EXPECT_EQ(estimate.remainingSeconds(), 76);
}

TEST(RemainingTime, ReadsAsAPhrase) {
    // The unknown time, -1, reads like a very short one. A unit and a half still rounds down: 90
    // seconds is about a minute, 91 less than two.
    const struct {
        int seconds;
        const char* phrase;
    } cases[] = {
        {-1, "About 5 seconds"},    {10, "About 5 seconds"},      {11, "Less than a minute"},
        {60, "About a minute"},     {90, "About a minute"},       {91, "Less than 2 minutes"},
        {150, "About 2 minutes"},   {151, "Less than 3 minutes"}, {1'900, "Less than 1 hour"},
        {3'600, "About 1 hour"},    {5'400, "About 1 hour"},      {6'000, "Less than 2 hours"},
        {36'000, "About 10 hours"},
    };
    for (const auto& [seconds, phrase] : cases)
        EXPECT_EQ(VQFormatRemainingTime(seconds), QString::fromLatin1(phrase)) << seconds;
}
