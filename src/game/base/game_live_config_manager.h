// Keeps the backend's live settings, polls for new ones between syncs, and knows whether gold is on sale.
#pragma once

#include "game/base/request.h"
#include "game/data/sale_periods.h"
#include "game/data/wire/live_config.h"

namespace torvex::game {

struct SyncLiveDataResponse;

class GameLiveConfigManager : public EventSubscriber {
    REGISTERED(GameLiveConfigManager)
public:
    const Shared<game::LiveConfigVars>& LiveConfigVars() const { return m_liveConfigVars; }
    bool IsGoldOnSale() const { return m_isGoldOnSale; }
    const Shared<SalePeriod>& GoldSalePeriod() const;  // the active one, or the next

    void SyncLiveConfig();
    void SyncWhenAllowed();  // brings the next poll forward, to the minimum interval
    bool WaitingForNetworkResponse() const { return m_request.IsWaiting(); }
    bool ReceivedNetworkResponse() const { return m_request.HasSucceeded(); }

    void OnUpdate() override;
    void OnDeveloperPage() override { RenderDebugPanel(); }

protected:
    void Subscribe() override;

private:
    void OnReceivedLiveConfigData(const Value& payload);
    void OnPolled(const SyncLiveDataResponse& response);
    void PollAsSoonAsAllowed();
    void RenderDebugPanel();

    int32_t m_liveDataSyncTime = 900, m_minimumLiveDataSyncTime = 30;  // seconds between polls

    Shared<game::LiveConfigVars> m_liveConfigVars = Make<game::LiveConfigVars>();
    SalePeriods m_goldSalePeriods;                             // while rescheduling is on
    Shared<SalePeriod> m_goldSalePeriod = Make<SalePeriod>();  // while it is off
    bool m_isGoldOnSale = false;

    bool m_canSyncLiveConfig = false;     // not before the first sync, nor outside the hub
    double m_lastLiveConfigSyncTime = 0;  // real time
    RequestHandle m_request;
};

}  // namespace torvex::game
