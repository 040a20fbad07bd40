// The picture rolls with a phone that steers.
#pragma once

#include "engine/camera/virtual_camera.h"

namespace torvex::game {

// Once a frame. Nothing without a camera, or while thumbs steer.
void ApplyCameraRoll(const Ref<VirtualCamera>& camera);

}  // namespace torvex::game
