/*
 * Records as text what reaches a process interface, directly or through the forwarding classes,
 * and compares the calls in order. The Recorder also decides how often a job may ask before it is
 * told to stop, which the tests of wait use. Formatted messages are checked for their length, too.
 */
#include "jobs/ProcessInterface.h"

#include <gmock/gmock.h>

#include <string>
#include <vector>

using namespace lorimel;

namespace {

using testing::ElementsAre;

class Recorder : public VQProcessInterfaceStd {
  public:
    // The first allowedStopTests questions are answered with no, and later ones with yes; 0 stops
    // at once.
    bool isStopRequested() override { return stopTests++ >= allowedStopTests; }
    void setError(std::string_view text) override { calls.push_back("error " + std::string(text)); }
    void setStatus(std::string_view text) override { calls.push_back("status " + std::string(text)); }
    void setMessage(std::string_view text, int kind) override {
        calls.push_back("message " + std::to_string(kind) + ' ' + std::string(text));
    }
    void setProgress(double fraction) override { calls.push_back("progress " + std::to_string(fraction)); }
    void beginIndeterminate() override { calls.push_back("begin"); }
    void endIndeterminate() override { calls.push_back("end"); }

    int stopTests = 0, allowedStopTests = 1'000;
    std::vector<std::string> calls;
};

void tellEverything(VQProcessInterface& process) {
    process.setError("e");
    process.statusFormat("P:%.4f", 0.25);
    process.messageFormat(Message_Detail, "%s and %d", "one", 2);
    process.setProgress(0.2);
    process.beginIndeterminate();
    process.endIndeterminate();
}

} // namespace

TEST(VQProcessInterface, ForwardsToItsTarget) {
    Recorder recorder;
    VQProcessInterfaceForward forward(recorder);
    tellEverything(forward);
    // The status and the indeterminate calls are held back here, while the range below lets them
    // through.
    EXPECT_THAT(recorder.calls, ElementsAre("error e", "message 1 one and 2", "progress 0.200000"));

    recorder.calls.clear();
    // The range begins at 0.5 and is 0.5 long, so a progress of 0.2 arrives as 0.5 + 0.2 * 0.5 =
    // 0.6.
    VQProcessInterfaceRange range(recorder, 0.5, 0.5);
    tellEverything(range);
    EXPECT_THAT(recorder.calls, ElementsAre("error e", "status P:0.2500", "message 1 one and 2",
                                            "progress 0.600000", "begin", "end"));
    recorder.allowedStopTests = 0;
    EXPECT_TRUE(range.isStopRequested());
    // The stop is passed on from the recorder, so this returns long before its time is over.
    EXPECT_EQ(range.wait(10'000), VQWaitResult::Stopped);
}

TEST(VQProcessInterface, CutsLongMessagesBetweenCharacters) {
    Recorder recorder;
    std::string text = "x";
    // Each é takes two bytes, so after the x every character begins at an odd position.
    for (int i = 0; i < 5'000; ++i) text += "é";
    recorder.messageFormat(Message_Main, "%s", text.c_str());
    // 8'191 bytes are the x and 4'095 whole characters.
    EXPECT_EQ(recorder.calls.at(0), "message 0 " + text.substr(0, 8'191));
    recorder.messageFormat(Message_Main, "%s", text.c_str() + 1);
    // Without the x, byte 8'191 would be half a character, so one byte less is kept.
    EXPECT_EQ(recorder.calls.at(1), "message 0 " + text.substr(1, 8'190));
}

TEST(VQProcessInterface, WaitsUntilTheTimeIsOverOrSomebodyStopsIt) {
    Recorder recorder;
    EXPECT_EQ(recorder.wait(0), VQWaitResult::Done);
    EXPECT_EQ(recorder.wait(20), VQWaitResult::Done);

    recorder.stopTests = 0;
    // The first question is answered with no, so wait has to ask again while it waits.
    recorder.allowedStopTests = 1;
    EXPECT_EQ(recorder.wait(waitForever), VQWaitResult::Stopped) << "soon, or this test never ends";
}
