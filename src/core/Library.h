#pragma once

// Start-up and cache clearing of everything below the windows. What takes part registers itself with an
// object beside its own code, in any order:
//
//   const VQLibraryStartUp startUp([](unsigned flags) { ... });
//   const VQLibraryCache cache([] { ... });

enum VQLibraryFlags : unsigned {
    VQLibrary_Online = 1,
    VQLibrary_ExtendedKeys = 2, // the load-tags engine fills all of its keys
    VQLibrary_FileKeysStat = 4, // the key of a file depends on its status; only when online
};

struct VQLibraryStartUp {
    explicit VQLibraryStartUp(void (*start)(unsigned flags));
};
struct VQLibraryCache {
    explicit VQLibraryCache(void (*clear)());
};

// Once, before there are other threads.
void VQLibraryInit(unsigned flags);
bool VQLibraryFlagOnline();

// Each function takes the lock of its own cache.
void VQLibraryClearCaches();

// Drops what libraries write to std::cerr. The descriptor stays as it is.
void VQStandardErrorSilence();
