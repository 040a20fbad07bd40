/*
 * Runs the frame around the shop's overlays: which tab is open, where the back button leads, which
 * badges show, and the ground that covers the hall. Toggles, events and the opening payload meet
 * in ChangeTab; the showroom is opened directly instead. Once an overlay has opened,
 * OnOverlayOpened adjusts the buttons and keeps or drops the way back to the showroom.
 * RefreshContent has to read the payload before OnOverlaysRefreshed opens the overlay that it
 * names.
 */
#include "ui/shop/shop_screen.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/widgets/wrappers.h"
#include "game/base/game.h"
#include "game/base/game_live_config_manager.h"
#include "game/hub/shop_hub.h"
#include "game/player/ftue_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/shop/loot_crates_manager.h"
#include "game/shop/resource_shop_manager.h"
#include "ui/crates/crate_tab.h"
#include "ui/kit/option_toggle.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

constexpr OverlayNames kShowroom = OverlayNames::ShopCarsSelectOverlay, kLoot = OverlayNames::ShopLootOverlay;

// Takes the second entry of a list: {A, B} gives B. A payload that is no list, or has fewer than
// two entries, gives an empty Value, so callers can test the type of the result straight away.
Value SecondOf(const Value& payload) {
    const auto list = payload.If<List<Value>>();
    return list && list->Count() > 1 ? (*list)[1] : Value();
}

}  // namespace

DESCRIBE(ShopScreen, VantorScreenBase) {
    FIELDS(m_overlayToggles, m_backButton, m_togglesParent, m_resourceShopBadge, m_lootCrateBadge,
           m_goldSpecialOfferBadge, m_cameraArea, m_ground, m_defaultOverlay);
    OPERATIONS(OnTabChanged);
}

Ref<ShopScreen> ShopScreen::Current() { return ScreenManager::Get()->CurrentScreen().As<ShopScreen>(); }

void ShopScreen::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    // Starts a time span that OnWillTransitionOut ends. Images requested within it can then be
    // dropped together in OnHasTransitionedOut.
    if (ScreenImages::Exists()) ScreenImages::Get()->SetCachedEntriesMarkerStartDateTime();

    const Value wanted = SecondOf(payload);
    // The overlay comes either as a bare name or with its parameter in a data object. With
    // neither, the value set earlier stands; switching tabs does not change it.
    if (const auto name = wanted.If<OverlayNames>()) {
        m_defaultOverlay.SetValue(*name);
    } else if (const auto data = wanted.If<Shared<Data>>()) {
        m_defaultOverlay.SetValue((*data)->m_overlayName);
        m_defaultOverlayParam = (*data)->m_overlayParam;
    }
    m_wayBackFromLoot = {};
    UpdateBadges();
}

void ShopScreen::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    SubscribeTo(VantorUIEventCode::OverlayOpened, &ShopScreen::OnOverlayOpened);
    SubscribeTo(GameUIEventCode::Shop_ChangeTab, &ShopScreen::OnChangeTab);
    SubscribeTo(GameUIEventCode::Shop_GoToLootOverlay, &ShopScreen::OnGoToLootOverlay);
    SubscribeTo(GameEventCode::ResourceShop_DataChanged, [this] { UpdateBadges(); });
    for (const GameEventCode code : kKeysChangedEvents) SubscribeTo(code, [this] { UpdateBadges(); });
    if (ShopHub::Exists()) ShopHub::Get()->ShopCamera()->SetTouchRegion(m_cameraArea);
}

void ShopScreen::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    if (ScreenImages::Exists()) ScreenImages::Get()->SetCachedEntriesMarkerFinishDateTime();
}

void ShopScreen::OnHasTransitionedOut() {
    VantorScreenBase::OnHasTransitionedOut();
    // The images go only when the splash screen comes next. On the way to another screen they stay
    // cached.
    if (ScreenImages::Exists() && ScreenManager::Get()->IsCurrentScreen(ScreenNames::SplashScreen))
        ScreenImages::Get()->ClearAllCachedEntriesRequestedDuringDateTimeMarkers(true);
}

// ---------------------------------------------------------------- tabs

Ref<OverlayToggle> ShopScreen::TabOf(OverlayNames name) const {
    const auto tab =
        std::ranges::find(m_overlayToggles, name, [](const auto& one) { return one->OverlayName(); });
    return tab == m_overlayToggles.end() ? nullptr : *tab;
}

