#include "game/data/events/live_event_util.h"

namespace torvex::game {
namespace {

// That a ticket takes to grow; 0 for never.
int64_t TicksPerTicket(const EventBase& event) {
    if (event.disableTicketRegen) return 0;
    return std::max(event.ticketRegenerationTime, 0) * (Duration::kTicksPerSecond / 1000);
}

}  // namespace

int32_t LiveEventUtil::NumTicketsForEvent(const EventBase& event, const EventPlayerDataBase& entry,
                                          DateTime now) {
    const int64_t period = TicksPerTicket(event);
    if (period == 0) return entry.numTickets;
    const int64_t grown = std::max<int64_t>((now - entry.lastTicketRefresh).Ticks() / period, 0);
    return static_cast<int32_t>(
        std::max<int64_t>(std::min<int64_t>(entry.numTickets + grown, event.maxTickets), 0));
}

Duration LiveEventUtil::TimeUntilNextTicketRegeneration(const Shared<EventBase>& event,
                                                        const Shared<EventPlayerDataBase>& entry,
                                                        DateTime now) {
    if (!event || !entry) return {};
    const int64_t period = int64_t{event->ticketRegenerationTime} * (Duration::kTicksPerSecond / 1000);
    if (period <= 0 || entry->lastTicketRefresh > now ||
        NumTicketsForEvent(*event, *entry, now) >= event->maxTickets)
        return {};
    return Duration(period - (now - entry->lastTicketRefresh).Ticks() % period);
}

bool LiveEventUtil::SpendTickets(const EventBase& event, EventPlayerDataBase& entry, int32_t cost,
                                 DateTime now) {
    const int32_t held = NumTicketsForEvent(event, entry, now);
    if (held < cost) return false;
    entry.lastTicketRefresh =
        held >= event.maxTickets
            ? now
            : entry.lastTicketRefresh + Duration((held - entry.numTickets) * TicksPerTicket(event));
    entry.numTickets = held - cost;
    return true;
}

Shared<MilestoneLevel> LiveEventUtil::CurrentLevel(const MilestoneEvent& event,
                                                   const MilestoneEventPlayerData& entry) {
    if (entry.currentStage < 0 || entry.currentStage >= event.stages.Count()) return nullptr;
    const Shared<MilestoneStage>& stage = event.stages[entry.currentStage];
    if (!stage || entry.currentLevel < 0 || entry.currentLevel >= stage->levels.Count()) return nullptr;
    return stage->levels[entry.currentLevel];
}

}  // namespace torvex::game
