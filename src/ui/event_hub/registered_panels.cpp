/*
 * Shows how far a registered player has come in an event. EventHubRegisteredPanel casts the event
 * to each of three kinds and hands it to the matching panel. The ladder and milestone panels fill
 * themselves at once from the player's stored data. The ghost event panel may have to wait: its
 * Refresh shows the stored leaderboard or requests a new one, and the PVG_ReceivedLeaderboard
 * event later completes the work. Its place and its prizes are both read from the manager, so they
 * are updated again together when an answer comes.
 */
#include "ui/event_hub/registered_panels.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/localisation/texts.h"
#include "game/data/races/race_database.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/user_profile_manager.h"
#include "ui/clubs/club_mark.h"
#include "ui/entry/race_prizes.h"
#include "ui/event_hub/grand_prize.h"
#include "ui/ghost_events/leaderboard.h"
#include "ui/ghost_events/prizes.h"
#include "ui/kit/widgets.h"
#include "ui/race/race_event_name_element.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

}  // namespace

DESCRIBE(EventHubRegisteredLadderPanel, Component) {
    FIELDS(m_ladderRungContainer, m_raceTitleLabel, m_raceNumberLabel, m_raceEventPrizeElement,
           m_raceEventNameElement);
}
DESCRIBE(EventHubRegisteredMilestonePanel, Component) {
    FIELDS(m_stageValueText, m_raceValueText, m_rewardsMilestoneValueText, m_accumulatedRewards,
           m_noMilestonesReachedText, m_wonSoFar, m_nothingWon, m_opponentPicture, m_opponentClub,
           m_opponentName);
}
DESCRIBE(EventHubRegisteredPvGPanel, EventSubscriber) {
    FIELDS(m_positionContainer, m_eventHubPositionElement, m_eventCurrentPrizeContainer, m_pvgEventPrizes,
           m_eventGrandPrizes);
}
DESCRIBE(EventHubRegisteredPanel, Component) { FIELDS(m_pvgPanel, m_ladderPanel, m_milestonePanel); }

void EventHubRegisteredPanel::Refresh(const Shared<EventBase>& event, const Shared<RaceEventPayload>& race) {
    // A cast to the wrong kind gives null, so at most the matching panel is shown, and an event of
    // none of these kinds hides all three.
    const auto ghosts = event.As<PvGEvent>();
    const auto ladder = event.As<LadderEvent>();
    const auto milestones = event.As<MilestoneEvent>();
    SetActive(m_pvgPanel, ghosts != nullptr);
    SetActive(m_ladderPanel, ladder != nullptr);
    SetActive(m_milestonePanel, milestones != nullptr);
    if (m_pvgPanel && ghosts) m_pvgPanel->Refresh(ghosts);
    if (m_ladderPanel && ladder) m_ladderPanel->Refresh(ladder, race);
    if (m_milestonePanel && milestones) m_milestonePanel->Refresh(milestones);
}

// Only the ghost event panel can be waiting for something, so it alone needs stopping.
void EventHubRegisteredPanel::StopUpdating() {
    if (m_pvgPanel) m_pvgPanel->StopUpdating();
}

// ---------------------------------------------------------------- a ladder

