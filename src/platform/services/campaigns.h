// In-game news. The remote values name the campaigns to show; the campaign server has their records.
#pragma once

#include "core/signal.h"
#include "engine/net/http.h"
#include "engine/render/texture.h"
#include "platform/service.h"

namespace torvex::game {

// One item of news, as the server sends it.
struct Campaign : Record {
    REGISTERED(Campaign)
public:
    NESTED_ENUM(IntentType, int32_t, InboxMessage, Interstitial, Unknown)
    NESTED_ENUM(CtaType, int32_t, None, Platform, Deeplink, External, Helpshift)  // what its button opens

    std::string id, name;
    int32_t campaignVersion = 0;  // a newer one counts as unseen again
    std::string assetUrl, thumbnailUrl;
    std::string intent, ctaType;
    bool isTestCampaign = false, allowReadMore = false;
    std::string androidStoreUrl, androidDeeplinkUrl, externalUrl, helpshiftID;
    int64_t timeActivated = 0;  // milliseconds since 1970
    Dictionary<std::string, std::string>
        messageLocales;  // "titlede", "de", "buttonde", "readmorede", "readmoredelink"

    IntentType Intent() const;
    CtaType CtaTarget() const;
    // In the player's language, or else in English.
    std::string GetTitle() const { return TextFor("title", ""); }
    std::string GetMessage() const { return TextFor("", ""); }
    std::string GetButtonText() const;  // empty without a target
    std::string GetReadMoreText() const { return allowReadMore ? TextFor("readmore", "") : ""; }
    std::string GetReadMoreLink() const { return allowReadMore ? TextFor("readmore", "link") : ""; }
    std::string GetCtaTarget() const;  // an address, or the id of a support article

private:
    std::string TextFor(const std::string& before, const std::string& after) const;
};

struct SeenCampaign : Record {
    REGISTERED(SeenCampaign)
public:
    std::string id;
    int32_t version = 0;
};

class VantorCampaigns : public VantorSingleton<VantorCampaigns> {
    REGISTERED(VantorCampaigns)
public:
    using IntentType = Campaign::IntentType;
    using Campaigns = std::vector<Shared<Campaign>>;

    static constexpr const char *k_getCampaignsEndpoint = "campaigns/v1/getCampaignsById",
                                *k_campaignPrefix = "VPCampaign";  // of the remote values that name one

    // ---- refreshing; only the first start fetches at once
    void StartGettingCampaigns();
    void StopGettingCampaigns() { Stop(m_campaignRefreshRoutine); }
    void ForceRefresh();
    double NextRefreshTime() const;  // seconds
    void SetServer(const std::string& address) { m_server = address; }
    void SetUserId(const std::string& userId) { m_userId = userId; }
    std::string userAdvertisingId;

    // ---- what there is
    const Campaigns& AllCampaigns() const { return m_campaigns; }
    Campaigns News() const;  // for the inbox, the latest first
    int CampaignCount(IntentType intent) const;
    bool HasAnyCampaigns() const { return CampaignCount(IntentType::InboxMessage) > 0; }
    Campaigns UnseenCampaigns(IntentType intent) const;
    bool HasUnseenCampaigns(IntentType intent) const { return !UnseenCampaigns(intent).empty(); }
    bool HasSeenCampaign(const Campaign& campaign) const;
    void AddSeenCampaign(const std::string& id, int32_t version);
    Signal<const Campaigns&> CampaignsUpdated;  // after each response

    // ---- pictures, by their address; one without a server's name is on the campaign server
    using PictureCallback = std::function<void(const Shared<Texture>& picture)>;
    // At once when it is here. None after a failure, or without an address.
    void GetPicture(const std::string& address, PictureCallback callback);
    void PreloadThumbnails(size_t count);  // of the latest news
    void UnloadImages();

    void OnCreate() override;
    void OnDestroy() override;

private:
    Routine Refresh();
    void FetchRemoteConfiguration();
    void RequestCampaigns();
    void OnResponse(const HttpResponse& response);
    void OnPicture(const std::string& address, const HttpResponse& response);
    void LoadSeenCampaigns();
    void SaveSeenCampaigns() const;

    int32_t m_refreshTime = 3600;  // seconds
    std::string m_server, m_userId;
    Campaigns m_campaigns;
    std::vector<Shared<SeenCampaign>> m_seenCampaigns;
    RoutineHandle m_campaignRefreshRoutine;
    std::optional<double> m_lastFetchTime;  // real time
    Http::Ticket m_request = 0;

    struct Picture {
        Shared<Texture> texture;
        Http::Ticket download = 0;
        std::vector<PictureCallback> waiting;
    };
    std::map<std::string, Picture> m_pictures;
};

}  // namespace torvex::game
