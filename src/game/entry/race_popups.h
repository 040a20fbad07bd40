// Which popup a tap on a race opens. The first time that the player meets a kind of race, its help comes before.
#pragma once

#include "game/player/race_event_payload.h"

namespace torvex::game {

// False when the race can't be entered any more, or when the player is asked for another car instead.
bool OpenRacePopup(const Shared<RaceEventPayload>& payload, bool showCarSelectOnInvalidTier);

// Of the preference that is false once that help has been shown.
std::string ShowIntroductionKey(RaceEventType kind);

}  // namespace torvex::game
