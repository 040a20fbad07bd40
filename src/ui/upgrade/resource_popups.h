// Upgrade resources: what the player has of one, buying what is missing, and where to find the rest.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/garage/user_resources_manager.h"

namespace torvex {
class Control;
class Label;
}  // namespace torvex

namespace torvex::game {

class Amount;
class ResourceItem;
class ResourceRaceEventScrollRect;

// One resource with the player's stock against what is needed, or against the most that can be held.
class UpgradeScreenResourceItem : public Component {
    REGISTERED(UpgradeScreenResourceItem)
public:
    void RefreshData(const Guid& resourceId, int32_t amountNeeded);  // 0 for no need; an unknown id blanks it
    void OnAddResource();  // opens the resource's information, with a buy button while some are missing

private:
    Ref<ResourceItem> m_resourceItem;
    Ref<Control> m_resourceButton;  // of a cell that takes taps only while some are missing
    Ref<Label> m_nameLabel, m_amountsLabel;
    Colour m_resourcesNeededLabelColor, m_enoughResourcesLabelColor;
    Ref<Node> m_addResourcePanel;  // while some are missing
    Ref<Amount> m_price;           // of those
    Ref<Label> m_unpurchasableLabel;

    ResourceNeed m_need;
};

struct ResourcePopupData : VantorPopupData {
    REGISTERED(ResourcePopupData)
public:
    explicit ResourcePopupData(Shared<UpgradeResourcesData> resource = nullptr, int32_t amountNeeded = 0,
                               bool includeBuyButton = false)
        : m_resource(std::move(resource)),
          m_amountNeeded(amountNeeded),
          m_includeBuyButton(includeBuyButton) {}

    Shared<UpgradeResourcesData> m_resource;
    int32_t m_amountNeeded;
    bool m_includeBuyButton;
};

struct RequiredResourcesPopupData : VantorPopupData {
    REGISTERED(RequiredResourcesPopupData)
public:
    explicit RequiredResourcesPopupData(std::vector<ResourceNeed> needs = {}) : m_needs(std::move(needs)) {}

    std::vector<ResourceNeed> m_needs;  // of a stage; those that are covered too
};

// Lists what an upgrade lacks, and sells all of it at once.
class GetAllRequiredResourcesPopup : public BlurredPopupBase<RequiredResourcesPopupData> {
    REGISTERED(GetAllRequiredResourcesPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnBuyButtonClicked();

private:
    void RefreshData();
    std::vector<ResourceNeed> Missing() const;

    std::vector<Ref<UpgradeScreenResourceItem>> m_resourceItems;
    Ref<Node> m_buyButton, m_messageText;
    Ref<Amount> m_buyPrice;
    Ref<Label> m_closeButtonText;
};

// Sells the needed amount of one resource, or leads to where it is found.
class GetResourcesPopup : public BlurredPopupBase<ResourcePopupData> {
    REGISTERED(GetResourcesPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnBuyButtonClicked();
    void OnGoToButtonClicked();

protected:
    virtual int32_t AmountToBuy() const { return m_popupData->m_amountNeeded; }
    bool HasResource() const { return m_popupData && m_popupData->m_resource; }

    Ref<Label> m_text;

private:
    Ref<UpgradeScreenResourceItem> m_resourceItem;
    Ref<Node> m_buyButton, m_goToButton;
    Ref<Amount> m_buyPrice;
    Ref<Label> m_goToButtonText, m_closeButtonText;
};

// Sells only what is missing, and lists the races that drop the resource.
class ResourceInfoPopup : public GetResourcesPopup {
    REGISTERED(ResourceInfoPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnHasTransitionedOut() override;

protected:
    int32_t AmountToBuy() const override;

private:
    Ref<Label> m_resourceName;
    Ref<ResourceRaceEventScrollRect> m_eventScrollRect;
};

// One resource with its stock and its price.
class InventoryAddResourcesPopup : public VantorPopupBase<ResourcePopupData> {
    REGISTERED(InventoryAddResourcesPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnAddResource();

private:
    Ref<UpgradeScreenResourceItem> m_resource;
    Ref<Label> m_itemManufacturerText;
    Ref<Amount> m_price;
};

}  // namespace torvex::game
