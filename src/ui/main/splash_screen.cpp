/*
 * Covers the change from one scene to another. RefreshContent takes the data from the payload and
 * starts Reveal, which fades in, syncs if asked, clears the old UI and loads the next scene. The
 * sync must succeed before anything is torn down.
 */
#include "ui/main/splash_screen.h"

#include "core/easing.h"
#include "engine/object/scene.h"
#include "game/main/game.h"

namespace torvex::game {

DESCRIBE(SplashScreen, VantorScreenBase) { FIELDS(m_fadeGroup); }

void SplashScreen::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    const auto list = payload.If<List<Value>>();
    // The data is the second entry of the list; a shorter list or another type gives null and the
    // error below.
    m_data = list && list->Count() > 1 ? (*list)[1].If<Shared<Data>>().value_or(nullptr) : nullptr;
    if (!m_data)
        return Debug::LogError("SplashScreen:RefreshContent expected to receive a SplashScreen:Data object.");
    Start("Reveal", Reveal());
}

// Once nobody sees the old scene any more, the new one takes its place. The first screen there ends this one.
Routine SplashScreen::Reveal() {
    // Copied before the first wait, so new data arriving meanwhile doesn't change the destination.
    const std::string scene = m_data->m_sceneToFollow;
    if (m_fadeGroup && m_data->m_reveal == Data::RevealType::FadeIn) {
        m_fadeGroup->SetAlpha(0);
        co_await NextFrame();
        // Unscaled time keeps the fade moving while the game is paused.
        for (float t = 0; t < kFadeGroupFadeInTime; t += Clock::UnscaledStep()) {
            m_fadeGroup->SetAlpha(Ease(Easing::SineIn, t / kFadeGroupFadeInTime));
            co_await NextFrame();
        }
    }
    // The loop ends just short of full opacity, and other reveal types skip it, so the value is
    // set here.
    if (m_fadeGroup) m_fadeGroup->SetAlpha(1);
    if (m_data->m_requestSync) co_await SyncUntilItWorks();
    // Without a scene the splash stays up and the existing screens are left alone.
    if (scene.empty()) co_return;

    Game::PauseGame(false);
    for (const VantorUIEventCode code :
         {VantorUIEventCode::DestroyAllPopups, VantorUIEventCode::DestroyAllOverlays,
          VantorUIEventCode::DestroyAllScreensWithoutPrewarm})
        EventRouter::Route(code);
    if (!co_await Scenes::LoadInBackground(scene)) Debug::LogError("There is no scene {0} to go to", scene);
}

// Tries without limit, pausing only after a failure: two failed tries add ten seconds to the time
// the syncs take.
Routine SplashScreen::SyncUntilItWorks() {
    constexpr double kPatience = 5;  // seconds between two tries
    while (true) {
        Game::RetrySync();
        co_await Until([] { return !Game::SyncRequested(); });
        if (Game::SyncSucceeded()) co_return;
        co_await RealSeconds(kPatience);
    }
}

}  // namespace torvex::game
