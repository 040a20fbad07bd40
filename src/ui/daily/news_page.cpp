/*
 * Shows the campaigns as a list together with the chosen one, and keeps the two in step through
 * events. RefreshContent and OnCampaignsUpdated lead to ShowList, which makes sure the panel has a
 * campaign and then hands the list over with that campaign's index. Rows pull their data from the
 * list by index. A selection goes out as DailyNewsOverlay_CampaignSelected, and the overlay's own
 * handler passes it on to the panel, which marks the campaign as seen and reports it. The
 * CampaignsUpdated listener lives from OnWillTransitionIn to OnWillTransitionOut.
 */
#include "ui/daily/news_page.h"

#include "core/events/game_event_codes.h"
#include "core/letter_case.h"
#include "core/time_text.h"
#include "engine/uikit/fade.h"
#include "game/base/analytics.h"
#include "platform/services/support.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"

namespace torvex::game {
namespace {

bool HasNews() { return VantorCampaigns::Exists() && VantorCampaigns::Get()->HasAnyCampaigns(); }

// Without VantorCampaigns a campaign counts as seen. So the rows show no mark, and RefreshData can
// call Get() behind this check without asking Exists() again.
bool HasSeen(const Campaign& campaign) {
    return !VantorCampaigns::Exists() || VantorCampaigns::Get()->HasSeenCampaign(campaign);
}

// A Java timestamp counts milliseconds since 1970 in UTC: 86,400,000 is the start of 2 January
// 1970 there. The shift to local time comes before formatting, so near midnight the date can
// differ from the UTC one.
std::string DateOf(const Campaign& campaign) {
    return FormatDate(ToLocalTime(FromJavaTimestamp(campaign.TimeActivated())));
}

std::optional<Analytics::VantorCampaigns::Campaign> ReportOf(const Campaign& campaign) {
    return Analytics::VantorCampaigns::Campaign{campaign.Id(), campaign.Name(), campaign.Version(),
                                                NameOf(campaign.CtaTarget()), campaign.GetCtaTarget()};
}

}  // namespace

DESCRIBE(CampaignPicture, Component) { FIELDS(m_image, m_group, m_isThumbnail); }
DESCRIBE(CampaignPanel, Component) {
    FIELDS(m_backgroundImage, m_dateText, m_titleText, m_messageText, m_ctaButton, m_ctaButtonText);
    OPERATIONS(OnCTAPressed);
}
DESCRIBE(CampaignScrollRect, VantorScrollRect) {}
DESCRIBE(CampaignScrollRectItem, VantorScrollerItem) {
    FIELDS(m_thumbnailImage, m_dateText, m_titleText, m_selectedEdge, m_notSeenNotification);
    OPERATIONS(OnPressed);
}
DESCRIBE(DailyNewsOverlay, DailyOverlayBase) {
    FIELDS(m_campaignPanel, m_campaignScrollRect, m_noNewsContainer);
}

// Asks about inbox messages alone, whereas HasNews asks for campaigns without naming an intent.
// The two can therefore differ.
bool HasUnreadNews() {
    return VantorCampaigns::Exists() &&
           VantorCampaigns::Get()->HasUnseenCampaigns(Campaign::IntentType::InboxMessage);
}

// ---------------------------------------------------------------- pictures

void CampaignPicture::Show(const Shared<Campaign>& campaign) {
    // The same campaign again costs nothing once its picture is there. If the picture hasn't come
    // yet, the request is dropped and made anew.
    if (campaign && campaign == m_campaign && m_image->GetTexture()) return;
    // Must run before m_campaign changes, because the callback is registered with the old campaign
    // and has to be removed from it.
    Forget();
    m_campaign = campaign;
    m_group->SetAlpha(0);
    m_image->SetTexture(nullptr);
    if (!campaign) return;
    // The picture may come long after the request, so the callback holds a Ref and checks it. A
    // null picture leaves the group at alpha 0, so nothing half loaded is seen.
    const auto show = [self = Ref(this)](const Shared<Texture>& picture) {
        if (!self || !picture) return;
        self->m_image->SetTexture(picture);
        CrossFadeAlpha(self->m_group, {.duration = 0.35f, .ignoreTimeScale = true});
    };
    m_callback =
        m_isThumbnail ? campaign->GetCreativeTextureThumbnail(show) : campaign->GetCreativeTexture(show);
}

// Only one large picture stays in memory.
void CampaignPicture::Forget() {
    if (!m_campaign) return;
    // Each kind of picture has its own callback list, so the token must go back to the one that
    // gave it. Thumbnails aren't unloaded here.
    if (m_isThumbnail) return m_campaign->RemoveCreativeTextureThumbnailCallback(m_callback);
    m_campaign->RemoveCreativeTextureCallback(m_callback);
    m_campaign->UnloadCreativeTexture();
}

// ---------------------------------------------------------------- the chosen one

void CampaignPanel::RefreshData(const Shared<Campaign>& campaign) {
    // Null is allowed: it drops the picture and makes Shown() null, which is how the overlay
    // clears the choice. The texts then keep their old words.
    m_campaign = campaign;
    m_backgroundImage->Show(campaign);
    if (!campaign) return;
    if (!HasSeen(*campaign)) {
        // Marked before the event goes out, so that whoever hears Campaign_Seen and asks again
        // comes after the change.
        VantorCampaigns::Get()->AddSeenCampaign(campaign->Id(), campaign->Version());
        EventRouter::Route(GameEventCode::Campaign_Seen, campaign);
    }
    SetText(m_dateText, DateOf(*campaign));
    SetText(m_titleText, campaign->GetTitle());
    SetText(m_messageText, campaign->GetMessage());
    SetText(m_ctaButtonText, campaign->GetButtonText());
    SetActive(m_ctaButton, campaign->CtaTarget() != Campaign::CtaType::None);
    Analytics::VantorCampaigns::CampaignOpened(ReportOf(*campaign));
}

void CampaignPanel::OnCTAPressed() {
    const std::string target = m_campaign ? m_campaign->GetCtaTarget() : "";
    // A missing campaign gives an empty target and a target of mere spaces counts as empty, so
    // both end here. That also makes the uses of m_campaign below valid.
    if (target.find_first_not_of(" \t\r\n") == target.npos) return;
    if (m_campaign->CtaTarget() == Campaign::CtaType::Helpshift)
        VantorSupport::Get()->ShowFAQQuestion(target);
    else if (m_campaign->CtaTarget() != Campaign::CtaType::Deeplink)  // no link leads into the game
        OpenWebPage(target);
    Analytics::VantorCampaigns::CallToActionPressed(ReportOf(*m_campaign));
}

// ---------------------------------------------------------------- the list

void CampaignScrollRect::Init(VantorCampaigns::Campaigns campaigns, int selectedIndex) {
    // The list has to be in place before the count and the index are set, since rows look up their
    // campaign in it through CampaignAt.
    m_campaignList = std::move(campaigns);
    SetItemCount(static_cast<int>(m_campaignList.size()));
    SetSelectedIndex(selectedIndex);
    RefreshContent();
}

// Answers null outside the list: with three campaigns 0 to 2 are found, while -1 and 3 give null.
Shared<Campaign> CampaignScrollRect::CampaignAt(int index) const {
    return index >= 0 && index < std::ssize(m_campaignList) ? m_campaignList[static_cast<size_t>(index)]
                                                            : nullptr;
}

void CampaignScrollRect::OnItemSelected(int index) {
    VantorScrollRect::OnItemSelected(index);
    if (const Shared<Campaign> campaign = CampaignAt(index))
        EventRouter::Route(GameUIEventCode::DailyNewsOverlay_CampaignSelected, campaign);
}

void CampaignScrollRectItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    // Inactive parents count too, so a row finds its list even while that is hidden. Without a
    // campaign the row stays as it was.
    const auto list = FindInParents<CampaignScrollRect>(Inactive::Too);
    const Shared<Campaign> campaign = list ? list->CampaignAt(index) : nullptr;
    if (!campaign) return;
    SetText(m_dateText, DateOf(*campaign));
    SetText(m_titleText, campaign->GetTitle());
    SetActive(m_notSeenNotification, !HasSeen(*campaign));
    m_thumbnailImage->Show(campaign);
    SetActive(m_selectedEdge, IsSelected());
}

