// The list of cars and the selected one.
#include "game/garage/user_car_manager.h"

#include "core/events/game_event_codes.h"
#include "core/sort.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/data/cars/car_rules.h"
#include "game/data/reward_item_data.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/live_config.h"
#include "game/data/wire/prizes.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/car_filters.h"
#include "game/player/ftue_manager.h"
#include "game/player/payloads.h"
#include "game/player/user_tier_manager.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

// Cars whose model the table lacks aren't counted, so the match can take its CarData by reference.
template <class Match>
int CountCars(const UserCarManager::Cars& cars, Match matches) {
    return static_cast<int>(std::ranges::count_if(cars, [&](const Shared<UserCar>& car) {
        const Shared<CarData> data = CarDatabase::GetByGUID(car->carId);
        return data && matches(*data);
    }));
}

// The first car of an unlocked class starts that class's tutorial.
void StartClassIntroduction(const CarData& car, CarClass carClass, FTUEStory story, FTUEStep step) {
    // While the class is locked nothing is started and nothing is marked, so a later car of that
    // class can still start the tutorial.
    if (car.ContainsCarClass(carClass) && Game::UserTierManager()->IsCarClassUnlocked(carClass) &&
        !Game::FTUEManager()->IsFTUEStepCompleted(story, step))
        Game::FTUEManager()->StartFTUEStep(story, step);
}

}  // namespace

DESCRIBE(UserCarManager, EventSubscriber) {}

// For a car, the reward's id is that of the owned car and not of its model. The cars must
// therefore be in the garage before their rewards come here; one that isn't is logged and gets no
// reveal.
void PendingReveals::AddPendingCarsFromRewards(PendingCarsToReveal kind, const Rewards& rewards) {
    for (const Shared<RewardItemData>& reward : rewards) {
        if (reward->m_type != RewardType::Car) continue;
        if (Game::UserCarManager()->GetUserCar(reward->m_id))
            AddPendingCar(kind, reward->m_id);
        else
            Debug::LogError("Game:AddPendingCarsFromRewards - did not find the UserCar for {0}",
                            reward->m_id);
    }
}

void UserCarManager::OnCreate() {
    EventSubscriber::OnCreate();
    // The Ref is tested on each call, so without a manager the answer is false.
    g_hasUnequippedCustomisation = [garage = Ref(this)](const std::string& key) {
        return garage && garage->HasUnequippedCustomisationById(key);
    };
}

void UserCarManager::Subscribe() {
    using Event = GameEventCode;
    SubscribeTo(Event::Network_ReceivedUserCars, &UserCarManager::OnReceivedUserCars);
    SubscribeTo(Event::Network_ReceivedUserCar, [this](const Value& payload) {
        ReceiveUserCar(RecordPayload<UserCar>(
            payload, "UserCarManager:OnReceivedUserCar - expected to receive a UserCar."));
    });
    SubscribeTo(Event::Network_ReceivedUserCarUpgrade, &UserCarManager::OnReceivedUserCarUpgrade);
    SubscribeTo(Event::IAP_ValidationSucceeded, &UserCarManager::OnIAPValidationSucceeded);
    SubscribeTo(Event::Network_ReceivedUnequippedCustomisations,
                &UserCarManager::OnReceivedUnequippedCustomisations);
    SubscribeTo(Event::UserCar_CarCustomisationsUnequippedCustomisationApplied,
                &UserCarManager::OnUnequippedCustomisationApplied);
    SubscribeTo(Event::Network_ReceivedCarLiveData, [](const Value& payload) {
        if (const auto liveData = payload.If<Shared<CarLiveData>>()) return ReceiveCarLiveData(*liveData);
        Debug::LogError("UserCarManager:OnReceivedCarLiveData - expected to receive CarLiveData.");
    });
}

// ---------------------------------------------------------------- changes

