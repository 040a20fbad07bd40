// Augments under their makers' headings, three to a row: for the inventory and for the popup that fills a slot.
#pragma once

#include "engine/uikit/label.h"
#include "engine/uikit/lists/scroll_rect.h"
#include "game/garage/user_augments_manager.h"

namespace torvex::game {

class AugmentItem;

using InventoryAugment = UserAugmentsManager::InventoryAugment;
using AugmentCallback = std::function<void(const InventoryAugment&)>;

// In the player's language.
std::string EffectOf(const UpgradeAugmentsData& augment);  // empty when it has none
std::string MakerHeading(Manufacturer maker);

struct AugmentRow {
    std::optional<Manufacturer> heading;
    std::array<Shared<UpgradeAugmentsData>, 3> cells;
};
// A heading, rows of categories 5, 4 and 3 side by side, then rows of 2 and 1. Nothing for no augments.
void AddAugmentRows(std::vector<AugmentRow>& rows, Manufacturer maker, const AugmentsList& augments);
// A heading and the same without gaps, the best first.
void AddDenseAugmentRows(std::vector<AugmentRow>& rows, Manufacturer maker, const AugmentsList& augments);

// One kind of augment with the player's copies. A tap sells some, unless the list wants to be told.
class AugmentCell : public Component {
    REGISTERED(AugmentCell)
public:
    void RefreshData(const Shared<UpgradeAugmentsData>& augment, AugmentCallback clickCallback = nullptr);
    void OnClick();

private:
    Ref<Node> m_element;
    Ref<CanvasGroup> m_picture;  // faded while the player has none
    Ref<AugmentItem> m_augment;
    Ref<Label> m_nameText, m_effectText, m_amountText;
    Ref<Node> m_equipped, m_allEquipped;

    Shared<UpgradeAugmentsData> m_augmentData;
    AugmentCallback m_clickCallback;
};

class InventoryAugmentsScrollRect : public VantorScrollRect {
    REGISTERED(InventoryAugmentsScrollRect)
public:
    // With a callback it is for fitting, and its cells count only the copies that are free.
    void Init(std::vector<AugmentRow> rows, AugmentCallback clickCallback);
    const std::vector<AugmentRow>& Rows() const { return m_rows; }
    const AugmentCallback& ClickCallback() const { return m_clickCallback; }

private:
    std::vector<AugmentRow> m_rows;
    AugmentCallback m_clickCallback;
};

// A row of a list that is either a heading or cells, and as high as the one that it shows.
class HeadedScrollItem : public VantorScrollerItem {
    REGISTERED(HeadedScrollItem)
protected:
    void ShowAsHeading(bool isHeading);

private:
    Ref<Rectangle> m_separatorParent, m_elementsParent;
};

class InventoryAugmentScrollItem : public HeadedScrollItem {
    REGISTERED(InventoryAugmentScrollItem)
protected:
    void OnIndexChanged(int index) override;

private:
    Ref<Label> m_separatorText;
    std::vector<Ref<AugmentCell>> m_elements;
};

}  // namespace torvex::game
