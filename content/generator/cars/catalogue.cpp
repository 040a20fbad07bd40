/*
 * Joins two of the design's sheets into one list of models. The cars are read first into a map
 * from name to class, then the models are walked in order and look up their class there, so a
 * model without a car stops the run with an error.
 */
#include "generator/cars/catalogue.h"

#include "core/csv.h"
#include "core/error.h"
#include "core/files.h"
#include "generator/cars/paint.h"

namespace torvex::generator {
namespace {

struct ModelRow {
    REGISTERED_VALUE(ModelRow)
    std::string name, maker, model, year, colour;
};
DESCRIBE_VALUE(ModelRow) {
    KEYS("prefabname", name, "maker", maker, "model", model, "yearfeel", year, "factorycolour", colour);
}

struct CarRow {
    REGISTERED_VALUE(CarRow)
    std::string name, carClass, secondClass;
};
DESCRIBE_VALUE(CarRow) { KEYS("prefabname", name, "carclass", carClass, "carclasssecondary", secondClass); }

// The sheet's name is also handed to the CSV reader, beside the text.
template <class Row>
std::vector<Row> ReadSheet(const std::string& tables, const std::string& name) {
    const auto text = ReadFile(tables + "/" + name + ".csv");
    if (!text) throw ContentError("the sheet " + name + " is missing");
    return ReadCsv<Row>(*text, name);
}

}  // namespace

std::vector<CatalogueCar> ReadCatalogue(const std::string& tables) {
    std::map<std::string, std::string> classes;  // buggies race off-road, but drive in their own way
    for (const CarRow& row : ReadSheet<CarRow>(tables, "Cars"))
        classes[row.name] = row.secondClass == "Buggy" ? row.secondClass : row.carClass;

    std::vector<CatalogueCar> cars;
    for (const ModelRow& row : ReadSheet<ModelRow>(tables, "CarModels")) {
        // Must come before the lookup below, where the brackets would quietly add an empty class
        // for an unknown name.
        if (!classes.contains(row.name)) throw ContentError("CarModels: no car in Cars is a " + row.name);
        cars.push_back(
            {row.name, row.maker, row.model, row.year, classes[row.name], LightFromHex(row.colour)});
    }
    return cars;
}

}  // namespace torvex::generator
