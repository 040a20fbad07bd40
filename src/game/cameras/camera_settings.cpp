/*
 * Draws the scene into a temporary texture, often smaller than the window, and lets a second
 * camera show it on a full-screen quad, with extra passes for depth, particles and the mirror.
 * OnUpdate builds the second camera when it is wanted. OnBeforeCull picks the route for the frame,
 * redirects the main camera and publishes the textures as shader globals; OnAfterDraw undoes this
 * and then draws the mirror. Both change the main camera's own target and mask, so they must stay
 * a pair.
 */
#include "game/cameras/camera_settings.h"

#include "engine/app/display.h"
#include "engine/engine.h"
#include "engine/object/layers.h"
#include "engine/render/mesh_lod.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "game/cameras/post_effects_camera_controller.h"
#include "game/cameras/rear_view_mirror_size.h"
#include "game/car_body/car_shadow.h"
#include "game/car_body/car_visuals.h"
#include "game/car_body/driver_controller.h"
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"
#include "game/player/race_options.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {
namespace {

constexpr float k_mainRenderHeightMin = 540;

float MainRenderScale() {
    return DeviceQuality::ResolutionScaleToFloat(DeviceQuality::MainRenderTextureResolutionScale);
}

// Of the window's scene in this frame. It has fewer than the window while frames take too long.
int SceneLines() {
    const int lines = ToInt32(Display::Size().y);
    // A photograph gets the full number of lines, whatever the current scale.
    if (Renderer::IsPhotographed()) return lines;
    return static_cast<int>(std::lround(static_cast<float>(lines) * Quality::SceneScale(lines)));
}

uint32_t MaskOf(const std::vector<std::string>& layers) {
    uint32_t mask = 0;
    for (const std::string& layer : layers) mask |= Layers::Mask({layer});
    return mask;
}

// Its corners are the window's, wherever the camera stands.
Shared<Mesh> MakeFullScreenQuad() {
    MeshData quad;
    for (const Vector2 corner : {Vector2(-1, -1), Vector2(1, -1), Vector2(-1, 1), Vector2(1, 1)})
        quad.vertices.push_back({Vector3(corner, 0), -kForward, corner * 0.5f + 0.5f});
    quad.parts.push_back({"screen", {0, 1, 2, 1, 3, 2}});
    return Make<Mesh>(std::move(quad));
}

}  // namespace

DESCRIBE_VALUE(CameraSettings::RearViewMirrorSettings) { FIELDS(m_layerMask, m_lodBias, m_farClip); }
DESCRIBE(CameraSettings, Component) {
    FIELDS(m_enablePostEffects, m_enableOffScreenParticles, m_enableDepth, m_depthLayerMask,
           m_particlesLayerMask, m_fieldOfView, m_rearViewMirrorSettingsLow, m_rearViewMirrorSettingsMedium,
           m_rearViewMirrorSettingsHigh, m_rearViewMirrorSettingsVeryHigh);
}

CameraSettings::Size CameraSettings::ParticlesTextureSize() {
    const float scale =
        DeviceQuality::ResolutionScaleToFloat(DeviceQuality::ParticleRenderTextureResolutionScale);
    return {static_cast<int>(Display::Size().x * scale), static_cast<int>(Display::Size().y * scale)};
}

// Never fewer lines than can be looked at, unless the window's scene itself has fewer.
CameraSettings::Size CameraSettings::MainRenderTextureSize() {
    const Vector2 window = Display::Size();
    const float height =
        window.y * DeviceQuality::ResolutionScaleToFloat(DeviceQuality::ScreenResolutionScale);
    // For a window of 1920 x 1080 at screen scale 1 and main scale 0.4, 432 lines are raised to
    // 540. In a window 400 lines high the floor is 400, so the texture never outgrows the scaled
    // window.
    const float wanted = std::max(height * MainRenderScale(), std::min(k_mainRenderHeightMin, height));
    const int lines = std::min(static_cast<int>(wanted), SceneLines());
    // The width follows from the final number of lines to keep the window's proportions: 540 of
    // 1080 lines give 960 of 1920 columns.
    return {static_cast<int>(window.x * static_cast<float>(lines) / window.y), lines};
}

