// What the player's privacy choices mean for all adverts.
#pragma once

namespace torvex::game {

struct AdPrivacy {
    static constexpr const char* k_sCcpaEnabledKey = "CcpaEnabled";  // his data must not be sold
    static bool IsTargetingRuledOut();  // a privacy mode of some advert network rules out targeted adverts
};

}  // namespace torvex::game
