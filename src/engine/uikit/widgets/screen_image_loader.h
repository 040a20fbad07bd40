// Fills the image or raw image beside it from the image cache. No frame waits for the file: the image has its
// waiting colour until then, and again once the cache has released it.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/widgets/screen_images.h"

namespace torvex {

class ScreenImageLoader : public Component {
    REGISTERED(ScreenImageLoader)
public:
    using Callback = std::function<void(ScreenImageLoader& loader)>;

    // The last request counts. Asking again for the image that it shows only repeats the first success callback.
    void LoadFromResources(const std::string& path, ScreenImageFlags flags, Callback success = nullptr,
                           Callback failed = nullptr, Callback released = nullptr);
    void LoadWithWWW(const std::string& address, ScreenImageFlags flags, Callback success = nullptr,
                     Callback failed = nullptr, Callback released = nullptr);
    void DeregisterAndClear();
    void Clear();

    const std::string& ImageKey() const { return m_imageKey; }  // empty without a request
    bool IsImageLoaded() const;
    bool LastImageLoadSucceeded() const { return m_lastImageLoadSucceeded; }
    bool LastImageLoadFailed() const { return m_lastImageLoadFailed; }

    const Colour& LoadedColour() const { return m_loadedColour; }
    void SetLoadedColour(const Colour& colour);
    const Colour& WaitingColour() const { return m_waitingColour; }
    void SetWaitingColour(const Colour& colour) { m_waitingColour = colour; }
    void SetColourAlpha(float alpha);
    void SetMaterial(const Shared<Material>& material);
    void SetMaterialFloatProperty(const std::string& name, float value);
    const Ref<Image>& InternalImage() const { return m_image; }
    const Ref<RawImage>& InternalRawImage() const { return m_rawImage; }

    void OnCreate() override;
    void OnDestroy() override { DeregisterAndClear(); }

private:
    struct Callbacks {
        Callback success, failed, released;
    };
    std::optional<ScreenImages::Request> BeginRequest(const char* operation, const std::string& path,
                                                      ScreenImageFlags flags, Callbacks callbacks);
    void OnImageLoaded(const Shared<Sprite>& sprite);
    void OnImageGone(const Callback& callback, bool hasFailed);
    void Show(const Shared<Sprite>& sprite, const Colour& colour);
    Ref<Graphic> Target();

    Colour m_loadedColour = Colour::kWhite, m_waitingColour{1, 1, 1, 0};
    Ref<Image> m_image;  // one of these two; found on its own node when none is set
    Ref<RawImage> m_rawImage;

    std::string m_imageKey;
    bool m_hasBeenAsked = false;
    Callbacks m_callbacks;
    bool m_lastImageLoadSucceeded = false, m_lastImageLoadFailed = false;
};

}  // namespace torvex
