/*
 * Boots the game without a server login when none exists yet, then waits a frame before it counts
 * as initialised.
 */
#include "game/tracks/track.h"

#include "game/main/game.h"

namespace torvex::game {

DESCRIBE(Track, Component) {}

Routine Track::Initialise() {
    if (!Game::Exists()) {
        Game::StartBoot(BootModeType::NoServerLogin);
        co_await Until([] { return Game::BootStage() == BootStageType::Done; });
        Game::SetupCustomisationsData();
    }
    co_await NextFrame();
    m_initialised = true;
}

}  // namespace torvex::game
