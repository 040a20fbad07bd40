// The renderer's frame: cameras in their order, then pictures for whoever asked.
#include "engine/render/renderer.h"

#include <filament/Camera.h>
#include <filament/Fence.h>
#include <filament/Viewport.h>
#include <utils/EntityManager.h>

#include <chrono>
#include <thread>

#include "core/log.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/app/clock.h"
#include "engine/app/window.h"
#include "engine/render/capture.h"
#include "engine/render/filament/frame_of_reference.h"
#include "engine/render/filament/ui_renderer.h"
#include "engine/render/filament/world.h"
#include "engine/render/quality.h"

namespace torvex {

struct GpuView {
    fl::View* view = gpu::Engine()->createView();
    utils::Entity eye = utils::EntityManager::get().create();
    fl::Camera* lens = gpu::Engine()->createCamera(eye);
    Shared<RenderTexture> picture;  // what the target fills
    fl::RenderTarget* target = nullptr;
    GpuTexture depth;

    GpuView() { view->setCamera(lens); }
    ~GpuView() {
        if (!gpu::Engine()) return;
        gpu::Engine()->destroy(view);
        gpu::Engine()->destroyCameraComponent(eye);
        utils::EntityManager::get().destroy(eye);
        gpu::Discard(target);
    }

    void DrawInto(const Shared<RenderTexture>& texture) {
        if (texture == picture) return;
        gpu::Discard(std::exchange(target, nullptr));
        gpu::Discard(std::exchange(depth.texture, nullptr));
        picture = texture;
        if (texture) {
            depth.texture = gpu::MakeAttachment(texture->Width(), texture->Height(), true);
            target = fl::RenderTarget::Builder()
                         .texture(fl::RenderTarget::AttachmentPoint::COLOR,
                                  gpu::Ready(*texture, Shader::Parameter::Kind::Texture))
                         .texture(fl::RenderTarget::AttachmentPoint::DEPTH, depth.texture)
                         .build(*gpu::Engine());
        }
        view->setRenderTarget(target);
    }
};

namespace {

fl::Engine* g_engine = nullptr;
fl::Renderer* g_renderer = nullptr;
fl::SwapChain* g_window = nullptr;
fl::Fence* g_lastPicture = nullptr;  // until it is done
std::vector<Camera*> g_cameras;
std::vector<Answer<std::optional<Pixels>>> g_wantedPictures;
Renderer::Figures g_figures;  // sums
Stopwatch g_sinceFigures;
bool g_isSoftware = false;
bool g_isDrawing = true;

fl::Viewport ViewportOf(const Camera& camera, int width, int height) {
    const Vector4 part = camera.m_rectangle * Vector4(width, height, width, height);
    return {static_cast<int32_t>(std::lround(part.x)), static_cast<int32_t>(std::lround(part.y)),
            static_cast<uint32_t>(std::max(std::lround(part.z), 1L)),
            static_cast<uint32_t>(std::max(std::lround(part.w), 1L))};
}

void Aim(fl::Camera& lens, const Camera& camera) {
    if (camera.m_height > 0) {
        const double half = camera.m_height / 2, side = half * camera.Aspect();
        lens.setProjection(fl::Camera::Projection::ORTHO, -side, side, -half, half, camera.m_near,
                           camera.m_far);
    } else {
        lens.setProjection(camera.m_fieldOfView, camera.Aspect(), camera.m_near, camera.m_far);
    }
    const Node& node = *camera.GetNode();
    const Vector3 at = node.Position();
    lens.lookAt(gpu::ToLibrary(at), gpu::ToLibrary(at + node.Forward()), gpu::ToLibrary(node.Up()));
}

void SetQuality(fl::View& view) {
    const QualityLevel& quality = Quality::Current();
    view.setSampleCount(static_cast<uint8_t>(quality.samples));
    view.setAntiAliasing(quality.smoothsEdges ? fl::View::AntiAliasing::FXAA : fl::View::AntiAliasing::NONE);
    view.setDithering(fl::View::Dithering::NONE);
    fl::View::AmbientOcclusionOptions shade;
    shade.enabled = quality.hasContactShade;
    shade.radius = 0.8f;
    shade.power = 1.3f;
    shade.quality = fl::View::QualityLevel::MEDIUM;
    view.setAmbientOcclusionOptions(shade);
    fl::View::DynamicResolutionOptions scale;
    scale.enabled = quality.sceneScale != 1;
    scale.minScale = scale.maxScale = fl::math::float2(quality.sceneScale);
    scale.homogeneousScaling = true;
    view.setDynamicResolutionOptions(scale);
}

void Draw(Camera& camera) {
    if (!camera.m_gpu) camera.m_gpu = std::make_shared<GpuView>();
    fl::View& view = *camera.m_gpu->view;
    view.setScene(gpu::World::SceneOf(camera));
    camera.m_gpu->DrawInto(camera.m_target);
    const Vector2 size = camera.TargetSize();
    view.setViewport(ViewportOf(camera, ToInt32(size.x), ToInt32(size.y)));
    view.setBlendMode(camera.m_background == Camera::Background::Keep ? fl::View::BlendMode::TRANSLUCENT
                                                                      : fl::View::BlendMode::OPAQUE);
    SetQuality(view);
    gpu::World::Dress(view, *camera.m_gpu->lens, camera);
    Aim(*camera.m_gpu->lens, camera);
    g_renderer->render(&view);
}

// The picture comes in a later frame, from the library's thread.
void ReadWindow() {
    const int width = Window::Width(), height = Window::Height();
    struct Picture {
        Pixels pixels;
        std::vector<Answer<std::optional<Pixels>>> answers;
    };
    auto* const picture = new Picture{Pixels(width, height), std::exchange(g_wantedPictures, {})};
    fl::backend::PixelBufferDescriptor buffer(
        picture->pixels.rgba.data(), picture->pixels.rgba.size(), fl::backend::PixelDataFormat::RGBA,
        fl::backend::PixelDataType::UBYTE,
        [](void*, size_t, void* user) {
            const std::unique_ptr<Picture> done(static_cast<Picture*>(user));
            for (const auto& answer : done->answers) answer.Give(done->pixels);
        },
        picture);
    g_renderer->readPixels(0, 0, static_cast<uint32_t>(width), static_cast<uint32_t>(height),
                           std::move(buffer));
}

// The game doesn't wait for pictures: while one is still being drawn, it goes on and looks again after a moment.
// Simulated time has no hurry.
bool IsBusy() {
    constexpr uint64_t kMoment = 16'000'000;  // nanoseconds
    if (!g_lastPicture) return false;
    const uint64_t patience = Clock::IsHeadless() ? fl::Fence::FENCE_WAIT_FOR_EVER : kMoment;
    if (g_lastPicture->wait(fl::Fence::Mode::FLUSH, patience) == fl::Fence::FenceStatus::TIMEOUT_EXPIRED)
        return true;
    g_engine->destroy(std::exchange(g_lastPicture, nullptr));
    return false;
}

void DrawFrame() {
    if (!g_engine || !g_isDrawing) return;
    if (!Window::IsShown()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(15));
        return;
    }
    if (IsBusy()) return;

