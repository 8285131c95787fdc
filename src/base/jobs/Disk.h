#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <string>

namespace lorimel {

// Tells how many may read from a disk at once so that it serves them best: where nobody waits, one for each
// processor; else many, but only one where they would send an arm to and fro.
class Disk {
  public:
    enum Kind { Network, WithoutArm, WithArm };
    explicit Disk(Kind kind);

    // The one that a file or folder lies on.
    static std::shared_ptr<Disk> of(const std::string& path);

    int readers() const;
    bool isSlow() const; // whoever reads waits for it

    // Somebody who reads from the disk, as long as the object lives. First it waits for its turn, except on
    // the main thread, which waits for nobody, and inside of another one of the same thread.
    class Reader {
      public:
        explicit Reader(std::shared_ptr<Disk> disk);
        explicit Reader(const std::string& path); // for one song: a fast disk lets everybody read
        ~Reader();
        Reader(const Reader&) = delete;
        Reader& operator=(const Reader&) = delete;

        // Whether each request of this thread takes so long that it had better ask for much at once.
        static bool isSlow();

      private:
        const std::shared_ptr<Disk> m_disk;
        bool m_hasTurn = false;
        std::chrono::microseconds m_waitedBefore = {};
    };

  private:
    const int m_readersWhenSlow;
    std::atomic<int> m_slowness; // grows with each reader that waited, and shrinks with each that did not
    std::mutex m_mutex;
    std::condition_variable m_hasRoom;
    int m_reading = 0;
};

} // namespace lorimel
