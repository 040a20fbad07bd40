/*
 * Shows the daily gifts in three places: a page of the daily popup, a popup of its own, and a tile
 * among the offers. The first two share a calendar that draws the current week and guards the
 * claim, and they differ in what they close once it succeeds. All state about gifts comes from the
 * manager behind Gifts(). The calendar and the tile check it again about once a second, so a gift
 * that falls due appears without a refresh.
 */
#include "ui/daily/daily_rewards.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/control.h"
#include "game/base/game.h"
#include "game/data/reward_item_data.h"
#include "game/player/daily_reward_manager.h"
#include "platform/ads/vantor_ads.h"
#include "ui/cars/car_card.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// There is no null check, so the manager must exist before anything here is refreshed.
DailyRewardManager& Gifts() { return *Game::DailyRewardManager(); }

// The reward's type decides which field identifies it: a customisation uses the optional id, or an
// empty text without one, and fusion credits use the manufacturer. An augment has no amount.
Shared<RewardItemData> RewardOf(const DailyRewardPrize& prize) {
    switch (prize.type) {
        case RewardType::Customisation:
            return Make<RewardItemData>(prize.type, prize.id.value_or(""), prize.value);
        case RewardType::FusionCredits:
            return Make<RewardItemData>(prize.type, prize.prizeManufacturer(), prize.value);
        case RewardType::Augment: return Make<RewardItemData>(prize.type, prize.prizeGUID());
        default: return Make<RewardItemData>(prize.type, prize.prizeGUID(), prize.value);
    }
}

// A gift never takes a whole day, so hours are the largest unit.
void ShowTimeToNextReward(const Ref<Label>& label, bool isWaiting) {
    const Duration left = Gifts().TimeToNextReward();
    // A time that has run out hides the label, so it never stands at 00:00:00.
    const bool isShown = isWaiting && left > Duration();
    SetActive(label, isShown);
    if (!isShown) return;
    const int64_t seconds = left.Ticks() / Duration::kTicksPerSecond;
    // 11045 seconds read 03:04:05: 11045 / 3600 is 3, 184 whole minutes leave 4, and 5 seconds
    // remain. Minutes and seconds wrap at 60, hours don't.
    SetText(label,
            LocaliseFormat(Key::DAILY_REWARD_NEXT_REWARD_IN,
                           Format("{0:D2}:{1:D2}:{2:D2}", seconds / 3600, seconds / 60 % 60, seconds % 60)));
}

}  // namespace

DESCRIBE(DailyRewardPrizeItem, Component) {
    FIELDS(m_background, m_selectedBackground, m_specialBackground, m_specialEffect, m_rewardItem, m_dayText,
           m_selectedDayText, m_claimedPanel);
}
DESCRIBE(DailyBigPrize, Component) {
    FIELDS(m_bigRewardItem, m_bigPrizeDaysAwayNumber, m_days, m_day, m_today, m_carDetails);
}
DESCRIBE(DailyRewardsCalendar, EventSubscriber) {
    FIELDS(m_prizes, m_prizeHighlights, m_bigPrizePanel, m_claimButton, m_closeButton, m_claimLabel,
           m_nextRewardLabel);
}
DESCRIBE(DailyRewardsOverlay, DailyOverlayBase) {
    FIELDS(m_calendar);
    OPERATIONS(OnClaimButtonClicked);
}
DESCRIBE(DailyRewardsPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_calendar);
    OPERATIONS(OnClaimButtonClicked);
}
DESCRIBE(OfferDailyRewardButton, Component) {
    FIELDS(m_background, m_bigPrizePanel, m_currentReward, m_nextReward, m_claimImage, m_timerRoot,
           m_rewardHighlight, m_timerText);
    OPERATIONS(OpenDailyRewardPopup);
}

// ---------------------------------------------------------------- a day, and the big prize

