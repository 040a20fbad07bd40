/*
 * Runs the popup from which a smash run is started, free or paid. RefreshContent takes in the
 * event, the player's record and the race payload, and Setup draws them; the event handlers then
 * replace parts of that data or set m_eventEnded while the popup is open. A free run goes straight
 * to the race announcement. A paid one opens the blocker through StartIAPPurchase, and the race
 * loads only when the validated purchase brings a race token. A routine counts down the event's
 * time from the opening transition to the closing one.
 */
#include "ui/smash_events/race_popup.h"

#include "core/events/game_event_codes.h"
#include "core/time_text.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/live_event_analytics.h"
#include "game/data/races/race_database.h"
#include "game/entry/race_facts.h"
#include "game/entry/race_gate.h"
#include "game/entry/race_state.h"
#include "game/garage/car_data_utils.h"
#include "game/live_events/smash_event_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/payloads.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/ftue_step_data.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/entry/race_looks.h"
#include "ui/live_events/event_samples.h"
#include "ui/race/race_event_name_element.h"
#include "ui/smash_events/smash_panel.h"

namespace torvex::game {

using Key = LocalisationKeys;

// m_storeUnavailablePanel belongs to the seller base, which switches it with the store.
// m_eventEnded and m_timerRoutine are not listed, as they are state of the open popup.
DESCRIBE(SmashEventRacePopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_storeUnavailablePanel, m_backgroundImage, m_backgroundImageName, m_titleBG,
           m_raceIconBorder, m_titleLabel, m_raceIconImage, m_bottomPanelGradientArray, m_raceNameElement,
           m_eventTimerText, m_smashPanel);
    FIELDS(m_basePrizeRewardPanel, m_basePrizeRewardIcon, m_basePrizeRewardAmount, m_highBoxesHitParent,
           m_highBoxesHitText, m_highBoxesHitDescriptionText);
    OPERATIONS(OnFreeRaceClicked, OnIAPRaceClicked, OnHelpClicked);
}

// ---------------------------------------------------------------- opening and closing

Shared<SmashEvent> SmashEventRacePopup::Event() const {
    // A result that is not null also proves that m_popupData is set. Callers rely on this when
    // they test Event() before Race(), which reads m_popupData without a check.
    return m_popupData ? m_popupData->m_event.As<SmashEvent>() : nullptr;
}
Shared<SmashEventPlayerData> SmashEventRacePopup::PlayerData() const {
    return m_popupData ? m_popupData->m_playerData.As<SmashEventPlayerData>() : nullptr;
}

void SmashEventRacePopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;
    // The base also calls UpdateStoreItems, so the price is written before Setup has handed the
    // event to the panel. That is why the price call passes the event along.
    IAPSeller::RefreshContent(payload);
    Setup();
    // New content starts with a clear flag; OnEventEnded is the one place that sets it.
    m_eventEnded = false;
}

void SmashEventRacePopup::OnWillTransitionIn() {
    IAPSeller::OnWillTransitionIn();
    SubscribeTo(GameEventCode::UserCar_SelectedCarChanged,
                [this](const Value& payload) { OnSelectedCarChanged(payload); });
    // Ended and removed events are handled alike: either way no further run may start from here.
    for (const GameEventCode code : {GameEventCode::Smash_EventEnded, GameEventCode::Smash_EventRemoved})
        SubscribeTo(code, [this](const Value& payload) { OnEventEnded(payload); });
    // The run hangs on this event and not on IAP_PurchaseComplete, whose handler is empty here,
    // because the token comes with the validation response.
    SubscribeTo(GameEventCode::IAP_ValidationSucceeded,
                [this](const Value& payload) { OnIAPValidated(payload); });
    SubscribeTo(GameEventCode::LiveEvents_SyncedEvents, [this](const Value&) { OnSyncedEvents(); });
    // An earlier routine is stopped first, so that two of them never write to the same label.
    Stop(m_timerRoutine);
    m_timerRoutine = Start(UpdateEventTimer());
}

