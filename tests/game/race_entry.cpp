// The rules between a tap on a race and its start, for a player in the third tier.
#include "core/events/game_event_codes.h"
#include "game/campaign.h"
#include "game/entry/class_tiers.h"
#include "game/entry/criteria_marks.h"
#include "game/entry/race_gate.h"
#include "game/entry/race_popups.h"
#include "game/entry/race_prizes.h"
#include "game/entry/race_state.h"
#include "game/entry/resource_drops.h"
#include "game/synced_player.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

using Kind = RaceEventType;
using Payload = Shared<RaceEventPayload>;

// Checks what happens between a tap on a race and its start, by putting the game into a known
// state and asking the entry functions for their verdict. SetUp boots a game with a sample player
// and a garage of road cars. The tests then change progress, garage, tutorial or race data, either
// through the events the network code would route or directly on the shared objects, and compare
// popups, states and lists with tables. Many tables are sequences, where a case keeps what earlier
// ones changed, so their order matters. The prize tests at the end need no booted game and build
// their rewards by hand.
class RaceEntry : public SyncedPlayer {
protected:
    void SetUp() override {
        Boot();
        Await(Request(Api::DebugMakeSamplePlayer, {"mid"}, kQuiet));
        // The sync is a coroutine and needs the game to keep running, so RunUntil drives it until
        // it has ended. If it doesn't end, ASSERT_TRUE leaves SetUp here, before the garage is
        // trimmed.
        const RoutineHandle sync = Game::StartDelegateCoroutine(Game::DoDataUpdateAndSync(false));
        ASSERT_TRUE(RunUntil([&] { return !sync.IsRunning(); }));
        SellAllBut(CarClass::Road);
    }
    // The tests add criteria to the race database and remove races from it. Both databases are
    // static, so without this the next test would start with those changes.
    void TearDown() override {
        RaceEventsDatabase::Forget();
        TierDatabase::Forget();
    }
    // Keeps cars whose only class is the given one; a car that has it together with a secondary
    // class goes too. Index 0 stays whatever its class, so the garage isn't emptied.
    static void SellAllBut(CarClass carClass) {
        const auto cars = Garage().UserCars();
        // Counting down keeps the indices of the cars still to be checked valid after a RemoveAt.
        for (int i = cars.Count() - 1; i > 0; --i)
            if (const auto model = CarDatabase::GetByGUID(cars[i]->carGUID());
                model->CarClass != carClass || model->CarClassSecondary != CarClass::None)
                cars.RemoveAt(i);
    }
    // Admits cars up to that tier.
    static Guid CriteriaUpTo(int32_t tier) {
        const auto criteria = Make<RaceEventEntryCriteria>();
        // A race refers to its criteria by id, so a fresh id for each call keeps the criteria of
        // several cases apart in the database.
        criteria->m_id = Guid::Random();
        criteria->m_conditionA->m_name = "Small cars";
        criteria->m_conditionA->m_type = EntryCriteriaConditionType::MaxTier;
        criteria->m_conditionA->m_maxTier = tier;
        RaceEventsDatabase::AddRaceEventEntryCriteria(criteria);
        return criteria->m_id;
    }
    // Returns a reference into the manager's own record, so a test can write wins and attempts
    // straight into the running game, without an event.
    static UserTier& Progress(int32_t tier) {
        return *Game::UserTierManager()->GetUserTier(CarClass::Road, tier);
    }
};

