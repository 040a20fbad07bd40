/*
 * Chooses the scene that the game opens with and cleans up between scenes. Main boots the game if
 * needed, then asks the tutorial's progress whether to load the hub or set up the tutorial race.
 * SceneSwap closes the UI, lets go of images and unused assets, and only then loads what the
 * splash screen names, so that two scenes' memory needn't be held at once.
 */
#include "game/main/main.h"

#include <malloc.h>

#include "engine/object/scene.h"
#include "engine/uikit/widgets/screen_images.h"
#include "game/audio/audio_manager.h"
#include "game/base/game.h"
#include "game/cars/current_race.h"
#include "game/player/ftue_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/scenery/reflection_cubemap.h"

namespace torvex::game {

DESCRIBE(Main, Component) {}
DESCRIBE(SceneSwap, Component) {}

// ---------------------------------------------------------------- the first scene

void Main::OnCreate() {
    LogProgress("Main - OnCreate.");
    Start(Initialise());
}

// Nothing has been loaded yet, so there is no need for the swap scene.
Routine Main::Initialise() {
    // When this scene is entered again in the same run, Game already exists and the choice below
    // follows at once.
    if (!Game::Exists()) co_await Game::BootWithLogin();

    // Any later step of the story counts too. Without known progress the answer is false, which
    // leads to the tutorial.
    const bool knowsTheFixer =
        Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::FixerIntroduction);
    if (knowsTheFixer) AudioManager::StartMusic();
    // Only the second branch has a side effect: it makes the tutorial race the current one.
    const std::string scene =
        knowsTheFixer ? SplashScreenData::FrontendSceneName() : InitialiseTutorialRaceEventPayload();
    // The name is empty when the payload has no race event; the error is logged by then, and this
    // scene stays.
    if (!scene.empty()) Scenes::Load(scene);
}

Shared<RaceEventPayload> Main::SetTutorialRaceEventPayload() {
    constexpr int32_t kTier = 1, kPerformancePoints = 100;
    const auto payload = Make<RaceEventPayload>(CarClass::Road, kTier, RaceEventType::FTUE,
                                                kPerformancePoints, RaceEventOpenContext::WorldMap, false);
    CurrentRace::SetRaceEventPayload(payload);
    return payload;
}

std::string Main::GetSceneName(const Shared<RaceEventPayload>& payload) {
    if (payload && payload->RaceEvent()) return payload->RaceEvent()->TrackSceneName();
    Debug::LogError("Main:GetSceneName - raceEvent is null");
    return "";
}

// ---------------------------------------------------------------- between scenes

Routine SceneSwap::Swap() {
    constexpr double kBreather = 0.1;  // seconds
    // The last scene may have been left while paused, and its time scale of 0 would carry over.
    Game::PauseGame(false);
    co_await RealSeconds(kBreather);

    for (const VantorUIEventCode code :
         {VantorUIEventCode::DestroyAllPopups, VantorUIEventCode::DestroyAllOverlays,
          VantorUIEventCode::DestroyAllScreensWithoutPrewarm}) {
        LogProgress("SceneSwap - " + NameOf(code) + ".");
        EventRouter::Route(code);
    }
    if (ScreenImages::Exists()) ScreenImages::Get()->ClearAllCachedEntries(false);
    ReflectionCubemaps::Free();
    co_await RealSeconds(kBreather);

    LogProgress("SceneSwap - Unloading unused assets.");
    // Comes after the UI, the cached images and the cubemaps are gone, since what they still hold
    // would not count as unused.
    Resources::UnloadUnused();
    malloc_trim(0);  // freed memory would stay with the program, a quarter of all that it holds

    const Shared<SplashScreenData> splash = SplashScreenData::Current();
    if (!splash || splash->m_sceneToFollow.empty()) {
        Debug::LogError("SceneSwap: the loading screen is gone or names no scene. The first scene leads on.");
        // Without a target the game would be stuck in the empty scene, so it goes back to the
        // first one, where Main chooses again.
        co_return SplashScreenData::GoToScene("Start", SplashScreenData::RevealImageType::NightTime);
    }
    LogProgress("SceneSwap - LoadScene " + splash->m_sceneToFollow);
    Scenes::LoadInBackground(splash->m_sceneToFollow);
}

}  // namespace torvex::game
