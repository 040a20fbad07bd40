/*
 * Reads the sheets of sets, colours, paints, stickers, wheels and tyres, checks them, and writes
 * the customisation database and the paint library as JSON. LooksJob wraps this in a job whose
 * work is WriteTables, which has one LookSheets fill table after table. Rows are spread over the
 * sets, parsed and checked, and their keys stay in m_keys, where later sheets look up their links;
 * so a sheet must be filled before those that link to it. LookKeys works apart from this: it
 * gathers the keys of the prize sheets and tests cells of other sheets against them.
 */
#include "generator/sheets/looks.h"

#include "core/format.h"
#include "core/stored_json.h"
#include "game/data/looks/customisation_database.h"
#include "generator/cars/paint.h"
#include "generator/node_text.h"
#include "generator/sheets/sheet.h"

namespace torvex::generator {
namespace {

using namespace game;
using SortType = SheetTableBase::SortType;

// Replaced only in rows with a * in their key, since only those are tied to a set's drawing by
// SpreadOverSets. Elsewhere the word stays as it is, and CheckColours refuses it in a colour
// column.
constexpr const char* kFactory = "FACTORY";  // a cell that takes its value from the drawing of the set's car

// The drawings lie in a folder beside the tables. LookSheets reads them and LooksJob lists them
// through this one path, so the two can't drift apart.
std::string DrawingOf(const std::string& tables, const std::string& model) {
    return tables + "/../cars/" + model + ".yaml";
}

// The factory paint, wheels and brakes of one set's car, handed out as the text that a cell of a
// sheet would hold.
struct FactoryLook {
    // RRGGBB without alpha: Cell appends FF to reach the eight digits that CheckColours expects,
    // so C01020 becomes C01020FF.
    std::string colour;  // as the shop shows it
    CarVariant variant;

    // The key tells wheels from brakes.
    std::string Cell(const std::string& key, const std::string& column) const {
        const auto& paint = variant.DefaultColorProperties;
        const auto& finish = variant.DefaultMaterialProperties;
        // A key with neither ending belongs to the body, whose preview is the shop's colour and
        // not one worked out from a part.
        const bool isWheel = key.ends_with("_Wheel"), isPart = isWheel || key.ends_with("_Caliper");
        const auto& part = isWheel ? variant.FrontWheelColors1 : variant.BrakeCaliperQuadTint1;
        const Colour &dull = part.DiffuseColor, &shine = part.SpecColor;
        // A metal part can be nearly black in its diffuse colour and get its look from the
        // specular one, so the preview takes the larger of the two in each channel. Diffuse 0.2,
        // 0.5, 0.1 with specular 0.6, 0.3, 0.1 gives 0.6, 0.5, 0.1.
        const Colour seen{std::max(dull.r, shine.r), std::max(dull.g, shine.g), std::max(dull.b, shine.b)};
        // Indexed by the value of BodyMaterial, so the names must keep the order of that enum and
        // grow with it.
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
        // FACTORY in a column without an entry above, such as a price, stops the job here. A new
        // column that may say FACTORY needs its own entry.
        if (!cells.contains(column)) throw ContentError(key + ": no drawing tells a " + column);
        return cells.at(column);
    }
};

// The LookKeys constructor reads these and LookKeys::Sheets() reports them, so a sheet added here
// reaches both.
constexpr const char* kPrizeSheets[] = {"CarCaliperColours", "CarDecals", "CarPaints", "CarWheelColours"};

class LookSheets {
public:
    // Each set must have a row of the same name in CarModels, for its factory colour, and a
    // drawing with a paint section. All drawings are read here, even if no cell says FACTORY.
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

    using Links = std::map<std::string, std::string>;  // columns, and the sheets whose keys they hold

