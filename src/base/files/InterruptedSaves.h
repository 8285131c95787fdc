#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <vector>

namespace lorimel {

// The saves that processes have left cut off, because they were killed or the power failed. Their logs lie in
// a folder that is the user's alone.
class InterruptedSaves {
  public:
    explicit InterruptedSaves(std::string folder);

    // Takes them back: in one song, wherever it was then, or in all that are where they were. The others are
    // waited for. What another program has written since stays. False when that song is still cut off.
    using NameOfLog = std::function<std::string()>;
    bool finish(const std::string& path, const NameOfLog& ownLog);
    // Other processes of ours that have just saved songs.
    bool areOthersRunning() const { return m_areOthersRunning; }

  private:
    std::vector<std::string> logsOfOthers(const NameOfLog& ownLog);
    // False when the process that writes it still runs.
    bool finishLog(const std::string& name, const std::string& song, bool isFirstTime, bool& isCutOff);

    const std::string m_folder;
    std::atomic<std::int64_t> m_aloneSince = 0; // when the folder was changed last; 0 if there are other logs
    std::atomic<bool> m_areOthersRunning = false;
    std::mutex m_mutex;
    std::map<std::string, std::set<std::int64_t>> m_waiting; // by log: marks of songs not found yet
};

} // namespace lorimel
