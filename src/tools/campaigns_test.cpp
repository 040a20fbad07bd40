/*
 * Drives the campaign client by hand and shows what comes of it. Updates from the client refill
 * the list; a click on a row makes its campaign the chosen one, fills the view and asks for the
 * pictures, which arrive later. The buttons run their actions through Run, which logs them and
 * catches failures. A second screen sends user properties to the app's analytics. The chosen
 * campaign is the state that ties it together: late pictures are checked against it, and the
 * read-more and CTA buttons act on it.
 */
#include "tools/campaigns_test.h"

#include "core/text.h"
#include "engine/app/main_thread.h"
#include "engine/uikit/control.h"
#include "engine/uikit/input_field.h"
#include "platform/analytics/services.h"
#include "platform/backend/local_backend.h"
#include "platform/device/device.h"
#include "platform/device/vantor_core.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(CampaignListEntry, Component) {
    FIELDS(m_name);
    OPERATIONS(OnClicked);
}
DESCRIBE(DebugListEntry, Component) { FIELDS(m_log); }
DESCRIBE(CampaignView, Component) {
    FIELDS(m_version, m_intent, m_scheduleType, m_ctaType, m_isTest, m_isSeen, m_titleLocale, m_messageLocale,
           m_allowReadMore, m_readMoreLocale, m_maxTitleLength, m_maxMessageLength);
    FIELDS(m_maxInterstitialTitleLength, m_maxInterstitialMessageLength, m_ctaButton, m_readMoreButton,
           m_ctaText, m_readMoreText, m_image, m_thumbnail);
}
DESCRIBE(CampaignsTest, Component) {
    FIELDS(m_numberOfCampaigns, m_listContent, m_debugContent, m_campaignView, m_userAdID, m_appVersion,
           m_operatingSystem, m_country, m_language);
    OPERATIONS(OnStartButtonPressed, OnStopButtonPressed, OnUnloadImagesButtonPressed,
               OnLoadImagesButtonPressed, OnRefreshButtonPressed, OnDestroyButtonPressed,
               OnSetUserPropertiesButtonPressed);
    OPERATIONS(OnReadMoreButtonPressed, OnCTAButtonPressed);
}
DESCRIBE(CampaignsUserProperties, Component) {
    FIELDS(m_userIDInput, m_totalRunsInput, m_results);
    OPERATIONS(OnCampaignsButtonPressed, OnSubmitButtonPressed);
}

// ---------------------------------------------------------------- rows

void CampaignListEntry::Show(const Shared<Campaign>& campaign) {
    m_campaign = campaign;
    SetText(m_name, campaign->Name());
}

// The row finds the screen through its parents, so the list has to stand below a CampaignsTest
// node.
void CampaignListEntry::OnClicked() { FindInParents<CampaignsTest>()->OnCampaignClicked(m_campaign); }

void DebugListEntry::SetLog(const std::string& text, bool isError) {
    SetText(m_log, text);
    // The tint is never set back, which is enough because AddLog makes a new row for each text.
    if (isError) SetTint(m_log, {1, 0, 0});
}

// ---------------------------------------------------------------- the chosen campaign

void CampaignView::Show(const Campaign& campaign, bool isSeen) {
    // One helper for numbers, flags, enums and texts: Format turns each of them into the label's
    // text.
    const auto show = [](const Ref<Label>& label, const auto& value) {
        SetText(label, Format("{0}", value));
    };
    show(m_version, campaign.Version());
    show(m_intent, campaign.Intent());
    show(m_ctaType, campaign.CtaTarget());
    show(m_scheduleType, campaign.ScheduleTarget());
    show(m_isTest, campaign.IsTest());
    show(m_isSeen, isSeen);
    show(m_titleLocale, campaign.GetTitle());
    show(m_messageLocale, campaign.GetMessage());
    show(m_maxTitleLength, campaign.MaxTitleLength());
    show(m_maxMessageLength, campaign.MaxMessageLength());
    show(m_maxInterstitialTitleLength, campaign.MaxInterstitialTitleLength());
    show(m_maxInterstitialMessageLength, campaign.MaxInterstitialMessageLength());

    const bool hasReadMore = campaign.AllowReadMore();
    show(m_allowReadMore, hasReadMore);
    SetText(m_readMoreLocale, hasReadMore ? campaign.GetReadMoreText() : "-");
    SetText(m_readMoreText, hasReadMore ? "Read more" : "Disabled");
    // The button is locked together with its text, so a campaign without a longer text can't be
    // asked for its link from here.
    SetInteractable(m_readMoreButton, hasReadMore);

    const bool hasTarget = campaign.CtaTarget() != Campaign::CtaType::None;
    SetText(m_ctaText, hasTarget ? campaign.GetButtonText() : "Disabled");
    SetInteractable(m_ctaButton, hasTarget);
}