TEST_F(RaceEntry, AClassOpensOnTheTierWhereThePlayerGoesOn) {
    using Won = std::vector<int32_t>;  // in each tier of the class
    // Stands for more wins than a tier has races, so the tier counts as finished.
    constexpr int32_t kAll = 99;
    struct Case {
        const char* name;
        CarClass carClass;
        Kind kind;
        Won won;
        std::vector<const char*> garage;  // the first one is selected
        int lastShown, expected;
        const char* locked;  // x for each tier that is
    };
    const char *road = "Halden_Coupe_1_Star", *tierC = "Crestline_Trail_1_Star",
               *tierA = "Prairie_Dustbowl_2_Star";
    // The expected value is an index from 0, while tiers count from 1: the tier C car belongs to
    // tier 2 and gives index 1. The selected car decides first, then another car of the class, and
    // a tier that is all won is passed over: with tier index 3 finished, the choice falls from the
    // tier A car to the tier C car. Without a car of the class it is the first unfinished tier. If
    // all is won, the last shown index stays, cut to the class: 4 becomes 2 where there are three
    // tiers.
    const Case cases[] = {
        {"with the selected car", CarClass::OffRoad, Kind::Ladder, Won(5, 0), {tierA, tierC}, 0, 3, "....."},
        {"with a car of the garage",
         CarClass::OffRoad,
         Kind::Ladder,
         Won(5, 0),
         {road, tierC},
         0,
         1,
         "....."},
        {"past what his car has won",
         CarClass::OffRoad,
         Kind::Ladder,
         {0, 0, 0, kAll, 0},
         {tierA, tierC},
         0,
         1,
         "....."},
        {"without a car", CarClass::OffRoad, Kind::Ladder, {kAll, kAll, 1, 0, 0}, {road}, 0, 2, "....."},
        {"bosses in their order", CarClass::TracksAndLaps, Kind::Boss, {kAll, 1, 0, 0}, {road}, 0, 1, "..xx"},
        {"all won", CarClass::TracksAndLaps, Kind::Boss, Won(4, kAll), {road}, 2, 2, "...."},
        {"all won, after a class with more tiers",
         CarClass::Italy,
         Kind::Ladder,
         Won(3, kAll),
         {road},
         4,
         2,
         "..."},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto progress = List<Shared<UserTier>>::New();
        for (const Shared<TierData>& data : TierDatabase::GetCarClassTiers(c.carClass)) {
            progress.Add(Make<UserTier>());
            progress.Last()->carClass = c.carClass;
            progress.Last()->tierIndex = data->Tier;
            // The record was just added, so Count() - 1 is its own position. Both counters get the
            // same number, which lets one table serve ladders and bosses. at() throws if a case
            // lists fewer wins than the class has tiers.
            progress.Last()->ladderRacesWon = progress.Last()->bossRacesWon =
                c.won.at(static_cast<size_t>(progress.Count()) - 1);
        }
        EventRouter::Route(GameEventCode::Network_ReceivedUserTiers, progress);
        const auto cars = UserCarManager::Cars::New();
        for (const char* model : c.garage) cars.Add(MakeCar(model, cars.Count()));
        Receive(cars);
        // The cars were numbered from 0 in the order of the case, so this selects the first one
        // named there.
        Garage().SetSelectedUserCar(0);

        // Takes only class and kind and reads the rest from the player, so progress and garage
        // have to be in place before.
        const List<ClassTier> tiers = ClassTiersOf(c.carClass, c.kind);
        EXPECT_EQ(StartingTier(tiers, c.kind, c.lastShown), c.expected);
        std::string locked;
        for (const ClassTier& tier : tiers) locked += tier.Locked ? "x" : ".";
        EXPECT_EQ(locked, c.locked);
    }
}

// Shows how the marks of up to three conditions are found for a garage of two cars. Conditions
// after an operator None stay unmarked, even if a car would meet them.
TEST_F(RaceEntry, ConditionsThatBelongTogetherAreAskedOfOneCar) {
    using Operator = RaceEventEntryCriteria::EntryCriteriaOperator;
    constexpr Operator kNone = Operator::None, kAnd = Operator::And, kOr = Operator::Or;
    // An off-road car of tier C, and a road car of tier D.
    const auto cars = UserCarManager::Cars::New();
    cars.Add(MakeCar("Crestline_Trail_1_Star", 0));
    cars.Add(MakeCar("Halden_Coupe_1_Star", 1));
    Receive(cars);
    const auto tier = [](int32_t number) {
        const auto condition = Make<EntryCriteriaCondition>();
        condition->m_type = EntryCriteriaConditionType::Tier;
        condition->m_tier = number;
        return condition;
    };
    const auto ofClass = [](CarClass carClass) {
        const auto condition = Make<EntryCriteriaCondition>();
        condition->m_type = EntryCriteriaConditionType::CarClass;
        condition->m_carClass = carClass;
        return condition;
    };
    struct Case {
        const char* name;
        Shared<EntryCriteriaCondition> a;
        Operator ab;
        Shared<EntryCriteriaCondition> b;
        Operator bc;
        Shared<EntryCriteriaCondition> c;
        const char* met;
    };
    const auto offRoad = ofClass(CarClass::OffRoad), road = ofClass(CarClass::Road);
    // And asks one car for both: no single car is off-road and of tier 1, so the second case marks
    // only the first condition. Or lets each condition find its own car. In the last case no car
    // meets all three, and the marks are those of the road car, which meets two ("xx."), not of
    // cars[0], which would give "..x". In the second case each car meets one, and the pattern is
    // that of cars[0].
    const Case cases[] = {
        {"one, met by another car", tier(1), kNone, tier(1), kNone, tier(1), "x.."},
        {"two cars together don't count", offRoad, kAnd, tier(1), kNone, tier(1), "x.."},
        {"one car has both", offRoad, kAnd, tier(2), kNone, tier(1), "xx."},
        {"either, by two cars", offRoad, kOr, tier(1), kNone, tier(1), "xx."},
        {"any of three", tier(5), kOr, tier(1), kOr, tier(2), ".xx"},
        {"one and either", road, kAnd, tier(5), kOr, tier(1), "x.x"},
        {"all three by none", road, kAnd, tier(1), kAnd, tier(2), "xx."},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto criteria = Make<RaceEventEntryCriteria>();
        criteria->m_conditionA = c.a;
        criteria->m_conditionB = c.b;
        criteria->m_conditionC = c.c;
        criteria->m_operatorAB = c.ab;
        criteria->m_operatorBC = c.bc;
        std::string met;
        // cars[0] is the off-road car, yet the first case is met by the road car, so the whole
        // garage counts and not just the car passed in.
        for (const bool isMet : CriteriaMet(criteria, cars[0])) met += isMet ? "x" : ".";
        EXPECT_EQ(met, c.met);
    }
}

