/*
 * Arranges the resources of one part into rows under maker headings and shows them in a scrolling
 * list. ResourceRowsOf builds headings and cell rows as one flat sequence, Init hands it to the
 * list, and each scroll item fetches its row from there by index.
 */
#include "ui/upgrade/resource_list.h"

#include "game/data/cars/car_upgrades.h"
#include "ui/kit/widgets.h"
#include "ui/upgrade/resource_popups.h"

namespace torvex::game {

DESCRIBE(InventoryResourcesScrollRect, VantorScrollRect) {}
DESCRIBE(InventoryResourceScrollItem, HeadedScrollItem) {
    FIELDS(m_separatorText, m_separatorImage, m_elements);
}

std::vector<ResourceRow> ResourceRowsOf(CarUpgradeType type, size_t cellsPerRow) {
    std::vector<ResourceRow> rows;
    for (const auto& [maker, ofMaker] :
         CarUpgradesDatabase::GetResources(type, 0, CarClass::None, Manufacturer::None)) {
        std::vector<Shared<UpgradeResourcesData>> resources(ofMaker.begin(), ofMaker.end());
        std::ranges::stable_sort(resources, std::greater{}, &UpgradeResourcesData::category);
        // A maker without resources gets no heading.
        if (!resources.empty()) rows.push_back({maker, {}});
        for (size_t i = 0; i < resources.size(); ++i) {
            // Five resources at three per row give the heading, a row of three and a row of two.
            // cellsPerRow must be above 0, as it is the divisor.
            if (i % cellsPerRow == 0) rows.emplace_back();
            rows.back().resources.push_back(resources[i]);
        }
    }
    return rows;
}

void InventoryResourcesScrollRect::Init(std::vector<ResourceRow> rows) {
    // Stored before the count is set, because the items read their rows from here by index.
    m_rows = std::move(rows);
    SetItemCount(static_cast<int>(m_rows.size()));
    RefreshContent();
}

void InventoryResourceScrollItem::OnIndexChanged(int index) {
    HeadedScrollItem::OnIndexChanged(index);
    const auto& rows = FindInParents<InventoryResourcesScrollRect>(Inactive::Too)->Rows();
    // An index outside the list leaves the item's contents as they were.
    if (index < 0 || index >= std::ssize(rows)) return;

    const ResourceRow& row = rows[index];
    ShowAsHeading(row.heading.has_value());
    if (row.heading) {
        SetText(m_separatorText, MakerHeading(*row.heading));
        // Resources of no maker still get heading text, but no badge is loaded.
        SetActive(m_separatorImage, *row.heading != Manufacturer::None);
        if (*row.heading != Manufacturer::None)
            LoadPicture(m_separatorImage, NameOf(*row.heading) + "_Thumb", ScreenImageFlags::Inventory);
    }
    // Runs for a heading as well, whose list of resources is empty.
    FillRows(m_elements, row.resources, [](UpgradeScreenResourceItem& cell, const auto& resource) {
        cell.RefreshData(resource->id, 0);
    });
}

}  // namespace torvex::game
