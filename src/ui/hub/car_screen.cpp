/*
 * Runs the home screen around the selected car: its badges, buttons and offers, and the popups and
 * lessons that greet the player. RefreshContent draws it all, then the events subscribed to in
 * OnWillTransitionIn redraw single parts, and OnUpdate polls what may change without an event. On
 * arrival OnOverlaysRefreshed collects the pending popups and blocks input if there are any;
 * OnHasTransitionedIn shows the first and lets input through again. Each popup that closes may
 * bring the next, and the tutorial comes when none is left. Leaving clears the queue and
 * m_showingFTUE, so the next visit starts afresh.
 */
#include "ui/hub/car_screen.h"

#include "core/events/game_event_codes.h"
#include "game/audio/audio_manager.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/base/game_live_config_manager.h"
#include "game/clubs/club_manager.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/hub.h"
#include "game/main/notifications_manager.h"
#include "game/player/daily_reward_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/race_event_payload.h"
#include "game/player/race_lessons.h"
#include "game/player/torvex_pass_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/splash_screen_data.h"
#include "game/shop/loot_crates_manager.h"
#include "game/shop/offers_manager.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/cars/car_card.h"
#include "ui/daily/more_games.h"
#include "ui/daily/news_page.h"
#include "ui/event_hub/event_list.h"
#include "ui/garage/fusion_popups.h"
#include "ui/hub/hub_tutorial.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/main/screen_manager.h"
#include "ui/offers/offer_claims.h"
#include "ui/offers/offer_item.h"
#include "ui/season_pass/pass_elements.h"
#include "ui/season_pass/pass_tile.h"
#include "ui/settings/account_link.h"
#include "ui/settings/options.h"
#include "ui/tutorial/tutorial_overlays.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Picture = SplashScreenData::RevealImageType;

// It looks in the main story alone. Steps of other stories, such as Italy, have to be asked for
// with their own story.
bool HasCompleted(FTUEStep step) {
    return Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, step);
}
// Null without a selected car, so callers check it before they use the car.
Shared<UserCar> SelectedCar() { return Game::UserCarManager()->SelectedUserCar(); }
int32_t Cash() { return Game::UserProfileManager()->Balance(Currency::Type::Cash); }

// Whoever has won or bought it since needs no advert for it.
bool ShowsOwnedCar(const Offer& offer) {
    // One pictured car from a family the player owns is enough, even if the offer shows others
    // too. An id that can't be parsed, or that the database doesn't know, doesn't hide the offer.
    return std::ranges::any_of(offer.foregroundImage, [](const Shared<OfferImageMetadata>& thing) {
        if (thing->type != OfferForegroundImageType::Car) return false;
        const std::optional<Guid> id = Guid::Parse(thing->value.value_or(""));
        const Shared<CarData> car = id ? CarDatabase::GetByGUID(*id) : nullptr;
        return car && Game::UserCarManager()->OwnsFamilyOfCar(car->FamilyName);
    });
}

// With something that the player hasn't taken or seen.
std::optional<OverlayNames> DailyTabThatWaits() {
    // The order is the priority: with both a reward and unread news waiting, the reward's tab is
    // the one opened.
    if (Game::DailyRewardManager()->IsRewardAvailable()) return OverlayNames::DailyRewardsOverlay;
    if (HasUnreadNews()) return OverlayNames::DailyNewsOverlay;
    if (HasNewGames()) return OverlayNames::CrossPromoOverlay;
    return std::nullopt;
}

}  // namespace

DESCRIBE(CarScreen, VantorScreenBase) {
    FIELDS(m_carInfoBar, m_upgradesButton, m_customiseButton, m_shopButton, m_carsButton, m_clubsButton,
           m_italyCampaignButton, m_eventHubButton, m_prevCarButton, m_nextCarButton);
    FIELDS(m_upgradesIcon, m_upgradesTimerIcon, m_shopButtonGlint, m_shopHighlight, m_raceButtonEffects,
           m_upgradesNotification, m_upgradesHighlight, m_customisationsNotification, m_optionsNotification,
           m_shopNotificationTextContainer, m_shopNotificationText, m_shopCrateNotification,
           m_rewardedAdsButton, m_facebookTag);
    FIELDS(m_dailyRewardsButton, m_dailyRewardsNotification, m_torvexPassButton, m_torvexPassProOfferButton,
           m_torvexPassVeteranOfferButton, m_offerItems, m_discordLink);
    OPERATIONS(OnCarToTheLeft, OnCarToTheRight, OnClubsClicked, OnShopClicked, OnUpgradesClicked,
               OnRaceButtonClicked, OnItalyCampaignClicked, OnDailyRewardsButtonClicked, OnDiscordClicked,
               OnPermissionsCallback);
}

