/*
 * Prepares one resolver run: it boots the test scene, checks the request, fills the payload and
 * the results file, and then switches to the track's scene. TakeRaceEvent fills the scene and
 * layout names that CheckTrack and GoToRace read, so with a race event it has to come first.
 * GoToRace repeats none of the checks.
 */
#include "tools/test_races/car_resolver_run.h"

#include "core/files.h"
#include "engine/app/app.h"
#include "engine/object/scene.h"
#include "engine/uikit/screens/screen_manager.h"
#include "game/audio/audio_manager.h"
#include "game/cars/car_inputs_ai.h"
#include "game/data/races/race_database.h"
#include "game/popups/splash_screen_data.h"
#include "tools/test_races/car_resolver_race_controller.h"
#include "tools/test_races/test_scenes.h"
#include "tools/test_races/track_select.h"

namespace torvex::game {

Routine CarResolverRun::Boot() {
    co_await TestSceneRoot::Boot();
    co_await Until([] {
        const Ref<VantorScreenManager> screens = First<VantorScreenManager>();
        return screens && screens->IsScreenInstanceLoaded(ScreenNames::SplashScreen);
    });
    AudioManager::Mute();
}

bool CarResolverRun::TakeRaceEvent(const Guid& id) {
    RaceEvent = RaceEventsDatabase::GetRaceEventByGUID(id);
    if (!RaceEvent) {
        Debug::Log("No race event for guid {0}!", id);
        return false;
    }
    // Both names are overwritten before the win condition is judged, so they stay changed even
    // when the result is false.
    SceneName = RaceEvent->TrackSceneName();
    TrackName = RaceEvent->TrackPrefab;
    constexpr auto kPosition = RaceEventWinConditionType::Position;
    // An event without a win condition is judged by the values of a default one.
    const RaceEventWinCondition condition =
        RaceEvent->WinCondition ? *RaceEvent->WinCondition : RaceEventWinCondition();
    // This test and the next only log, so a wrong type and a wrong parameter both show up in one
    // attempt.
    if (condition.Type != kPosition)
        Debug::Log("Race event with guid {0} has incorrect victory type, currently {1}, should be {2}!", id,
                   condition.Type, kPosition);
    if (condition.Param < 1)
        Debug::Log(
            "Race event with guid {0} has incorrect victory param, currently {1}, should be greater than 0!",
            id, condition.Param);
    return condition.Type == kPosition && condition.Param >= 1;
}

bool CarResolverRun::CheckTrack() const {
    const bool hasScene = Scenes::Exists(SceneName);
    if (!hasScene) Debug::Log("No scene for scene name {0}!", SceneName);
    const std::vector<std::string> layouts = TrackSelect::TrackPrefabNames(SceneName);
    if (layouts.empty())
        Debug::Log("No track list with name {0}!", Format(TrackSelect::kTrackListFormat, SceneName));
    else if (std::ranges::find(layouts, TrackName) == layouts.end())
        Debug::Log("Could not find track with name {0} in track list {1}!", TrackName, SceneName);
    else
        return hasScene;
    return false;
}

void CarResolverRun::GoToRace(const Shared<TestRacePayload>& payload, const std::string& resultsFile) const {
    payload->SavePath = resultsFile;
    // "my run.csv" becomes "my_run.csv" in the payload itself, so the header below and whoever
    // reads SavePath later use the same name.
    std::ranges::replace(payload->SavePath, ' ', '_');
    // The names shift here: the payload's TrackName takes the scene, and its TrackPrefab takes the
    // layout.
    payload->TrackName = SceneName;
    payload->TrackPrefab = TrackName;
    payload->RaceEventData = RaceEvent;
    payload->UseFastestRacingLine = true;
    CarResolverRaceController::SetCarResolverRepeatedTestRacePayload(payload);
    CarInputsAI::RacingLineSteeringEnabled = true;
    CarResolverRaceController::UnattendedTimeScale = static_cast<float>(TimeScale);

    const std::string path = CarResolverRaceController::ResultsPath(payload->SavePath);
    // The header has to be in place before the scene changes; if it can't be written, the program
    // quits with code 1 instead of racing.
    if (!ReplaceFile(path, std::string(CarResolverRaceController::kResultsHeader) + "\n"))
        return App::Quit(1);
    Debug::Log("CarResolver: writing CSV to {0}", path);
    SplashScreenData::GoToScene(payload->TrackName, SplashScreenData::RevealImageType::Daytime);
}

}  // namespace torvex::game