// The order of the checks is part of what is tested: a case that fails several of them must report
// the first. A car of the wrong tier that is also too weak and without fuel gets the car
// selection, and the weak car without fuel hears of its weakness. MessagePopup answers several
// refusals, so the name of the case tells which one is meant.
TEST_F(RaceEntry, TheGateOpensOnePopupOrStartsTheRace) {
    struct Case {
        const char* name;
        Kind kind;
        int32_t tier, carPP, fuel;
        const char* expected;
        int32_t difficulty = 0;
        // Empty means the race has no criteria at all, while 0 means criteria that no car meets,
        // as tiers start at 1.
        std::optional<int32_t> highestTierAdmitted{};
        CarClass carClass = CarClass::Road;
    };
    const Case cases[] = {
        {"all is well", Kind::Ladder, 3, 500, 1, "start"},
        {"another tier, before all else", Kind::Ladder, 2, 499, 0, "CarSelectPopup"},
        {"too weak, before the fuel", Kind::Boss, 3, 499, 0, "MessagePopup"},
        {"no fuel", Kind::Ladder, 3, 500, 0, "OutOfFuelPopup"},
        {"hard", Kind::Ladder, 3, 500, 1, "start", 2},
        {"out of reach", Kind::Ladder, 3, 500, 1, "HardRacePopup", 3},
        {"easy money is never out of reach", Kind::EasyMoney, 3, 500, 1, "start", 3},
        {"the selected car meets the criteria", Kind::Ladder, 3, 500, 1, "start", 0, 3},
        {"only a car of another tier meets them", Kind::Ladder, 3, 500, 1, "MessagePopup", 0, 2},
        {"no car meets them", Kind::Ladder, 3, 500, 1, "MessagePopup", 0, 0},
        {"a live ladder may admit other tiers", Kind::LiveLadder, 2, 500, 1, "start", 0, 3},
        {"a lent car needs no fit or power", Kind::Daily, 1, 0, 1, "start", 3},
        {"but fuel", Kind::Daily, 1, 0, 0, "OutOfFuelPopup"},
        {"a class lends only to its owners",
         Kind::DailyClass,
         1,
         0,
         1,
         "MessagePopup",
         0,
         {},
         CarClass::OffRoad},
    };
    // In tier 2, as the live ladder case expects it there, one tier below the player's car.
    StartLiveLadder(2);
    for (const Case& c : cases) {
        const Payload payload = NextRace(c.kind, c.tier, c.carClass, c.carPP);
        // A reference to the shared race data, so changes outlast the case. Several cases use the
        // same ladder race, which is why each field is written every time and the criteria id is
        // reset to an empty Guid when a case has none.
        RaceEventData& race = *payload->RaceEvent();
        race.MinPP = 500;
        race.FuelCost = 1;
        race.DifficultyOverride = c.difficulty;
        race.EntryCriteriaID = c.highestTierAdmitted ? CriteriaUpTo(*c.highestTierAdmitted) : Guid();
        SetFuel(c.fuel);
        EntryLog log;
        TryRaceStart(payload);
        EXPECT_EQ(log.Take(), c.expected) << c.name;
    }

    // The payload is made while the race still exists and then loses its data. The gate has to
    // give up silently, with neither a popup nor a start.
    const Payload unknown = NextRace(Kind::Ladder, 3);
    RaceEventsDatabase::RemoveRaceEventData(unknown->RaceEvent());
    EntryLog log;
    TryRaceStart(unknown);
    EXPECT_EQ(log.Take(), "");
}

