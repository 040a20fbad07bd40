// Resources under their makers' headings, in a list that scrolls. The template is ResourceList.
#pragma once

#include "ui/upgrade/augment_list.h"

namespace torvex::game {

class UpgradeScreenResourceItem;

// A heading, or as many resources as a row holds.
struct ResourceRow {
    std::optional<Manufacturer> heading;
    std::vector<Shared<UpgradeResourcesData>> resources;
};
// Of one part, the rarest first.
std::vector<ResourceRow> ResourceRowsOf(CarUpgradeType type, size_t cellsPerRow);

class InventoryResourcesScrollRect : public VantorScrollRect {
    REGISTERED(InventoryResourcesScrollRect)
public:
    void Init(std::vector<ResourceRow> rows);
    const std::vector<ResourceRow>& Rows() const { return m_rows; }

private:
    std::vector<ResourceRow> m_rows;
};

class InventoryResourceScrollItem : public HeadedScrollItem {
    REGISTERED(InventoryResourceScrollItem)
protected:
    void OnIndexChanged(int index) override;

private:
    Ref<Label> m_separatorText;
    Ref<Image> m_separatorImage;  // the maker's badge
    std::vector<Ref<UpgradeScreenResourceItem>> m_elements;
};

}  // namespace torvex::game
