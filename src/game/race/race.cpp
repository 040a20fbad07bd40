#include "game/race/race.h"

#include "game/main/main.h"
#include "game/race/race_controller.h"

namespace torvex::game {

DESCRIBE(Race, Component) {}

void Race::OnCreate() {
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    if (!payload) return Fail("No track prefab specified for race type: StandAlone");
    const Shared<RaceEventData> race = payload->RaceEvent();
    if (!race) return Fail("Null race event data found for race type: Game");
    if (race->TrackPrefab.empty()) return Fail("No track prefab specified for race type: Game");
    Start(WaitForTrackPrefabToLoad(race->TrackPrefab));
}

Routine Race::WaitForTrackPrefabToLoad(std::string name) {
    const Shared<Template> loaded = co_await LoadTemplate(name);
    const Ref<Node> track = loaded ? Instantiate(*loaded) : nullptr;
    const Ref<TrackData> data = track ? track->Find<TrackData>() : nullptr;
    if (!track) {
        Fail("Unable to load " + name + " for Game");
    } else if (!data) {
        Fail(name + " does not contain a TrackData at its root for Game");
    } else {
        GetNode()->Add<RaceController>()->SetTrack(*data);
    }
}

// A race that can't load goes back to the hub.
void Race::Fail(const std::string& what) {
    Debug::LogError(this, "Race: {0}", what);
    if (RaceController::RaceEventPayload()) Main::GoToHub();
}

}  // namespace torvex::game