void UserCarManager::OnReceivedUserCars(const Value& payload) {
    const Cars cars = ListPayload<UserCar>(
        payload, "UserCarManager:OnReceivedUserCars - expected to receive a List<UserCar>.");
    if (!cars.Exists()) return;

    // Whoever still holds the old list must not show its cars.
    if (m_userCars.Exists() && m_userCars != cars) m_userCars.Clear();
    // The test above compares the lists themselves: if the current one is routed again, clearing
    // it would empty what has just arrived. The order by slot is what the selected index, the hero
    // positions and InsertNewUserCar build on.
    m_userCars = cars;
    SortOn(m_userCars, [](const Shared<UserCar>& car) { return car->garageSlot; });

    // Built anew for the new list. Completion times are checked before the timers are asked, so
    // the answer reflects that check, and all cars are measured against the same moment.
    m_pendingUserCarUpgrades.clear();
    const DateTime now = Game::ServerUtcDateTime();
    for (const Shared<UserCar>& car : m_userCars) {
        car->checkCompletionTimes(now);
        if (car->anyUpgradeTimerActive()) m_pendingUserCarUpgrades.push_back(car->userCarId);
    }

    // The preference is a position, not a car, and may come from a longer list, so it is tested
    // after the new list is in place. With 7 stored and 5 cars nothing is selected, and the index
    // is clamped to 4 and stored again.
    m_selectedUserCarIndex = VantorPlayerPrefs::GetInt(kSelectedUserCarIndex);
    if (!SelectedUserCar()) StoreSelectedIndex(m_selectedUserCarIndex);
    FixupPendingFusionCars();
    EventRouter::Route(GameEventCode::UserCar_CarsChanged, m_userCars);
}

// One that stands here already has been given something by the tutorial, or is credited a second time.
void UserCarManager::ReceiveUserCar(const Shared<UserCar>& car) {
    // Matched by the owned car's id, so a second car of the same model is new. Replacing a record
    // routes no event from here, while a new car routes CarAdded. Null goes on to
    // InsertNewUserCar, which ignores it.
    if (car && GetUserCar(car->userCarId))
        UpdateExistingUserCar(car);
    else
        InsertNewUserCar(car);
}

void UserCarManager::InsertNewUserCar(const Shared<UserCar>& car) {
    if (!car) return;
    if (!m_userCars.Exists()) m_userCars = Cars::New();

    auto& cars = m_userCars.All();
    // The car goes before the first one with a higher slot, and so behind any with the same slot.
    // Among slots 0, 1 and 3, a car with slot 2 gets position 2.
    const auto next =
        std::ranges::find_if(cars, [&](const auto& other) { return other->garageSlot > car->garageSlot; });
    // Position and selection are read before the insert, which can invalidate the iterator and
    // shifts the cars behind it. With index 3 selected, an insert at 2 makes it 4 and an insert at
    // 4 leaves it. The new index is stored after the insert, as the clamp needs the longer list.
    const auto position = static_cast<int>(next - cars.begin());
    const bool movesSelectedCar = SelectedUserCar() && position <= m_selectedUserCarIndex;
    cars.insert(next, car);
    if (movesSelectedCar) StoreSelectedIndex(m_selectedUserCarIndex + 1);
    // Noted by id, which stays right when later inserts shift the positions.
    if (position < kMaxHeroCars)
        VantorPlayerPrefs::SetString(kPendingChangeSelectedCar, car->userCarId.ToString());

    // A model that the table lacks skips the analytics and tutorials, but the car is in the garage
    // and its event is still routed.
    if (const Shared<CarData> data = CarDatabase::GetByGUID(car->carId)) {
        Analytics::Car::Unlock(car->userCarId, data, car->source);
        StartClassIntroduction(*data, CarClass::OffRoad, FTUEStory::OffRoad, FTUEStep::OffRoadIntroduction);
        StartClassIntroduction(*data, CarClass::Italy, FTUEStory::Italy, FTUEStep::ItalyIntroduction);
    }
    EventRouter::Route(GameEventCode::UserCar_CarAdded, car);
}

