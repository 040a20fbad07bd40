// The developers' shortcuts through the garage. Their responses take the same way as those of the paid requests.
#include "core/events/game_event_codes.h"
#include "game/data/api/garage.h"
#include "game/garage/user_car_manager.h"

namespace torvex::game {

bool UserCarManager::IsWaitingFor(DebugRequest request, const std::string& key) const {
    // Requests are keyed by kind and id text together. An entry can outlast its request, so
    // finding one is not enough and the handle itself is asked.
    const auto found = m_debugRequests.find({request, key});
    return found != m_debugRequests.end() && found->second.IsWaiting();
}

bool UserCarManager::IsWaitingForDebugNetworkBuyCarRequest(const Guid& carId) const {
    return IsWaitingFor(DebugRequest::BuyCar, carId.ToString());
}

// Where to keep a new request; none, with a warning, while one of its kind is in flight for that key.
RequestHandle* UserCarManager::DebugRequestSlot(DebugRequest request, const std::string& key,
                                                const char* operation, const char* what) {
    // The index operator makes an empty handle for a new key and gives back the finished one for a
    // known key. The pointer leads into the map, so callers assign through it at once and do not
    // keep it.
    if (!IsWaitingFor(request, key)) return &m_debugRequests[{request, key}];
    Debug::LogWarning("UserCarManager:{0} - debug network {1} already in progress for {2}", operation, what,
                      key);
    return nullptr;
}

void UserCarManager::DebugNetworkBuyCar(const Guid& carId) {
    // A null slot means that the call is dropped, not queued. The function's own name goes into
    // the warning.
    if (auto* slot = DebugRequestSlot(DebugRequest::BuyCar, carId.ToString(), __func__, "buy car"))
        *slot = Request(Api::DebugBuyCar, {carId}, kQuiet).OnSuccess(this, [this](BuyCarResponse& response) {
            // The bought car is new to the garage, so it is inserted, where the upgrade shortcuts
            // update a car that is already there.
            InsertNewUserCar(response.userCar);
        });
}

void UserCarManager::DebugNetworkUpgradeCar(const Guid& userCarId, CarUpgradeType type) {
    // Upgrading, degrading, skipping the time and upgrading to the maximum share one kind, and the
    // upgrade type is not part of the key. While a degrade of one part waits, an upgrade of any
    // other part of that car is refused, but another car can go ahead.
    if (auto* slot =
            DebugRequestSlot(DebugRequest::UpgradeCar, userCarId.ToString(), __func__, "upgrade car"))
        *slot = Request(Api::DebugUpgradeCar, {userCarId, type}, kQuiet)
                    .OnSuccess(this, [this, type](UpgradeCarResponse& response) {
                        ProcessUpgrade(response.userCar, type);
                        UpdateResources(response);
                    });
}

void UserCarManager::DebugNetworkDegradeCar(const Guid& userCarId, CarUpgradeType type) {
    if (auto* slot =
            DebugRequestSlot(DebugRequest::UpgradeCar, userCarId.ToString(), __func__, "degrade car"))
        *slot = Request(Api::DebugDegradeCar, {userCarId, type}, kQuiet)
                    .OnSuccess(this, [this, type](DegradeCarResponse& response) {
                        // Takes the same handler as an upgrade, but passes on no resources from
                        // the response.
                        ProcessUpgrade(response.userCar, type);
                    });
}

void UserCarManager::DebugNetworkSkipUpgradeTime(const Guid& userCarId, CarUpgradeType type) {
    if (auto* slot =
            DebugRequestSlot(DebugRequest::UpgradeCar, userCarId.ToString(), __func__, "skip upgrade time"))
        *slot = Request(Api::DebugSkipUpgradeTime, {userCarId, type}, kQuiet)
                    .OnSuccess(this, [this, type](UpgradeCarResponse& response) {
                        // The whole response goes to the skip handler here, not just the car as in
                        // the two requests above.
                        ProcessSkip(response, type, nullptr, 0);
                    });
}

void UserCarManager::DebugNetworkUpgradeCarToMax(const Guid& userCarId) {
    if (auto* slot =
            DebugRequestSlot(DebugRequest::UpgradeCar, userCarId.ToString(), __func__, "upgrade car to max"))
        *slot = Request(Api::DebugUpgradeCarToMax, {userCarId}, kQuiet)
                    .OnSuccess(this, [this](UpgradeCarResponse& response) {
                        // There is no single upgrade type to report, so the car is updated
                        // directly and not through ProcessUpgrade, which wants one.
                        UpdateExistingUserCar(response.userCar);
                        UpdateResources(response);
                    });
}

void UserCarManager::DebugNetworkFuseCar(const Guid& userCarId) {
    if (auto* slot = DebugRequestSlot(DebugRequest::FuseCar, userCarId.ToString(), __func__, "fuse car"))
        *slot = Request(Api::DebugFuseCar, {userCarId}, kQuiet)
                    .OnSuccess(this, [this](FuseCarResponse& response) {
                        // Null feeders make the handler skip the removal of feeder cars, the
                        // analytics and the event about the feeders' augments. The new model, the
                        // pending list and the fused event work as in a paid fusion.
                        ReceiveFuseCarResponse(response, nullptr);
                    });
}

void UserCarManager::DebugNetworkSkipFuseCar(const Guid& userCarId) {
    // Fusing, skipping and reducing each have their own kind, so one of them in flight does not
    // hold up another for the same car.
    if (auto* slot =
            DebugRequestSlot(DebugRequest::SkipFuseCar, userCarId.ToString(), __func__, "skip fuse car"))
        *slot = Request(Api::DebugSkipFusionTime, {userCarId}, kQuiet)
                    .OnSuccess(this, [this](SkipFusionTimeResponse& response) {
                        ReceiveSkipFusionTimeResponse(response.userCar);
                    });
}

void UserCarManager::DebugNetworkReduceFusionTime(const Guid& userCarId) {
    if (auto* slot = DebugRequestSlot(DebugRequest::ReduceFusionTime, userCarId.ToString(), __func__,
                                      "reduce fusion time"))
        *slot = Request(Api::DebugReduceFusionTime, {userCarId}, kQuiet)
                    .OnSuccess(this, [this, userCarId](SkipFusionTimeResponse& response) {
                        // The car is looked up when the response arrives, since it may have left
                        // the garage in the meantime. Only the model and the completion time are
                        // copied, so the rest of the player's record stays untouched.
                        if (const Shared<UserCar> car = GetUserCar(userCarId); car && response.userCar)
                            car->setFusionResponse(response.userCar->carId,
                                                   response.userCar->fusionCompletionTime);
                    });
}

void UserCarManager::DebugAddUnequippedCustomisation(const std::string& key) {
    // The key is the customisation's own, not a car id, so different customisations can be
    // requested side by side.
    if (auto* slot = DebugRequestSlot(DebugRequest::AddUnequippedCustomisation, key, __func__,
                                      "add unequipped customisation"))
        *slot = Request(Api::DebugAddUnequippedCustomisation, {key}, kQuiet)
                    .OnSuccess([](AddUnequippedCustomisationResponse& response) {
                        // The handler uses nothing of the manager, so it is registered without it.
                        // The result reaches the game only through this event.
                        EventRouter::Route(GameEventCode::Network_ReceivedUnequippedCustomisations,
                                           response.unequippedCustomisation);
                    });
}

}  // namespace torvex::game
