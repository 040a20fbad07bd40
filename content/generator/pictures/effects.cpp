/*
 * Paints the pictures for particles and marks and hands them to an Output as PNG bytes.
 * WriteEffectPictures names a painter function, a side and a number of tiles for each picture;
 * Paint calls the painter once per pixel with the place in the tile and the tile's number, and
 * stores the Spot it returns. Painters keep nothing from one call to the next, so whatever makes
 * one tile differ from another has to come from that number.
 */
#include "generator/pictures/effects.h"

#include "core/png.h"
#include "generator/forms/noise.h"

namespace torvex::generator {
namespace {

struct Spot {
    float tone, cover;
};
// The place runs from -1 to 1, upwards and to the right.
using Painter = Spot (*)(const Vector2& place, int tile);

Spot Puff(const Vector2& place, int tile) {
    // Moves each tile to another stretch of the noise, so that the puffs differ.
    const Vector2 own = place + Vector2(7.3f, 3.1f) * static_cast<float>(tile + 1);
    const auto thickness = [&](const Vector2& shift) {
        return 1 - glm::length(place + shift) + 0.42f * Cloudy((own + shift) * 1.9f, 4);
    };
    // Positive where the puff gets thinner towards the upper right, which lights it from that
    // side.
    const float lit = thickness({0, 0}) - thickness({0.05f, 0.1f});
    return {0.86f + 0.7f * lit,
            Smoothstep(0.05f, 0.95f, thickness({0, 0})) * Smoothstep(1, 0.7f, glm::length(place))};
}

// Round bits that thin out towards the rim.
float Scattered(const Vector2& place, int tile, int count, float largest) {
    // The bits are drawn anew for every pixel, so the seed must depend on nothing but the tile and
    // the count; otherwise neighbouring pixels would see different bits.
    Dice dice(static_cast<uint32_t>(tile * 31 + count));
    float cover = 0;
    for (int i = 0; i < count; ++i) {
        const float turn = dice.Range(0, 2 * kPi), out = 0.85f * std::pow(dice.Unit(), 0.8f);
        // The product of two throws makes small bits common and large ones rare, from 0.3 to 1
        // times the largest.
        const float radius = largest * (0.3f + 0.7f * dice.Unit() * dice.Unit());
        const float away = glm::distance(place, out * Vector2(std::cos(turn), std::sin(turn)));
        cover = std::max(cover, Smoothstep(radius + 0.012f, radius - 0.012f, away));
    }
    return cover;
}

Spot Drops(const Vector2& place, int tile) {
    return {1, std::max(0.9f * Scattered(place, tile, 70, 0.05f), 0.45f * Puff(place * 1.1f, tile).cover)};
}

Spot Grit(const Vector2& place, int tile) {
    return {0.75f + 0.25f * Noise(place * 9.0f),
            Scattered(place + 0.03f * Noise(place * 12.0f), tile, 9, 0.13f)};
}

Spot Spark(const Vector2& place, int) {
    // Clamped before the curve, so the cover is 0 from the rim outwards, 0.5 halfway and 1 in the
    // middle.
    const float near = Clamp01(1 - glm::length(place));
    return {1, near * near * (3 - 2 * near)};
}

Spot Flame(const Vector2& place, int tile) {
    // The noise changes faster across than upwards, which draws the licks out in height.
    const float licks = Cloudy(Vector2(place.x * 3.2f + 5.7f * static_cast<float>(tile), place.y * 1.2f), 3);
    const float heat = Spark(place, 0).cover * (1 + 0.8f * licks);
    return {1, Smoothstep(0.02f, 0.9f, heat)};
}

// Ribs along the way, worn unevenly.
Spot Tread(const Vector2& place, int) {
    // The cosine reaches -1 at x = -0.4 and x = 0.4, so two grooves run along y with 0.8 of the
    // full cover.
    const float ribs = 0.8f + 0.2f * Smoothstep(-0.8f, -0.3f, std::cos(place.x * 2.5f * kPi));
    return {1, Smoothstep(1, 0.7f, std::abs(place.x)) * ribs *
                   (0.85f + 0.15f * Noise(Vector2(place.x * 14, place.y * 0.4f)))};
}

// A drop on glass: clear inside, dark along its upper rim, with the sky caught in its lower one.
Spot Bead(const Vector2& place, int tile) {
    const Vector2 own =
        place * Vector2(1.15f, 1) + 0.16f * Noise(place * 1.1f + 3.7f * static_cast<float>(tile + 1));
    // The edge of the drop lies at a length of 0.8, where out is 1; the cover fades between 0.9
    // and 1.08.
    const float out = glm::length(own) / 0.8f, rim = Smoothstep(0.45f, 0.95f, out);
    const float glint = Smoothstep(0.24f, 0.04f, glm::distance(own, Vector2(-0.2f, 0.32f)));
    return {std::max(Lerp(0.8f, Smoothstep(0.5f, -0.4f, own.y) * 0.85f + 0.15f, rim), glint),
            std::max(0.14f + 0.5f * rim, 0.85f * glint) * Smoothstep(1.08f, 0.9f, out)};
}

// A ragged blot with specks round it.
Spot Splat(const Vector2& place, int tile) {
    const Vector2 own = place + Vector2(5.1f, 2.3f) * static_cast<float>(tile + 1);
    // Without the clouds this would be a disc of radius 0.42; they push its border in and out. The
    // tone darkens to 0.55 where the blot is thick.
    const float thickness = 0.42f - glm::length(place) + 0.3f * Cloudy(own * 2.4f, 3);
    return {1 - 0.45f * Smoothstep(0, 0.3f, thickness),
            std::max(Smoothstep(-0.06f, 0.1f, thickness), 0.8f * Scattered(place, tile, 16, 0.09f))};
}

// Thickest in the corners and along the lower edge; the middle stays free for the road.
Spot Dust(const Vector2& place, int) {
    // Measured from a point above the middle: the lower edge is 1.15 away and the upper one 0.85,
    // so more dust lies below.
    const float rim = Smoothstep(0.65f, 1.45f, glm::length(place - Vector2(0, 0.15f)));
    const Vector2 wide = place * Vector2(1.8f, 1);
    const float grain = Smoothstep(0.35f, 0.7f, Noise(wide * 60.0f));
    return {0.9f - 0.2f * grain, rim * (0.8f + 0.35f * Cloudy(wide * 2.2f, 4) + 0.4f * grain)};
}

std::string Paint(Painter painter, int side, int tiles) {
    Pixels picture(side * tiles, side);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side * tiles; ++x) {
            // Rows count downwards but places upwards, hence the turned y. With a side of 64, x =
            // 70 is pixel 6 of tile 1 and gives 6.5 / 64 * 2 - 1, about -0.8.
            const Vector2 share = (Vector2(x % side, side - 1 - y) + 0.5f) / static_cast<float>(side);
            const Spot spot = painter(share * 2.0f - 1.0f, x / side);
            // Painters may go past 1, as a lit puff does; unclamped, the conversion to a byte
            // would go wrong.
            std::fill_n(picture.At(x, y), 3, static_cast<uint8_t>(Clamp01(spot.tone) * 255));
            picture.At(x, y)[3] = static_cast<uint8_t>(Clamp01(spot.cover) * 255);
        }
    return ToPng(picture);
}

}  // namespace

void WriteEffectPictures(Output& output) {
    output.Write("textures/puffs.png", Paint(Puff, 128, 4));
    output.Write("textures/drops.png", Paint(Drops, 128, 4));
    output.Write("textures/grit.png", Paint(Grit, 64, 4));
    output.Write("textures/spark.png", Paint(Spark, 32, 1));
    output.Write("textures/flames.png", Paint(Flame, 64, 4));
    output.Write("textures/beads.png", Paint(Bead, 64, 4));
    output.Write("textures/splats.png", Paint(Splat, 96, 4));
    output.Write("textures/dust.png", Paint(Dust, 512, 1));
    output.Write("textures/tread.png", Paint(Tread, 64, 1));
}

}  // namespace torvex::generator
