// Losses since the last rematch for an advert. Wins don't change it; it is kept across runs.
#pragma once

#include "game/player/race_event_payload.h"

namespace torvex::game {

struct LossesSinceRematch {
    static constexpr const char* kRaceLossStreakVantorPrefs = "LossStreakCount";
    static constexpr int kLossStreakForAd = 3, kMinTierForAd = 1, kMaxTierForAd = 3;

    // Milestones count, and road races early in the campaign unless they are against a ghost.
    static bool Counts(const Shared<RaceEventPayload>& race);
    static void RegisterRaceLoss(const Shared<RaceEventPayload>& race);
    static int GetLossStreakCount();
    static bool EarnsRematch(const Shared<RaceEventPayload>& race) {
        return Counts(race) && GetLossStreakCount() >= kLossStreakForAd;
    }
    static void Reset();
};

}  // namespace torvex::game
