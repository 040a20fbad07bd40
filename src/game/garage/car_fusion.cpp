// Fusion uses up feeder cars to turn a car into the next one of its line. After a wait, the hub reveals it once.
#include "core/events/game_event_codes.h"
#include "core/sort.h"
#include "core/text.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/data/api/garage.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/prizes.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/car_filters.h"
#include "game/garage/user_car_manager.h"
#include "game/player/season_goals.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

using Category = Analytics::CurrencyContextCategory;

// The name of the context is the star rating that the fusion leads to.
void SetCurrencyContext(Category category, const UserCar& car, int32_t starsToCome) {
    // FuseCar passes 1, as the car still has its old model: 3 stars are reported as 4. SkipFuseCar
    // passes 0, because the model already changed when the fusion began. A car of unknown model
    // sets no context.
    if (const Shared<CarData> data = CarDatabase::GetByGUID(car.carId))
        Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Car, category,
                                      std::to_string(data->Stars + starsToCome), car.userCarId.ToString(),
                                      std::to_string(data->Tier));
}

// Finished fusions first, the fewest stars leading; then the running ones by their end.
std::pair<bool, int64_t> RevealOrder(const UserCar& car, DateTime now) {
    // False sorts before true, so the flag alone puts running fusions behind finished ones, and
    // the second number orders each group. A finished car of 5 stars gives {false, 5} and still
    // comes before any running one.
    if (car.fusionCompletionTime > now) return {true, car.fusionCompletionTime->Ticks()};
    const Shared<CarData> data = CarDatabase::GetByGUID(car.carId);
    // A car of unknown model goes to the end of the finished ones.
    return {false, data ? data->Stars : std::numeric_limits<int32_t>::max()};
}

}  // namespace

// ---------------------------------------------------------------- fodder

UserCarManager::Cars UserCarManager::SelectFodder(
    const Shared<UserCar>& target, bool ignoreLastCarInTier,
    const std::function<bool(const Shared<UserCar>&, const Shared<CarData>&)>& isWanted) const {
    const Cars fodder = Cars::New();
    const Shared<CarData> targetData = target ? CarDatabase::GetByGUID(target->carId) : nullptr;
    // A target without catalogue data gets an empty list, never a null one, so callers can ask
    // IsEmpty straight away.
    if (!targetData) return fodder;

    std::vector<std::pair<Shared<UserCar>, Shared<CarData>>> garage;
    std::map<std::pair<CarClass, int32_t>, int> carsInTier;
    // The whole garage is counted before any car is ruled out, so the target, locked cars and busy
    // cars still count as cars of their class and tier.
    for (const Shared<UserCar>& car : m_userCars) {
        const Shared<CarData> data = CarDatabase::GetByGUID(car->carId);
        if (!data) continue;
        garage.emplace_back(car, data);
        ++carsInTier[{data->CarClass, data->Tier}];
        // A car counts for its second class too, but only once if both are the same. Take a tier 3
        // car of classes A and B, and another of B alone: A has 1 and B has 2, so the first is
        // held back below and the second may go.
        if (data->CarClassSecondary != data->CarClass) ++carsInTier[{data->CarClassSecondary, data->Tier}];
    }

    const DateTime now = Game::ServerUtcDateTime();
    std::vector<std::pair<int32_t, Shared<UserCar>>> byPoints;
    for (const auto& [car, data] : garage) {
        if (car->userCarId == target->userCarId || car->fusionLocked) continue;
        // Cars with a running fusion or upgrade cannot be used up.
        if (car->isWaitingForFusionTimer(now) || car->anyUpgradeTimerActive()) continue;
        // A tier 3 target accepts feeders of tiers 1 to 3, but none of tier 4.
        if (!data->Fusable || data->Tier > targetData->Tier) continue;
        // Holds back the only car of its primary class and tier, unless the caller waives this.
        if (!ignoreLastCarInTier && carsInTier[{data->CarClass, data->Tier}] <= 1) continue;
        if (isWanted(car, data))
            byPoints.emplace_back(CarDataUtils::CalculateFusionPointsConversionValue(car), car);
    }
    // The cheapest feeders come first. Only the points are compared, since the default order of
    // pairs would fall back on the car pointers for a tie. The points were worked out once per car
    // beforehand, because each calculation looks up the car's augments.
    Sort(byPoints, [](const auto& a, const auto& b) { return a.first < b.first; });
    for (const auto& [points, car] : byPoints) fodder.Add(car);
    return fodder;
}

