/*
 * Lays out augments as rows under makers' headings and shows them in a scrolling list. The two row
 * builders append to a shared vector, so a caller can add one maker after another; Init then hands
 * the finished rows to the list. Each scroll item finds its list among its parents, reads the row
 * at its index and fills its cells. The click callback travels the same way, and whether it is set
 * decides how a cell counts copies and what a tap does.
 */
#include "ui/upgrade/augment_list.h"

#include "engine/uikit/group.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/navigation.h"
#include "game/base/game.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/item_icons.h"
#include "ui/upgrade/augment_popups.h"

namespace torvex::game {

DESCRIBE(AugmentCell, Component) {
    FIELDS(m_element, m_picture, m_augment, m_nameText, m_effectText, m_amountText, m_equipped,
           m_allEquipped);
    OPERATIONS(OnClick);
}
DESCRIBE(InventoryAugmentsScrollRect, VantorScrollRect) {}
DESCRIBE(HeadedScrollItem, VantorScrollerItem) { FIELDS(m_separatorParent, m_elementsParent); }
DESCRIBE(InventoryAugmentScrollItem, HeadedScrollItem) { FIELDS(m_separatorText, m_elements); }

std::string EffectOf(const UpgradeAugmentsData& augment) {
    // Torque is looked at first, so an augment that has both effects is named for its power.
    if (augment.torque > 0) return Localise(LocalisationKeys::CAR_UPGRADE_AUGMENTS_POWER);
    return augment.boostduration > 0 ? Localise(LocalisationKeys::CAR_UPGRADE_AUGMENTS_NITROUS) : "";
}

std::string MakerHeading(Manufacturer maker) {
    return maker == Manufacturer::None ? Localise(LocalisationKeys::INVENTORY_AUGMENTS_GENERIC)
                                       : NameOf(maker);
}

void AddAugmentRows(std::vector<AugmentRow>& rows, Manufacturer maker, const AugmentsList& augments) {
    if (augments.IsEmpty()) return;
    rows.push_back({maker});
    // Two passes over the same list, the first for categories 5 to 3 and the second for 2 and
    // below. The column is the distance from the highest: with 5, category 3 goes to column 2,
    // while category 2 gives 3 and is left to the next pass.
    for (const int32_t highest : {5, 2}) {
        const size_t first = rows.size();
        std::array<size_t, 3> filled{};
        for (const Shared<UpgradeAugmentsData>& augment : augments) {
            const int32_t column = highest - augment->category;
            if (column < 0 || column >= std::ssize(filled)) continue;
            // Each column fills downwards by itself. Categories 5, 5, 3 give one row with 5 and 3
            // and a gap between them, then a row with just the second 5. A column grows by one at
            // a time, so the row is at most one past the end.
            const size_t row = first + filled[column]++;
            if (row == rows.size()) rows.emplace_back();
            rows[row].cells[column] = augment;
        }
    }
}

void AddDenseAugmentRows(std::vector<AugmentRow>& rows, Manufacturer maker, const AugmentsList& augments) {
    if (augments.IsEmpty()) return;
    std::vector<Shared<UpgradeAugmentsData>> sorted(augments.begin(), augments.end());
    // Stable, so augments of the same category keep the order in which they came.
    std::ranges::stable_sort(sorted, std::greater(), &UpgradeAugmentsData::category);
    rows.push_back({maker});
    for (size_t i = 0; i < sorted.size(); ++i) {
        const size_t column = i % rows.back().cells.size();
        // A new row begins at every third augment, the first included, so the heading's own cells
        // stay empty. Four augments make a full row and one with a single cell used.
        if (column == 0) rows.emplace_back();
        rows.back().cells[column] = sorted[i];
    }
}

// ---------------------------------------------------------------- a cell

void AugmentCell::RefreshData(const Shared<UpgradeAugmentsData>& augment, AugmentCallback clickCallback) {
    constexpr float kUnownedAlpha = 0.4f;
    // Stored even when null, so that a reused cell forgets its former augment and OnClick finds
    // nothing to act on.
    m_augmentData = augment;
    m_clickCallback = std::move(clickCallback);
    SetActive(m_element, augment != nullptr);
    if (!augment) return;

    const Shared<InventoryAugment> owned = Game::UserAugmentsManager()->GetInventoryAugment(augment->id);
    const int32_t total = owned ? owned->total : 0, equipped = owned ? owned->equipped : 0;
    m_picture->SetAlpha(owned ? 1 : kUnownedAlpha);
    m_augment->RefreshData(augment);
    SetText(m_nameText, DisplayNameOf(*augment));
    SetText(m_effectText, Format("{0} {1} PP", EffectOf(*augment), FormatGain(augment->pp)));
    SetActive(m_amountText, owned != nullptr);
    // With 3 copies and 1 fitted, a list for fitting shows ×2 and the inventory shows ×3.
    SetText(m_amountText, Format("×{0}", m_clickCallback ? total - equipped : total));
    SetActive(m_equipped, equipped > 0);
    // Without the check for ownership, 0 == 0 would mark an augment that the player doesn't have.
    SetActive(m_allEquipped, owned && equipped == total);
}

void AugmentCell::OnClick() {
    // Looked up afresh, as the counts may have changed since the cell was drawn. In a list for
    // fitting, a free copy goes to the callback, and if all are fitted the transfer popup opens
    // instead.
    const auto owned =
        m_augmentData ? Game::UserAugmentsManager()->GetInventoryAugment(m_augmentData->id) : nullptr;
    if (!owned) return;
    if (m_clickCallback && owned->equipped < owned->total) return m_clickCallback(*owned);
    Navigation::OpenPopup(
        m_clickCallback ? PopupNames::TransferAugmentPopup : PopupNames::InventorySellAugmentsPopup,
        Make<AugmentPopupData>(m_augmentData));
}

// ---------------------------------------------------------------- the list

void InventoryAugmentsScrollRect::Init(std::vector<AugmentRow> rows, AugmentCallback clickCallback) {
    // The rows must be in place before the count is set, since items read them by index.
    m_rows = std::move(rows);
    m_clickCallback = std::move(clickCallback);
    SetItemCount(static_cast<int>(m_rows.size()));
    RefreshContent();
}

void HeadedScrollItem::ShowAsHeading(bool isHeading) {
    SetActive(m_separatorParent, isHeading);
    SetActive(m_elementsParent, !isHeading);
    RectTransform().size.y = (isHeading ? m_separatorParent : m_elementsParent)->size.y;
    OnRectangleResized();
}

void InventoryAugmentScrollItem::OnIndexChanged(int index) {
    HeadedScrollItem::OnIndexChanged(index);
    // Inactive parents are searched too, so the list is found even while it is hidden.
    const Ref<InventoryAugmentsScrollRect> list = FindInParents<InventoryAugmentsScrollRect>(Inactive::Too);
    if (index < 0 || index >= std::ssize(list->Rows())) return;

    const AugmentRow& row = list->Rows()[index];
    ShowAsHeading(row.heading.has_value());
    if (row.heading) SetText(m_separatorText, MakerHeading(*row.heading));
    FillRows(m_elements, row.cells, [&](AugmentCell& cell, const Shared<UpgradeAugmentsData>& augment) {
        // The cell keeps its own copy of the callback, so one newly given to Init reaches it only
        // through a refresh.
        cell.RefreshData(augment, list->ClickCallback());
    });
}

}  // namespace torvex::game
