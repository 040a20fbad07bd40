#include "generator/pictures/picture.h"

#include <png.h>

#include "core/error.h"

namespace torvex::generator {
namespace {

// Strokes on a grid of 5 by 7 points: column and row of each point; a bar starts a new stroke.
const std::map<char, const char*> kLetters = {{'A', "0004264440|0242"},
                                              {'B', "00063645443303|3342413000"},
                                              {'C', "4536160501103041"},
                                              {'D', "00062644422000"},
                                              {'E', "40000646|0333"},
                                              {'F', "000646|0333"},
                                              {'G', "45361605011030414323"},
                                              {'H', "0006|4046|0343"},
                                              {'I', "2026"},
                                              {'J', "0110203136"},
                                              {'K', "0006|4603|1440"},
                                              {'L', "060040"},
                                              {'M', "0006234640"},
                                              {'N', "00064046"},
                                              {'O', "010516364541301001"},
                                              {'P', "00063645443303"},
                                              {'Q', "010516364541301001|2240"},
                                              {'R', "00063645443303|2340"},
                                              {'S', "453616050413334241301001"},
                                              {'T', "0646|2620"},
                                              {'U', "060110304146"},
                                              {'V', "062046"},
                                              {'W', "0610243046"},
                                              {'X', "0046|0640"},
                                              {'Y', "062346|2320"},
                                              {'Z', "06460040"},
                                              {'0', "010516364541301001"},
                                              {'1', "052620"},
                                              {'2', "05163645440040"},
                                              {'3', "0516364544334241301001|1333"},
                                              {'4', "30360242"},
                                              {'5', "460604344341301001"},
                                              {'6', "453616050110304142331302"},
                                              {'7', "064610"},
                                              {'8', "13040516364544331302011030414233"},
                                              {'9', "011030414536160504133344"},
                                              {'-', "1333"}};

float ToStroke(const Vector2& p, const Vector2& a, const Vector2& b) {
    Vector2 e = b - a, w = p - a;
    return glm::length(w - e * Clamp01(glm::dot(w, e) / std::max(glm::dot(e, e), 1e-6f)));
}

}  // namespace

std::vector<std::pair<Vector2, Vector2>> StrokesOf(char letter) {
    std::vector<std::pair<Vector2, Vector2>> strokes;
    const auto found = kLetters.find(char(std::toupper(letter)));
    if (found == kLetters.end()) return strokes;
    const auto point = [](const char* s) { return Vector2(s[0] - '0', s[1] - '0'); };
    for (const char* s = found->second; s[2]; s += s[2] == '|' ? 3 : 2)
        if (s[2] != '|') strokes.push_back({point(s), point(s + 2)});
    return strokes;
}

Picture::Picture(int w, int h, const Vector4& colour) : width(w), height(h), rgba(size_t(w) * h * 4) {
    for (size_t i = 0; i < rgba.size(); ++i) rgba[i] = uint8_t(Clamp01(colour[int(i % 4)]) * 255.0f + 0.5f);
}

template <class Distance>
void Picture::Fill(const Vector2& low, const Vector2& high, const Vector4& colour, Distance&& distance) {
    for (int y = std::max(0, int(low.y) - 1); y < std::min(height, int(high.y) + 2); ++y)
        for (int x = std::max(0, int(low.x) - 1); x < std::min(width, int(high.x) + 2); ++x) {
            float cover = Clamp01(0.5f - distance(Vector2(x + 0.5f, y + 0.5f))) * colour.w;
            uint8_t* pixel = &rgba[(size_t(y) * width + x) * 4];
            for (int c = 0; c < 3; ++c) pixel[c] = uint8_t(Lerp(pixel[c], colour[c] * 255.0f, cover) + 0.5f);
        }
}

std::string Picture::ToPng() const {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(width);
    image.height = png_uint_32(height);
    image.format = PNG_FORMAT_RGBA;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string bytes(size, 0);
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, rgba.data(), 0, nullptr))
        throw ContentError(std::string("a picture can't be written: ") + image.message);
    bytes.resize(size);
    return bytes;
}

void Picture::Write(const std::string& words, const Vector2& centre, float letter, float stroke,
                    const Vector4& colour) {
    float unit = letter / 6.0f, step = unit * 5.6f;
    Vector2 pen(centre.x - step * float(words.size()) * 0.5f + unit * 0.8f, centre.y + letter * 0.5f);
    for (char c : words) {
        std::vector<std::pair<Vector2, Vector2>> lines = StrokesOf(c);
        for (auto& [a, b] : lines) a = pen + a * Vector2(unit, -unit), b = pen + b * Vector2(unit, -unit);
        Fill(pen - Vector2(stroke, letter + stroke), pen + Vector2(unit * 4 + stroke, stroke), colour,
             [&](const Vector2& p) {
                 float near = 1e9f;
                 for (const auto& [a, b] : lines) near = std::min(near, ToStroke(p, a, b));
                 return near - stroke * 0.5f;
             });
        pen.x += step;
    }
}

Picture DecalSheet(const Description& shapes, int pixels) {
    Picture sheet(pixels, pixels);
    const float scale = float(pixels) / 6.144f, part = float(pixels) / 1024;
    for (const Description& s : shapes) {
        std::string area = s.Text("area", "side"), kind = s.Text("kind", "outline");
        int channel = int(s.Number("mask", 0));
        Vector4 ink(0.0f, 0.0f, 0.0f, 1.0f);
        if (channel >= 0) ink[channel] = 1.0f;  // a negative mask cuts a hole into what lies below
        for (int left = 0; left < 2; ++left) {
            if ((left && area != "side" && area != "left") || (!left && area == "left")) continue;
            // Metres on the car to pixels on the sheet.
            auto spot = [&](Vector2 p) {
                if (area == "top") return Vector2(512 * part + p.y * scale, 585 * part + p.x * scale);
                if (area == "front") return Vector2(256 * part - p.x * scale, 960 * part - p.y * scale);
                if (area == "rear") return Vector2(768 * part + p.x * scale, 960 * part - p.y * scale);
                return left ? Vector2(512 * part - p.x * scale, 210 * part - p.y * scale)
                            : Vector2(512 * part + p.x * scale, 420 * part - p.y * scale);
            };
            const Vector2 at = spot({s["at"].Number(0, 0), s["at"].Number(1, 0)});
            float size = s.Number("size", 0.3f) * scale;
            if (kind == "disc") {
                float ring = s.Number("ring", 0.0f) * scale;
                sheet.Fill(at - size, at + size, ink, [&](const Vector2& p) {
                    float d = glm::distance(p, at) - size;
                    return ring > 0.0f ? std::fabs(d + ring * 0.5f) - ring * 0.5f : d;
                });
            } else if (kind == "text") {
                sheet.Write(s.Text("text", ""), at, size, s.Number("stroke", 0.16f) * size, ink);
            } else {
                std::vector<Outline::Corner> corners;
                for (const Description& p : s["shape"])
                    corners.push_back({spot({p.Number(0), p.Number(1)}), p.Number(2, 0) * scale});
                Outline shape(corners);
                // Far away the outline only gives a rough distance, which is enough here.
                sheet.Fill(shape.Low(), shape.High(), ink,
                           [&](const Vector2& p) { return shape.Distance(p); });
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
    plate.Write(words, {256, 56}, 64.0f, 12.0f, Vector4(ink, 1.0f));
    return plate;
}

}  // namespace torvex::generator
