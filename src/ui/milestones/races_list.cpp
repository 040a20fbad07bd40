/*
 * Builds the scrolling list of a milestone event and fills its rows. Init has RowsOf flatten the
 * event into a vector of rows and gives the scroller their number. An item gets its list in
 * OnItemInstantiated; when its index changes it looks the row up with RowAt and shows the one of
 * its three elements that fits the row's type. Rewards are worked out once, when the rows are
 * built, but the state of a race or milestone is worked out from the player's entry whenever an
 * item takes an index.
 */
#include "ui/milestones/races_list.h"

#include "engine/uikit/localisation/texts.h"
#include "game/entry/race_prizes.h"
#include "game/live_events/milestone_event_manager.h"
#include "ui/cars/car_card.h"
#include "ui/clubs/club_mark.h"
#include "ui/kit/widgets.h"
#include "ui/milestones/race_popup.h"
#include "ui/milestones/race_prize.h"
#include "ui/rewards/reward_item.h"
#include "ui/rewards/reward_order.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using RowType = MilestoneEventRacesScrollRect::RowType;

// A prize of its own goes before the certain resource of its crate, and that before the race's usual reward.
Shared<RewardItemData> RaceRewardOf(const Shared<MilestoneLevel>& level) {
    const Shared<LiveEventRaceReward> reward = MilestoneLevel::ToLiveEventRaceReward(level);
    // Null means that there is no prize to show, and the race row then hides its prize element.
    if (!reward) return nullptr;
    // A type with an amount of 0 doesn't count as a prize of its own, and the search goes on to
    // the crate.
    if (reward->rewardType != RewardType::None && reward->rewardAmount >= 1)
        return RewardItemData::GetDetailedDataFromLiveReward(*reward, true);
    if (const auto resource =
            RewardItemData::GetGuaranteedResourceFromLiveEventRaceRewardLootCrate(*reward, true))
        return resource;
    // A reward without a table id is looked up with a default Guid; if the table has no entry for
    // it, the race has no prize.
    const auto fromTable = RaceEventsDatabase::GetRewardByGUID(reward->raceEventRewardId.value_or(Guid()));
    return fromTable ? GetRewardItemData(fromTable, ShowBonusOption::All) : nullptr;
}

}  // namespace

DESCRIBE(MilestoneEventMilestoneRowElement, Component) {
    FIELDS(m_statusText, m_stageNumberText, m_rewardsContainer, m_carItemPanel, m_detailedRewardItem,
           m_prizeElements, m_moreRewardsObject, m_lockedOverlayImage, m_completedOverlay, m_backgroundImage,
           m_backgroundDefaultColor, m_backgroundCompleteColor);
    OPERATIONS(OpenRewardsPopup);
}
DESCRIBE(MilestoneEventStageRowElement, Component) { FIELDS(m_stageText); }
DESCRIBE(MilestoneEventRaceRowElement, Component) {
    FIELDS(m_raceNumberText, m_opponentName, m_opponentTime, m_opponentClub, m_prizeElement,
           m_activeRaceIndicator, m_completedOrLockedOverlay, m_raceCompletedImage, m_rowBackground,
           m_oddRowColor, m_evenRowColor, m_activeRowColor);
}
DESCRIBE(MilestoneEventRacesScrollRect, VantorScrollRect) { FIELDS(m_timeBeforeAutoScroll); }
DESCRIBE(MilestoneEventRacesScrollRectItem, VantorScrollerItem) {
    FIELDS(m_milestoneRowElement, m_raceRowElement, m_stageRowElement);
}

// ---------------------------------------------------------------- a milestone

void MilestoneEventMilestoneRowElement::Refresh(int stageIndex, const Shared<MilestoneEvent>& milestoneEvent,
                                                const RewardItemData::Items& rewards) {
    // All three are kept for OpenRewardsPopup, which can come long after this call.
    m_stageIndex = stageIndex;
    m_milestoneEvent = milestoneEvent;
    m_rewards = rewards;
    SetText(m_stageNumberText, std::to_string(stageIndex + 1));
    SetActive(m_rewardsContainer, !rewards.IsEmpty());
    // ShowRewards reads the first reward at once, so it must not run on an empty list.
    if (!rewards.IsEmpty()) ShowRewards();
}

