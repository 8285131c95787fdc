#pragma once

namespace lorimel {

// A song that is being written, as long as the object lives. The program never ends of its own accord in the
// middle of one.
class SaveInProgress {
  public:
    SaveInProgress();
    ~SaveInProgress();
    SaveInProgress(const SaveInProgress&) = delete;
    SaveInProgress& operator=(const SaveInProgress&) = delete;

    // For the end of the program: from now on none begins, and whoever tries to waits for that end. False
    // when some are still not written after a while, since their disk does not answer.
    static bool finishAll();
};

} // namespace lorimel
