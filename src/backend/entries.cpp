#include "backend/entries.h"

#include "backend/rules/live_events.h"

namespace torvex::backend {

using namespace game;

List<Shared<LadderEvent>> LaddersOf(Call& call) {
    return RunningLadders(call.GetTables(), call.Now(), [&](const Guid& event) {
        const auto entry = call.Item<LadderEventPlayerData>(event);
        return entry ? entry->rung : 0;
    });
}

void AddEvents(Call& call, SyncEventsResponse& response) {
    const Tables& tables = call.GetTables();
    response.ladderPlayerData = call.Items<LadderEventPlayerData>();
    response.ladderEvents = LaddersOf(call);
    response.pvgPlayerData = call.Items<PvGEventPlayerData>();
    response.pvgEvents = RunningPvGEvents(tables, call.Now());
    response.milestonePlayerData = call.Items<MilestoneEventPlayerData>();
    response.milestoneEvents = RunningMilestones(tables, call.Now());
    response.smashEvents = RunningSmashEvents(tables, call.Now());
    response.smashPlayerData = call.Items<SmashEventPlayerData>();
    response.clubSeasonRewards = List<Shared<ClubSeasonReward>>::New();
    response.eventLinkedOfferHistory = List<Shared<EventLinkedOfferHistory>>::New();
}

}  // namespace torvex::backend
