/*
 * Describes the painting values of the finish line, and scrolls a texture by rewriting its offset
 * on each update.
 */
#include "game/tracks/track_decor.h"

#include "engine/render/mesh.h"

namespace torvex::game {

DESCRIBE(FinishLineMesh, Component) {
    FIELDS(m_material, m_length, m_width, m_direction, m_forwardOffset, m_points, m_surfaceOffset, m_uvScale,
           m_surfaceLayerMask);
}
DESCRIBE(textureUV_animTest, Component) { FIELDS(AnimSpeed); }

void textureUV_animTest::OnStart() { rend = Find<MeshRenderer>(); }

// A texture's scale and offset are the four numbers of one parameter.
void textureUV_animTest::OnUpdate() {
    const Shared<Material> material = rend ? rend->OwnMaterial(0) : nullptr;
    if (!material || !material->Has("_MainTex_ST")) return;
    const Vector4 before = material->GetVector("_MainTex_ST");
    // The offset comes from the clock and isn't summed up, so frame rate doesn't matter: at speed
    // 0.5, time 3 gives 1.5. The scale stays.
    material->Set("_MainTex_ST",
                  Vector4(before.x, before.y, 0, static_cast<float>(Clock::Time()) * AnimSpeed));
}

}  // namespace torvex::game
