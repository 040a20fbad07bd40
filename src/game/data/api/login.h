// What a login brings for this game, beside the token.
#pragma once

#include "game/data/wire/profile.h"

namespace torvex::game {

struct GameLoginResponse : LoginResponse<TorvexRacingUserAppProfile> {
    REGISTERED(GameLoginResponse)
public:
    std::optional<std::string> raceEndKey, raceEndVector;  // seal the results of races; never logged
};

}  // namespace torvex::game
