/*
 * Works out the next sensible step in a player's career from his garage, his money and the state
 * of the tiers; it proposes steps and leaves carrying them out to the caller. NextStep asks
 * TowardsLastBoss, which tries the classes through TowardsBoss and falls back on EarnMoney. Both
 * put single events through Prepare, and PrepareCar weighs upgrading, racing and buying. An empty
 * step means that the next candidate gets its turn. NextAdvice takes a route of its own for the
 * road class. Results given to NoteResult fill m_losses, which holds back events that were lost
 * lately.
 */
#include "tools/career_plan.h"

#include "core/time_text.h"
#include "game/base/game.h"
#include "game/data/races/event_difficulties.h"
#include "game/entry/race_facts.h"
#include "game/entry/race_state.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/part_upgrade.h"
#include "game/garage/user_augments_manager.h"
#include "game/garage/user_car_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/race/race_difficulty.h"

namespace torvex::game {
namespace {

using Kind = RaceEventType;
using Step = CareerStep::Kind;

constexpr CarClass kClasses[] = {CarClass::Road, CarClass::OffRoad, CarClass::Italy, CarClass::TracksAndLaps};

// Of those that the race admits, rather one in the hub; none when the player has none.
template <class Worth>
Shared<UserCar> BestCar(const RaceEventPayload& race, const Worth& worth) {
    const UserCarManager& garage = *Game::UserCarManager();
    // The worth decides, and a place in the hub only breaks a tie. If that is equal, too, the
    // earlier car stays, because only a greater value replaces it.
    const auto value = [&](const Shared<UserCar>& car) {
        return std::pair(worth(car), garage.GetHeroCarIndex(car->userCarId) >= 0);
    };
    Shared<UserCar> best;
    for (const Shared<UserCar>& car : garage.UserCars()) {
        const Shared<CarData> data = CarDatabase::GetByGUID(car->carId);
        if (data && race.IsValidCarTier(*data) && !car->isWaitingForFusionTimer(Game::ServerUtcDateTime()) &&
            (!best || value(car) > value(best)))
            best = car;
    }
    return best;
}
Shared<UserCar> StrongestCar(const RaceEventPayload& race) {
    return BestCar(race, [](const Shared<UserCar>& car) { return CarDataUtils::CalculatePP(car); });
}

// The power with every upgrade but no augments, so it tells what a car can become rather than what
// it is. The model has to be in the database, which BestCar makes sure of for the cars it
// compares.
int32_t BestPP(const Shared<UserCar>& car) {
    return CarRules::CalculateMaxPPWithoutAugments(CarDatabase::GetByGUID(car->carId));
}

// What the upgrades cost that it still lacks for a race. None when it can't become strong enough.
std::optional<int32_t> PriceToReach(int32_t pp, const Shared<UserCar>& car) {
    const Shared<CarData> data = CarDatabase::GetByGUID(car->carId);
    const Shared<TierUpgradesData> stages = CarUpgradesDatabase::GetUpgradesData(data->Tier);
    std::vector<int32_t> prices;
    // Collects each level above the fitted one, for every part. Sorted, they give the cheapest
    // order without regard to which part they belong to, so the price is an estimate.
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes)
        for (int32_t level = car->getUpgradeTypeData(type).level() + 1;
             level < stages->NumLevels(data->Stars); ++level)
            prices.push_back(stages->GetUpgradeStage(type, level)->StartUpgradeCash);
    std::ranges::sort(prices);

