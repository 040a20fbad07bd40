/*
 * Finds the races that may pay a given upgrade resource and sorts them into groups.
 * GetEventsThatDropResource goes through the car classes, their tiers and a fixed set of race
 * kinds, lets IsListed leave out what doesn't concern the player now, and asks MayDropIn whether a
 * coming race can pay it. GroupDrops then gathers the result by class and road tier. The payloads
 * are made for the lookup, and the player's progress is read but not changed.
 */
#include "game/entry/resource_drops.h"

#include "game/base/game.h"
#include "game/player/user_tier_manager.h"

namespace torvex::game {
namespace {

using Kind = RaceEventType;

Shared<RaceEventPayload> RaceOf(CarClass carClass, int32_t tier, Kind kind) {
    return Make<RaceEventPayload>(carClass, tier, kind, -1, RaceEventOpenContext::WorldMap, false);
}

float ChanceIn(const Shared<RaceEventData>& event, const Guid& resourceId) {
    const auto reward = event ? RaceEventsDatabase::GetRewardByGUID(event->RewardID) : nullptr;
    return reward ? reward->GetResourceRewardDropChance(resourceId) : 0;
}

// An event's races take turns: one pays what the next one doesn't. Those of a ladder pay once.
bool MayDropIn(const RaceEventPayload& payload, const Guid& resourceId) {
    const auto event = payload.TierEvent();
    if (!event) return false;
    const auto progress = Game::UserTierManager()->GetUserTier(payload.CarClass(), payload.Tier());
    // Won ladder races are skipped: with 3 of 10 won the search runs over indexes 3 to 9, and with
    // all 10 won it finds nothing. Other kinds are searched from the start.
    const int32_t paid = progress && payload.RaceEventType() == Kind::Ladder ? progress->ladderRacesWon : 0;
    for (int32_t i = paid; i < event->RaceEvents.Count(); ++i) {
        const Guid& race = event->RaceEvents[i]->RaceEventGuid;
        if (ChanceIn(RaceEventsDatabase::GetRaceEventByGUID(race), resourceId) > 0) return true;
    }
    return false;
}

bool IsOpen(CarClass carClass, int32_t tier, Kind kind) {
    return Game::UserTierManager()->IsUserTierUnlocked(carClass, tier) &&
           UserTierManager::GetEventState(carClass, tier, kind) == RaceEventState::Unlocked;
}

bool IsTimed(Kind kind) {
    return kind == Kind::Daily || kind == Kind::DoublePayout || kind == Kind::DailyClass;
}

bool IsListed(CarClass carClass, int32_t tier, Kind kind) {
    const UserTierManager& tiers = *Game::UserTierManager();
    if (!IsTimed(kind)) return carClass == CarClass::Road || tier == tiers.GetCurrentTierInCarClass(carClass);
    // A daily class race could otherwise be listed once for each open tier; the first active one
    // stands for the class.
    return IsOpen(carClass, tier, kind) &&
           (kind != Kind::DailyClass || tier == tiers.GetFirstActiveTier(carClass, kind, MapSlotIndex::None));
}

}  // namespace

bool ResourceDrop::IsUnlocked() const {
    return IsOpen(race->CarClass(), race->Tier(), race->RaceEventType());
}

std::vector<ResourceDrop> GetEventsThatDropResource(const Guid& resourceId) {
    std::vector<ResourceDrop> drops;
    for (const auto& [name, number] : DescribeEnum(CarClass{}).Members()) {
        const auto carClass = static_cast<CarClass>(number);
        const int32_t lowest = TierDatabase::MinTierInClass(carClass);
        for (int32_t tier = lowest; tier <= TierDatabase::InClassTierCount(carClass); ++tier)
            for (const Kind kind : {Kind::Boss, Kind::Ladder, Kind::EasyMoney, Kind::Daily,
                                    Kind::DoublePayout, Kind::FTUE, Kind::BossLadder, Kind::DailyClass}) {
                if (!IsListed(carClass, tier, kind)) continue;
                const Shared<RaceEventPayload> race = RaceOf(carClass, tier, kind);
                if (!MayDropIn(*race, resourceId)) continue;
                // For untimed races outside Road, the first chance comes from the class's lowest
                // tier: 0.2 there and 0.5 in the listed tier give firstChance 0.2 and chance 0.5.
                // Road and timed races use the same race for both.
                const bool followsTier = carClass != CarClass::Road && !IsTimed(kind);
                const auto first = followsTier ? RaceOf(carClass, lowest, kind) : race;
                drops.push_back({race, ChanceIn(first->RaceEvent(), resourceId),
                                 ChanceIn(race->RaceEvent(), resourceId)});
            }
    }
    return drops;
}

std::vector<ResourceDropGroup> GroupDrops(const std::vector<ResourceDrop>& drops) {
    std::map<std::pair<CarClass, int32_t>, std::vector<ResourceDrop>> byClassAndFallingTier;
    for (const ResourceDrop& drop : drops) {
        const CarClass carClass = drop.race->CarClass();
        // Tiers are negated because the map sorts upwards: road tiers 2 and 5 become -2 and -5, so
        // 5 comes first, and the sign is turned back below. Another class has the one key -1,
        // which gives it a single group with tier 1.
        byClassAndFallingTier[{carClass, carClass == CarClass::Road ? -drop.race->Tier() : -1}].push_back(
            drop);
    }
    std::vector<ResourceDropGroup> groups;
    for (auto& [key, members] : byClassAndFallingTier)
        groups.push_back({key.first, -key.second, std::move(members)});
    return groups;
}

}  // namespace torvex::game
