// What the popup before a smash race shows. When it closes, it lets the race go on.
#pragma once

#include "engine/uikit/screens/popup_base.h"

namespace torvex::game {

struct SmashEventIntroPopupData : VantorPopupData {
    REGISTERED(SmashEventIntroPopupData)
public:
    SmashEventIntroPopupData() : VantorPopupData(LocalisationKeys::None, LocalisationKeys::None) {}

    std::vector<int32_t> m_obstaclePoints;  // of each kind, rising
};

}  // namespace torvex::game
