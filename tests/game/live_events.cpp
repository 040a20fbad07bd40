// Live events on the map, and the rules about who may enter, what is won, and what counts as one prize.
#include "core/events/game_event_codes.h"
#include "engine/app/app.h"
#include "game/driving/cars.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "platform/fresh_device.h"

namespace torvex::game {
namespace {

using Code = GameEventCode;

// ---------------------------------------------------------------- an event's life

template <class Event>
Shared<Event> EventFrom(double start, double end, MapSlotIndex slot, const Guid& id = Guid::Random()) {
    // The start and end are seconds counted from the server's present time, so a negative value
    // lies in the past: -10 and 100 make an event that is running now. Unless an id is passed,
    // each call draws a new one, and two events with the same slot and dates are still told apart.
    const auto event = Make<Event>();
    event->id = id;
    event->name = "Harbour Steps";
    event->tier = 1;
    event->slotIndex = slot;
    event->startDate = Game::ServerUtcDateTime().AddSeconds(start);
    event->endDate = Game::ServerUtcDateTime().AddSeconds(end);
    return event;
}

// Gives each test a way to add a manager, send it events as the network would, and read back what
// stands on the map. The tier and race databases are static and outlive a test, so the destructor
// empties them; otherwise one test's events would still hold their places in the next.
class LiveEventsOnTheMap : public FreshDevice {
protected:
    ~LiveEventsOnTheMap() override {
        EndScene();
        TierDatabase::Forget();
        RaceEventsDatabase::Forget();
    }
    template <class Manager>
    static Ref<Manager> Add() {
        // Each call makes a node of its own, so a test can destroy one manager through its node
        // without touching another.
        return Node::Make("Events")->Add<Manager>();
    }
    template <class Event>
    static void Send(Code code, std::initializer_list<Shared<Event>> events) {
        // Handlers check the type of what they receive, so the events must travel as a List of
        // shared pointers and not as the bare initializer list.
        EventRouter::Route(code, List<Shared<Event>>(events));
    }
    static bool IsTaken(RaceEventType type, MapSlotIndex slot) {
        // Looks only at the road class in tier 1, which is where EventFrom puts its events. An
        // event given another tier would not be seen here.
        return static_cast<bool>(TierDatabase::Get(CarClass::Road, 1)->GetTierEvent(type, slot));
    }
    // The events' own events, in the second after a race.
    std::string Look() {
        std::string names;
        // The subscription lasts as long as this handle. The lambda writes into names by
        // reference, so the handle is declared after the string and is destroyed before it.
        const auto hears = EventRouter::Global().Subscribe<Code>([&](const EventCode& code) {
            const std::string name = NameOf(*code.If<Code>());
            // A space follows each name, which is why the expected strings in the tests end with
            // one. Other codes heard in that time are left out.
            if (name.ends_with("EventRemoved") || name.ends_with("EventEnded")) names += name + " ";
        });
        EventRouter::Route(Code::Race_Quit);
        // A little more than one second, so that the look that follows a race surely falls within
        // the run.
        Run(1.1);
        return names;
    }
};

TEST_F(LiveEventsOnTheMap, ArriveAndLeaveByTheirKind) {
    struct Case {
        const char* name;
        double start, end;
        bool isEntered;
        // Whether the slot is taken right after the events are received, before any look.
        bool ghostsArrive, laddersArrive;    // on the map
        const char *ghostsSay, *laddersSay;  // at the next look
        // Whether the slot is still taken after two looks. Only the ghosts are checked for this.
        bool ghostsStay;
    };
    // An event that is over is treated differently by the two managers. The ghosts refuse one the
    // player never entered but still report it as removed, while the ladders place it first and
    // take it away at the next look. An entry in a ghost event keeps it standing and has it
    // reported as ended, so its prizes can still be claimed.
    const Case cases[] = {
        {"running", -10, 100, false, true, true, "", "", true},
        {"not begun", 50, 100, false, false, false, "", "", false},
        {"over, never entered", -100, -10, false, false, true, "PVG_EventRemoved ", "PVE_EventRemoved ",
         false},
        {"over, prizes to claim", -100, -10, true, true, true, "PVG_EventEnded ", "PVE_EventRemoved ", true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto ghosts = Add<PVGEventManager>();
        const auto ghost = EventFrom<PvGEvent>(c.start, c.end, MapSlotIndex::PvG1);
        const auto entry = Make<PvGEventPlayerData>();
        // A random id makes this an entry in some other event, so the manager has player data in
        // each case but none that fits this ghost.
        entry->eventId = c.isEntered ? ghost->id : Guid::Random();
        // The entry goes ahead of the events, because an event that is over is placed on arrival
        // only if the player has entered it.
        Send(Code::Network_ReceivedPVGEventsPlayerData, {entry});
        Send(Code::Network_ReceivedPVGEvents, {ghost});
        EXPECT_EQ(IsTaken(RaceEventType::PvG, MapSlotIndex::PvG1), c.ghostsArrive);
        EXPECT_EQ(Look(), c.ghostsSay);
        EXPECT_EQ(Look(), "") << "told once";
        EXPECT_EQ(IsTaken(RaceEventType::PvG, MapSlotIndex::PvG1), c.ghostsStay);
        // All cases share the same slot, and the first leaves its event standing there while the
        // second expects to find none. The old manager must also be gone before the next one is
        // sent its events.
        DestroyNow(ghosts->GetNode());

        const auto ladders = Add<PVELadderManager>();
        // No player data is sent for ladders, so isEntered has no bearing on them and the last
        // case still ends in a removal.
        Send(Code::Network_ReceivedPVELadders,
             {EventFrom<LadderEvent>(c.start, c.end, MapSlotIndex::LiveLadder1)});
        EXPECT_EQ(IsTaken(RaceEventType::LiveLadder, MapSlotIndex::LiveLadder1), c.laddersArrive);
        EXPECT_EQ(Look(), c.laddersSay);
        DestroyNow(ladders->GetNode());
    }
}

TEST_F(LiveEventsOnTheMap, Benchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    constexpr int kTimes = 50;
    Game::Create();
    const auto events = List<Shared<PvGEvent>>::New();
    for (int i = 0; i < 100; ++i) {
        // The hub holds many events under one slot and tells them apart by id, so all hundred can
        // be placed. The end lies far off, so none runs out while the clock is running.
        events.Add(EventFrom<PvGEvent>(-100, 10'000, MapSlotIndex::Hub));
        events.Last()->challenge = Make<PvGChallenge>();
    }
    // The first delivery is left out of the measurement, so that each timed one replaces events
    // that are already there.
    EventRouter::Route(Code::Network_ReceivedPVGEvents, events);
    const Stopwatch watch;
    for (int i = 0; i < kTimes; ++i) EventRouter::Route(Code::Network_ReceivedPVGEvents, events);
    // Microseconds for one delivery of the whole list, not for one event: 0.01 seconds over 50
    // rounds prints as 200 us.
    std::printf("%-44s %8.2f us\n", "replacing 100 events", watch.Seconds() / kTimes * 1e6);
}

TEST_F(LiveEventsOnTheMap, StandInTheirPlacesAndKeepTheirRacesWhenTheyComeAgain) {
    const auto ghosts = Add<PVGEventManager>();
    // Two events want the same slot, one names no slot, and one goes to the hub. Together they
    // cover a place already taken, a free place being found, and a place shared by id.
    const auto first = EventFrom<PvGEvent>(-10, 100, MapSlotIndex::PvG1),
               rival = EventFrom<PvGEvent>(-10, 100, MapSlotIndex::PvG1),
               anywhere = EventFrom<PvGEvent>(-10, 100, MapSlotIndex::None),
               inHub = EventFrom<PvGEvent>(-10, 100, MapSlotIndex::Hub);
    first->challenge = Make<PvGChallenge>();
    first->challenge->fuelCost = 2;
    Send(Code::Network_ReceivedPVGEvents, {first, rival, anywhere, inHub});
    const Shared<TierData> tier = TierDatabase::Get(CarClass::Road, 1);
    // The id matters for the hub, where the slot alone does not say which event is meant. For the
    // other slots it stays empty.
    const auto placeOf = [&](MapSlotIndex slot, const Guid& id = {}) {
        return ghosts->PVGEventForTierEvent(tier->GetTierEvent(RaceEventType::PvG, slot, id));
    };
    EXPECT_EQ(placeOf(MapSlotIndex::PvG1), first) << "the first one keeps the place";
    // It asked for no slot, and with PvG1 taken it gets the next one.
    EXPECT_EQ(placeOf(MapSlotIndex::PvG2), anywhere);
    EXPECT_EQ(placeOf(MapSlotIndex::Hub, inHub->id), inHub);
    EXPECT_EQ(ghosts->GetFuelCost(first), 2);

    // Asks the manager anew at each call, so the ids before and after the second delivery can be
    // compared.
    const auto raceOf = [&] {
        return ghosts->GetTierEventForEvent(first)->RaceEvents.First()->RaceEventGuid;
    };
    const Guid race = raceOf();
    const int32_t races = RaceEventsDatabase::RaceEvents().Count();
    // Built before the events come again and used afterwards. It must still lead to the race, as a
    // player could have picked it on the map just before the delivery.
    const RaceEventPayload chosen(CarClass::Road, 1, RaceEventType::PvG, MapSlotIndex::PvG1, first->id,
                                  nullptr, 0, RaceEventOpenContext::WorldMap, false);
    // A delivery replaces the whole set, so the three events missing from this one lose their
    // places, while the one that comes again keeps its race under the same id.
    Send(Code::Network_ReceivedPVGEvents, {first});
    EXPECT_EQ(raceOf(), race);
    ASSERT_TRUE(chosen.RaceEvent()) << "the player may be on his way into the race";
    EXPECT_EQ(chosen.RaceEvent()->ID, race);
    // The race that came again must not be registered a second time under its id.
    EXPECT_EQ(RaceEventsDatabase::RaceEvents().Count(), races);
    EXPECT_EQ(placeOf(MapSlotIndex::PvG2), nullptr);

    // A payload of the wrong type is logged once and otherwise ignored: the events received before
    // stay where they are.
    EventRouter::Route(Code::Network_ReceivedPVGEvents, 17);
    EXPECT_EQ(LinesWith("PVGEventManager:OnReceivedPVGEvents - expected to receive a List<PvGEvent>."), 1);
    EXPECT_EQ(placeOf(MapSlotIndex::PvG1), first);
}

TEST_F(LiveEventsOnTheMap, ALadderStandsAtThePlayersRung) {
    const auto ladders = Add<PVELadderManager>();
    const auto ladder = EventFrom<LadderEvent>(-10, 100, MapSlotIndex::LiveLadder1);
    ladder->totalRungs = 5;
    ladder->carRequirements = {Make<CarRequirement>()};
    ladder->currentRung = Make<LadderRung>();
    ladder->currentRung->winConditionRequirement = 2;
    ladder->currentRung->opponents = {Make<LadderOpponent>(), Make<LadderOpponent>(), Make<LadderOpponent>()};
    const Shared<CarData> car = CarDatabase::GetByModel("Halden_Coupe_1_Star");
    for (int i = 0; i < 3; ++i) {
        // The three get 200, 201 and 202 performance points and the positions 0, 1 and 2. Only the
        // middle one has a variant that can't be found, so a gap arises between two good
        // opponents.
        LadderOpponent& opponent = *ladder->currentRung->opponents[i];
        opponent.carId = car->Guid;
        opponent.pp = 200.0f + static_cast<float>(i);
        opponent.position = i;
        opponent.variant = i == 1 ? "Red" : "Halden_Coupe/Default";
    }
    ladder->rewards = List<Shared<LiveEventRaceReward>>::New();
    // The amounts run from 100 to 500, so the amount of a reward tells which rung it was taken
    // from.
    for (int i = 0; i < 5; ++i) {
        const auto reward = Make<LiveEventRaceReward>();
        reward->rewardAmount = 100 * (i + 1);
        // The second can't be built, and the others keep their places.
        if (i != 1) reward->raceEventRewardId = *Guid::Parse("6d19feaf-ea4b-5fff-9612-528efaa369a5");
        ladder->rewards.Add(reward);
    }
    const auto entry = Make<LadderEventPlayerData>();
    entry->eventId = ladder->id;
    // Rungs count from zero, so 3 is the fourth of five, shown as 4/5 and paid with 400. Had the
    // reward that can't be built been dropped from the list, the same index would have given 500.
    entry->rung = 3;
    // Later than the event's own end, to show that the player's end date takes precedence.
    entry->endDateTime = ladder->endDate.AddSeconds(1000);
    Send(Code::Network_ReceivedPVELaddersPlayerData, {entry});
    Send(Code::Network_ReceivedPVELadders, {ladder});

    // Always asks with the first copy of the ladder, even after a newer one has replaced it, so
    // the manager has to match events by what the copies share and not by pointer.
    const auto race = [&] {
        const auto races = ladders->GetTierEventForEvent(ladder)->RaceEvents;
        return RaceEventsDatabase::GetRaceEventByGUID(races.First()->RaceEventGuid);
    };
    EXPECT_EQ(race()->Name, "T1 Harbour Steps 4/5");
    // The id of the race is derived from the event and the rung, so each rung has a race of its
    // own and the same rung always leads back to the same one.
    EXPECT_EQ(race()->ID, LiveEventUtil::CreateRaceEventGUID(ladder->id, 3));
    EXPECT_EQ(RaceEventsDatabase::GetRewardByGUID(race()->RewardID)->m_cashForWin, 400);
    EXPECT_EQ(race()->NumOpponentCarVariantsInUse, 2) << "one has a look that doesn't exist";
    EXPECT_EQ(LinesWith("Could not add opponent"), 1);
    // Grid slots follow the opponent's position plus one. The opponent at position 2 stays in slot
    // 3 and does not move up into the gap left by the one that was dropped.
    EXPECT_EQ(race()->OpponentGridSlotsInUse[1], 3);
    EXPECT_EQ(PVELadderManager::OpponentPPForLadderEvent(ladder), 201);
    EXPECT_EQ(ladders->GetEventEndDate(ladder), entry->endDateTime);

    // Newer copies come without the requirements.
    const auto newer = ladder.Clone();
    newer->carRequirements = nullptr;
    // Changed in place and not sent again, since the manager holds the same shared entry. Rung 5
    // equals the number of rungs and so lies behind the last: the name stays at 5/5, there is no
    // reward, and the ladder counts as completed.
    entry->rung = 5;
    Send(Code::Network_ReceivedPVELadders, {newer});
    // The requirements are carried over from the copy received before, into the very object that
    // was sent.
    EXPECT_EQ(newer->carRequirements.Count(), 1);
    EXPECT_EQ(race()->Name, "T1 Harbour Steps 5/5");
    EXPECT_FALSE(race()->RewardID.IsValid());
    EXPECT_TRUE(ladders->HasEventEndedOrCompleted(newer).completed);
}

TEST_F(LiveEventsOnTheMap, AMilestoneStandsAtThePlayersLevel) {
    const auto milestones = Add<MilestoneEventManager>();
    const auto event = EventFrom<MilestoneEvent>(-10, 100, MapSlotIndex::MilestoneGlobal);
    event->stages = List<Shared<MilestoneStage>>::New();
    // Three stages of four levels make twelve races. Each reward amount equals the number of its
    // race, from 1 to 12, so the amount won shows which race it belongs to.
    for (int stage = 0; stage < 3; ++stage) {
        event->stages.Add(Make<MilestoneStage>());
        event->stages.Last()->levels = List<Shared<MilestoneLevel>>::New();
        for (int level = 0; level < 4; ++level) {
            event->stages.Last()->levels.Add(Make<MilestoneLevel>());
            const Shared<MilestoneLevel>& race = event->stages.Last()->levels.Last();
            // Borrowed from a race that exists, so that the reward can be built.
            race->raceEventRewardId = RaceEventsDatabase::RaceEvents()[0]->RewardID;
            race->rewardAmount = stage * 4 + level + 1;  // of cash: the race's number
        }
    }
    struct Case {
        const char* name;
        int32_t stage, level;
        bool hasFinished;
        int32_t number;
        const char* race;  // none behind the last
    };
    // The name gives the level within the stage, then the stage: stage 2 and level 1 count from
    // zero, so they read 2/4 3/3 and are race 2 * 4 + 1 + 1 = 10. Stage 3 does not exist; until
    // the event is marked finished the last stage is used in its place, which gives 2 * 4 + 0 + 1
    // = 9. Once finished, the number is that of the last race, 12.
    const Case cases[] = {{"the first", 0, 0, false, 1, "Harbour Steps 1/4 1/3"},
                          {"in the last stage", 2, 1, false, 10, "Harbour Steps 2/4 3/3"},
                          {"behind the last", 3, 0, false, 9, nullptr},
                          {"finished", 3, 0, true, 12, nullptr}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto entry = Make<MilestoneEventPlayerData>();
        entry->eventId = event->id;
        entry->currentStage = c.stage;
        entry->currentLevel = c.level;
        entry->hasFinished = c.hasFinished;
        Send(Code::Network_ReceivedMilestoneEventsPlayerData, {entry});
        Send(Code::Network_ReceivedMilestoneEvents, {event});
        EXPECT_EQ(MilestoneEventManager::GetCurrentRaceNumber(event, entry), c.number);
        const auto races = milestones->GetTierEventForEvent(event)->RaceEvents;
        // Behind the last race the event keeps its place on the map, but with an empty list of
        // races.
        ASSERT_EQ(races.Count(), c.race ? 1 : 0);
        if (c.race)
            EXPECT_EQ(RaceEventsDatabase::GetRaceEventByGUID(races.First()->RaceEventGuid)->Name, c.race);
        EXPECT_EQ(milestones->CanClaimMilestoneEventPrize(), c.hasFinished ? event : nullptr);
        // The previous race is one before the current one, so race 10 gives 9. The first has none
        // before it and gives its own reward, and a finished event gives that of race 12, which is
        // the last one driven.
        EXPECT_EQ(milestones->GetPreviousRaceEventReward(event)->m_cashForWin,
                  std::max(c.hasFinished ? c.number : c.number - 1, 1));
    }
    EXPECT_EQ(MilestoneEventManager::GetTotalNumberOfRaces(event), 12);
}

TEST_F(LiveEventsOnTheMap, ASmashRunHasItsTimeAndItsStars) {
    const auto runs = Add<SmashEventManager>();
    const auto event = EventFrom<SmashEvent>(-10, 100, MapSlotIndex::Smash);
    event->raceTrack = "Tier1_3_CrossTown";
    Send(Code::Network_ReceivedSmashEvents, {event});
    const auto race = RaceEventsDatabase::GetRaceEventByGUID(
        runs->GetTierEventForEvent(event)->RaceEvents.First()->RaceEventGuid);
    EXPECT_EQ(race->RaceTimeout, 50);
    EXPECT_EQ(race->WinCondition->Param, 140);
    // One star begins exactly at the race's winning score of 140. The second and third both begin
    // above 219 and no later than 280.
    for (const auto& [points, stars] : {std::pair{139, 0}, {140, 1}, {219, 1}, {280, 3}})
        EXPECT_EQ(SmashEventManager::GetNumStarsForSmashEvent(event, points), stars) << points;
    // No purchase belongs to this tier, and the answer is an empty id.
    event->tier = 6;
    EXPECT_EQ(runs->IapIdForSmashEvent(event), "");
    // An empty list must not lead to empty steps, since there would then be no last one to name.
    event->prizePoints = List<int32_t>::New();  // its sign on the map names the last one
    EXPECT_FALSE(SmashEventManager::GetPointStepsForSmashEvent(event).empty());
}

TEST_F(LiveEventsOnTheMap, BenchmarkOfALookAtHundredEvents) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const auto runs = Add<SmashEventManager>();
    const auto events = List<Shared<SmashEvent>>::New();
    for (int i = 0; i < 100; ++i) {
        events.Add(EventFrom<SmashEvent>(-10, 100, MapSlotIndex::Hub));
        events.Last()->raceTrack = "Tier1_3_CrossTown";
    }
    EventRouter::Route(Code::Network_ReceivedSmashEvents, events);
    EventRouter::Route(Code::Race_Quit);
    Run(1.1);  // places them
    // The engine no longer updates the manager, so time passes without it looking, and the one
    // call below is the look that gets measured.
    runs->SetEnabled(false);
    Run(1.1);
    const Stopwatch watch;
    runs->OnUpdate();
    std::printf("  one look at 100 live events: %.3f ms\n", watch.Seconds() * 1e3);
}

// ---------------------------------------------------------------- criteria

std::string Describe(const Shared<RaceEventEntryCriteria>& criteria) {
    // Puts the criteria into one line: the three conditions in order, with a dash for one that is
    // unused and known by its empty name, then the operator between A and B and the one between B
    // and C.
    if (!criteria) return "none";
    std::string text;
    for (const auto& condition : {criteria->m_conditionA, criteria->m_conditionB, criteria->m_conditionC})
        text += condition->m_name.empty() ? "- " : NameOf(condition->m_type) + " ";
    return text + NameOf(criteria->m_operatorAB) + " " + NameOf(criteria->m_operatorBC);
}

TEST(LiveEventCriteria, BecomeThoseOfRaces) {
    using Type = LiveEventEntryCriteriaType;
    using Op = LiveEventEntryCriteriaOperator;
    // The operator joins a condition to the one after it.
    struct Condition {
        Type type;
        const char* value;
        Op op;
    };
    struct Case {
        const char* name;
        std::vector<Condition> conditions;
        const char* expected;
    };
    // Equal lower and upper tiers become a single condition, and their operator goes with them. A
    // race has room for three conditions, so the fourth is dropped along with the And that led to
    // it. A value that is no number does not remove its condition, and an operator with nothing
    // behind it is kept.
    const Case cases[] = {
        {"nothing", {}, "none"},
        {"no kind", {{Type::None, "1", Op::And}}, "none"},
        {"from a tier to itself",
         {{Type::MinTier, "3", Op::And}, {Type::MaxTier, "3", Op::None}},
         "Tier - - None None"},
        {"a range of tiers",
         {{Type::MinTier, "2", Op::And}, {Type::MaxTier, "3", Op::None}},
         "MinTier MaxTier - And None"},
        {"four",
         {{Type::Tier, "1", Op::Or},
          {Type::MinStars, "2", Op::Or},
          {Type::MaxStars, "3", Op::And},
          {Type::CarClass, "1", Op::And}},
         "Tier MinStarRating MaxStarRating Or Or"},
        {"no number", {{Type::Manufacturer, "five", Op::And}}, "Manufacturer - - And None"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto wire = Make<LiveEventEntryCriteria>();
        wire->conditions = List<Shared<LiveEventEntryCriteriaCondition>>::New();
        for (const auto& [type, value, op] : c.conditions) {
            wire->conditions.Add(Make<LiveEventEntryCriteriaCondition>());
            wire->conditions.Last()->type = type;
            wire->conditions.Last()->value = value;
            wire->conditions.Last()->op = op;
        }
        EXPECT_EQ(Describe(LiveEventUtil::GenerateRaceEventEntryCriteria(wire, "Test")), c.expected);
    }
}

// ---------------------------------------------------------------- prizes

TEST(LiveEventRewards, AddUpWhereTheyAreAlike) {
    using enum RewardType;
    const auto of = [](RewardType type, const char* id, int32_t amount) {
        const auto reward = Make<LiveEventReward>();
        reward->rewardType = type;
        reward->rewardId = id;
        reward->rewardAmount = amount;
        return reward;
    };
    const auto stage = Make<MilestoneStage>();
    const std::string car = CarDatabase::Get(0)->Guid.ToString();
    // Rewards merge when both kind and id agree, and they join what the list already holds: 1 +
    // 100 + 250 = 351 cash, and 5 + 7 = 12 credits for Halden, with Brandt's 6 kept apart. Cars
    // are never added up, so the same car twice stays two entries.
    stage->rewards = {of(Cash, "", 100),
                      of(Cash, "", 250),
                      of(FusionCredits, "Halden", 5),
                      of(FusionCredits, "Brandt", 6),
                      of(FusionCredits, "Halden", 7),
                      of(Car, car.c_str(), 1),
                      of(Car, car.c_str(), 1)};
    const auto rewards = RewardItemData::Items::New();
    rewards.Add(Make<RewardItemData>(Cash, 1));
    MilestoneEventRewardAggregator().AddStageRewards(stage, rewards,
                                                     RewardAggregator::DefaultAggregatorSettings());
    std::string amounts;
    // Read in list order, so the test also fixes that a merged reward stays where the first of its
    // kind stood.
    for (const auto& reward : rewards) amounts += std::to_string(reward->m_value0) + " ";
    EXPECT_EQ(amounts, "351 12 6 1 1 ");
}

TEST(LiveEventRewards, DependOnTrophiesAndPlace) {
    const Ref<PVGEventManager> ghosts = Node::Make("Events")->Add<PVGEventManager>();
    // Before any config has arrived there are no bands, and the answer is 0.
    EXPECT_EQ(ghosts->CalculateTrophyBandIndex(500), 0);
    const auto config = Make<PvGConfig>();
    config->bands = List<Shared<PvGTrophyBand>>::New();
    for (const int32_t trophies : {0, 100, 300}) {
        config->bands.Add(Make<PvGTrophyBand>());
        config->bands.Last()->requiredTrophies = trophies;
    }
    EventRouter::Route(Code::Network_ReceivedPVGConfig, config);
    // The band is the last one whose required trophies are reached: 299 is still in the band from
    // 100, and 300 begins the next. Fewer trophies than the first band asks for still give band 0.
    for (const auto& [trophies, band] : {std::pair{-5, 0}, {50, 0}, {100, 1}, {299, 1}, {300, 2}, {10000, 2}})
        EXPECT_EQ(ghosts->CalculateTrophyBandIndex(trophies), band) << trophies;

    const auto group = Make<PvGEventRewardTrophyGroup>();
    // The group has no list of tiers yet, which is told apart from a place behind the last tier.
    EXPECT_EQ(PVGEventManager::PvGEventRewardTierIndexForPosition(group, 1), -1);
    group->tiers = List<Shared<LiveEventRewardTier>>::New();
    for (const int32_t people : {1, 2, 7}) {
        group->tiers.Add(Make<LiveEventRewardTier>());
        group->tiers.Last()->numPeopleInTier = people;
    }
    // Each tier takes the next places in turn: 1 person covers place 1, 2 more cover places 2 and
    // 3, and 7 more cover 4 to 10. Place 11 gives 3, one past the last index, so a caller has to
    // check the result before using it. Place 0 falls into the first tier.
    for (const auto& [place, tier] : {std::pair{0, 0}, {1, 0}, {2, 1}, {3, 1}, {4, 2}, {10, 2}, {11, 3}})
        EXPECT_EQ(PVGEventManager::PvGEventRewardTierIndexForPosition(group, place), tier) << place;
    // There is no fixture here to end the scene, so the test does it, and its manager does not
    // live on into the next one.
    EndScene();
}

}  // namespace
}  // namespace torvex::game
