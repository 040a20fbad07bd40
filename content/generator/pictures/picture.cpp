/*
 * Draws flat shapes and lettering into an RGBA picture held in memory and packs it as PNG. Drawing
 * comes down to Fill, which asks a function for the distance from each pixel to a shape; Write
 * feeds it glyphs, DecalSheet discs, outlines and text placed on the sheet, and NumberPlate a
 * frame. Later shapes cover earlier ones, so the order of the calls shows in the result.
 */
#include "generator/pictures/picture.h"

#include <png.h>

#include "core/error.h"
#include "generator/forms/glyph.h"

namespace torvex::generator {

Picture::Picture(int w, int h, const Vector4& colour) : width(w), height(h), rgba(size_t(w) * h * 4) {
    for (size_t i = 0; i < rgba.size(); ++i) rgba[i] = uint8_t(Clamp01(colour[int(i % 4)]) * 255.0f + 0.5f);
}

// The body stands here and not in the header, so calls with a distance function of their own have
// to be in this source file too.
template <class Distance>
void Picture::Fill(const Vector2& low, const Vector2& high, const Vector4& colour, Distance&& distance) {
    for (int y = std::max(0, int(low.y) - 1); y < std::min(height, int(high.y) + 2); ++y)
        for (int x = std::max(0, int(low.x) - 1); x < std::min(width, int(high.x) + 2); ++x) {
            // Distances must be in pixels: -0.5 at the pixel's centre covers it fully, 0 by half,
            // 0.5 not at all. The box is a pixel wider on each side to hold this soft edge.
            float cover = Clamp01(0.5f - distance(Vector2(x + 0.5f, y + 0.5f))) * colour.w;
            uint8_t* pixel = &rgba[(size_t(y) * width + x) * 4];
            // Alpha is left as the constructor set it; the colour's own alpha just weakens the
            // cover.
            for (int c = 0; c < 3; ++c) pixel[c] = uint8_t(Lerp(pixel[c], colour[c] * 255.0f, cover) + 0.5f);
        }
}

std::string Picture::ToPng() const {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(width);
    image.height = png_uint_32(height);
    image.format = PNG_FORMAT_RGBA;
    // An upper bound for the buffer. Writing puts the true length into size, and the string is cut
    // to that afterwards.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string bytes(size, 0);
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, rgba.data(), 0, nullptr))
        throw ContentError(std::string("a picture can't be written: ") + image.message);
    bytes.resize(size);
    return bytes;
}

void Picture::Write(const std::string& words, const Vector2& centre, float high, float widest,
                    const Vector4& colour) {
    std::vector<Glyph> glyphs;
    float wide = 0;
    for (const char letter : words)
        wide += glyphs.emplace_back(Glyph::Of(char(std::toupper(letter)), 6)).advance;
    // Glyphs have y upwards, the picture downwards, hence the minus. On a plate, words 8 units
    // wide get min(66, 460 / 8) = 57.5 across and keep their height of 66.
    const Vector2 scale(std::min(high, widest / wide), -high);
    // The pen starts at the left end of the baseline, half a capital's height below the centre.
    Vector2 pen = centre - Vector2(wide, 1) * scale * 0.5f;
    for (const Glyph& glyph : glyphs) {
        Fill(pen - Vector2(0, high * 1.1f), pen + Vector2(glyph.advance * scale.x, high * 0.3f), colour,
             [&](const Vector2& p) { return glyph.Distance((p - pen) / scale) * scale.x; });
        pen.x += glyph.advance * scale.x;
    }
}

Picture DecalSheet(const Description& shapes, int pixels, float lift) {
    Picture sheet(pixels, pixels);
    // Pixels per metre, and the factor for positions below, which are written for a sheet of 1024
    // pixels.
    const float scale = float(pixels) / 6.144f, part = float(pixels) / 1024;
    for (const Description& s : shapes) {
        std::string area = s.Text("area", "side"), kind = s.Text("kind", "outline");
        int channel = int(s.Number("mask", 0));
        Vector4 ink(0.0f, 0.0f, 0.0f, 1.0f);
        if (channel >= 0) ink[channel] = 1.0f;  // a negative mask cuts a hole into what lies below
        for (int left = 0; left < 2; ++left) {
            // "side" passes both times, "left" just the second time and the other areas just the
            // first.
            if ((left && area != "side" && area != "left") || (!left && area == "left")) continue;
            // Metres on the car to pixels on the sheet.
            auto spot = [&](Vector2 p) {
                if (area == "top") return Vector2(512 * part + p.y * scale, 585 * part + p.x * scale);
                // Height counts from the lift, except on the top, which has none. At 1024 pixels
                // 1.25 m are 208 rows, so the right side fills rows 212 to 420 and stays clear of
                // the left one, which ends at 210.
                p.y -= lift;
                if (area == "front") return Vector2(256 * part - p.x * scale, 960 * part - p.y * scale);
                if (area == "rear") return Vector2(768 * part + p.x * scale, 960 * part - p.y * scale);
                // The left side runs the other way along x. Text passes only its centre through
                // here, so its letters are not mirrored.
                return left ? Vector2(512 * part - p.x * scale, 210 * part - p.y * scale)
                            : Vector2(512 * part + p.x * scale, 420 * part - p.y * scale);
            };
            const Vector2 at = spot({s["at"].Number(0, 0), s["at"].Number(1, 0)});
            float size = s.Number("size", 0.3f) * scale;
            if (kind == "disc") {
                float ring = s.Number("ring", 0.0f) * scale;
                sheet.Fill(at - size, at + size, ink, [&](const Vector2& p) {
                    float d = glm::distance(p, at) - size;
                    // A ring lies inside the disc's edge: the result is negative for d between
                    // -ring and 0.
                    return ring > 0.0f ? std::fabs(d + ring * 0.5f) - ring * 0.5f : d;
                });
            } else if (kind == "text") {
                const std::string text = s.Text("text", "");
                sheet.Write(text, at, size, 0.78f * size * float(text.size()), ink);
            } else {
                std::vector<Outline::Corner> corners;
                for (const Description& p : s["shape"])
                    corners.push_back({spot({p.Number(0), p.Number(1)}), p.Number(2, 0) * scale});
                Outline shape(corners);
                // A side or an end of the car has the sheet from the ground to 1.25 m; the next parts begin there.
                const float ground = spot({0, lift}).y, ceiling = spot({0, lift + 1.25f}).y;
                // Outside its box the outline only tells the distance to that.
                sheet.Fill(shape.Low(), shape.High(), ink, [&](const Vector2& p) {
                    const Vector2 inside = glm::clamp(p, shape.Low(), shape.High());
                    const float distance = shape.Distance(inside) + glm::distance(p, inside);
                    // The largest of the distances keeps what lies inside all the borders, so an
                    // outline can't run into the next part of the sheet.
                    return area == "top" ? distance : std::max({distance, p.y - ground, ceiling - p.y});
                });
            }
        }
    }
    return sheet;
}

Picture NumberPlate(const std::string& words, const Vector3& ground, const Vector3& ink) {
    Picture plate(512, 112, Vector4(ground, 1.0f));
    auto frame = [](const Vector2& p) { return std::min({p.x, p.y, 512.0f - p.x, 112.0f - p.y}) - 7.0f; };
    plate.Fill({0, 0}, {512, 112}, Vector4(ink, 1.0f),
               [&](const Vector2& p) { return std::fabs(frame(p)) - 2.5f; });
    plate.Write(words, {256, 56}, 66.0f, 460.0f, Vector4(ink, 1.0f));
    return plate;
}

}  // namespace torvex::generator
