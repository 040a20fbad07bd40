// The way through a milestone event: the first stage at the bottom, the last milestone on top.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "game/data/events/milestone_event.h"
#include "game/data/reward_item_data.h"
#include "ui/ghost_events/people.h"

namespace torvex::game {

class CarSelectElement;
class ClubMark;
class MilestoneEventRacePrizeElement;
class RewardItem;

// Filled in two steps: Refresh sets the number and the rewards, then Preview, Lock, Unlock or
// Complete sets the state. Refresh leaves the overlays and the status alone, so a row used for
// another stage needs both.
class MilestoneEventMilestoneRowElement : public Component {
    REGISTERED(MilestoneEventMilestoneRowElement)
public:
    void Refresh(int stageIndex, const Shared<MilestoneEvent>& milestoneEvent,
                 const RewardItemData::Items& rewards);
    // ---- its state
    void Preview(int stageIndex);  // before the player has entered
    // Takes the races until this stage is reached, while Unlock takes those that are left to
    // finish it.
    void Lock(int racesRemaining);
    void Unlock(int racesRemaining);
    void Complete();

    // Shows what the last Refresh stored, so it needs one to have run.
    void OpenRewardsPopup();

private:
    void ShowState(bool isLocked, bool isComplete, const std::string& status);

    void ShowRewards();

    Ref<Label> m_statusText, m_stageNumberText;
    // Hidden as a whole when the stage pays nothing; the widgets for the single rewards are then
    // left as they were.
    Ref<Node> m_rewardsContainer;
    Ref<CarSelectElement> m_carItemPanel;          // when the best reward is a car
    Ref<RewardItem> m_detailedRewardItem;          // when it is another thing with a name of its own
    // Its size decides how many amounts fit before the sign for more takes the last place.
    std::vector<Ref<RewardItem>> m_prizeElements;  // amounts
    Ref<Node> m_moreRewardsObject, m_lockedOverlayImage, m_completedOverlay;
    Ref<Graphic> m_backgroundImage;
    Colour m_backgroundDefaultColor = Colour::kWhite, m_backgroundCompleteColor = Colour::kWhite;
    // Counts from 0; 1 is added wherever it is shown or handed to the popup.
    int m_stageIndex = 0;
    Shared<MilestoneEvent> m_milestoneEvent;
    RewardItemData::Items m_rewards;
};

class MilestoneEventStageRowElement : public Component {
    REGISTERED(MilestoneEventStageRowElement)
public:
    void Refresh(int stageIndex);

private:
    Ref<Label> m_stageText;
};

class MilestoneEventRaceRowElement : public Component {
    REGISTERED(MilestoneEventRaceRowElement)
public:
    // With all three false the race is neither done nor next, such as a later one in the player's
    // stage or any race before the player has entered. Completed and active are worked out so that
    // they can't both be true.
    struct State {
        bool completed = false, locked = false, active = false;
    };
    void Refresh(const Shared<MilestoneLevel>& level, const Shared<RewardItemData>& raceReward,
                 int levelIndex, const State& state);

private:
    Ref<Label> m_raceNumberText, m_opponentName, m_opponentTime;
    Ref<ClubMark> m_opponentClub;
    Ref<MilestoneEventRacePrizeElement> m_prizeElement;
    Ref<Node> m_activeRaceIndicator, m_completedOrLockedOverlay, m_raceCompletedImage;
    Ref<Graphic> m_rowBackground;
    Colour m_oddRowColor = Colour::kWhite, m_evenRowColor = Colour::kWhite, m_activeRowColor = Colour::kWhite;
};

class MilestoneEventRacesScrollRect : public VantorScrollRect {
    REGISTERED(MilestoneEventRacesScrollRect)
public:
    // Empty is the gap between rows, and also what an item falls back on when its index has no
    // row.
    NESTED_ENUM(RowType, int32_t, Empty, Stage, Race, Milestone)
    struct Row {
        RowType type = RowType::Empty;
        // Only a race sets level, and an empty row sets neither, so 0 and 0 can also belong to a
        // row that isn't the first race. Test the type first, as SnapToLevel does.
        int stage = 0, level = 0;              // from 0
        RewardItemData::Items stageRewards{};  // of a milestone
        Shared<RewardItemData> raceReward{};
    };
    // Top of the list first.
    static std::vector<Row> RowsOf(const MilestoneEvent& event);
    // How many races there are to the end of that stage.
    static int RacesToStage(const MilestoneEvent& event, const MilestoneEventPlayerData& entry, int stage);

    // Call it before snapping or scrolling, since those work on the rows it builds. The entry may
    // be null, and the list is then a preview without progress.
    void Init(const Shared<MilestoneEvent>& milestoneEvent,
              const Shared<MilestoneEventPlayerData>& milestoneEventPlayerData);
    // The top is the last stage's milestone, not where the player begins.
    void SnapToTop() { SnapNormalized(0); }
    void SnapToLevel(int stageIndex, int levelIndex);
    void ScrollToBottom();
    void StopUpdating();

    const Row* RowAt(int index) const;  // none outside the list
    // Items read through this without a check. That holds because there are no rows unless Init
    // was given an event.
    const Shared<MilestoneEvent>& Event() const { return m_milestoneEvent; }
    const Shared<MilestoneEventPlayerData>& PlayerData() const { return m_playerData; }

protected:
    void OnItemInstantiated(const Ref<VantorScrollerItem>& item) override;

private:
    // Run only through ScrollToBottom, which turns scrolling by hand off first and keeps the
    // handle to stop it with.
    Routine ScrollToBottomRoutine();

    float m_timeBeforeAutoScroll = 1;  // seconds
    Shared<MilestoneEvent> m_milestoneEvent;
    Shared<MilestoneEventPlayerData> m_playerData;
    std::vector<Row> m_rows;
    RoutineHandle m_scrollRoutine;
};

// Carries an element for each kind of row and shows one at most, so the same item can serve any
// index it is given.
class MilestoneEventRacesScrollRectItem : public VantorScrollerItem {
    REGISTERED(MilestoneEventRacesScrollRectItem)
public:
    void Init(const Ref<MilestoneEventRacesScrollRect>& list) { m_list = list; }

protected:
    void OnIndexChanged(int index) override;

private:
    void ShowMilestone(const MilestoneEventRacesScrollRect::Row& row);
    void ShowRace(const MilestoneEventRacesScrollRect::Row& row);

    Ref<MilestoneEventMilestoneRowElement> m_milestoneRowElement;
    Ref<MilestoneEventRaceRowElement> m_raceRowElement;
    Ref<MilestoneEventStageRowElement> m_stageRowElement;
    Ref<MilestoneEventRacesScrollRect> m_list;
};

}  // namespace torvex::game
