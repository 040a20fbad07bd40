// The season pass: its levels, prizes and goals, and how far the player is. The backend decides; this keeps its copy
// fresh, answers the screens and sends what the player does.
#pragma once

#include "game/base/request.h"
#include "game/data/api/seasons.h"
#include "game/data/goal_type.h"
#include "game/data/pass_levels.h"
#include "game/data/reward_item_data.h"

namespace torvex::game {

class TorvexPassManager : public EventSubscriber {
    REGISTERED(TorvexPassManager)
public:
    using GoalTypes = std::initializer_list<GoalTypeEnum>;
    static constexpr const char* kTorvexProPassIAP = "torvex_racing_torvex_pass_pro";
    static constexpr const char* kTorvexVeteranPassIAP = "torvex_racing_torvex_pass_veteran";
    static constexpr const char* kTorvexVeteranPassUpgradeIAP = "torvex_racing_torvex_pass_veteran_upgrade";
    static constexpr const char* kShowTorvexProPassUnlockedKey = "TorvexPass.ShowTorvexPassProUnlocked";
    // The last season whose button was pressed, and whose offer of the pro pass was shown.
    static constexpr const char* kPassPressedVersionPrefsKey = "TorvexPassPassPressedId";
    static constexpr const char* kProPassSeenVersionPrefsKey = "TorvexPassProPassSeenId";

    // ---- the season; none before the first sync
    const Shared<TXBattlePass>& GetCurrentPass() const { return m_currentBattlePass; }
    const Shared<BattlePassPlayerData>& GetBattlePassPlayerData() const { return m_battlePassPlayerData; }
    bool IsPassActive() const;
    bool IsProUnlocked() const { return m_battlePassPlayerData && m_battlePassPlayerData->isPro; }
    bool IsVeteranAvailable() const;
    DateTime NextDayStartTime() const { return m_nextDayStartTime; }  // by the hour of the season's start

    // ---- levels count from 1
    int32_t GetCurrentPoints() const {
        return m_battlePassPlayerData ? m_battlePassPlayerData->currentPoints : 0;
    }
    int32_t GetCurrentLevel() const { return m_levels.LevelAt(GetCurrentPoints()); }
    int32_t GetPassLevelAmount() const;  // -1 without a pass
    int32_t GetLevelPointsLimit(int32_t level) const { return m_levels.PointsLimit(level); }
    int32_t GetLevelAdjustedPoints() const;                    // since the current level was reached
    int32_t GetLevelAdjustedPointsLimit(int32_t level) const;  // from the level before
    int32_t GetLevelCostToSkip(int32_t level) const;           // gold; 0 once it is reached

    // ---- prizes, by their numbers: first the free ones of all levels, then the pro ones
    int32_t FreePrizeIndex(int32_t level) const { return level - 1; }
    int32_t ProPrizeIndex(int32_t level) const { return m_levels.Count() + level - 1; }
    bool HasPrizeLevelsToClaim() const { return !m_prizeLevelsLeftToClaim.empty(); }
    int32_t GetAmountPrizeLevelsToClaim() const {
        return static_cast<int32_t>(m_prizeLevelsLeftToClaim.size());
    }
    int32_t GetNextPrizeLevelToClaim() const;  // the lowest one; -1 when nothing is left
    const std::vector<int32_t>& GetPrizeIndexesLeftToClaim() const { return m_prizeIndexesLeftToClaim; }
    bool IsPrizeIndexAvailableToClaim(int32_t index) const;
    struct LevelPrizes {
        Shared<Reward> free, pro;  // either may be none
    };
    std::optional<LevelPrizes> TryGetLevelPrizes(int32_t level) const;  // none for a level that doesn't exist
    std::pair<Shared<Reward>, int32_t> GetBigPrize() const;  // the season's, and its level; none at level 0
    bool IsCarPrize(const Guid& carId) const;                // of the running season
    static Shared<RewardItemData> ConvertRewardToRewardItemData(const Shared<Reward>& reward);

    // ---- goals, by their index; a daily and a weekly one may share it
    using Goals = OrderedMap<int32_t, Shared<Goal>>;
    const Goals& DailyGoalDictionary() const { return m_daily.goals; }
    const Goals& WeeklyGoalDictionary() const { return m_weekly.goals; }
    int NumWeeklyGoalsBegun() const;  // those of later weeks don't count yet
    std::pair<Currency::Type, int32_t> SwapPrice(bool isWeekly) const;
    // When the goal last moved, in ticks of the server's clock; 0 for one that hasn't since the start.
    int64_t LastUpdateOf(int32_t goalIndex, bool isWeekly) const;
    // False until the first boss race: before that the player doesn't know the pass.
    bool IsGoalTypeActive(GoalTypes types) const;