    // The sheets that the links lead to must have been filled.
    template <class Row, class Item>
    void Fill(Shared<SheetTable<Item>>& table, const std::string& name, SortType order,
              const Links& links = {}) {
        // A copy of its own, which the loop below may overwrite row by row.
        Sheet sheet(m_tables, name);
        std::vector<Shared<Item>> items;
        for (size_t i = 0; i < sheet.Rows(); ++i)
            for (const std::vector<std::string>& cells : SpreadOverSets(sheet.csv, i)) {
                sheet.csv.rows[i] =
                    cells;  // in its place, so that faults name the row that the designer sees
                // A fresh one each time, so that nothing carries over from the row before.
                Row row;
                ReadCsvRow(sheet.csv, i, name, Row::StaticType(), &row);
                CheckColours(sheet, i);
                items.push_back(Make<Item>(row));
                // Enters the key into m_keys as well, which CheckLinks relies on when it runs for
                // later sheets.
                CheckPlace(*items.back(), order, sheet, i);
                CheckPrice(*items.back(), sheet, i);
                CheckLinks(links, sheet, i);
            }
        // Set only after the last row has passed, so a refused sheet leaves the table as it was.
        table = Make<SheetTable<Item>>(items, order);
    }

private:
    // A row with a * in its key stands for one in each set.
    std::vector<std::vector<std::string>> SpreadOverSets(const Csv& csv, size_t row) const {
        if (csv.rows[row].front().find('*') == std::string::npos) return {csv.rows[row]};
        // Full copies, one for each set, so Fill can overwrite the row in the sheet while it walks
        // through them.
        std::vector<std::vector<std::string>> rows(m_sets.Rows(), csv.rows[row]);
        for (size_t set = 0; set < rows.size(); ++set) {
            std::vector<std::string>& own = rows[set];
            // The key is in the first column and so is settled first; a FACTORY cell after it
            // already sees the key of its own set. With 30 sets, one starred row yields 30 rows,
            // each with the values of its own car.
            for (size_t i = 0; i < own.size(); ++i)
                own[i] = own[i] == kFactory ? m_factory[set].Cell(own.front(), csv.columns[i])
                                            : InSet(std::move(own[i]), m_sets.Cell(set, "set"));
        }
        return rows;
    }

    // The game would show another colour.
    static void CheckColours(const Sheet& sheet, size_t row) {
        for (const char* column :
             {"diffuse", "specular", "previewcolour", "diffusecolourf0", "diffusecolourf90", "speccolourf0",
              "speccolourf90", "clearcoatspeccolour"}) {
            // The list covers the colour columns of all sheets, and a sheet has just some of them.
            if (!std::ranges::count(sheet.csv.columns, column)) continue;
            const std::string& hex = sheet.Cell(row, column);
            // Alpha must be written out: FF8000FF passes, FF8000 doesn't. Cells filled from a
            // drawing are tested too, since the row has been spread by now.
            if (hex.size() != 8 || hex.find_first_not_of("0123456789abcdefABCDEF") != hex.npos)
                sheet.Refuse(row, column, "\"" + hex + "\" is no colour; expected RRGGBBAA");
        }
    }

    // The table would leave out what has no set or kind of paint, and the second of two keys with one hash.
    void CheckPlace(const SheetRecord& item, SortType order, const Sheet& sheet, size_t row) {
        // Sheets in plain spreadsheet order belong to no set; for the others the set must be a row
        // of CustomisationSets.
        if (order != SortType::BySpreadsheet) m_sets.Find("set", item.CustomisationSet(), sheet, row, "set");
        if (order == SortType::BySetAndPaintCategoryAndSpreadsheet &&
            item.PaintCategory() == PaintCategory::None)
            sheet.Refuse(row, "paintcategory", "it needs one");

        auto& keys = m_keys[sheet.name];
        // On a clash emplace keeps the earlier key, which lets the message tell a repeated key
        // from two different keys with one hash. A starred row also clashes with a row that spells
        // out one of the keys it yields.
        const auto [known, isNew] = keys.emplace(SheetTableBase::HashOf(item.Key()), item.Key());
        const std::string& column = sheet.csv.columns.front();
        if (!isNew)
            sheet.Refuse(row, column,
                         item.Key() + (known->second == item.Key() ? " stands there twice"
                                                                   : " has the hash of " + known->second));
        // Tested after the key went in, so exactly kMostRecords rows fit and the next one is
        // refused.
        if (keys.size() > SheetTableBase::kMostRecords) sheet.Refuse(row, column, "the table is full");
    }

