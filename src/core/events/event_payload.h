// Payloads of several things. An event carries them as a list; here they are a record with named members, and only the
// record knows their order.
//
//     struct OfferClaim {
//         Shared<Offer> offer;
//         int32_t price = 0;
//         static constexpr std::tuple kItems{&OfferClaim::offer, &OfferClaim::price};
//     };
//     EventRouter::Route(GameEventCode::Offers_OfferClaimed, ToPayload(OfferClaim{offer, 3}));
//     if (const auto claim = FromPayload<OfferClaim>(payload, "CarScreen")) Show(claim->offer);
#pragma once

#include <tuple>

#include "core/value.h"

namespace torvex {
namespace detail {

// Stands for each member in turn, so that the compiler can count them.
struct AnyItem {
    template <class M>
    operator M() const;
};
template <class T, size_t... I>
constexpr bool HasMoreMembersThan(std::index_sequence<I...>) {
    return requires { T{(static_cast<void>(I), AnyItem())..., AnyItem()}; };
}

void LogWrongPayload(std::string_view reader, std::string_view record, int numItems, const Value& found);
void LogWrongItem(std::string_view reader, std::string_view record, int index, std::string_view expected,
                  const Value& found);

}  // namespace detail

template <class T>
Value ToPayload(const T& record) {
    static_assert(
        !detail::HasMoreMembersThan<T>(std::make_index_sequence<std::tuple_size_v<decltype(T::kItems)>>()),
        "kItems lacks a member of the record");
    return std::apply([&](auto... item) { return List<Value>{Value(record.*item)...}; }, T::kItems);
}

// None for any other payload. An item of another type counts as absent. Both are logged with the reader's name.
template <class T>
std::optional<T> FromPayload(const Value& payload, std::string_view reader) {
    constexpr int kCount = std::tuple_size_v<decltype(T::kItems)>;
    const auto items = payload.If<List<Value>>();
    if (!items || items->Count() != kCount) {
        detail::LogWrongPayload(reader, TypeNameOf<T>(), kCount, payload);
        return std::nullopt;
    }
    T record;
    int index = 0;
    const auto take = [&]<class M>(M T::*member) {
        const Value& item = (*items)[index];
        if constexpr (std::is_same_v<M, Value>)
            record.*member = item;
        else if (const auto value = item.If<M>())
            record.*member = *value;
        else if (!item.IsNothing())
            detail::LogWrongItem(reader, TypeNameOf<T>(), index, TypeNameOf<M>(), item);
        ++index;
    };
    std::apply([&](auto... member) { (take(member), ...); }, T::kItems);
    return record;
}

}  // namespace torvex
