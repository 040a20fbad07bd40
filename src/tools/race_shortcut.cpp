/*
 * Takes the game from start to the track scene of one named race, as a routine on a node of its
 * own. The steps build on each other: a booted game, a car, the payload of the race and, unless
 * the race is a lesson, a start that the backend has accepted. Loading the scene comes last, once
 * all of that is in place. A missing car, an unknown name or a refusal logs its reason and quits
 * with exit code 1.
 */
#include "tools/race_shortcut.h"

#include "engine/app/app.h"
#include "engine/object/scene.h"
#include "engine/render/renderer.h"
#include "game/audio/audio_manager.h"
#include "game/base/game.h"
#include "game/base/request.h"
#include "game/data/api/races.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/race_messages.h"
#include "game/player/ftue_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"
#include "tools/player_pages/tutorial_shortcuts.h"

namespace torvex::game {
namespace {

void GiveUp(const std::string& reason) {
    Debug::LogError(reason);
    App::Quit(1);
}

Routine EnterRace(std::string name) {
    if (!Game::Exists()) co_await Game::BootWithLogin();
    if (!AudioManager::MusicStarted) AudioManager::StartMusic();
    if (Game::UserCarManager()->NumUserCars() == 0) co_await TutorialShortcuts::ClaimStarterCar();
    // Asked again because the claim above may have brought nothing, and the request below
    // dereferences the selected car.
    if (Game::UserCarManager()->NumUserCars() == 0) co_return GiveUp("The player got no car to race with.");

    const Shared<RaceEventPayload> payload = RaceEventPayload::ForRace(name);
    if (!payload) co_return GiveUp("There is no race called " + name);
    RaceController::SetRaceEventPayload(payload);
    const bool isLesson = payload->RaceEventType() == RaceEventType::FTUE;  // none of the backend's business
    // Only the first race teaches drifting. Who starts with another one would never be let out of a race.
    if (!isLesson && name != RaceShortcut::kFirstRace)
        Game::FTUEManager()->CompleteFTUEStep(FTUEStory::MainFTUE, FTUEStep::DriftingTutorial, nullptr, true);
    if (!isLesson) {
        const StartRaceRequest request{payload->RaceEvent()->ID,
                                       Game::UserCarManager()->SelectedUserCar()->userCarId, std::nullopt};
        const auto response = co_await Request(Api::DebugOpenRace, request);
        if (!response) co_return GiveUp("The backend refuses " + name);
        RaceMessages::ReceiveStartRaceResponse(*response);
    }
    co_await Renderer::FrameShown();
    Scenes::Load(payload->RaceEvent()->TrackSceneName());
}

}  // namespace

void RaceShortcut::Start(const std::string& race) {
    Node::Make("Race shortcut")->Add<RoutineHost>()->Start(EnterRace(race));
}

}  // namespace torvex::game
