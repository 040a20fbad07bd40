#include "tools/test_drive.h"

#include "engine/app/arguments.h"
#include "engine/object/scene.h"
#include "game/race/race.h"
#include "game/test_races/test_race_controller.h"
#include "game/tracks/track.h"
#include "game/tracks/track_select.h"

namespace torvex::game {

DESCRIBE(TestDrive, Component) {}

Routine TestDrive::Open() {
    const Ref<Track> scene = Find<Track>();
    co_await Until([scene] { return scene->IsInitialised(); });
    const Shared<CarData> car =
        Arguments::Has("car") ? CarDatabase::GetByModel(Arguments::Text("car")) : nullptr;
    TrackSelect::SetTestRacePayload(car, Scenes::Current(), Arguments::Text("track", "Tier1_1_CliffBeach"));
    TestRacePayload& test = *TestRaceController::TestRacePayload();
    const std::string film = Arguments::Text("film");
    test.SeeRaceStartCameras = Arguments::Has("film");
    test.SimulateStartlineGhostOffset = film == "ghost";
    test.SmashRace = film == "smash";
    GetNode()->Add<Race>();
}

}  // namespace torvex::game
