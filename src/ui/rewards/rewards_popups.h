// The popups that hand over what the player has won. Their data records are in game/popups/rewards_popup_data.h.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/popups/rewards_popup_data.h"

namespace torvex::game {

class NumberTicker;
class ResourceItem;
class RewardItem;
class RewardsPanel;
struct UpgradeResourcesData;

// One card after the other, then the refunds, then the cash for club points. It stays open under those two.
class RewardsPopup : public BlurredPopupBase<RewardsPopupData> {
    REGISTERED(RewardsPopup)
public:
    using Data = RewardsPopupData;

    // What it carried, for the screens that hear of its closing. None before its first opening.
    const Shared<Data>& Contents() const { return m_popupData; }
    bool HasRewards() const { return m_popupData && !m_popupData->m_rewards.IsEmpty(); }
    bool HasRefunds() const;
    bool HasCashForClubPoints() const { return m_popupData && m_popupData->CashForClubPoints > 0; }
    bool HasCarReward() const;
    // Taps that come now were meant for its cards, not for the buy button below.
    static bool WasJustOpen();

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnHasTransitionedOut() override;
    void OnBackButton() override;

private:
    void ShowWhatFollows();
    void ClosePopup();

    static inline double s_closed = -1e9;  // real seconds
    Ref<Label> m_rewardsTitle;
    Ref<RewardsPanel> m_rewardsPanel;
};

class LevelUpRewardPopup : public BlurredPopupBase<LevelUpRewardPopupData> {
    REGISTERED(LevelUpRewardPopup)
public:
    using Data = LevelUpRewardPopupData;

    void RefreshContent(const Value& payload) override;
    void OnBackButton() override { OnCloseClicked(); }
    void OnCloseClicked();

private:
    Ref<NumberTicker> m_levelText;
    std::vector<Ref<RewardItem>> m_levelRewards;  // rewards beyond these aren't shown
    Ref<Node> m_rewardsPanel;
};

// A row with a picture and a text, for lists of what a level brings.
class LevelUpRewardItem : public Component {
    REGISTERED(LevelUpRewardItem)
public:
    void Init(const std::string& picture, const std::string& text);  // without a picture, the text alone

private:
    Ref<Image> m_rewardImage;
    Ref<Label> m_rewardText;
};

class RefundedResourceItem : public Component {
    REGISTERED(RefundedResourceItem)
public:
    void RefreshData(const Shared<UpgradeResourcesData>& resource, int32_t cashRefund);

private:
    Ref<ResourceItem> m_resourceItem;
    Ref<Label> m_resourceName, m_cashRefund;
};

// Resources that were over the player's limit, and the cash that was paid for them.
class RefundedResourcesPopup : public BlurredPopupBase<RefundedResourcesPopupData> {
    REGISTERED(RefundedResourcesPopup)
public:
    using Data = RefundedResourcesPopupData;

    void RefreshContent(const Value& payload) override;
    void OnBackButton() override { OnCloseClicked(); }
    void OnCloseClicked();
    void Close() override;

private:
    Ref<Node> m_refundedResourceItems;  // the parent of the rows
};

class ConvertedClubPointsPopup : public BlurredPopupBase<ConvertedClubPointsPopupData> {
    REGISTERED(ConvertedClubPointsPopup)
public:
    using Data = ConvertedClubPointsPopupData;

    void RefreshContent(const Value& payload) override;
    void Close() override;

private:
    Ref<Label> m_reasonLabel, m_cashAwardedLabel;
};

}  // namespace torvex::game
