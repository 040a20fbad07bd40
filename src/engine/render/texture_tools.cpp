/*
 * Makes, crops and resizes pictures pixel by pixel in main memory, and writes them as TGA files.
 * Sources come in through Read as a copy, results are drawn on a canvas from Make32, which then
 * becomes a new texture or goes back into the old one by Replace. Canvas32 turns the rows round in
 * Get and Set, so the code that uses them can count from the bottom while Pixels starts at the
 * top.
 */
#include "engine/render/texture_tools.h"

#include "core/debug.h"
#include "core/files.h"
#include "engine/uikit/layout.h"

namespace torvex {
namespace {

// The picture with its rows from the bottom.
class Canvas32 {
public:
    explicit Canvas32(Pixels pixels) : m_pixels(std::move(pixels)) {}
    Canvas32(int width, int height) : m_pixels(width, height) {}

    int Width() const { return m_pixels.width; }
    int Height() const { return m_pixels.height; }
    Colour Get(int x, int y) const {
        // In a picture 4 pixels high, row 0 is the stored row 3.
        const uint8_t* const pixel = m_pixels.At(x, Height() - 1 - y);
        return {pixel[0] / 255.0f, pixel[1] / 255.0f, pixel[2] / 255.0f, pixel[3] / 255.0f};
    }
    void Set(int x, int y, const Colour& colour) {
        uint8_t* const pixel = m_pixels.At(x, Height() - 1 - y);
        const float channels[] = {colour.r, colour.g, colour.b, colour.a};
        // Adding a half rounds to the nearest byte: 0.5 becomes 127.5 + 0.5 = 128. Values outside
        // 0 to 1 are clamped first, since they wouldn't fit into a byte.
        for (int i = 0; i < 4; ++i) pixel[i] = static_cast<uint8_t>(Clamp01(channels[i]) * 255 + 0.5f);
    }
    // Moves the pixels out, as Take does, so the canvas is spent afterwards.
    Shared<Texture> ToTexture() { return Make<Texture>(std::move(m_pixels)); }
    Pixels Take() { return std::move(m_pixels); }

private:
    Pixels m_pixels;
};

Canvas32 Read(const Texture& texture) {
    // GetPixels loads colours that are still in the file. A render texture has a size but no bytes
    // here, which is how it is told apart.
    if (texture.GetPixels().rgba.empty() && texture.Width() > 0)
        throw Error("The pixels of a texture that cameras draw into can't be read");
    return Canvas32(texture.GetPixels());
}

Canvas32 Make32(int width, int height) {
    if (width <= 0 || height <= 0)
        throw RangeError(Format("A texture can't be {0} x {1} pixels", width, height));
    return {width, height};
}

// Pixels, with both ends.
struct Block {
    // Starts inside out, so that the first visible pixel sets all four sides. A right of -1 at the
    // end means that none was found.
    int left = std::numeric_limits<int>::max(), bottom = left, right = -1, top = -1;
    int Width() const { return right - left + 1; }
    int Height() const { return top - bottom + 1; }
};

// None, with a warning, when no pixel is visible.
std::optional<Block> FindVisible(const Canvas32& picture, int step,
                                 const std::function<bool(float alpha)>& isVisible) {
    Block block;
    // With a step of 4, columns 0, 4, 8 and so on are looked at. The sides of the block then lie
    // on such columns and rows, and visible pixels between them may stay outside.
    for (int y = 0; y < picture.Height(); y += step)
        for (int x = 0; x < picture.Width(); x += step) {
            if (!isVisible(picture.Get(x, y).a)) continue;
            block = {std::min(block.left, x), std::min(block.bottom, y), std::max(block.right, x),
                     std::max(block.top, y)};
        }
    if (block.right >= 0) return block;
    Debug::LogWarning("A texture of {0} x {1} pixels has no visible one, so nothing is left of it",
                      picture.Width(), picture.Height());
    return std::nullopt;
}

// Checks no bounds: the target needs room for the whole block from left and bottom on.
void Copy(const Canvas32& source, const Block& block, Canvas32& target, int left, int bottom) {
    for (int y = 0; y < block.Height(); ++y)
        for (int x = 0; x < block.Width(); ++x)
            target.Set(left + x, bottom + y, source.Get(block.left + x, block.bottom + y));
}

}  // namespace

// ---------------------------------------------------------------- new ones

Shared<Texture> CreateTexture::Plain(int width, int height, const Colour& colour) {
    return Bordered(width, height, colour, colour);
}

Shared<Texture> CreateTexture::Bordered(int width, int height, const Colour& centre, const Colour& border) {
    Canvas32 picture = Make32(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            // A picture of one or two pixels in width or height is all border.
            const bool isEdge = x == 0 || y == 0 || x == width - 1 || y == height - 1;
            picture.Set(x, y, isEdge ? border : centre);
        }
    return picture.ToTexture();
}

Shared<Texture> CreateTexture::Supersample(const Texture& source, int horizontal, int vertical) {
    const Canvas32 from = Read(source);
    // The division drops what doesn't fill a block: 10 columns in blocks of 4 give 2, and the last
    // two columns go unused. A source smaller than one block gives 0, and Make32 throws.
    Canvas32 to = Make32(from.Width() / std::max(horizontal, 1), from.Height() / std::max(vertical, 1));
    const float share = 1 / static_cast<float>(horizontal * vertical);
    for (int y = 0; y < to.Height(); ++y)
        for (int x = 0; x < to.Width(); ++x) {
            Colour sum{0, 0, 0, 0};
            for (int j = 0; j < vertical; ++j)
                for (int i = 0; i < horizontal; ++i) {
                    const Colour pixel = from.Get(x * horizontal + i, y * vertical + j);
                    sum = {sum.r + pixel.r, sum.g + pixel.g, sum.b + pixel.b, sum.a + pixel.a};
                }
            to.Set(x, y, {sum.r * share, sum.g * share, sum.b * share, sum.a * share});
        }
    const Shared<Texture> texture = to.ToTexture();
    // With repetition, blending at the rim would mix in colours from the opposite side.
    texture->m_repeats = false;
    return texture;
}

Shared<Texture> CreateTexture::AutoCrop(const Texture& source) {
    const Canvas32 from = Read(source);
    // The faintest alpha, 1 of 255, still counts as visible.
    const std::optional<Block> block = FindVisible(from, 1, [](float alpha) { return alpha > 0; });
    if (!block) return nullptr;
    Canvas32 to = Make32(block->Width(), block->Height());
    Copy(from, *block, to, 0, 0);
    return to.ToTexture();
}

Shared<Texture> CreateTexture::CropAndMaintainAspect(const Texture& source, const Vector2& padding,
                                                     int accuracy, float alphaThreshold, Alignment crop) {
    const Canvas32 from = Read(source);
    // A pixel exactly at the threshold counts, so a threshold of 0 keeps the whole picture.
    const auto isVisible = [&](float alpha) { return alpha >= alphaThreshold; };
    // A step of 0 would never get to the end of a row.
    const std::optional<Block> block = FindVisible(from, std::max(accuracy, 1), isVisible);
    if (!block) return nullptr;

    // The padding is the sum of both sides: 10 makes the picture 10 wider, and 5 of them lie on
    // the left.
    const int width = block->Width() + ToInt32(padding.x), height = block->Height() + ToInt32(padding.y);
    const float shape = static_cast<float>(width) / static_cast<float>(height),
                wanted = static_cast<float>(from.Width()) / static_cast<float>(from.Height());
    // Only one direction grows, and the block itself is never scaled. For a source of 200 x 100
    // the wanted shape is 2: a block of 50 x 50 has shape 1 and gets (2 / 1 - 1) * 50 = 50 more
    // columns, while one of 100 x 25 has shape 4 and gets (4 / 2 - 1) * 25 = 25 more rows. Both
    // end as 100 x 50.
    const int extraWidth = shape <= wanted ? ToInt32((wanted / shape - 1) * static_cast<float>(width)) : 0;
    const int extraHeight = shape > wanted ? ToInt32((shape / wanted - 1) * static_cast<float>(height)) : 0;

    // Reads the value as a place in a grid of three by three, counted from the top left. Value 0
    // gives column 0 and row 2 from the bottom, so all extra rows go below the block. Value 5
    // gives column 2 and row 1: all extra columns go to its left, and half of the extra rows below
    // it.
    const int column = static_cast<int>(crop) % 3, rowFromBottom = 2 - static_cast<int>(crop) / 3;
    Canvas32 to = Make32(width + extraWidth, height + extraHeight);
    Copy(from, *block, to, ToInt32(padding.x / 2) + extraWidth * column / 2,
         ToInt32(padding.y / 2) + extraHeight * rowFromBottom / 2);
    return to.ToTexture();
}

// ---------------------------------------------------------------- other sizes

Colour ResizeTexture::ColorLerpUnclamped(const Colour& from, const Colour& to, float value) {
    // A value outside 0 to 1 goes on past the two colours; Canvas32::Set clamps what is stored.
    return {from.r + (to.r - from.r) * value, from.g + (to.g - from.g) * value,
            from.b + (to.b - from.b) * value, from.a + (to.a - from.a) * value};
}

// Each new pixel takes one old pixel, without blending. From 4 to 8 columns, column 5 reads 5 * 4
// / 8 = 2. The division rounds down, so the last one stays inside the source.
void ResizeTexture::Point(Texture& texture, int newWidth, int newHeight) {
    const Canvas32 from = Read(texture);
    Canvas32 to = Make32(newWidth, newHeight);
    for (int y = 0; y < newHeight; ++y)
        for (int x = 0; x < newWidth; ++x)
            to.Set(x, y, from.Get(x * from.Width() / newWidth, y * from.Height() / newHeight));
    texture.Replace(to.Take());
}

void ResizeTexture::Bilinear(Texture& texture, int newWidth, int newHeight) {
    const Canvas32 from = Read(texture);
    Canvas32 to = Make32(newWidth, newHeight);
    // From 4 to 6 columns the ratio is 3 / 6 = 0.5, and new column 4 lies on old column 2.
    const float ratioX = static_cast<float>(from.Width() - 1) / static_cast<float>(newWidth),
                ratioY = static_cast<float>(from.Height() - 1) / static_cast<float>(newHeight);
    for (int y = 0; y < newHeight; ++y) {
        const float fromY = static_cast<float>(y) * ratioY;
        const int low = ToInt32(fromY), high = std::min(low + 1, from.Height() - 1);
        for (int x = 0; x < newWidth; ++x) {
            const float fromX = static_cast<float>(x) * ratioX;
            // At the last column the neighbour would lie outside, so the edge is used twice. A
            // source one pixel wide has no other.
            const int left = ToInt32(fromX), right = std::min(left + 1, from.Width() - 1);
            const float across = fromX - static_cast<float>(left), up = fromY - static_cast<float>(low);
            // Blends along the lower and the upper row first, then between the two results.
            to.Set(x, y,
                   ColorLerpUnclamped(ColorLerpUnclamped(from.Get(left, low), from.Get(right, low), across),
                                      ColorLerpUnclamped(from.Get(left, high), from.Get(right, high), across),
                                      up));
        }
    }
    // Everyone who holds this texture sees the new size, and its m_gpu is dropped.
    texture.Replace(to.Take());
}

// ---------------------------------------------------------------- files

bool TgaEncoder::SaveToTGA(const Texture& texture, const std::string& path) {
    // Also refuses a render texture, before its missing bytes are touched below.
    const Canvas32 picture = Read(texture);
    const int width = picture.Width(), height = picture.Height();
    if (width > 0xffff || height > 0xffff) {
        Debug::LogError("{0}: a TGA file can't hold {1} x {2} pixels, only 65535 on each side", path, width,
                        height);
        return false;
    }
    // The header stores each side in two bytes, the low one first: 300 is 44 and 1, as 44 + 1 *
    // 256 = 300.
    const auto low = [](int number) { return static_cast<char>(number & 255); };
    const auto high = [](int number) { return static_cast<char>(number >> 8); };
    // The bytes not set below stay zero: no identification text, no colour map, origin at 0.
    std::string bytes(18, '\0');
    bytes[2] = 2;  // true colour, uncompressed
    bytes[12] = low(width);
    bytes[13] = high(width);
    bytes[14] = low(height);
    bytes[15] = high(height);
    bytes[16] = 32;  // bits a pixel
    bytes[17] = 8;   // of them for alpha; the first row is the lowest
    // Pixels keeps the lowest row last, and the file has to begin with it, as byte 17 says.
    for (int y = height - 1; y >= 0; --y)
        for (int x = 0; x < width; ++x) {
            const uint8_t* const pixel = texture.GetPixels().At(x, y);
            // TGA wants blue, green, red, alpha, while the pixels hold red first.
            for (const int channel : {2, 1, 0, 3}) bytes += static_cast<char>(pixel[channel]);
        }
    return ReplaceFile(path, bytes);
}

}  // namespace torvex
