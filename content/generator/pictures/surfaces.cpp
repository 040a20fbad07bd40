/*
 * Paints the ground and wall surfaces and the leaf pictures, one square layer under another in a
 * single picture. Paint gives each entry of a table a fresh Canvas, lets the entry's painter fill
 * it, and packs the result with Surface or Shape, depending on the relief. Painters work in places
 * from 0 to 1: surfaces mostly compute tone and height per pixel through Each, leaves lay strokes
 * over each other. Surfaces must repeat without a seam, so their noise is given a period equal to
 * the number of cells across the layer.
 */
#include "generator/pictures/surfaces.h"

#include <functional>

#include "core/error.h"
#include "generator/forms/noise.h"
#include "generator/forms/parallel.h"

namespace torvex::generator {
namespace {

constexpr int kPixels = 512;  // along each side of a layer

// The % of C++ keeps the sign, so a second step is needed: -1 with n = 5 gives -1, then 4.
int Wrap(int i, int n) { return ((i % n) + n) % n; }

// Smooth noise and scattered points that repeat after `period` cells, so that textures tile.
float Tiled(Vector2 p, glm::ivec2 period, int seed) {
    // Each corner of a cell has a random slope, and the four slopes are blended, so the value is 0
    // at the corners themselves. With a period of 5, x = 4.5 lies between corners 4 and 0, just as
    // -0.5 does; that closes the seam.
    int x = int(std::floor(p.x)), y = int(std::floor(p.y));
    float fx = p.x - x, fy = p.y - y, u = fx * fx * (3 - 2 * fx), v = fy * fy * (3 - 2 * fy);
    auto corner = [&](int i, int j) {
        float a = Hash(Wrap(x + i, period.x), Wrap(y + j, period.y), seed) * 2.0f * kPi;
        return std::cos(a) * (fx - i) + std::sin(a) * (fy - j);
    };
    return Lerp(Lerp(corner(0, 0), corner(1, 0), u), Lerp(corner(0, 1), corner(1, 1), u), v) * 1.4f;
}

float TiledClouds(Vector2 p, glm::ivec2 period, int octaves, int seed) {
    float sum = 0.0f, size = 0.5f;
    // The period doubles together with the place, so the finer layers repeat at the same border.
    // The seeds from seed to seed + octaves - 1 are used.
    for (int i = 0; i < octaves; ++i, size *= 0.5f, period *= 2, p *= 2.0f)
        sum += Tiled(p, period, seed + i) * size;
    return sum;
}

// 0 to 1 with sharp crests.
float TiledRidges(Vector2 p, glm::ivec2 period, int octaves, int seed) {
    float sum = 0.0f, size = 0.5f, last = 1.0f;
    for (int i = 0; i < octaves; ++i, size *= 0.5f, period *= 2, p *= 2.0f) {
        // Highest where the noise crosses zero, which makes thin lines. Multiplying by the last
        // layer lets fine ridges grow mainly on the coarse ones.
        float n = 1.0f - std::fabs(Tiled(p, period, seed + i)) * 1.5f;
        last = n * n * last;
        sum += last * size;
    }
    return sum;
}

Cells TiledCells(Vector2 p, int period, int seed) {
    int x = int(std::floor(p.x)), y = int(std::floor(p.y));
    // Starts further off than any point in the nine cells can be. The result holds the distances
    // to the nearest and the second nearest point, and a random number belonging to the nearest.
    Cells best{9, 9, 0};
    for (int j = -1; j <= 1; ++j)
        for (int i = -1; i <= 1; ++i) {
            int a = Wrap(x + i, period), b = Wrap(y + j, period);
            // The point keeps its unwrapped place for the distance, while its random numbers come
            // from the wrapped cell; so a cell beyond the border looks like the one it repeats.
            // Three seeds are used, from seed to seed + 2.
            Vector2 q(x + i + Hash(a, b, seed), y + j + Hash(a, b, seed + 1));
            float d = glm::distance(p, q);
            if (d < best.first)
                best = {d, best.first, Hash(a, b, seed + 2)};
            else
                best.second = std::min(best.second, d);
        }
    return best;
}

struct Canvas {
    int size;
    bool tile;
    // Four maps of size times size, row by row. Stroke changes them all, Each just tone and
    // height; Surface packs tone and height, Shape all four.
    std::vector<float> tone, height, extra, cover;
    Canvas(int n, bool tiles)
        : size(n),
          tile(tiles),
          tone(n * n, 0.5f),
          height(n * n, 0.0f),
          extra(n * n, 0.0f),
          cover(n * n, 0.0f) {}

