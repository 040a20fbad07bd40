// One visit to the world map: how far it has come, and what the map still owes the player.
#pragma once

#include "game/player/race_event_payload.h"
#include "game/player/race_lessons.h"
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

    // Opened once the map is idle; new signs wait until then.
    Shared<RaceEventOpenPayload> m_raceEventOpenPayload;
    bool hasHeldBackSigns = false;  // that have waited for it
    // The player comes from the event hub: new live events wait until that race's popup has closed.
    bool m_delayLiveEventNodeUnlock = false;
    FinishedEvents finishedEvents;
    const RaceLesson* lesson = nullptr;  // that its signs show
    bool m_showFTUEBossPopup = true;     // the tutorial may still speak; it does so once
    bool m_allowBanners = false;
};

}  // namespace torvex::game
