/*
 * Steps through a list of rewards, sending triggers to an animator and taking its animation events
 * back. RefreshData loads the first reward before the first show; after that, each hide clears
 * m_loaded and the next show event loads another. m_rewardIdx counts the loads, so a hide that
 * begins with it at the list's end is the last, and the end of that hide routes the finishing
 * event.
 */
#include "ui/rewards/rewards_panel.h"

#include "engine/uikit/screens/screen_base.h"
#include "ui/kit/frame.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/crate_particles.h"

namespace torvex::game {

DESCRIBE(RewardsPanel, Component) {
    FIELDS(m_rewardItem, m_rewardsAnimator, m_screenShakeAnimator, m_crateImageAnimator, m_crateAnimParticles,
           m_frameColour, m_bands, m_steps, m_tapToContinue, m_carFeast);
    OPERATIONS(OnTapButton, OnShowStart, OnShow, OnShowEnd, OnHideStart, OnHideEnd);
}

void RewardsPanel::RefreshData(const List<Shared<RewardItemData>>& rewards) {
    m_rewards = rewards;
    m_rewardIdx = 0;
    m_loaded = m_closing = m_tapEnabled = false;
    LoadAsset();  // so that the popup arrives in the first reward's colour
    m_rewardsAnimator->SetBool("Closing", false);
    // A tap or start left over from an earlier run would otherwise act on this one.
    m_rewardsAnimator->ResetTrigger("Advance");
    m_rewardsAnimator->ResetTrigger("AutoStart");
    m_rewardsAnimator->SetTrigger("Idle");
    SetActive(m_tapToContinue, false);
    SetActive(m_carFeast, false);
    if (m_crateImageAnimator)
        m_crateImageAnimator->SetTrigger("Intro");
    else
        EnableTap();
}

void RewardsPanel::EnableTap() {
    // AutoStart is set once for each RefreshData, however often this is called.
    if (std::exchange(m_tapEnabled, true)) return;
    SetActive(m_tapToContinue, true);
    m_rewardsAnimator->SetTrigger("AutoStart");
}

void RewardsPanel::OnShowStart() {
    LoadAsset();
    m_rewardsAnimator->ResetTrigger("Advance");  // a double tap must not skip a reward unseen
    if (m_crateImageAnimator) m_crateImageAnimator->SetTrigger("Pulse");
    PlaySound(RevealSoundOf(m_rewardItem->RewardData()));
    SetActive(m_carFeast, m_rewardItem->RewardData() && CarOf(*m_rewardItem->RewardData()));
}

void RewardsPanel::OnShowEnd() {
    LoadAsset();
    if (m_screenShakeAnimator) m_screenShakeAnimator->SetTrigger("Shake");
}

// Whichever show event comes first does the work, and the others return at once. With three
// rewards, RefreshData leaves the index at 1 and the first OnShowStart changes nothing. An empty
// list still moves the index on, but leaves the card as it was.
void RewardsPanel::LoadAsset() {
    if (std::exchange(m_loaded, true)) return;
    const int index = m_rewardIdx++;
    if (index >= m_rewards.Count()) return;

    m_rewardItem->RefreshData(m_rewards[index]);
    if (m_frameColour) m_frameColour->SetColour(m_rewardItem->RewardColour());
    const int32_t tier = m_rewards[index] ? TierOf(*m_rewards[index]) : -1;
    ShowBands(tier);
    if (m_crateAnimParticles) {
        m_crateAnimParticles->RewardData = m_rewards[index];
        m_crateAnimParticles->RewardTier = tier;
    }
    ShowSteps();
}

void RewardsPanel::ShowBands(int32_t tier) {
    // Tier 3 shows children 0 to 2; a reward without a tier, at -1, still shows one.
    for (int i = 0; m_bands && i < m_bands->ChildCount(); ++i)
        m_bands->Child(i)->SetActive(i < std::max(tier, 1));
}

void RewardsPanel::ShowSteps() {
    constexpr int kMost = 12;  // as many as there is room for
    const int steps = m_rewards.Count() > 1 ? std::min(m_rewards.Count(), kMost) : 0;
    if (!m_steps) return;
    EnsureChildren(m_steps, "RewardStep", steps);
    for (int i = 0; i < m_steps->ChildCount(); ++i) {
        const Ref<Node>& step = m_steps->Child(i);
        step->SetActive(i < steps);
        // The index has already moved past the reward on the card, so the first reward fills mark
        // 0.
        step->Child(0)->SetActive(i < m_rewardIdx);
    }
}

void RewardsPanel::OnTapButton() {
    if (m_tapEnabled && !m_closing) m_rewardsAnimator->SetTrigger("Advance");
}

void RewardsPanel::OnHideStart() {
    SetActive(m_carFeast, false);
    m_loaded = false;
    // The third of three rewards leaves the index at 3, so its hide is the closing one. OnHideEnd
    // and OnTapButton rely on this being set here.
    m_closing = m_rewardIdx >= m_rewards.Count();
    if (m_closing) m_rewardsAnimator->SetBool("Closing", true);
}

void RewardsPanel::OnHideEnd() {
    if (m_closing)
        EventRouter::Route(m_crateImageAnimator ? GameUIEventCode::LootCrateRewardsAnimationFinished
                                        : GameUIEventCode::RewardsAnimationFinished);
}

}  // namespace torvex::game
