/*
 * Leads from a tier's last boss race into one more race against him, with a paid boost or without.
 * The screen itself only talks: depending on whether that race has been tried and whether the
 * boost is owned, it explains, offers a free restart or opens the sales popup. The popup sells the
 * boost or lets the player decline it, and the ways to race meet in one method that builds the
 * race afresh, stores it in RaceController and starts it. RaceController's payload is the state
 * that links the steps, so it must stay set while the dialogs are open.
 */
#include "ui/results/super_boost.h"

#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/data/races/race_database.h"
#include "game/entry/race_facts.h"
#include "game/entry/race_start.h"
#include "game/hub/frontend.h"
#include "game/player/opponent_names.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"
#include "ui/cars/car_card.h"
#include "ui/kit/screen_sample.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

using Key = LocalisationKeys;

DESCRIBE(SuperBoostScreen, ResultScreenBase) {}
DESCRIBE(SuperBoostRaceIAPPopupData, VantorPopupData) {}
DESCRIBE(SuperBoostRaceIAPPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_storeUnavailablePanel, m_carSelectElement, m_title, m_price, m_declineText,
           m_bossThumbnail, m_buyButton, m_difficultyText, m_noThanksText, m_declinePanel);
    OPERATIONS(BuyIAP, DeclineIAP, ConfirmDeclineIAP, CancelDeclineIAP, OnBackButton);
}

// ---------------------------------------------------------------- the dialogs

namespace {

// For tiers 1 to 5; the keys follow one another.
Key ForTier(Key first, int32_t tier) {
    // Tier 1 gives the first key itself and tier 3 the one two places on; tier 0 is treated like
    // 1. This rests on the order of the enum, so no other key may be put between those of a
    // series.
    return static_cast<Key>(static_cast<int32_t>(first) + std::max(tier - 1, 0));
}

// Title and body may each be a key or a finished text. There is one button to go on and a close
// button, and the callbacks are left to the caller.
template <class Title, class Body>
Shared<ConfirmationPopupData> Words(Title title, Body body, const std::string& speaker, Key button) {
    const auto words = Make<ConfirmationPopupData>(std::move(title), std::move(body));
    words->m_characterImagePath = speaker;
    words->m_confirmButtonLabel = button;
    words->m_cancelButtonLabel = Key::None;
    words->m_showCloseButton = true;
    return words;
}

}  // namespace

// The dialogs open only now, when the screen is fully in.
void SuperBoostScreen::OnHasTransitionedIn() {
    ResultScreenBase::OnHasTransitionedIn();
    ShowSuperBoost();
}

void SuperBoostScreen::ShowSuperBoost() {
    const Shared<RaceEventPayload>& race = RaceController::RaceEventPayload();
    const Shared<BossData> boss = race ? BossOf(*race) : nullptr;
    // Every dialog below needs the boss for its title or picture, and the later steps use the race
    // without asking again.
    if (!boss) return GoToHub();

    // Three cases: the boost race has not been tried yet, so the boss challenges and the
    // explanation follows; it was tried and can be restarted, so a free retry is offered; or it
    // was tried and cannot, so the boost is offered again.
    if (!race->IsAttemptingSuperBoostBossRace())
        Speak(Words(BossName(*boss), ForTier(Key::SUPER_BOOST_BOSS_CHALLENGE_TIER_1, race->Tier()),
                    boss->PanelName, Key::TAP_TO_CONTINUE),
              PopupNames::BossPopUp, &SuperBoostScreen::Explain);
    else if (race->CouldRestartSuperBoostRace())
        OfferFreeRetry(*boss);
    else
        Speak(Words(BossName(*boss), Key::SUPER_BOOST_BOSS_RETRY, boss->PanelName, Key::BUTTON_OK),
              PopupNames::ConfirmationPopup, &SuperBoostScreen::Offer);
}

