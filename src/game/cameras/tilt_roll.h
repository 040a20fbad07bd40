// The picture rolls with a phone that steers.
#pragma once

#include "engine/camera/virtual_camera.h"

namespace torvex::game {

std::optional<float> TiltRoll();  // degrees; none while thumbs steer
// A frame's way towards so many degrees. Nothing without a camera.
void ApplyCameraRoll(const Ref<VirtualCamera>& camera, float dutch);

}  // namespace torvex::game
