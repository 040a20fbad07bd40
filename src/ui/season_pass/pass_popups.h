// The popups that pay out the season's prizes, and the one that sells the paid passes.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "ui/season_pass/pass_elements.h"
#include "ui/shop/store_purchase.h"

namespace torvex::game {

struct TorvexPassLevelUpPopupData : VantorPopupData {
    REGISTERED(TorvexPassLevelUpPopupData)
public:
    int32_t PrizeLevel = 0;  // from 1
    bool ClaimAllPrizes = false;
    Shared<RewardItemData> FreeTierRewardData, ProTierRewardData;  // either may be none
};

struct TorvexPassProPassPopupData : VantorPopupData {
    REGISTERED(TorvexPassProPassPopupData)
public:
    using Source = Analytics::TorvexPass::PurchaseSource;
    explicit TorvexPassProPassPopupData(Source source = Source::None) : PurchaseSource(source) {}

    Source PurchaseSource;
};

// For developers: opens the paid pass without a payment. What a purchase shows follows, and the popup that sells closes.
Routine DebugSetProRoutine(Ref<VantorScreenBase> popup, bool isVeteran, bool isVeteranUpgrade);

class PassPrizes {
public:
    // The popup of what is to be claimed next. False when nothing waits, or something else is open.
    static bool OpenNextPopup();
    static std::vector<PassPrize> AllClaimable();

    // ---- for a popup that claims: what it received shows once it has closed
    void Receive(const Value& payload);  // of ClaimPrizesReceived
    void Show();

private:
    std::function<void()> m_show;
};

// Cards in a row.
class PassPrizeScrollRect : public VantorScrollRect {
    REGISTERED(PassPrizeScrollRect)
public:
    void Init(std::vector<PassPrize> prizes);
    const std::vector<PassPrize>& Prizes() const { return m_prizes; }

private:
    std::vector<PassPrize> m_prizes;
};

class PassPrizeScrollItem : public VantorScrollerItem {
    REGISTERED(PassPrizeScrollItem)
protected:
    void OnIndexChanged(int index) override;

private:
    Ref<TorvexPassRewardElement> m_rewardElement;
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
    Ref<Label> m_rewardLevelLabel, m_proPassCostText;
    Ref<Node> m_freePrize, m_proPrize, m_buyProButton;
    Ref<TorvexPassRewardElement> m_freePrizeElement, m_proPrizeElement;
    Ref<PassPrizeScrollRect> m_prizeScrollRect;
    PassPrizes m_received;
};

// The pro pass is the player's, and its prizes of all levels so far wait.
class TorvexPassProPassUnlockedPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(TorvexPassProPassUnlockedPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnHasTransitionedOut() override;
    void OnBackButton() override { OnCollectPressed(); }
    void OnCollectPressed();

private:
    Ref<PassPrizeScrollRect> m_prizeScrollRect;
    PassPrizes m_received;
};

// The same when nothing waits yet.
class TorvexPassProPassLevelOneUnlockedPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(TorvexPassProPassLevelOneUnlockedPopup)
public:
    void OnHasTransitionedIn() override;
};

class TorvexPassIntroPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(TorvexPassIntroPopup)
};

// Sells the pro pass, the veteran pass, and the way from one to the other.
class TorvexPassProPassPopup : public IAPPopupBase<TorvexPassProPassPopupData> {
    REGISTERED(TorvexPassProPassPopup)
public:
    static bool ShouldShowNewPass();  // once in each season

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnPurchaseTorvexPassProPressed();
    void OnPurchaseTorvexPassVeteranPressed();
    void OnPurchaseTorvexPassVeteranUpgradePressed();

protected:
    void UpdateStoreItems(bool isStoreAvailable) override;
    void OnIAPPurchaseComplete(const std::string& productId) override;

private:
    void RefreshTorvexPassUI();
    void Buy(const char* productId, bool needsNoPro, bool needsVeteranOffer);

    Ref<PassPrizeScrollRect> m_torvexPassProRewardsScroller;
    Ref<TorvexPassRewardElement> m_finalRewardItem;
    Ref<Label> m_finalPrizeDescriptionText, m_finalPrizeVeteranDescriptionText, m_veteranPassDescText;
    Ref<Label> m_proPassButtonValueLabel;
    std::string m_proPassButtonValueString = "10";
    Ref<Label> m_proPassButtonCostText, m_veteranPassButtonCostText, m_veteranPassUpgradeCostText;
    Ref<Node> m_proButton, m_veteranButton, m_veteranUpgradeButton;
};

}  // namespace torvex::game
