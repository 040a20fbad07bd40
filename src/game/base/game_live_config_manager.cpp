#include "game/base/game_live_config_manager.h"

#include "engine/devgui/gui.h"
#include "game/base/game.h"
#include "game/data/api/sync.h"
#include "game/hub/frontend.h"

namespace torvex::game {

Ref<game::GameLiveConfigManager> Game::LiveConfigManager() {
    return Get()->Find<game::GameLiveConfigManager>();
}

Shared<game::LiveConfigVars> Game::LiveConfigVars() {
    return Exists() ? LiveConfigManager()->LiveConfigVars() : Make<game::LiveConfigVars>();
}

DESCRIBE(GameLiveConfigManager, EventSubscriber) {
    FIELDS(m_liveDataSyncTime, m_minimumLiveDataSyncTime);
    DEVELOPER_PAGE("Live Config");
}

void GameLiveConfigManager::Subscribe() {
    SubscribeTo(GameEventCode::Network_ReceivedLiveConfigData,
                &GameLiveConfigManager::OnReceivedLiveConfigData);
    SubscribeTo(GameEventCode::Network_SyncSucceeded, [this] {
        m_lastLiveConfigSyncTime = Clock::RealTime();
        m_canSyncLiveConfig = true;
    });
    SubscribeTo(VantorUIEventCode::ScreenWillTransitionIn, [this](const Value& screen) {
        if (Frontend::IsSplashScreenOverIt(screen)) m_canSyncLiveConfig = false;
    });
    SubscribeTo(VantorUIEventCode::ScreenHasTransitionedOut, [this](const Value& screen) {
        if (Frontend::IsSplashScreenOverIt(screen)) m_canSyncLiveConfig = true;
    });
}

void GameLiveConfigManager::OnUpdate() {
    const DateTime now = Game::ServerUtcDateTime();
    m_goldSalePeriods.Update(now);
    m_isGoldOnSale = GoldSalePeriod()->IsActive(now);

    const bool isDue = Clock::RealTime() >= m_lastLiveConfigSyncTime + m_liveDataSyncTime;
    if (isDue && m_canSyncLiveConfig && !m_request.IsWaiting()) SyncLiveConfig();
}

const Shared<SalePeriod>& GameLiveConfigManager::GoldSalePeriod() const {
    return m_liveConfigVars->GoldSaleReschedulingEnabled ? m_goldSalePeriods.ActiveOrNextSalePeriod()
                                                         : m_goldSalePeriod;
}

void GameLiveConfigManager::OnReceivedLiveConfigData(const Value& payload) {
    const auto vars = payload.If<Shared<game::LiveConfigVars>>().value_or(nullptr);
    if (!vars) return;
    m_liveConfigVars = vars;
    m_goldSalePeriods = vars->GoldSaleReschedulingEnabled
                            ? SalePeriods(vars->GoldSalePeriods.value_or(""), Game::ServerUtcDateTime())
                            : SalePeriods();
    m_goldSalePeriod = Make<SalePeriod>(vars->GoldOfferStartDate, vars->GoldOfferEndDate);

    EventRouter::Route(GameEventCode::Network_ReceivedFuelCost, vars->CostPerFuelInt());
    EventRouter::Route(GameEventCode::Shop_GoldOfferDatesChanged, GoldSalePeriod());
    Game::CheckTermsOfServiceAcceptance(vars->TosDate.value_or(""));
}

// ---------------------------------------------------------------- polling

void GameLiveConfigManager::SyncLiveConfig() {
    m_lastLiveConfigSyncTime = Clock::RealTime();
    m_request = Request(Api::SyncLiveData, kQuiet).OnSuccess(this, &GameLiveConfigManager::OnPolled);
}

void GameLiveConfigManager::OnPolled(const SyncLiveDataResponse& response) {
    if (!m_canSyncLiveConfig) {
        PollAsSoonAsAllowed();
        return Debug::LogWarning(
            "GameLiveDataManager:SyncLiveData ignoring SyncLiveDataResponse as m_canSyncLiveData is false.");
    }
    EventRouter::Route(GameEventCode::Network_ReceivedLiveConfigData, response.configVars);
    EventRouter::Route(GameEventCode::Network_ReceivedCarLiveData, response.carLiveData);
    EventRouter::Route(ClubEventCode::Network_ReceivedClubsConfig, response.clubsConfig);
}

void GameLiveConfigManager::PollAsSoonAsAllowed() {
    m_lastLiveConfigSyncTime = Clock::RealTime() - m_liveDataSyncTime;
}

void GameLiveConfigManager::SyncWhenAllowed() {
    const double elapsed = std::max(Clock::RealTime() - m_lastLiveConfigSyncTime, 0.0);
    if (m_liveDataSyncTime - elapsed <= m_minimumLiveDataSyncTime) return;
    PollAsSoonAsAllowed();
    m_lastLiveConfigSyncTime += std::max(m_minimumLiveDataSyncTime - elapsed, 0.0);
}

void GameLiveConfigManager::RenderDebugPanel() {
    if (m_request.IsWaiting()) return Gui::Label("Syncing in progress...");
    const double left = std::max(m_lastLiveConfigSyncTime + m_liveDataSyncTime - Clock::RealTime(), 0.0);
    Gui::Label(Format("Next sync in {0}s", static_cast<int>(left)));
    if (left > 0 && Gui::Button("Sync When Allowed")) PollAsSoonAsAllowed();
    if (left == 0 && !m_canSyncLiveConfig) Gui::Label("Syncing is currently paused...");
}

}  // namespace torvex::game