void DailyRewardPrizeItem::Init(const Shared<DailyRewardPrize>& prize, int32_t day, bool isClaimed,
                                bool isSelected) {
    m_prize = prize;
    SetActive(m_claimedPanel, isClaimed);
    // Exactly one of the three backgrounds shows. Selection wins over the big prize, whose special
    // effect stays on either way.
    SetVisible(m_background, !isSelected && !prize->isBigPrize);
    SetVisible(m_specialBackground, !isSelected && prize->isBigPrize);
    SetVisible(m_selectedBackground, isSelected);
    SetActive(m_specialEffect, prize->isBigPrize);
    SetVisible(m_dayText, !isSelected);
    SetVisible(m_selectedDayText, isSelected);
    for (const Ref<Label>& label : {m_dayText, m_selectedDayText})
        SetText(label, LocaliseFormat(Key::DAILY_REWARD_DAY_TITLE, day));
    if (m_rewardItem) m_rewardItem->RefreshData(RewardOf(*prize));
}

void DailyBigPrize::Refresh() {
    const auto focus = Gifts().GetNextPrizeFocus();
    // Without a big prize ahead the whole panel hides, and its old contents are left alone.
    GetNode()->SetActive(focus.prize != nullptr);
    if (!focus.prize) return;
    // The distance is counted from the next gift. Once today's is taken, that one is a day off: a
    // distance of 2 shows 2 while a gift waits and 3 after the claim.
    const int32_t days = focus.numDaysAway + (Gifts().IsRewardAvailable() ? 0 : 1);
    SetText(m_bigPrizeDaysAwayNumber, std::to_string(days));
    SetActive(m_bigPrizeDaysAwayNumber, days != 0);
    SetActive(m_days, days > 1);
    SetActive(m_day, days == 1);
    SetActive(m_today, days == 0);
    if (m_bigRewardItem) m_bigRewardItem->RefreshData(RewardOf(*focus.prize));

    // Only a car has details to show. One that the database doesn't find hides them, like any
    // other kind of prize.
    const Shared<CarData> car =
        focus.prize->type == RewardType::Car ? CarDatabase::GetByGUID(focus.prize->prizeGUID()) : nullptr;
    SetActive(m_carDetails, car != nullptr);
    if (m_carDetails && car) m_carDetails->RefreshData(car);
}

// ---------------------------------------------------------------- the calendar

// A claim that failed unlocks the top bar, and may be tried again.
void DailyRewardsCalendar::Subscribe() {
    SubscribeTo(GameUIEventCode::TopBar_Unlock, [this] { m_waitingForClaim = false; });
}

void DailyRewardsCalendar::Refresh() {
    m_waitingForClaim = false;
    // The button must be visible before UpdateDynamicElements runs, which takes a visible button
    // together with a waiting gift as the sign to lock the popup's tabs.
    SetActive(m_closeButton, true);
    if (m_bigPrizePanel) m_bigPrizePanel->Refresh();
    // The week comes first: it sets the tiles' prizes and the number of tiles shown, which the two
    // calls after it read.
    ShowWeek();
    ShowHighlight();
    UpdateDynamicElements();
}

void DailyRewardsCalendar::ShowWeek() {
    constexpr int32_t kDaysPerWeek = 7;
    const Shared<DailyRewardConfig>& calendar = Gifts().DailyRewardConfig();
    const int32_t claimed = Gifts().TotalRewardsClaimed(), start = calendar ? calendar->configStartDay : 0;
    const int32_t numDays = calendar ? calendar->consecutiveDays.Count() : 0;

    m_numPrizesShowing = 0;
    // Integer division rounds down to the first day of the week. With 9 gifts claimed and a start
    // day of 0, 9 / 7 * 7 gives 7, so the tiles begin at the eighth day. Fewer claims than the
    // start day count as 0.
    int32_t index = std::max(claimed - start, 0) / kDaysPerWeek * kDaysPerWeek;
    for (const Ref<DailyRewardPrizeItem>& tile : m_prizes) {
        // Tiles past the calendar's last day are hidden. Without a calendar numDays is 0, so none
        // shows and the calendar isn't read below.
        const bool isShown = index < numDays;
        SetActive(tile, isShown);
        if (isShown) {
            const int32_t day = start + index;
            // The next gift's tile takes the manager's own prize object, because ShowHighlight
            // finds the tile by comparing pointers. The calendar's entry for the same day needn't
            // be that object.
            const bool isNext = day == claimed && Gifts().NextReward();
            // Days count from 0 but are titled from 1. With 9 claimed, day 8 is titled 9 and
            // marked as claimed, and day 9 is titled 10 and selected.
            tile->Init(isNext ? Gifts().NextReward() : calendar->consecutiveDays[index], day + 1,
                       day < claimed, day == claimed);
            ++m_numPrizesShowing;
        }
        ++index;
    }
}