// Empties only some of the labels, as Show rewrites them all. Both buttons are locked because
// their handlers use the chosen campaign, and after CampaignsTest::Clear there is none.
void CampaignView::Clear() {
    SetText(m_version, "0");
    for (const Ref<Label>& label : {m_titleLocale, m_messageLocale, m_ctaText}) SetText(label, "");
    SetInteractable(m_ctaButton, false);
    SetInteractable(m_readMoreButton, false);
    SetTexture(nullptr);
    SetThumbnailTexture(nullptr);
}

void CampaignView::SetTexture(const Shared<Texture>& picture) {
    m_image->SetTexture(picture);
    // A null picture hides the image; Clear and a failed fetch both rely on this.
    SetVisible(m_image, picture != nullptr);
}
void CampaignView::SetThumbnailTexture(const Shared<Texture>& picture) {
    m_thumbnail->SetTexture(picture);
    SetVisible(m_thumbnail, picture != nullptr);
}

// ---------------------------------------------------------------- start

void CampaignsTest::OnEnable() {
    // Create comes first, since OnStart and the handlers after it reach the client through Get.
    VantorCampaigns& campaigns = *VantorCampaigns::Create();
    campaigns.SetServer(LocalBackend::Address());
    m_listener = campaigns.CampaignsUpdated.Add(
        [this](const VantorCampaigns::Campaigns& updated) { OnCampaignsUpdated(updated); });
    AddLog("Campaign Test Scene Enabled");
}

void CampaignsTest::OnDisable() {
    // The listener holds a bare this, so it must be taken off before the component goes. If the
    // client is gone already, there is nothing to take it from.
    if (VantorCampaigns::Exists()) VantorCampaigns::Get()->CampaignsUpdated.Remove(m_listener);
}

void CampaignsTest::OnStart() {
    AddLog("Campaign Test Scene Started");
    // Read before ShowDevice, which shows it, and kept for the start button, which gives it to the
    // client again.
    m_advertisingID = VantorCore::AdvertisingIdentifier();
    VantorCampaigns::Get()->SetUserId(m_advertisingID);
    AddLog("Campaigns Advertising ID from Application: " + m_advertisingID);
    ShowDevice();
    m_campaignView->Clear();
    AddLog("Doing FireBase dependency check");
    // The result of the check isn't looked at: the setup follows either way. It is posted to the
    // main thread because it touches the screen, and the Ref is tested there, in case the scene
    // has been left in the meantime.
    FirebaseCheckAndFixDependencies::StartDependencyCheck([self = Ref(this)](bool) {
        MainThread::Post([self] {
            if (self) self->SetupCampaigns();
        });
    });
}

void CampaignsTest::ShowDevice() const {
    const DeviceFacts& device = Device::Facts();
    SetText(m_userAdID, m_advertisingID);
    SetText(m_appVersion, VantorCore::GetBundleVersion());
    SetText(m_operatingSystem, device.operatingSystem);
    SetText(m_country, device.country);
    SetText(m_language, VantorCore::GetSystemLanguageString());
}

void CampaignsTest::SetupCampaigns() {
    AddLog("Creating Vantor Campaigns");
    // Campaigns that the client had before this screen began to listen raised no signal here, so
    // the handler is called directly for them.
    if (VantorCampaigns::Get()->HasAnyCampaigns()) OnCampaignsUpdated(VantorCampaigns::Get()->AllCampaigns());
}

// ---------------------------------------------------------------- campaigns

void CampaignsTest::OnCampaignsUpdated(const VantorCampaigns::Campaigns& campaigns) {
    AddLog("Campaigns Updated");
    Clear();
    // This counts inbox messages only, while the list below gets a row for each campaign in the
    // update. With three campaigns of which two are inbox messages, the label can say 2 above
    // three rows.
    SetText(m_numberOfCampaigns,
            std::to_string(VantorCampaigns::Get()->CampaignCount(Campaign::IntentType::InboxMessage)));
    FillRows<CampaignListEntry>(m_listContent, "CampaignListEntry", campaigns,
                                [this](CampaignListEntry& row, const Shared<Campaign>& campaign) {
                                    row.Show(campaign);
                                    AddLog("Campaign added to list: " + campaign->Name());
                                });
}

void CampaignsTest::Clear() {
    AddLog("Clearing campaign list and view");
    // Dropping the choice also turns away pictures still on their way, because ShowPictures
    // compares them with it.
    m_chosen = nullptr;
    m_campaignView->Clear();
    // Rows are switched off, not destroyed, and stay children of the list.
    for (const Ref<Node>& row : m_listContent->Children()) row->SetActive(false);
}

