// Draws the canvases on the screen over the scene, at the window's full size.
#pragma once

#include "engine/render/filament/library.h"

namespace torvex::gpu {

class UiRenderer {
public:
    // Brings the library up to date with the UI: before the frame begins. What takes long may be missing from a few
    // frames, but never from a photo.
    static void Update(bool isForPhoto = false);
    static bool HidesScene();  // nothing of it can be seen behind the UI
    static bool IsWhole();     // nothing is missing from this frame
    static void Draw(fl::Renderer& renderer);
    static void DrawInto(fl::RenderTarget& target, int width, int height,
                         bool clears);  // scaled to that size
    // The canvases that name a camera, over what it has captured.
    static void DrawOver(fl::RenderTarget& target, int width, int height, const Camera& captured);
    static void Stop();
};

}  // namespace torvex::gpu
