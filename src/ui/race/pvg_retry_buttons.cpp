/*
 * Sells another race against the same opponent, for gold or for a watched advert. Show sets the
 * way, the callbacks and the price, and must come before a press. A press then leads through a
 * question or an advert to DoPvGRetryForReward, which starts the request; when that succeeds,
 * m_loadTrack takes over. m_pvgRetryRequested locks both buttons meanwhile, and a failed advert, a
 * declined question or a failed request lifts it.
 */
#include "ui/race/pvg_retry_buttons.h"

#include "core/events/game_event_codes.h"
#include "game/base/analytics.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/shortfall_data.h"
#include "game/race/race_controller.h"
#include "game/shop/rewarded_ads_manager.h"
#include "platform/device/vantor_core.h"
#include "ui/dialogs/confirmation_popup.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(PvGRetryButtons, EventSubscriber) {
    FIELDS(m_pvgRetryForGoldButton, m_pvgRetryForGoldButtonLabel, m_pvgRetryForAdWatchButton,
           m_pvgRetryForAdWatchButtonLabel);
    OPERATIONS(OnPvGRetryForGold, OnPvGRetryForAdWatch);
}

namespace {

using Key = LocalisationKeys;

void LogMissing(const char* asker, const char* what) {
    Debug::LogError("PvGRetryButtons:{0} - {1} object is null.", asker, what);
}

// Of the pending race; none, with a line in the log, when it has none.
Shared<PvGEvent> FindEvent(const char* asker) {
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const Shared<PvGEvent> event =
        payload ? Game::PVGEventManager()->PVGEventForTierEvent(payload->TierEvent()) : nullptr;
    if (!event) LogMissing(asker, payload ? "PvGEvent" : "RaceEventPayload");
    return event;
}

// True means that the end popup has been opened and the caller must stop. Server time counts, and
// at endDate itself the event still runs.
bool OpenedEventHasEndedPopup(const PvGEvent& event) {
    if (Game::ServerUtcDateTime() <= event.endDate) return false;
    IRaceEventManager::OpenEventHasEndedPopup(event, Key::PVG_REMATCH_AFTER_EVENT_END_POPUP_MESSAGE);
    return true;
}

}  // namespace

// ---------------------------------------------------------------- the two buttons

void PvGRetryButtons::OnEnable() {
    // Failure and finish share a handler that merely sets the lock anew; the race for a watched
    // advert is started by Network_ReceivedPVGRematch below.
    for (const GameEventCode code : {GameEventCode::RewardedAd_RewardedAdFailed,
                                     GameEventCode::RewardedAd_RewardedAdFinished})  // or left early
        SubscribeTo(code, &PvGRetryButtons::OnRewardedAdFailed);
    SubscribeTo(GameEventCode::Network_ReceivedPVGRematch, &PvGRetryButtons::OnPVGRematchAdCompleted);
    SubscribeTo(VantorUIEventCode::RaycastAndBack, &PvGRetryButtons::OnRaycastAndBack);
}

void PvGRetryButtons::Show(Way way, std::function<bool()> isScreenBusy, std::function<void()> loadTrack) {
    m_way = way;
    m_isScreenBusy = std::move(isScreenBusy);
    m_loadTrack = std::move(loadTrack);
    // Shown before the update below, which returns at once while the advert button's node is
    // inactive.
    SetShown(true);
    const Shared<PvGEvent> event = FindEvent("Show");
    SetText(m_pvgRetryForGoldButtonLabel, FormatAmount(event ? event->goldRetry : 0));
    SetPvgRetryRequested(false);
    UpdatePVGRetryForAdWatchButton(true);
}

void PvGRetryButtons::SetShown(bool isShown) {
    SetActive(m_pvgRetryForGoldButton, isShown);
    SetActive(m_pvgRetryForAdWatchButton,
              isShown && Game::RewardedAdsManager()->HasAdvertsFor(Payment::PVGRematch));
}

void PvGRetryButtons::SetPvgRetryRequested(bool isRequested) {
    m_pvgRetryRequested = isRequested;
    UpdatePvgRetryButtonsInteractivity();
}

