/*
 * Waits until the scene's track is initialised, then starts a drive in one of three ways. If a
 * race of another type is pending, only the Race component is added and that race's setup stays
 * untouched. Otherwise "opponents" builds a RaceController, and a lone drive fills the test
 * payload before Race is added.
 */
#include "tools/test_drive.h"

#include "engine/app/arguments.h"
#include "engine/object/scene.h"
#include "game/race/race.h"
#include "game/race/race_controller.h"
#include "game/race/track.h"
#include "game/tracks/track_data.h"
#include "tools/car_stage.h"
#include "tools/test_races/test_race_controller.h"
#include "tools/test_races/track_select.h"

namespace torvex::game {

DESCRIBE(TestDrive, Component) { FIELDS(m_trackPrefab); }

Routine TestDrive::Open() {
    const Ref<Track> scene = Find<Track>();
    co_await Until([scene] { return scene->IsInitialised(); });
    const bool isFree = Race::Pending().first == Race::RaceType::StandAlone;
    if (isFree && Arguments::Has("opponents")) {
        RaceOpponents();
        co_return;
    }
    if (isFree) SetupDrive();
    GetNode()->Add<Race>();
}

static Shared<CarData> WantedCar() {
    return Arguments::Has("car") ? FindCarCalled(Arguments::Text("car")) : CarDatabase::Get(0);
}

// Without a payload, the race takes its scene for one that was started on its own.
void TestDrive::RaceOpponents() {
    const Ref<TrackData> track = InstantiateAs<TrackData>(Arguments::Text("track", m_trackPrefab));
    const Ref<RaceController> race = GetNode()->Add<RaceController>();
    race->SetTrack(*track);
    race->DefaultCarVariant = WantedCar()->BaseVariantName;
}

void TestDrive::SetupDrive() {
    // This has to come first, because the next line dereferences the payload.
    TrackSelect::SetTestRacePayload(WantedCar(), Scenes::Current(), Arguments::Text("track", m_trackPrefab));
    TestRacePayload& test = *TestRaceController::TestRacePayload();
    const std::string film = Arguments::Text("film");
    // The bare argument is enough for the cameras; the word after it can set one flag more. With
    // "--film smash" the cameras and SmashRace are on and the ghost offset is off.
    test.SeeRaceStartCameras = Arguments::Has("film");
    test.SimulateStartlineGhostOffset = film == "ghost";
    test.SmashRace = film == "smash";
}

}  // namespace torvex::game
