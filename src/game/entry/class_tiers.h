// How the player gets through a class beside the road: he browses its tiers, and its bosses tier after tier.
#pragma once

#include "game/player/race_event_payload.h"

namespace torvex::game {

// One tier of a class in which races of a kind are held.
struct ClassTier {
    game::CarClass CarClass = game::CarClass::None;
    int32_t Tier = 0;
    int32_t PrevTier = 0;    // whose bosses come first; 0 for none
    bool Completed = false;  // all its races are won
    bool Locked = false;     // until the previous tier is completed
};

// Of the kind Ladder or Boss. Only bosses have an order.
List<ClassTier> ClassTiersOf(CarClass carClass, RaceEventType kind);

// Where the player wants to go on: an index of a tier with races left to win. A ladder follows his cars, bosses their
// order. With nothing left it stays with the one that was shown last.
int StartingTier(const List<ClassTier>& tiers, RaceEventType kind, int lastShown);

}  // namespace torvex::game
