// Small pieces of the crate popups, which offers and race events use too.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/crates/loot_crate.h"

namespace torvex::game {

class CarSelectElement;

// Leads to all that a crate can hold, or to an article of the help desk.
class LootBoxInfoButtonElement : public Component {
    REGISTERED(LootBoxInfoButtonElement)
public:
    // The pity car is the one that an offer guarantees sooner or later; all zero for none.
    void RefreshElement(const Shared<LootCrateData>& crate, const Guid& pityCar);
    void RefreshElement(const std::string& article);
    void RefreshElement(LootType type);  // the article about such crates
    void OnLootBoxInfoClicked();

private:
    std::string m_helpshiftUrl;  // the article, while there is no crate; empty for all of them
    Shared<LootCrateData> m_lootCrateData;
    Guid m_pityCarGUID;
};

// The crate's sign, with as many straps as its kind has on the pictures.
class LootCrateIcon : public Component {
    REGISTERED(LootCrateIcon)
public:
    void Refresh();
    void Refresh(LootType type);

private:
    LootType m_lootType = LootType::Bronze;
    Ref<Image> m_crateIcon;
    std::optional<Colour> m_iconColor;  // the template's
};

// "4 prizes".
class LootCrateInfoDropRateContainer : public Component {
    REGISTERED(LootCrateInfoDropRateContainer)
public:
    void Refresh(const Shared<LootCrateData>& crate);

private:
    Ref<Label> m_numRollsLabel;
};

// A tier's letter and its chance.
class LootCrateInfoDropRateElement : public Component {
    REGISTERED(LootCrateInfoDropRateElement)
public:
    void RefreshData(int32_t tier, float dropRate);  // a share, 0 to 1

private:
    Ref<Label> m_dropRateText;
    Ref<Image> m_tierImage;
};

// A reward in a few words: a car with its points, or an amount.
class LootCrateInfoRewardItem : public Component {
    REGISTERED(LootCrateInfoRewardItem)
public:
    struct Data {
        RewardType type = RewardType::None;
        Guid id;           // of a car: the owned one or the model
        int32_t tier = 0;  // of a part, from 1
        int32_t amount = 0;
    };
    void RefreshData(const std::optional<Data>& data);  // none hides it

private:
    void RefreshItem(const Data& data);

    Ref<Node> m_panel, m_itemPanel;
    Ref<CarSelectElement> m_carPanel;
    Ref<Label> m_typeText, m_itemAmountText;
    Ref<Image> m_itemImage, m_itemTierImage;
    OrderedMap<RewardType, Asset<Sprite>> m_sprites;
};

}  // namespace torvex::game
