// The cars that the player owns, as the backend last told, and everything that can be done with them. Each change is
// a request; the garage follows the response and routes a UserCar_… event. Records are replaced when they change,
// so keep a car's id rather than its record.
#pragma once

#include "game/base/request.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {

enum class UnlockedLockedFilterState : int32_t;
enum class UniquenessFilterState : int32_t;
class ICarFilter;
struct CarCustomisationRecords;
struct CarLiveData;
struct FuseCarResponse;
struct UpgradeCarResponse;

class UserCarManager : public EventSubscriber {
    REGISTERED(UserCarManager)
public:
    using Cars = List<Shared<UserCar>>;

    static constexpr int kMaxHeroCars = 5;  // the first cars of the garage, which stand in the hub
    static constexpr const char* kSelectedUserCarIndex = "SelectedUserCarIndex";
    // The id of a new hero car that the hub is to select. The spelling is that of the stored key.
    static constexpr const char* kPendingChangeSelectedCar = "PendingChangSelectedCar";
    static constexpr const char* kPendingFusionCars = "PendingFusionCars";

    void OnCreate() override;
    void OnStart() override { LoadPendingFusionCarsFromPrefs(); }
    void OnUpdate() override { CheckForPendingUpgrades(); }

    // ---- the garage (user_car_manager.cpp). Queries skip cars whose model the catalogue lacks.
    const Cars& UserCars() const { return m_userCars; }  // by garage slot; none before the first sync
    int NumUserCars() const { return m_userCars.Count(); }
    Shared<UserCar> GetUserCar(const Guid& userCarId) const;
    int NumHeroCars() const { return std::min(NumUserCars(), kMaxHeroCars); }
    int GetHeroCarIndex(const Guid& userCarId) const;  // -1 for any other car
    bool IsHeroCar(const Guid& userCarId) const { return GetHeroCarIndex(userCarId) != -1; }

    int SelectedUserCarIndex() const { return m_selectedUserCarIndex; }
    Shared<UserCar> SelectedUserCar() const;  // none in an empty garage
    Shared<CarData> SelectedUserCarData() const;
    int32_t CalculateSelectedUserCarPP() const;
    void SetSelectedUserCar(int index);
    void SetSelectedUserCar(const Shared<UserCar>& car);  // this very record; nothing happens for another

    bool OwnsTypeOfCar(const Guid& carId) const;
    bool OwnsFamilyOfCar(const std::string& familyName) const;
    int GetNumberCarsInTier(CarClass carClass, int32_t tier) const;  // by primary or secondary class
    bool HasUserCarInTier(CarClass carClass, int32_t tier) const {
        return GetNumberCarsInTier(carClass, tier) > 0;
    }
    Shared<UserCar> GetUserCarInCarClass(CarClass carClass) const;  // the first one
    bool HasUserCarInCarClass(CarClass carClass) const { return GetUserCarInCarClass(carClass) != nullptr; }

    static Cars FilterUserCars(const Cars& cars, const ICarFilter& filter);
    static bool CarMatchesUnlockedFilter(const Shared<UserCar>& car, UnlockedLockedFilterState state);
    static bool CarMatchesUniquenessFilter(const Cars& cars, const Shared<UserCar>& car,
                                           const Shared<CarData>& data, UniquenessFilterState state);

    // ---- buying, selling and ordering (car_trading.cpp)
    void BuyCar(const CarData& car, Currency::Type currency,
                std::function<void(const Shared<UserCar>&)> onBought = nullptr);
    bool CanSellUserCarInTier(CarClass carClass, int32_t tier) const;  // the last road car of a tier stays
    void SellCar(const Shared<UserCar>& car);
    // The selection stays on its position, so it may go to the other car.
    void ChangeGarageSlot(const Guid& userCarId1, const Guid& userCarId2);

