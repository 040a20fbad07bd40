/*
 * Computes random fields straight from coordinates without stored state, so the order of calls
 * doesn't matter. Hash turns whole coordinates into a number. Both Noise functions blend slopes
 * drawn from it at the corners of a cell, and Cloudy and Ridged add up layers of Noise, each finer
 * and at half the strength. CellsAt uses Hash to scatter points instead.
 */
#include "generator/forms/noise.h"

namespace torvex::generator {

float Hash(int x, int y, int z) {
    uint32_t h = uint32_t(x) * 374761393u + uint32_t(y) * 668265263u + uint32_t(z) * 2246822519u;
    h = (h ^ (h >> 13)) * 1274126177u;
    h ^= h >> 16;
    // 24 bits fit a float exactly, so the result can be 0 but stays below 1.
    return float(h & 0xffffff) / 16777216.0f;
}

namespace {
// First and second derivative are zero at 0 and 1, so neighbouring cells join smoothly.
float ease(float t) { return t * t * t * (t * (t * 6.0f - 15.0f) + 10.0f); }
float slope2(int x, int y, float dx, float dy) {
    float a = Hash(x, y) * 2.0f * kPi;
    return std::cos(a) * dx + std::sin(a) * dy;
}
float slope3(int x, int y, int z, float dx, float dy, float dz) {
    // h runs from 0 to 11 and chooses two of the three offsets with their signs: 5 gives dz - dx.
    int h = int(Hash(x, y, z) * 12.0f);
    float u = h < 8 ? dx : dy, v = h < 4 ? dy : (h == 8 || h == 10 ? dx : dz);
    return ((h & 1) ? -u : u) + ((h & 2) ? -v : v);
}
}  // namespace

float Noise(const Vector2& p) {
    // Rounds down for negative places too: -0.25 lies in cell -1 at an offset of 0.75.
    int x = int(std::floor(p.x)), y = int(std::floor(p.y));
    float fx = p.x - x, fy = p.y - y, u = ease(fx), v = ease(fy);
    float a = Lerp(slope2(x, y, fx, fy), slope2(x + 1, y, fx - 1, fy), u);
    float b = Lerp(slope2(x, y + 1, fx, fy - 1), slope2(x + 1, y + 1, fx - 1, fy - 1), u);
    return Lerp(a, b, v) * 1.5f;
}

float Noise(const Vector3& p) {
    int x = int(std::floor(p.x)), y = int(std::floor(p.y)), z = int(std::floor(p.z));
    float fx = p.x - x, fy = p.y - y, fz = p.z - z, u = ease(fx), v = ease(fy), w = ease(fz), r[2];
    for (int k = 0; k < 2; ++k) {
        float a = Lerp(slope3(x, y, z + k, fx, fy, fz - k), slope3(x + 1, y, z + k, fx - 1, fy, fz - k), u);
        float b = Lerp(slope3(x, y + 1, z + k, fx, fy - 1, fz - k),
                       slope3(x + 1, y + 1, z + k, fx - 1, fy - 1, fz - k), u);
        r[k] = Lerp(a, b, v);
    }
    return Lerp(r[0], r[1], w);
}

float Cloudy(Vector2 p, int octaves) {
    float sum = 0.0f, size = 0.5f;
    for (int i = 0; i < octaves; ++i, size *= 0.5f) {
        sum += Noise(p) * size;
        // Turns p by about 37 degrees, doubles its length and shifts it, so that the lattices of
        // the layers don't line up.
        p = Vector2(p.x * 1.6f + p.y * 1.2f, p.y * 1.6f - p.x * 1.2f) + Vector2(17.1f, 9.3f);
    }
    return sum;
}

float Cloudy(Vector3 p, int octaves) {
    float sum = 0.0f, size = 0.5f;
    for (int i = 0; i < octaves; ++i, size *= 0.5f) {
        sum += Noise(p) * size;
        p = p * 2.03f + Vector3(11.3f, 7.7f, 5.1f);
    }
    return sum;
}

float Ridged(Vector2 p, int octaves) {
    float sum = 0.0f, size = 0.5f, last = 1.0f;
    for (int i = 0; i < octaves; ++i, size *= 0.5f) {
        float n = 1.0f - std::fabs(Noise(p));
        n *= n;
        // Each layer is weighed by the one before, which gathers detail on the crests: a noise of
        // 0.5 gives n = 0.25, and the next layer counts only a quarter.
        sum += n * size * last;
        last = n;
        p = Vector2(p.x * 1.6f + p.y * 1.2f, p.y * 1.6f - p.x * 1.2f) + Vector2(5.7f, 3.1f);
    }
    return sum;
}

Cells CellsAt(const Vector2& p) {
    int x = int(std::floor(p.x)), y = int(std::floor(p.y));
    Cells best{9.0f, 9.0f, 0.0f};
    for (int j = -1; j <= 1; ++j)
        for (int i = -1; i <= 1; ++i) {
            // Each of the 3 by 3 cells around p holds one point; the last argument of Hash gives
            // its x, its y and its number separate draws.
            Vector2 q(x + i + Hash(x + i, y + j, 1), y + j + Hash(x + i, y + j, 2));
            float d = glm::distance(p, q);
            if (d < best.first)
                best = {d, best.first, Hash(x + i, y + j, 3)};
            else
                best.second = std::min(best.second, d);
        }
    return best;
}

}  // namespace torvex::generator
