// A polished floor: before the main camera draws, the scene is drawn once more, mirrored in the plane of this node.
// Shaders find the picture in "_RealtimeReflectionTex" while "_RealtimeRenderDisabledOffset" is 0.
#pragma once

#include "engine/render/camera.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {

// Only on high quality. One at a time draws; another one waits until that goes off.
class RealtimeReflection : public Component {
    REGISTERED(RealtimeReflection)
public:
    NESTED_ENUM(Resolution, int32_t, Full, High, Medium, Low)
    static constexpr float k_highQualityResolutionScale = 0.75f, k_mediumQualityResolutionScale = 0.5f,
                           k_lowQualityResolutionScale = 0.25f;

    std::vector<std::string> m_reflectionMask;  // layers; all when empty
    Resolution m_resolution = Resolution::High;
    Colour m_clearColor = Colour::kClear;
    float m_clipPlaneOffset = -1;  // metres above the plane below which nothing is mirrored
    float m_offsetY = 0;           // of the plane, above the node
    bool m_useMipMaps = false, m_trilinearFilter = false;

    // ---- a rough floor blurs it, at a quarter of the size; offsets are pixels
    bool m_blurReflection = false, m_intermediateDownsample = true;
    float m_downsampleOffset = 1.5f;
    int32_t m_blurIterations = 1;
    float m_blurOffset = 1.5f;

    void SetResolution(DeviceQuality::ResolutionScale scale);
    float GetRenderTextureScale() const;
    const Ref<Camera>& ReflectionCamera() const { return m_reflectionCamera; }  // none until it has drawn

    // A plane is its normal, and how far it is from the origin against that.
    static Matrix4 CalculateReflectionMatrix(const Vector4& plane);
    static Vector4 CameraSpacePlane(const Matrix4& worldToCamera, const Vector3& point,
                                    const Vector3& normal);
    // The projection with its near plane moved onto another one.
    static Matrix4 CalculateObliqueMatrix(Matrix4 projection, const Vector4& clipPlane);

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void BecomeActive();
    void Render(const Camera& main);
    void Aim(const Camera& main);
    Shared<RenderTexture> Blur(const Shared<RenderTexture>& sharp);
    Shared<RenderTexture> Pass(int pass, const Shared<RenderTexture>& from, int width, int height,
                               bool isLast = false);

    static inline Ref<RealtimeReflection> g_active;
    Ref<Camera> m_reflectionCamera;
    Shared<Material> m_blurMaterial;
};

}  // namespace torvex::game
