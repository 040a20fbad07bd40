// Which steps each story of the tutorial has.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

constexpr CarUpgradeType kFreeUpgradeType = CarUpgradeType::Intake;  // the part that the tutorial upgrades

// The first and the last one; None for no story.
std::pair<FTUEStep, FTUEStep> GetFirstAndLastStoryStep(FTUEStory story);

// Reaching the second road tier starts CompleteTier1, and so on.
FTUEStep StepOfReachingTier(int32_t tier);

}  // namespace torvex::game