// Routes nothing; the caller knows what has changed.
bool UserCarManager::UpdateExistingUserCar(const Shared<UserCar>& car) {
    if (!car) return false;
    const int index = IndexOf(car->userCarId);
    if (index == -1) {
        Debug::LogError("Unable to update existing UserCar with GUID {0}", car->userCarId);
        return false;
    }
    car->checkCompletionTimes(Game::ServerUtcDateTime());
    // The new record takes the old one's position, so the selected index still means the same car.
    // Pending fusions hold records and need this one exchanged; pending upgrades hold ids, which
    // stay valid.
    const Shared<UserCar> old = std::exchange(m_userCars[index], car);
    std::ranges::replace(m_pendingUserCarFusions, old, car);
    return true;
}

void UserCarManager::RemoveUserCar(const Guid& userCarId) {
    const int index = IndexOf(userCarId);
    if (index == -1) return;

    // This handle keeps the record for the event, which is routed after the car has left the list.
    const Shared<UserCar> car = m_userCars[index];
    RemovePendingFusionCar(car);
    std::erase(m_pendingUserCarUpgrades, userCarId);
    m_userCars.RemoveAt(index);
    // Follows the removal, so that the clamp uses the shorter list. With index 3 selected,
    // removing 1 gives 2. Removing the selected car keeps the index and so selects the next one;
    // if it was the last of 5, index 4 becomes 3. CarRemoved is the one event routed here, even
    // when the selection lands on another car.
    StoreSelectedIndex(m_selectedUserCarIndex - (index < m_selectedUserCarIndex ? 1 : 0));
    EventRouter::Route(GameEventCode::UserCar_CarRemoved, car);
}

// ---------------------------------------------------------------- the selected car

void UserCarManager::StoreSelectedIndex(int index) {
    // The inner max makes the upper bound 0 for an empty garage; std::clamp is undefined when the
    // upper bound is below the lower.
    m_selectedUserCarIndex = std::clamp(index, 0, std::max(NumUserCars() - 1, 0));
    VantorPlayerPrefs::SetInt(kSelectedUserCarIndex, m_selectedUserCarIndex);
}

void UserCarManager::SetSelectedUserCar(int index) {
    if (!m_userCars.Exists()) return;
    if (index < 0 || index >= NumUserCars())
        return Debug::LogError(
            "UserCarManager:SetSelectedUserCar - there is no car {0} among {1}. The selection stays.", index,
            NumUserCars());
    StoreSelectedIndex(index);
    // Routed even when this car was already the selected one.
    EventRouter::Route(GameEventCode::UserCar_SelectedCarChanged, SelectedUserCar());
}

// Looks for the record itself, not for its id. One that a sync or an update has replaced isn't
// found, and the selection stays without a log.
void UserCarManager::SetSelectedUserCar(const Shared<UserCar>& car) {
    const auto found = std::ranges::find(m_userCars, car);
    if (found != m_userCars.end()) SetSelectedUserCar(static_cast<int>(found - m_userCars.begin()));
}

Shared<UserCar> UserCarManager::SelectedUserCar() const {
    const bool isInList = m_selectedUserCarIndex >= 0 && m_selectedUserCarIndex < NumUserCars();
    return isInList ? m_userCars[m_selectedUserCarIndex] : nullptr;
}

Shared<CarData> UserCarManager::SelectedUserCarData() const {
    const Shared<UserCar> car = SelectedUserCar();
    return car ? CarDatabase::GetByGUID(car->carId) : nullptr;
}

int32_t UserCarManager::CalculateSelectedUserCarPP() const {
    return CarDataUtils::CalculatePP(SelectedUserCar());
}

// ---------------------------------------------------------------- queries

