// The ways on that the screens after a race share: straight into another race, or out to the hub.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/player/race_event_payload.h"

namespace torvex::game {

class ResultScreenBase : public BlurredScreenBase {
    REGISTERED(ResultScreenBase)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionOut() override;

protected:
    static bool CanBeRacedAgain(RaceEventType kind);
    // For a race that has passed its checks. When the backend refuses, the screen stays.
    void DoNextRace(const Shared<RaceEventPayload>& payload);
    void StartRace(const Shared<RaceEventPayload>& payload);  // the backend has let it start
    void Quit();                                              // to what follows that kind of race
    void GoToHub();                                           // by way of the delivery when a car was won
    // The request's overlay goes before the splash covers the buttons, and a second tap would pay twice.
    bool IsLeaving() const { return m_isLeaving || m_raceStart.IsRunning(); }
    virtual void OnRaceRefused() {}

    bool m_keepPlayingWinLossStingOnClose = false;  // the next screen takes it over

private:
    static bool LeadsToSuperBoost(const RaceEventPayload& race, bool isWon);
    void GoOnWithSting(ScreenNames screen, bool isWon);
    Routine DelayedRaceStart(Shared<RaceEventPayload> payload);

    RoutineHandle m_raceStart;
    bool m_isLeaving = false;
};

}  // namespace torvex::game
