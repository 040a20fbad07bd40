// The season pass: prizes are claimed by their numbers, levels and other goals are bought.
#include "backend/economy.h"
#include "backend/player_club.h"
#include "backend/routes.h"
#include "backend/season.h"
#include "game/data/api/seasons.h"

namespace torvex::backend {
namespace {

using namespace game;
using backend::Currency;

// Turns down a request that names another pass than the running season's, such as one from a
// screen opened before the change, so what follows can change SeasonOf(call) without asking which
// season is meant.
void RequireRunning(Call& call, const Guid& passId) {
    call.Require(SeasonOf(call).pass == passId, "This season is over");
}

// Works for a response type with a battlePassPlayerData field. The progress is read at the moment
// of the call, so handlers call this last, after their changes.
template <class Response>
Shared<Response> WithPlayerData(Call& call) {
    const auto response = Make<Response>();
    response->battlePassPlayerData = SeasonOf(call).progress;
    return response;
}

template <class Response>
Shared<Response> WithPass(Call& call) {
    const auto response = WithPlayerData<Response>(call);
    response->battlePass = PassOf(call);
    return response;
}

Shared<GetBattlePassDataResponse> GetSeasonPass(Call& call) {
    return WithPass<GetBattlePassDataResponse>(call);
}

// ---------------------------------------------------------------- prizes

// First the free prizes of all levels, then the pro ones. A number without a prize can be claimed too.
void ClaimPrize(Call& call, const TXBattlePass& pass, BattlePassPlayerData& progress, int32_t index,
                Drawn& drawn) {
    // With 50 levels the numbers 0 to 49 are free and 50 to 99 are pro. Number 53 gives isPro and
    // level 53 % 50 + 1 = 4.
    const int32_t levels = pass.levels.Count();
    // Must stand before the modulo below. In a pass without levels the upper bound is 0, so each
    // number is refused here and nothing is divided by zero.
    if (index < 0 || index >= 2 * levels) Refuse(404, "There is no such prize");
    const bool isPro = index >= levels;
    const int32_t level = index % levels + 1;
    call.Require(level <= LevelsOf(call.GetTables()).LevelAt(progress.currentPoints),
                 "You haven't reached this level yet");
    call.Require(!isPro || progress.isPro, "This prize needs the pro pass");
    // The list holds prize numbers, not levels, so the free and the pro prize of one level are
    // claimed apart. A number sent twice in one request meets its own entry here and is refused.
    call.Require(!progress.prizeLevelsClaimed.Contains(index), "You have this prize already");

    progress.prizeLevelsClaimed.Add(index);
    // Levels count from 1 and the list from 0.
    const PassLevel& prizes = *pass.levels[level - 1];
    // Rewards are only gathered in drawn here. Claim gives them together once all numbers have
    // passed their checks.
    for (const Shared<Reward>& reward : isPro ? prizes.proRewards : prizes.amateurRewards)
        drawn.Add(*ToLiveEventReward(*reward));
}

// What was reached before a season's end stays the player's.
Shared<BattlePassPlayerData> ProgressIn(Call& call, const Guid& passId) {
    // For the running season this is the shared object itself, so claims recorded in it show in
    // SeasonOf(call) at once. An earlier season's progress stands apart from it and has to be
    // saved by Claim.
    if (SeasonOf(call).pass == passId) return SeasonOf(call).progress;
    const auto earlier = EarlierSeason(call, passId);
    call.Require(earlier != nullptr, "This season is over");
    return earlier;
}

Shared<TXBattlePassClaimPrizesResponse> Claim(Call& call, const Guid& passId,
                                              const Shared<BattlePassPlayerData>& progress,
                                              const std::vector<int32_t>& indexes) {
    const Shared<TXBattlePass> pass = PassOf(call);
    Drawn drawn;
    for (const int32_t index : indexes) ClaimPrize(call, *pass, *progress, index, drawn);
    // SeasonOf(call) knows nothing of an earlier season's progress, so without this line its
    // prizes could be claimed again.
    if (passId != pass->id) SaveEarlierSeason(call, passId, *progress);

    const auto response = Make<TXBattlePassClaimPrizesResponse>();
    // Refunds go into the response's own list, which GiveLevels below uses too, so the player sees
    // both in one place.
    response->battlePassPrizes =
        call.GiveDrawn(drawn, CarReceivedSource::BattlePass, "season pass", response->refunds);
    // This and the club data are read after the prizes are given, so that changes made by them are
    // in the response.
    response->clubPointsSubbedOut = call.cashForClubPoints;
    response->clubPlayerData = ClubPlayerDataOf(call);
    std::tie(response->levelUpPrizes, response->levels) = call.GiveLevels(response->refunds);
    // Adds no points to the total. It stands before the next line, so the response shows the
    // progress as this call leaves it.
    AddPassPoints(call, 0);
    response->battlePassData = SeasonOf(call).progress;
    return response;
}

Shared<TXBattlePassClaimPrizesResponse> ClaimPrizes(Call& call, const BattlePassClaimPrizesRequest& request) {
    return Claim(call, request.battlePassId, ProgressIn(call, request.battlePassId), request.levelsToClaim);
}

Shared<TXBattlePassClaimPrizesResponse> ClaimAllPrizes(Call& call,
                                                       const BattlePassClaimAllPrizesRequest& request) {
    const auto progress = ProgressIn(call, request.battlePassId);
    // PrizesLeft reads the same progress that Claim then changes. Its numbers still go through
    // each check of ClaimPrize, so the two must agree on what can be claimed, or the whole request
    // is refused.
    return Claim(call, request.battlePassId, progress, PrizesLeft(call.GetTables(), *progress));
}

// ---------------------------------------------------------------- for sale

Shared<BuyBattlePassLevelsResponse> BuyLevels(Call& call, const BuyBattlePassLevelsRequest& request) {
    RequireRunning(call, request.battlePassId);
    const PassLevels levels = LevelsOf(call.GetTables());
    const int32_t points = SeasonOf(call).progress->currentPoints, reached = levels.LevelAt(points);
    // Compares with the levels left instead of adding first, so a huge number can't overflow. With
    // 50 levels and 12 reached, 1 to 38 may be bought.
    if (request.noOfLevels < 1 || request.noOfLevels > levels.Count() - reached)
        Refuse(409, "There are no more levels");

    int32_t price = 0;
    const int32_t target = reached + request.noOfLevels;
    // Each level has its own cost, which also depends on the points the player has now. Three
    // levels from level 12 cost the sum for 13, 14 and 15.
    for (int32_t level = reached + 1; level <= target; ++level) price += levels.CostToSkip(level, points);
    // The price from the request is only compared, never charged. It proves that the player agreed
    // to the amount worked out here.
    call.Require(request.price == price, "The price has changed");
    call.Pay(Currency::Gold, price, "season pass level");
    // Adds just what is missing to the limit of the target level. With a limit of 1500 and 1120
    // points, that is 380.
    AddPassPoints(call, levels.PointsLimit(target) - points);
    return WithPlayerData<BuyBattlePassLevelsResponse>(call);
}

Shared<BattlePassSwapGoalsResponse> SwapGoals(Call& call, const BattlePassSwapGoalsRequest& request) {
    const Tables& tables = call.GetTables();
    // The start of two table keys: "Amount" and "CurrencyType" are added to it below.
    const std::string cost = request.isWeeklyGoal ? "swapWeeklyGoalCost" : "swapGoalCost";
    call.Require(request.price == tables.Number("SeasonPass", cost + "Amount") &&
                     request.currencyType == tables.Value("SeasonPass", cost + "CurrencyType"),
                 "The price has changed");
    // The goal has to be looked at before SwapGoal puts another one in its place. Its progress
    // member points to a pointer, hence the two steps to isComplete.
    const PlayersGoal old = FindGoal(call, request.oldGoalIndex, request.isWeeklyGoal);
    call.Require(!(*old.progress)->isComplete, "This goal is complete");

    const auto response = Make<BattlePassSwapGoalsResponse>();
    response->newGoal = SwapGoal(call, request.oldGoalIndex, request.isWeeklyGoal).goal;
    // The currency was compared with the table above, so value() throws only if the table itself
    // names one that CurrencyOfKey doesn't know.
    call.Pay(CurrencyOfKey(request.currencyType).value(), request.price, "season pass goal");
    response->battlePassData = SeasonOf(call).change;
    return response;
}

// ---------------------------------------------------------------- for developers

Shared<BattlePassSetIsProResponse> SetIsPro(Call& call, const SetPassIsProRequest& request) {
    RequireRunning(call, request.battlePassId);
    // The same call credits a pass bought in the store, so a pass set here behaves like a paid
    // one.
    UnlockPass(call, request.isVeteranPass);
    return WithPlayerData<BattlePassSetIsProResponse>(call);
}

Shared<ResetBattlePassProgressResponse> ResetProgress(Call& call, const ResetPassProgressRequest& request) {
    RequireRunning(call, request.battlePassId);
    // Needs the season's pass id, so it has to come before the reset below.
    call.RemoveItem<BattlePassPlayerData>(SeasonOf(call).pass);
    // Drops the season kept in the call. Otherwise WithPlayerData would answer with the progress
    // that was just removed.
    call.season.reset();
    return WithPlayerData<ResetBattlePassProgressResponse>(call);
}

Shared<AddBattlePassPointsResponse> AddPoints(Call& call, const AddPassPointsRequest& request) {
    RequireRunning(call, request.battlePassId);
    AddPassPoints(call, request.pointsToAdd);
    return WithPlayerData<AddBattlePassPointsResponse>(call);
}

Shared<BattlePassSetGoalPointsResponse> SetGoalPoints(Call& call, const SetPassGoalPointsRequest& request) {
    RequireRunning(call, request.battlePassId);
    SetGoalProgress(call, FindGoal(call, request.goalIndex, request.isWeeklyGoal), request.newGoalPoints,
                    request.isWeeklyGoal);
    return WithPlayerData<BattlePassSetGoalPointsResponse>(call);
}

Shared<BattlePassResetGoalProgressResponse> ResetGoals(Call& call, const ResetPassGoalsRequest& request) {
    RequireRunning(call, request.battlePassId);
    // The two flags are independent: with both set, daily and weekly goals are dealt anew, and
    // with neither the call only reads.
    if (request.refreshDailyGoals) DealGoals(call, false);
    if (request.refreshWeeklyGoals) DealGoals(call, true);
    return WithPass<BattlePassResetGoalProgressResponse>(call);
}

Shared<BattlePassDebugSwapGoalResponse> SwapGoalForDeveloper(Call& call,
                                                             const DebugSwapGoalRequest& request) {
    // The developer names the new goal as the fourth argument, while SwapGoals leaves it out and
    // takes the one SwapGoal picks.
    const PlayersGoal goal = SwapGoal(call, request.oldGoalIndex, request.isWeeklyGoal, request.newGoalIndex);
    const auto response = Make<BattlePassDebugSwapGoalResponse>();
    response->newGoalPassData = goal.goal;
    response->newGoalPlayerData = *goal.progress;
    return response;
}

}  // namespace

// The handlers above are in an unnamed namespace, so a new one can be reached only through a line
// here.
void AddSeasonPassRoutes(Routes& routes) {
    routes.Add(Api::GetSeasonPass, &GetSeasonPass);
    routes.Add(Api::BattlePassClaimPrizes, &ClaimPrizes);
    routes.Add(Api::BattlePassClaimAllPrizes, &ClaimAllPrizes);
    routes.Add(Api::BuyPassLevels, &BuyLevels);
    routes.Add(Api::SwapGoals, &SwapGoals);
    routes.Add(Api::DebugSetPassIsPro, &SetIsPro);
    routes.Add(Api::DebugResetPassProgress, &ResetProgress);
    routes.Add(Api::DebugAddPassPoints, &AddPoints);
    routes.Add(Api::DebugSetPassGoalPoints, &SetGoalPoints);
    routes.Add(Api::DebugResetPassGoals, &ResetGoals);
    routes.Add(Api::DebugSwapGoal, &SwapGoalForDeveloper);
}

}  // namespace torvex::backend
