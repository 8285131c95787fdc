/*
 * Checks in child processes that, after prepareForSuddenEnd, a warning about the broken X11
 * connection ends the program with a failure, while one that merely quotes those words lets it run
 * on to exit code 7.
 */
#include "app/SuddenEnd.h"

#include <gtest/gtest.h>

#include <QDebug>
#include <cstdlib>

using namespace lorimel;

TEST(SuddenEndDeathTest, OnlyTheDisplayItselfCanReportItsLoss) {
    constexpr int goesOn = 7;
    const auto report = [](const char* text) {
        prepareForSuddenEnd();
        qWarning("%s", text);
        std::_Exit(goesOn);
    };
    EXPECT_EXIT(report("The X11 connection broke (error 1). Did the X11 server die?"),
                testing::ExitedWithCode(EXIT_FAILURE), "");
    EXPECT_EXIT(report("libpng warning: iCCP: profile 'The X11 connection broke': length does not match"),
                testing::ExitedWithCode(goesOn), "");
}
