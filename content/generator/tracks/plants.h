// Trees, bushes, grass and rocks. Leaves sit on cards whose normals point out of the crown, so that a tree shades
// like one soft body.
#pragma once

#include "generator/tracks/scenery.h"

namespace torvex::generator {

// The whole number in a card's uv.x that chooses its leaf, in the order of PaintLeaves.
enum Leaf { kBroad, kFrond, kNeedles, kFir, kTuft, kBlossom };

bool IsPlant(const std::string& kind);
// One shape of a kind, grown from a seed.
Model GrowPlant(const Place::Plants& rule, uint32_t seed);

}  // namespace torvex::generator
