/*
 * Turns one reward into a picture and a short text for a race row. RefreshData picks a method by
 * the reward's type; that method finds the item's name and picture, then fills one of two icon and
 * label pairs, the plain one or the customisation one. ShowIcon turns one pair on and the other
 * off, so an element used again for another kind of reward doesn't show both. A car, augment or
 * plain type that isn't found returns before the widgets are touched, and the element keeps what
 * it had.
 */
#include "ui/milestones/race_prize.h"

#include "engine/uikit/localisation/texts.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/item_icons.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Icon = SpritesPalette::Key;

// The types that an icon and an amount are enough for. A type that has neither a row here nor a
// case in RefreshData is logged and not shown, so a new currency needs a row.
constexpr std::pair<RewardType, Icon> kRewardSprites[] = {
    {RewardType::Cash, Icon::Cash},
    {RewardType::Gold, Icon::Gold},
    {RewardType::BronzeKeys, Icon::BronzeKey},
    {RewardType::SilverKeys, Icon::SilverKey},
    {RewardType::GoldKeys, Icon::GoldKey},
    {RewardType::FusionKeys, Icon::FusionKey},
    {RewardType::ResourceKeys, Icon::ResourceKey},
    {RewardType::ClubPoints, Icon::ClubPoints},
    {RewardType::CustomisationCredits, Icon::CustomisationCredits},
    {RewardType::XP, Icon::XP}};

}  // namespace

DESCRIBE(MilestoneEventRacePrizeElement, Component) {
    FIELDS(m_displayAmountOnly, m_icon, m_label, m_iconColor, m_xpColor, m_customisationIcon,
           m_customisationLabel);
}

void MilestoneEventRacePrizeElement::RefreshData(const RewardItemData& reward) {
    switch (reward.m_type) {
        case RewardType::Customisation: return ShowCustomisation(reward);
        case RewardType::Resource: return ShowResource(reward);
        case RewardType::Car: return ShowCar(reward);
        case RewardType::Augment: return ShowAugment(reward);
        case RewardType::FusionCredits: return ShowFusionCredits(reward);
        default: return ShowSimple(reward);
    }
}

void MilestoneEventRacePrizeElement::ShowCustomisation(const RewardItemData& reward) {
    // This is a local and its address is passed on below, so the pointer holds only until this
    // method returns.
    const CustomisationItemInfo item(reward.m_stringId);
    ShowIcon(true);
    if (m_customisationIcon) m_customisationIcon->RefreshData(&item);
    SetText(m_customisationLabel, DisplayNameOf(item));
}

void MilestoneEventRacePrizeElement::ShowResource(const RewardItemData& reward) {
    const Shared<UpgradeResourcesData> resource =
        reward.m_id.IsValid() ? CarUpgradesDatabase::GetResource(reward.m_id) : nullptr;
    if (!resource) {  // any one of its category, such as from a crate
        // A category of 0 or less counts as 1, so both the sprite and the name always get a
        // category from 1 up.
        const int32_t category = std::max(reward.m_category, 1);
        ReplacePicture(m_icon, SpritesPalette::GetResourceSprite(category));
        ShowIcon(false);
        return SetText(m_label, Named(reward, LocaliseFormat(Key::RESOURCE_NAME_GENERIC, category)));
    }
    ShowPicture(resource->imagename);
    SetText(m_label, Named(reward, DisplayNameOf(*resource)));
}

void MilestoneEventRacePrizeElement::ShowCar(const RewardItemData& reward) {
    const Shared<CarData> car = CarDatabase::GetByGUID(reward.m_id);
    if (!car) return;
    // The small picture goes by the image name with an ending: an ImageName of abc loads
    // abc_Thumb.
    ShowPicture(car->ImageName + "_Thumb");
    SetText(m_label, car->DisplayNameWithStars());
}

void MilestoneEventRacePrizeElement::ShowAugment(const RewardItemData& reward) {
    const Shared<UpgradeAugmentsData> augment =
        reward.m_id.IsValid() ? CarUpgradesDatabase::GetAugment(reward.m_id) : nullptr;
    if (!augment) return;
    // The palette must keep the five augment icons one after another, starting with AugmentCommon.
    // Category 3 gives AugmentCommon + 3 - 1, the third of them; 0 is held to the first and 9 to
    // the fifth.
    ShowSprite(
        static_cast<Icon>(static_cast<int>(Icon::AugmentCommon) + std::clamp(augment->category, 1, 5) - 1),
        m_iconColor);
    std::string name = RarityNameOf(augment->category, augment->manufacturer);
    // Without a rarity name the augment's own displayname is used, and a fixed text if that is
    // empty too, so the label isn't left blank beside the icon set above.
    if (name.empty()) {
        Debug::LogError("{0} is of category {1}, expected 1 to 5", augment->displayname, augment->category);
        name = augment->displayname.empty() ? "UNKNOWN AUGMENT" : augment->displayname;
    }
    SetText(m_label, Named(reward, name));
}

void MilestoneEventRacePrizeElement::ShowFusionCredits(const RewardItemData& reward) {
    if (reward.m_manufacturer == Manufacturer::None) return;
    const std::string maker = NameOf(reward.m_manufacturer);
    ShowPicture("FusionCredit_" + maker);
    // Doesn't go through Named as the other named rewards do: the label has either the amount or
    // the maker, not both.
    SetText(m_label, m_displayAmountOnly ? LocaliseNumber(reward.ValueString())
                                         : LocaliseFormat(Key::OFFER_FUSION_CREDIT, maker));
}

void MilestoneEventRacePrizeElement::ShowSimple(const RewardItemData& reward) {
    const auto* look = std::ranges::find(kRewardSprites, reward.m_type, &std::pair<RewardType, Icon>::first);
    if (look == std::end(kRewardSprites))
        return Debug::LogError("MilestoneEventRacePrizeElement:UpdateDisplay - no entry for reward type {0}",
                               NameOf(reward.m_type));
    ShowSprite(look->second, reward.m_type == RewardType::XP ? m_xpColor : m_iconColor);
    SetText(m_label, LocaliseNumber(reward.ValueString()));
}

std::string MilestoneEventRacePrizeElement::Named(const RewardItemData& reward,
                                                  const std::string& name) const {
    // With a value of 3 the label joins the count and the name, and with 1 it is the name alone.
    // When only amounts are wanted the name is dropped, and even a 1 is written out.
    const std::string count = LocaliseNumber(reward.ValueString());
    if (m_displayAmountOnly) return count;
    return reward.m_value0 > 1 ? WithCount(count, name) : name;
}

void MilestoneEventRacePrizeElement::ShowIcon(bool isCustomisation) {
    SetActive(m_icon, !isCustomisation);
    SetActive(m_label, !isCustomisation);
    SetActive(m_customisationIcon, isCustomisation);
    SetActive(m_customisationLabel, isCustomisation);
}

void MilestoneEventRacePrizeElement::ShowPicture(const std::string& name) {
    ShowIcon(false);
    LoadPicture(m_icon, name, ScreenImageFlags::Event);
}

// Palette sprites take a colour, while pictures loaded by name in ShowPicture are given none.
void MilestoneEventRacePrizeElement::ShowSprite(Icon sprite, const Colour& colour) {
    ShowIcon(false);
    ReplacePicture(m_icon, SpritesPalette::GetSprite(sprite), colour);
}

}  // namespace torvex::game
