// The shop's tab of crates: a tile for each kind, with the player's keys against its price.
#pragma once

#include "core/events/game_event_codes.h"
#include "engine/uikit/screens/screen_base.h"
#include "game/data/crates/loot_crate.h"

namespace torvex::game {

class FrameColour;

std::string CratePictureOf(LootType type);
std::string CrateBackingOf(LootType type);  // what it stands before; empty for crates that aren't for sale
LocalisationKeys CrateTitleOf(LootType type);
// What it is known for: a car, or cash and gold; nothing for crates of parts and of fusion credits.
void ShowTopPrizeOf(const LootCrateData& crate, const Ref<Image>& car, const Ref<Node>& cashAndGold);
void OfferKeys(LootType type, int32_t missing);

class ShopLootCrateItem : public Component {
    REGISTERED(ShopLootCrateItem)
public:
    LootType GetLootType() const { return m_lootType; }
    void RefreshData(const Shared<LootCrateData>& crate);
    void OnButtonClicked();
    void OnBuyButtonClicked() { OfferKeys(m_lootType, 0); }

private:
    LootType m_lootType = LootType::Bronze;
    Ref<FrameColour> m_frameColour;
    Ref<Image> m_backgroundImage, m_crateImage, m_carImage, m_keyIcon;
    Ref<Label> m_price;
    Ref<Node> m_cashAndGold;
    Ref<Node> m_notificationIcon;  // while the keys are enough
    Shared<LootCrateData> m_lootCrateData;
};

class ShopLootOverlay : public VantorScreenBase {
    REGISTERED(ShopLootOverlay)
public:
    static constexpr const char* kShowIntroductionPrefsKey = "CarImports_ShowIntroduction";

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;

private:
    void RefreshCrates();

    std::vector<Ref<ShopLootCrateItem>> m_tiles;
    Ref<Node> m_noCratesPanel;
};

inline constexpr GameEventCode kKeysChangedEvents[] = {
    GameEventCode::UserProfile_BronzeKeysChanged, GameEventCode::UserProfile_SilverKeysChanged,
    GameEventCode::UserProfile_GoldKeysChanged, GameEventCode::UserProfile_ResourceKeysChanged,
    GameEventCode::UserProfile_FusionKeysChanged};

}  // namespace torvex::game