void CarScreen::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    if (!Game::Exists()) return;
    // The badge stays until the preference is set, and a missing one is meant to count as not
    // seen.
    SetActive(m_optionsNotification, !VantorPlayerPrefs::GetBool(Options::kHasSeenNewSocialButtonsPrefsKey));
    UpdateUIForSelectedUserCar();
    UpdateOffers();
    UpdateShopFeatureLabel();
    UpdateMiscButtons();
}

void CarScreen::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    using enum GameEventCode;
    // Whatever happens to the cars, the whole part that depends on the selected one is redrawn
    // rather than single widgets.
    for (const GameEventCode code :
         {UserCar_CarAdded, UserCar_CarRemoved, UserCar_GarageSlotChanged, UserCar_SelectedCarChanged,
          UserCar_CarUpgradeStarted, UserCar_CarUpgradeSkipped, UserCar_CarUpgradeFinished,
          UserCar_CarFusionSkipped})
        SubscribeTo(code, [this] { UpdateUIForSelectedUserCar(); });
    SubscribeTo(UserProfile_CashChanged, [this](const Value& payload) {
        // The new balance comes with the event and is passed on as it is. A payload of another
        // type is ignored.
        if (const auto change = payload.If<Shared<UserProfileManager::ValueChanged>>().value_or(nullptr))
            UpdateUpgradesNotification(change->NewValue);
    });
    // This event is about gold, so the cash that the method expects is read from the profile
    // instead.
    SubscribeTo(UserProfile_GoldChanged, [this] { UpdateUpgradesNotification(Cash()); });
    // Keys decide whether a crate can be had, and so whether the shop shows its crate badge.
    for (const GameEventCode code :
         {UserProfile_BronzeKeysChanged, UserProfile_SilverKeysChanged, UserProfile_GoldKeysChanged,
          UserProfile_ResourceKeysChanged, UserProfile_FusionKeysChanged})
        SubscribeTo(code, [this] { UpdateShopNotification(); });
    SubscribeTo(GameUIEventCode::FacebookPopup_ServerLogInSuccess, [this] { UpdateFacebookTag(); });
    SubscribeTo(UserCar_CarCustomisationsUnequippedCustomisationsChanged,
                [this] { UpdateCustomisationNotification(); });
    // A reward claimed while the screen is open joins the queue and is shown when the popup before
    // it closes.
    SubscribeTo(DailyReward_DailyRewardClaimed,
                [this](const Value& payload) { m_pendingPopups.AddDailyReward(payload); });
    for (const BattlePassEventCode code :
         {BattlePassEventCode::BattlePassChanged, BattlePassEventCode::PlayerDataChanged})
        SubscribeTo(code, [this] { UpdateTorvexPassButton(); });
    // The tiles may have been drawn before the store could be asked, so their price texts are set
    // again once it is there.
    SubscribeTo(IAP_StoreAvailable, [this] {
        for (const auto& tile : {m_torvexPassProOfferButton, m_torvexPassVeteranOfferButton})
            if (tile) tile->SetCostText();
    });
    SubscribeTo(Offers_OfferClaimed, &CarScreen::OnOfferClaimed);
    for (const GameEventCode code : {Offers_OfferTriggered, Offers_OfferExpired})
        SubscribeTo(code, [this] { UpdateOffers(); });
    SubscribeTo(VantorUIEventCode::PopupWillTransitionIn, [this] { EnableOfferParticles(false); });
    // A closed popup may have had another beneath or after it. The particles return when none is
    // open.
    SubscribeTo(VantorUIEventCode::PopupHasTransitionedOut, [this] {
        if (!ScreenManager::Get()->IsAnyPopupOpen()) EnableOfferParticles(true);
    });
    SubscribeTo(VantorUIEventCode::PopupClosed, &CarScreen::OnPopupClosed);
    SubscribeTo(VantorUIEventCode::OverlayClosed, &CarScreen::OnOverlayClosed);
    if (Hub::Exists() && Game::HalloweenAssetsEnabled()) Hub::Get()->EnableCarGroundFogParticles(true);
}