void PvGRetryButtons::UpdatePvgRetryButtonsInteractivity() {
    if (m_pvgRetryForGoldButton) m_pvgRetryForGoldButton->SetInteractable(!m_pvgRetryRequested);
    if (m_pvgRetryForAdWatchButton)
        m_pvgRetryForAdWatchButton->SetInteractable(m_pvgRetryAdAvailable && !m_pvgRetryRequested);
}

// If a request is already running when the advert reports its end, the lock stays; otherwise it is
// lifted.
void PvGRetryButtons::OnRewardedAdFailed() { SetPvgRetryRequested(m_request.IsRunning()); }

// The key may have closed the question. A request that is on its way keeps the buttons locked.
void PvGRetryButtons::OnRaycastAndBack() {
    if (m_pvgRetryRequested && !m_request.IsRunning()) SetPvgRetryRequested(false);
}

// Once a second of real time: the game's own stands still.
void PvGRetryButtons::UpdatePVGRetryForAdWatchButton(bool isForced) {
    if (!m_pvgRetryForAdWatchButton || !m_pvgRetryForAdWatchButton->GetNode()->IsActiveSelf()) return;
    double& next = m_pvgRetryForAdWatchButtonNextUpdateTime;
    // Unforced calls do nothing until Show has made the first forced one and next is no longer 0.
    // After an update at 20.0 the following one comes past 21.0.
    if (!isForced && (next == 0 || Clock::RealTime() <= next)) return;
    next = Clock::RealTime() + 1;

    const Duration wait =
        Game::RewardedAdsManager()->CalculateTimeUntilNextAd(Payment::PVGRematch, Game::ServerUtcDateTime());
    // True for a wait of exactly zero. It is kept in a member because
    // UpdatePvgRetryButtonsInteractivity needs it between two updates.
    m_pvgRetryAdAvailable = wait == Duration();
    m_pvgRetryForAdWatchButton->SetInteractable(m_pvgRetryAdAvailable && !m_pvgRetryRequested &&
                                                Game::RewardedAdsManager()->IsRewardedAdReadyToPlay());
    const int seconds = ToInt32(wait.TotalSeconds());
    // For 7384 seconds, 7384 / 3600 = 2, 7384 / 60 = 123 with 123 % 60 = 3, and 7384 % 60 = 4,
    // shown as 02:03:04.
    const std::string time =
        Format("{0:D2}:{1:D2}:{2:D2}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
    SetText(m_pvgRetryForAdWatchButtonLabel, m_pvgRetryAdAvailable
                                                 ? Localise(Key::FUEL_POPUP_WATCH_AD)
                                                 : LocaliseFormat(Key::FUEL_POPUP_NEXT_AD_IN, time));
}

// ---------------------------------------------------------------- for gold

void PvGRetryButtons::OnPvGRetryForGold() {
    const Shared<PvGEvent> event = FindEvent("OnPvGRetryForGold");
    if (!CanTakeWish() || !event || OpenedEventHasEndedPopup(*event)) return;
    // A price of 80 and a balance of 65 leave 15 missing, and the shop is opened for those; a
    // balance of 80 or more gives 0 or less and goes on to the question.
    const int32_t missing = event->goldRetry - Game::UserProfileManager()->Balance(Currency::Type::Gold);
    if (missing > 0) return MiniShopPopupData::Show(Currency::Type::Gold, missing);

    SetPvgRetryRequested(true);
    const auto data =
        Make<ConfirmationPopup::Data>(Key::CONFIRM_PURCHASE_TITLE, Key::CONFIRM_PURCHASE_REMATCH_PVG);
    data->m_confirmButtonLabel = Key::BUTTON_CONFIRM;
    data->m_showCloseButton = true;
    // The question may outlive these buttons, so the callbacks test the Ref before using it.
    data->m_confirmCallback = [self = Ref(this)] {
        if (self) self->DoPvGRetryForReward(Payment::Gold);
    };
    data->m_cancelCallback = data->m_closeCallback = [self = Ref(this)] {
        if (self) self->SetPvgRetryRequested(false);
    };
    EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{PopupNames::ConfirmationPopup, data});
}

