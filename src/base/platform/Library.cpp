#include "platform/Library.h"

#include <iostream>
#include <vector>

namespace lorimel {

namespace {

// Registered before main() begins, so the lists must not wait for this file's own turn.
std::vector<void (*)(unsigned)>& startUps() {
    static auto* const all = new std::vector<void (*)(unsigned)>;
    return *all;
}

std::vector<void (*)()>& caches() {
    static auto* const all = new std::vector<void (*)()>;
    return *all;
}

unsigned libraryFlags = Library_Online;

} // namespace

LibraryStartUp::LibraryStartUp(void (*start)(unsigned flags)) {
    startUps().push_back(start);
}

LibraryCache::LibraryCache(void (*clear)()) {
    caches().push_back(clear);
}

void VQLibraryInit(unsigned flags) {
    libraryFlags = flags;
    for (const auto start : startUps()) start(flags);
    if (VQLibraryFlagOnline()) VQStandardErrorSilence();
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
