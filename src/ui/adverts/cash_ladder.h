// The ladder of cash adverts: the hub's button, and the popup with its steps.
#pragma once

#include "engine/uikit/screens/blurred_background.h"

namespace torvex::game {

// Offers the ladder's cash, or counts down to the next advert.
class OpenRewardedAdsButton : public Component {
    REGISTERED(OpenRewardedAdsButton)
public:
    void RefreshData();
    void OnButtonClicked();
    void OnUpdate() override;

private:
    Ref<Control> m_adsButton;
    Ref<Label> m_label, m_advertsLabel;  // the pay, and for how many adverts
    double m_nextUpdateTime = 0;         // real time
};

class RewardedAdsRewardPanel : public Component {
    REGISTERED(RewardedAdsRewardPanel)
public:
    // The step counts from 0.
    void RefreshData(const std::string& prize, const std::string& picture, int step, int adsWatched);

private:
    Ref<Image> m_prizeImage;
    Ref<Label> m_rewardLabel, m_rewardIndex;
    Ref<Node> m_completePanel, m_activePanel;
};

class RewardedAdsPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(RewardedAdsPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnUpdate() override;
    void OnWatchAdClicked();

private:
    void UpdateRewardPanels();
    void OnRewardedAdChanged(const Value& payload);

    std::vector<Ref<RewardedAdsRewardPanel>> m_cashRewardPanels;  // those without an amount are hidden
    Ref<RewardedAdsRewardPanel> m_lootCrateRewardPanel;
    std::string m_cashRewardSpriteName;
    Ref<Label> m_resetTimerLabel;
    bool m_isRoundRunning = false;  // the popup closes with its round
    double m_nextUpdateTime = 0;    // real time
};

}  // namespace torvex::game
