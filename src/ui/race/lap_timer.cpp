/*
 * Names a lap in its row and shows dashes until Refresh brings a time other than the last.
 */
#include "ui/race/lap_timer.h"

#include "engine/uikit/localisation/texts.h"
#include "ui/race/hud.h"

namespace torvex::game {

DESCRIBE(LapTimer, Component) { FIELDS(m_lapLabel, m_lapTime); }

void LapTimer::Init(int lap) {
    m_currentLapTime = 0;
    SetText(m_lapLabel, LocaliseFormat(LocalisationKeys::LAP_COMPLETE, lap));
    SetText(m_lapTime, kNoTime);
}

void LapTimer::Refresh(float seconds) {
    // Init leaves 0 here, so a Refresh(0) right after it keeps the dashes.
    if (seconds == m_currentLapTime) return;
    m_currentLapTime = seconds;
    SetText(m_lapTime,
            HUD::BuildDurationString(m_lapTimeStringBuilder, Duration::FromSeconds(std::max(seconds, 0.0f))));
}

}  // namespace torvex::game
