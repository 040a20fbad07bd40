#include "engine/uikit/widgets/screen_image_loader.h"

namespace torvex {

DESCRIBE(ScreenImageLoader, Component) { FIELDS(m_loadedColour); }

void ScreenImageLoader::LoadFromResources(const std::string& sprite) {
    if (sprite == m_imageKey) return;
    Clear();
    const Shared<Sprite> wanted = Resources::Load<Sprite>(sprite);
    if (!wanted) return;
    m_imageKey = sprite;
    Resources::LoadInBackground<Texture>(wanted->texture.Name(),
                                         [loader = Ref(this), wanted](const Shared<Resource>& picture) {
                                             if (loader && picture && loader->m_imageKey == wanted->Name())
                                                 loader->Show(wanted);
                                         });
}

void ScreenImageLoader::Show(const Shared<Sprite>& sprite) {
    const Ref<Image> image = Find<Image>();
    if (!image) return;
    image->SetSprite(sprite);
    image->SetTint(m_loadedColour);
    m_lastImageLoadSucceeded = true;
}

void ScreenImageLoader::Clear() {
    m_imageKey.clear();
    m_lastImageLoadSucceeded = false;
}

}  // namespace torvex