void CampaignScrollRectItem::Select(bool isSelected, bool fromScrollRect) {
    VantorScrollerItem::Select(isSelected, fromScrollRect);
    SetActive(m_selectedEdge, isSelected);
    // The row isn't filled again on selection, so its mark is taken away here, in step with the
    // panel marking the campaign as seen.
    if (isSelected) SetActive(m_notSeenNotification, false);
}

// ---------------------------------------------------------------- the page

void DailyNewsOverlay::RefreshContent(const Value& payload) {
    DailyOverlayBase::RefreshContent(payload);
    ShowWhetherThereIsNews(HasNews());
    // Forgets the last choice, so that ShowList chooses afresh each time the page is refreshed.
    // OnCampaignsUpdated leaves this step out.
    m_campaignPanel->RefreshData(nullptr);
    if (HasNews()) ShowList();
}

// What is being read stays when the server didn't answer.
void DailyNewsOverlay::OnCampaignsUpdated(const VantorCampaigns::Campaigns&) {
    if (!HasNews()) return;
    ShowWhetherThereIsNews(true);
    ShowList();
}

void DailyNewsOverlay::ShowWhetherThereIsNews(bool hasNews) {
    SetActive(m_noNewsContainer, !hasNews);
    SetActive(m_campaignPanel, hasNews);
    SetActive(m_campaignScrollRect, hasNews);
}