    Stopwatch ours;
    gpu::World::Update();  // first, since the frame takes the values that materials have when it begins
    gpu::UiRenderer::Update();
    const double milliseconds = ours.Seconds() * 1000;
    // Waits while the library is still busy with the frames before.
    while (!g_renderer->beginFrame(g_window)) std::this_thread::sleep_for(std::chrono::microseconds(500));

    ours.Restart();
    std::stable_sort(g_cameras.begin(), g_cameras.end(),
                     [](const Camera* a, const Camera* b) { return a->m_order < b->m_order; });
    for (Camera* camera : g_cameras) Draw(*camera);
    gpu::UiRenderer::Draw(*g_renderer);
    if (!g_wantedPictures.empty()) ReadWindow();
    g_renderer->endFrame();
    g_lastPicture = g_engine->createFence();
    gpu::EmptyTrash();

    ++g_figures.pictures;
    g_figures.ourMilliseconds += milliseconds + ours.Seconds() * 1000;
}

// The level that the machine can keep up with; a single picture may take its time. --quality overrules it.
void ChooseQuality() {
    const std::string driver = Window::GraphicsDriver();
    const auto isDrawnBy = [&](const char* program) { return driver.find(program) != driver.npos; };
    g_isSoftware = isDrawnBy("llvmpipe") || isDrawnBy("softpipe") || isDrawnBy("swrast");
    int level = Quality::kLevels - 1;
    const char* reason = "";
    if (Arguments::Has("quality")) {
        level = ToInt32(Arguments::Number("quality", 0));
        reason = ", as asked";
    } else if (Arguments::Has("picture")) {
        reason = ", for a picture";
    } else if (g_isSoftware) {
        level = 0;
        reason = ", since no graphics card draws";
    }
    Quality::SetLevel(level);
    LogInfo("quality " + std::to_string(Quality::Level()) + " of 0 to " +
            std::to_string(Quality::kLevels - 1) + reason + " (" + driver + ")");
}

}  // namespace

