// What the popup before a smash race shows. When it closes, it lets the race go on.
#pragma once

#include "core/registry.h"

namespace torvex::game {

struct SmashEventIntroPopupData : Record {
    REGISTERED(SmashEventIntroPopupData)
public:
    std::vector<int32_t> m_obstaclePointValues;  // rising
};

}  // namespace torvex::game
