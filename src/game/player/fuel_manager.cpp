/*
 * Holds the last fuel record and lets it refill with time between the backend's answers. New
 * records from network events, store purchases, fuel purchases and debug requests all go through
 * ReceiveFuel, which adds the pips already due, routes the change and then stores the record.
 * OnUpdate runs the same calculation on the stored record while the tank isn't full. Nothing
 * refills until the regeneration time has been received.
 */
#include "game/player/fuel_manager.h"

#include "core/events/game_event_codes.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/data/api/account.h"
#include "game/player/payloads.h"
#include "game/player/season_goals.h"
#include "game/player/user_profile_manager.h"

namespace torvex::game {

DESCRIBE(FuelManager, EventSubscriber) {}

void FuelManager::Subscribe() {
    SubscribeTo(GameEventCode::Network_ReceivedFuel, [this](const Value& payload) {
        ReceiveFuel(RecordPayload<Fuel>(payload, "FuelManager:OnReceivedFuel - expected to receive a Fuel."));
    });
    SubscribeTo(GameEventCode::Network_ReceivedFuelCost, [this](const Value& payload) {
        const auto cost = payload.If<int32_t>();
        // A price below 1 is refused, and the one held before stays in use.
        if (!cost || *cost < 1)
            return Debug::LogError("FuelManager:OnReceivedFuelCost - expected to receive an int.");
        m_goldCostPerPip = *cost;
    });
    SubscribeTo(GameEventCode::Network_ReceivedFuelRegenTime, [this](const Value& payload) {
        // The value arrives in milliseconds and is kept in seconds with the buffer added: 600000
        // becomes 600 + 2 = 602.
        m_fuelRegenTime = payload.As<int32_t>() / 1000 + kFuelRegenTimeSafetyBuffer;
    });
    SubscribeTo(GameEventCode::IAP_ValidationSucceeded, [this](const Value& payload) {
        ReceiveFuel(
            Game::NetworkDeserializeObject<Fuel>(StorePurchaseResponse(payload, "FuelManager"), "fuel"));
    });
}

void FuelManager::ReceiveFuel(const Shared<Fuel>& fuel) {
    if (!fuel) return;
    // Due pips are added first, so the checks below, the event and the stored record all see the
    // same current amount.
    Regenerate(*fuel);
    if (fuel->remaining < fuel->max && !fuel->timer)
        Debug::LogError(
            "FuelManager:ReceiveFuel - fuel remaining is less than max, but no timer was received.");
    if (fuel->remaining == fuel->max) m_canShowHalfFuelPopup = true;
    // m_fuel is still the earlier record here. An empty tank in the very first record is therefore
    // not reported.
    if (m_fuel && fuel->remaining == 0) Analytics::FuelOut::Empty();

    EventRouter::Route(GameEventCode::Fuel_FuelChanged, fuel);
    m_fuel = fuel;
}

bool FuelManager::IsUpgraded() {
    return Game::Exists() &&
           Game::UserProfileManager()->HasFlag(TorvexRacingUserAppProfileFlags::UpgradedFuel);
}

// ---------------------------------------------------------------- regeneration

void FuelManager::OnUpdate() {
    // Pips gained here change the stored record in place, without a Fuel_FuelChanged.
    if (m_fuel && m_fuel->remaining < m_fuel->max) Regenerate(*m_fuel);
}

void FuelManager::Regenerate(Fuel& fuel) const {
    if (m_fuelRegenTime == -1)
        return Debug::LogWarning(
            "FuelManager:CalculateFuelGain - no fuel regen time received from the server.");
    CalculateFuelGain(fuel, Game::ServerUtcDateTime(), m_fuelRegenTime);
}

void FuelManager::CalculateFuelGain(Fuel& fuel, DateTime now, int secondsPerPip) {
    // A record without a timer isn't refilling, and a period of zero or less would break the
    // division below.
    if (!fuel.timer || secondsPerPip <= 0) return;
    const auto elapsed = static_cast<float>((now - *fuel.timer).TotalSeconds());
    const auto missing = static_cast<float>(fuel.max - fuel.remaining);
    // With 602 seconds a pip, 3 of 10 pips and 1300 seconds gone, 1300 / 602 gives 2 whole pips.
    // The timer moves on by 1204 seconds, and the other 96 count towards the next pip. After 6000
    // seconds the 7 missing pips are the limit, the tank is full and the timer is cleared.
    const float gained = std::floor(std::min(elapsed / static_cast<float>(secondsPerPip), missing));
    // This also ends the case of a timer in the future or a tank above its maximum, where the gain
    // is negative.
    if (gained < 1) return;
    fuel.remaining += ToInt32(gained);
    if (fuel.remaining < fuel.max)
        fuel.timer = fuel.timer->AddSeconds(gained * static_cast<float>(secondsPerPip));
    else
        fuel.timer.reset();
}

Duration FuelManager::GetTimeUntilNextFuel() const {
    if (!m_fuel || !m_fuel->timer) return {};
    const Duration left = m_fuel->timer->AddSeconds(m_fuelRegenTime) - Game::ServerUtcDateTime();
    // A pip may be due but not added yet; the wait is then zero, not negative.
    return std::max(left, Duration());
}

// ---------------------------------------------------------------- buying

template <class Endpoint>
void FuelManager::BuyFuel(const Endpoint& endpoint, std::function<void()> onSuccess) {
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Fuel,
                                  Analytics::CurrencyContextCategory::FuelBuy);
    Request(endpoint, {IsGoalTypeActive({GoalTypeEnum::Spend, GoalTypeEnum::Hold})})
        .OnSuccess(this, [this, onSuccess](auto& response) {
            // An answer without fuel ends here and onSuccess isn't called. Otherwise the new
            // record is stored first, so onSuccess already sees it.
            if (!response.fuel) return;
            ReceiveFuel(response.fuel);
            if (onSuccess) onSuccess();
        });
}

void FuelManager::TopUpFuel(std::function<void()> onSuccess) {
    BuyFuel(Api::TopUpFuel, std::move(onSuccess));
}
void FuelManager::Refillfuel(std::function<void()> onSuccess) {
    BuyFuel(Api::RefillFuel, std::move(onSuccess));
}

// ---------------------------------------------------------------- for developers

template <class Endpoint, class Body>
void FuelManager::SendDebugRequest(const Endpoint& endpoint, const Body& body) {
    // There is one handle for both debug requests, so a second one is refused while the first is
    // waiting.
    if (IsWaitingForDebugRequest())
        return Debug::LogWarning(
            "FuelManager:DebugNetworkSetFuel - debug network set fuel already in progress.");
    m_debugRequest = Request(endpoint, body, kQuiet).OnSuccess(this, [this](SetFuelResponse& response) {
        ReceiveFuel(response.fuel);
    });
}

void FuelManager::DebugNetworkSetFuel(int remaining) {
    SendDebugRequest(Api::DebugSetFuel, SetFuelRequest{remaining});
}

void FuelManager::DebugNetworkPermanentUpgrade() {
    SendDebugRequest(Api::DebugIncreaseFuelTank, NoRequest{});
}

}  // namespace torvex::game