void DailyRewardsCalendar::ShowHighlight() {
    const Shared<DailyRewardPrize> waiting = Gifts().IsRewardAvailable() ? Gifts().NextReward() : nullptr;
    // A hidden tile keeps the prize it had before, so it has to be active as well as matching.
    for (size_t i = 0; i < std::min(m_prizes.size(), m_prizeHighlights.size()); ++i)
        SetActive(m_prizeHighlights[i],
                  waiting && m_prizes[i]->GetNode()->IsActive() && m_prizes[i]->Prize() == waiting);
}

// On a closed page a gift that is due would still hold the player there.
void DailyRewardsCalendar::OnUpdate() {
    const Ref<VantorScreenBase> page = FindInParents<VantorScreenBase>();
    if (page && !page->IsOpen()) return;
    if (Clock::RealTime() >= m_nextDynamicElementsUpdateTime) UpdateDynamicElements();
}

void DailyRewardsCalendar::UpdateDynamicElements() {
    // A call from Refresh sets the time too, so the next check follows a full second after it.
    m_nextDynamicElementsUpdateTime = Clock::RealTime() + 1;
    // If no tile shows, a gift doesn't count as waiting, and the close button stays available.
    const bool isWaiting = m_numPrizesShowing > 0 && Gifts().IsRewardAvailable();
    // True only on the change to waiting, because the button is hidden just below. The highlight
    // and the event are therefore not repeated each second.
    if (isWaiting && m_closeButton && m_closeButton->GetNode()->IsActive()) {
        ShowHighlight();
        EventRouter::Route(GameUIEventCode::DailyPopup_EnableToggles, false);
    }
    SetActive(m_closeButton, !isWaiting);
    SetInteractable(m_claimButton, isWaiting);
    SetActive(m_claimLabel, isWaiting);
    ShowTimeToNextReward(m_nextRewardLabel, !isWaiting && m_numPrizesShowing > 0);
}

void DailyRewardsCalendar::Claim(std::function<void()> onClaimed) {
    // A second press while a claim is under way does nothing. Refresh or TopBar_Unlock allows the
    // next one.
    if (m_waitingForClaim || !Gifts().IsRewardAvailable()) return;
    // Set before the request, so that an unlock that arrives during the call can still clear it.
    // Set afterwards, it would block further claims.
    m_waitingForClaim = true;
    Gifts().ClaimDailyReward(std::move(onClaimed));
}

// ---------------------------------------------------------------- its two screens

void DailyRewardsOverlay::RefreshContent(const Value& payload) {
    DailyOverlayBase::RefreshContent(payload);
    m_calendar->Refresh();
}

// While a gift waits, DailyPopup hands the back button to this page and doesn't close anything
// itself.
bool DailyRewardsOverlay::WillHandleOnBackButton() const { return Gifts().IsRewardAvailable(); }

void DailyRewardsOverlay::OnClaimButtonClicked() {
    // The answer may come after the page is gone, hence the check. The page closes only through
    // this callback, so it stays open after a failed claim.
    m_calendar->Claim([self = Ref(this)] {
        if (self) self->CloseOverlayAndPopup();
    });
}

void DailyRewardsPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    m_calendar->Refresh();
}

void DailyRewardsPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    // Remembers whether a banner was showing, so that closing the popup doesn't bring up one that
    // wasn't there before.
    m_hidesBanner = VantorAds::HasInitialized() && VantorAds::IsShowingAd();
    if (m_hidesBanner) VantorAds::Get()->HideBanner();
}

void DailyRewardsPopup::OnWillTransitionOut() {
    BlurredPopupBase::OnWillTransitionOut();
    // The flag is cleared as it is read, so another transition out doesn't show the banner again.
    if (std::exchange(m_hidesBanner, false)) VantorAds::Get()->ShowBanner();
}