void CampaignsTest::OnCampaignClicked(const Shared<Campaign>& campaign) {
    AddLog("Campaign Clicked: " + campaign->Name());
    // Must be set before ShowPictures, whose callbacks accept a picture only for the chosen
    // campaign.
    m_chosen = campaign;
    VantorCampaigns& client = *VantorCampaigns::Get();
    // Clearing first takes away the pictures of the campaign shown before; Show itself sets only
    // labels and buttons.
    m_campaignView->Clear();
    m_campaignView->Show(*campaign, client.HasSeenCampaign(*campaign));
    AddLog(campaign->AllowReadMore() ? "Read More URL: " + campaign->GetReadMoreLink()
                                     : "No Read More for campaign");
    AddLog(campaign->CtaTarget() != Campaign::CtaType::None ? "CTA Target: " + campaign->GetCtaTarget()
                                                            : "No CTA for campaign");
    if (!m_imagesUnloaded) ShowPictures(campaign);
    AddLog("Marking campaign as seen: " + campaign->Name());
    // Marked after the view was filled, so the seen label tells the state before this click. A
    // campaign opened for the first time is shown as not seen.
    client.AddSeenCampaign(campaign->Id(), campaign->Version());
}

// The campaign keeps the callbacks until they are answered, so they must not keep it.
void CampaignsTest::ShowPictures(const Shared<Campaign>& campaign) {
    // Only compared, never dereferenced, so it doesn't matter whether the campaign still lives. If
    // A is clicked and then B, a picture of A that arrives now finds B chosen and is dropped.
    const Campaign* const asked = campaign.Get();
    campaign->GetCreativeTexture([self = Ref(this), asked](const Shared<Texture>& picture) {
        if (!self || self->m_chosen.Get() != asked) return;
        // Null means that the fetch failed. It is passed on as well, which hides the image.
        self->AddLog(picture ? "Setting Primary Image" : "Failed to fetch primary image :(");
        self->m_campaignView->SetTexture(picture);
    });
    campaign->GetCreativeTextureThumbnail([self = Ref(this), asked](const Shared<Texture>& picture) {
        if (!self || self->m_chosen.Get() != asked) return;
        self->AddLog(picture ? "Setting Thumbnail" : "Failed to fetch thumbnail :(");
        self->m_campaignView->SetThumbnailTexture(picture);
    });
}

// The link for the log is read before Run enters its try block, so a campaign must be chosen by
// then. The view keeps the button locked while it is empty.
void CampaignsTest::OnReadMoreButtonPressed() {
    Run("Read More URL: " + m_chosen->GetReadMoreLink(), "Error calling Read More URL: ",
        [this](VantorCampaigns&) { m_chosen->OpenUrl(m_chosen->GetReadMoreLink()); });
}

// As with the link above, the target's name is read outside the try block. Show unlocks this
// button only for a target other than None.
void CampaignsTest::OnCTAButtonPressed() {
    Run("Target URL: " + NameOf(m_chosen->CtaTarget()),
        "Error calling CTA: ", [this](VantorCampaigns&) { m_chosen->OpenCtaTarget(); });
}

// ---------------------------------------------------------------- the client

void CampaignsTest::OnStartButtonPressed() {
    Run("Start Button Pressed", "Error Start Campaigns: ", [this](VantorCampaigns& client) {
        Clear();
        // The ID goes in before the start, so that the client has it when it begins to fetch.
        client.userAdvertisingId = m_advertisingID;
        AddLog("Setting User Advertising ID: " + m_advertisingID);
        client.StartGettingCampaigns();
        AddLog(Format("Start - Coroutine running: {0}", client.GetCoroutineStatus()));
    });
}

void CampaignsTest::OnStopButtonPressed() {
    Run("Stop Button Pressed", "Failed to stop campaigns: ", [this](VantorCampaigns& client) {
        Clear();
        client.StopGettingCampaigns(false);
        AddLog(Format("Stop - Coroutine running: {0}", client.GetCoroutineStatus()));
    });
}

void CampaignsTest::OnRefreshButtonPressed() {
    Run("Refresh Button Clicked", "Failed to refresh campaigns: ", [this](VantorCampaigns& client) {
        // The old rows and the chosen campaign go first, so nothing of the former list stays on
        // the screen while the client fetches anew. The rows come back with the CampaignsUpdated
        // signal.
        Clear();
        client.ForceRefresh();
        AddLog(Format("Refresh - Coroutine running: {0}", client.GetCoroutineStatus()));
    });
}

void CampaignsTest::OnDestroyButtonPressed() {
    Run("Destroy button pressed", "Failed to destroy campaigns: ", [this](VantorCampaigns& client) {
        Clear();
        client.DestroyCampaigns();
        // The question is turned round for the log: true means that the list is gone.
        AddLog(Format("Destroy - Campaigns null: {0}", !client.HasCampaignList()));
    });
}

