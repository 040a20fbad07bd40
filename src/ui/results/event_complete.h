// When the prizes of a finished event have been claimed: how it went, the prizes page by page, and the buttons after
// the last page. Building a popup's record hands the prizes out, so it is built once for each event.
#pragma once

#include "engine/uikit/group.h"
#include "engine/uikit/screens/blurred_background.h"
#include "game/data/events/milestone_event.h"
#include "game/data/reward_item_data.h"

namespace torvex::game {

class AnimationEventScreenShake;
class FrameColour;
class LiveEventLogoElement;
class NumberTicker;
class ProgressBar;
class PvGEventLeaderboardScrollRect;
class RewardItem;

struct EventCompletePopupData : VantorPopupData {
    REGISTERED(EventCompletePopupData)
public:
    Shared<EventBase> m_event;
    RewardItemData::Items m_rewards;
};

class EventCompletePopup : public BlurredPopupBase<EventCompletePopupData> {
    REGISTERED(EventCompletePopup)
public:
    bool HasCarReward() const;

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnHasTransitionedOut() override;
    void OnBackButton() override;  // as the only button that is there
    void OnTapToContinue();

protected:
    virtual void ShowResult() {}
    virtual Routine PlayResult();  // before the first page

private:
    Routine Play();
    Routine ShowPage();
    void SetButtonsAlpha(float alpha);

    Ref<FrameColour> m_frameColour;
    Ref<Label> m_eventName;
    Ref<LiveEventLogoElement> m_eventLogo;
    std::vector<Ref<RewardItem>> m_rewardItems;    // as many as a page has
    Ref<AnimationEventScreenShake> m_screenShake;  // as each card lands
    Ref<Node> m_tapToContinue, m_noRewards;
    Ref<torvex::CanvasGroup> m_buttons;
    Ref<Node> m_SFXPvGCompleteUI;

    int m_numRewardsShown = 0;  // on the pages before this one
    RoutineHandle m_sequence;
};

// ---------------------------------------------------------------- against ghosts

struct PvGEventCompletePopupData : EventCompletePopupData {
    REGISTERED(PvGEventCompletePopupData)
public:
    int32_t m_position = 0;
    int32_t m_trophies = 0, m_trophiesScored = 0;  // now; won or lost in the event
    Shared<ContextLeaderboard> m_leaderboard;
};

// How a number of trophies moves within one band, and a bar of that band's width with it.
struct TrophyBandMove {
    int32_t band = 0;  // from 0
    int32_t from = 0, to = 0;
    float barFrom = 0, barTo = 0;  // 0 to 1

    // One for the band before, and one more when another band was reached.
    static std::vector<TrophyBandMove> Between(const Shared<PvGConfig>& config, int32_t before,
                                               int32_t after);
    friend bool operator==(const TrophyBandMove&, const TrophyBandMove&) = default;
};

class PvGEventCompletePopup : public EventCompletePopup {
    REGISTERED(PvGEventCompletePopup)
public:
    using Data = PvGEventCompletePopupData;

    // From PVG_ClaimedPrizes; none for another payload.
    static Shared<Data> CreatePopupDataFromEvent(const Value& payload);
    void OnShowLeaderboard();  // in place of the result and the prizes

private:
    void ShowResult() override;
    Routine PlayResult() override;
    void Show(const TrophyBandMove& move);
    void SetLeaderboardShown(bool isShown);

    Ref<Label> m_playerPositionLabel, m_playerTrophiesAwardedLabel, m_trophiesCategoryLabel,
        m_bandChangeLabel;
    Ref<Image> m_playerShieldImage, m_trophiesCategoryImage;
    Ref<NumberTicker> m_trophiesAnimatedNumber;
    Ref<ProgressBar> m_trophiesFillBar;
    std::vector<Ref<Node>> m_resultRoots;
    Ref<Node> m_leaderboardRoot, m_leaderboardButton;
    Ref<PvGEventLeaderboardScrollRect> m_leaderboard;
    std::vector<TrophyBandMove> m_moves;
};

// "1st", "22nd", "111th".
std::string OrdinalText(int32_t position);

// ---------------------------------------------------------------- milestones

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

// Opens the popup for PVE_CompletedLadder, PVG_ClaimedPrizes or Milestone_Completed. One screen at a time listens.
void ShowFinishedEvent(GameEventCode code, const Value& payload);

}  // namespace torvex::game
