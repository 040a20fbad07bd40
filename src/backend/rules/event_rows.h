// What the kinds of live events have in common: the columns of their sheets, and how a row becomes one of the week's
// events.
#pragma once

#include "backend/rules/live_events.h"
#include "backend/rules/schedule.h"
#include "core/json.h"
#include "game/data/api/endpoint.h"

namespace torvex::backend {

// ---------------------------------------------------------------- columns

// Smash events have fewer.
struct EventRow {
    std::string event, name, description;
    game::CarClass carClass = game::CarClass::Road;
    int32_t tier = 0;
    std::string slotIndex, entrycriteria;
    int32_t maxTickets = 0, ticketRegenerationTime = 0, ticketRefillGoldCost = 0, cashCost = 0, goldCost = 0,
            minPlayerLevel = 1, maxPlayerLevel = 0;
};
#define EVENT_KEYS                                                                                \
    MEMBER_KEYS(event, name, description, carClass, tier, slotIndex, entrycriteria, maxTickets,   \
                ticketRegenerationTime, ticketRefillGoldCost, cashCost, goldCost, minPlayerLevel, \
                maxPlayerLevel)

struct RaceColumns {
    std::string raceScene, raceTrack;
    int32_t lapCount = 0, ticketCost = 0, fuelCost = 0;
    Guid raceEventRewardId;
};
#define RACE_KEYS MEMBER_KEYS(raceScene, raceTrack, lapCount, ticketCost, fuelCost, raceEventRewardId)

template <class Race>
Shared<Race> RaceOf(const RaceColumns& row) {
    const auto race = Make<Race>();
    race->ticketCost = row.ticketCost;
    race->fuelCost = row.fuelCost;
    race->raceScene = row.raceScene;
    race->raceTrack = row.raceTrack;
    race->lapCount = row.lapCount;
    return race;
}

struct RewardColumns {
    game::RewardType rewardType = game::RewardType::Cash;
    std::string rewardId;
    int32_t rewardAmount = 0;
};
#define REWARD_KEYS MEMBER_KEYS(rewardType, rewardId, rewardAmount)

template <class Reward = game::LiveEventRaceReward>
Shared<Reward> WithReward(const RewardColumns& row, Shared<Reward> reward = Make<Reward>()) {
    reward->rewardType = row.rewardType;
    if (!row.rewardId.empty()) reward->rewardId = row.rewardId;
    reward->rewardAmount = row.rewardAmount;
    return reward;
}

// ---------------------------------------------------------------- the week

struct EventWindow : Window {
    DateTime registrationEnd;
};

struct WeekRow {
    REGISTERED_VALUE(WeekRow)
    static constexpr bool kMayBeEmpty = true;
    std::string eventType, events;  // the beginnings of their names, with | between them
    int32_t startDay = 1, startHour = 0, lengthHours = 0;  // day 1 is Monday
    int32_t registrationClosesHoursBeforeEnd = 0;

    bool Names(const std::string& event) const;
    // When its events run, if now is inside, or when they ran last.
    std::optional<EventWindow> WindowOf(DateTime now, const Runs& runs) const;
};

// Its hours and its logo.
void Schedule(game::EventBase& event, game::LiveEventType type, const std::string& name,
              const EventWindow& window);

// What the row says, and what is special in that week.
void FillEvent(game::EventBase& event, const Tables& tables, game::LiveEventType type, const EventRow& row,
               const EventWindow& window);
Shared<game::LiveEventEntryCriteria> EntryRuleOf(const Tables& tables, const EventRow& row,
                                                 const Window& window);

// An event for each row of a sheet that the week names for now. Each kind adds what only its sheet has.
template <class Event, class Row, class Adder>
List<Shared<Event>> RunningEvents(const Tables& tables, game::LiveEventType type, const std::string& sheet,
                                  DateTime now, const Runs& runs, Adder add) {
    const auto running = List<Shared<Event>>::New();
    const auto addRow = [&](const Row& row, const EventWindow& window) {
        const auto event = Make<Event>();
        try {
            if constexpr (std::is_base_of_v<EventRow, Row>) FillEvent(*event, tables, type, row, window);
            add(*event, row, window);
            running.Add(event);
        } catch (const JsonError&) {  // of a player's record
            throw;
        } catch (const Error& error) {
            ReportWrongCell(sheet + ", " + row.event + ": " + error.what());
        }
    };
    ReportWrongCellsOf([&] {  // of a whole sheet
        for (const WeekRow& week : tables.Rows<WeekRow>("EventWeek")) {
            const auto window = week.eventType == NameOf(type) ? week.WindowOf(now, runs) : std::nullopt;
            if (!window) continue;
            for (const Row& row : tables.Rows<Row>(sheet)) {
                if constexpr (std::is_base_of_v<EventRow, Row>)
                    if (runs.isOpen && !runs.isOpen(row.carClass, row.tier)) continue;
                if (week.Names(row.event)) addRow(row, *window);
            }
        }
    });
    return running;
}

}  // namespace torvex::backend
