// In a window, changes of scene and place leave memory and the graphics card's objects level.
#include <malloc.h>

#include <cstdio>

#include "engine/app/window.h"
#include "engine/object/scene.h"
#include "engine/render/mesh.h"
#include "engine/render/renderer.h"
#include "engine/resource/loaded.h"
#include "game/base/game.h"
#include "game/cars/car_controller.h"
#include "game/data/races/race_database.h"
#include "game/hub/frontend.h"
#include "game/popups/splash_screen_data.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

class SceneChanges : public SampleGame {
protected:
    void SetUp() override {
        Window::Open("Scene changes", 320, 180);
        Renderer::Start();
        Boot("veteran");
        Show("CarScreen");
    }
    void TearDown() override {
        SampleGame::TearDown();
        Renderer::Stop();
        Window::Close();
    }

    // Loading is quicker undrawn; what then stands there is drawn a few times.
    template <class Condition>
    void Arrive(const Condition& isThere, double settling) {
        Renderer::SetDrawing(false);
        EXPECT_TRUE(RunUntil(isThere, 10'000));
        Run(settling);
        Renderer::SetDrawing(true);
        RunUntil([] { return false; }, 4);
        ++m_changes;
    }
    void Visit(ScreenNames screen) {
        SCOPED_TRACE(NameOf(screen));
        Frontend::GoToScreen(screen);
        Arrive([&] { return ScreenManager::Get()->IsCurrentScreen(screen); }, 1);
    }
    void Race(const Shared<RaceEventData>& race) {
        SCOPED_TRACE(race->Name);
        RaceController::SetRaceEventPayload(RaceEventPayload::ForRace(race->Name));
        SplashScreenData::GoToScene(race->TrackSceneName(), SplashScreenData::RevealImageType::Daytime);
        Arrive([] { return RaceController::Exists() && RaceController::Get()->RaceStartTime > 0; }, 3);
    }
    void GoHome() {
        SplashScreenData::GoToHub();
        Arrive(
            [] {
                return Frontend::Exists() && ScreenManager::Get()->IsCurrentScreen(ScreenNames::CarScreen);
            },
            1);
    }

    struct Figures {
        double megabytes;
        Renderer::Stats renderer;
    };
    Figures Measure() {
        const struct mallinfo2 heap = mallinfo2();
        const Figures now{static_cast<double>(heap.uordblks + heap.hblkhd) / 1e6, Renderer::TakeStats()};
        std::printf("%3d changes: %6.1f MB, %zu meshes, %zu materials, %zu textures, %d objects\n", m_changes,
                    now.megabytes, now.renderer.meshes, now.renderer.materials, now.renderer.textures,
                    Lifecycle::ObjectCount());
        return now;
    }

    int m_changes = 0;
};

// The loading screen covers the menus for a moment, in which worker threads read what the race needs.
TEST_F(SceneChanges, FindTheRaceReadAhead) {
    const Shared<RaceEventPayload> race = RaceEventPayload::ForRace("Road D Easy Money Easy 1");
    const std::string scene = race->RaceEvent()->TrackSceneName();
    RaceController::SetRaceEventPayload(race);
    CaughtLog::errors = 0;
    SplashScreenData::GoToScene(scene, SplashScreenData::RevealImageType::Daytime);
    ASSERT_TRUE(RunUntil([&] { return Scenes::Current() == scene; }));
    EXPECT_TRUE(IsLoaded(Template::kFolder, race->RaceEvent()->TrackPrefab));
    EXPECT_GT(LoadedNames(Mesh::kFolder).size(), 100);
    // On a busy machine they come a little later.
    EXPECT_TRUE(RunUntil([] { return LoadedNames(Texture::kFolder).contains("surfaces"); }));

    Arrive([] { return RaceController::Exists() && RaceController::Get()->RaceStartTime > 0; }, 1);
    EXPECT_EQ(RaceController::Get()->PlayerCar->NumWheelsOnGround, CarWheel::Count);
    EXPECT_EQ(CaughtLog::errors, 0);
}

// One race for each scene, without those of developers.
std::vector<Shared<RaceEventData>> RacesOnAllTracks() {
    std::map<std::string, Shared<RaceEventData>> races;
    for (const Shared<RaceEventData>& race : RaceEventsDatabase::All())
        if (!race->Name.starts_with("TestRace")) races.try_emplace(race->TrackSceneName(), race);
    std::vector<Shared<RaceEventData>> all;
    for (const auto& [scene, race] : races) all.push_back(race);
    return all;
}

// The same tour again needs nothing new. "./test --career" goes to all tracks, in 60 changes.
TEST_F(SceneChanges, LeaveMemoryAndGraphicsObjectsLevel) {
    using enum ScreenNames;
    constexpr std::array kPlaces{ShopScreen, WorldMapScreen, ItalyMapScreen};
    const auto races = RacesOnAllTracks();
    const size_t stops = std::getenv("TORVEX_CAREER") ? 10 : 2;
    const auto tour = [&] {
        for (size_t stop = 0; stop < stops; ++stop) {
            Visit(kPlaces[stop % kPlaces.size()]);
            Race(races[stop % races.size()]);
            GoHome();
        }
        return Measure();
    };
    const Figures first = tour(), second = tour();
    // A popup more or less is no leak; a scene that stays would be many times as much.
    const auto isLevel = [](size_t before, size_t after) { return after <= before + before / 4 + 10; };
    EXPECT_TRUE(isLevel(first.renderer.meshes, second.renderer.meshes));
    EXPECT_TRUE(isLevel(first.renderer.materials, second.renderer.materials));
    EXPECT_TRUE(isLevel(first.renderer.textures, second.renderer.textures));
    EXPECT_LT(second.megabytes, first.megabytes + 60);
}

}  // namespace
}  // namespace torvex::game
