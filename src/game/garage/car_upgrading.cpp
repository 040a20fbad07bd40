// Starting, skipping and finishing upgrades. The backend sets when one is fitted; the game ends it on server time.
#include "core/events/game_event_codes.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/data/api/garage.h"
#include "game/data/cars/car_rules.h"
#include "game/data/wire/economy.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/user_car_manager.h"
#include "game/garage/user_resources_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/season_goals.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"

namespace torvex::game {
namespace {

using Category = Analytics::CurrencyContextCategory;

// An owned car with its tables; false when any of them is missing.
struct UpgradableCar {
    explicit UpgradableCar(const Shared<UserCar>& car)
        : data(car ? CarDatabase::GetByGUID(car->carId) : nullptr),
          tier(data ? CarUpgradesDatabase::GetUpgradesData(data->Tier) : nullptr) {}
    // The tier table is looked up only once the model is found, so this one check covers both.
    explicit operator bool() const { return tier != nullptr; }

    Shared<CarData> data;
    Shared<TierUpgradesData> tier;
};

// Besides building the request, this sets the analytics context, so call it just before sending.
// The context names the level being bought: with levelReached 2 it ends in 3. The level is not
// part of the request itself.
UpgradeCarRequest PrepareRequest(Category category, const UserCar& car, CarUpgradeType type,
                                 int32_t levelReached) {
    const Shared<CarData> data = CarDatabase::GetByGUID(car.carId);
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Car, category,
                                  Format("{0} {1}", type, levelReached + 1), car.userCarId.ToString(),
                                  data ? std::to_string(data->Tier) : "");
    return {car.userCarId, type,
            IsGoalTypeActive(
                {GoalTypeEnum::Spend, GoalTypeEnum::Hold, GoalTypeEnum::Upgrade, GoalTypeEnum::MaxUpgrades})};
}

}  // namespace

// ---------------------------------------------------------------- requests

void UserCarManager::UpgradeCar(const Guid& userCarId, CarUpgradeType type, int32_t levelReached) {
    const Shared<UserCar> car = GetUserCar(userCarId);
    if (!car)
        return Debug::LogError("UserCarManager:UpgradeCar - user does not own the car matching {0}",
                               userCarId);

    Request(Api::UpgradeCar, PrepareRequest(Category::CarStartUpgrade, *car, type, levelReached))
        .OnSuccess(this, [this, type](UpgradeCarResponse& response) {
            // The car is updated and its events are routed before the resource events go out.
            ProcessUpgrade(response.userCar, type);
            UpdateResources(response);
        });
}

// The stage, the level and the cost serve analytics here; the request carries only the car, the
// part and the goal flag.
void UserCarManager::SkipUpgradeTime(const Guid& userCarId, CarUpgradeType type,
                                     const Shared<UpgradeStage>& stage, int32_t levelReached,
                                     int32_t skipCost) {
    const Shared<UserCar> car = GetUserCar(userCarId);
    if (!car)
        return Debug::LogError("UserCarManager:SkipUpgradeTime - user does not own the car matching {0}",
                               userCarId);

    Request(Api::SkipUpgradeTime, PrepareRequest(Category::CarSkipUpgrade, *car, type, levelReached))
        .OnSuccess(this,
                   [=, this](UpgradeCarResponse& response) { ProcessSkip(response, type, stage, skipCost); });
}

void UserCarManager::ClaimFreeCarUpgrade(const Guid& userCarId, CarUpgradeType type,
                                         const Shared<UpgradeStage>& stage) {
    // Unlike the two requests above, this one gives up without an error when the car isn't owned.
    if (!GetUserCar(userCarId)) return;
    // Only the car's id is sent. The part and the stage are kept for handling the answer, so the
    // caller must name the part that the free upgrade is for.
    Request(Api::ClaimFreeCarUpgrade, {userCarId}).OnSuccess(this, [=, this](UpgradeCarResponse& response) {
        ProcessUpgrade(response.userCar, type, stage);
        UpdateResources(response);
    });
}

// The tutorial sends its own request. The payload: car, part, stage, and whether it is the tutorial's.
void UserCarManager::OnReceivedUserCarUpgrade(const Value& payload) {
    // A payload that doesn't convert is dropped, and no upgrade is processed.
    if (const auto upgrade = FromPayload<ReceivedCarUpgrade>(payload, "UserCarManager"))
        ProcessUpgrade(upgrade->car, upgrade->type, upgrade->stage, upgrade->isTutorial);
}

// ---------------------------------------------------------------- responses

void UserCarManager::ProcessUpgrade(const Shared<UserCar>& car, CarUpgradeType type,
                                    const Shared<UpgradeStage>& stage, bool isTutorial) {
    // If the car can't be updated, no event is routed and nothing is queued.
    if (!UpdateExistingUserCar(car)) return;
    EventRouter::Route(GameEventCode::UserCar_CarUpgradeStarted, type);

    // A part that has no wait is finished at once, after its started event. Otherwise the car's id
    // is queued for CheckForPendingUpgrades, and only once, even if two of its parts are waiting.
    if (!car->getUpgradeTypeData(type).isWaitingForUpgrade())
        FinishUpgrade(car, type, stage, isTutorial);
    else if (std::ranges::count(m_pendingUserCarUpgrades, car->userCarId) == 0)
        m_pendingUserCarUpgrades.push_back(car->userCarId);
}

