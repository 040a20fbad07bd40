/*
 * Draws one entry of an offer into a slot. RefreshData stores the offer and the entry, and the
 * later steps read them from the members: ShowContent picks a Show method by the entry's type,
 * then RefreshCrateInfo fills the crate controls from both. The Show methods leave at most one
 * content widget on through ShowOnly, then set the background and the amount. An entry whose car,
 * augment, resource or manufacturer can't be found ends with the content widgets off.
 */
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
#include "ui/kit/widgets.h"
#include "ui/rewards/item_icons.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Type = OfferForegroundImageType;
using Paint = SpritesPalette::Key;

// A missing value and an empty one come out the same, so callers only have to deal with an empty
// string.
std::string ValueOf(const OfferImageMetadata& entry) { return entry.value.value_or(""); }
// Text that doesn't parse becomes a default Guid; the database lookup that follows then decides
// whether there is anything to show.
Guid IdOf(const OfferImageMetadata& entry) { return Guid::Parse(ValueOf(entry)).value_or(Guid()); }
// Holds nothing when value2 doesn't parse as a number, which the callers take as "no tier".
std::optional<int32_t> TierOf(const OfferImageMetadata& entry) {
    return TryParseNumber<int32_t>(entry.value2.value_or(""));
}

// "1,500", "3 × Silver crate"; names in the plural just follow: "3 Silver keys".
std::string AmountOf(const OfferImageMetadata& entry, const std::string& name = "", bool isPlural = false) {
    // Only text that parses as a whole number is reformatted and can take the count form. Other
    // text is kept as it stands, with the name put behind it.
    std::string text = entry.text.value_or("");
    const auto amount = TryParseNumber<int32_t>(text);
    if (amount) text = FormatAmount(*amount);
    if (amount && !name.empty() && !isPlural) return WithCount(text, name);
    // The space goes only between two non-empty parts: no text and "Silver keys" gives "Silver
    // keys", "3" without a name gives "3", and neither gives an empty string, for which ShowAmount
    // hides the layout.
    return text + (text.empty() || name.empty() ? "" : " ") + name;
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
    // ShowContent and RefreshCrateInfo dereference both members without checking again, so neither
    // may run while one is null.
    if (!offer || !entry) return;
    ShowContent();
    RefreshCrateInfo();
}

// ---------------------------------------------------------------- each kind of content

void OfferSlotLayout::ShowContent() {
    // For the kinds with a fixed picture: only the amount comes from the entry, and it gets no
    // name because the currency icon stands beside it.
    const auto show = [this](const char* picture, Paint background, Currency::Type currency) {
        ShowPicture(picture, background, AmountOf(*m_entry), currency);
    };
    // There is no default, so a new kind needs its own case here; without one the slot would keep
    // the content it showed before.
    switch (m_entry->type) {
        case Type::Car: return ShowCar();
        case Type::LootCrate: return ShowLootCrate();
        case Type::Customisation: return ShowCustomisation();
        case Type::Keys: return ShowKeys();
        case Type::FusionCredits: return ShowFusionCredits();
        case Type::Augment: return ShowAugment();
        case Type::Resource: return ShowResource();
        case Type::Cash:
            return show("torvex_racing_cash_3", Paint::RewardItemBackgroundCash, Currency::Type::Cash);
        case Type::Gold:
            return show("torvex_racing_gold_3", Paint::RewardItemBackgroundGold, Currency::Type::Gold);
        case Type::CustomisationCredits:
            return show("torvex_racing_customisation_credits",
                        Paint::RewardItemBackgroundCustomisationCredits,
                        Currency::Type::CustomisationCredits);
        case Type::GiftBox:
            return show("mystery_gift", Paint::RewardItemBackgroundTierD, Currency::Type::None);
        // No picture belongs to this kind, but a text in the entry is still shown.
        case Type::Null: ShowOnly(nullptr); ShowAmount(AmountOf(*m_entry));
    }
}

void OfferSlotLayout::ShowCar() {
    const Shared<CarData> car = CarDatabase::GetByGUID(IdOf(*m_entry));
    if (!car) return ShowOnly(nullptr);
    ShowOnly(m_carSelectElement);
    // The entry's text is optional: a missing one compares as false, and only the exact tag as
    // true.
    if (m_carSelectElement) m_carSelectElement->RefreshData(car, nullptr, m_entry->text == kNoDisplayTag);
    SetBackground(SpritesPalette::GetTierBackgroundSprite(car->Tier));
    ShowAmount(AmountOf(*m_entry));
}

