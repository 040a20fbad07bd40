// A region of a texture atlas. The build packs the atlases from content/ui.
#pragma once

#include "engine/render/texture.h"

namespace torvex {

class Sprite : public DataAsset {
    REGISTERED(Sprite)
public:
    static constexpr std::string_view kFolder = "sprites";
    static Shared<Sprite> FromFile(const std::string& path);
    // A picture of its own, such as one from the net.
    static Shared<Sprite> Of(Shared<Texture> picture, float pixelsPerUnit = 2);

    Asset<Texture> texture;
    Vector4 uv{0, 0, 1, 1};  // left, top, right and bottom of the drawing in the picture
    Vector2 size{0};         // units of the canvas
    Vector4 border{0};       // left, bottom, right and top: what keeps its size when the middle stretches
    // The colours at the corners of that middle, where it is plain or a gradient: lower left, lower right, upper left,
    // upper right. They are drawn far quicker than the picture.
    std::vector<Colour> middle;
};

}  // namespace torvex
