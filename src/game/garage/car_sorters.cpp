/*
 * Sorts cars by one chosen value. Each car is first turned into a key, filled by the table entry
 * that belongs to the sort type, and from then on only keys are compared. Sorting a list and
 * comparing a single pair go through the same keys and the same comparison, so both treat
 * direction and ties alike. The key None has no table entry, so both entry points return before
 * the table is reached.
 */
#include "game/garage/car_sorters.h"

#include "core/debug.h"
#include "core/sort.h"
#include "core/text.h"
#include "game/data/wire/user_car.h"
#include "game/garage/car_data_utils.h"

namespace torvex::game {
namespace {

// What a car is sorted by: first the number, then the name, then the model. Looked up once for each car.
struct SortKey {
    Shared<UserCar> car;
    // Set by KeyOf from whether the model was found; the club point and fusion sorters then
    // replace it with their own test.
    bool isValid = false;
    float number = 0;
    std::string name, modelName;
};

struct UserCarSorter {
    const char* name;
    void (*fill)(SortKey& key, const Shared<CarData>& data);
};

void ByNumberThenModel(SortKey& key, const CarData& data, int32_t number) {
    key.number = static_cast<float>(number);
    key.modelName = data.ModelName;
}

void ByNameThenModel(SortKey& key, const CarData& data, std::string name) {
    key.name = std::move(name);
    key.modelName = data.ModelName;
}

// In the order of CarSortValueType, from PP on.
constexpr UserCarSorter kSorters[] = {
    {"UserCarPPSorter",
     [](SortKey& key, const Shared<CarData>& data) {
         ByNumberThenModel(key, *data, CarDataUtils::CalculatePP(data, key.car));
     }},
    {"UserCarTierSorter",
     [](SortKey& key, const Shared<CarData>& data) { ByNumberThenModel(key, *data, data->Tier); }},
    {"UserCarStarsSorter",
     [](SortKey& key, const Shared<CarData>& data) { ByNumberThenModel(key, *data, data->Stars); }},
    {"UserCarCarClassSorter",
     [](SortKey& key, const Shared<CarData>& data) { ByNameThenModel(key, *data, NameOf(data->CarClass)); }},
    {"UserCarNameSorter", [](SortKey& key, const Shared<CarData>& data) { key.modelName = data->ModelName; }},
    {"UserCarManufacturerSorter",
     [](SortKey& key, const Shared<CarData>& data) {
         ByNameThenModel(key, *data, NameOf(data->Manufacturer));
     }},
    {"UserCarClubPointsSorter",
     [](SortKey& key, const Shared<CarData>& data) {
         // A multiplier of zero or less makes the car invalid. No model name is filled in, so
         // equal multipliers compare as equal.
         key.number = data->ClubPointsMultiplier;
         key.isValid = key.number > 0;
     }},
    {"UserCarFusionValueSorter",
     [](SortKey& key, const Shared<CarData>&) {
         key.number = static_cast<float>(CarDataUtils::CalculateFusionPointsConversionValue(key.car));
         key.isValid = key.number >= 0;
     }},
};

// The type None would index outside the table, so callers must rule it out first; PP, the first
// after it, gives entry 0.
const UserCarSorter& SorterOf(CarSortValueType type) { return kSorters[static_cast<size_t>(type) - 1]; }

SortKey KeyOf(const Shared<UserCar>& car, CarSortValueType type) {
    const Shared<CarData> data = car ? CarDatabase::GetByGUID(car->carId) : nullptr;
    // An unknown car still has a fusion value: 0.
    SortKey key{car, data || type == CarSortValueType::Fusion};
    // The sorters read the model without a check, so they run only when there is one.
    if (data) SorterOf(type).fill(key, data);
    return key;
}

int Compare(const SortKey& left, const SortKey& right, CarSortValueType type,
            CarSortSelectionType direction) {
    if (!left.isValid || !right.isValid || direction == CarSortSelectionType::None) {
        Debug::LogError("Invalid args passed to {0}.", SorterOf(type).name);
        return 0;
    }
    const int sign = direction == CarSortSelectionType::Ascending ? 1 : -1;
    // Fields a sorter doesn't fill are equal in both keys, so the comparison falls through to the
    // next one. With 5 stars against 3 and a descending sort, sign is -1 and the result -1: the
    // left car stands first.
    if (left.number != right.number) return left.number < right.number ? -sign : sign;
    if (left.name != right.name) return sign * CompareText(left.name, right.name);
    return sign * CompareText(left.modelName, right.modelName);
}

}  // namespace

int CompareUserCars(const Shared<UserCar>& left, const Shared<UserCar>& right, CarSortValueType key,
                    CarSortSelectionType direction) {
    return key == CarSortValueType::None ? 0 : Compare(KeyOf(left, key), KeyOf(right, key), key, direction);
}

// Cars that can't be compared go to the end. Left among the others, they would break the order round them.
void SortUserCars(const List<Shared<UserCar>>& cars, CarSortValueType key, CarSortSelectionType direction) {
    if (key == CarSortValueType::None) return;

    std::vector<SortKey> keys;
    for (const Shared<UserCar>& car : cars) keys.push_back(KeyOf(car, key));
    // The partition returns the invalid tail, so the sort below gets just the keys before it.
    const auto invalid = std::ranges::stable_partition(keys, &SortKey::isValid);
    if (!invalid.empty()) Debug::LogError("Invalid args passed to {0}.", SorterOf(key).name);

    Sort(std::span(keys.begin(), invalid.begin()),
         [&](const SortKey& left, const SortKey& right) { return Compare(left, right, key, direction); });
    // The keys hold the cars themselves, so the list can be overwritten in place.
    std::ranges::transform(keys, cars.begin(), &SortKey::car);
}

}  // namespace torvex::game
