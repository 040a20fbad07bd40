// A sheet that covers a whole target, and a view of nothing but that.
#pragma once

#include "engine/render/filament/library.h"

namespace torvex::gpu {

// It lies behind everything.
class Curtain {
public:
    const utils::Entity entity;

    // Of so many columns and rows, for shaders whose values don't run evenly across the screen.
    explicit Curtain(const fl::MaterialInstance* material, int cells = 1);
    ~Curtain();

private:
    fl::VertexBuffer* m_vertices;
    fl::IndexBuffer* m_indices;
};

// The material's shader stands in device space.
class FullScreenPass {
public:
    fl::View* const view;

    explicit FullScreenPass(const fl::MaterialInstance* material);
    ~FullScreenPass();
    void SetSize(int width, int height);

private:
    Curtain m_curtain;
    utils::Entity m_eye;
    fl::Scene* m_scene;
};
void DrawInto(RenderTexture& target, FullScreenPass& pass);

}  // namespace torvex::gpu
