// Which prizes of an event are shown first.
#pragma once

#include "game/data/events/live_event.h"
#include "game/data/reward_item_data.h"

namespace torvex::game {

// The best first, as this kind of event ranks them; of one kind of prize, the larger amount.
void SortByWorth(const RewardItemData::Items& rewards, LiveEventType event);

}  // namespace torvex::game
