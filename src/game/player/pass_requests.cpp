// What the player does with the season pass: claiming prizes, buying levels, swapping goals.
#include "engine/uikit/screens/screen_base.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/base/level_up_rewards.h"
#include "game/data/wire/prizes.h"
#include "game/player/torvex_pass_manager.h"

namespace torvex::game {
namespace {

using Source = Analytics::CurrencyContextSource;
using Category = Analytics::CurrencyContextCategory;
using enum GoalTypeEnum;

}  // namespace

// ---------------------------------------------------------------- prizes

void TorvexPassManager::NetworkClaimPrizes(const std::vector<int32_t>& prizeIndexes) {
    // Without a current pass nothing is sent, and the caller is not told.
    if (m_currentBattlePass) ClaimPrizes(m_currentBattlePass->id, prizeIndexes);
}

void TorvexPassManager::NetworkClaimEndedPass() {
    // Hands over the ended pass's own list of prizes left, the very list that shrinks once the
    // answer arrives. ClaimPrizes therefore has to keep its own copy of it.
    if (m_endedPass) ClaimPrizes(m_endedPass->id, m_endedPass->prizesLeft.All());
}

void TorvexPassManager::ClaimPrizes(const Guid& passId, const std::vector<int32_t>& prizeIndexes) {
    // Nothing in these methods resets the context, so each request that moves currency sets its
    // own before it is sent.
    Analytics::SetCurrencyContext(Source::TorvexPass, Category::TorvexPassLevelUpPrize);
    // The flag tells the backend whether goals of these types are active. Claims ask about Earn,
    // Hold and AttainCar, while the paid requests ask about Spend and Hold.
    m_request =
        Request(Api::BattlePassClaimPrizes, {passId, prizeIndexes, IsGoalTypeActive({Earn, Hold, AttainCar})})
            .OnSuccess(this, [=, this](TXBattlePassClaimPrizesResponse& response) {
                // The id and the indexes are captured by value. For an ended pass both parameters
                // refer into m_endedPass, which the handler changes and may drop, so captured
                // references would not last.
                ReceiveBattlePassClaimPrizes(passId, response, prizeIndexes, false);
            });
}

void TorvexPassManager::NetworkClaimAllPrizes() {
    if (!m_currentBattlePass) return;
    Analytics::SetCurrencyContext(Source::TorvexPass, Category::TorvexPassLevelUpPrize);
    // Copied now, because the current pass may be another one by the time the answer comes.
    const Guid passId = m_currentBattlePass->id;
    m_request = Request(Api::BattlePassClaimAllPrizes, {passId, IsGoalTypeActive({Earn, Hold, AttainCar})})
                    .OnSuccess(this, [=, this](TXBattlePassClaimPrizesResponse& response) {
                        // The request names no indexes, so they are worked out here. This has to
                        // come before the call below, which first takes in the new player data;
                        // afterwards the list would describe the state after the claim.
                        const std::vector<int32_t> claimed = GetPrizeIndexesLeftToClaim();
                        ReceiveBattlePassClaimPrizes(passId, response, claimed, true);
                    });
}

// Both kinds of claim end here. Player data is taken in first, so that listeners to the events
// further down find the new state.
void TorvexPassManager::ReceiveBattlePassClaimPrizes(const Guid& passId,
                                                     const TXBattlePassClaimPrizesResponse& response,
                                                     const std::vector<int32_t>& prizeIndexes,
                                                     bool claimedAll) {
    if (response.battlePassData) ReceiveBattlePassPlayerData(response.battlePassData);
    // The id decides whether the claim was for the ended pass, since prize indexes alone do not
    // tell the passes apart.
    if (m_endedPass && m_endedPass->id == passId) {
        // Goes by the indexes that were asked for, not by the prizes in the response. With 3, 5
        // and 8 left, a claim of 3 and 8 leaves 5.
        std::erase_if(m_endedPass->prizesLeft.All(),
                      [&](int32_t index) { return std::ranges::count(prizeIndexes, index) > 0; });
        // Once nothing is left the ended pass is dropped, and NetworkClaimEndedPass then does
        // nothing.
        if (m_endedPass->prizesLeft.IsEmpty()) m_endedPass = nullptr;
    }
    if (response.battlePassPrizes) response.battlePassPrizes->BroadcastNetworkReceivedEvents();
    // Sent even when the response has no pass prizes, so listeners must expect a null there.
    EventRouter::Route(
        TXBattlePassEventCode::ClaimPrizesReceived,
        ToPayload(PassClaim{response.battlePassPrizes, response.refunds, response.clubPointsSubbedOut}));

    if (response.levelUpPrizes) response.levelUpPrizes->BroadcastNetworkReceivedEvents();
    QueueLevelUpRewards(response.levelUpPrizes, response.refunds);
    Analytics::TorvexPass::Reward(m_currentBattlePass, m_battlePassPlayerData, prizeIndexes,
                                  response.battlePassPrizes, response.refunds, claimedAll);
}

// ---------------------------------------------------------------- levels and goals

void TorvexPassManager::NetworkBuyBattlePassLevels(int32_t count) {
    if (!m_currentBattlePass || !m_battlePassPlayerData) return;
    const int32_t reached = GetCurrentLevel();
    // The last level itself can still be bought. With 50 levels and 48 reached, two more are
    // allowed, while three would make 51 and are refused before any request.
    if (reached + count > m_levels.Count())
        return Debug::LogError("Battle Pass - Trying to buy levels above the level limit.");

    int32_t price = 0;
    // Adds up the levels above the reached one. From level 4, a count of 3 sums the costs of
    // levels 5, 6 and 7, and the analytics context gets "7" as the level bought.
    for (int32_t level = reached + 1; level <= reached + count; ++level) price += GetLevelCostToSkip(level);
    Analytics::SetCurrencyContext(Source::TorvexPass, Category::TorvexPassBuyLevel,
                                  std::to_string(reached + count));
    m_request =
        Request(Api::BuyPassLevels, {count, m_currentBattlePass->id, price, IsGoalTypeActive({Spend, Hold})})
            .OnSuccess(this, [this](BuyBattlePassLevelsResponse& response) {
                PlaySound(SoundClipNames::Purchase);
                TakePlayerData(response);
            });
}

void TorvexPassManager::NetworkSwapGoals(int32_t oldGoalIndex, bool isWeekly) {
    if (!m_currentBattlePass) return;
    const TXBattlePass& pass = *m_currentBattlePass;
    // Looked up for analytics only. An unknown index gives an empty goal name there, and the
    // request still goes out.
    const Shared<Goal>* old = (isWeekly ? WeeklyGoalDictionary() : DailyGoalDictionary()).Find(oldGoalIndex);
    Analytics::SetCurrencyContext(Source::TorvexPass, Category::TorvexPassSwapGoal,
                                  old ? OrEmpty((*old)->goalString) : "", "", "",
                                  isWeekly ? "Weekly" : "Daily");

    // Weekly and daily goals have separate prices, and both currency and amount must come from the
    // same pair. The request copies what it needs, so the handler does not hold on to the pass.
    const BattlePassSwapGoalsRequest request{
        oldGoalIndex, OrEmpty(isWeekly ? pass.swapWeeklyGoalCostCurrencyType : pass.swapGoalCostCurrencyType),
        isWeekly ? pass.swapWeeklyGoalCostAmount : pass.swapGoalCostAmount, IsGoalTypeActive({Spend, Hold}),
        isWeekly};
    m_request = Request(Api::SwapGoals, request)
                    .OnSuccess(this, [this, oldGoalIndex, isWeekly](BattlePassSwapGoalsResponse& response) {
                        // An answer without the new goal or the pass data changes nothing and
                        // plays no sound.
                        if (!response.newGoal || !response.battlePassData) return;
                        PlaySound(SoundClipNames::Purchase);
                        // Finds the player's progress for the new goal in the list of the same
                        // kind, since the swap needs goal and progress together. Without a match
                        // no swap is announced, but the data below is still taken in.
                        for (const Shared<GoalProgress>& entry :
                             isWeekly ? response.battlePassData->battlePassWeeklyGoalProgress
                                      : response.battlePassData->battlePassDailyGoalProgress)
                            if (entry && entry->goalIndex == response.newGoal->goalIndex)
                                ReceiveSwapGoals(oldGoalIndex, response.newGoal, entry, isWeekly);
                        ReceiveBattlePassData(response.battlePassData);
                    });
}

// ---------------------------------------------------------------- for developers

void TorvexPassManager::NetworkDebugSetIsPro(bool isVeteran) {
    // A current pass has to be loaded first, because its id goes straight into the request. The
    // same holds for the debug requests below, except the goal swap.
    m_request = Request(Api::DebugSetPassIsPro, {m_currentBattlePass->id, isVeteran})
                    .OnSuccess(this, [this](auto& response) { TakePlayerData(response); });
}

void TorvexPassManager::NetworkDebugResetBattlePassData() {
    m_request = Request(Api::DebugResetPassProgress, {m_currentBattlePass->id}, kQuiet)
                    .OnSuccess(this, [this](auto& response) { TakePlayerData(response); });
}

void TorvexPassManager::NetworkDebugAddPassPoints(int32_t points) {
    m_request = Request(Api::DebugAddPassPoints, {m_currentBattlePass->id, points}, kQuiet)
                    .OnSuccess(this, [this](auto& response) { TakePlayerData(response); });
}

void TorvexPassManager::NetworkDebugSetGoalPoints(int32_t goalIndex, int32_t points, bool isWeekly) {
    m_request = Request(Api::DebugSetPassGoalPoints, {m_currentBattlePass->id, goalIndex, points, isWeekly})
                    .OnSuccess(this, [this](auto& response) { TakePlayerData(response); });
}

void TorvexPassManager::NetworkDebugResetGoalProgress(bool daily, bool weekly) {
    m_request = Request(Api::DebugResetPassGoals, {m_currentBattlePass->id, daily, weekly})
                    .OnSuccess(this, [this](auto& response) {
                        // This answer also brings the pass itself, which is taken in ahead of the
                        // player data that belongs to it.
                        ReceiveBattlePass(response.battlePass);
                        TakePlayerData(response);
                    });
}

void TorvexPassManager::NetworkDebugSwapGoal(int32_t oldGoalIndex, bool isWeekly,
                                             std::optional<int32_t> newGoalIndex) {
    // Sends no price, unlike the player's swap. The answer already holds the new goal's pass data
    // and player data as a pair, so no search through the progress lists is needed.
    m_request = Request(Api::DebugSwapGoal, {oldGoalIndex, isWeekly, newGoalIndex})
                    .OnSuccess(this, [this, oldGoalIndex, isWeekly](auto& response) {
                        ReceiveSwapGoals(oldGoalIndex, response.newGoalPassData, response.newGoalPlayerData,
                                         isWeekly);
                    });
}

}  // namespace torvex::game
