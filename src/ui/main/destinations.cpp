#include "ui/main/destinations.h"

#include "game/hub/hub.h"
#include "game/main/game.h"
#include "game/main/login_manager.h"
#include "game/player/user_car_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/splash_screen_data.h"
#include "platform/device/vantor_core.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

OverlayNames OpenShopTab() {
    using enum OverlayNames;
    for (const OverlayNames tab : {ShopOffersOverlay, ShopCurrencyOverlay, ShopLootOverlay,
                                   ShopCarsFilterOverlay, ShopCarsSelectOverlay, ShopResourcesOverlay})
        if (ScreenManager::Get()->IsOverlayOpen(tab)) return tab;
    return None;
}

}  // namespace

// TODO(offers): ask the offers manager, which also knows what has expired or was claimed.
bool HasAvailableOffers() { return Game::SyncResponse() && !Game::SyncResponse()->offers.IsEmpty(); }

void GoToShop(OverlayNames tab) {
    if (ScreenManager::Get()->IsCurrentScreen(ScreenNames::ShopScreen))
        return EventRouter::Route(GameUIEventCode::Shop_ChangeTab, List<Value>{OpenShopTab(), tab});
    SplashScreenData::GoToScreen(ScreenNames::ShopScreen, SplashScreenData::RevealImageType::NightTime, tab);
}

bool AskToSkipFusion() {
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    if (!car || !car->fusionCompletionTime || *car->fusionCompletionTime < Game::ServerUtcDateTime())
        return false;
    Navigation::OpenPopup(PopupNames::ConfirmCarFusionSkipPopup, Make<ConfirmCarFusionSkipPopupData>(car));
    return true;
}

void OpenWebPage(const std::string& address) {
    if (address.empty()) return;
    const bool isWhole = address.find("://") != address.npos || !LoginManager::Exists();
    VantorCore::ShowWebPage(isWhole ? address : LoginManager::Host() + address);
}

void SetHubControlsEnabled(bool isEnabled) {
    if (Hub::Exists()) Hub::Get()->SetControlsEnabled(isEnabled);
}

}  // namespace torvex::game