    // A tapering stroke with a light middle; places are given from 0 to 1.
    void Stroke(Vector2 a, Vector2 b, float from, float to, float shade, float high = 1.0f,
                float blossom = 0.0f) {
        // From shares of the canvas to pixels. The widths are measured from the middle line:
        // 0.0028 at 512 pixels is 1.4 to either side.
        a *= float(size), b *= float(size), from *= float(size), to *= float(size);
        float r = std::max(from, to) + 1.0f;
        Vector2 low = glm::min(a, b) - r, top = glm::max(a, b) + r, way = b - a;
        // Keeps the division below valid when both ends are the same; the stroke is then a dot.
        float square = std::max(glm::dot(way, way), 1e-4f);
        for (int y = int(low.y); y <= int(top.y); ++y)
            for (int x = int(low.x); x <= int(top.x); ++x) {
                // On a tiling canvas, what runs over one border comes in at the opposite one
                // through Wrap. Otherwise it is cut off here, before the index could wrap.
                if (!tile && (x < 0 || y < 0 || x >= size || y >= size)) continue;
                Vector2 p(x + 0.5f, y + 0.5f);
                // t is the nearest place along the stroke, held between its ends, which makes them
                // round; w is the half width there.
                float t = Clamp01(glm::dot(p - a, way) / square), d = glm::distance(p, a + way * t),
                      w = Lerp(from, to, t);
                float in = Clamp01(w - d + 0.5f);
                if (in <= 0.0f) continue;
                size_t i = size_t(Wrap(y, size)) * size + Wrap(x, size);
                float rib = 1.0f - 0.35f * Smoothstep(0.0f, 1.0f, d / std::max(w, 0.5f));
                // Laid over what is there, so later strokes hide earlier ones. The cover takes the
                // larger value instead, and so never shrinks where strokes overlap.
                tone[i] = Lerp(tone[i], shade * rib, in);
                height[i] = Lerp(height[i], high * rib, in);
                extra[i] = Lerp(extra[i], blossom, in);
                cover[i] = std::max(cover[i], in);
            }
    }
    // An oval leaf with a middle rib.
    void Leaf(Vector2 root, float angle, float length, float width, float shade, float blossom = 0.0f) {
        Vector2 way(std::cos(angle), std::sin(angle));
        // Five strokes end to end follow the width of the leaf. The power puts the widest place at
        // about 0.42 of the length, nearer the root, and the 0.02 keeps the ends from vanishing.
        // The shade also serves as height, so lighter leaves stand higher.
        for (int k = 0; k < 5; ++k) {
            float a = float(k) / 5, b = float(k + 1) / 5;
            auto wide = [&](float t) {
                return width * std::sqrt(std::max(std::sin(kPi * std::pow(t, 0.8f)), 0.02f));
            };
            Stroke(root + way * (length * a), root + way * (length * b), wide(a), wide(b),
                   shade * (0.85f + 0.15f * b), shade, blossom);
        }
    }

