// Sorting that keeps equal items in their order and copes with any answer of the comparer: the rules of this game
// sometimes contradict themselves.
#pragma once

#include <compare>

#include "core/prelude.h"

namespace torvex {

// The places 0 to count - 1 in sorted order.
std::vector<size_t> SortedOrder(size_t count, const std::function<bool(size_t, size_t)>& isBefore);

// compare(a, b) tells whether a stands before b, or gives a number below 0 when it does. When it throws, the items
// stay as they were.
template <class Items, class Compare = std::less<>>
void Sort(Items&& items, Compare compare = {}) {
    const auto first = std::begin(items);
    const auto order = SortedOrder(static_cast<size_t>(std::end(items) - first), [&](size_t a, size_t b) {
        const auto answer = compare(std::as_const(first[a]), std::as_const(first[b]));
        if constexpr (std::is_same_v<decltype(answer), const bool>)
            return answer;
        else
            return answer < 0;
    });
    std::vector<std::decay_t<decltype(*first)>> sorted;
    sorted.reserve(order.size());
    for (const size_t place : order) sorted.push_back(std::move(first[place]));
    std::move(sorted.begin(), sorted.end(), first);
}

// Ascending by what key gives for an item.
template <class Items, class Key>
void SortOn(Items&& items, Key key) {
    Sort(items, [&](const auto& a, const auto& b) { return std::invoke(key, a) < std::invoke(key, b); });
}

}  // namespace torvex
