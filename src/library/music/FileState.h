#pragma once

#include <QtGlobal>
#include <string>
#include <utility>

namespace lorimel {

// Tells whether a file or a folder has changed: ask before reading it, and compare later.
struct FileState {
    quint64 device = 0, number = 0; // 0: there is no such file
    qint64 size = 0, changed = 0;
    qint64 made = 0; // 0 when the disk does not know

    static FileState of(const std::string& path);

    bool operator==(const FileState&) const = default;
    bool exists() const { return number != 0; }
    using Id = std::pair<quint64, quint64>; // the same by whatever links the file is reached
    Id id() const { return {device, number}; }
    // False while the last change is so recent that another one could leave no trace.
    bool isSettled() const;
};

} // namespace lorimel