    std::vector<unsigned char> Surface(float relief) const {
        std::vector<unsigned char> out(size_t(size) * size * 4);
        auto h = [&](int x, int y) { return height[size_t(Wrap(y, size)) * size + Wrap(x, size)]; };
        auto byte = [](float v) { return (unsigned char)(Clamp01(v) * 255.0f + 0.5f); };
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x) {
                size_t i = size_t(y) * size + x;
                // The slope comes from the neighbours on both sides, wrapped so that the light
                // shows no seam. With 0.5 to the left, 0.6 to the right and a relief of 5, x is
                // -0.5 before and -0.45 after normalizing, and is stored as 70. The third part is
                // always positive and can be found again from the other two, which leaves a
                // channel for the height.
                Vector3 n = glm::normalize(Vector3((h(x - 1, y) - h(x + 1, y)) * relief,
                                                   (h(x, y - 1) - h(x, y + 1)) * relief, 1.0f));
                out[i * 4] = byte(tone[i]);
                out[i * 4 + 1] = byte(n.x * 0.5f + 0.5f);
                out[i * 4 + 2] = byte(n.y * 0.5f + 0.5f);
                out[i * 4 + 3] = byte(height[i]);
            }
        return out;
    }
    // Packs tone, blossom share, height and cover, without slopes.
    std::vector<unsigned char> Shape() const {
        std::vector<unsigned char> out(size_t(size) * size * 4);
        for (size_t i = 0; i < cover.size(); ++i) {
            out[i * 4] = (unsigned char)(Clamp01(tone[i]) * 255.0f);
            out[i * 4 + 1] = (unsigned char)(Clamp01(extra[i]) * 255.0f);
            out[i * 4 + 2] = (unsigned char)(Clamp01(height[i]) * 255.0f);
            out[i * 4 + 3] = (unsigned char)(Clamp01(cover[i]) * 255.0f);
        }
        return out;
    }
    // Hands out the centres of the pixels, so places stay below 1 and int(p.x * 10) never gets to
    // 10. The painter writes straight into the maps through the references.
    void Each(const std::function<void(Vector2, float&, float&)>& paint) {
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x)
                paint({(x + 0.5f) / size, (y + 0.5f) / size}, tone[size_t(y) * size + x],
                      height[size_t(y) * size + x]);
    }
};

using Painter = void (*)(Canvas&);

void Asphalt(Canvas& c) {
    c.Each([](Vector2 p, float& tone, float& h) {
        Cells stone = TiledCells(p * 110.0f, 110, 3), fine = TiledCells(p * 200.0f, 200, 9);
        // Falls from 1 at a stone's middle to 0 at 0.55 of a cell. The squared number below leaves
        // few stones really bright.
        float s = Smoothstep(0.55f, 0.1f, stone.first);
        h = 0.35f + 0.45f * s * (0.5f + stone.number * 0.5f) + 0.2f * Smoothstep(0.5f, 0.1f, fine.first);
        tone = 0.30f + 0.45f * s * stone.number * stone.number + 0.16f * fine.number +
               0.35f * TiledClouds(p * 5.0f, glm::ivec2(5), 4, 21);
    });
}

void Grass(Canvas& c) {
    c.Each([](Vector2 p, float& tone, float& h) {
        tone = 0.18f + 0.2f * TiledClouds(p * 9.0f, glm::ivec2(9), 3, 5), h = 0.1f;
    });
    Dice dice(11);
    // Later blades are higher and mostly lighter, and they are drawn over the earlier ones, which
    // gives the turf its depth. Those that cross the border go on at the other side.
    for (int i = 0; i < 5200; ++i) {
        Vector2 a(dice.Unit(), dice.Unit());
        float clump = TiledClouds(a * 6.0f, glm::ivec2(6), 3, 31), angle = dice.Range(0, 2 * kPi),
              length = dice.Range(0.015f, 0.045f), rise = float(i) / 5200.0f;
        Vector2 b = a + Vector2(std::cos(angle), std::sin(angle)) * length;
        float shade = Clamp01(0.25f + 0.55f * rise * dice.Range(0.6f, 1.2f) + 0.45f * clump);
        c.Stroke(a, b, 0.0028f, 0.0008f, shade, 0.2f + 0.7f * rise);
    }
}

