/*
 * Shows how many stages of a finished milestone event the player has completed, out of how many,
 * and colours a shadow by how many are missing. CreatePopupDataFromEvent makes the data from a
 * claim, and ShowResult gets the number from GetHighestMilestoneCompleted. DebugShowFakePopup
 * opens the same popup without a claim, from a real event or from the made-up data that the
 * samples share.
 */
#include "ui/results/milestones_complete.h"

#include "game/data/api/milestones.h"
#include "game/data/looks/customisation_database.h"
#include "game/live_events/milestone_event_manager.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/sample_rewards.h"

namespace torvex::game {

DESCRIBE(MilestoneEventCompletePopupData, EventCompletePopupData) {}
DESCRIBE(MilestoneEventCompletePopup, EventCompletePopup) {
    FIELDS(m_playerMilestoneReachedLabel, m_totalMilestonesLabel, m_milestonesCompletedShadow,
           m_allMilestonesCompleteColor, m_oneMilestoneIncompleteColor,
           m_moreThanOneMilestoneIncompleteColor);
}

Shared<MilestoneEventCompletePopupData> MilestoneEventCompletePopup::CreatePopupDataFromEvent(
    const Value& payload) {
    const auto claim = FromPayload<MilestoneClaim>(payload, "MilestoneEventCompletePopup");
    // Another payload gives none without a message from here, while a claim that lacks its event
    // or response is logged as an error.
    if (!claim) return nullptr;
    if (!claim->event || !claim->response) {
        Debug::LogError(
            "MilestoneEventCompletePopup:CreatePopupDataFromEvent - argument `milestoneEvent` or "
            "`claimPrizesResponse` was null");
        return nullptr;
    }
    const auto data = Make<Data>();
    data->m_event = claim->event;
    data->m_rewards =
        Data::HandOut(claim->response->eventPrizes, claim->response->levelUpPrizes, claim->response->refunds);
    // May be null; ShowResult then counts no stage as reached.
    data->PlayerData = claim->response->completedMilestoneEventPlayerData;
    data->PlayerCompletedEvent = claim->hasFinished;
    return data;
}

// highestStageIndex counts the stages already behind the player, and one is added when the last
// level of the current stage is done too. With an index of 3 and five levels in that stage, a
// highestLevelIndex of 4 gives 4, and one of 2 gives 3.
int32_t MilestoneEventCompletePopup::GetHighestMilestoneCompleted(
    const MilestoneEvent& event, const MilestoneEventCompletedPlayerData& player) {
    // An index past the last stage means that all are done. It has to be caught before the lookup,
    // which would be out of range.
    if (player.highestStageIndex >= event.stages.Count()) return event.stages.Count();
    // The max is there for the lookup alone, so that a negative index reads stage 0.
    const Shared<MilestoneStage>& stage = event.stages[std::max(player.highestStageIndex, 0)];
    // -1 means that no level of the stage is done. Without this check a stage with no levels would
    // count as done, since 0 == -1 + 1.
    const bool isStageDone =
        player.highestLevelIndex != -1 && stage && stage->levels.Count() == player.highestLevelIndex + 1;
    return player.highestStageIndex + (isStageDone ? 1 : 0);
}

void MilestoneEventCompletePopup::ShowResult() {
    const auto event = m_popupData->m_event.As<MilestoneEvent>();
    const auto data = m_popupData.As<Data>();
    if (!event || !data) return;
    const int32_t reached = data->PlayerData ? GetHighestMilestoneCompleted(*event, *data->PlayerData) : 0;
    SetText(m_playerMilestoneReachedLabel, std::to_string(reached));
    SetText(m_totalMilestonesLabel, Format("/ {0}", event->stages.Count()));
    // The shadow is optional; both numbers are already written by this point.
    if (!m_milestonesCompletedShadow) return;
    // With 9 stages, 9 reached leaves 0 missing, 8 leaves 1, and anything below takes the third
    // colour.
    const int32_t missing = event->stages.Count() - reached;
    m_milestonesCompletedShadow->m_colour = missing == 0   ? m_allMilestonesCompleteColor
                                            : missing == 1 ? m_oneMilestoneIncompleteColor
                                                           : m_moreThanOneMilestoneIncompleteColor;
    // The colour was written straight into the field, so the shadow is told to draw itself again.
    m_milestonesCompletedShadow->Redraw();
}

namespace {

Shared<MilestoneEventCompletePopupData> SampleMilestones(RewardItemData::Items rewards) {
    const auto data = Make<MilestoneEventCompletePopupData>();
    const auto event = Make<MilestoneEvent>();
    event->name = "Coast Miles";
    event->stages = List<Shared<MilestoneStage>>::New();
    for (int stage = 0; stage < 9; ++stage) event->stages.Add(Make<MilestoneStage>());
    data->m_event = event;
    data->PlayerData = Make<MilestoneEventCompletedPlayerData>();
    // Gives "0 / 9" without rewards and "3 / 9" with them, as the level index of -1 adds no stage.
    // The rewards must be asked before they are moved away below.
    data->PlayerData->highestStageIndex = rewards.IsEmpty() ? 0 : 3;
    data->PlayerData->highestLevelIndex = -1;
    data->m_rewards = std::move(rewards);
    return data;
}

Value SampleMilestonesReached() {
    return SampleMilestones({SampleReward(RewardType::Gold), SampleReward(RewardType::Cash)});
}

// With every kind of prize that such an event may have.
Value MadeUpMilestones() {
    // The table of caliper colours needs at least two records and tier 4 at least one car, because
    // both are read by a fixed index.
    const auto& looks = *Game::CarCustomisationDatabase();
    const auto data = SampleMilestones(
        {Make<RewardItemData>(RewardType::Cash, 15'000), Make<RewardItemData>(RewardType::Gold, 250),
         Make<RewardItemData>(RewardType::SilverKeys, 75), Make<RewardItemData>(RewardType::ResourceKeys, 35),
         Make<RewardItemData>(RewardType::Customisation, looks.CarCaliperColoursTable().Records()[1]->Key(),
                              1),
         SampleReward(RewardType::Customisation), Make<RewardItemData>(RewardType::XP, 3'750),
         Make<RewardItemData>(RewardType::ClubPoints, 22'775), SampleReward(RewardType::Car),
         Make<RewardItemData>(RewardType::BronzeKeys, 185),
         Make<RewardItemData>(RewardType::Car, CarDatabase::GetAllByTier(4)[0]->Guid)});
    // Works on the event that SampleMilestones has just made, so the other samples keep their own
    // name and look.
    EventBase& event = *data->m_event;
    event.name = "Milestone Test";
    event.backImageColour = Make<ColorDto>(Colour{0, 0, 1, 1});
    event.frontImageType = EventForegroundImageType::Tier;
    event.frontImageValue = "1";
    return data;
}

const ScreenSample kSamples[] = {
    ScreenSample({.name = PopupNames::MilestoneEventCompletePopup,
                  .data = SampleMilestonesReached,
                  .until = MilestoneEventCompletePopup::SkipToButtons}),
    ScreenSample({.name = PopupNames::MilestoneEventCompletePopup,
                  .variant = "nothing",
                  .data = [] { return SampleMilestones({}); },
                  .until = MilestoneEventCompletePopup::SkipToButtons}),
};

}  // namespace

void MilestoneEventCompletePopup::DebugShowFakePopup(const Shared<MilestoneEvent>& event,
                                                     bool withPlayerProgress) {
    // withPlayerProgress makes no difference here, as the made-up data has its own rewards and
    // progress.
    if (!event) return Navigation::OpenPopup(PopupNames::MilestoneEventCompletePopup, MadeUpMilestones());

    const MilestoneEventManager& manager = *Game::MilestoneEventManager();
    const auto entry = manager.GetPlayerData(event);
    const auto& settings = RewardAggregator::DefaultAggregatorSettings();
    const auto data = Make<Data>();
    data->m_event = event;
    // The list has to exist before Aggregate is handed it to fill.
    data->m_rewards = RewardItemData::Items::New();
    if (withPlayerProgress)
        data->m_rewards = manager.GetAccruedMilestoneStageRewards(event, settings);
    else
        manager.RewardAggregator()->Aggregate(event, data->m_rewards, settings);
    // With the level index at -1 the stage index alone decides the number shown. Without the
    // player's progress it is the count of stages, so all of them appear complete; with it, it is
    // the current stage, or 0 when the manager has no data for the player.
    data->PlayerData = Make<MilestoneEventCompletedPlayerData>();
    data->PlayerData->highestLevelIndex = -1;
    data->PlayerData->highestStageIndex = !withPlayerProgress ? event->stages.Count()
                                          : entry             ? entry->currentStage
                                                              : 0;
    Navigation::OpenPopup(PopupNames::MilestoneEventCompletePopup, data);
}

}  // namespace torvex::game
