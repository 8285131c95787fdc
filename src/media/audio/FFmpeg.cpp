/*
 * Binds the stubs that the program calls to the FFmpeg libraries at run time. A stub without an
 * address goes through bind to load, which first loads the library that this one needs, then opens
 * it, checks its version and gives all its stubs their addresses. Later calls use the stored
 * address and take no lock. The outcome is kept for each library, good or bad, until
 * setFFmpegEnabled clears it. The same mutex guards the count that decides how much memory FFmpeg
 * may take.
 */
#include "audio/FFmpeg.h"

#include <dlfcn.h>

#include <limits>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace lorimel {

// The function is named only in decltype and as text for dlsym, so the linker needs no FFmpeg
// library.
#define FFMPEG_DEFINE(library, stub, function) \
    constinit FFmpegFunction<decltype(function)> stub(FFmpegLibrary::library, #function);
#define FFMPEG_DEFINE_UTIL(stub, function) FFMPEG_DEFINE(Util, stub, function)
#define FFMPEG_DEFINE_CODEC(stub, function) FFMPEG_DEFINE(Codec, stub, function)
#define FFMPEG_DEFINE_FORMAT(stub, function) FFMPEG_DEFINE(Format, stub, function)
#define FFMPEG_DEFINE_RESAMPLE(stub, function) FFMPEG_DEFINE(Resample, stub, function)
#define FFMPEG_DEFINE_SCALE(stub, function) FFMPEG_DEFINE(Scale, stub, function)
FFMPEG_UTIL_FUNCTIONS(FFMPEG_DEFINE_UTIL)
FFMPEG_CODEC_FUNCTIONS(FFMPEG_DEFINE_CODEC)
FFMPEG_FORMAT_FUNCTIONS(FFMPEG_DEFINE_FORMAT)
FFMPEG_RESAMPLE_FUNCTIONS(FFMPEG_DEFINE_RESAMPLE)
FFMPEG_SCALE_FUNCTIONS(FFMPEG_DEFINE_SCALE)

namespace {

#define FFMPEG_ADDRESS(stub, function) &stub,
FFmpegFunctionBase* const utilFunctions[] = {FFMPEG_UTIL_FUNCTIONS(FFMPEG_ADDRESS)};
FFmpegFunctionBase* const codecFunctions[] = {FFMPEG_CODEC_FUNCTIONS(FFMPEG_ADDRESS)};
FFmpegFunctionBase* const formatFunctions[] = {FFMPEG_FORMAT_FUNCTIONS(FFMPEG_ADDRESS)};
FFmpegFunctionBase* const resampleFunctions[] = {FFMPEG_RESAMPLE_FUNCTIONS(FFMPEG_ADDRESS)};
FFmpegFunctionBase* const scaleFunctions[] = {FFMPEG_SCALE_FUNCTIONS(FFMPEG_ADDRESS)};

struct Library {
    const char* name;
    unsigned majorVersion;
    const char* versionFunction;
    std::optional<FFmpegLibrary> needed;
    std::span<FFmpegFunctionBase* const> functions;
    bool tried = false, loaded = false;
};

// load takes the number of an FFmpegLibrary as the index, so the order must be that of the enum.
constinit Library libraries[] = {
    {"libavutil", LIBAVUTIL_VERSION_MAJOR, "avutil_version", {}, utilFunctions},
    {"libavcodec", LIBAVCODEC_VERSION_MAJOR, "avcodec_version", FFmpegLibrary::Util, codecFunctions},
    {"libavformat", LIBAVFORMAT_VERSION_MAJOR, "avformat_version", FFmpegLibrary::Codec, formatFunctions},
    {"libswresample", LIBSWRESAMPLE_VERSION_MAJOR, "swresample_version", FFmpegLibrary::Util,
     resampleFunctions},
    {"libswscale", LIBSWSCALE_VERSION_MAJOR, "swscale_version", FFmpegLibrary::Util, scaleFunctions}};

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
    // FFmpeg keeps the major version above the lower 16 bits: 60.3.100 is 60 << 16 | 3 << 8 | 100,
    // and the shift leaves 60.
    if (!version || version() >> 16 != library.majorVersion) return false;
    std::vector<void*> addresses;
    for (const FFmpegFunctionBase* function : library.functions) {
        addresses.push_back(dlsym(handle, function->name()));
        if (!addresses.back()) return false;
    }
    // Handed out only when all were found: load closes the library after a failure, and no stub
    // may keep an address into it.
    for (size_t i = 0; i < addresses.size(); ++i) library.functions[i]->setAddress(addresses[i]);
    return true;
}

bool load(FFmpegLibrary which) {
    // The same thread can hold this already, when load calls itself for a needed library or when
    // LargeFFmpegMemory makes the first call of VQAVMaxAlloc. So the mutex has to be recursive.
    const std::lock_guard lock(mutex);
    Library& library = libraries[int(which)];
    if (library.tried || !isEnabled) return library.loaded;
    // Set before the attempt, so that a library that fails is not searched for again at every
    // call.
    library.tried = true;
    if (library.needed && !load(*library.needed)) return false;
    void* handle = open(library);
    if (!handle) return false;
    library.loaded = resolve(library, handle);
    if (!library.loaded) {
        dlclose(handle);
    } else if (which == FFmpegLibrary::Util) {
        VQAVLogSetLevel(AV_LOG_QUIET);
        // LargeFFmpegMemory raises the count before its own call can lead here, so the limit has
        // to follow the count.
        VQAVMaxAlloc(picturesInWork ? largestMemoryOfPictures : largestMemory);
    }
    return library.loaded;
}

} // namespace

void* FFmpegFunctionBase::bind() const {
    return load(m_library) ? m_address.load(std::memory_order_acquire) : nullptr;
}

bool VQAVLibAvailable() {
    return load(FFmpegLibrary::Format);
}

LargeFFmpegMemory::LargeFFmpegMemory() {
    const std::lock_guard lock(mutex);
    if (picturesInWork++ == 0) VQAVMaxAlloc(largestMemoryOfPictures);
}

LargeFFmpegMemory::~LargeFFmpegMemory() {
    const std::lock_guard lock(mutex);
    if (--picturesInWork == 0) VQAVMaxAlloc(largestMemory);
}

void setFFmpegEnabled(bool enabled) {
    const std::lock_guard lock(mutex);
    isEnabled = enabled;
    for (Library& library : libraries) {
        library.tried = library.loaded = false;
        // A stub that kept its address would go on calling it without asking load.
        for (FFmpegFunctionBase* function : library.functions) function->setAddress(nullptr);
    }
}

} // namespace lorimel