void Earth(Canvas& c) {
    c.Each([](Vector2 p, float& tone, float& h) {
        Cells big = TiledCells(p * 22.0f, 22, 41), small = TiledCells(p * 60.0f, 60, 45);
        // Only cells with a number above 0.62 hold a stone, so the stones lie scattered. In the
        // tone grit goes on before stones, which cover it.
        float soil = 0.4f + 0.4f * TiledClouds(p * 8.0f, glm::ivec2(8), 5, 51),
              stone = big.number > 0.62f ? Smoothstep(0.42f, 0.3f, big.first) : 0.0f;
        float grit = small.number > 0.4f ? Smoothstep(0.45f, 0.25f, small.first) : 0.0f;
        h = Clamp01(0.3f * soil + 0.25f * grit + 0.6f * stone * (1.0f - big.first));
        tone = Clamp01(Lerp(soil, 0.35f + 0.6f * small.number, grit * 0.7f));
        tone = Lerp(tone, 0.45f + 0.5f * big.number * big.number, stone);
    });
}

void Sand(Canvas& c) {
    c.Each([](Vector2 p, float& tone, float& h) {
        float bend = 0.35f * TiledClouds(p * 4.0f, glm::ivec2(4), 3, 61);
        // A whole number of ripples, 14, is needed for the upper and lower borders to meet; the
        // bend repeats by itself.
        float ripple = 0.5f + 0.5f * std::sin((p.y * 14.0f + bend * 3.0f) * 2.0f * kPi);
        h = 0.3f + 0.4f * ripple * (0.6f + Tiled(p * 3.0f, glm::ivec2(3), 66)) +
            0.12f * TiledClouds(p * 64.0f, glm::ivec2(64), 2, 63);
        // The last part is grain, one random value per pixel at 512 pixels a side.
        tone = Clamp01(0.5f + 0.5f * TiledClouds(p * 6.0f, glm::ivec2(6), 5, 67) + 0.12f * (ripple - 0.5f) +
                       0.22f * (Hash(int(p.x * 512), int(p.y * 512), 7) - 0.5f));
    });
}

void Rock(Canvas& c) {  // beds of uneven thickness, broken by upright joints
    c.Each([](Vector2 p, float& tone, float& h) {
        // Bends the place before the patterns are looked up. The shift itself repeats, so the seam
        // stays closed.
        Vector2 q = p + Vector2(0.05f, 0.035f) * Vector2(TiledClouds(p * 5.0f, glm::ivec2(5), 4, 71),
                                                         TiledClouds(p * 4.0f, glm::ivec2(4), 4, 75));
        // Few cells across and many in height make long flat beds; the reverse makes upright
        // joints. The periods must match the factors in each direction.
        float beds = TiledClouds(Vector2(q.x * 2.0f, q.y * 14.0f), {2, 14}, 3, 77),
              joints = TiledRidges(Vector2(q.x * 9.0f, q.y * 3.0f), {9, 3}, 3, 81);
        float broken = TiledRidges(q * 6.0f, glm::ivec2(6), 5, 85),
              grain = TiledClouds(p * 28.0f, glm::ivec2(28), 4, 89);
        float crack =
            Smoothstep(0.82f, 0.93f, joints * 1.15f) * 0.6f + Smoothstep(0.80f, 0.95f, broken * 1.2f) * 0.5f;
        h = Clamp01(0.5f + 0.55f * beds - 0.35f * crack + 0.22f * (0.5f - broken) + 0.12f * grain);
        tone = Clamp01(
            (0.55f + 0.6f * beds + 0.3f * grain + 0.3f * TiledClouds(p * 3.0f, glm::ivec2(3), 3, 93)) *
            (1.0f - 0.55f * crack));
    });
}

