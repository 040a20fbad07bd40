/*
 * Shows a live event and takes the player from its entry to its races. RefreshContent renews the
 * race and calls UpdateUI, which first evaluates the entry criteria; taps on Enter and on a race
 * later rely on that stored result. Entering only sends a request: the popup turns to its
 * registered state when OnRegistered gets a message for the same event. Syncs replace event,
 * player data and race together, or close the popup. Messages about registration, syncs and
 * tickets arrive only once FollowEvent has subscribed to them. While the popup is open, a routine
 * keeps the entry button and countdown in step with server time.
 */
#include "ui/live_events/event_race_popup.h"

#include "core/events/game_event_codes.h"
#include "core/time_text.h"
#include "engine/uikit/localisation/texts.h"
#include "game/entry/race_facts.h"
#include "game/entry/race_gate.h"
#include "game/garage/user_car_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/shortfall_data.h"
#include "game/shop/offers_manager.h"
#include "ui/entry/entry_criteria.h"
#include "ui/entry/entry_popups.h"
#include "ui/entry/race_panels.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_top_bar.h"
#include "ui/main/destinations.h"
#include "ui/main/screen_manager.h"
#include "ui/offers/offer_claims.h"
#include "ui/offers/offer_item.h"
#include "ui/race/race_event_name_element.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// With offersShop the message carries a single call to action that leads to the shop; without it
// there is just an OK button.
void ShowMessage(Key message, bool offersShop) {
    using Data = MessagePopupData;
    Navigation::OpenPopup(PopupNames::MessagePopup,
                          offersShop
                              ? Make<Data>(message, std::vector{Data::CallToAction::GoToShop}, "", nullptr)
                              : Make<Data>(message, Key::BUTTON_OK));
}

}  // namespace

DESCRIBE(LiveEventRacePopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_top_bar, m_background_image, m_enter_button, m_enter_button_cost_image,
           m_enter_button_cost_text, m_enter_button_cost_group, m_enter_button_free_entry_group,
           m_enterButtonEntryTimerLabel, m_enterButtonEntryTimerText, m_race_buttons, m_race_name,
           m_descriptionLabel, m_entry_criteria_element, m_entry_criteria_parent,
           m_bottom_panel_gradient_array, m_offer_item);
    FIELDS(m_bottomPanelBackground, m_defaultBottomPanelBackgroundColor, m_rightPanelBackground,
           m_defaultRightPanelBackgroundColor, m_rightPanelEventImage);
    FIELDS(m_background_solid, m_background_gradient, m_background_gradient_color_default,
           m_background_gradient_color_halloween);
    OPERATIONS(OnEnterClicked, OnRaceClicked, OnHelpClicked);
}

// ---------------------------------------------------------------- opening

void LiveEventRacePopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData || !Event()) return;
    // The payload may have been made while another car was selected, so the race is rebuilt with
    // the PP of the current one before anything is drawn.
    if (Race()) m_popupData->m_raceEventPayload = RenewedRace();
    // OnRaceClicked ignores taps while this is set. Were it kept from an earlier start, a popup
    // filled again would not let the player race.
    m_waitingForRaceToStart = false;
    UpdateUI();
}

Shared<RaceEventPayload> LiveEventRacePopup::RenewedRace() const {
    // Race() is dereferenced, so a race has to be there before this is called.
    return Renewed(*Race(), Game::UserCarManager()->CalculateSelectedUserCarPP());
}

void LiveEventRacePopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    // Both codes share one handler, which acts only when the payload is a car. The call goes
    // through the virtual OnSelectedCarChanged, so a kind can react in its own way.
    for (const GameEventCode code :
         {GameEventCode::UserCar_SelectedCarChanged, GameEventCode::UserCar_CarFusionSkipped})
        SubscribeTo(code, [this](const Value& payload) {
            if (payload.Is<Shared<UserCar>>()) OnSelectedCarChanged();
        });
    SubscribeToOffers();
    // Runs until OnHasTransitionedOut stops it, so the button and countdown stay current during
    // the closing transition as well.
    m_updateTimedUIRoutine = Start(UpdateTimedUI());
}

