// A new level of the season pass, with the prizes that it pays.
#pragma once

#include "ui/season_pass/pass_prizes.h"
#include "ui/shop/store_purchase.h"

namespace torvex::game {

struct TorvexPassLevelUpPopupData : VantorPopupData {
    REGISTERED(TorvexPassLevelUpPopupData)
public:
    int32_t PrizeLevel = 0;  // from 1
    bool ClaimAllPrizes = false;
    bool IsOfEndedPass = false;                                    // all that is left of the last season
    Shared<RewardItemData> FreeTierRewardData, ProTierRewardData;  // either may be none
};

// A reached level and its prizes, or all prizes at once.
class TorvexPassLevelUpPopup : public IAPPopupBase<TorvexPassLevelUpPopupData> {
    REGISTERED(TorvexPassLevelUpPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnHasTransitionedOut() override;
    void OnBackButton() override { OnCollectRewardPressed(); }
    void OnCollectRewardPressed();
    void OnPurchaseTorvexPassProPressed();

protected:
    void UpdateStoreItems(bool isStoreAvailable) override;
    void OnIAPPurchaseComplete(const std::string& productId) override;

private:
    Ref<VantorText> m_title;
    Ref<Label> m_rewardLevelLabel, m_proPassCostText;
    Ref<Node> m_freePrize, m_proPrize, m_buyProButton;
    Ref<TorvexPassRewardElement> m_freePrizeElement, m_proPrizeElement;
    Ref<PassPrizeScrollRect> m_prizeScrollRect;
    PassPrizes m_received;
};

}  // namespace torvex::game