void CampaignsTest::OnUnloadImagesButtonPressed() {
    Run("Unload Images Button Pressed", "Failed to unload images: ", [this](VantorCampaigns& client) {
        // Set before the early return, so the choice holds even with no campaigns yet: those that
        // come later are opened without pictures.
        m_imagesUnloaded = true;
        if (!client.HasAnyCampaigns()) return;
        // The view lets go of its textures before the client unloads them.
        m_campaignView->Clear();
        client.UnloadImages();
        LogPictures();
    });
}

void CampaignsTest::OnLoadImagesButtonPressed() {
    Run("Load Images Button Pressed", "Failed to load images: ", [this](VantorCampaigns& client) {
        m_imagesUnloaded = false;
        if (!client.HasAnyCampaigns()) return AddLog("No campaigns to load images");
        // The view is emptied here too, so a campaign has to be clicked again to see its details
        // and pictures.
        m_campaignView->Clear();
        client.LoadImages();
        LogPictures();
    });
}

// Tells the state at this moment, the primary picture first and the thumbnail second. A picture
// that finishes loading later gets no line here.
void CampaignsTest::LogPictures() {
    for (const Shared<Campaign>& campaign : VantorCampaigns::Get()->AllCampaigns())
        AddLog(Format("Loaded {0}: Primary/Thumbnail | {1}/{2}", campaign->Name(),
                      campaign->IsCreativeTextureLoaded(), campaign->IsCreativeTextureThumbnailLoaded()));
}

void CampaignsTest::OnSetUserPropertiesButtonPressed() {
    Run("User properties button pressed", "Failed to load user properties scene: ", [](VantorCampaigns&) {
        Scenes::Load("CampaignsUserProperties");
    });
}

void CampaignsTest::Run(const std::string& text, const std::string& failure,
                        const std::function<void(VantorCampaigns&)>& action) {
    AddLog(text);
    try {
        // Only what the action does before it returns is covered by the catch. Work it leaves for
        // later, such as a picture callback, runs outside and must deal with its own failures.
        action(*VantorCampaigns::Create());
    } catch (const std::exception& error) {
        AddLog(failure + error.what(), true);
    }
}

// The latest stands first, where it is seen.
void CampaignsTest::AddLog(const std::string& text, bool isError) {
    const Ref<Node> row = Instantiate("DebugListEntry", m_debugContent);
    row->SetSiblingIndex(0);
    row->Find<DebugListEntry>()->SetLog(text, isError);
    if (isError)
        Debug::LogError("Campaigns[Test App] - {0}", text);
    else
        Debug::Log("Campaigns[Test App] - {0}", text);
}

// ---------------------------------------------------------------- user properties

void CampaignsUserProperties::OnCampaignsButtonPressed() { Scenes::Load("CampaignsTest"); }

// Both inputs are sent as typed, with no check that the runs are a number. The label shows them
// uncut: of a user ID with 40 letters it shows all 40, while 36 are sent.
void CampaignsUserProperties::OnSubmitButtonPressed() {
    const std::string userId = m_userIDInput->GetText(), totalRuns = m_totalRunsInput->GetText();
    CampaignsLogUserUpdate({{"CampaignsUserID", userId}, {"CampaignsTotalRuns", totalRuns}});
    SetText(m_results, "User Properties Sent: UserID - " + userId + " Total Runs - " + totalRuns);
}

void CampaignsUserProperties::CampaignsLogUserUpdate(const Properties& properties) {
    for (const auto& [property, content] : properties) {
        const std::string name = CampaignsFirebaseFormatUserProp(property),
                          value = CampaignsFirebaseFormatUserValue(content);
        // One call for each property, with the formatted name and value. Two names that become
        // equal after formatting would address the same property.
        AnalyticsServices::Current().appAnalytics->Call("SetUserProperties", "", {{name, value}});
        Debug::Log("SetUserProperty: {0}, {1}", name, value);
    }
}

std::string CampaignsUserProperties::CampaignsFirebaseFormatUserProp(std::string name) {
    // std::isalnum is undefined for negative values, which a plain char can have for bytes beyond
    // ASCII, hence the unsigned char. "Total Runs-2" becomes "TotalRuns2".
    std::erase_if(name, [](unsigned char c) { return !std::isalnum(c) && c != '_'; });
    // Cutting after the filter means that dropped characters don't use up the length. A shorter
    // name comes back whole.
    return name.substr(0, 24);
}

std::string CampaignsUserProperties::CampaignsFirebaseFormatUserValue(std::string value) {
    // Unlike a name, a value may hold characters of several bytes, and a plain substr could cut
    // one in half.
    return Utf8Truncate(value, 36);
}

}  // namespace torvex::game
