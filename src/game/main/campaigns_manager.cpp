/*
 * Tells the campaigns service which device, user and server it works for, and switches its
 * fetching on and off. Init creates the service during the boot; a successful sync then supplies
 * user and server and starts the refreshing, which the splash screen's transitions over the hub
 * pause and resume. All switching goes through SetRefreshing.
 */
#include "game/main/campaigns_manager.h"

#include "core/events/game_event_codes.h"
#include "engine/app/window.h"
#include "engine/devgui/gui.h"
#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "platform/backend/vantor_backend.h"
#include "platform/device/vantor_core.h"
#include "platform/services/campaigns.h"

namespace torvex::game {

DESCRIBE(CampaignsManager, EventSubscriber) { DEVELOPER_PAGE("Campaigns"); }
DESCRIBE(DeepLinkManager, EventSubscriber) {}

Ref<game::CampaignsManager> GameManagers::CampaignsManager() {
    return Game::Get()->Find<game::CampaignsManager>();
}
Ref<game::DeepLinkManager> GameManagers::DeepLinkManager() {
    return Game::Get()->Find<game::DeepLinkManager>();
}

void CampaignsManager::Init() {
    m_appAdvertisingID = VantorCore::AdvertisingIdentifier();
    Debug::Log("CampaignsManager:Init - using advertising id {0}", m_appAdvertisingID);
    VantorCampaigns::Create()->userAdvertisingId = m_appAdvertisingID;
}

void CampaignsManager::Subscribe() {
    SubscribeTo(GameEventCode::Network_SyncSucceeded, [this] { OnNetworkSyncSucceeded(); });
    // Pauses before the splash screen comes in and resumes only after it has gone out, so both
    // transitions are covered too.
    SubscribeTo(VantorUIEventCode::ScreenWillTransitionIn, [this](const Value& screen) {
        if (Game::IsSplashScreenOverHub(screen)) SetRefreshing(false);
    });
    SubscribeTo(VantorUIEventCode::ScreenHasTransitionedOut, [this](const Value& screen) {
        if (Game::IsSplashScreenOverHub(screen)) SetRefreshing(true);
    });
}

void CampaignsManager::OnNetworkSyncSucceeded() {
    if (m_canSyncCampaigns || !VantorCampaigns::Exists()) return;
    VantorCampaigns& campaigns = *VantorCampaigns::Get();
    if (VantorBackend::Exists() && VantorBackend::Get()->Client().IsLoggedIn())
        campaigns.SetUserId(VantorBackend::Get()->Client().UserId());
    // User and server are set before the refreshing starts, so that it doesn't begin without them.
    campaigns.SetServer(LoginManager::Host());
    SetRefreshing(true);
}

void CampaignsManager::SetRefreshing(bool isRefreshing) {
    // Stores the new state and compares it with the old one. Switching on twice starts the service
    // once: the second call finds true already there and returns.
    if (std::exchange(m_canSyncCampaigns, isRefreshing) == isRefreshing || !VantorCampaigns::Exists()) return;
    if (isRefreshing)
        VantorCampaigns::Get()->StartGettingCampaigns();
    else
        VantorCampaigns::Get()->StopGettingCampaigns();
}

void CampaignsManager::OnDeveloperPage() {
    Gui::Label("Advertising ID: " + m_appAdvertisingID);
    if (Gui::Button("Copy to the clipboard.")) Window::SetClipboard(m_appAdvertisingID);
    // What follows asks the service itself; the advertising id above can be shown without it.
    if (!VantorCampaigns::Exists()) return;
    Gui::Space(10);
    Gui::Label(Format("Next sync in {0}s", static_cast<int>(VantorCampaigns::Get()->NextRefreshTime())));
    if (Gui::Button("Force Refresh")) VantorCampaigns::Get()->ForceRefresh();
}

}  // namespace torvex::game
