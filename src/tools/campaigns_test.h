// Tries the client of the in-game news: ./play --scene CampaignsTest. It lists the campaigns that the server has, shows
// all about the chosen one, and logs what it does.
#pragma once

#include "platform/services/campaigns.h"

namespace torvex {
class Control;
class InputField;
class Label;
class RawImage;
}  // namespace torvex

namespace torvex::game {

class CampaignListEntry : public Component {
    REGISTERED(CampaignListEntry)
public:
    void Show(const Shared<Campaign>& campaign);
    void OnClicked();

private:
    Ref<Label> m_name;
    Shared<Campaign> m_campaign;
};

class DebugListEntry : public Component {
    REGISTERED(DebugListEntry)
public:
    void SetLog(const std::string& text, bool isError);

private:
    Ref<Label> m_log;
};

// All about one campaign.
class CampaignView : public Component {
    REGISTERED(CampaignView)
public:
    void Show(const Campaign& campaign, bool isSeen);
    void SetTexture(const Shared<Texture>& picture);
    void SetThumbnailTexture(const Shared<Texture>& picture);
    void Clear();

private:
    Ref<Label> m_version, m_intent, m_scheduleType, m_ctaType, m_isTest, m_isSeen;
    Ref<Label> m_titleLocale, m_messageLocale, m_allowReadMore, m_readMoreLocale;
    Ref<Label> m_maxTitleLength, m_maxMessageLength, m_maxInterstitialTitleLength,
        m_maxInterstitialMessageLength;
    Ref<Control> m_ctaButton, m_readMoreButton;
    Ref<Label> m_ctaText, m_readMoreText;
    Ref<RawImage> m_image, m_thumbnail;
};

class CampaignsTest : public Component {
    REGISTERED(CampaignsTest)
public:
    void OnEnable() override;
    void OnDisable() override;
    void OnStart() override;

    void OnCampaignClicked(const Shared<Campaign>& campaign);
    void OnReadMoreButtonPressed();
    void OnCTAButtonPressed();

    void OnStartButtonPressed();
    void OnStopButtonPressed();
    void OnUnloadImagesButtonPressed();
    void OnLoadImagesButtonPressed();
    void OnRefreshButtonPressed();
    void OnDestroyButtonPressed();
    void OnSetUserPropertiesButtonPressed();

private:
    void SetupCampaigns();
    void OnCampaignsUpdated(const VantorCampaigns::Campaigns& campaigns);
    void ShowDevice() const;
    void Clear();
    void ShowPictures(const Shared<Campaign>& campaign);
    void LogPictures();
    void AddLog(const std::string& text, bool isError = false);
    // Logs the first text, and the second one with the reason when the action fails.
    void Run(const std::string& text, const std::string& failure,
             const std::function<void(VantorCampaigns&)>& action);

    Ref<Label> m_numberOfCampaigns;
    Ref<Node> m_listContent, m_debugContent;  // the parents of the rows
    Ref<CampaignView> m_campaignView;
    Ref<Label> m_userAdID, m_appVersion, m_operatingSystem, m_country, m_language;

    std::string m_advertisingID;
    bool m_imagesUnloaded = false;  // the pictures of a chosen campaign stay away
    Shared<Campaign> m_chosen;
    Signal<const VantorCampaigns::Campaigns&>::Token m_listener = 0;
};

// Tells the app's analytics who plays, for campaigns that aren't for everybody.
class CampaignsUserProperties : public Component {
    REGISTERED(CampaignsUserProperties)
public:
    using Properties = OrderedMap<std::string, std::string>;
    static void CampaignsLogUserUpdate(const Properties& properties);
    static std::string CampaignsFirebaseFormatUserProp(
        std::string name);  // letters, digits and _, at most 24
    static std::string CampaignsFirebaseFormatUserValue(std::string value);  // at most 36

    void OnCampaignsButtonPressed();
    void OnSubmitButtonPressed();

private:
    Ref<InputField> m_userIDInput, m_totalRunsInput;
    Ref<Label> m_results;
};

}  // namespace torvex::game
