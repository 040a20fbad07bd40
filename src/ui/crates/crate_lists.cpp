/*
 * Fills two recycled lists from the rows built by ListOdds and ListContents. A list's Init stores
 * its rows and resets the count; each scroll item then finds the list through its parents, reads
 * the entry at its own index and hands it to one or more LootCrateInfoElement cards.
 */
#include "ui/crates/crate_lists.h"

#include "engine/uikit/localisation/texts.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {
namespace {

void ShowFromStart(VantorScrollRect& list, size_t count) {
    // The rows must be stored before this is called, because items read them by index.
    list.SetItemCount(static_cast<int>(count));
    list.RefreshContent();
    if (!list.IsShort()) list.ResetPosition();
}

}  // namespace

DESCRIBE(LootCrateInfoElement, Component) {
    FIELDS(m_openingBracket, m_middleBracket, m_closingBracket, m_pityMark, m_rollLabel, m_dropRateLabel,
           m_rewardItem, m_showNumRolls);
}
DESCRIBE(LootCrateInfoScrollRect, VantorScrollRect) {}
DESCRIBE(LootCrateInfoScrollItem, VantorScrollerItem) { FIELDS(m_lootCrateInfoElement); }
DESCRIBE(LootCrateContentsScrollRect, VantorScrollRect) {
    FIELDS(m_expandAugmentsAndResources, m_addSeparatorBetweenRolls);
}
DESCRIBE(LootCrateContentsScrollItem, VantorScrollerItem) { FIELDS(m_lootCrateInfoElements); }

void LootCrateInfoElement::RefreshData(const std::optional<LootCrateInfoData>& row) {
    using enum LootCrateInfoData::BracketTypeData;
    // A row without a reward is a header, and an empty cell is neither, so all the parts switched
    // below go off for it.
    const bool isPrize = row && row->RewardItemData;
    SetActive(m_openingBracket, row && !isPrize);
    // isPrize comes first because an empty row must not be dereferenced.
    SetActive(m_middleBracket, isPrize && row->BracketType == Middle);
    SetActive(m_closingBracket, isPrize && row->BracketType == Closing);
    SetActive(m_pityMark, isPrize && row->IsPityCar);
    SetActive(m_rewardItem, isPrize);
    SetActive(m_dropRateLabel, isPrize);
    if (isPrize) {
        m_rewardItem->RefreshData(row->RewardItemData);
        SetText(m_dropRateLabel, FormatChance(row->RewardItemDropChance));
    } else if (row) {
        SetText(m_rollLabel, m_showNumRolls ? LocaliseFormat(LocalisationKeys::CRATE_ROLL_WITH_TOTAL,
                                                             row->Roll, row->NumRolls)
                                            : LocaliseFormat(LocalisationKeys::CRATE_ROLL, row->Roll));
    }
}

void LootCrateInfoScrollRect::Init(const Shared<LootCrateData>& crate, const Guid& pityCar) {
    // Without a crate the list keeps its earlier rows and count.
    if (!crate) return;
    m_rows = ListOdds(crate, pityCar);
    ShowFromStart(*this, m_rows.size());
}

void LootCrateInfoScrollItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    const auto list = FindInParents<LootCrateInfoScrollRect>(Inactive::Too);
    if (list && index >= 0 && index < std::ssize(list->Rows()))
        m_lootCrateInfoElement->RefreshData(list->Rows()[static_cast<size_t>(index)]);
}

void LootCrateContentsScrollRect::Init(const Shared<LootCrateData>& crate, const Guid& pityCar) {
    if (!crate) return;
    m_groups = ListContents(crate, pityCar, m_expandAugmentsAndResources, m_addSeparatorBetweenRolls);
    // The count is of grid rows, not of prizes.
    ShowFromStart(*this, m_groups.size());
}

void LootCrateContentsScrollItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    const auto list = FindInParents<LootCrateContentsScrollRect>(Inactive::Too);
    if (!list || index < 0 || index >= std::ssize(list->Groups())) return;
    const LootCrateInfoDataGroup& group = list->Groups()[static_cast<size_t>(index)];
    // Elements past the end of the group are cleared, so a reused item shows no leftovers. A roll
    // of 7 cells fills one group and puts 2 in the next, whose other 3 are empty.
    for (size_t i = 0; i < m_lootCrateInfoElements.size(); ++i)
        m_lootCrateInfoElements[i]->RefreshData(i < group.size() ? group[i] : std::nullopt);
}

}  // namespace torvex::game