void SuperBoostScreen::Speak(const Shared<ConfirmationPopupData>& words, PopupNames popup,
                             void (SuperBoostScreen::*then)()) {
    // Closing the dialog goes on just like confirming it, as this screen has nothing else that
    // would lead further.
    words->m_confirmCallback = words->m_closeCallback = [self = Ref(this), then] {
        if (self) ((*self).*then)();
    };
    Navigation::OpenPopup(popup, words);
}

void SuperBoostScreen::Explain() {
    constexpr int kTiers = 5;
    const int32_t tier = RaceController::RaceEventPayload()->Tier();
    // An unknown tier is logged and gets the text of tier 1, so the chain of dialogs goes on to
    // the offer.
    const bool isKnown = tier >= 1 && tier <= kTiers;
    if (!isKnown)
        Debug::LogError("No super boost explainer popup localisation key specified for tier {0}", tier);
    Speak(Words(Key::SUPER_BOOST_BOSS_EXPLAINER_TITLE,
                ForTier(Key::SUPER_BOOST_BOSS_EXPLAINER_TIER_1, isKnown ? tier : 1), "Fixer_01_Panel",
                Key::TAP_TO_CONTINUE),
          PopupNames::BossPopUp, &SuperBoostScreen::Offer);
}

void SuperBoostScreen::OfferFreeRetry(const BossData& boss) {
    const auto question =
        Words(BossName(boss), Key::SUPER_BOOST_BOSS_FREE_RETRY, boss.PanelName, Key::BUTTON_RESTART);
    // Words() leaves the cancel button out; here it comes back, because the player may refuse.
    // Closing counts as quitting.
    question->m_cancelButtonLabel = Key::BUTTON_QUIT;
    question->m_cancelCallback = question->m_closeCallback = [self = Ref(this)] {
        if (self) self->GoToHub();
    };
    question->m_confirmCallback = [self = Ref(this)] {
        // The race just lost is run again with the same payload, so nothing is offered for sale on
        // this way.
        if (self) self->DoNextRace(RaceController::RaceEventPayload());
    };
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, question);
}

void SuperBoostScreen::Offer() { OfferSuperBoost(*RaceController::RaceEventPayload()); }

// ---------------------------------------------------------------- the offer

void OfferSuperBoost(const RaceEventPayload& race) {
    // The popup gets the boost race that belongs to the finished one, and the boss is taken from
    // that race too.
    const Shared<RaceEventPayload> offered = SuperBoostRaceOf(race);
    Navigation::OpenPopup(PopupNames::SuperBoostRaceIAPPopup,
                          Make<SuperBoostRaceIAPPopupData>(offered, BossOf(*offered)));
}

void SuperBoostRaceIAPPopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;
    IAPSeller::RefreshContent(payload);
    // The question about declining may still be open from an earlier showing.
    SetActive(m_declinePanel, false);
    if (!m_popupData || !m_popupData->RaceEventPayload) return;

    const game::RaceEventPayload& race = *m_popupData->RaceEventPayload;
    if (race.RaceEvent()) ShowRewardCar(*race.RaceEvent());
    if (m_popupData->BossData)
        LoadPicture(m_bossThumbnail, m_popupData->BossData->ProfileName, ScreenImageFlags::Boss);
    // The boss's name comes first, then the name of the tier's event, and an empty title if there
    // is neither.
    SetText(m_title, m_popupData->BossData ? BossName(*m_popupData->BossData)
                     : race.TierEvent()    ? race.TierEvent()->DisplayName
                                           : "");
    // With a second chance, declining means racing without the boost, otherwise it means quitting.
    // The button's text and the two notes follow the same answer and have to agree with
    // DeclineIAP().
    SetText(m_declineText, Localise(HasSecondChance() ? Key::SUPER_BOOST_IAP_POPUP_RACE_ANYWAY_BUTTON
                                                      : Key::SUPER_BOOST_IAP_POPUP_RACE_QUIT));
    SetActive(m_difficultyText, HasSecondChance());
    SetActive(m_noThanksText, !HasSecondChance());
}