OverlayNames ShopScreen::ActiveOverlay() const {
    for (const Ref<OverlayToggle>& tab : m_overlayToggles)
        if (tab->Toggle()->IsOn()) return tab->OverlayName();
    return OverlayNames::None;
}

void ShopScreen::OnOverlaysRefreshed() {
    VantorScreenBase::OnOverlaysRefreshed();
    // ChangeTab closes the showroom, so a visit that starts there must not go through it.
    if (m_defaultOverlay.Value() != kShowroom) return ChangeTab(m_defaultOverlay.Value());

    // Marks the first tab quietly. A set that notified would run OnTabChanged, and ChangeTab would
    // then open that tab in place of the showroom.
    for (const Ref<OverlayToggle>& tab : m_overlayToggles)
        tab->Toggle()->SetOnQuietly(tab == m_overlayToggles.front());
    Navigation::OpenOverlay(kShowroom, m_defaultOverlayParam);
}

void ShopScreen::OnTabChanged(bool isOn) {
    // A toggle going off is ignored, as the one going on makes the change.
    if (isOn) ChangeTab(ActiveOverlay());
}

void ShopScreen::OnChangeTab(const Value& payload) {
    const OverlayNames to = SecondOf(payload).If<OverlayNames>().value_or(OverlayNames::None);
    // The order of the tests matters: a name in second place proves that the payload is a list
    // with at least two entries, so reading entry 0 is valid. A None in either place means no
    // change.
    if (to != OverlayNames::None &&
        payload.As<List<Value>>()[0].If<OverlayNames>().value_or(OverlayNames::None) != OverlayNames::None)
        ChangeTab(to);
}

void ShopScreen::ChangeTab(OverlayNames to) {
    // A name without a tab, None included, leads to the offers.
    if (!HasTab(to)) to = OverlayNames::ShopOffersOverlay;
    // Closed by hand, since no toggle of the loop below stands for it.
    Navigation::CloseOverlay(kShowroom);
    for (const Ref<OverlayToggle>& tab : m_overlayToggles) {
        tab->Toggle()->SetOnQuietly(tab->OverlayName() == to);
        tab->SetToggleState(tab->OverlayName() == to, true);
    }
}

// On a first visit the crates open only after they have loaded. That opening must keep the way back.
void ShopScreen::OnGoToLootOverlay(const Value& payload) {
    m_wayBackFromLoot = SecondOf(payload);
    // Must be set before ChangeTab, because the crates may open during that call or some time
    // after it. OnOverlayOpened takes it back.
    m_isOpeningLoot = true;
    ChangeTab(kLoot);
}

void ShopScreen::OnOverlayOpened(const Value& payload) {
    const Ref<VantorScreenBase> overlay = payload.If<Ref<VantorScreenBase>>().value_or(nullptr);
    const OverlayNames name = overlay ? overlay->OverlayName() : OverlayNames::None;
    // Other overlays, such as a tutorial on top of the showroom, change nothing. Returning here
    // also keeps them from using up m_isOpeningLoot.
    if (name != kShowroom && !HasTab(name)) return;

    // A new player has nowhere to go before the first car is chosen.
    const bool hasCar =
        Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::ChooseStarterCar);
    // The showroom has a back button of its own, so the frame hides this one there.
    SetActive(m_backButton, name != kShowroom && hasCar);
    SetActive(m_togglesParent, name != kShowroom);
    // Reads and clears the flag in one step. The first opening after OnGoToLootOverlay keeps the
    // way back; the next tab or showroom to open drops it.
    if (!std::exchange(m_isOpeningLoot, false)) m_wayBackFromLoot = {};
    UpdateBadges();
}

void ShopScreen::OnBackButton() {
    using Splash = SplashScreenData;
    // The first match wins: back to the showroom that led to the crates, then the showroom's own
    // handling, then prize cars still to be revealed, and the car screen last.
    if (!m_wayBackFromLoot.IsNothing()) {
        Navigation::CloseOverlay(ActiveOverlay());
        // The exchange empties the way back as it is used, so the next press cannot return here
        // again.
        Navigation::OpenOverlay(kShowroom, std::exchange(m_wayBackFromLoot, {}));
    } else if (ScreenManager::Get()->IsOverlayOpen(kShowroom)) {
        ScreenManager::Get()->GetOverlayInstance(kShowroom)->OnBackButton();
    } else if (Game::Get()->HasPendingCarToReveal(PendingCarsToReveal::PrizeCars)) {
        GoToCarDelivery(PendingCarsToReveal::PrizeCars);
    } else {
        Splash::GoToScreen(ScreenNames::CarScreen, Splash::RevealImageType::NightTime);
    }
}

