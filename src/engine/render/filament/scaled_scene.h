// The window's scene, drawn in fewer pixels than the window has. The UI stays sharp over it.
#pragma once

#include "engine/render/filament/library.h"

namespace torvex::gpu {

struct ScaledScene {
    // What the window's cameras fill in this frame; none when they draw all of its pixels.
    static Shared<RenderTexture> Target();
    // Into the window, before the UI. Nothing when no camera has asked for the target since the last call.
    static void Draw(fl::Renderer& renderer);
    static void Stop();
};

}  // namespace torvex::gpu
