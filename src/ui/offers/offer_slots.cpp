#include "ui/offers/offer_slots.h"

#include "core/number_text.h"
#include "engine/uikit/localisation/texts.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/races/race_database.h"
#include "ui/cars/car_card.h"
#include "ui/crates/crate_lists.h"
#include "ui/crates/crate_widgets.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/item_icons.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Type = OfferForegroundImageType;
using Paint = SpritesPalette::Key;

std::string ValueOf(const OfferImageMetadata& entry) { return entry.value.value_or(""); }
std::optional<Guid> IdOf(const OfferImageMetadata& entry) { return Guid::Parse(ValueOf(entry)); }
std::optional<int32_t> TierOf(const OfferImageMetadata& entry) {
    return TryParseNumber<int32_t>(entry.value2.value_or(""));
}

// Empty for things without one picture for all of their kind.
std::string PictureOf(const OfferImageMetadata& entry) {
    switch (entry.type) {
        case Type::LootCrate: return ValueOf(entry);
        case Type::Cash: return "torvex_racing_cash_3";
        case Type::Gold: return "torvex_racing_gold_3";
        case Type::Keys: return "torvex_racing_" + ValueOf(entry) + "_keys_3";
        case Type::GiftBox: return "mystery_gift";
        case Type::CustomisationCredits: return "torvex_racing_customisation_credits";
        default: return "";
    }
}

std::string CrateName(const OfferImageMetadata& entry) {
    struct Crate {
        const char* value;
        Key name, tieredName;
    };
    constexpr Crate kCrates[] = {
        {"bronze_crate", Key::OFFER_LOOT_CRATE_BRONZE, Key::OFFER_TIERED_LOOT_CRATE_BRONZE},
        {"silver_crate", Key::OFFER_LOOT_CRATE_SILVER, Key::OFFER_TIERED_LOOT_CRATE_SILVER},
        {"gold_crate", Key::OFFER_LOOT_CRATE_GOLD, Key::OFFER_TIERED_LOOT_CRATE_GOLD}};
    const std::optional<int32_t> tier = TierOf(entry);
    for (const Crate& crate : kCrates)
        if (ValueOf(entry) == crate.value)
            return LocaliseFormat(tier ? crate.tieredName : crate.name,
                                  tier ? TierDatabase::GetString(*tier) : "");
    if (ValueOf(entry) == "resource_crate") Debug::LogError("Add localisation key for resource crate.");
    if (ValueOf(entry) == "fusion_crate") Debug::LogError("Add localisation key for fusion crate.");
    return "";
}

std::string KeyName(const OfferImageMetadata& entry) {
    return ValueOf(entry) == "bronze"   ? Localise(Key::OFFER_KEYS_BRONZE)
           : ValueOf(entry) == "silver" ? Localise(Key::OFFER_KEYS_SILVER)
           : ValueOf(entry) == "gold"   ? Localise(Key::OFFER_KEYS_GOLD)
                                        : "";
}

Paint BackgroundOf(const OfferImageMetadata& entry) {
    switch (entry.type) {
        case Type::Gold: return Paint::RewardItemBackgroundGold;
        case Type::Cash: return Paint::RewardItemBackgroundCash;
        case Type::GiftBox: return Paint::RewardItemBackgroundTierD;
        case Type::CustomisationCredits: return Paint::RewardItemBackgroundCustomisationCredits;
        case Type::LootCrate:
        case Type::Keys: break;
        default: return Paint::RewardItemBackgroundGrey;
    }
    if (ValueOf(entry) == "bronze_crate") return Paint::RewardItemBackgroundBronze;
    if (ValueOf(entry) == "silver_crate") return Paint::RewardItemBackgroundSilver;
    if (ValueOf(entry) == "gold_crate") return Paint::RewardItemBackgroundGold;
    if (ValueOf(entry) == "resource_crate") Debug::LogError("Add sprite key for resource crate.");
    if (ValueOf(entry) == "fusion_crate") Debug::LogError("Add sprite key for fusion crate.");
    return Paint::RewardItemBackgroundGrey;
}

}  // namespace

