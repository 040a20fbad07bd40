/*
 * Brings the backend's news about the season pass into the state that its base classes hold, and
 * announces it. News comes as events, as the answer to a purchase or from the fetch that OnUpdate
 * starts. It has three forms: the pass itself, the player's whole data, which replaces what is
 * held, and a change, which is merged into it. Each way stores the new state, brings what is
 * derived from it up to date and only then routes its events, because listeners read the state
 * back from here.
 */
#include "game/player/torvex_pass_manager.h"

#include "core/events/game_event_codes.h"
#include "game/base/analytics.h"
#include "game/data/wire/sync_response.h"
#include "game/player/payloads.h"
#include "game/player/season_goals.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

DESCRIBE(TorvexPassManager, EventSubscriber) {}

Ref<TorvexPassManager> GameManagers::TorvexPassManager() {
    return Game::Get()->Find<game::TorvexPassManager>();
}

// Callers need only season_goals.h for this question, and not the manager's header with all that
// it includes.
bool IsGoalTypeActive(std::initializer_list<GoalTypeEnum> types) {
    return Game::TorvexPassManager()->IsGoalTypeActive(types);
}

// A record of another kind counts as none.
void TorvexPassManager::Subscribe() {
    // What none means depends on the receiver: here it ends the season and clears the goals, for
    // the player's data it empties what is held, and for a change it does nothing.
    SubscribeTo(BattlePassEventCode::Network_ReceivedBattlePass, [this](const Value& payload) {
        ReceiveBattlePass(payload.If<Shared<TXBattlePass>>().value_or(nullptr));
    });
    SubscribeTo(BattlePassEventCode::Network_ReceivedBattlePassData, [this](const Value& payload) {
        ReceiveBattlePassData(payload.If<Shared<BattlePassData>>().value_or(nullptr));
    });
    SubscribeTo(BattlePassEventCode::Network_ReceivedBattlePassPlayerData, [this](const Value& payload) {
        ReceiveBattlePassPlayerData(payload.If<Shared<BattlePassPlayerData>>().value_or(nullptr));
    });
    SubscribeTo(GameEventCode::IAP_ValidationSucceeded, &TorvexPassManager::OnIAPValidationSucceeded);
    // The sync has the last word: it replaces what KeepPrizesOfEndedSeason has put together, also
    // when it names no ended pass.
    SubscribeTo(GameEventCode::Network_SyncSucceeded,
                [this] { m_endedPass = Game::SyncResponse()->endedBattlePass; });
    m_refresh.Subscribe();
}

void TorvexPassManager::OnIAPValidationSucceeded(const Value& payload) {
    const JsonObject response = StorePurchaseResponse(payload, "TorvexPassManager");
    if (!response.Exists()) return;
    // The whole data goes first, since the change below is merged into it. It is passed on only
    // when the answer has it, because none would wipe the held data; the change needs no such
    // check, as its receiver ignores none.
    if (const auto playerData =
            Game::NetworkDeserializeObject<BattlePassPlayerData>(response, "battlePassPlayerData"))
        ReceiveBattlePassPlayerData(playerData);
    ReceiveBattlePassData(Game::NetworkDeserializeObject<BattlePassData>(response, "battlePassData"));
}

// ---------------------------------------------------------------- refreshing

// The season's day begins at the hour of its start, and brings new goals.
void TorvexPassManager::OnUpdate() {
    // One request at a time: a fetch neither doubles one under way nor overlaps with something the
    // player has just asked for.
    if (m_request.IsWaiting() || m_fetch.IsWaiting()) return;
    // The timer's own turn comes first. The other branch is for a new day, and stays true until a
    // received pass moves NextDayStartTime on.
    if (m_refresh.IsDue())
        NetworkGetBattlePassData();
    else if (m_refresh.IsAllowed() && IsPassActive() && Game::ServerUtcDateTime() >= NextDayStartTime())
        UpdateWhenAllowed();
}

void TorvexPassManager::NetworkGetBattlePassData() {
    constexpr double kSecondsUntilRetry = 1;  // for one that couldn't even be sent
    m_fetch = Request(Api::GetSeasonPass, kQuiet)
                  .OnSuccess(this,
                             [this](GetBattlePassDataResponse& response) {
                                 m_refresh.Restart();
                                 // The pass goes before the player's data: receiving the data
                                 // works out the prizes left, and that needs the levels of the new
                                 // pass.
                                 ReceiveBattlePass(response.battlePass);
                                 ReceiveBattlePassPlayerData(response.battlePassPlayerData);
                             })
                  .OnFailure(this, [this](const RequestFailure& failure) {
                      // A request that reached the network and failed waits the usual interval, so
                      // that a failing backend isn't asked every second.
                      const bool wasSent = failure.status != RequestFailure::kNotSent;
                      m_refresh.FetchIn(wasSent ? RefreshTimer::kInterval : kSecondsUntilRetry);
                  });
}

// ---------------------------------------------------------------- what the backend tells

void TorvexPassManager::ReceiveBattlePass(const Shared<TXBattlePass>& pass) {
    SetPass(pass);
    if (pass) {
        SetGoals(pass->dailyGoals, false);
        SetGoals(pass->weeklyGoals, true);
    } else {
        // Unlike SetGoals, this also drops the queues of completed goals and the update times.
        ClearGoals();
    }
    EventRouter::Route(BattlePassEventCode::BattlePassChanged, pass);
}

