/*
 * Turns a crate's nested percentages into flat rows with one final chance each. For each roll a
 * RollPrizes collects the prizes kind by kind, RowsOf puts a header in front, and then ListOdds
 * strings the rolls together while ListContents cuts them into groups of five. The kind's chance
 * is multiplied by that of the rarity and, where prizes are listed singly, by the prize's own.
 * Both list functions need a crate that isn't null.
 */
#include "ui/crates/crate_odds.h"

#include "game/data/cars/car_data.h"

namespace torvex::game {
namespace {

using Bracket = LootCrateInfoData::BracketTypeData;
using Utils = LootCrateDataUtils;

// Collects the prizes of one roll, the most wanted kinds and rarities first.
struct RollPrizes {
    // A reference, so the caller's pointer must outlive this object; here it lives only for one
    // RowsOf call.
    const Shared<LootCrateData>& crate;
    int32_t roll;
    Guid pityCar;
    // isSummary merges amounts and a maker's credits into single rows; expandsParts lists each
    // augment and resource instead of one per category.
    bool isSummary, expandsParts;
    std::vector<LootCrateInfoData> rows{};

    void Collect() {
        using enum RewardType;
        // Dereferenced without a check, so the roll must exist in the crate. Both callers count
        // from 1 to the number of rolls. The order of the calls below is the order on screen, as
        // nothing sorts the rows later.
        const RollsData& kinds = *Utils::GetRollsDataForRoll(crate, roll);
        AddCars(static_cast<float>(kinds.car));
        AddAugments(static_cast<float>(kinds.augment));
        AddResources(static_cast<float>(kinds.resource));
        AddFusionCredits(static_cast<float>(kinds.fusioncredits));
        AddCustomisations(static_cast<float>(kinds.customisationitem));
        AddAmounts(XP, kinds.xp, Utils::GetXPRollDataForRoll(crate, roll));
        AddAmounts(Gold, kinds.gold, Utils::GetGoldRollDataForRoll(crate, roll));
        AddAmounts(Cash, kinds.cash, Utils::GetCashRollDataForRoll(crate, roll));
        AddAmounts(GoldKeys, kinds.goldkeys, Utils::GetGoldKeysRollDataForRoll(crate, roll));
        AddAmounts(SilverKeys, kinds.silverkeys, Utils::GetSilverKeysRollDataForRoll(crate, roll));
        AddAmounts(BronzeKeys, kinds.bronzekeys, Utils::GetBronzeKeysRollDataForRoll(crate, roll));
        AddAmounts(ResourceKeys, kinds.resourcekeys, Utils::GetResourceKeysRollDataForRoll(crate, roll));
        AddAmounts(FusionKeys, kinds.fusionkeys, Utils::GetFusionKeysRollDataForRoll(crate, roll));
        AddAmounts(CustomisationCredits, kinds.customisationcredits,
                   Utils::GetCustomisationCreditsRollDataForRoll(crate, roll));
    }

    void Add(const Shared<RewardItemData>& reward, float chance, bool isPity = false) {
        // Each prize starts as Middle; ListOdds alone turns a roll's last one into Closing.
        rows.push_back(
            {roll, static_cast<int32_t>(crate->m_rolls.size()), Bracket::Middle, reward, chance, isPity});
    }

    void LogUnknown(const char* kind, const std::string& what) const {
        Debug::LogError("{0}.Add{1}LootCrateInfoDataForRoll: Unknown {2} specified for roll {3}",
                        isSummary ? "LootCrateInfoScrollRect" : "LootCrateContentsScrollRect", kind, what,
                        roll);
    }

    // visit(rarity, percent), from the rarest down. The log names a rarity by its number, counted from firstNumber.
    template <class Visit>
    void EachRarity(const std::vector<float>& weights, const char* kind, const char* noun, int firstNumber,
                    Visit visit) const {
        // Weights of 70, 25 and 5 are visited as rarity 2 with 5, rarity 1 with 25, then rarity 0
        // with 70.
        for (int rarity = static_cast<int>(weights.size()) - 1; rarity >= 0; --rarity) {
            const float percent = weights[static_cast<size_t>(rarity)];
            // Tested before the range, so an unused rarity beyond the known ones isn't logged.
            if (percent <= 0) continue;
            if (rarity < kRarities)
                visit(rarity, percent);
            else
                LogUnknown(kind, Format("{0} {1}", noun, rarity + firstNumber));
        }
    }

