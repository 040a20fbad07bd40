// The running season of the pass: its levels, and how far the player is. The backend decides; this is its latest word.
#pragma once

#include "game/data/enums.h"
#include "game/data/pass_levels.h"

namespace torvex::game {

class SeasonPass {
public:
    const Shared<TXBattlePass>& GetCurrentPass() const {
        return m_currentBattlePass;
    }  // none before the sync
    const Shared<BattlePassPlayerData>& GetBattlePassPlayerData() const { return m_battlePassPlayerData; }
    bool IsPassActive() const;
    bool IsProUnlocked() const { return m_battlePassPlayerData && m_battlePassPlayerData->isPro; }
    bool IsVeteranAvailable() const;
    DateTime NextDayStartTime() const { return m_nextDayStartTime; }  // by the hour of the season's start
    int NumWeeklyGoalsBegun() const;                                  // those of later weeks don't count yet
    std::pair<Currency::Type, int32_t> SwapPrice(bool isWeekly) const;  // for another goal

    // ---- levels count from 1
    int32_t GetCurrentPoints() const {
        return m_battlePassPlayerData ? m_battlePassPlayerData->currentPoints : 0;
    }
    int32_t GetCurrentLevel() const { return m_levels.LevelAt(GetCurrentPoints()); }
    int32_t GetPassLevelAmount() const;  // -1 without a pass
    int32_t GetLevelPointsLimit(int32_t level) const { return m_levels.PointsLimit(level); }
    int32_t GetLevelAdjustedPoints() const;                    // since the current level was reached
    int32_t GetLevelAdjustedPointsLimit(int32_t level) const;  // from the level before
    float GetLevelProgress() const;                            // 0 to 1, the next level
    int32_t GetLevelCostToSkip(int32_t level) const;           // gold; 0 once it is reached

protected:
    void SetPass(const Shared<TXBattlePass>& pass);

    Shared<TXBattlePass> m_currentBattlePass;
    Shared<BattlePassPlayerData> m_battlePassPlayerData;
    PassLevels m_levels;

private:
    DateTime m_nextDayStartTime;
};

}  // namespace torvex::game
