/*
 * Looks up which cosmetic items a car may wear, going by the customisation set that its model
 * belongs to. SetOf turns the model's set id into a set name, and the sheets are then filtered by
 * that name or by the mark for every set. WearFactoryLooks overwrites the car's lists with factory
 * rows, while AnyPaint draws from factory and other paints alike.
 */
#include "backend/rules/looks.h"

namespace torvex::backend {
namespace {

std::string SetOf(const game::CarData& model, const Tables& tables) {
    for (const auto& set : tables.Rows<game::CustomisationSetsData>("CustomisationSets"))
        if (set.guid == model.m_customisation_set) return set.set;
    return "";
}

// The sheet's rows that belong to the factory, of this set or of all sets.
template <class Row>
List<std::string> FactoryKeys(const std::string& set, const std::string& sheet, const Tables& tables) {
    // InSet gets the car's own set even for a row that is for every set, so the key is made for
    // this car and not for the shared row.
    const auto keys = List<std::string>::New();
    for (const Row& row : tables.Rows<Row>(sheet))
        if (row.factory && (row.set == set || row.set == game::kEverySet))
            keys.Add(game::InSet(row.key, set));
    return keys;
}

}  // namespace

std::string AnyPaint(const game::CarData& model, const Tables& tables, torvex::Random& dice) {
    const std::string set = SetOf(model, tables);
    // The candidates are gathered first so that each has the same chance. The dice aren't touched
    // when there are none.
    std::vector<std::string> keys;
    for (const auto& paint : tables.Rows<game::CarPaintsData>("CarPaints"))
        if (paint.set == set || paint.set == game::kEverySet) keys.push_back(game::InSet(paint.key, set));
    return keys.empty() ? "" : keys[static_cast<size_t>(dice.Index(static_cast<int>(keys.size())))];
}

void WearFactoryLooks(game::UserCar& car, const game::CarData& model, const Tables& tables) {
    const std::string set = SetOf(model, tables);
    car.customisationsPaintBody = FactoryKeys<game::CarPaintsData>(set, "CarPaints", tables);
    car.customisationsWheelColour = FactoryKeys<game::CarWheelColoursData>(set, "CarWheelColours", tables);
    car.customisationsCaliperColour =
        FactoryKeys<game::CarCaliperColoursData>(set, "CarCaliperColours", tables);
    car.customisationsDecal = FactoryKeys<game::CarDecalsData>(set, "CarDecals", tables);
    car.customisationsTyre = FactoryKeys<game::CarTyresData>(set, "CarTyres", tables);
    car.customisationsWheel = FactoryKeys<game::CarWheelsData>(set, "CarWheels", tables);
}

}  // namespace torvex::backend
