/*
 * Keeps the player's upgrade resources in a map by resource id and buys more of them. A full list
 * from the backend replaces the whole map, while a single record, whether pushed by the backend or
 * returned by a purchase, goes through the same storing step and changes one entry. Entries have
 * an amount above zero, so the queries can treat a missing id as none held. Ids that the upgrade
 * catalogue lacks are logged and skipped. Listeners learn of changes through routed events, sent
 * after the map has been updated.
 */
#include "game/garage/user_resources_manager.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/screens/screen_base.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/data/api/inventory.h"
#include "game/data/cars/car_rules.h"
#include "game/data/wire/economy.h"
#include "game/player/payloads.h"
#include "game/player/season_goals.h"

namespace torvex::game {
namespace {

using Source = Analytics::CurrencyContextSource;
using Category = Analytics::CurrencyContextCategory;

// Looks up the catalogue row and logs a miss under the caller's name, so callers only have to test
// for null and give up.
Shared<UpgradeResourcesData> RowOf(const Guid& resourceId, const char* operation) {
    const Shared<UpgradeResourcesData> row = CarUpgradesDatabase::GetResource(resourceId);
    if (!row)
        Debug::LogError("UserResources:{0} - unable to find resource for GUID: {1}", operation, resourceId);
    return row;
}

}  // namespace

DESCRIBE(UserResourcesManager, EventSubscriber) {}

Ref<UserResourcesManager> GameManagers::UserResourcesManager() {
    return Game::Get()->Find<game::UserResourcesManager>();
}

void UserResourcesManager::Subscribe() {
    SubscribeTo(GameEventCode::Network_ReceivedUserResources, &UserResourcesManager::OnReceivedUserResources);
    // A payload of another type becomes null here, which SetResource drops without a log entry.
    SubscribeTo(GameEventCode::Network_ReceivedUserResource, [this](const Value& payload) {
        SetResource(payload.If<Shared<UserResource>>().value_or(nullptr));
    });
}

void UserResourcesManager::OnReceivedUserResources(const Value& payload) {
    // A payload that isn't such a list leaves the map and the inventory flag as they were.
    const auto resources = ListPayload<UserResource>(
        payload, "UserResources:OnReceivedUserResources - expected to receive a List<UserResources>.");
    if (!resources.Exists()) return;

    // Set even when the list is empty, so a player without resources still counts as having an
    // inventory.
    m_hasInventory = true;
    m_resourcesInventory.clear();
    // Rows with no units or an unknown id stay out of the map. If an id comes twice, the later row
    // with units wins.
    for (const Shared<UserResource>& resource : resources)
        if (RowOf(resource->resourceId, __func__) && resource->amount > 0)
            m_resourcesInventory[resource->resourceId] = resource;
    // The event carries the list as received, including rows that were not stored; listeners that
    // want the holdings should ask the queries.
    EventRouter::Route(GameEventCode::UserResource_ResourcesChanged, resources);
}

void UserResourcesManager::SetResource(const Shared<UserResource>& resource) {
    if (!resource || !RowOf(resource->resourceId, __func__)) return;
    Store(resource);
    EventRouter::Route(GameEventCode::UserResource_ResourceChanged, resource);
}

// Running out of a resource is an event of its own.
void UserResourcesManager::Store(const Shared<UserResource>& resource) {
    // The record replaces the old one with its new total; nothing is added up. At zero or below
    // the entry is erased, which keeps the map free of empty records, and the event goes out only
    // if there was an entry to erase.
    if (resource->amount > 0)
        m_resourcesInventory[resource->resourceId] = resource;
    else if (m_resourcesInventory.erase(resource->resourceId) > 0)
        EventRouter::Route(GameEventCode::UserResource_ResourceChanged, resource);
}

// ---------------------------------------------------------------- queries

Shared<UserResource> UserResourcesManager::GetResource(const Guid& resourceId) const {
    const auto found = m_resourcesInventory.find(resourceId);
    return found == m_resourcesInventory.end() ? nullptr : found->second;
}

int32_t UserResourcesManager::GetResourceAmount(const Guid& resourceId) const {
    const Shared<UserResource> resource = GetResource(resourceId);
    return resource ? resource->amount : 0;
}

// The catalogue lookup with a type acts as the filter: a held resource without a row for that type
// adds nothing to the total.
int32_t UserResourcesManager::GetOwnedResources(CarUpgradeType type) const {
    int32_t total = 0;
    for (const auto& [id, resource] : m_resourcesInventory)
        if (CarUpgradesDatabase::GetResource(id, type)) total += resource->amount;
    return total;
}

// Pairs each resource of the stage with what the player holds. With 5 needed and 3 owned,
// Missing() is 2, and at a gold price of 10 GoldForMissing() is 20. The list is empty when the
// stage isn't found, so an empty result doesn't prove that the upgrade is free.
std::vector<ResourceNeed> UserResourcesManager::GetUpgradeNeeds(const CarData& car, CarUpgradeType type,
                                                                int32_t level) const {
    std::vector<ResourceNeed> needs;
    const auto stage = CarUpgradesDatabase::GetStageResources(car.Tier, car.PrefabName, type, level);
    // The ids and amounts of a stage are parallel lists, read with the same index. The null test
    // sits in the loop condition, so a missing stage ends the loop at once.
    for (size_t i = 0; stage && i < stage->ResourcesIDs.size(); ++i)
        if (const auto resource = CarUpgradesDatabase::GetResource(stage->ResourcesIDs[i]))
            needs.push_back({resource, stage->ResourcesAmounts[i], GetResourceAmount(resource->id)});
    return needs;
}

// ---------------------------------------------------------------- buying

void UserResourcesManager::BuyResource(const Guid& resourceId, int32_t amount) {
    const Shared<UpgradeResourcesData> row = RowOf(resourceId, __func__);
    if (!row) return;

    Analytics::SetCurrencyContext(Source::Car, Category::CarBuyResource, row->displayname,
                                  resourceId.ToString(), std::to_string(row->category));
    Request(Api::BuyResource,
            {resourceId, amount, IsGoalTypeActive({GoalTypeEnum::Spend, GoalTypeEnum::Hold})})
        .OnSuccess(this, [this](UpdateResourceResponse& response) {
            PlaySound(SoundClipNames::Purchase);
            SetResource(response.userResource);
        });
}

void UserResourcesManager::BuyResources(const std::vector<Guid>& resourceIds,
                                        const std::vector<int32_t>& amounts) {
    // Ids and amounts are filled side by side, and an unknown id is left out together with its
    // amount. Ids A, X, C with amounts 2, 5, 1 and no row for X give A, C with 2, 1.
    BuyResourcesRequest request{{}, {}, IsGoalTypeActive({GoalTypeEnum::Spend, GoalTypeEnum::Hold})};
    std::string names, ids, categories;
    for (size_t i = 0; i < resourceIds.size(); ++i) {
        const Shared<UpgradeResourcesData> row = RowOf(resourceIds[i], __func__);
        if (!row) continue;
        request.resourceIds.push_back(row->id);
        // Throws when there are fewer amounts than ids, so callers must pass one for each.
        request.amounts.push_back(amounts.at(i));
        names += row->displayname + ",";
        ids += row->id.ToString() + ",";
        categories += std::to_string(row->category) + ",";
    }
    if (request.resourceIds.empty()) return;

    Analytics::SetCurrencyContext(Source::Car, Category::CarBuyResources, names, ids, categories);
    Request(Api::BuyResources, request).OnSuccess(this, [this](UpdateResourcesResponse& response) {
        if (response.userResources.IsEmpty()) return;
        PlaySound(SoundClipNames::Purchase);
        for (const Shared<UserResource>& resource : response.userResources)
            if (resource && RowOf(resource->resourceId, "SetResources")) Store(resource);
        // One event without a payload stands for the whole purchase, after all records are stored,
        // so its listeners must read the amounts anew.
        EventRouter::Route(GameEventCode::UserResource_ResourceChanged);
    });
}

// ---------------------------------------------------------------- for developers

bool UserResourcesManager::IsWaitingForDebugAdd(const Guid& resourceId) const {
    const auto request = m_debugAddRequests.find(resourceId);
    return request != m_debugAddRequests.end() && request->second.IsWaiting();
}

void UserResourcesManager::DebugNetworkAddResource(const Guid& resourceId, int32_t targetAmount,
                                                   int32_t previousAmount) {
    // One chain of requests runs per resource; other resources can be added to at the same time.
    if (IsWaitingForDebugAdd(resourceId))
        return Debug::LogWarning(
            "UserResourcesManager:DebugNetworkAddResource - debug network add resource already in progress "
            "for {0}",
            resourceId);

    // Each response decides whether another request follows. With a target of 3 and 1 held, the
    // first response brings 2, which is below 3 and differs from the previous 0, so a second
    // request goes out with 2 as the previous amount. It ends at 3, or if the amount is still 2,
    // which would otherwise repeat without end.
    const auto addNext = [=, this](UpdateResourceResponse& response) {
        SetResource(response.userResource);
        const int32_t amount = GetResourceAmount(resourceId);
        if (amount < targetAmount && amount != previousAmount)
            DebugNetworkAddResource(resourceId, targetAmount, amount);
    };
    m_debugAddRequests[resourceId] =
        Request(Api::DebugAddResource, {resourceId}, kQuiet).OnSuccess(this, addNext);
}

}  // namespace torvex::game
