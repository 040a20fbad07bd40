#include "ui/rewards/rewards_panel.h"

#include "engine/uikit/screens/screen_base.h"
#include "game/data/cars/car_data.h"
#include "ui/kit/frame.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

SoundClipNames RevealSoundOf(const Shared<RewardItemData>& reward) {
    using enum SoundClipNames;
    constexpr SoundClipNames kByTier[] = {RewardCarTierD, RewardCarTierC, RewardCarTierB, RewardCarTierA,
                                          RewardCarTierS};
    const Shared<CarData> car = reward ? CarOf(*reward) : nullptr;
    return car && car->Tier >= 1 && car->Tier <= 5 ? kByTier[car->Tier - 1] : SoundClipNames::RewardItem;
}

}  // namespace

DESCRIBE(RewardsPanel, Component) {
    FIELDS(m_rewardItem, m_rewardsAnimator, m_screenShakeAnimator, m_frameColour, m_bands, m_counter,
           m_isForCrate);
    OPERATIONS(OnTapButton, OnShowStart, OnShow, OnShowEnd, OnHideStart, OnHideEnd);
}

void RewardsPanel::RefreshData(const List<Shared<RewardItemData>>& rewards) {
    m_rewards = rewards;
    m_rewardIdx = 0;
    m_loaded = m_closing = false;
    LoadAsset();  // so that the popup arrives in the first reward's colour
    m_rewardsAnimator->SetBool("Closing", false);
    m_rewardsAnimator->ResetTrigger("Advance");
    m_rewardsAnimator->SetTrigger("Idle");
    m_rewardsAnimator->SetTrigger("AutoStart");
}

void RewardsPanel::OnShowStart() {
    LoadAsset();
    m_rewardsAnimator->ResetTrigger("Advance");  // a double tap must not skip a reward unseen
    PlaySound(RevealSoundOf(m_rewardItem->RewardData()));
}

void RewardsPanel::OnShowEnd() {
    LoadAsset();
    if (m_screenShakeAnimator) m_screenShakeAnimator->SetTrigger("Shake");
}

void RewardsPanel::LoadAsset() {
    if (std::exchange(m_loaded, true)) return;
    const int index = m_rewardIdx++;
    if (index >= m_rewards.Count()) return;

    m_rewardItem->RefreshData(m_rewards[index]);
    if (m_frameColour) m_frameColour->SetColour(m_rewardItem->RewardColour());
    ShowBands(m_rewards[index] ? TierOf(*m_rewards[index]) : -1);
    SetText(m_counter, m_rewards.Count() > 1 ? Format("{0}/{1}", index + 1, m_rewards.Count()) : "");
}

void RewardsPanel::ShowBands(int32_t tier) {
    for (int i = 0; m_bands && i < m_bands->ChildCount(); ++i)
        m_bands->Child(i)->SetActive(i < std::max(tier, 1));
}

void RewardsPanel::OnTapButton() {
    if (!m_closing) m_rewardsAnimator->SetTrigger("Advance");
}

void RewardsPanel::OnHideStart() {
    m_loaded = false;
    m_closing = m_rewardIdx >= m_rewards.Count();
    if (m_closing) m_rewardsAnimator->SetBool("Closing", true);
}

void RewardsPanel::OnHideEnd() {
    if (m_closing)
        EventRouter::Route(m_isForCrate ? GameUIEventCode::LootCrateRewardsAnimationFinished
                                        : GameUIEventCode::RewardsAnimationFinished);
}

}  // namespace torvex::game
