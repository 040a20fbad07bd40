#include "game/race/race.h"

#include "engine/app/app.h"
#include "game/base/analytics.h"
#include "game/popups/splash_screen_data.h"
#include "game/test_races/car_resolver_race_controller.h"
#include "game/test_races/ghost_viewer_controller.h"
#include "game/test_races/pvg_test_race_controller.h"
#include "game/test_races/repeated_test_race_controller.h"
#include "game/test_races/test_race_controller.h"

namespace torvex::game {

DESCRIBE(Race, Component) {}

std::pair<Race::RaceType, std::string> Race::Pending() {
    if (const auto& test = RepeatedTestRaceController::RepeatedTestRacePayload())
        return {RaceType::RepeatedTestRacePayload, test->TrackPrefab};
    if (const auto& test = TestRaceController::TestRacePayload())
        return {RaceType::TestRacePayload,
                test->RaceEventData ? test->RaceEventData->TrackPrefab : test->TrackPrefab};
    if (const auto& test = CarResolverRaceController::CarResolverTestRacePayload())
        return {RaceType::CarResolverTestRacePayload, test->TrackPrefab};
    if (const auto& viewed = GhostViewerController::GhostViewerPayload())
        return {RaceType::GhostViewerPayload, viewed->TrackPrefab};
    if (const auto& test = PvGTestRaceController::PvGTestRacePayload())
        return {RaceType::PvGTestRacePayload, test->TrackPrefab};
    const auto& payload = RaceController::RaceEventPayload();
    if (!payload) return {RaceType::StandAlone, ""};
    return {RaceType::Game, payload->RaceEvent() ? payload->RaceEvent()->TrackPrefab : ""};
}

void Race::OnCreate() {
    Debug::Log("{0:F3}: Race - Awake.", Clock::RealTime());
    const auto& [type, layout] = Pending();
    if (type == RaceType::Game && !RaceController::RaceEventPayload()->RaceEvent())
        return Fail(type, "Awake - Null race event data found for race type: ");
    if (layout.empty()) return Fail(type, "Awake - No track prefab specified for race type: ");
    Start(WaitForTrackPrefabToLoad(type, layout));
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
    const auto add = [&]() -> Ref<RaceController> {
        switch (type) {
            case RaceType::RepeatedTestRacePayload: return GetNode()->Add<RepeatedTestRaceController>();
            case RaceType::TestRacePayload: return GetNode()->Add<TestRaceController>();
            case RaceType::CarResolverTestRacePayload: return GetNode()->Add<CarResolverRaceController>();
            case RaceType::GhostViewerPayload: return GetNode()->Add<GhostViewerController>();
            case RaceType::PvGTestRacePayload: return GetNode()->Add<PvGTestRaceController>();
            default: return GetNode()->Add<RaceController>();
        }
    };
    add()->SetTrack(track);
}

// A race that can't load goes back to the hub, if it came from there. Nobody waits there for the car resolver.
void Race::Fail(RaceType type, const std::string& what) {
    const std::string message = "Race:" + what + NameOf(type);
    Debug::LogError(this, "{0}", message);
    Analytics::Error::RaceLoad(message);
    if (type == RaceType::CarResolverTestRacePayload)
        App::Quit(1);
    else if (type != RaceType::StandAlone)
        SplashScreenData::GoToHub();
}

}  // namespace torvex::game