    int32_t price = 0;
    // Adds the cheapest upgrades one at a time until the power is enough. With prices of 300, 100
    // and 200 and two upgrades needed, the answer is 100 + 200 = 300. A car that is strong enough
    // already costs 0.
    for (size_t fitted = 0; CarDataUtils::CalculatePP(data, car, static_cast<int32_t>(fitted)) < pp;
         ++fitted) {
        if (fitted == prices.size()) return std::nullopt;
        price += prices[fitted];
    }
    return price;
}

// The car in which he gets to a race for the least money, or else the one that can become the strongest.
Shared<UserCar> MostPromisingCar(const RaceEventPayload& race, int32_t neededPP) {
    return BestCar(race, [neededPP](const Shared<UserCar>& car) {
        // The tuple compares from left to right: a car that can get there beats one that can't,
        // then the lower price wins because it is negated. Prices of 200 and 500 give -200 and
        // -500, so the first is chosen. Among cars that can't get there the price counts as 0, and
        // what they can become decides.
        const std::optional<int32_t> price = PriceToReach(neededPP, car);
        return std::tuple(price.has_value(), -price.value_or(0),
                          price ? CarDataUtils::CalculatePP(car) : BestPP(car));
    });
}

// For the second half of a tier's bosses he prepares at once. Before that there are better cars to come.
int32_t PPForLastBoss(const RaceEventPayload& race) {
    const Shared<TierData> data = TierDatabase::Get(race.CarClass(), race.Tier());
    const Shared<UserTier> progress = Game::UserTierManager()->GetUserTier(race.CarClass(), race.Tier());
    // With five bosses, two wins give 4 < 5 and no demand yet, while three give 6 and the last
    // boss's power is asked for. The 0 is harmless to callers that take the greater of this and
    // another need.
    if (race.RaceEventType() != Kind::Boss || !progress ||
        2 * progress->bossRacesWon < data->BossEvents.Count())
        return 0;
    const auto last = data->BossEvents[data->BossEvents.Count() - 1]->RaceEvents[0];
    return RaceEventsDatabase::GetRaceEventByGUID(last->RaceEventGuid)->MinPP;
}

// Some cars visit the shop for a few weeks only.
bool IsSoldToday(const CarData& car) {
    // A date that can't be parsed sets no start, and the two flags decide alone.
    const std::optional<DateTime> start = TryParseIso8601(car.PurchasableDate);
    return car.Purchasable && car.VisibleInStore && (!start || *start <= Game::ServerUtcDateTime());
}

// The one that is sold for gold, for which he saves his gold. A boss's car is sold for nothing.
Shared<CarData> CarForGold(const RaceEventPayload& race) {
    if (race.CarClass() == CarClass::OffRoad || race.CarClass() == CarClass::Italy) return nullptr;
    const int32_t gold = Game::UserProfileManager()->Balance(Currency::Type::Gold);
    // Takes the first one he can afford in the database's order, without comparing power. A car
    // with neither a cash nor a gold price is left out.
    for (const Shared<CarData>& car : CarDatabase::All())
        if (race.IsValidCarTier(*car) && IsSoldToday(*car) && car->Cost == 0 && car->GoldCost > 0 &&
            car->GoldCost <= gold)
            return car;
    return nullptr;
}

// The best that leaves something for upgrades, or else the cheapest, whatever it costs. A little more power isn't worth a
// new car.
Shared<CarData> CarToBuy(const RaceEventPayload& race, int32_t budget, const Shared<UserCar>& inPlaceOf) {
    constexpr float kShareOfBudget = 0.6f, kWorthIt = 1.04f;
    // A replacement is measured by what both cars can become: if the old one can reach 500, the
    // new one must be able to reach about 520. Without an old car there is no lower bound.
    const int32_t leastPP = inPlaceOf ? ToInt32(kWorthIt * static_cast<float>(BestPP(inPlaceOf))) : 0;
    Shared<CarData> best, cheapest;
    for (const Shared<CarData>& car : CarDatabase::All()) {
        if (!race.IsValidCarTier(*car) || !IsSoldToday(*car) || car->Cost == 0 ||
            CarRules::CalculateMaxPPWithoutAugments(car) < leastPP)
            continue;
        // The cheapest is noted before the budget is looked at, so there is a goal to save for
        // even with a budget of 0.
        if (!cheapest || car->Cost < cheapest->Cost) cheapest = car;
        // With a budget of 10000, only cars below 6000 compete here, and the one with the highest
        // base power wins.
        if (static_cast<float>(car->Cost) < kShareOfBudget * static_cast<float>(budget) &&
            (!best || car->BasePP > best->BasePP))
            best = car;
    }
    return best ? best : cheapest;
}

// Saving still names the car, so the caller knows the goal. A car for gold has a cash price of 0
// and passes even with an empty budget.
CareerStep Buy(const Shared<RaceEventPayload>& race, const Shared<CarData>& model, int32_t budget) {
    return {model->Cost <= budget ? Step::BuyCar : Step::Save, race, nullptr,
            model};  // one for gold costs no cash
}

// The race must have its event and the car its model, as neither is checked here. Both the entry
// criteria, if there are any, and the least power have to be met.
bool IsAdmitted(const RaceEventPayload& race, const Shared<UserCar>& car) {
    const auto criteria = RaceEventsDatabase::GetEntryCriteriaByGUID(race.RaceEvent()->EntryCriteriaID);
    return (!criteria || criteria->Check(car, *CarDatabase::GetByGUID(car->carId))) &&
           CarDataUtils::CalculatePP(car) >= race.RaceEvent()->MinPP;
}

}  // namespace

