// Fills the image beside it with a picture that no template names. The frame doesn't wait for the file; the image
// keeps what it shows until then, and when there is no such picture.
#pragma once

#include "engine/uikit/image.h"

namespace torvex {

class ScreenImageLoader : public Component {
    REGISTERED(ScreenImageLoader)
public:
    void LoadFromResources(const std::string& sprite);  // the last request counts
    void Clear();                                       // cancels the request

    const std::string& ImageKey() const { return m_imageKey; }
    bool IsImageLoaded() const { return m_lastImageLoadSucceeded; }

    Colour m_loadedColour = Colour::kWhite;

private:
    void Show(const Shared<Sprite>& sprite);

    std::string m_imageKey;
    bool m_lastImageLoadSucceeded = false;
};

}  // namespace torvex
