// What records of several kinds are made of.
#pragma once

#include "core/json.h"

namespace torvex::game {

// An id as it was when somebody first asked for it.
inline Guid Kept(std::optional<Guid>& kept, const Guid& id) { return kept ? *kept : kept.emplace(id); }

struct ColorDto : Record {
    REGISTERED(ColorDto)
public:
    ColorDto() = default;
    ColorDto(const Colour& colour) : r(colour.r), g(colour.g), b(colour.b), a(colour.a) {}
    float r = 0, g = 0, b = 0, a = 0;
    Colour ToColor() const { return {r, g, b, a}; }
    operator Colour() const { return ToColor(); }
};

}  // namespace torvex::game
