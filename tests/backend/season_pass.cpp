// The backend's season pass: what counts for goals, what can be claimed and bought, and what it refuses.
#include "backend/client.h"
#include "core/time_text.h"
#include "game/data/api/account.h"
#include "game/data/api/inventory.h"
#include "game/data/api/ladders.h"
#include "game/data/api/live_events.h"
#include "game/data/api/pvg.h"
#include "game/data/api/seasons.h"
#include "game/data/api/sync.h"
#include "game/data/api/tutorial.h"
#include "game/data/pass_levels.h"
#include "game/data/wire/prizes.h"
#include "game/data/wire/sync_response.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {
namespace {

using namespace game;

constexpr const char *kCash = "hardCurrency2", *kGold = "hardCurrency1";
// Prize indices count from 0: below kLevels are the free ones, from kLevels to 2 * kLevels - 1
// those of the pro pass. Index 2 is thus the free prize of level 3, and index 30 the pro prize of
// level 1.
constexpr int32_t kLevels = 30, kPointsPerLevel = 150;

// Every test has a fixture and client of its own, already logged in. The helpers ask the backend
// anew at each call, so a value kept in a variable is a state from before, to compare with a later
// call.
class SeasonPass : public testing::Test {
protected:
    void SetUp() override { client.LogIn(); }

    Shared<GetBattlePassDataResponse> Get() { return client.Ask(Api::GetSeasonPass); }
    Shared<BattlePassPlayerData> Progress() { return Get()->battlePassPlayerData; }
    Guid Id() { return Get()->battlePass->id; }
    void AddPoints(int32_t points) { client.Ask(Api::DebugAddPassPoints, {Id(), points}); }
    int32_t Points() { return Progress()->currentPoints; }
    int32_t Gold() { return client.Ask(Api::Sync)->user->gold(); }
    // The backend's time and not this machine's, since the tests move it with Later and reckon
    // from it.
    DateTime ServerTime() { return DateTime::ParseIso(*client.Ask(Api::TimeSync)->serverTime).value(); }

    // Sends a request that must fail with this reason and must leave no trace: the whole progress,
    // compared as JSON, and the gold have to be the same afterwards. Q is deduced from the
    // endpoint alone, because type_identity_t keeps the request out of deduction; that lets
    // callers write it as a braced list.
    template <class Q, class T>
    void ExpectRefused(const char* reason, const Endpoint<Q, T>& endpoint,
                       const std::type_identity_t<Q>& request) {
        const std::string before = ToJson(*Progress());
        const int32_t gold = Gold();
        // Send gives the bare reply, whose status and body are looked at here.
        const HttpReply reply = client.Send(endpoint, request);
        EXPECT_TRUE(reply.status == 409 || reply.status == 404) << reason << ": " << reply.body;
        EXPECT_NE(reply.body.find(reason), std::string::npos) << reply.body;
        EXPECT_EQ(ToJson(*Progress()), before) << reason;
        EXPECT_EQ(Gold(), gold) << reason;
    }
    // Returns the id of the player's own car, which events are entered with, and not the id of the
    // model that was asked for.
    Guid TakeFirstCar() {
        return client.Ask(Api::ClaimFreeStarterCar, {CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid})
            ->userCar->userCarId;
    }
    static bool AsksForEntry(const GoalProgress& goal) {
        return goal.type == static_cast<int32_t>(GoalTypeEnum::EnterPvGEvent) ||
               goal.type == static_cast<int32_t>(GoalTypeEnum::EnterLadderEvent);
    }
    // Puts that goal among today's, with nothing done for it yet.
    void TakeDailyGoal(int32_t index) {
        // A copy of the list from before the swaps. If the goal is already dealt, it is first
        // swapped for another one, so that it comes back without its progress. Dealt 11, 4 and 6,
        // with 11 wanted: 11 gives way to, say, 2, and then 2 to 11.
        const auto dealt = Progress()->dailyGoalProgress;
        for (const Shared<GoalProgress>& goal : dealt)
            if (goal->goalIndex == index) client.Ask(Api::DebugSwapGoal, {index, false, {}});
        // Asks for the progress again, because the first goal may be the one that was just
        // swapped.
        client.Ask(Api::DebugSwapGoal, {Progress()->dailyGoalProgress[0]->goalIndex, false, index});
    }

