// Newer tables than the built-in ones: when they count, and what happens when they are broken.
#include <filesystem>

#include "caught_log.h"
#include "core/crypto.h"
#include "engine/object/lifecycle.h"
#include "engine/store/data_folder.h"
#include "game/base/database_asset_manager.h"
#include "game/data/cars/car_data.h"
#include "game/data/data_source.h"
#include "game/data/races/race_database.h"
#include "platform/backend/rest_api.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

using Manager = DatabaseAssetManager;
using Files = DatabaseAssetUtility;

bool IsLogged(const std::string& text) {
    return std::ranges::any_of(CaughtLog::lines,
                               [&](const std::string& line) { return line.find(text) != line.npos; });
}

// Gives each test a data folder of its own with an override file that holds a single car. The file
// doesn't count until StartWith has stored a hash and an app version, so a count of 1 means the
// override is in use and m_builtIn means the game's own table is.
class DataOverrides : public testing::Test {
protected:
    void SetUp() override {
        // The folder comes first because the files saved below go into it; the random name keeps
        // runs at the same time apart.
        SetDataFolder(
            (std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString())).string());
        VantorPlayerPrefs::Create();
        Manager::Initialise();
        CarDatabaseAsset asset;
        asset.AllCars.Add(CarDatabase::Get(0));
        ASSERT_TRUE(Files::TrySaveOverrideDatabaseAsset("CarDatabase", asset));
    }
    void TearDown() override {
        Files::DeleteDatabaseAsset("CarDatabase");
        DatabaseAssetSaveData::DestroyDataFile(Manager::DatabaseSaveDataFilePath());
        // Preferences are put back while the persistent objects still exist, and the folder is
        // removed last because the steps before it still use its paths.
        VantorPlayerPrefs::SetBool(Manager::kKillDatabaseOverridesPlayerPrefsKey, false);
        VantorPlayerPrefs::SetString(Manager::kDatabaseAssetsGameVersionPlayerPrefsKey, "");
        SetDataOverrides({});  // or every look-up of a car would read preferences
        Lifecycle::DestroyChildren(Lifecycle::PersistentRoot());
        Lifecycle::EndFrame();
        std::filesystem::remove_all(DataFolder());
    }
    // A start of the game that remembers published tables.
    static void StartWith(const std::string& hash, const std::string& version) {
        const auto published = Make<DatabaseContentVersion>();
        published->globalHash = hash;
        DatabaseAssetSaveData data;
        data.SetDatabaseContentVersion(published);
        data.CheckSavedData(Manager::DatabaseSaveDataFilePath());
        // A clean flag shows that the version really reached the disk; without it Initialise would
        // find nothing to remember.
        EXPECT_FALSE(data.m_dirty);
        VantorPlayerPrefs::SetString(Manager::kDatabaseAssetsGameVersionPlayerPrefsKey, version);
        // Comes after both the save file and the version preference are written, since it decides
        // from them whether overrides count.
        Manager::Initialise();
    }
    // Set when the fixture is constructed, before SetUp writes the override, so it can't pick up
    // the single-car table.
    const int m_builtIn = CarDatabase::Count();  // the cars of the game's own table
    static std::string ThisVersion() { return VantorBackend_RESTAPI_Helpers::GetSafeAppVersion(); }
};

TEST_F(DataOverrides, CountForTheVersionThatFetchedThem) {
    EXPECT_EQ(CarDatabase::Count(), m_builtIn) << "nothing was fetched";
    EXPECT_EQ(Manager::GlobalHash(), Manager::kGlobalHash());
    StartWith("newer", ThisVersion());
    EXPECT_EQ(Manager::GlobalHash(), "newer");
    const CaughtLog log;
    EXPECT_EQ(CarDatabase::Count(), 1);
    EXPECT_EQ(CarDatabase::AssetLocation(), AssetLocation::Override);
    EXPECT_TRUE(IsLogged("Override file CarDatabase loaded."));
    EXPECT_TRUE(Files::IsLocalAndOverrideFileDeferring<CarDatabaseAsset>("CarDatabase"));
    // The hash is still a newer one, but another app version fetched it, and that is enough to go
    // back to the built-in tables.
    StartWith("newer", "0.0.00");
    EXPECT_EQ(Manager::GlobalHash(), Manager::kGlobalHash()) << "the app was updated";
    EXPECT_FALSE(Files::IsLocalAndOverrideFileDeferring<CarDatabaseAsset>("CarDatabase"));
    EXPECT_EQ(CarDatabase::Count(), m_builtIn);
    EXPECT_EQ(CarDatabase::AssetLocation(), AssetLocation::Local);
    // A remembered hash equal to the built-in one means there is nothing newer to use.
    StartWith(Manager::kGlobalHash(), ThisVersion());
    EXPECT_EQ(CarDatabase::Count(), m_builtIn);
    StartWith("newer", ThisVersion());
    // The switch wins over a hash and a version that would otherwise let the override count.
    VantorPlayerPrefs::SetBool(Manager::kKillDatabaseOverridesPlayerPrefsKey, true);
    Manager::Initialise();
    EXPECT_EQ(CarDatabase::Count(), m_builtIn);
}

