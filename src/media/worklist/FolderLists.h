#pragma once

#include <functional>
#include <future>
#include <map>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "jobs/FileWork.h"

namespace lorimel {

// The names in a folder that count, each kind in its order. Hidden things and links do not.
struct FolderList {
    std::vector<std::string> folders, files, playlists;
};

// Lists folders one after the other. Where a disk lets everybody wait, those in a listed folder are looked
// into meanwhile, many at once.
class FolderLists {
  public:
    explicit FolderLists(std::function<bool()> isStopped) : m_job(std::move(isStopped)) {}
    FolderList take(const std::string& folder);

  private:
    struct Job : VQProcessInterfaceStd {
        explicit Job(std::function<bool()> function) : isStopped(std::move(function)) {}
        bool isStopRequested() override { return isStopped(); }
        const std::function<bool()> isStopped;
    };
    FolderList list(const std::string& folder);
    void listAhead(const std::string& above, const std::vector<std::string>& folders);

    Job m_job;
    std::mutex m_mutex;
    // By path. Whoever needs one first makes it, and the others wait for that.
    std::map<std::string, std::shared_future<FolderList>> m_ahead;
    FileWork m_work{m_job}; // ends before the others go
};

} // namespace lorimel
