/*
 * Sets up a scene that shows off the renderer, then turns a car in it on each update. Starting
 * places the stage along the road, if there is one, prepares the ghost, and gives the mirror's
 * camera and glass one shared texture, so that the glass shows what the camera sees.
 */
#include "tools/render_showcase.h"

#include "engine/object/spline_path.h"
#include "engine/render/camera.h"
#include "engine/render/quality.h"
#include "engine/uikit/image.h"
#include "game/car_body/car_visuals.h"
#include "game/scenery/shader_lods.h"

namespace torvex::game {

DESCRIBE(RenderShowcase, Component) {
    FIELDS(m_stage, m_car, m_ghost, m_mirrorCamera, m_mirrorGlass, m_distance);
}

void RenderShowcase::OnStart() {
    ShaderLods::SetLod(std::max(ShaderLods::LowLod - Quality::Level(), 0));
    if (const Ref<SplinePath> road = First<SplinePath>()) {
        const Spline::Frame at = road->InWorld().At(road->InWorld().TF(m_distance));
        m_stage->SetWorldPose({at.position, at.Rotation()});
    }
    Instantiate("RoomLighting", m_stage);

    const Ref<CarVisuals> ghost = m_ghost->Find<CarVisuals>();
    ghost->CreateGhostProxies();
    ghost->SetGhostOpacity(1);
    ghost->EnableShadow(false);

    const Ref<Camera> mirror = m_mirrorCamera->Find<Camera>();
    mirror->m_target = Make<RenderTexture>(384, 96);
    m_mirrorGlass->Find<RawImage>()->SetTexture(mirror->m_target);
}

void RenderShowcase::OnUpdate() {
    constexpr float kSweep = 150, kSeconds = 2;  // degrees of the circle that it drives, and in how long
    m_seconds += Clock::Step();
    // The angle is -150 degrees at the start, -75 after one second and 0 after two, and it keeps
    // growing from there.
    m_car->Parent()->SetLocalRotation(AngleAxis(kSweep * (m_seconds / kSeconds - 1), kUp));
}

}  // namespace torvex::game
