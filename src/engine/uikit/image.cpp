/*
 * Turns sprites and textures into triangles for the UI. Image::Draw first settles what there is to
 * show: a plain colour, nothing, or a sprite whose texture may still have to be read in the
 * background, after which Redraw brings it back here. Then the type picks one of the drawing
 * methods, which cut the place into boxes or triangles and get the matching texture coordinates
 * from PartOf. Shares of a sprite run from 0 to 1 with y up, while the texture's y runs down.
 */
#include "engine/uikit/image.h"

#include "engine/render/renderer.h"
#include "engine/resource/loaded.h"

namespace torvex {
namespace {

// A part of the sprite: shares from the lower left corner to the upper right one.
Vector4 PartOf(const Sprite& sprite, const Box& share) {
    // The uv holds left, top, right, bottom, so the y shares are swapped. For a uv of 0, 0, 1,
    // 0.5, the lower half of the sprite goes from 0.25 at its top to 0.5 at its bottom.
    const Vector4& uv = sprite.uv;
    return {Lerp(uv.x, uv.z, share.low.x), Lerp(uv.w, uv.y, share.high.y), Lerp(uv.x, uv.z, share.high.x),
            Lerp(uv.w, uv.y, share.low.y)};
}

// The largest box of the size's shape inside the area, centred. A 50 by 50 picture in 200 by 100
// could grow 4 times across but 2 times up; the smaller one counts, which gives 100 by 100.
Box KeepShape(const Box& area, const Vector2& size) {
    const Vector2 fit = area.Size() / glm::max(size, Vector2(1e-3f));
    const Vector2 half = size * std::min(fit.x, fit.y) * 0.5f;
    return {area.Centre() - half, area.Centre() + half};
}

// The share of a picture that is seen when it fills the area in its own shape.
Box ShareWithin(const Box& area, const Vector2& size) {
    // Here the larger factor counts. A 50 by 50 picture in 200 by 100 has factors 4 and 2, so all
    // of its width is seen, and its height from 0.25 to 0.75.
    const Vector2 fit = area.Size() / glm::max(size, Vector2(1e-3f));
    const Vector2 half = fit / std::max({fit.x, fit.y, 1e-3f}) * 0.5f;
    return {Vector2(0.5f) - half, Vector2(0.5f) + half};
}

// An atlas takes longer than a frame to read. The image appears when it is there.
bool IsTextureMissing(const Sprite& sprite) {
    // Without a renderer, or without a file to read, there is nothing to wait for, and Draw goes
    // on.
    const std::string& name = sprite.texture.Name();
    return Renderer::IsRunning() && !IsLoaded(Texture::kFolder, name) &&
           !Resources::PathOf(Texture::kFolder, name).empty();
}
// The callback keeps the sprite alive while its texture is read. The image may be gone by then,
// hence the check.
void ReadTexture(const Shared<Sprite>& sprite, const Ref<Image>& image) {
    Resources::LoadInBackground<Texture>(sprite->texture.Name(), [sprite, image](const Shared<Resource>&) {
        sprite->texture.Get();  // holds it
        if (image) image->Redraw();
    });
}

}  // namespace

DESCRIBE(Image, Graphic) {
    FIELDS(m_sprite, m_type, m_fill, m_reverseFill, m_preserveAspect, m_cropToFill, m_fillCentre,
           m_borderScale);
}
DESCRIBE(RawImage, Graphic) { FIELDS(m_texture, m_uv); }

void Image::SetSprite(const std::string& name) {
    if (m_sprite.Name() == name) return;
    m_sprite.SetName(name);
    Redraw();
}
void Image::SetSprite(Shared<Sprite> sprite) {
    m_sprite = Asset<Sprite>(std::move(sprite));
    Redraw();
}
void Image::SetSprite(const Asset<Sprite>& sprite) {
    if (m_sprite == sprite) return;
    m_sprite = sprite;
    Redraw();
}
void Image::SetType(Type type) {
    m_type = type;
    Redraw();
}
void Image::SetFill(float share) {
    if (m_fill == share) return;
    m_fill = share;
    Redraw();
}

Vector2 Image::PreferredSize(const Vector2&) { return m_sprite ? m_sprite->size : Vector2(0); }

void Image::Draw(UiMesh& mesh, const Box& area, const UiPixels&) {
    const uint32_t colour = PackColour(m_tint);
    // A sprite can be set without a name, so both are looked at. The plain box follows the fill
    // too, so bars work without a picture.
    if (m_sprite.Name().empty() && !m_sprite) {
        const Box share = FilledArea();
        return mesh.AddPlainBox({area.At(share.low), area.At(share.high)}, colour);
    }
    if (!m_sprite) return;  // the log names it
    const Sprite& sprite = *m_sprite;
    if (IsTextureMissing(sprite)) return ReadTexture(m_sprite.Get(), this);
    mesh.picture = sprite.texture.Get();
    const Box place = m_preserveAspect ? KeepShape(area, sprite.size) : area;
    switch (m_type) {
        case Type::Plain:
            // Cropping goes before borders and uses the whole area, whatever m_preserveAspect
            // says.
            if (m_cropToFill)
                return mesh.AddBox(area, PartOf(sprite, ShareWithin(area, sprite.size)), colour);
            if (sprite.border == Vector4(0)) return mesh.AddBox(place, sprite.uv, colour);
            return DrawFramed(mesh, place, sprite, colour);
        case Type::Tiled: return DrawTiled(mesh, place, sprite, colour);
        case Type::Radial: return DrawRadial(mesh, place, sprite, colour);
        case Type::Horizontal:
        case Type::Vertical: return DrawFilled(mesh, place, sprite, colour);
    }
}

// Nine parts: the corners keep their size, unless the place is too small for them.
void Image::DrawFramed(UiMesh& mesh, const Box& area, const Sprite& sprite, uint32_t colour) const {
    // For each axis the four lines between the parts: place in the area, share in the sprite. A
    // border of 20 on a sprite 100 wide gives the shares 0, 0.2, 0.8 and 1.
    std::array<std::array<float, 4>, 2> place, share;
    for (int axis = 0; axis < 2; ++axis) {
        const float length = area.Size()[axis], drawn = std::max(sprite.size[axis], 1e-3f);
        const float low = sprite.border[axis], high = sprite.border[axis + 2];
        // Borders of 20 and 20 on a length of 30 shrink to 0.75, so both get 15 and nothing is
        // left for the middle. Each axis shrinks by itself.
        const float scale = std::min(m_borderScale, low + high > 0 ? length / (low + high) : m_borderScale);
        place[size_t(axis)] = {area.low[axis], area.low[axis] + low * scale, area.high[axis] - high * scale,
                               area.high[axis]};
        share[size_t(axis)] = {0, low / drawn, 1 - high / drawn, 1};
    }
    const Box middle{{place[0][1], place[1][1]}, {place[0][2], place[1][2]}};
    // Materials and effects work on the picture itself.
    const bool isPlain = sprite.middle.size() == 4 && !mesh.material && !Find<MeshEffect>() &&
                         middle.Size().x > 0 && middle.Size().y > 0;
    // The sprite's four middle colours, tinted, replace its stretched middle. The loop below then
    // leaves that slice out, even when the colours are fully transparent and nothing was added.
    if (isPlain && m_fillCentre && DrawsSlice(4)) {
        std::array<uint32_t, 4> colours;
        std::ranges::transform(sprite.middle, colours.begin(), [&](const Colour& its) {
            return PackColour({its.r * m_tint.r, its.g * m_tint.g, its.b * m_tint.b, its.a * m_tint.a});
        });
        const bool isSeen = std::ranges::any_of(colours, [](uint32_t colour) { return colour >> 24 > 0; });
        if (isSeen) mesh.AddPlainBox(middle, colours);
    }
    for (size_t x = 0; x < 3; ++x)
        for (size_t y = 0; y < 3; ++y) {
            const Box part{{place[0][x], place[1][y]}, {place[0][x + 1], place[1][y + 1]}};
            if (part.Size().x <= 0 || part.Size().y <= 0) continue;
            if (x == 1 && y == 1 && (isPlain || !m_fillCentre)) continue;
            // Column times three plus row: 4 is the middle, 6 the lower right corner.
            if (!DrawsSlice(static_cast<int>(x * 3 + y))) continue;
            mesh.AddBox(part,
                        PartOf(sprite, {{share[0][x], share[1][y]}, {share[0][x + 1], share[1][y + 1]}}),
                        colour);
        }
}

// From the upper left corner on; the last ones are cut.
void Image::DrawTiled(UiMesh& mesh, const Box& area, const Sprite& sprite, uint32_t colour) const {
    constexpr float kMostTiles = 4096;
    // A tile of no size would keep the loops below from ending.
    Vector2 tile = glm::max(sprite.size * m_borderScale, Vector2(1));
    const Vector2 count = area.Size() / tile;
    // For 100 by 100 tiles the factor is the root of 10000 / 4096, about 1.56, which leaves 64 by
    // 64.
    if (count.x * count.y > kMostTiles) tile *= std::sqrt(count.x * count.y / kMostTiles);
    for (float y = area.high.y; y > area.low.y; y -= tile.y)
        for (float x = area.low.x; x < area.high.x; x += tile.x) {
            const Box whole{{x, y - tile.y}, {x + tile.x, y}}, seen = whole.Common(area);
            // On an area 25 wide, the third tile of 10 shows the share from 0 to 0.5 of its width,
            // so it is cut and not squeezed.
            mesh.AddBox(seen, PartOf(sprite, {(seen.low - whole.low) / tile, (seen.high - whole.low) / tile}),
                        colour);
        }
}

// A fan round the middle, corner by corner, until the share is full.
void Image::DrawRadial(UiMesh& mesh, const Box& area, const Sprite& sprite, uint32_t colour) const {
    const float fill = Clamp01(m_fill);
    if (fill == 0) return;
    const auto edge = [&](float turn) {  // 0 to 1, clockwise from the top; a share of the area
        const float angle = turn * 2 * kPi;
        const Vector2 way{std::sin(angle), std::cos(angle)};
        // Stretches the direction until it meets the edge of the square: an eighth of a turn gives
        // the upper right corner, 1, 1.
        const Vector2 spot = way / std::max(std::abs(way.x), std::abs(way.y)) * 0.5f + Vector2(0.5f);
        return m_reverseFill ? Vector2(1 - spot.x, spot.y) : spot;
    };
    const auto add = [&](const Vector2& share) {
        const Vector4 uv = PartOf(sprite, {share, share});
        mesh.vertices.push_back({.position = area.At(share), .uv = {uv.x, uv.y}, .colour = colour});
        return static_cast<uint32_t>(mesh.vertices.size() - 1);
    };
    const uint32_t middle = add(Vector2(0.5f));
    uint32_t last = add(edge(0));
    // The corners lie at odd eighths of a turn. A fill of 0.5 makes triangles up to 0.125, 0.375
    // and 0.5, then stops. Skipping a corner would cut it off.
    for (const float corner : {0.125f, 0.375f, 0.625f, 0.875f, 1.0f}) {
        const uint32_t next = add(edge(std::min(corner, fill)));
        mesh.AddTriangle(middle, last, next);
        last = next;
        if (corner >= fill) break;
    }
}

Box Image::FilledArea() const {
    Box share{Vector2(0), Vector2(1)};
    if (m_type != Type::Horizontal && m_type != Type::Vertical) return share;
    // A horizontal fill of 0.3 ends at x 0.3; reversed, it starts at 0.7.
    const float fill = Clamp01(m_fill);
    (m_reverseFill ? share.low : share.high)[m_type == Type::Horizontal ? 0 : 1] =
        m_reverseFill ? 1 - fill : fill;
    return share;
}

void Image::DrawFilled(UiMesh& mesh, Box area, const Sprite& sprite, uint32_t colour) const {
    const Box share = FilledArea();
    // The same share cuts both the place and the picture, so a growing bar uncovers the sprite
    // instead of stretching it.
    const Box part{area.At(share.low), area.At(share.high)};
    if (m_fill > 0) mesh.AddBox(part, PartOf(sprite, share), colour);
}

void RawImage::SetTexture(Shared<Texture> texture) {
    m_texture = Asset<Texture>(std::move(texture));
    Redraw();
}

// Two texture pixels to a unit: 400 by 300 asks for 200 by 150.
Vector2 RawImage::PreferredSize(const Vector2&) {
    return m_texture ? Vector2(m_texture->Width(), m_texture->Height()) / 2.0f : Vector2(0);
}

void RawImage::Draw(UiMesh& mesh, const Box& area, const UiPixels&) {
    mesh.picture = m_texture.Get();
    if (!mesh.picture && m_texture.Name().empty()) return;
    mesh.AddBox(area, m_uv, PackColour(m_tint));
}

}  // namespace torvex
