// Reveals rewards one after the other on a card. Its animator calls the handlers; a tap moves it on.
// With a crate it ends with LootCrateRewardsAnimationFinished instead.
#pragma once

#include "engine/uikit/screens/animated_ui.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {

class CrateAnimParticles;
class FrameColour;

class RewardsPanel : public Component {
    REGISTERED(RewardsPanel)
public:
    // Starts with the first one. After the last, it routes RewardsAnimationFinished.
    void RefreshData(const List<Shared<RewardItemData>>& rewards);
    void EnableTap();  // a crate stays closed until then
    void OnTapButton();

    // ---- animation events
    void OnShowStart();
    void OnShow() { LoadAsset(); }
    void OnShowEnd();
    void OnHideStart();
    void OnHideEnd();

private:
    void LoadAsset();
    void ShowBands(int32_t tier);
    void ShowSteps();

    Ref<RewardItem> m_rewardItem;
    Ref<VantorAnimatedUI> m_rewardsAnimator, m_screenShakeAnimator;
    Ref<VantorAnimatedUI> m_crateImageAnimator;  // only a crate has one
    Ref<Node> m_tapToContinue;
    Ref<Node> m_carFeast;  // light and confetti, only for a car
    Ref<FrameColour> m_frameColour;  // takes each reward's colour
    Ref<CrateAnimParticles> m_crateAnimParticles;
    Ref<Node> m_bands;               // as many of its children show as the reward's tier
    Ref<Node> m_steps;               // one mark for each reward; those that were shown are filled

    List<Shared<RewardItemData>> m_rewards;
    int m_rewardIdx = 0;    // the next one to load
    bool m_loaded = false;  // the card has the reward of the running show
    bool m_closing = false, m_tapEnabled = false;
};

}  // namespace torvex::game