UserCarManager::Cars UserCarManager::GetFusionFodderCars(const Shared<UserCar>& target, CarClass carClass,
                                                         Manufacturer maker, int32_t tier) const {
    return SelectFodder(target, false, [=](const Shared<UserCar>&, const Shared<CarData>& car) {
        // None and 0 mean no restriction. Only the primary class counts here, whereas
        // CarClassCarFilter also accepts the secondary one.
        return (carClass == CarClass::None || car->CarClass == carClass) &&
               (maker == Manufacturer::None || car->Manufacturer == maker) &&
               (tier == 0 || car->Tier == tier);
    });
}

UserCarManager::Cars UserCarManager::GetFusionFodderCars(const Shared<UserCar>& target,
                                                         const ICarFilter& filter,
                                                         bool ignoreLastCarInTier) const {
    // Binds a pointer to the caller's filter, which is enough because the selection is finished
    // before this call returns.
    return SelectFodder(target, ignoreLastCarInTier, std::bind_front(&ICarFilter::MatchesFilter, &filter));
}

bool UserCarManager::CanFuseUserCar(const Shared<UserCar>& car, Shared<CarData> data) const {
    if (!car) return false;
    if (!data) data = CarDatabase::GetByGUID(car->carId);
    // The model needs a successor and the garage at least one usable feeder. The search through
    // the garage comes last, as it costs the most. The last car of a class and tier does not count
    // as a feeder here.
    return data && data->FuseNextCarId.IsValid() && !GetFusionFodderCars(car).IsEmpty();
}

bool UserCarManager::HasFusionLockedCarOfFamily(const std::string& familyName) const {
    return std::ranges::any_of(m_userCars, [&](const Shared<UserCar>& car) {
        // The catalogue is asked only about locked cars; the others yield null and fail the test.
        const Shared<CarData> data = car->fusionLocked ? CarDatabase::GetByGUID(car->carId) : nullptr;
        return data && data->FamilyName == familyName;
    });
}

// ---------------------------------------------------------------- requests

void UserCarManager::FuseCar(const Shared<UserCar>& target, const Cars& feeders,
                             std::function<void()> onSuccess, std::function<void()> onFailure) {
    // The target must not be null: its id is read here without a check.
    FuseCarRequest request{target->userCarId,
                           {},
                           IsGoalTypeActive({GoalTypeEnum::Spend, GoalTypeEnum::Hold, GoalTypeEnum::FuseCar,
                                             GoalTypeEnum::AttainCar})};
    const Cars sent = Cars::New();  // the picker goes on using its own list
    for (const Shared<UserCar>& feeder : feeders) {
        // Feeders that have left the garage since they were picked go neither into the request nor
        // into the list that is removed on success.
        if (!GetUserCar(feeder->userCarId)) continue;
        request.feederCarIds.push_back(feeder->userCarId);
        sent.Add(feeder);
    }

    SetCurrencyContext(Category::CarStartFusion, *target, 1);
    Request(Api::FuseCar, request)
        .OnSuccess(this,
                   [=, this](FuseCarResponse& response) {
                       // A response about a car that is not in the garage counts as a failure for
                       // the caller, although the request itself succeeded. Either callback may be
                       // empty.
                       const auto& callback = ReceiveFuseCarResponse(response, sent) ? onSuccess : onFailure;
                       if (callback) callback();
                   })
        .OnFailure([onFailure](const RequestFailure&) {
            if (onFailure) onFailure();
        });
}

