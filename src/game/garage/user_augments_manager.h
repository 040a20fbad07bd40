// The player's augments: which are fitted to each car, and how many there are of each kind. It changes only when
// the backend has confirmed a request. Records of kinds that the table lacks are logged and left out.
#pragma once

#include "game/base/request.h"
#include "game/data/cars/upgrade_items.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

class UserAugmentsManager : public EventSubscriber {
    REGISTERED(UserAugmentsManager)
public:
    // One owned kind. It leaves the inventory with its last instance, and a sync replaces it.
    struct InventoryAugment : Record {
        REGISTERED(InventoryAugment)
    public:
        Guid augmentGUID;
        int32_t total = 0, equipped = 0;
        std::vector<Guid> unequippedAugments;  // instance ids, the oldest first
    };
    using Augments = List<Shared<UserAugment>>;
    using Rows = std::vector<Shared<InventoryAugment>>;

    // ---- on cars; none for a car that has never had one
    Augments GetEquippedAugments(const Guid& userCarId, CarUpgradeType type) const;
    Augments GetAllEquippedAugments(const Guid& userCarId) const;  // part by part
    int GetNumEquippedAugments(const Guid& userCarId, CarUpgradeType type) const;
    int GetNumEquippedAugments(const Guid& userCarId) const;
    int NumberOfSpecificAugmentsEquippedOnCar(CarUpgradeType type, const Guid& userCarId,
                                              const Guid& augmentId) const;
    Shared<UserAugment> GetUserAugment(const Guid& userCarId, CarUpgradeType type,
                                       const Guid& augmentId) const;

    // ---- the inventory, fitted ones included
    bool HasInventory() const { return m_hasInventory; }
    int GetOwnedAugments(CarUpgradeType type) const;
    Shared<InventoryAugment> GetInventoryAugment(const Guid& augmentId) const;
    // The kinds for a slot of the selected car: those for any maker, then the maker's own. A kind counts while some
    // instance of it is not on that car, even if all are on others. No rarities means all.
    OrderedMap<Manufacturer, Rows> GetValidAugments(CarUpgradeType type, Manufacturer maker,
                                                    const std::vector<int32_t>& rarities) const;
    bool ExistValidAugment(CarUpgradeType type, Manufacturer maker,
                           const std::vector<int32_t>& rarities) const;

    // ---- requests. Slots count from 0 within one part of a car.
    void EquipAugment(const Guid& userCarId, const InventoryAugment& kind, int32_t slot);
    void UnequipAugment(const Shared<UserAugment>& augment);
    void UnequipAllAugments(const Guid& userCarId);
    void TransferAugment(const Guid& targetUserCarId, const Shared<UserAugment>& augment, int32_t slot);
    void SellAugments(const Guid& augmentId, const std::vector<Guid>& userAugmentIds,
                      std::function<void()> onSold = nullptr);

    static std::string BuildUpgradeAugmentsDataAnalyticsName(
        const UpgradeAugmentsData& kind);  // "Engine_Epic"

    // ---- for developers
    void DebugNetworkAddAugment(const Guid& augmentId);
    bool IsWaitingForDebugAdd(const Guid& augmentId) const;

protected:
    void Subscribe() override;

private:
    void OnReceivedUserAugments(const Value& payload);
    void AddAugment(const Shared<UserAugment>& augment);
    void AugmentsUnequipped(const Guid& userCarId, const Augments& returned);
    void OnRemoveFusionFeederCarAugments(const Value& payload);

    // Every change is made of these two, so the counts always agree with the cars.
    void Insert(const Shared<UserAugment>& augment, const UpgradeAugmentsData& kind, const Guid& userCarId);
    void Remove(const Guid& userAugmentId, const UpgradeAugmentsData& kind, const Guid& userCarId);
    bool Move(const Shared<UserAugment>& augment, const Guid& fromCar, const Guid& toCar);
    void DropIfEmpty(const UpgradeAugmentsData& kind);

    bool m_hasInventory = false;
    std::unordered_map<Guid, std::map<CarUpgradeType, Augments>> m_equippedAugments;  // by owned car
    std::map<CarUpgradeType, std::map<Manufacturer, Rows>> m_augmentsInventory;       // in order of arrival
    std::map<Guid, RequestHandle> m_debugAddRequests;
};

}  // namespace torvex::game