void LiveEventRacePopup::OnHasTransitionedIn() {
    BlurredPopupBase::OnHasTransitionedIn();
    // A race is required here, unlike in RefreshContent, because MarkAsSeen reads its class, tier,
    // type and slot.
    if (!m_popupData || !Event() || !Race()) return;
    MarkAsSeen();
    ReportOpened(Game::UserCarManager()->SelectedUserCar());
}

void LiveEventRacePopup::OnWillTransitionOut() {
    BlurredPopupBase::OnWillTransitionOut();
    if (m_offer_item) m_offer_item->StopUpdating();
}

void LiveEventRacePopup::OnHasTransitionedOut() {
    BlurredPopupBase::OnHasTransitionedOut();
    Stop(m_updateTimedUIRoutine);
}

// Hub and map lead the player to each new event once.
void LiveEventRacePopup::MarkAsSeen() const {
    const Ref<UserTierManager> tiers = Game::UserTierManager();
    const Guid& id = Event()->id;
    // In the hub the event is stored as introduced whether or not it was the one to focus; only
    // the end of the focus depends on that. On the map nothing is stored unless this event is the
    // one being focused.
    if (Event()->slotIndex == MapSlotIndex::Hub) {
        const Ref<LiveEventsManager> events = Game::LiveEventsManager();
        if (events->GetHubEventToFocus() && events->GetHubEventToFocus()->id == id) {
            events->AddHubEventFocused(id);
            EventRouter::Route(GameUIEventCode::LiveEvent_FocusFinished);
        }
        tiers->SetLastLiveEventIntroduced(Race()->CarClass(), Race()->Tier(), Race()->RaceEventType(),
                                          Race()->MapSlotIndex(), id);
    } else if (tiers->GetEventToFocus() && tiers->GetEventToFocus()->id == id) {
        tiers->SetLastLiveEventFocused(Race()->CarClass(), Race()->Tier(), Race()->RaceEventType(),
                                       Race()->MapSlotIndex(), id);
        EventRouter::Route(GameUIEventCode::LiveEvent_FocusFinished);
    }
}

Routine LiveEventRacePopup::UpdateTimedUI() {
    // The first pass comes before any wait, so button and timer are right at once. After that,
    // registration opening or closing shows within about a second, without any message. Data and
    // event are tested on each pass since they may be absent.
    while (IsOpen()) {
        if (m_popupData && Event()) {
            UpdateEntryButtonState();
            UpdateEntryTimer();
        }
        co_await RealSeconds(1);
    }
}

// ---------------------------------------------------------------- newer records

void LiveEventRacePopup::FollowEvent(GameEventCode registered, GameEventCode refilledTickets,
                                     std::optional<GameEventCode> ended) {
    // The sync message is the same for all kinds, while the other codes are handed in by the kind.
    // The end of an event is followed only if a code for it was given.
    SubscribeTo(GameEventCode::LiveEvents_SyncedEvents, [this](const Value&) { OnSyncedEvents(); });
    SubscribeTo(registered, [this](const Value& payload) { OnRegistered(payload); });
    SubscribeTo(refilledTickets, [this](const Value&) {
        if (!IsRegistered()) return;
        // New tickets change only the player's record, so just the top bar is redrawn and event,
        // race and criteria stay as they are.
        m_popupData->m_playerData = Manager()->GetPlayerDataForEvent(Event());
        if (m_top_bar) m_top_bar->Refresh(Event(), m_popupData->m_playerData);
    });
    if (ended)
        SubscribeTo(*ended, [this](const Value& payload) {
            const auto event = payload.As<Shared<EventBase>>();
            // Compared by id, as the record in the message need not be the same object as the one
            // shown.
            if (m_popupData && Event() && event && event->id == Event()->id) Close();
        });
}