fl::Engine* gpu::Engine() { return g_engine; }
void gpu::Show(Camera& camera) { g_cameras.push_back(&camera); }
void gpu::Hide(Camera& camera) {
    std::erase(g_cameras, &camera);
    camera.m_gpu = nullptr;
}

void Renderer::Start() {
    // The software driver reads garbage when a shader asks for the colour that it is about to replace.
    setenv("MESA_EXTENSION_OVERRIDE", "-GL_EXT_shader_framebuffer_fetch", 0);
    ChooseQuality();
    g_engine = fl::Engine::create(fl::Engine::Backend::OPENGL);
    if (!g_engine) throw Error("No graphics are available on this display");
    g_renderer = g_engine->createRenderer();
    g_renderer->setClearOptions({{0, 0, 0, 1}, true, true});
    g_window = g_engine->createSwapChain(Window::NativeHandle());
    App::On(FrameStep::Drawing, 0, DrawFrame);
}

void Renderer::Stop() {
    if (!g_engine) return;
    gpu::UiRenderer::Stop();
    gpu::World::Stop();
    gpu::EmptyTrash();
    if (g_lastPicture) g_engine->destroy(std::exchange(g_lastPicture, nullptr));
    g_engine->destroy(g_renderer);
    g_engine->destroy(g_window);
    fl::Engine::destroy(&g_engine);
    g_engine = nullptr;
}

bool Renderer::IsRunning() { return g_engine != nullptr; }
void Renderer::SetDrawing(bool isDrawing) { g_isDrawing = isDrawing; }
bool Renderer::IsSoftware() { return g_isSoftware; }
Renderer::Figures Renderer::TakeFigures() {
    Figures figures = std::exchange(g_figures, {});
    const int count = std::max(figures.pictures, 1);
    figures.milliseconds = g_sinceFigures.Seconds() * 1000 / count;
    figures.ourMilliseconds /= count;
    if (const Ref<Camera> camera = Camera::Main(); camera && camera->m_gpu)
        std::tie(figures.draws, figures.triangles) = gpu::World::CountInView(*camera->m_gpu->lens, *camera);
    g_sinceFigures.Restart();
    return figures;
}

Answer<std::optional<Pixels>> CaptureWindow() {
    Answer<std::optional<Pixels>> answer;
    if (Renderer::IsRunning())
        g_wantedPictures.push_back(answer);
    else
        answer.Give(std::nullopt);
    return answer;
}

}  // namespace torvex