    // The paint shop adds up all prices of an item, but a purchase takes only the first.
    static void CheckPrice(const SheetRecord& item, const Sheet& sheet, size_t row) {
        // Counts the currencies with a cost above zero. 500 cash alone gives 1 and passes; 500
        // cash and 5 gold give 2, refused even for an item that isn't for sale. None at all is
        // fine for a factory item or one that can't be bought.
        const int prices =
            (item.CashCost() > 0) + (item.GoldCost() > 0) + (item.CustomisationCreditsCost() > 0);
        if (prices > 1 || (prices == 0 && item.Purchasable() && !item.Factory()))
            sheet.Refuse(row, "cashcost", Format("it has {0} prices, expected one", prices));
    }

    void CheckLinks(const Links& links, const Sheet& sheet, size_t row) const {
        for (const auto& [column, target] : links) {
            const std::string& key = sheet.Cell(row, column);
            // Throws if the target hasn't been filled yet, which points to a wrong order of calls
            // in WriteTables and not to a bad cell.
            const auto& keys = m_keys.at(target);
            const auto found = keys.find(SheetTableBase::HashOf(key));
            // The text is compared too, because a misspelt key could share its hash with a real
            // one.
            if (found == keys.end() || found->second != key)
                sheet.Refuse(row, column, "there is no " + key + " in " + target);
        }
    }

