/*
 * Carries the steps that live events of different kinds share, from entry to payout. PayEntry
 * takes the price of joining, CheckCar and PayForRace belong before a start, and FinishEventRace
 * and then PayRace after the end. A race under way holds an OpenEventRace as JSON in its data,
 * which Read turns back into a record and FindOpen compares with the event and token it is given.
 * Refusals leave through call.Require, so the code behind one can count on what was asked.
 */
#include "backend/live_races.h"

#include "core/format.h"

namespace torvex::backend {

using namespace game;

DESCRIBE(OpenEventRace, Record) { MEMBER_KEYS(eventId, userCarId, opponents, ghostId, stage, level, device); }

Shared<OpenEventRace> Read(const StoredRace& race) { return ParseJson<OpenEventRace>(race.data); }

StoredRace FindOpen(Call& call, RaceKind kind, const Guid& eventId, const Guid& token) {
    const StoredRace stored = FindRaceOfKind(call, kind);
    // FindRaceOfKind has refused already when no race is open. The token is compared first, so the
    // JSON is parsed only when it fits.
    if (stored.token != token || Read(stored)->eventId != eventId) RefuseRaceThatIsOver();
    return stored;
}

// ---------------------------------------------------------------- entering

namespace {

void RequireCar(Call& call, const Shared<LiveEventEntryCriteria>& criteria, const Guid& userCarId,
                const char* refusal) {
    const Shared<UserCar> car = call.OwnedCar(userCarId);
    const auto rules = LiveEventUtil::GenerateRaceEventEntryCriteria(criteria, "Server");
    // Criteria that yield no rules admit any car. The rules are given the player's whole
    // collection besides the car and its model.
    call.Require(!rules || rules->Check(car, *CarModel(car->carId), call.Items<UserCar>()), refusal);
}

bool TakesEntries(const EventBase& event, DateTime now) {
    return event.registrationStartDateTime <= now && now <= event.registrationEndDateTime;
}

bool IsForLevel(const EventBase& event, int64_t level) {
    return event.minPlayerLevel <= level && level <= event.maxPlayerLevel;
}

}  // namespace

bool HasCarFor(Call& call, const Shared<LiveEventEntryCriteria>& criteria) {
    const auto rules = LiveEventUtil::GenerateRaceEventEntryCriteria(criteria, "Server");
    const auto cars = call.Items<UserCar>();
    return std::ranges::any_of(cars, [&](const Shared<UserCar>& car) {
        const Shared<CarData> model = CarDatabase::GetByGUID(car->carId);
        // A car whose model the database doesn't know is passed over, even when there are no
        // rules.
        return model && (!rules || rules->Check(car, *model, cars));
    });
}

bool CanEnter(Call& call, const EventBase& event) {
    return TakesEntries(event, call.Now()) && IsForLevel(event, call.player.level) &&
           call.Item<UserTier>(TierId(event.carClass, event.tier)) && HasCarFor(call, event.entryCriteria);
}

void PayEntry(Call& call, const EventBase& event, const Guid& userCarId) {
    call.Require(TakesEntries(event, call.Now()), "Entries are closed");
    call.Require(IsForLevel(event, call.player.level),
                 Format("This event is for levels {0} to {1}", event.minPlayerLevel, event.maxPlayerLevel));
    RequireCar(call, event.entryCriteria, userCarId, "This event doesn't admit the car");
    // One price is taken at most: with a gold cost of 20 and a cash cost of 5000, just the 20 gold
    // are paid. When neither is above zero, entry is free.
    if (event.goldCost > 0)
        call.Pay(Currency::Gold, event.goldCost, "event entry");
    else if (event.cashCost > 0)
        call.Pay(Currency::Cash, event.cashCost, "event entry");
}

// ---------------------------------------------------------------- a race

void CheckCar(Call& call, const Shared<LiveEventRace>& race, const Guid& userCarId) {
    call.Require(race != nullptr, "This event has no more races");
    RequireCar(call, race->entryCriteria, userCarId, "This race doesn't admit the car");
    RequireAtHand(call, *call.OwnedCar(userCarId));
}

void PayForRace(Call& call, const LiveEventRace& race, const EventBase& event, EventPlayerDataBase& entry) {
    call.Require(LiveEventUtil::SpendTickets(event, entry, race.ticketCost, call.Now()),
                 "Not enough tickets");
    call.SpendFuel(race.fuelCost);
}

void RefillTickets(Call& call, const EventBase& event, EventPlayerDataBase& entry) {
    call.Require(!event.disableTicketRefill, "This event sells no tickets");
    call.Require(LiveEventUtil::NumTicketsForEvent(event, entry, call.Now()) < event.maxTickets,
                 "You have all tickets");
    // The full price is due whether one ticket or all are missing, since the count is set to the
    // maximum and not raised by a number bought.
    call.Pay(Currency::Gold, event.ticketRefillGoldCost, "event tickets");
    entry.numTickets = event.maxTickets;
    entry.lastTicketRefresh = call.Now();
}

void FinishEventRace(Call& call, RaceKind kind, const LiveEventRace& race, const Guid& userCarId,
                     int32_t opponents, const RaceResult& result) {
    RaceLimits limits(call.GetTables(), race.raceTrack.value_or(""), race.lapCount, opponents);
    // SetOwnCar looks up the open race for its start and puts the car into the limits, so it must
    // run before FinishRace, which closes the race and judges by those limits.
    SetOwnCar(call, kind, userCarId, result, limits);
    FinishRace(call, kind, result, limits);
}

RacePay PayRace(Call& call, const Shared<LiveEventRaceReward>& record, const RaceResult& result,
                const FinishedRace& race) {
    const Shared<RaceEventReward> reward = LiveEventUtil::CreateRaceEventReward(record, "event race");
    // A missing reward is the content's mistake and not the player's, so it is an error instead of
    // a refusal, thrown before the win counts towards a goal.
    if (!reward) throw ContentError("a race of a live event names no reward");
    if (race.isWon) call.Happened(GoalTypeEnum::WinRace);
    return PayRace(call, *reward, result, race);
}

}  // namespace torvex::backend