// The help comes once for each kind that has one, so the rows depend on their order: Ladder has
// help in its first row and none in its second.
TEST_F(RaceEntry, ATapOpensTheHelpOnceAndThenThePopupOfItsKind) {
    struct Case {
        Kind kind;
        CarClass carClass;
        int32_t tier;
        const char* opens;
        bool hasHelp, result;
    };
    const Shared<LadderEvent> ladder = StartLiveLadder(3);
    EventRouter::Route(GameEventCode::Network_ReceivedMilestoneEvents, List<Shared<MilestoneEvent>>::New());
    // A refusal doesn't use up the help. The boss race of tier 2 asks for another car without it,
    // and the next boss row still gets it. In the same way easy money in Italy asks for a car here
    // and shows its help further down, once the player owns one. Milestone opens nothing because
    // the list of its events is empty.
    const Case cases[] = {
        {Kind::Boss, CarClass::Road, 2, "CarSelectPopup", false, false},
        {Kind::Boss, CarClass::Road, 3, "RacePopup", true, true},
        {Kind::Ladder, CarClass::OffRoad, 1, "WideRacePopup", true, true},
        {Kind::Ladder, CarClass::Road, 3, "RacePopup", false, true},
        {Kind::BossLadder, CarClass::Italy, 1, "WideRacePopup", true, true},
        {Kind::Daily, CarClass::Road, 1, "RacePopup", true, true},
        {Kind::DailyClass, CarClass::OffRoad, 1, "CarRequiredPopup", false, true},
        {Kind::EasyMoney, CarClass::Italy, 1, "CarRequiredPopup", false, false},
        {Kind::FTUE, CarClass::Road, 1, "RacePopup", false, true},
        {Kind::LiveLadder, CarClass::Road, 3, "PvELadderRacePopup", true, true},
        {Kind::Milestone, CarClass::Road, 3, "", false, false},
    };
    EntryLog log;
    for (const Case& c : cases) {
        SCOPED_TRACE(Format("{0} {1} {2}", NameOf(c.kind), NameOf(c.carClass), c.tier));
        const Payload race = NextRace(c.kind, c.tier, c.carClass);
        if (c.hasHelp) {
            EXPECT_TRUE(OpenRacePopup(race, true));
            EXPECT_EQ(log.Take(), "RaceEventInfoPopup");
        }
        EXPECT_EQ(OpenRacePopup(race, true), c.result);
        EXPECT_EQ(log.Take(), c.opens);
    }

    const auto cars = UserCarManager::Cars::New();
    cars.Add(MakeCar("Pip_City_S_1_Star", 0));
    Receive(cars);
    Garage().SetSelectedUserCar(0);
    // The first tap brings the help, the second the race.
    for (const char* opens : {"RaceEventInfoPopup", "RacePopup"}) {
        EXPECT_TRUE(OpenRacePopup(NextRace(Kind::EasyMoney, 1, CarClass::Italy), true));
        EXPECT_EQ(log.Take(), opens) << "easy money takes a car of any tier";
    }

    // The same boss race was refused with a car selection in the first row. With false as the
    // second argument the tier of the car no longer stops it.
    EXPECT_TRUE(OpenRacePopup(NextRace(Kind::Boss, 2), false)) << "after a choice, it doesn't ask again";
    // Registration now ends at the moment the ladder started, so it is over although the ladder
    // itself goes on. The game holds the same object, so no event is needed.
    ladder->registrationEndDateTime = ladder->startDate;
    EXPECT_FALSE(OpenRacePopup(NextRace(Kind::LiveLadder, 3), true));
    EXPECT_EQ(log.Take(), "");

    Settle();
    Restart();
    // The default asked for is true, so false can only come from a value that was stored when the
    // help was shown and survived the restart. The live ladder keeps its own key.
    EXPECT_FALSE(VantorPlayerPrefs::GetBool(ShowIntroductionKey(Kind::Boss), true));
    EXPECT_FALSE(VantorPlayerPrefs::GetBool("PvE_ShowIntroduction", true));
}