void CarScreen::OnOverlaysRefreshed() {
    VantorScreenBase::OnOverlaysRefreshed();
    if (!Game::Exists()) return;
    // The queue must be built before it is tested. If it is empty the tutorial starts now;
    // otherwise input is blocked until OnHasTransitionedIn, so that nothing can be pressed ahead
    // of the first popup.
    m_pendingPopups.BuildPendingPopups();
    if (m_pendingPopups.Entries().empty())
        ShowFTUE();
    else
        SetInteraction(false);
}

void CarScreen::OnHasTransitionedIn() {
    VantorScreenBase::OnHasTransitionedIn();
    // Whichever way the player came, his visit to the garage or the club is over.
    if (ScreenImages::Exists())
        ScreenImages::Get()->ClearAllCachedEntriesRequestedDuringDateTimeMarkers(true);
    // The tutorial has waited for popups that may have nothing to show any more.
    if (!m_showingFTUE && !m_pendingPopups.Entries().empty() && !m_pendingPopups.ShowNextPopup()) ShowFTUE();
    // Done whether or not OnOverlaysRefreshed had blocked input, so the screen can't stay locked
    // after the popups are dealt with.
    SetInteraction(true);
    Analytics::Boot::BootTime(Analytics::Boot::FirstInteractionLocation::HomeScreen);
}

void CarScreen::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    m_pendingPopups.Clear();
    // Tiles are stopped by hand here; RefreshContent sets them up again through UpdateOffers.
    for (const Ref<OfferItem>& tile : m_offerItems) tile->StopUpdating();
    // Otherwise the next OnHasTransitionedIn would take the lesson of this visit for a running one
    // and hold back its popups.
    m_showingFTUE = false;
}

void CarScreen::OnUpdate() {
    if (!IsOpen() || !Game::Exists()) return;
    // Checked each frame, because the arrows depend on where the camera looks, and its turning
    // sends no event here.
    UpdateChangeCarButtons();
    UpdateShopFeatureLabel();
    SetActive(m_dailyRewardsNotification, DailyTabThatWaits().has_value());
}

// ---------------------------------------------------------------- widgets

void CarScreen::UpdateUIForSelectedUserCar() {
    // Without a car the bar is hidden and both buttons are disabled, and the badges below check
    // for a car themselves.
    SetActive(m_carInfoBar, SelectedCar() != nullptr);
    if (m_carInfoBar && SelectedCar()) m_carInfoBar->RefreshData(SelectedCar());
    UpdateChangeCarButtons();
    UpdateUpgradeIcon();
    UpdateUpgradesNotification(Cash());
    UpdateCustomisationNotification();
    SetInteractable(m_upgradesButton, SelectedCar() != nullptr);
    SetInteractable(m_customiseButton, SelectedCar() != nullptr);
}

void CarScreen::UpdateUpgradeIcon() {
    const bool isFitting = SelectedCar() && SelectedCar()->anyUpgradeTimerActive();
    SetActive(m_upgradesIcon, !isFitting);
    SetActive(m_upgradesTimerIcon, isFitting);
}

void CarScreen::UpdateUpgradesNotification(int32_t cash) {
    // The badge needs all of it: a car, an upgrade within reach of this cash, one worth having,
    // and a player who has got as far as the first boss race.
    const bool isDue = SelectedCar() && UserCarManager::CanUpgradeUserCar(SelectedCar(), cash) &&
                       Game::UserCarManager()->IsWorthUpgrading(SelectedCar()) &&
                       HasCompleted(FTUEStep::FirstBossRaceAvailable);
    SetActive(m_upgradesNotification, isDue);
    SetActive(m_upgradesHighlight, isDue);
    // The shop's highlight has nothing to do with isDue. It is updated here because it depends on
    // the same cash.
    SetActive(m_shopHighlight, HubTutorial::IsFirstCarOfTierDue(cash));
}

void CarScreen::UpdateCustomisationNotification() {
    SetActive(m_customisationsNotification,
              SelectedCar() &&
                  Game::UserCarManager()->HasUnequippedCustomisationApplicableToUserCar(SelectedCar()));
}

