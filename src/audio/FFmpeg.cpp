/*
 * Loads the FFmpeg libraries at run time and hands out the addresses of their functions. Each
 * function has a stub, and bind loads the stub's library, after those it needs, before it answers
 * the address. A library is tried once, and the result stands until VQAVLibSetEnabled clears it.
 * The same mutex guards the table of libraries and the count of picture work, which decides how
 * much memory FFmpeg may allocate at once.
 */
#include "audio/FFmpeg.h"

#include <dlfcn.h>

#include <limits>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <vector>

// The type comes from FFmpeg's header and the name for dlsym from the same word, so the two cannot
// differ. With constinit the stubs are ready before any constructor of a global object runs.
#define VQAV_DEFINE(library, stub, function) \
    constinit VQAVFunction<decltype(function)> stub(VQAVLibrary::library, #function);
#define VQAV_DEFINE_UTIL(stub, function) VQAV_DEFINE(Util, stub, function)
#define VQAV_DEFINE_CODEC(stub, function) VQAV_DEFINE(Codec, stub, function)
#define VQAV_DEFINE_FORMAT(stub, function) VQAV_DEFINE(Format, stub, function)
#define VQAV_DEFINE_RESAMPLE(stub, function) VQAV_DEFINE(Resample, stub, function)
#define VQAV_DEFINE_SCALE(stub, function) VQAV_DEFINE(Scale, stub, function)
VQAV_UTIL_FUNCTIONS(VQAV_DEFINE_UTIL)
VQAV_CODEC_FUNCTIONS(VQAV_DEFINE_CODEC)
VQAV_FORMAT_FUNCTIONS(VQAV_DEFINE_FORMAT)
VQAV_RESAMPLE_FUNCTIONS(VQAV_DEFINE_RESAMPLE)
VQAV_SCALE_FUNCTIONS(VQAV_DEFINE_SCALE)

namespace {

// Expands the same lists a second time, so a function added to a list gets both its stub and its
// place in the table.
#define VQAV_ADDRESS(stub, function) &stub,
VQAVFunctionBase* const utilFunctions[] = {VQAV_UTIL_FUNCTIONS(VQAV_ADDRESS)};
VQAVFunctionBase* const codecFunctions[] = {VQAV_CODEC_FUNCTIONS(VQAV_ADDRESS)};
VQAVFunctionBase* const formatFunctions[] = {VQAV_FORMAT_FUNCTIONS(VQAV_ADDRESS)};
VQAVFunctionBase* const resampleFunctions[] = {VQAV_RESAMPLE_FUNCTIONS(VQAV_ADDRESS)};
VQAVFunctionBase* const scaleFunctions[] = {VQAV_SCALE_FUNCTIONS(VQAV_ADDRESS)};

struct Library {
    const char* name;
    unsigned majorVersion;
    const char* versionFunction;
    std::optional<VQAVLibrary> needed;
    std::span<VQAVFunctionBase* const> functions;
    bool tried = false, loaded = false;
};

// Must stand in the order of the values of VQAVLibrary, because load uses the value as the index.
constinit Library libraries[] = {
    {"libavutil", LIBAVUTIL_VERSION_MAJOR, "avutil_version", {}, utilFunctions},
    {"libavcodec", LIBAVCODEC_VERSION_MAJOR, "avcodec_version", VQAVLibrary::Util, codecFunctions},
    {"libavformat", LIBAVFORMAT_VERSION_MAJOR, "avformat_version", VQAVLibrary::Codec, formatFunctions},
    {"libswresample", LIBSWRESAMPLE_VERSION_MAJOR, "swresample_version", VQAVLibrary::Util,
     resampleFunctions},
    {"libswscale", LIBSWSCALE_VERSION_MAJOR, "swscale_version", VQAVLibrary::Util, scaleFunctions}};

// Guards all of the above.
std::recursive_mutex mutex;
bool isEnabled = true;

// Damaged files of a few bytes can claim to need gigabytes. The index of a very long recording takes 100 MB.
constexpr size_t largestMemory = 256 << 20, largestMemoryOfPictures = std::numeric_limits<int>::max();
int picturesInWork = 0;

void* open(const Library& library) {
    const std::string file = library.name + (".so." + std::to_string(library.majorVersion));
    return dlopen(file.c_str(), RTLD_LAZY | RTLD_LOCAL);
}

// All functions or none.
bool resolve(const Library& library, void* handle) {
    const auto version = reinterpret_cast<unsigned (*)()>(dlsym(handle, library.versionFunction));
    // FFmpeg packs its version as major, minor and micro, with the major above the lower 16 bits:
    // 0x3A0102 >> 16 is 0x3A, or 58. Another major version may lay out its structures differently
    // from the headers used here.
    if (!version || version() >> 16 != library.majorVersion) return false;
    // Collected first and set only when complete, so a missing function leaves every stub as it
    // was.
    std::vector<void*> addresses;
    for (const VQAVFunctionBase* function : library.functions) {
        addresses.push_back(dlsym(handle, function->name()));
        if (!addresses.back()) return false;
    }
    for (size_t i = 0; i < addresses.size(); ++i) library.functions[i]->setAddress(addresses[i]);
    return true;
}

bool load(VQAVLibrary which) {
    // Recursive, because load calls itself for the needed library while it holds the lock.
    const std::lock_guard lock(mutex);
    Library& library = libraries[int(which)];
    if (library.tried || !isEnabled) return library.loaded;
    // Set before the attempt, so a library that is missing is not searched for at every call.
    library.tried = true;
    if (library.needed && !load(*library.needed)) return false;
    void* handle = open(library);
    if (!handle) return false;
    library.loaded = resolve(library, handle);
    if (!library.loaded) {
        dlclose(handle);
    } else if (which == VQAVLibrary::Util) {
        VQAVLogSetLevel(AV_LOG_QUIET);
        // Picture work may have begun before libavutil was loaded, so the count chooses the limit.
        VQAVMaxAlloc(picturesInWork ? largestMemoryOfPictures : largestMemory);
    }
    return library.loaded;
}

} // namespace

void* VQAVFunctionBase::bind() const {
    return load(m_library) ? m_address.load(std::memory_order_acquire) : nullptr;
}

bool VQAVLibAvailable() {
    return load(VQAVLibrary::Format);
}

VQAVLargeMemory::VQAVLargeMemory() {
    const std::lock_guard lock(mutex);
    // Only the first of several overlapping objects raises the limit, and only the last one to go
    // lowers it: with two, the count runs 0, 1, 2, 1, 0.
    if (picturesInWork++ == 0) VQAVMaxAlloc(largestMemoryOfPictures);
}

VQAVLargeMemory::~VQAVLargeMemory() {
    const std::lock_guard lock(mutex);
    if (--picturesInWork == 0) VQAVMaxAlloc(largestMemory);
}

void VQAVLibSetEnabled(bool enabled) {
    const std::lock_guard lock(mutex);
    isEnabled = enabled;
    for (Library& library : libraries) {
        // Enabling also gives libraries that failed another try. While disabled, load answers
        // false from here on.
        library.tried = library.loaded = false;
        for (VQAVFunctionBase* function : library.functions) function->setAddress(nullptr);
    }
}