void SuperBoostRaceIAPPopup::ShowRewardCar(const RaceEventData& race) {
    const Shared<CarData> car = RaceEventsDatabase::GetCarPrize(race);
    // The offer stays usable without a prize car; the car element is just not refreshed.
    if (!car) return Debug::LogError("No additional car reward defined for superboost race {0}", race.Name);
    if (m_carSelectElement) m_carSelectElement->RefreshData(car);
}

void SuperBoostRaceIAPPopup::OnWillTransitionIn() {
    IAPSeller::OnWillTransitionIn();
    // Needed for a purchase that is confirmed later, outside the usual run of the store dialogs.
    SubscribeTo(GameEventCode::UserTier_TierChanged, [this] { OnUserTierChanged(); });
}

// ---- the store

std::string SuperBoostRaceIAPPopup::ProductId() const {
    // An empty id means there is nothing to sell; BuyIAP() and OnIAPPurchaseComplete() both do
    // nothing then.
    if (!m_popupData || !m_popupData->RaceEventPayload) return "";
    const game::RaceEventPayload& race = *m_popupData->RaceEventPayload;
    return Game::UserTierManager()->GetSuperBoostProductIDForTier(race.CarClass(), race.Tier());
}

bool SuperBoostRaceIAPPopup::OwnsSuperBoost() const {
    return m_popupData && m_popupData->RaceEventPayload &&
           m_popupData->RaceEventPayload->CouldRestartSuperBoostRace();
}

void SuperBoostRaceIAPPopup::UpdateStoreItems(bool isStoreAvailable) {
    // The button can be pressed only when the store is available and knows a price for this
    // product. Otherwise the price label says that it is unavailable.
    const auto price = isStoreAvailable ? IAPManager::GetIAPFormattedPrice(ProductId()) : std::nullopt;
    SetInteractable(m_buyButton, price.has_value());
    SetText(m_price, price.value_or(Localise(Key::BUTTON_UNAVAILABLE)));
}

void SuperBoostRaceIAPPopup::BuyIAP() {
    if (!ProductId().empty()) StartIAPPurchase(ProductId());
}

void SuperBoostRaceIAPPopup::OnIAPPurchaseComplete(const std::string& productId) {
    // Only blocks a second purchase. The race starts later, from IAPBlockerPopupClosed(), so that
    // it does not begin underneath that popup.
    if (!productId.empty() && productId == ProductId()) SetInteractable(m_buyButton, false);
}

void SuperBoostRaceIAPPopup::IAPBlockerPopupClosed() {
    // If it closes without the boost being owned, this popup stays and the offer still stands.
    if (OwnsSuperBoost()) GoToRace();
}

// A purchase that somebody had to approve has gone through meanwhile.
void SuperBoostRaceIAPPopup::OnUserTierChanged() {
    const Ref<ScreenManager> screens = ScreenManager::Get();
    // While the blocker popup is open, its closing will start the race, and a message here would
    // be a second way into it. Changes of tier that brought no boost are passed over too.
    if (screens->IsPopupOpen(PopupNames::IAPBlockerPopup) || !OwnsSuperBoost()) return;
    const auto news = Make<ConfirmationPopupData>(Key::VALIDATED_DEFERRED_SUPER_BOOST_IAP_POPUP_TITLE,
                                                  Key::VALIDATED_DEFERRED_SUPER_BOOST_IAP_POPUP_MESSAGE);
    news->m_confirmButtonLabel = Key::BUTTON_RACE;
    news->m_cancelButtonLabel = Key::None;
    // Closing the message starts the race as well, since the boost is already owned.
    news->m_confirmCallback = news->m_closeCallback = [self = Ref(this)] {
        if (self) self->GoToRace();
    };
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, news);
}

// ---- without it

namespace {

void LeaveTrack() {
    // Where the frontend exists the hub is already there, and closing the popup is enough.
    if (!Frontend::Exists()) SplashScreenData::GoToHub();
}

}  // namespace

