// Loose copies of customisation items, and the purchase of a new look.
#include "core/events/game_event_codes.h"
#include "core/list.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/customisation/car_customisations.h"
#include "game/data/api/garage.h"
#include "game/garage/user_car_manager.h"
#include "game/player/season_goals.h"

namespace torvex::game {
namespace {

// An item that is paid for, in exactly one currency.
struct Purchase {
    std::string key;
    const char* kind;
    // Just one of these is above zero. They are kept apart from the request because analytics
    // reports each item with its price once the purchase has succeeded.
    int32_t cash = 0, gold = 0, credits = 0;
};

// What one request asks for.
struct Order {
    // The request names the items by currency for the backend, while purchases holds the same paid
    // items with their prices. Loose copies stand only in the request.
    BuyCustomisationsRequest request;
    std::vector<Purchase> purchases;

    // The first currency in which the item has a price pays.
    void AddPurchase(const CustomisationItemRecord& item, const char* kind) {
        // An item priced at 0 cash, 20 gold and 5 credits goes to the gold list and is recorded
        // with 20 gold; the credits are ignored. An item without any price is added to neither
        // list.
        if (item.CashCost() > 0) {
            request.customisationsForCash.push_back(item.Key());
            purchases.push_back({item.Key(), kind, item.CashCost()});
        } else if (item.GoldCost() > 0) {
            request.customisationsForGold.push_back(item.Key());
            purchases.push_back({item.Key(), kind, 0, item.GoldCost()});
        } else if (item.CustomisationCreditsCost() > 0) {
            request.customisationsForCustomisationCredits.push_back(item.Key());
            purchases.push_back({item.Key(), kind, 0, 0, item.CustomisationCreditsCost()});
        }
    }
};

// Compares the wanted look with what the car owns and orders only the difference.
Order OrderFor(const UserCarManager& garage, UserCar& car, const CarCustomisationRecords& look) {
    const UserCar::Customisations& owned = car.getCustomisations(*Game::CarCustomisationDatabase());
    Order order{{car.userCarId}};
    const auto add = [&](const auto& item, const char* kind) {
        // Parts that the look leaves open, or that the car already owns, need no order.
        if (!item || owned.OwnsRecord(item)) return;
        // A loose copy that the player holds is used up before anything is bought. Without one,
        // factory items and those not for sale are passed over silently.
        if (const Guid copy = garage.FirstUnequippedCustomisationGuidById(item->Key()); copy.IsValid())
            order.request.unequippedCustomisationIds.push_back(copy);
        else if (!item->Factory() && item->Purchasable())
            order.AddPurchase(*item, kind);
    };
    add(look.m_body_paint, "Paint");
    add(look.m_decal, "Decal");
    add(look.m_caliper_colour, "CaliperColour");
    add(look.m_wheel_colour, "WheelColour");
    // Set whatever the order holds, even if it turns out empty.
    order.request.haveGoalsProgressed =
        IsGoalTypeActive({GoalTypeEnum::Spend, GoalTypeEnum::Hold, GoalTypeEnum::CustomiseCar,
                          GoalTypeEnum::SpendOnCustomisations});
    return order;
}

void SetCurrencyContext(const CarData& car, const BuyCustomisationsRequest& request) {
    // The keys are joined in the order cash, gold, credits, separated by commas. Loose copies are
    // left out because they cost nothing.
    const auto keys = Concatenate(Concatenate(request.customisationsForCash, request.customisationsForGold),
                                  request.customisationsForCustomisationCredits);
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Car,
                                  Analytics::CurrencyContextCategory::CarBuyCustomisations, car.ModelName,
                                  Join(keys, ","), std::to_string(car.Tier));
}

}  // namespace