void OfferSlotLayout::ShowLootCrate() {
    struct Crate {
        const char* value;
        Key name, tieredName;
        Paint background;
    };
    // The value does two jobs: it selects the row, and it is also the name of the picture that
    // gets loaded.
    constexpr Crate kCrates[] = {{"bronze_crate", Key::OFFER_LOOT_CRATE_BRONZE,
                                  Key::OFFER_TIERED_LOOT_CRATE_BRONZE, Paint::RewardItemBackgroundBronze},
                                 {"silver_crate", Key::OFFER_LOOT_CRATE_SILVER,
                                  Key::OFFER_TIERED_LOOT_CRATE_SILVER, Paint::RewardItemBackgroundSilver},
                                 {"gold_crate", Key::OFFER_LOOT_CRATE_GOLD, Key::OFFER_TIERED_LOOT_CRATE_GOLD,
                                  Paint::RewardItemBackgroundGold}};
    const std::string value = ValueOf(*m_entry);
    const std::optional<int32_t> tier = TierOf(*m_entry);
    // With the value "silver_crate" and a value2 of "3", the tiered name is used and gets the
    // string of tier 3. Without a tier the plain name is used, with an empty argument.
    for (const Crate& crate : kCrates)
        if (value == crate.value)
            return ShowPicture(
                value, crate.background,
                AmountOf(*m_entry, LocaliseFormat(tier ? crate.tieredName : crate.name,
                                                  tier ? TierDatabase::GetString(*tier) : "")));
    for (const std::string kind : {"resource", "fusion"}) {
        if (value != kind + "_crate") continue;
        Debug::LogError("Add sprite key for {0} crate.", kind);
        Debug::LogError("Add localisation key for {0} crate.", kind);
    }
    // A value outside the table serves as the picture's name itself, on grey and with the bare
    // amount. If it is empty, ShowPicture turns the contents off.
    ShowPicture(value, Paint::RewardItemBackgroundGrey, AmountOf(*m_entry));
}

void OfferSlotLayout::ShowCustomisation() {
    // This lives only until the method returns, and the widget is handed a bare pointer to it.
    const CustomisationItemInfo look(ValueOf(*m_entry));
    ShowOnly(m_customisationImageLayout);
    if (m_customisationImageLayout) m_customisationImageLayout->RefreshData(&look);
    SetBackground(SpritesPalette::GetSprite(Paint::RewardItemBackgroundGrey));
    // The name is put together from the car and the type of customisation. A look without car data
    // adds an empty car name instead of dereferencing null.
    ShowAmount(AmountOf(*m_entry, Format("{0} {1}", look.CarData ? look.CarData->DisplayName : "",
                                         Localise(look.OfferCustomizationTypeKey))));
}

void OfferSlotLayout::ShowKeys() {
    const std::string kind = ValueOf(*m_entry);
    const std::string name = kind == "bronze"   ? Localise(Key::OFFER_KEYS_BRONZE)
                             : kind == "silver" ? Localise(Key::OFFER_KEYS_SILVER)
                             : kind == "gold"   ? Localise(Key::OFFER_KEYS_GOLD)
                                                : "";
    // The kind is part of the picture's name: "bronze" gives "torvex_racing_bronze_keys_3". The
    // names are already plural, hence the true: three of them read "3 Silver keys", without the
    // count sign.
    ShowPicture("torvex_racing_" + kind + "_keys_3", Paint::RewardItemBackgroundGrey,
                AmountOf(*m_entry, name, true));
}

void OfferSlotLayout::ShowFusionCredits() {
    const auto maker = TryParse<Manufacturer>(ValueOf(*m_entry));
    // The value has to parse as a manufacturer; without one there is neither a picture nor a name
    // to show.
    if (!maker) return ShowOnly(nullptr);
    ShowOnly(m_fusionCreditsLayout);
    if (m_fusionCreditsLayout) m_fusionCreditsLayout->RefreshData(*maker, 1);
    SetBackground(SpritesPalette::GetSprite(Paint::RewardItemBackgroundGrey));
    // Passed as a plural, so the amount is simply set before the name with a space.
    ShowAmount(AmountOf(*m_entry, LocaliseFormat(Key::OFFER_FUSION_CREDIT, NameOf(*maker)), true));
}

void OfferSlotLayout::ShowAugment() {
    const Shared<UpgradeAugmentsData> augment = CarUpgradesDatabase::GetAugment(IdOf(*m_entry));
    if (!augment) return ShowOnly(nullptr);
    ShowOnly(m_augmentImageLayout);
    if (m_augmentImageLayout) m_augmentImageLayout->RefreshData(augment);
    // The augment's category stands in for a tier here, while resources share one grey background.
    SetBackground(SpritesPalette::GetTierBackgroundSprite(augment->category));
    ShowAmount(AmountOf(*m_entry, DisplayNameOf(*augment)));
}

