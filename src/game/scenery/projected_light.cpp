/*
 * Hands light pictures and their scales to the shaders as global values. While enabled, both
 * components publish theirs from a camera callback, not just once. The globals belong to no single
 * instance, so two enabled ones of a type overwrite each other, and disabling either clears the
 * values until the next callback.
 */
#include "game/scenery/projected_light.h"

namespace torvex::game {

DESCRIBE(ProjectedTrackLightmap, Component) {}
DESCRIBE(WorldSpaceProbemap, Component) { FIELDS(m_scaleAndOffset); }

void ProjectedTrackLightmap::OnEnable() {
    Camera::Listen(this, [this](Camera&) { UpdateShaderParameters(); });
}

void ProjectedTrackLightmap::UpdateShaderParameters() const {
    // Goes out before the early return, so that shaders learn of a missing picture too.
    ShaderGlobals::Set("_ProjectedLightmapEnabled", m_projectedLightmap ? 1.0f : 0.0f);
    if (!m_projectedLightmap) return;
    ShaderGlobals::Set("_World2ProjectedLightmap", Vector4(m_heightScaleOffset, 0, 0));
    ShaderGlobals::Set("_ProjectedLightmap", m_projectedLightmap);
    ShaderGlobals::Set("_ProjectedLightmapScaleOffset", m_lightmapScaleOffset);
}

void ProjectedTrackLightmap::OnDisable() {
    Camera::StopListening(*this);
    ShaderGlobals::Set("_ProjectedLightmap", Shared<Texture>());
    ShaderGlobals::Set("_ProjectedLightmapEnabled", 0.0f);
}

void WorldSpaceProbemap::OnEnable() {
    Camera::Listen(this, [this](Camera&) { UpdateGlobalParameters(); });
}

// Both offsets count in widths: the pictures are square.
void WorldSpaceProbemap::UpdateGlobalParameters() const {
    const Vector4& map = m_scaleAndOffset;
    ShaderGlobals::Set("_WorldSpaceProbemap", m_worldSpaceProbemap);
    // The default sizes of 100 and offsets of -50 give scales of 0.01 and offsets of -0.5. Neither
    // width nor depth may be 0.
    ShaderGlobals::Set("_WorldSpaceProbemapParams",
                       Vector4(1 / map.x, 1 / map.y, map.z / map.x, map.w / map.x));
}

void WorldSpaceProbemap::OnDisable() {
    Camera::StopListening(*this);
    ShaderGlobals::Set("_WorldSpaceProbemap", Shared<Texture>());
    ShaderGlobals::Set("_WorldSpaceProbemapParams", Vector4(0));
}

}  // namespace torvex::game
