// One item of in-game news, as the campaign server sends it and as the screens show it.
#pragma once

#include "platform/services/remote_picture.h"

namespace torvex::game {

struct CampaignDetails : Record {
    REGISTERED(CampaignDetails)
public:
    std::string id, appId, name;
    int32_t campaignVersion = 0;  // a newer one counts as unseen again
    std::string assetUrl, thumbnailUrl;
    std::string intent, ctaType, scheduleType;
    bool isTestCampaign = false, allowReadMore = false, messageActive = false;
    // The server's limits. It has kept them, so nothing here cuts.
    int32_t maxTitleLength = 0, maxMessageLength = 0, maxInterstitialTitleLength = 0,
            maxInterstitialMessageLength = 0;
    std::string androidStoreUrl, appleStoreUrl, androidDeeplinkUrl, iOsDeeplinkUrl, externalUrl, helpshiftID;
    int64_t timeActivated = 0, deactivationTime = 0, timeCreated = 0;  // milliseconds since 1970
    int32_t durationHours = 0;
    std::string customData;  // JSON for the game
    Dictionary<std::string, std::string>
        messageLocales;  // "titlede", "de", "buttonde", "readmorede", "readmoredelink"
};

class Campaign : public Record {
    REGISTERED(Campaign)
public:
    NESTED_ENUM(IntentType, int32_t, InboxMessage, Interstitial, Unknown)
    NESTED_ENUM(CtaType, int32_t, None, Platform, Deeplink, External, Helpshift)  // what its button opens
    NESTED_ENUM(ScheduleType, int32_t, Broadcast, Continuous, Schedule)
    using PictureCallback = RemotePicture::Callback;

    void SetCampaignData(const Shared<CampaignDetails>& details) { m_campaignDetails = details; }
    const std::string& Id() const { return m_campaignDetails->id; }
    const std::string& Name() const { return m_campaignDetails->name; }
    int32_t Version() const { return m_campaignDetails->campaignVersion; }
    int64_t TimeActivated() const { return m_campaignDetails->timeActivated; }
    bool IsTest() const { return m_campaignDetails->isTestCampaign; }
    bool AllowReadMore() const { return m_campaignDetails->allowReadMore; }
    int32_t MaxTitleLength() const { return m_campaignDetails->maxTitleLength; }
    int32_t MaxMessageLength() const { return m_campaignDetails->maxMessageLength; }
    int32_t MaxInterstitialTitleLength() const { return m_campaignDetails->maxInterstitialTitleLength; }
    int32_t MaxInterstitialMessageLength() const { return m_campaignDetails->maxInterstitialMessageLength; }

    // A text without a meaning is logged and gives Unknown, None and Continuous.
    IntentType Intent() const;
    CtaType CtaTarget() const;
    ScheduleType ScheduleTarget() const;

    // In the player's language, or else in English.
    std::string GetTitle() const { return TextFor("title", ""); }
    std::string GetMessage() const { return TextFor("", ""); }
    std::string GetButtonText() const;  // empty without a target
    std::string GetReadMoreText() const { return AllowReadMore() ? TextFor("readmore", "") : ""; }
    std::string GetReadMoreLink() const { return AllowReadMore() ? TextFor("readmore", "link") : ""; }

    std::string GetCtaTarget() const;  // an address, or the id of a support article
    void OpenCtaTarget() const;
    void OpenUrl(const std::string& address) const;

    // The default value without data. Throws JsonError for data of another kind.
    template <class T>
    Shared<T> GetCustomData() const {
        return GetCustomDataAsString().empty() ? Make<T>() : ParseJson<T>(GetCustomDataAsString());
    }
    const std::string& GetCustomDataAsString() const { return m_campaignDetails->customData; }

    // ---- its two pictures; see RemotePicture
    RemotePicture::Token GetCreativeTexture(PictureCallback callback) {
        return m_creativeTexture.Get(m_campaignDetails->assetUrl, "CampaignImage_" + Id(),
                                     std::move(callback));
    }
    RemotePicture::Token GetCreativeTextureThumbnail(PictureCallback callback) {
        return m_creativeTextureThumbnail.Get(m_campaignDetails->thumbnailUrl, "CampaignThumb_" + Id(),
                                              std::move(callback));
    }
    void RemoveCreativeTextureCallback(RemotePicture::Token token) {
        m_creativeTexture.RemoveCallback(token);
    }
    void RemoveCreativeTextureThumbnailCallback(RemotePicture::Token token) {
        m_creativeTextureThumbnail.RemoveCallback(token);
    }
    void PreLoadCreativeTexture();
    void PreLoadCreativeTextureThumbnail();
    bool IsCreativeTextureLoaded() const { return m_creativeTexture.IsLoaded(); }
    bool IsCreativeTextureThumbnailLoaded() const { return m_creativeTextureThumbnail.IsLoaded(); }
    void UnloadCreativeTexture() { m_creativeTexture.Unload(); }
    void UnloadCreativeThumbnailTexture() { m_creativeTextureThumbnail.Unload(); }

private:
    std::string TextFor(const std::string& before, const std::string& after) const;
    std::string LogPrefix() const { return "[" + Name() + "] "; }

    Shared<CampaignDetails> m_campaignDetails = Make<CampaignDetails>();
    RemotePicture m_creativeTexture, m_creativeTextureThumbnail;
};

// Warnings and errors about campaigns; less is never written.
struct VantorCampaignsLogging {
    NESTED_ENUM(LogLevel, int32_t, Debug, Info, Warning, Error)
    static void WarningLog(const std::string& message);
    static void ErrorLog(const std::string& message);
};

}  // namespace torvex::game
