// Keeps the season pass fresh, and sends what the player does with it. The questions that screens ask are in the headers
// of its parts: levels in season_pass.h, prizes and goals in those of their name.
#pragma once

#include "core/events/event_payload.h"
#include "game/base/refresh_timer.h"
#include "game/base/request.h"
#include "game/data/api/seasons.h"
#include "game/player/season_pass_goals.h"
#include "game/player/season_pass_prizes.h"

namespace torvex::game {

// What claimed prizes of the pass have brought; the payload of ClaimPrizesReceived.
struct PassClaim {
    Shared<Prizes> prizes;
    Shared<Refunds> refunds;
    int32_t cashForClubPoints = 0;
    static constexpr std::tuple kItems{&PassClaim::prizes, &PassClaim::refunds,
                                       &PassClaim::cashForClubPoints};
};

class TorvexPassManager : public EventSubscriber, public SeasonPassPrizes, public SeasonPassGoals {
    REGISTERED(TorvexPassManager)
public:
    static constexpr const char* kTorvexProPassIAP = "torvex_racing_torvex_pass_pro";
    static constexpr const char* kTorvexVeteranPassIAP = "torvex_racing_torvex_pass_veteran";
    static constexpr const char* kTorvexVeteranPassUpgradeIAP = "torvex_racing_torvex_pass_veteran_upgrade";
    static constexpr const char* kShowTorvexProPassUnlockedKey = "TorvexPass.ShowTorvexPassProUnlocked";
    // The last season whose button was pressed, and whose offer of the pro pass was shown.
    static constexpr const char* kPassPressedVersionPrefsKey = "TorvexPassPassPressedId";
    static constexpr const char* kProPassSeenVersionPrefsKey = "TorvexPassProPassSeenId";

    // ---- what the player does
    void NetworkClaimPrizes(const std::vector<int32_t>& prizeIndexes);
    void NetworkClaimAllPrizes();
    void NetworkClaimEndedPass();  // all that is left
    void NetworkBuyBattlePassLevels(int32_t count);
    void NetworkSwapGoals(int32_t oldGoalIndex, bool isWeekly);  // at the price that the pass names
    bool WaitingForNetworkResponse() const { return m_request.IsWaiting(); }
    // The season before this one, while prizes of it wait; else none.
    const Shared<EndedBattlePass>& EndedPass() const { return m_endedPass; }

    // ---- fetching
    void UpdateWhenAllowed() { m_refresh.FetchWhenAllowed(); }
    double SecondsUntilUpdate() const { return m_refresh.SecondsLeft(); }
    void OnUpdate() override;

    // ---- whether the player is still to be told that the pro pass is his
    static bool ShouldShowTorvexPassProUnlocked();
    static void SetShowTorvexPassProUnlocked(bool shouldShow);

    // ---- for developers
    void RenderRefreshPanel() { m_refresh.RenderDebugPanel(m_request.IsWaiting()); }
    void DebugUpdateNow() { m_refresh.FetchIn(0); }
    void NetworkDebugSetIsPro(bool isVeteran);
    void NetworkDebugResetBattlePassData();
    void NetworkDebugAddPassPoints(int32_t points);
    void NetworkDebugSetGoalPoints(int32_t goalIndex, int32_t points, bool isWeekly);
    void NetworkDebugResetGoalProgress(bool daily, bool weekly);
    void NetworkDebugSwapGoal(int32_t oldGoalIndex, bool isWeekly, std::optional<int32_t> newGoalIndex);

protected:
    void Subscribe() override;

private:
    void OnIAPValidationSucceeded(const Value& payload);

    // ---- what the backend tells
    void ReceiveBattlePass(const Shared<TXBattlePass>& pass);
    void ReceiveBattlePassData(const Shared<BattlePassData>& change);
    void ReceiveBattlePassPlayerData(const Shared<BattlePassPlayerData>& playerData);
    void KeepPrizesOfEndedSeason();
    void ReceiveBattlePassClaimPrizes(const Guid& passId, const TXBattlePassClaimPrizesResponse& response,
                                      const std::vector<int32_t>& prizeIndexes, bool claimedAll);
    void ReceiveSwapGoals(int32_t oldGoalIndex, const Shared<Goal>& goal,
                          const Shared<GoalProgress>& progress, bool isWeekly);
    void UpdateWhatFollows();  // from the player's data
    void ClaimPrizes(const Guid& passId, const std::vector<int32_t>& prizeIndexes);

    template <class T>
    void TakePlayerData(T& response) {
        if (response.battlePassPlayerData) ReceiveBattlePassPlayerData(response.battlePassPlayerData);
    }
    void NetworkGetBattlePassData();

    Shared<EndedBattlePass> m_endedPass;
    RefreshTimer m_refresh;
    RequestHandle m_fetch;    // nobody waits for it
    RequestHandle m_request;  // of something that the player does
};

}  // namespace torvex::game
