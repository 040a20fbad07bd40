// A stable sort that is safe with inconsistent comparers, which some rules of this game have.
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

// Orders items by what a function gives for each; missing ones come first.
template <class Key>
struct ProjectionComparer {
    Key projection;

    template <class T>
    bool operator()(const T& x, const T& y) const {
        if (IsMissing(x) || IsMissing(y)) return IsMissing(x) && !IsMissing(y);
        return std::invoke(projection, x) < std::invoke(projection, y);
    }

private:
    template <class T>
    static bool IsMissing(const T& item) {
        if constexpr (std::is_constructible_v<T, std::nullptr_t> &&
                      !std::is_convertible_v<T, std::string_view>)
            return item == nullptr;
        else if constexpr (requires { item.has_value(); })
            return !item.has_value();
        else
            return false;
    }
};

// Ascending by what key gives for an item.
template <class Items, class Key>
void SortOn(Items&& items, Key key) {
    Sort(items, ProjectionComparer<Key>{std::move(key)});
}

// Also for any other type that has an order. With crossed limits, what isn't below the first becomes the second.
template <class T>
constexpr const T& Clamp(const T& value, const T& min, const T& max) {
    return value < min ? min : max < value ? max : value;
}

// A value that knows what it began with.
template <class T>
class WrappedValue {
public:
    explicit WrappedValue(T defaultValue = {}) : Default(std::move(defaultValue)), Value(Default) {}
    void Set(T value) { Value = std::move(value); }
    void Reset() { Value = Default; }
    operator const T&() const { return Value; }

private:
    T Default, Value;
};

}  // namespace torvex
