// Steering by rolling the phone, with a gyroscope that the tests play.
#include "game/cars/tilt_controls.h"

#include "developer_page.h"
#include "game/cars/car_inputs_local.h"
#include "game/driving/cars.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

// As the sensor tells a phone that is held upright and then rolled to the left by that many degrees.
void Roll(float degrees) {
    // The inverses cancel a fixed rotation on either side: before * Attitude * behind is the plain
    // roll again. Both have to match the ones that the controls apply, or every angle in these
    // tests is off.
    const Quaternion before{0.5f, 0.5f, 0.5f, -0.5f}, behind{0, 0, 0, 1};
    Gyroscope::Attitude = glm::inverse(before) * AngleAxis(degrees, kForward) * glm::inverse(behind);
}

// The gyroscope and the controls keep their state in statics, so it would pass from one test to
// the next. SetUp gives each test a supported sensor and the middle level, and TearDown clears the
// rest.
class Tilt : public testing::Test {
protected:
    void SetUp() override {
        EndScene();
        Gyroscope::IsSupported = true;
        TiltControls::SetTurnSensitivity(3);
    }
    void TearDown() override {
        Gyroscope::IsSupported = false;
        // Four zeros are no rotation at all, which is how a sensor that tells nothing looks.
        Gyroscope::Attitude = {0, 0, 0, 0};
        // A calibration left behind would move the zero from which the next test's rolls are
        // measured.
        TiltControls::HasManuallyCalibrated = false;
        TiltControls::StartingOrientation = DeviceOrientation::Unknown;
        EndScene();
    }
};

TEST_F(Tilt, SteersByRollLevelAndDrift) {
    struct Case {
        const char* name;
        float roll;  // degrees to the left
        int level;
        bool isDrifting;
        float steering;
    };
    // Left is negative and right is positive, and 350 degrees to the left are 10 to the right. A
    // drift softens the steering: at level 3 from 0.506 to 0.354, at level 1 from 0.352 to 0.141.
    for (const Case& c :
         {Case{"to the left", 10, 3, false, -0.506f}, Case{"to the right", 350, 3, false, 0.506f},
          Case{"in a drift", 10, 3, true, -0.354f}, Case{"within the dead zone", 1.1f, 3, false, 0},
          Case{"on its other side", 359, 3, false, 0}, Case{"all the way", 30, 3, false, -1},
          Case{"a slow level", 10, 1, false, -0.352f}, Case{"a quick level", 10, 5, false, -0.898f},
          Case{"a drift of the slow level", 10, 1, true, -0.141f},
          Case{"a level that doesn't exist", 10, 6, false, -1}}) {
        SCOPED_TRACE(c.name);
        // Every case starts from level 3, so none depends on the one before it. If level 6 were
        // simply ignored, 10 degrees would give -0.506 and not the expected -1.
        TiltControls::SetTurnSensitivity(3);
        TiltControls::SetTurnSensitivity(c.level);
        Roll(c.roll);
        EXPECT_NEAR(TiltControls::UpdateSteering(c.isDrifting), c.steering, 2e-3f);
        // UpdateSteering sets this angle, so it is read afterwards. It stays between 0 and 360: a
        // roll of 350 is not turned into -10.
        EXPECT_NEAR(TiltControls::ChangeInZRotation, c.roll, 0.01f);
    }
}

TEST_F(Tilt, IsOfferedOnlyByAWorkingGyroscope) {
    EXPECT_FALSE(TiltControls::DeviceHasWorkingGyro()) << "it tells nothing";
    // No roll is still a proper rotation, unlike the zeros before it, so the gyroscope now counts
    // as working.
    Roll(0);
    EXPECT_TRUE(TiltControls::DeviceHasWorkingGyro());
    Gyroscope::IsSupported = false;
    EXPECT_FALSE(TiltControls::DeviceHasWorkingGyro());
}

TEST_F(Tilt, CalibratesWhileTheGameIsPaused) {
    const Ref<TiltControls> controls = Node::Make("Tilt")->Add<TiltControls>();
    Roll(20);
    App::RunFrame();
    // Game time stands still from here on, so a calibration that counted in it would not end.
    Clock::SetScale(0);
    {
        const OpenDeveloperPage page("Tilt");
        page.Press("Calibrate Device");
        EXPECT_TRUE(TiltControls::IsCalibrating());
        // Real time is measured because it runs on during the pause. The limit of 5 s turns a
        // calibration that hangs into a failed test instead of an endless loop.
        const double start = Clock::RealTime();
        while (TiltControls::IsCalibrating() && Clock::RealTime() - start < 5) App::RunFrame();
        EXPECT_NEAR(Clock::RealTime() - start, 3, 0.2);
    }
    Clock::SetScale(1);
    // The phone is still rolled by 20 degrees, which is now the zero.
    EXPECT_EQ(TiltControls::UpdateSteering(false), 0);
    // 30 less the calibrated 20 leaves 10 degrees, hence the same -0.506 as in the table for level
    // 3.
    Roll(30);
    EXPECT_NEAR(TiltControls::UpdateSteering(false), -0.506f, 2e-3f);
    // Held the other way round, the same roll steers to the opposite side.
    TiltControls::StartingOrientation = DeviceOrientation::LandscapeRight;
    EXPECT_NEAR(TiltControls::UpdateSteering(false), 0.506f, 2e-3f);

    TiltControls::StartManualDeviceCalibration();
    EXPECT_TRUE(TiltControls::IsCalibrating());
    // The flag is static and outlives the component, so destroying the node halfway through must
    // clear it.
    DestroyNow(controls->GetNode());
    App::RunFrame();
    EXPECT_FALSE(TiltControls::IsCalibrating()) << "however it ends";
}

TEST_F(Tilt, ThePhoneSteersTheCar) {
    const Ref<VantorPlayerPrefs> preferences = VantorPlayerPrefs::Create();
    const TestTrack track(Straight(600));
    NewRace(track, 1);
    const Ref<CarController> car = AddCar(CarDatabase::GetByModel("Halden_Coupe_1_Star"), 0,
                                          track.PoseAt(50, 0), CarController::ePlayerType::Local);
    const Ref<CarInputsLocal> inputs = car->GetNode()->Add<CarInputsLocal>();
    TiltControls::SetTiltControlsEnabled(true);
    StartRace();
    // 340 degrees to the left are 20 to the right, enough for full steering at level 3. The frames
    // give the input and the wheels time to follow.
    Roll(340);
    for (int i = 0; i < 50; ++i) App::RunFrame();
    EXPECT_EQ(inputs->Steering(), 1);
    EXPECT_GT(car->SteerAngle, 0);
    // The phone stays rolled, so the zero after one frame comes from the switch alone.
    TiltControls::SetTiltControlsEnabled(false);
    App::RunFrame();
    EXPECT_EQ(inputs->Steering(), 0);
    DestroyNow(preferences->GetNode());
}

}  // namespace
}  // namespace torvex::game