void UserCarManager::ProcessSkip(const UpgradeCarResponse& response, CarUpgradeType type,
                                 const Shared<UpgradeStage>& stage, int32_t skipCost) {
    if (const Shared<UserCar>& car = response.userCar; UpdateExistingUserCar(car)) {
        EventRouter::Route(GameEventCode::UserCar_CarUpgradeSkipped, type);
        if (const Shared<CarData> data = CarDatabase::GetByGUID(car->carId); data && stage)
            Analytics::Car::UpgradeSkip(car->userCarId, data, type, car->getUpgradeTypeData(type).level(),
                                        skipCost);
        // If the car's id is still queued, CheckForPendingUpgrades drops it once none of the car's
        // timers is active.
        FinishUpgrade(car, type, stage);
    }
    // Outside the check above, so the resources are passed on even when the car couldn't be
    // updated.
    UpdateResources(response);
}

// Without a stage, analytics isn't told.
void UserCarManager::FinishUpgrade(const Shared<UserCar>& car, CarUpgradeType type,
                                   const Shared<UpgradeStage>& stage, bool isTutorial) {
    // The event and the counter come before any lookup, so they happen even when the stage or the
    // model is missing.
    EventRouter::Route(GameEventCode::UserCar_CarUpgradeFinished, List<Value>{car, type});
    Game::Get()->ClearPendingUpgradeCounter();

    // The model is looked up only when there is a stage, so the one check below covers both.
    const Shared<CarData> data = stage ? CarDatabase::GetByGUID(car->carId) : nullptr;
    if (!data) return;
    // The car is already up to date here, so this is the level just reached, not the one before
    // it.
    const int32_t level = car->getUpgradeTypeData(type).level();
    auto used = CarUpgradesDatabase::GetStageResources(data->Tier, data->PrefabName, type, level);
    // The upgrade is still reported when no resources are found for the stage.
    if (!used) used = Make<StageResources>();
    Analytics::Car::Upgrade(car->userCarId, data, type, level, stage->StartUpgradeCash, used->ResourcesIDs,
                            used->ResourcesNames, used->ResourcesAmounts);
    if (isTutorial) Analytics::FTUE::Upgrade(type, level);
}

// Nothing is stored here: each updated resource goes out as an event, for its listeners to take
// in.
void UserCarManager::UpdateResources(const UpgradeCarResponse& response) {
    for (const Shared<UserResource>& resource : response.updatedUserResources)
        EventRouter::Route(GameEventCode::Network_ReceivedUserResource, resource);
}

// ---------------------------------------------------------------- timers

// Handlers of a finished upgrade may change the garage, so this walks a copy and looks each car up again.
void UserCarManager::CheckForPendingUpgrades() {
    if (m_pendingUserCarUpgrades.empty()) return;

    // The time is read once, so that every part in this pass is measured against the same moment.
    const DateTime now = Game::ServerUtcDateTime();
    for (const Guid& id : std::vector(m_pendingUserCarUpgrades.rbegin(), m_pendingUserCarUpgrades.rend())) {
        for (const CarUpgradeType type : CarRules::kCarUpgradeTypes) {
            // Looked up again for each part, since finishing the previous one may have removed or
            // replaced the car. If it is gone, the loop ends and the id is erased below.
            const Shared<UserCar> car = GetUserCar(id);
            if (!car) break;
            UserCar::UpgradeTypeData& part = car->getUpgradeTypeData(type);
            // A time equal to now counts as finished.
            if (!part.completionTime || now < *part.completionTime) continue;

            // The time is cleared both in the part's data and in the car's own field, and before
            // FinishUpgrade runs. Handlers then see no timer on the part, and a later pass can't
            // finish it a second time.
            part.completionTime.reset();
            (*car.*car->CompletionTimeOf(type)).reset();
            // Missing tables only leave out the stage; the finish is still routed.
            const UpgradableCar tables(car);
            FinishUpgrade(car, type, tables ? tables.tier->GetUpgradeStage(type, part.level()) : nullptr);
        }
        const Shared<UserCar> car = GetUserCar(id);
        // A car with another part still waiting stays queued.
        if (!car || !car->anyUpgradeTimerActive()) std::erase(m_pendingUserCarUpgrades, id);
    }
}

// ---------------------------------------------------------------- what can be upgraded

bool UserCarManager::CanUpgradeUserCar(const Shared<UserCar>& car) {
    return GetUserCarCheapestUpgrade(car).isAffordable;
}

// The given cash replaces the player's balance for the cash price only. Gold for missing resources
// is still measured against the real balance. The type is checked because it is unset when no part
// qualifies.
bool UserCarManager::CanUpgradeUserCar(const Shared<UserCar>& car, int32_t cash) {
    const CheapestUpgrade cheapest = GetUserCarCheapestUpgrade(car);
    return cheapest.type && cheapest.cash <= cash;
}