TEST_F(RaceEntry, ARaceIsOpenLockedOrDone) {
    const RaceState open, locked{.isLocked = true}, done{.isCompleted = true},
        waits{.isLocked = true, .inFTUELock = true};
    // Only wraps the call. The table is built before the loop, so calling SetTutorial there would
    // run all the steps at once instead of each one before its case. The arguments are captured by
    // copy because they are gone when the function is called.
    const auto tutorial = [](FTUEStory story, FTUEStep started, FTUEStep completed) {
        return [=] { SetTutorial(story, started, completed); };
    };
    const auto beforeLadder = tutorial(FTUEStory::MainFTUE, FTUEStep::DailyReward, FTUEStep::DailyReward);
    struct Case {
        const char* name;
        Kind kind;
        int32_t tier, carPP;
        RaceState expected;
        std::function<void()> change = [] {};  // stays for the later cases
    };
    // Starts without any live ladder, which the "no event" case relies on.
    EventRouter::Route(GameEventCode::Network_ReceivedPVELadders, List<Shared<LadderEvent>>::New());
    // Filled by the "an event" case and used by the one after it. Both hold it by reference, so
    // moving or removing the first would leave the second with a null pointer.
    Shared<LadderEvent> ladder;
    // A beaten boss is done even for a car with 1 PP, so completion goes before strength. The boss
    // of tier 3 is locked for that car at first, but open to it during his own lesson at the end,
    // so the lesson lifts the demand for power.
    const Case cases[] = {
        {"the next rung", Kind::Ladder, 3, 0, open},
        {"a climbed ladder", Kind::Ladder, 2, 0, done},
        {"a locked tier", Kind::EasyMoney, 4, 9999, locked},
        {"the next boss", Kind::Boss, 3, 9999, open},
        {"too weak for him", Kind::Boss, 3, 1, locked},
        {"all bosses beaten", Kind::Boss, 1, 1, done},
        {"a daily race", Kind::Daily, 2, 0, open},
        {"just driven", Kind::Daily, 2, 0, locked,
         [] { Progress(2).CountAttempt(Kind::Daily, Game::ServerUtcDateTime(), 1); }},
        {"too few bosses beaten", Kind::DoublePayout, 3, 0, locked,
         [] {
             // One more than the player has beaten, the smallest number that keeps him out. It is
             // written to the shared race data, where the NextRace of the loop finds it.
             NextRace(Kind::DoublePayout, 3)->RaceEvent()->MinBossesBeaten = Progress(3).bossRacesWon + 1;
         }},
        {"no event", Kind::LiveLadder, 3, 0, locked},
        {"an event", Kind::LiveLadder, 3, 0, open, [&] { ladder = StartLiveLadder(3); }},
        {"too late to enter", Kind::LiveLadder, 3, 0, locked,
         [&] { ladder->registrationEndDateTime = ladder->startDate; }},
        {"the off-road lesson", Kind::Ladder, 3, 0, waits,
         [] {
             EnterClass(CarClass::OffRoad, 1);
             // The step is started but not completed, so the lesson is running and the road
             // ladder, which isn't its race, has to wait.
             SetTutorial(FTUEStory::OffRoad, FTUEStep::OffRoadLadder1, FTUEStep::OffRoadIntroduction);
         }},
        {"the ladder lesson comes first", Kind::Ladder, 3, 0, open, beforeLadder},
        {"and holds the others back", Kind::Boss, 3, 9999, waits},
        {"the boss lesson", Kind::Boss, 3, 1, open,
         tutorial(FTUEStory::MainFTUE, FTUEStep::LadderIntroduction, FTUEStep::LadderIntroduction)},
    };
    for (const Case& c : cases) {
        // Has to come before NextRace and DetermineState, as both look at the state it sets.
        c.change();
        EXPECT_EQ(DetermineState(*NextRace(c.kind, c.tier, CarClass::Road, c.carPP)), c.expected) << c.name;
    }
}

