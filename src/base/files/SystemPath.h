#pragma once

#include <cstring>
#include <memory>
#include <string_view>

namespace lorimel {

// A path as system calls take it: ended by a zero byte, without an allocation unless it is very long.
// A text with a zero byte inside would name another file; it becomes the empty path, which names none.
class SystemPath {
  public:
    explicit SystemPath(std::string_view path) {
        if (path.find('\0') != path.npos) path = {};
        if (path.size() >= sizeof m_short) {
            m_long = std::make_unique<char[]>(path.size() + 1);
            m_bytes = m_long.get();
        }
        if (!path.empty()) std::memcpy(m_bytes, path.data(), path.size());
        m_bytes[path.size()] = 0;
    }
    SystemPath(const SystemPath&) = delete;
    SystemPath& operator=(const SystemPath&) = delete;

    operator const char*() const { return m_bytes; }

  private:
    char m_short[512];
    std::unique_ptr<char[]> m_long;
    char* m_bytes = m_short;
};

} // namespace lorimel