// The map leads the player to each new event once.
void SmashEventRacePopup::OnHasTransitionedIn() {
    IAPSeller::OnHasTransitionedIn();
    const Shared<SmashEvent> event = Event();
    if (!event || !Race()) return;
    const Shared<EventBase> focused = Game::UserTierManager()->GetEventToFocus();
    // The focus counts as done only if this popup shows the very event that the map was leading
    // to. Its id is stored for this place on the map, and then the map is told that the focus is
    // over.
    if (focused && focused->id == event->id) {
        UserTierManager::SetLastLiveEventFocused(Race()->CarClass(), Race()->Tier(), Race()->RaceEventType(),
                                                 Race()->MapSlotIndex(), event->id);
        EventRouter::Route(GameUIEventCode::LiveEvent_FocusFinished);
    }
    Analytics::SmashEvents::Opened(event);
}

void SmashEventRacePopup::OnWillTransitionOut() {
    IAPSeller::OnWillTransitionOut();
    // The lesson is an overlay of its own and would otherwise stay on screen after the popup.
    Navigation::CloseOverlay(OverlayNames::FTUESmashEventRacePopupOverlay);
    Stop(m_timerRoutine);
}

// Once on each device: what the crates hold.
void SmashEventRacePopup::OnOverlaysRefreshed() {
    IAPSeller::OnOverlaysRefreshed();
    // Without an event the key is not written, so the lesson can still come at a later opening.
    if (!Event() || VantorPlayerPrefs::HasKey(kSmashEventFTUESeenKey)) return;
    const auto step = Make<FTUEStepData>(0, 0.5f);
    step->m_story = FTUEStory::LootCrate;
    Navigation::OpenOverlay(OverlayNames::FTUESmashEventRacePopupOverlay, List<Shared<FTUEStepData>>{step});
    VantorPlayerPrefs::SetBool(kSmashEventFTUESeenKey, true);
}

// ---------------------------------------------------------------- what it shows

void SmashEventRacePopup::Setup() {
    // Redraws everything from m_popupData, so it can run again after the data has changed, as
    // OnSelectedCarChanged does.
    if (!m_popupData || !Race()) return;
    LoadPicture(m_backgroundImage, m_backgroundImageName, ScreenImageFlags::Map);
    SetupTitle();
    if (m_smashPanel) m_smashPanel->Refresh(Event(), PlayerData());
    SetupBasePrize();
    SetupFinds();
    if (m_raceNameElement) m_raceNameElement->Refresh(Race());
}

void SmashEventRacePopup::SetupTitle() {
    const Colour colour = RaceColour(Race()->CarClass(), Race()->Tier());
    for (const Ref<Graphic>& graphic : {m_titleBG, m_raceIconBorder}) SetTint(graphic, colour);
    for (const Ref<Graphic>& graphic : m_bottomPanelGradientArray) SetTint(graphic, colour);
    SetSprite(m_raceIconImage, SpritesPalette::GetRaceTypeSprite(RaceEventType::Smash));
    const Shared<SmashEvent> event = Event();
    // The general title is for a missing event only; an event without a name gives an empty title.
    SetText(m_titleLabel, event ? event->name.value_or("") : Localise(Key::SMASH_TITLE));
}

void SmashEventRacePopup::SetupBasePrize() {
    const Shared<SmashEvent> event = Event();
    const Shared<RaceEventReward> reward =
        event ? RaceEventsDatabase::GetRewardByGUID(event->raceEventRewardId) : nullptr;
    const int32_t gold = reward ? reward->m_goldForWin : 0, cash = reward ? reward->m_cashForWin : 0;
    // Gold goes before cash, and only one of them is shown: 5 gold and 2000 cash appear as 5 gold.
    // If both are zero, or the reward is unknown, the panel is hidden.
    const Currency::Type currency = gold > 0 ? Currency::Type::Gold : Currency::Type::Cash;
    SetActive(m_basePrizeRewardPanel, gold > 0 || cash > 0);
    SetSprite(m_basePrizeRewardIcon, SpritesPalette::GetCurrencySprite(currency));
    SetTint(m_basePrizeRewardIcon, Palette::GetCurrencyColour(currency));
    SetText(m_basePrizeRewardAmount, FormatAmount(gold > 0 ? gold : cash));
}

void SmashEventRacePopup::SetupFinds() {
    const Shared<SmashEventPlayerData> player = PlayerData();
    // This counts the things hit, not their points: {4, 9, 31} gives x3. One has a text of its
    // own, and none hides the whole group.
    const int32_t found = player ? player->highValueObjectsHit.Count() : 0;
    SetActive(m_highBoxesHitParent, found > 0);
    SetText(m_highBoxesHitText, Format("x{0}", found));
    SetText(m_highBoxesHitDescriptionText, found == 1
                                               ? Localise(Key::SMASH_MAP_POPUP_PURPLE_INFO_SINGULAR)
                                               : LocaliseFormat(Key::SMASH_MAP_POPUP_PURPLE_INFO, found));
}