std::string CareerStep::ToString() const {
    if (kind == Kind::None) return "nothing";
    // The order has to follow the values of Kind, which serve as the index. The first entry is
    // never printed, since None has returned already.
    const char* kVerbs[] = {"", "race", "upgrade", "change to", "buy", "save for"};
    return Format("{0} {1} for {2}", kVerbs[static_cast<int>(kind)],
                  model ? model->DisplayName : "a lent car", race ? race->RaceEvent()->Name : "an event");
}

bool CareerPlan::IsRoadOpen() {
    return Game::UserTierManager()->CurrentCampaignTier() >= TierDatabase::InClassTierCount(CarClass::Road);
}

CareerStep CareerPlan::NextStep(bool saves) const {
    if (!Game::Exists() || Game::BootStage() != BootStageType::Done ||
        !Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::LadderIntroduction))
        return {};
    const CareerStep step = TowardsLastBoss(saves);
    // Upgrades, purchases and changes of car go through even while the selected car is being
    // fused. Only a race, or no step at all, needs the look at the garage below.
    if (step && step.kind != Step::Race) return step;
    // Nobody races while his selected car is being fused.
    const auto isAtHand = [now = Game::ServerUtcDateTime()](const Shared<UserCar>& car) {
        return !car->isWaitingForFusionTimer(now);
    };
    const UserCarManager& garage = *Game::UserCarManager();
    if (isAtHand(garage.SelectedUserCar())) return step;
    const auto any = std::ranges::find_if(garage.UserCars(), isAtHand);
    // With every car in fusion there is nothing to change to, and the step stays as it was.
    if (any == garage.UserCars().end()) return step;
    // A race with a lent car names no car of his own, so any that is ready will do.
    const Shared<UserCar> car = step.car ? step.car : *any;
    return {Step::ChangeCar, step.race, car, CarDatabase::GetByGUID(car->carId)};
}

CareerStep CareerPlan::TowardsLastBoss(bool saves) const {
    // The road comes first, unless the tutorial presents another class. With all its tiers open, he drives the others'
    // races while he saves, for a share of his money.
    constexpr int32_t kShareOfOthers = 3;
    const UserTierManager& tiers = *Game::UserTierManager();
    const bool isRoadWon = tiers.IsCampaignCompleted();
    const bool isRoadAll = !IsClassLessonRunning() && !IsRoadOpen();
    // A budget of 0 holds back every step that costs cash, but races and cars for gold still come
    // through.
    int32_t budget = saves ? 0 : Game::UserProfileManager()->Balance(Currency::Type::Cash);
    for (const CarClass carClass : kClasses) {
        const CareerStep step = TowardsBoss(carClass, budget);
        // Saving for one class doesn't end the search, since another class may have something to
        // do now.
        if (step && step.kind != Step::Save) return step;
        if (isRoadAll) {
            // While he saves for a road car, the races that bring in money must not spend it on
            // upgrades.
            if (step) budget = 0;
            break;
        }
        // Until the road is won, the classes after it see a third: of 9000 they may use 3000.
        // EarnMoney then gets the same reduced sum.
        if (carClass == CarClass::Road && !isRoadWon) budget /= kShareOfOthers;
    }
    return EarnMoney(budget);
}

