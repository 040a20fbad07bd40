// Keeps the backend's live settings, polls for new ones between syncs, and knows whether gold is on sale.
#pragma once

#include "game/base/refresh_timer.h"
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
    void SyncWhenAllowed() { m_refresh.FetchWhenAllowed(); }
    bool WaitingForNetworkResponse() const { return m_request.IsWaiting(); }
    bool ReceivedNetworkResponse() const { return m_request.HasSucceeded(); }

    void OnUpdate() override;
    void OnDeveloperPage() override { m_refresh.RenderDebugPanel(m_request.IsWaiting()); }

protected:
    void Subscribe() override;

private:
    void OnReceivedLiveConfigData(const Value& payload);
    void OnPolled(const SyncLiveDataResponse& response);

    Shared<game::LiveConfigVars> m_liveConfigVars = Make<game::LiveConfigVars>();
    SalePeriods m_goldSalePeriods;                             // while rescheduling is on
    Shared<SalePeriod> m_goldSalePeriod = Make<SalePeriod>();  // while it is off
    bool m_isGoldOnSale = false;

    int32_t m_liveDataSyncTime = RefreshTimer::kInterval,
            m_minimumLiveDataSyncTime = RefreshTimer::kMinimumGap;
    RefreshTimer m_refresh{m_liveDataSyncTime, m_minimumLiveDataSyncTime};
    RequestHandle m_request;
};

}  // namespace torvex::game
