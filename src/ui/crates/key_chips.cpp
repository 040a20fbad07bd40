/*
 * Shows how many keys the player owns as a row of chips, one for each kind in k_shopLootTypeArray.
 * The panel makes its chips at the first refresh and finds them by position, so chip i belongs to
 * entry i of the array. A tap on a chip leads to the offer for its kind of key.
 */
#include "ui/crates/key_chips.h"

#include "game/shop/loot_crates_manager.h"
#include "ui/crates/crate_tab.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// The order here is the order of the chips, and both EnsureKeys and RefreshData count on it.
constexpr LootType k_shopLootTypeArray[] = {LootType::Bronze, LootType::Silver, LootType::Gold};

}  // namespace

DESCRIBE(ShopLootKeyItem, Component) {
    FIELDS(m_lootType, m_keyIcon, m_amountText, m_plusIcon);
    OPERATIONS(OnButtonClicked);
}
DESCRIBE(ShopLootKeysPanel, Component) {}

void ShopLootKeyItem::RefreshData(int32_t amount) {
    const Colour colour = Palette::GetColour(Palette::LootTypeToLootKey(m_lootType));
    SetText(m_amountText, FormatAmount(amount));
    SetSprite(m_keyIcon, SpritesPalette::GetLootTypeSprite(m_lootType));
    SetTint(m_keyIcon, colour);
    // A chip set to a kind outside the array, such as fusion, shows no plus.
    SetActive(m_plusIcon, std::ranges::count(k_shopLootTypeArray, m_lootType) > 0);
}

void ShopLootKeyItem::OnButtonClicked() { OfferKeys(m_lootType, 0); }

void ShopLootKeysPanel::EnsureKeys() {
    // The chips are made once; later refreshes reuse them.
    if (!m_lootKeys.empty()) return;
    EnsureChildren(GetNode(), "ShopLootKeyItem", static_cast<int>(std::size(k_shopLootTypeArray)));
    m_lootKeys = GetNode()->FindAllInChildren<ShopLootKeyItem>();
    for (size_t i = 0; i < m_lootKeys.size(); ++i) m_lootKeys[i]->Init(k_shopLootTypeArray[i]);
}

void ShopLootKeysPanel::RefreshData() {
    for (const LootType type : k_shopLootTypeArray) RefreshData(type, LootCratesManager::KeysOwned(type));
}

void ShopLootKeysPanel::RefreshData(LootType type, int32_t amount) {
    EnsureKeys();
    // Gold is found at 2. A kind that isn't in the array gives 3, one past the last chip, and is
    // ignored.
    const auto chip = std::ranges::find(k_shopLootTypeArray, type) - std::begin(k_shopLootTypeArray);
    if (chip < std::ssize(m_lootKeys)) m_lootKeys[chip]->RefreshData(amount);
}

}  // namespace torvex::game
