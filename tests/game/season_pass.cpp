// The game's season pass: levels and prices, prizes that are left, and what the backend tells of goals.
#include "game/data/pass_levels.h"
#include "game/player/ftue_manager.h"
#include "game/player/season_goals.h"
#include "game/player/torvex_pass_manager.h"
#include "game/synced_player.h"

namespace torvex::game {
namespace {

using Event = BattlePassEventCode;

// A level is reached as soon as its points are, and levels count from 1. LevelAt is therefore the
// number of thresholds at or below the points: 99 gives 1, 100 gives 2, and 400 gives 5 because
// the last two levels share that threshold. Below the first threshold the answer is 0.
TEST(PassLevels, KnowLevelsAndPrices) {
    // Each pair is a level's threshold and its full price. With 100 as the price throughout, the
    // expected price can be read as the percentage of points still missing.
    const PassLevels levels({{0, 100}, {100, 100}, {250, 100}, {400, 100}, {400, 100}});
    const struct {
        const char* name;
        int32_t points, level;
        // CostToSkip prices the target level alone, not the way there. At 130 points level 3 lacks
        // 120 of the 150 points between 100 and 250, which makes 80. At 139 it lacks 111, which
        // makes 74. Level 4 isn't begun yet and costs its full 100. A level that is reached or
        // that doesn't exist costs 0.
        int32_t target, price;
    } cases[] = {
        {"no points", 0, 1, 2, 100},
        {"one short", 99, 1, 2, 1},
        {"just reached", 100, 2, 3, 100},
        {"part of the way", 130, 2, 3, 80},
        {"rounded up", 139, 2, 3, 74},
        {"a level further on costs all", 130, 2, 4, 100},
        {"a reached level costs nothing", 130, 2, 2, 0},
        {"two levels at once", 400, 5, 5, 0},
        {"a level that doesn't exist", 130, 2, 6, 0},
        {"below the first one", -1, 0, 1, 100},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(levels.LevelAt(c.points), c.level);
        EXPECT_EQ(levels.CostToSkip(c.target, c.points), c.price);
    }
    // Without levels there is no threshold to pass, so even 1000 points stay at level 0.
    EXPECT_EQ(PassLevels().LevelAt(1000), 0);
}

TEST(PassRecords, TakeWhatTheyKnowAndSkipTheRest) {
    // currentPoints comes twice and the later 70 must win over 5. Between the two stands a nested
    // array with an object in it, which the parser has to step over without losing its place, or
    // the keys behind it would be lost.
    const auto claim = ParseJson<TXBattlePassClaimPrizesResponse>(
        R"({"battlePassData": {"currentPoints": 5, "needToRefresh": {"since": [1, {}]}, "currentPoints": 70,
            "weeklyGoalProgress": [null, {"goalIndex": 3}]}, "battlePassLevelUps": 2})");
    ASSERT_TRUE(claim && claim->battlePassData);
    EXPECT_EQ(claim->battlePassLevelUps, 2);
    const BattlePassPlayerData& player = *claim->battlePassData;  // all of it, not a change
    EXPECT_EQ(player.currentPoints, 70);
    // A key that is absent leaves a list that doesn't exist.
    EXPECT_FALSE(player.prizeLevelsClaimed.Exists());
    // A null in an array keeps its place as an empty pointer. Dropping it would move goal 3 from
    // place 1 to place 0.
    ASSERT_EQ(player.weeklyGoalProgress.Count(), 2);
    EXPECT_FALSE(player.weeklyGoalProgress[0]);
    EXPECT_EQ(player.weeklyGoalProgress[1]->goalIndex, 3);

    // An enum value may come by name or by number, so "Boss" in quotes and a bare 2 must give the
    // same result. The inner quotes belong to the JSON text.
    for (const char* icon : {R"("Boss")", "2"}) {
        const auto pass =
            ParseJson<TXBattlePass>(R"({"levels": null, "iconImageType": )" + std::string(icon) + "}");
        EXPECT_EQ(pass->iconImageType, TXBattlePass::BattlePassIconImageType::Boss) << icon;
        // An explicit null leaves the list in the same state as a missing key.
        EXPECT_FALSE(pass->levels.Exists());
    }
}

