// Another try against the same ghost, for gold or for an advert.
#include "game/analytics/analytics.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/rewarded_ads_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/shortfall_data.h"
#include "game/race/race_controller.h"
#include "platform/device/vantor_core.h"
#include "ui/dialogs/confirmation_popup.h"
#include "ui/kit/widgets.h"
#include "ui/race/pause_race_popup.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

void LogMissing(const char* asker, const char* what) {
    Debug::LogError("PauseRacePopup:{0} - {1} object is null.", asker, what);
}

// Of the pending race; none, with a line in the log, when it has none.
Shared<PvGEvent> FindEvent(const char* asker) {
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const Shared<PvGEvent> event =
        payload ? Game::PVGEventManager()->PVGEventForTierEvent(payload->TierEvent()) : nullptr;
    if (!event) LogMissing(asker, payload ? "PvGEvent" : "RaceEventPayload");
    return event;
}

// Both a test and an action: true means that the event is over and the player has been told, so
// the caller just stops. It goes by the server's clock, and the exact moment of endDate still
// counts as running.
bool OpenedEventHasEndedPopup(const PvGEvent& event) {
    if (Game::ServerUtcDateTime() <= event.endDate) return false;
    IRaceEventManager::OpenEventHasEndedPopup(event, Key::PVG_REMATCH_AFTER_EVENT_END_POPUP_MESSAGE);
    return true;
}

}  // namespace

// ---------------------------------------------------------------- the two buttons

void PauseRacePopup::ShowPvgRetryButtons(const RaceController& race) {
    const Payload& payload = RaceController::RaceEventPayload();
    const bool areShown =
        payload && RaceEventTypeExtensions::IsPvGEvent(payload->RaceEventType()) && IsRacing(race);
    SetActive(m_pvgRetryForGoldButton, areShown);
    SetActive(m_pvgRetryForAdWatchButton, areShown);
    if (!areShown) return;
    const Shared<PvGEvent> event = Game::PVGEventManager()->PVGEventForTierEvent(payload->TierEvent());
    if (!event)
        Debug::LogError(
            "PauseRacePopup:RefreshContent - Corresponding PvG event not found. Cannot get rematch for gold "
            "cost.");
    SetText(m_pvgRetryForGoldButtonLabel, std::to_string(event ? event->goldRetry : 0));
    // Forced, because the once-a-second update otherwise waits for a time that the first forced
    // call sets.
    if (HasLearntToRace()) UpdatePVGRetryForAdWatchButton(true);
}

// The flag locks both buttons while a question, an advert or a request is open. IsBusy doesn't
// look at it, so a confirmed purchase can still pass that check in DoPvGRetryForReward.
void PauseRacePopup::SetPvgRetryRequested(bool isRequested) {
    m_pvgRetryRequested = isRequested;
    UpdatePvgRetryButtonsInteractivity();
}

void PauseRacePopup::UpdatePvgRetryButtonsInteractivity() {
    if (m_pvgRetryForGoldButton) m_pvgRetryForGoldButton->SetInteractable(!m_pvgRetryRequested);
    if (m_pvgRetryForAdWatchButton)
        m_pvgRetryForAdWatchButton->SetInteractable(m_pvgRetryAdAvailable && !m_pvgRetryRequested);
}

// An advert that fails frees the buttons, unless a request is already running; then the lock must
// outlast the advert.
void PauseRacePopup::OnRewardedAdFailed() { SetPvgRetryRequested(m_retryRequest.IsRunning()); }

// The key may have closed the question. A request that is on its way keeps the buttons locked.
void PauseRacePopup::OnRaycastAndBack() {
    if (m_pvgRetryRequested && !m_retryRequest.IsRunning()) SetPvgRetryRequested(false);
}