// All other races are closed then. Whatever the player does instead of following it, he can go on.
TEST_F(RaceEntry, ALessonLeadsOnlyToARaceThatCanStartNow) {
    using enum FTUEStep;
    // A negative number puts the end of the fusion into the past, so the car is back: -5 gives 300
    // seconds ago on the server's clock.
    const auto toBeFused = [](const Shared<UserCar>& car, int minutes) {
        car->fusionCompletionTime = Game::ServerUtcDateTime().AddSeconds(60 * minutes);
    };
    // Kept from the start, so that the later cases fuse and return this same car.
    const Shared<UserCar> chosen = Garage().SelectedUserCar();
    Shared<UserCar> offRoad;
    // The lowest tier of the class is where the attempt that opens the ladder lesson is counted.
    const auto progressIn = [](CarClass carClass) {
        return Game::UserTierManager()->GetUserTier(carClass, TierDatabase::MinTierInClass(carClass));
    };
    struct Case {
        const char* name;
        std::function<void()> change;  // stays for the later cases
        FTUEStep leading;
    };
    // A lesson leads only while its race can start, and comes back by itself: fusing either the
    // off-road car or the chosen one suspends it, and their return restores it. The ladder lesson
    // also waits for a counted attempt at the daily class race, 0 being too few and 1 enough. When
    // two lessons are due, the off-road one stays in front until its car is sold, and only then
    // does Italy lead.
    const Case cases[] = {
        {"an off-road car arrives",
         [&] {
             offRoad = EnterClass(CarClass::OffRoad);
             SetTutorial(FTUEStory::OffRoad, OffRoadIntroduction, None);
         },
         OffRoadIntroduction},
        {"it is fused", [&] { toBeFused(offRoad, 5); }, None},
        {"it is back", [&] { toBeFused(offRoad, -5); }, OffRoadIntroduction},
        {"the chosen car is fused", [&] { toBeFused(chosen, 5); }, None},
        {"that one is back", [&] { toBeFused(chosen, -5); }, OffRoadIntroduction},
        {"the daily race counts as learnt, but opens the ladder only with a try",
         [] { SetTutorial(FTUEStory::OffRoad, OffRoadLadder1, OffRoadIntroduction); }, None},
        {"it was tried", [&] { progressIn(CarClass::OffRoad)->dailyClassRacesAttempted = 1; },
         OffRoadLadder1},
        {"Italy is due as well",
         [] {
             EnterClass(CarClass::Italy);
             SetTutorial(FTUEStory::Italy, ItalyIntroduction, None);
         },
         OffRoadLadder1},
        {"the off-road car is sold", [&] { SellAllBut(CarClass::Italy); }, ItalyIntroduction},
        {"the first start of an easy race failed",
         [&] {
             for (int32_t tier = 1; tier <= 3; ++tier) Progress(tier).easyMoneyRacesAttempted = 0;
             // Takes back the Italian lesson from the cases before, which could otherwise still
             // lead and hide the result of this one.
             SetTutorial(FTUEStory::Italy, None, None);
             SetTutorial(FTUEStory::MainFTUE, LadderIntroduction, EasyMoneyIntroduction);
         },
         None},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        c.change();
        // Null when no lesson leads, which the table writes as None.
        const RaceLesson* lesson = LeadingLesson();
        EXPECT_EQ(NameOf(lesson ? lesson->step : None), NameOf(c.leading));
        // Easy money is the race of none of the lessons expected above, so it is locked exactly
        // while one of them leads. Were it locked without a lesson, the player would have nowhere
        // to go.
        EXPECT_EQ(DetermineState(*NextRace(Kind::EasyMoney, 3)).isLocked, lesson != nullptr);
        EXPECT_EQ(Game::FTUEManager()->IsAnyFTUEStepStarted(), lesson != nullptr) << "\"back\" is closed";
    }
}

TEST_F(RaceEntry, ALessonEndsWithItsRaceAlsoWhenTheGameWasClosedThere) {
    using enum FTUEStep;
    const auto hasLearnt = [](FTUEStory story, FTUEStep step) {
        return Game::FTUEManager()->IsFTUEStepCompleted(story, step);
    };
    EnterClass(CarClass::TracksAndLaps);
    SetTutorial(FTUEStory::TracksAndLaps, TracksAndLapsIntroduction, None);
    // A copy, so that the attempt reaches the game with the event below and not by writing into
    // its record beforehand.
    const auto tier = Game::UserTierManager()->GetClassUserTiers(CarClass::TracksAndLaps).First().Clone();
    tier->bossRacesAttempted = 1;
    EventRouter::Route(GameEventCode::Network_ReceivedUserTier, tier);
    EXPECT_FALSE(hasLearnt(FTUEStory::TracksAndLaps, TracksAndLapsIntroduction)) << "it wants a win";
    // Written without another event, like a win whose report the tutorial missed. It counts only
    // because the game holds the object that was routed above.
    tier->bossRacesWon = 1;
    // Hands the manager its own progress again, which makes it compare the open lessons with what
    // has been won meanwhile.
    Game::FTUEManager()->ReceiveFTUEProgress(Game::FTUEManager()->Progress());  // as at the next start
    EXPECT_TRUE(hasLearnt(FTUEStory::TracksAndLaps, TracksAndLapsIntroduction));
}

