/*
 * Holds the live settings, polls for newer ones and works out whether gold is on sale. A poll's
 * answer isn't stored directly: it is routed as the event that this class subscribes to, so
 * settings from any sender pass through OnReceivedLiveConfigData(). OnUpdate() moves the sale
 * periods on and starts the next poll when one is due.
 */
#include "game/base/game_live_config_manager.h"

#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/data/api/sync.h"

namespace torvex::game {

Ref<game::GameLiveConfigManager> GameManagers::LiveConfigManager() {
    return Game::Get()->Find<game::GameLiveConfigManager>();
}

Shared<game::LiveConfigVars> Game::LiveConfigVars() {
    return Exists() ? LiveConfigManager()->LiveConfigVars() : Make<game::LiveConfigVars>();
}

DESCRIBE(GameLiveConfigManager, EventSubscriber) {
    DEVELOPER_PAGE("Live Config");
    FIELDS(m_liveDataSyncTime, m_minimumLiveDataSyncTime);
}

void GameLiveConfigManager::Subscribe() {
    SubscribeTo(GameEventCode::Network_ReceivedLiveConfigData,
                &GameLiveConfigManager::OnReceivedLiveConfigData);
    m_refresh.Subscribe();
}

void GameLiveConfigManager::OnUpdate() {
    const DateTime now = Game::ServerUtcDateTime();
    // Must come before the next line, which reads the active or next period from this list.
    m_goldSalePeriods.Update(now);
    m_isGoldOnSale = GoldSalePeriod()->IsActive(now);

    // While a request is waiting no second one starts from here, even if the timer is due.
    if (m_refresh.IsDue() && !m_request.IsWaiting()) SyncLiveConfig();
}

const Shared<SalePeriod>& GameLiveConfigManager::GoldSalePeriod() const {
    return m_liveConfigVars->GoldSaleReschedulingEnabled ? m_goldSalePeriods.ActiveOrNextSalePeriod()
                                                         : m_goldSalePeriod;
}

void GameLiveConfigManager::OnReceivedLiveConfigData(const Value& payload) {
    const auto vars = payload.If<Shared<game::LiveConfigVars>>().value_or(nullptr);
    // A payload of another type, or a null one, leaves the old settings in place.
    if (!vars) return;
    m_liveConfigVars = vars;
    m_goldSalePeriods = vars->GoldSaleReschedulingEnabled
                            ? SalePeriods(vars->GoldSalePeriods.value_or(""), Game::ServerUtcDateTime())
                            : SalePeriods();
    // Both sources of the sale must be set before the events below, because GoldSalePeriod() picks
    // one of them for the payload. IsGoldOnSale() follows only at the next OnUpdate().
    m_goldSalePeriod = Make<SalePeriod>(vars->GoldOfferStartDate, vars->GoldOfferEndDate);

    EventRouter::Route(GameEventCode::Network_ReceivedFuelCost, vars->CostPerFuelInt());
    EventRouter::Route(GameEventCode::Shop_GoldOfferDatesChanged, GoldSalePeriod());
    Game::CheckTermsOfServiceAcceptance(vars->TosDate.value_or(""));
}

// ---------------------------------------------------------------- polling

void GameLiveConfigManager::SyncLiveConfig() {
    m_refresh.Restart();
    m_request = Request(Api::SyncLiveData, kQuiet).OnSuccess(this, &GameLiveConfigManager::OnPolled);
}

void GameLiveConfigManager::OnPolled(const SyncLiveDataResponse& response) {
    // The answer is dropped whole, so none of its three parts is routed, and another fetch is
    // asked for without delay.
    if (!m_refresh.IsAllowed()) {
        m_refresh.FetchIn(0);
        return Debug::LogWarning(
            "GameLiveDataManager:SyncLiveData ignoring SyncLiveDataResponse as m_canSyncLiveData is false.");
    }
    EventRouter::Route(GameEventCode::Network_ReceivedLiveConfigData, response.configVars);
    EventRouter::Route(GameEventCode::Network_ReceivedCarLiveData, response.carLiveData);
    EventRouter::Route(ClubEventCode::Network_ReceivedClubsConfig, response.clubsConfig);
}

}  // namespace torvex::game
