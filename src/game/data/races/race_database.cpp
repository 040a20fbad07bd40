/*
 * Answers look-ups of races, rewards, entry criteria and tiers from two caches, which fill on
 * first use and last until their Forget(). For races the asset's list is the truth and a map by id
 * is a shortcut to it, so adding and removing a race must touch both. The tier look-ups go through
 * TierDatabase::All(), which holds the enabled tiers alone. The check for boss-locked races joins
 * the two: it takes a race id from a tier and looks up that race's needs.
 */
#include "game/data/races/race_database.h"

#include "game/data/cars/car_data.h"
#include "game/data/data_source.h"
#include "game/data/wire/user_tier.h"

namespace torvex::game {
namespace {

// The asset starts out empty rather than null, so after a failed load the lists can still be
// searched and added to. The map is an index over the asset's RaceEvents and holds the same shared
// races.
struct Races {
    Shared<RaceEventsDatabaseAsset> asset = Make<RaceEventsDatabaseAsset>();
    std::unordered_map<Guid, Shared<RaceEventData>> byId;
};
std::optional<Races> g_races;
std::optional<List<Shared<TierData>>> g_tiers;

// The reference points into g_races, so it must not be kept across Forget(), which also drops
// whatever was added while the game ran.
Races& Loaded() {
    if (g_races) return *g_races;
    // This comes before the load, so a load that fails isn't tried again until Forget().
    g_races.emplace();
    if (const auto asset = DatabaseAssetUtility::TryLoadDatabaseAsset<RaceEventsDatabaseAsset>(
            RaceEventsDatabaseAsset::ResourceName))
        g_races->asset = asset;
    // A later race overwrites an earlier one with the same id: with twins at places 3 and 7, the
    // map gives the one at 7. The scan in GetRaceEventByGUID must choose the same way.
    for (const Shared<RaceEventData>& race : g_races->asset->RaceEvents) g_races->byId[race->ID] = race;
    return *g_races;
}

}  // namespace

// ---------------------------------------------------------------- races

void RaceEventsDatabase::Forget() { g_races.reset(); }

Shared<RaceEventData> RaceEventsDatabase::GetRaceEventByGUID(const Guid& raceId) {
    // An id that isn't valid ends here, before anything is loaded.
    if (!raceId.IsValid()) return nullptr;
    auto& byId = Loaded().byId;
    if (const auto known = byId.find(raceId); known != byId.end()) return known->second;

    // The list has the last word: the race may have got its id after it was added, or have had a twin.
    Shared<RaceEventData> found;
    // The loop runs to the end on purpose, so that the later of two twins wins.
    for (const Shared<RaceEventData>& race : All())
        if (race->ID == raceId) found = race;
    // A miss isn't stored, so an unknown id costs a scan at each call, but a race added later is
    // found.
    if (found) byId[raceId] = found;
    return found;
}

// Here the first race of that name wins, unlike the look-up by id.
Shared<RaceEventData> RaceEventsDatabase::GetRaceEventByName(const std::string& name) {
    for (const Shared<RaceEventData>& race : All())
        if (race->Name == name) return race;
    return nullptr;
}

Shared<RaceEventReward> RaceEventsDatabase::GetRewardByGUID(const Guid& id) {
    // The validity test keeps an unset id from matching a reward whose own id is unset.
    for (const Shared<RaceEventReward>& reward : Loaded().asset->RaceEventsRewards)
        if (id.IsValid() && reward->m_id == id) return reward;
    return nullptr;
}

// An item whose car the car database doesn't know is passed over, so the prize is the first car
// that can be found, not simply the first item of kind Car.
Shared<CarData> RaceEventsDatabase::GetCarPrize(const RaceEventData& race) {
    if (const Shared<RaceEventReward> reward = GetRewardByGUID(race.RewardID))
        for (const auto& item : reward->m_additionalRewardArray)
            if (item.m_additionalRewardType == RewardType::Car)
                if (const Shared<CarData> car = CarDatabase::GetByGUID(item.m_additionalRewardId)) return car;
    return nullptr;
}

// A const List still allows Add and Remove, as the methods below show, so the caller gets the live
// list and not a view that protects it.
const List<Shared<RaceEventData>>& RaceEventsDatabase::RaceEvents() { return Loaded().asset->RaceEvents; }

// The race must not be null. If its id is already taken, the map now gives the new race, while the
// old one stays in the list.
void RaceEventsDatabase::AddRaceEventData(const Shared<RaceEventData>& race) {
    RaceEvents().Add(race);
    Loaded().byId[race->ID] = race;
}
void RaceEventsDatabase::RemoveRaceEventData(const Shared<RaceEventData>& race) {
    const Guid id = race->ID;  // the argument may be the list's own item
    // The map entry goes only when the list really held the race. If a twin remains, the next
    // look-up by id misses the map, finds the twin by the scan and stores it again.
    if (RaceEvents().Remove(race)) Loaded().byId.erase(id);
}
void RaceEventsDatabase::AddRaceEventReward(const Shared<RaceEventReward>& reward) {
    Loaded().asset->RaceEventsRewards.Add(reward);
}
void RaceEventsDatabase::RemoveRaceEventReward(const Shared<RaceEventReward>& reward) {
    Loaded().asset->RaceEventsRewards.Remove(reward);
}

Shared<RaceEventEntryCriteria> RaceEventsDatabase::GetEntryCriteriaByGUID(const Guid& id) {
    for (const Shared<RaceEventEntryCriteria>& criteria : Loaded().asset->RaceEventsEntryCriteria)
        if (id.IsValid() && criteria->m_id == id) return criteria;
    return nullptr;
}
void RaceEventsDatabase::AddRaceEventEntryCriteria(const Shared<RaceEventEntryCriteria>& criteria) {
    Loaded().asset->RaceEventsEntryCriteria.Add(criteria);
}
void RaceEventsDatabase::RemoveRaceEventEntryCriteria(const Shared<RaceEventEntryCriteria>& criteria) {
    Loaded().asset->RaceEventsEntryCriteria.Remove(criteria);
}
// The criteria leave the database itself, so another race that names the same id no longer finds
// them. A race without known criteria changes nothing.
void RaceEventsDatabase::RemoveRaceEventEntryCriteria(const Shared<RaceEventData>& race) {
    if (const auto criteria = GetEntryCriteriaByGUID(race->EntryCriteriaID))
        RemoveRaceEventEntryCriteria(criteria);
}

// ---------------------------------------------------------------- tiers

void TierDatabase::Forget() { g_tiers.reset(); }

const List<Shared<TierData>>& TierDatabase::All() {
    if (g_tiers) return *g_tiers;
    // The empty list is set before the load, so a failed load leaves no tiers and isn't repeated
    // until Forget().
    g_tiers = List<Shared<TierData>>::New();
    const auto asset =
        DatabaseAssetUtility::TryLoadDatabaseAsset<TierDatabaseAsset>(kResourceName, Topic::Tiers);
    if (!asset) return *g_tiers;
    for (const Shared<TierData>& tier : asset->Data)
        if (tier->EnabledInGame) g_tiers->Add(tier);
    return *g_tiers;
}

std::string TierDatabase::GetString(int32_t tier) {
    // Tiers count from 1 and the array from 0: 1 gives "D", 6 gives "GT", while 0 and 7 give "NA".
    return tier >= 1 && tier <= HighestInClassTierCount() ? kTierStrings[tier - 1] : "NA";
}

List<Shared<TierData>> TierDatabase::GetCarClassTiers(CarClass carClass) {
    const auto tiers = List<Shared<TierData>>::New();
    for (const Shared<TierData>& tier : All())
        if (tier->CarClass == carClass) tiers.Add(tier);
    // A class without tiers gives a null list. The callers below count it and loop over it without
    // a test, so they rely on a null List acting as an empty one.
    return tiers.IsEmpty() ? nullptr : tiers;
}

Shared<TierData> TierDatabase::Get(CarClass carClass, int32_t wanted) {
    for (const Shared<TierData>& tier : All())
        if (tier->CarClass == carClass && tier->Tier == wanted) return tier;
    return nullptr;
}

int32_t TierDatabase::InClassTierCount(CarClass carClass) {
    // This is the highest tier number and not a count of records: tiers 1, 2, 3 and 3 give 3. A
    // class without tiers gives 0.
    int32_t highest = 0;
    for (const Shared<TierData>& tier : All())
        if (tier->CarClass == carClass) highest = std::max(highest, tier->Tier);
    return highest;
}

int32_t TierDatabase::MinTierInClass(CarClass carClass) {
    // Starting from the largest number lets any real tier replace it; callers must expect that
    // number for a class without tiers.
    int32_t lowest = std::numeric_limits<int32_t>::max();
    for (const Shared<TierData>& tier : GetCarClassTiers(carClass)) lowest = std::min(lowest, tier->Tier);
    return lowest;
}

namespace {

// The lists of the class's first tiers, one after the other.
template <class Item, class ListOf>
List<Item> OfFirstTiers(CarClass carClass, bool includeExtraTiers, ListOf listOf) {
    const auto all = List<Item>::New();
    const auto tiers = TierDatabase::GetCarClassTiers(carClass);
    // Tiers are taken by their place in the list, not by their number. With numbers 1, 2, 3 and 3,
    // the extra record is the fourth, so the count is 3 without extras and 4 with them. The
    // smaller value is taken because numbers may have gaps: 1 and 5 give a highest of 5 but just
    // two records to read.
    const int count =
        includeExtraTiers ? tiers.Count() : std::min(tiers.Count(), TierDatabase::InClassTierCount(carClass));
    for (int i = 0; i < count; ++i)
        for (const Item& item : listOf(*tiers[i])) all.Add(item);
    return all;
}

}  // namespace

List<Shared<TierRaceEventData>> TierDatabase::GetCarClassLadderRacesEvents(CarClass carClass, bool extra) {
    // The ladder event is read without a test, so it must not be null in any tier that is taken.
    return OfFirstTiers<Shared<TierRaceEventData>>(
        carClass, extra, [](const TierData& tier) { return tier.LadderEvent->RaceEvents; });
}
List<Shared<TierEvent>> TierDatabase::GetCarClassBossLadderEvents(CarClass carClass, bool extra) {
    return OfFirstTiers<Shared<TierEvent>>(carClass, extra,
                                           [](const TierData& tier) { return tier.BossLadderEvents; });
}
List<Shared<TierEvent>> TierDatabase::GetCarClassBossEvents(CarClass carClass, bool extra) {
    return OfFirstTiers<Shared<TierEvent>>(carClass, extra,
                                           [](const TierData& tier) { return tier.BossEvents; });
}
// The numbers come in the order of the database, unsorted, and a number that two records share
// appears twice.
std::vector<int32_t> TierDatabase::GetAvailableTiersForEventType(CarClass carClass, RaceEventType kind) {
    std::vector<int32_t> tiers;
    for (const Shared<TierData>& tier : GetCarClassTiers(carClass))
        if (tier->GetFirstTierRaceEventData(kind)) tiers.push_back(tier->Tier);
    return tiers;
}

bool TierDataUtils::IsBossLockedRaceUnlocked(RaceEventType kind, const Shared<TierData>& tier,
                                             const Shared<UserTier>& userTier) {
    if (!tier || !userTier) return false;
    if (kind != RaceEventType::Daily && kind != RaceEventType::DoublePayout) {
        Debug::LogError(
            "TierDataUtils:IsBossWinLockedRaceUnlocked should only be called for Daily and Double Payout "
            "races.");
        return false;
    }
    // This comes before the tests of wins, so a race that was tried stays open whatever it asks
    // for.
    if (userTier->getNumRacesAttempted(kind) > 0) return true;
    // At least one boss must be beaten, even when the race's MinBossesBeaten is 0.
    if (userTier->bossRacesWon <= 0) return false;
    // The first race stands for the whole event. If it asks for 2 bosses, 1 win leaves the event
    // shut and 2 open it; if there is no such race, it stays shut.
    const auto first = tier->GetFirstTierRaceEventData(kind);
    const auto race = first ? RaceEventsDatabase::GetRaceEventByGUID(first->RaceEventGuid) : nullptr;
    return race && userTier->bossRacesWon >= race->MinBossesBeaten;
}

}  // namespace torvex::game