CareerStep CareerPlan::NextAdvice() const {
    if (!Game::Exists() || Game::BootStage() != BootStageType::Done ||
        !Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::FirstBossRaceAvailable))
        return {};
    const UserCarManager& garage = *Game::UserCarManager();
    const int32_t cash = Game::UserProfileManager()->Balance(Currency::Type::Cash);
    const Shared<UserCar> selected = garage.SelectedUserCar();
    const int32_t tier = Game::UserTierManager()->CurrentCampaignTier();
    // These races are built for the power of the selected car, whichever car is proposed in the
    // end.
    const auto raceFor = [&](int32_t inTier, Kind kind) {
        return MapRace(CarClass::Road, inTier, kind, MapSlotIndex::None, {},
                       garage.CalculateSelectedUserCarPP());
    };

    // "Buy a tier C car first." Until he can, the tier before it pays.
    const Shared<RaceEventPayload> boss = raceFor(tier, Kind::Boss);
    const bool hasCar = StrongestCar(*boss) != nullptr;
    if (!hasCar)
        if (const Shared<CarData> model = CarToBuy(*boss, cash, nullptr); model && model->Cost <= cash)
            return Buy(boss, model, cash);
    // If he has no car for tier 3 and can't buy one, the races of tier 2 are looked at instead.
    const int32_t raced = hasCar ? tier : tier - 1;
    // A car that is new stands in front. "Upgrades" glows for the fastest one.
    if (const Shared<UserCar> fastest = StrongestCar(*boss); fastest && !garage.IsWorthUpgrading(selected))
        return {Step::ChangeCar, boss, fastest, CarDatabase::GetByGUID(fastest->carId)};
    if (hasCar && UserCarManager::CanUpgradeUserCar(selected))
        return {Step::Upgrade, boss, selected, garage.SelectedUserCarData()};

    // The first event that fits is taken, so the order is the preference: the boss before the
    // ladder, and easy money last.
    for (const Kind kind : {Kind::Boss, Kind::Ladder, Kind::EasyMoney}) {
        const Shared<RaceEventPayload> race = raceFor(raced, kind);
        const RaceState state = DetermineState(*race);
        if (UserTierManager::GetEventState(CarClass::Road, raced, kind) != RaceEventState::Unlocked ||
            !race->RaceEvent() || state.IsHeldBack() || state.isCompleted)
            continue;
        // "Take a stronger car, or upgrade it."
        const Shared<UserCar> car = StrongestCar(*race);
        // Easy money is spared the tests for recent losses and difficulty, so that something is
        // left when the harder events are out of reach. The car must still be admitted.
        if (!car || !IsAdmitted(*race, car) ||
            (kind != Kind::EasyMoney && (IsPutOff(race->RaceEvent()->Name, car) ||
                                         GetRaceEventDifficultyIndex(*race, car) > kHardDifficulty)))
            continue;
        // The selected car is kept if it is admitted, even when a stronger one stands in the
        // garage.
        const bool isAtHand =
            race->IsValidCarTier(*garage.SelectedUserCarData()) && IsAdmitted(*race, selected);
        const Shared<UserCar>& used = isAtHand ? selected : car;
        // If the selected car is of the wrong tier, the map itself asks for another, and the step
        // can be the race. If it is of the right tier but fails the power or the criteria,
        // changing it must be a step of its own.
        const bool mapAsks = !race->IsValidCarTier(*garage.SelectedUserCarData());
        return {used == selected || mapAsks ? Step::Race : Step::ChangeCar, race, used,
                CarDatabase::GetByGUID(used->carId)};
    }
    return {};
}

bool CareerPlan::MayWinEvent(const RaceEventPayload& race) const {
    constexpr float kStrong = 1.2f;
    constexpr int kRacesOfPatience = 12;
    const Shared<UserCar> car = StrongestCar(race);
    const auto loss = race.RaceEvent() ? m_losses.find(race.RaceEvent()->Name) : m_losses.end();
    // After a loss both conditions have to be met: twelve races since then, and the power that the
    // loss called for. This is stricter than IsPutOff, where time alone is enough.
    if (car && loss != m_losses.end() &&
        (loss->second.racesSince < kRacesOfPatience ||
         static_cast<float>(CarDataUtils::CalculatePP(car)) < loss->second.neededPP))
        return false;
    // The measure is the weakest model of the tier as it is sold. If its base power is 250, the
    // car needs about 300. A tier without models leaves the largest integer, which no car reaches.
    int32_t usual = std::numeric_limits<int32_t>::max();
    for (const Shared<CarData>& other : CarDatabase::GetAllByTier(race.Tier()))
        usual = std::min(usual, other->BasePP);
    return car && static_cast<float>(CarDataUtils::CalculatePP(car)) >= kStrong * static_cast<float>(usual) &&
           GetRaceEventDifficultyIndex(race, car) <= kHardDifficulty;
}

