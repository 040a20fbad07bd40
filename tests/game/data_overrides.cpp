// Newer tables than the built-in ones: when they count, and what happens when they are broken.
#include <filesystem>

#include "core/files.h"
#include "engine/object/life.h"
#include "engine/store/data_folder.h"
#include "game/data/cars/car_data.h"
#include "game/data/data_source.h"
#include "game/main/database_asset_manager.h"
#include "platform/backend/rest_api.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

using Manager = DatabaseAssetManager;

class DataOverrides : public testing::Test {
protected:
    void SetUp() override {
        SetDataFolder(
            (std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString())).string());
        VantorPlayerPrefs::Create();
        Manager::Initialise();
        CarDatabaseAsset asset;
        asset.AllCars.Add(CarDatabase::Get(0));
        ASSERT_TRUE(Manager::TrySaveOverrideDatabaseAsset("CarDatabase", asset));
    }
    void TearDown() override {
        Manager::DeleteDatabaseAsset("CarDatabase");
        DatabaseAssetSaveData::DestroyDataFile(Manager::DatabaseSaveDataFilePath());
        VantorPlayerPrefs::SetBool(Manager::kKillDatabaseOverridesPlayerPrefsKey, false);
        VantorPlayerPrefs::SetString(Manager::kDatabaseAssetsGameVersionPlayerPrefsKey, "");
        SetDataOverrides(nullptr);  // or every look-up of a car would read preferences
        Life::DestroyChildren(Life::KeptRoot());
        Life::EndFrame();
        std::filesystem::remove_all(DataFolder());
    }
    // A start of the game that remembers published tables.
    static void StartWith(const std::string& hash, const std::string& version) {
        const auto published = Make<DatabaseContentVersion>();
        published->globalHash = hash;
        DatabaseAssetSaveData data;
        data.SetDatabaseContentVersion(published);
        data.CheckSavedData(Manager::DatabaseSaveDataFilePath());
        EXPECT_FALSE(data.m_dirty);
        VantorPlayerPrefs::SetString(Manager::kDatabaseAssetsGameVersionPlayerPrefsKey, version);
        Manager::Initialise();
    }
    static std::string ThisVersion() { return VantorBackend_RESTAPI_Helpers::GetSafeAppVersion(); }
};

TEST_F(DataOverrides, CountForTheVersionThatFetchedThem) {
    const int builtIn = 198;
    EXPECT_EQ(CarDatabase::Count(), builtIn) << "nothing was fetched";
    EXPECT_EQ(Manager::GlobalHash(), BuiltInHash());
    StartWith("newer", ThisVersion());
    EXPECT_EQ(Manager::GlobalHash(), "newer");
    EXPECT_EQ(CarDatabase::Count(), 1);
    EXPECT_TRUE(DatabaseAssetUtility::IsLocalAndOverrideFileDeferring<CarDatabaseAsset>("CarDatabase"));
    StartWith("newer", "0.0.00");
    EXPECT_EQ(Manager::GlobalHash(), BuiltInHash()) << "the app was updated";
    EXPECT_FALSE(DatabaseAssetUtility::IsLocalAndOverrideFileDeferring<CarDatabaseAsset>("CarDatabase"));
    EXPECT_EQ(CarDatabase::Count(), builtIn);
    StartWith(BuiltInHash(), ThisVersion());
    EXPECT_EQ(CarDatabase::Count(), builtIn);
    StartWith("newer", ThisVersion());
    VantorPlayerPrefs::SetBool(Manager::kKillDatabaseOverridesPlayerPrefsKey, true);
    Manager::Initialise();
    EXPECT_EQ(CarDatabase::Count(), builtIn);
}

TEST_F(DataOverrides, BrokenFilesGiveWayToTheBuiltInTables) {
    StartWith("newer", ThisVersion());
    for (const char* text : {"", "{\"AllCars\": [{\"Tier\": ", "null"}) {
        ReplaceFile(Manager::GetOverrideFilePath("CarDatabase"), text);
        CarDatabase::Forget();
        EXPECT_EQ(CarDatabase::Count(), 198) << text;
    }
    ReplaceFile(Manager::DatabaseSaveDataFilePath(), "garbled");
    Manager::Initialise();
    EXPECT_EQ(Manager::ReceivedGlobalHash(), "");
    EXPECT_EQ(CarDatabase::Count(), 198);
}

}  // namespace
}  // namespace torvex::game
