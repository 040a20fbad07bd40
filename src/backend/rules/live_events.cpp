#include "backend/rules/live_events.h"

#include "backend/rules/live_criteria.h"
#include "backend/rules/schedule.h"
#include "backend/rules/simulated_players.h"
#include "core/time_text.h"
#include "game/data/api/endpoint.h"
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

// What is special about an event in one week of every eight. Empty cells leave it as it is.
struct SpecialRow {
    REGISTERED_VALUE(SpecialRow)
    int32_t week = 0;   // from 1
    std::string event;  // the beginning of its name
    std::string name, description, entrycriteria;
    int32_t maxTickets = 0, cashCost = 0, minPlayerLevel = 0, maxPlayerLevel = 0;
    EventNodeAnimationType animationType = EventNodeAnimationType::None;
    bool focusOnMap = false, disableTicketRegen = false, disableTicketRefill = false;
};

struct RewardColumns {
    RewardType rewardType = RewardType::Cash;
    std::string rewardId;
    int32_t rewardAmount = 0;
};
#define REWARD_KEYS MEMBER_KEYS(rewardType, rewardId, rewardAmount)

struct PvGRow : EventRow, RewardColumns {
    REGISTERED_VALUE(PvGRow)
    int32_t bucketSize = 0, goldRetry = 0;
    int32_t highestBand = 0;  // of PvGTrophyBands; a higher one gets no more here
    std::string raceScene, raceTrack;
    int32_t lapCount = 0, ticketCost = 0, fuelCost = 0;
    Guid raceEventRewardId;
};
struct PvGPrizeRow : RewardColumns {
    REGISTERED_VALUE(PvGPrizeRow)
    int32_t band = 0, firstplace = 0, numPeopleInTier = 0;  // 0 people: all the places left
};
struct SmashRow {
    REGISTERED_VALUE(SmashRow)
    std::string event;
    std::string ownScene;  // in place of the track's; most events have none
    std::vector<int32_t> prizePoints;
    std::vector<Guid> prizes;
};
struct StageRewardRow : RewardColumns {
    REGISTERED_VALUE(StageRewardRow)
    std::string event;
    int32_t stage = 0;
};
struct BandRow {
    REGISTERED_VALUE(BandRow)
    int32_t requiredTrophies = 0;
};
struct MilestoneRow : EventRow {
    REGISTERED_VALUE(MilestoneRow)
    int32_t goldRetry = 0;
};
struct MilestoneLevelRow : RewardColumns {
    REGISTERED_VALUE(MilestoneLevelRow)
    std::string event;
    int32_t stage = 0;  // from 1; the rows are in their order
    std::string raceScene, raceTrack;
    int32_t lapCount = 0, ticketCost = 0, fuelCost = 0;
    RaceEventWinConditionType winConditionType = RaceEventWinConditionType::Position;
    int32_t winConditionRequirement = 1, ghostPercentile = 0, carPP = 0;
    std::string lootCrateId;
    int32_t lootCrateWinProbability = 0;
    Guid raceEventRewardId;
};
struct LadderRow : EventRow {
    REGISTERED_VALUE(LadderRow)
    int32_t totalRungs = 0;
    EventForegroundImageType frontImageType = EventForegroundImageType::Null;
    std::string frontImageValue;
    bool isSpecialEvent = false, focusOnMap = false;
};
struct RungRow : RewardColumns {
    REGISTERED_VALUE(RungRow)
    std::string event;
    int32_t rung = 0;      // from 1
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
    std::string lootCrateId;
    int32_t lootCrateWinProbability = 0;
    Guid raceEventRewardId;
};

}  // namespace

