/*
 * Sets process-wide state at start-up and keeps a list of clearing functions, filled by
 * LibraryCache objects and run in the order of their registration.
 */
#include "platform/Library.h"

#include <sys/resource.h>

#include <algorithm>
#include <iostream>
#include <vector>

namespace lorimel {

namespace {

// Registered before main() begins, so the list must not wait for this file's own turn.
std::vector<void (*)()>& caches() {
    static auto* const all = new std::vector<void (*)()>;
    return *all;
}

unsigned libraryFlags = Library_Online;

} // namespace

LibraryCache::LibraryCache(void (*clear)()) {
    caches().push_back(clear);
}

void VQLibraryInit(unsigned flags) {
    // Stored first, because the online check below reads it.
    libraryFlags = flags;
    VQRaiseOpenFileLimit();
    if (VQLibraryFlagOnline()) VQStandardErrorSilence();
}

bool VQRaiseOpenFileLimit() {
    constexpr rlim_t wanted = 4096;
    rlimit limit;
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0) return false;
    if (limit.rlim_cur >= wanted) return true;
    // An unprivileged process cannot pass the hard limit. With 256 open files allowed and a hard
    // limit of 1024, the result is 1024, and true.
    limit.rlim_cur = std::min(wanted, limit.rlim_max);
    return setrlimit(RLIMIT_NOFILE, &limit) == 0;
}

bool VQLibraryFlagOnline() {
    return libraryFlags & Library_Online;
}

void VQLibraryClearCaches() {
    for (const auto clear : caches()) clear();
}

void VQStandardErrorSilence() {
    std::cerr.rdbuf(nullptr);
}

} // namespace lorimel