    // ---- upgrades (car_upgrading.cpp). A level is the one in use: an upgrade that is being fitted doesn't count.
    void UpgradeCar(const Guid& userCarId, CarUpgradeType type, int32_t levelReached);
    void SkipUpgradeTime(const Guid& userCarId, CarUpgradeType type, const Shared<UpgradeStage>& stage,
                         int32_t levelReached, int32_t skipCost);
    void ClaimFreeCarUpgrade(const Guid& userCarId, CarUpgradeType type, const Shared<UpgradeStage>& stage);

    static bool CanUpgradeUserCar(const Shared<UserCar>& car);  // with the player's cash
    static bool CanUpgradeUserCar(const Shared<UserCar>& car, int32_t cash);
    struct CheapestUpgrade {
        std::optional<CarUpgradeType> type;  // none when no upgrade can start at any price
        int32_t cash = 0;
        bool isAffordable = false;
    };
    // Its tier is the one to be won, and none of the player's other cars of that tier is faster.
    bool IsWorthUpgrading(const Shared<UserCar>& car) const;
    static CheapestUpgrade GetUserCarCheapestUpgrade(const Shared<UserCar>& car);
    // The player owns them, or has the gold for all that are missing.
    static bool CanHaveAllUpgradeResources(const CarData& car, CarUpgradeType type, int32_t nextLevel);
    static int32_t GetUserCarMinUpgradeLevel(const Shared<UserCar>& car);  // the largest number for no car
    static int32_t GetUserCarUpgradeTotal(const Shared<UserCar>& car);
    static float GetUserCarUpgradePercent(const Shared<UserCar>& car, CarUpgradeType type);  // 0 to 1
    static float GetUserCarUpgradePercentForNextUpgrade(const Shared<UserCar>& car, CarUpgradeType type);
    static int32_t GetUserCarUpgradeTotalValue(const Shared<UserCar>& car);  // cash, in a sale

    // ---- fusion (car_fusion.cpp)
    bool CanFuseUserCar(const Shared<UserCar>& car, Shared<CarData> data = nullptr) const;
    // The cheapest first. None and 0 don't filter. Each car is judged alone: two may be the last two of their tier.
    Cars GetFusionFodderCars(const Shared<UserCar>& target, CarClass carClass = CarClass::None,
                             Manufacturer maker = Manufacturer::None, int32_t tier = 0) const;
    Cars GetFusionFodderCars(const Shared<UserCar>& target, const ICarFilter& filter,
                             bool ignoreLastCarInTier) const;
    bool HasFusionLockedCarOfFamily(const std::string& familyName) const;
    void FuseCar(const Shared<UserCar>& target, const Cars& feeders,
                 std::function<void()> onSuccess = nullptr, std::function<void()> onFailure = nullptr);
    void LockCar(const Shared<UserCar>& car, bool isLocked);
    void SkipFuseCar(const Shared<UserCar>& car, std::function<void()> onSuccess = nullptr);

    // Fused cars that have not been revealed yet, finished ones first. They are kept across runs.
    const std::vector<Shared<UserCar>>& PendingFusionUserCars() const { return m_pendingUserCarFusions; }
    Shared<UserCar> GetPendingFusionCompleteCar() const;
    bool HasPendingFusionCompleteCars() const { return GetPendingFusionCompleteCar() != nullptr; }
    void RemovePendingFusionCar(const Shared<UserCar>& car, bool save = true);
    void ClearPendingFusionCars();

    // ---- customisation (car_customising.cpp). An unequipped one is a loose copy of an item, good for one car.
    const std::vector<Shared<UnequippedCustomisation>>& UnequippedCustomisations() const {
        return m_unequipped_customisations;
    }
    Guid FirstUnequippedCustomisationGuidById(const std::string& key) const;  // not valid without a copy
    bool HasUnequippedCustomisationById(const std::string& key) const;
    bool HasUnequippedCustomisationApplicableToUserCar(const Shared<UserCar>& car) const;
    void ClearUnequippedCustomisations() { m_unequipped_customisations.clear(); }
    // Each item of the look that the car lacks is taken from a loose copy, or else paid for.
    void BuyCustomisations(const Guid& userCarId, const CarCustomisationRecords& look);