void CarScreen::UpdateShopFeatureLabel() {
    const bool isGoldOnSale =
        HasCompleted(FTUEStep::EasyMoneyIntroduction) && Game::LiveConfigManager()->IsGoldOnSale();
    // It is among the shop's offers.
    const bool hasGift = Game::DailyRewardManager()->IsRewardAvailable();
    // A free reward outranks a gold sale: with both, the label speaks of the reward. With neither
    // it is None and the container is hidden.
    const Key label = hasGift        ? Key::SHOP_NOTIFICATION_FREE_REWARD
                      : isGoldOnSale ? Key::CAR_SCREEN_SHOP_GOLD_OFFER
                                     : Key::None;
    // OnUpdate calls this each frame. The exchange stores the new label and returns the old one,
    // so the widgets are touched just when the two differ.
    if (std::exchange(m_shopLabel, label) == label) return;
    SetActive(m_shopNotificationTextContainer, label != Key::None);
    if (m_shopNotificationText && label != Key::None) m_shopNotificationText->SetLocalisationKey(label);
    // The crate badge gives way to the label, so it has to be judged again after m_shopLabel has
    // changed.
    UpdateShopNotification();
}

// The label has the better news.
void CarScreen::UpdateShopNotification() {
    SetActive(m_shopCrateNotification, m_shopLabel == Key::None &&
                                           HasCompleted(FTUEStep::EasyMoneyIntroduction) &&
                                           Game::LootCratesManager()->CouldPurchaseVisibleLootCrate());
}

void CarScreen::UpdateFacebookTag() {
    SetActive(m_facebookTag, AccountLink::IsOffered(ESocialProvider::k_eFacebook));
}

void CarScreen::UpdateMiscButtons() {
    SetActive(m_rewardedAdsButton,
              HasCompleted(FTUEStep::FirstBossRaceAvailable));  // it hides itself without one
    SetActive(m_dailyRewardsButton, HasCompleted(FTUEStep::EasyMoneyIntroduction));
    SetActive(m_clubsButton, Game::ClubManager()->IsClubsActiveForPlayer());
    if (m_eventHubButton) m_eventHubButton->RefreshContent();
    UpdateTorvexPassButton();
    // UpdateShopFeatureLabel returns early when its label is unchanged, so the crate badge needs
    // its own update here.
    UpdateShopNotification();
    UpdateFacebookTag();
    // The live configuration may be absent, and then the button is hidden. The step belongs to the
    // Italy story, which HasCompleted doesn't cover.
    SetActive(m_italyCampaignButton,
              Game::LiveConfigVars() && Game::LiveConfigVars()->ShowHubItalyCampaignButton &&
                  Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::Italy, FTUEStep::ItalyLadder1));
}

// Beside it, the paid pass that the player can have next.
void CarScreen::UpdateTorvexPassButton() {
    // Setup comes first, because whether it leaves the button active decides below if a paid pass
    // may be shown.
    m_torvexPassButton->Setup();
    const TorvexPassManager& pass = *Game::TorvexPassManager();
    const bool isShown = m_torvexPassButton->GetNode()->IsActiveSelf(), isPro = pass.IsProUnlocked();
    const auto show = [](const Ref<OfferTorvexPassButton>& tile, bool isOffered) {
        SetActive(tile, isOffered);
        if (tile && isOffered) tile->Refresh();
    };
    // The two conditions exclude each other: Pro until it is unlocked, then Veteran if it is
    // available. If the main button is hidden, so are both.
    show(m_torvexPassProOfferButton, isShown && !isPro);
    show(m_torvexPassVeteranOfferButton, isShown && isPro && pass.IsVeteranAvailable());
}

// A new player sees only what is meant for him.
void CarScreen::UpdateOffers() {
    using enum OfferPlacementType;
    std::vector<Shared<Offer>> offers;
    // Without a selected car the list stays empty, and FillRows is still called so that old tiles
    // don't remain.
    if (SelectedCar())
        for (const Shared<Offer>& offer : Game::OffersManager()->AvailableOffers()) {
            if (ShowsOwnedCar(*offer)) continue;
            const OfferPlacementType placement = offer->placementType;
            // Before the first boss race is available, just starter offers pass. Afterwards all
            // placements pass except the three named here, so starter offers stay.
            if (HasCompleted(FTUEStep::FirstBossRaceAvailable)
                    ? placement != PreEventEntry && placement != EventUpsell && placement != CarStoreUpsell
                    : placement == StarterOffer)
                offers.push_back(offer);
        }
    FillRows(m_offerItems, offers, [](OfferItem& tile, const Shared<Offer>& offer) {
        tile.Init(offer, Analytics::Offer::Location::Hub);
    });
}

