// Sells the paid season passes.
#pragma once

#include "engine/uikit/widgets/vantor_text.h"
#include "ui/season_pass/pass_prizes.h"
#include "ui/shop/store_purchase.h"

namespace torvex::game {

struct TorvexPassProPassPopupData : VantorPopupData {
    REGISTERED(TorvexPassProPassPopupData)
public:
    using Source = Analytics::TorvexPass::PurchaseSource;
    // None is also what Buy reports when the popup has no data at all.
    explicit TorvexPassProPassPopupData(Source source = Source::None) : PurchaseSource(source) {}

    Source PurchaseSource;
};

// Sells the pro pass, the veteran pass, and the way from one to the other.
class TorvexPassProPassPopup : public IAPPopupBase<TorvexPassProPassPopupData> {
    REGISTERED(TorvexPassProPassPopup)
public:
    static bool ShouldShowNewPass();  // once in each season
    static void MarkAsSeen();         // of this season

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
    // Can run at any time while the popup is up, as it takes everything from the manager and adds
    // to nothing already shown.
    void RefreshTorvexPassUI();
    // isPro changes both the range of levels and which prizes of each level are listed.
    static std::vector<PassPrize> PrizesOnOffer(const TXBattlePass& pass, bool isPro);
    // The flags choose which refusals apply: true and false for the pro pass, true and true for
    // the veteran pass, false and true for the upgrade, whose buyer already has the pro pass.
    void Buy(const char* productId, bool needsNoPro, bool needsVeteranOffer);

    Ref<VantorText> m_titleText;
    Ref<PassPrizeScrollRect> m_torvexPassProRewardsScroller;
    Ref<TorvexPassRewardElement> m_finalRewardItem;
    Ref<Label> m_description, m_finalPrizeDescriptionText, m_finalPrizeVeteranDescriptionText,
        m_veteranPassDescText;
    Ref<Label> m_proPassButtonValueLabel;
    // Kept as text because it is only inserted into the label's localised format; "10" is the
    // default.
    std::string m_proPassButtonValueString = "10";
    Ref<Label> m_proPassButtonCostText, m_veteranPassButtonCostText, m_veteranPassUpgradeCostText;
    Ref<Node> m_proButton, m_veteranButton, m_veteranUpgradeButton;
};

}  // namespace torvex::game
