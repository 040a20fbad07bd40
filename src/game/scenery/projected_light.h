// Pictures of the light along a road, as seen from above. Shaders look up there what reaches a spot: surfaces get no sun
// through the roof of a tunnel, and dust and smoke are as dark in it as the cars that raise them.
//
// Red: the share of the sun, green: the height of the road, blue: the share of the sky.
#pragma once

#include "engine/engine.h"
#include "engine/render/camera.h"
#include "engine/render/texture.h"

namespace torvex::game {

// For surfaces.
class ProjectedTrackLightmap : public Component {
    REGISTERED(ProjectedTrackLightmap)
public:
    Shared<Texture> m_projectedLightmap;        // none: all is lit
    Vector4 m_lightmapScaleOffset{1, 1, 0, 0};  // from x and z in the world to the texture's coordinates
    Vector2 m_heightScaleOffset{1, 0};  // from a height to what green tells of the highest that lies in shade

    void OnEnable() override;
    void OnDisable() override;

private:
    void UpdateShaderParameters() const;
};

// For particles.
class WorldSpaceProbemap : public Component {
    REGISTERED(WorldSpaceProbemap)
public:
    Shared<Texture> m_worldSpaceProbemap;
    Vector4 m_scaleAndOffset{100, 100, -50,
                             -50};  // metres: the width and depth of the picture, and its offset

    void OnEnable() override;
    void OnDisable() override;

private:
    void UpdateGlobalParameters() const;
};

}  // namespace torvex::game
