/*
 * Draws the scene mirrored in a plane and publishes the picture to the shaders for the main
 * camera. One component at a time does this, held in g_active; when it is disabled, another
 * enabled one takes over. Render makes its camera and blur material at first need, lets Aim set
 * the mirrored view, draws once, then sends the result through Blur if asked. Blur works by Pass,
 * which releases its input, so a picture handed to either must not be used afterwards.
 */
#include "game/scenery/realtime_reflection.h"

#include "core/motion.h"

namespace torvex::game {
namespace {

constexpr int kDownsample = 0, kAcross = 1, kUpright = 2;  // passes of the blur

float sgn(float value) { return static_cast<float>((value > 0) - (value < 0)); }

void Publish(const Shared<Texture>& picture) {
    ShaderGlobals::Set("_RealtimeReflectionTex", picture);
    ShaderGlobals::Set("_RealtimeRenderDisabledOffset", picture ? 0.0f : 1.0f);
}

}  // namespace

DESCRIBE(RealtimeReflection, Component) {
    FIELDS(m_reflectionMask, m_resolution, m_clearColor, m_clipPlaneOffset, m_offsetY, m_useMipMaps,
           m_trilinearFilter, m_blurReflection, m_intermediateDownsample, m_downsampleOffset,
           m_blurIterations, m_blurOffset);
}

void RealtimeReflection::SetResolution(DeviceQuality::ResolutionScale scale) {
    using Scale = DeviceQuality::ResolutionScale;  // the same factors under other numbers
    // Counting from Full makes that one 0, the first index in GetRenderTextureScale, whose table
    // is read without a range check.
    m_resolution = static_cast<Resolution>(static_cast<int>(scale) - static_cast<int>(Scale::Full));
}

float RealtimeReflection::GetRenderTextureScale() const {
    return std::array{1.0f, k_highQualityResolutionScale, k_mediumQualityResolutionScale,
                      k_lowQualityResolutionScale}[static_cast<size_t>(m_resolution)];
}

// ---------------------------------------------------------------- whose turn it is

void RealtimeReflection::OnCreate() {
    Publish(nullptr);
    if (DeviceQuality::GetQuality() < DeviceQuality::Quality::High) SetEnabled(false);
}

void RealtimeReflection::OnEnable() {
    if (!g_active) BecomeActive();
}

void RealtimeReflection::BecomeActive() {
    g_active = this;
    Camera::Listen(
        this, [this](Camera& camera) { Render(camera); }, [](Camera&) { Publish(nullptr); });
}

void RealtimeReflection::OnDisable() {
    if (g_active != Ref(this)) return;
    g_active = nullptr;
    Camera::StopListening(*this);
    if (m_reflectionCamera) Destroy(std::exchange(m_reflectionCamera, nullptr)->GetNode());
    ShaderGlobals::Set("_RealtimeRoughnessBlurBias", 0.0f);
    Publish(nullptr);
    // Comes last, so that the globals are cleared before the next one starts. With none waiting,
    // g_active stays null and the next OnEnable claims it.
    for (const Ref<RealtimeReflection>& waiting : All<RealtimeReflection>())
        if (waiting != Ref(this) && waiting->IsActiveAndEnabled()) return waiting->BecomeActive();
}

// ---------------------------------------------------------------- the picture

void RealtimeReflection::Render(const Camera& main) {
    // The mirror camera is not the main one, so drawing it cannot start another reflection from
    // here.
    if (&main != Camera::Main().Get() || main.m_height > 0) return;
    if (!m_reflectionCamera) {
        m_reflectionCamera = Node::Make("RealtimeReflectionCamera", GetNode())->Add<Camera>();
        m_reflectionCamera->SetEnabled(false);
        m_reflectionCamera->m_layers = m_reflectionMask;
        m_reflectionCamera->m_background = Camera::Background::Plain;
        m_reflectionCamera->m_hasEffects = m_reflectionCamera->m_hasShadows = false;
        // Mirroring reverses the order of a triangle's corners, so front faces would otherwise
        // count as back faces.
        m_reflectionCamera->m_flipsWinding = true;
    }
    if (m_blurReflection && !m_blurMaterial) {
        if (const Shared<Shader> shader = Resources::Load<Shader>("PostEffectBlur"))
            m_blurMaterial = Make<Material>(shader);
        // Without the shader the field itself is switched off, so the sharp picture is used and
        // loading is not tried again on the next call.
        m_blurReflection = static_cast<bool>(m_blurMaterial);
    }

    // At least 4 pixels a side, so that the quarter size in Blur does not come to 0.
    const Vector2 size = glm::max(main.TargetSize() * GetRenderTextureScale(), 4.0f);
    // Mip levels belong to the picture that is published, so with blur the last pass gets them
    // instead.
    const Shared<RenderTexture> sharp =
        RenderTexture::Temporary(ToInt32(size.x), ToInt32(size.y),
                                 {.hasMipLevels = m_useMipMaps && !m_blurReflection, .holdsLight = true});
    m_reflectionCamera->m_target = sharp;
    Aim(main);
    m_reflectionCamera->DrawOnce();

    const Shared<RenderTexture> picture = m_blurReflection ? Blur(sharp) : sharp;
    if (m_useMipMaps) picture->GenerateMips();
    picture->m_isTrilinear = m_trilinearFilter;
    ShaderGlobals::Set("_RealtimeRoughnessBlurBias", m_blurReflection ? -2.0f : 0.0f);
    Publish(picture);
}

void RealtimeReflection::Aim(const Camera& main) {
    const Vector3 point = GetNode()->Position() + kUp * m_offsetY, normal = GetNode()->Up();
    const Matrix4 mirror = CalculateReflectionMatrix(MathUtils::PlaneToVector4(normal, point));
    const Matrix4 worldToCamera = main.WorldToCamera() * mirror;

    Camera& camera = *m_reflectionCamera;
    // A rotation can't hold a mirroring, so the pose just flips the pitch, 10 degrees to -10; the
    // mirroring itself is in the matrix set below.
    camera.GetNode()->SetWorldPose({Vector3(mirror * Vector4(main.GetNode()->Position(), 1)),
                                    FromEuler(ToEuler(main.GetNode()->Rotation()) * Vector3(-1, 1, 1))});
    camera.m_colour = m_clearColor;
    camera.m_fieldOfView = main.m_fieldOfView;
    camera.m_near = main.m_near;
    camera.m_far = main.m_far;
    camera.m_worldToCamera = worldToCamera;
    // The near plane becomes the mirror plane, shifted along its normal, which cuts off what lies
    // behind the mirror.
    camera.m_projection = CalculateObliqueMatrix(
        main.Projection(), CameraSpacePlane(worldToCamera, point + normal * m_clipPlaneOffset, normal));
}

Shared<RenderTexture> RealtimeReflection::Blur(const Shared<RenderTexture>& sharp) {
    const int width = sharp->Width() / 4, height = sharp->Height() / 4;
    // A single step to a quarter of the size covers twice the distance of a step to a half, hence
    // the doubled offset.
    m_blurMaterial->Set("_TapOffset", m_downsampleOffset * (m_intermediateDownsample ? 1.0f : 2.0f));
    Shared<RenderTexture> picture =
        m_intermediateDownsample ? Pass(kDownsample, sharp, sharp->Width() / 2, sharp->Height() / 2) : sharp;
    picture = Pass(kDownsample, picture, width, height, m_blurIterations < 1);
    for (int i = 1; i <= m_blurIterations; ++i) {
        // Spreads wider with each round: 4 rounds with an m_blurOffset of 2 use 0.5, 1, 1.5 and 2.
        m_blurMaterial->Set("_BlurOffset",
                            static_cast<float>(i) / static_cast<float>(m_blurIterations) * m_blurOffset);
        picture = Pass(kUpright, Pass(kAcross, picture, width, height), width, height, i == m_blurIterations);
    }
    return picture;
}

// What it reads goes back to the pool.
Shared<RenderTexture> RealtimeReflection::Pass(int pass, const Shared<RenderTexture>& from, int width,
                                               int height, bool isLast) {
    const Shared<RenderTexture> to =
        RenderTexture::Temporary(width, height, {.hasMipLevels = isLast && m_useMipMaps, .holdsLight = true});
    m_blurMaterial->Set("pass", static_cast<float>(pass));
    to->Blit(from, *m_blurMaterial);
    RenderTexture::ReleaseTemporary(from);
    return to;
}

// ---------------------------------------------------------------- matrices

Matrix4 RealtimeReflection::CalculateReflectionMatrix(const Vector4& plane) {
    // Moves a point by twice its distance from the plane, which needs a unit normal: with the
    // plane at height 3, height 5 becomes 5 - 2 * 2 = 1.
    return Matrix4(1) - 2.0f * glm::outerProduct(Vector4(Vector3(plane), 0), plane);
}

Vector4 RealtimeReflection::CameraSpacePlane(const Matrix4& worldToCamera, const Vector3& point,
                                             const Vector3& normal) {
    // The 0 keeps the matrix's translation out of the normal; the 1 lets it move the point.
    return MathUtils::PlaneToVector4(Normalised(Vector3(worldToCamera * Vector4(normal, 0))),
                                     Vector3(worldToCamera * Vector4(point, 1)));
}

Matrix4 RealtimeReflection::CalculateObliqueMatrix(Matrix4 projection, const Vector4& clipPlane) {
    // The far corner of the view volume on the side the clip plane faces, brought back into camera
    // space.
    const Vector4 farCorner = glm::inverse(projection) * Vector4(sgn(clipPlane.x), sgn(clipPlane.y), 1, 1);
    const Vector4 scaled = clipPlane * (2 / glm::dot(clipPlane, farCorner));
    // The third row becomes the plane less the fourth row, so depth plus w equals the scaled
    // distance: 0 on the clip plane, and 2 at the far corner, where w is 1 and depth is therefore
    // 1, the far limit.
    for (int column = 0; column < 4; ++column) projection[column][2] = scaled[column] - projection[column][3];
    return projection;
}

}  // namespace torvex::game