// ---------------------------------------------------------------- badges

void ShopScreen::UpdateBadges() {
    // Stores the state of the sale and not that of the badge. If it held the badge, a new player
    // during a sale would have false against true, and OnUpdate would refresh on each frame.
    m_showsGoldSale = Game::LiveConfigManager()->IsGoldOnSale();
    const bool hasRaced =
        Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::EasyMoneyIntroduction);
    SetActive(m_goldSpecialOfferBadge, hasRaced && m_showsGoldSale);
    SetActive(m_lootCrateBadge, hasRaced && Game::LootCratesManager()->CouldPurchaseVisibleLootCrate());
    SetActive(m_resourceShopBadge, Game::ResourceShopManager()->ShowNewResourceNotification());
}

void ShopScreen::OnUpdate() {
    // The start or end of a gold sale is noticed by comparing on each frame, as none of the
    // subscriptions above is for it.
    if (IsOpen() && m_showsGoldSale != Game::LiveConfigManager()->IsGoldOnSale()) UpdateBadges();
}

// ---------------------------------------------------------------- the backdrop

void ShopScreen::ShowBackdrop() {
    // A fade still running would go on lowering the alpha and switch the ground off at its end, so
    // it is stopped first.
    Stop(m_backdropFade);
    m_ground->SetAlpha(1);
    SetActive(m_ground, true);
}

void ShopScreen::FadeOutBackdrop() {
    // Can be called again at will: a running fade is not restarted, and a ground that is already
    // off stays off.
    if (m_ground->GetNode()->IsActive() && !m_backdropFade.IsRunning()) m_backdropFade = Start(FadeGround());
}

Routine ShopScreen::FadeGround() {
    constexpr float kDuration = 0.2f;  // seconds
    for (float elapsed = 0; elapsed < kDuration; elapsed += Clock::UnscaledStep()) {
        // A quarter of a cosine wave, slow at first and fastest at the end: 1 at the start, about
        // 0.71 after 0.1 seconds, close to 0 at 0.2.
        m_ground->SetAlpha(std::cos(elapsed / kDuration * std::numbers::pi_v<float> / 2));
        co_await NextFrame();
    }
    // The loop ends without setting an alpha of exactly 0, so this is what finally hides the
    // ground.
    SetActive(m_ground, false);
}

namespace {

// Finds the car by its image name. If the tier lacks it, the index equals the length of the list,
// say 12 of 12, and the showroom then falls back to the first car.
Value Showroom(int32_t tier, const std::string& model) {
    const auto cars = ShopCarsSelectData::GetValidatedSortedStoreCarsByTier(tier);
    const auto car = std::ranges::find(cars, model, [](const auto& one) { return one->ImageName; });
    return Make<ShopScreenData>(kShowroom,
                                Make<ShopCarsSelectData>(cars, static_cast<int32_t>(car - cars.begin())));
}

// Tabs are given as a bare name and the showroom as a data object, which covers both forms that
// RefreshContent accepts.
const ScreenSample kSamples[] = {
    ScreenSample(
        {.name = ScreenNames::ShopScreen, .data = [] { return OverlayNames::ShopCarsFilterOverlay; }}),
    ScreenSample({.name = ScreenNames::ShopScreen,
                  .variant = "offers",
                  .data = [] { return OverlayNames::ShopOffersOverlay; }}),
    ScreenSample({.name = ScreenNames::ShopScreen,
                  .variant = "packs",
                  .data = [] { return OverlayNames::ShopCurrencyOverlay; }}),
    ScreenSample({.name = ScreenNames::ShopScreen,
                  .variant = "parts",
                  .data = [] { return OverlayNames::ShopResourcesOverlay; }}),
    ScreenSample({.name = ScreenNames::ShopScreen,
                  .variant = "showroom",
                  .data = [] { return Showroom(3, "Makoto_Onibi"); }}),
    ScreenSample({.name = ScreenNames::ShopScreen,
                  .variant = "sale",
                  .data = [] { return Showroom(2, "Merrow_Tideway"); }}),
    ScreenSample({.name = ScreenNames::ShopScreen,
                  .variant = "prize",
                  .data = [] { return Showroom(4, "Orrery_Perihelion"); }}),
};

}  // namespace

}  // namespace torvex::game
