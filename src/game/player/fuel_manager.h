// The player's fuel: what the backend last told, and what has come back since then. A race costs pips.
#pragma once

#include "engine/engine.h"
#include "game/data/wire/economy.h"

namespace torvex::game {

class FuelManager : public EventSubscriber {
    REGISTERED(FuelManager)
public:
    static constexpr int kFuelRegenTimeSafetyBuffer = 2;  // seconds; the backend must have counted it already

    int FuelRemaining() const { return m_fuel ? m_fuel->remaining : 0; }
    int MaxFuel() const { return m_fuel ? m_fuel->max : 0; }
    int FuelRegenTime() const { return m_fuelRegenTime; }  // seconds a pip; -1 until it is known
    bool CanSpendFuel(int cost) const { return m_fuel && m_fuel->remaining >= cost; }
    int GetGoldCostToTopUpFuel() const { return (MaxFuel() - FuelRemaining()) * m_goldCostPerPip; }
    Duration GetTimeUntilNextFuel() const;  // zero while full

    // Adds the pips that are due. Time left over counts towards the next one.
    static void CalculateFuelGain(Fuel& fuel, DateTime now, int secondsPerPip);

    void OnUpdate() override;

protected:
    void Subscribe() override;

private:
    void ReceiveFuel(const Shared<Fuel>& fuel);

    Shared<Fuel> m_fuel;  // none before the first answer
    int m_fuelRegenTime = -1;
    int m_goldCostPerPip = 10;
};

}  // namespace torvex::game