    // ---- goals that were completed and not shown yet, the oldest first
    bool HasGoalsCompletedToShow() const {  // never without a pass
        return m_currentBattlePass && (!m_daily.completed.empty() || !m_weekly.completed.empty());
    }
    Shared<Goal> TakeFirstGoalCompletedToShow();
    List<Shared<Goal>> GetGoalsCompletedToShow() const;
    void ClearGoalsCompletedToShow();

    // ---- what the player does
    void NetworkClaimPrizes(const std::vector<int32_t>& prizeIndexes);
    void NetworkClaimAllPrizes();
    void NetworkBuyBattlePassLevels(int32_t count);
    void NetworkSwapGoals(int32_t oldGoalIndex, bool isWeekly);  // at the price that the pass names
    bool WaitingForNetworkResponse() const { return m_request.IsWaiting(); }

    // ---- refreshing
    // Fetches the pass as soon as the last time lies far enough back.
    void UpdateWhenAllowed();
    double SecondsUntilUpdate() const;
    bool CanUpdatePass() const { return m_canUpdatePass; }
    void OnUpdate() override;

    // ---- whether the player is still to be told that the pro pass is his
    static bool ShouldShowTorvexPassProUnlocked();
    static void SetShowTorvexPassProUnlocked(bool shouldShow);

    // ---- for developers
    void DebugUpdateNow();
    void DebugQueueCompletedGoal();
    int DebugCompletedDailyGoals() const { return static_cast<int>(m_daily.completed.size()); }
    void NetworkDebugSetIsPro(bool isVeteran);
    void NetworkDebugResetBattlePassData();
    void NetworkDebugAddPassPoints(int32_t points);
    void NetworkDebugSetGoalPoints(int32_t goalIndex, int32_t points, bool isWeekly);
    void NetworkDebugResetGoalProgress(bool daily, bool weekly);
    void NetworkDebugSwapGoal(int32_t oldGoalIndex, bool isWeekly, std::optional<int32_t> newGoalIndex);

protected:
    void Subscribe() override;

private:
    // The goals of one kind.
    struct GoalList {
        Goals goals;
        std::vector<int32_t> completed;                // to be shown
        std::unordered_map<int32_t, int64_t> updated;  // by goal, in ticks

        Shared<Goal> TakeFirstCompleted();
    };
    GoalList& ListOf(bool isWeekly) { return isWeekly ? m_weekly : m_daily; }

    void SubscribeToRefreshing();
    void OnIAPValidationSucceeded(const Value& payload);

    // ---- what the backend tells
    void ReceiveBattlePass(const Shared<TXBattlePass>& pass);
    void ReceiveBattlePassData(const Shared<BattlePassData>& change);
    void ReceiveBattlePassPlayerData(const Shared<BattlePassPlayerData>& playerData);
    void ReceiveBattlePassClaimPrizes(const TXBattlePassClaimPrizesResponse& response,
                                      const std::vector<int32_t>& prizeIndexes, bool claimedAll);
    void ReceiveSwapGoals(int32_t oldGoalIndex, const Shared<Goal>& goal,
                          const Shared<GoalProgress>& progress, bool isWeekly);
    std::vector<Shared<Goal>> MergeGoals(const List<Shared<GoalProgress>>& changes, bool isWeekly);
    void QueueCompleted(const List<Shared<GoalProgress>>& before, const List<Shared<GoalProgress>>& now,
                        bool isWeekly);
    void UpdateWhatFollows();  // from the player's data
    void UpdateActiveGoalTypes();
    void UpdatePrizesLeftToClaim();

    template <class T>
    void TakePlayerData(T& response) {
        if (response.battlePassPlayerData) ReceiveBattlePassPlayerData(response.battlePassPlayerData);
    }
    void NetworkGetBattlePassData();

    Shared<TXBattlePass> m_currentBattlePass;
    Shared<BattlePassPlayerData> m_battlePassPlayerData;
    PassLevels m_levels;
    GoalList m_daily, m_weekly;
    std::unordered_set<int32_t> m_activeGoalTypeSet;
    std::vector<int32_t> m_prizeLevelsLeftToClaim, m_prizeIndexesLeftToClaim;

    double m_lastUpdateTime = 0;  // real time
    bool m_canUpdatePass = false;
    DateTime m_nextDayStartTime;
    RequestHandle m_request;
};

}  // namespace torvex::game