// The best one decides: a car or another named thing stands alone, amounts stand side by side.
void MilestoneEventMilestoneRowElement::ShowRewards() {
    constexpr RewardType kDetailed[] = {RewardType::Customisation, RewardType::FusionCredits,
                                        RewardType::Augment, RewardType::Resource};
    // RowsOf sorted the list by worth, which is why the first is taken as the best. Another order
    // would choose another layout.
    const Shared<RewardItemData>& best = m_rewards.First();
    const bool isCar = best->m_type == RewardType::Car,
               isDetailed = std::ranges::find(kDetailed, best->m_type) != std::end(kDetailed);
    const Shared<CarData> car = isCar ? CarOf(*best) : nullptr;
    SetActive(m_carItemPanel, isCar);
    if (m_carItemPanel && car) m_carItemPanel->RefreshData(car);
    SetActive(m_detailedRewardItem, isDetailed);
    if (m_detailedRewardItem && isDetailed) m_detailedRewardItem->RefreshData(best);

    // When there are more than fit, the last place tells so.
    const int fits = isCar || isDetailed ? 1 : static_cast<int>(m_prizeElements.size());
    // With 4 places and 6 rewards, 3 cards are filled and the sign for more is shown; with 4
    // rewards all 4 are filled and there is no sign. A car or detailed reward counts as the only
    // thing that fits and leaves no amount cards, so 3 rewards led by a car show the car and the
    // sign.
    const int count = isCar || isDetailed ? 0 : m_rewards.Count() > fits ? fits - 1 : m_rewards.Count();
    SetActive(m_moreRewardsObject, m_rewards.Count() > fits);
    FillRows(m_prizeElements,
             std::vector<Shared<RewardItemData>>(m_rewards.begin(), m_rewards.begin() + count),
             [](RewardItem& card, const Shared<RewardItemData>& reward) { card.RefreshData(reward); });
}

// The four states all come through here, and each sets both overlays, the background and the text.
// That way nothing is left of the state an earlier stage had on the same row.
void MilestoneEventMilestoneRowElement::ShowState(bool isLocked, bool isComplete, const std::string& status) {
    SetActive(m_lockedOverlayImage, isLocked);
    SetActive(m_completedOverlay, isComplete);
    SetTint(m_backgroundImage, isComplete ? m_backgroundCompleteColor : m_backgroundDefaultColor);
    SetText(m_statusText, status);
}

// Without an entry there are no races to count, so the status only names the milestone: index 2
// reads as number 3.
void MilestoneEventMilestoneRowElement::Preview(int stageIndex) {
    ShowState(false, false, LocaliseFormat(Key::MILESTONE_WITH_NUMBER, stageIndex + 1));
}
void MilestoneEventMilestoneRowElement::Lock(int racesRemaining) {
    // Below 2 the text for a single race is used, which takes no number, so a count of 0 reads
    // like 1. Unlock does the same with its own texts.
    ShowState(true, false,
              racesRemaining < 2 ? Localise(Key::MILESTONE_UNLOCK_ONE_RACE)
                                 : LocaliseFormat(Key::MILESTONE_UNLOCK_NUMBER_OF_RACES, racesRemaining));
}
void MilestoneEventMilestoneRowElement::Unlock(int racesRemaining) {
    ShowState(false, false,
              racesRemaining < 2 ? Localise(Key::MILESTONE_COMPLETE_ONE_RACE)
                                 : LocaliseFormat(Key::MILESTONE_COMPLETE_NUMBER_OF_RACES, racesRemaining));
}
void MilestoneEventMilestoneRowElement::Complete() {
    ShowState(false, true, Localise(Key::MILESTONE_REACHED));
}

void MilestoneEventMilestoneRowElement::OpenRewardsPopup() {
    Navigation::OpenPopup(
        PopupNames::MilestoneEventRewardsInfoPopup,
        Make<MilestoneEventRewardsInfoPopupData>(m_milestoneEvent, m_stageIndex + 1, m_rewards));
}

void MilestoneEventStageRowElement::Refresh(int stageIndex) {
    SetText(m_stageText, LocaliseFormat(Key::EVENT_HUB_MILESTONE_STAGE_WITH_NUMBER, stageIndex + 1));
}

// ---------------------------------------------------------------- a race

void MilestoneEventRaceRowElement::Refresh(const Shared<MilestoneLevel>& level,
                                           const Shared<RewardItemData>& raceReward, int levelIndex,
                                           const State& state) {
    // The level or its ghost may be missing. The row then passes on an empty name, a time of 0 and
    // no club badge.
    const Shared<MilestoneEventGhostInfo> ghost = level ? level->opponentGhost : nullptr;
    const std::string name = ghost ? ghost->socialName.value_or("") : "";
    SetText(m_opponentName, NameOrUnknown(name));
    SetText(m_opponentTime, RaceTimeText(ghost ? ghost->finishTime : 0));
    if (m_opponentClub) m_opponentClub->Show({}, ghost ? ghost->clubBadge : nullptr);
    SetText(m_raceNumberText, std::to_string(levelIndex + 1));
    SetActive(m_prizeElement, raceReward != nullptr);
    if (m_prizeElement && raceReward) m_prizeElement->RefreshData(*raceReward);
    const bool isOff = state.completed || state.locked;
    // The order of the tests matters. A completed or locked row takes the even colour whatever its
    // index, and the active row has its own. The others alternate by index and not by the number
    // shown, so index 1, shown as 2, takes the odd colour.
    SetTint(m_rowBackground, isOff                 ? m_evenRowColor
                             : state.active        ? m_activeRowColor
                             : levelIndex % 2 == 1 ? m_oddRowColor
                                                   : m_evenRowColor);
    SetActive(m_raceCompletedImage, state.completed);
    // The completed image stands in for the number, so just one of the two is on.
    SetActive(m_raceNumberText, !state.completed);
    SetActive(m_completedOrLockedOverlay, isOff);
    SetActive(m_activeRaceIndicator, state.active);
}

