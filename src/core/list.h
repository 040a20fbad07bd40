// Algorithms for vectors, arrays and List. Reading from an empty list throws RangeError with the type of its
// items.
#pragma once

#include "core/text.h"
#include "core/type_names.h"

namespace torvex {
namespace detail {

// Lets the functions below take a List, whose items come from All(), or a plain container, which
// is used as it is. It returns a reference, so changes reach the caller's items.
template <class L>
auto& ItemsOf(L& list) {
    if constexpr (requires { list.All(); })
        return list.All();
    else
        return list;
}
// Decayed, so that a const list still gives a plain type that can be stored in a new vector.
template <class L>
using ItemOf = std::decay_t<decltype(*std::begin(ItemsOf(std::declval<L&>())))>;

template <class L>
auto& NotEmpty(L& list, std::string_view failure) {
    auto& items = ItemsOf(list);
    // Must come before begin or prev(end) is dereferenced, which is undefined for an empty
    // container.
    if (std::empty(items)) throw RangeError(std::string(failure) + TypeUtils::Name<ItemOf<L>>(true));
    return items;
}

}  // namespace detail

// ---- one item
template <class L>
auto& First(L&& list) {
    return *std::begin(detail::NotEmpty(list, "Requested first element of empty IList "));
}
template <class L>
auto& Last(L&& list) {
    return *std::prev(std::end(detail::NotEmpty(list, "Requested last element of empty IList ")));
}
// Returns a copy, since the default has no place in the list to refer to. An empty list of int
// gives 0.
template <class L>
auto FirstOrDefault(const L& list) {
    const auto& items = detail::ItemsOf(list);
    return std::empty(items) ? detail::ItemOf<L>{} : *std::begin(items);
}
// Taken out of the list.
template <class L>
auto TakeAt(L&& list, size_t index) {
    auto& items = detail::ItemsOf(list);
    if (index >= items.size())
        ThrowOutside(TypeNameOf<std::decay_t<L>>(), static_cast<int64_t>(index), items.size());
    // Moved out before erase closes the gap: index 1 of [a, b, c] returns b and leaves [a, c].
    auto item = std::move(items[index]);
    items.erase(items.begin() + static_cast<std::ptrdiff_t>(index));
    return item;
}
template <class L>
auto TakeFirst(L&& list) {
    return TakeAt(list, 0);
}
// On an empty list, 0 - 1 wraps to the largest size_t, which the range check in TakeAt refuses
// with its usual error.
template <class L>
auto TakeLast(L&& list) {
    return TakeAt(list, detail::ItemsOf(list).size() - 1);
}
template <class L>
void RemoveLast(L&& list) {
    TakeLast(list);
}
// Never makes it longer.
template <class L>
void Truncate(L&& list, size_t length) {
    auto& items = detail::ItemsOf(list);
    // With erase, unlike resize, the items need no default constructor.
    if (length < items.size()) items.erase(items.begin() + static_cast<std::ptrdiff_t>(length), items.end());
}
template <class L>
void Resize(L&& list, size_t newCount, const detail::ItemOf<L>& fillValue = {}) {
    detail::ItemsOf(list).resize(newCount, fillValue);
}
// Every item moves up by one place, so the cost grows with the list.
template <class L, class T>
void AddFirst(L&& list, T item) {
    auto& items = detail::ItemsOf(list);
    items.insert(items.begin(), std::move(item));
}

// ---- a new list
template <class L, class F>
auto Filter(const L& list, F isWanted) {
    std::vector<detail::ItemOf<const L>> wanted;
    // Keeps the order and copies the items. Through std::invoke, the test may also be a pointer to
    // a member.
    for (const auto& item : detail::ItemsOf(list))
        if (std::invoke(isWanted, item)) wanted.push_back(item);
    return wanted;
}
template <class L, class F>
auto Map(const L& list, F function) {
    // Decayed, so that a function returning a reference still yields a vector of values.
    std::vector<std::decay_t<std::invoke_result_t<F, const detail::ItemOf<const L>&>>> results;
    results.reserve(std::size(detail::ItemsOf(list)));
    for (const auto& item : detail::ItemsOf(list)) results.push_back(std::invoke(function, item));
    return results;
}
// Takes the first list by value: the caller's own stays unchanged, and one passed with std::move
// saves the copy.
template <class T>
std::vector<T> Concatenate(std::vector<T> first, const std::vector<T>& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}
// type_identity_t leaves T to be deduced from the list alone, so a literal can be given for a
// std::string item.
template <class T>
std::vector<T> Prepend(std::vector<T> original, std::type_identity_t<T> item) {
    AddFirst(original, std::move(item));
    return original;
}
template <class T>
std::vector<T> Append(std::vector<T> original, std::type_identity_t<T> item) {
    original.push_back(std::move(item));
    return original;
}
// A part of a list; without a length, the rest of it.
template <class T>
std::vector<T> SubArray(const std::vector<T>& list, size_t index, std::optional<size_t> length = {}) {
    // The min keeps the subtraction from wrapping when index lies past the end; the next check
    // then throws.
    const size_t count = length.value_or(list.size() - std::min(index, list.size()));
    // Subtracts instead of adding index and count, a sum that could overflow. Of 5 items, index 3
    // with length 3 fails as 3 > 2, while index 5 without a length gives an empty list.
    if (index > list.size() || count > list.size() - index)
        ThrowOutside(TypeNameOf<std::vector<T>>(), static_cast<int64_t>(index + count), list.size());
    const auto from = list.begin() + static_cast<std::ptrdiff_t>(index);
    return {from, from + static_cast<std::ptrdiff_t>(count)};
}

template <class L>
auto GetRange(const L& list, size_t index) {
    return SubArray(detail::ItemsOf(list), index);
}

// ---- all items at once
// Folds from the left: f(f(a, b), c).
template <class L, class F>
auto Reduce(const L& list, F function) {
    const auto& items = detail::NotEmpty(list, "Attempting to reduce empty IList ");
    // Starts with a copy of the first item, so a single item comes back without a call of
    // function. With subtraction, [1, 2, 3] gives (1 - 2) - 3 = -4.
    auto result = *std::begin(items);
    for (auto item = std::next(std::begin(items)); item != std::end(items); ++item)
        result = function(std::move(result), *item);
    return result;
}
// By their items; two missing lists are equal, too.
template <class T>
bool SequenceEquals(const List<T>& list, const List<T>& other) {
    // A missing list and an empty one are not equal.
    if (!list.Exists() || !other.Exists()) return list.Exists() == other.Exists();
    return list.All() == other.All();
}
// The items as texts; a missing one adds nothing.
template <class L>
std::string Join(const L& list, std::string_view separator = "") {
    std::string text;
    bool isFirst = true;
    for (const auto& item : detail::ItemsOf(list)) {
        // The exchange is true just once, so the separator stands between items. Empty texts keep
        // theirs: a, nothing and b with a comma give "a,,b".
        if (!std::exchange(isFirst, false)) text += separator;
        text += Format("{0}", item);
    }
    return text;
}
template <class L>
std::string QuoteJoin(const L& texts, std::string_view separator) {
    return Join(Map(texts, [](const std::string& text) { return Quote(text); }), separator);
}

// ---- lists of texts
template <class L, class... A>
void AddFormat(L&& texts, std::string_view text, const A&... values) {
    detail::ItemsOf(texts).push_back(Format(text, values...));
}

template <class L, class... A>
void InsertFormat(L&& texts, size_t index, std::string_view text, const A&... values) {
    auto& items = detail::ItemsOf(texts);
    // Unlike in TakeAt, an index equal to the size is allowed and appends.
    if (index > items.size())
        ThrowOutside(TypeNameOf<std::decay_t<L>>(), static_cast<int64_t>(index), items.size());
    items.insert(items.begin() + static_cast<std::ptrdiff_t>(index), Format(text, values...));
}

}  // namespace torvex