// The car keeps its record, with its levels and items: only model and time change. A developer's fusion has no feeders.
bool UserCarManager::ReceiveFuseCarResponse(const FuseCarResponse& response, const Cars& feeders) {
    const Shared<UserCar> car = response.userCar ? GetUserCar(response.userCar->userCarId) : nullptr;
    if (!car) return false;
    car->setFusionResponse(response.userCar->carId, response.userCar->fusionCompletionTime);
    // Must follow the new completion time, because the pending list is sorted by it.
    AddPendingFusionCar(car);

    if (response.fusionCredits)  // before analytics reads the balance
        EventRouter::Route(GameEventCode::Network_ReceivedManufacturerFusionCredit, response.fusionCredits);
    // Tells a missing list from an empty one: a player's fusion passes a list even if it holds no
    // cars.
    if (feeders.Exists()) {
        // This takes the feeders out of the garage, but the list still holds their records for the
        // analytics and the event below.
        for (const Shared<UserCar>& feeder : feeders) RemoveUserCar(feeder->userCarId);
        // The car already carries its new model here, so the analytics report the result of the
        // fusion and not the car that went in.
        if (const Shared<CarData> data = CarDatabase::GetByGUID(car->carId)) {
            Analytics::Car::Unlock(car->userCarId, data, car->source);
            Analytics::StartFusion(car->userCarId, data, feeders.All());
        }
        EventRouter::Route(GameEventCode::UserAugment_RemoveFusionFeederCarAugments, feeders);
    }
    // Listeners get two values by position, first the fused car and then the augments that came
    // off it.
    if (!response.unequippedUserAugments.IsEmpty())
        EventRouter::Route(GameEventCode::UserAugment_AugmentsUnequippedByFusion,
                           List<Value>{car, response.unequippedUserAugments});
    // Routed last, so that listeners find the car changed, the feeders gone and the pending list
    // up to date.
    EventRouter::Route(GameEventCode::UserCar_CarFused, car);
    return true;
}

void UserCarManager::LockCar(const Shared<UserCar>& car, bool isLocked) {
    Request(Api::ChangeFusionLock, {car->userCarId, isLocked})
        .OnSuccess(this, [this](ChangeCarFusionLockResponse& response) {
            // The event goes out only if the garage took the new record.
            if (UpdateExistingUserCar(response.userCar))
                EventRouter::Route(GameEventCode::UserCar_CarLocked, response.userCar);
        });
}

void UserCarManager::SkipFuseCar(const Shared<UserCar>& car, std::function<void()> onSuccess) {
    SetCurrencyContext(Category::CarSkipFusion, *car, 0);
    Request(Api::SkipFusionTime,
            {car->userCarId, IsGoalTypeActive({GoalTypeEnum::Spend, GoalTypeEnum::Hold})})
        .OnSuccess(this, [this, onSuccess](SkipFusionTimeResponse& response) {
            // The callback runs only when the garage took the skipped car, and a failed request
            // calls nothing back.
            if (ReceiveSkipFusionTimeResponse(response.userCar) && onSuccess) onSuccess();
        });
}

// The skip dialog reveals the car itself.
bool UserCarManager::ReceiveSkipFusionTimeResponse(const Shared<UserCar>& car) {
    const Shared<UserCar> before = car ? GetUserCar(car->userCarId) : nullptr;
    // Has to happen before the update below, as the time that was still left can be read only from
    // the old record. The model comes from the response.
    if (const Shared<CarData> data = before ? CarDatabase::GetByGUID(car->carId) : nullptr)
        Analytics::SkipFusion(car->userCarId, data,
                              before->getFormattedTimeSpanToFusionCompletion(Game::ServerUtcDateTime()));
    if (!UpdateExistingUserCar(car)) return false;

    RemovePendingFusionCar(car);
    EventRouter::Route(GameEventCode::UserCar_CarFusionSkipped, car);
    return true;
}

// ---------------------------------------------------------------- cars that wait for their reveal

