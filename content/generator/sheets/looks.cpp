#include "generator/sheets/looks.h"

#include "core/json.h"
#include "game/data/looks/customisation_database.h"
#include "generator/cars/paint.h"
#include "generator/node_text.h"
#include "generator/sheets/sheet.h"

namespace torvex::generator {
namespace {

using namespace game;
using SortType = SheetTableBase::SortType;

constexpr const char* kFactory = "FACTORY";  // a cell that takes its value from the drawing of the set's car

std::string DrawingOf(const std::string& tables, const std::string& model) {
    return tables + "/../cars/" + model + ".yaml";
}

struct FactoryLook {
    std::string colour;  // as the shop shows it
    CarVariant variant;

    // The key tells wheels from brakes.
    std::string Cell(const std::string& key, const std::string& column) const {
        const auto& paint = variant.DefaultColorProperties;
        const auto& finish = variant.DefaultMaterialProperties;
        const bool isWheel = key.ends_with("_Wheel"), isPart = isWheel || key.ends_with("_Caliper");
        const auto& part = isWheel ? variant.FrontWheelColors1 : variant.BrakeCaliperQuadTint1;
        const Colour &dull = part.DiffuseColor, &shine = part.SpecColor;
        const Colour seen{std::max(dull.r, shine.r), std::max(dull.g, shine.g), std::max(dull.b, shine.b)};
        constexpr const char* kMaterialTypes[] = {"Metallic", "Gloss", "CarbonFibre"};
        const std::map<std::string, std::string> cells = {
            {"diffuse", dull.ToHexWithoutHash()},
            {"specular", shine.ToHexWithoutHash()},
            {"roughness", ToText(part.Roughness)},
            {"previewcolour", isPart ? seen.ToHexWithoutHash() : colour + "FF"},
            {"diffusecolourf0", paint.PaintDiffuseColorF0.ToHexWithoutHash()},
            {"diffusecolourf90", paint.PaintDiffuseColorF90.ToHexWithoutHash()},
            {"diffusefresnelpower", ToText(paint.PaintDiffuseFresnelPower)},
            {"speccolourf0", paint.PaintSpecColorF0.ToHexWithoutHash()},
            {"speccolourf90", paint.PaintSpecColorF90.ToHexWithoutHash()},
            {"specfresnelpower", ToText(paint.PaintSpecFresnelPower)},
            {"flakenoisescale", ToText(paint.FlakeNoiseScale)},
            {"normalmapscale", ToText(paint.NormalMapScale)},
            {"clearcoatspeccolour", paint.ClearCoatSpecColor.ToHexWithoutHash()},
            {"materialtype", kMaterialTypes[size_t(finish.BodyMaterial)]},
            {"paintroughness", ToText(finish.PaintRoughness)},
            {"clearcoatroughness", ToText(finish.ClearCoatRoughness)},
            {"clearcoatreflectionroughness", ToText(finish.ClearCoatReflectionRoughness)}};
        if (!cells.contains(column)) throw ContentError(key + ": no drawing tells a " + column);
        return cells.at(column);
    }
};

void SpreadOverSets(Csv& csv, const Sheet& sets, const std::vector<FactoryLook>& factory) {
    std::vector<std::vector<std::string>> rows;
    for (const std::vector<std::string>& row : csv.rows) {
        if (row.front().find('*') == std::string::npos) {
            rows.push_back(row);
            continue;
        }
        for (size_t set = 0; set < sets.Rows(); ++set) {
            const std::string& name = sets.Cell(set, "set");
            std::vector<std::string> own = row;
            for (size_t i = 0; i < own.size(); ++i)
                own[i] = own[i] == kFactory ? factory[set].Cell(own.front(), csv.columns[i])
                                            : InSet(std::move(own[i]), name);
            rows.push_back(std::move(own));
        }
    }
    csv.rows = std::move(rows);
}

class LookSheets {
public:
    explicit LookSheets(const std::string& tables) : m_tables(tables), m_sets(tables, "CustomisationSets") {
        const Sheet models(tables, "CarModels");
        for (size_t set = 0; set < m_sets.Rows(); ++set) {
            const std::string& name = m_sets.Cell(set, "set");
            const std::string& colour =
                models.Cell(models.Find("prefabname", name, m_sets, set, "set"), "factorycolour");
            m_factory.push_back({colour, FactoryColours(LightFromHex(colour), Description::FromFile(DrawingOf(
                                                                                  tables, name))["paint"])});
        }
    }

    // Every row must find its place in the table.
    template <class Row, class Item>
    void Fill(Shared<SheetTable<Item>>& table, const std::string& name, SortType order) {
        Sheet sheet(m_tables, name);
        SpreadOverSets(sheet.csv, m_sets, m_factory);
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
    Sheet m_sets;
    std::vector<FactoryLook> m_factory;  // one for each set
};

template <class Table, class IsWhole>
void Check(const Table& table, IsWhole isWhole) {
    for (const auto& item : table.Records())
        if (!isWhole(*item)) throw ContentError(item->Key() + " names something that isn't in its sheet");
}

// The same paints and colours by name, grouped by their finishes.
CarPaintLibrary LibraryOf(const CarCustomisationDatabase& database) {
    CarPaintLibrary library;
    for (const auto& finish : database.PaintFinishesTable().Records()) {
        if (finish->Key().ends_with("_Factory")) continue;
        library.Finishes.push_back(finish->PaintMaterialProperties());
        auto& group =
            library.ColorGroups.emplace_back(CarPaintLibrary::PaintColorPropertiesGroup{finish->Key()});
        for (const auto& paint : database.PaintsTable().Records())
            if (paint->PaintFinish() == finish)
                group.Colors.push_back(paint->PaintColour()->PaintColourProperties());
    }
    for (const auto& colour : database.ColoursTable().Records())
        library.Colors.push_back(colour->ColorProperties());
    return library;
}

void WriteTables(Output& output, const std::string& tables) {
    constexpr SortType bySheet = SortType::BySpreadsheet, bySet = SortType::BySetAndSpreadsheet,
                       byKind = SortType::BySetAndPaintCategoryAndSpreadsheet;
    const auto asset = Make<CarCustomisationDatabaseAsset>();
    LookSheets looks(tables);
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
    output.Write("data/CarPaintLibrary.json", ToJson(LibraryOf(database)));
    std::printf("%zu paints, %zu stickers, %zu colours of wheels and %zu of brakes for %zu models\n",
                asset->m_car_paints_table->Records().size(), asset->m_car_decals_table->Records().size(),
                asset->m_car_wheel_colours_table->Records().size(),
                asset->m_car_caliper_colours_table->Records().size(),
                asset->m_customisation_sets_table->Records().size());
}

}  // namespace

Job LooksJob(const std::string& tables) {
    Job job{"CarCustomisationDatabase", {}, [=](Output& output) { WriteTables(output, tables); }};
    for (const char* sheet : {"CarCaliperColours", "CarDecals", "CarPaints", "CarWheelColours", "CarTyres",
                              "CarWheels", "CustomisationSets", "Colours", "Decals", "PaintColours",
                              "PaintFinishes", "Paints", "TyreModels", "WheelModels", "CarModels"})
        job.descriptions.push_back(tables + "/" + sheet + ".csv");
    const Sheet sets(tables, "CustomisationSets");
    for (size_t set = 0; set < sets.Rows(); ++set)
        for (const std::string& file : Description::FilesOf(DrawingOf(tables, sets.Cell(set, "set"))))
            job.descriptions.push_back(file);
    return job;
}

}  // namespace torvex::generator