// The records are new after each sync, so they are looked up again by the race's place.
void LiveEventRacePopup::OnSyncedEvents() {
    if (!m_popupData || !Event() || !Race()) return;
    const Shared<RaceEventPayload> race = RaceAfterSync();
    const Ref<IRaceEventManager> manager = Manager();
    // Goes from the race to its tier event and from there to the event. If another event has taken
    // that place, its id differs from the one shown and the popup closes instead of turning into a
    // different event.
    const Shared<EventBase> event = race->RaceEvent() && race->TierEvent()
                                        ? manager->GetEventBaseForTierEvent(race->TierEvent())
                                        : nullptr;
    if (!event || event->id != Event()->id) return Close();

    // Before the entry a missing player record is normal and null is passed on. After it, a
    // missing record means there is nothing left to race for, so the popup closes.
    const auto playerData = IsRegistered() ? manager->GetPlayerDataForEvent(event) : nullptr;
    if (IsRegistered() && !playerData) return Close();
    RefreshPopupDataAndUI(m_popupData->m_state, event, playerData, race);
}

void LiveEventRacePopup::OnRegistered(const Value& payload) {
    // The payload is a list with the event first and the player's record second. Other payloads,
    // shorter lists, other events and a repeat after registration are all ignored.
    const auto values = payload.If<List<Value>>().value_or(nullptr);
    if (!m_popupData || IsRegistered() || !values.Exists() || values.Count() < 2) return;
    const auto event = values[0].As<Shared<EventBase>>();
    const auto playerData = values[1].As<Shared<EventPlayerDataBase>>();
    if (!event || !playerData || event->id != Event()->id) return;
    // Tested before the state changes, so an entry whose event isn't running closes the popup
    // without ever showing race buttons.
    if (!IsRunningForPlayer(*playerData)) return Close();
    RefreshPopupDataAndUI(State::Registered, event, playerData, RenewedRace());
}

bool LiveEventRacePopup::IsRunningForPlayer(const EventPlayerDataBase&) const {
    // Both ends count as running. The times come from the event already shown, not from the record
    // in the message.
    const DateTime now = Game::ServerUtcDateTime();
    return now >= Event()->startDate && now <= Event()->endDate;
}

void LiveEventRacePopup::RefreshPopupDataAndUI(State state, const Shared<EventBase>& event,
                                               const Shared<EventPlayerDataBase>& playerData,
                                               const Shared<RaceEventPayload>& payload) {
    if (m_popupData) {
        // All four are set before UpdateUI, because IsRegistered(), Event() and Race() read them
        // and decide which criteria and which offer are shown.
        m_popupData->m_state = state;
        m_popupData->m_event = event;
        m_popupData->m_playerData = playerData;
        m_popupData->m_raceEventPayload = payload;
    }
    UpdateUI();
}

// ---------------------------------------------------------------- what all kinds show

void LiveEventRacePopup::UpdateUI() {
    // Comes first so that later steps, and a kind that extends this method, find the result for
    // the current state. Event() must be set here, as it is dereferenced below.
    EvaluateEntryCriteria();
    if (m_top_bar) m_top_bar->Refresh(Event(), m_popupData->m_playerData);
    UpdateOffer();
    UpdateBackgroundImage();
    SetText(m_descriptionLabel, Event()->description.value_or(""));
    UpdateColours();
    if (m_race_name && Race()) m_race_name->Refresh(Race());
}

// One is sold before the entry, another after it.
void LiveEventRacePopup::UpdateOffer() {
    if (!m_popupData || !Event()) return;
    const OffersManager& offers = *Game::OffersManager();
    const auto id = IsRegistered() ? Event()->postEntryOfferId : Event()->preEntryOfferId;
    const Shared<Offer> offer = id ? offers.FindAvailable(*id) : nullptr;
    // A limit below 1 means no limit. With a limit of 2 the offer shows after 0 or 1 claims for
    // this event and is hidden after the second.
    const bool isShown =
        offer && (offer->maxClaimsPerEvent < 1 ||
                  offers.GetEventLinkedOfferClaims(Event()->id, offer->id) < offer->maxClaimsPerEvent);
    SetActive(m_offer_item, isShown);
    if (m_offer_item && isShown) m_offer_item->Init(offer, GetAnalyticsOfferLocation(), Event());
}

