// Functions that remember their results.
//
//     const auto areaOf = Memoise([](int track) { return MeasureArea(track); });
#pragma once

#include "core/call_timer.h"

namespace torvex {
namespace detail {

struct TupleHash {
    template <class... T>
    size_t operator()(const std::tuple<T...>& values) const {
        size_t hash = 0;
        const auto add = [&](const auto& value) {
            hash = hash * 31 + std::hash<std::decay_t<decltype(value)>>()(value);
        };
        std::apply([&](const T&... value) { (add(value), ...); }, values);
        return hash;
    }
};

template <class R, class... A>
std::function<R(A...)> Memoise(std::function<R(A...)> function, const TimingName& name) {
    using Arguments = std::tuple<std::decay_t<A>...>;
    return [function = std::move(function), name,
            results = std::unordered_map<Arguments, R, TupleHash>()](A... arguments) mutable -> R {
        const Arguments key(arguments...);
        const auto found = results.find(key);
        if (found != results.end()) return found->second;
        if constexpr (sizeof...(A) == 0) return results.emplace(key, function()).first->second;
        return results.emplace(key, CallTimer::Return(name, function, arguments...)).first->second;
    };
}

}  // namespace detail

// Each combination of arguments is computed once and then kept, so there should be few. A failure isn't kept. While
// calls are timed, what is computed shows under the name, or under that of the function that asked for it.
template <class F>
auto Memoise(F function, const TimingName& name) {
    return detail::Memoise(std::function(std::move(function)), name);
}
template <class F>
auto Memoise(F function, std::source_location caller = std::source_location::current()) {
    return Memoise(std::move(function), TimingName(caller));
}

}  // namespace torvex
