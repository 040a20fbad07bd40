/*
 * Makes shown balances run after the real ones. A change event starts a Counter, and each read
 * through Cash() or its siblings then fetches the current balance and moves the counter one step
 * closer. Since the target is looked up afresh, a running count needs no message about where to
 * stop.
 */
#include "game/player/currency_animation_manager.h"

#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_profile_manager.h"

namespace torvex::game {
namespace {

constexpr float k_animationSpeed = 1;  // of the remaining difference, per second

int32_t Read(CurrencyAnimationManager::Counter& counter, Currency::Type currency) {
    return counter.Step(Game::UserProfileManager()->Balance(currency), Clock::UnscaledStep());
}

}  // namespace

DESCRIBE(CurrencyAnimationManager, EventSubscriber) {}

Ref<CurrencyAnimationManager> GameManagers::CurrencyAnimationManager() {
    return Game::Get()->Find<game::CurrencyAnimationManager>();
}

void CurrencyAnimationManager::Subscribe() {
    const auto countFromOldValue = [this](GameEventCode event, Counter* counter) {
        SubscribeTo(event, [counter](const Value& payload) {
            const auto change = payload.If<Shared<UserProfileManager::ValueChanged>>().value_or(nullptr);
            if (!change) return;
            // A change during a count jumps to its own old value: at 130 on the way from 100 to
            // 200, a change from 200 to 250 goes on from 200.
            counter->shown = change->OldValue;
            counter->isRunning = true;
        });
    };
    countFromOldValue(GameEventCode::UserProfile_CashChanged, &m_cash);
    countFromOldValue(GameEventCode::UserProfile_GoldChanged, &m_gold);
    countFromOldValue(GameEventCode::UserProfile_GoldKeysChanged, &m_goldKeys);
    countFromOldValue(GameEventCode::UserProfile_SilverKeysChanged, &m_silverKeys);
    countFromOldValue(GameEventCode::UserProfile_BronzeKeysChanged, &m_bronzeKeys);
    SubscribeTo(GameEventCode::Fuel_FuelChanged, [this](const Value& payload) {
        // No old value is taken here, so fuel counts on from what was last shown, at first 0.
        if (payload.Is<Shared<game::Fuel>>()) m_fuel.isRunning = true;
    });
}

int32_t CurrencyAnimationManager::Counter::Step(int32_t target, float seconds) {
    if (shown == target) isRunning = false;
    if (!isRunning) return shown;

    // In 64 bits, as two distant int32_t values can differ by more than 32 bits hold.
    const int64_t distance = int64_t{target} - shown;
    // With cash's minimum of 50 and 0.1 seconds, 1000 left gives a step of 100, 300 left gives 50
    // instead of 30, and 20 left is clamped to 20, landing exactly. The minimum applies per read,
    // not per second; below 1 it could truncate to 0 and the count would stall.
    const auto step = static_cast<int64_t>(
        std::max(std::abs(seconds * k_animationSpeed * static_cast<float>(distance)), minimumStep));
    shown = static_cast<int32_t>(shown + std::clamp(distance, -step, step));
    return shown;
}

int32_t CurrencyAnimationManager::Cash() { return Read(m_cash, Currency::Type::Cash); }
int32_t CurrencyAnimationManager::Gold() { return Read(m_gold, Currency::Type::Gold); }
int32_t CurrencyAnimationManager::GoldKeys() { return Read(m_goldKeys, Currency::Type::GoldKey); }
int32_t CurrencyAnimationManager::SilverKeys() { return Read(m_silverKeys, Currency::Type::SilverKey); }
int32_t CurrencyAnimationManager::BronzeKeys() { return Read(m_bronzeKeys, Currency::Type::BronzeKey); }

int32_t CurrencyAnimationManager::Fuel() {
    return m_fuel.Step(Game::FuelManager()->FuelRemaining(), Clock::UnscaledStep());
}

}  // namespace torvex::game
