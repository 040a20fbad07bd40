/*
 * Keeps two views of the same augments in step: the records fitted to each car, part by part, and
 * a row per kind with its counts and the ids of its free instances. A full sync clears both and
 * fills them again; later events and confirmed requests go through Insert and Remove, so neither
 * view may be changed without the other. A request alone changes nothing here: its success
 * callback moves the records first and routes its event afterwards, so listeners that query find
 * the new state.
 */
#include "game/garage/user_augments_manager.h"

#include <set>

#include "core/events/game_event_codes.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/data/api/inventory.h"
#include "game/data/cars/car_rules.h"
#include "game/data/wire/economy.h"
#include "game/garage/user_car_manager.h"
#include "game/player/season_goals.h"

namespace torvex::game {
namespace {

using Event = GameEventCode;

constexpr const char* kAnalyticsAugementsCategoryStrings[] = {"Common", "Uncommon", "Rare", "Epic",
                                                              "Legendary"};
// A default Guid isn't valid, and Insert takes that to mean the inventory. As the car to remove
// from, it leads to no fitted list, so just the free ids are searched.
constexpr Guid kNoCar;

// The table entry gives the part and maker under which the inventory files a kind. Without it a
// record can't be placed, so callers have to stop on null.
Shared<UpgradeAugmentsData> KindOf(const Guid& augmentId) {
    const Shared<UpgradeAugmentsData> kind = CarUpgradesDatabase::GetAugment(augmentId);
    if (!kind)
        Debug::LogError("UserAugmentsManager - the table has no augment {0}. It is skipped.", augmentId);
    return kind;
}

// Looks up without inserting, which operator[] would do and a const map doesn't allow. A missing
// key gives a reference to a static empty value, which outlives the call, so lookups can be
// nested: an unknown car gives an empty map, and that in turn gives a null list for the part.
template <class Map, class Key>
const typename Map::mapped_type& At(const Map& map, const Key& key) {
    static const typename Map::mapped_type none;
    const auto found = map.find(key);
    return found == map.end() ? none : found->second;
}

// Of the events that return a car's augments: the car in some form, and the augments.
template <class Car>
std::pair<Car, UserAugmentsManager::Augments> ReturnedAugments(const Value& payload) {
    // A payload that is no list, or hasn't exactly two entries, gives an empty pair. An entry of
    // the wrong type becomes empty by itself, so subscribers test both halves.
    const List<Value> parts = payload.If<List<Value>>().value_or(nullptr);
    if (parts.Count() != 2) return {};
    return {parts[0].If<Car>().value_or(Car()),
            parts[1].If<UserAugmentsManager::Augments>().value_or(nullptr)};
}

}  // namespace

DESCRIBE(UserAugmentsManager, EventSubscriber) {}
DESCRIBE(UserAugmentsManager::InventoryAugment, Record) {}

Ref<UserAugmentsManager> GameManagers::UserAugmentsManager() {
    return Game::Get()->Find<game::UserAugmentsManager>();
}

void UserAugmentsManager::Subscribe() {
    SubscribeTo(Event::Network_ReceivedUserAugments, &UserAugmentsManager::OnReceivedUserAugments);
    SubscribeTo(Event::Network_ReceivedUserAugment, [this](const Value& payload) {
        AddAugment(payload.If<Shared<UserAugment>>().value_or(nullptr));
    });
    // Fusion sends the car's record and a sale just its id, hence the two forms of
    // ReturnedAugments. In both cases the augments go back to the inventory, unlike those of
    // feeder cars below, which are removed for good.
    SubscribeTo(Event::UserAugment_AugmentsUnequippedByFusion, [this](const Value& payload) {
        const auto [car, augments] = ReturnedAugments<Shared<UserCar>>(payload);
        if (car && augments.Exists()) AugmentsUnequipped(car->userCarId, augments);
    });
    SubscribeTo(Event::UserAugment_AugmentsUnequippedBySell, [this](const Value& payload) {
        const auto [userCarId, augments] = ReturnedAugments<Guid>(payload);
        if (userCarId.IsValid() && augments.Exists()) AugmentsUnequipped(userCarId, augments);
    });
    SubscribeTo(Event::UserAugment_RemoveFusionFeederCarAugments,
                &UserAugmentsManager::OnRemoveFusionFeederCarAugments);
}

// ---------------------------------------------------------------- bookkeeping

void UserAugmentsManager::Insert(const Shared<UserAugment>& augment, const UpgradeAugmentsData& kind,
                                 const Guid& userCarId) {
    Shared<InventoryAugment> row = GetInventoryAugment(kind.id);
    if (!row) {
        row = m_augmentsInventory[kind.carupgradetype][kind.manufacturer].emplace_back(
            Make<InventoryAugment>());
        row->augmentGUID = kind.id;
    }
    // An instance is either counted in equipped and listed on its car, or has its id in
    // unequippedAugments, so total is the sum of the two. With 3 in total and 1 fitted there are 2
    // free ids; when Move fits another, it is 2 fitted and 1 free.
    ++row->total;
    if (!userCarId.IsValid()) return row->unequippedAugments.push_back(augment->userAugmentId);

    ++row->equipped;
    // try_emplace leaves a list that the part already has; the new one is used for the first
    // augment on that part.
    m_equippedAugments[userCarId]
        .try_emplace(kind.carupgradetype, Augments::New())
        .first->second.Add(augment);
}

// The kind's row stays, so that a move keeps its place in the inventory.
void UserAugmentsManager::Remove(const Guid& userAugmentId, const UpgradeAugmentsData& kind,
                                 const Guid& userCarId) {
    const Shared<InventoryAugment> row = GetInventoryAugment(kind.id);
    if (!row)
        return Debug::LogError("UserAugmentsManager - the inventory has no augment {0}. It is skipped.",
                               kind.id);

    std::erase(row->unequippedAugments, userAugmentId);
    // The fitted list is a handle to the one in m_equippedAugments, so erasing here takes the
    // augment off the car. The count falls by what was really erased and total is added up anew,
    // so an id found in neither place leaves the numbers as they were.
    if (const Augments fitted = GetEquippedAugments(userCarId, kind.carupgradetype); fitted.Exists())
        row->equipped -= static_cast<int32_t>(std::erase_if(
            fitted.All(), [&](const auto& augment) { return augment->userAugmentId == userAugmentId; }));
    row->total = row->equipped + static_cast<int32_t>(row->unequippedAugments.size());
}

// Fitted instances are part of total, so a kind stays after its last free one is sold while a car
// still has one. Call this where instances are gone for good, not between the two halves of a
// move.
void UserAugmentsManager::DropIfEmpty(const UpgradeAugmentsData& kind) {
    std::erase_if(m_augmentsInventory[kind.carupgradetype][kind.manufacturer],
                  [](const Shared<InventoryAugment>& row) { return row->total == 0; });
}

// False for a null augment or an unknown kind, before anything has changed. True also means that
// the table has the kind, which is why callers can dereference KindOf right after it.
bool UserAugmentsManager::Move(const Shared<UserAugment>& augment, const Guid& fromCar, const Guid& toCar) {
    const Shared<UpgradeAugmentsData> kind = augment ? KindOf(augment->augmentId) : nullptr;
    if (!kind) return false;
    Remove(augment->userAugmentId, *kind, fromCar);
    Insert(augment, *kind, toCar);
    return true;
}

// ---------------------------------------------------------------- what arrives

void UserAugmentsManager::OnReceivedUserAugments(const Value& payload) {
    const Augments augments = payload.If<Augments>().value_or(nullptr);
    if (!augments.Exists())
        return Debug::Log("UserAugments:OnReceivedUserAugments - expected to receive a List<UserAugments>.");

    // The payload is checked before anything is cleared, so a wrong one leaves the old inventory
    // in use. An empty list does set the flag: the inventory is then known, and has nothing in it.
    m_hasInventory = true;
    m_equippedAugments.clear();
    m_augmentsInventory.clear();
    for (const Shared<UserAugment>& augment : augments)
        if (const auto kind = augment ? KindOf(augment->augmentId) : nullptr)
            Insert(augment, *kind, augment->userCarId);
    // Listeners get the list as it arrived, with the entries that were skipped above.
    EventRouter::Route(Event::UserAugment_AugmentsChanged, augments);
}

// A new one is never on a car.
void UserAugmentsManager::AddAugment(const Shared<UserAugment>& augment) {
    const Shared<UpgradeAugmentsData> kind = augment ? KindOf(augment->augmentId) : nullptr;
    if (!kind) return;
    Insert(augment, *kind, kNoCar);
    EventRouter::Route(Event::UserAugment_AugmentAdded, augment);
    Analytics::AugmentUnlock(*augment, *kind);
}

void UserAugmentsManager::AugmentsUnequipped(const Guid& userCarId, const Augments& returned) {
    for (const Shared<UserAugment>& augment : returned) Move(augment, userCarId, kNoCar);
    // Move leaves empty lists behind. Without the entry, GetAllEquippedAugments gives null for
    // this car again instead of an empty list. If the event returned just some of the augments,
    // the entry stays.
    if (GetNumEquippedAugments(userCarId) == 0) m_equippedAugments.erase(userCarId);
}

// They are used up with their cars.
void UserAugmentsManager::OnRemoveFusionFeederCarAugments(const Value& payload) {
    for (const Shared<UserCar>& car : payload.If<List<Shared<UserCar>>>().value_or(nullptr)) {
        // GetAllEquippedAugments builds a list of its own, so Remove can erase from the car's
        // lists during this loop.
        for (const Shared<UserAugment>& augment : GetAllEquippedAugments(car->userCarId)) {
            const Shared<UpgradeAugmentsData> kind = KindOf(augment->augmentId);
            if (!kind) continue;
            Remove(augment->userAugmentId, *kind, car->userCarId);
            DropIfEmpty(*kind);
        }
        m_equippedAugments.erase(car->userCarId);
    }
}

// ---------------------------------------------------------------- queries

UserAugmentsManager::Augments UserAugmentsManager::GetEquippedAugments(const Guid& userCarId,
                                                                       CarUpgradeType type) const {
    return At(At(m_equippedAugments, userCarId), type);
}

UserAugmentsManager::Augments UserAugmentsManager::GetAllEquippedAugments(const Guid& userCarId) const {
    if (!m_equippedAugments.contains(userCarId)) return nullptr;
    const Augments all = Augments::New();
    for (const auto& [type, augments] : m_equippedAugments.at(userCarId))
        for (const Shared<UserAugment>& augment : augments) all.Add(augment);
    return all;
}

int UserAugmentsManager::GetNumEquippedAugments(const Guid& userCarId, CarUpgradeType type) const {
    return GetEquippedAugments(userCarId, type).Count();
}

int UserAugmentsManager::GetNumEquippedAugments(const Guid& userCarId) const {
    return GetAllEquippedAugments(userCarId).Count();
}

int UserAugmentsManager::NumberOfSpecificAugmentsEquippedOnCar(CarUpgradeType type, const Guid& userCarId,
                                                               const Guid& augmentId) const {
    return static_cast<int>(
        std::ranges::count_if(GetEquippedAugments(userCarId, type),
                              [&](const auto& augment) { return augment->augmentId == augmentId; }));
}

// Several instances of a kind can be on one part. Insert appends, so this finds the one that was
// fitted first.
Shared<UserAugment> UserAugmentsManager::GetUserAugment(const Guid& userCarId, CarUpgradeType type,
                                                        const Guid& augmentId) const {
    for (const Shared<UserAugment>& augment : GetEquippedAugments(userCarId, type))
        if (augment->augmentId == augmentId) return augment;
    return nullptr;
}

int UserAugmentsManager::GetOwnedAugments(CarUpgradeType type) const {
    int total = 0;
    for (const auto& [maker, rows] : At(m_augmentsInventory, type))
        for (const Shared<InventoryAugment>& row : rows) total += row->total;
    return total;
}

Shared<UserAugmentsManager::InventoryAugment> UserAugmentsManager::GetInventoryAugment(
    const Guid& augmentId) const {
    // The part and maker from the table narrow the search to one list of rows. The database is
    // asked directly and not through KindOf, so an unknown id gives null without an error in the
    // log.
    const Shared<UpgradeAugmentsData> kind = CarUpgradesDatabase::GetAugment(augmentId);
    if (!kind) return nullptr;
    for (const Shared<InventoryAugment>& row :
         At(At(m_augmentsInventory, kind->carupgradetype), kind->manufacturer))
        if (row->augmentGUID == augmentId) return row;
    return nullptr;
}

OrderedMap<Manufacturer, UserAugmentsManager::Rows> UserAugmentsManager::GetValidAugments(
    CarUpgradeType type, Manufacturer maker, const std::vector<int32_t>& rarities) const {
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    const auto qualifies = [&](const InventoryAugment& row) {
        const int onThisCar =
            car ? NumberOfSpecificAugmentsEquippedOnCar(type, car->userCarId, row.augmentGUID) : 0;
        // Rows are made from kinds that the table has, so this lookup isn't tested for null.
        const int32_t category = CarUpgradesDatabase::GetAugment(row.augmentGUID)->category;
        // With 3 owned and 2 on this car, one can still be had and the kind counts; with 3 of 3 it
        // doesn't. Without a selected car onThisCar is 0, so owning one is enough.
        return onThisCar < row.total && (rarities.empty() || std::ranges::count(rarities, category) > 0);
    };

    OrderedMap<Manufacturer, Rows> valid;
    // For Manufacturer::None the set holds one entry, so its rows aren't listed twice. A maker
    // gets a key with its first qualifying row, so in ExistValidAugment an empty map means that no
    // kind fits.
    for (const Manufacturer fits : std::set{Manufacturer::None, maker})
        for (const Shared<InventoryAugment>& row : At(At(m_augmentsInventory, type), fits))
            if (qualifies(*row)) valid[fits].push_back(row);
    return valid;
}

bool UserAugmentsManager::ExistValidAugment(CarUpgradeType type, Manufacturer maker,
                                            const std::vector<int32_t>& rarities) const {
    return !GetValidAugments(type, maker, rarities).IsEmpty();
}

std::string UserAugmentsManager::BuildUpgradeAugmentsDataAnalyticsName(const UpgradeAugmentsData& kind) {
    // Categories count from 1: 4 reads index 3, "Epic", while 0 or 6 gives "None". A kind for any
    // maker has two parts in its name, the others have the maker in front.
    const bool isNamed =
        kind.category >= 1 && kind.category <= std::ssize(kAnalyticsAugementsCategoryStrings);
    const char* rarity = isNamed ? kAnalyticsAugementsCategoryStrings[kind.category - 1] : "None";
    if (kind.manufacturer == Manufacturer::None) return Format("{0}_{1}", kind.carupgradetype, rarity);
    return Format("{0}_{1}_{2}", kind.manufacturer, kind.carupgradetype, rarity);
}

// ---------------------------------------------------------------- requests

void UserAugmentsManager::EquipAugment(const Guid& userCarId, const InventoryAugment& kind, int32_t slot) {
    if (kind.unequippedAugments.empty())
        return Debug::LogError(
            "UserAugmentsManagerNetwork - unequippedAugments list in inventory augment: '{0}' is empty",
            kind.augmentGUID);

    // The caller names a kind, and its first free instance is sent. The callback captures the
    // car's id but not kind, a reference that may be gone when the answer comes.
    const EquipAugmentRequest request{userCarId, kind.unequippedAugments.front(), slot,
                                      IsGoalTypeActive({GoalTypeEnum::EquipAugments})};
    Request(Api::EquipAugment, request).OnSuccess(this, [this, userCarId](UpdateAugmentResponse& response) {
        // The inventory has just ids for free instances, so the record to put on the car comes
        // from the response.
        if (Move(response.userAugment, kNoCar, userCarId))
            EventRouter::Route(Event::UserAugment_AugmentEquipped,
                               KindOf(response.userAugment->augmentId)->carupgradetype);
    });
}

void UserAugmentsManager::UnequipAugment(const Shared<UserAugment>& augment) {
    const UnequipAugmentRequest request{augment->userCarId, augment->userAugmentId,
                                        IsGoalTypeActive({GoalTypeEnum::EquipAugments})};
    // Nothing is read from the response. The captured record goes back to the inventory, and its
    // own userCarId tells which car's list it is taken from.
    Request(Api::UnequipAugment, request).OnSuccess(this, [this, augment](UpdateAugmentResponse&) {
        if (Move(augment, augment->userCarId, kNoCar))
            EventRouter::Route(Event::UserAugment_AugmentUnequipped,
                               KindOf(augment->augmentId)->carupgradetype);
    });
}

void UserAugmentsManager::UnequipAllAugments(const Guid& userCarId) {
    Request(Api::UnequipAllAugments, {userCarId, IsGoalTypeActive({GoalTypeEnum::EquipAugments})})
        .OnSuccess(this, [this, userCarId](UpdateAugmentsResponse&) {
            for (const CarUpgradeType type : CarRules::kCarUpgradeTypes) {
                // Move erases from the car's live list, so the loop needs a copy. The copy also
                // still tells afterwards whether the part had any, and a part that had none routes
                // no event.
                const Augments fitted = GetEquippedAugments(userCarId, type).Clone();
                for (const Shared<UserAugment>& augment : fitted) Move(augment, userCarId, kNoCar);
                if (!fitted.IsEmpty()) EventRouter::Route(Event::UserAugment_AugmentUnequipped, type);
            }
        });
}

void UserAugmentsManager::TransferAugment(const Guid& targetUserCarId, const Shared<UserAugment>& augment,
                                          int32_t slot) {
    const Shared<UpgradeAugmentsData> kind = KindOf(augment->augmentId);
    if (!kind) return;

    const EquipAugmentRequest request{targetUserCarId, augment->userAugmentId, slot,
                                      IsGoalTypeActive({GoalTypeEnum::EquipAugments})};
    // The captured augment names the car that it leaves, and the record from the response goes to
    // the target. One part loses an augment and another gains one, so both events are routed, with
    // the same part type.
    Request(Api::SwapAugment, request).OnSuccess(this, [=, this](SwapAugmentResponse& response) {
        if (!Move(response.userAugment, augment->userCarId, targetUserCarId)) return;
        EventRouter::Route(Event::UserAugment_AugmentUnequipped, kind->carupgradetype);
        EventRouter::Route(Event::UserAugment_AugmentEquipped, kind->carupgradetype);
    });
}

void UserAugmentsManager::SellAugments(const Guid& augmentId, const std::vector<Guid>& userAugmentIds,
                                       std::function<void()> onSold) {
    const Shared<UpgradeAugmentsData> kind = KindOf(augmentId);
    if (!kind) return;

    // Set before the request goes out, so the context is in place by the time the sale is
    // answered.
    Analytics::SetCurrencyContext(
        Analytics::CurrencyContextSource::Car, Analytics::CurrencyContextCategory::CarSellAugments,
        BuildUpgradeAugmentsDataAnalyticsName(*kind), augmentId.ToString(), std::to_string(kind->category));
    Request(Api::SellAugments, {userAugmentIds, IsGoalTypeActive({GoalTypeEnum::Earn, GoalTypeEnum::Hold,
                                                                  GoalTypeEnum::EquipAugments})})
        .OnSuccess(this, [=, this](BaseResponse&) {
            // With kNoCar, ids are taken from the free instances and nothing comes off a car. The
            // callback has its own copy of the ids, as the caller's vector may be gone. Counts and
            // row are settled before onSold and the event, so both find the sold ones missing.
            for (const Guid& id : userAugmentIds) Remove(id, *kind, kNoCar);
            DropIfEmpty(*kind);
            if (onSold) onSold();
            Analytics::AugmentSold(*kind, static_cast<int32_t>(userAugmentIds.size()));
            EventRouter::Route(Event::UserAugment_AugmentsSold);
        });
}

// ---------------------------------------------------------------- for developers

bool UserAugmentsManager::IsWaitingForDebugAdd(const Guid& augmentId) const {
    return At(m_debugAddRequests, augmentId).IsWaiting();
}

void UserAugmentsManager::DebugNetworkAddAugment(const Guid& augmentId) {
    // One request at a time for a kind; other kinds aren't held up. The handle stays in the map
    // after the answer, and the next request for that kind overwrites it.
    if (IsWaitingForDebugAdd(augmentId))
        return Debug::LogWarning(
            "UserAugmentsManager:DebugNetworkAddAugment - debug network add augment already in progress for "
            "{0}",
            augmentId);
    m_debugAddRequests[augmentId] =
        Request(Api::DebugAddAugment, {augmentId}, kQuiet)
            .OnSuccess(this, [this](UpdateAugmentResponse& response) { AddAugment(response.userAugment); });
}

}  // namespace torvex::game
