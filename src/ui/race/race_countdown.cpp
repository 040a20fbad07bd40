/*
 * Each frame compares the seconds left before the start with those last seen, and on a change
 * plays a sound and swaps the picture.
 */
#include "ui/race/race_countdown.h"

#include "engine/uikit/screens/screen_base.h"
#include "game/race/race_controller.h"

namespace torvex::game {

DESCRIBE(RaceCountdown, Component) { FIELDS(m_number, m_animator); }

void RaceCountdown::OnUpdate() {
    const Ref<RaceController>& race = RaceController::Get();
    if (!race) return;  // the player has left before the start
    const int left = race->RaceWaitingForRaceStart ? race->RaceStartCountdown : 0;
    const int before = std::exchange(m_shown, left);
    // Above three m_shown still follows, so the first picture comes at 3. It starts at 0, so a
    // race already running gets no go.
    if (left == before || left > 3) return;
    PlaySound(left == 0 ? SoundClipNames::RaceGo : SoundClipNames::ThreeTwoOne);
    Show(left == 0 ? "countdown_go" : "countdown_" + std::to_string(left));
}

void RaceCountdown::Show(const std::string& picture) {
    if (m_number) m_number->SetSprite(picture);
    if (m_animator) m_animator->Play("Shown");
}

}  // namespace torvex::game
