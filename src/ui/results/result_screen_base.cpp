/*
 * Decides where the player goes after a race: into another race, to a follow-up screen, back to
 * the event or to the hub. Quit() picks the way from the finished race that RaceController holds,
 * so that payload has to be still the right one when it is called. The exits share one flag, and
 * the first to set it wins. A new race goes through a routine that asks for permission first and
 * puts the finished race back if it is refused.
 */
#include "ui/results/result_screen_base.h"

#include "game/audio/audio_manager.h"
#include "game/entry/race_start.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"
#include "ui/main/destinations.h"

namespace torvex::game {

using Splash = SplashScreenData;

DESCRIBE(ResultScreenBase, BlurredScreenBase) {}

void ResultScreenBase::RefreshContent(const Value& payload) {
    BlurredScreenBase::RefreshContent(payload);
    // An m_isLeaving left standing from an earlier exit would make GoToHub() and GoOnWithSting()
    // do nothing.
    m_keepPlayingWinLossStingOnClose = m_isLeaving = false;
}

void ResultScreenBase::OnWillTransitionOut() {
    BlurredScreenBase::OnWillTransitionOut();
    if (m_keepPlayingWinLossStingOnClose) return;
    AudioManager::StopWinSting();
    AudioManager::StopLoseSting();
}

bool ResultScreenBase::CanBeRacedAgain(RaceEventType kind) {
    return kind == RaceEventType::Ladder || kind == RaceEventType::EasyMoney ||
           kind == RaceEventType::DoublePayout || RaceEventTypeExtensions::IsLiveLadderEvent(kind) ||
           RaceEventTypeExtensions::IsMilestoneEvent(kind);
}

void ResultScreenBase::DoNextRace(const Shared<RaceEventPayload>& payload) {
    if (payload && !IsLeaving()) m_raceStart = Start(DelayedRaceStart(payload));
}

Routine ResultScreenBase::DelayedRaceStart(Shared<RaceEventPayload> payload) {
    const Shared<RaceEventPayload> finished = RaceController::RaceEventPayload();
    // Set before the question is asked; the finished race is kept aside because Quit() needs it
    // again after a refusal.
    RaceController::SetRaceEventPayload(payload);
    const Answer<bool> isAllowed;
    co_await AskForRaceStart(payload, isAllowed);
    if (isAllowed.Get()) co_return StartRace(payload);
    RaceController::SetRaceEventPayload(finished);
    OnRaceRefused();
}

void ResultScreenBase::StartRace(const Shared<RaceEventPayload>& payload) {
    m_isLeaving = true;
    if (RaceEventTypeExtensions::IsMilestoneEvent(payload->RaceEventType())) {
        const Ref<MilestoneEventManager> milestones = Game::MilestoneEventManager();
        const Shared<MilestoneEvent> event = milestones->GetMilestoneEvent(payload->TierEvent());
        // The payload's own event id stands in when the manager finds no event for this tier.
        return milestones->StartRace(event ? event->id : payload->LiveEventId(), payload);
    }
    Splash::GoToScene(payload->RaceEvent()->TrackSceneName(), Splash::RevealImageType::Daytime);
}

void ResultScreenBase::GoToHub() {
    // The exchange returns the old value, so a second call finds true and does nothing.
    if (!std::exchange(m_isLeaving, true)) SplashScreenData::GoToHub();
}

// The last boss of a tier asks for one more race, whoever has won. Who has won that one as well is done.
bool ResultScreenBase::LeadsToSuperBoost(const RaceEventPayload& race, bool isWon) {
    // A lost boost race leads back to the super boost screen for another try, while a won one
    // falls through to the ordinary ways out.
    if (race.IsAttemptingSuperBoostBossRace()) return !isWon;
    return race.RaceEventType() == RaceEventType::Boss && race.TierEvent() &&
           race.TierEvent()->RaceEvents.Count() >= 2 && race.SuperBoostBossRaceAvailable();
}

void ResultScreenBase::Quit() {
    const Shared<RaceEventPayload>& race = RaceController::RaceEventPayload();
    if (!race) return GoToHub();
    const RaceEventType kind = race->RaceEventType();
    const bool isWon = RaceController::Exists() && RaceController::Get()->RaceWon;
    // Asked before the kind of race is looked at, since a boss race would otherwise end at
    // GoToHub() below.
    if (LeadsToSuperBoost(*race, isWon)) return GoOnWithSting(ScreenNames::SuperBoostScreen, isWon);
    if (RaceEventTypeExtensions::IsPvGEvent(kind))
        return GoOnWithSting(ScreenNames::PvGEventResultsLeaderboardScreen, isWon);
    if (kind != RaceEventType::Smash && kind != RaceEventType::Milestone) return GoToHub();
    if (!std::exchange(m_isLeaving, true)) ReturnToEvent(*race);
}

void ResultScreenBase::GoOnWithSting(ScreenNames screen, bool isWon) {
    if (std::exchange(m_isLeaving, true)) return;
    // Has to be set before the screen changes, because OnWillTransitionOut() reads it to decide
    // whether the sting is stopped.
    m_keepPlayingWinLossStingOnClose = true;
    Navigation::GoToScreen(screen, isWon);
}

}  // namespace torvex::game