    std::string m_tables;
    Sheet m_sets;
    std::vector<FactoryLook> m_factory;                             // one for each set
    std::map<std::string, std::map<uint32_t, std::string>> m_keys;  // of each sheet, by their hashes
};

// The same paints and colours by name, grouped by their finishes.
CarPaintLibrary LibraryOf(const CarCustomisationDatabase& database) {
    CarPaintLibrary library;
    for (const auto& finish : database.PaintFinishesTable().Records()) {
        // Factory finishes belong to single cars and are left out, along with the paints that use
        // them.
        if (finish->Key().ends_with("_Factory")) continue;
        library.Finishes.push_back(finish->PaintMaterialProperties());
        // Pushed in step with Finishes, so the same index gives a finish and its colours. The
        // reference holds only until the next emplace_back, hence the inner loop fills the group
        // at once.
        auto& group =
            library.ColorGroups.emplace_back(CarPaintLibrary::PaintColorPropertiesGroup{finish->Key()});
        // Goes through all paints for each finish and matches by the record itself, not by key. A
        // finish that no paint uses keeps an empty group.
        for (const auto& paint : database.PaintsTable().Records())
            if (paint->PaintFinish() == finish)
                group.Colors.push_back(paint->PaintColour()->PaintColourProperties());
    }
    for (const auto& colour : database.ColoursTable().Records())
        library.Colors.push_back(colour->ColorProperties());
    return library;
}

// The plain sheets come first because the sheets for each set link to them; among the plain ones,
// Paints has to follow PaintColours and PaintFinishes. A new link needs its target filled above
// it.
void WriteTables(Output& output, const std::string& tables) {
    constexpr SortType bySheet = SortType::BySpreadsheet, bySet = SortType::BySetAndSpreadsheet,
                       byKind = SortType::BySetAndPaintCategoryAndSpreadsheet;
    const auto asset = Make<CarCustomisationDatabaseAsset>();
    LookSheets looks(tables);
    looks.Fill<CustomisationSetsData>(asset->m_customisation_sets_table, "CustomisationSets", bySheet);
    looks.Fill<ColoursData>(asset->m_colours_table, "Colours", bySheet);
    looks.Fill<DecalsData>(asset->m_decals_table, "Decals", bySheet);
    looks.Fill<PaintColoursData>(asset->m_paint_colours_table, "PaintColours", bySheet);
    looks.Fill<PaintFinishesData>(asset->m_paint_finishes_table, "PaintFinishes", bySheet);
    looks.Fill<PaintsData>(asset->m_paints_table, "Paints", bySheet,
                           {{"colour", "PaintColours"}, {"finish", "PaintFinishes"}});
    looks.Fill<TyreModelsData>(asset->m_tyre_models_table, "TyreModels", bySheet);
    looks.Fill<WheelModelsData>(asset->m_wheel_models_table, "WheelModels", bySheet);

    looks.Fill<CarCaliperColoursData>(asset->m_car_caliper_colours_table, "CarCaliperColours", byKind,
                                      {{"colour", "Colours"}, {"calipertextcolour", "Colours"}});
    looks.Fill<CarDecalsData>(asset->m_car_decals_table, "CarDecals", bySet,
                              {{"decal", "Decals"}, {"colour", "Colours"}});
    looks.Fill<CarPaintsData>(asset->m_car_paints_table, "CarPaints", byKind, {{"paint", "Paints"}});
    looks.Fill<CarWheelColoursData>(asset->m_car_wheel_colours_table, "CarWheelColours", byKind,
                                    {{"colour", "Colours"}});
    looks.Fill<CarTyresData>(asset->m_car_tyres_table, "CarTyres", bySet, {{"tyre", "TyreModels"}});
    looks.Fill<CarWheelsData>(asset->m_car_wheels_table, "CarWheels", bySet, {{"wheelmodel", "WheelModels"}});

    CarCustomisationDatabase database(asset);
    // Comes before LibraryOf, which goes from each paint to its finish and colour records.
    database.FixupTables();
    output.Write("data/CarCustomisationDatabase.json", ToStoredJson(*asset));
    output.Write("data/CarPaintLibrary.json", ToJson(LibraryOf(database)));
    // Counted after the spreading, so a starred row counts once for each set.
    output.Say(Format("{0} paints, {1} stickers, {2} colours of wheels and {3} of brakes for {4} models",
                      asset->m_car_paints_table->Records().size(),
                      asset->m_car_decals_table->Records().size(),
                      asset->m_car_wheel_colours_table->Records().size(),
                      asset->m_car_caliper_colours_table->Records().size(),
                      asset->m_customisation_sets_table->Records().size()));
}

}  // namespace

// Takes the keys as they stand, without the checks of LookSheets. The sets must be read first,
// since InEachSet spreads starred keys over m_sets.
LookKeys::LookKeys(const std::string& tables) {
    const Sheet sets(tables, "CustomisationSets");
    for (size_t set = 0; set < sets.Rows(); ++set) m_sets.push_back(sets.Cell(set, "set"));
    for (const char* name : kPrizeSheets) {
        const Sheet looks(tables, name);
        for (size_t row = 0; row < looks.Rows(); ++row)
            for (const std::string& key : InEachSet(looks.Cell(row, "key"))) m_keys.insert(key);
    }
}

std::vector<std::string> LookKeys::Sheets() {
    std::vector<std::string> sheets(std::begin(kPrizeSheets), std::end(kPrizeSheets));
    sheets.push_back("CustomisationSets");
    return sheets;
}

// A starred key passes only if the look exists for every set; the first one missing is named in
// the refusal. What comes back is the cell itself, star included and owned by the sheet, so a
// caller who needs single looks passes it on to InEachSet.
const std::string& LookKeys::Named(const Sheet& sheet, size_t row, const std::string& column) const {
    const std::string& key = sheet.Cell(row, column);
    for (const std::string& one : InEachSet(key))
        if (!m_keys.contains(one)) sheet.Refuse(row, column, "there is no look " + one);
    return key;
}

std::vector<std::string> LookKeys::InEachSet(const std::string& key) const {
    if (key.find('*') == std::string::npos) return {key};
    std::vector<std::string> keys;
    for (const std::string& set : m_sets) keys.push_back(InSet(key, set));
    return keys;
}

// Lists as descriptions what WriteTables reads: the sheets it fills from, CarModels for the
// factory colours, and the files of each set's drawing. A sheet newly read there belongs in this
// list too.
Job LooksJob(const std::string& tables) {
    // Captures the path by value, since the work may run after the caller's string is gone.
    Job job{"CarCustomisationDatabase", {}, [=](Output& output) { WriteTables(output, tables); }};
    for (const char* sheet : {"CarCaliperColours", "CarDecals", "CarPaints", "CarWheelColours", "CarTyres",
                              "CarWheels", "CustomisationSets", "Colours", "Decals", "PaintColours",
                              "PaintFinishes", "Paints", "TyreModels", "WheelModels", "CarModels"})
        job.descriptions.push_back(tables + "/" + sheet + ".csv");
    // Read while the job is being made, not when it runs, because the sets decide which drawings
    // to list.
    const Sheet sets(tables, "CustomisationSets");
    for (size_t set = 0; set < sets.Rows(); ++set)
        for (const std::string& file : Description::FilesOf(DrawingOf(tables, sets.Cell(set, "set"))))
            job.descriptions.push_back(file);
    return job;
}

}  // namespace torvex::generator
