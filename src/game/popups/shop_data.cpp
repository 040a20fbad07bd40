/*
 * Builds the car lists of the shop. Each getter takes cars from CarDatabase, drops those that the
 * shop may not show and, but for the unsorted one, orders the rest.
 */
#include "game/popups/shop_data.h"

namespace torvex::game {
namespace {

using Cars = ShopCarsSelectData::Cars;

// Null is tested before the flags are read, so entries without a car simply drop out. Both flags
// must be set.
Cars ValidateCars(const Cars& cars) {
    Cars listed = Cars::New();
    for (const Shared<CarData>& car : cars)
        if (car && car->ApprovedForGame && car->VisibleInStore) listed.Add(car);
    return listed;
}

Cars InDisplayOrder(const Cars& cars) {
    Cars listed = ValidateCars(cars);
    // The sort order is negated, so within a tier the higher number comes first: tier 2 with
    // orders 5 and 10 gives (2, -10), then (2, -5). Equal pairs keep their incoming order.
    std::ranges::stable_sort(
        listed, {}, [](const Shared<CarData>& car) { return std::pair(car->Tier, -car->StoreSortOrder); });
    return listed;
}

}  // namespace

DESCRIBE(ShopScreenData, Record) {}
DESCRIBE(ShopCarsSelectData, Record) {}
DESCRIBE(IAPBlockerPopupData, VantorPopupData) {}
DESCRIBE(ResourceShopConfirmationPopupData, VantorPopupData) {}

Cars ShopCarsSelectData::GetValidatedSortedStoreCarsByTier(int32_t tier) {
    return InDisplayOrder(CarDatabase::GetAllByTier(tier));
}

Cars ShopCarsSelectData::GetValidatedSortedStoreCarsByClass(CarClass carClass) {
    return InDisplayOrder(CarDatabase::GetAllByCarClass(carClass));
}

Cars ShopCarsSelectData::GetValidatedSortedStoreCarsByManufacturer(Manufacturer maker) {
    return InDisplayOrder(CarDatabase::GetAllByManufacturer(maker));
}

// A name given twice yields its car twice, as nothing removes duplicates.
Cars ShopCarsSelectData::GetValidatedSortedStoreCarsByCarModelNames(const List<std::string>& modelNames) {
    Cars cars = Cars::New();
    for (const std::string& name : modelNames) cars.Add(CarDatabase::GetByModel(name));
    return InDisplayOrder(cars);
}

Cars ShopCarsSelectData::GetValidatedUnsortedStoreCars() { return ValidateCars(CarDatabase::All()); }

}  // namespace torvex::game
