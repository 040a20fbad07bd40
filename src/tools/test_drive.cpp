#include "tools/test_drive.h"

#include "engine/app/arguments.h"
#include "game/tracks/track.h"

namespace torvex::game {

DESCRIBE(TestDrive, RaceController) {}

void TestDrive::OnCreate() {
    RaceController::OnCreate();
    Start(Open());
}

Routine TestDrive::Open() {
    const Ref<Track> scene = Find<Track>();
    co_await Until([scene] { return scene->IsInitialised(); });
    const Ref<TrackData> track = InstantiateAs<TrackData>(Arguments::Text("track", "Tier1_1_CliffBeach"));
    if (!track) co_return;
    SetTrack(*track);
    RaceController::OnStart();
}

void TestDrive::SetupRaceEvent() {
    RaceController::SetupRaceEvent();
    RaceEvent->NumOpponentCarVariantsInUse = 0;
    RaceEvent->PlayerCarVariant.clear();
    RaceEvent->WinCondition = nullptr;
}

void TestDrive::GatherCarData() {
    RaceController::GatherCarData();
    if (!Arguments::Has("car")) return;
    const Shared<CarData> car = CarDatabase::GetByModel(Arguments::Text("car"));
    if (!car) return;
    PlayerCarData = car;
    PlayerCarVariant = car->BaseVariantName;
}

}  // namespace torvex::game
