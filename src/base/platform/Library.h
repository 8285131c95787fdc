#pragma once

namespace lorimel {

// Start-up and cache clearing of everything below the windows. What takes part registers itself with an
// object beside its own code, in any order:
//
//   const LibraryStartUp startUp([](unsigned flags) { ... });
//   const LibraryCache cache([] { ... });

enum LibraryFlags : unsigned {
    Library_Online = 1,
    Library_ExtendedKeys = 2, // the load-tags engine fills all of its keys
    Library_FileKeysStat = 4, // the key of a file depends on its status; only when online
};

struct LibraryStartUp {
    explicit LibraryStartUp(void (*start)(unsigned flags));
};
struct LibraryCache {
    explicit LibraryCache(void (*clear)());
};

// Once, before there are other threads.
void VQLibraryInit(unsigned flags);
bool VQLibraryFlagOnline();

// Each function takes the lock of its own cache.
void VQLibraryClearCaches();

// Drops what libraries write to std::cerr. The descriptor stays as it is.
void VQStandardErrorSilence();

} // namespace lorimel
