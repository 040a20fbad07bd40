#include "engine/render/filament/scaled_scene.h"

#include "engine/app/clock.h"
#include "engine/app/window.h"
#include "engine/render/filament/full_screen.h"
#include "engine/render/quality.h"

namespace torvex::gpu {
namespace {

struct Picture {
    Shared<RenderTexture> texture;
    Shared<Material> enlarge = Make<Material>(Resources::Load<Shader>("enlarge"));
    std::unique_ptr<FullScreenPass> toWindow;
    bool isInUse = false;  // in this frame
    int64_t frame = 0;     // that last filled it

    Picture(int width, int height) : texture(Make<RenderTexture>(width, height)) {
        texture->m_repeats = false;
        enlarge->Set("_MainTex", texture);
        toWindow = std::make_unique<FullScreenPass>(Ready(*enlarge));
    }
};
std::unique_ptr<Picture> g_picture;
bool g_keepsNext = false;

}  // namespace

Shared<RenderTexture> ScaledScene::Target() {
    if (g_picture && g_picture->isInUse) return g_picture->texture;
    const float share = Quality::SceneScale();
    if (share >= 1 && !g_keepsNext) {
        g_picture = nullptr;
        return nullptr;
    }
    const auto scaled = [&](int pixels) {
        return std::max(static_cast<int>(std::lround(static_cast<float>(pixels) * share)), 1);
    };
    const int width = scaled(Window::Width()), height = scaled(Window::Height());
    if (!g_picture || g_picture->texture->Width() != width || g_picture->texture->Height() != height)
        g_picture = std::make_unique<Picture>(width, height);
    g_picture->isInUse = true;
    return g_picture->texture;
}

void ScaledScene::Draw(fl::Renderer& renderer) {
    if (!g_picture || !std::exchange(g_picture->isInUse, false)) return;
    g_picture->toWindow->SetSize(Window::Width(), Window::Height());
    renderer.render(g_picture->toWindow->view);
    g_picture->frame = Clock::Frame();
    g_keepsNext = false;
}

Shared<RenderTexture> LastScene() {
    constexpr int64_t kFrames = 4;  // some have no picture
    return g_picture && Clock::Frame() - g_picture->frame <= kFrames ? g_picture->texture : nullptr;
}

// Pictures that must be the same on each machine have it drawn anew.
void KeepNextScene() { g_keepsNext = !Quality::drawsAllPixels; }

void ScaledScene::Stop() { g_picture = nullptr; }

}  // namespace torvex::gpu