void Plaster(Canvas& c) {
    c.Each([](Vector2 p, float& tone, float& h) {
        // With 24 cells across and 4 in height the streaks run upright.
        float blotch = TiledClouds(p * 4.0f, glm::ivec2(4), 5, 91),
              streak = TiledClouds(Vector2(p.x * 24.0f, p.y * 4.0f), {24, 4}, 3, 95);
        h = 0.5f + 0.25f * TiledClouds(p * 30.0f, glm::ivec2(30), 3, 97);
        tone = Clamp01(0.72f + 0.35f * blotch + 0.16f * streak);
    });
}

void Tiles(Canvas& c) {  // ten half-round tiles across, eight rows
    c.Each([](Vector2 p, float& tone, float& h) {
        int row = int(p.y * 8.0f), column = int(p.x * 10.0f);
        float u = p.x * 10.0f - column, v = p.y * 8.0f - row, own = Hash(column, row, 101);
        // Half a wave between 0.1 and 0.9 of the tile's width, and 0 in the gap beside it.
        float round = std::sin(kPi * Clamp01((u - 0.1f) / 0.8f));
        // The last part slopes down along the row and jumps back at the next, so the rows seem to
        // overlap. The sine can end a hair below 0, where the root would fail, hence the maximum.
        h = Clamp01(0.15f + 0.55f * std::sqrt(std::max(round, 0.0f)) + 0.25f * (1.0f - v));
        tone = Clamp01(0.25f + 0.6f * own * (0.4f + 0.6f * round) +
                       0.2f * TiledClouds(p * 10.0f, glm::ivec2(10), 3, 103)) *
               (v > 0.9f ? 0.4f : 1.0f) * (round < 0.2f ? 0.5f : 1.0f);
    });
}

void Masonry(Canvas& c) {  // seven courses of uneven stones
    c.Each([](Vector2 p, float& tone, float& h) {
        Vector2 q = p + 0.006f * Vector2(Tiled(p * 14.0f, glm::ivec2(14), 111),
                                         Tiled(p * 14.0f, glm::ivec2(14), 113));
        // The bend can push the place slightly outside 0 to 1, so the row is floored and wrapped.
        int row = Wrap(int(std::floor(q.y * 7.0f)), 7);
        float v = q.y * 7.0f - std::floor(q.y * 7.0f), x = q.x * 4.0f + Hash(row, 1, 115);
        int stone = Wrap(int(std::floor(x)), 4);
        // Each stone's left joint is shifted by up to a quarter of a cell, and its right joint is
        // the left one of the next stone, so neighbours agree on where they meet.
        float left = 0.25f * Hash(stone, row, 117), right = 1.0f + 0.25f * Hash(Wrap(stone + 1, 4), row, 117),
              u = x - std::floor(x);
        // Left of the joint the place belongs to the stone before. With u = 0.1 and a joint at
        // 0.2, u becomes 1.1 and that stone's right joint lies at 1.2, still 0.1 away.
        if (u < left)
            u += 1.0f, stone = Wrap(stone - 1, 4), left = 0.25f * Hash(stone, row, 117),
                       right = 1.0f + 0.25f * Hash(Wrap(stone + 1, 4), row, 117);
        // A cell is 1/4 wide and 1/7 high, so the factor 1.7 makes upright and level joints about
        // equally thick.
        float edge = std::min(std::min(u - left, right - u) * 1.7f, std::min(v, 1.0f - v)),
              body = Smoothstep(0.02f, 0.11f, edge);
        h = body * (0.6f + 0.3f * Hash(stone, row, 119)) +
            0.15f * TiledClouds(p * 26.0f, glm::ivec2(26), 3, 121);
        tone = Clamp01(
            Lerp(0.18f,
                 0.45f + 0.5f * Hash(stone, row, 123) + 0.4f * TiledClouds(p * 16.0f, glm::ivec2(16), 4, 125),
                 body));
    });
}