void LiveEventRacePopup::SubscribeToOffers() {
    for (const GameEventCode code :
         {GameEventCode::Offers_OfferTriggered, GameEventCode::Offers_OfferExpired})
        SubscribeTo(code, [this] { UpdateOffer(); });
    SubscribeTo(GameEventCode::Offers_OfferClaimed, [this](const Value& payload) {
        // The offer is refreshed before the rewards appear, so one that has reached its limit is
        // already gone behind them.
        UpdateOffer();
        if (m_popupData)
            ShowOfferRewards(payload, "LiveEventRacePopup", GetAnalyticsOfferLocation(), Event());
    });
}

// Whoever hasn't entered is measured by the event's criteria, then by those of the next race.
void LiveEventRacePopup::EvaluateEntryCriteria() {
    const Shared<RaceEventData> race = Race() ? Race()->RaceEvent() : nullptr;
    // OnEnterClicked and MayRace use this stored result without evaluating again. It therefore has
    // to be renewed whenever the state, the race or the selected car changes.
    m_entryCriteria =
        IsRegistered()
            ? LiveEventUtil::EvaluateEntryCriteria(race ? race->EntryCriteriaID : Guid())
            : LiveEventUtil::EvaluateEntryCriteria(Manager()->PreEntryCriteriaIDForEvent(Event()), true);
    if (m_entry_criteria_element)
        m_entry_criteria_element->Refresh(m_entryCriteria.criteria, m_entryCriteria.car);
}

void LiveEventRacePopup::OnSelectedCarChanged() {
    if (m_popupData && Event()) EvaluateEntryCriteria();
}

void LiveEventRacePopup::UpdateBackgroundImage() {
    const Shared<RaceEventData> race = Race() ? Race()->RaceEvent() : nullptr;
    const bool isHalloween = Game::HalloweenAssetsEnabled();
    SetActive(m_background_solid, !isHalloween);
    // The type is set on both paths, since the same image may have been tiled for Halloween
    // earlier and would otherwise stay so.
    if (m_background_image)
        m_background_image->SetType(isHalloween ? Image::Type::Tiled : Image::Type::Plain);
    SetTint(m_background_gradient,
            isHalloween ? m_background_gradient_color_halloween : m_background_gradient_color_default);
    LoadPicture(m_background_image,
                isHalloween ? RacePopupBackgroundImageNames::kHalloween
                            : RacePopupBackgroundImageNames::Of(Event()->carClass, Event()->tier,
                                                                race ? race->TrackSceneName() : ""),
                ScreenImageFlags::Map);
}

// Each event has its own, but at Halloween they all look alike.
void LiveEventRacePopup::UpdateColours() {
    const bool isHalloween = Game::HalloweenAssetsEnabled();
    const Colour halloween = Palette::GetColour(Palette::Key::HalloweenBackground);
    // An event without a colour of its own gets the palette's colour for map nodes.
    const Colour own = Event()->backImageColour ? Event()->backImageColour->ToColor()
                                                : Palette::GetColour(Palette::Key::PvEMapNode);
    for (const Ref<Graphic>& graphic : m_bottom_panel_gradient_array)
        SetTint(graphic, isHalloween ? halloween : own);
    // The default colours are kept in fields because tinting overwrites what the graphic had;
    // without them the panels could not return from Halloween.
    SetTint(m_bottomPanelBackground, isHalloween ? Palette::GetColour(Palette::Key::HalloweenDarkBackground)
                                                 : m_defaultBottomPanelBackgroundColor);
    SetTint(m_rightPanelBackground, isHalloween ? halloween : m_defaultRightPanelBackgroundColor);
    SetActive(m_rightPanelEventImage, isHalloween);
    if (isHalloween) LoadPicture(m_rightPanelEventImage, "V4_halloween_pumpkin", ScreenImageFlags::Event);
}

