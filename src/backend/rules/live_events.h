// The events of a week, by the design's calendar. They follow from the date alone, so nothing has to be stored for them.
#pragma once

#include "backend/tables.h"
#include "game/data/events/milestone_event.h"
#include "game/data/events/smash_event.h"

namespace torvex::game {
struct EndSmashRaceRequest;
}

namespace torvex::backend {

// Which runs of the events are asked for.
struct Runs {
    enum Kind : uint8_t { Now, Latest };  // Latest: the last run of each event, even if it is over
    Kind kind = Now;
    DateTime after = {};                                            // only what began then
    std::function<bool(game::CarClass, int32_t tier)> isOpen = {};  // only of these tiers; none for all

    Runs(Kind kind) : kind(kind) {}
};

// Those that run now; rungsDone: how far the player is in an event.
List<Shared<game::LadderEvent>> RunningLadders(const Tables& tables, DateTime now,
                                               const std::function<int32_t(const Guid& event)>& rungsDone,
                                               Runs runs = Runs::Now);
List<Shared<game::PvGEvent>> RunningPvGEvents(const Tables& tables, DateTime now, Runs runs = Runs::Now);
List<Shared<game::MilestoneEvent>> RunningMilestones(const Tables& tables, DateTime now,
                                                     Runs runs = Runs::Now);
List<Shared<game::SmashEvent>> RunningSmashEvents(const Tables& tables, DateTime now, Runs runs = Runs::Now);

// Why a smash run can't have been; empty when it can.
std::string WhyImpossible(const Tables& tables, const game::EndSmashRaceRequest& result,
                          const game::SmashEvent& event, double secondsSinceStart);

// Ids once followed from the hour of an event's start. The id that the event has now, by the time of an entry into it;
// none for any other id.
Guid PresentIdOf(const Tables& tables, const Guid& formerId, DateTime entered);

// Those that begin so soon, by what runs at a time.
template <class Event>
List<Shared<Event>> ComingEvents(DateTime now, Duration ahead, Runs runs,
                                 const std::function<List<Shared<Event>>(DateTime, Runs)>& runningAt) {
    constexpr int kSteps = 4;  // no event is shorter than a step
    const auto coming = List<Shared<Event>>::New();
    const Duration step(ahead.Ticks() / kSteps);
    DateTime from = now;
    for (int i = 0; i < kSteps; ++i) {
        runs.after = from;
        for (const Shared<Event>& event : runningAt(from + step, runs)) coming.Add(event);
        from = from + step;
    }
    return coming;
}

Shared<game::PvGConfig> PvGConfigOf(const Tables& tables);

}  // namespace torvex::backend
