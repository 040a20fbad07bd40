/*
 * Sends the player from one place to another: shop, upgrades, car delivery, back to an event, or a
 * web page. Most trips go through SplashScreenData, which carries the target screen and its
 * payload; the upgrade screen and the fusion popup open directly through Navigation. The functions
 * keep no state and ask the managers afresh on each call.
 */
#include "ui/main/destinations.h"

#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/hub.h"
#include "game/player/race_event_payload.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/splash_screen_data.h"
#include "game/shop/offers_manager.h"
#include "platform/device/vantor_core.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

// The list order decides when several tabs are open: the first match wins. None when no listed tab
// is open.
OverlayNames OpenShopTab() {
    using enum OverlayNames;
    for (const OverlayNames tab : {ShopOffersOverlay, ShopCurrencyOverlay, ShopLootOverlay,
                                   ShopCarsFilterOverlay, ShopCarsSelectOverlay, ShopResourcesOverlay})
        if (ScreenManager::Get()->IsOverlayOpen(tab)) return tab;
    return None;
}

}  // namespace

bool HasAvailableOffers() { return !Game::OffersManager()->AvailableOffers().IsEmpty(); }

void GoToCheapestUpgrade() {
    const auto cheapest =
        UserCarManager::GetUserCarCheapestUpgrade(Game::UserCarManager()->SelectedUserCar());
    // Without an upgrade type to suggest, the screen opens on Intake.
    Navigation::GoToScreen(ScreenNames::UpgradeScreen, cheapest.type.value_or(CarUpgradeType::Intake));
}

void GoToCarDelivery(PendingCarsToReveal cars) {
    SplashScreenData::GoToScreen(ScreenNames::CarDeliveryScreen, SplashScreenData::RevealImageType::NightTime,
                                 cars);
}

void ReturnToEvent(const RaceEventPayload& race) {
    using Splash = SplashScreenData;
    Splash::Show(Make<Splash>(Splash::RevealType::FadeIn, Splash::RevealImageType::NightTime,
                              Splash::SceneToSwitchTo::Frontend, race.GetSourceScreen(),
                              Make<RaceEventOpenPayload>(race)));
}

void GoToShop(OverlayNames tab) {
    // The event's payload is the tab being left, then the tab to open, in that order.
    if (ScreenManager::Get()->IsCurrentScreen(ScreenNames::ShopScreen))
        return EventRouter::Route(GameUIEventCode::Shop_ChangeTab, List<Value>{OpenShopTab(), tab});
    SplashScreenData::GoToScreen(ScreenNames::ShopScreen, SplashScreenData::RevealImageType::NightTime, tab);
}

bool AskToSkipFusion(const Shared<UserCar>& car) {
    // No car counts as not fusing. The wait is judged by server time, not by the device's clock.
    if (!car || !car->isWaitingForFusionTimer(Game::ServerUtcDateTime())) return false;
    Navigation::OpenPopup(PopupNames::ConfirmCarFusionSkipPopup, Make<ConfirmCarFusionSkipPopupData>(car));
    return true;
}

bool AskToSkipFusion() { return AskToSkipFusion(Game::UserCarManager()->SelectedUserCar()); }

void OpenWebPage(const std::string& address) {
    if (address.empty()) return;
    // Without a login manager there is no host to put in front, so the address goes out as it is.
    // Otherwise host and path are joined with nothing between them, so any slash must come from
    // one of the two.
    const bool isWhole = address.find("://") != address.npos || !LoginManager::Exists();
    VantorCore::ShowWebPage(isWhole ? address : LoginManager::Host() + address);
}

void SetHubControlsEnabled(bool isEnabled) {
    if (Hub::Exists()) Hub::Get()->SetControlsEnabled(isEnabled);
}

}  // namespace torvex::game
