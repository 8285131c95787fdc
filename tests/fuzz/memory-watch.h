#pragma once

#include <sanitizer/allocator_interface.h>

#include <atomic>
#include <cstddef>
#include <cstdio>
#include <cstdlib>

// For a fuzzer that also looks at how much memory a reader takes: `most` is the largest amount since it was
// set.

namespace {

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

} // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    __sanitizer_install_malloc_and_free_hooks(onMalloc, onFree);
    return 0;
}
