// What cars can wear: the tables, their order, and what a car owns.
#include "core/json.h"
#include "game/data/cars/car_data.h"
#include "game/data/looks/customisation_database.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {
namespace {

// Builds small paint tables from hand-made rows, and loads the full catalogue, to check the order
// of records, lookups by key and set, prices, the parsing of cells and what a car owns. Row fills
// in just the fields that sorting and lookup depend on, and KeysOf strings the one-letter keys
// together, so that an order can be compared as a text such as "cafb". Tests on the loaded
// database call FixupTables before they read its tables.
CarPaintsData Row(std::string key, std::string set, PaintCategory category) {
    CarPaintsData row;
    row.key = std::move(key);
    row.set = std::move(set);
    row.paintcategory = category;
    return row;
}

std::string KeysOf(const std::vector<Shared<CarPaintRecord>>& records) {
    std::string keys;
    for (const auto& record : records) keys += record->Key();
    return keys;
}

TEST(Looks, ATableKeepsItsOrder) {
    using SortType = SheetTableBase::SortType;
    using enum PaintCategory;
    std::vector<Shared<CarPaintRecord>> rows;
    for (const auto& row : {Row("a", "A", Matt), Row("b", "B", Solid), Row("c", "A", Solid),
                            Row("d", "", Solid), Row("e", "A", None), Row("f", "A", Matt)})
        rows.push_back(Make<CarPaintRecord>(row));
    EXPECT_EQ(KeysOf(CarPaintsTable(rows, SortType::BySpreadsheet).Records()), "abcdef");
    // Row d has no set and falls out; the rows of set A keep their order and come before B.
    EXPECT_EQ(KeysOf(CarPaintsTable(rows, SortType::BySetAndSpreadsheet).Records()), "acefb");
    // Row e has the category None and falls out too. Within set A, Solid comes before Matt, and a
    // and f, both Matt, stay in row order.
    const CarPaintsTable table(rows, SortType::BySetAndPaintCategoryAndSpreadsheet);
    EXPECT_EQ(KeysOf(table.Records()), "cafb");
    EXPECT_EQ(KeysOf(table.SelectByCustomisationSet("A")), "caf");
    EXPECT_EQ(KeysOf(table.SelectByCustomisationSetAndPaintCategory("A", Matt)), "af");
    EXPECT_EQ(KeysOf(table.SelectByCustomisationSetAndPaintCategory("A", Carbon)), "");
    EXPECT_EQ(table.GetRecord("f")->Key(), "f");
    EXPECT_EQ(table.GetRecord("d"), nullptr);
    EXPECT_EQ(table.GetRecord(""), nullptr);

    // Lookup by key must work after reading as well, not only the order of the records.
    const auto again = ParseJson<CarPaintsTable>(ToJson(table));
    EXPECT_EQ(KeysOf(again->Records()), "cafb");
    EXPECT_EQ(again->GetRecord("b")->CustomisationSet(), "B");
}

TEST(Looks, TheFirstOfTwoEqualKeysStays) {
    std::vector<Shared<CarPaintRecord>> rows;
    for (const char* set : {"A", "B"})
        rows.push_back(Make<CarPaintRecord>(Row("a", set, PaintCategory::Solid)));
    // Comes after the dropped duplicate, so its lookup would fail if positions were still counted
    // with that row.
    rows.push_back(Make<CarPaintRecord>(Row("b", "A", PaintCategory::Solid)));
    const CarPaintsTable table(rows, SheetTableBase::SortType::BySpreadsheet);
    EXPECT_EQ(KeysOf(table.Records()), "ab");
    EXPECT_EQ(table.GetRecord("a")->CustomisationSet(), "A");
    EXPECT_EQ(table.GetRecord("b")->Key(), "b");
}

TEST(Looks, ThePriceIsInTheFirstCurrencyThatHasOne) {
    CarPaintsData row = Row("a", "A", PaintCategory::Solid);
    row.customisationcreditscost = 10;
    row.approved = row.visibleinstore = true;
    Currency::Type currency;
    EXPECT_EQ(CarPaintRecord(row).GetCost(currency), 10);
    EXPECT_EQ(currency, Currency::Type::CustomisationCredits);
    // Gold is asked before credits, so the price goes from 10 to 50 although the price in credits
    // is still set.
    row.goldcost = 50;
    EXPECT_EQ(CarPaintRecord(row).GetCost(currency), 50);
    EXPECT_EQ(currency, Currency::Type::Gold);
    EXPECT_TRUE(CarPaintRecord(row).ExcludeFromStore());
    row.unpurchasableshopitemavailability = UnpurchasableShopItemAvailability::LootCrates;
    EXPECT_FALSE(CarPaintRecord(row).ExcludeFromStore());
}

TEST(Looks, ColoursAndChannelsOfCells) {
    // Eight hex digits are red, green, blue and alpha, each divided by 255, so 80 is 128 / 255.
    // Six digits give white, and a pair that can't be read counts as 0.
    EXPECT_EQ(SheetColourField::Parse("ff000080"), (Colour{1, 0, 0, 128 / 255.0f}));
    EXPECT_EQ(SheetColourField::Parse("FF0000"), Colour::kWhite);
    EXPECT_EQ(SheetColourField::Parse("zz00FFFF"), (Colour{0, 0, 1, 1}));
    EXPECT_EQ(CarDecalRecord::ParseDecalColourChannel("GREEN"), CarDecalRecord::DecalColourChannel::Green);
    EXPECT_EQ(CarDecalRecord::ParseDecalColourChannel("Green"), CarDecalRecord::DecalColourChannel::All);
    EXPECT_EQ(MaterialTypeToBodyMaterialConversion::Convert(static_cast<MaterialType>(7)),
              CarPaintLibrary::eBodyMaterial::GLOSS);
}

// Every car of the catalogue leaves the factory in its own paint and can be painted in each way.
TEST(Looks, EveryCarHasAWardrobe) {
    const auto database = CarCustomisationDatabase::Load();
    database->FixupTables();
    for (const Shared<CarData>& car : CarDatabase::All()) {
        SCOPED_TRACE(car->ModelName);
        const auto set = database->CustomisationSetsTable().GetRecord(car->m_customisation_set.ToString());
        // Ends the test at the first car without a set, since the set is dereferenced below.
        ASSERT_TRUE(set);
        for (const PaintCategory category : kPaintCategories)
            EXPECT_FALSE(database->CarPaintsTable()
                             .SelectByCustomisationSetAndPaintCategory(set->CustomisationSet(), category)
                             .empty());
        // The key is put together from the name of the set, so renaming a set or its factory row
        // in the tables breaks this link.
        const auto factory = database->CarPaintsTable().GetRecord(set->CustomisationSet() + "_Paint_Factory");
        ASSERT_TRUE(factory);
        EXPECT_TRUE(factory->Factory() && factory->PaintRecord()->PaintColour() &&
                    factory->PaintRecord()->PaintFinish());
    }
}

TEST(Looks, ACarOwnsWhatItsKeysName) {
    const auto database = CarCustomisationDatabase::Load();
    database->FixupTables();
    UserCar car;
    // The second key names no record and is passed over, which leaves one decal.
    car.customisationsDecal = {"Halden_Coupe_Decal_Stripe_Jet", "nothing"};
    car.customisationsPaintBody = {"Halden_Coupe_Paint_Claret"};
    const UserCar::Customisations& owned = car.getCustomisations(*database);
    ASSERT_EQ(owned.decals.size(), 1u);
    EXPECT_TRUE(owned.tyres.empty());
    EXPECT_TRUE(owned.OwnsRecord(owned.bodyPaints.front()));
    EXPECT_FALSE(owned.OwnsRecord(database->CarPaintsTable().GetRecord("Halden_Coupe_Paint_Ink")));
    EXPECT_EQ(owned.CalculateTotalSaleValue(),
              owned.decals.front()->CashSaleValue() + owned.bodyPaints.front()->CashSaleValue());
    // Were the lists read again, null would leave no decal. A change of keys after the first call
    // therefore doesn't show.
    car.customisationsDecal = nullptr;
    EXPECT_EQ(car.getCustomisations(*database).decals.size(), 1u) << "they are made once";
}

TEST(Looks, AKeyIsMoreThanItsHash) {
    // The test rests on two words with the same hash. If HashOf changes, a new pair has to be
    // found, or the lookup below proves nothing.
    ASSERT_EQ(SheetTableBase::HashOf("costarring"), SheetTableBase::HashOf("liquid"));
    const CarPaintsTable table({Make<CarPaintRecord>(Row("costarring", "A", PaintCategory::Solid))},
                               SheetTableBase::SortType::BySpreadsheet);
    EXPECT_TRUE(table.GetRecord("costarring"));
    // A lookup by hash alone would return the record of "costarring".
    EXPECT_EQ(table.GetRecord("liquid"), nullptr);
}

}  // namespace
}  // namespace torvex::game
