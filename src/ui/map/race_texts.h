// What the sign of a race says. Each is empty when there is nothing to say.
#pragma once

#include "game/entry/race_state.h"

namespace torvex::game {

std::string RaceName(const RaceEventPayload& payload);  // of the boss, the event, or the ladder's rung
std::string RaceKindTitle(const RaceEventPayload& payload);
std::string RoundText(const RaceEventPayload& payload);  // "7/12"

// Why it is closed, or how long until something happens.
struct RaceInfo {
    std::string text;
    bool isPower = false;  // the text is the PP that a boss asks for
};
RaceInfo InfoOf(const RaceEventPayload& payload, const RaceState& state);
// What a live event's countdown runs to.
std::string EventDescription(const RaceEventPayload& payload, const RaceState& state);

}  // namespace torvex::game
