#include "backend/rules/live_events.h"

#include "backend/rules/live_criteria.h"
#include "core/crypto.h"
#include "game/data/races/race_database.h"

namespace torvex::backend {
namespace {

using namespace game;

struct WeekRow {
    REGISTERED_VALUE(WeekRow)
    std::string eventType, events;  // the beginnings of their names, with | between them
    int32_t startDay = 1, startHour = 0, lengthHours = 0;  // day 1 is Monday
    int32_t registrationClosesHoursBeforeEnd = 0;
};
// What the sheets of all kinds have.
struct EventRow {
    std::string event, name, description;
    CarClass carClass = CarClass::Road;
    int32_t tier = 0;
    std::string slotIndex, entrycriteria;
    int32_t maxTickets = 0, ticketRegenerationTime = 0, ticketRefillGoldCost = 0, cashCost = 0, goldCost = 0,
            minPlayerLevel = 1, maxPlayerLevel = 0;
};
#define EVENT_KEYS                                                                                       \
    KEYS("event", event, "name", name, "description", description, "carClass", carClass, "tier", tier,   \
         "slotIndex", slotIndex, "entrycriteria", entrycriteria, "maxTickets", maxTickets,               \
         "ticketRegenerationTime", ticketRegenerationTime, "ticketRefillGoldCost", ticketRefillGoldCost, \
         "cashCost", cashCost, "goldCost", goldCost, "minPlayerLevel", minPlayerLevel, "maxPlayerLevel", \
         maxPlayerLevel)

struct PvGRow : EventRow {
    REGISTERED_VALUE(PvGRow)
    int32_t bucketSize = 0, goldRetry = 0;
    std::string raceScene, raceTrack;
    int32_t lapCount = 0, ticketCost = 0, fuelCost = 0;
};
struct BandRow {
    REGISTERED_VALUE(BandRow)
    int32_t requiredTrophies = 0;
};
struct MilestoneRow : EventRow {
    REGISTERED_VALUE(MilestoneRow)
    int32_t goldRetry = 0;
};
struct MilestoneLevelRow {
    REGISTERED_VALUE(MilestoneLevelRow)
    std::string event;
    int32_t stage = 0;  // from 1; the rows are in their order
    std::string raceScene, raceTrack;
    int32_t lapCount = 0, ticketCost = 0, fuelCost = 0;
};
struct LadderRow : EventRow {
    REGISTERED_VALUE(LadderRow)
    int32_t totalRungs = 0;
    EventForegroundImageType frontImageType = EventForegroundImageType::Null;
    std::string frontImageValue;
};
struct RungRow {
    REGISTERED_VALUE(RungRow)
    std::string event;
    int32_t rung = 0;  // from 1
    int32_t minStars = 1;  // of the player's car
    RaceEventWinConditionType winConditionType = RaceEventWinConditionType::Position;
    int32_t winConditionRequirement = 0, ticketCost = 0, fuelCost = 0;
    std::string raceScene, raceTrack;
    int32_t lapCount = 0;
    float opponentsMinUpgradeProgression = 0, opponentsMaxUpgradeProgression = 0;
    int32_t opponentsStartIndex = 0, seed = 0;
    Guid car1, car2, car3, car4, car5;
    std::string look1, look2, look3, look4, look5;
    float pp1 = 0, pp2 = 0, pp3 = 0, pp4 = 0, pp5 = 0;
    int32_t place1 = 0, place2 = 0, place3 = 0, place4 = 0, place5 = 0;
    RewardType rewardType = RewardType::Cash;
    std::string rewardId;
    int32_t rewardAmount = 0;
    std::string lootCrateId;
    int32_t lootCrateWinProbability = 0;
    Guid raceEventRewardId;
};

}  // namespace

DESCRIBE_VALUE(WeekRow) {
    KEYS("eventType", eventType, "events", events, "startDay", startDay, "startHour", startHour,
         "lengthHours", lengthHours, "registrationClosesHoursBeforeEnd", registrationClosesHoursBeforeEnd);
}
DESCRIBE_VALUE(PvGRow) {
    EVENT_KEYS;
    KEYS("bucketSize", bucketSize, "goldRetry", goldRetry, "raceScene", raceScene, "raceTrack", raceTrack,
         "lapCount", lapCount, "ticketCost", ticketCost, "fuelCost", fuelCost);
}
DESCRIBE_VALUE(BandRow) { KEYS("requiredTrophies", requiredTrophies); }
DESCRIBE_VALUE(MilestoneRow) {
    EVENT_KEYS;
    KEYS("goldRetry", goldRetry);
}
DESCRIBE_VALUE(MilestoneLevelRow) {
    KEYS("event", event, "stage", stage, "raceScene", raceScene, "raceTrack", raceTrack, "lapCount", lapCount,
         "ticketCost", ticketCost, "fuelCost", fuelCost);
}
DESCRIBE_VALUE(LadderRow) {
    EVENT_KEYS;
    KEYS("totalRungs", totalRungs, "frontImageType", frontImageType, "frontImageValue", frontImageValue);
}
DESCRIBE_VALUE(RungRow) {
    KEYS("event", event, "rung", rung, "minStars", minStars, "winConditionType", winConditionType,
         "winConditionRequirement", winConditionRequirement, "ticketCost", ticketCost, "fuelCost", fuelCost,
         "raceScene", raceScene, "raceTrack", raceTrack, "lapCount", lapCount,
         "opponentsMinUpgradeProgression", opponentsMinUpgradeProgression, "opponentsMaxUpgradeProgression",
         opponentsMaxUpgradeProgression, "opponentsStartIndex", opponentsStartIndex, "seed", seed);
    KEYS("opponent1carId", car1, "opponent2carId", car2, "opponent3carId", car3, "opponent4carId", car4,
         "opponent5carId", car5, "opponent1variant", look1, "opponent2variant", look2, "opponent3variant",
         look3, "opponent4variant", look4, "opponent5variant", look5);
    KEYS("opponent1pp", pp1, "opponent2pp", pp2, "opponent3pp", pp3, "opponent4pp", pp4, "opponent5pp", pp5,
         "opponent1position", place1, "opponent2position", place2, "opponent3position", place3,
         "opponent4position", place4, "opponent5position", place5);
    KEYS("rewardType", rewardType, "rewardId", rewardId, "rewardAmount", rewardAmount, "lootCrateId",
         lootCrateId, "lootCrateWinProbability", lootCrateWinProbability, "raceEventRewardId",
         raceEventRewardId);
}

namespace {

constexpr int64_t kDay = 86'400 * Duration::kTicksPerSecond;
Duration Hours(int32_t hours) { return Duration::FromSeconds(hours * 3600.0); }

struct Window {
    DateTime start, end, registrationEnd;
};

// When the row's events run, if now is inside.
std::optional<Window> WindowOf(const WeekRow& row, DateTime now) {
    // The first day of the calendar was a Monday.
    const int64_t day = now.Ticks() / kDay;
    const DateTime monday((day - day % 7) * kDay, DateTime::Kind::Utc);
    for (const int weeksAgo : {0, 1}) {
        const DateTime start = monday + Hours((row.startDay - 1 - 7 * weeksAgo) * 24 + row.startHour),
                       end = start + Hours(row.lengthHours);
        if (start <= now && now < end)
            return Window{start, end, end - Hours(row.registrationClosesHoursBeforeEnd)};
    }
    return std::nullopt;
}

bool Names(const std::string& list, const std::string& event) {
    for (size_t from = 0; from <= list.size();) {
        const size_t to = std::min(list.find('|', from), list.size());
        if (event.starts_with(list.substr(from, to - from))) return true;
        from = to + 1;
    }
    return false;
}

// One id for each event and each time that it runs.
Guid IdOf(const std::string& event, DateTime start) {
    const std::string hash = ToHex(Sha256(event + start.ToIso()));
    return Guid::Parse(hash.substr(0, 32)).value_or(Guid());
}

template <class Event>
Shared<Event> EventOf(const Tables& tables, LiveEventType type, const EventRow& row, const Window& window) {
    const auto event = Make<Event>();
    event->id = IdOf(row.event, window.start);
    event->startDate = event->registrationStartDateTime = window.start;
    event->endDate = window.end;
    event->registrationEndDateTime = window.registrationEnd;
    event->name = row.name;
    event->description = row.description;
    event->eventType = type;
    event->carClass = row.carClass;
    event->tier = row.tier;
    event->slotIndex = Parse<MapSlotIndex>(row.slotIndex);
    event->entryCriteria = CriteriaNamed(tables, row.entrycriteria);
    event->maxTickets = row.maxTickets;
    event->ticketRegenerationTime = row.ticketRegenerationTime;
    event->ticketRefillGoldCost = row.ticketRefillGoldCost;
    event->cashCost = row.cashCost;
    event->goldCost = row.goldCost;
    event->minPlayerLevel = row.minPlayerLevel;
    event->maxPlayerLevel = row.maxPlayerLevel;
    return event;
}

template <class Race, class Row>
Shared<Race> RaceOf(const Row& row) {
    const auto race = Make<Race>();
    race->ticketCost = row.ticketCost;
    race->fuelCost = row.fuelCost;
    race->raceScene = row.raceScene;
    race->raceTrack = row.raceTrack;
    race->lapCount = row.lapCount;
    return race;
}

// The rows of a sheet that the week names for now, each made into its event.
template <class Event, class Row, class Maker>
List<Shared<Event>> Running(const Tables& tables, LiveEventType type, const char* sheet, DateTime now,
                            Maker make) {
    const auto running = List<Shared<Event>>::New();
    for (const WeekRow& week : tables.Rows<WeekRow>("EventWeek")) {
        const auto window = week.eventType == NameOf(type) ? WindowOf(week, now) : std::nullopt;
        if (!window) continue;
        for (const Row& row : tables.Rows<Row>(sheet))
            if (Names(week.events, row.event)) running.Add(make(row, *window));
    }
    return running;
}

Shared<CarRequirement> RequirementOf(const RungRow& row) {
    const auto requirement = Make<CarRequirement>();
    requirement->rungIndex = row.rung - 1;
    requirement->restrictionType = LiveEventEntryCriteriaType::MinStars;
    requirement->restrictionValue = std::to_string(row.minStars);
    return requirement;
}

Shared<LadderRung> RungOf(const RungRow& row) {
    const auto rung = RaceOf<LadderRung>(row);
    rung->entryCriteria = CriteriaOfStars(row.minStars);
    rung->winConditionType = row.winConditionType;
    rung->winConditionRequirement = row.winConditionRequirement;
    rung->opponentsMinUpgradeProgression = row.opponentsMinUpgradeProgression;
    rung->opponentsMaxUpgradeProgression = row.opponentsMaxUpgradeProgression;
    rung->opponentsStartIndex = row.opponentsStartIndex;
    rung->seed = row.seed;
    rung->opponents = List<Shared<LadderOpponent>>::New();
    const auto add = [&](const Guid& car, const std::string& look, float pp, int32_t place) {
        if (!car.IsValid()) return;
        const auto opponent = Make<LadderOpponent>();
        opponent->carId = car;
        opponent->variant = look;
        opponent->pp = pp;
        opponent->position = place;
        rung->opponents.Add(opponent);
    };
    add(row.car1, row.look1, row.pp1, row.place1);
    add(row.car2, row.look2, row.pp2, row.place2);
    add(row.car3, row.look3, row.pp3, row.place3);
    add(row.car4, row.look4, row.pp4, row.place4);
    add(row.car5, row.look5, row.pp5, row.place5);
    return rung;
}

Shared<LiveEventRaceReward> RewardOf(const RungRow& row) {
    const auto reward = Make<LiveEventRaceReward>();
    reward->rewardType = row.rewardType;
    reward->rewardId = row.rewardId;
    reward->rewardAmount = row.rewardAmount;
    reward->lootCrateId = Guid::Parse(row.lootCrateId);
    reward->lootCrateWinProbability = row.lootCrateWinProbability;
    reward->raceEventRewardId = row.raceEventRewardId;
    return reward;
}

Shared<LadderEvent> LadderOf(const Tables& tables, const LadderRow& row, const Window& window,
                             const std::function<int32_t(const Guid&)>& rungsDone) {
    const auto ladder = EventOf<LadderEvent>(tables, LiveEventType::Ladder, row, window);
    ladder->totalRungs = row.totalRungs;
    ladder->frontImageType = row.frontImageType;
    ladder->frontImageValue = row.frontImageValue;
    ladder->rewards = List<Shared<LiveEventRaceReward>>::New();
    ladder->carRequirements = List<Shared<CarRequirement>>::New();
    const int32_t next = rungsDone(ladder->id) + 1;
    int32_t stars = 0;
    for (const RungRow& rung : tables.Rows<RungRow>("LadderRungs")) {
        if (rung.event != row.event) continue;
        ladder->rewards.Add(RewardOf(rung));
        if (std::exchange(stars, rung.minStars) != rung.minStars)
            ladder->carRequirements.Add(RequirementOf(rung));
        if (rung.rung == next) ladder->currentRung = RungOf(rung);
    }
    return ladder;
}

}  // namespace

List<Shared<LadderEvent>> RunningLadders(const Tables& tables, DateTime now,
                                         const std::function<int32_t(const Guid&)>& rungsDone) {
    return Running<LadderEvent, LadderRow>(
        tables, LiveEventType::Ladder, "LadderEvents", now,
        [&](const LadderRow& row, const Window& window) { return LadderOf(tables, row, window, rungsDone); });
}

List<Shared<PvGEvent>> RunningPvGEvents(const Tables& tables, DateTime now) {
    const auto make = [&](const PvGRow& row, const Window& window) {
        const auto event = EventOf<PvGEvent>(tables, LiveEventType::PvG, row, window);
        event->bucketSize = row.bucketSize;
        event->goldRetry = row.goldRetry;
        event->challenge = RaceOf<PvGChallenge>(row);
        return event;
    };
    return Running<PvGEvent, PvGRow>(tables, LiveEventType::PvG, "PvGEvents", now, make);
}

List<Shared<MilestoneEvent>> RunningMilestones(const Tables& tables, DateTime now) {
    const auto make = [&](const MilestoneRow& row, const Window& window) {
        const auto event = EventOf<MilestoneEvent>(tables, LiveEventType::Milestone, row, window);
        event->goldRetry = row.goldRetry;
        event->stages = List<Shared<MilestoneStage>>::New();
        for (const MilestoneLevelRow& level : tables.Rows<MilestoneLevelRow>("MilestoneLevels")) {
            if (level.event != row.event) continue;
            if (level.stage > event->stages.Count()) {
                event->stages.Add(Make<MilestoneStage>());
                event->stages.Last()->levels = List<Shared<MilestoneLevel>>::New();
            }
            event->stages.Last()->levels.Add(RaceOf<MilestoneLevel>(level));
        }
        return event;
    };
    return Running<MilestoneEvent, MilestoneRow>(tables, LiveEventType::Milestone, "MilestoneEvents", now,
                                                 make);
}

Shared<PvGConfig> PvGConfigOf(const Tables& tables) {
    const auto number = [&](const char* key) {
        return static_cast<int32_t>(tables.Number("PvGConfig", key));
    };
    const auto config = Make<PvGConfig>();
    config->easyOpponentWinTrophies = number("easyOpponentWinTrophies");
    config->mediumOpponentWinTrophies = number("mediumOpponentWinTrophies");
    config->hardOpponentWinTrophies = number("hardOpponentWinTrophies");
    config->easyOpponentLoseTrophies = number("easyOpponentLoseTrophies");
    config->mediumOpponentLoseTrophies = number("mediumOpponentLoseTrophies");
    config->hardOpponentLoseTrophies = number("hardOpponentLoseTrophies");
    config->maxLoseTrophiesPerEvent = number("maxLoseTrophiesPerEvent");
    config->minLeaderboardScore = number("minLeaderboardScore");
    config->bands = List<Shared<PvGTrophyBand>>::New();
    for (const BandRow& row : tables.Rows<BandRow>("PvGTrophyBands")) {
        config->bands.Add(Make<PvGTrophyBand>());
        config->bands.Last()->requiredTrophies = row.requiredTrophies;
    }
    return config;
}

}  // namespace torvex::backend
