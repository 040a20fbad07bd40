// Shows a sprite, or a plain colour without one.
#pragma once

#include "engine/uikit/graphic.h"
#include "engine/uikit/sprite.h"

namespace torvex {

class Image : public Graphic {
    REGISTERED(Image)
public:
    // Plain stretches the sprite; one with borders keeps its corners. Tiled repeats it. The others show a share
    // of it: Radial clockwise from the top, Horizontal from the left, Vertical from below.
    NESTED_ENUM(Type, uint8_t, Plain, Tiled, Radial, Horizontal, Vertical)

    Shared<Sprite> GetSprite() const { return m_sprite.Get(); }
    void SetSprite(const std::string& name);
    void SetSprite(Shared<Sprite> sprite);
    void SetSprite(const Asset<Sprite>& sprite);
    const Asset<Sprite>& SpriteAsset() const { return m_sprite; }  // not loaded yet, maybe
    void SetType(Type type);
    float Fill() const { return m_fill; }
    void SetFill(float share);

    Vector2 PreferredSize(const Vector2& extent) override;
    void Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) override;

protected:
    // Of a sprite with borders: column by column from the left, each from the bottom up.
    virtual bool DrawsSlice(int /*index*/) const { return true; }

    Asset<Sprite> m_sprite;
    Type m_type = Type::Plain;
    float m_fill = 1;
    bool m_reverseFill = false;     // fills from the other side
    bool m_preserveAspect = false;  // stays as wide for its height as it was drawn
    bool m_cropToFill = false;      // stays so too, and fills its place all the same: what is too much is cut
    bool m_fillCentre = true;       // of a sprite with borders
    float m_borderScale = 1;        // how large the borders are shown

private:
    void DrawFramed(UiMesh& mesh, const Box& area, const Sprite& sprite, uint32_t colour) const;
    void DrawTiled(UiMesh& mesh, const Box& area, const Sprite& sprite, uint32_t colour) const;
    void DrawRadial(UiMesh& mesh, const Box& area, const Sprite& sprite, uint32_t colour) const;
    Box FilledArea() const;  // all of it for what is no bar
    void DrawFilled(UiMesh& mesh, Box area, const Sprite& sprite, uint32_t colour) const;
};

// Shows a whole texture: a photo, or what a camera draws.
class RawImage : public Graphic {
    REGISTERED(RawImage)
public:
    Shared<Texture> GetTexture() const { return m_texture.Get(); }
    void SetTexture(Shared<Texture> texture);
    Vector4 m_uv{0, 0, 1, 1};  // left, top, right, bottom

    Vector2 PreferredSize(const Vector2& extent) override;
    void Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) override;

protected:
    Asset<Texture> m_texture;
};

}  // namespace torvex
