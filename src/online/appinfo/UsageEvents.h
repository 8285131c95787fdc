#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// Names of what the user does, each counted at most once per interval. Nothing is recorded until a
// configuration asks for it.
void VQUsageEventRecord(std::string_view name);
void VQUsageEventRecordWithSuffix(std::string_view name, std::string_view word);
// Records the name and, unless the number is 0, the name with the number.
void VQUsageEventRecordWithNumber(std::string_view name, int number);
bool VQUsageEventsIsEnabled();

// Answers the value of a key of the remote configuration; empty when it has none. Without a function the
// configuration has not been loaded, and the filters stay as they are.
using UsageEventsLookup = std::function<std::string(std::string_view key)>;
void VQUsageEventsConfigure(bool enabledByDefault, const UsageEventsLookup& configured = {});

// The names counted or restored so far, sorted.
std::vector<std::string> VQUsageEventsListRecent();

// Hears at once of the names counted or restored so far, and then of each that counts, on the thread that
// counted it. It may still be called while it is being removed, so it holds what it needs.
using UsageEventListener = std::function<void(const std::vector<std::string>& names)>;
int VQUsageEventListenerAdd(UsageEventListener listener); // answers a token
void VQUsageEventListenerRemove(int token);

// The names counted since they were last taken, for a report. A report that failed gives them back; they are
// dropped when others have been counted meanwhile.
std::vector<std::string> takePendingUsageEvents();
void giveBackUsageEvents(std::vector<std::string> names);
std::size_t pendingUsageEventCount();
std::int64_t lastTimeOfUsageEvents(); // of any record, in seconds since 1970; 0 without one

// Keeps the times for the next start of the program.
bool VQUsageEventsSaveTimes();

} // namespace lorimel
