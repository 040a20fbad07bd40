#include "engine/render/filament/scaled_scene.h"

#include "engine/app/clock.h"
#include "engine/app/window.h"
#include "engine/render/filament/full_screen.h"
#include "engine/render/filament/world.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"

namespace torvex::gpu {
namespace {

struct Picture {
    Shared<RenderTexture> texture;
    Shared<Material> material;
    std::unique_ptr<FullScreenPass> toWindow;
    const bool hasHoles;
    bool isInUse = false;    // in this frame
    bool isCurrent = false;  // nothing has changed since it was drawn
    int64_t frame = 0;       // that last showed it

    Picture(int width, int height, const char* shader, bool isClearInPlaces)
        : texture(Make<RenderTexture>(width, height)),
          material(Make<Material>(Resources::Load<Shader>(shader))),
          hasHoles(isClearInPlaces) {
        texture->m_repeats = false;
        material->Set("_MainTex", texture);
        toWindow = std::make_unique<FullScreenPass>(Ready(*material));
        if (hasHoles) toWindow->view->setBlendMode(fl::View::BlendMode::TRANSLUCENT);
    }
};
std::unique_ptr<Picture> g_picture;
bool g_keepsNext = false;

// What a camera makes of the world.
struct Look {
    const Camera* camera;
    Matrix4 worldToCamera, projection;
    Vector4 viewport;
    Vector2 size;
    Colour colour;
    float near, far;
    uint32_t mask;
    Camera::Background background;
    bool hasEffects, hasShadows, flipsWinding;
    bool operator==(const Look&) const = default;
};
Look LookOf(const Ref<Camera>& camera) {
    return {camera.Get(),          camera->WorldToCamera(), camera->Projection(), camera->m_viewport,
            camera->TargetSize(),  camera->m_colour,        camera->m_near,       camera->m_far,
            camera->Mask(),        camera->m_background,    camera->m_hasEffects, camera->m_hasShadows,
            camera->m_flipsWinding};
}

// Components beside a camera prepare each of its frames, and a material for everything isn't one of the things' own.
bool IsPredictable(const Ref<Camera>& camera) {
    return !camera->m_replacement &&
           std::ranges::none_of(camera->GetNode()->Components(), [](const Component* component) {
               return component->Takes(Component::kBeforeCull) || component->Takes(Component::kBeforeDraw) ||
                      component->Takes(Component::kAfterDraw);
           });
}

// Of the last frame that showed the scene.
std::vector<Look> g_looks;
uint64_t g_lastChange = 0;
// This frame shows the scene; it is the same; moving surfaces are drawn apart.
bool g_isShown = false, g_isStill = false, g_isApart = false;

}  // namespace

// A scene that was the same for two frames will mostly stay so: it is drawn once more, with all pixels.
bool ScaledScene::IsKept(const std::vector<Ref<Camera>>& cameras) {
    g_isShown = true;
    std::vector<Look> looks;
    std::ranges::transform(cameras, std::back_inserter(looks), LookOf);
    g_isStill = !looks.empty() && looks == g_looks && std::ranges::all_of(cameras, IsPredictable);
    g_isApart = false;
    if (g_isStill) {
        World::Update();
        g_isApart = cameras.size() == 1 && !g_keepsNext && World::HasMovingSurfaces();
        g_isStill = !World::HasChangedSince(g_lastChange, g_isApart ? World::Part::Still : World::Part::All);
        g_isApart &= g_isStill;
    }
    g_looks = std::move(looks);
    if (!g_picture) return false;
    g_picture->isCurrent &= g_isStill && g_picture->hasHoles == g_isApart;
    return g_picture->isInUse = g_picture->isCurrent;
}

Shared<RenderTexture> ScaledScene::Target() {
    if (g_picture && g_picture->isInUse) return g_picture->texture;
    const float share = g_isStill ? 1 : Quality::SceneScale(Window::Height());
    // Without a graphics card the driver would compile all shaders once more for the window.
    const bool canFillWindow = !Renderer::IsSoftware() || Quality::drawsAllPixels;
    if (share >= 1 && !g_keepsNext && !g_isStill && canFillWindow) {
        g_picture = nullptr;
        return nullptr;
    }
    const auto scaled = [&](int pixels) {
        return std::max(static_cast<int>(std::lround(static_cast<float>(pixels) * share)), 1);
    };
    const int width = scaled(Window::Width()), height = scaled(Window::Height());
    const bool isSame = g_picture && g_picture->texture->Width() == width &&
                        g_picture->texture->Height() == height && g_picture->hasHoles == g_isApart;
    if (!isSame)
        g_picture = std::make_unique<Picture>(width, height,
                                              g_isApart                   ? "overlay"
                                              : height < Window::Height() ? "enlarge"
                                                                          : "copy",
                                              g_isApart);
    g_picture->isInUse = true;
    return g_picture->texture;
}

bool ScaledScene::HasHoles() { return g_picture && g_picture->isInUse && g_picture->hasHoles; }

void ScaledScene::Draw(fl::Renderer& renderer) {
    if (!std::exchange(g_isShown, false)) return;
    ApplyGlobals();  // what the cameras' callbacks set is part of this frame
    g_lastChange = LastChange();
    if (!g_picture || !std::exchange(g_picture->isInUse, false)) return;
    g_picture->isCurrent = g_isStill;
    g_picture->toWindow->SetSize(Window::Width(), Window::Height());
    renderer.render(g_picture->toWindow->view);
    g_picture->frame = Clock::Frame();
    g_keepsNext = false;
}

Shared<RenderTexture> LastScene() {
    constexpr int64_t kFrames = 4;  // some have no picture
    // Pictures that must be the same on each machine have it drawn anew.
    const bool isWhole = g_picture && !g_picture->hasHoles && !Quality::drawsAllPixels;
    return isWhole && Clock::Frame() - g_picture->frame <= kFrames ? g_picture->texture : nullptr;
}
void KeepNextScene() { g_keepsNext = !Quality::drawsAllPixels; }

void ScaledScene::Stop() {
    g_picture = nullptr;
    g_looks.clear();
}

}  // namespace torvex::gpu
