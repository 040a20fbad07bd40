#include "ui/results/result_screen_base.h"

#include "game/audio/audio_manager.h"
#include "game/main/main.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"

namespace torvex::game {

using Splash = SplashScreenData;

DESCRIBE(ResultScreenBase, BlurredScreenBase) {}

void ResultScreenBase::RefreshContent(const Value& payload) {
    BlurredScreenBase::RefreshContent(payload);
    m_keepPlayingWinLossStingOnClose = m_isLeaving = false;
}

void ResultScreenBase::OnWillTransitionOut() {
    BlurredScreenBase::OnWillTransitionOut();
    if (m_keepPlayingWinLossStingOnClose) return;
    AudioManager::StopWinSting();
    AudioManager::StopLoseSting();
}

// TODO(live events): ladders and milestones too, for tickets, once their managers can start a race.
bool ResultScreenBase::CanBeRacedAgain(RaceEventType kind) {
    return kind == RaceEventType::Ladder || kind == RaceEventType::EasyMoney ||
           kind == RaceEventType::DoublePayout;
}

void ResultScreenBase::DoNextRace(const Shared<RaceEventPayload>& payload) {
    if (payload && !IsLeaving()) m_raceStart = Start(DelayedRaceStart(payload));
}

Routine ResultScreenBase::DelayedRaceStart(Shared<RaceEventPayload> payload) {
    const Shared<RaceEventPayload> finished = RaceController::RaceEventPayload();
    RaceController::SetRaceEventPayload(payload);
    const bool isSent = RaceController::NetworkRaceStart(payload);
    while (isSent && RaceController::WaitingForNetworkResponse) co_await NextFrame();
    if (isSent && RaceController::ReceivedNetworkResponse) co_return StartRace(payload);

    RaceController::SetRaceEventPayload(finished);
    OnRaceRefused();
}

void ResultScreenBase::StartRace(const Shared<RaceEventPayload>& payload) {
    m_isLeaving = true;
    Splash::GoToScene(payload->RaceEvent()->TrackSceneName(), Splash::RevealImageType::Daytime);
}

// TODO(super boost): after a tier's last boss, the offer of its super-boost race comes first.
// TODO(ghost races): after a ghost race, the leaderboard.
void ResultScreenBase::Quit() {
    if (std::exchange(m_isLeaving, true)) return;
    const Shared<RaceEventPayload>& race = RaceController::RaceEventPayload();
    if (!race ||
        (race->RaceEventType() != RaceEventType::Smash && race->RaceEventType() != RaceEventType::Milestone))
        return Main::GoToHub();

    const auto event = Make<RaceEventOpenPayload>(race->CarClass(), race->Tier(), race->RaceEventType(),
                                                  race->MapSlotIndex(), race->LiveEventId());
    Splash::Show(Make<Splash>(Splash::RevealType::FadeIn, Splash::RevealImageType::NightTime,
                              Splash::SceneToSwitchTo::Frontend, race->GetSourceScreen(), event));
}

}  // namespace torvex::game