    void AddCars(float chance) {
        const CarRollData* cars = Utils::GetCarRollDataForRoll(crate, roll);
        if (chance <= 0 || !cars) return;
        // An override car that the database knows takes the kind's whole chance as a single row,
        // and the tiers aren't read.
        if (const auto only = Guid::Parse(cars->overridecar); only && CarDatabase::DoesGUIDExist(*only))
            return Add(Make<RewardItemData>(RewardType::Car, *only), chance, *only == pityCar);

        // A pity car that the database doesn't know is logged, and the loop below leaves it out of
        // the rows.
        const bool isPityKnown = pityCar.IsValid() && CarDatabase::DoesGUIDExist(pityCar);
        if (pityCar.IsValid() && !isPityKnown) LogUnknown("Car", "pity car with GUID " + pityCar.ToString());
        // The three factors are percentages, and two are divided by 100 to keep the result one: a
        // car at 50 in a tier at 20, with cars at 30, gives 50 * 0.2 * 0.3 = 3 percent.
        EachRarity(cars->tiers, "Car", "car tier", 1, [&](int rarity, float percent) {
            for (const CarChanceData& car : crate->Cars(rarity))
                if (car.carid != pityCar || isPityKnown)
                    Add(Make<RewardItemData>(RewardType::Car, car.carid),
                        car.chance * (percent / 100) * (chance / 100), car.carid == pityCar);
        });
        // Brings the pity car to the front and keeps the others in order. It works on all rows,
        // which is right only because cars are collected first and the header isn't in yet.
        std::ranges::stable_partition(rows, &LootCrateInfoData::IsPityCar);
    }

    void AddAugments(float chance) {
        const AugmentRollData* augments = Utils::GetAugmentRollDataForRoll(crate, roll);
        if (chance <= 0 || !augments) return;
        EachRarity(augments->categories, "Augment", "augment category index", 0,
                   [&](int rarity, float percent) {
                       for (const AugmentChanceData& augment : crate->Augments(rarity)) {
                           const auto reward = Make<RewardItemData>(RewardType::Augment, augment.augmentid);
                           // This return leaves the visit after the first augment, which then
                           // stands for its whole category: a category at 40 with augments at 50
                           // gives 20 percent. A category without augments adds no row.
                           if (!expandsParts) return Add(reward, percent / 100 * chance);
                           // With the same numbers, an augment at 25 within its category gets 0.5
                           // * (0.4 * 25) = 5 percent.
                           Add(reward, chance / 100 * (percent / 100 * augment.chance));
                       }
                   });
    }

    void AddResources(float chance) {
        const ResourceRollData* resources = Utils::GetResourceRollDataForRoll(crate, roll);
        if (chance <= 0 || !resources) return;
        EachRarity(
            resources->categories, "Resource", "resource category index", 0, [&](int rarity, float percent) {
                for (const ResourceChanceData& resource : crate->Resources(rarity)) {
                    // As with augments, one row stands for the category. It carries the quantity
                    // of the first resource, and the category number counts from 1 while rarity
                    // counts from 0.
                    if (!expandsParts)
                        return Add(RewardItemData::OfCategory(RewardType::Resource, true, rarity + 1,
                                                              resource.quantity),
                                   percent / 100 * chance);
                    Add(Make<RewardItemData>(RewardType::Resource, resource.resourceid, resource.quantity),
                        chance / 100 * (percent / 100 * resource.chance));
                }
            });
    }

    void AddFusionCredits(float chance) {
        if (chance <= 0) return;
        std::map<Manufacturer, size_t> rowOfMaker;
        for (const FusionCreditsData& credits : crate->m_fusionCreditsData) {
            // rows.size() is the index that the row added below will get, so the map must be
            // filled before Add. In a summary, a maker's later entries only raise the chance of
            // that row: entries at 10 and 15 with credits at 40 give 4, then 10 percent. The
            // amount stays that of the first entry.
            const auto [known, isNew] = rowOfMaker.emplace(credits.manufacturer, rows.size());
            if (isSummary && !isNew)
                rows[known->second].RewardItemDropChance += credits.chance / 100 * chance;
            else
                Add(Make<RewardItemData>(RewardType::FusionCredits, credits.manufacturer, credits.amount),
                    credits.chance / 100 * chance);
        }
    }

