// Smooth random fields, the same on every machine.
#pragma once

#include "generator/forms/numbers.h"

namespace torvex::generator {

float Noise(const Vector2& p);  // -1 to 1, smooth
float Noise(const Vector3& p);
float Cloudy(Vector2 p, int octaves);  // layered noise, about -1 to 1
float Cloudy(Vector3 p, int octaves);
float Ridged(Vector2 p, int octaves);  // 0 to 1, sharp crests
float Hash(int x, int y, int z = 0);   // 0 to 1
// Distance to the nearest and second nearest point of a scattered set, and that point's own number.
struct Cells {
    float first, second, number;
};
Cells CellsAt(const Vector2& p);

}  // namespace torvex::generator
