/*
 * Turns the flags of eLayers into bit masks and layer numbers by looking up each flag's name among
 * the layers. A name that has no layer adds no bit.
 */
#include "engine/physics/raycast_mask.h"

#include "engine/object/layers.h"

namespace torvex {
namespace {

// The order matters to GetLayer, which stops at the first match: Car gives the layer of
// CarCollider.
constexpr RaycastMask::eLayers kSingle[] = {RaycastMask::eLayers::CarCollider, RaycastMask::eLayers::CarWheel,
                                            RaycastMask::eLayers::RenderToDepthProxy};

}  // namespace

uint32_t RaycastMask::GetIncludeMask(eLayers collideLayers) {
    uint32_t mask = 0;
    for (const eLayers layer : kSingle)
        if (static_cast<int>(collideLayers) & static_cast<int>(layer))
            if (const auto number = Layers::Find(NameOf(layer))) mask |= 1u << *number;
    return mask;
}

uint32_t RaycastMask::GetMask(eLayers doNotCollideLayers) {
    // With CarCollider on layer 8, leaving it out gives 0x7FFFFEFF. Bit 31 is never set.
    return 0x7FFFFFFF & ~GetIncludeMask(doNotCollideLayers);
}

std::optional<int> RaycastMask::GetLayer(eLayers layers) {
    for (const eLayers layer : kSingle)
        if (static_cast<int>(layers) & static_cast<int>(layer)) return Layers::Find(NameOf(layer));
    return std::nullopt;
}

}  // namespace torvex
