#include "game/player/fuel_manager.h"

#include "game/analytics/analytics.h"
#include "game/main/game.h"

namespace torvex::game {

DESCRIBE(FuelManager, EventSubscriber) {}

void FuelManager::Subscribe() {
    SubscribeTo(GameEventCode::Network_ReceivedFuel, [this](const Value& payload) {
        const auto fuel = payload.If<Shared<Fuel>>();
        if (!fuel || !*fuel)
            return Debug::LogError("FuelManager:OnReceivedFuel - expected to receive a Fuel.");
        ReceiveFuel(*fuel);
    });
    SubscribeTo(GameEventCode::Network_ReceivedFuelCost, [this](const Value& payload) {
        const auto cost = payload.If<int32_t>();
        if (!cost || *cost < 1)
            return Debug::LogError("FuelManager:OnReceivedFuelCost - expected to receive an int.");
        m_goldCostPerPip = *cost;
    });
    SubscribeTo(GameEventCode::Network_ReceivedFuelRegenTime, [this](const Value& payload) {
        m_fuelRegenTime = payload.As<int32_t>() / 1000 + kFuelRegenTimeSafetyBuffer;
    });
}

void FuelManager::CalculateFuelGain(Fuel& fuel, DateTime now, int secondsPerPip) {
    if (!fuel.timer || secondsPerPip <= 0) return;
    const auto elapsed = static_cast<float>((now - *fuel.timer).TotalSeconds());
    const auto missing = static_cast<float>(fuel.max - fuel.remaining);
    const float gained = std::floor(std::min(elapsed / static_cast<float>(secondsPerPip), missing));
    if (gained < 1) return;
    fuel.remaining += ToInt32(gained);
    if (fuel.remaining < fuel.max)
        fuel.timer = fuel.timer->AddSeconds(gained * static_cast<float>(secondsPerPip));
    else
        fuel.timer.reset();
}

void FuelManager::OnUpdate() {
    if (m_fuel && m_fuel->remaining < m_fuel->max)
        CalculateFuelGain(*m_fuel, Game::ServerUtcDateTime(), m_fuelRegenTime);
}

void FuelManager::ReceiveFuel(const Shared<Fuel>& fuel) {
    CalculateFuelGain(*fuel, Game::ServerUtcDateTime(), m_fuelRegenTime);
    if (fuel->remaining < fuel->max && !fuel->timer)
        Debug::LogError(
            "FuelManager:ReceiveFuel - fuel remaining is less than max, but no timer was received.");
    if (m_fuel && fuel->remaining == 0) Analytics::FuelOut::Empty();
    EventRouter::Route(GameEventCode::Fuel_FuelChanged, fuel);
    m_fuel = fuel;
}

Duration FuelManager::GetTimeUntilNextFuel() const {
    if (!m_fuel || !m_fuel->timer) return {};
    const Duration left = m_fuel->timer->AddSeconds(m_fuelRegenTime) - Game::ServerUtcDateTime();
    return std::max(left, Duration());
}

}  // namespace torvex::game
