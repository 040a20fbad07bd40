#include "tools/test_drive.h"

#include "engine/app/arguments.h"
#include "engine/object/scene.h"
#include "game/race/race.h"
#include "game/race/track.h"
#include "tools/test_races/test_race_controller.h"
#include "tools/test_races/track_select.h"

namespace torvex::game {

DESCRIBE(TestDrive, Component) { FIELDS(m_trackPrefab); }

Routine TestDrive::Open() {
    const Ref<Track> scene = Find<Track>();
    co_await Until([scene] { return scene->IsInitialised(); });
    if (Race::Pending().first == Race::RaceType::StandAlone) SetupDrive();
    GetNode()->Add<Race>();
}

void TestDrive::SetupDrive() {
    const std::string wanted = Arguments::Text("car");
    const Shared<CarData> car = wanted.empty() ? nullptr : CarDatabase::GetByModel(wanted);
    if (!wanted.empty() && !car)
        Debug::LogError("No car is called {0}; names are like Halden_Coupe_1_Star. The first one drives",
                        wanted);
    TrackSelect::SetTestRacePayload(car ? car : CarDatabase::Get(0), Scenes::Current(),
                                    Arguments::Text("track", m_trackPrefab));
    TestRacePayload& test = *TestRaceController::TestRacePayload();
    const std::string film = Arguments::Text("film");
    test.SeeRaceStartCameras = Arguments::Has("film");
    test.SimulateStartlineGhostOffset = film == "ghost";
    test.SmashRace = film == "smash";
}

}  // namespace torvex::game
