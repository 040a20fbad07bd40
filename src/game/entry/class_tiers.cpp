/*
 * Turns the tiers of a class into a list with the player's progress, and picks the entry to open
 * first. The list holds only tiers with races of the kind, in the database's order, and
 * StartingTier relies on that order because it takes the first match.
 */
#include "game/entry/class_tiers.h"

#include "game/garage/user_car_manager.h"
#include "game/player/user_tier_manager.h"

namespace torvex::game {
namespace {

int NumRaces(const TierData& tier, RaceEventType kind) {
    if (kind == RaceEventType::Boss) return tier.BossEvents.Count();
    return tier.LadderEvent ? tier.LadderEvent->RaceEvents.Count() : 0;
}

}  // namespace

List<ClassTier> ClassTiersOf(CarClass carClass, RaceEventType kind) {
    const auto tiers = List<ClassTier>::New();
    for (const Shared<TierData>& data : TierDatabase::GetCarClassTiers(carClass)) {
        const int races = NumRaces(*data, kind);
        // Skipping here keeps empty tiers out of the lock chain: with bosses in tiers 1 and 3
        // only, tier 3 gets PrevTier 1.
        if (races == 0) continue;
        const Shared<UserTier> progress = Game::UserTierManager()->GetUserTier(carClass, data->Tier);
        ClassTier tier{carClass, data->Tier};
        tier.Completed = progress && progress->getNumRacesWon(kind) >= races;
        if (kind == RaceEventType::Boss && !tiers.IsEmpty()) {
            tier.PrevTier = tiers.Last().Tier;
            tier.Locked = !tiers.Last().Completed;
        }
        tiers.Add(tier);
    }
    return tiers;
}

int StartingTier(const List<ClassTier>& tiers, RaceEventType kind, int lastShown) {
    const auto first = [&](const auto& isWanted) -> std::optional<int> {
        for (int i = 0; i < tiers.Count(); ++i)
            if (isWanted(tiers[i])) return i;
        return std::nullopt;
    };
    // Bosses skip this: their first unfinished tier is never locked, since those before it are
    // completed.
    if (kind == RaceEventType::Ladder) {
        const UserCarManager& garage = *Game::UserCarManager();
        const Shared<CarData> car = garage.SelectedUserCarData();
        const auto ofCar = first([&](const ClassTier& tier) {
            return !tier.Completed && car && car->ContainsCarClass(tier.CarClass) && car->Tier == tier.Tier;
        });
        if (ofCar) return *ofCar;
        const auto ofGarage = first([&](const ClassTier& tier) {
            return !tier.Completed && garage.HasUserCarInTier(tier.CarClass, tier.Tier);
        });
        if (ofGarage) return *ofGarage;
    }
    // The inner max keeps the upper bound from falling below 0. An empty list gives 0, which is no
    // valid index.
    return first([](const ClassTier& tier) { return !tier.Completed; })
        .value_or(std::clamp(lastShown, 0, std::max(tiers.Count() - 1, 0)));
}

}  // namespace torvex::game
