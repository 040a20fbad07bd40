/*
 * Turns a glow sprite about the upright axis by where the camera stands, and shrinks or fades it
 * as the camera leaves the beam. OnCreate registers a camera callback that hands the camera's
 * position to Face; without a running renderer it stops after setting the scale. Rotation, scale
 * and opacity hold whatever the last call to Face left there.
 */
#include "game/scenery/light_glow.h"

#include "core/motion.h"
#include "engine/render/camera.h"
#include "engine/render/mesh.h"
#include "engine/render/renderer.h"

namespace torvex::game {

DESCRIBE(LightGlow, Component) {
    FIELDS(Size, ScaleSizeWithAngle, ScaleOpacityWithAngle, DontLookAtCamera, BrakeLightOnly, AlwaysOn,
           AngleLimit, ForwardRotationX, ForwardRotationY);
}

void LightGlow::OnCreate() {
    GetNode()->SetLocalScale(Vector3(Size));
    if (!Renderer::IsRunning()) return;
    Camera::Listen(this, [this, sprite = Find<MeshRenderer>()](const Camera& camera) {
        if (sprite && sprite->IsActiveAndEnabled() && camera.Mask() >> GetNode()->Layer() & 1)
            Face(camera.GetNode()->Position());
    });
}

void LightGlow::Face(const Vector3& eye) {
    // Zero stands for not worked out yet; once this is set, later changes to the two angles have
    // no effect.
    if (Dot(Forward, Forward) < 1e-10f)
        Forward = FromEuler({ForwardRotationX, ForwardRotationY, 0}) * kForward;
    Node& node = *GetNode();
    const Vector3 toEye = eye - node.Position();
    if (!DontLookAtCamera) node.SetRotation(AngleAxis(Heading(toEye) + 180, kUp));
    if (!ScaleSizeWithAngle && !ScaleOpacityWithAngle) return;

    const Ref<Node> parent = node.Parent();
    const float off =
        90 / AngleLimit * (1 - Dot(parent ? parent->Rotation() * Forward : Forward, Normalised(toEye)));
    // At an AngleLimit of 90, an eye 60 degrees off the beam gives off = 0.5 and a share of 0.875;
    // at 90 degrees the share is 0, and the clamp keeps it there further round.
    const float share = std::max(1 - off * off * off, 0.0f);
    // Never quite 0: its matrix must stay one that can be undone.
    if (ScaleSizeWithAngle) node.SetLocalScale(Vector3(std::max(share * Size, 1e-4f)));
    if (!ScaleOpacityWithAngle) return;
    if (const Ref<MeshRenderer> sprite = GlowMaterial ? nullptr : Find<MeshRenderer>();
        sprite && sprite->SlotCount() > 0)
        GlowMaterial = sprite->SharedMaterial(0);
    static const PropertyID opacity("_Opacity");
    if (GlowMaterial) GlowMaterial->Set(opacity, share);
}

}  // namespace torvex::game
