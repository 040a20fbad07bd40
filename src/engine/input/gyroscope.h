// How the device is turned. A desktop has no gyroscope; tests say what one would tell.
#pragma once

#include "core/enum_utils.h"
#include "core/math.h"

namespace torvex {

ENUM(DeviceOrientation, int32_t, Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, FaceUp,
     FaceDown)

struct Gyroscope {
    static inline bool IsSupported = false;
    static inline bool IsEnabled = false;           // it takes power, so it is off until somebody asks
    static inline Quaternion Attitude{0, 0, 0, 0};  // all zero while it doesn't work
    static inline DeviceOrientation Orientation = DeviceOrientation::Unknown;
};

}  // namespace torvex
