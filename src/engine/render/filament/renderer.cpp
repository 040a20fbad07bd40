// The renderer's frame: cameras in their order, then pictures for whoever asked.
#include "engine/render/renderer.h"

#include <filament/Camera.h>
#include <filament/Fence.h>
#include <filament/Skybox.h>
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
#include "engine/render/driver_locks.h"
#include "engine/render/filament/driver_calls.h"
#include "engine/render/filament/frame_of_reference.h"
#include "engine/render/filament/scaled_scene.h"
#include "engine/render/filament/ui_renderer.h"
#include "engine/render/filament/world.h"
#include "engine/render/quality.h"

namespace torvex {

// What one camera keeps in the library. The members are made through the running engine, so one is
// built only while that exists; gpu::Draw makes another when IsCurrent says that the engine has
// changed. Its depth is a GpuTexture and so counts among the textures in the statistics, even
// while it is empty.
struct GpuView : GpuResource {
    fl::View* view = gpu::Engine()->createView();
    utils::Entity eye = utils::EntityManager::get().create();
    fl::Camera* lens = gpu::Engine()->createCamera(eye);
    fl::Skybox* backdrop = fl::Skybox::Builder().color({0, 0, 0, 1}).build(*gpu::Engine());
    // Shared, so that the texture behind the target stays alive although the RenderTexture itself
    // may already be gone, as happens in Capture.
    std::shared_ptr<GpuTexture> picture;  // what the target fills
    int face = 0;
    fl::RenderTarget* target = nullptr;
    GpuTexture depth;

    GpuView() { view->setCamera(lens); }
    ~GpuView() {
        // After a restart the engine is another one, and must not be handed what the earlier one
        // made and took with it.
        if (!IsCurrent()) return;
        gpu::Engine()->destroy(view);
        gpu::Engine()->destroy(backdrop);
        // The lens is a component of the eye, so it goes before the entity.
        gpu::Engine()->destroyCameraComponent(eye);
        utils::EntityManager::get().destroy(eye);
        gpu::Discard(target);
    }

