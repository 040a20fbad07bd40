/*
 * Lists the test races that a track scene can run and keeps their requests from getting in each
 * other's way. A row of the table ties a race type to functions that tell the layout of its
 * waiting payload, add its controller to the scene root and leave the race. The setters decide
 * which payloads wait: a new one removes those that could be run in its place, while null empties
 * just the setter's own.
 */
#include "tools/test_races/pending_race.h"

#include "engine/app/app.h"
#include "tools/test_races/car_resolver_race_controller.h"
#include "tools/test_races/ghost_viewer_controller.h"
#include "tools/test_races/pvg_test_race_controller.h"
#include "tools/test_races/repeated_test_race_controller.h"
#include "tools/test_races/test_race_controller.h"

namespace torvex::game {
namespace {

using Layout = std::optional<std::string>;
using Type = Race::RaceType;

// No payload gives no value, which is not the same as a payload with an empty layout name.
template <class T>
Layout LayoutOf(const Shared<T>& payload) {
    return payload ? Layout(payload->TrackPrefab) : std::nullopt;
}
Layout LayoutOfTestRace() {
    // If the test race runs a race of the game, the layout comes from that race and not from the
    // payload.
    const auto& test = TestRaceController::TestRacePayload();
    return test && test->RaceEventData ? test->RaceEventData->TrackPrefab : LayoutOf(test);
}

template <class T>
Ref<RaceController> Add(Node& root) {
    return root.Add<T>();
}

using Scene = SplashScreenData::SceneToSwitchTo;
template <Scene scene>
constexpr auto kLeaveTo = &TestRaceControllerBase::LeaveTo<scene>;

// The order counts, as the first row with a waiting payload is run. The car resolver has to stay
// above the last two, because its setter leaves their payloads in place.
constexpr Race::TestRace kTestRaces[] = {
    {Type::RepeatedTestRacePayload,
     [] { return LayoutOf(RepeatedTestRaceController::RepeatedTestRacePayload()); },
     &Add<RepeatedTestRaceController>, kLeaveTo<Scene::RepeatedTestRace>},
    {Type::TestRacePayload, &LayoutOfTestRace, &Add<TestRaceController>, &TestRaceController::Leave},
    {Type::CarResolverTestRacePayload,
     [] { return LayoutOf(CarResolverRaceController::CarResolverTestRacePayload()); },
     &Add<CarResolverRaceController>, [] { App::Quit(1); }},
    {Type::GhostViewerPayload, [] { return LayoutOf(GhostViewerController::GhostViewerPayload()); },
     &Add<GhostViewerController>, kLeaveTo<Scene::GhostViewer>},
    {Type::PvGTestRacePayload, [] { return LayoutOf(PvGTestRaceController::PvGTestRacePayload()); },
     &Add<PvGTestRaceController>, kLeaveTo<Scene::PvGTestRace>},
};

}  // namespace

std::span<const Race::TestRace> TestRaces() { return kTestRaces; }

void ForgetTestRaces() {
    TestRaceController::SetTestRacePayload(nullptr);
    RepeatedTestRaceController::SetRepeatedTestRacePayload(nullptr);
    CarResolverRaceController::SetCarResolverRepeatedTestRacePayload(nullptr);
    GhostViewerController::SetGhostViewerPayload(nullptr);
    PvGTestRaceController::SetPvGTestRacePayload(nullptr);
}

namespace {

// The next one is a copy, as it may be the one that waits already.
template <class T>
void Replace(Shared<T>& waiting, Shared<T> next) {
    if (next) CurrentRace::SetRaceEventPayload(nullptr);
    // This calls the setters with null, which brings them back here; the test of next is what ends
    // the recursion.
    if (next) ForgetTestRaces();
    // Comes last, since ForgetTestRaces has just emptied this one as well.
    waiting = next;
}

}  // namespace

void TestRaceController::SetTestRacePayload(const Shared<game::TestRacePayload>& payload) {
    Replace(g_payload, payload);
}
void RepeatedTestRaceController::SetRepeatedTestRacePayload(const Shared<TestRacePayload>& payload) {
    Replace(g_payload, payload);
}
void GhostViewerController::SetGhostViewerPayload(const Shared<game::GhostViewerPayload>& payload) {
    Replace(g_payload, payload);
}
void PvGTestRaceController::SetPvGTestRacePayload(const Shared<game::PvGTestRacePayload>& payload) {
    Replace(g_payload, payload);
}

// The scene root looks at this one before the ghost viewer's and the comparison of two drives, so they may stay.
void CarResolverRaceController::SetCarResolverRepeatedTestRacePayload(
    const Shared<TestRacePayload>& payload) {
    g_payload = payload;
    if (!payload) return;
    SetRaceEventPayload(nullptr);
    // With null these two empty only their own payloads, so the one stored above stays.
    TestRaceController::SetTestRacePayload(nullptr);
    RepeatedTestRaceController::SetRepeatedTestRacePayload(nullptr);
}

}  // namespace torvex::game
