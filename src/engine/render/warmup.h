// Shader warm-up. The driver compiles a shader at its first use, which would stall a frame.
#pragma once

#include "core/prelude.h"

namespace torvex {

// Draws a triangle with each of these shaders, in the light of the present scene, where nobody sees it.
void WarmUp(const std::vector<std::string>& shaders);

}  // namespace torvex
