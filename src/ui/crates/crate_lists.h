// A crate's odds as a row of cards, and its contents as a grid.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "ui/crates/crate_odds.h"

namespace torvex::game {

// Declares two scrolling lists over the same crate data, one entry per item in the first and a
// group of entries per item in the second. The lists own the rows, the items only look them up by
// index, and both draw through the same card element.
class RewardItem;

// A roll's header, a prize with its chance, or nothing.
class LootCrateInfoElement : public Component {
    REGISTERED(LootCrateInfoElement)
public:
    // An empty row blanks the card, which fills out short grid rows.
    void RefreshData(const std::optional<LootCrateInfoData>& row);

private:
    Ref<Node> m_openingBracket, m_middleBracket, m_closingBracket, m_pityMark;
    Ref<Label> m_rollLabel, m_dropRateLabel;
    Ref<RewardItem> m_rewardItem;
    bool m_showNumRolls = false;
};

class LootCrateInfoScrollRect : public VantorScrollRect {
    REGISTERED(LootCrateInfoScrollRect)
public:
    void Init(const Shared<LootCrateData>& crate, const Guid& pityCar);
    const std::vector<LootCrateInfoData>& Rows() const { return m_rows; }

private:
    // Replaced as a whole by Init, so references from Rows() shouldn't be kept across it.
    std::vector<LootCrateInfoData> m_rows;
};

class LootCrateInfoScrollItem : public VantorScrollerItem {
    REGISTERED(LootCrateInfoScrollItem)
protected:
    void OnIndexChanged(int index) override;

private:
    Ref<LootCrateInfoElement> m_lootCrateInfoElement;
};

class LootCrateContentsScrollRect : public VantorScrollRect {
    REGISTERED(LootCrateContentsScrollRect)
public:
    void Init(const Shared<LootCrateData>& crate, const Guid& pityCar);
    const std::vector<LootCrateInfoDataGroup>& Groups() const { return m_groups; }

private:
    // Set on the node and read at each Init, so a change shows only after the next one.
    bool m_expandAugmentsAndResources = false, m_addSeparatorBetweenRolls = false;
    std::vector<LootCrateInfoDataGroup> m_groups;
};

class LootCrateContentsScrollItem : public VantorScrollerItem {
    REGISTERED(LootCrateContentsScrollItem)
protected:
    void OnIndexChanged(int index) override;

private:
    std::vector<Ref<LootCrateInfoElement>> m_lootCrateInfoElements;
};

}  // namespace torvex::game
