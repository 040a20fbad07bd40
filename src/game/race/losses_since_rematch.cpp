/*
 * Keeps the streak as one integer in the preferences, which grows only by losses in races that
 * Counts accepts.
 */
#include "game/race/losses_since_rematch.h"

#include "game/base/game.h"
#include "game/player/user_tier_manager.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

bool LossesSinceRematch::Counts(const Shared<RaceEventPayload>& race) {
    if (!race) return false;
    if (RaceEventTypeExtensions::IsMilestoneEvent(race->RaceEventType())) return true;
    // Without a game or a tier manager the tier is 0, which is below kMinTierForAd, so a road race
    // doesn't count then.
    const int tier =
        Game::Exists() && Game::UserTierManager() ? Game::UserTierManager()->CurrentCampaignTier() : 0;
    return tier >= kMinTierForAd && tier <= kMaxTierForAd && race->CarClass() == CarClass::Road &&
           !RaceEventTypeExtensions::IsPvGEvent(race->RaceEventType());
}

void LossesSinceRematch::RegisterRaceLoss(const Shared<RaceEventPayload>& race) {
    if (Counts(race)) VantorPlayerPrefs::SetInt(kRaceLossStreakVantorPrefs, GetLossStreakCount() + 1);
}

int LossesSinceRematch::GetLossStreakCount() { return VantorPlayerPrefs::GetInt(kRaceLossStreakVantorPrefs); }

void LossesSinceRematch::Reset() {
    // Writes only where a streak is stored already, so a reset doesn't create the key.
    if (VantorPlayerPrefs::HasKey(kRaceLossStreakVantorPrefs))
        VantorPlayerPrefs::SetInt(kRaceLossStreakVantorPrefs, 0);
}

}  // namespace torvex::game
