/*
 * Sorts places by merging runs of doubling length, with bounds that don't depend on what isBefore
 * answers.
 */
#include "core/sort.h"

namespace torvex {

std::vector<size_t> SortedOrder(size_t count, const std::function<bool(size_t, size_t)>& isBefore) {
    std::vector<size_t> order(count), merged(count);
    for (size_t i = 0; i < count; ++i) order[i] = i;
    for (size_t length = 1; length < count; length *= 2) {
        for (size_t from = 0; from < count; from += 2 * length) {
            const size_t middle = std::min(from + length, count), end = std::min(middle + length, count);
            for (size_t left = from, right = middle, to = from; to < end; ++to) {
                // The right item goes first only when it is strictly before the left one, so equal
                // items keep their order.
                const bool takesRight =
                    left == middle || (right < end && isBefore(order[right], order[left]));
                merged[to] = order[takesRight ? right++ : left++];
            }
        }
        order.swap(merged);
    }
    return order;
}

}  // namespace torvex