DESCRIBE(OfferSlotLayout, Component) {
    FIELDS(m_backgroundImage, m_singleImageLayout, m_carSelectElement, m_customisationImageLayout,
           m_augmentImageLayout, m_resourceImageLayout, m_fusionCreditsLayout, m_amountLayout,
           m_amountCurrencyImage, m_amountCurrencyText);
    FIELDS(m_lootCrateInfoButton, m_lootCrateInfoButtonImage, m_lootCrateTierImage, m_lootCrateTierBackground,
           m_lootCrateInfoText, m_lootCrateDropRateContainer, m_lootCrateContent, m_lootCrateDropRate,
           m_lootCrateImageUseCorner);
}

void OfferSlotLayout::RefreshData(const Shared<Offer>& offer, const Shared<OfferImageMetadata>& entry) {
    m_offer = offer;
    m_entry = entry;
    if (!offer || !entry) return;
    RefreshPicture();
    RefreshCar();
    RefreshCustomisation();
    RefreshFusionCredits();
    RefreshAugment();
    RefreshResource();
    RefreshLootCrate();
    if (entry->type == Type::Null) RefreshAmount();
}

void OfferSlotLayout::RefreshPicture() {
    const std::string picture = PictureOf(*m_entry);
    SetActive(m_singleImageLayout, !picture.empty());
    if (picture.empty()) return;
    LoadPicture(m_singleImageLayout, picture, ScreenImageFlags::Shop);
    SetTypeBackground();
    RefreshAmount(m_entry->type == Type::LootCrate ? CrateName(*m_entry)
                  : m_entry->type == Type::Keys    ? KeyName(*m_entry)
                                                   : "");
}

void OfferSlotLayout::RefreshCar() {
    const std::optional<Guid> id = m_entry->type == Type::Car ? IdOf(*m_entry) : std::nullopt;
    const Shared<CarData> car = id ? CarDatabase::GetByGUID(*id) : nullptr;
    SetActive(m_carSelectElement, car != nullptr);
    if (!car) return;
    if (m_carSelectElement) m_carSelectElement->RefreshData(car, nullptr, m_entry->text == kNoDisplayTag);
    SetBackground(SpritesPalette::GetTierBackgroundSprite(car->Tier));
    RefreshAmount();
}

void OfferSlotLayout::RefreshCustomisation() {
    SetActive(m_customisationImageLayout, m_entry->type == Type::Customisation);
    if (m_entry->type != Type::Customisation) return;
    const CustomisationItemInfo look(ValueOf(*m_entry));
    if (m_customisationImageLayout) m_customisationImageLayout->RefreshData(&look);
    SetTypeBackground();
    RefreshAmount(Format("{0} {1}", look.CarData ? look.CarData->DisplayName : "",
                         Localise(look.OfferCustomizationTypeKey)));
}

void OfferSlotLayout::RefreshFusionCredits() {
    const auto maker =
        m_entry->type == Type::FusionCredits ? TryParse<Manufacturer>(ValueOf(*m_entry)) : std::nullopt;
    SetActive(m_fusionCreditsLayout, maker.has_value());
    if (!maker) return;
    if (m_fusionCreditsLayout) m_fusionCreditsLayout->RefreshData(*maker, 1);
    SetTypeBackground();
    RefreshAmount(LocaliseFormat(Key::OFFER_FUSION_CREDIT, NameOf(*maker)));
}

void OfferSlotLayout::RefreshAugment() {
    const std::optional<Guid> id = m_entry->type == Type::Augment ? IdOf(*m_entry) : std::nullopt;
    const Shared<UpgradeAugmentsData> augment = id ? CarUpgradesDatabase::GetAugment(*id) : nullptr;
    SetActive(m_augmentImageLayout, augment != nullptr);
    if (!augment) return;
    if (m_augmentImageLayout) m_augmentImageLayout->RefreshData(augment);
    SetBackground(SpritesPalette::GetTierBackgroundSprite(augment->category));
    RefreshAmount(DisplayNameOf(*augment));
}