// ---------------------------------------------------------------- the list

std::vector<MilestoneEventRacesScrollRect::Row> MilestoneEventRacesScrollRect::RowsOf(
    const MilestoneEvent& event) {
    std::vector<Row> rows;
    // Runs backwards because the last stage belongs on top. Two stages of two races give 11 rows:
    // milestone 1, empty, races 1 and 0, stage 1, an empty row between the stages, then milestone
    // 0, empty, races 1 and 0, stage 0.
    for (int stage = event.stages.Count() - 1; stage >= 0; --stage) {
        const Shared<MilestoneStage>& each = event.stages[stage];
        if (!each) continue;
        // Parts this stage from the one above it. The first one added has nothing above, so the
        // list doesn't begin with an empty row.
        if (!rows.empty()) rows.push_back({});
        const RewardItemData::Items rewards = Game::MilestoneEventManager()->GetMilestoneStageRewards(
            each, MilestoneEventRewardAggregator::DefaultAggregatorSettings());
        // The milestone row takes the first reward as the best one, so the list has to be in order
        // of worth.
        SortByWorth(rewards, LiveEventType::Milestone);
        rows.push_back({.type = RowType::Milestone, .stage = stage, .stageRewards = rewards});
        rows.push_back({});
        // A stage without levels starts at -1 and adds no race, but it still gets its milestone
        // and stage rows.
        for (int level = each->HasLevels() ? each->levels.Count() - 1 : -1; level >= 0; --level)
            rows.push_back({.type = RowType::Race,
                            .stage = stage,
                            .level = level,
                            .raceReward = RaceRewardOf(each->levels[level])});
        rows.push_back({.type = RowType::Stage, .stage = stage});
    }
    return rows;
}

// The rest of the player's stage, and all stages between.
int MilestoneEventRacesScrollRect::RacesToStage(const MilestoneEvent& event,
                                                const MilestoneEventPlayerData& entry, int stage) {
    // For a later stage this counts the races until it is reached, without its own. For the
    // player's own stage the loop adds nothing, and what is left is the number of races that
    // finish it. With stages of 5, 4 and 6 races and the player at stage 0, level 2, stage 2 is (5
    // - 2) + 4 = 7 races away, and stage 0 has 3 left.
    int races = 0;
    // An index outside the event, or a stage that is missing, counts as no races.
    const auto levelsOf = [&](int index) {
        return index >= 0 && index < event.stages.Count() && event.stages[index]
                   ? event.stages[index]->levels.Count()
                   : 0;
    };
    // A level past the end of the stage gives 0, so it can't take races away from the stages
    // between.
    races += std::max(levelsOf(entry.currentStage) - entry.currentLevel, 0);
    for (int between = entry.currentStage + 1; between < stage; ++between) races += levelsOf(between);
    return races;
}

void MilestoneEventRacesScrollRect::Init(const Shared<MilestoneEvent>& milestoneEvent,
                                         const Shared<MilestoneEventPlayerData>& milestoneEventPlayerData) {
    m_milestoneEvent = milestoneEvent;
    m_playerData = milestoneEventPlayerData;
    // Cleared before the early return, so that with no event or no stages RowAt has nothing left
    // to give from an earlier one.
    m_rows.clear();
    if (!milestoneEvent || !milestoneEvent->HasStages()) return;
    // The rows must be in place before the refresh, since the items read them through RowAt.
    m_rows = RowsOf(*milestoneEvent);
    SetItemCount(static_cast<int>(m_rows.size()));
    RefreshContent();
}

const MilestoneEventRacesScrollRect::Row* MilestoneEventRacesScrollRect::RowAt(int index) const {
    // Points into m_rows, so it holds only until the next Init fills the vector anew. Don't keep
    // it.
    return index >= 0 && index < std::ssize(m_rows) ? &m_rows[static_cast<size_t>(index)] : nullptr;
}

