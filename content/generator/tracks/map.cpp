/*
 * Draws a track's road as a thick, rimmed line on a transparent picture and writes it with the
 * sprite that shows it. The road is sampled into points, Fit turns and scales them to pixels, and
 * Dab stamps a soft disc on each, so that the line is nothing but overlapping discs. Later dabs
 * cover earlier ones, which is why the order of the passes matters.
 */
#include "generator/tracks/map.h"

#include "generator/pictures/picture.h"

namespace torvex::generator {
namespace {

constexpr int kWide = 720, kHigh = 360, kMargin = 26;  // pixels, two for each unit of the canvas
constexpr float kLine = 6.5f, kRim = 4.5f;
const Vector3 kInk(0.09f, 0.08f, 0.06f), kBone(0.95f, 0.93f, 0.89f), kOrange(1, 0.35f, 0.21f);

// The road as pixels, turned so that it is as large as can be.
std::vector<Vector2> Fit(const std::vector<Vector2>& road) {
    std::vector<Vector2> best;
    float largest = 0;
    for (int degrees = 0; degrees < 180; degrees += 5) {
        const float c = std::cos(Radians(float(degrees))), s = std::sin(Radians(float(degrees)));
        std::vector<Vector2> turned;
        Vector2 low(1e9f), high(-1e9f);
        for (const Vector2& p : road) {
            turned.push_back({p.x * c + p.y * s, p.x * s - p.y * c});
            low = glm::min(low, turned.back()), high = glm::max(high, turned.back());
        }
        // The 1 added keeps a straight road, whose box has no height, from a division by zero. A
        // box of 1000 by 400 m gives 668 / 1001 and 308 / 401; the smaller, 0.667, fits both ways.
        const Vector2 scales = (Vector2(kWide, kHigh) - 2.0f * kMargin) / (high - low + 1.0f);
        const float scale = std::min(scales.x, scales.y);
        if (scale <= largest) continue;
        largest = scale;
        for (Vector2& p : turned) p = (p - (low + high) / 2.0f) * scale + Vector2(kWide, kHigh) / 2.0f;
        best = turned;
    }
    return best;
}

// The picture's bounds aren't checked here: Fit's margin of 26 has to hold the widest disc, 13 +
// 4.5 pixels, and its soft edge.
void Dab(Picture& picture, const Vector2& at, float radius, const Vector3& colour) {
    for (int y = int(at.y - radius) - 1; y <= int(at.y + radius) + 1; ++y)
        for (int x = int(at.x - radius) - 1; x <= int(at.x + radius) + 1; ++x) {
            const float cover = Clamp01(radius + 0.5f - glm::distance(at, Vector2(x, y) + 0.5f));
            uint8_t* pixel = &picture.rgba[size_t(y * kWide + x) * 4];
            for (int c = 0; c < 3; ++c) pixel[c] = uint8_t(Lerp(pixel[c], colour[c] * 255, cover) + 0.5f);
            // The larger alpha stays, so the soft edge of one disc can't thin out another.
            pixel[3] = std::max(pixel[3], uint8_t(cover * 255));
        }
}

}  // namespace

void WriteMap(Output& output, const Layout& layout, const RoadLine& road) {
    // A closed road is drawn for one whole lap, so At is asked for distances beyond its length.
    const float from = layout.isClosed ? layout.start + 30 : layout.start;
    const float to = layout.isClosed ? from + road.Length() : layout.finish;
    std::vector<Vector2> points;
    for (float at = from; at < to; at += RoadLine::kStep)
        points.push_back({road.At(at).at.x, road.At(at).at.z});
    points = Fit(points);

    Picture picture(kWide, kHigh, Vector4(kInk, 0));
    // All rims come first, or each new rim would cover the line beside it.
    for (const Vector2& p : points) Dab(picture, p, kLine + kRim, kInk);
    for (const Vector2& p : points) Dab(picture, p, kLine, kBone);
    for (const auto& [p, colour] : {std::pair(points.front(), kBone), std::pair(points.back(), kOrange)}) {
        Dab(picture, p, 2 * kLine + kRim, kInk);
        Dab(picture, p, 2 * kLine, colour);
    }
    const std::string name = "track_" + layout.name;
    output.Write("textures/" + name + ".png", picture.ToPng());
    output.Write("sprites/" + name + ".yaml",
                 "Sprite:\n  texture: " + name + "\n  uv: [0, 0, 1, 1]\n  size: [" +
                     std::to_string(kWide / 2) + ", " + std::to_string(kHigh / 2) + "]\n");
}

}  // namespace torvex::generator
