/*
 * Works out the name, tier and reveal sound of a reward and draws it on a card. RefreshData stores
 * the reward and clears the card before it picks a refresh method by type; that method reads the
 * stored reward, switches on its own layout and sets caption, amount and colours. Plain amounts
 * share one table of looks, which the names use too. A customisation may be drawn twice, first as
 * a small icon and later as a photograph, if the card still holds the same reward when the capture
 * arrives.
 */
#include "ui/rewards/reward_item.h"

#include "core/letter_case.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/customisation/car_customisation.h"
#include "game/data/cars/manufacturer_database.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/car_image_capture_load_queue.h"
#include "ui/cars/car_card.h"
#include "ui/kit/number_ticker.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/item_icons.h"

namespace torvex::game {
namespace {

using Text = LocalisationKeys;
using Tint = Palette::Key;
using Icon = SpritesPalette::Key;

// A reward that is nothing but an amount.
struct CurrencyLook {
    // The key by which a row is found. A type without a row gets an empty name and an empty card.
    RewardType type;
    // The Cash row's image is used only when there is no usable prize range; otherwise
    // CashImageName picks one by amount.
    const char* image;
    bool isCount;  // "x5"
    // Without a value the small icon beside the amount is hidden.
    std::optional<Icon> icon;
    Tint colour;
    // None leaves the card's caption empty, and DisplayNameOf falls back to the name of the enum
    // value.
    Text name;
    Icon background;
};

// clang-format off
constexpr CurrencyLook kCurrencyLooks[] = {
    {RewardType::Cash, "torvex_racing_cash_3", false, Icon::Cash, Tint::Cash, Text::REWARD_TYPE_CASH, Icon::RewardItemBackgroundCash},
    {RewardType::Gold, "torvex_racing_gold_3", false, Icon::Gold, Tint::Gold, Text::REWARD_TYPE_GOLD, Icon::RewardItemBackgroundGold},
    {RewardType::XP, "torvex_racing_xp", false, {}, Tint::XP, Text::None, Icon::RewardItemBackgroundGrey},
    {RewardType::GoldKeys, "torvex_racing_gold_keys_3", true, {}, Tint::GoldKey, Text::REWARD_TYPE_GOLD_KEYS, Icon::RewardItemBackgroundGold},
    {RewardType::SilverKeys, "torvex_racing_silver_keys_3", true, {}, Tint::SilverKey, Text::REWARD_TYPE_SILVER_KEYS, Icon::RewardItemBackgroundSilver},
    {RewardType::BronzeKeys, "torvex_racing_bronze_keys_3", true, {}, Tint::BronzeKey, Text::REWARD_TYPE_BRONZE_KEYS, Icon::RewardItemBackgroundBronze},
    {RewardType::ClubPoints, "ClubPointsLogo", false, Icon::ClubPoints, Tint::ClubPoint, Text::REWARD_TYPE_CLUB_POINTS, Icon::RewardItemBackgroundGrey},
    {RewardType::ResourceKeys, "torvex_racing_resource_keys_3", true, {}, Tint::ResourceKey, Text::REWARD_TYPE_RESOURCE_KEYS, Icon::RewardItemBackgroundResourceKey},
    {RewardType::FusionKeys, "torvex_racing_fusion_keys_3", true, {}, Tint::FusionKey, Text::REWARD_TYPE_FUSION_KEYS, Icon::RewardItemBackgroundFusionKey},
    {RewardType::CustomisationCredits, "torvex_racing_customisation_credits", true, Icon::CustomisationCredits, Tint::CustomisationCredits,
     Text::REWARD_TYPE_CUSTOMISATION_CREDITS, Icon::RewardItemBackgroundCustomisationCredits},
};
// clang-format on

std::string CustomisationKeyOf(const RewardItemData& reward) {
    // A reward without a valid id carries the customisation's key itself. With an id it points to
    // an item that the player holds, whose key is looked up among the unequipped ones. No match
    // gives an empty key, which callers must check before they build a CustomisationItemInfo.
    if (!reward.m_id.IsValid()) return reward.m_stringId;
    for (const auto& owned : Game::UserCarManager()->UnequippedCustomisations())
        if (owned->customisationGUID() == reward.m_id) return owned->customisationId.value_or("");
    return "";
}

// The car's base look with this one item.
Shared<CarVariant> VariantWearing(const CustomisationItemInfo& item) {
    using Type = CustomisationItemInfo::CustomisationType;
    // Passes the id to the slot of its own type and an empty string to the other three. A decal,
    // for example, fills only the second slot.
    const auto slot = [&](Type type) { return item.CustomizationType == type ? item.CustomizationId : ""; };
    const auto records =
        Make<CarCustomisationRecords>(*Game::CarCustomisationDatabase(), slot(Type::CaliperColor),
                                      slot(Type::Decal), slot(Type::CarPaint), slot(Type::WheelColor), false);
    return CarCustomisation::Create({}, item.CarData, records)->Variant();
}

}  // namespace

// The id can mean two things: a car in the player's garage, or a model. The garage is asked first,
// and an owned car leads to its model's GUID. Otherwise the id itself is taken as the model's.
Shared<CarData> CarOf(const RewardItemData& reward) {
    if (reward.m_type != RewardType::Car || !reward.m_id.IsValid()) return nullptr;
    const Shared<UserCar> owned = Game::UserCarManager()->GetUserCar(reward.m_id);
    return CarDatabase::GetByGUID(owned ? owned->carGUID() : reward.m_id);
}

// CarOf returns null for other types, so cars can be tried first. Resources and augments use their
// category as the tier. Everything else, and an item that isn't found, gives -1.
int32_t TierOf(const RewardItemData& reward) {
    if (const Shared<CarData> car = CarOf(reward)) return car->Tier;
    Shared<UpgradeItemData> item;
    if (reward.m_type == RewardType::Resource) item = CarUpgradesDatabase::GetResource(reward.m_id);
    if (reward.m_type == RewardType::Augment) item = CarUpgradesDatabase::GetAugment(reward.m_id);
    return item ? item->category : -1;
}

// They count only for cars of that maker.
static std::string NameOfFusionCredits(Manufacturer maker) {
    // Without a maker the general name is used, as there is nothing to put into the placeholder.
    return maker == Manufacturer::None
               ? Localise(Text::FUSION_CREDITS)
               : LocaliseFormat(Text::FUSION_CREDITS_CAMELCASE, torvex::NameOf(maker));
}

std::string DisplayNameOf(const RewardItemData& reward) {
    switch (reward.m_type) {
        case RewardType::Car: {
            const Shared<CarData> car = CarOf(reward);
            return car ? car->DisplayName : "";
        }
        case RewardType::Resource: {
            const Shared<UpgradeResourcesData> resource = CarUpgradesDatabase::GetResource(reward.m_id);
            if (resource) return DisplayNameOf(*resource);
            // A random resource may have no row of its own, so its name is made from the category.
            // If it is not marked as random either, the name is empty.
            return reward.m_isRandomItem ? LocaliseFormat(Text::RESOURCE_NAME_GENERIC, reward.m_category)
                                         : "";
        }
        case RewardType::Augment: {
            const Shared<UpgradeAugmentsData> augment = CarUpgradesDatabase::GetAugment(reward.m_id);
            return augment ? DisplayNameOf(*augment) : "";
        }
        case RewardType::FusionCredits: return NameOfFusionCredits(reward.m_manufacturer);
        case RewardType::Customisation: {
            const std::string key = CustomisationKeyOf(reward);
            // Returning here keeps an empty key from being looked up in the tables and logged.
            if (key.empty()) return "";
            const CustomisationItemInfo item(key);
            // The name starts with the car, so without a model there is none to give.
            return item.CarData ? Format("{0} {1}", item.CarData->DisplayName,
                                         Localise(item.OfferCustomizationTypeKey))
                                : "";
        }
        default: {
            // Types without a case of their own are searched in the table by their type field.
            const auto* look = std::ranges::find(kCurrencyLooks, reward.m_type, &CurrencyLook::type);
            if (look == std::end(kCurrencyLooks)) return "";
            // The amount comes first: a Gold reward whose value string is "500" reads as 500
            // followed by the localised name of gold.
            return Format("{0} {1}", LocaliseNumber(reward.ValueString()),
                          look->name == Text::None ? NameOf(look->type) : Localise(look->name));
        }
    }
}

// Accepts a null reward. Tier 1 plays RewardCarTierD and tier 5 plays RewardCarTierS; other
// rewards, and cars outside that range, get the general sound.
SoundClipNames RevealSoundOf(const Shared<RewardItemData>& reward) {
    using enum SoundClipNames;
    constexpr SoundClipNames kByTier[] = {RewardCarTierD, RewardCarTierC, RewardCarTierB, RewardCarTierA,
                                          RewardCarTierS};
    const Shared<CarData> car = reward ? CarOf(*reward) : nullptr;
    return car && car->Tier >= 1 && car->Tier <= 5 ? kByTier[car->Tier - 1] : SoundClipNames::RewardItem;
}
DESCRIBE(RewardItem, Component) {
    FIELDS(m_panel, m_highlightPanel, m_itemPanel, m_hiddenRewardPanel, m_hiddenRewardImage,
           m_hiddenRewardCarImageName, m_highlightImage, m_spotlightImage, m_backgroundImage,
           m_rewardTypeText, m_rewardTypeUpperCase, m_carItemPanel);
    FIELDS(m_itemAmountPanel, m_itemAmountIcon, m_itemAmountText, m_itemAmountTicker, m_singleImageLayout,
           m_resourceImageLayout, m_augmentImageLayout, m_customisationImageLayout, m_fusionCreditsLayout,
           m_augmentShowOnlyTierName, m_customisationUseCarPanel);
}

void RewardItem::RefreshData(const Shared<RewardItemData>& reward, const Options& options) {
    // The refresh methods take no reward and read this field, so it must be set before they are
    // called.
    m_rewardData = reward;
    // Clearing comes before the null check, so a card without a reward is emptied as well as
    // hidden.
    Clear();
    SetActive(m_panel, reward != nullptr);
    SetActive(m_highlightPanel, reward != nullptr);
    if (!reward) return;

    // Cars are drawn in a panel of their own. The other types share the item panel.
    SetActive(m_itemPanel, reward->m_type != RewardType::Car);
    switch (reward->m_type) {
        case RewardType::Car: return RefreshCarData(options.hideReward);
        case RewardType::Resource: return RefreshResourceData();
        case RewardType::Augment: return RefreshAugmentData();
        case RewardType::FusionCredits: return RefreshFusionCreditsData();
        case RewardType::Customisation: return RefreshCustomisationData();
        default: return RefreshCurrencyData(options);
    }
}

// A reward that can't be drawn leaves an empty card, and never the one before.
void RewardItem::Clear() {
    SetActive(m_hiddenRewardPanel, false);
    SetActive(m_carItemPanel, false);
    SetActive(m_itemAmountPanel, false);
    SetActive(m_singleImageLayout, false);
    SetActive(m_resourceImageLayout, false);
    SetActive(m_augmentImageLayout, false);
    SetActive(m_customisationImageLayout, false);
    SetActive(m_fusionCreditsLayout, false);
    SetText(m_rewardTypeText, "");
    // The neutral grey is the base for branches that return early or set no colour of their own.
    Paint(Palette::GetColour(Tint::Common), SpritesPalette::GetSprite(Icon::RewardItemBackgroundGrey));
}

void RewardItem::RefreshCarData(bool hideReward) {
    // This comes before the car is looked up, so neither its name nor its tier colours give it
    // away. The card keeps the grey from Clear.
    if (hideReward) {
        SetActive(m_hiddenRewardPanel, true);
        LoadPicture(m_hiddenRewardImage, m_hiddenRewardCarImageName, ScreenImageFlags::Shop);
        return SetText(m_rewardTypeText, Localise(Text::COMING_SOON_TITLE));
    }
    const Shared<CarData> car = CarOf(*m_rewardData);
    if (!car) return;

    SetText(m_rewardTypeText, car->DisplayName);
    PaintForTier(car->Tier);
    // Caption and colours are already set, so a card without a car panel still shows these.
    if (!m_carItemPanel) return;
    SetActive(m_carItemPanel, true);
    // An owned car is passed on as the player's own, and one that isn't in the garage as the bare
    // model.
    if (const Shared<UserCar> owned = Game::UserCarManager()->GetUserCar(m_rewardData->m_id))
        m_carItemPanel->RefreshData(owned);
    else
        m_carItemPanel->RefreshData(car);
}

void RewardItem::RefreshCurrencyData(const Options& options) {
    const auto* look = std::ranges::find(kCurrencyLooks, m_rewardData->m_type, &CurrencyLook::type);
    if (look == std::end(kCurrencyLooks)) return;

    const bool isCash = look->type == RewardType::Cash;
    SetActive(m_singleImageLayout, true);
    // Cash alone changes its picture with the amount, measured against the lowest and highest
    // prize in the options.
    LoadPicture(m_singleImageLayout,
                isCash
                    ? CashImageName(m_rewardData->m_value0, options.lowestCashPrize, options.highestCashPrize)
                    : look->image,
                ScreenImageFlags::Shop);
    ShowAmount(look->isCount, look->icon ? SpritesPalette::GetSprite(*look->icon) : nullptr);
    // XP has no name in the table, so its caption stays as empty as Clear left it.
    if (look->name != Text::None) SetText(m_rewardTypeText, Localise(look->name));
    Paint(Palette::GetColour(look->colour), SpritesPalette::GetSprite(look->background));
}

// Maps the value's place between lowest and highest to one of ten steps. With 100 and 1100, a
// value of 600 gives 500 * 10 / 1000 = 5, which is torvex_racing_cash_3. The highest value gives
// 10 and is clamped to 9, the only step with torvex_racing_cash_6; values below the lowest are
// clamped to 0.
const char* RewardItem::CashImageName(int32_t value, int32_t lowest, int32_t highest) {
    static constexpr const char* kCashImageNameArray[] = {
        "torvex_racing_cash_1", "torvex_racing_cash_1", "torvex_racing_cash_2", "torvex_racing_cash_2",
        "torvex_racing_cash_3", "torvex_racing_cash_3", "torvex_racing_cash_4", "torvex_racing_cash_4",
        "torvex_racing_cash_5", "torvex_racing_cash_6"};
    constexpr int64_t kSteps = std::ssize(kCashImageNameArray);
    // An empty or reversed range would divide by zero or turn the scale round, so the table's cash
    // picture is used. Row 0 must therefore stay the Cash row.
    if (lowest <= 0 || lowest >= highest) return kCurrencyLooks[0].image;
    // The arithmetic is done in 64 bits, because a large prize times ten can exceed 32 bits.
    return kCashImageNameArray[std::clamp<int64_t>((int64_t{value} - lowest) * kSteps / (highest - lowest), 0,
                                                   kSteps - 1)];
}

void RewardItem::RefreshResourceData() {
    const Shared<UpgradeResourcesData> resource = CarUpgradesDatabase::GetResource(m_rewardData->m_id);
    // There are three cases: a known resource, a random one of a known category, and one of which
    // nothing is known. The last is painted as category 1 and gets the general random icon.
    const bool isOfCategory = !resource && m_rewardData->m_isRandomItem;
    const int32_t category = resource ? resource->category : isOfCategory ? m_rewardData->m_category : 1;
    ShowAmount(true);
    PaintForTier(category);
    if (resource) ShowItemName(DisplayNameOf(*resource));
    if (isOfCategory) SetText(m_rewardTypeText, LocaliseFormat(Text::RESOURCE_NAME_GENERIC, category));

    // Amount, colours and caption don't depend on the layout, so they are set before this check.
    if (!m_resourceImageLayout) return;
    SetActive(m_resourceImageLayout, true);
    if (resource)
        m_resourceImageLayout->RefreshData(resource);
    else if (isOfCategory)
        m_resourceImageLayout->RefreshDataRandomResource(category);
    else
        m_resourceImageLayout->RefreshDataRandomResource();
}

void RewardItem::RefreshAugmentData() {
    const Shared<UpgradeAugmentsData> augment = CarUpgradesDatabase::GetAugment(m_rewardData->m_id);
    // Leaves the cleared card, without an amount, when the augment isn't in the database.
    if (!augment) return;

    // The rarity is empty when the setting is off or the category lies outside 1 to 5. Both cases
    // fall back to the full name.
    const std::string rarity = m_augmentShowOnlyTierName ? RarityNameOf(augment->category) : "";
    ShowItemName(rarity.empty() ? DisplayNameOf(*augment) : rarity);
    ShowAmount(true);
    PaintForTier(augment->category);
    SetActive(m_augmentImageLayout, true);
    if (m_augmentImageLayout) m_augmentImageLayout->RefreshData(augment);
}

void RewardItem::RefreshFusionCreditsData() {
    const Manufacturer maker = m_rewardData->m_manufacturer;
    // The layout is drawn for one maker, so credits without a maker leave the card empty.
    if (maker == Manufacturer::None) return;

    SetActive(m_fusionCreditsLayout, true);
    if (m_fusionCreditsLayout) m_fusionCreditsLayout->RefreshData(maker, m_rewardData->m_value0);
    ShowAmount(true);
    SetText(m_rewardTypeText, NameOfFusionCredits(maker));
    // The colour comes from the maker's data and not from the palette. Without a row the grey from
    // Clear remains.
    if (const auto data = ManufacturerDatabase::GetByManufacturerId(maker))
        Paint(data->FusionCreditColour, SpritesPalette::GetSprite(Icon::RewardItemBackgroundGrey));
}

void RewardItem::RefreshCustomisationData() {
    const std::string key = CustomisationKeyOf(*m_rewardData);
    if (key.empty())
        return Debug::LogError("RewardItem:RefreshItemData - customisation string id is invalid.");

    const CustomisationItemInfo item(key);
    SetText(m_rewardTypeText, Localise(item.CustomizationTypeKey));
    // A photograph needs a car to wear the item, so an item without a model is drawn as an icon
    // even when the car panel is wanted.
    if (m_customisationUseCarPanel && item.CarData) return SetCustomizationPreview(item);
    ShowCustomisation(item);
}

void RewardItem::ShowCustomisation(const CustomisationItemInfo& item) {
    SetActive(m_itemPanel, true);
    SetActive(m_customisationImageLayout, true);
    if (m_customisationImageLayout) m_customisationImageLayout->RefreshData(&item);
    Paint(Palette::GetColour(Tint::Customisation), SpritesPalette::GetSprite(Icon::RewardItemBackgroundGrey));
}

// Until there is a photograph it is shown like on a small card.
void RewardItem::SetCustomizationPreview(const CustomisationItemInfo& item) {
    // The icon goes up at once, since the capture arrives through a callback. It also remains as
    // the final look if there is no variant or the capture fails.
    ShowCustomisation(item);
    const Shared<CarVariant> variant = VariantWearing(item);
    if (!variant) return;

    // The item is a local of the caller, so the callback holds a copy. The reward is held as well,
    // to recognise the card's state later.
    const auto receive = [self = Ref(this), reward = m_rewardData, item](const Shared<Texture>& capture) {
        // By now the card may be gone or may show another reward. Without this check a late
        // photograph would cover the new one.
        if (!self || self->m_rewardData != reward) return;
        if (!capture) return Debug::LogWarning("Failed to capture Customization preview");
        if (!self->m_carItemPanel) return;
        // The panels are swapped only once there is a picture, so the card doesn't stand empty
        // while it waits.
        SetActive(self->m_itemPanel, false);
        SetActive(self->m_customisationImageLayout, false);
        SetActive(self->m_carItemPanel, true);
        // The car is present here, because RefreshCustomisationData checks it before it asks for a
        // preview.
        self->PaintForTier(item.CarData->Tier);
        self->m_carItemPanel->ShowPhotograph(Sprite::Of(capture), Localise(item.OfferCustomizationTypeKey),
                                             item.CarData->DisplayName);
    };
    Game::CarImageCaptureLoadQueue()->Queue(item.CarData, variant, ImageSize::Panel, receive);
}

// Puts an "x" before things that are counted, such as keys, and none before cash, gold, XP or club
// points. Without an icon the icon widget is hidden, so one from an earlier reward doesn't stay.
void RewardItem::ShowAmount(bool isCount, const Shared<Sprite>& icon) {
    SetActive(m_itemAmountPanel, true);
    SetText(m_itemAmountText, (isCount ? "x" : "") + LocaliseNumber(m_rewardData->ValueString()));
    SetActive(m_itemAmountIcon, icon != nullptr);
    SetSprite(m_itemAmountIcon, icon);
}

// Takes the amount from the stored reward, so RefreshData has to come first. Without a ticker or a
// reward nothing happens.
void RewardItem::CountUp(float wait) {
    if (m_itemAmountTicker && m_rewardData) m_itemAmountTicker->RefreshData(m_rewardData->m_value0, 0, wait);
}
void RewardItem::FinishCounting() {
    if (m_itemAmountTicker) m_itemAmountTicker->Finish();
}

// Resource and augment names pass through here and follow the card's upper-case setting. The other
// captions are set directly and keep their case.
void RewardItem::ShowItemName(const std::string& name) {
    SetText(m_rewardTypeText, m_rewardTypeUpperCase ? ToUpper(name) : name);
}

void RewardItem::Paint(const Colour& colour, const Shared<Sprite>& background) {
    m_colour = colour;
    // Both lights take the new colour but keep their own alpha, so their strength stays as it was.
    for (const Ref<Image>& image : {m_highlightImage, m_spotlightImage})
        if (image) image->SetTint(colour.WithAlpha(image->Tint().a));
    SetVisible(m_backgroundImage, background != nullptr);
    SetSprite(m_backgroundImage, background);
}

// Serves car tiers and the categories of resources and augments alike, so equal numbers give equal
// colours and backgrounds.
void RewardItem::PaintForTier(int32_t tier) {
    Paint(Palette::GetColour(Palette::TierToMainTierKey(tier)),
          SpritesPalette::GetTierBackgroundSprite(tier));
}

}  // namespace torvex::game
