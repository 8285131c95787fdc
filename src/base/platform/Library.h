#pragma once

namespace lorimel {

// Start-up and cache clearing of everything below the windows.

enum LibraryFlags : unsigned {
    Library_Online = 1,
};

// A cache registers itself with an object beside its own code: `const LibraryCache cache([] { ... });`
struct LibraryCache {
    explicit LibraryCache(void (*clear)());
};

// Once, before there are other threads.
void VQLibraryInit(unsigned flags);
// Lets the process open 4,096 files, as far as the system permits.
bool VQRaiseOpenFileLimit();
bool VQLibraryFlagOnline();

// Each function takes the lock of its own cache.
void VQLibraryClearCaches();

// Drops what libraries write to std::cerr. The descriptor stays as it is.
void VQStandardErrorSilence();

} // namespace lorimel
