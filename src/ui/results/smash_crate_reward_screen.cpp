/*
 * Shows the crate won in a smash race and lets the player tap it open. When the opening animation
 * reports its end, refunds are shown if there are any, and then the screen leaves. Without rewards
 * the tapping is skipped and the same way out is taken as soon as the screen is in.
 */
#include "ui/results/smash_crate_reward_screen.h"

#include "game/base/game.h"
#include "game/popups/rewards_popup_data.h"
#include "game/shop/loot_crates_manager.h"
#include "ui/crates/crate_tab.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/rewards_panel.h"
#include "ui/rewards/sample_rewards.h"

namespace torvex::game {

DESCRIBE(SmashCrateRewardScreenData, Record) {}
DESCRIBE(SmashCrateRewardScreen, ResultScreenBase) { FIELDS(m_rewardsPanel, m_crateImage, m_openCrateImage); }

void SmashCrateRewardScreen::RefreshContent(const Value& payload) {
    ResultScreenBase::RefreshContent(payload);
    const auto data = Navigation::DataOf<Data>(payload, NameText());
    if (!data) return;
    m_data = data;
    SetActive(m_rewardsPanel, !data->m_rewards.IsEmpty());
    // back() needs at least one id, so an empty list is turned into no crate first, and the
    // pictures are then left alone.
    const Shared<LootCrateData> crate =
        data->m_lootCrateIds.empty() ? nullptr
                                     : LootCratesDatabase::GetLootCrateByGUID(data->m_lootCrateIds.back());
    if (crate) {
        LoadPicture(m_crateImage, CratePictureOf(crate->m_type), ScreenImageFlags::Shop);
        // The open crate's picture has the closed one's name with "_open" behind it.
        LoadPicture(m_openCrateImage, CratePictureOf(crate->m_type) + "_open", ScreenImageFlags::Shop);
    }
    if (m_rewardsPanel && !data->m_rewards.IsEmpty()) m_rewardsPanel->RefreshData(data->m_rewards);
}

void SmashCrateRewardScreen::OnWillTransitionIn() {
    ResultScreenBase::OnWillTransitionIn();
    SubscribeTo(GameUIEventCode::LootCrateRewardsAnimationFinished, [this] { ShowRefundsOrQuit(); });
}

void SmashCrateRewardScreen::OnHasTransitionedIn() {
    ResultScreenBase::OnHasTransitionedIn();
    // With nothing to tap, the animation event that normally leads on would not come, so the next
    // step is called directly.
    if (!m_data || m_data->m_rewards.IsEmpty() || !m_rewardsPanel) return ShowRefundsOrQuit();
    m_rewardsPanel->EnableTap();
}

void SmashCrateRewardScreen::ShowRefundsOrQuit() {
    const Shared<Refunds> refunds = m_data ? m_data->m_refunds : nullptr;
    if (!HasRefunds(refunds)) return Leave();
    // The dialog may close after this screen has gone, hence the check of self before leaving.
    RefundedResourcesPopupData::Show(refunds, [self = Ref(this)] {
        if (self) self->Leave();
    });
}

void SmashCrateRewardScreen::Leave() {
    // A prize car waiting to be revealed takes precedence and needs the hub; otherwise Quit()
    // leads a smash race back to its event.
    if (Game::Get()->HasPendingCarToReveal(PendingCarsToReveal::PrizeCars))
        GoToHub();
    else
        Quit();
}

namespace {

Value SampleCrates() {
    const auto data = Make<SmashCrateRewardScreenData>();
    data->m_lootCrateIds = {LootCratesDatabase::GetLootCrateByName("Silver Crate")->m_ID};
    data->m_rewards = {SampleReward(RewardType::Resource), SampleReward(RewardType::Gold)};
    return data;
}

const ScreenSample kSample({.name = ScreenNames::SmashCrateRewardScreen, .data = SampleCrates});

}  // namespace

}  // namespace torvex::game
