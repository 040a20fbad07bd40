/*
 * Maps the tutorial's stories to their ranges of steps, and road tiers to the steps that belong to
 * them. Both are pure functions without state. A story with a single step has the same step at
 * both ends, so callers can treat it as a range like the others.
 */
#include "game/data/tutorial.h"

namespace torvex::game {

std::pair<FTUEStep, FTUEStep> GetFirstAndLastStoryStep(FTUEStory story) {
    using Step = FTUEStep;
    switch (story) {
        case FTUEStory::None: break;
        case FTUEStory::MainFTUE: return {Step::SteeringTutorial, Step::DailyBattleIntroduction};
        case FTUEStory::LootCrate: return {Step::LootCrateIntroduction, Step::LootCrateIntroduction};
        case FTUEStory::Augments: return {Step::AugmentIntroduction, Step::AugmentIntroduction};
        case FTUEStory::Customisations:
            return {Step::CustomisationIntroduction, Step::ClaimFreeCustomisation};
        case FTUEStory::Fuel: return {Step::FuelIntroduction, Step::FuelReminder};
        case FTUEStory::Tiers: return {Step::CompleteTier1, Step::CompleteTier5};
        case FTUEStory::Fusion: return {Step::FusionIntroduction, Step::FusionIntroduction};
        case FTUEStory::CarInventory: return {Step::CarInventoryIntroduction, Step::CarInventoryIntroduction};
        case FTUEStory::OffRoad: return {Step::OffRoadIntroduction, Step::OffRoadLadder1};
        case FTUEStory::Italy: return {Step::ItalyIntroduction, Step::ItalyLadder1};
        case FTUEStory::Clubs: return {Step::ClubsIntroduction, Step::ClubsIntroduction};
        case FTUEStory::TorvexPass: return {Step::TorvexPassIntroduction, Step::TorvexPassProPass};
        case FTUEStory::TracksAndLaps:
            return {Step::TracksAndLapsIntroduction, Step::TracksAndLapsShopIntroduction};
    }
    // Reached by FTUEStory::None and by a value that no case covers.
    return {Step::None, Step::None};
}

FTUEStep StepOfReachingTier(int32_t tier) {
    const int32_t first = static_cast<int32_t>(FTUEStep::CompleteTier1);
    const int32_t last = static_cast<int32_t>(FTUEStep::CompleteTier5);
    // Tier 2 gives CompleteTier1 and tier 3 the value after it. The clamp turns tiers below 2 into
    // CompleteTier1 and those that are too high into CompleteTier5. This relies on the
    // CompleteTier steps having consecutive enum values.
    return static_cast<FTUEStep>(first + std::clamp(tier, 2, 2 + last - first) - 2);
}

}  // namespace torvex::game
