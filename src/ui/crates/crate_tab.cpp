/*
 * Shows the crates on sale as tiles and leads from a tile to the crate's details or to more keys.
 * ShopLootOverlay asks the crates manager for the current list and matches it by loot type to the
 * tiles it already has; a tile without a match is hidden. The same pass runs when the content is
 * refreshed and when a key count changes. A tile remembers the crate it was last given, and a tap
 * on it hands that crate to the info popup. The free functions turn a loot type or a crate into
 * pictures, a title and a top prize.
 */
#include "ui/crates/crate_tab.h"

#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/popups/ftue_step_data.h"
#include "game/popups/shortfall_data.h"
#include "game/shop/loot_crates_manager.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/crates/crate_popups.h"
#include "ui/kit/frame.h"
#include "ui/kit/palette.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(ShopLootCrateItem, Component) {
    FIELDS(m_lootType, m_frameColour, m_backgroundImage, m_crateImage, m_carImage, m_cashAndGold, m_keyIcon,
           m_price, m_notificationIcon);
    OPERATIONS(OnButtonClicked, OnBuyButtonClicked);
}
DESCRIBE(ShopLootOverlay, VantorScreenBase) { FIELDS(m_tiles, m_noCratesPanel); }

// Lowers just the first letter, so a type named "Gold" gives "gold_crate".
std::string CratePictureOf(LootType type) {
    std::string name = NameOf(type) + "_crate";
    name[0] = static_cast<char>(std::tolower(name[0]));
    return name;
}

std::string CrateBackingOf(LootType type) {
    switch (type) {
        case LootType::Gold: return "Offer_backing_lootcrate_gold";
        case LootType::Silver: return "Offer_backing_lootcrate_silver";
        case LootType::Bronze: return "Offer_backing_lootcrate_bronze";
        case LootType::Resource:
        case LootType::Fusion: return "Crate_Special_Backing";
        default: return "";
    }
}

LocalisationKeys CrateTitleOf(LootType type) {
    using enum LocalisationKeys;
    switch (type) {
        case LootType::Gold: return LOOT_CRATE_GOLD_TITLE;
        case LootType::Silver: return LOOT_CRATE_SILVER_TITLE;
        case LootType::Bronze: return LOOT_CRATE_BRONZE_TITLE;
        case LootType::Cash: return LOOT_CRATE_CASH_TITLE;
        case LootType::Resource: return LOOT_CRATE_RESOURCE_TITLE;
        case LootType::Fusion: return LOOT_CRATE_FUSION_TITLE;
        case LootType::Customisation: return LOOT_CRATE_CUSTOMISATION_TITLE;
        default: return LOOT_CRATE_ICON_LABEL;
    }
}

// Shows at most one of the two nodes. An image name of "cash_gold" marks a crate without a car;
// another name, say "x", loads "x_Panel" into the car image. Resource and fusion crates hide both,
// whatever their image name.
void ShowTopPrizeOf(const LootCrateData& crate, const Ref<Image>& car, const Ref<Node>& cashAndGold) {
    const bool isSpecial = crate.m_type == LootType::Resource || crate.m_type == LootType::Fusion;
    const bool hasCar = !isSpecial && crate.m_imageName != "cash_gold";
    SetActive(car, hasCar);
    SetActive(cashAndGold, !isSpecial && !hasCar);
    if (hasCar) LoadPicture(car, crate.m_imageName + "_Panel", ScreenImageFlags::Car);
}

// Kinds for which KeyOf gives None open nothing. The buy button passes 0 as the missing count.
void OfferKeys(LootType type, int32_t missing) {
    const Currency::Type key = LootCratesManager::KeyOf(type);
    if (key != Currency::Type::None) MiniShopPopupData::Show(key, missing);
}

void ShopLootOverlay::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    RefreshCrates();
}

void ShopLootOverlay::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    // Price labels and badges depend on key counts, which would go stale if keys arrived while the
    // tab is open.
    for (const GameEventCode code : kKeysChangedEvents) SubscribeTo(code, [this] { RefreshCrates(); });
    // A preference that was never written counts as true, so the first visit shows the
    // introduction. It is cleared before the popup opens, and later visits return here.
    if (!VantorPlayerPrefs::GetBool(kShowIntroductionPrefsKey, true)) return;
    VantorPlayerPrefs::SetBool(kShowIntroductionPrefsKey, false);
    Navigation::OpenPopup(PopupNames::FTUEInfoPopup, Make<FTUEInfoPopupData>(FTUEInfo::CarImports));
}

void ShopLootOverlay::RefreshCrates() {
    const std::vector<Shared<LootCrateData>> crates = Game::LootCratesManager()->ShopCrates();
    for (const Ref<ShopLootCrateItem>& tile : m_tiles) {
        // Stays null when no crate has the tile's type, which hides the tile. If two crates share
        // a type, the later one in the list wins.
        Shared<LootCrateData> shown;
        for (const Shared<LootCrateData>& crate : crates)
            if (crate->m_type == tile->GetLootType()) shown = crate;
        SetActive(tile, shown != nullptr);
        if (shown) tile->RefreshData(shown);
    }
    // An empty list has just hidden the tiles, and this panel takes their place.
    SetActive(m_noCratesPanel, crates.empty());
}

void ShopLootCrateItem::RefreshData(const Shared<LootCrateData>& crate) {
    // Kept for OnButtonClicked, which does nothing until a crate has been set.
    m_lootCrateData = crate;
    const int32_t keys = LootCratesManager::KeysOwned(m_lootType);
    m_frameColour->SetColour(Palette::GetColour(Palette::LootTypeToLootKey(m_lootType)));
    LoadPicture(m_backgroundImage, CrateBackingOf(m_lootType), ScreenImageFlags::Shop);
    LoadPicture(m_crateImage, CratePictureOf(m_lootType), ScreenImageFlags::Shop);
    ShowTopPrizeOf(*crate, m_carImage, m_cashAndGold);
    SetSprite(m_keyIcon, SpritesPalette::GetLootTypeSprite(m_lootType));
    // Keys owned come first, then the price: 1200 keys against a price of 5 read "1,200 / 5".
    SetText(m_price, FormatNumber("{0:#,##0} / {1:#,##0}", keys, crate->m_keyPrice));
    // Exactly enough counts: 5 keys at a price of 5 show the icon, 4 don't.
    SetActive(m_notificationIcon, keys >= crate->m_keyPrice);
}

void ShopLootCrateItem::OnButtonClicked() {
    if (m_lootCrateData)
        Navigation::OpenPopup(PopupNames::LootCrateInfoPopup, Make<LootCratePopupData>(m_lootCrateData));
}

namespace {

// The introduction is switched off first, or its popup would open over the sample.
const ScreenSample kSample({.name = ScreenNames::ShopScreen, .variant = "crates", .data = [] {
                                VantorPlayerPrefs::SetBool(ShopLootOverlay::kShowIntroductionPrefsKey, false);
                                return OverlayNames::ShopLootOverlay;
                            }});

}  // namespace

}  // namespace torvex::game
