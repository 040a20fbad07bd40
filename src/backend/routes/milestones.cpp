// Milestones: one recorded rival after the other, and a prize for each stage that is done.
#include "game/data/api/milestones.h"
#include "backend/adverts.h"
#include "backend/ghosts.h"
#include "backend/live_races.h"
#include "backend/player_club.h"
#include "backend/routes.h"

namespace torvex::backend {
namespace {

using namespace game;
using Event = Shared<MilestoneEvent>;
using Entry = Shared<MilestoneEventPlayerData>;

// Callers use the result without a null test, so they rely on Running to refuse an event that
// can't be played. EndRace and ClaimPrizes look their event up in other ways.
Event RunningEvent(Call& call, const Guid& id) { return Running(call, MilestonesOf(call), id); }

// A repeated request returns the stored entry unchanged: Enter isn't called again, and the car
// named in the second request is ignored.
Shared<MilestoneEventRegisterResponse> Register(Call& call, const EventRegisterRequest& request) {
    const auto response = Make<MilestoneEventRegisterResponse>();
    response->milestoneEvent = RunningEvent(call, request.eventId);
    response->milestoneEventPlayerData = call.Item<MilestoneEventPlayerData>(request.eventId);
    if (response->milestoneEventPlayerData) return response;  // asked twice, entered once
    response->milestoneEventPlayerData =
        Enter<MilestoneEventPlayerData>(call, *response->milestoneEvent, request.userCarId);
    call.SaveItem(request.eventId, *response->milestoneEventPlayerData);
    return response;
}

// ---------------------------------------------------------------- races

void CheckNextCar(Call& call, const Guid& eventId, const Guid& userCarId) {
    // Both callers do this before Open, so a car that is refused has not yet cost the player a
    // race.
    const Entry entry = EntryIn<MilestoneEventPlayerData>(call, eventId);
    CheckCar(call, LiveEventUtil::CurrentLevel(*RunningEvent(call, eventId), *entry), userCarId);
}

// What Open hands to its three callers, each of which copies it into its own kind of response. The
// entry is the one after payment.
struct Opened {
    Guid token;
    Entry entry;
    Shared<MilestoneEventGhostInfo> opponent;
};

// The one way into a milestone race, for a start, a retry and a rematch. It finds the current
// level, takes payment unless isPaid is set, saves the entry and stores an open race. It doesn't
// check the car; that is left to the callers.
Opened Open(Call& call, const Guid& eventId, const Guid& userCarId, bool isPaid) {
    const Event event = RunningEvent(call, eventId);
    const Entry entry = EntryIn<MilestoneEventPlayerData>(call, eventId);
    const Shared<MilestoneLevel> level = LiveEventUtil::CurrentLevel(*event, *entry);
    // There is no level left once the last stage is done. This must be tested before payment,
    // which reads the level.
    call.Require(level != nullptr, "This event has no more races");
    if (!isPaid) PayForRace(call, *level, *event, *entry);
    // Saved after PayForRace, which is given the entry, so that what it changes there is kept.
    call.SaveItem(eventId, *entry);

    // A snapshot of what the player is about to race. EndRace compares stage, level, ghost and car
    // with it, so a result counts only for the level and car the race was opened with.
    const auto race = Make<OpenEventRace>();
    race->eventId = eventId;
    race->userCarId = userCarId;
    race->ghostId = level->opponentGhost->ghostId;
    race->stage = entry->currentStage;
    race->level = entry->currentLevel;
    return {OpenRaceOfKind(call, RaceKind::Milestone, *race), entry, level->opponentGhost};
}

Shared<MilestoneEventStartRaceResponse> StartRace(Call& call, const MilestoneStartRaceRequest& request) {
    const Entry entry = EntryIn<MilestoneEventPlayerData>(call, request.eventId);
    // The game names the level it believes is next. If it still shows stage 0, level 2 while the
    // entry is at stage 1, level 0, the request is refused before anything is paid.
    call.Require(request.stage == entry->currentStage && request.level == entry->currentLevel,
                 "This level isn't your next one");
    CheckNextCar(call, request.eventId, request.userCarId);
    const Opened opened = Open(call, request.eventId, request.userCarId, false);
    const auto response = Make<MilestoneEventStartRaceResponse>();
    response->raceToken = opened.token;
    response->milestoneEventPlayerData = opened.entry;
    response->opponent = opened.opponent;
    // Read from the entry that Open has paid with, so this is the number left after this race was
    // charged.
    response->tickets = opened.entry->numTickets;
    response->fuel = call.FuelRecord();
    return response;
}

// The car comes from the open race that the token names, so it isn't checked again. A retry is
// charged like a new start.
Shared<MilestoneEventRetryRaceResponse> RetryRace(Call& call, const MilestoneRetryRequest& request) {
    const auto race = Read(FindOpen(call, RaceKind::Milestone, request.eventId, request.raceToken));
    const Opened opened = Open(call, request.eventId, race->userCarId, false);
    const auto response = Make<MilestoneEventRetryRaceResponse>();
    response->milestoneEventPlayerData = opened.entry;
    response->opponent = opened.opponent;
    response->ghostUrl = opened.opponent->ghostURL;
    response->raceToken = opened.token;
    response->fuel = call.FuelRecord();
    return response;
}

Shared<MilestoneAdRematchResponse> RematchForAd(Call& call, const EventCarRequest& request) {
    // EndRace leaves this record when a race is lost. It is found by kind alone, so its event has
    // to be compared with the request.
    const auto lost = Read(FindRaceOfKind(call, RaceKind::LostMilestone));
    call.Require(lost->eventId == request.eventId, "Only a lost race has a rematch");
    // Closed before the new race opens, so one loss gives one rematch.
    CloseRaceOfKind(call, RaceKind::LostMilestone);
    CheckNextCar(call, request.eventId, request.userCarId);
    // The advert stands in for the payment, hence true. Its count is kept under the key "Rematch",
    // the same one under which the shop data of a sync reports it.
    const Opened opened = Open(call, request.eventId, request.userCarId, true);
    const auto response = Make<MilestoneAdRematchResponse>();
    response->milestonePlayerData = opened.entry;
    response->milestoneOpponent = opened.opponent;
    response->raceToken = opened.token;
    response->fuel = call.FuelRecord();
    response->rewardedAd = WatchAd(call, "Rematch");
    return response;
}

// To the next level, the next stage, or the end.
void Advance(const MilestoneEvent& event, MilestoneEventPlayerData& entry) {
    // With three levels in a stage, a win on level 1 gives 2 and stops here. A win on level 2
    // gives 3, which is past the end, so the entry goes on to level 0 of the next stage.
    if (++entry.currentLevel < event.stages[entry.currentStage]->levels.Count()) return;
    entry.currentLevel = 0;
    // After the last of two stages currentStage becomes 2, equal to the count, and the entry is
    // finished. It then points one past the last stage, so stages must not be indexed with it, and
    // Advance must not be called again.
    entry.hasFinished = ++entry.currentStage == event.stages.Count();
}

// Matches the result with the open race, finishes that race, decides who won, moves the entry or
// records the loss, and pays last.
Shared<MilestoneEventEndRaceResponse> EndRace(Call& call, const MilestoneEndRaceRequest& result) {
    const StoredRace stored = FindOpen(call, RaceKind::Milestone, result.eventId, result.raceToken);
    const auto race = Read(stored);
    const Event event = EventOf(call, MilestonesOf(call), stored);
    const Entry entry = EntryIn<MilestoneEventPlayerData>(call, event->id);
    const Shared<MilestoneLevel> level = LiveEventUtil::CurrentLevel(*event, *entry);
    // The entry must still stand where it stood when the race was opened. A race opened for level
    // 1 is refused once another win has moved the entry to level 2. The level is null when the
    // entry has finished, so it is tested first.
    call.Require(level && race->stage == entry->currentStage && race->level == entry->currentLevel &&
                     result.opponentGhostId == race->ghostId && result.userCarId == race->userCarId,
                 "The result is of another race");
    FinishEventRace(call, RaceKind::Milestone, *level, race->userCarId, 1, result);

    // A win needs both: the level's own condition is met, and the player isn't slower than the
    // ghost.
    const bool isWon = IsWon(level->winConditionType, level->winConditionRequirement, result) &&
                       !IsSlowerThan(*level->opponentGhost, result);
    // A loss leaves the entry in place and stores the same race data as a lost race, which
    // RematchForAd looks for. The token isn't needed, since that search goes by kind.
    if (isWon)
        Advance(*event, *entry);
    else
        OpenRaceOfKind(call, RaceKind::LostMilestone, *race);
    call.SaveItem(event->id, *entry);
    StoreGhost(call, result, level->raceTrack.value_or(""));

    const auto response = Make<MilestoneEventEndRaceResponse>();
    // The level was fetched before Advance, so the reward is for the level just raced and not for
    // the next one.
    PayRace(call, MilestoneLevel::ToLiveEventRaceReward(level), result,
            {RaceKind::Milestone, event->id, race->userCarId, isWon})
        .PutInto(*response);
    response->milestoneEventPlayerData = entry;
    response->milestoneEvent = event;
    return response;
}

// ---------------------------------------------------------------- tickets and prizes

Shared<MilestoneEventRefillTicketsResponse> Refill(Call& call, const EventTransactionRequest& request) {
    const auto response = Make<MilestoneEventRefillTicketsResponse>();
    // The response and the local name share one object, so the refilled tickets show up in the
    // response without another copy.
    const Entry entry = response->milestoneEventPlayerData =
        EntryIn<MilestoneEventPlayerData>(call, request.eventId);
    RefillTickets(call, *RunningEvent(call, request.eventId), *entry);
    call.SaveItem(request.eventId, *entry);
    return response;
}

// For the stages that are done, once the player has finished or the event is over.
Shared<MilestoneEventClaimPrizesResponse> ClaimPrizes(Call& call, const EventTransactionRequest& request) {
    const Entry entry = EntryIn<MilestoneEventPlayerData>(call, request.eventId);
    // Searched without the running test, because prizes may also be claimed after the end. The
    // event can therefore be null, which the next line checks before using it.
    const Event event = WithId(MilestonesOf(call), request.eventId);
    call.Require(event && (entry->hasFinished || call.Now() > event->endDate), "The event still runs");

    const auto completed = Make<MilestoneEventCompletedPlayerData>();
    completed->vantorId = call.player.id;
    completed->eventId = event->id;
    completed->entryDateTime = entry->entryDateTime;
    completed->region = entry->region;
    completed->timePrizeClaimed = call.Now();
    // A finished entry stands one past the last stage: with three stages, 3 is brought back to
    // index 2.
    completed->highestStageIndex = std::min(entry->currentStage, event->stages.Count() - 1);
    const int32_t levels = event->stages[completed->highestStageIndex]->levels.Count();
    // Finished with four levels in the last stage gives 3. Otherwise it is the level before the
    // current one, so -1 means that no level of this stage has been won.
    completed->highestLevelIndex = (entry->hasFinished ? levels : entry->currentLevel) - 1;
    completed->rewards = List<Shared<LiveEventReward>>::New();
    Drawn drawn;
    // Only stages below the current one are done. An entry at stage 2, level 1 is paid for stages
    // 0 and 1 and gets nothing for the stage it is in. The bound by the count repeats the limit
    // above.
    for (int32_t stage = 0; stage < std::min(entry->currentStage, event->stages.Count()); ++stage)
        for (const Shared<LiveEventReward>& reward : event->stages[stage]->rewards) {
            // Rewards are collected first and given in one go below, while the record keeps each
            // of them singly.
            drawn.Add(*reward);
            completed->rewards.Add(reward);
        }

    const auto response = Make<MilestoneEventClaimPrizesResponse>();
    response->eventName = event->name;
    response->eventPrizes =
        call.GiveDrawn(drawn, CarReceivedSource::Event, "milestone event", response->refunds);
    std::tie(response->levelUpPrizes, response->levels) = call.GiveLevels(response->refunds);
    response->clubPlayerData = ClubPlayerDataOf(call);
    response->completedMilestoneEventPlayerData = completed;
    // The entry itself stays stored, marked as settled; only the event saved under the same id is
    // removed.
    entry->eventVersion = kSettled;
    call.SaveItem(event->id, *entry);
    call.RemoveItem<EventBase>(event->id);
    return response;
}

// ---------------------------------------------------------------- for developers

template <class Response>
Shared<Response> Moved(Call& call, const Event& event, const Entry& entry) {
    // The shared ending of both level changes below: save first, then answer with the entry and
    // event as they now are.
    call.SaveItem(event->id, *entry);
    const auto response = Make<Response>();
    response->milestoneEventPlayerData = entry;
    response->milestoneEvent = event;
    return response;
}

Shared<MilestoneEventDebugIncreaseLevelResponse> IncreaseLevel(Call& call, const EventRequest& request) {
    const Event event = RunningEvent(call, request.eventId);
    const Entry entry = EntryIn<MilestoneEventPlayerData>(call, request.eventId);
    // Moves just as a win would, but with no race and no reward. A finished entry is left alone,
    // because Advance would read a stage past the end.
    if (!entry->hasFinished) Advance(*event, *entry);
    return Moved<MilestoneEventDebugIncreaseLevelResponse>(call, event, entry);
}

Shared<MilestoneEventDebugDecreaseLevelResponse> DecreaseLevel(Call& call, const EventRequest& request) {
    const Event event = RunningEvent(call, request.eventId);
    const Entry entry = EntryIn<MilestoneEventPlayerData>(call, request.eventId);
    // A finished entry has level 0 and a stage equal to the count. With three stages, the last of
    // four levels, it steps back from 3/0 to 2/3, so it can't stay finished. At 0/0 nothing moves.
    entry->hasFinished = false;
    if (entry->currentLevel > 0)
        --entry->currentLevel;
    else if (entry->currentStage > 0)
        entry->currentLevel = event->stages[--entry->currentStage]->levels.Count() - 1;
    return Moved<MilestoneEventDebugDecreaseLevelResponse>(call, event, entry);
}

Shared<MilestoneEventRefillTicketsResponse> DebugRefill(Call& call, const EventRequest& request) {
    const auto response = Make<MilestoneEventRefillTicketsResponse>();
    const Entry entry = response->milestoneEventPlayerData =
        EntryIn<MilestoneEventPlayerData>(call, request.eventId);
    entry->numTickets = RunningEvent(call, request.eventId)->maxTickets;
    // Set along with the full count, so that time before the refill isn't counted towards further
    // tickets.
    entry->lastTicketRefresh = call.Now();
    call.SaveItem(request.eventId, *entry);
    return response;
}

// Without the entry, Register treats the player as new to the event and enters them again.
Shared<BaseResponse> Unregister(Call& call, const EventRequest& request) {
    call.RemoveItem<MilestoneEventPlayerData>(request.eventId);
    return Make<BaseResponse>();
}

}  // namespace

void AddMilestoneRoutes(Routes& routes) {
    routes.Add(Api::MilestoneRegister, &Register);
    routes.Add(Api::MilestoneStartRace, &StartRace);
    routes.Add(Api::MilestoneRetryRace, &RetryRace);
    routes.Add(Api::MilestoneRematchForAd, &RematchForAd);
    routes.Add(Api::MilestoneEndRace, &EndRace);
    routes.Add(Api::MilestoneRefillTickets, &Refill);
    routes.Add(Api::MilestoneClaimPrizes, &ClaimPrizes);
    routes.Add(Api::DebugMilestoneIncreaseLevel, &IncreaseLevel);
    routes.Add(Api::DebugMilestoneDecreaseLevel, &DecreaseLevel);
    routes.Add(Api::DebugMilestoneRefillTickets, &DebugRefill);
    routes.Add(Api::DebugMilestoneUnregister, &Unregister);
}

}  // namespace torvex::backend