    Client client;
};

TEST_F(SeasonPass, AFulfilledGoalBringsItsPointsOnceAndTheResponseTellsOfIt) {
    constexpr int32_t goal = 11;  // 8,000 cash
    TakeDailyGoal(goal);
    const int32_t before = Points();
    // 5,000 falls short of 8,000, so no points come yet. The second 5,000 makes 10,000, which is
    // reported as 8,000: progress stops at what the goal asks for.
    client.Ask(Api::DebugChangeValue, {kCash, 5000});
    EXPECT_EQ(Points(), before);
    const auto response = client.Ask(Api::DebugChangeValue, {kCash, 5000});
    ASSERT_TRUE(response->battlePassData);
    const auto moved = response->battlePassData->battlePassDailyGoalProgress;
    // Only goals that this request moved are in the response.
    ASSERT_EQ(moved.Count(), 1);
    EXPECT_EQ(std::tuple(moved[0]->goalIndex, moved[0]->isComplete, moved[0]->progression),
              std::tuple(goal, true, 8000.0f));
    EXPECT_EQ(Points(), before + 30);
    EXPECT_EQ(response->battlePassData->upgradeToNextLevelCost, Progress()->upgradeToNextLevelCost);

    // More cash after the goal is fulfilled pays nothing, and neither does a restart, which shows
    // that its completion was stored.
    client.Ask(Api::DebugChangeValue, {kCash, 1000});
    EXPECT_EQ(Points(), before + 30);
    client.Restart();
    EXPECT_EQ(Points(), before + 30);
}

TEST_F(SeasonPass, EveryDayHasItsGoalsAndEverySeasonBeginsAnew) {
    client.Later((Get()->battlePass->endDate - ServerTime()).TotalSeconds() +
                 3600);  // no season ends meanwhile
    client.LogIn();
    const auto first = Get();
    EXPECT_EQ(first->battlePassPlayerData->dailyGoalProgress.Count(), 3);
    EXPECT_EQ(first->battlePassPlayerData->weeklyGoalProgress.Count(), 20);
    // Five days deal three goals each, 15 in all, and 13 different ones must be among them. So at
    // most two deals may repeat a goal.
    std::set<int32_t> seen;
    for (int day = 0; day < 5; ++day) {
        const auto goals = Progress()->dailyGoalProgress;
        for (const Shared<GoalProgress>& goal : goals) seen.insert(goal->goalIndex);
        client.Later(86'400);
        client.LogIn();
    }
    EXPECT_EQ(seen.size(), 13u) << "all but those that ask for events";

    // The game still has yesterday's.
    client.Later(86'400 -
                 static_cast<double>(ServerTime().Ticks() % SingleDay.Ticks()) / Duration::kTicksPerSecond);
    // The step before goes exactly to the start of the next day: at 18:00 it is 21,600 seconds.
    // There is no login after it, so the client still holds the old goals and has to be told.
    EXPECT_TRUE(client.Ask(Api::DebugChangeValue, {kCash, 1})->battlePassData->needToRefresh);

    // These points must not be carried into the next season, 28 days later. The check is for less
    // than 400 and not for zero, as the login there can already count for a goal.
    AddPoints(400);
    client.Later(28 * 86'400.0);
    client.LogIn();
    const auto next = Get();
    EXPECT_NE(next->battlePass->id, first->battlePass->id);
    EXPECT_NE(next->battlePass->name, first->battlePass->name);
    EXPECT_LT(next->battlePassPlayerData->currentPoints, 400);
}

TEST_F(SeasonPass, NobodyIsAskedToEnterEventsThatHeDoesntSeeYet) {
    // Goes through all ten days even when the answer is known early, so each call moves the time
    // on by the same amount.
    const auto asksForEvents = [&] {
        bool asks = false;
        for (int day = 0; day < 10; ++day) {
            const auto goals = Progress()->dailyGoalProgress;
            for (const Shared<GoalProgress>& goal : goals) asks |= AsksForEntry(*goal);
            client.Later(86'400);
            client.LogIn();
        }
        return asks;
    };
    // A car alone is not enough to be asked. The second run differs by the tier counters that are
    // set before it.
    TakeFirstCar();
    EXPECT_FALSE(asksForEvents());
    client.Ask(Api::DebugSetTierCounters, {CarClass::Road, 1, RaceEventType::Boss, 5, 5});
    EXPECT_TRUE(asksForEvents());
}

TEST_F(SeasonPass, WhoIsAskedToEnterAnEventCanDoThat) {
    client.Ask(Api::DebugSetTierCounters, {CarClass::Road, 1, RaceEventType::Boss, 5, 5});
    const Guid car = TakeFirstCar();
    // Seconds since the season's current day began, counted from the season's start and not from
    // midnight. One day and two hours after the start gives 7,200.
    const auto intoDay = [&] {
        return std::fmod((ServerTime() - Get()->battlePass->startDate).TotalSeconds(), 86'400);
    };
    // Stops an hour before the next day of the season. At ten hours into a day this goes on by
    // 86,400 - 36,000 - 3,600 = 46,800 seconds.
    client.Later(86'400 - intoDay() - 3600);
    int asked = 0;
    for (int day = 0; day < 28; ++day) {
        SCOPED_TRACE(day);
        client.LogIn();
        // From an hour before the change of day to an hour after it, without a new login. With the
        // 79,200 seconds at the end of the loop this makes a full day, so every round begins at
        // the same hour.
        client.Later(7200);  // he plays on into the next day
        const auto goals = Progress()->dailyGoalProgress;
        EXPECT_EQ(goals.Count(), 3);
        // Tries every event that is offered. Send is used because some may refuse this car; what
        // counts is that the goals are fulfilled in the end.
        const auto events = client.Ask(Api::SyncEvents);
        for (const auto& ladder : events->ladderEvents)
            client.Send(Api::LadderRegister, {ladder->id, car, false});
        for (const auto& duels : events->pvgEvents) client.Send(Api::PvGRegister, {duels->id, car, false});
        const auto after = Progress()->dailyGoalProgress;
        for (int i = 0; i < goals.Count(); ++i) {
            // Goals are compared by position, so registering must not deal or reorder them.
            EXPECT_EQ(after[i]->goalIndex, goals[i]->goalIndex);
            if (!AsksForEntry(*goals[i])) continue;
            ++asked;
            EXPECT_TRUE(after[i]->isComplete);
        }
        client.Later(86'400 - 7200);
    }
    // Guards against a season in which no such goal was dealt, where the checks above would have
    // tested nothing.
    EXPECT_GT(asked, 0);
}

TEST_F(SeasonPass, PrizesAreClaimedOnceAndOnlyWhenTheyAreEarned) {
    AddPoints(3 * kPointsPerLevel);  // at least level 4
    const Guid pass = Id();
    ExpectRefused("season is over", Api::BattlePassClaimPrizes, {Guid::Random(), {0}});
    // Index 20 belongs to level 21, far above what these points reach.
    ExpectRefused("reached this level", Api::BattlePassClaimPrizes, {pass, {20}});
    ExpectRefused("needs the pro pass", Api::BattlePassClaimPrizes, {pass, {kLevels}});
    ExpectRefused("no such prize", Api::BattlePassClaimPrizes, {pass, {2 * kLevels}});
    ExpectRefused("no such prize", Api::BattlePassClaimPrizes, {pass, {-1}});
    // The same prize twice in one request refuses the request as a whole. Nothing of it is paid
    // out, so prize 2 can still be claimed below.
    ExpectRefused("have this prize", Api::BattlePassClaimPrizes, {pass, {2, 2}});

    const int32_t gold = Gold();
    const auto claim = client.Ask(Api::BattlePassClaimPrizes, {pass, {2}});
    EXPECT_EQ(std::pair(claim->battlePassPrizes->gold, Gold()), std::pair(8, gold + 8));
    ExpectRefused("have this prize", Api::BattlePassClaimPrizes, {pass, {2}});

    // With the pro pass, the pro prizes of all levels so far follow. Club points are paid out as cash.
    client.Ask(Api::DebugSetPassIsPro, {pass});
    const auto all = client.Ask(Api::BattlePassClaimAllPrizes, {pass});
    EXPECT_EQ(std::pair(all->clubPointsSubbedOut, all->battlePassPrizes->clubPoints), std::pair(1500, 0));
    EXPECT_EQ(all->battlePassPrizes->goldKeys, 1);
    // Claiming all a second time is answered rather than refused, and brings no further key.
    const auto again = client.Ask(Api::BattlePassClaimAllPrizes, {pass});
    EXPECT_EQ(again->battlePassPrizes->goldKeys, 0);
}

TEST_F(SeasonPass, WhatWasReachedIsCollectedAfterTheSeason) {
    const Guid pass = Id();
    client.Ask(Api::DebugSetPassIsPro, {pass});
    AddPoints(2 * kPointsPerLevel);
    client.Ask(Api::BattlePassClaimPrizes, {pass, {0}});
    // Worked out from the real points and not from those added above, because the login may have
    // brought some too.
    const int32_t level = PassLevels(Get()->battlePass->levels).LevelAt(Points());
    EXPECT_FALSE(client.Ask(Api::Sync)->endedBattlePass) << "it still runs";

    client.Later(28 * 86'400.0);
    client.LogIn();
    const auto ended = client.Ask(Api::Sync)->endedBattlePass;
    ASSERT_TRUE(ended);
    // Each level reached has a free and a pro prize, and prize 0 is already claimed. At level 4
    // that leaves 8 - 1 = 7.
    EXPECT_EQ(std::tuple(ended->id, ended->level, ended->prizesLeft.Count()),
              std::tuple(pass, level, 2 * level - 1));
    // Index level is the prize of the level after the last one reached. The end of the season
    // doesn't open it.
    ExpectRefused("reached this level", Api::BattlePassClaimPrizes, {pass, {level}});
    // The claim names the old pass, while the progress in the response is that of the new one.
    // Id() below already gives the new pass.
    const auto claim = client.Ask(Api::BattlePassClaimPrizes, {pass, ended->prizesLeft.All()});
    EXPECT_EQ(claim->battlePassPrizes->goldKeys, 1) << "of the pro pass";
    EXPECT_EQ(claim->battlePassData->passId, Id().ToString()) << "the game goes on with the new season";
    ExpectRefused("have this prize", Api::BattlePassClaimPrizes, {pass, {1}});
    // With nothing left to collect, the old season is no longer mentioned.
    EXPECT_FALSE(client.Ask(Api::Sync)->endedBattlePass);
}

TEST_F(SeasonPass, LevelsCostWhatIsMissingAndNoOtherPriceIsTaken) {
    client.Ask(Api::DebugResetPassProgress, {Id()});
    const auto pass = Get();
    const PassLevels levels(pass->battlePass->levels);
    // Points() is taken off, so that the player stands exactly 50 points above the limit of level
    // 1, whatever he had before.
    AddPoints(levels.PointsLimit(1) + 50 - Points());  // on the way to level 2
    const int32_t price = Progress()->upgradeToNextLevelCost;
    // A whole level costs 20. What is already gained towards it is deducted, and the rest is
    // rounded up.
    EXPECT_EQ(price, 15);  // 14.4 of 20
    const Guid id = pass->battlePass->id;
    // Leaves exactly the price of two levels: 15 for the one begun and 20 for a whole one, 35 in
    // all.
    client.Ask(Api::DebugChangeValue, {kGold, price + 20 - Gold()});
    ExpectRefused("price has changed", Api::BuyPassLevels, {1, id, price - 1});
    // From level 1 only 29 levels remain, so 30 are too many at any price.
    ExpectRefused("no more levels", Api::BuyPassLevels, {kLevels, id, 600});
    ExpectRefused("no more levels", Api::BuyPassLevels, {0, id, 0});
    // 15 + 40 = 55 is the right price of three levels, so this gets past the price check and fails
    // for want of gold.
    ExpectRefused("Not enough", Api::BuyPassLevels, {3, id, price + 40});
    const auto bought = client.Ask(Api::BuyPassLevels, {2, id, price + 20});
    EXPECT_EQ(Gold(), 0);
    EXPECT_EQ(levels.LevelAt(bought->battlePassPlayerData->currentPoints), 3);
    // The next level costs the full 20 again: the 50 points were already used up in the price of
    // the first one.
    EXPECT_EQ(bought->battlePassPlayerData->upgradeToNextLevelCost, 20);
}

TEST_F(SeasonPass, ASwappedGoalKeepsItsPlace) {
    client.Ask(Api::DebugChangeValue, {kGold, 100});
    const auto before = Progress()->weeklyGoalProgress;
    // The client sends the price that it showed, and both amount and currency must match: 4 gold
    // is refused, and so is 5 cash.
    ExpectRefused("price has changed", Api::SwapGoals, {before[7]->goalIndex, kGold, 4, false, true});
    ExpectRefused("price has changed", Api::SwapGoals, {before[7]->goalIndex, kCash, 5, false, true});
    ExpectRefused("isn't yours", Api::SwapGoals, {999, kGold, 5, false, true});

    const int32_t gold = Gold();
    const auto swapped = client.Ask(Api::SwapGoals, {before[7]->goalIndex, kGold, 5, false, true});
    EXPECT_EQ(Gold(), gold - 5);
    const auto after = Get();
    // Only position 7 may change. The pass's own list of weekly goals must show the new goal at
    // the same position, as the two lists belong together.
    for (int i = 0; i < 20; ++i)
        EXPECT_EQ(after->battlePassPlayerData->weeklyGoalProgress[i]->goalIndex,
                  i == 7 ? swapped->newGoal->goalIndex : before[i]->goalIndex);
    EXPECT_EQ(after->battlePass->weeklyGoals[7]->goalIndex, swapped->newGoal->goalIndex);

    const int32_t complete = after->battlePassPlayerData->weeklyGoalProgress[0]->goalIndex;
    // Far more progress than needed, so the goal is complete whichever one was dealt first.
    client.Ask(Api::DebugSetPassGoalPoints, {Id(), complete, 1'000'000, true});
    ExpectRefused("is complete", Api::SwapGoals, {complete, kGold, 5, false, true});
}

// Today's visit was counted when the day began, and too few days may be left for a goal of several.
TEST_F(SeasonPass, NoSwapBringsAVisitThatCanNotBeCountedAnyMore) {
    const auto pass = Get()->battlePass;
    // Leaves two days of the season.
    client.Later((pass->endDate - ServerTime()).TotalSeconds() - 2 * 86'400);
    client.LogIn();
    const auto isVisit = [](const auto& goal) {
        return goal->type == static_cast<int32_t>(GoalTypeEnum::LogIn);
    };
    for (const bool isWeekly : {false, true}) {
        // Asked anew at each use, as every swap changes the list. The loop below goes through one
        // copy, which its own swaps don't touch.
        const auto goals = [&] {
            return isWeekly ? Progress()->weeklyGoalProgress : Progress()->dailyGoalProgress;
        };
        for (const auto& goal : goals())
            if (isVisit(goal)) client.Ask(Api::DebugSwapGoal, {goal->goalIndex, isWeekly, {}});
        // The goals that the backend chose as replacements must not be visits either.
        EXPECT_TRUE(std::ranges::none_of(goals(), isVisit));
        // Here the visits are asked for by index, two among the weekly goals and one among the
        // daily ones, and each is refused with a conflict.
        for (const int32_t visit : isWeekly ? std::vector{119, 127} : std::vector{8})
            EXPECT_EQ(client.Send(Api::DebugSwapGoal, {goals()[0]->goalIndex, isWeekly, visit}).status, 409);
    }
}

TEST_F(SeasonPass, AVeteranGetsLevelsAtOnce) {
    client.Ask(Api::DebugResetPassProgress, {Id()});
    const PassLevels levels(Get()->battlePass->levels);
    // 80 points beyond the limit of level 9, so that there is a remainder to be kept.
    AddPoints(levels.PointsLimit(9) + 80);
    const int32_t before = Points();
    client.Ask(Api::DebugSetPassIsPro, {Id(), true});
    const auto progress = Progress();
    EXPECT_TRUE(progress->isPro && progress->isVeteran);
    // Ten levels are added, and the points above the limit stay the same: 80 above level 9 become
    // 80 above level 19. Levels need not cost equal points, so a fixed sum wouldn't do.
    EXPECT_EQ(progress->currentPoints - levels.PointsLimit(19), before - levels.PointsLimit(9))
        << "what he had gained towards the next one";
    // Making him a veteran a second time must not add ten more levels.
    client.Ask(Api::DebugSetPassIsPro, {Id(), true});
    EXPECT_EQ(Points(), progress->currentPoints);
}

TEST_F(SeasonPass, DevelopersPathsAnswerOnlyThem) {
    const Guid id = Id();
    // Starts again without developer access. The paths then answer 404, as if they didn't exist.
    client.Restart(false);
    EXPECT_EQ(client.Send(Api::DebugSetPassIsPro, {id, true}).status, 404);
    EXPECT_EQ(client.Send(Api::DebugAddPassPoints, {id, 1000}).status, 404);
}

}  // namespace
}  // namespace torvex::backend
