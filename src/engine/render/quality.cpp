#include "engine/render/quality.h"

namespace torvex {
namespace {

// clang-format off
constexpr QualityLevel kSettings[Quality::kLevels] = {
    // scale shadows samples  edges  bloom  contact  plain  sky   mirror     particles, detail
    {1,      0,      1,       false, false, false,   true,  512,  64,  32,   500,  0.5f},
    {0.75f,  1024,   1,       true,  false, false,   false, 512,  128, 64,   1500, 0.7f},
    {1,      2048,   1,       true,  true,  false,   false, 1024, 256, 256,  4000, 1},
    {1,      4096,   4,       true,  true,  true,    false, 1024, 256, 1024, 8000, 1.4f},
};
// clang-format on
int g_level = Quality::kLevels - 1;

}  // namespace

int Quality::Level() { return g_level; }
void Quality::SetLevel(int level) { g_level = std::clamp(level, 0, kLevels - 1); }
const QualityLevel& Quality::Current() { return kSettings[g_level]; }

}  // namespace torvex
