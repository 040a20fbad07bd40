/*
 * Shows the prizes of a finished event as cards, one page after another. RefreshContent resets the
 * page, and the end of the transition in starts the sequence: PlayResult, which derived popups may
 * fill, then ShowPage. A page ends with either the tap mark, from which OnTapToContinue starts the
 * next one, or the buttons. m_numRewardsShown carries the position from page to page, and a button
 * alpha of exactly 1 means that everything has been shown.
 */
#include "ui/results/event_complete.h"

#include "core/easing.h"
#include "game/audio/audio_manager.h"
#include "game/base/game.h"
#include "game/base/level_up_rewards.h"
#include "game/data/wire/prizes.h"
#include "game/scenery/animation_effects.h"
#include "ui/kit/frame.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_logo.h"
#include "ui/main/screen_manager.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {

DESCRIBE(EventCompletePopupData, VantorPopupData) {}
DESCRIBE(EventCompletePopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_frameColour, m_eventName, m_eventLogo, m_rewardItems, m_screenShake,
           m_tapToContinue, m_noRewards, m_buttons);
    OPERATIONS(OnTapToContinue);
}

// Either set of prizes may be null. The returned list is made from the event's prizes and the
// refunds alone; level-up prizes go to their own queue. The same list also tells the game which
// cars are still to be revealed.
RewardItemData::Items EventCompletePopupData::HandOut(const Shared<Prizes>& eventPrizes,
                                                      const Shared<Prizes>& levelUpPrizes,
                                                      const Shared<Refunds>& refunds) {
    if (eventPrizes) eventPrizes->BroadcastNetworkReceivedEvents();
    if (levelUpPrizes) levelUpPrizes->BroadcastNetworkReceivedEvents();
    QueueLevelUpRewards(levelUpPrizes, refunds);
    const auto rewards = RewardItemData::GetRewardsDataList(eventPrizes, refunds);
    Game::Get()->AddPendingCarsFromRewards(PendingCarsToReveal::PrizeCars, rewards);
    return rewards;
}

bool EventCompletePopup::HasCarReward() const {
    return m_popupData && RewardItemData::HasCar(m_popupData->m_rewards);
}

void EventCompletePopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;
    BlurredPopupBase::RefreshContent(payload);
    m_numRewardsShown = 0;
    SetActive(m_tapToContinue, false);
    SetButtonsAlpha(0);
    for (const Ref<RewardItem>& card : m_rewardItems) SetActive(card, false);
    if (!m_popupData || !m_popupData->m_event) return;

    const EventBase& event = *m_popupData->m_event;
    SetText(m_eventName, event.name.value_or(""));
    if (m_eventLogo) m_eventLogo->Refresh(m_popupData->m_event);
    if (m_frameColour && event.backImageColour) m_frameColour->SetColour(*event.backImageColour);
    SetActive(m_noRewards, m_popupData->m_rewards.IsEmpty());
    ShowResult();
    // Kept until the popup has transitioned out, so a second refresh in between doesn't add
    // another one.
    if (!m_SFXPvGCompleteUI) m_SFXPvGCompleteUI = Instantiate("SFXPvGCompleteUI", GetNode());
}

void EventCompletePopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    AudioManager::HoldMusic(2.5f);
}

void EventCompletePopup::OnHasTransitionedIn() {
    BlurredPopupBase::OnHasTransitionedIn();
    m_sequence = Start(Play());
}

void EventCompletePopup::OnWillTransitionOut() {
    BlurredPopupBase::OnWillTransitionOut();
    // The sequence must stop before the buttons are hidden, or a fade still running would raise
    // their alpha again.
    Stop(m_sequence);
    AudioManager::StartMusic();
    SetButtonsAlpha(0);
}

void EventCompletePopup::OnHasTransitionedOut() {
    BlurredPopupBase::OnHasTransitionedOut();
    if (m_SFXPvGCompleteUI) Destroy(std::exchange(m_SFXPvGCompleteUI, nullptr));
}

// Ends at once, so without an override the first page follows directly.
Routine EventCompletePopup::PlayResult() { co_return; }

Routine EventCompletePopup::Play() {
    co_await PlayResult();
    co_await ShowPage();
}

// The cards come one after the other; then a tap is awaited, or the buttons fade in.
Routine EventCompletePopup::ShowPage() {
    constexpr double kSecondsPerCard = 0.25, kTapToContinueDelay = 0.2;
    constexpr float kButtonsFadeInTime = 0.2f;
    const RewardItemData::Items rewards = m_popupData ? m_popupData->m_rewards : RewardItemData::Items();
    // The last page may need fewer cards than the one before, whose leftovers would otherwise stay
    // visible.
    for (const Ref<RewardItem>& card : m_rewardItems) SetActive(card, false);
    for (const Ref<RewardItem>& card : m_rewardItems) {
        // Seven rewards on three cards make pages of 3, 3 and 1. The count stands at 3 and 6 after
        // the first two, so a tap is awaited, and at 7 the buttons come. Six rewards make two
        // pages, with no empty third.
        if (m_numRewardsShown == rewards.Count()) break;
        const Shared<RewardItemData>& reward = rewards[m_numRewardsShown++];
        SetActive(card, true);
        card->RefreshData(reward);
        PlaySound(RevealSoundOf(reward));
        if (m_screenShake) m_screenShake->DoScreenShake(0);
        co_await RealSeconds(kSecondsPerCard);
    }

    if (m_numRewardsShown < rewards.Count()) {
        co_await RealSeconds(kTapToContinueDelay);
        co_return SetActive(m_tapToContinue, true);
    }
    for (float elapsed = 0; elapsed < kButtonsFadeInTime; elapsed += Clock::UnscaledStep()) {
        SetButtonsAlpha(Ease(Easing::SineIn, elapsed / kButtonsFadeInTime));
        co_await NextFrame();
    }
    // The loop ends without reaching the full value, and the buttons only work at exactly 1.
    SetButtonsAlpha(1);
}

void EventCompletePopup::SetButtonsAlpha(float alpha) {
    if (!m_buttons) return;
    m_buttons->SetAlpha(alpha);
    m_buttons->m_isInteractable = m_buttons->m_blocksRaycasts = alpha == 1;
}

void EventCompletePopup::OnTapToContinue() {
    // The mark is also the lock: taps while cards are still landing do nothing, and hiding it at
    // once keeps a second tap from starting another ShowPage beside the first.
    if (!m_tapToContinue || !m_tapToContinue->IsActiveSelf()) return;
    SetActive(m_tapToContinue, false);
    m_sequence = Start(ShowPage());
}

// Moves on by one page at most and doesn't wait, so it has to be called again until it returns
// true. With no such popup open it returns true at once.
bool EventCompletePopup::SkipToButtons() {
    const auto popup = ScreenManager::Get()->CurrentPopup().As<EventCompletePopup>();
    if (!popup) return true;
    popup->OnTapToContinue();
    return popup->m_buttons->Alpha() == 1;
}

void EventCompletePopup::OnBackButton() {
    // Back closes the popup only when the buttons are fully there. Until then it counts as a tap,
    // so no page of prizes is passed over.
    if (m_buttons && m_buttons->Alpha() == 1) return Close();
    OnTapToContinue();
}

}  // namespace torvex::game
