// One visit to the world map: how far it has come, and what the map still owes the player.
#pragma once

#include "game/player/race_event_payload.h"
#include "ui/live_events/finished_events.h"

namespace torvex::game {

struct MapVisit {
    enum class Stage {
        Arriving,
        Open,        // signs change, and the map shows what is new
        BossSpeaks,  // before the race that the player has started
        Leaving
    };
    Stage stage = Stage::Arriving;

    Shared<RaceEventOpenPayload> raceToOpen;  // as soon as the map is idle; new signs wait until then
    bool hasHeldBackSigns = false;            // that have waited for it
    bool comesFromEventHub = false;           // new live events wait until that race's popup has closed
    FinishedEvents finishedEvents;
    bool mayTutorialSpeak = true;
    bool hasBanner = false;
};

}  // namespace torvex::game
