// What the player owns for one part at a time: augments, and upgrade resources.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/garage/car_filters.h"
#include "ui/upgrade/part_toggles.h"

namespace torvex::game {

class InventoryAugmentsScrollRect;

// It opens on the first part.
class PartInventoryScreen : public BlurredScreenBase {
    REGISTERED(PartInventoryScreen)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;

protected:
    // Fills the screen for one part. RefreshData calls it, so a subclass need not update the
    // toggles itself.
    virtual void ShowPart(CarUpgradeType) {}
    // Fills the list for the current part again and updates the counts on all toggles. Subclasses
    // call it when what they show has changed.
    void RefreshData();

private:
    std::vector<Ref<UpgradeTypeInventoryToggle>> m_toggles;
    // Set by the toggles' action just before it calls RefreshData.
    CarUpgradeType m_upgradeType = CarUpgradeType::Intake;
};

// The whole catalogue, also what the player lacks.
class InventoryAugmentsScreen : public PartInventoryScreen {
    REGISTERED(InventoryAugmentsScreen)
public:
    void OnCreate() override;
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnFilterClicked();

protected:
    void ShowPart(CarUpgradeType type) override;

private:
    Ref<InventoryAugmentsScrollRect> m_scrollRect;
    // Both filters are kept here under their own types, because ShowPart needs the applied values;
    // m_carFilter handles them as one.
    Shared<RarityFilter> m_rarityFilter = Make<RarityFilter>();
    Shared<ManufacturerCarFilter> m_manufacturerCarFilter = Make<ManufacturerCarFilter>();
    Shared<CarFilters> m_carFilter = Make<CarFilters>();
};

// Has no filters of its own, so what it lists depends on the chosen part alone.
class InventoryResourcesScreen : public PartInventoryScreen {
    REGISTERED(InventoryResourcesScreen)
protected:
    void ShowPart(CarUpgradeType type) override;

private:
    Ref<Node> m_cells;
    Ref<Image> m_resourceTypeImage;
    Ref<Label> m_resourceTypeLabel;
};

}  // namespace torvex::game
