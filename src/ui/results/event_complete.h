// When the prizes of a finished event have been claimed: how it went, the prizes page by page, and the buttons after
// the last page. Building a popup's record hands the prizes out, so it is built once for each event.
#pragma once

#include "engine/uikit/group.h"
#include "engine/uikit/screens/blurred_background.h"
#include "game/data/events/live_event.h"
#include "game/data/reward_item_data.h"

namespace torvex::game {

class AnimationEventScreenShake;
class FrameColour;
class LiveEventLogoElement;
class RewardItem;

struct EventCompletePopupData : VantorPopupData {
    REGISTERED(EventCompletePopupData)
public:
    // Gives everything to its manager. Cars and new levels are revealed later, the rest is for this popup's cards.
    static RewardItemData::Items HandOut(const Shared<Prizes>& eventPrizes,
                                         const Shared<Prizes>& levelUpPrizes, const Shared<Refunds>& refunds);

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
    // For the samples: goes from page to page until the buttons of the popup that is open are there.
    static bool SkipToButtons();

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

}  // namespace torvex::game
