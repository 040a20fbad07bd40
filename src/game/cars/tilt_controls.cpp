#include "game/cars/tilt_controls.h"

#include "game/main/ftue_manager.h"
#include "game/main/game.h"
#include "game/race/race_controller.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

constexpr const char *kEnabledKey = "TiltControlsEnabled", *kSensitivityKey = "TiltControlsTurnSensitivity";

}  // namespace

bool TiltControls::IsAvailable() {
    if (!HasGyroscope) return false;
    if (RaceController::Exists() && RaceController::Get()->IsTestRace) return true;
    return Game::Exists() &&
           Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::DriftingTutorial);
}

void TiltControls::SetTiltControlsEnabled(bool isOn) {
    TiltControlsEnabled = isOn;
    VantorPlayerPrefs::SetBool(kEnabledKey, isOn);
    EventRouter::Route(isOn ? GameEventCode::TiltControls_On : GameEventCode::TiltControls_Off);
}

int TiltControls::TurnSensitivity() {
    return std::clamp(VantorPlayerPrefs::GetInt(kSensitivityKey, 3), 1, kNumSensitivityLevels);
}
void TiltControls::SetTurnSensitivity(int level) { VantorPlayerPrefs::SetInt(kSensitivityKey, level); }

}  // namespace torvex::game