void EventHubRegisteredLadderPanel::Refresh(const Shared<LadderEvent>& event,
                                            const Shared<RaceEventPayload>& race) {
    const Ref<PVELadderManager> ladders = Game::PVELadderManager();
    const Shared<LadderEventPlayerData> entry = ladders->PlayerDataForEvent(event);
    // A player without a record stands on the first rung.
    const int32_t rung = entry ? entry->rung : 0;
    // Rungs count from 0, so with five rewards rungs 0 to 4 are shown and rung 5, past the top,
    // hides the container and the name. The check also guards the index into the rewards below.
    const bool isCurrent = rung >= 0 && rung < event->rewards.Count();
    SetActive(m_ladderRungContainer, isCurrent);
    SetActive(m_raceEventNameElement, isCurrent);
    if (!isCurrent) return;

    // Gathers the rewards of the whole ladder, not just this rung, because the prize element is
    // given the range of cash prizes across all of them. Rewards that the database does not know
    // are skipped.
    RacePrizeList prizes;
    for (const Shared<LiveEventRaceReward>& reward : event->rewards)
        if (const auto known =
                reward ? RaceEventsDatabase::GetRewardByGUID(reward->raceEventRewardId.value_or(Guid()))
                       : nullptr)
            prizes.prizes.push_back({.RaceEventReward = known});
    const auto built = ladders->RaceEventRewardsForLadderEvent(event);
    const Shared<LiveEventRaceReward>& next = event->rewards[rung];
    // The manager's own list comes first. The database is asked only when that list is too short
    // for the rung; if that finds nothing either, the prize element is not refreshed.
    const Shared<RaceEventReward> reward =
        rung < std::ssize(built) ? built[static_cast<size_t>(rung)]
        : next ? RaceEventsDatabase::GetRewardByGUID(next->raceEventRewardId.value_or(Guid()))
               : nullptr;
    // Shown counting from 1: rung 0 is race 1.
    SetText(m_raceTitleLabel, LocaliseFormat(Key::RACE_LADDER_PRIZE_TITLE, rung + 1));
    SetText(m_raceNumberLabel, std::to_string(rung + 1));
    if (m_raceEventPrizeElement && reward)
        m_raceEventPrizeElement->Refresh({.RaceEventReward = reward}, ShowBonusOption::All, false,
                                         prizes.GetCashPrizeRange());
    if (m_raceEventNameElement) m_raceEventNameElement->Refresh(race);
}

// ---------------------------------------------------------------- milestones

void EventHubRegisteredMilestonePanel::Refresh(const Shared<MilestoneEvent>& event) {
    const Ref<MilestoneEventManager> manager = Game::MilestoneEventManager();
    const Shared<MilestoneEventPlayerData> entry = manager->GetPlayerData(event);
    // Without a record all labels stay as they were.
    if (!entry) return;
    // The stored stage counts from 0, so it serves two purposes: plus one it is the stage being
    // played, and as it stands it is the number of stages completed. A value of 2 shows stage 3
    // here and 2 milestones reached below.
    SetText(m_stageValueText,
            LocaliseFormat(Key::EVENT_HUB_MILESTONE_STAGE_WITH_NUMBER, entry->currentStage + 1));
    SetText(m_raceValueText, LocaliseFormat(Key::RACE_LADDER_PRIZE_TITLE, entry->currentLevel + 1));
    SetActive(m_wonSoFar, entry->currentStage != 0);
    SetActive(m_nothingWon, entry->currentStage == 0);
    // Only the half that was just made active is filled.
    if (entry->currentStage != 0)
        ShowGatheredRewards(event, entry->currentStage);
    else
        ShowRacesLeft(*event, entry->currentLevel);

    const Shared<MilestoneLevel> level = manager->GetPlayerLevelOrFirstLevel(event);
    // A missing level or ghost leads to an empty name, an empty id and no badge, so the opponent
    // of an earlier event does not linger.
    const auto ghost = level ? level->opponentGhost : nullptr;
    SetText(m_opponentName, ghost ? ghost->socialName.value_or("") : "");
    if (m_opponentPicture) m_opponentPicture->Show(ghost ? ghost->socialId.value_or("") : "");
    if (m_opponentClub) m_opponentClub->Show({}, ghost ? ghost->clubBadge : nullptr);
}

void EventHubRegisteredMilestonePanel::ShowGatheredRewards(const Shared<MilestoneEvent>& event,
                                                           int32_t milestones) {
    SetText(m_rewardsMilestoneValueText, std::to_string(milestones));
    // Gathers by the same equality rules as the grand prize cards. The Milestone type matters too,
    // since BestOf sorts such lists in the PvG order.
    if (m_accumulatedRewards)
        m_accumulatedRewards->Refresh(Game::MilestoneEventManager()->GetAccruedMilestoneStageRewards(
                                          event, EventHubGrandPrize::RewardSettings()),
                                      LiveEventType::Milestone);
}

