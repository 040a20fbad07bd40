// A finished milestone event: how many of its stages the player has reached.
#pragma once

#include "game/data/events/milestone_event.h"
#include "ui/results/event_complete.h"

namespace torvex::game {

struct MilestoneEventCompletePopupData : EventCompletePopupData {
    REGISTERED(MilestoneEventCompletePopupData)
public:
    Shared<MilestoneEventCompletedPlayerData> PlayerData;
    bool PlayerCompletedEvent = false;
};

class MilestoneEventCompletePopup : public EventCompletePopup {
    REGISTERED(MilestoneEventCompletePopup)
public:
    using Data = MilestoneEventCompletePopupData;

    // From Milestone_Completed; none for another payload.
    static Shared<Data> CreatePopupDataFromEvent(const Value& payload);
    static int32_t GetHighestMilestoneCompleted(const MilestoneEvent& event,
                                                const MilestoneEventCompletedPlayerData& player);
    // For developers: as if the event had just ended, with what the player has earned or with all that there is.
    // Without an event it is a made-up one.
    static void DebugShowFakePopup(const Shared<MilestoneEvent>& event, bool withPlayerProgress);

private:
    void ShowResult() override;

    Ref<Label> m_playerMilestoneReachedLabel, m_totalMilestonesLabel;
    Ref<Shadow> m_milestonesCompletedShadow;  // its colour says how many are missing
    Colour m_allMilestonesCompleteColor = Colour::kWhite, m_oneMilestoneIncompleteColor = Colour::kWhite,
           m_moreThanOneMilestoneIncompleteColor = Colour::kWhite;
};

}  // namespace torvex::game
