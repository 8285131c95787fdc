#include <sanitizer/allocator_interface.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>

#include "services/LookupRecords.h"

// Reads any bytes as the records in the cache. What is read can be kept again, and no number in the bytes
// decides how much memory that takes.

namespace {

constexpr std::size_t memoryFactor = 256, memoryAtLeast = 1 << 20;

std::atomic<std::size_t> allocated = 0, most = 0;

void onMalloc(const volatile void*, std::size_t size) {
    const std::size_t now = allocated += size;
    if (now > most) most = now;
}
void onFree(const volatile void* pointer) {
    allocated -= __sanitizer_get_allocated_size(pointer);
}

void check(bool holds, const char* what) {
    if (holds) return;
    std::fprintf(stderr, "%s\n", what);
    std::abort();
}

template <typename Result>
void read(std::string_view document) {
    const std::size_t before = most = allocated.load();
    const auto result = Result::deserialize(document);
    check(most - before <= memoryAtLeast + memoryFactor * document.size(), "Too much memory");
    if (result) check(Result::deserialize(result->serialize()).has_value(), "Cannot be read again");
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    __sanitizer_install_malloc_and_free_hooks(onMalloc, onFree);
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view document(reinterpret_cast<const char*>(data), size);
    read<VQTagLibNetworkAlbum>(document);
    read<VQTagLibNetworkAlbumList>(document);
    return 0;
}
