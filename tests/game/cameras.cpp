// What is filmed in a race, and what the race waits for.
#include "engine/app/app.h"
#include "engine/camera/camera_blender.h"
#include "game/cameras/race_cameras.h"
#include "game/driving/cars.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

class FilmedRace : public RaceController {
    REGISTERED(FilmedRace)
public:
    void PerformRaceEndedSceneChange() override {}
};
DESCRIBE(FilmedRace, RaceController) {}

namespace {

class RaceFilms : public testing::Test {
protected:
    void TearDown() override {
        EndScene();
        RaceController::SetRaceEventPayload(nullptr);
    }
    // With changes to the rig's template.
    static Ref<RaceController> Start(const std::string& changes = "") {
        EndScene();
        RaceController::SetRaceEventPayload(RaceEventPayload::ForRace("Road D Easy Money Easy 1"));
        const std::string text = "node: Rig\ntemplate: RaceCameras\n" + changes;
        Instantiate(*Template::FromYaml(ParseYaml(text, "Rig"), "Rig", LogContentFault));
        const Ref<TrackData> track =
            InstantiateAs<TrackData>(RaceController::RaceEventPayload()->RaceEvent()->TrackPrefab);
        const Ref<FilmedRace> race = Node::Make("Race")->Add<FilmedRace>();
        race->SetTrack(*track);
        App::RunFrame();
        return race;
    }
    static std::string Live() { return First<CameraBlender>()->Live()->GetNode()->Name(); }
    // The views until the cars drive, each with the number that stands on the screen.
    static std::string FilmUntilStart(const RaceController& race) {
        std::string film, last;
        for (int i = 0; i < 500 && race.PlayerCar->RaceState == CarController::eRaceState::Intro; ++i) {
            App::RunFrame();
            const int number = race.RaceWaitingForRaceStart ? race.RaceStartCountdown : 0;
            const std::string shot = Format("{0} {1}, ", Live(), number);
            if (shot != std::exchange(last, shot)) film += shot;
        }
        return film;
    }
};

TEST_F(RaceFilms, TheCountdownKeepsStepWithItsShots) {
    const Ref<RaceController> race = Start();
    EXPECT_EQ(FilmUntilStart(*race), "Grid 4, Three 3, Two 2, One 1, Chase 0, ");
    race->Restart();
    EXPECT_EQ(FilmUntilStart(*race), "Three 3, Two 2, One 1, Chase 0, ");
}

TEST_F(RaceFilms, ATouchSkipsTheGrid) {
    const Ref<RaceController> race = Start();
    for (int i = 0; i < 20; ++i) App::RunFrame();
    race->RaceWaitingForIntro = false;
    App::RunFrame();
    EXPECT_EQ(FilmUntilStart(*race), "Three 3, Two 2, One 1, Chase 0, ");
}

TEST_F(RaceFilms, MissingShotsHoldNobodyUp) {
    const std::string none = "{m_shots: []}";
    const Ref<RaceController> race =
        Start("set: {StartCam/StartCam: {m_shotGroupEstablishing: " + none + ", m_shotGroupThree: " + none +
              ", m_shotGroupTwo: " + none + ", m_shotGroupOne: " + none + "}}");
    for (int i = 0; i < 10; ++i) App::RunFrame();
    EXPECT_EQ(race->PlayerCar->RaceState, CarController::eRaceState::Racing);
    race->Restart();
    for (int i = 0; i < 10; ++i) App::RunFrame();
    EXPECT_EQ(race->PlayerCar->RaceState, CarController::eRaceState::Racing);
}

TEST_F(RaceFilms, ViewsChangeAndLookBack) {
    VantorPlayerPrefs::Create();
    VantorPlayerPrefs::SetInt("RaceCameraView", 0);
    const Ref<RaceController> race = Start();
    FilmUntilStart(*race);
    RaceCameras& cameras = *race->RaceCameras;
    std::string views;
    const auto note = [&] {
        App::RunFrame();
        views += Live() + " ";
    };
    for (int i = 0; i < 3; ++i) {
        cameras.OnCameraLookBackOn();
        note();
        cameras.OnCameraChangeButton();
        note();
        cameras.OnCameraLookBackOff();
        note();
    }
    EXPECT_EQ(
        views,
        "LookBack LookBackClose Bonnet LookBackClose LookBackClose Grill LookBackClose LookBack Chase ");
    cameras.OnCameraChangeButton();
    EXPECT_EQ(VantorPlayerPrefs::GetInt("RaceCameraView"), 1);
    VantorPlayerPrefs::DeleteKey("RaceCameraView");
}

TEST_F(RaceFilms, TheFinishIsFilmedAndTheResultsAfterIt) {
    const Ref<RaceController> race = Start();
    FilmUntilStart(*race);
    race->RaceCameras->OnCloseFinish();
    App::RunFrame();
    EXPECT_EQ(Live(), "CloseFinish");
    race->RaceCameras->OnRaceFinished(false);
    App::RunFrame();
    EXPECT_EQ(Live(), "CloseFinish");
    for (int i = 0; i < 50; ++i) App::RunFrame();
    EXPECT_EQ(Live(), "Lose");
    race->RaceCameras->OnTorvexPointsResults();
    App::RunFrame();
    EXPECT_EQ(Live(), "Results");
}

}  // namespace
}  // namespace torvex::game
