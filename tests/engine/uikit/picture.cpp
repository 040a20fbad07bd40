/*
 * Draws the UI on the processor and returns it as an image. PictureOfUi sets the size of the
 * display, lays the canvases out and takes the drawings from DrawUi in order; Sheet::Fill then
 * finds the samples that a triangle covers, Shade gives their colours, and these are blended over
 * what is there, so later triangles cover earlier ones. Averaging the samples of a pixel at the
 * end softens the edges. In the UI y runs up, but rows of samples and of the result run down from
 * the top.
 */
#include "engine/uikit/picture.h"

#include "engine/app/display.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/glyph_atlas.h"

namespace torvex {
namespace {

constexpr int kSamples = 2;  // a pixel, along each side

// Between the four nearest pixels; alpha isn't multiplied in.
Vector4 Sample(const Pixels& picture, const Vector2& uv) {
    // Pixel centres lie at halves: in a picture 4 wide, u = 0.5 becomes 1.5, midway between pixels
    // 1 and 2. At a border the missing neighbour is replaced by the border pixel.
    const Vector2 at = uv * Vector2(picture.width, picture.height) - Vector2(0.5f);
    const Vector2 low = glm::floor(at), part = at - low;
    const auto pixel = [&](int dx, int dy) {
        const uint8_t* p = picture.At(std::clamp(int(low.x) + dx, 0, picture.width - 1),
                                      std::clamp(int(low.y) + dy, 0, picture.height - 1));
        return Vector4(p[0], p[1], p[2], p[3]) / 255.0f;
    };
    return glm::mix(glm::mix(pixel(0, 0), pixel(1, 0), part.x), glm::mix(pixel(0, 1), pixel(1, 1), part.x),
                    part.y);
}

float SampleCover(const Vector2& uv) {
    const Vector2 at = uv * float(GlyphAtlas::kSide) - Vector2(0.5f);
    const Vector2 low = glm::floor(at), part = at - low;
    const auto pixel = [&](int dx, int dy) {
        const int x = std::clamp(int(low.x) + dx, 0, GlyphAtlas::kSide - 1);
        const int y = std::clamp(int(low.y) + dy, 0, GlyphAtlas::kSide - 1);
        return float(GlyphAtlas::Cover()[size_t(y) * GlyphAtlas::kSide + size_t(x)]) / 255.0f;
    };
    return Lerp(Lerp(pixel(0, 0), pixel(1, 0), part.x), Lerp(pixel(0, 1), pixel(1, 1), part.x), part.y);
}

// 1 inside of a rectangle with round corners, 0 outside.
float Inside(const Vector2& point, const UiVertex& vertex) {
    const Vector2 low(vertex.clip), high(vertex.clip.z, vertex.clip.w);
    // How far the point is beyond the rectangle shrunk by the radius, on each axis. With a clip
    // from 0 to 100 and a radius of 10, (98, 98) gives 8 and 8, a length of 11.3, and is outside;
    // (98, 50) gives a length of 8 and is inside.
    const Vector2 away = glm::max(low - point, point - high) + Vector2(vertex.clipRadius);
    const float distance = glm::length(glm::max(away, Vector2(0))) + std::min(std::max(away.x, away.y), 0.0f);
    return distance - vertex.clipRadius <= 0 ? 1 : 0;
}

// Red is in the lowest byte and alpha in the highest.
Vector4 Unpacked(uint32_t c) { return Vector4(c & 255, c >> 8 & 255, c >> 16 & 255, c >> 24) / 255.0f; }

Vector4 Shade(const UiBatch& run, const UiVertex& vertex, const Vector2& position, const Vector2& uv,
              Vector4 colour) {
    if (vertex.isGlyph > 0.5f)
        colour.w *= SampleCover(uv);
    else if (run.picture && !run.picture->GetPixels().rgba.empty())  // cameras fill theirs elsewhere
        colour *= Sample(run.picture->GetPixels(), uv);
    colour.w *= Inside(position, vertex);
    if (run.mask) {
        const Vector2 share = run.toMask.Point(position);
        const bool isIn = share.x >= 0 && share.y >= 0 && share.x <= 1 && share.y <= 1;
        // The bottom of the mask, share.y = 0, takes maskUv.w, because y runs up and picture rows
        // run down.
        const Vector2 at{Lerp(run.maskUv.x, run.maskUv.z, share.x),
                         Lerp(run.maskUv.w, run.maskUv.y, share.y)};
        colour.w *= isIn ? Sample(run.mask->GetPixels(), at).w : 0;
    }
    return colour;
}

// The width and height count samples, not pixels. The colours lie row by row from the top and must
// be allocated before Fill is called.
struct Sheet {
    int width, height;
    std::vector<Vector3> colours;

