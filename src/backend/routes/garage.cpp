// The player's cars: buying, selling, ordering, fusing and customising them.
#include "game/data/api/garage.h"
#include "backend/economy.h"
#include "backend/routes.h"
#include "backend/rules/live_data.h"
#include "game/data/cars/car_rules.h"

namespace torvex::backend {
namespace {

using namespace game;

const CarCustomisationDatabase& Customisations() {
    // Loaded on the first call and kept until the program ends, so the reference stays good and
    // later calls read no data again.
    static const Shared<CarCustomisationDatabase> database = CarCustomisationDatabase::Load();
    return *database;
}

// ---------------------------------------------------------------- buying and selling

Shared<BuyCarResponse> BuyCar(Call& call, const BuyCarRequest& request) {
    const auto response = Make<BuyCarResponse>();
    response->userCar = SellCarToPlayer(call, request.carId, request.currencyType);
    return response;
}

bool IsLastRoadCarOfTier(Call& call, const CarData& car) {
    // Looks at all cars that the player has at this moment, so the answer can change as feeders
    // are used up within one call.
    return CarRules::IsLastRoadCarOfTier(call.Items<UserCar>(), car.CarClass, car.Tier);
}

Shared<SellCarResponse> SellCar(Call& call, const UserCarTransactionRequest& request) {
    const Shared<UserCar> car = call.OwnedCar(request.userCarId);
    const Shared<CarData> model = CarModel(car->carId);
    call.Require(model->Sellable, "This car can't be sold");
    call.Require(!IsLastRoadCarOfTier(call, *model), "This is your last road car of its tier");
    // The check above concerns road cars of one tier. This one keeps the player from ending with
    // no car of any class.
    call.Require(call.Items<UserCar>().Count() > 1, "This is your only car");

    // Upgrades and customisations are paid for along with the car: 5000 for the car, 1200 and 300
    // make 6500 cash. Augments are not in the price; they are taken off below.
    const int32_t price = model->SaleCost + CarRules::CalculateUpgradesSaleValue(*model, *car) +
                          car->getCustomisations(Customisations()).CalculateTotalSaleValue();
    call.Give(backend::Currency::Cash, price, "car sale");
    call.RemoveItem<UserCar>(car->userCarId);

    const auto response = Make<SellCarResponse>();
    response->unequippedUserAugments = UnequipAll(call, car->userCarId);
    return response;
}

Shared<ChangeGarageSlotResponse> ChangeGarageSlot(Call& call, const ChangeGarageSlotRequest& request) {
    // Both cars must belong to the player before either slot changes.
    const Shared<UserCar> first = call.OwnedCar(request.userCarId1),
                          second = call.OwnedCar(request.userCarId2);
    std::swap(first->garageSlot, second->garageSlot);
    call.SaveItem(first->userCarId, *first);
    call.SaveItem(second->userCarId, *second);

    const auto response = Make<ChangeGarageSlotResponse>();
    response->updatedUserCars = {first, second};
    return response;
}

Shared<BuyCarResponse> DebugBuyCar(Call& call, const CarModelRequest& request) {
    const auto response = Make<BuyCarResponse>();
    // No price and no sale checks, unlike SellCarToPlayer.
    response->userCar = call.GiveCar(request.carId, CarReceivedSource::Debug);
    return response;
}

// ---------------------------------------------------------------- fusion

// The feeder goes, with its augments. Gives the fusion points that it was worth.
int32_t UseUpFeeder(Call& call, const Guid& feederId, const CarData& target) {
    const Shared<UserCar> feeder = call.OwnedCar(feederId);
    const Shared<CarData> model = CarModel(feeder->carId);
    call.Require(!feeder->fusionLocked, "A feeder car is locked");
    call.Require(!feeder->isWaitingForFusionTimer(call.Now()) && !feeder->anyUpgradeTimerActive(),
                 "A feeder car is being worked on");
    // Equal or lower tiers only: a car of tier 3 takes feeders of tiers 1 to 3.
    call.Require(model->Fusable && model->Tier <= target.Tier, "A feeder car can't be fused into this one");
    // Checked anew for each feeder, after the ones before it have gone. Two feeders that are the
    // last pair of a tier can't both slip through.
    call.Require(!IsLastRoadCarOfTier(call, *model), "A feeder car is your last road car of its tier");

    std::vector<Shared<UpgradeAugmentsData>> augments;
    for (const Shared<UserAugment>& augment : AugmentsOn(call, feederId)) {
        // An augment that the database doesn't know adds nothing to the points, but it is still
        // used up with the car.
        if (const auto kind = CarUpgradesDatabase::GetAugment(augment->augmentId)) augments.push_back(kind);
        call.RemoveItem<UserAugment>(augment->userAugmentId);
    }
    call.RemoveItem<UserCar>(feederId);
    // The car is gone from the player's items by now, but the objects read above still hold what
    // the points are counted from.
    return CarRules::CalculateFusionPoints(*model, *feeder, augments, Customisations());
}

Shared<ManufacturerFusionCredits> PayFusionCredits(Call& call, const CarData& car) {
    const auto credits = call.Item<ManufacturerFusionCredits>(car.Manufacturer);
    // No record counts as zero credits. That is enough only when the car asks for none.
    call.Require((credits ? credits->amount : 0) >= car.FusionCreditsRequiredToFuse,
                 "Not enough fusion credits");
    // Getting here without a record means that nothing was due, so there is nothing to save and
    // the response carries no credits.
    if (!credits) return nullptr;
    credits->amount -= car.FusionCreditsRequiredToFuse;
    call.SaveItem(car.Manufacturer, *credits);
    return credits;
}

// The car keeps its levels, items and augments.
Shared<FuseCarResponse> StartFusion(Call& call, const Guid& userCarId) {
    const Shared<UserCar> car = call.OwnedCar(userCarId);
    const Shared<CarData> model = CarModel(car->carId);
    call.Require(model->FuseNextCarId.IsValid(), "This car has all its stars");
    call.Require(!car->isWaitingForFusionTimer(call.Now()), "This car is being fused");

    // The car becomes the next model at once and only the wait remains. DeliveryTime is in minutes
    // and comes from the old model: 2.5 gives 150 seconds.
    car->setFusionResponse(CarModel(model->FuseNextCarId)->Guid,
                           call.Now().AddSeconds(model->DeliveryTime * 60.0));
    return SaveCar<FuseCarResponse>(call, car);
}

Shared<FuseCarResponse> FuseCar(Call& call, const FuseCarRequest& request) {
    const Shared<UserCar> car = call.OwnedCar(request.userCarId);
    // Read before StartFusion moves the car on to its next model. The feeders, points and credits
    // below are all measured against the old one.
    const Shared<CarData> model = CarModel(car->carId);
    call.Require(!car->anyUpgradeTimerActive(), "This car is being worked on");
    const auto response = StartFusion(call, request.userCarId);

    int64_t points = 0;
    for (const Guid& feeder : request.feederCarIds) {
        call.Require(feeder != request.userCarId, "A car can't be fused into itself");
        points += UseUpFeeder(call, feeder, *model);
    }
    // Points above the need are not kept: with 100 needed, feeders worth 120 are used up all the
    // same.
    call.Require(points >= model->FusionPointsRequiredToFuse, "Not enough fusion points");
    response->fusionCredits = PayFusionCredits(call, *model);
    call.Happened(GoalTypeEnum::FuseCar);
    return response;
}

// The wait may have ended while the request was on its way.
Shared<UserCar> FusingCar(Call& call, const Guid& userCarId) {
    const Shared<UserCar> car = call.OwnedCar(userCarId);
    // Asks only whether a time is set, not whether it is still ahead.
    call.Require(car->fusionCompletionTime.has_value(), "This car isn't being fused");
    return car;
}

Shared<SkipFusionTimeResponse> SkipFusionTime(Call& call, const UserCarTransactionRequest& request) {
    const Shared<UserCar> car = FusingCar(call, request.userCarId);
    // A fusing car already has its next model, so the fallback price is taken from the one before,
    // which also set the length of the wait.
    const int32_t fallback = CarModel(CarModel(car->carId)->FusePreviousCarId)->SkipDeliveryTimeGoldCost;
    // Only the time that is left is charged. When the wait is over, the call costs nothing and
    // just clears the time.
    if (car->isWaitingForFusionTimer(call.Now()))
        call.Pay(backend::Currency::Gold, SkipPrice(*car->fusionCompletionTime - call.Now(), fallback),
                 "fusion skip");
    car->fusionCompletionTime.reset();
    return SaveCar<SkipFusionTimeResponse>(call, car);
}

Shared<ChangeCarFusionLockResponse> ChangeFusionLock(Call& call, const ChangeFusionLockRequest& request) {
    const Shared<UserCar> car = call.OwnedCar(request.userCarId);
    // UseUpFeeder refuses a locked car. The lock doesn't stop the car from being fused itself.
    car->fusionLocked = request.locked;
    return SaveCar<ChangeCarFusionLockResponse>(call, car);
}

Shared<FuseCarResponse> DebugFuseCar(Call& call, const UserCarRequest& request) {
    // Starts the wait without feeders, points or credits, and without counting towards the goal.
    return StartFusion(call, request.userCarId);
}

Shared<SkipFusionTimeResponse> DebugSkipFusionTime(Call& call, const UserCarRequest& request) {
    const Shared<UserCar> car = FusingCar(call, request.userCarId);
    // Like SkipFusionTime, but without the payment.
    car->fusionCompletionTime.reset();
    return SaveCar<SkipFusionTimeResponse>(call, car);
}

// Leaves enough to watch the countdown end.
Shared<SkipFusionTimeResponse> DebugReduceFusionTime(Call& call, const UserCarRequest& request) {
    const Shared<UserCar> car = FusingCar(call, request.userCarId);
    // Never makes the wait longer: two hours become 30 seconds, while 10 seconds stay 10.
    car->fusionCompletionTime = std::min(*car->fusionCompletionTime, call.Now().AddSeconds(30));
    return SaveCar<SkipFusionTimeResponse>(call, car);
}

// ---------------------------------------------------------------- customisation

// An item of any kind, with the list in which a car keeps that kind.
struct Item {
    Shared<CustomisationItemRecord> record;
    // A pointer to a member, so the same code can read and extend whichever of the six lists fits
    // the item.
    List<std::string> UserCar::*owned;
};

Item FindItem(const std::string& key) {
    const CarCustomisationDatabase& tables = Customisations();
    // All six tables are asked, and the first with a record wins. A new kind of item needs a line
    // here, or its keys are refused as unknown.
    for (const Item& item :
         {Item{tables.CarPaintsTable().GetRecord(key), &UserCar::customisationsPaintBody},
          Item{tables.CarDecalsTable().GetRecord(key), &UserCar::customisationsDecal},
          Item{tables.CarCaliperColoursTable().GetRecord(key), &UserCar::customisationsCaliperColour},
          Item{tables.CarWheelColoursTable().GetRecord(key), &UserCar::customisationsWheelColour},
          Item{tables.CarTyresTable().GetRecord(key), &UserCar::customisationsTyre},
          Item{tables.CarWheelsTable().GetRecord(key), &UserCar::customisationsWheel}})
        if (item.record) return item;
    Refuse(404, "There is no such item");
}

bool Owns(const UserCar& car, const Item& item) { return (car.*item.owned).Contains(item.record->Key()); }

// Changes only the object in memory. Whoever calls this must save the car afterwards.
void AddToCar(Call& call, UserCar& car, const Item& item) {
    const auto set = Customisations().CustomisationSetsTable().GetRecord(
        CarModel(car.carId)->m_customisation_set.ToString());
    // An item fits when it belongs to the same customisation set as the car's model.
    call.Require(set && set->CustomisationSet() == item.record->CustomisationSet(),
                 "This item doesn't fit the car");

    call.Require(!Owns(car, item), "The car has this item already");
    List<std::string>& owned = car.*item.owned;
    // A car may have no list yet for this kind, so one is made before adding.
    if (!owned.Exists()) owned = List<std::string>::New();
    owned.Add(item.record->Key());
    call.Happened(GoalTypeEnum::CustomiseCar);
}

// What the car has already is left out: the game asks again when it missed the answer.
Shared<BuyCustomisationsResponse> BuyCustomisations(Call& call, const BuyCustomisationsRequest& request) {
    const Shared<UserCar> car = call.OwnedCar(request.userCarId);
    const auto buy = [&](const std::vector<std::string>& keys, backend::Currency currency,
                         int32_t (CustomisationItemRecord::*cost)() const) {
        for (const std::string& key : keys) {
            const Item item = FindItem(key);
            // Stands before the price, so an item that the car has is neither charged nor refused.
            // A key sent twice in one request is paid for once.
            if (Owns(*car, item)) continue;
            // The cost is read through the pointer handed in, so one loop serves the three
            // currencies.
            const int32_t price = (*item.record.*cost)();
            call.Require(item.record->Purchasable() && price > 0, "This item is not sold for that currency");
            call.Require(CarModel(car->carId)->Stars >= item.record->StarThreshold(),
                         "The car needs more stars");
            // Added before paying, so an item that doesn't fit is refused before any money is
            // taken.
            AddToCar(call, *car, item);
            call.Pay(currency, price, "customisation");
            // Only cash counts towards this goal, and by the amount spent, not by the number of
            // items.
            if (currency == backend::Currency::Cash)
                call.Happened(GoalTypeEnum::SpendOnCustomisations, price);
        }
    };
    // The order matters for a key in more than one list: cash goes first, and the later lists skip
    // what the car has by then.
    buy(request.customisationsForCash, backend::Currency::Cash, &CustomisationItemRecord::CashCost);
    buy(request.customisationsForGold, backend::Currency::Gold, &CustomisationItemRecord::GoldCost);
    buy(request.customisationsForCustomisationCredits, backend::Currency::CustomisationCredits,
        &CustomisationItemRecord::CustomisationCreditsCost);

    for (const Guid& id : request.unequippedCustomisationIds) {
        const auto copy = call.Item<UnequippedCustomisation>(id);
        call.Require(copy != nullptr, "This item isn't yours");
        const Item item = FindItem(OrEmpty(copy->customisationId));
        // The copy is not removed in this case, so the player keeps it for another car.
        if (Owns(*car, item)) continue;
        AddToCar(call, *car, item);
        call.RemoveItem<UnequippedCustomisation>(id);
    }
    // Saved once, after the bought items and the copies have all been added.
    return SaveCar<BuyCustomisationsResponse>(call, car);
}

Shared<AddUnequippedCustomisationResponse> DebugAddUnequippedCustomisation(
    Call& call, const AddCustomisationRequest& request) {
    const auto copy = Make<UnequippedCustomisation>();
    // Each copy has its own id, so a player can hold the same item several times.
    copy->id = Guid::Random();
    // FindItem also refuses an unknown key, so each copy made here names a real item.
    copy->customisationId = FindItem(request.customisationId).record->Key();
    call.SaveItem(copy->id, *copy);

    const auto response = Make<AddUnequippedCustomisationResponse>();
    response->unequippedCustomisation = copy;
    return response;
}

}  // namespace

Shared<UserCar> SellCarToPlayer(Call& call, const Guid& carId, const std::string& currencyKey) {
    const Shared<CarData> car = CarModel(carId);
    const std::optional<backend::Currency> currency = CurrencyOfKey(currencyKey);
    // Any other currency, and a key that names none, gives a price of 0. The check on the price
    // below refuses it, so currency has a value by the time it is read for the payment.
    const int32_t price = currency == backend::Currency::Cash   ? car->Cost
                          : currency == backend::Currency::Gold ? car->GoldCost
                                                                : 0;
    call.Require(car->EnabledInGame && car->Purchasable && CanBuyCarYet(call.GetTables(), carId, call.Now()),
                 "This car is not for sale");
    call.Require(price > 0, "This car is not sold for that currency");
    call.Pay(*currency, price, "car");
    // Comes after the payment, so a car that can't be paid for isn't given.
    return call.GiveCar(car->Guid, CarReceivedSource::Shop);
}

Shared<UserCar> GiveFreeCustomisation(Call& call, const Guid& userCarId, const std::string& key) {
    const Shared<UserCar> car = call.OwnedCar(userCarId);
    const Item item = FindItem(key);
    // Only items that are sold for cash and whose stars the car has reached can be given, though
    // nothing is charged here.
    call.Require(item.record->Purchasable() && item.record->CashCost() > 0 &&
                     CarModel(car->carId)->Stars >= item.record->StarThreshold(),
                 "The tutorial doesn't give this item");
    // Refuses an item that the car has already, where BuyCustomisations would skip it.
    AddToCar(call, *car, item);
    call.SaveItem(userCarId, *car);
    return car;
}

void AddGarageRoutes(Routes& routes) {
    routes.Add(Api::BuyCar, &BuyCar);
    routes.Add(Api::SellCar, &SellCar);
    routes.Add(Api::ChangeGarageSlot, &ChangeGarageSlot);
    routes.Add(Api::FuseCar, &FuseCar);
    routes.Add(Api::SkipFusionTime, &SkipFusionTime);
    routes.Add(Api::ChangeFusionLock, &ChangeFusionLock);
    routes.Add(Api::BuyCustomisations, &BuyCustomisations);

    routes.Add(Api::DebugBuyCar, &DebugBuyCar);
    routes.Add(Api::DebugFuseCar, &DebugFuseCar);
    routes.Add(Api::DebugSkipFusionTime, &DebugSkipFusionTime);
    routes.Add(Api::DebugReduceFusionTime, &DebugReduceFusionTime);
    routes.Add(Api::DebugAddUnequippedCustomisation, &DebugAddUnequippedCustomisation);
}

}  // namespace torvex::backend