void Planks(Canvas& c) {  // also bark: lines along v
    c.Each([](Vector2 p, float& tone, float& h) {
        int board = int(p.x * 6.0f);
        // Rises from 0 at a board's edge to 1 at 6% of its width; it lowers and darkens the gaps.
        float u = p.x * 6.0f - board, gap = Smoothstep(0.0f, 0.06f, std::min(u, 1.0f - u));
        float grain = TiledClouds(Vector2(p.x * 48.0f, p.y * 3.0f), {48, 3}, 4, 131);
        h = gap * (0.6f + 0.5f * grain);
        tone = Clamp01(0.5f + 0.7f * grain + 0.3f * (Hash(board, 0, 133) - 0.5f)) * Lerp(0.3f, 1.0f, gap);
    });
}

void Cobbles(Canvas& c) {
    c.Each([](Vector2 p, float& tone, float& h) {
        int row = int(p.y * 16.0f);
        // Odd rows move by half a stone. The number of rows has to stay even, or the shift
        // wouldn't fit where the layer repeats.
        Vector2 q(p.x * 12.0f + (row & 1) * 0.5f, p.y * 16.0f);
        int column = Wrap(int(std::floor(q.x)), 12);
        Vector2 f(q.x - std::floor(q.x) - 0.5f, q.y - row - 0.5f);
        f += 0.06f * Vector2(Tiled(p * 24.0f, glm::ivec2(24), 141), Tiled(p * 24.0f, glm::ivec2(24), 143));
        // The fifth powers give a square with rounded corners: the middle has 0.5 and the border
        // 0, while at (0.4, 0.4) about 0.04 is left instead of the 0.1 of a plain square.
        float edge = 0.5f - std::pow(std::pow(std::fabs(f.x), 5.0f) + std::pow(std::fabs(f.y), 5.0f), 0.2f),
              own = Hash(column, row, 145);
        h = std::sqrt(Smoothstep(0.01f, 0.22f, edge)) * (0.7f + 0.3f * own) +
            0.06f * TiledClouds(p * 50.0f, glm::ivec2(50), 2, 147);
        tone = Clamp01(0.2f + Smoothstep(0.02f, 0.12f, edge) *
                                  (0.25f + 0.5f * own + 0.3f * TiledClouds(p * 9.0f, glm::ivec2(9), 4, 149)));
    });
}

void Waves(Canvas& c) {
    c.Each([](Vector2 p, float& tone, float& h) {
        h = Clamp01(0.5f + 0.7f * TiledClouds(Vector2(p.x * 6.0f, p.y * 12.0f), {6, 12}, 5, 151));
        // Patches rather than shading: 0 where the clouds are below -0.2, 1 from 0.2 upwards.
        tone = Smoothstep(0.1f, 0.5f, TiledClouds(p * 8.0f, glm::ivec2(8), 5, 157) + 0.3f);
    });
}

void BroadLeaves(Canvas& c) {
    Dice dice(3);
    for (int i = 0; i < 300; ++i) {
        // The root spreads leaves evenly over the disc; without it they would crowd in the middle.
        // 0.40 and the longest leaf of 0.10 together just reach the border.
        float reach = 0.40f * std::sqrt(dice.Unit()), a = dice.Range(0, 2 * kPi), rise = float(i) / 300.0f;
        Vector2 at = Vector2(0.5f) + Vector2(std::cos(a), std::sin(a)) * reach;
        c.Leaf(at, a + dice.Range(-1.1f, 1.1f), dice.Range(0.06f, 0.10f), 0.019f,
               0.35f + 0.6f * rise * dice.Range(0.75f, 1.1f), 0.0f);
    }
}

