// Reveals rewards one after the other on a card. Its animator calls the handlers; a tap moves it on.
#pragma once

#include "engine/uikit/screens/animated_ui.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {

class FrameColour;

class RewardsPanel : public Component {
    REGISTERED(RewardsPanel)
public:
    // Starts with the first one. After the last, it routes RewardsAnimationFinished.
    void RefreshData(const List<Shared<RewardItemData>>& rewards);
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

    Ref<RewardItem> m_rewardItem;
    Ref<VantorAnimatedUI> m_rewardsAnimator, m_screenShakeAnimator;
    Ref<FrameColour> m_frameColour;  // takes each reward's colour
    Ref<Node> m_bands;               // as many of its children show as the reward's tier
    Ref<Label> m_counter;            // "2/5"
    bool m_isForCrate = false;       // ends with LootCrateRewardsAnimationFinished instead

    List<Shared<RewardItemData>> m_rewards;
    int m_rewardIdx = 0;    // the next one to load
    bool m_loaded = false;  // the card has the reward of the running show
    bool m_closing = false;
};

}  // namespace torvex::game
