/*
 * Runs a countdown routine that redraws once a second and, when the end date passes, leaves the
 * ended text standing. Show replaces a running routine with a new one.
 */
#include "ui/clubs/season_timer.h"

#include "core/time_text.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(ClubSeasonTimer, Component) {
    FIELDS(m_seasonTimerText, m_seasonTimerBacking, m_seasonTimerBackingDefaultColour,
           m_seasonTimerBackingFinishingColour);
}

void ClubSeasonTimer::Show(const Shared<ClubSeason>& season, std::function<void()> onEnded) {
    // The old routine is stopped before anything else, so a second call, even with a null season,
    // leaves no earlier countdown writing to the label.
    StopUpdating();
    const bool hasBegun = season && Game::ServerUtcDateTime() >= season->startDate;
    GetNode()->SetActive(hasBegun);
    if (GetNode()->IsActive()) m_timerRoutine = Start(Update(season, std::move(onEnded)));
}

Routine ClubSeasonTimer::Update(Shared<ClubSeason> season, std::function<void()> onEnded) {
    // Stays false if the season is already over at the first check, so onEnded is skipped for a
    // season that had ended before it was shown.
    bool wasRunning = false;
    for (; Game::ServerUtcDateTime() < season->endDate; wasRunning = true) {
        const Duration left = season->endDate - Game::ServerUtcDateTime();
        SetTint(m_seasonTimerBacking,
                left < SingleDay ? m_seasonTimerBackingFinishingColour : m_seasonTimerBackingDefaultColour);
        SetText(m_seasonTimerText, FormatCountdown(left));
        co_await RealSeconds(1);
    }
    SetTint(m_seasonTimerBacking, m_seasonTimerBackingFinishingColour);
    SetText(m_seasonTimerText, Localise(LocalisationKeys::CLUB_SEASON_ENDED));
    if (wasRunning && onEnded) onEnded();
}

}  // namespace torvex::game
