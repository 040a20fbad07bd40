// The daily popup's news: a list of campaigns, the newest first, and the page of the chosen one.
#pragma once

#include "engine/uikit/group.h"
#include "engine/uikit/image.h"
#include "engine/uikit/lists/scroll_rect.h"
#include "engine/uikit/widgets/vantor_text.h"
#include "platform/services/campaigns.h"
#include "ui/daily/daily_popup.h"

namespace torvex::game {

// False while VantorCampaigns doesn't exist, so callers needn't check for it first.
bool HasUnreadNews();

// Fades in one of a campaign's two pictures. What comes late, after another campaign was chosen, never shows.
class CampaignPicture : public Component {
    REGISTERED(CampaignPicture)
public:
    // Null clears the picture and asks for nothing.
    void Show(const Shared<Campaign>& campaign);

private:
    void Forget();

    Ref<RawImage> m_image;
    Ref<CanvasGroup> m_group;
    // Chooses between the thumbnail and the large picture. It must not change between a request
    // and its Forget, which picks the matching removal by it.
    bool m_isThumbnail = false;
    Shared<Campaign> m_campaign;
    // Belongs to m_campaign and means nothing to another campaign.
    RemotePicture::Token m_callback = 0;
};

// Whoever sees it has seen the campaign.
class CampaignPanel : public Component {
    REGISTERED(CampaignPanel)
public:
    void RefreshData(const Shared<Campaign>& campaign);
    // Null until a campaign is chosen, and again after RefreshData(nullptr).
    const Shared<Campaign>& Shown() const { return m_campaign; }
    void OnCTAPressed();

private:
    Ref<CampaignPicture> m_backgroundImage;
    Ref<Label> m_dateText, m_titleText, m_messageText, m_ctaButtonText;
    Ref<Node> m_ctaButton;
    Shared<Campaign> m_campaign;
};

// Owns the list that its rows read, and turns a selected index into an event that carries the
// campaign.
class CampaignScrollRect : public VantorScrollRect {
    REGISTERED(CampaignScrollRect)
public:
    // Takes the list by value and replaces the old one whole. The index refers to this new list.
    void Init(VantorCampaigns::Campaigns campaigns, int selectedIndex);
    Shared<Campaign> CampaignAt(int index) const;

protected:
    void OnItemSelected(int index) override;

private:
    VantorCampaigns::Campaigns m_campaignList;
};

// One row. It keeps no campaign of its own, but asks the parent list whenever its index changes.
class CampaignScrollRectItem : public VantorScrollerItem {
    REGISTERED(CampaignScrollRectItem)
public:
    void Select(bool isSelected, bool fromScrollRect) override;
    // The second argument tells that the player's press, not the scroll rect, made the selection.
    void OnPressed() { Select(true, false); }

protected:
    void OnIndexChanged(int index) override;

private:
    Ref<CampaignPicture> m_thumbnailImage;
    Ref<Label> m_dateText, m_titleText;
    Ref<Node> m_selectedEdge, m_notSeenNotification;
};

// Decides between the list and the notice that there is no news, and joins the list's selection to
// the panel.
class DailyNewsOverlay : public DailyOverlayBase {
    REGISTERED(DailyNewsOverlay)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;

private:
    void OnCampaignsUpdated(const VantorCampaigns::Campaigns& campaigns);
    void ShowWhetherThereIsNews(bool hasNews);
    // Needs HasNews to be true.
    void ShowList();

    Ref<CampaignPanel> m_campaignPanel;
    Ref<CampaignScrollRect> m_campaignScrollRect;
    Ref<Node> m_noNewsContainer;
    // Given by CampaignsUpdated on the way in and handed back on the way out.
    Signal<const VantorCampaigns::Campaigns&>::Token m_listener = 0;
};

}  // namespace torvex::game