void CarScreen::EnableOfferParticles(bool isOn) {
    for (const Ref<OfferItem>& tile : m_offerItems)
        if (tile->GetNode()->IsActive()) tile->EnableParticles(isOn);
}

// Seen from the other side, the row of cars runs the other way, and the arrows have to swap. The
// yaw is brought into 0 to 360 first: -90 becomes 270 and gives 1, while 90 lies between 10 and
// 170 and gives -1. Without a hub or camera it is 1.
int CarScreen::ArrowDirection() {
    if (!Hub::Exists() || !Hub::Get()->DefaultCamera()) return 1;
    const float yaw = std::fmod(ToEuler(Hub::Get()->DefaultCamera()->GetNode()->Rotation()).y + 360, 360.0f);
    return yaw > 10 && yaw < 170 ? -1 : 1;
}

void CarScreen::UpdateChangeCarButtons() {
    const UserCarManager& cars = *Game::UserCarManager();
    const auto leadsToCar = [&](int step) {
        const int index = cars.SelectedUserCarIndex() + step;
        // The upper limit holds for steps forward alone. With 5 hero cars and index 7 selected, a
        // step back to 6 is allowed, so the player can return to the row; a step forward to 8
        // isn't.
        return SelectedCar() && index >= 0 && (step < 0 || index < cars.NumHeroCars());
    };
    // With the camera on the other side both signs flip. At index 0 and direction -1, the left
    // arrow leads to car 1 and the right one is hidden.
    SetActive(m_prevCarButton, leadsToCar(-ArrowDirection()));
    SetActive(m_nextCarButton, leadsToCar(ArrowDirection()));
}

void CarScreen::StepToCar(int step) {
    UserCarManager& cars = *Game::UserCarManager();
    const int index = cars.SelectedUserCarIndex() + step;
    // The same limits as for the arrows, so a step that leads to no car leaves the selection as it
    // is.
    if (index >= 0 && (step < 0 || index < cars.NumHeroCars())) cars.SetSelectedUserCar(index);
}

void CarScreen::SetInteraction(bool isOn) {
    if (CanvasGroup()) CanvasGroup()->m_blocksRaycasts = isOn;
    // Overlays have canvas groups of their own and would still take presses if just the screen's
    // were blocked. One that has no instance yet is skipped.
    for (const OverlayNamesClass& name : Overlays())
        if (const auto overlay = ScreenManager::Get()->GetOverlayInstance(name.Value());
            overlay && overlay->CanvasGroup())
            overlay->CanvasGroup()->m_blocksRaycasts = isOn;
}

// ---------------------------------------------------------------- presses

void CarScreen::OnShopClicked() {
    FTUEManager& tutorial = *Game::FTUEManager();
    // The cars are the tab for a first car, for the lessons that send the player to buy one and
    // for a new tier's first car. The branches below choose another tab only outside these cases.
    OverlayNames tab = OverlayNames::ShopCarsFilterOverlay;
    if (!HasCompleted(FTUEStep::ChooseStarterCar)) {
        // The introduction has to be completed before the choice of the starter car begins, as
        // pressing the shop button is what ends it.
        tutorial.CompleteFTUEStep(FTUEStory::MainFTUE, FTUEStep::ShopIntroduction, nullptr, true);
        tutorial.StartFTUEStep(FTUEStory::MainFTUE, FTUEStep::ChooseStarterCar, true);
    } else if (!tutorial.IsCurrentlyInFTUEStep(FTUEStory::Tiers, HubTutorial::GetCompletedTierStep()) &&
               !tutorial.IsCurrentlyInFTUEStep(FTUEStory::TracksAndLaps,
                                               FTUEStep::TracksAndLapsShopIntroduction) &&
               !HubTutorial::IsFirstCarOfTierDue(Cash())) {
        // Offers come first. Without them, about half of the presses open the crates and the rest
        // stay with the cars.
        if (HasAvailableOffers())
            tab = OverlayNames::ShopOffersOverlay;
        else if (Random::Effects().Chance(0.5f))
            tab = OverlayNames::ShopLootOverlay;
    }
    GoToShop(tab);
}

void CarScreen::OnClubsClicked() {
    Navigation::GoToScreen(Game::ClubManager()->IsUserInClub() ? ScreenNames::ClubScreen
                                                               : ScreenNames::FindClubScreen);
}