Routine SmashEventRacePopup::UpdateEventTimer() {
    // The event is read afresh on each pass, so an end date that a sync has moved shows within
    // about a second.
    while (m_eventTimerText && Event()) {
        const Duration left = Event()->endDate - Game::ServerUtcDateTime();
        // At zero the label gets its last text and the routine ends. It changes the label only;
        // the buttons go by m_eventEnded.
        if (left <= Duration()) {
            SetText(m_eventTimerText, Localise(Key::PVG_COMPLETE_TITLE));
            co_return;
        }
        SetText(m_eventTimerText, ToLongString(left));
        co_await RealSeconds(1);
    }
}

void SmashEventRacePopup::UpdateStoreItems(bool isStoreAvailable) {
    // This can run at any time while the popup is open, since the seller base calls it whenever
    // the store comes or goes.
    if (m_smashPanel) m_smashPanel->RefreshIAPCost(isStoreAvailable, Event());
}

// ---------------------------------------------------------------- racing

void SmashEventRacePopup::OnFreeRaceClicked() {
    if (!m_popupData || !Race()) return;
    // While the event runs, the press only announces the race. Once it has ended, the press
    // explains that instead.
    if (!m_eventEnded) return AnnounceRaceStart(Race());
    PlaySound(SoundClipNames::DefaultButtonPress);
    ShowEventEnded();
}

void SmashEventRacePopup::OnIAPRaceClicked() {
    if (!Event()) return;
    // The check stands before the purchase, so that nobody is charged for a run in an event known
    // to be over.
    if (m_eventEnded) return ShowEventEnded();
    const std::string product = Game::SmashEventManager()->IapIdForSmashEvent(Event());
    // An event without a product opens no blocker.
    if (!product.empty()) StartIAPPurchase(product);
}

void SmashEventRacePopup::OnIAPValidated(const Value& payload) {
    const JsonObject response = StorePurchaseResponse(payload, "SmashEventRacePopup");
    // This tests m_popupData before Race(), which needs it. An empty response stops here as well.
    if (!response.Exists() || !m_popupData || !Race()) return;
    const auto entry = Game::NetworkDeserializeObject<SmashEventPlayerData>(response, "smashPlayerData");
    if (!entry) return;                                    // something else was bought, and is paid only now
    // A purchase for another event must not start this race, so the ids have to match.
    if (Event() && entry->eventId != Event()->id) return;  // the run waits in its own event
    const Guid token = SmashEventManager::RaceTokenOf(response);
    if (!token.IsValid())
        return Debug::LogError(
            "SmashEventRacePopup:OnIAPValidationSucceeded - the purchase brought no race token.");
    Debug::Log("SmashEventRacePopup - the purchase brought a race token.");
    // The token goes onto the payload before RaceController receives it, and both steps come
    // before the scene changes, so that the race starts with its token.
    Race()->NetworkRaceToken = token;
    RaceController::SetRaceEventPayload(Race());
    Close();
    StartRace();
}

void SmashEventRacePopup::StartRace() {
    // A payload whose race is unknown loads no scene.
    if (const Shared<RaceEventData> race = Race()->RaceEvent())
        SplashScreenData::GoToScene(race->TrackSceneName(), SplashScreenData::RevealImageType::Daytime);
}

void SmashEventRacePopup::OnHelpClicked() {
    if (m_popupData)
        Navigation::OpenPopup(PopupNames::RaceEventInfoPopup, Make<RaceEventInfoPopupData>(Race()));
}

// ---------------------------------------------------------------- what happens meanwhile

void SmashEventRacePopup::OnEventEnded(const Value& payload) {
    const Shared<SmashEvent> ended = payload.As<Shared<EventBase>>().As<SmashEvent>();
    if (!ended) return Debug::LogError("SmashEventRacePopup:OnEventEnded expected to receive a SmashEvent.");
    // The end of another event is ignored. The popup stays open, and the player learns of the end
    // at the next press of a race button.
    if (Event() && ended->id == Event()->id) m_eventEnded = true;
}

