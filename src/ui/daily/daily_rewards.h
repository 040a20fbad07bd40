// The daily gift: its calendar, the two screens that show it, and a tile that leads there.
#pragma once

#include "engine/object/event_subscriber.h"
#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/wire/gifts.h"
#include "ui/daily/daily_popup.h"

namespace torvex::game {

class CarSelectElement;
class RewardItem;

// One day of the calendar.
class DailyRewardPrizeItem : public Component {
    REGISTERED(DailyRewardPrizeItem)
public:
    // Days count from 1. The selected one is the next gift.
    void Init(const Shared<DailyRewardPrize>& prize, int32_t day, bool isClaimed, bool isSelected);
    const Shared<DailyRewardPrize>& Prize() const { return m_prize; }

private:
    Ref<Image> m_background, m_selectedBackground, m_specialBackground;
    Ref<Node> m_specialEffect;  // of a big prize
    Ref<RewardItem> m_rewardItem;
    Ref<Label> m_dayText, m_selectedDayText;
    Ref<Node> m_claimedPanel;
    Shared<DailyRewardPrize> m_prize;
};

// The next big prize, and how many gifts it takes to get there.
class DailyBigPrize : public Component {
    REGISTERED(DailyBigPrize)
public:
    void Refresh();  // hides without one

private:
    Ref<RewardItem> m_bigRewardItem;
    Ref<Label> m_bigPrizeDaysAwayNumber;  // with its unit beside it; "today" takes the place of both
    Ref<Label> m_days, m_day, m_today;
    Ref<CarSelectElement> m_carDetails;  // name, tier and power of a car; small tiles leave them out
};

// The week of the next gift, the next big prize, and the button that takes the gift. While one waits, the player can't
// leave without it.
class DailyRewardsCalendar : public EventSubscriber {
    REGISTERED(DailyRewardsCalendar)
public:
    void Refresh();
    void Claim(std::function<void()> onClaimed);

    void OnUpdate() override;

protected:
    void Subscribe() override;

private:
    void ShowWeek();
    void ShowHighlight();
    void UpdateDynamicElements();

    std::vector<Ref<DailyRewardPrizeItem>> m_prizes;
    std::vector<Ref<Node>> m_prizeHighlights;  // one for each prize
    Ref<DailyBigPrize> m_bigPrizePanel;
    Ref<Control> m_claimButton, m_closeButton;
    Ref<Node> m_claimLabel;
    Ref<Label> m_nextRewardLabel;

    int m_numPrizesShowing = 0;
    double m_nextDynamicElementsUpdateTime = 0;  // real time
    bool m_waitingForClaim = false;
};

// As a tab of the daily popup.
class DailyRewardsOverlay : public DailyOverlayBase {
    REGISTERED(DailyRewardsOverlay)
public:
    void RefreshContent(const Value& payload) override;
    bool WillHandleOnBackButton() const override;
    void HandleOnBackButton() override { OnClaimButtonClicked(); }
    void OnClaimButtonClicked();

private:
    Ref<DailyRewardsCalendar> m_calendar;
};

// As a popup of its own.
class DailyRewardsPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(DailyRewardsPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnBackButton() override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnClaimButtonClicked();

private:
    Ref<DailyRewardsCalendar> m_calendar;
    bool m_hidesBanner = false;
};

// The gift among the shop's offers: today's and tomorrow's, and the next big prize.
class OfferDailyRewardButton : public Component {
    REGISTERED(OfferDailyRewardButton)
public:
    void Refresh();
    void OpenDailyRewardPopup();

    void OnUpdate() override;

private:
    void ShowPrizes();
    void ShowStatus();

    Ref<Image> m_background;
    Ref<DailyBigPrize> m_bigPrizePanel;
    Ref<DailyRewardPrizeItem> m_currentReward, m_nextReward;
    Ref<Node> m_claimImage, m_timerRoot, m_rewardHighlight;
    Ref<Label> m_timerText;
    double m_nextUpdateTime = 0;  // real time
};

}  // namespace torvex::game
