#pragma once

#include <sys/resource.h>

#include <csignal>

namespace lorimel {

// No file can grow beyond this size as long as the object exists: like a full disk.
class SizeLimit {
  public:
    explicit SizeLimit(rlim_t size) {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit limit = {size, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~SizeLimit() { setrlimit(RLIMIT_FSIZE, &m_before); }

  private:
    rlimit m_before;
};

} // namespace lorimel