Shared<UserCar> UserCarManager::GetPendingFusionCompleteCar() const {
    if (m_pendingUserCarFusions.empty()) return nullptr;
    const Shared<UserCar>& first = m_pendingUserCarFusions.front();
    // Looking at the first car is enough, because the sort puts finished fusions in front and
    // running ones by their end. With ends at 10:05 and 10:20, the first car is also the first to
    // become ready.
    return first->fusionCompletionTime && *first->fusionCompletionTime < Game::ServerUtcDateTime() ? first
                                                                                                   : nullptr;
}

void UserCarManager::AddPendingFusionCar(const Shared<UserCar>& car) {
    // Takes out an older entry for the same car, so that fusing it again does not list it twice.
    // Nothing is saved yet, since the sorted list is written below.
    RemovePendingFusionCar(car, false);
    m_pendingUserCarFusions.push_back(car);
    // The time is read once, so that a fusion ending during the sort cannot change sides between
    // two comparisons.
    const DateTime now = Game::ServerUtcDateTime();
    SortOn(m_pendingUserCarFusions, [now](const Shared<UserCar>& fused) { return RevealOrder(*fused, now); });
    SavePendingFusionCarsToPrefs();
}

void UserCarManager::RemovePendingFusionCar(const Shared<UserCar>& car, bool save) {
    // Compares ids and not records, because the caller may hold another record of the same car,
    // such as the one from a skip response.
    const auto isThatCar = [id = car->userCarId](const Shared<UserCar>& fused) {
        return fused->userCarId == id;
    };
    if (std::erase_if(m_pendingUserCarFusions, isThatCar) > 0 && save) SavePendingFusionCarsToPrefs();
}

void UserCarManager::ClearPendingFusionCars() {
    // The ids read from the preferences must go too, or the next fixup would bring the cars back.
    m_pendingUserCarFusionGUIDs.clear();
    m_pendingUserCarFusions.clear();
    VantorPlayerPrefs::DeleteKey(kPendingFusionCars);
}

// Each id is followed by a comma.
void UserCarManager::SavePendingFusionCarsToPrefs() const {
    std::string text;
    // Two cars are written as "id1,id2,". The empty piece after the last comma is passed over
    // without a warning on loading.
    for (const Shared<UserCar>& car : m_pendingUserCarFusions) text += car->userCarId.ToString() + ",";
    VantorPlayerPrefs::SetString(kPendingFusionCars, text);
}

void UserCarManager::LoadPendingFusionCarsFromPrefs() {
    if (!VantorPlayerPrefs::Exists()) return;
    for (const std::string& entry : Split(VantorPlayerPrefs::GetString(kPendingFusionCars), ',')) {
        // Only ids are collected here. FixupPendingFusionCars turns them into cars once it can
        // find them in the garage.
        if (const std::optional<Guid> id = Guid::Parse(entry))
            m_pendingUserCarFusionGUIDs.push_back(*id);
        else if (!entry.empty())
            Debug::LogWarning("{0} holds {1}, expected a GUID. It is skipped.", kPendingFusionCars,
                              Quote(entry));
    }
}

// After a sync: takes the new records of the waiting cars, and drops those that are gone.
void UserCarManager::FixupPendingFusionCars() {
    // Both sources are emptied first and the list is built afresh, with the loaded ids ahead of
    // the cars that were already waiting.
    std::vector<Guid> ids = std::exchange(m_pendingUserCarFusionGUIDs, {});
    for (const Shared<UserCar>& car : std::exchange(m_pendingUserCarFusions, {}))
        ids.push_back(car->userCarId);

    for (const Guid& id : ids) {
        const Shared<UserCar> car = GetUserCar(id);
        // Leaves out cars that are gone or have no completion time. An id that came from both the
        // preferences and the list is added once, as both lookups give the same record.
        if (car && car->fusionCompletionTime && std::ranges::count(m_pendingUserCarFusions, car) == 0)
            m_pendingUserCarFusions.push_back(car);
    }
    // Saved in every case, so that dropped cars also vanish from the preferences.
    SavePendingFusionCarsToPrefs();
}

}  // namespace torvex::game
