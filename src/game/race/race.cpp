/*
 * Finds out what waits, refuses a race without event data or layout, then loads the layout in a
 * coroutine and adds a controller only once the track's TrackData is found. A missing layout,
 * template or TrackData ends in Fail. Developers' races take the same path, but their entry in
 * testRaces decides how the controller is added and where a failure leads.
 */
#include "game/race/race.h"

#include "game/base/analytics.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"

namespace torvex::game {

DESCRIBE(Race, Component) {}

// The first developer's race with a layout goes before the event payload. An event without data
// still gives Game, with an empty layout.
std::pair<Race::RaceType, std::string> Race::Pending() {
    for (const TestRace& test : testRaces)
        if (const auto layout = test.layout()) return {test.type, *layout};
    const auto& payload = RaceController::RaceEventPayload();
    if (!payload) return {RaceType::StandAlone, ""};
    return {RaceType::Game, payload->RaceEvent() ? payload->RaceEvent()->TrackPrefab : ""};
}

bool Race::IsNextSeasonal() {
    const Shared<RaceEventPayload>& race = RaceController::RaceEventPayload();
    return race ? RaceEventTypeExtensions::IsLiveEvent(race->RaceEventType())
                : Pending().first == RaceType::TestRacePayload;
}

void Race::OnCreate() {
    Debug::Log("{0:F3}: Race - Awake.", Clock::RealTime());
    const auto& [type, layout] = Pending();
    // Has to come before the test for an empty layout, which would also catch this case but report
    // it as a missing track prefab.
    if (type == RaceType::Game && !RaceController::RaceEventPayload()->RaceEvent())
        return Fail(type, "Awake - Null race event data found for race type: ");
    if (layout.empty()) return Fail(type, "Awake - No track prefab specified for race type: ");
    Start(WaitForTrackPrefabToLoad(type, layout));
}

// The name is taken by value, since the coroutine goes on after OnCreate has returned and its
// layout is gone.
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

const Race::TestRace* Race::FindTestRace(RaceType type) {
    const auto test = std::ranges::find(testRaces, type, &TestRace::type);
    return test == testRaces.end() ? nullptr : &*test;
}

void Race::AddRaceControllerForType(RaceType type, const TrackData& track) {
    const TestRace* test = FindTestRace(type);
    const Ref<RaceController> race = test ? test->add(*GetNode()) : GetNode()->Add<RaceController>();
    // The track is handed over right after the controller is added, so the controller has to cope
    // with having none until then.
    race->SetTrack(track);
}

// A race that can't load leads back to where it came from. Developers may not be logged in, and then there is no hub.
void Race::Fail(RaceType type, const std::string& what) {
    const std::string message = "Race:" + what + NameOf(type);
    Debug::LogError(this, "{0}", message);
    Analytics::Error::RaceLoad(message);
    // StandAlone has no way back: the error is logged and reported, and the scene stays as it is.
    if (const TestRace* test = FindTestRace(type))
        test->leave();
    else if (type != RaceType::StandAlone)
        SplashScreenData::GoToHub();
}

}  // namespace torvex::game