// Returns the first kind of part, in the order of the rules, with a slot that is open and empty
// and for which an unused augment exists that suits the part, the maker and the slot's rarities.
std::optional<CarUpgradeType> CareerPlan::FindPartForAugment() {
    const auto hasSpareOne = [](const PartUpgrade& part, const PartUpgrade::Slot& slot) {
        for (const auto& [maker, kinds] :
             Game::UserAugmentsManager()->GetValidAugments(part.type, part.car->Manufacturer, slot.rarities))
            for (const auto& kind : kinds)
                if (!kind->unequippedAugments.empty()) return true;
        return false;
    };
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes)
        if (const auto part = PartUpgrade::OfSelectedCar(type))
            for (const PartUpgrade::Slot& slot : part->Slots())
                if (!slot.isLocked && !slot.augment && hasSpareOne(*part, slot)) return type;
    return std::nullopt;
}

bool CareerPlan::IsNeeded(const Shared<UserCar>& car) {
    // While one car is marked as unwanted, it is the only one not needed, and the comparison below
    // is skipped.
    if (unwanted.IsValid()) return car->userCarId != unwanted;
    const Shared<CarData> model = CarDatabase::GetByGUID(car->carId);
    if (!model) return false;
    bool isStrongest = true, isMostPromising = true;
    for (const Shared<UserCar>& other : Game::UserCarManager()->UserCars()) {
        const Shared<CarData> rival = CarDatabase::GetByGUID(other->carId);
        if (!rival || rival->Tier != model->Tier || rival->CarClass != model->CarClass) continue;
        // The car also meets itself here, which the <= allows for, and equal cars are all kept. If
        // A has 400 now and 600 at best, B 450 and 550, and C 300 and 500, then B stays for its
        // strength, A for its promise, and C is spare.
        isStrongest &= CarDataUtils::CalculatePP(other) <= CarDataUtils::CalculatePP(car);
        isMostPromising &= BestPP(other) <= BestPP(car);
    }
    return isStrongest || isMostPromising;
}

bool CareerPlan::HasSpareCar() {
    return std::ranges::any_of(Game::UserCarManager()->UserCars(),
                               [](const Shared<UserCar>& car) { return !IsNeeded(car); });
}

Shared<CarData> CareerPlan::FindCarToFuse() {
    const UserCarManager& garage = *Game::UserCarManager();
    Shared<CarData> best;
    for (const Shared<UserCar>& car : garage.UserCars()) {
        const Shared<CarData> model = CarDatabase::GetByGUID(car->carId);
        // Leaves out models at the end of their chain, cars with an upgrade still under way, and
        // makers for whom he lacks the fusion credits.
        if (!model || !model->FuseNextCarId.IsValid() || car->anyUpgradeTimerActive() ||
            Game::UserProfileManager()->GetFusionCreditsForManufacturer(model->Manufacturer) <
                model->FusionCreditsRequiredToFuse)
            continue;
        int32_t points = 0;
        // Only cars that IsNeeded gives up count, so a fusion is proposed only if it can be paid
        // without the others.
        for (const Shared<UserCar>& fodder : garage.GetFusionFodderCars(car))
            if (!IsNeeded(fodder)) points += CarDataUtils::CalculateFusionPointsConversionValue(fodder);
        // Among the possible fusions the one that asks for the fewest points wins. The answer is
        // the model, not the particular car.
        if (points >= model->FusionPointsRequiredToFuse &&
            (!best || model->FusionPointsRequiredToFuse < best->FusionPointsRequiredToFuse))
            best = model;
    }
    return best;
}

void CareerPlan::NoteResult(const RaceEventPayload& race, bool isWon, float shortfall) {
    // The shortfall is a share of the power. A car of 400 that lost by 0.003 needs 400 again, by
    // 0.008 it needs 406 because of the lower bound, by 0.05 it needs 420, and by 0.5 no more than
    // 448.
    constexpr float kByAHair = 0.005f, kLeast = 0.015f, kMost = 0.12f;
    // Older losses age first, so this race doesn't count toward its own waiting time. That makes
    // it necessary to report every race, not just the lost ones.
    for (auto& [name, loss] : m_losses) ++loss.racesSince;
    const std::string& name = race.RaceEvent()->Name;
    if (isWon)
        m_losses.erase(name);
    else
        m_losses[name] = {static_cast<float>(Game::UserCarManager()->CalculateSelectedUserCarPP()) *
                          (shortfall < kByAHair ? 1 : 1 + std::clamp(shortfall, kLeast, kMost))};
}