    void AddCustomisations(float chance) {
        const CustomisationItemsRollData* items = Utils::GetCustomisationItemsRollDataForRoll(crate, roll);
        if (chance <= 0 || !items) return;
        // Items are listed one by one even in a summary.
        EachRarity(items->categories, "Customisation", "customisation item category index", 0,
                   [&](int rarity, float percent) {
                       for (const CustomisationChanceData& item : crate->Customisations(rarity))
                           Add(Make<RewardItemData>(RewardType::Customisation, item.customisationid, 1),
                               chance / 100 * (percent / 100 * item.chance));
                   });
    }

    void AddAmounts(RewardType kind, int32_t percent, const AmountRollData* detail) {
        if (percent <= 0 || !detail || detail->amounts.empty()) return;
        const auto chance = static_cast<float>(percent);
        const auto whole = [](float amount) { return ToInt32(std::floor(amount)); };
        // A summary gives the lowest and highest amount with the kind's whole chance, or one plain
        // amount if both round down to the same number.
        if (isSummary) {
            const int32_t least = whole(std::ranges::min(detail->amounts)),
                          most = whole(std::ranges::max(detail->amounts));
            return Add(
                least == most ? Make<RewardItemData>(kind, least) : Make<RewardItemData>(kind, least, most),
                chance);
        }
        // The two lists are paired by index, and the shorter one sets the end. An amount of 25.9
        // at 20 percent, with the kind at 50, becomes 25 at 10 percent.
        for (size_t i = 0; i < std::min(detail->amounts.size(), detail->probs.size()); ++i)
            if (detail->amounts[i] > 0)
                Add(Make<RewardItemData>(kind, whole(detail->amounts[i])), detail->probs[i] / 100 * chance);
    }
};

// With its header in front; nothing for a roll that gives nothing.
std::vector<LootCrateInfoData> RowsOf(RollPrizes prizes) {
    prizes.Collect();
    std::vector<LootCrateInfoData>& rows = prizes.rows;
    // The null reward is what marks a header for the cards. A roll without prizes gets none, so a
    // header is never the last row.
    if (!rows.empty()) rows.insert(rows.begin(), {prizes.roll, rows[0].NumRolls, Bracket::Opening, nullptr});
    // rows is a reference into the parameter, so a plain return would copy the vector.
    return std::move(rows);
}

}  // namespace

std::vector<LootCrateInfoData> ListOdds(const Shared<LootCrateData>& crate, const Guid& pityCar) {
    std::vector<LootCrateInfoData> odds;
    for (int32_t roll = 1; roll <= std::ssize(crate->m_rolls); ++roll) {
        const std::vector<LootCrateInfoData> rows = RowsOf({crate, roll, pityCar, true, false});
        odds.insert(odds.end(), rows.begin(), rows.end());
        // Safe to mark the last row, since a roll that isn't empty ends with a prize.
        if (!rows.empty()) odds.back().BracketType = Bracket::Closing;
    }
    return odds;
}

std::vector<LootCrateInfoDataGroup> ListContents(const Shared<LootCrateData>& crate, const Guid& pityCar,
                                                 bool expandAugmentsAndResources,
                                                 bool addSeparatorBetweenRolls) {
    std::vector<LootCrateInfoDataGroup> grid;
    for (int32_t roll = 1; roll <= std::ssize(crate->m_rolls); ++roll) {
        const std::vector<LootCrateInfoData> cells =
            RowsOf({crate, roll, pityCar, false, expandAugmentsAndResources});
        for (size_t i = 0; i < cells.size(); ++i) {
            // The count restarts with each roll, so a new roll never shares a grid row with the
            // one before.
            if (i % kLootCrateInfoDataGroupLength == 0) grid.emplace_back();
            grid.back()[i % kLootCrateInfoDataGroupLength] = cells[i];
        }
        // The separator is a group of five empty cells. It follows each roll but the last, even
        // one that added no prizes.
        if (addSeparatorBetweenRolls && roll < std::ssize(crate->m_rolls)) grid.emplace_back();
    }
    return grid;
}

std::string FormatChance(float percent) {
    std::string text = Format("{0:F3}", percent);
    // Three fixed decimals guarantee a point at which the trimming stops: "12.500" becomes "12.5",
    // and "10.000" becomes "10." and then loses its point. Without the point, the zero of 10 would
    // go too.
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    // Localised only after trimming, which looks for a '.' as the decimal mark.
    return LocaliseNumber(text) + "%";
}

}  // namespace torvex::game