TEST_F(RaceEntry, ATierIsAnnouncedAlsoWhenItsRaceWasReportedWhileTheGameWasClosed) {
    const auto progress = Make<FTUEProgress>();
    progress->ftueStory = FTUEStory::Tiers;
    // Started and completed are the same step, so nothing is running. Receiving this progress must
    // itself start the next step, as no race result will follow to do it.
    progress->lastStepStarted = progress->lastStepComplete = FTUEStep::CompleteTier1;
    Game::FTUEManager()->ReceiveFTUEProgress({progress});
    EXPECT_TRUE(Game::FTUEManager()->IsFTUEStepStarted(FTUEStory::Tiers, FTUEStep::CompleteTier2));
}

TEST_F(RaceEntry, APartIsSoughtOnlyInRacesThatCanStillPayIt) {
    // Set before NextRace, so that the race asked for is one of an unclimbed ladder.
    Progress(1).ladderRacesWon = 0;
    const Payload race = NextRace(Kind::Ladder, 1);
    const auto reward = RaceEventsDatabase::GetRewardByGUID(race->RaceEvent()->RewardID);
    const Guid part = reward->m_bonusRewards->m_possibleResources.at(0).m_id;
    // The two ends of the ladder: nothing won, when the race can still pay the part, and as many
    // wins as there are races, when it can't.
    for (const int32_t won : {0, race->TierEvent()->RaceEvents.Count()}) {
        Progress(1).ladderRacesWon = won;
        const auto drops = GetEventsThatDropResource(part);
        // The part may drop in other races too, so the list is searched for this ladder and not
        // just checked for being empty.
        const bool isListed = std::ranges::any_of(drops, [](const ResourceDrop& drop) {
            return drop.race->RaceEventType() == Kind::Ladder && drop.race->CarClass() == CarClass::Road &&
                   drop.race->Tier() == 1;
        });
        EXPECT_EQ(isListed, won == 0);
    }
}

TEST_F(RaceEntry, ASeriesListsItsRacesAndLeavesGaps) {
    Progress(3).ladderRacesWon = 2;
    // With two wins the next race is the one at index 2, so removing the data of index 1 below
    // doesn't touch the payload.
    const Payload race = NextRace(Kind::Ladder, 3);
    RaceEventsDatabase::RemoveRaceEventData(
        RaceEventsDatabase::GetRaceEventByGUID(race->TierEvent()->RaceEvents[1]->RaceEventGuid));
    const RacePrizeList list = *PrizeListOf(*race);
    std::string seen;
    for (size_t i = 0; i < 3; ++i)
        seen += list.prizes[i].RaceName + (list.prizes[i].RaceCompleted  ? " won, "
                                           : list.prizes[i].RaceSelected ? " next, "
                                                                         : "");
    // Race 2 is left out, but the others keep their numbers: the next race is still Race 3,
    // although it is now second in the list.
    EXPECT_EQ(seen, "Race 1 won, Race 3 next, Race 4");
    EXPECT_EQ(list.snapTo, 3);
    EXPECT_FALSE(PrizeListOf(*NextRace(Kind::Ladder, 4)));
}

TEST(RaceEntryPrizes, TheOptionChoosesBetweenBonusAndMoney) {
    using enum RewardType;
    using Option = ShowBonusOption;
    struct Case {
        Option option;
        RewardType bonus;
        int32_t gold, cash;
        float resourceChance;
        const char* expected;
    };
    // The option decides which bonus may be shown. One that doesn't fit gives way to gold, and
    // without gold to cash: an XP bonus under OnlyGoldOrKeysOrCar ends at "Cash 900". A part is
    // shown only if it is certain, so a chance of 0.9 gives cash and 1 gives "Resource 2". The
    // last case has nothing to offer and expects a null prize.
    const Case cases[] = {
        {Option::OnlyCar, Car, 5, 900, 1, "Car 7"},
        {Option::OnlyCar, Customisation, 5, 900, 0, "Gold 5"},
        {Option::OnlyCustomisation, Customisation, 5, 900, 0, "Customisation 7"},
        {Option::OnlyGoldOrKeysOrCar, SilverKeys, 0, 900, 0, "SilverKeys 7"},
        {Option::OnlyGoldOrKeysOrCar, XP, 0, 900, 0, "Cash 900"},
        {Option::All, FusionCredits, 0, 900, 0, "FusionCredits 7"},
        {Option::None, Car, 0, 900, 0.9f, "Cash 900"},
        {Option::None, Car, 0, 900, 1, "Resource 2"},
        {Option::All, None, 0, 0, 0, "nothing"},
    };
    for (const Case& c : cases) {
        const auto reward = Make<RaceEventReward>();
        reward->m_goldForWin = c.gold;
        reward->m_cashForWin = c.cash;
        // Money for losing must not appear as a prize; the case without gold and cash still
        // expects "nothing".
        reward->m_cashForFail = 50;
        reward->m_additionalRewardArray.resize(1);
        reward->m_additionalRewardArray[0].m_additionalRewardType = c.bonus;
        reward->m_additionalRewardArray[0].m_additionalRewardAmount = 7;
        reward->m_bonusRewards = Make<RaceEventReward::BonusRewards>();
        reward->m_bonusRewards->m_nResourcesChance = {c.resourceChance};
        reward->m_bonusRewards->m_possibleResources = {{100, Guid::Random(), 2}};
        const Shared<RewardItemData> prize = GetRewardItemData(reward, c.option);
        EXPECT_EQ(prize ? Format("{0} {1}", NameOf(prize->m_type), prize->m_value0) : "nothing", c.expected);
    }
}

