/*
 * Runs the tabbed popup and the behaviour its pages share. When the overlays are refreshed it
 * works out which tabs are on offer and opens one of them, and from then on the toggle that is on
 * tells which page is current. Pages reach the popup through an event that enables or disables the
 * tabs, and through virtual methods that let them take over the back button. Hub controls are off
 * from the transition in to the transition out.
 */
#include "ui/daily/daily_popup.h"

#include "engine/uikit/group.h"
#include "game/base/analytics.h"
#include "ui/daily/more_games.h"
#include "ui/daily/news_page.h"
#include "ui/kit/option_toggle.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

DESCRIBE(DailyPopupData, VantorPopupData) {}
DESCRIBE(DailyPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_toggles, m_togglesCanvasGroup, m_titleOfOnlyTab, m_dailyNewsNotification,
           m_moreGamesNotification, m_campaignThumbPreloadAmount);
    OPERATIONS(OnMoreGamesToggleClicked);
}
DESCRIBE(DailyOverlayBase, VantorScreenBase) {
    FIELDS(m_closeButton);
    OPERATIONS(CloseOverlayAndPopup);
}

// ---------------------------------------------------------------- the popup

void DailyPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SetHubControlsEnabled(false);
    // A payload without a bool counts as true. The rewards calendar sends false while a gift waits
    // to be claimed.
    SubscribeTo(GameUIEventCode::DailyPopup_EnableToggles,
                [this](const Value& payload) { SetTogglesEnabled(payload.If<bool>().value_or(true)); });
}

// Whoever closes the popup, no page may stay behind.
void DailyPopup::OnWillTransitionOut() {
    BlurredPopupBase::OnWillTransitionOut();
    SetHubControlsEnabled(true);
    for (const Ref<OverlayToggle>& tab : m_toggles) tab->SetToggleState(false, true);
}

void DailyPopup::OnHasTransitionedIn() {
    BlurredPopupBase::OnHasTransitionedIn();
    if (!VantorCampaigns::Exists()) return;
    VantorCampaigns::Campaigns news = VantorCampaigns::Get()->News();
    // The minimum keeps resize from adding empty entries: with 3 news items and a preload amount
    // of 5, the list stays at 3.
    news.resize(std::min(news.size(), static_cast<size_t>(m_campaignThumbPreloadAmount)));
    for (const Shared<Campaign>& campaign : news) campaign->PreLoadCreativeTextureThumbnail();
}

void DailyPopup::OnHasTransitionedOut() {
    BlurredPopupBase::OnHasTransitionedOut();
    // The images are released only after the transition out, while the popup no longer needs them.
    if (VantorCampaigns::Exists()) VantorCampaigns::Get()->UnloadImages();
}

void DailyPopup::OnUpdate() {
    if (!IsOpen()) return;
    SetActive(m_dailyNewsNotification, HasUnreadNews());
    SetActive(m_moreGamesNotification, HasNewGames());
}

void DailyPopup::OnMoreGamesToggleClicked(bool isOn) {
    // The toggle also reports being switched off, which must not count as a push.
    if (isOn) Analytics::ZevoCrossPromo::PromoButtonPushed();
}

void DailyPopup::OnOverlaysRefreshed() {
    BlurredPopupBase::OnOverlaysRefreshed();
    // Comes before a page is opened below, because a page with a waiting gift disables the tabs
    // again and that must stand.
    SetTogglesEnabled(true);
    std::vector<Ref<OverlayToggle>> tabs;
    for (const Ref<OverlayToggle>& tab : m_toggles) {
        const bool isOffered = tab->OverlayName() != OverlayNames::CrossPromoOverlay ||
                               GameCrossPromoManager::Create()->ShowCrossPromo();
        SetActive(tab, isOffered);
        if (isOffered) tabs.push_back(tab);
    }
    // Two or more tabs show the tab bar, a single one shows its title instead, and none shows
    // neither.
    SetActive(m_togglesCanvasGroup, tabs.size() > 1);
    SetActive(m_titleOfOnlyTab, tabs.size() == 1);
    if (tabs.empty()) return;

    const OverlayNames wanted = m_popupData ? m_popupData->InitialOverlayName : OverlayNames::None;
    // Only the tabs on offer are searched. A wanted page whose tab is hidden, or no popup data at
    // all, leads to the first tab.
    const auto found = std::ranges::find(tabs, wanted, [](const auto& tab) { return tab->OverlayName(); });
    const Ref<OverlayToggle> initial = found == tabs.end() ? tabs.front() : *found;
    // All toggles are set quietly before any page state changes, so that exactly one is on by the
    // time the page opens.
    for (const Ref<OverlayToggle>& tab : tabs) tab->Toggle()->SetOnQuietly(tab == initial);
    for (const Ref<OverlayToggle>& tab : tabs) tab->SetToggleState(tab == initial, true);
}

void DailyPopup::SetTogglesEnabled(bool areEnabled) {
    for (const Ref<OverlayToggle>& tab : m_toggles) SetInteractable(tab->Toggle(), areEnabled);
    if (m_togglesCanvasGroup) m_togglesCanvasGroup->SetAlpha(areEnabled ? 1.0f : 0.5f);
}

void DailyPopup::OnBackButton() {
    const auto tab = std::ranges::find_if(m_toggles, [](const auto& one) { return one->Toggle()->IsOn(); });
    if (tab == m_toggles.end()) {
        Debug::LogError("DailyPopup.OnBackButton - unable to determine the current overlay.");
        return BlurredPopupBase::OnBackButton();
    }
    const OverlayNames name = (*tab)->OverlayName();
    const auto page = ScreenManager::Get()->GetOverlayInstance(name).As<DailyOverlayBase>();
    // A missing page is logged, but the popup still closes, so the player isn't stuck in it.
    if (!page)
        Debug::LogError("DailyPopup.OnBackButton - unable to get the overlay for {0}", name);
    else if (page->WillHandleOnBackButton())
        return page->HandleOnBackButton();
    Navigation::CloseOverlay(name);
    BlurredPopupBase::OnBackButton();
}

// ---------------------------------------------------------------- its pages

void DailyOverlayBase::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    // Runs before a derived page's own refresh, which may then hide or lock the button again.
    SetActive(m_closeButton, true);
    SetInteractable(m_closeButton, true);
}

// The popup has moved in front of whatever is open, so its page does too.
void DailyOverlayBase::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    ScreenManager::Get()->PlaceAboveAllScreens(*this);
}

void DailyOverlayBase::CloseOverlayAndPopup() {
    Close();
    Navigation::ClosePopup(PopupNames::DailyPopup);
}

}  // namespace torvex::game