// Orders what the look still lacks, sends it as one request and lets the answer update the car.
// Analytics and events follow only after that answer, so nothing is changed locally beforehand.
void UserCarManager::BuyCustomisations(const Guid& userCarId, const CarCustomisationRecords& look) {
    const Shared<UserCar> car = GetUserCar(userCarId);
    if (!car)
        return Debug::LogError("UserCarManager:BuyCustomisations - user does not own the car matching {0}",
                               userCarId);

    const Order order = OrderFor(*this, *car, look);
    // With nothing to buy or fit no request is sent, but the change is announced all the same, so
    // a listener waiting for the end of the purchase still hears of it.
    if (order.purchases.empty() && order.request.unequippedCustomisationIds.empty())
        return EventRouter::Route(GameEventCode::UserCar_CarCustomisationsChanged, car);

    const Shared<CarData> data = CarDatabase::GetByGUID(car->carId);
    // Set before the request goes out. Unknown car data costs only the analytics; the purchase
    // itself goes ahead.
    if (data && !order.purchases.empty()) SetCurrencyContext(*data, order.request);
    Request(Api::BuyCustomisations, order.request)
        .OnSuccess(this, [this, order, data](BuyCustomisationsResponse& response) {
            // False means that the garage could not take the car from the answer. Then neither the
            // purchases nor the changed car are reported.
            const bool isApplied = UpdateExistingUserCar(response.userCar);
            if (isApplied && data)
                for (const Purchase& item : order.purchases)
                    Analytics::Car::Customise(order.request.userCarId, data, item.key, item.kind, item.cash,
                                              item.gold, item.credits);
            // Not tied to isApplied: the copies named in the request are reported as used after
            // every successful answer. The id travels as a string, the form that
            // OnUnequippedCustomisationApplied parses.
            for (const Guid& copy : order.request.unequippedCustomisationIds)
                EventRouter::Route(GameEventCode::UserCar_CarCustomisationsUnequippedCustomisationApplied,
                                   copy.ToString());
            if (isApplied)
                EventRouter::Route(GameEventCode::UserCar_CarCustomisationsChanged, response.userCar);
        });
}

// ---------------------------------------------------------------- loose copies

// A list of them, or a single one.
void UserCarManager::OnReceivedUnequippedCustomisations(const Value& payload) {
    using Copy = Shared<UnequippedCustomisation>;
    // A payload of neither kind becomes a list with one null entry, which the check below skips.
    for (const Copy& copy :
         payload.If<List<Copy>>().value_or(List<Copy>{payload.If<Copy>().value_or(nullptr)})) {
        const auto isThatCopy = [&](const Copy& held) { return held->id == copy->id; };
        // The null check must come first, since isThatCopy reads the copy's id. Copies are told
        // apart by id, not by item, so the player can hold several of the same item, but receiving
        // one twice adds it once.
        if (copy && std::ranges::none_of(m_unequipped_customisations, isThatCopy))
            m_unequipped_customisations.push_back(copy);
    }
    EventRouter::Route(GameEventCode::UserCar_CarCustomisationsUnequippedCustomisationsChanged);
}

void UserCarManager::OnUnequippedCustomisationApplied(const Value& payload) {
    const std::optional<Guid> id = Guid::Parse(payload.If<std::string>().value_or(""));
    // Text that is no valid id parses to an empty optional, which equals no copy's id, so nothing
    // is erased. The event below goes out even then.
    std::erase_if(m_unequipped_customisations, [&](const auto& copy) { return copy->id == id; });
    EventRouter::Route(GameEventCode::UserCar_CarCustomisationsUnequippedCustomisationsChanged);
}

// Of several copies of one item, the one received first is picked. Without a match the returned id
// is not valid, which is what OrderFor tests.
Guid UserCarManager::FirstUnequippedCustomisationGuidById(const std::string& key) const {
    for (const Shared<UnequippedCustomisation>& copy : m_unequipped_customisations)
        if (copy->customisationId == key) return copy->id;
    return {};
}

bool UserCarManager::HasUnequippedCustomisationById(const std::string& key) const {
    return std::ranges::any_of(m_unequipped_customisations,
                               [&](const auto& copy) { return copy->customisationId == key; });
}

// True when at least one loose copy belongs to the car's customisation set and is not yet owned by
// the car. A car without options or without a set gives false.
bool UserCarManager::HasUnequippedCustomisationApplicableToUserCar(const Shared<UserCar>& car) const {
    const Shared<CarCustomisationOptions> options = Game::CarCustomisations().GetAvailableOptions(car);
    if (!options || !options->m_customisation_set) return false;

    const CarCustomisationDatabase& items = *Game::CarCustomisationDatabase();
    const UserCar::Customisations& owned = car->getCustomisations(items);
    return std::ranges::any_of(m_unequipped_customisations, [&](const Shared<UnequippedCustomisation>& copy) {
        // The copy does not say what kind of item it is, so its key is looked up in one table
        // after the other. A table that lacks the key simply does not fit.
        const auto fits = [&](const auto& table) {
            const auto item = table.GetRecord(OrEmpty(copy->customisationId));
            return item && item->CustomisationSet() == options->m_customisation_set->CustomisationSet() &&
                   !owned.OwnsRecord(item);
        };
        return fits(items.CarCaliperColoursTable()) || fits(items.CarDecalsTable()) ||
               fits(items.CarPaintsTable()) || fits(items.CarTyresTable()) ||
               fits(items.CarWheelColoursTable()) || fits(items.CarWheelsTable());
    });
}

}  // namespace torvex::game