bool CareerPlan::IsPutOff(const std::string& race, const Shared<UserCar>& car) const {
    constexpr int kFewRaces = 2, kManyRaces = 12;
    const auto loss = m_losses.find(race);
    if (loss == m_losses.end()) return false;
    const bool isStrongEnough = static_cast<float>(CarDataUtils::CalculatePP(car)) >= loss->second.neededPP;
    // If a loss called for 420, a car of 430 may try again after two races and one of 400 after
    // twelve. A win removes the entry altogether.
    return loss->second.racesSince < (isStrongEnough ? kFewRaces : kManyRaces);
}

// A tier opens with its easy money or its daily race, then with its ladder. The boss comes after that.
CareerStep CareerPlan::TowardsBoss(CarClass carClass, int32_t budget) const {
    for (const Shared<UserTier>& progress : Game::UserTierManager()->GetClassUserTiers(carClass)) {
        const int32_t tier = progress->tierIndex;
        const Shared<TierData> data = TierDatabase::Get(carClass, tier);
        const int32_t bosses = data->BossEvents.Count() + data->BossLadderEvents.Count();
        // Tiers whose bosses are all beaten are passed over. The first one that isn't settles the
        // answer, as every path below returns.
        if (progress->bossRacesWon + progress->bossLadderRacesWon >= bosses) continue;

        const Kind boss = data->BossEvents.Count() > 0 ? Kind::Boss : Kind::BossLadder;
        const auto isOpen = [&](Kind kind) {
            return UserTierManager::GetEventState(carClass, tier, kind) == RaceEventState::Unlocked;
        };
        if (const CareerStep step = Prepare(carClass, tier, boss, budget)) return step;
        // If the boss is open but offers no step now, the lesser races of this tier aren't tried
        // here. The empty step lets the caller turn to another class or to earning money.
        if (isOpen(boss)) return {};
        for (const Kind kind : {Kind::Ladder, Kind::DailyClass, Kind::EasyMoney})
            if (const CareerStep step = Prepare(carClass, tier, kind, budget)) return step;
        return {};
    }
    return {};
}

CareerStep CareerPlan::EarnMoney(int32_t budget) const {
    // Goes from the current tier down to the first and tries all four kinds in each. Buying and
    // saving are dropped, since this is about income, but an upgrade within the budget may still
    // come first.
    for (int32_t tier = Game::UserTierManager()->CurrentCampaignTier(); tier > 0; --tier)
        for (const Kind kind : {Kind::Ladder, Kind::Daily, Kind::DoublePayout, Kind::EasyMoney})
            if (const CareerStep step = Prepare(CarClass::Road, tier, kind, budget);
                step && step.kind != Step::BuyCar && step.kind != Step::Save)
                return step;
    return {};
}

