#include "platform/services/campaigns.h"

#include "core/crypto.h"
#include "core/enum_utils.h"
#include "core/files.h"
#include "core/letter_case.h"
#include "core/list.h"
#include "core/stored_json.h"
#include "core/text.h"
#include "engine/store/data_folder.h"
#include "engine/uikit/localisation/texts.h"
#include "platform/analytics/services.h"

namespace torvex::game {

DESCRIBE(Campaign, Record) {
    KEYS("id", id, "name", name, "campaignVersion", campaignVersion, "assetUrl", assetUrl, "thumbnailUrl",
         thumbnailUrl, "intent", intent, "ctaType", ctaType, "isTestCampaign", isTestCampaign);
    KEYS("allowReadMore", allowReadMore, "androidStoreUrl", androidStoreUrl, "androidDeeplinkUrl",
         androidDeeplinkUrl, "externalUrl", externalUrl, "helpshiftID", helpshiftID, "timeActivated",
         timeActivated, "messageLocales", messageLocales);
}
DESCRIBE(SeenCampaign, Record) { KEYS("id", id, "version", version); }
DESCRIBE(VantorCampaigns, Component) { FIELDS(m_refreshTime); }

// ---------------------------------------------------------------- one campaign

namespace {

template <class Enum>
Enum KindOf(const std::string& text, Enum otherwise, const char* what) {
    if (const auto kind = EnumUtils::TryParse<Enum>(text)) return *kind;
    Debug::LogWarning("[VantorCampaigns] Unknown {0} type {1}", what, text);
    return otherwise;
}

// What the keys of the player's language end in.
std::string LanguageSuffix() {
    static const TextMap<const char*> kSuffixes{
        {"FR", "fr"},      {"DE", "de"}, {"ES", "es"}, {"ES_MX", "esmx"}, {"IT", "it"},
        {"PT_BR", "ptbr"}, {"RU", "ru"}, {"KO", "ko"}, {"JA", "ja"},      {"ZH_TW", "zntw"},
        {"ZH_CN", "zncn"}, {"HU", "hu"}, {"NL", "nl"}, {"FI", "fi"}};
    const auto suffix = kSuffixes.find(NameOf(Languages::Chosen()));
    return suffix == kSuffixes.end() ? "en" : suffix->second;
}

}  // namespace

Campaign::IntentType Campaign::Intent() const { return KindOf(intent, IntentType::Unknown, "intent"); }
Campaign::CtaType Campaign::CtaTarget() const { return KindOf(ctaType, CtaType::None, "cta"); }

std::string Campaign::TextFor(const std::string& before, const std::string& after) const {
    for (const std::string& language : {LanguageSuffix(), std::string("en")})
        if (const std::string* text = messageLocales.Find(before + language + after); text && !text->empty())
            return *text;
    return "";
}

std::string Campaign::GetButtonText() const {
    return CtaTarget() == CtaType::None ? "" : TextFor("button", "");
}

std::string Campaign::GetCtaTarget() const {
    switch (CtaTarget()) {
        case CtaType::None: return "";
        case CtaType::Platform: return androidStoreUrl;
        case CtaType::Deeplink: return androidDeeplinkUrl;
        case CtaType::External: return externalUrl;
        case CtaType::Helpshift: return helpshiftID;
    }
    return "";
}

// ---------------------------------------------------------------- refreshing

void VantorCampaigns::OnCreate() {
    SetInstance();
    LoadSeenCampaigns();
}

void VantorCampaigns::OnDestroy() {
    Http::Cancel(m_request);
    UnloadImages();
}

void VantorCampaigns::StartGettingCampaigns() {
    if (!m_lastFetchTime) FetchRemoteConfiguration();
    Stop(m_campaignRefreshRoutine);
    m_campaignRefreshRoutine = Start(Refresh());
}

void VantorCampaigns::ForceRefresh() {
    FetchRemoteConfiguration();
    StartGettingCampaigns();
}

double VantorCampaigns::NextRefreshTime() const {
    return m_lastFetchTime ? std::max(*m_lastFetchTime - Clock::RealTime() + m_refreshTime, 0.0)
                           : m_refreshTime;
}

Routine VantorCampaigns::Refresh() {
    m_refreshTime = std::max(m_refreshTime, 1);
    while (true) {
        co_await RealSeconds(NextRefreshTime());
        FetchRemoteConfiguration();
    }
}

void VantorCampaigns::FetchRemoteConfiguration() {
    m_lastFetchTime = Clock::RealTime();
    const auto values = AnalyticsServices::Current().remoteValues;
    values->Fetch([self = Ref(this), values](bool hasSucceeded) {
        if (!self || !hasSucceeded) return;
        values->Activate([self] {
            if (self) self->RequestCampaigns();
        });
    });
}

void VantorCampaigns::RequestCampaigns() {
    std::vector<std::string> ids;
    const auto values = AnalyticsServices::Current().remoteValues->Activated();
    if (values.Exists())
        for (const auto& [key, value] : values)
            if (key.find(k_campaignPrefix) != key.npos && value != "None") ids.push_back(value);
    if (!m_userId.empty()) ids.push_back(m_userId);
    m_campaigns.clear();
    if (ids.empty() || m_server.empty()) return;

    const std::string body =
        ToJson(JsonObject{{"campaignIds", List(std::move(ids))}, {"userAdId", userAdvertisingId}});
    HttpRequest request{m_server + k_getCampaignsEndpoint, body, {{"Content-Type", "application/json"}}};
    // "user:password" of a real campaign server.
    if (const char* login = std::getenv("TORVEX_CAMPAIGNS_LOGIN"))
        request.headers.emplace_back("Authorization", "Basic " + ToBase64(login));
    Http::Cancel(m_request);
    m_request = Http::Send(std::move(request), [self = Ref(this)](const HttpResponse& response) {
        if (self) self->OnResponse(response);
    });
}

void VantorCampaigns::OnResponse(const HttpResponse& response) {
    try {
        if (!response.IsGood()) throw Error(Format("status {0} {1}", response.status, response.error));
        List<Shared<Campaign>> campaigns;
        JsonReader reader(response.body);
        ReadStoredJson(reader, ShapeOf<List<Shared<Campaign>>>(), &campaigns);
        reader.End();
        for (const Shared<Campaign>& campaign : campaigns)
            if (campaign && !campaign->id.empty()) m_campaigns.push_back(campaign);
    } catch (const Error& error) {
        // What was seen stays known, or all news would be new again after a lost connection.
        Debug::LogWarning("[VantorCampaigns] The campaigns couldn't be fetched: {0}", error.what());
        return CampaignsUpdated(m_campaigns);
    }
    CampaignsUpdated(m_campaigns);
    std::erase_if(m_seenCampaigns, [this](const Shared<SeenCampaign>& seen) {
        return std::ranges::none_of(m_campaigns, [&](const Shared<Campaign>& one) {
            return one->id.find(seen->id) != seen->id.npos;
        });
    });
}

// ---------------------------------------------------------------- pictures

void VantorCampaigns::GetPicture(const std::string& address, PictureCallback callback) {
    if (address.empty()) return callback(nullptr);
    Picture& picture = m_pictures[address];
    if (picture.texture) return callback(picture.texture);
    picture.waiting.push_back(std::move(callback));
    if (picture.download) return;
    const bool isOnServer = address.find("://") == address.npos;
    picture.download =
        Http::Send({.url = isOnServer ? m_server + address : address, .largestAnswer = 8 << 20},
                   [self = Ref(this), address](const HttpResponse& response) {
                       if (self) self->OnPicture(address, response);
                   });
}

void VantorCampaigns::PreloadThumbnails(size_t count) {
    const Campaigns news = News();
    for (size_t i = 0; i < std::min(count, news.size()); ++i)
        GetPicture(news[i]->thumbnailUrl, [](const Shared<Texture>&) {});
}

void VantorCampaigns::OnPicture(const std::string& address, const HttpResponse& response) {
    Shared<Texture> texture;
    try {
        if (!response.IsGood()) throw Error(Format("status {0} {1}", response.status, response.error));
        texture = Make<Texture>(ReadPng(response.body));
        texture->m_repeats = false;
    } catch (const Error& error) {
        Debug::LogWarning("[VantorCampaigns] The picture {0} can't be shown: {1}", address, error.what());
    }
    const Picture arrived = std::exchange(m_pictures[address], {texture, 0, {}});
    for (const PictureCallback& callback : arrived.waiting) callback(texture);
}

void VantorCampaigns::UnloadImages() {
    for (const auto& [address, picture] : m_pictures) Http::Cancel(picture.download);
    m_pictures.clear();
}

// ---------------------------------------------------------------- what was seen

VantorCampaigns::Campaigns VantorCampaigns::News() const {
    Campaigns news = Filter(m_campaigns, [](const Shared<Campaign>& one) {
        return one->Intent() == IntentType::InboxMessage;
    });
    std::ranges::stable_sort(news, std::greater(), &Campaign::timeActivated);
    return news;
}

int VantorCampaigns::CampaignCount(IntentType intent) const {
    return static_cast<int>(std::ranges::count(m_campaigns, intent, &Campaign::Intent));
}

VantorCampaigns::Campaigns VantorCampaigns::UnseenCampaigns(IntentType intent) const {
    Campaigns unseen;
    for (const Shared<Campaign>& campaign : m_campaigns)
        if (campaign->Intent() == intent && !HasSeenCampaign(*campaign)) unseen.push_back(campaign);
    return unseen;
}

bool VantorCampaigns::HasSeenCampaign(const Campaign& campaign) const {
    return std::ranges::any_of(m_seenCampaigns, [&](const Shared<SeenCampaign>& seen) {
        return seen->id == campaign.id && seen->version >= campaign.campaignVersion;
    });
}

void VantorCampaigns::AddSeenCampaign(const std::string& id, int32_t version) {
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
    const auto text = ReadFile(DataFolder() + "/SeenCampaigns");
    if (!text || text->empty()) return;
    try {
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
    for (const Shared<SeenCampaign>& seen : m_seenCampaigns)
        entries += (entries.empty() ? "" : ",") + ToStoredJson(*seen);
    if (!ReplaceFile(DataFolder() + "/SeenCampaigns", "[" + entries + "]"))
        Debug::LogError("SeenCampaigns can't be written");
}

}  // namespace torvex::game