void LiveEventRacePopup::EnableRaceButtons(bool isCompleted) {
    // This lasts only while the state is Registered: UpdateEntryButtonState runs every second and
    // shows Enter again in any other state.
    SetActive(m_enter_button, false);
    for (const Ref<RaceButtonElement>& button : m_race_buttons) {
        SetActive(button, true);
        if (button)
            button->Refresh(Manager()->GetFuelCost(Event()), Manager()->GetTicketCost(Event()), isCompleted);
    }
}

// Gold goes before cash when it costs both.
void LiveEventRacePopup::UpdateEntryButton() {
    for (const Ref<RaceButtonElement>& button : m_race_buttons) SetActive(button, false);
    // With 500 cash and 20 gold the button shows 20 gold; with 500 cash and no gold it shows 500
    // cash. Only the display picks one: OnEnterClicked checks the balance for both. If neither is
    // above zero, the free entry group takes the place of the price.
    const int32_t cash = Event()->cashCost, gold = Event()->goldCost;
    SetActive(m_enter_button_cost_group, cash > 0 || gold > 0);
    SetActive(m_enter_button_free_entry_group, cash <= 0 && gold <= 0);
    const Currency::Type currency = gold > 0 ? Currency::Type::Gold : Currency::Type::Cash;
    SetSprite(m_enter_button_cost_image, SpritesPalette::GetCurrencySprite(currency));
    SetTint(m_enter_button_cost_image, Palette::GetCurrencyColour(currency));
    SetText(m_enter_button_cost_text, FormatAmount(gold > 0 ? gold : cash));
    UpdateEntryButtonState();
}

void LiveEventRacePopup::UpdateEntryButtonState() {
    SetActive(m_enter_button, !IsRegistered());
    // Outside the registration period the button stays visible but can't be tapped.
    SetInteractable(m_enter_button, IsRegistrationOpen());
}

bool LiveEventRacePopup::IsRegistrationOpen() const {
    const DateTime now = Game::ServerUtcDateTime();
    // The first and the last moment both count as open. Kinds with other rules override this, and
    // both the button and the tap follow them.
    return now >= Event()->registrationStartDateTime && now <= Event()->registrationEndDateTime;
}

DateTime LiveEventRacePopup::EndForPlayer() const { return Manager()->GetEventEndDate(Event()); }

void LiveEventRacePopup::UpdateEntryTimer() {
    const auto [label, left] =
        EventCountdown::Of(*Event(), IsRegistered(), EndForPlayer(), Game::ServerUtcDateTime());
    // Once registered, the label stays even when no time is left. Before that it is blanked at
    // zero, while the time itself is still written.
    SetText(m_enterButtonEntryTimerLabel, IsRegistered() || left > Duration() ? Localise(label) : "");
    SetText(m_enterButtonEntryTimerText, ToLongString(left));
}

// ---------------------------------------------------------------- entering

