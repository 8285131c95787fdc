#pragma once

#include <functional>
#include <memory>
#include <string>

#include "jobs/ProcessInterface.h"

namespace lorimel {

// Reads files while others are still being found, as many at once as is best for each of their disks. A slow
// disk holds up no other.
class FileWork {
  public:
    explicit FileWork(VQProcessInterface& job);
    // What was begun is finished, and the rest is left.
    ~FileWork();
    FileWork(const FileWork&) = delete;
    FileWork& operator=(const FileWork&) = delete;

    // `read` is called on another thread, unless the job is stopped before. What is read may add more.
    void add(const std::string& path, std::function<void()> read);

    // Ends when all were read, or the job is stopped. Tells on this thread of each that is finished, and how
    // many were before. An exception ends the work and is thrown here.
    void finish(const std::function<void(int done)>& tell = [](int) {});

  private:
    struct Shared;
    const std::shared_ptr<Shared> m_shared;
};

} // namespace lorimel
