// The interface to the rendering backend. Without a renderer the calls do nothing.
#pragma once

#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/mesh.h"

namespace torvex::gpu {

// After a parameter changed.
void Apply(Material& material, size_t parameter);
// Whoever draws with it must ask for it again.
void Invalidate(Material& material);

// Paints a part of a sky before the scene that shows it is there. False once it is whole.
bool PrepareSky(const Shared<Environment>& environment);

// What the next frames draw, and stop drawing.
void Show(MeshRenderer& renderer);
void Hide(MeshRenderer& renderer);
void Show(Light& light);
void Hide(Light& light);

// False while the last picture is still being drawn, or nobody looks. Without a renderer each frame is due.
bool IsFrameDue();
// False while the UI hides the scene that these cameras draw into the window, and while nothing in it changes.
bool IsSceneDue(const std::vector<Ref<Camera>>& cameras);
// A target is filled at once; the window's picture ends with the frame.
void Draw(Camera& camera);
// The window's scene of the last frames, where that was kept or drawn in fewer pixels; else none.
Shared<RenderTexture> LastScene();
void KeepNextScene();
void Cover(RenderTexture& target, Material& material);
void GenerateMips(RenderTexture& texture);
// Does what can be done before the first frame that shows it, on any thread.
void PrepareUpload(Texture& texture, Pixels pixels);
void PrepareUpload(Mesh& mesh);
// Sends a material with its textures, or a picture, before anything shows it.
void Upload(Material& material);
void Upload(Texture& texture);
// False once enough goes up with the next frame: more would hold it up.
bool HasRoomForUploads();

}  // namespace torvex::gpu
