// What the event hub shows of an event that the player takes part in: his next rung, milestone, or place.
#pragma once

#include "engine/object/event_subscriber.h"
#include "game/data/events/milestone_event.h"
#include "game/data/events/pvg_event.h"
#include "ui/ghost_events/race_popup.h"
#include "ui/kit/profile.h"

namespace torvex::game {

class ClubMark;
class EventHubGrandPrize;
class PvGEventLeaderboardElement;
class PvGEventPrizesTierContainer;
class RaceEventNameElement;
class RaceEventPrizeElement;

class EventHubRegisteredLadderPanel : public Component {
    REGISTERED(EventHubRegisteredLadderPanel)
public:
    void Refresh(const Shared<LadderEvent>& event, const Shared<RaceEventPayload>& race);

private:
    Ref<Node> m_ladderRungContainer;  // none is left at the top
    Ref<Label> m_raceTitleLabel, m_raceNumberLabel;
    Ref<RaceEventPrizeElement> m_raceEventPrizeElement;
    Ref<RaceEventNameElement> m_raceEventNameElement;
};

class EventHubRegisteredMilestonePanel : public Component {
    REGISTERED(EventHubRegisteredMilestonePanel)
public:
    void Refresh(const Shared<MilestoneEvent>& event);

private:
    void ShowGatheredRewards(const Shared<MilestoneEvent>& event, int32_t milestones);
    void ShowRacesLeft(const MilestoneEvent& event, int32_t racesDone);

    Ref<Label> m_stageValueText, m_raceValueText, m_rewardsMilestoneValueText, m_noMilestonesReachedText;
    Ref<EventHubGrandPrize> m_accumulatedRewards;
    Ref<Node> m_wonSoFar, m_nothingWon;
    Ref<ProfilePicture> m_opponentPicture;
    Ref<ClubMark> m_opponentClub;
    Ref<Label> m_opponentName;
};

class EventHubRegisteredPvGPanel : public EventSubscriber {
    REGISTERED(EventHubRegisteredPvGPanel)
public:
    // The prizes of a place: the tier's number is -1 for all places behind the last tier.
    struct Prizes {
        Shared<LiveEventRewardTier> tier;  // none when nothing is won there
        int32_t firstPlace = 1, lastPlace = 1;
        int index = -1;
    };
    static Prizes PrizesAt(const PvGEventRewardTrophyGroup& group, int32_t position, int32_t bucketSize);

    void Refresh(const Shared<PvGEvent>& event);
    void StopUpdating();

protected:
    void Subscribe() override;

private:
    using LeaderboardState = FetchedListElement::State;
    void UpdatePrizes();
    void UpdateLeaderboardEntry();
    void OnReceivedLeaderboard(const Value& payload);
    Routine DelayedSetLeaderboardReceivedState();

    Ref<FetchedListElement> m_positionContainer;  // the plate, or why there is none
    Ref<PvGEventLeaderboardElement> m_eventHubPositionElement;
    Ref<Node> m_eventCurrentPrizeContainer;
    Ref<PvGEventPrizesTierContainer> m_pvgEventPrizes;
    Ref<EventHubGrandPrize> m_eventGrandPrizes;
    Shared<PvGEvent> m_pvgEvent;
};

class EventHubRegisteredPanel : public Component {
    REGISTERED(EventHubRegisteredPanel)
public:
    void Refresh(const Shared<EventBase>& event, const Shared<RaceEventPayload>& race);
    void StopUpdating();

private:
    Ref<EventHubRegisteredPvGPanel> m_pvgPanel;
    Ref<EventHubRegisteredLadderPanel> m_ladderPanel;
    Ref<EventHubRegisteredMilestonePanel> m_milestonePanel;
};

}  // namespace torvex::game