void PalmFrond(Canvas& c) {  // root at the bottom, tip at the top
    Dice dice(5);
    for (int side = -1; side <= 1; side += 2)
        for (int i = 0; i < 46; ++i) {
            float t = 0.06f + 0.93f * i / 46.0f,
                  length = 0.42f * std::sqrt(std::sin(kPi * std::min(0.12f + t * 0.86f, 1.0f))) + 0.03f;
            // Each leaflet is two strokes, and the second ends 0.02 lower, so the tip hangs a
            // little. The longest reaches 0.45 to the side and stays inside the picture.
            Vector2 a(0.5f, t), b = a + Vector2(side * length, 0.10f + 0.05f * dice.Unit());
            c.Stroke(a, Lerp(Vector3(a, 0), Vector3(b, 0), 0.5f), 0.0075f, 0.0085f,
                     0.55f + 0.35f * dice.Unit());
            c.Stroke(Lerp(Vector3(a, 0), Vector3(b, 0), 0.5f), b - Vector2(0, 0.02f), 0.0085f, 0.001f,
                     0.5f + 0.4f * dice.Unit());
        }
    // Drawn last, so that the stem lies over the roots of the leaflets.
    c.Stroke({0.5f, 0.0f}, {0.5f, 0.98f}, 0.012f, 0.003f, 0.95f);
}

void Needles(Canvas& c) {  // tufts of a pine
    Dice dice(7);
    for (int tuft = 0; tuft < 26; ++tuft) {
        float reach = 0.36f * std::sqrt(dice.Unit()), turn = dice.Range(0, 2 * kPi), rise = tuft / 26.0f;
        Vector2 root = Vector2(0.5f) + Vector2(std::cos(turn), std::sin(turn)) * reach;
        for (int i = 0; i < 44; ++i) {
            float a = dice.Range(0, 2 * kPi), l = dice.Range(0.06f, 0.12f);
            c.Stroke(root, root + Vector2(std::cos(a), std::sin(a)) * l, 0.0042f, 0.0014f,
                     0.3f + 0.55f * rise * dice.Range(0.7f, 1.2f));
        }
    }
}

void FirBranch(Canvas& c) {  // root at the bottom; twigs fan out and carry needles
    Dice dice(9);
    // Draws no line of its own, just pairs of needles that lean forward and shrink from 1.1 to
    // about 0.5 of their length. The ends must differ, since the direction is normalized.
    auto twig = [&](Vector2 a, Vector2 b, float needle, float shade) {
        for (int i = 0; i < 46; ++i) {
            float t = i / 46.0f;
            Vector2 p = a + (b - a) * t, way = glm::normalize(b - a), side(-way.y, way.x);
            for (int s = -1; s <= 1; s += 2)
                c.Stroke(p, p + (way * 0.7f + side * float(s)) * needle * (1.1f - 0.6f * t), 0.0045f, 0.0016f,
                         shade * dice.Range(0.7f, 1.15f));
        }
    };
    for (int i = 0; i < 9; ++i)
        for (int s = -1; s <= 1; s += 2) {
            // Side twigs get shorter with height: 0.39 to the side at the bottom, 0.17 at the top
            // one.
            float t = 0.04f + 0.84f * i / 9.0f;
            Vector2 a(0.5f, t);
            twig(a, a + Vector2(s * 0.40f * (1.0f - t * 0.72f), 0.16f), 0.036f, 0.5f + 0.2f * dice.Unit());
        }
    twig({0.5f, 0.0f}, {0.5f, 0.97f}, 0.04f, 0.85f);
}

void GrassTuft(Canvas& c) {
    Dice dice(13);
    for (int i = 0; i < 120; ++i) {
        // The sum of two throws gathers the blades around the middle, between 0.2 and 0.8. The
        // lean grows with the distance from there, so the tuft opens outwards; what passes the
        // border is cut off.
        float x = 0.5f + 0.3f * (dice.Unit() + dice.Unit() - 1.0f),
              lean = (x - 0.5f) * 0.9f + dice.Range(-0.16f, 0.16f), high = dice.Range(0.45f, 0.97f),
              shade = 0.35f + 0.6f * dice.Unit();
        Vector2 a(x, 0.0f), b(x + lean * 0.35f, high * 0.6f), e(x + lean, high);
        // Two strokes make a bend: at 60% of the height the blade has just 35% of its lean. The
        // lower one is darker.
        c.Stroke(a, b, 0.011f, 0.008f, shade * 0.6f);
        c.Stroke(b, e, 0.008f, 0.0015f, shade);
    }
}

