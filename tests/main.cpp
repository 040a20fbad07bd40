#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>

#include "app/connect_layers.h"
#include "content_folder.h"
#include "core/crash_report.h"
#include "engine/app/app.h"
#include "engine/engine.h"
#include "engine/object/layers.h"
#include "engine/store/data_folder.h"
#include "game/base/database_asset_manager.h"
#include "game/data/data_source.h"
#include "usual_day.h"

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    if (GTEST_FLAG_GET(list_tests)) return RUN_ALL_TESTS();

    torvex::ReportCrashes();
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // keeps its lines in order with the log's
    torvex::Clock::Start(true);
    // Events, seasons and goals change by the day of the week, and every test is to see the same ones.
    const char* const date = std::getenv("TORVEX_DATE");
    torvex::OtherDay::Set(torvex::DateTime::ParseIso(date ? date : torvex::UsualDay::kDate).value());
    // Never the player's own folder, nor that of another process.
    torvex::SetDataFolder(std::filesystem::temp_directory_path() /
                          ("torvex-" + torvex::Guid::Random().ToString()));
    torvex::UseTestContent();
    torvex::Layers::Load(TORVEX_SOURCE "/content/layers.yaml");
    torvex::game::DatabaseAssetManager::Initialise();
    torvex::game::SetDataOverrides({});
    torvex::game::ConnectLayers();
    const int failed = RUN_ALL_TESTS();
    const auto& run = *testing::UnitTest::GetInstance();
    // A suite whose set-up fails counts none of its tests.
    std::printf("%d passed, %d failed\n", run.successful_test_count(),
                std::max(run.failed_test_count(), failed));
    return failed || run.test_to_run_count() == 0;
}
