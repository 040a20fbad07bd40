// The window's scene in a texture: in fewer pixels than the window has, or kept while nothing in it changes. The UI
// stays sharp over it.
#pragma once

#include "engine/render/filament/library.h"

namespace torvex::gpu {

struct ScaledScene {
    // Whether the texture still shows what these cameras, all of the window's, see. It is then in the window without
    // them.
    static bool IsKept(const std::vector<Ref<Camera>>& cameras);
    // Whether it is clear where surfaces move. The window's camera draws those alone, behind it.
    static bool HasHoles();
    // What the window's cameras fill in this frame; none when they draw all of its pixels.
    static Shared<RenderTexture> Target();
    // Into the window, before the UI. Nothing when no camera has asked for the target since the last call.
    static void Draw(fl::Renderer& renderer);
    static void Stop();
};

}  // namespace torvex::gpu
