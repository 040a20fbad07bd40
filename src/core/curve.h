// A keyframed curve: linear between its keys, clamped at its ends.
#pragma once

#include "core/prelude.h"

namespace torvex {

struct Curve {
    struct Key {
        float time = 0, value = 0;
        bool operator==(const Key&) const = default;
    };
    // Must be in ascending order of time, as At takes the first later key and its predecessor;
    // nothing here sorts them.
    std::vector<Key> keys;

    bool operator==(const Curve&) const = default;
    bool IsEmpty() const { return keys.empty(); }

    // 0 without keys.
    float At(float time) const {
        if (keys.empty()) return 0;
        const auto next =
            std::find_if(keys.begin(), keys.end(), [&](const Key& key) { return key.time > time; });
        if (next == keys.begin()) return keys.front().value;
        if (next == keys.end()) return keys.back().value;
        const Key& last = *(next - 1);
        // The divisor is above zero, since last isn't later than time and next is. Keys (0, 10)
        // and (2, 20) give 10 + 10 * 0.5 / 2 = 12.5 at 0.5.
        return last.value + (next->value - last.value) * (time - last.time) / (next->time - last.time);
    }
};

}  // namespace torvex