CameraSettings::Size CameraSettings::RearViewMirrorTextureSize() {
    const auto scaled = [](int pixels) {
        // At least one pixel, as a small scale could otherwise round a side down to 0.
        return std::max(static_cast<int>(static_cast<float>(pixels) * MainRenderScale()), 1);
    };
    return {scaled(RearViewMirrorSize::Width), scaled(RearViewMirrorSize::Height)};
}

bool CameraSettings::PostEffectsActive() const { return m_postEffectsScript && m_postEffectsScript->Active; }

void CameraSettings::SetPostEffectsActive(bool isActive) {
    if (m_postEffectsScript) m_postEffectsScript->Active = isActive;
}

void CameraSettings::OnRestart() {
    if (m_postEffectsScript) m_postEffectsScript->OnRestart();
}

// ---------------------------------------------------------------- the second camera

void CameraSettings::OnUpdate() {
    // Runs on each update while the effects are off, which is harmless because DestroyPostEffects
    // does nothing when there is no instance.
    if (!m_enablePostEffects) return DestroyPostEffects();
    if (!m_postEffectsInstance) CreatePostEffects();
}

// Each failure goes through DisablePostEffects, which also clears m_enablePostEffects; otherwise
// OnUpdate would try again, and warn again, on each update.
void CameraSettings::CreatePostEffects() {
    m_mainCamera = Find<Camera>();
    m_postEffectsInstance = Instantiate("PostEffectsCamera", GetNode());
    if (!m_postEffectsInstance) return DisablePostEffects("No PostEffectsCamera prefab found.");
    m_postEffectsScript = m_postEffectsInstance->Find<PostEffectsCameraController>();
    m_postEffectsCam = m_postEffectsInstance->Find<Camera>();
    if (!m_postEffectsCam) return DisablePostEffects("No camera found on the PostEffectsCamera prefab.");
    // One place after the main camera, whose finished texture it shows.
    m_postEffectsCam->m_order = m_mainCamera->m_order + 1;
    if (!CreateFullScreenQuad()) DisablePostEffects("MainRenderTextureToScreen shader does not exist.");
}

// The quad hangs below the instance and is destroyed with it. False means that the shader is
// missing and nothing was made.
bool CameraSettings::CreateFullScreenQuad() {
    const Shared<Shader> shader = Resources::Load<Shader>("MainRenderTextureToScreen");
    if (!shader) return false;
    const Ref<Node> node = Node::Make("Screen", m_postEffectsInstance);
    node->SetLayer(m_postEffectsInstance->Layer());
    node->SetLocalPosition(kForward);  // in view
    m_fullScreenQuad = node->Add<MeshRenderer>();
    m_fullScreenQuad->SetMesh(MakeFullScreenQuad());
    m_fullScreenQuad->SetMaterial(0, Make<Material>(shader));
    m_fullScreenQuad->SetCastsShadows(false);
    return true;
}

// From now on the scene is drawn straight into the window.
void CameraSettings::DisablePostEffects(std::string_view reason) {
    Debug::LogWarning(reason);
    m_enablePostEffects = false;
    DestroyPostEffects();
}

void CameraSettings::DestroyPostEffects() {
    if (m_postEffectsInstance) Destroy(std::exchange(m_postEffectsInstance, nullptr));
    // These pointed into the instance, so they are cleared with it; OnBeforeCull and OnLateUpdate
    // test them to learn whether the second camera exists.
    m_postEffectsCam = nullptr;
    m_postEffectsScript = nullptr;
    m_fullScreenQuad = nullptr;
}

void CameraSettings::OnDisable() {
    DestroyPostEffects();
    // The auxiliary cameras stand on nodes of their own, outside the instance, so each node has to
    // be destroyed here. The next pass that needs one makes it again.
    for (Ref<Camera>* camera : {&m_depthCam, &m_particlesCam, &m_rearViewMirrorCam})
        if (*camera) Destroy(std::exchange(*camera, nullptr)->GetNode());
}

void CameraSettings::OnLateUpdate() {
    // The second camera has nothing new to show when the main one is covered or off. m_mainCamera
    // is set whenever m_postEffectsCam is, as CreatePostEffects fills it first.
    if (m_postEffectsCam)
        m_postEffectsCam->m_isCovered = m_mainCamera->m_isCovered || !m_mainCamera->IsActiveAndEnabled();
}

// ---------------------------------------------------------------- a frame