// The whole state, with its own total.
void TorvexPassManager::ReceiveBattlePassPlayerData(const Shared<BattlePassPlayerData>& playerData) {
    // Without earlier data there is nothing to compare with, so goals that were complete before
    // the first data came aren't shown as new.
    if (playerData && m_battlePassPlayerData) {
        // Must come before the data is replaced and the prizes are worked out anew, as it reads
        // the old season's id and its list of prizes left.
        if (playerData->passId != m_battlePassPlayerData->passId) KeepPrizesOfEndedSeason();
        QueueCompleted(m_battlePassPlayerData->dailyGoalProgress, playerData->dailyGoalProgress, false);
        QueueCompleted(m_battlePassPlayerData->weeklyGoalProgress, playerData->weeklyGoalProgress, true);
    }
    m_battlePassPlayerData = playerData;
    UpdateWhatFollows();
    EventRouter::Route(BattlePassEventCode::PlayerDataChanged, playerData);
}

// A new season comes by itself, but only a sync tells of what was left to collect in the one before.
void TorvexPassManager::KeepPrizesOfEndedSeason() {
    const auto id = Guid::Parse(OrEmpty(m_battlePassPlayerData->passId));
    // With nothing left to claim, or an id that can't be parsed, the ended pass that is already
    // held stays.
    if (!id || !HasPrizeLevelsToClaim()) return;
    m_endedPass = Make<EndedBattlePass>();
    m_endedPass->id = *id;
    m_endedPass->level = GetCurrentLevel();
    // A copy, since the list it comes from is cleared when the prizes are next worked out.
    m_endedPass->prizesLeft = List<int32_t>(GetPrizeIndexesLeftToClaim());
}

// Only what moved, without a total: the points of a completed goal are added here.
void TorvexPassManager::ReceiveBattlePassData(const Shared<BattlePassData>& change) {
    // A change means nothing without data to merge it into.
    if (!change || !m_battlePassPlayerData) return;
    // Nothing else in such a change is used; the fetch brings the whole state instead.
    if (change->needToRefresh) return UpdateWhenAllowed();

    // 0 means that the change names no price, and the held one stays.
    if (change->upgradeToNextLevelCost > 0)
        m_battlePassPlayerData->upgradeToNextLevelCost = change->upgradeToNextLevelCost;
    // The flag goes along with the goal because a daily and a weekly one can have the same index.
    std::vector<std::pair<Shared<Goal>, bool>> completed;
    const auto merge = [&](SeasonPassGoals::Progress& held, const SeasonPassGoals::Progress& changes,
                           bool isWeekly) {
        for (const Shared<Goal>& goal : MergeProgress(held, changes, isWeekly))
            completed.emplace_back(goal, isWeekly);
    };
    merge(m_battlePassPlayerData->dailyGoalProgress, change->battlePassDailyGoalProgress, false);
    merge(m_battlePassPlayerData->weeklyGoalProgress, change->battlePassWeeklyGoalProgress, true);

    // Whoever hears of a goal may ask anything, so all is in place before the first one is announced.
    for (const auto& [goal, isWeekly] : completed) m_battlePassPlayerData->currentPoints += goal->pointsWorth;
    UpdateWhatFollows();
    // With 120 points and two completed goals worth 30 and 50, both events go out when the total
    // is already 200.
    for (const auto& [goal, isWeekly] : completed) {
        EventRouter::Route(BattlePassEventCode::GoalComplete, List<Value>{goal, isWeekly});
        Analytics::TorvexPass::ChallengeComplete(m_currentBattlePass, m_battlePassPlayerData,
                                                 GetCurrentLevel(), *goal, isWeekly);
    }
    // Sent once per change, after the goals, and also when none was completed.
    EventRouter::Route(BattlePassEventCode::PlayerDataChanged, m_battlePassPlayerData);
}

// The new goal takes the old one's place in its week.
void TorvexPassManager::ReceiveSwapGoals(int32_t oldGoalIndex, const Shared<Goal>& goal,
                                         const Shared<GoalProgress>& progress, bool isWeekly) {
    if (!goal || !progress || !m_battlePassPlayerData) return;
    const List<Shared<GoalProgress>>& held =
        isWeekly ? m_battlePassPlayerData->weeklyGoalProgress : m_battlePassPlayerData->dailyGoalProgress;
    const auto entry = FindGoal(held, oldGoalIndex);
    // Leaves before the goals are touched, so that goals and progress change together or not at
    // all. The new entry takes the old one's position in the list, which QueueCompleted relies on
    // when it compares by position.
    if (entry == held.end()) return;

    *entry = progress;
    ReplaceGoal(oldGoalIndex, goal, isWeekly);
    UpdateWhatFollows();
    EventRouter::Route(BattlePassEventCode::PlayerDataChanged, m_battlePassPlayerData);
}

// Active goal types and prizes left are derived from the player's data, so whatever changes that
// data calls this before it routes an event. The prizes are also worked out without data, which
// empties their lists.
void TorvexPassManager::UpdateWhatFollows() {
    if (m_battlePassPlayerData) UpdateActiveGoalTypes(*m_battlePassPlayerData);
    UpdatePrizesLeftToClaim();
}

// ---------------------------------------------------------------- the pro pass

bool TorvexPassManager::ShouldShowTorvexPassProUnlocked() {
    // False until it has been set. It is kept in the preferences, so the player can still be told
    // after a restart.
    return VantorPlayerPrefs::GetBool(kShowTorvexProPassUnlockedKey, false);
}
void TorvexPassManager::SetShowTorvexPassProUnlocked(bool shouldShow) {
    VantorPlayerPrefs::SetBool(kShowTorvexProPassUnlockedKey, shouldShow);
}

}  // namespace torvex::game