CareerStep CareerPlan::Prepare(CarClass carClass, int32_t tier, Kind kind, int32_t budget) const {
    if (UserTierManager::GetEventState(carClass, tier, kind) != RaceEventState::Unlocked) return {};
    // Built without any power just to learn which cars the event admits. The race that counts is
    // built afterwards, with the power of the strongest of them.
    const auto anyRace = MapRace(carClass, tier, kind, MapSlotIndex::None, {}, 0);
    const Shared<UserCar> car = StrongestCar(*anyRace);
    const auto race = MapRace(carClass, tier, kind, MapSlotIndex::None, {}, CarDataUtils::CalculatePP(car));
    const Shared<RaceEventData> data = race->RaceEvent();
    const RaceState state = DetermineState(*race);
    // A locked boss event is let through, because more power may be what opens it and PrepareCar
    // can see to that. Other locked events end here.
    const bool asksForPower = state.isLocked && IsBossRace(kind);
    if (!data || state.IsHeldBack() || state.isCompleted || (state.isLocked && !asksForPower)) return {};
    const bool lendsCar = !data->PlayerCarVariant.empty();
    if (lendsCar && IsPutOff(data->Name, nullptr)) return {};
    // A lent car makes his own garage irrelevant, except in the daily class race, where he must
    // have a car of the class as well.
    if (lendsCar && kind != Kind::DailyClass) return {Step::Race, race};
    // It beats his strongest at once, or none of his can become strong enough for the last boss.
    if (const Shared<CarData> model = lendsCar ? nullptr : CarForGold(*race);
        model && (!car || CarDataUtils::CalculatePP(car) < model->BasePP ||
                  BestPP(BestCar(*race, BestPP)) <
                      std::min(PPForLastBoss(*race), CarRules::CalculateMaxPPWithoutAugments(model))))
        return Buy(race, model, budget);
    if (!car) {
        // There is nothing to replace, so any car on sale that the race admits will do. If none is
        // sold, the event is given up for now.
        const Shared<CarData> model = CarToBuy(*race, budget, nullptr);
        return model ? Buy(race, model, budget) : CareerStep();
    }
    return lendsCar ? CareerStep{Step::Race, race} : PrepareCar(race, car, budget);
}

CareerStep CareerPlan::PrepareCar(const Shared<RaceEventPayload>& race, const Shared<UserCar>& car,
                                  int32_t budget) const {
    const UserCarManager& garage = *Game::UserCarManager();
    // A step for a car that isn't selected becomes a change of car first. When the caller asks
    // again after the change, the same reasoning leads to the step itself.
    const auto stepWith = [&](Step kind, const Shared<UserCar>& used) {
        const Shared<CarData> selected = garage.SelectedUserCarData();
        // The map asks for another car only when the selected one isn't admitted.
        const bool isAtHand = used == garage.SelectedUserCar() ||
                              (kind == Step::Race && selected && !race->IsValidCarTier(*selected));
        return CareerStep{isAtHand ? kind : Step::ChangeCar, race, used, CarDatabase::GetByGUID(used->carId)};
    };

    // A better car comes only when this one can't become strong enough.
    const std::string& name = race->RaceEvent()->Name;
    const auto loss = m_losses.find(name);
    const bool isPutOff = !IsAdmitted(*race, car) || IsPutOff(name, car);
    const int32_t difficulty = GetRaceEventDifficultyIndex(*race, car);
    const bool isTooWeak =
        race->RaceEventType() != Kind::EasyMoney && (isPutOff || difficulty > kHardDifficulty);
    // The highest demand counts. With a least power of 350, a car of 400 that is too weak and a
    // loss that called for 405.2, the need is 406; without the loss it is 401, just more than he
    // has.
    const int32_t neededPP =
        std::max({race->RaceEvent()->MinPP, isTooWeak ? CarDataUtils::CalculatePP(car) + 1 : 0,
                  loss == m_losses.end() ? 0 : ToInt32(std::ceil(loss->second.neededPP))});
    // This can be another car than the strongest one, if that gets to the needed power for less
    // money.
    const Shared<UserCar> promising = MostPromisingCar(*race, std::max(neededPP, PPForLastBoss(*race)));
    const auto upgrade = UserCarManager::GetUserCarCheapestUpgrade(promising);
    // An upgrade he can pay for goes before the race, even if the race could be won as it is.
    if (upgrade.isAffordable && upgrade.cash <= budget) return stepWith(Step::Upgrade, promising);
    const CareerStep go = stepWith(Step::Race, car);
    if (race->RaceEventType() == Kind::EasyMoney) return go;
    if (!isPutOff && difficulty < kHardDifficulty) return go;
    // A new car is considered only when the most promising one has no upgrade left to buy and none
    // in progress. It is then compared with the car that can become the strongest.
    if (!upgrade.type && !promising->anyUpgradeTimerActive())
        if (const auto better = CarToBuy(*race, budget, BestCar(*race, BestPP)))
            return Buy(race, better, budget);
    // Exactly at the hard limit he still races, once no purchase has come up. Above it, or after a
    // recent loss, the empty step sends the caller on to other events.
    return !isPutOff && difficulty == kHardDifficulty ? go : CareerStep();  // with some luck it can be won
}

}  // namespace torvex::game