// Who takes a picture of the scene has given the camera a texture of his own. Plain pixels cost less than their way
// through a texture, unless that has fewer.
void CameraSettings::OnBeforeCull() {
    if (m_enableDepth && !m_depthLayerMask.empty()) RenderDepth();
    const auto [width, height] = MainRenderTextureSize();
    // On plain quality with 1080 scene lines, a texture of 1080 lines is skipped and one of 540 is
    // used. Off-screen particles need the detour at any size, because the quad's material is told
    // about them.
    const bool isWorthIt = !Quality::Current().isPlain || height < SceneLines() || m_enableOffScreenParticles;
    m_postEffectsEnabled = m_postEffectsCam && !m_mainCamera->m_target && isWorthIt;
    if (m_fullScreenQuad) m_fullScreenQuad->SetEnabled(m_postEffectsEnabled);
    // The flag is false by now, so OnAfterDraw will leave the camera's target and mask alone.
    if (!m_postEffectsEnabled) return;
    // Must come before the particle pass, which reads this mask and then takes the particle layers
    // out of the main camera's.
    m_originalCullingMask = m_mainCamera->Mask();
    m_fullScreenQuad->SharedMaterial(0)->Set("OFF_SCREEN_PARTICLES",
                                             m_enableOffScreenParticles && RenderOffScreenParticles());
    m_mainCamera->m_target = RenderTexture::Temporary(width, height);
    ShaderGlobals::Set("_MainRenderTexture", m_mainCamera->m_target);
    ShaderGlobals::SetKeyword("MAIN_RENDER_TEXTURE", true);
}

void CameraSettings::RenderDepth() {
    if (!m_depthCam) {
        const Shared<Material> distances = Resources::Load<Material>("depth");
        // An empty mask stops OnBeforeCull from calling this again, so a missing material is
        // looked up only once.
        if (!distances) return m_depthLayerMask.clear();
        m_depthCam = MakeAuxiliaryCamera("DepthCamera");
        m_depthCam->m_background = Camera::Background::Plain;
        m_depthCam->m_colour = Colour::kWhite;
        m_depthCam->m_hasEffects = false;
        // A clone, because "reach" is written to it below and would otherwise change the shared
        // asset.
        m_depthCam->m_replacement = Asset<Material>(distances.Clone());
    }
    Camera& camera = *m_depthCam;
    CopyViewTo(camera);
    camera.SetMask(MaskOf(m_depthLayerMask));
    // Set on each pass, since the far plane has just been copied from the main camera and may have
    // changed.
    camera.m_replacement->Set("reach", camera.m_far);
    const TextureFormat exact = TextureFormat::RFloat;
    const auto [width, height] = MainRenderTextureSize();
    // Where float textures aren't supported, an ordinary colour format takes their place.
    camera.m_target = RenderTexture::Temporary(
        width, height, {.format = IsSupported(exact) ? exact : TextureFormat::RGBA32});
    camera.DrawOnce();
    // Hands the texture to the shaders and empties the camera's target, so that the camera doesn't
    // hold on to a temporary texture of a past frame.
    ShaderGlobals::Set("_CameraDepthTexture", std::exchange(camera.m_target, nullptr));
    ShaderGlobals::SetKeyword("DEPTH_RENDERED", true);
}

// False where their texture would be no smaller than the scene's.
bool CameraSettings::RenderOffScreenParticles() {
    const auto [width, height] = ParticlesTextureSize();
    if (height >= MainRenderTextureSize().second) return false;
    if (!m_particlesCam) {
        m_particlesCam = MakeAuxiliaryCamera("OffScreenParticlesCamera");
        m_particlesCam->m_background = Camera::Background::Plain;
        m_particlesCam->m_colour = Colour::kClear;
        m_particlesCam->m_replacement = Asset<Material>("DepthTextureReplacement");
    }
    const uint32_t particles = MaskOf(m_particlesLayerMask);
    Camera& camera = *m_particlesCam;
    CopyViewTo(camera);
    // With depth enabled the pass covers all that the main camera was to show, through the
    // replacement material; without it, the particle layers alone.
    camera.SetMask(m_enableDepth ? m_originalCullingMask : particles);
    camera.m_target = RenderTexture::Temporary(width, height);
    camera.DrawOnce();
    ShaderGlobals::Set("_OffScreenParticlesTexture", std::exchange(camera.m_target, nullptr));
    // Else the particles would be drawn twice, here and in the main scene. OnAfterDraw restores
    // the mask.
    m_mainCamera->RemoveFromCullingMask(particles);
    return true;
}

