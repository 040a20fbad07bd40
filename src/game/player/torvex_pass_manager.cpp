#include "game/player/torvex_pass_manager.h"

#include "core/time_text.h"
#include "game/hub/frontend.h"
#include "game/player/payloads.h"
#include "game/player/season_goals.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

constexpr double kAutoSyncSeconds = 900;
constexpr double kMinSecsBetweenUpdates = 30;

}  // namespace

DESCRIBE(TorvexPassManager, EventSubscriber) {}

Ref<TorvexPassManager> Game::TorvexPassManager() { return Get()->Find<game::TorvexPassManager>(); }

bool IsGoalTypeActive(std::initializer_list<GoalTypeEnum> types) {
    return Game::TorvexPassManager()->IsGoalTypeActive(types);
}

// A record of another kind counts as none.
void TorvexPassManager::Subscribe() {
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
    SubscribeToRefreshing();
}

void TorvexPassManager::OnIAPValidationSucceeded(const Value& payload) {
    const JsonObject response = StorePurchaseResponse(payload, "TorvexPassManager");
    if (!response.Exists()) return;
    if (const auto playerData =
            Game::NetworkDeserializeObject<BattlePassPlayerData>(response, "battlePassPlayerData"))
        ReceiveBattlePassPlayerData(playerData);
    ReceiveBattlePassData(Game::NetworkDeserializeObject<BattlePassData>(response, "battlePassData"));
}

// ---------------------------------------------------------------- refreshing

// The sync has brought the pass. While the splash screen covers the hub, nothing may change under the next screen.
void TorvexPassManager::SubscribeToRefreshing() {
    SubscribeTo(GameEventCode::Network_SyncSucceeded, [this] {
        m_lastUpdateTime = Clock::RealTime();
        m_canUpdatePass = true;
    });
    SubscribeTo(VantorUIEventCode::ScreenWillTransitionIn, [this](const Value& screen) {
        if (Frontend::IsSplashScreenOverIt(screen)) m_canUpdatePass = false;
    });
    SubscribeTo(VantorUIEventCode::ScreenHasTransitionedOut, [this](const Value& screen) {
        if (Frontend::IsSplashScreenOverIt(screen)) m_canUpdatePass = true;
    });
}

double TorvexPassManager::SecondsUntilUpdate() const {
    return std::max(m_lastUpdateTime + kAutoSyncSeconds - Clock::RealTime(), 0.0);
}

void TorvexPassManager::OnUpdate() {
    if (!m_canUpdatePass || m_request.IsWaiting()) return;
    if (SecondsUntilUpdate() <= 0)
        NetworkGetBattlePassData();
    else if (IsPassActive() && Game::ServerUtcDateTime() >= m_nextDayStartTime)
        UpdateWhenAllowed();
}

void TorvexPassManager::UpdateWhenAllowed() {
    if (SecondsUntilUpdate() <= kMinSecsBetweenUpdates) return;
    const double now = Clock::RealTime(), sinceLast = std::max(now - m_lastUpdateTime, 0.0);
    m_lastUpdateTime = now - kAutoSyncSeconds + std::max(kMinSecsBetweenUpdates - sinceLast, 0.0);
}

void TorvexPassManager::NetworkGetBattlePassData() {
    m_request = Request(Api::GetSeasonPass, kQuiet)
                    .OnSuccess(this,
                               [this](GetBattlePassDataResponse& response) {
                                   m_lastUpdateTime = Clock::RealTime();
                                   ReceiveBattlePass(response.battlePass);
                                   ReceiveBattlePassPlayerData(response.battlePassPlayerData);
                               })
                    .OnFailure(this, [this](const RequestFailure& failure) {
                        // One that couldn't even be sent is tried again in a second.
                        const bool wasSent = failure.status != RequestFailure::kNotSent;
                        m_lastUpdateTime = Clock::RealTime() - (wasSent ? 0 : kAutoSyncSeconds - 1);
                    });
}

void TorvexPassManager::DebugUpdateNow() { m_lastUpdateTime = Clock::RealTime() - kAutoSyncSeconds; }

// ---------------------------------------------------------------- the season

void TorvexPassManager::ReceiveBattlePass(const Shared<TXBattlePass>& pass) {
    m_currentBattlePass = pass;
    m_levels = pass ? PassLevels(pass->levels) : PassLevels();
    if (pass) {
        for (const bool isWeekly : {false, true}) {
            const List<Shared<Goal>>& goals = isWeekly ? pass->weeklyGoals : pass->dailyGoals;
            if (!goals.Exists()) continue;
            ListOf(isWeekly).goals.Clear();
            for (const Shared<Goal>& goal : goals)
                if (goal) ListOf(isWeekly).goals.Set(goal->goalIndex, goal);
        }
        const int64_t days = (Game::ServerUtcDateTime() - pass->startDate).Ticks() / SingleDay.Ticks();
        m_nextDayStartTime = pass->startDate + Duration((days + 1) * SingleDay.Ticks());
    }
    EventRouter::Route(BattlePassEventCode::BattlePassChanged, pass);
}

bool TorvexPassManager::IsPassActive() const {
    return m_currentBattlePass && m_currentBattlePass->endDate > Game::ServerUtcDateTime();
}

bool TorvexPassManager::IsVeteranAvailable() const {
    return m_currentBattlePass && m_battlePassPlayerData && !m_battlePassPlayerData->isVeteran &&
           GetCurrentLevel() <= m_currentBattlePass->maxLevelVeteranPassCanBeClaimed;
}