    // ---- for developers (car_debug_requests.cpp): nothing is paid
    NESTED_ENUM(DebugRequest, int32_t, BuyCar, UpgradeCar, FuseCar, SkipFuseCar, ReduceFusionTime,
                AddUnequippedCustomisation)
    bool IsWaitingFor(DebugRequest request,
                      const std::string& key) const;  // the key: an id as text, or an item
    bool IsWaitingForDebugNetworkBuyCarRequest(const Guid& carId) const;
    void DebugNetworkBuyCar(const Guid& carId);
    void DebugNetworkUpgradeCar(const Guid& userCarId, CarUpgradeType type);
    void DebugNetworkDegradeCar(const Guid& userCarId, CarUpgradeType type);
    void DebugNetworkSkipUpgradeTime(const Guid& userCarId, CarUpgradeType type);
    void DebugNetworkUpgradeCarToMax(const Guid& userCarId);
    void DebugNetworkFuseCar(const Guid& userCarId);
    void DebugNetworkSkipFuseCar(const Guid& userCarId);
    void DebugNetworkReduceFusionTime(const Guid& userCarId);
    void DebugAddUnequippedCustomisation(const std::string& key);

protected:
    void Subscribe() override;

private:
    int IndexOf(const Guid& userCarId) const;  // -1 for a car that isn't owned
    void OnReceivedUserCars(const Value& payload);
    void ReceiveUserCar(const Shared<UserCar>& car);
    void InsertNewUserCar(const Shared<UserCar>& car);
    bool UpdateExistingUserCar(const Shared<UserCar>& car);
    void RemoveUserCar(const Guid& userCarId);
    void StoreSelectedIndex(int index);

    void OnIAPValidationSucceeded(const Value& payload);
    void OnGarageSlotsChanged(const Cars& cars);
    static void ReceiveCarLiveData(const Shared<CarLiveData>& liveData);

    void OnReceivedUserCarUpgrade(const Value& payload);
    void ProcessUpgrade(const Shared<UserCar>& car, CarUpgradeType type,
                        const Shared<UpgradeStage>& stage = nullptr, bool isTutorial = false);
    void ProcessSkip(const UpgradeCarResponse& response, CarUpgradeType type,
                     const Shared<UpgradeStage>& stage, int32_t skipCost);
    static void FinishUpgrade(const Shared<UserCar>& car, CarUpgradeType type,
                              const Shared<UpgradeStage>& stage, bool isTutorial = false);
    static void UpdateResources(const UpgradeCarResponse& response);
    void CheckForPendingUpgrades();

    Cars SelectFodder(
        const Shared<UserCar>& target, bool ignoreLastCarInTier,
        const std::function<bool(const Shared<UserCar>&, const Shared<CarData>&)>& isWanted) const;
    bool ReceiveFuseCarResponse(const FuseCarResponse& response, const Cars& feeders);
    bool ReceiveSkipFusionTimeResponse(const Shared<UserCar>& car);
    void AddPendingFusionCar(const Shared<UserCar>& car);
    void LoadPendingFusionCarsFromPrefs();
    void FixupPendingFusionCars();
    void SavePendingFusionCarsToPrefs() const;

    void OnReceivedUnequippedCustomisations(const Value& payload);
    void OnUnequippedCustomisationApplied(const Value& payload);

    RequestHandle* DebugRequestSlot(DebugRequest request, const std::string& key, const char* operation,
                                    const char* what);

    Cars m_userCars;
    int m_selectedUserCarIndex = 0;
    std::vector<Guid> m_pendingUserCarUpgrades;     // cars with an upgrade that is being fitted
    std::vector<Guid> m_pendingUserCarFusionGUIDs;  // from the last run, until the first sync
    std::vector<Shared<UserCar>> m_pendingUserCarFusions;
    std::vector<Shared<UnequippedCustomisation>> m_unequipped_customisations;
    std::map<std::pair<DebugRequest, std::string>, RequestHandle> m_debugRequests;
};

}  // namespace torvex::game