int UserCarManager::IndexOf(const Guid& userCarId) const {
    const auto found =
        std::ranges::find_if(m_userCars, [&](const auto& car) { return car->userCarId == userCarId; });
    return found == m_userCars.end() ? -1 : static_cast<int>(found - m_userCars.begin());
}

Shared<UserCar> UserCarManager::GetUserCar(const Guid& userCarId) const {
    const int index = IndexOf(userCarId);
    return index == -1 ? nullptr : m_userCars[index];
}

int UserCarManager::GetHeroCarIndex(const Guid& userCarId) const {
    const int index = IndexOf(userCarId);
    // Hero cars are the first kMaxHeroCars in slot order. The -1 for a car that isn't owned passes
    // the test too and is returned as it is.
    return index < kMaxHeroCars ? index : -1;
}

// Compares models and needs no table entry, unlike OwnsFamilyOfCar, where a car that the table
// lacks doesn't count.
bool UserCarManager::OwnsTypeOfCar(const Guid& carId) const {
    return std::ranges::any_of(m_userCars, [&](const Shared<UserCar>& car) { return car->carId == carId; });
}

bool UserCarManager::OwnsFamilyOfCar(const std::string& familyName) const {
    return CountCars(m_userCars, [&](const CarData& car) { return car.FamilyName == familyName; }) > 0;
}

int UserCarManager::GetNumberCarsInTier(CarClass carClass, int32_t tier) const {
    return CountCars(m_userCars,
                     [&](const CarData& car) { return car.ContainsCarClass(carClass) && car.Tier == tier; });
}

bool UserCarManager::CanSellUserCarInTier(CarClass carClass, int32_t tier) const {
    return !CarRules::IsLastRoadCarOfTier(m_userCars, carClass, tier);
}

// With several cars of the class, the one in the lowest slot is returned.
Shared<UserCar> UserCarManager::GetUserCarInCarClass(CarClass carClass) const {
    for (const Shared<UserCar>& car : m_userCars) {
        const Shared<CarData> data = CarDatabase::GetByGUID(car->carId);
        if (data && data->ContainsCarClass(carClass)) return car;
    }
    return nullptr;
}

// ---------------------------------------------------------------- filters

UserCarManager::Cars UserCarManager::FilterUserCars(const Cars& cars, const ICarFilter& filter) {
    // A new list with the same records in the same order, so the garage isn't changed. A filter is
    // also asked about cars that the table lacks, and gets null as their data.
    const Cars matching = Cars::New();
    for (const Shared<UserCar>& car : cars)
        if (filter.MatchesFilter(car, CarDatabase::GetByGUID(car->carId))) matching.Add(car);
    return matching;
}

bool UserCarManager::CarMatchesUnlockedFilter(const Shared<UserCar>& car, UnlockedLockedFilterState state) {
    if (!car) return false;
    if (state == UnlockedLockedFilterState::Locked) return car->fusionLocked;
    // A state other than Locked and Unlocked lets every car through.
    return state != UnlockedLockedFilterState::Unlocked || !car->fusionLocked;
}

bool UserCarManager::CarMatchesUniquenessFilter(const Cars& cars, const Shared<UserCar>& car,
                                                const Shared<CarData>& data, UniquenessFilterState state) {
    if (!car || !data) return false;
    if (state == UniquenessFilterState::None) return true;

    // Cars are duplicates when they share a family name, even as different models. The car is
    // usually in the list too, so it is passed over by its id. With families A, A and B, Duplicate
    // matches both A cars, and a state other than None and Duplicate matches B.
    const bool isDuplicate = std::ranges::any_of(cars, [&](const Shared<UserCar>& other) {
        if (other->userCarId == car->userCarId) return false;
        const Shared<CarData> otherData = CarDatabase::GetByGUID(other->carId);
        return otherData && otherData->FamilyName == data->FamilyName;
    });
    return isDuplicate == (state == UniquenessFilterState::Duplicate);
}

}  // namespace torvex::game
