#include "game/race/race.h"

#include "game/analytics/analytics.h"
#include "game/main/main.h"
#include "game/race/test_race_controller.h"

namespace torvex::game {

DESCRIBE(Race, Component) {}

void Race::OnCreate() {
    Debug::Log("{0:F3}: Race - Awake.", Clock::RealTime());
    RaceType type = RaceType::StandAlone;
    std::string name;
    if (const auto& test = TestRaceController::TestRacePayload()) {
        type = RaceType::TestRacePayload;
        name = test->TrackPrefab;
    } else if (const auto& payload = RaceController::RaceEventPayload()) {
        type = RaceType::Game;
        if (!payload->RaceEvent()) return Fail(type, "Awake - Null race event data found for race type: ");
        name = payload->RaceEvent()->TrackPrefab;
    }
    if (name.empty()) return Fail(type, "Awake - No track prefab specified for race type: ");
    Start(WaitForTrackPrefabToLoad(type, name));
}

Routine Race::WaitForTrackPrefabToLoad(RaceType type, std::string name) {
    Debug::Log("{0:F3}: Race - WaitForTrackPrefabToLoad - {1}.", Clock::RealTime(), name);
    const Shared<Template> loaded = co_await LoadTemplate(name);
    const Ref<Node> track = loaded ? Instantiate(*loaded) : nullptr;
    const Ref<TrackData> data = track ? track->Find<TrackData>() : nullptr;
    if (!track)
        Fail(type, "WaitForTrackPrefabToLoad - Unable to load " + name + " for ");
    else if (!data)
        Fail(type, "WaitForTrackPrefabToLoad - " + name + " does not contain a TrackData at its root for ");
    else
        AddRaceControllerForType(type, *data);
}

void Race::AddRaceControllerForType(RaceType type, const TrackData& track) {
    if (type == RaceType::TestRacePayload)
        GetNode()->Add<TestRaceController>()->SetTrack(track);
    else
        GetNode()->Add<RaceController>()->SetTrack(track);
}

// A race that can't load goes back to the hub, if it came from there.
void Race::Fail(RaceType type, const std::string& what) {
    const std::string message = "Race:" + what + NameOf(type);
    Debug::LogError(this, "{0}", message);
    Analytics::Error::RaceLoad(message);
    if (type != RaceType::StandAlone) Main::GoToHub();
}

}  // namespace torvex::game
