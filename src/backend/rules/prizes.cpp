/*
 * Draws prizes at random and collects them in a Drawn, which only lists what is to be given.
 * RollCrate chooses the kinds of prize for each roll of a crate, Give finds the table for a kind
 * and draws the item, and Pick makes the weighted choice beneath both. DrawResources and DrawCrate
 * do the like for a race's bonus. The Add overloads put fixed rewards into the same form, so that
 * drawn and fixed ones can be merged.
 */
#include "backend/rules/prizes.h"

#include "game/data/cars/car_data.h"

namespace torvex::backend {
namespace {

using namespace game;

// One of several with percentages as their chances; none when the dice fall behind the last one.
template <class Items, class ChanceOf>
auto Pick(const Items& items, Random& dice, ChanceOf chanceOf) -> decltype(&*std::begin(items)) {
    // Each chance is taken off until the number falls below zero. With chances of 20, 30 and 50
    // and a throw of 35, the first leaves 15 and the second leaves -15, so the second is picked.
    // An entry of zero or less takes nothing off and can't be picked. The result points into items
    // and is good only while they live.
    float left = dice.Range(0, 100);
    for (const auto& item : items)
        if ((left -= std::max(chanceOf(item), 0.0f)) < 0) return &item;
    return nullptr;
}

// The index is the distance from the vector's first element. When nothing is picked it is -1,
// which callers pass on as the rarity, so the crate's lookups have to cope with it.
int PickRarity(const std::vector<float>& weights, Random& dice) {
    const float* weight = Pick(weights, dice, [](float one) { return one; });
    return weight ? static_cast<int>(weight - weights.data()) : -1;
}

// For the item tables, whose rows carry their chance in a member of that name.
constexpr auto kChance = [](const auto& row) { return row.chance; };

// probs and amounts run side by side: the place drawn in the first is looked up in the second. No
// pick, or a place beyond the end of amounts, adds nothing and leaves no entry in the map.
void GiveAmount(Drawn& drawn, RewardType kind, const AmountRollData* row, Random& dice) {
    if (!row) return;
    const float* chance = Pick(row->probs, dice, [](float one) { return one; });
    const size_t place = chance ? static_cast<size_t>(chance - row->probs.data()) : row->amounts.size();
    if (place < row->amounts.size()) drawn.amounts[kind] += static_cast<int64_t>(row->amounts[place]);
}

// A fixed car wins without any throw of the dice, provided that its id can be read and the
// database knows it. Otherwise a tier is drawn first and then a car within it.
void GiveCar(Drawn& drawn, const LootCrateData& crate, const CarRollData* row, Random& dice) {
    if (!row) return;
    const auto certain = Guid::Parse(row->overridecar);
    if (certain && CarDatabase::DoesGUIDExist(*certain)) return drawn.cars.push_back(*certain);
    if (const CarChanceData* car = Pick(crate.Cars(PickRarity(row->tiers, dice)), dice, kChance))
        drawn.cars.push_back(car->carid);
}

// Adds one prize of the given kind; roll selects the row of that kind's table. Items take two
// throws, one for the rarity and one for the item within it. A missing row or a pick that falls
// through gives nothing, so a roll can end empty even after its kind was chosen.
void Give(Drawn& drawn, const Shared<LootCrateData>& crate, RewardType kind, int32_t roll, Random& dice) {
    using Utils = LootCrateDataUtils;
    switch (kind) {
        case RewardType::Car: return GiveCar(drawn, *crate, Utils::GetCarRollDataForRoll(crate, roll), dice);
        case RewardType::Augment:
            if (const auto* row = Utils::GetAugmentRollDataForRoll(crate, roll))
                if (const auto* augment =
                        Pick(crate->Augments(PickRarity(row->categories, dice)), dice, kChance))
                    drawn.augments.push_back(augment->augmentid);
            return;
        case RewardType::Resource:
            if (const auto* row = Utils::GetResourceRollDataForRoll(crate, roll))
                if (const auto* resource =
                        Pick(crate->Resources(PickRarity(row->categories, dice)), dice, kChance))
                    drawn.resources[resource->resourceid] += resource->quantity;
            return;
        case RewardType::Customisation:
            if (const auto* row = Utils::GetCustomisationItemsRollDataForRoll(crate, roll))
                if (const auto* look =
                        Pick(crate->Customisations(PickRarity(row->categories, dice)), dice, kChance))
                    drawn.customisations.push_back(look->customisationid);
            return;
        case RewardType::FusionCredits:
            // The credits hang on the crate as a whole and not on the roll, so there is one throw
            // and no rarity.
            if (const auto* credits = Pick(crate->m_fusionCreditsData, dice, kChance))
                drawn.fusionCredits[credits->manufacturer] += credits->amount;
            return;
        case RewardType::Cash:
            return GiveAmount(drawn, kind, Utils::GetCashRollDataForRoll(crate, roll), dice);
        case RewardType::Gold:
            return GiveAmount(drawn, kind, Utils::GetGoldRollDataForRoll(crate, roll), dice);
        case RewardType::XP: return GiveAmount(drawn, kind, Utils::GetXPRollDataForRoll(crate, roll), dice);
        case RewardType::BronzeKeys:
            return GiveAmount(drawn, kind, Utils::GetBronzeKeysRollDataForRoll(crate, roll), dice);
        case RewardType::SilverKeys:
            return GiveAmount(drawn, kind, Utils::GetSilverKeysRollDataForRoll(crate, roll), dice);
        case RewardType::GoldKeys:
            return GiveAmount(drawn, kind, Utils::GetGoldKeysRollDataForRoll(crate, roll), dice);
        case RewardType::ResourceKeys:
            return GiveAmount(drawn, kind, Utils::GetResourceKeysRollDataForRoll(crate, roll), dice);
        case RewardType::FusionKeys:
            return GiveAmount(drawn, kind, Utils::GetFusionKeysRollDataForRoll(crate, roll), dice);
        case RewardType::CustomisationCredits:
            return GiveAmount(drawn, kind, Utils::GetCustomisationCreditsRollDataForRoll(crate, roll), dice);
        case RewardType::None:
        case RewardType::ClubPoints: return;
    }
}

}  // namespace

// Cars and augments are listed once per piece: an amount of 3 puts the id in three times. The
// amount is cast to an unsigned size there and must not be negative. A customisation goes in once,
// whatever the amount. Kinds without an id of their own are summed in amounts.
void Drawn::Add(const RaceEventReward::AdditionalRewardItem& item) {
    const int32_t amount = item.m_additionalRewardAmount;
    switch (item.m_additionalRewardType) {
        case RewardType::Car:
            cars.insert(cars.end(), static_cast<size_t>(amount), item.m_additionalRewardId);
            break;
        case RewardType::Augment:
            augments.insert(augments.end(), static_cast<size_t>(amount), item.m_additionalRewardId);
            break;
        case RewardType::Resource: resources[item.m_additionalRewardId] += amount; break;
        case RewardType::Customisation: customisations.push_back(item.m_additionalRewardStringId); break;
        case RewardType::FusionCredits: fusionCredits[item.m_additionalRewardManufacturer] += amount; break;
        default: amounts[item.m_additionalRewardType] += amount;
    }
}

void Drawn::Add(const LiveEventReward& reward) {
    using enum RewardType;
    RaceEventReward::AdditionalRewardItem item;
    // The same text is read in three ways: as it stands, as a Guid and as a manufacturer. Usually
    // only one fits, so failures become defaults here and are judged below by the reward's type.
    const std::string id = item.m_additionalRewardStringId = reward.rewardId.value_or("");
    const RewardType type = item.m_additionalRewardType = reward.rewardType;
    item.m_additionalRewardAmount = reward.rewardAmount;
    item.m_additionalRewardId = Guid::Parse(id).value_or(Guid());
    item.m_additionalRewardManufacturer = TryParse<Manufacturer>(id).value_or(Manufacturer::None);

    // Checked before anything is added, so a throw leaves this Drawn as it was.
    const bool needsGuid = type == Car || type == Augment || type == Resource;
    if ((needsGuid && !item.m_additionalRewardId.IsValid()) ||
        (type == FusionCredits && item.m_additionalRewardManufacturer == Manufacturer::None))
        throw ContentError("a reward of the kind " + NameOf(type) + " can't have the id " + id);
    Add(item);
}

// The sums go through the map's operator[], so a kind that the level doesn't give still gets an
// entry of zero. Whoever reads amounts afterwards must expect zeros.
void Drawn::Add(const LevelData& level) {
    amounts[RewardType::Cash] += level.m_cash;
    amounts[RewardType::Gold] += level.m_gold;
    amounts[RewardType::CustomisationCredits] += level.m_customisationCredits;
    amounts[RewardType::BronzeKeys] += level.m_bronzeKeys;
    amounts[RewardType::SilverKeys] += level.m_silverKeys;
    amounts[RewardType::GoldKeys] += level.m_goldKeys;
    amounts[RewardType::ResourceKeys] += level.m_resourceKeys;
    amounts[RewardType::FusionKeys] += level.m_fusionKeys;
    for (const auto& resource : level.m_resources) resources[resource.m_id] += resource.m_amount;
    for (const auto& credits : level.m_fusionCredits)
        fusionCredits[credits.m_manufacturer] += credits.m_amount;
    cars.insert(cars.end(), level.m_cars.begin(), level.m_cars.end());
    augments.insert(augments.end(), level.m_augments.begin(), level.m_augments.end());
}

// Sums what is counted and appends what is listed, duplicates included. more has to be another
// object, since a vector can't insert a range of its own.
void Drawn::Add(const Drawn& more) {
    for (const auto& [kind, amount] : more.amounts) amounts[kind] += amount;
    for (const auto& [id, amount] : more.resources) resources[id] += amount;
    for (const auto& [maker, amount] : more.fusionCredits) fusionCredits[maker] += amount;
    cars.insert(cars.end(), more.cars.begin(), more.cars.end());
    augments.insert(augments.end(), more.augments.begin(), more.augments.end());
    customisations.insert(customisations.end(), more.customisations.begin(), more.customisations.end());
}

// The kinds of a roll lie behind one another on a ring of 100. Wherever the dice fall there is the roll's prize: one,
// when the chances add up to 100.
Drawn RollCrate(const Shared<LootCrateData>& crate, Random& dice) {
    Drawn drawn;
    for (const RollsData& roll : crate->m_rolls) {
        // The order sets where each kind lies on the ring. Changing it keeps the chances but gives
        // other prizes for the same dice.
        const std::pair<RewardType, int32_t> kinds[] = {
            {RewardType::Car, roll.car},
            {RewardType::Augment, roll.augment},
            {RewardType::Resource, roll.resource},
            {RewardType::Gold, roll.gold},
            {RewardType::Cash, roll.cash},
            {RewardType::XP, roll.xp},
            {RewardType::FusionCredits, roll.fusioncredits},
            {RewardType::Customisation, roll.customisationitem},
            {RewardType::BronzeKeys, roll.bronzekeys},
            {RewardType::SilverKeys, roll.silverkeys},
            {RewardType::GoldKeys, roll.goldkeys},
            {RewardType::ResourceKeys, roll.resourcekeys},
            {RewardType::FusionKeys, roll.fusionkeys},
            {RewardType::CustomisationCredits, roll.customisationcredits}};
        // With car 30, gold 50 and cash 20, a throw of 60 passes the car (0 to 30) and hits gold
        // (30 to 80). Chances that add up to more go round again: with gold 100 and cash 100, a
        // throw of 60 gives gold, moves on to 160 and gives cash as well.
        float fallen = dice.Range(0, 100), from = 0;
        for (const auto& [kind, chance] : kinds) {
            if (chance <= 0) continue;
            // The cap at 100 keeps a kind from covering more than one round. Without it, fallen +
            // 100 could still lie inside the same kind and the next one would be measured from the
            // wrong side.
            const float to = from + static_cast<float>(std::min(chance, 100));
            if (fallen < to) {
                Give(drawn, crate, kind, roll.roll, dice);
                // The next prize lies one full round further on, at the same spot of the ring.
                fallen += 100;
            }
            from = to;
        }
    }
    return drawn;
}

// Each draw gives one of them at most: their chances lie side by side.
Drawn DrawResources(const RaceEventReward::BonusRewards& bonus, Random& dice) {
    Drawn drawn;
    for (const float draw : bonus.m_nResourcesChance) {
        // The chance of a draw goes to the dice as it is, while DrawCrate divides its own by 100:
        // this field holds a fraction, that one a percentage.
        if (draw <= 0 || !dice.Chance(draw)) continue;
        // With chances of 40 and 35, a throw of 60 misses the first, leaves 20 and hits the
        // second. A throw of 80 leaves 40, misses that too, and the draw gives nothing.
        float fallen = dice.Range(0, 100);
        for (const auto& resource : bonus.m_possibleResources) {
            if (fallen < resource.m_chance) {
                drawn.resources[resource.m_id] += resource.m_amount;
                break;
            }
            fallen -= std::max(resource.m_chance, 0.0f);
        }
    }
    return drawn;
}

// Two throws: whether there is a crate at all, where 25 means a quarter of the races, and then
// which one. Null when the first fails or the second picks none, so callers must test for it.
Shared<LootCrateData> DrawCrate(const RaceEventReward::BonusRewards& bonus, Random& dice) {
    if (!dice.Chance(bonus.m_lootCrateChance / 100)) return nullptr;
    const auto* crate = Pick(bonus.m_possibleLootCrates, dice, [](const auto& one) { return one.m_chance; });
    return crate ? LootCratesDatabase::GetLootCrateByGUID(crate->m_id) : nullptr;
}

}  // namespace torvex::backend
