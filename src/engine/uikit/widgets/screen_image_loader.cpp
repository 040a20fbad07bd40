/*
 * Keeps one image component in step with the single cache key it has asked for. A request is named
 * by the file name in its path, drops the request before it, and hands the cache three callbacks.
 * The cache runs them inside the request or later, and they set the sprite, the tint and the
 * result flags. The caller's own callbacks may start another request on this loader, so the code
 * copies the key or callback before calling out and compares the key afterwards. An empty key
 * means that nothing is asked for.
 */
#include "engine/uikit/widgets/screen_image_loader.h"

#include "core/path.h"
#include "engine/render/material.h"

namespace torvex {

DESCRIBE(ScreenImageLoader, Component) { FIELDS(m_loadedColour, m_waitingColour, m_image, m_rawImage); }

// One on an inactive node may have its image before it is created, or have given way to another one.
void ScreenImageLoader::OnCreate() {
    if (!m_hasBeenAsked) Show(nullptr, m_waitingColour);
}

// ---------------------------------------------------------------- requests

void ScreenImageLoader::LoadFromResources(const std::string& path, ScreenImageFlags flags, Callback success,
                                          Callback failed, Callback released) {
    // The key goes in as a copy, because a callback that runs inside the call can clear or replace
    // m_imageKey while the cache still reads its argument.
    if (const auto request = BeginRequest("LoadFromResources", path, flags, {success, failed, released}))
        ScreenImages::Get()->ResourcesLoad(std::string(m_imageKey), *request);
}

void ScreenImageLoader::LoadWithWWW(const std::string& address, ScreenImageFlags flags, Callback success,
                                    Callback failed, Callback released) {
    if (const auto request = BeginRequest("LoadWithWWW", address, flags, {success, failed, released}))
        ScreenImages::Get()->WWWLoad(std::string(m_imageKey), address, *request);
}

// None when there is nothing to ask the cache for.
std::optional<ScreenImages::Request> ScreenImageLoader::BeginRequest(const char* operation,
                                                                     const std::string& path,
                                                                     ScreenImageFlags flags,
                                                                     Callbacks callbacks) {
    if (!ScreenImages::Exists()) return std::nullopt;
    // Folder and extension don't count: "cars/red.png" and "shop/red.jpg" both have the key "red"
    // and are the same image to the cache.
    const std::string key = Path::GetFileNameWithoutExtension(path);
    if (key.empty()) {
        Debug::LogWarning(this, "Null image path supplied to ScreenImageLoader:{0}.", operation);
        return std::nullopt;
    }
    // The new flags and callbacks are dropped here. While the first load still runs nothing is
    // repeated either, as its callback is yet to come.
    if (key == m_imageKey) {
        if (const Callback success = m_callbacks.success; success && m_lastImageLoadSucceeded) success(*this);
        return std::nullopt;
    }

    DeregisterAndClear();
    // DeregisterAndClear returns early without a key, so this call resets the failed flag that an
    // earlier load left behind.
    Clear();
    m_hasBeenAsked = true;
    m_imageKey = key;
    m_callbacks = std::move(callbacks);
    // An earlier callback of the same load or release may have sent this loader to another image.
    const auto isCurrent = [this, key] { return m_imageKey == key; };
    return ScreenImages::Request{
        this, flags,
        [this, isCurrent](const Shared<Sprite>& sprite) { isCurrent() ? OnImageLoaded(sprite) : void(); },
        [this, isCurrent] { isCurrent() ? OnImageGone(m_callbacks.released, false) : void(); },
        [this, isCurrent] { isCurrent() ? OnImageGone(m_callbacks.failed, true) : void(); }};
}

void ScreenImageLoader::OnImageLoaded(const Shared<Sprite>& sprite) {
    const std::string key = m_imageKey;
    if (!Target())
        Debug::LogError(this, "There is no image to show {0} in. Is its parent object disabled?", key);
    Show(sprite, m_loadedColour);
    if (const Callback success = m_callbacks.success) success(*this);
    // Set after the callback and only if the key is unchanged, so that an image the callback moved
    // on to isn't marked as loaded by this one.
    if (m_imageKey == key) m_lastImageLoadSucceeded = true;
}

// The callback may ask for another image in its place.
void ScreenImageLoader::OnImageGone(const Callback& callback, bool hasFailed) {
    const std::string key = m_imageKey;
    // The parameter refers into m_callbacks, which the callback itself can overwrite, so a copy is
    // run.
    if (const Callback owner = callback) owner(*this);
    if (m_imageKey != key) return;
    Clear();
    // Clear resets both flags, so the failure is noted after it. The key is empty by now, and the
    // same path can be asked for again.
    m_lastImageLoadFailed = hasFailed;
}

void ScreenImageLoader::DeregisterAndClear() {
    if (m_imageKey.empty()) return;
    // This needs the key, so it comes before Clear. The cache may already be gone when the loader
    // is destroyed.
    if (ScreenImages::Exists()) ScreenImages::Get()->DeregisterImageActions(m_imageKey, this);
    Clear();
}

void ScreenImageLoader::Clear() {
    Show(nullptr, m_waitingColour);
    m_imageKey.clear();
    m_callbacks = {};
    m_lastImageLoadSucceeded = m_lastImageLoadFailed = false;
}

// ---------------------------------------------------------------- the image

Ref<Graphic> ScreenImageLoader::Target() {
    if (!m_image && !m_rawImage) m_image = Find<Image>();
    if (!m_image && !m_rawImage) m_rawImage = Find<RawImage>();
    return m_image ? Ref<Graphic>(m_image) : Ref<Graphic>(m_rawImage);
}

void ScreenImageLoader::Show(const Shared<Sprite>& sprite, const Colour& colour) {
    if (!Target()) return;
    Target()->SetTint(colour);
    if (m_image) return m_image->SetSprite(sprite);
    // A sprite can be a part of its texture, and the raw image needs that part as its uv. Without
    // a sprite the uv covers the whole texture.
    m_rawImage->m_uv = sprite ? sprite->uv : Vector4(0, 0, 1, 1);
    m_rawImage->SetTexture(sprite ? sprite->texture.Get() : nullptr);
}

bool ScreenImageLoader::IsImageLoaded() const {
    return m_lastImageLoadSucceeded &&
           (m_image ? m_image->GetSprite() != nullptr : m_rawImage && m_rawImage->GetTexture());
}

void ScreenImageLoader::SetLoadedColour(const Colour& colour) {
    m_loadedColour = colour;
    // While the image is still awaited the colour is only stored, and OnImageLoaded applies it.
    if (IsImageLoaded()) Target()->SetTint(colour);
}

void ScreenImageLoader::SetColourAlpha(float alpha) {
    if (const Ref<Graphic> target = Target()) target->SetTint(target->Tint().WithAlpha(alpha));
}

void ScreenImageLoader::SetMaterial(const Shared<Material>& material) {
    if (const Ref<Graphic> target = Target()) target->SetMaterial(material);
}

void ScreenImageLoader::SetMaterialFloatProperty(const std::string& name, float value) {
    const Ref<Graphic> target = Target();
    if (!target || !target->GetMaterial()) return;
    target->GetMaterial()->Set(name, value);
    target->Redraw();
}

}  // namespace torvex