void OfferSlotLayout::ShowResource() {
    const Shared<UpgradeResourcesData> resource = CarUpgradesDatabase::GetResource(IdOf(*m_entry));
    if (!resource) return ShowOnly(nullptr);
    ShowOnly(m_resourceImageLayout);
    if (m_resourceImageLayout) m_resourceImageLayout->RefreshData(resource);
    SetBackground(SpritesPalette::GetSprite(Paint::RewardItemBackgroundGrey));
    ShowAmount(AmountOf(*m_entry, DisplayNameOf(*resource)));
}

// ---------------------------------------------------------------- what several of them have

// The others hide. None is left for something that the game doesn't know.
void OfferSlotLayout::ShowOnly(const Ref<Component>& shown) {
    // The list's type is spelled out because the refs point to different widget types and have to
    // convert to one base. A new content widget must be added here, or it would stay visible
    // beside the next one. Background, amount and crate controls are left to their own setters.
    for (const Ref<Component>& content : std::initializer_list<Ref<Component>>{
             m_singleImageLayout, m_carSelectElement, m_customisationImageLayout, m_fusionCreditsLayout,
             m_augmentImageLayout, m_resourceImageLayout})
        SetActive(content, content == shown);
}

void OfferSlotLayout::ShowPicture(const std::string& picture, Paint background, const std::string& amount,
                                  Currency::Type currency) {
    // Treated like an unknown thing: the contents go off and no load is tried.
    if (picture.empty()) return ShowOnly(nullptr);
    ShowOnly(m_singleImageLayout);
    LoadPicture(m_singleImageLayout, picture, ScreenImageFlags::Shop);
    SetBackground(SpritesPalette::GetSprite(background));
    ShowAmount(amount, currency);
}

void OfferSlotLayout::ShowAmount(const std::string& text, Currency::Type currency) {
    // An empty text hides the whole layout, icon included, so nothing inside it needs to be set.
    SetActive(m_amountLayout, !text.empty());
    if (text.empty()) return;
    SetActive(m_amountCurrencyImage, currency != Currency::Type::None);
    if (currency != Currency::Type::None)
        SetSprite(m_amountCurrencyImage, SpritesPalette::GetCurrencySprite(currency));
    SetText(m_amountCurrencyText, text);
    // Only the label hides for the tag. The layout stays on, so a currency's icon still shows
    // without a number.
    SetVisible(m_amountCurrencyText, text != kNoDisplayTag);
}

void OfferSlotLayout::SetBackground(const Shared<Sprite>& sprite) {
    // Without a sprite the image is hidden; the next call that has one shows it again.
    SetVisible(m_backgroundImage, sprite != nullptr);
    SetSprite(m_backgroundImage, sprite);
}

void OfferSlotLayout::RefreshCrateInfo() {
    // The offer can ask for the crate controls too, so they may appear on an entry that isn't a
    // crate itself.
    const bool isShown = m_entry->type == Type::LootCrate || m_offer->IsSetupCorrectlyToShowDropRates();
    // The crate comes from the offer, not from the entry's value, which only names a picture. All
    // slots of one offer therefore show the same crate's data.
    const auto crate = LootCratesDatabase::GetLootCrateByGUID(m_offer->lootCrateId);
    // Missing or malformed text gives a default Guid.
    const Guid pityCar = Guid::Parse(m_offer->pityTimerCarTracked.value_or("")).value_or(Guid());
    // Read only while the crate controls are shown; otherwise a number in value2 of some other
    // kind would put a tier badge on its slot.
    const std::optional<int32_t> tier = isShown ? TierOf(*m_entry) : std::nullopt;

    SetActive(m_lootCrateInfoButton, isShown);
    if (m_lootCrateInfoButton) m_lootCrateInfoButton->RefreshElement(crate, pityCar);
    if (m_offer->nameColor) {
        SetTint(m_lootCrateInfoButtonImage, *m_offer->nameColor);
        SetTint(m_lootCrateInfoText, *m_offer->nameColor);
    }
    SetActive(m_lootCrateTierImage, tier.has_value());
    SetActive(m_lootCrateTierBackground, tier.has_value());
    // The sprite is looked up only for a real tier; without one both tier images were just
    // switched off.
    if (tier)
        SetSprite(m_lootCrateTierImage, m_lootCrateImageUseCorner
                                            ? SpritesPalette::GetTierCornerSprite(*tier)
                                            : SpritesPalette::GetTierLetterSprite(*tier));
    SetActive(m_lootCrateDropRateContainer, isShown);
    if (!isShown || !crate) return;
    if (m_lootCrateContent) m_lootCrateContent->Init(crate, pityCar);
    if (m_lootCrateDropRate) m_lootCrateDropRate->Refresh(crate);
}

}  // namespace torvex::game