// ---------------------------------------------------------------- levels

int32_t TorvexPassManager::GetPassLevelAmount() const {
    return m_currentBattlePass && m_currentBattlePass->levels.Exists() ? m_levels.Count() : -1;
}

int32_t TorvexPassManager::GetLevelAdjustedPoints() const {
    return GetCurrentPoints() - GetLevelPointsLimit(GetCurrentLevel());
}

int32_t TorvexPassManager::GetLevelAdjustedPointsLimit(int32_t level) const {
    return GetLevelPointsLimit(level) - GetLevelPointsLimit(level - 1);
}

// Of the next level the backend names its own price.
int32_t TorvexPassManager::GetLevelCostToSkip(int32_t level) const {
    if (m_battlePassPlayerData && level == GetCurrentLevel() + 1 && level <= m_levels.Count() &&
        m_battlePassPlayerData->upgradeToNextLevelCost != 0)
        return m_battlePassPlayerData->upgradeToNextLevelCost;
    return m_levels.CostToSkip(level, GetCurrentPoints());
}

// ---------------------------------------------------------------- prizes

// A level counts as soon as it has any prize. Then its free number must be claimed, even without a free prize.
void TorvexPassManager::UpdatePrizesLeftToClaim() {
    m_prizeLevelsLeftToClaim.clear();
    m_prizeIndexesLeftToClaim.clear();
    if (!m_currentBattlePass || !m_battlePassPlayerData) return;

    const List<int32_t>& claimed = m_battlePassPlayerData->prizeLevelsClaimed;
    for (int32_t level = 1; level <= GetCurrentLevel(); ++level) {
        const auto prizes = TryGetLevelPrizes(level);
        if (!prizes || (!prizes->free && !prizes->pro)) continue;
        bool isLeft = false;
        for (const int32_t index : {FreePrizeIndex(level), ProPrizeIndex(level)}) {
            if (claimed.Contains(index) || (index != FreePrizeIndex(level) && !IsProUnlocked())) continue;
            m_prizeIndexesLeftToClaim.push_back(index);
            isLeft = true;
        }
        if (isLeft) m_prizeLevelsLeftToClaim.push_back(level);
    }
}

int32_t TorvexPassManager::GetNextPrizeLevelToClaim() const {
    return m_prizeLevelsLeftToClaim.empty() ? -1 : m_prizeLevelsLeftToClaim.front();
}

bool TorvexPassManager::IsPrizeIndexAvailableToClaim(int32_t index) const {
    return std::ranges::count(m_prizeIndexesLeftToClaim, index) > 0;
}

std::optional<TorvexPassManager::LevelPrizes> TorvexPassManager::TryGetLevelPrizes(int32_t level) const {
    if (!m_currentBattlePass || level < 1 || level > m_currentBattlePass->levels.Count()) return std::nullopt;
    const auto first = [](const List<Shared<Reward>>& rewards) {
        return rewards.IsEmpty() ? nullptr : rewards.First();
    };
    const Shared<PassLevel>& entry = m_currentBattlePass->levels[level - 1];
    return entry ? LevelPrizes{first(entry->amateurRewards), first(entry->proRewards)} : LevelPrizes();
}

// The first one that is marked; without a mark, the last pro prize.
std::pair<Shared<Reward>, int32_t> TorvexPassManager::GetBigPrize() const {
    if (!m_currentBattlePass || m_currentBattlePass->levels.IsEmpty()) return {};
    const List<Shared<PassLevel>>& levels = m_currentBattlePass->levels;
    for (int32_t i = 0; i < levels.Count(); ++i) {
        if (!levels[i]) continue;
        for (const List<Shared<Reward>>& rewards : {levels[i]->proRewards, levels[i]->amateurRewards})
            for (const Shared<Reward>& reward : rewards)
                if (reward && reward->isBigPrize) return {reward, i + 1};
    }
    if (!levels.Last()) return {};
    const List<Shared<Reward>>& last = levels.Last()->proRewards;
    return last.IsEmpty() ? std::pair<Shared<Reward>, int32_t>() : std::pair(last.Last(), levels.Count());
}

bool TorvexPassManager::IsCarPrize(const Guid& carId) const {
    if (!IsPassActive()) return false;
    return std::ranges::any_of(m_currentBattlePass->levels, [&](const Shared<PassLevel>& level) {
        const auto isIt = [&](const Shared<Reward>& reward) {
            return reward && reward->rewardType == static_cast<int32_t>(RewardType::Car) &&
                   Guid::Parse(OrEmpty(reward->rewardId)) == carId;
        };
        return level && (std::ranges::any_of(level->amateurRewards, isIt) ||
                         std::ranges::any_of(level->proRewards, isIt));
    });
}

Shared<RewardItemData> TorvexPassManager::ConvertRewardToRewardItemData(const Shared<Reward>& reward) {
    return reward ? RewardItemData::GetDataFromLiveReward(*ToLiveEventReward(*reward)) : nullptr;
}

// ---------------------------------------------------------------- the pro pass

bool TorvexPassManager::ShouldShowTorvexPassProUnlocked() {
    return VantorPlayerPrefs::GetBool(kShowTorvexProPassUnlockedKey, false);
}
void TorvexPassManager::SetShowTorvexPassProUnlocked(bool shouldShow) {
    VantorPlayerPrefs::SetBool(kShowTorvexProPassUnlockedKey, shouldShow);
}

}  // namespace torvex::game