void CarScreen::OnUpgradesClicked() {
    // Until the free upgrade has been claimed the screen opens at Boost, whatever would be
    // cheapest.
    if (HasCompleted(FTUEStep::ClaimFreeUpgrade)) return GoToCheapestUpgrade();
    Navigation::GoToScreen(ScreenNames::UpgradeScreen, CarUpgradeType::Boost);
}

void CarScreen::OnRaceButtonClicked() {
    // In this lesson the player gets a car for the race, so a fusion under way on his own is no
    // obstacle and isn't asked about.
    const bool lendsCar = IsLedBy(FTUEStep::TracksAndLapsIntroduction);
    // AskToSkipFusion answers true when it has put the question, and then the screen stays. The
    // order matters: with a lent car it isn't called at all.
    if (lendsCar || !AskToSkipFusion())
        SplashScreenData::GoToScreen(ScreenNames::WorldMapScreen, Picture::Daytime);
}

void CarScreen::OnItalyCampaignClicked() {
    if (!AskToSkipFusion())
        SplashScreenData::GoToScreen(RaceEventPayload::GetSourceScreenForCarClass(CarClass::Italy),
                                     Picture::Daytime);
}

void CarScreen::OnDailyRewardsButtonClicked() {
    // Asked first: a list of games that isn't there yet has nothing new.
    const OverlayNames tab = DailyTabThatWaits().value_or(OverlayNames::DailyNewsOverlay);
    GameCrossPromoManager::Create()->FetchAllGames();
    Navigation::OpenPopup(PopupNames::DailyPopup, Make<DailyPopupData>(tab));
}

void CarScreen::OnDiscordClicked() {
    Analytics::UI::SocialOpen("Discord");
    OpenWebPage(m_discordLink);
}

void CarScreen::OnPermissionsCallback(const std::string& answer) {
    // The answer comes as text, and just the exact word "true" opens the viewer. Anything else
    // leads to the explanation below.
    if (answer == "true") return Navigation::GoToScreen(ScreenNames::ARViewerScreen);
    const auto data =
        Make<ConfirmationPopupData>(Key::AR_CAMERA_PERMISSIONS_TITLE, Key::AR_CAMERA_PERMISSIONS_MESSAGE);
    data->m_confirmButtonLabel = Key::BUTTON_OK;
    data->m_cancelButtonLabel = Key::None;
    data->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, data);
}

void CarScreen::OnBackButton() {
    // The function runs on confirmation, and stops the music before it quits the game.
    const auto data = Make<ConfirmationPopupData>(VantorCore::GetProductName(), Key::QUIT_GAME_MESSAGE, [] {
        AudioManager::StopMusic();
        Game::QuitGame();
    });
    data->m_confirmButtonLabel = Key::BUTTON_YES;
    data->m_cancelButtonLabel = Key::BUTTON_NO;
    data->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, data);
}

// ---------------------------------------------------------------- popups and the tutorial

void CarScreen::OnPopupClosed(const Value& payload) {
    const Ref<VantorScreenBase> closed = payload.If<Ref<VantorScreenBase>>().value_or(nullptr);
    const PopupNames name = closed ? closed->PopupName() : PopupNames::None;
    if (name == PopupNames::AllowNotificationsPopup) {
        // It is enough that the key exists; its value isn't read. The return keeps this popup from
        // setting off anything further down.
        if (VantorPlayerPrefs::HasKey(NotificationsManager::kLocalNotificationsEnabledKey))
            NotificationsManager::RequestNotificationsAuthorization();
        return;
    }
    const ScreenManager& screens = *ScreenManager::Get();
    // ShowNextPopup stands last because it opens the popup it finds. It must not be reached while
    // another is open or assets are still loading.
    if (name == PopupNames::RewardedAdsPopup || screens.IsAnyPopupOpen() || !screens.AllAssetsLoaded() ||
        m_pendingPopups.ShowNextPopup())
        return;

    // A car whose fusion was paid for right here has yet to be delivered.
    if (const auto fusion = closed.As<FusionCompletePopup>(); fusion && fusion->FusedCar()) {
        // The car has to be registered as pending before the change of screen, since the delivery
        // is told just the list and not the car.
        Game::Get()->AddPendingCar(PendingCarsToReveal::FusionCompleteCars,
                                   fusion->FusedCar()->userCarGUID());
        return GoToCarDelivery(PendingCarsToReveal::FusionCompleteCars);
    }

    // An offer that was left for this popup comes back before prizes are delivered or the tutorial
    // goes on.
    if (ReopenOffer(closed)) return;
    if (name == PopupNames::OfferPopup || name == PopupNames::RewardsPopup) {
        if (Game::Get()->HasPendingCarToReveal(PendingCarsToReveal::PrizeCars))
            return GoToCarDelivery(PendingCarsToReveal::PrizeCars);
        if (VantorPlayerPrefs::GetBool(PendingPopups::kShowNotificationsDialogueKey)) {
            // Cleared before the popup opens, so the request isn't repeated after the next offer
            // or reward.
            VantorPlayerPrefs::SetBool(PendingPopups::kShowNotificationsDialogueKey, false);
            return Navigation::OpenPopup(PopupNames::AllowNotificationsPopup);
        }
    }
    // A lesson already on the screen goes on by itself; starting the tutorial again would plan it
    // a second time over the open overlay.
    if (!screens.IsOverlayOpen(OverlayNames::FTUECarScreenOverlay) &&
        !screens.IsOverlayOpen(OverlayNames::FTUEDialogueTracksAndLapsOverlay))
        ShowFTUE();
}