// Most tests here hand records straight to the EventRouter under the network's event codes, so the
// manager's bookkeeping is tested with known numbers. The last ones before the benchmark let the
// manager send its own requests and wait with Run or Settle.
class Pass : public SyncedPlayer {
protected:
    // Asks Game anew on each call, so no test holds a reference to the manager across a Restart().
    static TorvexPassManager& Manager() { return *Game::TorvexPassManager(); }

    // Three levels, each with both prizes, and two goals of each kind.
    static Shared<TXBattlePass> MakePass() {
        const auto pass = Make<TXBattlePass>();
        pass->id = Guid::Random();
        // The season began an hour ago and lasts 28 days, so it is running whenever the test is.
        pass->startDate = Game::ServerUtcDateTime().AddSeconds(-3600);
        pass->endDate = pass->startDate.AddSeconds(28 * 86'400.0);
        pass->levels = List<Shared<PassLevel>>::New();
        // These thresholds decide the levels in the tests below: 0 to 99 points is level 1, 100 to
        // 249 is level 2, and 250 or more is level 3.
        for (const int32_t points : {0, 100, 250}) {
            pass->levels.Add(Make<PassLevel>());
            pass->levels.Last()->points = points;
            pass->levels.Last()->costToSkip = 100;
            // One Reward is made and goes into both lists. A mark set on it through proRewards
            // therefore shows in amateurRewards of the same level too.
            pass->levels.Last()->amateurRewards = pass->levels.Last()->proRewards = {Make<Reward>()};
        }
        // Daily and weekly goals use the same indexes, so an index names a goal only together with
        // its kind.
        for (auto* goals : {&pass->dailyGoals, &pass->weeklyGoals}) {
            *goals = {Make<Goal>(), Make<Goal>()};
            (*goals)[1]->goalIndex = 1;
            for (const Shared<Goal>& goal : *goals) goal->pointsWorth = 50;
        }
        return pass;
    }
    // A whole player record, which replaces what the manager knew. Its points are the total, with
    // finished goals already counted in, unlike the record that Change makes.
    static Shared<BattlePassPlayerData> PlayerData(int32_t points, const List<int32_t>& claimed = {}) {
        const auto data = Make<BattlePassPlayerData>();
        data->currentPoints = points;
        data->prizeLevelsClaimed = claimed;
        return data;
    }
    static Shared<GoalProgress> Progress(int32_t index, bool isComplete) {
        const auto progress = Make<GoalProgress>();
        progress->goalIndex = index;
        progress->type = static_cast<int32_t>(GoalTypeEnum::Spend);
        progress->isComplete = isComplete;
        return progress;
    }
    // A change carries goal progress but no total, so the manager itself has to add the points of
    // a goal that has just been completed. Without a second argument it tells nothing of weekly
    // goals.
    static Shared<BattlePassData> Change(const List<Shared<GoalProgress>>& daily,
                                         const List<Shared<GoalProgress>>& weekly = {}) {
        const auto change = Make<BattlePassData>();
        change->battlePassDailyGoalProgress = daily;
        change->battlePassWeeklyGoalProgress = weekly;
        return change;
    }
};

// Prize indexes run through the free prizes first and then through the pro ones. With three
// levels, level 1 has 0 and 3, level 2 has 1 and 4, level 3 has 2 and 5. The answer goes level by
// level with the free prize first, so a pro at 250 points who has claimed 0 gets 3, 1, 4, 2, 5.
TEST_F(Pass, PrizesThatAreLeftFollowTheLevelTheProPassAndTheClaims) {
    const struct {
        const char* name;
        int32_t points;
        bool isPro;
        List<int32_t> claimed;
        std::vector<int32_t> indexes;
        // Levels with something left, not prizes: the five prizes of the player who turned pro
        // later lie on three levels. Claimed numbers outside 0 to 5, such as 6, -1 and 77, take
        // nothing away.
        int32_t levels;
    } cases[] = {
        {"free ones", 250, false, {0}, {1, 2}, 2},
        {"turned pro later", 250, true, {0}, {3, 1, 4, 2, 5}, 3},
        {"numbers that mean nothing", 100, false, {6, -1, 77}, {0, 1}, 2},
        {"all claimed", 100, false, {0, 1}, {}, 0},
        {"no list", 0, false, {}, {0}, 1},
    };
    // The pass is routed once for all rows, while each row brings a whole player record that
    // replaces the claims and points of the row before.
    EventRouter::Route(Event::Network_ReceivedBattlePass, MakePass());
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const auto data = PlayerData(c.points, c.claimed);
        data->isPro = c.isPro;
        EventRouter::Route(Event::Network_ReceivedBattlePassPlayerData, data);
        EXPECT_EQ(Manager().GetPrizeIndexesLeftToClaim(), c.indexes);
        EXPECT_EQ(Manager().GetAmountPrizeLevelsToClaim(), c.levels);
    }
}

