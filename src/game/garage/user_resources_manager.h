// The upgrade resources that the player holds, as the backend last told, and buying more of them for gold.
#pragma once

#include "game/base/request.h"
#include "game/data/cars/upgrade_items.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

struct CarData;

// One of the resources that an upgrade takes.
struct ResourceNeed {
    Shared<UpgradeResourcesData> resource;
    int32_t needed = 0, owned = 0;

    int32_t Missing() const { return std::max(needed - owned, 0); }
    int32_t GoldForMissing() const { return Missing() * resource->goldprice; }
};

class UserResourcesManager : public EventSubscriber {
    REGISTERED(UserResourcesManager)
public:
    bool HasInventory() const { return m_hasInventory; }
    Shared<UserResource> GetResource(const Guid& resourceId) const;  // none while the player holds none
    int32_t GetResourceAmount(const Guid& resourceId) const;
    int32_t GetOwnedResources(CarUpgradeType type) const;  // units of all its resources
    std::vector<ResourceNeed> GetUpgradeNeeds(const CarData& car, CarUpgradeType type, int32_t level) const;

    void BuyResource(const Guid& resourceId, int32_t amount);
    void BuyResources(const std::vector<Guid>& resourceIds,
                      const std::vector<int32_t>& amounts);  // one for each

    // ---- for developers: adds one at a time until the target is reached or the amount stops rising
    void DebugNetworkAddResource(const Guid& resourceId, int32_t targetAmount, int32_t previousAmount = 0);
    bool IsWaitingForDebugAdd(const Guid& resourceId) const;

protected:
    void Subscribe() override;

private:
    void OnReceivedUserResources(const Value& payload);
    void SetResource(const Shared<UserResource>& resource);
    void Store(const Shared<UserResource>& resource);

    bool m_hasInventory = false;
    std::unordered_map<Guid, Shared<UserResource>> m_resourcesInventory;
    std::map<Guid, RequestHandle> m_debugAddRequests;
};

}  // namespace torvex::game
