// Rules of live events that the game and the backend must work out alike.
#pragma once

#include "game/data/events/milestone_event.h"

namespace torvex::game {

struct LiveEventUtil {
    // Those that are stored, and those that have grown since.
    static int32_t NumTicketsForEvent(const EventBase& event, const EventPlayerDataBase& entry, DateTime now);
    // Zero while none is growing. It runs on where regeneration is switched off: who shows it looks at that.
    static Duration TimeUntilNextTicketRegeneration(const Shared<EventBase>& event,
                                                    const Shared<EventPlayerDataBase>& entry, DateTime now);
    // False, and nothing changes, when they are too few. Time left over counts towards the next one.
    static bool SpendTickets(const EventBase& event, EventPlayerDataBase& entry, int32_t cost, DateTime now);

    // The one to race next; none behind the last.
    static Shared<MilestoneLevel> CurrentLevel(const MilestoneEvent& event,
                                               const MilestoneEventPlayerData& entry);
};

}  // namespace torvex::game
