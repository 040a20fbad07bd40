// The player's keys of one kind, with the way to more of them.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/crates/loot_crate.h"

namespace torvex::game {

class ShopLootKeyItem : public Component {
    REGISTERED(ShopLootKeyItem)
public:
    void Init(LootType type) { m_lootType = type; }
    void RefreshData(int32_t amount);
    void OnButtonClicked();

private:
    LootType m_lootType = LootType::Bronze;
    Ref<Image> m_keyIcon;
    Ref<Label> m_amountText;
    Ref<Graphic> m_plusIcon;  // for keys that can be bought
};

// Chips for bronze, silver and gold keys.
class ShopLootKeysPanel : public Component {
    REGISTERED(ShopLootKeysPanel)
public:
    void RefreshData();  // from the player's profile
    void RefreshData(LootType type, int32_t amount);

private:
    void EnsureKeys();

    std::vector<Ref<ShopLootKeyItem>> m_lootKeys;
};

}  // namespace torvex::game