// The page keeps what it shows, or else shows what has opened it, or the newest.
void DailyNewsOverlay::ShowList() {
    // Both callers ask HasNews first, because Get() and front() are used here without a check.
    const VantorCampaigns::Campaigns news = VantorCampaigns::Get()->News();
    if (!m_campaignPanel->Shown()) {
        const Shared<Campaign> interstitial = VantorCampaigns::Get()->NextInterstitial();
        // The panel comes before the list: it marks the campaign as seen, and the rows read that
        // state when they are filled.
        m_campaignPanel->RefreshData(interstitial ? interstitial : news.front());
    }
    // Compared by id, not by pointer, so another object for the same campaign still matches. If
    // the shown one is second in the list, found - begin is 1; if it isn't in the list, row 0 is
    // selected.
    const auto found = std::ranges::find(news, m_campaignPanel->Shown()->Id(), &Campaign::Id);
    m_campaignScrollRect->Init(news, found == news.end() ? 0 : static_cast<int>(found - news.begin()));
}

void DailyNewsOverlay::OnWillTransitionIn() {
    DailyOverlayBase::OnWillTransitionIn();
    SubscribeTo(GameUIEventCode::DailyNewsOverlay_CampaignSelected, [this](const Value& payload) {
        const auto campaign = payload.If<Shared<Campaign>>().value_or(nullptr);
        if (!campaign)
            return Debug::LogError(
                "DailyNewsOverlay:OnCampaignsSelected - expected to receive a valid Campaign.");
        const Shared<Campaign> shown = m_campaignPanel->Shown();
        // A selection of what is already shown is ignored, or the campaign would be reported as
        // opened a second time.
        if (!shown || shown->Id() != campaign->Id()) m_campaignPanel->RefreshData(campaign);
    });
    if (VantorCampaigns::Exists())
        m_listener =
            VantorCampaigns::Get()->CampaignsUpdated.Add(this, &DailyNewsOverlay::OnCampaignsUpdated);
}

void DailyNewsOverlay::OnWillTransitionOut() {
    DailyOverlayBase::OnWillTransitionOut();
    // VantorCampaigns may be gone by now, so it is asked for again before the listener is removed.
    if (VantorCampaigns::Exists()) VantorCampaigns::Get()->CampaignsUpdated.Remove(m_listener);
}

namespace {
Value NewsTab() { return Make<DailyPopupData>(OverlayNames::DailyNewsOverlay); }

// Sends the same event as a selected row, so the sample goes through the page's real handler
// instead of filling the panel itself.
void SelectInterstitial() {
    for (const Shared<Campaign>& campaign : VantorCampaigns::Get()->News())
        if (campaign->Intent() == Campaign::IntentType::Interstitial)
            EventRouter::Route(GameUIEventCode::DailyNewsOverlay_CampaignSelected, campaign);
}

const ScreenSample kNewsSample({.name = PopupNames::DailyPopup, .variant = "news", .data = NewsTab});
const ScreenSample kInterstitialSample(
    {.name = PopupNames::DailyPopup, .variant = "interstitial", .data = NewsTab, .then = SelectInterstitial});
}  // namespace

}  // namespace torvex::game
