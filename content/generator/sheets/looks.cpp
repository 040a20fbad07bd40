#include "generator/sheets/looks.h"

#include "core/json.h"
#include "game/data/looks/customisation_database.h"
#include "generator/sheets/sheet.h"

namespace torvex::generator {
namespace {

using namespace game;
using SortType = SheetTableBase::SortType;

constexpr const char* kFactoryColour = "FACTORY";  // a cell that takes the colour of the set's car

void SpreadOverSets(Csv& csv, const Sheet& sets, const Sheet& models) {
    std::vector<std::vector<std::string>> rows;
    for (const std::vector<std::string>& row : csv.rows) {
        if (row.front().find('*') == std::string::npos) {
            rows.push_back(row);
            continue;
        }
        for (size_t set = 0; set < sets.Rows(); ++set) {
            const std::string& name = sets.Cell(set, "set");
            const std::string& colour =
                models.Cell(models.Find("prefabname", name, sets, set, "set"), "factorycolour");
            std::vector<std::string> own = row;
            for (std::string& cell : own) {
                cell = InSet(std::move(cell), name);
                if (cell == kFactoryColour) cell = colour + "FF";
            }
            rows.push_back(std::move(own));
        }
    }
    csv.rows = std::move(rows);
}

class Looks {
public:
    explicit Looks(const std::string& tables)
        : m_tables(tables), m_sets(tables, "CustomisationSets"), m_models(tables, "CarModels") {}

    // Every row must find its place in the table.
    template <class Row, class Item>
    void Fill(Shared<SheetTable<Item>>& table, const std::string& name, SortType order) {
        Sheet sheet(m_tables, name);
        SpreadOverSets(sheet.csv, m_sets, m_models);
        std::vector<Shared<Item>> items;
        for (size_t i = 0; i < sheet.Rows(); ++i) {
            Row row;
            ReadCsvRow(sheet.csv, i, name, Row::StaticType(), &row);
            items.push_back(Make<Item>(row));
        }
        table = Make<SheetTable<Item>>(items, order);
        if (table->Records().size() != items.size())
            throw ContentError(name +
                               " has keys that stand twice or look alike, or rows without a set or a kind");
    }

private:
    std::string m_tables;
    Sheet m_sets, m_models;
};

template <class Table, class IsWhole>
void Check(const Table& table, IsWhole isWhole) {
    for (const auto& item : table.Records())
        if (!isWhole(*item)) throw ContentError(item->Key() + " names something that isn't in its sheet");
}

void WriteLooks(Output& output, const std::string& tables) {
    constexpr SortType bySheet = SortType::BySpreadsheet, bySet = SortType::BySetAndSpreadsheet,
                       byKind = SortType::BySetAndPaintCategoryAndSpreadsheet;
    const auto asset = Make<CarCustomisationDatabaseAsset>();
    Looks looks(tables);
    looks.Fill<CarCaliperColoursData>(asset->m_car_caliper_colours_table, "CarCaliperColours", byKind);
    looks.Fill<CarDecalsData>(asset->m_car_decals_table, "CarDecals", bySet);
    looks.Fill<CarPaintsData>(asset->m_car_paints_table, "CarPaints", byKind);
    looks.Fill<CarWheelColoursData>(asset->m_car_wheel_colours_table, "CarWheelColours", byKind);
    looks.Fill<CarTyresData>(asset->m_car_tyres_table, "CarTyres", bySet);
    looks.Fill<CarWheelsData>(asset->m_car_wheels_table, "CarWheels", bySet);
    looks.Fill<CustomisationSetsData>(asset->m_customisation_sets_table, "CustomisationSets", bySheet);
    looks.Fill<ColoursData>(asset->m_colours_table, "Colours", bySheet);
    looks.Fill<DecalsData>(asset->m_decals_table, "Decals", bySheet);
    looks.Fill<PaintColoursData>(asset->m_paint_colours_table, "PaintColours", bySheet);
    looks.Fill<PaintFinishesData>(asset->m_paint_finishes_table, "PaintFinishes", bySheet);
    looks.Fill<PaintsData>(asset->m_paints_table, "Paints", bySheet);
    looks.Fill<TyreModelsData>(asset->m_tyre_models_table, "TyreModels", bySheet);
    looks.Fill<WheelModelsData>(asset->m_wheel_models_table, "WheelModels", bySheet);

    CarCustomisationDatabase database(asset);
    database.FixupTables();
    Check(database.CarCaliperColoursTable(),
          [](const auto& item) { return item.Colour() && item.TextColour(); });
    Check(database.CarDecalsTable(), [](const auto& item) { return item.Decal() && item.Colour(); });
    Check(database.CarPaintsTable(), [](const auto& item) { return item.PaintRecord(); });
    Check(database.CarWheelColoursTable(), [](const auto& item) { return item.Colour(); });
    Check(database.CarTyresTable(), [](const auto& item) { return item.Tyre(); });
    Check(database.CarWheelsTable(), [](const auto& item) { return item.Wheel(); });
    Check(database.PaintsTable(), [](const auto& item) { return item.PaintColour() && item.PaintFinish(); });
    output.Write("data/CarCustomisationDatabase.json", ToJson(*asset));
    std::printf("%zu paints, %zu stickers, %zu colours of wheels and %zu of brakes for %zu models\n",
                asset->m_car_paints_table->Records().size(), asset->m_car_decals_table->Records().size(),
                asset->m_car_wheel_colours_table->Records().size(),
                asset->m_car_caliper_colours_table->Records().size(),
                asset->m_customisation_sets_table->Records().size());
}

}  // namespace

Job LooksJob(const std::string& tables) {
    Job job{"CarCustomisationDatabase", {}, [=](Output& output) { WriteLooks(output, tables); }};
    for (const char* sheet : {"CarCaliperColours", "CarDecals", "CarPaints", "CarWheelColours", "CarTyres",
                              "CarWheels", "CustomisationSets", "Colours", "Decals", "PaintColours",
                              "PaintFinishes", "Paints", "TyreModels", "WheelModels", "CarModels"})
        job.descriptions.push_back(tables + "/" + sheet + ".csv");
    return job;
}

}  // namespace torvex::generator
