/*
 * Follows named events from recording to the pending list, the listeners and the file of times. A
 * name is cleaned, checked against the settings and the time when it last counted, and then passed
 * on. It is one long test because names and times outlast each configure(), so every step builds
 * on those before it and moving one changes later results.
 */
#include "appinfo/UsageEvents.h"

#include <gmock/gmock.h>

#include <map>

#include "files/FileBytes.h"
#include "files/SystemFolders.h"
#include "files/WriteWholeFile.h"
#include "support/FakeClock.h"
#include "text/Codecs.h"
#include "text/PackedStrings.h"

using namespace lorimel;

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Names = std::vector<std::string>;

// Holds the times of events as packed "name:seconds" strings, whatever the file's name suggests.
std::string timesPath() {
    return VQSystemFolders::TemporaryDirectory() + "/DiscogsTempKey.bin";
}

void writeTimes(const Names& lines) {
    writeFileAtOnce(timesPath(), VQStringListPack(lines));
}

std::string configuredValue(const std::map<std::string, std::string, std::less<>>& values,
                            std::string_view key) {
    const auto found = values.find(key);
    return found == values.end() ? "" : found->second;
}

// The lookup refers to a map that may be gone after this call, so it can be used only until
// VQUsageEventsConfigure returns.
void configure(const std::map<std::string, std::string, std::less<>>& values, bool enabledByDefault = false) {
    VQUsageEventsConfigure(enabledByDefault,
                           [&](std::string_view key) { return configuredValue(values, key); });
}

} // namespace

// One test: what is counted stays for the whole process.
TEST(UsageEvents, CountEachNameOncePerInterval) {
    FakeClock clock;
    Names heard;
    const int listener = VQUsageEventListenerAdd(
        [&](const Names& names) { heard.insert(heard.end(), names.begin(), names.end()); });
    // Neither call leaves a trace: the first comes before any configuration, the second while -1
    // switches counting off.
    VQUsageEventRecord("too_early");
    configure({{"VQAppAn001", "-1"}});
    VQUsageEventRecord("too_early");
    EXPECT_THAT(VQUsageEventsListRecent(), IsEmpty());

    const std::int64_t now = Clock::now().toSecsSinceEpoch();
    const auto at = [&](const char* name, int age) { return name + std::to_string(now - age); };
    // Must be written before configure(), which reads it. With an interval of 100 seconds an age
    // of 99 is still recent and 100 is not. A time in the future, a missing name and a missing
    // colon are passed over.
    writeTimes({at("restored:", 99), at("old:", 100), at("future:", -5), at(":", 1), "broken"});
    configure({{"VQAppAn001", "1"}, {"VQAppAn002", "100"}});
    EXPECT_THAT(heard, ElementsAre("restored"));
    VQUsageEventRecord("restored");
    heard.clear();
    // Letters become small, a run of other characters becomes one underscore, and the ends are
    // trimmed. So the second call repeats the first, and " .é. " leaves no name at all.
    VQUsageEventRecord(" Menu--File.Save!! ");
    VQUsageEventRecord("menu_file_save");
    VQUsageEventRecord(" .é. ");
    // Counts the bare name first and then "case_3"; the minus sign is lost in cleaning.
    VQUsageEventRecordWithNumber("case", -3);
    VQUsageEventRecordWithSuffix("case", "");
    EXPECT_THAT(takePendingUsageEvents(), ElementsAre("menu_file_save", "case", "case_3"));
    EXPECT_THAT(heard, ElementsAre("menu_file_save", "case", "case_3"));
    // Exactly the interval of 100 seconds, which is enough for a name to count again.
    clock.pass(100'000);
    VQUsageEventRecord("case");
    EXPECT_THAT(takePendingUsageEvents(), ElementsAre("case"));
    EXPECT_THAT(VQUsageEventsListRecent(), ElementsAre("case", "case_3", "menu_file_save", "restored"));

    EXPECT_TRUE(VQUsageEventsSaveTimes());
    EXPECT_EQ(VQStringListUnpack(*VQFileLoad(timesPath())), Names()) << "in the same second, or too old";
    clock.pass(1'000);
    EXPECT_TRUE(VQUsageEventsSaveTimes());
    // "case" last counted at now + 100. The other names are more than 100 seconds old and stay out
    // of the file.
    EXPECT_EQ(VQStringListUnpack(*VQFileLoad(timesPath())), Names{at("case:", -100)});

    // Without VQAppAn001 the default decides, here true. A name must match an entry of the first
    // list, in any case, and none of the second: "menu_edit_find" fails the first rule,
    // "menu_file_save_force" the second.
    configure({{"VQAppAn108", "MENU_file, cell,"}, {"VQAppAn109", "save"}}, true);
    for (const char* name : {"menu_file_open", "cell_edit", "menu_edit_find", "menu_file_save_force"})
        VQUsageEventRecord(name);
    EXPECT_THAT(takePendingUsageEvents(), ElementsAre("menu_file_open", "cell_edit"));

    Names known;
    // A new listener is told the recent names while it is being added, so it can be removed at
    // once.
    VQUsageEventListenerRemove(VQUsageEventListenerAdd([&](const Names& names) { known = names; }));
    EXPECT_EQ(known, VQUsageEventsListRecent());
    VQUsageEventListenerRemove(listener);
    heard.clear();
    clock.pass(100'000);
    VQUsageEventRecord("cell_edit");
    EXPECT_THAT(heard, IsEmpty());
}
