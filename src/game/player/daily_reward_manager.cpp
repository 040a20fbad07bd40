/*
 * Holds the gift calendar and the player's place in it, which sync events fill and the answer to a
 * claim replaces. A claim locks the top bar, sends the request, runs the caller's callback, stores
 * the new state and announces the prizes. That announcement is a two-part list, which ReadClaim
 * turns back into rewards for its listeners.
 */
#include "game/player/daily_reward_manager.h"

#include "core/events/game_event_codes.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/data/api/account.h"
#include "game/data/wire/prizes.h"
#include "game/player/season_goals.h"

namespace torvex::game {

DESCRIBE(DailyRewardManager, EventSubscriber) {}

Ref<DailyRewardManager> GameManagers::DailyRewardManager() {
    return Game::Get()->Find<game::DailyRewardManager>();
}

void DailyRewardManager::Subscribe() {
    SubscribeTo(GameEventCode::Network_ReceivedDailyRewardConfig, [this](const Value& payload) {
        const auto config = payload.If<Shared<game::DailyRewardConfig>>().value_or(nullptr);
        if (!config)
            return Debug::LogWarning(
                "DailyRewardManager:OnReceivedDailyRewardConfig - expected to receive a DailyRewardConfig.");
        m_dailyRewardConfig = config;
        EventRouter::Route(GameEventCode::DailyReward_DailyRewardConfigChanged, config);
    });
    SubscribeTo(GameEventCode::Network_ReceivedDailyReward, [this](const Value& payload) {
        const auto state = payload.If<Shared<DailyReward>>().value_or(nullptr);
        if (!state)
            return Debug::LogWarning(
                "DailyRewardManager:OnReceivedDailyReward - expected to receive a DailyReward.");
        m_dailyReward = state;
        EventRouter::Route(GameEventCode::DailyReward_DailyRewardChanged, state);
    });
}

Duration DailyRewardManager::TimeToNextReward() const {
    // Without a state or a date this gives zero, which reads as due. That is why IsRewardAvailable
    // asks for a NextReward as well.
    if (!m_dailyReward || !m_dailyReward->dateNextConsecutiveGiftAvailable) return {};
    return *m_dailyReward->dateNextConsecutiveGiftAvailable - Game::ServerUtcDateTime();
}

// The backend has resolved the very next gift, so that one is taken from the player's state.
DailyRewardConfig::PrizeFocus DailyRewardManager::GetNextPrizeFocus() const {
    if (!m_dailyRewardConfig) return {};
    auto focus = m_dailyRewardConfig->GetNextPrizeFocus(TotalRewardsClaimed());
    if (focus.isNextPrize()) focus.prize = NextReward();
    return focus;
}

// ---------------------------------------------------------------- claiming

void DailyRewardManager::ClaimDailyReward(std::function<void()> onResponse) {
    // Locked before the request goes out. The failure handler and an answer without prizes unlock
    // it here; with prizes the lock outlives the claim.
    EventRouter::Route(GameUIEventCode::TopBar_Lock);
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::DailyReward,
                                  Analytics::CurrencyContextCategory::DailyReward);

    // The claim of a calendar's last day brings the next calendar.
    const auto& calendar = m_dailyRewardConfig;
    // With 7 days starting at 14, 20 claimed gifts give 20 - 14 + 1 = 7, the last day, while 19
    // give 6. The max treats a start day beyond the claimed count as day one, and having no
    // calendar counts as the last day, so that one is asked for.
    const bool isLastDay = !calendar || calendar->consecutiveDays.Count() ==
                                            std::max(TotalRewardsClaimed() - calendar->configStartDay, 0) + 1;
    // The goals are judged now, while NextReward is still the gift being claimed; OnClaimed
    // replaces it.
    Request(Api::ClaimDailyGift, {isLastDay, HaveGoalsProgressed()})
        .OnSuccess(this,
                   [this, onResponse](DailyGiftResponse& response) {
                       // Runs before OnClaimed, so the callback still sees the old gift and count.
                       // It is called for an answer without prizes, too, but not after a failure.
                       if (onResponse) onResponse();
                       OnClaimed(response);
                   })
        .OnFailure([](const RequestFailure&) { EventRouter::Route(GameUIEventCode::TopBar_Unlock); });
}

// Matches the next gift to the goals it could move: cash or gold to Earn and Hold, a car to
// AttainCar. Another type, or no gift, gives false.
bool DailyRewardManager::HaveGoalsProgressed() const {
    const RewardType type = NextReward() ? NextReward()->type : RewardType::None;
    if (type == RewardType::Cash || type == RewardType::Gold)
        return IsGoalTypeActive({GoalTypeEnum::Earn, GoalTypeEnum::Hold});
    return type == RewardType::Car && IsGoalTypeActive({GoalTypeEnum::AttainCar});
}

void DailyRewardManager::OnClaimed(const DailyGiftResponse& response) {
    // The calendar is replaced before the state is announced, so a listener to that event finds
    // the two matching. An answer without a calendar keeps the present one.
    if (response.dailyGiftConfig) m_dailyRewardConfig = response.dailyGiftConfig;
    if (response.dailyGift) {
        m_dailyReward = response.dailyGift;
        EventRouter::Route(GameEventCode::DailyReward_DailyRewardChanged, m_dailyReward);
    }
    if (response.prizes) {
        response.prizes->BroadcastNetworkReceivedEvents();
        // ReadClaim relies on this order: prizes at 0, refunds at 1.
        EventRouter::Route(GameEventCode::DailyReward_DailyRewardClaimed,
                           List<Value>{response.prizes, response.refunds});
        // Reads the count after the state was replaced, so a new state's total is the one
        // reported.
        Analytics::DailyReward(TotalRewardsClaimed(), response.prizes, response.refunds);
    } else {
        EventRouter::Route(GameUIEventCode::TopBar_Unlock);
    }
}

DailyRewardManager::Claim DailyRewardManager::ReadClaim(const Value& payload) {
    // A payload of another kind becomes an empty list, and a part that is absent or of the wrong
    // type becomes null. Without prizes the result is empty, even if refunds are there.
    const List<Value> parts = payload.If<List<Value>>().value_or(nullptr);
    const auto prizes = parts.Count() > 0 ? parts[0].If<Shared<Prizes>>().value_or(nullptr) : nullptr;
    const auto refunds = parts.Count() > 1 ? parts[1].If<Shared<Refunds>>().value_or(nullptr) : nullptr;
    if (!prizes) return {};
    return {RewardItemData::GetRewardsDataList(prizes, refunds), refunds};
}

void DailyRewardManager::DebugUnlockNextDailyReward() {
    if (IsWaitingForDebugUnlock())
        return Debug::LogWarning(
            "DailyRewardManager:DebugUnlockNextDailyReward - debug network unlock next daily reward already "
            "in progress.");
    // The handle is kept so that IsWaitingForDebugUnlock can turn a second call away while this
    // one is pending.
    m_debugUnlockRequest =
        Request(Api::DebugUnlockDailyGift, kQuiet).OnSuccess(this, [this](DailyGiftStateResponse& response) {
            if (response.dailyGift) m_dailyReward = response.dailyGift;
        });
}

}  // namespace torvex::game
