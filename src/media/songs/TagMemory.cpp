/*
 * Takes bytes from one semaphore shared by all instances and gives the same number back at the
 * end.
 */
#include "songs/TagMemory.h"

#include <QSemaphore>
#include <algorithm>

namespace lorimel {

namespace {

QSemaphore& room() {
    // It is never deleted, so late releases during exit still find it.
    static auto* const bytes = new QSemaphore(TagMemory::most);
    return *bytes;
}

} // namespace

TagMemory::TagMemory(std::int64_t bytes) : m_bytes(int(std::clamp<std::int64_t>(bytes, 0, most))) {
    room().acquire(m_bytes);
}

TagMemory::~TagMemory() {
    room().release(m_bytes);
}

} // namespace lorimel