void DailyRewardsPopup::OnBackButton() {
    // Here the back button claims a waiting gift instead of closing, and the popup closes once the
    // claim is answered.
    if (Gifts().IsRewardAvailable()) return OnClaimButtonClicked();
    BlurredPopupBase::OnBackButton();
}

void DailyRewardsPopup::OnClaimButtonClicked() {
    m_calendar->Claim([self = Ref(this)] {
        if (self) self->Close();
    });
}

// ---------------------------------------------------------------- the tile among the offers

void OfferDailyRewardButton::Refresh() {
    LoadPicture(m_background, "V3_dailyrewards_background", ScreenImageFlags::Shop);
    if (m_bigPrizePanel) m_bigPrizePanel->Refresh();
    ShowPrizes();
    ShowStatus();
}

// Behind the last day of a calendar another one begins.
void OfferDailyRewardButton::ShowPrizes() {
    const Shared<DailyRewardConfig>& calendar = Gifts().DailyRewardConfig();
    const int32_t numDays = calendar ? calendar->consecutiveDays.Count() : 0;
    const int32_t claimed = Gifts().TotalRewardsClaimed();
    int32_t day = claimed;
    for (const Ref<DailyRewardPrizeItem>& tile : {m_currentReward, m_nextReward}) {
        SetActive(tile, numDays > 0);
        // The remainder wraps round to the first day. In a calendar of 28 days that starts at 0,
        // with 27 claimed, the tiles take entries 27 and 28 % 28 = 0, but their titles run on as
        // 28 and 29. Only the first tile is selected.
        if (tile && numDays > 0)
            tile->Init(calendar->consecutiveDays[std::max(day - calendar->configStartDay, 0) % numDays],
                       day + 1, false, day == claimed);
        ++day;
    }
}

void OfferDailyRewardButton::ShowStatus() {
    m_nextUpdateTime = Clock::RealTime() + 1;
    const bool isWaiting = Gifts().IsRewardAvailable();
    // The claim image still shows the state of the last check, so it tells whether a gift has come
    // or gone since. This must run before the image is updated below. The big prize is then
    // redrawn, as its number of days depends on that state.
    if (m_claimImage && m_claimImage->IsActive() != isWaiting && m_bigPrizePanel) m_bigPrizePanel->Refresh();
    SetActive(m_claimImage, isWaiting);
    SetActive(m_rewardHighlight, isWaiting);
    SetActive(m_timerRoot, !isWaiting);
    ShowTimeToNextReward(m_timerText, !isWaiting);
}

void OfferDailyRewardButton::OnUpdate() {
    if (Clock::RealTime() >= m_nextUpdateTime) ShowStatus();
}

void OfferDailyRewardButton::OpenDailyRewardPopup() {
    Navigation::OpenPopup(PopupNames::DailyRewardsPopup, Make<VantorPopupData>());
}

namespace {

// Nine gifts are taken, and the next one comes in three hours.
void Wait() {
    const auto state = Make<DailyReward>();
    state->totalGiftsClaimed = 9;
    // The gift after nine claimed ones has index 9, as the count starts at 0. The calendar must be
    // loaded by now, since it is read without a check.
    state->nextGift = Gifts().DailyRewardConfig()->GetCurrentPrize(9);
    // Three hours ahead of the server's time, so the calendar shows its countdown, starting near
    // 03:00:00, and no claim button to press.
    state->dateNextConsecutiveGiftAvailable = Game::ServerUtcDateTime().AddSeconds(3 * 3600.0);
    // The state goes in through the event for a received reward, not by changing the manager
    // directly.
    EventRouter::Route(GameEventCode::Network_ReceivedDailyReward, state);
}

// Only the first sample sets up the waiting state. The second adds none of its own and shows the
// gifts as they stand.
const ScreenSample kSamples[] = {
    ScreenSample({.name = PopupNames::DailyPopup,
                  .variant = "waiting",
                  .data =
                      [] {
                          Wait();
                          return Make<DailyPopupData>();
                      }}),
    ScreenSample({.name = PopupNames::DailyRewardsPopup, .data = [] { return Make<VantorPopupData>(); }}),
};

}  // namespace

}  // namespace torvex::game
