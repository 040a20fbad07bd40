// What the developer pages show of a live event, and how they change the player's progress in it.
#pragma once

#include "game/live_events/race_event_manager.h"

namespace torvex::game {

void DrawLiveEvent(const Shared<EventBase>& event);

}  // namespace torvex::game
