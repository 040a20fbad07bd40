/*
 * Turns counts of won races into whether a race or a campaign is locked, open or completed.
 * BossesBeaten picks the count that TurnOfBoss expects, while the other rules read the progress
 * records directly. Nothing is stored between calls; only AreEarlierBossesBeaten looks up further
 * data, in TierDatabase.
 */
#include "game/data/races/race_turns.h"

#include "game/data/races/race_database.h"
#include "game/data/wire/user_tier.h"

namespace torvex::game {

RaceTurn TurnOfBoss(const RaceEventData& race, int32_t bossesBeaten, int32_t carPP) {
    // BossIndex counts from 1. For the boss with index 3, before is 2: one win leaves him locked,
    // two open him if the car has MinPP, and three mean he is beaten, whatever the car's power.
    const int32_t before = race.BossIndex - 1;
    if (bossesBeaten > before) return {.isCompleted = true};
    return {.isLocked = bossesBeaten < before || carPP < race.MinPP};
}

int32_t BossesBeaten(RaceEventType kind, const UserTier& tier, const List<Shared<UserTier>>& tiersOfClass) {
    if (kind != RaceEventType::BossLadder) return tier.bossRacesWon;
    int32_t beaten = 0;
    for (const Shared<UserTier>& one : tiersOfClass) beaten += one->bossLadderRacesWon;
    return beaten;
}

RaceTurn TurnOfLadderRace(int32_t place, int32_t numRaces, int32_t racesWon) {
    // With 5 races and 2 wins, places 0 and 1 are completed, place 2 is open, and 3 and 4 are
    // locked.
    return {.isLocked = place > racesWon, .isCompleted = racesWon >= numRaces || place < racesWon};
}

bool IsSuperBoostRaceOpen(const TierData& tier, const UserTier& progress) {
    if (progress.bossRacesWon != tier.BossEvents.Count() || progress.wonSuperBoostBossEvent) return false;
    return !progress.attemptedSuperBoostBossEvent || progress.purchasedSuperBoost;
}

bool AreEarlierBossesBeaten(const TierData& tier, const List<Shared<UserTier>>& tiersOfClass) {
    return std::ranges::all_of(tiersOfClass, [&](const Shared<UserTier>& progress) {
        const Shared<TierData> data = TierDatabase::Get(tier.CarClass, progress->tierIndex);
        // This tier and higher ones don't count, and a tier without data holds nobody back. An
        // empty list gives true.
        return progress->tierIndex >= tier.Tier || !data ||
               progress->bossRacesWon >= data->BossEvents.Count();
    });
}

bool IsLapsCampaignOpen(const List<Shared<UserTier>>& roadTiers) {
    constexpr int32_t kTracksAndLapsTierUnlock = 5, kTracksAndLapsBossUnlock = 3;
    return std::ranges::any_of(roadTiers, [](const Shared<UserTier>& progress) {
        return progress->tierIndex == kTracksAndLapsTierUnlock &&
               progress->bossRacesWon >= kTracksAndLapsBossUnlock;
    });
}

}  // namespace torvex::game