void LiveEventRacePopup::OnEnterClicked() {
    if (!m_popupData || IsRegistered() || !Event()) return;
    if (Manager()->IsRegisteredForEvent(Event())) return;  // it has yet to start
    const Shared<UserCar>& car = m_entryCriteria.car;
    // The checks run from what can't be bought here to what can: a fitting car, its fusion, the
    // registration period, then the money. Each failure ends the tap, so the player sees one popup
    // at a time.
    if (!m_entryCriteria.isMet || !car) {
        ReportUnableToRegister(car, UnableToRegisterType::FailedEntryCriteria);
        return ShowMessage(NoCarsMessage(), true);
    }
    if (AskToSkipFusion(car)) return;
    // The button is updated only once a second, so registration may have closed since; the time is
    // checked again at the tap.
    if (!IsRegistrationOpen()) return;

    const Ref<UserProfileManager> wallet = Game::UserProfileManager();
    // Cash is checked before gold, and the first shortfall ends the tap. A cost of 500 with a
    // balance of 300 asks for the missing 200; a balance that covers the cost gives zero or less
    // and passes.
    for (const auto& [currency, cost] : {std::pair(Currency::Type::Cash, Event()->cashCost),
                                         std::pair(Currency::Type::Gold, Event()->goldCost)})
        if (const int32_t missing = cost - wallet->Balance(currency); missing > 0)
            return AskForCurrency(currency, missing);

    const bool isPaid = Event()->cashCost > 0 || Event()->goldCost > 0;
    // Only a paid entry made while the event hub is open needs a confirmation; free entries and
    // those from elsewhere go straight through.
    if (!isPaid || !ScreenManager::Get()->IsScreenOpen(ScreenNames::EventHubScreenNew)) return EnterEvent();

    const auto question = Make<ConfirmationPopupData>(
        Key::CONFIRM_EVENT_ENTRY_TITLE,
        LocaliseFormat(Key::CONFIRM_EVENT_ENTRY_MESSAGE, Event()->name.value_or("")), [self = Ref(this)] {
            // The answer comes later, when the popup may be gone, emptied or already registered,
            // so all three are tested again before anything is paid.
            if (self && self->m_popupData && !self->IsRegistered()) self->EnterEvent();
        });
    question->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, question);
}

void LiveEventRacePopup::AskForCurrency(Currency::Type currency, int32_t missing) {
    ReportUnableToRegister(m_entryCriteria.car, UnableToRegisterType::NotEnoughCurrency);
    MiniShopPopupData::Show(currency, missing);
}

// Sends the car that the criteria picked, which need not be the selected one. Nothing changes in
// the popup here; that waits for OnRegistered.
void LiveEventRacePopup::EnterEvent() { Manager()->NetworkRegister(Event(), m_entryCriteria.car); }

// ---------------------------------------------------------------- racing

void LiveEventRacePopup::OnRaceClicked() {
    // The flag keeps a second tap from starting the race twice while the first start is still
    // under way.
    if (m_waitingForRaceToStart || !IsRegistered()) return;
    if (MayRace()) return StartRace();
    PlaySound(SoundClipNames::DefaultButtonPress);
}

// Whatever is missing opens its popup.
bool LiveEventRacePopup::MayRace() const {
    if (!m_entryCriteria.isMet) {
        ShowMessage(NoCarsMessage(), OffersShopWithoutCar());
        return false;
    }
    // Meeting the criteria isn't enough: the car that meets them must also be the selected one,
    // since that is the one raced. Otherwise the player chooses among cars under the same criteria
    // and has to tap again.
    if (m_entryCriteria.car != Game::UserCarManager()->SelectedUserCar()) {
        const auto choice = Make<CarSelectPopupData>(Race());
        choice->m_raceEventEntryCriteria = m_entryCriteria.criteria;
        choice->m_pvgEvent = EventForCarChoice();
        Navigation::OpenPopup(PopupNames::CarSelectPopup, choice);
        return false;
    }
    const Shared<RaceEventData> race = Race() ? Race()->RaceEvent() : nullptr;
    // Evaluated from left to right, so fuel isn't looked at when tickets are short and at most one
    // of the two can open its popup. Without a race or a player record the result is false and
    // neither is asked.
    return race && m_popupData->m_playerData && HasEnoughTickets(*Race()) && HasEnoughFuel(race->FuelCost);
}

void LiveEventRacePopup::OnHelpClicked() {
    Navigation::OpenPopup(PopupNames::RaceEventInfoPopup, Make<RaceEventInfoPopupData>(Race()));
}

}  // namespace torvex::game