DESCRIBE_VALUE(WeekRow) {
    KEYS("eventType", eventType, "events", events, "startDay", startDay, "startHour", startHour,
         "lengthHours", lengthHours, "registrationClosesHoursBeforeEnd", registrationClosesHoursBeforeEnd);
}
DESCRIBE_VALUE(SpecialRow) {
    MEMBER_KEYS(week, event, name, description, entrycriteria, maxTickets, cashCost, minPlayerLevel,
                maxPlayerLevel, animationType);
    MEMBER_KEYS(focusOnMap, disableTicketRegen, disableTicketRefill);
}
DESCRIBE_VALUE(PvGRow) {
    EVENT_KEYS;
    KEYS("bucketSize", bucketSize, "goldRetry", goldRetry, "highestBand", highestBand, "raceScene", raceScene,
         "raceTrack", raceTrack, "lapCount", lapCount, "ticketCost", ticketCost, "fuelCost", fuelCost,
         "raceEventRewardId", raceEventRewardId);
    REWARD_KEYS;
}
DESCRIBE_VALUE(PvGPrizeRow) {
    MEMBER_KEYS(band, firstplace, numPeopleInTier);
    REWARD_KEYS;
}
DESCRIBE_VALUE(SmashRow) { MEMBER_KEYS(event, ownScene, prizePoints, prizes); }
DESCRIBE_VALUE(StageRewardRow) {
    MEMBER_KEYS(event, stage);
    REWARD_KEYS;
}
DESCRIBE_VALUE(BandRow) { KEYS("requiredTrophies", requiredTrophies); }
DESCRIBE_VALUE(MilestoneRow) {
    EVENT_KEYS;
    KEYS("goldRetry", goldRetry);
}
DESCRIBE_VALUE(MilestoneLevelRow) {
    KEYS("event", event, "stage", stage, "raceScene", raceScene, "raceTrack", raceTrack, "lapCount", lapCount,
         "ticketCost", ticketCost, "fuelCost", fuelCost);
    MEMBER_KEYS(winConditionType, winConditionRequirement, ghostPercentile, carPP, lootCrateId,
                lootCrateWinProbability, raceEventRewardId);
    REWARD_KEYS;
}
DESCRIBE_VALUE(LadderRow) {
    EVENT_KEYS;
    KEYS("totalRungs", totalRungs, "frontImageType", frontImageType, "frontImageValue", frontImageValue);
    MEMBER_KEYS(isSpecialEvent, focusOnMap);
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

struct EventWindow : Window {
    DateTime registrationEnd;
};

// When the row's events run, if now is inside, or when they ran last.
std::optional<EventWindow> WindowOf(const WeekRow& row, DateTime now, const Runs& runs) {
    const Window window = LatestWeeklyRun(row.startDay, row.startHour, row.lengthHours, now);
    if ((runs.kind == Runs::Now && now >= window.end) || window.start <= runs.after) return std::nullopt;
    return EventWindow{window, window.end.AddSeconds(row.registrationClosesHoursBeforeEnd * -3600.0)};
}

bool Names(const std::string& list, const std::string& event) {
    for (size_t from = 0; from <= list.size();) {
        const size_t to = std::min(list.find('|', from), list.size());
        if (event.starts_with(list.substr(from, to - from))) return true;
        from = to + 1;
    }
    return false;
}

// What its logo is made of: a plate in the colour of its kind, and a symbol on it.
void Dress(EventBase& event) {
    struct Look {
        LiveEventType type;
        const char* symbol;
        Colour colour;
    };
    static const Look kLooks[] = {{LiveEventType::Ladder, "Event_middle_01", {1, 0.353f, 0.212f}},
                                  {LiveEventType::PvG, "Event_middle_03", {0.2f, 0.647f, 1}},
                                  {LiveEventType::Milestone, "Event_middle_04", {0.094f, 0.78f, 0.6f}},
                                  {LiveEventType::Smash, "Event_middle_05", {0.76f, 0.29f, 1}}};
    for (const Look& look : kLooks) {
        if (look.type != event.eventType) continue;
        event.backImage = "Event_backing_01";
        event.middleImage = look.symbol;
        event.backImageColour = Make<ColorDto>(look.colour);
    }
}

// In the event hub it has a view of where it takes place, and what it is for.
void DressForHub(EventBase& event) {
    const bool isRoad = event.carClass == CarClass::Road;
    event.eventHubBackImage = isRoad ? Format("EventHub_Road_Tier_0{0}", event.tier)
                                     : Format("EventHub_Class_{0}", NameOf(event.carClass));
    event.eventHubFrontImageType =
        isRoad ? EventForegroundImageType::Tier : EventForegroundImageType::CarClass;
    event.eventHubFrontImageValue =
        std::to_string(isRoad ? event.tier : static_cast<int32_t>(event.carClass));
}

// The same when its hours change.
Guid IdOfRun(const std::string& name, const Window& window) {
    return IdOf(name, RepeatingWindow(7, window.start).start);
}

void Schedule(EventBase& event, LiveEventType type, const std::string& name, const EventWindow& window) {
    event.id = IdOfRun(name, window);
    event.eventType = type;
    event.startDate = event.registrationStartDateTime = window.start;
    event.endDate = window.end;
    event.registrationEndDateTime = window.registrationEnd;
    Dress(event);
    DressForHub(event);
}

const SpecialRow* SpecialOf(const Tables& tables, const std::string& event, const Window& window) {
    constexpr int kWeeks = 8;
    const int64_t days = RepeatingWindow(7, window.start).start.Ticks() / SingleDay.Ticks();
    const int64_t week = days / 7 % kWeeks + 1;
    for (const SpecialRow& row : tables.Rows<SpecialRow>("EventSpecials"))
        if (row.week == week && event.starts_with(row.event)) return &row;
    return nullptr;
}

Shared<LiveEventEntryCriteria> EntryRuleOf(const Tables& tables, const EventRow& row, const Window& window) {
    const SpecialRow* special = SpecialOf(tables, row.event, window);
    if (!special || special->entrycriteria.empty()) return CriteriaNamed(tables, row.entrycriteria);
    const auto rule = CriteriaNamed(tables, special->entrycriteria);
    AdmitOnlyTierAndClass(*rule, row.tier, row.carClass);
    return rule;
}

void AddSpecials(const SpecialRow& special, EventBase& event) {
    const auto take = [](auto& value, const auto& given) {
        if (given != std::decay_t<decltype(given)>()) value = given;
    };
    take(event.name, special.name);
    take(event.description, special.description);
    take(event.maxTickets, special.maxTickets);
    take(event.cashCost, special.cashCost);
    take(event.minPlayerLevel, special.minPlayerLevel);
    take(event.maxPlayerLevel, special.maxPlayerLevel);
    take(event.animationType, special.animationType);
    event.focusOnMap |= special.focusOnMap;
    event.disableTicketRegen = special.disableTicketRegen;
    event.disableTicketRefill = special.disableTicketRefill;
}

template <class Event>
Shared<Event> EventOf(const Tables& tables, LiveEventType type, const EventRow& row,
                      const EventWindow& window) {
    const auto event = Make<Event>();
    event->name = row.name;
    event->description = row.description;
    event->carClass = row.carClass;
    event->tier = row.tier;
    event->slotIndex = Parse<MapSlotIndex>(row.slotIndex);
    event->animationType = EventNodeAnimationType::AnimatedBackground;
    event->entryCriteria = EntryRuleOf(tables, row, window);
    event->maxTickets = row.maxTickets;
    event->ticketRegenerationTime = row.ticketRegenerationTime;
    event->ticketRefillGoldCost = row.ticketRefillGoldCost;
    event->cashCost = row.cashCost;
    event->goldCost = row.goldCost;
    event->minPlayerLevel = row.minPlayerLevel;
    event->maxPlayerLevel = row.maxPlayerLevel;
    event->scheduleNotifications = true;
    if (const SpecialRow* special = SpecialOf(tables, row.event, window)) AddSpecials(*special, *event);
    Schedule(*event, type, row.event, window);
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
                            const Runs& runs, Maker make) {
    const auto running = List<Shared<Event>>::New();
    for (const WeekRow& week : tables.Rows<WeekRow>("EventWeek")) {
        const auto window = week.eventType == NameOf(type) ? WindowOf(week, now, runs) : std::nullopt;
        if (!window) continue;
        for (const Row& row : tables.Rows<Row>(sheet)) {
            if constexpr (std::is_base_of_v<EventRow, Row>)
                if (runs.isOpen && !runs.isOpen(row.carClass, row.tier)) continue;
            if (Names(week.events, row.event)) running.Add(make(row, *window));
        }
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

Shared<LadderRung> RungOf(const Shared<LiveEventEntryCriteria>& entryRule, const RungRow& row) {
    const auto rung = RaceOf<LadderRung>(row);
    rung->entryCriteria = entryRule;
    if (row.minStars > 1) AdmitOnlyStars(*entryRule, row.minStars);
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

template <class Reward = LiveEventRaceReward>
Shared<Reward> WithReward(const RewardColumns& row, Shared<Reward> reward = Make<Reward>()) {
    reward->rewardType = row.rewardType;
    if (!row.rewardId.empty()) reward->rewardId = row.rewardId;
    reward->rewardAmount = row.rewardAmount;
    return reward;
}

Shared<LiveEventRaceReward> RewardOf(const RungRow& row) {
    const auto reward = WithReward(row);
    reward->lootCrateId = Guid::Parse(row.lootCrateId);
    if (row.lootCrateWinProbability > 0) reward->lootCrateWinProbability = row.lootCrateWinProbability;
    reward->raceEventRewardId = row.raceEventRewardId;
    return reward;
}

Shared<LadderEvent> LadderOf(const Tables& tables, const LadderRow& row, const EventWindow& window,
                             const std::function<int32_t(const Guid&)>& rungsDone) {
    const auto ladder = EventOf<LadderEvent>(tables, LiveEventType::Ladder, row, window);
    ladder->totalRungs = row.totalRungs;
    if (row.frontImageType == EventForegroundImageType::Car) {  // it stands on a stripe
        ladder->middleImage = "Event_middle_06";
        ladder->frontImageType = row.frontImageType;
        ladder->frontImageValue = row.frontImageValue;
        if (const Shared<CarData> car =
                CarDatabase::GetByGUID(Guid::Parse(row.frontImageValue).value_or(Guid()))) {
            ladder->eventHubFrontImageType = row.frontImageType;
            ladder->eventHubFrontImageValue = car->ImageName;
        }
    }
    ladder->isSpecialEvent = row.isSpecialEvent;
    ladder->focusOnMap |= row.focusOnMap;
    ladder->rewards = List<Shared<LiveEventRaceReward>>::New();
    ladder->carRequirements = List<Shared<CarRequirement>>::New();
    const int32_t next = rungsDone(ladder->id) + 1;
    int32_t stars = 0;
    for (const RungRow& rung : tables.Rows<RungRow>("LadderRungs")) {
        if (rung.event != row.event) continue;
        ladder->rewards.Add(RewardOf(rung));
        if (std::exchange(stars, rung.minStars) != rung.minStars)
            ladder->carRequirements.Add(RequirementOf(rung));
        if (rung.rung == next) ladder->currentRung = RungOf(EntryRuleOf(tables, row, window), rung);
    }
    return ladder;
}

// One group for each trophy band, with its places in order.
List<Shared<PvGEventRewardTrophyGroup>> TrophyGroups(const Tables& tables, int32_t highestBand) {
    const auto groups = List<Shared<PvGEventRewardTrophyGroup>>::New();
    for (const BandRow& band : tables.Rows<BandRow>("PvGTrophyBands")) {
        if (!groups.IsEmpty()) groups.Last()->maxTrophies = band.requiredTrophies - 1;
        groups.Add(Make<PvGEventRewardTrophyGroup>());
        groups.Last()->minTrophies = band.requiredTrophies;
        groups.Last()->maxTrophies = std::numeric_limits<int32_t>::max();
        groups.Last()->tiers = List<Shared<LiveEventRewardTier>>::New();
    }
    std::map<std::pair<int32_t, int32_t>, Shared<LiveEventRewardTier>> tiers;
    for (const PvGPrizeRow& row : tables.Rows<PvGPrizeRow>("PvGPrizes")) {
        Shared<LiveEventRewardTier>& tier = tiers[{row.band, row.firstplace}];
        if (!tier) {
            tier = Make<LiveEventRewardTier>();
            tier->numPeopleInTier = row.numPeopleInTier;
            tier->rewards = List<Shared<LiveEventRaceReward>>::New();
            if (row.numPeopleInTier > 0)
                groups[row.band - 1]->tiers.Add(tier);
            else
                groups[row.band - 1]->defaultTier = tier;
        }
        tier->rewards.Add(WithReward(row));
    }
    for (int32_t band = highestBand; band < groups.Count(); ++band) {
        groups[band]->tiers = groups[highestBand - 1]->tiers;
        groups[band]->defaultTier = groups[highestBand - 1]->defaultTier;
    }
    return groups;
}

// A simulated opponent, the same for everybody. Without a recording on that track a computer drives for it.
Shared<MilestoneEventGhostInfo> GhostOf(const Tables& tables, const MilestoneEvent& event,
                                        const MilestoneLevelRow& row, int32_t number) {
    const auto ghost = Make<MilestoneEventGhostInfo>();
    ghost->vantorId = IdOf(row.event + " ghost " + std::to_string(number), event.startDate);
    ghost->ghostId = IdOf(row.event + " drive " + std::to_string(number), event.startDate);
    Random dice = DiceOf(ghost->vantorId);
    const SimulatedPerson person = SimulatePerson(dice);
    ghost->socialName = person.name;
    ghost->socialId = person.socialId;
    ghost->pp = static_cast<float>(row.carPP);
    ghost->isBot = true;
    ghost->ghostURL = "";
    if (const RecordedDrive* drive = tables.Drives().Nearest(
            row.raceTrack, event.tier, static_cast<float>(row.carPP) * RecordedDrives::kMatchingPower)) {
        ghost->ghostId = drive->id;
        ghost->carId = drive->carId;
        ghost->pp = drive->pp;
        ghost->finishTime = drive->seconds;
    } else {
        ghost->carId = SimulatedCar(event.carClass, event.tier, ghost->pp, dice)->Guid;
    }
    ghost->creationDate = ghost->visibilityTime = event.startDate;
    return ghost;
}

void AddStages(const Tables& tables, const std::string& name, MilestoneEvent& event) {
    event.stages = List<Shared<MilestoneStage>>::New();
    int32_t number = 0;
    for (const MilestoneLevelRow& row : tables.Rows<MilestoneLevelRow>("MilestoneLevels")) {
        if (row.event != name) continue;
        if (row.stage > event.stages.Count()) {
            event.stages.Add(Make<MilestoneStage>());
            event.stages.Last()->levels = List<Shared<MilestoneLevel>>::New();
            event.stages.Last()->rewards = List<Shared<LiveEventReward>>::New();
        }
        const auto level = WithReward(row, RaceOf<MilestoneLevel>(row));
        level->id = ++number;
        level->entryCriteria = event.entryCriteria;
        level->winConditionType = row.winConditionType;
        level->winConditionRequirement = row.winConditionRequirement;
        level->ghostPercentile = row.ghostPercentile;
        level->carPP = row.carPP;
        level->lootCrateId = Guid::Parse(row.lootCrateId).value_or(Guid());
        level->lootCrateWinProbability = row.lootCrateWinProbability;
        level->raceEventRewardId = row.raceEventRewardId;
        level->opponentGhost = GhostOf(tables, event, row, number);
        event.stages.Last()->levels.Add(level);
    }
    for (const StageRewardRow& row : tables.Rows<StageRewardRow>("MilestoneStageRewards"))
        if (row.event == name) event.stages[row.stage - 1]->rewards.Add(WithReward<LiveEventReward>(row));
}

}  // namespace

List<Shared<LadderEvent>> RunningLadders(const Tables& tables, DateTime now,
                                         const std::function<int32_t(const Guid&)>& rungsDone, Runs runs) {
    return Running<LadderEvent, LadderRow>(tables, LiveEventType::Ladder, "LadderEvents", now, runs,
                                           [&](const LadderRow& row, const EventWindow& window) {
                                               return LadderOf(tables, row, window, rungsDone);
                                           });
}

List<Shared<PvGEvent>> RunningPvGEvents(const Tables& tables, DateTime now, Runs runs) {
    const auto make = [&](const PvGRow& row, const EventWindow& window) {
        const auto event = EventOf<PvGEvent>(tables, LiveEventType::PvG, row, window);
        event->bucketSize = row.bucketSize;
        event->goldRetry = row.goldRetry;
        event->challenge = RaceOf<PvGChallenge>(row);
        event->challenge->name = row.name;
        event->challenge->winConditionRequirement = 1;
        event->challenge->entryCriteria = event->entryCriteria;
        event->reward = WithReward(row);
        event->reward->raceEventRewardId = row.raceEventRewardId;
        event->rewardTrophyGroups = TrophyGroups(tables, row.highestBand);
        return event;
    };
    return Running<PvGEvent, PvGRow>(tables, LiveEventType::PvG, "PvGEvents", now, runs, make);
}

List<Shared<MilestoneEvent>> RunningMilestones(const Tables& tables, DateTime now, Runs runs) {
    const auto make = [&](const MilestoneRow& row, const EventWindow& window) {
        const auto event = EventOf<MilestoneEvent>(tables, LiveEventType::Milestone, row, window);
        event->goldRetry = row.goldRetry;
        AddStages(tables, row.event, *event);
        return event;
    };
    return Running<MilestoneEvent, MilestoneRow>(tables, LiveEventType::Milestone, "MilestoneEvents", now,
                                                 runs, make);
}

List<Shared<SmashEvent>> RunningSmashEvents(const Tables& tables, DateTime now, Runs runs) {
    const SmashRow* first = tables.Rows<SmashRow>("SmashEvents").data();
    const auto make = [&](const SmashRow& row, const EventWindow& window) {
        const auto event = Make<SmashEvent>();
        tables.FillFromRow("SmashEvents", static_cast<size_t>(&row - first), *event);
        Schedule(*event, LiveEventType::Smash, row.event, window);
        event->prizePoints = List<int32_t>(row.prizePoints);
        event->prizes = List<Guid>(row.prizes);
        if (!row.ownScene.empty()) event->raceScene = row.ownScene;
        return event;
    };
    return Running<SmashEvent, SmashRow>(tables, LiveEventType::Smash, "SmashEvents", now, runs, make);
}

Guid PresentIdOf(const Tables& tables, const Guid& formerId, DateTime entered) {
    Guid present;
    const auto look = [&]<class Row>(LiveEventType type, const std::vector<Row>& rows) {
        for (const WeekRow& week : tables.Rows<WeekRow>("EventWeek")) {
            if (week.eventType != NameOf(type)) continue;
            const Window window = *WindowOf(week, entered, Runs::Latest);
            for (const Row& row : rows)
                if (Names(week.events, row.event) && IdOf(row.event, window.start) == formerId)
                    present = IdOfRun(row.event, window);
        }
    };
    look(LiveEventType::Ladder, tables.Rows<LadderRow>("LadderEvents"));
    look(LiveEventType::PvG, tables.Rows<PvGRow>("PvGEvents"));
    look(LiveEventType::Milestone, tables.Rows<MilestoneRow>("MilestoneEvents"));
    look(LiveEventType::Smash, tables.Rows<SmashRow>("SmashEvents"));
    return present;
}

Shared<PvGConfig> PvGConfigOf(const Tables& tables) {
    const auto config = Make<PvGConfig>();
    tables.FillFromValues("PvGConfig", *config);
    config->bands = List<Shared<PvGTrophyBand>>::New();
    for (const BandRow& row : tables.Rows<BandRow>("PvGTrophyBands")) {
        config->bands.Add(Make<PvGTrophyBand>());
        config->bands.Last()->requiredTrophies = row.requiredTrophies;
    }
    return config;
}

}  // namespace torvex::backend