// Its rewards take the place of whatever waited.
void CarScreen::OnOfferClaimed(const Value& payload) {
    UpdateOffers();
    // The queue is dropped just when rewards were really shown. Otherwise what waited is kept.
    if (ShowOfferRewards(payload, "CarScreen", Analytics::Offer::Location::Hub)) m_pendingPopups.Clear();
}

void CarScreen::ShowFTUE() {
    // The plan is made before the buttons are updated and shown after them. m_showingFTUE keeps
    // whether there was a lesson, which OnHasTransitionedIn reads before it shows popups.
    const HubTutorial tutorial = HubTutorial::Plan();
    UpdateMiscButtons();  // a lesson that has ended there uncovers some, and the next one may point to them
    m_showingFTUE = tutorial.Show();
    // Without a lesson the place is free for completed pass challenges, unless that overlay is
    // open already.
    if (!m_showingFTUE &&
        !ScreenManager::Get()->IsOverlayOpen(OverlayNames::TorvexPassChallengeCompleteOverlay))
        Navigation::OpenOverlay(OverlayNames::TorvexPassChallengeCompleteOverlay);
    // Set from the plan in both directions, so a plan without effects also switches off those of
    // an earlier lesson.
    SetActive(m_shopButtonGlint, tutorial.ShopGlints);
    for (const Ref<Node>& effect : m_raceButtonEffects) SetActive(effect, tutorial.RaceGlows);
}

void CarScreen::OnOverlayClosed(const Value& payload) {
    const auto talk =
        payload.If<Ref<VantorScreenBase>>().value_or(nullptr).As<FTUEDialogueTracksAndLapsOverlay>();
    // The third part of the talk leads on to the car for circuits. An overlay of another kind
    // gives null and is ignored.
    if (talk && talk->ConversationPart() == ConversationPartType::Part3) HubTutorial::PlanCircuitCar().Show();
}

namespace {

Value Welcome() {
    return List<Shared<FTUEStepData>>{Make<FTUEStepData>(
        HubTutorial::Welcome, 0.0f,
        std::vector<FTUEStepMessageData>{Key::FTUE_WELCOME_DIALOGUE_1, Key::FTUE_WELCOME_DIALOGUE_2,
                                         Key::FTUE_WELCOME_DIALOGUE_3})};
}

Value NewTier() {
    const auto step = Make<FTUEStepData>(HubTutorial::Middle, 0.5f, std::vector{HubTutorial::NewsOfTier(2)});
    // The story is set by hand, because the step is made without one and this lesson belongs to
    // the tiers.
    step->m_story = FTUEStory::Tiers;
    return List<Shared<FTUEStepData>>{step};
}
// Two samples share this overlay's name, and the variant tells them apart.
const ScreenSample kNewTierSample({.name = OverlayNames::FTUECarScreenOverlay,
                                   .variant = "tier",
                                   .data = NewTier});
const ScreenSample kWelcomeSample({.name = OverlayNames::FTUECarScreenOverlay, .data = Welcome});

}  // namespace

}  // namespace torvex::game
