// In-game news. The remote values name the campaigns to show; the campaign server has their records.
#pragma once

#include "core/signal.h"
#include "platform/services/campaign.h"
#include "platform/services/vantor_server.h"

namespace torvex::game {

struct SeenCampaign : Record {
    REGISTERED(SeenCampaign)
public:
    std::string id;
    int32_t version = 0;
};

class VantorCampaigns : public VantorServer<VantorCampaigns> {
    REGISTERED(VantorCampaigns)
public:
    using IntentType = Campaign::IntentType;
    using Campaigns = std::vector<Shared<Campaign>>;

    static constexpr const char *k_getCampaignsEndpoint = "campaigns/v1/getCampaignsById",
                                *k_campaignPrefix = "VPCampaign";  // of the remote values that name one

    // ---- refreshing; only the first start fetches at once
    void StartGettingCampaigns();
    void StopGettingCampaigns(bool unloadImages = false);
    void ForceRefresh();
    bool GetCoroutineStatus() const { return m_campaignRefreshRoutine.IsRunning(); }
    double NextRefreshTime() const;  // seconds
    void SetServer(const std::string& address);
    void SetUserId(const std::string& userId) { m_userId = userId; }
    std::string userAdvertisingId;

    // ---- what there is; nothing more in this run after DestroyCampaigns
    const Campaigns& AllCampaigns() const;
    Campaigns News() const;  // all of them, the latest first
    // An unread one that opens by itself, if there is any; none without news to show beside it.
    Shared<Campaign> NextInterstitial() const;
    int CampaignCount(IntentType intent) const;
    bool HasAnyCampaigns() const { return CampaignCount(IntentType::InboxMessage) > 0; }
    void DestroyCampaigns();
    bool HasCampaignList() const { return m_campaigns.has_value(); }
    Signal<const Campaigns&> CampaignsUpdated;  // after each response

    // ---- what the player has seen
    Campaigns UnseenCampaigns(IntentType intent) const;
    bool HasUnseenCampaigns(IntentType intent) const { return !UnseenCampaigns(intent).empty(); }
    bool HasSeenCampaign(const Campaign& campaign) const;
    void AddSeenCampaign(const std::string& id, int32_t version);

    // ---- pictures of all campaigns, while there is any for the inbox
    void LoadImages();
    void UnloadImages(bool mainPictures = true, bool thumbnails = true);

    VantorCampaignsLogging::LogLevel LogLevel() const { return m_logLevel; }
    std::string GetProductionServerBaseAddress() const override { return m_server; }
    std::string GetAuthUser() const override;  // that of TORVEX_CAMPAIGNS_LOGIN

    void OnCreate() override;

private:
    Routine Refresh();
    void FetchRemoteConfiguration();
    void RequestCampaigns();
    void OnResponse(bool hasSucceeded, const List<Shared<CampaignDetails>>& details);
    void LoadSeenCampaigns();
    void SaveSeenCampaigns() const;

    int32_t m_refreshTime = 3600;  // seconds
    bool m_loadCreativeImagesOnCreation = false;
    VantorCampaignsLogging::LogLevel m_logLevel = VantorCampaignsLogging::LogLevel::Info;
    std::string m_server, m_userId;
    std::optional<Campaigns> m_campaigns = Campaigns();
    std::vector<Shared<SeenCampaign>> m_seenCampaigns;
    RoutineHandle m_campaignRefreshRoutine;
    std::optional<double> m_lastFetchTime;  // real time
};

}  // namespace torvex::game
