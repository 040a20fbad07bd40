// Small things on a track that need a few values or a little motion.
#pragma once

#include "engine/engine.h"
#include "engine/render/material.h"
#include "game/tracks/collision_layers.h"

namespace torvex {
class MeshRenderer;
}

namespace torvex::game {

// How the finish line is painted across the road, for the tools that draw it. Metres.
class FinishLineMesh : public Component {
    REGISTERED(FinishLineMesh)
public:
    static constexpr const char *kFinishLineObjectName = "FinishLine",
                                *kFinishLineMeshName = "FinishLineMesh";
    NESTED_ENUM(Direction, int32_t, X, Y, Z, NegativeX, NegativeY, NegativeZ)

    Asset<Material> m_material;
    float m_length = 30, m_width = 1;
    Direction m_direction = Direction::X;
    float m_forwardOffset = 2, m_surfaceOffset = 0.01f, m_uvScale = 1;
    int32_t m_points = 20;
    int32_t m_surfaceLayerMask = CollisionLayers::kPaintedSurfaces;
};

// Lets the main texture of its node run, as falling water does.
class textureUV_animTest : public Component {
    REGISTERED(textureUV_animTest)
public:
    float AnimSpeed = 0.5f;  // of the texture's height in a second

    void OnStart() override;
    void OnUpdate() override;

private:
    Ref<MeshRenderer> rend;
};

}  // namespace torvex::game