bool SuperBoostRaceIAPPopup::HasSecondChance() const {
    // Callers must have checked the popup data and its race. Not tried yet gives true, tried
    // without buying gives false, and tried with the boost bought gives true again.
    const Shared<UserTier> tier = ProgressOf(*m_popupData->RaceEventPayload);
    return tier && (!tier->attemptedSuperBoostBossEvent || tier->purchasedSuperBoost);
}

void SuperBoostRaceIAPPopup::DeclineIAP() {
    // Declining is asked about once more while a race without the boost is still possible;
    // otherwise it works like the back button.
    if (m_popupData && m_popupData->RaceEventPayload && HasSecondChance())
        return SetActive(m_declinePanel, true);
    OnBackButton();
}

void SuperBoostRaceIAPPopup::OnBackButton() {
    LeaveTrack();
    Close();
}

void SuperBoostRaceIAPPopup::ConfirmDeclineIAP() {
    SetActive(m_declinePanel, false);
    GoToRace();
}

namespace {

Routine StartRaceOrLeave() {
    // The answer is read only after the wait. A refusal leads to the hub if the player is not
    // there, and the pending upgrade counter and boss result are cleared only once the start is
    // allowed.
    const Answer<bool> isAllowed;
    co_await DelayedRaceStart(isAllowed);
    if (!isAllowed.Get()) co_return LeaveTrack();
    Game::Get()->ClearPendingUpgradeCounter();
    Game::Get()->ClearPendingBossRaceResult();
}

}  // namespace

// With the boost it is another race, so it is looked up anew. The start goes on when the popup has closed.
void SuperBoostRaceIAPPopup::GoToRace() {
    // Taking the data out makes a second call return at the next line, for instance when both a
    // closing dialog and a button lead here. The local copy keeps the race alive until the end of
    // this method.
    const Shared<Data> data = std::exchange(m_popupData, nullptr);
    if (!data || !data->RaceEventPayload) return;
    const auto race = Renewed(*data->RaceEventPayload, data->RaceEventPayload->CurrentCarPP());
    // Declining leads here too, so the boost is switched on only if the renewed race says it can
    // be restarted.
    race->PlayerSuperBoostModeActive = race->CouldRestartSuperBoostRace();
    // Must come before the routine, which is given no race of its own.
    RaceController::SetRaceEventPayload(race);
    Game::StartDelegateCoroutine(StartRaceOrLeave());
    Close();
}

namespace {

Shared<RaceEventPayload> LastBossRace() {
    return Make<RaceEventPayload>(CarClass::Road, 2, RaceEventType::Boss, 400, RaceEventOpenContext::WorldMap,
                                  true);
}

Value SampleOffer() {
    const auto race = LastBossRace();
    return Make<SuperBoostRaceIAPPopupData>(race, BossOf(*race));
}

// Tried once without the boost, and lost.
Value SampleOfferAfterTry() {
    // Changes the user's tier itself, so that HasSecondChance() turns false unless the boost has
    // been bought, and the popup shows its quitting texts.
    if (const auto tier = Game::UserTierManager()->GetUserTier(CarClass::Road, 2))
        tier->attemptedSuperBoostBossEvent = true;
    return SampleOffer();
}

const ScreenSample kScreenSample({.name = ScreenNames::SuperBoostScreen, .open = [] {
                                      // The screen takes its race from RaceController and not from
                                      // its payload, so it is set before the screen opens.
                                      RaceController::SetRaceEventPayload(LastBossRace());
                                      Navigation::GoToScreen(ScreenNames::SuperBoostScreen, false);
                                  }});
const ScreenSample kOfferSample({.name = PopupNames::SuperBoostRaceIAPPopup, .data = SampleOffer});
const ScreenSample kTriedSample({.name = PopupNames::SuperBoostRaceIAPPopup,
                                 .variant = "tried",
                                 .data = SampleOfferAfterTry});

}  // namespace

}  // namespace torvex::game