// Once a second of real time: the game's own stands still.
void PauseRacePopup::UpdatePVGRetryForAdWatchButton(bool isForced) {
    if (!m_pvgRetryForAdWatchButton || !m_pvgRetryForAdWatchButton->GetNode()->IsActiveSelf()) return;
    double& next = m_pvgRetryForAdWatchButtonNextUpdateTime;
    // 0 means that no forced call has come yet. With next at 13.0 a call at 13.0 still returns,
    // and one at 13.02 goes on and sets it to 14.02.
    if (!isForced && (next == 0 || Clock::RealTime() <= next)) return;
    next = Clock::RealTime() + 1;

    const Duration wait =
        Game::RewardedAdsManager()->CalculateTimeUntilNextAd(Payment::PVGRematch, Game::ServerUtcDateTime());
    m_pvgRetryAdAvailable = wait == Duration();
    m_pvgRetryForAdWatchButton->SetInteractable(m_pvgRetryAdAvailable && !m_pvgRetryRequested &&
                                                Game::RewardedAdsManager()->IsRewardedAdReadyToPlay());
    const int seconds = ToInt32(wait.TotalSeconds());
    // A wait of 3725 seconds gives 3725 / 3600 = 1, 62 % 60 = 2 and 3725 % 60 = 5, so 01:02:05.
    const std::string time =
        Format("{0:D2}:{1:D2}:{2:D2}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
    SetText(m_pvgRetryForAdWatchButtonLabel, m_pvgRetryAdAvailable
                                                 ? Localise(Key::FUEL_POPUP_WATCH_AD)
                                                 : LocaliseFormat(Key::FUEL_POPUP_NEXT_AD_IN, time));
}

// ---------------------------------------------------------------- for gold

void PauseRacePopup::OnPvGRetryForGold() {
    const Shared<PvGEvent> event = FindEvent("OnPvGRetryForGold");
    // The null test must stand before the dereference, and the end popup opens just when the popup
    // isn't busy.
    if (IsBusy() || !event || OpenedEventHasEndedPopup(*event)) return;
    const auto& profile = Game::UserProfileManager()->UserProfile();
    // A missing profile counts as no gold. At a price of 50 with 20 in hand, missing is 30 and the
    // shop opens for those 30; with exactly 50 it is 0 and the question follows.
    if (const int32_t missing = event->goldRetry - (profile ? profile->gold() : 0); missing > 0)
        return MiniShopPopupData::Show(Currency::Type::Gold, missing);

    SetPvgRetryRequested(true);
    const auto data =
        Make<ConfirmationPopup::Data>(Key::CONFIRM_PURCHASE_TITLE, Key::CONFIRM_PURCHASE_REMATCH_PVG);
    data->m_confirmButtonLabel = Key::BUTTON_CONFIRM;
    data->m_showCloseButton = true;
    // The popup may be gone when the answer comes, so the callbacks hold a Ref and test it first.
    data->m_confirmCallback = [popup = Ref(this)] {
        if (popup) popup->DoPvGRetryForReward(Payment::Gold);
    };
    // Declining and closing both release the lock set above; otherwise the buttons would stay
    // dead.
    data->m_cancelCallback = data->m_closeCallback = [popup = Ref(this)] {
        if (popup) popup->SetPvgRetryRequested(false);
    };
    EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{PopupNames::ConfirmationPopup, data});
}

// ---------------------------------------------------------------- for an advert

void PauseRacePopup::OnPvGRetryForAdWatch() {
    if (IsBusy()) return;
    if (!VantorCore::IsInternetAvailable()) {
        const auto data = Make<MessagePopupData>(Localise(Key::SYSTEN_INTERNET_UNAVAILABLE_MESSAGE),
                                                 Key::BUTTON_OK, nullptr);
        return EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{PopupNames::MessagePopup, data});
    }
    // The lock is taken just when the call returns true; otherwise the buttons stay as they were.
    if (Game::RewardedAdsManager()->PlayAdForReward(Payment::PVGRematch)) SetPvgRetryRequested(true);
}

void PauseRacePopup::OnPVGRematchAdCompleted() {
    constexpr const char* kAsker = "OnPVGRematchAdCompleted";
    // Released before the checks, so that the early returns below leave the buttons usable;
    // DoPvGRetryForReward locks them again.
    SetPvgRetryRequested(false);
    const Shared<PvGEvent> event = FindEvent(kAsker);
    if (!event) return;
    // Counted before the end check: the advert has been watched even if the event is over by now.
    Analytics::Ads::AdWatched(NameOf(Payment::PVGRematch), "None", "1");
    if (OpenedEventHasEndedPopup(*event)) return;
    if (!Game::PVGEventManager()->PvGConfig()) return LogMissing(kAsker, "PvGConfig");
    DoPvGRetryForReward(Payment::PVGRematch);
}

// ---------------------------------------------------------------- the request

void PauseRacePopup::DoPvGRetryForReward(Payment payment) {
    constexpr const char* kAsker = "DoPvGRetryForReward";
    if (IsBusy()) return;
    const Shared<PvGEvent> event = FindEvent(kAsker);
    const bool isEntered = static_cast<bool>(Game::PVGEventManager()->PlayerDataForEvent(event));
    // With no event FindEvent has written its line already, so this one is for an event without
    // player data.
    if (event && !isEntered) LogMissing(kAsker, "PvGEventPlayerData");
    // Locks before the routine starts, since the routine itself lifts the lock when it fails.
    SetPvgRetryRequested(isEntered);
    if (isEntered) m_retryRequest = Start(DelayedPvGRetryForReward(payment, event));
}

Routine PauseRacePopup::DelayedPvGRetryForReward(Payment payment, Shared<PvGEvent> event) {
    const Ref<PVGEventManager> events = Game::PVGEventManager();
    const auto& opponents = RaceController::RaceEventPayload()->PVGRaceOpponents;
    if (!opponents.empty()) {
        events->NetworkRaceRetry(payment, event, opponents.front());
        co_await Until([&] { return !events->WaitingForNetworkResponse(); });
        // Read afresh after the wait, because the pending payload may be another one by then;
        // LoadTrackAgain needs it and its race event.
        const Payload& payload = RaceController::RaceEventPayload();
        if (events->ReceivedNetworkResponse() && payload && payload->RaceEvent()) co_return LoadTrackAgain();
    }
    // Reached with no opponent, in which case no request went out, or after a failed answer.
    // Success has returned above with the buttons still locked.
    SetPvgRetryRequested(false);
    const auto failure = Make<ErrorPayload>("api/game/pvg/retry", std::numeric_limits<int32_t>::min(), "");
    EventRouter::Route(VantorUIEventCode::OpenOverlay,
                       List<Value>{OverlayNames::NetworkRequestOverlay, failure});
}

}  // namespace torvex::game
