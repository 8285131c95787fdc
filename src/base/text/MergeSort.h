#pragma once

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <utility>
#include <vector>

namespace lorimel {

// Sorts by a preference that may run in a circle: std::sort would leave the list's bounds over one. What no
// preference separates keeps its order.
template <typename Item, typename GoesBefore>
void mergeSort(std::vector<Item>& items, GoesBefore goesBefore) {
    std::vector<Item> merged;
    merged.reserve(items.size());
    for (std::size_t width = 1; width < items.size(); width *= 2) {
        for (std::size_t start = 0; start < items.size(); start += 2 * width) {
            std::size_t left = start, right = std::min(start + width, items.size());
            const std::size_t middle = right, end = std::min(start + 2 * width, items.size());
            while (left < middle && right < end)
                merged.push_back(std::move(items[goesBefore(items[right], items[left]) ? right++ : left++]));
            std::move(items.begin() + left, items.begin() + middle, std::back_inserter(merged));
            std::move(items.begin() + right, items.begin() + end, std::back_inserter(merged));
        }
        items.swap(merged);
        merged.clear();
    }
}

} // namespace lorimel
