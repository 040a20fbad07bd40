// What the maps and the event hub do alike when the player comes back to them: events that are over pay their prizes,
// and cars that were won are delivered.
#pragma once

#include "game/live_events/race_event_manager.h"

namespace torvex::game {

// One event at a time: the popup with its prizes has closed before the next one's turn. After a failure, none is tried
// again during this visit.
class FinishedEvents {
public:
    void BeginVisit() { *this = {}; }
    bool ClaimNext();  // false when there is none, or no way to claim it

private:
    Ref<IRaceEventManager> m_asked;
    bool m_mayGoOn = true;
};

// False for a race whose event has ended while the player was away.
bool CanStillBeOpened(const RaceEventPayload& race);

void RevealPendingPrizeCars();

// Opens the popup for PVE_CompletedLadder, PVG_ClaimedPrizes or Milestone_Completed. One screen at a time listens.
void ShowFinishedEvent(GameEventCode code, const Value& payload);

}  // namespace torvex::game