TEST_F(DataOverrides, BrokenFilesGiveWayToTheBuiltInTables) {
    StartWith("newer", ThisVersion());
    // An empty file, one cut off in the middle, and two that are valid JSON but hold no usable
    // cars: parsing without an error isn't enough for a table to be accepted.
    for (const char* text : {"", "{\"AllCars\": [{\"Tier\": ", "null", R"({"AllCars": [null]})"}) {
        ReplaceFile(Files::GetOverrideFilePath("CarDatabase"), text);
        // Without this the count would come from the table already in memory and the replaced file
        // would never be read.
        CarDatabase::Forget();
        EXPECT_EQ(CarDatabase::Count(), m_builtIn) << text;
    }
}

TEST_F(DataOverrides, DoNotCountWithoutTheSaveFile) {
    StartWith("newer", ThisVersion());
    // The override file and the version preference stay; the missing hash alone must turn the
    // override off.
    DatabaseAssetSaveData::DestroyDataFile(Manager::DatabaseSaveDataFilePath());
    Manager::Initialise();
    EXPECT_EQ(CarDatabase::Count(), m_builtIn);
    ReplaceFile(Manager::DatabaseSaveDataFilePath(), "garbled");
    Manager::Initialise();
    EXPECT_EQ(Manager::ReceivedGlobalHash(), "");
    EXPECT_EQ(CarDatabase::Count(), m_builtIn);
}

TEST_F(DataOverrides, APublishedTableOfCratesIsReadInItsForm) {
    const std::string id = "3f2504e0-4f89-11d3-9a0c-0305e82c3301";
    // The path is spelled out here, so the test also pins the folder and file name. Ids are
    // wrapped in an object with m_byteString, and the type is a number, 4 for Resource.
    ReplaceFile(DataFolder() + "/databaseOverrides/LootCratesDatabase.json",
                R"({"Data": [{"m_ID": {"m_byteString": ")" + id + R"("}, "m_type": 4, "m_new": [1],
                    "m_carRareData": [{"carid": {"m_byteString": ")" +
                    id + R"("}, "chance": 12.5}]}]})");
    // If this empty table were read, the race looked up at the end would be missing.
    ReplaceFile(Files::GetOverrideFilePath("RaceEventsDatabase"), "{}");
    StartWith("newer", ThisVersion());

    const auto crate = LootCratesDatabase::GetLootCrateByGUID(*Guid::Parse(id));
    ASSERT_TRUE(crate);
    EXPECT_EQ(LootCratesDatabase::AssetLocation(), AssetLocation::Override);
    EXPECT_EQ(crate->m_type, LootType::Resource);
    EXPECT_EQ(crate->m_carRareData.at(0).carid, crate->m_ID);
    EXPECT_TRUE(RaceEventsDatabase::GetRaceEventByName("Default")) << "only cars and crates can be replaced";
}

TEST_F(DataOverrides, WhoHoldsACarKeepsItWhenTheCatalogueIsReplaced) {
    const Shared<CarData> held = CarDatabase::Get(0);
    const auto newer =
        Files::TryLoadOverrideFile<CarDatabaseAsset>(Files::GetOverrideFilePath("CarDatabase"));
    // Say the held car costs 2600: the new one costs 2601, and the look-up must give 2601 while
    // the held one stays at 2600. Were the held car itself overwritten, the check would compare
    // 2601 with 2602.
    newer->AllCars[0]->Cost = held->Cost + 1;
    CarDatabase::SetDatabaseAsset(newer);
    EXPECT_EQ(CarDatabase::AssetLocation(), AssetLocation::Override);
    EXPECT_EQ(CarDatabase::GetByGUID(held->Guid)->Cost, held->Cost + 1);
    EXPECT_EQ(CarDatabase::GetAllByTier(held->Tier).Count(), 1);
}

TEST_F(DataOverrides, TheBuiltInTablesKeepTheirTextAndGiveTheHash) {
    const std::string cars = Files::ReadResource("CarDatabase").value(),
                      crates = Files::ReadResource("LootCratesDatabase").value();
    // Loading and storing must give back the same bytes, as the hash is taken over the text, cars
    // first and then crates. Comparing inside EXPECT_TRUE keeps a failure from printing whole
    // tables.
    EXPECT_TRUE(ToStoredJson(*CarDatabase::Asset()) == cars);
    EXPECT_TRUE(ToStoredJson(*LootCratesDatabase::Asset()) == crates);
    EXPECT_EQ(Manager::kGlobalHash(), ToHex(Sha256(cars + crates)));
}

TEST_F(DataOverrides, AVersionThatCouldNotBeSavedStaysUnsaved) {
    DatabaseAssetSaveData data;
    data.ClearCarDatabaseHash();
    // The override file is used as if it were a folder, so the save can't succeed and the change
    // must remain marked as unsaved.
    data.CheckSavedData(Files::GetOverrideFilePath("CarDatabase") + "/below a file");
    EXPECT_TRUE(data.m_dirty);
}

}  // namespace
}  // namespace torvex::game