    // Makes a new target only when the texture or the face has changed. Without a texture the
    // target stays null, and the view draws into the window.
    void DrawInto(const Shared<RenderTexture>& texture, int wantedFace) {
        using Point = fl::RenderTarget::AttachmentPoint;
        fl::Texture* const colour =
            texture ? gpu::Ready(*texture, Shader::Parameter::Kind::Texture) : nullptr;
        if (colour == (picture ? picture->texture : nullptr) && face == wantedFace) return;
        // The view still points to the old target until setRenderTarget below. That holds because
        // Discard frees only after the frame.
        gpu::Discard(std::exchange(target, nullptr));
        picture = texture ? texture->m_gpu : nullptr;
        face = wantedFace;
        if (colour) {
            // Depth depends on the size alone. The six faces of a cube need six targets one after
            // another, but share one depth texture.
            if (!depth.texture || depth.texture->getWidth() != colour->getWidth() ||
                depth.texture->getHeight() != colour->getHeight())
                gpu::Discard(
                    std::exchange(depth.texture, gpu::MakeDepth(texture->Width(), texture->Height())));
            target = fl::RenderTarget::Builder()
                         .texture(Point::COLOR, colour)
                         .face(Point::COLOR, fl::RenderTarget::CubemapFace(std::clamp(face, 0, 5)))
                         .texture(Point::DEPTH, depth.texture)
                         .build(*gpu::Engine());
        }
        view->setRenderTarget(target);
    }
};

namespace {

fl::Engine* g_engine = nullptr;
int g_engineNumber = 0;
fl::Renderer *g_renderer = nullptr, *g_painter = nullptr;  // of the window, and of textures
fl::SwapChain* g_window = nullptr;
fl::Fence* g_lastPicture = nullptr;            // until it is drawn
// FrameShown compares the two: a picture handed over as the eighth has been seen once
// g_shownFrames reaches 8.
int64_t g_wholeFrames = 0, g_shownFrames = 0;  // with all of their UI: handed over, and drawn since
bool g_wantsScene = false;                     // in the next picture, though the UI hides it
std::vector<Answer<std::optional<Pixels>>> g_wantedPictures;
Renderer::Stats g_figures;  // sums
Stopwatch g_sinceFigures;
// Since the frame began, since it got its picture, and since that was handed over to be drawn.
Stopwatch g_sinceBegin, g_sincePicture, g_sinceHandedOver;
double g_ownSeconds = 0, g_drawingSeconds = 0;  // that the game and the drawing took last
bool g_isLate = false;                          // the game has waited for the last picture
bool g_isSoftware = false;
bool g_isDrawing = true;
// Emptied at the end of each frame. PaceFrame may set it to false beforehand, and then
// WantsPicture isn't asked at all.
std::optional<bool> g_isDue;  // whether this frame has a picture, once somebody asked
// In this frame: the UI is up to date, and the window's picture has begun.
bool g_hasUi = false, g_hasBegun = false;
bool g_isSceneKept = false;  // the last picture showed the same scene as before

// The camera's part is given in fractions of the target: (0, 0.5, 1, 0.5) of 1280 by 720 becomes x
// 0, y 360, 1280 wide and 360 high. A side is never less than a pixel, however small the fraction.
fl::Viewport ViewportOf(const Camera& camera, int width, int height) {
    const Vector4 part = camera.m_viewport * Vector4(width, height, width, height);
    return {static_cast<int32_t>(std::lround(part.x)), static_cast<int32_t>(std::lround(part.y)),
            static_cast<uint32_t>(std::max(std::lround(part.z), 1L)),
            static_cast<uint32_t>(std::max(std::lround(part.w), 1L))};
}

// A height above zero means a projection without perspective: height 10 at aspect 1.5 reaches 5 up
// and down and 7.5 to each side. Otherwise the field of view counts.
void Aim(fl::Camera& lens, const Camera& camera) {
    if (camera.m_height > 0) {
        const double half = camera.m_height / 2, side = half * camera.Aspect();
        lens.setProjection(fl::Camera::Projection::ORTHO, -side, side, -half, half, camera.m_near,
                           camera.m_far);
    } else {
        lens.setProjection(camera.m_fieldOfView, camera.Aspect(), camera.m_near, camera.m_far);
    }
    // Replaces only what is drawn with. Culling keeps the matrix of the projection set just above,
    // so that has to be set first even when the camera brings its own.
    if (camera.m_projection)
        lens.setCustomProjection(fl::math::mat4(gpu::Unmirrored(*camera.m_projection)),
                                 lens.getCullingProjectionMatrix(), camera.m_near, camera.m_far);
    // The library wants the place of the camera in the world, which is the inverse of what the
    // camera gives.
    lens.setModelMatrix(gpu::EyeToLibrary(glm::inverse(camera.WorldToCamera())));
}

void SetQuality(fl::View& view, const Camera& camera) {
    const QualityLevel& quality = Quality::Current();
    view.setSampleCount(static_cast<uint8_t>(camera.m_hasEffects ? quality.samples : 1));
    view.setAntiAliasing(quality.smoothsEdges ? fl::View::AntiAliasing::FXAA : fl::View::AntiAliasing::NONE);
    view.setDithering(fl::View::Dithering::NONE);
    fl::View::AmbientOcclusionOptions shade;
    shade.enabled = quality.hasContactShade && camera.m_hasEffects && !camera.m_projection;
    shade.radius = 0.8f;
    shade.power = 1.3f;
    shade.bias = 0.01f;  // metres; with less, flat ground shades itself in dots
    shade.quality = fl::View::QualityLevel::MEDIUM;
    view.setAmbientOcclusionOptions(shade);
}

// Once a frame, before the first thing in the window.
void UpdateUi() {
    // IsSceneDue and BeginWindow both come through here, and whichever is first does the work.
    // EndWindow resets the flag.
    if (std::exchange(g_hasUi, true)) return;
    const Stopwatch ours;
    gpu::UiRenderer::Update();
    g_figures.ourMilliseconds += ours.Seconds() * 1000;
}

// The frame takes the values that materials have now.
void BeginWindow() {
    // The first window camera opens the frame, or EndWindow if none has drawn. Later calls return
    // here, so that beginFrame succeeds once for each endFrame.
    if (std::exchange(g_hasBegun, true)) return;
    UpdateUi();
    const Stopwatch ours;
    gpu::ApplyGlobals();
    g_figures.ourMilliseconds += ours.Seconds() * 1000;
    // Waits while the library or a graphics card is still busy with the frames before.
    while (!g_renderer->beginFrame(g_window)) {
        // WantsPicture then reports the time since the last picture to Quality, instead of zero.
        g_isLate = true;
        std::this_thread::sleep_for(std::chrono::microseconds(500));
    }
}

// Sets up all that a view needs before it is drawn. The scene comes first, as the backdrop is put
// into the view's scene at the end; quality and dress come before the question whether
// post-processing is on.
void Prepare(GpuView& own, const Camera& camera) {
    fl::View& view = *own.view;
    view.setScene(gpu::World::SceneOf(camera));
    own.DrawInto(camera.m_target, camera.m_face);
    const Vector2 size = camera.TargetSize();
    view.setViewport(ViewportOf(camera, ToInt32(size.x), ToInt32(size.y)));
    const bool isPlain = camera.m_background == Camera::Background::Plain;
    // A plain background with alpha 0 counts as clear too: it gets no backdrop, and the view is
    // blended over what is there.
    const bool isClear =
        camera.m_background == Camera::Background::Keep || (isPlain && camera.m_colour.a == 0);
    view.setBlendMode(isClear ? fl::View::BlendMode::TRANSLUCENT : fl::View::BlendMode::OPAQUE);
    view.setFrontFaceWindingInverted(camera.m_flipsWinding);
    SetQuality(view, camera);
    gpu::World::Dress(view, *own.lens, camera);
    Aim(*own.lens, camera);
    if (!isPlain || isClear) return;
    const Colour& shown = camera.m_colour;
    // Post-processing turns light into display colours at the end, so the backdrop is given as
    // light. Without it the colour goes out as it is.
    const Vector4 colour =
        view.isPostProcessingEnabled() ? ToLight(shown) : Vector4(shown.r, shown.g, shown.b, 1);
    own.backdrop->setColor({colour.x, colour.y, colour.z, 1});
    // The backdrop belongs to the scene and not to the view, so Render takes it out again after
    // drawing.
    view.getScene()->setSkybox(own.backdrop);
}

// Into the camera's target, or the window.
void Render(Camera& camera) {
    Stopwatch ours;
    fl::View& view = *camera.m_gpu->view;
    Prepare(*camera.m_gpu, camera);
    if (camera.m_replacement) gpu::World::Replace(camera.m_replacement.Get().Get());
    if (camera.m_target) {
        gpu::DrawAlone(view, camera.m_background != Camera::Background::Keep);
    } else {
        // The time so far is added before BeginWindow, which counts its own work and may wait long
        // for the graphics card. The restart afterwards keeps that wait out of our milliseconds.
        g_figures.ourMilliseconds += ours.Seconds() * 1000;
        BeginWindow();
        ours.Restart();
        g_renderer->render(&view);
    }
    // The replacement holds for the whole world, so it is lifted before another camera draws.
    if (camera.m_replacement) gpu::World::Replace(nullptr);
    if (camera.m_background == Camera::Background::Plain) view.getScene()->setSkybox(nullptr);
    g_figures.ourMilliseconds += ours.Seconds() * 1000;
}

void DrawIntoWindow(Camera& camera) {
    using gpu::ScaledScene, gpu::World;
    // A kept scene is still in its texture, so only the moving surfaces are left to draw.
    if (!g_isSceneKept) {
        // Target has to come before HasHoles, because it chooses the picture and marks it as in
        // use. For a photograph it isn't asked, and the scene goes straight into the window.
        if (!Renderer::IsPhotographed()) camera.m_target = ScaledScene::Target();
        if (ScaledScene::HasHoles()) World::Show(World::Part::Still);
        Render(camera);
        // gpu::Draw sends only cameras without a target here, so null restores what was there.
        camera.m_target = nullptr;
    }
    if (!ScaledScene::HasHoles()) return;
    // Moving surfaces go straight into the window. EndWindow then lays the still picture over
    // them, and they show through its holes.
    World::Show(World::Part::Moving);
    Render(camera);
    World::Show(World::Part::All);
}

using WantedPictures = std::vector<Answer<std::optional<Pixels>>>;

// The answers come later, from the library. Without a target it is the window.
void Read(fl::RenderTarget* target, int width, int height, WantedPictures answers) {
    struct Picture {
        Pixels pixels;
        WantedPictures answers;
    };
    // The pixels are read after this function has returned, so the buffer and the answers live on
    // the heap until the callback takes them over and deletes them.
    auto* const picture = new Picture{Pixels(width, height), std::move(answers)};
    fl::backend::PixelBufferDescriptor buffer(
        picture->pixels.rgba.data(), picture->pixels.rgba.size(), fl::backend::PixelDataFormat::RGBA,
        fl::backend::PixelDataType::UBYTE,
        [](void*, size_t, void* user) {
            const std::unique_ptr<Picture> done(static_cast<Picture*>(user));
            for (const auto& answer : done->answers) answer.Give(done->pixels);
        },
        picture);
    const auto columns = static_cast<uint32_t>(width), rows = static_cast<uint32_t>(height);
    if (target)
        g_painter->readPixels(target, 0, 0, columns, rows, std::move(buffer));
    else
        g_renderer->readPixels(0, 0, columns, rows, std::move(buffer));
}

// The window's cameras and the UI are drawn once more, into a texture.
void CaptureLarger(int width, int height, const Answer<std::optional<Pixels>>& answer) {
    const Shared<RenderTexture> texture = Make<RenderTexture>(width, height);
    const bool hasScene = Camera::DrawWindowInto(texture);
    fl::RenderTarget* const target = fl::RenderTarget::Builder()
                                         .texture(fl::RenderTarget::AttachmentPoint::COLOR,
                                                  gpu::Ready(*texture, Shader::Parameter::Kind::Texture))
                                         .build(*g_engine);
    gpu::UiRenderer::Update(/*isForPhoto:*/ true);
    gpu::UiRenderer::DrawInto(*target, width, height, !hasScene);
    Read(target, width, height, {answer});
    // The target is destroyed directly and not through Discard, so all work that uses it must be
    // finished first.
    g_engine->flushAndWait();
    g_engine->destroy(target);
}

// Whether the last picture is still being drawn after so many seconds. Simulated time has no hurry.
bool IsBusy(double patience) {
    if (!g_lastPicture) return false;
    const Stopwatch waiting;
    const uint64_t nanoseconds =
        Clock::IsHeadless() ? fl::Fence::FENCE_WAIT_FOR_EVER : static_cast<uint64_t>(patience * 1e9);
    // The fence is flushed along with the commands before it; otherwise the wait could be for
    // something that was never sent off.
    const auto status = g_lastPicture->wait(fl::Fence::Mode::FLUSH, nanoseconds);
    const bool hasWaited = waiting.Seconds() > 0.001;
    g_isLate |= hasWaited;
    if (status == fl::Fence::FenceStatus::TIMEOUT_EXPIRED) return true;
    g_engine->destroy(std::exchange(g_lastPicture, nullptr));
    g_shownFrames = g_wholeFrames;
    const double took = g_sinceHandedOver.Seconds();
    // After a real wait the time is exact. Without one the picture may have been ready for long,
    // so the time is only an upper limit: with 12 ms known, 20 ms changes nothing, while 9 ms
    // lowers it to 9.
    g_drawingSeconds = hasWaited ? took : std::min(g_drawingSeconds, took);
    return false;
}

// The game doesn't wait for pictures: while one is still being drawn, it goes on and looks again after a moment.
constexpr double kMoment = 0.016;

// A frame begins while the last picture is still being drawn, but so late that both are ready together: what it shows
// should be new.
void PaceFrame() {
    if (!g_engine || Clock::IsHeadless()) return;
    // What remains of the drawing, less what the game needs. With 30 ms of drawing, handed over 10
    // ms ago, and 8 ms for the game, it waits up to 12 ms. With 50 ms of drawing, 32 ms are left:
    // it waits 16 ms, and if the picture is still busy this frame goes without one.
    const double left = g_drawingSeconds - g_sinceHandedOver.Seconds() - g_ownSeconds;
    if (IsBusy(std::clamp(left, 0.0, kMoment)) && left > kMoment) g_isDue = false;
    g_sinceBegin.Restart();
}

// Sleeps, measures and reports to Quality, so it must run at most once a frame; IsFrameDue keeps
// its answer.
bool WantsPicture() {
    if (!g_isDrawing && g_wantedPictures.empty()) return false;
    if (!Window::IsShown()) std::this_thread::sleep_for(std::chrono::milliseconds(15));
    // Taken before IsBusy, whose wait isn't the game's own time.
    g_ownSeconds = g_sinceBegin.Seconds();
    if (!Window::IsShown() || IsBusy(kMoment)) return false;
    const double late = std::exchange(g_isLate, false) ? g_sincePicture.Seconds() : 0;
    // A frame that kept its scene says nothing about the cost of drawing one, so Quality doesn't
    // hear of it.
    if (!std::exchange(g_isSceneKept, false)) Quality::NoteFrame(late);
    g_sincePicture.Restart();
    return true;
}

// After the cameras: the UI, and pictures for whoever asked.
void EndWindow() {
    // IsFrameDue is also true without an engine, hence the separate test.
    if (g_engine && gpu::IsFrameDue()) {
        BeginWindow();
        const Stopwatch ours;
        // Without a graphics card, what covers the whole window takes long. The next frame is prepared meanwhile.
        if (g_isSoftware) g_lastPicture = g_engine->createFence();
        // The scene first, since the UI lies over it.
        gpu::ScaledScene::Draw(*g_renderer);
        gpu::UiRenderer::Draw(*g_renderer);
        const bool isWanted = !g_wantedPictures.empty();
        // The window can be read only between beginFrame and endFrame, and after all is drawn. The
        // exchange empties the list, so each request is answered by one picture.
        if (isWanted) Read(nullptr, Window::Width(), Window::Height(), std::exchange(g_wantedPictures, {}));
        g_renderer->endFrame();
        if (!g_isSoftware) g_lastPicture = g_engine->createFence();
        g_sinceHandedOver.Restart();
        g_wholeFrames += gpu::UiRenderer::IsWhole();
        g_wantsScene = false;
        if (isWanted && Clock::IsHeadless())
            g_engine->flushAndWait();  // simulated time would run on meanwhile
        gpu::FreeDiscarded();
        ++g_figures.frames;
        g_figures.ourMilliseconds += ours.Seconds() * 1000;
    }
    // Where nobody looks, there is no frame to hold up.
    if (gpu::IsFrameDue() || !g_isDrawing || !Window::IsShown()) gpu::CountNextUploads();
    g_hasUi = g_hasBegun = false;
    g_isDue.reset();
}

// The level that the machine can keep up with; a single picture may take its time. --quality overrules it.
void ChooseQuality() {
    const std::string driver = Window::GraphicsDriver();
    g_isSoftware = Window::IsDrawnBySoftware();
    int level = Quality::kLevels - 1;
    const char* reason = "";
    // The order decides: a level that was asked for wins over a picture, and a picture over the
    // lack of a graphics card.
    if (Arguments::Has("quality")) {
        level = ToInt32(Arguments::Number("quality", 0));
        reason = ", as asked";
    } else if (Renderer::HasFixedQuality()) {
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
int gpu::EngineNumber() { return g_engineNumber; }

bool gpu::IsFrameDue() {
    if (!g_engine) return true;
    if (!g_isDue) g_isDue = WantsPicture();
    return *g_isDue;
}

bool gpu::IsSceneDue(const std::vector<Ref<Camera>>& cameras) {
    if (!g_engine) return true;
    UpdateUi();
    g_isSceneKept = true;  // a frame without a scene can't tell whether that has too many pixels
    if (UiRenderer::HidesScene() && !g_wantsScene) return false;
    const Stopwatch ours;
    g_isSceneKept = ScaledScene::IsKept(cameras);
    g_figures.ourMilliseconds += ours.Seconds() * 1000;
    // Even a kept scene is due when it has holes, as its moving surfaces are drawn anew each time.
    return !g_isSceneKept || ScaledScene::HasHoles();
}

void gpu::Draw(Camera& camera) {
    if (!g_engine) return;
    const Stopwatch ours;
    ++g_figures.cameras[camera.GetNode()->Name()];
    World::Update();
    // Made at the first drawing, and again after the engine was restarted.
    if (!camera.m_gpu || !camera.m_gpu->IsCurrent()) camera.m_gpu = std::make_shared<GpuView>();
    g_figures.ourMilliseconds += ours.Seconds() * 1000;
    if (!camera.m_target) return DrawIntoWindow(camera);
    // Others may show the texture that is about to change, so this counts as a change. Drawing
    // into the window doesn't.
    World::NoteChange();
    Render(camera);
}

void gpu::DrawAlone(fl::View& view, bool clears) {
    // The painter has its own clear options, so changing them here leaves those of the window's
    // renderer as Start set them.
    g_painter->setClearOptions({{0, 0, 0, 0}, clears, clears});
    g_painter->renderStandaloneView(&view);
}

bool Renderer::Start() {
    // Without a driver the first call only asks Mesa for software drawing and returns false. The
    // variable is then set, so a later call in the same process goes on.
    if (Window::GraphicsDriver().empty() && !std::getenv("LIBGL_ALWAYS_SOFTWARE")) {
        setenv("LIBGL_ALWAYS_SOFTWARE", "1", 0);
        return false;
    }
    ChooseQuality();
    Quality::drawsAllPixels = Clock::IsHeadless();
    gpu::KeepBufferToWrite();
    if (g_isSoftware) {
        gpu::FillPixelsEarly();
        gpu::KeepHeldLocks();
    }
    g_engine = fl::Engine::create(fl::Engine::Backend::OPENGL);
    if (!g_engine) throw Error("No graphics are available on this display");
    ++g_engineNumber;
    g_renderer = g_engine->createRenderer();
    g_painter = g_engine->createRenderer();
    g_renderer->setClearOptions({{0, 0, 0, 1}, true, true});
    g_window = g_engine->createSwapChain(Window::NativeHandle());
    // The callbacks stay registered after Stop, so a second engine must not add them again.
    if (g_engineNumber == 1) {
        App::On(FrameStep::Pacing, 0, PaceFrame);
        App::On(FrameStep::Drawing, 0, EndWindow);
    }
    return true;
}

// Takes down the users of the engine first, then what was discarded, then the renderers and the
// window's surface, and the engine last. Without an engine it does nothing.
void Renderer::Stop() {
    if (!g_engine) return;
    gpu::UiRenderer::Stop();
    gpu::ScaledScene::Stop();
    gpu::World::Stop();
    gpu::FreeDiscarded();
    if (g_lastPicture) g_engine->destroy(std::exchange(g_lastPicture, nullptr));
    g_engine->destroy(g_painter);
    g_engine->destroy(g_renderer);
    g_engine->destroy(g_window);
    fl::Engine::destroy(&g_engine);
    g_engine = nullptr;
}

bool Renderer::IsRunning() { return g_engine != nullptr; }
void Renderer::SetDrawing(bool isDrawing) { g_isDrawing = isDrawing; }
bool Renderer::IsPhotographed() { return !g_wantedPictures.empty(); }

Routine Renderer::FrameShown(bool hasScene) {
    constexpr double kPatience = 60;  // seconds
    // Only a picture handed over after this call will do: with 7 noted, it waits until 8 are
    // shown. It also ends after the patience runs out, or at once where no picture is to be
    // expected, so returning is no proof that one was seen.
    const int64_t last = g_wholeFrames;
    const double end = Clock::RealTime() + kPatience;
    g_wantsScene |= hasScene;
    while (g_engine && !Clock::IsHeadless() && g_isDrawing && (Window::IsShown() || hasScene) &&
           g_shownFrames <= last && Clock::RealTime() < end)
        co_await NextFrame();
}

bool Renderer::IsSoftware() { return g_isSoftware; }
bool Renderer::HasFixedQuality() {
    return Arguments::Has("quality") || (Arguments::Has("picture") && !Arguments::Has("screen"));
}
Renderer::Stats Renderer::TakeStats() {
    Stats figures = std::exchange(g_figures, {});
    // At least one, so that a span without pictures doesn't divide by zero. Two seconds with 100
    // pictures give 20 ms each.
    const int count = std::max(figures.frames, 1);
    figures.milliseconds = g_sinceFigures.Seconds() * 1000 / count;
    figures.ourMilliseconds /= count;
    if (const Ref<Camera> camera = Camera::Main(); camera && camera->m_gpu)
        std::tie(figures.draws, figures.triangles) = gpu::World::CountInView(*camera->m_gpu->lens, *camera);
    figures.meshes = GpuMesh::count;
    figures.materials = GpuMaterial::count;
    figures.textures = GpuTexture::count;
    g_sinceFigures.Restart();
    return figures;
}

Answer<std::optional<Pixels>> Capture(Ref<Camera> camera, int width, int height) {
    Answer<std::optional<Pixels>> answer;
    if (!Renderer::IsRunning() || !camera || width <= 0 || height <= 0) {
        answer.Give(std::nullopt);
        return answer;
    }
    // The camera draws into a texture of the wanted size for once, and gets its own target back
    // below.
    const Shared<RenderTexture> own = std::exchange(camera->m_target, Make<RenderTexture>(width, height));
    camera->DrawOnce();
    gpu::UiRenderer::DrawOver(*camera->m_gpu->target, width, height, *camera);
    camera->m_target = own;
    // The camera has its own target again, but its GpuView keeps the temporary one and the texture
    // behind it until it next draws, so they can still be read here.
    Read(camera->m_gpu->target, width, height, {answer});
    if (Clock::IsHeadless()) g_engine->flushAndWait();  // simulated time would run on meanwhile
    return answer;
}

// A larger picture is drawn at once. One of the window's size waits for EndWindow, and meanwhile
// its request makes a picture due even when drawing is switched off, though not while the window
// is hidden.
Answer<std::optional<Pixels>> CaptureWindow(int superSize) {
    Answer<std::optional<Pixels>> answer;
    if (!Renderer::IsRunning())
        answer.Give(std::nullopt);
    else if (superSize > 1)
        CaptureLarger(Window::Width() * superSize, Window::Height() * superSize, answer);
    else
        g_wantedPictures.push_back(answer);
    return answer;
}

}  // namespace torvex
