// The shop's tab of parts: the one resource that is on offer, until the next one comes.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/data/wire/gifts.h"
#include "game/popups/shop_data.h"

namespace torvex {
class Control;
}

namespace torvex::game {

class Amount;
class FrameColour;
class ResourceItem;

// Draws one offer and holds on to it, so that a press can open the confirmation for just that
// offer.
class ShopScreenResourceItem : public Component {
    REGISTERED(ShopScreenResourceItem)
public:
    void RefreshData(const Shared<ResourceShopData>& offer);
    void OnResourceItemPressed();

private:
    Ref<ResourceItem> m_resourceItem;
    Ref<Image> m_resourceTypeImage;  // faint: the part of the car that it improves
    Ref<Label> m_name, m_title, m_level, m_owned, m_stock;
    Ref<Control> m_button;
    Ref<Amount> m_price;
    Ref<FrameColour> m_frameColour;
    // Null until RefreshData has found the resource of an offer; a press does nothing before that.
    Shared<ResourceShopData> m_offer;
};

// Timer and events all end in RefreshShopResources, which reads the manager afresh and keeps no
// copy of the offer here.
class ShopResourcesOverlay : public VantorScreenBase {
    REGISTERED(ShopResourcesOverlay)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnUpdate() override;

private:
    void RefreshShopResources();

    Ref<ShopScreenResourceItem> m_resourceItem;
    // A refresh leaves exactly one of the two active.
    Ref<Node> m_resourcePanel, m_noResourcesPanel;
    Ref<Label> m_newResourceTimeRemaining;
    // Each refresh sets it one second ahead. Zero is already past, so the first update of an open
    // tab is due.
    double m_nextRefreshTime = 0;  // real time
};

class ResourceShopConfirmationPopup : public BlurredPopupBase<ResourceShopConfirmationPopupData> {
    REGISTERED(ResourceShopConfirmationPopup)
public:
    using Data = ResourceShopConfirmationPopupData;

    void RefreshContent(const Value& payload) override;
    void OnBuyButtonClicked();

private:
    Ref<ResourceItem> m_resourceItem;
    Ref<Label> m_name;
    Ref<Amount> m_price;
};

}  // namespace torvex::game
