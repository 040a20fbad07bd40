// Looks at the scene along its node's forward axis.
#pragma once

#include "engine/object/component.h"
#include "engine/render/material.h"

namespace torvex {

struct GpuView;

struct Ray {
    Vector3 from{0}, direction{0, 0, 1};
};

class Camera : public Component {
    REGISTERED(Camera)
public:
    // What stands where nothing is drawn.
    NESTED_ENUM(Background, uint8_t, Sky, Plain, Keep)

    static Ref<Camera>
    Main();  // the first one with the tag "MainCamera"; else the first to draw into the window

    // ---- what it sees; degrees and metres
    float m_fieldOfView = 60;  // from the lower to the upper edge
    float m_height = 0;        // of what a camera without perspective sees; 0 for one with perspective
    float m_near = 0.3f, m_far = 5000;
    std::vector<std::string> m_layers;  // by name; when empty, all but stand-ins and what lies on a lens

    // ---- how it draws
    int m_order = 0;  // lower ones draw first
    Background m_background = Background::Sky;
    Colour m_colour = Colour::kBlack;  // of a plain background
    Vector4 m_viewport{0, 0, 1, 1};    // left, bottom, width and height of its part of the target
    bool m_hasEffects = true;          // tone, bloom and smooth edges
    Shared<RenderTexture> m_target;    // none for the window
    int m_face = 0;                    // of a cube: right, left, up, down, behind, ahead
    bool m_hasShadows = true;
    bool m_flipsWinding = false;  // for a mirrored view, which turns triangles inside out
    bool m_isCovered = false;     // by the UI: it stays the main camera, and draws nothing into the window
    bool m_seesOnlyCanvases = false;  // those in the world that name it; it draws no scene
    Asset<Material> m_replacement;    // everything is drawn with it instead of its own

    // In the place of those that follow from lens and node. Both look along -z, with depth from -1 to 1.
    std::optional<Matrix4> m_projection, m_worldToCamera;

    // Into its target, inside the call, with the scene and the materials as they are now; also while the camera is
    // disabled, and from another camera's callbacks.
    void DrawOnce();

    // What they drew there a moment ago, without the UI. None when that went straight into the window; whoever needs it
    // says so a frame before.
    static Shared<RenderTexture> LastOfWindow();
    static void KeepNextOfWindow();
    // All that draw into the window, into a texture instead. False when there are none.
    static bool DrawWindowInto(const Shared<RenderTexture>& target);

    // Notices of every camera that draws, for as long as their owner lives or until it stops listening. They come
    // before the camera's own OnBeforeCull and after its OnAfterDraw. What they write into materials counts for a
    // camera with a target and for the window's first one. While nothing changes in the scene or in the cameras, the
    // window keeps its picture: its cameras don't draw, and nobody is told.
    using Listener = std::function<void(Camera&)>;
    static void Listen(const Ref<Component>& owner, Listener beforeDraw, Listener afterDraw = {});
    static void StopListening(const Component& owner);

    uint32_t Mask() const;  // the layers as bits
    void SetMask(uint32_t mask);
    void AddToCullingMask(uint32_t layers) { SetMask(Mask() | layers); }
    void RemoveFromCullingMask(uint32_t layers) { SetMask(Mask() & ~layers); }

    // Pixels count from the lower left corner of the target; depth in metres along the view.
    Vector3 ToScreen(const Vector3& worldPoint) const;
    Ray ToRay(const Vector2& pixel) const;
    Matrix4 Projection() const;  // depth from -1 to 1
    Matrix4 WorldToCamera() const;
    Vector2 TargetSize() const;  // in pixels
    float Aspect() const;        // width by height

    void OnEnable() override;
    void OnDisable() override;

    std::shared_ptr<GpuView> m_gpu;  // for the renderer

private:
    static void DrawAll();
    static const std::vector<Ref<Camera>>& InOrder();   // those with a target first
    static const std::vector<Ref<Camera>>& OfWindow();  // those that draw into it now
    void Draw();

    mutable std::optional<uint32_t> m_mask;
};

}  // namespace torvex
