// Accounts of other services that a player can be known by; a set of bits.
#pragma once

#include "core/registry.h"

namespace torvex::game {

ENUM(ESocialProvider, int32_t, k_eNone = 0, k_eUnassigned = 1, k_eFacebook = 2, k_eTwitter = 4,
     k_eGameCenter = 8, k_eGameCircle = 16, k_eGooglePlayGameServices = 32, k_eShare = 64, k_eGetSocial = 128,
     k_eAmazon = 256, k_eApple = 512, k_eAll = 268435455)

}  // namespace torvex::game
