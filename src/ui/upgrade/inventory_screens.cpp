/*
 * Shows the augments or upgrade resources of one car part at a time. The base screen ties its
 * toggles to RefreshData, which has the subclass fill its list through ShowPart and then updates
 * the count on each toggle. Opening a screen chooses the first toggle, and that makes the first
 * fill. The augments screen also fills again when a filter changes or augments are sold.
 */
#include "ui/upgrade/inventory_screens.h"

#include "core/events/game_event_codes.h"
#include "game/data/cars/car_upgrades.h"
#include "ui/garage/list_popups.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/upgrade/augment_list.h"
#include "ui/upgrade/resource_popups.h"

namespace torvex::game {

DESCRIBE(PartInventoryScreen, BlurredScreenBase) { FIELDS(m_toggles); }
DESCRIBE(InventoryAugmentsScreen, PartInventoryScreen) {
    FIELDS(m_scrollRect);
    OPERATIONS(OnFilterClicked);
}
DESCRIBE(InventoryResourcesScreen, PartInventoryScreen) {
    FIELDS(m_cells, m_resourceTypeImage, m_resourceTypeLabel);
}

void PartInventoryScreen::RefreshContent(const Value& payload) {
    BlurredScreenBase::RefreshContent(payload);
    // Has to come before Choose below, which reports through this action. Assigning replaces the
    // earlier action, so opening the screen again does not stack them.
    for (const Ref<UpgradeTypeInventoryToggle>& toggle : m_toggles)
        toggle->ClickedAction = [this](CarUpgradeType type) {
            m_upgradeType = type;
            RefreshData();
        };
    // Choose reports even when the toggle is already on, so a reopened screen is filled too. There
    // must be at least one toggle, or at() throws.
    m_toggles.at(0)->Choose();
}

void PartInventoryScreen::RefreshData() {
    ShowPart(m_upgradeType);
    for (const Ref<UpgradeTypeInventoryToggle>& toggle : m_toggles) toggle->RefreshAmount();
}

void PartInventoryScreen::OnWillTransitionIn() {
    BlurredScreenBase::OnWillTransitionIn();
    // Paired with the call in OnWillTransitionOut. An override that skips the base there would
    // leave the hub controls disabled.
    SetHubControlsEnabled(false);
}

void PartInventoryScreen::OnWillTransitionOut() {
    BlurredScreenBase::OnWillTransitionOut();
    SetHubControlsEnabled(true);
}

// ---------------------------------------------------------------- augments

void InventoryAugmentsScreen::OnCreate() {
    PartInventoryScreen::OnCreate();
    // The group is what the filter popup gets and what RefreshContent resets. ShowPart reads the
    // two filters directly.
    m_carFilter->Register(m_rarityFilter).Register(m_manufacturerCarFilter);
}

void InventoryAugmentsScreen::RefreshContent(const Value& payload) {
    // Must come first: the base call ends by choosing a toggle, which runs ShowPart with whatever
    // the filters hold.
    m_carFilter->Reset();
    PartInventoryScreen::RefreshContent(payload);
}

void InventoryAugmentsScreen::OnWillTransitionIn() {
    PartInventoryScreen::OnWillTransitionIn();
    m_carFilter->Subscribe();
    // The codes come from two enums; wrapping them in EventCode lets one list hold both.
    for (const EventCode event :
         {EventCode(GameUIEventCode::FilterApplied), EventCode(GameUIEventCode::ResetFilter),
          EventCode(GameEventCode::UserAugment_AugmentsSold)})
        SubscribeTo(event, [this] { RefreshData(); });
}

void InventoryAugmentsScreen::OnWillTransitionOut() {
    PartInventoryScreen::OnWillTransitionOut();
    m_carFilter->Unsubscribe();
}

void InventoryAugmentsScreen::OnFilterClicked() {
    Navigation::OpenPopup(PopupNames::CarFilterPopup, Make<CarFilterPopupData>(m_carFilter));
}

void InventoryAugmentsScreen::ShowPart(CarUpgradeType type) {
    std::vector<AugmentRow> rows;
    // The rarity and maker filters are applied by the database. What remains here is to drop
    // makers without a single approved car; augments of no maker always stay.
    for (const auto& [maker, augments] : CarUpgradesDatabase::GetAugments(
             type, m_manufacturerCarFilter->Applied(), m_rarityFilter->Applied()))
        if (maker == Manufacturer::None || CarDatabase::GetNumByManufacturerApprovedForGame(maker) > 0)
            AddAugmentRows(rows, maker, augments);
    // No callback is given, since nothing is equipped from this screen.
    m_scrollRect->Init(std::move(rows), nullptr);
}

// ---------------------------------------------------------------- resources

void InventoryResourcesScreen::ShowPart(CarUpgradeType type) {
    std::vector<Shared<UpgradeResourcesData>> resources;
    for (const auto& [maker, ofMaker] :
         CarUpgradesDatabase::GetResources(type, 0, CarClass::None, Manufacturer::None)) {
        // insert returns the first element it added, so the sort touches this maker's resources
        // only and the makers keep their order. Categories 2, 5, 3 become 5, 3, 2, and equal ones
        // stay in catalogue order. The iterator is taken after the vector has grown, so it is
        // valid.
        const auto first = resources.insert(resources.end(), ofMaker.begin(), ofMaker.end());
        std::stable_sort(first, resources.end(),
                         [](const auto& a, const auto& b) { return a->category > b->category; });
    }
    // With 0 as the amount needed, a cell shows what is owned against the maximum.
    FillRows<UpgradeScreenResourceItem>(
        m_cells, "ResourceTile", resources,
        [](UpgradeScreenResourceItem& cell, const auto& resource) { cell.RefreshData(resource->id, 0); });
    SetText(m_resourceTypeLabel, NameOfPart(type));
    LoadPicture(m_resourceTypeImage, PictureOfPart(type), ScreenImageFlags::Upgrades);
}

}  // namespace torvex::game
