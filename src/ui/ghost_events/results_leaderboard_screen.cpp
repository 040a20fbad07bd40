/*
 * Fills the leaderboard that follows a ghost race from three sources: the bool it is opened with,
 * the race payload held by RaceController and the standings held by the event manager.
 * RefreshContent looks these up in turn and stops at the first that is missing, leaving the later
 * widgets as they were. The result it stores in m_raceWon also tells OnWillTransitionOut which
 * sting to stop. The sample at the end prepares the same sources for an invented win before it
 * opens the screen.
 */
#include "ui/ghost_events/results_leaderboard_screen.h"

#include "game/audio/audio_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/race/race_controller.h"
#include "ui/ghost_events/leaderboard.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_logo.h"
#include "ui/live_events/event_samples.h"
#include "ui/main/destinations.h"

namespace torvex::game {

DESCRIBE(PvGEventResultsLeaderboardScreen, VantorScreenBase) {
    FIELDS(m_blurredImage, m_topBarTitle, m_topBarBackground, m_topBarLogo, m_leaderboard);
    OPERATIONS(OnNextClicked);
}

void PvGEventResultsLeaderboardScreen::RefreshContent(const Value& payload) {
    BlurredScreenBase::RefreshContent(payload);
    if (payload.IsNothing()) return;  // it is only being made
    const auto hasWon = Navigation::DataOf(payload).If<bool>();
    if (!hasWon)
        return Debug::LogError("PvGEventResultsLeaderboardScreen:RefreshContent expected to receive a bool.");
    // Stored before the event is looked up, so that the right sting is stopped on leaving even
    // when the returns below cut the refresh short.
    m_raceWon = *hasWon;

    const Ref<PVGEventManager> manager = Game::PVGEventManager();
    const Shared<RaceEventPayload>& race = RaceController::RaceEventPayload();
    // A race outside a tier event, or no race at all, gives a null event and ends the refresh
    // below.
    const Shared<PvGEvent> event =
        race && race->TierEvent() ? manager->PVGEventForTierEvent(race->TierEvent()) : nullptr;
    if (!event) return;
    SetText(m_topBarTitle, event->name.value_or(""));
    // An event without a colour leaves the background with the tint it already has.
    if (event->backImageColour) SetTint(m_topBarBackground, event->backImageColour->ToColor());
    if (m_topBarLogo) m_topBarLogo->Refresh(event);

    const auto entries = manager->LeaderboardForEvent(event);
    if (!m_leaderboard) return;
    if (!entries.Exists())
        return Debug::LogError("Unable to retrieve leaderboard for PVG event: {0}", event->id);
    // Without a ghost in the payload the outcome keeps its default values, and the leaderboard is
    // still filled.
    PvGRaceOutcome outcome;
    if (!race->PVGRaceOpponents.empty()) {
        // Just the first opponent counts. Its m_opponent must be set, as it is read without a
        // check.
        const PvGMatchmakeOpponent& ghost = *race->PVGRaceOpponents.front()->m_opponent;
        outcome = {ghost.vantorId,
                   ghost.playerTrophiesForWin,
                   ghost.playerTrophiesForLose,
                   ghost.opponentTrophiesForWin,
                   ghost.opponentTrophiesForLose,
                   m_raceWon};
    }
    m_leaderboard->Init(entries,
                        manager->RewardTrophyGroupForTrophies(event, Game::UserProfileManager()->Trophies()),
                        outcome);
}

// The result screen has left it playing.
void PvGEventResultsLeaderboardScreen::OnWillTransitionOut() {
    BlurredScreenBase::OnWillTransitionOut();
    if (m_raceWon)
        AudioManager::StopWinSting();
    else
        AudioManager::StopLoseSting();
}

void PvGEventResultsLeaderboardScreen::OnNextClicked() {
    // Without a race payload there is no event to return to, and the press does nothing.
    if (const Shared<RaceEventPayload>& race = RaceController::RaceEventPayload()) ReturnToEvent(*race);
}

namespace {

// After a race that was won against the player just ahead.
Routine ShowAfterRace() {
    const auto entry =
        SampleOfEvent(LiveEventType::PvG, true).If<Shared<LiveEventRacePopupData>>().value_or(nullptr);
    if (!entry) co_return;
    const auto event = entry->m_event.As<PvGEvent>();
    const Ref<PVGEventManager> manager = Game::PVGEventManager();
    co_await EnterSampleEvent(event);
    manager->NetworkRefreshLeaderboard(event);
    // The end of fetching doesn't mean success, so the standings are checked for existence
    // afterwards.
    co_await Until([=] { return !manager->IsFetchingLeaderboard(event); });
    const auto standings = manager->LeaderboardForEvent(event);
    if (!standings.Exists()) co_return;

    const auto rival = Make<PVGRaceOpponentData>();
    rival->m_opponent = Make<PvGMatchmakeOpponent>();
    // Indices start at 0, hence the 2: a player at position 5 gets index 3, the fourth entry.
    // Position 1 would give -1, which max raises to 0.
    rival->m_opponent->vantorId =
        standings[std::max(manager->PlayerDataForEvent(event)->position - 2, 0)]->vantorId;
    // The two amounts that a win needs: 14 trophies for the player, 4 taken from the rival. Those
    // for a defeat aren't filled in.
    rival->m_opponent->playerTrophiesForWin = 14;
    rival->m_opponent->opponentTrophiesForLose = -4;
    entry->m_raceEventPayload->PVGRaceOpponents = {rival};
    // This has to come before the change of screen, because RefreshContent reads the race from
    // RaceController and not from its own data.
    RaceController::SetRaceEventPayload(entry->m_raceEventPayload);
    Navigation::GoToScreen(ScreenNames::PvGEventResultsLeaderboardScreen, true);
}

const ScreenSample kSample({.name = ScreenNames::PvGEventResultsLeaderboardScreen,
                            .open = [] { Game::Get()->Start(ShowAfterRace()); }});

}  // namespace

}  // namespace torvex::game