bool UserCarManager::IsWorthUpgrading(const Shared<UserCar>& car) const {
    const Shared<CarData> data = car ? CarDatabase::GetByGUID(car->carId) : nullptr;
    const UserTierManager& tiers = *Game::UserTierManager();
    if (!data || !tiers.IsUserTierUnlocked(data->CarClass, data->Tier)) return false;
    // Campaign cars below the current campaign tier are ruled out, even if they are the best of
    // their tier.
    if (data->CarClass == UserTierManager::kCampaignCarClass && data->Tier < tiers.CurrentCampaignTier())
        return false;
    // The list may contain the car itself, so only a strictly higher PP counts against it. With
    // 400, 400 and 380 in one class and tier, both cars at 400 are worth upgrading and the one at
    // 380 isn't.
    return std::ranges::none_of(UserCars(), [&](const Shared<UserCar>& other) {
        const Shared<CarData> model = CarDatabase::GetByGUID(other->carId);
        return model && model->CarClass == data->CarClass && model->Tier == data->Tier &&
               CarDataUtils::CalculatePP(other) > CarDataUtils::CalculatePP(car);
    });
}

// Looks at each part that isn't being fitted and has a level left, and keeps the lowest cash
// price. On equal prices the part that comes first in kCarUpgradeTypes stays. Without tables or a
// suitable part, the type is left unset.
UserCarManager::CheapestUpgrade UserCarManager::GetUserCarCheapestUpgrade(const Shared<UserCar>& car) {
    const UpgradableCar tables(car);
    if (!tables) return {};

    CheapestUpgrade cheapest;
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes) {
        const UserCar::UpgradeTypeData& part = car->getUpgradeTypeData(type);
        const int32_t next = part.level() + 1;
        // Levels count from 0 and their number depends on the stars: with 6 levels, 5 is the last
        // one that can be bought.
        if (part.isWaitingForUpgrade() || next >= tables.tier->NumLevels(tables.data->Stars)) continue;

        const int32_t cash = tables.tier->GetUpgradeStage(type, next)->StartUpgradeCash;
        // The price is compared first, so the resources are worked out only for a part that could
        // become the cheapest.
        if ((!cheapest.type || cash < cheapest.cash) && CanHaveAllUpgradeResources(*tables.data, type, next))
            cheapest = {type, cash};
    }
    // A part the player lacks the cash for is still returned, with its price, but not marked as
    // affordable.
    cheapest.isAffordable =
        cheapest.type && cheapest.cash <= Game::UserProfileManager()->Balance(Currency::Type::Cash);
    return cheapest;
}

// Cash plays no part here: this asks only whether the resources are owned or can be bought with
// gold.
bool UserCarManager::CanHaveAllUpgradeResources(const CarData& car, CarUpgradeType type, int32_t nextLevel) {
    int64_t gold = 0;
    for (const ResourceNeed& need : Game::UserResourcesManager()->GetUpgradeNeeds(car, type, nextLevel)) {
        // One missing resource that isn't for sale rules the upgrade out, however much gold there
        // is.
        if (need.Missing() > 0 && !need.resource->purchasable) return false;
        gold += need.GoldForMissing();
    }
    // The gold is compared as a sum: gaps worth 30 and 50 need a balance of 80, though 60 would
    // cover either one alone.
    return gold <= Game::UserProfileManager()->Balance(Currency::Type::Gold);
}

int32_t UserCarManager::GetUserCarMinUpgradeLevel(const Shared<UserCar>& car) {
    // The least upgraded part decides. No car gives the largest number, so it can't pass for one
    // with a low level.
    return car ? std::ranges::min(car->getAllUpgradeLevels()) : std::numeric_limits<int32_t>::max();
}

int32_t UserCarManager::GetUserCarUpgradeTotal(const Shared<UserCar>& car) {
    return UpgradableCar(car) ? CarRules::GetCurrentTotalUpgradeLevels(car) : 0;
}

float UserCarManager::GetUserCarUpgradePercent(const Shared<UserCar>& car, CarUpgradeType type) {
    const UpgradableCar tables(car);
    return tables ? tables.tier->GetUpgradePercent(car->getUpgradeTypeData(type).level(), tables.data->Stars)
                  : 0;
}

float UserCarManager::GetUserCarUpgradePercentForNextUpgrade(const Shared<UserCar>& car,
                                                             CarUpgradeType type) {
    const UpgradableCar tables(car);
    return tables
               ? tables.tier->GetUpgradePercent(car->getUpgradeTypeData(type).level() + 1, tables.data->Stars)
               : 0;
}

// SaleValueOf adds this to the car's price, so missing tables simply add nothing.
int32_t UserCarManager::GetUserCarUpgradeTotalValue(const Shared<UserCar>& car) {
    const UpgradableCar tables(car);
    return tables ? CarRules::CalculateUpgradesSaleValue(*tables.data, *car) : 0;
}

}  // namespace torvex::game
