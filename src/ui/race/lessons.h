// A new player's display grows with what he has been taught.
#pragma once

#include "game/base/game.h"
#include "game/player/ftue_manager.h"
#include "game/race/race_controller.h"

namespace torvex::game {

inline bool HasCompleted(FTUEStep step) {
    return Game::Exists() && Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, step);
}

// Not the very first race, and none that a developer has started from its track.
inline bool IsRaceAfterTutorial() {
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    return payload && payload->RaceEventType() != RaceEventType::FTUE;
}

}  // namespace torvex::game
