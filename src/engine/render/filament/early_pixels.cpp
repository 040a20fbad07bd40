#include "engine/render/filament/early_pixels.h"

#include <dlfcn.h>

#include <utility>

namespace torvex::gpu {
namespace {

using DrawCall = void(unsigned mode, unsigned lowest, unsigned highest, int count, unsigned type,
                      const void* indices);

// Filament calls OpenGL through libepoxy, which has a variable for each function. At its first call the function looks
// itself up and replaces that.
DrawCall** g_entry = nullptr;
DrawCall* g_draw = nullptr;
void (**g_flush)() = nullptr;
int g_indices = 0;  // since the last flush

void DrawAndFlush(unsigned mode, unsigned lowest, unsigned highest, int count, unsigned type,
                  const void* indices) {
    constexpr int kIndices = 3 * 16'000;
    const bool coversView = count == 3;  // such as the scene below the UI
    *g_entry = g_draw;
    g_draw(mode, lowest, highest, count, type, indices);
    g_draw = *g_entry;
    *g_entry = DrawAndFlush;

    g_indices += count;
    if (g_indices < kIndices && !coversView) return;
    g_indices = 0;
    (*g_flush)();
}

}  // namespace

void FillPixelsEarly() {
    if (g_entry) return;
    g_flush = static_cast<void (**)()>(dlsym(RTLD_DEFAULT, "epoxy_glFlush"));
    if (!g_flush) return;
    g_entry = static_cast<DrawCall**>(dlsym(RTLD_DEFAULT, "epoxy_glDrawRangeElements"));
    if (g_entry) g_draw = std::exchange(*g_entry, DrawAndFlush);
}

}  // namespace torvex::gpu
