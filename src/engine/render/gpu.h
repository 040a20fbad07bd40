// What the rest of this folder asks of the library that draws. Without a renderer the calls do nothing.
#pragma once

#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/mesh.h"

namespace torvex::gpu {

// After a parameter changed.
void Apply(Material& material, size_t parameter);

// What the next frames draw, and stop drawing.
void Show(MeshRenderer& renderer);
void Hide(MeshRenderer& renderer);
void Show(Light& light);
void Hide(Light& light);
void Show(Camera& camera);
void Hide(Camera& camera);

}  // namespace torvex::gpu