void Blossoms(Canvas& c) {
    Dice dice(17);
    for (int i = 0; i < 230; ++i) {
        float reach = 0.38f * std::sqrt(dice.Unit()), a = dice.Range(0, 2 * kPi);
        Vector2 at = Vector2(0.5f) + Vector2(std::cos(a), std::sin(a)) * reach;
        c.Leaf(at, dice.Range(0, 2 * kPi), 0.07f, 0.016f, 0.3f + 0.5f * dice.Unit());
        // From the 64th round on, every third adds five petals, 1.257 or a fifth of a turn apart.
        // They set the blossom share to 1, and leaves laid over them later bring it back to 0.
        if (i % 3 == 0 && i > 60)
            for (int k = 0; k < 5; ++k)
                c.Leaf(at, k * 1.257f + a, 0.034f, 0.013f, 0.75f + 0.25f * dice.Unit(), 1.0f);
    }
}

struct Entry {
    const char* name;
    Painter paint;
    float relief;  // none: a leaf
};
// The order counts: an entry's place here is its layer in the picture and the number that
// SurfaceNumber returns.
constexpr Entry kSurfaces[] = {{"asphalt", Asphalt, 3}, {"grass", Grass, 3.5f},  {"earth", Earth, 5},
                               {"sand", Sand, 4},       {"rock", Rock, 9},       {"plaster", Plaster, 2.5f},
                               {"tiles", Tiles, 9},     {"masonry", Masonry, 7}, {"planks", Planks, 4},
                               {"cobbles", Cobbles, 6}, {"waves", Waves, 8}};
constexpr Entry kLeaves[] = {{"broad", BroadLeaves, 0}, {"frond", PalmFrond, 0}, {"needles", Needles, 0},
                             {"fir", FirBranch, 0},     {"tuft", GrassTuft, 0},  {"blossom", Blossoms, 0}};

Picture Paint(std::span<const Entry> entries, int size) {
    Picture picture(size, size * int(entries.size()));
    // The layers can be painted at the same time, because each has its own canvas and dice and is
    // copied to its own stretch of the picture.
    InParallel(int(entries.size()), [&](int first, int last) {
        for (size_t i = size_t(first); i < size_t(last); ++i) {
            Canvas canvas(size, entries[i].relief > 0);
            entries[i].paint(canvas);
            // With half the pixels, neighbours lie twice as far apart on the pattern and differ
            // about twice as much, so the relief is halved to keep the same slopes.
            const auto pixels = entries[i].relief > 0 ? canvas.Surface(entries[i].relief * float(size) / 512)
                                                      : canvas.Shape();
            std::copy(pixels.begin(), pixels.end(), picture.rgba.begin() + ptrdiff_t(i * pixels.size()));
        }
    });
    return picture;
}

}  // namespace

// The name must match exactly; an unknown one throws instead of falling back to some surface.
int SurfaceNumber(const std::string& name) {
    for (size_t i = 0; i < std::size(kSurfaces); ++i)
        if (name == kSurfaces[i].name) return int(i);
    throw ContentError("no surface is called " + name);
}

Picture PaintSurfaces() { return Paint(kSurfaces, kPixels); }
Picture PaintLeaves() { return Paint(kLeaves, kPixels); }

size_t BytesOfSurfacesAndLeaves() {
    // Four bytes a pixel, and a third more for the smaller copies of a texture, 1/4 + 1/16 and so
    // on. Multiplying before dividing keeps 4 / 3 from becoming 1; 17 layers give 23,767,722
    // bytes.
    return (std::size(kSurfaces) + std::size(kLeaves)) * kPixels * kPixels * 4 * 4 / 3;
}

}  // namespace torvex::generator
