// Names for the people that a race is driven against.
#pragma once

#include "game/data/races/boss_database.h"
#include "game/data/races/race_event_data.h"

namespace torvex::game {

// One of the made-up ones, the same each time for the same race; without a race, the name that fits everybody.
std::string OpponentNameOf(const Shared<RaceEventData>& event);
std::string BossName(const BossData& boss);          // the short one, in the player's language
std::string InSentence(const std::string& name);     // "the Mayor", as in "Defeat the Mayor"
std::string NameOrUnknown(const std::string& name);  // "Unknown" for somebody without one

}  // namespace torvex::game