// Called only while the player is in the first stage, which is why the first stage's levels are
// the ones counted.
void EventHubRegisteredMilestonePanel::ShowRacesLeft(const MilestoneEvent& event, int32_t racesDone) {
    if (event.stages.IsEmpty())
        return Debug::LogError(
            "EventHubRegisteredMilestonePanel:Refresh - Milestone Event Id {0} has no stages", event.id);
    const int32_t races = event.stages.First() ? event.stages.First()->levels.Count() : 0;
    // Never says fewer than one race: 5 levels with 2 done leave 3, and 5 done would leave 0 but
    // show 1. A null first stage counts as no levels and also shows 1.
    SetText(m_noMilestonesReachedText, LocaliseFormat(Key::EVENT_HUB_MILESTONE_NO_MILESTONES_REACHED_BODY,
                                                      std::max(races - racesDone, 1)));
}

// ---------------------------------------------------------------- a ghost event

void EventHubRegisteredPvGPanel::Subscribe() {
    SubscribeTo(GameEventCode::PVG_ReceivedLeaderboard, &EventHubRegisteredPvGPanel::OnReceivedLeaderboard);
}

// The stored leaderboard is good for a while; a request of somebody else's may be on its way.
void EventHubRegisteredPvGPanel::Refresh(const Shared<PvGEvent>& event) {
    // Has to be set before UpdatePrizes, which reads the member, and it is also what later answers
    // are matched against.
    m_pvgEvent = event;
    UpdatePrizes();
    const Ref<PVGEventManager> manager = Game::PVGEventManager();
    // The exact end time still counts as running, in step with the test in UpdatePrizes.
    const bool hasEnded = Game::ServerUtcDateTime() > manager->GetEventEndDate(event);
    SetActive(m_positionContainer, !hasEnded);
    if (hasEnded || !m_positionContainer) return;
    // No new request is allowed now. A stored leaderboard is shown, and so is the lack of one if
    // nothing is being fetched; only a fetch under way with nothing stored yet is worth waiting
    // for, as its answer reaches OnReceivedLeaderboard.
    if (!manager->CanRefreshLeaderboardForEvent(event)) {
        if (manager->LeaderboardForEvent(event).Exists() || !manager->IsFetchingLeaderboard(event))
            return UpdateLeaderboardEntry();
        return m_positionContainer->Show(LeaderboardState::Waiting);
    }
    // A player without data in this event gets no request sent.
    if (!manager->PlayerDataForEvent(event)) return m_positionContainer->Show(LeaderboardState::NotAvailable);
    // Shown before the request goes out, so that it cannot overwrite the result of an answer that
    // comes back quickly.
    m_positionContainer->Show(LeaderboardState::Waiting);
    manager->NetworkRefreshLeaderboard(event);
}

void EventHubRegisteredPvGPanel::StopUpdating() {
    if (m_positionContainer) m_positionContainer->Stop();
}

void EventHubRegisteredPvGPanel::UpdateLeaderboardEntry() {
    const Ref<PVGEventManager> manager = Game::PVGEventManager();
    // The entry is the player's own, and the position is only used when there is one.
    const auto [entry, position] = manager->GetPlayerLeaderboardEntry(m_pvgEvent);
    m_positionContainer->Show(entry ? LeaderboardState::Received : LeaderboardState::NotAvailable);
    if (entry && m_eventHubPositionElement)
        m_eventHubPositionElement->RefreshData(
            position, entry,
            manager->RewardTrophyGroupForTrophies(m_pvgEvent, Game::UserProfileManager()->Trophies()),
            entry->vantorId, {}, false, false);
}

