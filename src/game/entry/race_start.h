// What follows RaceStarted: the boss has his say, the backend lets the race start, and the track loads.
#pragma once

#include "engine/engine.h"
#include "game/player/race_event_payload.h"

namespace torvex::game {

// True when a BossPopUp has opened; the race is to start once that has closed.
bool OpenBossQuote(const RaceEventPayload& payload);

// Whether the backend lets the race start. A failure has shown itself by then.
Routine AskForRaceStart(Shared<RaceEventPayload> race, Answer<bool> isAllowed);

// Of the race controller's pending race. When the backend refuses, the request's overlay takes over.
Routine DelayedRaceStart(Answer<bool> isAllowed = {});

}  // namespace torvex::game
