// Takes a tester's player to a fixed point of the campaign, by a batch of the backend's development requests.
#pragma once

#include "engine/engine.h"
#include "game/data/enums.h"

namespace torvex::game {

class TutorialShortcuts {
public:
    // Each includes those before it.
    enum class Goal : uint8_t {
        InitialFTUE,
        LiveEvents,
        OffRoad,
        Italy,
        LastBossRaceOfTierS,
        CampaignComplete
    };

    // One batch runs at a time. The game quits when it is through, since its screens know nothing of the change.
    static bool IsBatchRunning();
    static void SkipTo(Goal goal);
    static void UnlockRemainingRoadTiers();
    static void CompleteAllSteps();

    static bool IsChanging(FTUEStory story);
    static void StartStep(FTUEStory story, FTUEStep step);
    static void CompleteStep(FTUEStory story, FTUEStep step);  // claims the starter car that it would skip

    static Routine ClaimStarterCar();  // nothing when it was chosen already
};

}  // namespace torvex::game
