/*
 * Moves the time of the next fetch and switches permission on and off. A successful sync starts a
 * full interval and grants permission; the splash screen's events withdraw it and give it back.
 */
#include "game/base/refresh_timer.h"

#include "core/events/game_event_codes.h"
#include "engine/devgui/gui.h"
#include "engine/uikit/screens/names.h"
#include "game/base/game.h"

namespace torvex::game {

void RefreshTimer::Subscribe() {
    const auto listen = [this](const EventCode& code, auto callback) {
        m_subscriptions.push_back(EventRouter::Global().Subscribe(EventHandler(callback), {code}));
    };
    // The callbacks hold this, so the timer must stay at its address once it has subscribed.
    listen(GameEventCode::Network_SyncSucceeded, [this] {
        Restart();
        m_isAllowed = true;
    });
    listen(VantorUIEventCode::ScreenWillTransitionIn, [this](const Value& screen) {
        if (Game::IsSplashScreenOverHub(screen)) m_isAllowed = false;
    });
    listen(VantorUIEventCode::ScreenHasTransitionedOut, [this](const Value& screen) {
        if (Game::IsSplashScreenOverHub(screen)) m_isAllowed = true;
    });
}

void RefreshTimer::FetchWhenAllowed() {
    const double left = SecondsLeft(), elapsed = m_interval - left;
    // With 900 and 30: asked 10 s after the last fetch, 890 are left and it comes in 20; asked
    // after 100 s, it comes now. With 30 or less left nothing moves, so repeated calls don't
    // postpone it.
    if (left > m_minimumGap) FetchIn(std::max(m_minimumGap - elapsed, 0.0));
}

void RefreshTimer::RenderDebugPanel(bool isFetching) {
    if (isFetching) return Gui::Label("Syncing in progress...");
    const double left = SecondsLeft();
    Gui::Label(Format("Next sync in {0}s", static_cast<int>(left)));
    if (left > 0 && Gui::Button("Sync When Allowed")) FetchIn(0);
    if (left == 0 && !m_isAllowed) Gui::Label("Syncing is currently paused...");
}

}  // namespace torvex::game
