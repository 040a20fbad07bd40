/*
 * Boots the game if none exists yet, and marks the track initialised only after that is done and a
 * further frame has passed.
 */
#include "game/race/track.h"

#include "game/base/game.h"

namespace torvex::game {

DESCRIBE(Track, Component) {}

Routine Track::BootGame() {
    if (Game::Exists()) co_return;
    Game::StartBoot(BootModeType::NoServerLogin);
    co_await Until([] { return Game::BootStage() == BootStageType::Done; });
    Game::SetupCustomisationsData();
}

Routine Track::Initialise() {
    co_await BootGame();
    co_await NextFrame();
    m_initialised = true;
}

}  // namespace torvex::game
