/*
 * Makes sprites in two ways: loaded from a data file, which throws ContentError when the asset in
 * it is no Sprite, or wrapped around a picture already in memory.
 */
#include "engine/uikit/sprite.h"

namespace torvex {

DESCRIBE(Sprite, DataAsset) { FIELDS(texture, uv, size, border, middle); }

Shared<Sprite> Sprite::FromFile(const std::string& path) {
    const Shared<Sprite> sprite = DataAsset::FromFile(path).As<Sprite>();
    if (!sprite) throw ContentError("line 1: \"Sprite:\" is expected");
    return sprite;
}

Shared<Sprite> Sprite::Of(Shared<Texture> picture, float pixelsPerUnit) {
    const Shared<Sprite> sprite = Make<Sprite>();
    // The picture can't be null here; at 2 pixels a unit, 200 by 100 pixels measure 100 by 50.
    sprite->size = Vector2(picture->Width(), picture->Height()) / pixelsPerUnit;
    sprite->texture = Asset<Texture>(std::move(picture));
    return sprite;
}

}  // namespace torvex