// The pose and lens are copied for each pass, so the auxiliary cameras needn't be children of this
// node.
void CameraSettings::CopyViewTo(Camera& camera) const {
    const Ref<Camera> main = Find<Camera>();
    camera.GetNode()->SetWorldPose(GetNode()->WorldPose());
    camera.m_near = main->m_near;
    camera.m_far = main->m_far;
    camera.m_fieldOfView = main->m_fieldOfView;
}

// It draws only when it is told to.
Ref<Camera> CameraSettings::MakeAuxiliaryCamera(const char* name) const {
    const Ref<Camera> camera = Node::Make(name)->Add<Camera>();
    camera->SetEnabled(false);
    camera->m_hasShadows = false;
    return camera;
}

void CameraSettings::OnAfterDraw() {
    // Switched off even if this frame never set them, so that nothing drawn later, the mirror
    // included, reads the textures of this view.
    for (const char* keyword : {"DEPTH_RENDERED", "MAIN_RENDER_TEXTURE"})
        ShaderGlobals::SetKeyword(keyword, false);
    if (std::exchange(m_postEffectsEnabled, false)) {
        m_mainCamera->m_target = nullptr;
        m_mainCamera->SetMask(m_originalCullingMask);
    }
    // Has to follow the restoration: with the frame's own target still set the mirror would return
    // at once, and a mask borrowed from the main camera would lack the particle layers.
    if (RaceOptions::IsOn(OptionType::RearViewMirror)) RenderRearViewMirror();
}

// ---------------------------------------------------------------- the mirror

void CameraSettings::RenderRearViewMirror() {
    const Ref<Camera> main = Find<Camera>();
    // A target that is still set belongs to somebody else, and such a picture gets no mirror.
    if (main->m_target) return;
    if (!m_rearViewMirrorCam) m_rearViewMirrorCam = MakeAuxiliaryCamera("RearViewMirrorCamera");
    const RearViewMirrorSettings& settings = MirrorSettings();
    Camera& camera = *m_rearViewMirrorCam;
    camera.GetNode()->SetWorldPose(MirrorPose());
    camera.m_near = main->m_near;
    camera.m_far = settings.m_farClip;
    camera.m_fieldOfView = m_fieldOfView;
    // Without layers of its own the mirror shows what the main camera shows.
    camera.SetMask(settings.m_layerMask.empty() ? main->Mask() : MaskOf(settings.m_layerMask));
    const auto [width, height] = RearViewMirrorTextureSize();
    camera.m_target = RenderTexture::Temporary(width, height);

    // Detail is chosen for the mirror's own pose and far plane, so this must follow their setting
    // and precede the drawing.
    MeshLod::ForceUpdateAll(camera, settings.m_lodBias);
    // These switches act on all cars, not on this camera alone. They go back on right after the
    // draw, so no early return may come between.
    CarShadow::EnableAll(false);
    DriverController::EnableAll(false);
    camera.DrawOnce();
    CarShadow::EnableAll(true);
    DriverController::EnableAll(true);
    ShaderGlobals::Set("_RearViewMirrorTexture", std::exchange(camera.m_target, nullptr));
}

const CameraSettings::RearViewMirrorSettings& CameraSettings::MirrorSettings() const {
    switch (Quality::Level()) {
        case 1: return m_rearViewMirrorSettingsMedium;
        case 2: return m_rearViewMirrorSettingsHigh;
        case 3: return m_rearViewMirrorSettingsVeryHigh;
        // Level 0 and any level above 3 use the low settings.
        default: return m_rearViewMirrorSettingsLow;
    }
}

// Without a player's car: what is behind the camera.
Pose CameraSettings::MirrorPose() const {
    const Ref<CarController> car = CurrentRace::Exists() ? CurrentRace::Get()->PlayerCar : nullptr;
    if (car && car->Visuals) return car->Visuals->GetRearViewMirrorTransforms();
    const Pose ahead = GetNode()->WorldPose();
    // Multiplied from the left, the half turn is about the world's up axis; the position stays the
    // camera's.
    return {ahead.position, AngleAxis(180, kUp) * ahead.rotation};
}

}  // namespace torvex::game
