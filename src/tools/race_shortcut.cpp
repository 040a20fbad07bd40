#include "tools/race_shortcut.h"

#include "engine/object/scene.h"
#include "game/audio/audio_manager.h"
#include "game/main/ftue_manager.h"
#include "game/main/game.h"
#include "game/main/main.h"
#include "game/player/user_car_manager.h"
#include "game/race/race_controller.h"
#include "tools/player_pages/tutorial_shortcuts.h"

namespace torvex::game {
namespace {

constexpr double kPatience = 10;  // seconds until the backend is asked again; the tank may have to fill up

Routine EnterRace(std::string name) {
    if (!Game::Exists()) co_await Main::Boot();
    if (!AudioManager::MusicStarted) AudioManager::StartMusic();
    while (Game::UserCarManager()->NumUserCars() == 0) {
        co_await TutorialShortcuts::ClaimStarterCar();
        if (Game::UserCarManager()->NumUserCars() == 0) co_await RealSeconds(kPatience);
    }

    const Shared<RaceEventPayload> payload = RaceEventPayload::ForRace(name);
    if (!payload) throw Error("there is no race called " + name);
    RaceController::SetRaceEventPayload(payload);
    const bool isLesson = payload->RaceEventType() == RaceEventType::FTUE;  // none of the backend's business
    // Only the first race teaches drifting. Who starts with another one would never be let out of a race.
    if (!isLesson && name != RaceShortcut::kFirstRace)
        Game::FTUEManager()->CompleteFTUEStep(FTUEStory::MainFTUE, FTUEStep::DriftingTutorial, nullptr, true);
    while (!isLesson && !payload->NetworkRaceToken.IsValid()) {
        RaceController::NetworkRaceStart(payload);
        co_await Until([] { return !RaceController::WaitingForNetworkResponse; });
        if (!payload->NetworkRaceToken.IsValid()) co_await RealSeconds(kPatience);
    }
    Scenes::Load(payload->RaceEvent()->TrackSceneName());
}

}  // namespace

void RaceShortcut::Start(const std::string& race) {
    Node::Make("Race shortcut")->Add<RoutineHost>()->Start(EnterRace(race));
}

}  // namespace torvex::game
