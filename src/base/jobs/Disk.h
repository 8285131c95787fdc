#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace lorimel {

// What a thread has done so far.
struct ThreadWork {
    std::chrono::microseconds busy;
    long waits, reads;
};

// Tells how many may read from a disk at once so that it serves them best: many where each waits for a
// network, one where they would send an arm to and fro, and one for each processor where nobody waits.
//
// What a disk says of itself is only a beginning: virtual disks claim to have an arm, and songs that are in
// memory need none. So each reader tells how long it waited, and two at once show whether they are in each
// other's way.
class Disk {
  public:
    enum Kind { Network, WithoutArm, Unknown };
    explicit Disk(Kind kind);

    // The one that a file or folder lies on.
    static std::shared_ptr<Disk> of(const std::string& path);
    static bool isOnNetwork(const std::string& path);

    int readers() const { return m_most; }
    bool isSlow() const; // whoever reads waits for it

    // Somebody who reads from the disk, as long as the object lives. First it waits for its turn, except on
    // the main thread, which waits for nobody, and inside of another one of the same thread.
    class Reader {
      public:
        explicit Reader(Disk& disk);
        explicit Reader(const std::string& path); // for one song: a fast disk lets everybody read
        ~Reader();
        Reader(const Reader&) = delete;
        Reader& operator=(const Reader&) = delete;

        // Whether each request of this thread takes so long that it had better ask for much at once.
        static bool isSlow();

      private:
        friend class Disk;
        void begin();
        void takeTurn();

        std::shared_ptr<Disk> m_found;
        Disk* const m_disk;
        int m_place = -1;   // of a few readers
        int m_together = 0; // as many as may read at once; 0 when that is not known
        bool m_isSlow = false;
        ThreadWork m_before;
        std::chrono::steady_clock::time_point m_begin;
    };

  private:
    // What one reader got, or two at once.
    struct Trial {
        std::chrono::microseconds waited = {};
        long requests = 0;
        std::array<int, 2> songs = {}; // of each reader
    };
    int most() const;
    void learn(const Reader& reader, std::chrono::microseconds waited, long requests);
    void compare();

    const int m_processors;
    std::mutex m_mutex;
    std::condition_variable m_hasRoom;
    int m_reading = 0;
    std::array<bool, 2> m_places = {}; // which of two readers are there
    std::atomic<int> m_slowness; // grows with each reader that waited, and shrinks with each that did not
    enum { No, Yes, Untested } m_hasArm;
    std::array<Trial, 2> m_trials;
    std::array<int, 2> m_signs = {};                   // that it has no arm, and that it has one
    int m_songsToTrial = 0, m_songsBetweenTrials = 32; // a mistake about an arm costs too much
    std::atomic<int> m_most;
};

} // namespace lorimel