// ---------------------------------------------------------------- for an advert

void PvGRetryButtons::OnPvGRetryForAdWatch() {
    if (!CanTakeWish()) return;
    if (!VantorCore::IsInternetAvailable()) {
        const auto data = Make<MessagePopupData>(Localise(Key::SYSTEN_INTERNET_UNAVAILABLE_MESSAGE),
                                                 Key::BUTTON_OK, nullptr);
        return EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{PopupNames::MessagePopup, data});
    }
    if (Game::RewardedAdsManager()->PlayAdForReward(Payment::PVGRematch)) SetPvgRetryRequested(true);
}

// The pause still has its buttons when it is closed, and mustn't answer for those of the results.
void PvGRetryButtons::OnPVGRematchAdCompleted() {
    constexpr const char* kAsker = "OnPVGRematchAdCompleted";
    const Ref<VantorScreenBase> screen = FindInParents<VantorScreenBase>();
    // Checked before anything changes, so the buttons of a closed screen keep their state and
    // start no second request for the same advert.
    if (!screen || !screen->IsOpen()) return;
    // Freed first, so that the early returns below leave the buttons usable.
    SetPvgRetryRequested(false);
    const Shared<PvGEvent> event = FindEvent(kAsker);
    if (!event) return;
    Analytics::Ads::AdWatched(NameOf(Payment::PVGRematch), "None", "1");
    if (OpenedEventHasEndedPopup(*event)) return;
    if (!Game::PVGEventManager()->PvGConfig()) return LogMissing(kAsker, "PvGConfig");
    DoPvGRetryForReward(Payment::PVGRematch);
}

// ---------------------------------------------------------------- the request

void PvGRetryButtons::DoPvGRetryForReward(Payment payment) {
    constexpr const char* kAsker = "DoPvGRetryForReward";
    if (!CanTakeWish()) return;
    const Shared<PvGEvent> event = FindEvent(kAsker);
    const Shared<PvGEventPlayerData> entry = Game::PVGEventManager()->PlayerDataForEvent(event);
    // A retry needs just the player's entry; the other way also needs a valid rematch token. The
    // two log lines below tell which of them is absent.
    const bool isPossible = entry && (m_way == Way::Retry || entry->rematchToken.IsValid());
    if (event && !entry) LogMissing(kAsker, "PvGEventPlayerData");
    if (entry && !isPossible) Debug::LogError("PvGRetryButtons:{0} - rematch token is empty!", kAsker);
    // Also unlocks when the race isn't possible. Set before Start, as a failing routine resets it.
    SetPvgRetryRequested(isPossible);
    if (isPossible) m_request = Start(DelayedPvGRetryForReward(payment, event));
}

Routine PvGRetryButtons::DelayedPvGRetryForReward(Payment payment, Shared<PvGEvent> event) {
    const Ref<PVGEventManager> events = Game::PVGEventManager();
    // The reference serves up to the request; after the wait the payload is read anew, as it may
    // have been replaced.
    const auto& opponents = RaceController::RaceEventPayload()->PVGRaceOpponents;
    // With no opponent no request is sent, and the failure overlay opens directly.
    if (!opponents.empty()) {
        if (m_way == Way::Retry)
            events->NetworkRaceRetry(payment, event, opponents.front());
        else
            events->NetworkRaceRematch(payment, event, opponents.front());
        co_await Until([&] { return !events->WaitingForNetworkResponse(); });
        const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
        // Two things must hold: an answer has come, and the pending payload has a race to load.
        // The lock stays on, since the track is about to be loaded.
        if (events->ReceivedNetworkResponse() && payload && payload->RaceEvent()) co_return m_loadTrack();
    }
    SetPvgRetryRequested(false);
    // The path named here follows the same choice as the request above.
    const auto failure =
        Make<ErrorPayload>(m_way == Way::Retry ? "api/game/pvg/retry" : "api/game/pvg/rematch",
                           std::numeric_limits<int32_t>::min(), "");
    EventRouter::Route(VantorUIEventCode::OpenOverlay,
                       List<Value>{OverlayNames::NetworkRequestOverlay, failure});
}

}  // namespace torvex::game
