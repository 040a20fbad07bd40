/*
 * Keeps the list of campaigns up to date and remembers which ones the player has seen. A round
 * goes from FetchRemoteConfiguration, which fetches and activates the remote values, to
 * RequestCampaigns, which posts the ids found there, and ends in OnResponse, which fills
 * m_campaigns and signals CampaignsUpdated. Refresh starts the next round when the time since
 * m_lastFetchTime is up. When m_campaigns holds no value, the list was destroyed, and starts,
 * requests and responses return at once.
 */
#include "platform/services/campaigns.h"

#include "core/files.h"
#include "core/list.h"
#include "engine/store/data_folder.h"
#include "platform/analytics/services.h"
#include "platform/user_details.h"

namespace torvex::game {
namespace {

struct CampaignRequest : Record {
    REGISTERED(CampaignRequest)
public:
    std::vector<std::string> campaignIds;
    std::string userAdId;
};

std::string SeenFile() { return DataFolder() + "/SeenCampaigns"; }

}  // namespace

DESCRIBE(CampaignRequest, Record) { KEYS("campaignIds", campaignIds, "userAdId", userAdId); }
DESCRIBE(SeenCampaign, Record) { KEYS("id", id, "version", version); }
DESCRIBE(VantorCampaigns, Component) { FIELDS(m_refreshTime, m_loadCreativeImagesOnCreation, m_logLevel); }

// ---------------------------------------------------------------- refreshing

void VantorCampaigns::OnCreate() {
    SetInstance();
    const Ref<UserDetails> userDetails = GetNode()->Add<UserDetails>();
    // An id that is known already is taken now; the signal below brings later changes.
    if (userDetails->HasUserId()) SetUserId(userDetails->UserId());
    userDetails->OnUserIdUpdated.Add(this, &VantorCampaigns::SetUserId);
    LoadSeenCampaigns();
}

void VantorCampaigns::StartGettingCampaigns() {
    if (!m_campaigns) return;
    // Refresh waits a full interval first, so the first start must fetch by itself. A later start
    // keeps to the running interval.
    if (!m_lastFetchTime) FetchRemoteConfiguration();
    // Stopped before it is started again, or two loops would fetch side by side.
    Stop(m_campaignRefreshRoutine);
    m_campaignRefreshRoutine = Start(Refresh());
}

void VantorCampaigns::StopGettingCampaigns(bool unloadImages) {
    Stop(m_campaignRefreshRoutine);
    if (unloadImages) UnloadImages();
}

void VantorCampaigns::ForceRefresh() {
    // This sets m_lastFetchTime, so the start that follows doesn't fetch a second time.
    FetchRemoteConfiguration();
    StartGettingCampaigns();
}

double VantorCampaigns::NextRefreshTime() const {
    // Last fetch at 100 s, now 400 s and an interval of 3600 s leave 3300 s. An overdue fetch
    // gives 0 and not a negative time.
    return m_lastFetchTime ? std::max(*m_lastFetchTime - Clock::RealTime() + m_refreshTime, 0.0)
                           : m_refreshTime;
}

Routine VantorCampaigns::Refresh() {
    // With an interval of 0 the wait below would be over at once, and the loop would fetch without
    // a pause.
    m_refreshTime = std::max(m_refreshTime, 1);
    while (true) {
        co_await Until([this] { return NextRefreshTime() <= 0; });
        FetchRemoteConfiguration();
    }
}

void VantorCampaigns::FetchRemoteConfiguration() {
    // Set before the answer comes, so the interval counts from the attempt and Refresh doesn't
    // fire again meanwhile.
    m_lastFetchTime = Clock::RealTime();
    const auto values = AnalyticsServices::Current().remoteValues;
    values->Fetch([self = Ref(this), values](bool hasSucceeded) {
        // The component can be gone when an answer arrives, so both callbacks check it. If the
        // fetch fails, the current list stays and the next try comes after the full interval.
        if (!self || !hasSucceeded) return;
        values->Activate([self] {
            if (self) self->RequestCampaigns();
        });
    });
}

void VantorCampaigns::SetServer(const std::string& address) {
    m_server = address;
    // Drops one closing slash, so "host/" becomes "host".
    if (m_server.ends_with('/')) m_server.pop_back();
}

std::string VantorCampaigns::GetAuthUser() const {
    const char* login = std::getenv("TORVEX_CAMPAIGNS_LOGIN");
    // getenv gives null for a variable that isn't set, and a string must not be built from null.
    return login ? login : "";
}

void VantorCampaigns::RequestCampaigns() {
    if (!m_campaigns) return;
    const auto request = Make<CampaignRequest>();
    request->userAdId = userAdvertisingId;
    const auto values = AnalyticsServices::Current().remoteValues->Activated();
    if (values.Exists())
        for (const auto& [key, value] : values)
            if (key.find(k_campaignPrefix) != key.npos && value != "None")
                request->campaignIds.push_back(value);
    // The player's own id is sent as a campaign id as well, so a request can go out without any
    // remote value naming a campaign.
    if (!m_userId.empty()) request->campaignIds.push_back(m_userId);
    // Cleared before the request, so the list is empty until the response, and stays empty when
    // there is nothing to ask for or no server.
    m_campaigns->clear();
    if (request->campaignIds.empty() || m_server.empty()) return;

    Post<List<Shared<CampaignDetails>>>(
        request, k_getCampaignsEndpoint,
        [self = Ref(this)](bool hasSucceeded, const List<Shared<CampaignDetails>>& details) {
            self->OnResponse(hasSucceeded, details);
        });
}

void VantorCampaigns::OnResponse(bool hasSucceeded, const List<Shared<CampaignDetails>>& details) {
    constexpr double kSecondsUntilNextTry = 30;
    // The list can be destroyed while the request is under way.
    if (!m_campaigns) return;
    // Puts the last fetch so far back that 30 s remain. At 5000 s with an interval of 3600 s it
    // becomes 1430, and NextRefreshTime gives 1430 - 5000 + 3600 = 30.
    if (!hasSucceeded) m_lastFetchTime = Clock::RealTime() + kSecondsUntilNextTry - m_refreshTime;
    const bool hasCampaigns = hasSucceeded && details.Exists();
    if (hasCampaigns)
        for (const Shared<CampaignDetails>& one : details) {
            if (!one || one->id.empty()) continue;
            m_campaigns->push_back(Make<Campaign>());
            m_campaigns->back()->SetCampaignData(one);
        }
    if (m_loadCreativeImagesOnCreation) LoadImages();
    // Signalled after a failure too, then with the list that RequestCampaigns emptied.
    CampaignsUpdated(*m_campaigns);
    // Without an answer, what was seen stays known: or all news would be new again after a lost connection.
    if (!hasCampaigns) return;
    // Drops what was seen of campaigns that are no longer sent, so the records don't pile up. The
    // file gets the shorter list at the next save.
    std::erase_if(m_seenCampaigns, [this](const Shared<SeenCampaign>& seen) {
        return std::ranges::none_of(*m_campaigns, [&](const Shared<Campaign>& one) {
            return one->Id().find(seen->id) != seen->id.npos;
        });
    });
}

// ---------------------------------------------------------------- what there is

const VantorCampaigns::Campaigns& VantorCampaigns::AllCampaigns() const {
    // Gives callers a valid reference after DestroyCampaigns too.
    static const Campaigns none;
    return m_campaigns ? *m_campaigns : none;
}

VantorCampaigns::Campaigns VantorCampaigns::News() const {
    Campaigns news = AllCampaigns();
    // Sorts a copy; campaigns activated at the same moment keep the server's order.
    std::ranges::stable_sort(news, std::greater(), &Campaign::TimeActivated);
    return news;
}

Shared<Campaign> VantorCampaigns::NextInterstitial() const {
    const Campaigns unread = UnseenCampaigns(IntentType::Interstitial);
    return unread.empty() || !HasAnyCampaigns() ? nullptr : unread.front();
}

int VantorCampaigns::CampaignCount(IntentType intent) const {
    return static_cast<int>(std::ranges::count(AllCampaigns(), intent, &Campaign::Intent));
}

void VantorCampaigns::DestroyCampaigns() {
    if (!HasAnyCampaigns()) return;
    // Must come before the reset, because UnloadImages finds no campaigns afterwards.
    UnloadImages();
    m_campaigns.reset();
}

void VantorCampaigns::LoadImages() {
    if (!HasAnyCampaigns()) return;
    // Walks a copy, so a change of the list during a request for a picture can't break the loop.
    // The empty callbacks are there because only the loading matters.
    for (const Shared<Campaign>& campaign : Campaigns(AllCampaigns())) {
        if (!campaign->IsCreativeTextureLoaded()) campaign->GetCreativeTexture([](const auto&) {});
        if (!campaign->IsCreativeTextureThumbnailLoaded())
            campaign->GetCreativeTextureThumbnail([](const auto&) {});
    }
}

void VantorCampaigns::UnloadImages(bool mainPictures, bool thumbnails) {
    if (!HasAnyCampaigns()) return;
    for (const Shared<Campaign>& campaign : AllCampaigns()) {
        if (mainPictures) campaign->UnloadCreativeTexture();
        if (thumbnails) campaign->UnloadCreativeThumbnailTexture();
    }
}

// ---------------------------------------------------------------- what was seen

VantorCampaigns::Campaigns VantorCampaigns::UnseenCampaigns(IntentType intent) const {
    return Filter(AllCampaigns(), [&](const Shared<Campaign>& campaign) {
        return campaign->Intent() == intent && !HasSeenCampaign(*campaign);
    });
}

bool VantorCampaigns::HasSeenCampaign(const Campaign& campaign) const {
    return std::ranges::any_of(m_seenCampaigns, [&](const Shared<SeenCampaign>& seen) {
        // Having seen version 3 covers 2 and 3, but version 4 counts as new.
        return seen->id == campaign.Id() && seen->version >= campaign.Version();
    });
}

void VantorCampaigns::AddSeenCampaign(const std::string& id, int32_t version) {
    // Compares the exact version, so a newer one is added beside the older record of the same id.
    const bool isKnown = std::ranges::any_of(
        m_seenCampaigns, [&](const auto& seen) { return seen->id == id && seen->version == version; });
    if (!isKnown) {
        const auto seen = Make<SeenCampaign>();
        seen->id = id;
        seen->version = version;
        m_seenCampaigns.push_back(seen);
    }
    SaveSeenCampaigns();
}

void VantorCampaigns::LoadSeenCampaigns() {
    const auto text = ReadFile(SeenFile());
    // The first run has no file yet, so one with an empty list is written.
    if (!text) return SaveSeenCampaigns();
    if (text->empty()) return;
    try {
        // Parsed into a list of its own, so text that can't be read leaves m_seenCampaigns as it
        // was.
        List<Shared<SeenCampaign>> seen;
        JsonReader reader(*text);
        ReadStoredJson(reader, ShapeOf<List<Shared<SeenCampaign>>>(), &seen);
        for (const Shared<SeenCampaign>& one : seen)
            if (one && !one->id.empty()) m_seenCampaigns.push_back(one);
    } catch (const Error& error) {
        Debug::LogError("SeenCampaigns can't be read: {0}. All news counts as new.", error.what());
    }
}

void VantorCampaigns::SaveSeenCampaigns() const {
    std::string entries;
    // The array is put together by hand from one JSON text per record; without records it is "[]".
    for (const Shared<SeenCampaign>& seen : m_seenCampaigns)
        entries += (entries.empty() ? "" : ",") + ToStoredJson(*seen);
    if (!ReplaceFile(SeenFile(), "[" + entries + "]")) Debug::LogError("SeenCampaigns can't be written");
}

}  // namespace torvex::game
