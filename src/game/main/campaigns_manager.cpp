#include "game/main/campaigns_manager.h"

#include "engine/app/window.h"
#include "engine/devgui/gui.h"
#include "game/hub/frontend.h"
#include "game/main/game.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {

DESCRIBE(CampaignsManager, EventSubscriber) { DEVELOPER_PAGE("Campaigns"); }
DESCRIBE(DeepLinkManager, EventSubscriber) {}

Ref<game::CampaignsManager> Game::CampaignsManager() { return Get()->Find<game::CampaignsManager>(); }
Ref<game::DeepLinkManager> Game::DeepLinkManager() { return Get()->Find<game::DeepLinkManager>(); }

void CampaignsManager::Init() {
    m_appAdvertisingID = VantorCore::AdvertisingIdentifier();
    Debug::Log("CampaignsManager:Init - using advertising id {0}", m_appAdvertisingID);
}

void CampaignsManager::Subscribe() {
    SubscribeTo(GameEventCode::Network_SyncSucceeded, [this] { m_canSyncCampaigns = true; });
    SubscribeTo(VantorUIEventCode::ScreenWillTransitionIn, [this](const Value& screen) {
        if (Frontend::IsSplashScreenOverIt(screen)) m_canSyncCampaigns = false;
    });
    SubscribeTo(VantorUIEventCode::ScreenHasTransitionedOut, [this](const Value& screen) {
        if (Frontend::IsSplashScreenOverIt(screen)) m_canSyncCampaigns = true;
    });
}

void CampaignsManager::OnDeveloperPage() {
    Gui::Label("Advertising ID: " + m_appAdvertisingID);
    if (Gui::Button("Copy to the clipboard.")) Window::SetClipboard(m_appAdvertisingID);
}

}  // namespace torvex::game