// Walks the tiers from the best place down, adding up their sizes, so the tiers must be in order
// and none may be null. Places count from 1. With tiers of 1, 2 and 7 people, place 3 is not below
// 1 + 1, so firstPlace becomes 2; it is below 2 + 2, which gives the second tier, index 1, places
// 2 to 3.
EventHubRegisteredPvGPanel::Prizes EventHubRegisteredPvGPanel::PrizesAt(
    const PvGEventRewardTrophyGroup& group, int32_t position, int32_t bucketSize) {
    // Starts with the default tier, which remains, with index -1, if the loop finds no tier for
    // the place.
    Prizes prizes{.tier = group.defaultTier};
    int index = 0;
    for (const Shared<LiveEventRewardTier>& tier : group.tiers) {
        if (position < prizes.firstPlace + tier->numPeopleInTier) {
            prizes.tier = tier;
            prizes.index = index;
            break;
        }
        prizes.firstPlace += tier->numPeopleInTier;
        ++index;
    }
    // A tier that pays nothing is returned as no tier at all, so callers need to test only the
    // tier.
    if (!prizes.tier || prizes.tier->rewards.IsEmpty()) return {};
    const int32_t people = prizes.tier->numPeopleInTier;
    // A tier without a size reaches to the end of the bucket. After tiers of 1, 2 and 7 people,
    // place 11 falls to the default tier; with size 0 and a bucket of 50 it covers places 11 to
    // 50.
    prizes.lastPlace = people > 0 ? prizes.firstPlace + people - 1 : bucketSize;
    return prizes;
}

void EventHubRegisteredPvGPanel::UpdatePrizes() {
    const Ref<PVGEventManager> manager = Game::PVGEventManager();
    const auto& groups = m_pvgEvent->rewardTrophyGroups;
    const int32_t band = manager->CalculateTrophyBandIndex(Game::UserProfileManager()->Trophies());
    // A band outside the list of groups gives no group, and so no prizes.
    const auto group = band >= 0 && band < groups.Count() ? groups[band] : nullptr;
    const auto [entry, position] = manager->GetPlayerLeaderboardEntry(m_pvgEvent);
    const bool isRunning = Game::ServerUtcDateTime() <= manager->GetEventEndDate(m_pvgEvent);
    // Prizes need a running event, a trophy group and a leaderboard entry. If one is missing, the
    // empty Prizes hides the container below.
    const Prizes prizes =
        isRunning && group && entry ? PrizesAt(*group, position, m_pvgEvent->bucketSize) : Prizes();

    SetActive(m_eventCurrentPrizeContainer, prizes.tier != nullptr);
    if (!prizes.tier) return;
    if (m_pvgEventPrizes)
        m_pvgEventPrizes->RefreshData(prizes.tier, {prizes.firstPlace, prizes.lastPlace}, true, position,
                                      prizes.index);
    // The same tier feeds both views: the tier's range of places above, and the best of its
    // rewards as cards here.
    if (m_eventGrandPrizes) m_eventGrandPrizes->Refresh(prizes.tier->rewards, LiveEventType::PvG);
}

void EventHubRegisteredPvGPanel::OnReceivedLeaderboard(const Value& payload) {
    // The payload is expected to be a list of exactly two values, the event and then its
    // leaderboard; any other shape is logged and dropped.
    const auto items = payload.If<List<Value>>();
    if (!items || items->Count() != 2)
        return Debug::LogError(
            "EventHubRegisteredPvGPanel:OnReceivedLeaderboard expected an event and its leaderboard.");
    const auto event = (*items)[0].If<Shared<EventBase>>().value_or(nullptr);
    // Answers for every ghost event arrive here, so those for another one than the event on show
    // are ignored. Ids are compared because the payload may carry a different object.
    if (!event || !m_pvgEvent || event->id != m_pvgEvent->id) return;
    // Only the existence of the leaderboard is tested; its content is read from the manager later.
    const bool hasLeaderboard = (*items)[1].As<PVGEventManager::Leaderboard>().Exists();
    // The routine is started only on an active node. An answer without a leaderboard, or one that
    // arrives while the node is inactive, shows NotAvailable instead.
    if (hasLeaderboard && GetNode()->IsActive())
        Start(DelayedSetLeaderboardReceivedState());
    else if (m_positionContainer)
        m_positionContainer->Show(LeaderboardState::NotAvailable);
}

// Others who hear of it may change the records first.
Routine EventHubRegisteredPvGPanel::DelayedSetLeaderboardReceivedState() {
    co_await EndOfFrame();
    // Both calls read the manager and m_pvgEvent afresh, so they show the event that is current at
    // the end of the frame. The prizes follow because they depend on the new position.
    UpdateLeaderboardEntry();
    UpdatePrizes();
}

}  // namespace torvex::game
