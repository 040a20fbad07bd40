// Textures made and changed by program. Rows count from the bottom, colours are those of the pixels.
#pragma once

#include "engine/render/texture.h"

namespace torvex {

enum class Alignment : uint8_t;

struct CreateTexture {
    static Shared<Texture> Plain(int width, int height, const Colour& colour);
    // The outermost pixels have a colour of their own.
    static Shared<Texture> Bordered(int width, int height, const Colour& centre, const Colour& border);
    // A smaller one, in which each pixel is the average of a block.
    static Shared<Texture> Supersample(const Texture& source, int horizontal, int vertical);

    // The part that can be seen. None, with a warning, when there is none.
    static Shared<Texture> AutoCrop(const Texture& source);
    // The same with room around it, and made wider or higher until it has the shape of the source. Only each pixel that
    // accuracy allows is looked at, and those fainter than the threshold don't count.
    static Shared<Texture> CropAndMaintainAspect(const Texture& source, const Vector2& padding, int accuracy,
                                                 float alphaThreshold, Alignment crop);
};

// Changes the size of a texture in place.
struct ResizeTexture {
    static void Point(Texture& texture, int newWidth, int newHeight);
    static void Bilinear(Texture& texture, int newWidth, int newHeight);
    static Colour ColorLerpUnclamped(const Colour& from, const Colour& to, float value);
};

struct TgaEncoder {
    // An uncompressed file with 32 bits a pixel. False, with a line in the log, when it can't be written.
    static bool SaveToTGA(const Texture& texture, const std::string& path);
};

}  // namespace torvex