void MilestoneEventRacesScrollRect::SnapToLevel(int stageIndex, int levelIndex) {
    // A row's place in m_rows is also its place in the scroller. In an event of two stages with
    // two races each, stage 0, level 0 is row 9. If no race matches, the list stays where it is.
    const auto row = std::ranges::find_if(m_rows, [=](const Row& each) {
        return each.type == RowType::Race && each.stage == stageIndex && each.level == levelIndex;
    });
    if (row != m_rows.end()) Snap(static_cast<float>(row - m_rows.begin()));
}

void MilestoneEventRacesScrollRect::ScrollToBottom() {
    // Stops a wait that is still running, so that two calls in a row don't scroll twice.
    Stop(m_scrollRoutine);
    // Keeps the player from scrolling during the wait; the routine allows it again once it has set
    // off the scroll.
    SetScrollable(false);
    m_scrollRoutine = Start(ScrollToBottomRoutine());
}

Routine MilestoneEventRacesScrollRect::ScrollToBottomRoutine() {
    co_await RealSeconds(m_timeBeforeAutoScroll);
    // Counted after the wait, so it fits the rows there are by then. With 11 rows the target is
    // 10, the heading of the lowest stage.
    AutoScroll(static_cast<float>(m_rows.size()) - 1);
    SetScrollable(true);
}

// There are two things to stop: the wait before the scroll, and the scroll itself, which the base
// carries on after the routine has ended.
void MilestoneEventRacesScrollRect::StopUpdating() {
    Stop(m_scrollRoutine);
    StopAutoScroll();
}

void MilestoneEventRacesScrollRect::OnItemInstantiated(const Ref<VantorScrollerItem>& item) {
    // An item has to know its list before it can look up a row; until then each index shows as
    // empty.
    if (const auto row = item.As<MilestoneEventRacesScrollRectItem>())
        row->Init(this);
    else
        Debug::LogError(
            "MilestoneEventRacesScrollRect:OnItemInstantiated - argument `item` is not of type "
            "`MilestoneEventRacesScrollRectItem`");
}

void MilestoneEventRacesScrollRectItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    const MilestoneEventRacesScrollRect::Row* const row = m_list ? m_list->RowAt(index) : nullptr;
    // A missing list and an index outside the rows both end up as Empty, which turns all three
    // elements off. Any other type means that row isn't null, so the lines below can read it after
    // testing the type alone.
    const RowType type = row ? row->type : RowType::Empty;
    SetActive(m_stageRowElement, type == RowType::Stage);
    SetActive(m_milestoneRowElement, type == RowType::Milestone);
    SetActive(m_raceRowElement, type == RowType::Race);
    if (type == RowType::Stage && m_stageRowElement) m_stageRowElement->Refresh(row->stage);
    if (type == RowType::Milestone && m_milestoneRowElement) ShowMilestone(*row);
    if (type == RowType::Race && m_raceRowElement) ShowRace(*row);
}

void MilestoneEventRacesScrollRectItem::ShowMilestone(const MilestoneEventRacesScrollRect::Row& row) {
    m_milestoneRowElement->Refresh(row.stage, m_list->Event(), row.stageRewards);
    const auto& entry = m_list->PlayerData();
    if (!entry) return m_milestoneRowElement->Preview(row.stage);
    const int races = MilestoneEventRacesScrollRect::RacesToStage(*m_list->Event(), *entry, row.stage);
    // With the player at stage 1, stage 0 is complete, stage 1 shows the races left in it, and
    // stage 2 is locked with the races until it opens. A finished event is tested here too, or the
    // player's last stage would still show as under way.
    if (row.stage < entry->currentStage || entry->hasFinished)
        m_milestoneRowElement->Complete();
    else if (row.stage == entry->currentStage)
        m_milestoneRowElement->Unlock(races);
    else
        m_milestoneRowElement->Lock(races);
}

void MilestoneEventRacesScrollRectItem::ShowRace(const MilestoneEventRacesScrollRect::Row& row) {
    // Goes without checks because RowsOf made this row from a stage and level it found in the same
    // event. It relies on the event keeping its stages and levels after Init.
    const Shared<MilestoneLevel>& level = m_list->Event()->stages[row.stage]->levels[row.level];
    MilestoneEventRaceRowElement::State state;
    if (const auto& entry = m_list->PlayerData()) {
        // Pairs compare by stage first and by level second. With the player at stage 1, level 2,
        // races (0, 4) and (1, 1) are completed, (1, 2) is active, (1, 3) is none of the three,
        // and all of stage 2 is locked. Without an entry no flag is set.
        const auto place = std::pair(row.stage, row.level),
                   next = std::pair(entry->currentStage, entry->currentLevel);
        state.completed = entry->hasFinished || place < next;
        state.locked = row.stage > entry->currentStage;
        state.active = !entry->hasFinished && place == next;
    }
    m_raceRowElement->Refresh(level, row.raceReward, row.level, state);
}

}  // namespace torvex::game