TEST_F(Pass, TheBigPrizeIsTheFirstThatIsMarked) {
    const auto pass = MakePass();
    // The test changes the pass after it was routed, so it is routed again before each question.
    // The second half of the pair is the level, counted from 1.
    const auto bigPrizeLevel = [&] {
        EventRouter::Route(Event::Network_ReceivedBattlePass, pass);
        return Manager().GetBigPrize().second;
    };
    const auto reward = [](bool isBig) {
        const auto made = Make<Reward>();
        made->isBigPrize = isBig;
        return made;
    };
    EXPECT_EQ(bigPrizeLevel(), 3) << "without a mark, the last pro prize";
    // Both lists are replaced by new ones with a Reward of their own, because the one from
    // MakePass is shared between the two kinds. Two marks now compete, and the lower level wins
    // even though its prize is the free one.
    pass->levels[2]->proRewards = {reward(true)};
    pass->levels[1]->amateurRewards = {reward(true)};
    EXPECT_EQ(bigPrizeLevel(), 2);
    EXPECT_EQ(Manager().GetBigPrize().first, pass->levels[1]->amateurRewards[0]);
}

// An empty entry still counts as a level: with the first one missing, a mark at place 1 is still
// level 2. If the last level is missing and nothing is marked, there is no big prize at all: the
// manager answers level 0 and no reward rather than falling back to an earlier level.
TEST_F(Pass, ALevelMayBeMissing) {
    const struct {
        const char* name;
        int32_t missing, marked;  // from 0; no mark at -1
        int32_t bigPrizeLevel;
    } cases[] = {
        {"before the marked prize", 0, 1, 2},
        {"behind the marked prize", 2, 1, 2},
        {"the last one, which holds the big prize without a mark", 2, -1, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const auto pass = MakePass();
        if (c.marked >= 0) pass->levels[c.marked]->proRewards[0]->isBigPrize = true;
        pass->levels[c.missing] = nullptr;
        EventRouter::Route(Event::Network_ReceivedBattlePass, pass);
        EventRouter::Route(Event::Network_ReceivedBattlePassPlayerData, PlayerData(250));
        EXPECT_EQ(Manager().GetBigPrize().second, c.bigPrizeLevel);
        EXPECT_EQ(Manager().GetBigPrize().first != nullptr, c.bigPrizeLevel > 0);
    }
}

TEST_F(Pass, AChangeAddsAGoalsPointsOnceAndAWholeRecordNone) {
    EventRouter::Route(Event::Network_ReceivedBattlePass, MakePass());
    const auto data = PlayerData(60);
    EventRouter::Route(Event::Network_ReceivedBattlePassPlayerData, data);  // without any goals
    int announced = 0, pointsThen = 0;
    // The listener reads the points while GoalComplete is being announced. pointsThen at 110
    // proves that the goal's points are added before anyone hears of it.
    const RouterSubscription counting = EventRouter::Global().Subscribe(EventHandler([&] {
                                                                            ++announced;
                                                                            pointsThen =
                                                                                Manager().GetCurrentPoints();
                                                                        }),
                                                                        {Event::GoalComplete});

    // Both goals with index 0 become known as unfinished. Only the daily one is finished next, so
    // a manager that mixed up the two kinds would show here.
    EventRouter::Route(Event::Network_ReceivedBattlePassData,
                       Change({Progress(0, false)}, {Progress(0, false)}));
    // The same change comes twice, but only the step from unfinished to finished counts: 60 + 50 =
    // 110 points and one announcement, not 160 and two.
    for (int twice = 0; twice < 2; ++twice)
        EventRouter::Route(Event::Network_ReceivedBattlePassData, Change({Progress(0, true)}));
    EXPECT_EQ(std::tuple(announced, pointsThen, Manager().GetCurrentPoints()), std::tuple(1, 110, 110));
    EXPECT_EQ(Manager().GetCurrentLevel(), 2);
    EXPECT_EQ(Manager().TakeFirstGoalCompletedToShow(), Manager().GetCurrentPass()->dailyGoals[0]);

    // This record finishes the weekly goal as well, and its 160 already holds that goal's 50. The
    // total must be taken as it stands, not raised to 210, and no GoalComplete goes out.
    const auto whole = PlayerData(160);
    whole->dailyGoalProgress = {Progress(0, true)};
    whole->weeklyGoalProgress = {Progress(0, true)};
    EventRouter::Route(Event::Network_ReceivedBattlePassPlayerData, whole);
    EXPECT_EQ(std::pair(announced, Manager().GetCurrentPoints()), std::pair(1, 160));
    // Two goals are complete in the record, yet just one is listed to be shown.
    EXPECT_EQ(Manager().GetGoalsCompletedToShow().Count(), 1);

    // A payload of the wrong type means different things by event. A change that can't be read is
    // ignored and the points stay, while a player record or a pass that can't be read clears what
    // was there.
    EventRouter::Route(Event::Network_ReceivedBattlePassData, 5);  // no such record
    EXPECT_EQ(Manager().GetCurrentPoints(), 160);
    EventRouter::Route(Event::Network_ReceivedBattlePassPlayerData, 5);
    EXPECT_EQ(Manager().GetCurrentPoints(), 0);
    EventRouter::Route(Event::Network_ReceivedBattlePass, 5);
    // The level amount is -1 without a pass, which keeps it apart from a pass with no levels.
    EXPECT_EQ(std::pair(Manager().GetPassLevelAmount(), Manager().GetCurrentLevel()), std::pair(-1, 0));
}

TEST_F(Pass, WithoutASeasonNoGoalIsShownAsCompleted) {
    EventRouter::Route(Event::Network_ReceivedBattlePass, MakePass());
    const auto data = PlayerData(60);
    data->dailyGoalProgress = {Progress(0, false)};
    EventRouter::Route(Event::Network_ReceivedBattlePassPlayerData, data);
    // The pass goes but the player's progress stays. The goal completed next has an entry in the
    // progress and no Goal to go with it, so nothing may be queued for display.
    EventRouter::Route(Event::Network_ReceivedBattlePass, 5);  // no such record
    EventRouter::Route(Event::Network_ReceivedBattlePassData, Change({Progress(0, true)}));
    EXPECT_FALSE(Manager().TakeFirstGoalCompletedToShow());
}

// Between the first check and the later ones only the tutorial's progress changes, so it alone
// turns the answer. One matching type in the list is enough; a list without a match, or an empty
// one, gives false.
TEST_F(Pass, GoalsCountOnlyAfterTheTutorial) {
    const auto data = PlayerData(0);
    data->dailyGoalProgress = {Progress(0, false)};
    EventRouter::Route(Event::Network_ReceivedBattlePassPlayerData, data);
    EXPECT_FALSE(IsGoalTypeActive({GoalTypeEnum::Spend}));
    const auto story = Make<FTUEProgress>();
    story->ftueStory = FTUEStory::MainFTUE;
    story->lastStepStarted = story->lastStepComplete = FTUEStep::FirstBossRaceAvailable;
    Game::FTUEManager()->UpdateFTUEProgress(story);
    EXPECT_TRUE(IsGoalTypeActive({GoalTypeEnum::Race, GoalTypeEnum::Spend}));
    EXPECT_FALSE(IsGoalTypeActive({GoalTypeEnum::Race}));
    EXPECT_FALSE(IsGoalTypeActive({}));
}

TEST_F(Pass, TheNextFetchComesForwardButNotTooSoon) {
    // Tells whether the pass changed during the given seconds. Counter and subscription live just
    // for this call, so an earlier fetch doesn't count.
    const auto isFetched = [&](double seconds) {
        int changes = 0;
        const RouterSubscription counting =
            EventRouter::Global().Subscribe(EventHandler([&] { ++changes; }), {Event::BattlePassChanged});
        Run(seconds);
        return changes > 0;
    };
    Run(5);
    Manager().UpdateWhenAllowed();
    // Five seconds have passed and 25 are left, so the early fetch keeps a distance of about 30
    // seconds from the last one. The next two checks enclose that moment: nothing up to second 25,
    // then a fetch by second 33.
    EXPECT_NEAR(Manager().SecondsUntilUpdate(), 25, 1);
    EXPECT_FALSE(isFetched(20));
    EXPECT_TRUE(isFetched(8));
    // After a fetch the regular wait of 900 seconds starts again. The tolerance is 8 because the
    // fetch may have come anywhere in the 8 seconds just run.
    EXPECT_NEAR(Manager().SecondsUntilUpdate(), 900, 8);

    // Forty seconds are more than the required distance, so this time the request goes out almost
    // at once.
    Run(40);
    Manager().UpdateWhenAllowed();
    EXPECT_TRUE(isFetched(2));

    // The season's time runs out, and the next one comes.
    const Guid season = Manager().GetCurrentPass()->id;
    Later((Manager().GetCurrentPass()->endDate - Game::ServerUtcDateTime()).TotalSeconds() + 1);
    Manager().UpdateWhenAllowed();
    EXPECT_TRUE(isFetched(35));
    EXPECT_NE(Manager().GetCurrentPass()->id, season);

    // A day of the pass ends, and new goals come.
    const auto goals = Manager().GetCurrentPass()->dailyGoals;
    // Here nobody calls UpdateWhenAllowed: the manager has to notice the new day by itself.
    Later((Manager().NextDayStartTime() - Game::ServerUtcDateTime()).TotalSeconds() + 1);
    EXPECT_TRUE(isFetched(35));
    EXPECT_NE(Manager().GetCurrentPass()->dailyGoals[0]->goalIndex, goals[0]->goalIndex);
}

TEST_F(Pass, FiveLevelsAreClaimedOnceAndStayClaimed) {
    // Adds exactly the points that are missing to level 6, whatever the player has at the start.
    Manager().NetworkDebugAddPassPoints(Manager().GetLevelPointsLimit(6) - Manager().GetCurrentPoints());
    Settle();
    EXPECT_EQ(Manager().GetCurrentLevel(), 6);
    const int32_t gold = Gold(), cash = Cash();
    Manager().NetworkClaimAllPrizes();
    Settle();
    EXPECT_GT(Gold(), gold);
    EXPECT_GT(Cash(), cash);
    EXPECT_FALSE(Manager().HasPrizeLevelsToClaim());
    // The claims and the level must also be there after a new start, not just in the running game.
    Restart();
    EXPECT_FALSE(Manager().HasPrizeLevelsToClaim());
    EXPECT_EQ(Manager().GetCurrentLevel(), 6);

    Manager().NetworkDebugSetIsPro(false);
    Settle();
    // After this debug call each of the six reached levels has a prize to claim again.
    EXPECT_EQ(Manager().GetAmountPrizeLevelsToClaim(), 6);
}

TEST_F(Pass, ALevelCostsWhatIsShownAndASwapKeepsItsPlace) {
    GiveMoney(50'000, 500);
    Manager().NetworkDebugAddPassPoints(70);
    Settle();
    // The price has to be read before the purchase, since it depends on the points and on the
    // level that comes next.
    const int32_t level = Manager().GetCurrentLevel(), price = Manager().GetLevelCostToSkip(level + 1);
    const int32_t gold = Gold();
    EXPECT_GT(price, 0);
    Manager().NetworkBuyBattlePassLevels(1);
    Settle();
    EXPECT_EQ(std::pair(Manager().GetCurrentLevel(), Gold()), std::pair(level + 1, gold - price));

    // The goal is followed by its place in the list, not by its index, because the index is what
    // the swap changes. Place 6 must exist, so the player needs at least seven weekly goals.
    const int32_t old = Manager().GetBattlePassPlayerData()->weeklyGoalProgress[6]->goalIndex;
    Manager().NetworkSwapGoals(old, true);
    Settle();
    const int32_t changed = Manager().GetBattlePassPlayerData()->weeklyGoalProgress[6]->goalIndex;
    EXPECT_NE(changed, old);
    EXPECT_TRUE(Manager().WeeklyGoalDictionary().Contains(changed));
    EXPECT_FALSE(Manager().WeeklyGoalDictionary().Contains(old));
    // Fetches the data again, so the last check shows that the swapped goal came back in the same
    // place and wasn't just changed locally.
    Manager().DebugUpdateNow();
    Run(2);
    EXPECT_EQ(Manager().GetBattlePassPlayerData()->weeklyGoalProgress[6]->goalIndex, changed);
}

TEST_F(Pass, BenchmarkOfALargeSeason) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    GetBattlePassDataResponse response;
    response.battlePass = MakePass();
    response.battlePassPlayerData = PlayerData(5000);
    // The last level is added again and again until there are 100. They all share the threshold of
    // 250, so 5000 points reach each of them.
    while (response.battlePass->levels.Count() < 100)
        response.battlePass->levels.Add(response.battlePass->levels.Last());
    for (const bool isWeekly : {false, true}) {
        auto& goals = isWeekly ? response.battlePass->weeklyGoals : response.battlePass->dailyGoals;
        auto& progress = isWeekly ? response.battlePassPlayerData->weeklyGoalProgress
                                  : response.battlePassPlayerData->dailyGoalProgress;
        goals = List<Shared<Goal>>::New();
        progress = List<Shared<GoalProgress>>::New();
        // Thirty goals of each kind make the 60 in the printed line. Those with an even index are
        // complete, so the manager has finished and unfinished ones to take in.
        for (int i = 0; i < 30; ++i) {
            goals.Add(Make<Goal>());
            goals.Last()->goalIndex = i;
            goals.Last()->goalString = "Overtake 12 cars";
            progress.Add(Progress(i, i % 2 == 0));
        }
    }
    // Writing the JSON stays outside the measurement, which covers reading it and routing both
    // records.
    const std::string text = ToJson(response);
    const double time = Measure([&] {
        const auto read = ParseJson<GetBattlePassDataResponse>(text);
        EventRouter::Route(Event::Network_ReceivedBattlePass, read->battlePass);
        EventRouter::Route(Event::Network_ReceivedBattlePassPlayerData, read->battlePassPlayerData);
    });
    // The time is printed and not checked, so a slow machine doesn't fail the test.
    std::printf("read and take in a pass of 100 levels and 60 goals %8.2f ms   (aim: under 2 ms)\n", time);
}

}  // namespace
}  // namespace torvex::game