void OfferSlotLayout::RefreshResource() {
    const std::optional<Guid> id = m_entry->type == Type::Resource ? IdOf(*m_entry) : std::nullopt;
    const Shared<UpgradeResourcesData> resource = id ? CarUpgradesDatabase::GetResource(*id) : nullptr;
    SetActive(m_resourceImageLayout, resource != nullptr);
    if (!resource) return;
    if (m_resourceImageLayout) m_resourceImageLayout->RefreshData(resource);
    SetTypeBackground();
    RefreshAmount(DisplayNameOf(*resource));
}

void OfferSlotLayout::RefreshLootCrate() {
    const bool isShown = m_entry->type == Type::LootCrate || m_offer->IsSetupCorrectlyToShowDropRates();
    const auto crate = LootCratesDatabase::GetLootCrateByGUID(m_offer->lootCrateId);
    const Guid pityCar = Guid::Parse(m_offer->pityTimerCarTracked.value_or("")).value_or(Guid());
    const std::optional<int32_t> tier = isShown ? TierOf(*m_entry) : std::nullopt;

    SetActive(m_lootCrateInfoButton, isShown);
    if (m_lootCrateInfoButton) m_lootCrateInfoButton->RefreshElement(crate, pityCar);
    if (m_offer->nameColor) {
        SetTint(m_lootCrateInfoButtonImage, *m_offer->nameColor);
        SetTint(m_lootCrateInfoText, *m_offer->nameColor);
    }
    SetActive(m_lootCrateTierImage, tier.has_value());
    SetActive(m_lootCrateTierBackground, tier.has_value());
    if (tier)
        SetSprite(m_lootCrateTierImage, m_lootCrateImageUseCorner
                                            ? SpritesPalette::GetTierCornerSprite(*tier)
                                            : SpritesPalette::GetTierLetterSprite(*tier));
    SetActive(m_lootCrateDropRateContainer, isShown);
    if (!isShown || !crate) return;
    if (m_lootCrateContent) m_lootCrateContent->Init(crate, pityCar);
    if (m_lootCrateDropRate) m_lootCrateDropRate->Refresh(crate);
}

void OfferSlotLayout::RefreshAmount(const std::string& label) {
    std::string text = m_entry->text.value_or("");
    const auto amount = TryParseNumber<int32_t>(text);
    if (amount) text = FormatAmount(*amount);
    const bool isPlural = m_entry->type == Type::Keys || m_entry->type == Type::FusionCredits;
    if (amount && !label.empty() && !isPlural)
        text = WithCount(text, label);
    else if (!label.empty())
        text += (text.empty() ? "" : " ") + label;
    SetActive(m_amountLayout, !text.empty());
    if (text.empty()) return;

    const Currency::Type currency = m_entry->type == Type::CustomisationCredits
                                        ? Currency::Type::CustomisationCredits
                                    : m_entry->type == Type::Gold ? Currency::Type::Gold
                                    : m_entry->type == Type::Cash ? Currency::Type::Cash
                                                                  : Currency::Type::None;
    SetActive(m_amountCurrencyImage, currency != Currency::Type::None);
    if (currency != Currency::Type::None)
        SetSprite(m_amountCurrencyImage, SpritesPalette::GetCurrencySprite(currency));
    SetText(m_amountCurrencyText, text);
    SetVisible(m_amountCurrencyText, text != kNoDisplayTag);
}

void OfferSlotLayout::SetBackground(const Shared<Sprite>& sprite) {
    SetVisible(m_backgroundImage, sprite != nullptr);
    SetSprite(m_backgroundImage, sprite);
}

void OfferSlotLayout::SetTypeBackground() {
    SetBackground(SpritesPalette::GetSprite(BackgroundOf(*m_entry)));
}

}  // namespace torvex::game
