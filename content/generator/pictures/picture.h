// Small pictures the program draws itself: decal sheets and number plates.
#pragma once

#include "generator/description.h"

namespace torvex::generator {

struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> rgba;

    Picture(int w, int h, const Vector4& colour = Vector4(0.0f));
    // Lays a colour over every spot where the distance to a shape is negative; the edge is smoothed.
    template <class Distance>
    void Fill(const Vector2& low, const Vector2& high, const Vector4& colour, Distance&& distance);
    std::string ToPng() const;
    // Centred, with capitals of that height; squeezed where it would be too wide.
    void Write(const std::string& words, const Vector2& centre, float high, float widest,
               const Vector4& colour);
};

// The decal sheet of a car: 6.144 m square, one colour mask in each channel. Shapes are given in metres on the part of
// the car where they lie: "side", "right", "left", "top", "front" or "rear". A lifted sheet begins that
// many metres above the ground.
Picture DecalSheet(const Description& shapes, int pixels, float lift = 0);
Picture NumberPlate(const std::string& words, const Vector3& ground, const Vector3& ink);

}  // namespace torvex::generator
