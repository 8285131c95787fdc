#include "memory-watch.h"
#include "services/LookupRecords.h"

using namespace lorimel;

// Reads any bytes as the records in the cache. What is read can be kept again, and no number in the bytes
// decides how much memory that takes.

namespace {

constexpr std::size_t memoryFactor = 256, memoryAtLeast = 1 << 20;

template <typename Result>
void read(std::string_view document) {
    const std::size_t before = most = allocated.load();
    const auto result = Result::deserialize(document);
    check(most - before <= memoryAtLeast + memoryFactor * document.size(), "Too much memory");
    if (result) check(Result::deserialize(result->serialize()).has_value(), "Cannot be read again");
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view document(reinterpret_cast<const char*>(data), size);
    read<VQTagLibNetworkAlbum>(document);
    read<VQTagLibNetworkAlbumList>(document);
    return 0;
}
