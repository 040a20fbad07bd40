// Which races of the map are the player's turn. The map shows them by these rules, and the backend opens no others.
#pragma once

#include "game/data/races/race_event_data.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

// Boss wins in the first road tier that open each kind of live event.
constexpr int32_t kSmashTierDBossWinsUnlockCount = 3, kPvETierDBossWinsUnlockCount = 4,
                  kPvGTierDBossWinsUnlockCount = 5, kMilestoneTierDBossWinsUnlockCount = 6;

struct RaceTurn {
    bool isLocked = false, isCompleted = false;
    bool IsOpen() const { return !isLocked && !isCompleted; }
};

// Bosses are beaten in their order, each of them once, and only a car with enough power may try.
// bossesBeaten: of the races that are counted together with this one; see BossesBeaten.
RaceTurn TurnOfBoss(const RaceEventData& race, int32_t bossesBeaten, int32_t carPP);
// A tier's bosses, or for a boss ladder those of the whole class.
int32_t BossesBeaten(RaceEventType kind, const UserTier& tier, const List<Shared<UserTier>>& tiersOfClass);

// place: of the race in its ladder, from 0.
RaceTurn TurnOfLadderRace(int32_t place, int32_t numRaces, int32_t racesWon);

// After a tier's last boss comes the race for his car. It may be tried once, and with the super boost until it is won.
bool IsSuperBoostRaceOpen(const TierData& tier, const UserTier& progress);

// A class whose tiers are all open from the start has their bosses one tier after the other.
bool AreEarlierBossesBeaten(const TierData& tier, const List<Shared<UserTier>>& tiersOfClass);
// Bosses of the last road tier open the campaign of the laps class.
bool IsLapsCampaignOpen(const List<Shared<UserTier>>& roadTiers);

}  // namespace torvex::game
