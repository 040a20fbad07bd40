// The developer page of the running race.
#include "developer_page.h"
#include "engine/render/camera.h"
#include "engine/render/mesh.h"
#include "game/driving/driver.h"
#include "game/tracks/collision_layers.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

// The debug levels are static and outlive a test, so they are reset here, together with the scene,
// even when an assertion ends a test early.
class RacePage : public testing::Test {
protected:
    void TearDown() override {
        RaceController::PlayerCarDebugUpgradeLevels.reset();
        EndScene();
    }
};

TEST_F(RacePage, ShowsTheCarsAndChangesTheUpgrades) {
    const Ref<VantorPlayerPrefs> preferences = VantorPlayerPrefs::Create();
    const TestTrack track(Straight(600));
    const Ref<RaceController> race = NewRace(track, 2);
    const Shared<CarData> model = CarDatabase::GetByModel("Halden_Coupe_1_Star");
    const Ref<CarController> car = AddCar(model, 0, track.PoseAt(50, 0), CarController::ePlayerType::Local);
    race->PlayerCar = car;
    AddDriver(AddCar(model, 0, track.PoseAt(70, 0), CarController::ePlayerType::AI));
    race->IsPlayingFromScene = true;
    // The reference points into the static optional, so it may only be used until that optional is
    // reset.
    CarDebugUpgradeLevels& levels = RaceController::PlayerCarDebugUpgradeLevels.emplace();
    levels.Setup(car->CarData);
    levels.SetUpgradeLevel(CarUpgradeType::Engine, 2);
    const float stock = car->MotorTorque;

    const OpenDeveloperPage page("Race");
    EXPECT_TRUE(page.Shows("LapCount: 2"));
    EXPECT_TRUE(page.Shows("Using:")) << "the opponent's driver";
    EXPECT_TRUE(page.Shows(Format("{0}", stock)));
    // The page counts from 1: the level 2 set above shows as 3, and the untouched intake, at level
    // 0, as 1.
    EXPECT_TRUE(page.Shows("Engine: 3"));
    EXPECT_TRUE(page.Shows("Intake: 1"));
    page.Press("Reset Upgrades");
    EXPECT_EQ(levels.GetUpgradeLevel(CarUpgradeType::Engine), 0);
    // The fallback of 7 shows that the reset also stored a value: without a stored 0 this would
    // read 7.
    EXPECT_EQ(VantorPlayerPrefs::GetInt("PlayerCarDebugUpgradeEngineLevel", 7), 0);

    const std::optional<Box> label = page.PlaceOf("Intake: 1");
    ASSERT_TRUE(label);
    // The slider lies to the right of its label, so the point is taken from the label's right
    // edge, with the offset of 200 scaled to the screen. Dragging from this point to itself is a
    // plain click on the slider.
    const Vector2 middle(label->high.x + 200 * DebugPanel::Instance()->ScreenRatio, label->Centre().y);
    page.Drag(middle, middle);
    EXPECT_GT(levels.GetUpgradeLevel(CarUpgradeType::Intake), 0);
    EXPECT_GT(car->MotorTorque, stock);
    DestroyNow(preferences->GetNode());
}

TEST_F(RacePage, ShowsTheWalls) {
    const TestTrack track(TestCircuit());
    NewRace(track, 1);
    const Ref<Camera> camera = Node::Make("Camera")->Add<Camera>();
    // Counts afresh at each call, and only enabled renderers, so walls that exist but are hidden
    // count as none.
    const auto shownWalls = [] {
        return std::ranges::count_if(All<MeshRenderer>(), [](const Ref<MeshRenderer>& mesh) {
            return mesh->GetNode()->Layer() == CollisionLayers::kWallCollision && mesh->IsEnabled();
        });
    };
    const OpenDeveloperPage page("Race");
    EXPECT_EQ(shownWalls(), 0);
    page.Press("Turn ON Wall Collision");
    EXPECT_GT(shownWalls(), 0);
    // Bit 31 of the camera's mask has to change together with the renderers, and is cleared again
    // when the walls are turned off.
    EXPECT_TRUE(camera->Mask() >> 31);
    page.Press("Turn OFF Wall Collision");
    EXPECT_EQ(shownWalls(), 0);
    EXPECT_FALSE(camera->Mask() >> 31);
}

}  // namespace
}  // namespace torvex::game