TEST(RaceEntryPrizes, OneOfSeveralPartsIsCertainToo) {
    struct Case {
        float draw, chance;  // of each of two parts
        int least;
        const char* expected;
    };
    // The draw counts up to 1 and the parts in percent, and both must be complete. Two parts of 50
    // make 100, so some part is certain, while 49 and 49 leave 2 percent without one and fall back
    // to cash. Different amounts are shown as a range, so 1 and 3 become "1-3".
    for (const Case& c : {Case{1, 50, 3, "Resource 3"}, Case{1, 50, 1, "Resource 1-3"},
                          Case{1, 49, 3, "Cash 900"}, Case{0.9f, 50, 3, "Cash 900"}}) {
        const auto reward = Make<RaceEventReward>();
        reward->m_cashForWin = 900;
        reward->m_bonusRewards = Make<RaceEventReward::BonusRewards>();
        reward->m_bonusRewards->m_nResourcesChance = {c.draw, 0};
        reward->m_bonusRewards->m_possibleResources = {{c.chance, Guid::Random(), c.least},
                                                       {c.chance, Guid::Random(), 3}};
        const Shared<RewardItemData> prize = GetRewardItemData(reward, ShowBonusOption::None);
        EXPECT_EQ(Format("{0} {1}", NameOf(prize->m_type), prize->ValueString()), c.expected);
    }
}

TEST(RaceEntryPrizes, EasyMoneyOffersTheSameRaceInEachDifficulty) {
    struct Case {
        int easy, medium, hard, index;
        std::array<int, 3> expected;
    };
    // The index runs through easy, medium and hard in turn, and the place within the tapped
    // difficulty is looked up in the other two. With 3, 3, 3 races, index 1 is place 1 and gives
    // 1, 4 and 7. A shorter list offers its last race: with 4, 2, 2, index 3 is place 3, so medium
    // gives 5 and hard 7. A difficulty without races gives none, written as -1.
    for (const Case& c :
         {Case{3, 3, 3, 1, {1, 4, 7}}, Case{3, 3, 3, 8, {2, 5, 8}}, Case{4, 2, 2, 3, {3, 5, 7}},
          Case{1, 3, 2, 3, {0, 3, 5}}, Case{2, 0, 0, 1, {1, -1, -1}}}) {
        const auto event = Make<TierEvent>();
        for (int i = 0; i < c.easy + c.medium + c.hard; ++i) {
            // Each race goes into the common list and, as the same object, into the list of its
            // difficulty, in the order the index relies on.
            event->AddRaceEvent(Make<TierRaceEventData>());
            (i < c.easy              ? event->RaceEventsEasy
             : i < c.easy + c.medium ? event->RaceEventsMedium
                                     : event->RaceEventsHard)
                .Add(event->RaceEvents.Last());
        }
        const auto tapped = Make<RaceEventPayload>(CarClass::Road, 1, Kind::EasyMoney, MapSlotIndex::None,
                                                   Guid(), event, 0, RaceEventOpenContext::WorldMap, false);
        tapped->RaceEventIndex = c.index;
        const auto offered = BuildRaceEventPayloadsForDifficulties(tapped);
        // The tapped payload itself has to be among the offers, exactly once, and not a copy of
        // it.
        EXPECT_EQ(std::ranges::count(offered, tapped), 1);
        for (size_t i = 0; i < 3; ++i) EXPECT_EQ(offered[i] ? offered[i]->RaceEventIndex : -1, c.expected[i]);
    }
}

}  // namespace
}  // namespace torvex::game
