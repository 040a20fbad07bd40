// The game's side of the news campaigns: when they are refreshed, and for whom.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

// Refreshing begins with the first sync, and rests while the splash screen covers the hub or a race runs.
class CampaignsManager : public EventSubscriber {
    REGISTERED(CampaignsManager)
public:
    void Init();
    bool IsRefreshing() const { return m_canSyncCampaigns; }

    void OnDeveloperPage() override;

protected:
    void Subscribe() override;

private:
    void OnNetworkSyncSucceeded();
    void SetRefreshing(bool isRefreshing);

    std::string m_appAdvertisingID;
    bool m_canSyncCampaigns = false;
};

// No link leads into the game.
class DeepLinkManager : public EventSubscriber {
    REGISTERED(DeepLinkManager)
};

}  // namespace torvex::game
