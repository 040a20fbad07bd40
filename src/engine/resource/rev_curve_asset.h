// How an engine's revs rise and fall.
#pragma once

#include "engine/resource/resources.h"

namespace torvex {

class RevCurveAsset : public DataAsset {
    REGISTERED(RevCurveAsset)
public:
    Curve m_acceleration_curve{{{0, 0}, {1, 1}}}, m_deceleration_curve{{{0, 0}, {1, 1}}};
};

}  // namespace torvex