    void Fill(const UiBatch& run, const UiDrawing& drawing, const uint32_t* indices) {
        std::array<const UiVertex*, 3> v;
        std::array<Vector2, 3> p;  // in samples, from the top
        for (size_t i = 0; i < 3; ++i) {
            v[i] = &drawing.vertices[indices[i]];
            const Vector2 pixel(drawing.toWorld * Vector4(v[i]->position, 0, 1));
            p[i] = Vector2(pixel.x, float(height / kSamples) - pixel.y) * float(kSamples);
        }
        // Twice the area, with a sign for the winding. Shares are divided by it, so both windings
        // give positive shares inside, and a flat triangle has to be left out before that.
        const float area = (p[1].x - p[0].x) * (p[2].y - p[0].y) - (p[2].x - p[0].x) * (p[1].y - p[0].y);
        if (area == 0) return;
        const Vector2 low = glm::floor(glm::min(glm::min(p[0], p[1]), p[2]));
        const Vector2 high = glm::ceil(glm::max(glm::max(p[0], p[1]), p[2]));
        for (int y = std::max(int(low.y), 0); y < std::min(int(high.y), height); ++y)
            for (int x = std::max(int(low.x), 0); x < std::min(int(high.x), width); ++x) {
                const Vector2 at(float(x) + 0.5f, float(y) + 0.5f);
                std::array<float, 3> share;
                bool isInside = true;
                for (size_t i = 0; i < 3; ++i) {
                    const Vector2 &a = p[(i + 1) % 3], &b = p[(i + 2) % 3];
                    share[i] = ((a.x - at.x) * (b.y - at.y) - (b.x - at.x) * (a.y - at.y)) / area;
                    // A sample on the edge between two triangles belongs to one of them.
                    const bool isTopLeft = area > 0 ? a.y > b.y || (a.y == b.y && a.x < b.x)
                                                    : a.y < b.y || (a.y == b.y && a.x > b.x);
                    // Without this rule the diagonal of a half-transparent quad could be blended
                    // twice, or not at all.
                    isInside &= share[i] > 0 || (share[i] == 0 && isTopLeft);
                }
                if (!isInside) continue;
                Vector2 position(0), uv(0);
                Vector4 tint(0);
                for (size_t i = 0; i < 3; ++i) {
                    position += v[i]->position * share[i];
                    uv += v[i]->uv * share[i];
                    tint += Unpacked(v[i]->colour) * share[i];
                }
                // Clip, radius and isGlyph come from the first corner alone, so a triangle must
                // have the same ones at all three.
                const Vector4 colour = Shade(run, *v[0], position, uv, tint);
                Vector3& under = colours[size_t(y) * size_t(width) + size_t(x)];
                under = glm::mix(under, Vector3(colour), Clamp01(colour.w));
            }
    }
};

}  // namespace

Pixels PictureOfUi(int width, int height, const Colour& background) {
    Display::Simulate({width, height});
    // The layout has to follow the new size before DrawUi collects the triangles.
    Canvas::LayoutNow();
    Sheet sheet{width * kSamples, height * kSamples, {}};
    sheet.colours.assign(size_t(sheet.width) * size_t(sheet.height),
                         {background.r, background.g, background.b});
    for (const UiDrawing* drawing : DrawUi())
        for (const UiBatch& run : drawing->runs)
            for (uint32_t i = 0; i + 2 < run.count; i += 3)
                sheet.Fill(run, *drawing, &drawing->indices[run.first + i]);

    Pixels picture(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            Vector3 sum(0);
            for (int s = 0; s < kSamples * kSamples; ++s)
                sum += sheet.colours[size_t(y * kSamples + s / kSamples) * size_t(sheet.width) +
                                     size_t(x * kSamples + s % kSamples)];
            // Two white samples of four on black give 0.5 * 255 = 127.5, which is rounded to 128.
            for (int c = 0; c < 3; ++c)
                picture.At(x, y)[c] =
                    static_cast<uint8_t>(std::lround(Clamp01(sum[c] / (kSamples * kSamples)) * 255));
            picture.At(x, y)[3] = 255;
        }
    return picture;
}

}  // namespace torvex