void SmashEventRacePopup::ShowEventEnded() const {
    const auto message =
        Make<MessagePopupData>(LocaliseFormat(Key::SMASH_RACE_UNAVAILABLE_AFTER_EVENT_END_POPUP_MESSAGE,
                                              Event() ? Event()->name.value_or("") : ""),
                               Key::BUTTON_OK);
    // The callback keeps its own reference to the race, because it runs when the message closes
    // and must not depend on this popup. The event hub as origin goes before the car class: an
    // Italy race opened from the hub returns to the hub.
    message->m_closeCallback = [race = Race()] {
        Navigation::GoToScreen(race->OpenContext == RaceEventOpenContext::EventHub
                                   ? ScreenNames::EventHubScreenNew
                               : race->CarClass() == CarClass::Italy ? ScreenNames::ItalyMapScreen
                                                                     : ScreenNames::WorldMapScreen);
    };
    Navigation::OpenPopup(PopupNames::MessagePopup, message);
}

// The records are new after each sync. What is shown stays until the next set-up.
void SmashEventRacePopup::OnSyncedEvents() {
    if (!m_popupData || !Event() || !Race()) return;
    // The new payload is built aside and checked first. If its race or tier event is gone, or the
    // tier now holds another event, the old data stays whole.
    const Shared<RaceEventPayload> race = Renewed(*Race(), Race()->CurrentCarPP());
    if (!race->RaceEvent() || !race->TierEvent()) return;
    const Ref<SmashEventManager> events = Game::SmashEventManager();
    const Shared<SmashEvent> event = events->SmashEventForTierEvent(race->TierEvent());
    if (!event || event->id != Event()->id) return;
    // Event, player record and race are replaced together, so that a press never mixes old and new
    // records.
    m_popupData->m_event = event;
    m_popupData->m_playerData = events->PlayerDataForEvent(event);
    m_popupData->m_raceEventPayload = race;
}

void SmashEventRacePopup::OnSelectedCarChanged(const Value& payload) {
    const auto car = payload.If<Shared<UserCar>>();
    if (!car)
        return Debug::LogError(
            "SmashEventRacePopup.OnSelectedCarChanged expected to receive a UserCar parameter!");
    if (!m_popupData || !Race()) return;
    // The payload must carry the new car's PP before DetermineState judges it. A car that may not
    // enter closes the popup; otherwise all is redrawn, including records that a sync has brought
    // since.
    m_popupData->m_raceEventPayload = Renewed(*Race(), CarDataUtils::CalculatePP(*car));
    if (!DetermineState(*Race()).IsOpen()) return Close();
    Setup();
}

namespace {

// As after two runs that won the first crate.
Value SampleAfterTwoRuns() {
    const Value sample = SampleOfEvent(LiveEventType::Smash, false);
    const auto data = sample.If<Shared<LiveEventRacePopupData>>().value_or(nullptr);
    // Player data that the sample already has is left alone.
    if (!data || data->m_playerData) return sample;
    const auto player = Make<SmashEventPlayerData>();
    player->eventId = data->m_event->id;
    player->highestPoints = 127;
    // Prizes are crate indexes counted from 0, so {0} marks the bronze crate as won.
    player->prizesWon = {0};
    player->highValueObjectsHit = {4, 9, 31};
    data->m_playerData = player;
    return sample;
}

void OpenWithLesson() {
    // The key goes first, or OnOverlaysRefreshed would take the lesson as seen and not open it.
    VantorPlayerPrefs::DeleteKey(SmashEventRacePopup::kSmashEventFTUESeenKey);
    Navigation::OpenPopup(PopupNames::SmashEventRacePopupNew, SampleOfEvent(LiveEventType::Smash, false));
}

const ScreenSample kSamples[] = {
    ScreenSample({.name = PopupNames::SmashEventRacePopupNew,
                  .data = [] { return SampleOfEvent(LiveEventType::Smash, false); }}),
    ScreenSample({.name = PopupNames::SmashEventRacePopupNew, .variant = "paid", .data = SampleAfterTwoRuns}),
    ScreenSample({.name = PopupNames::SmashEventRacePopup, .data = SampleAfterTwoRuns}),
    ScreenSample({.name = OverlayNames::FTUESmashEventRacePopupOverlay, .open = OpenWithLesson}),
};

}  // namespace

}  // namespace torvex::game
