/*
 * Turns a campaign record from the server into what the screens ask for: parsed kinds, texts in
 * the player's language and the target of the button. Kinds arrive as text, and KindOf parses them
 * anew on each call. OpenCtaTarget hands the target to support or to the web page view. Warnings
 * are filtered by the level of the VantorCampaigns instance, if there is one.
 */
#include "platform/services/campaign.h"

#include "core/enum_utils.h"
#include "core/letter_case.h"
#include "engine/uikit/localisation/texts.h"
#include "platform/device/vantor_core.h"
#include "platform/services/campaigns.h"
#include "platform/services/support.h"

namespace torvex::game {

// The quoted names are the keys of the server's JSON. A field can be renamed here, its key can't.
DESCRIBE(CampaignDetails, Record) {
    KEYS("id", id, "appId", appId, "name", name, "campaignVersion", campaignVersion, "assetUrl", assetUrl,
         "thumbnailUrl", thumbnailUrl, "intent", intent, "isTestCampaign", isTestCampaign);
    KEYS("allowReadMore", allowReadMore, "maxTitleLength", maxTitleLength, "maxMessageLength",
         maxMessageLength, "maxInterstitialTitleLength", maxInterstitialTitleLength,
         "maxInterstitialMessageLength", maxInterstitialMessageLength, "ctaType", ctaType);
    KEYS("androidStoreUrl", androidStoreUrl, "appleStoreUrl", appleStoreUrl, "androidDeeplinkUrl",
         androidDeeplinkUrl, "iOsDeeplinkUrl", iOsDeeplinkUrl, "externalUrl", externalUrl, "helpshiftID",
         helpshiftID, "scheduleType", scheduleType);
    KEYS("timeActivated", timeActivated, "deactivationTime", deactivationTime, "durationHours", durationHours,
         "timeCreated", timeCreated, "customData", customData, "messageActive", messageActive,
         "messageLocales", messageLocales);
}
DESCRIBE(Campaign, Record) {}

namespace {

// The fallback also fixes the enum type and gives the warning its name. A kind that the server
// adds later is logged and replaced, so one odd record doesn't stop the others.
template <class Enum>
Enum KindOf(const std::string& text, Enum otherwise, const char* what) {
    if (const auto kind = EnumUtils::TryParse<Enum>(text)) return *kind;
    VantorCampaignsLogging::WarningLog(Format("Unknown {0} type {1} Exception {2} has no such member", what,
                                              text, DescribeEnum(otherwise).Name()));
    return otherwise;
}

// What the keys of the player's language end in.
std::string LanguageSuffix() {
    // Maps the name of a language to the ending used in messageLocales, such as "ES_MX" to "esmx".
    // The endings are looked up literally, so they must match the server's spelling.
    static const TextMap<const char*> kSuffixes{
        {"FR", "fr"},      {"DE", "de"}, {"ES", "es"}, {"ES_MX", "esmx"}, {"IT", "it"},
        {"PT_BR", "ptbr"}, {"RU", "ru"}, {"KO", "ko"}, {"JA", "ja"},      {"ZH_TW", "zntw"},
        {"ZH_CN", "zncn"}, {"HU", "hu"}, {"NL", "nl"}, {"FI", "fi"}};
    const auto suffix = kSuffixes.find(NameOf(Languages::Chosen()));
    // English has no entry and gets its ending here, as does a language without one.
    return suffix == kSuffixes.end() ? "en" : suffix->second;
}

}  // namespace

// ---------------------------------------------------------------- what it says

Campaign::IntentType Campaign::Intent() const {
    return KindOf(m_campaignDetails->intent, IntentType::Unknown, "intent");
}
// An unknown target becomes None, which also hides the button text and makes OpenCtaTarget do
// nothing.
Campaign::CtaType Campaign::CtaTarget() const {
    return KindOf(m_campaignDetails->ctaType, CtaType::None, "cta");
}
Campaign::ScheduleType Campaign::ScheduleTarget() const {
    return KindOf(m_campaignDetails->scheduleType, ScheduleType::Continuous, "schedule");
}

// The language stands between the two parts: "readmore" and "link" in German give
// "readmoredelink", then "readmoreenlink", then an empty string. An entry with empty text counts
// as missing, so English is tried for it too.
std::string Campaign::TextFor(const std::string& before, const std::string& after) const {
    for (const std::string& language : {LanguageSuffix(), std::string("en")})
        if (const std::string* text = m_campaignDetails->messageLocales.Find(before + language + after);
            text && !text->empty())
            return *text;
    return "";
}

std::string Campaign::GetButtonText() const {
    return CtaTarget() == CtaType::None ? "" : TextFor("button", "");
}

// ---------------------------------------------------------------- where it leads

std::string Campaign::GetCtaTarget() const {
    // There is no default case, so a compiler can warn about a new kind that is not handled. Such
    // a kind would reach the last return and give an empty target.
    switch (CtaTarget()) {
        case CtaType::None: return "";
        case CtaType::Platform: return m_campaignDetails->androidStoreUrl;
        case CtaType::Deeplink: return m_campaignDetails->androidDeeplinkUrl;
        case CtaType::External: return m_campaignDetails->externalUrl;
        case CtaType::Helpshift: return m_campaignDetails->helpshiftID;
    }
    return "";
}

void Campaign::OpenCtaTarget() const {
    const CtaType target = CtaTarget();
    // A Helpshift target is the id of an article and not an address, so it must not reach OpenUrl.
    if (target == CtaType::Helpshift)
        VantorSupport::Create()->ShowFAQQuestion(GetCtaTarget());
    else if (target != CtaType::None)
        OpenUrl(GetCtaTarget());
}

void Campaign::OpenUrl(const std::string& address) const {
    if (address.empty()) return VantorCampaignsLogging::ErrorLog(LogPrefix() + "Error opening Url ");
    VantorCore::ShowWebPage(address);
}

// ---------------------------------------------------------------- pictures

void Campaign::PreLoadCreativeTexture() {
    // The callback holds a copy of the prefix and not the campaign, because the picture can arrive
    // after the campaign is gone.
    GetCreativeTexture([prefix = LogPrefix()](const Shared<Texture>& picture) {
        if (!picture) VantorCampaignsLogging::ErrorLog(prefix + "Failed to preload creative texture");
    });
}

void Campaign::PreLoadCreativeTextureThumbnail() {
    GetCreativeTextureThumbnail([prefix = LogPrefix()](const Shared<Texture>& picture) {
        if (!picture)
            VantorCampaignsLogging::ErrorLog(prefix + "Failed to preload creative texture thumbnail");
    });
}

// ---------------------------------------------------------------- log

void VantorCampaignsLogging::WarningLog(const std::string& message) {
    // Written at Debug, Info and Warning, and dropped at Error. Before the manager exists there is
    // no level to ask, so the warning is written.
    const bool isWanted =
        !VantorCampaigns::Exists() || VantorCampaigns::Get()->LogLevel() <= LogLevel::Warning;
    if (isWanted) Debug::LogWarning("[VantorCampaigns] {0}", message);
}
// Errors are written at each level, also when warnings are off.
void VantorCampaignsLogging::ErrorLog(const std::string& message) {
    Debug::LogError("[VantorCampaigns] {0}", message);
}

}  // namespace torvex::game
