// The player's fuel: what the backend last told, and what has come back since then. A race costs pips.
// Fuel_FuelChanged goes out before the new record is stored, so its handlers read the payload.
#pragma once

#include "game/base/request.h"
#include "game/data/wire/economy.h"

namespace torvex::game {

class FuelManager : public EventSubscriber {
    REGISTERED(FuelManager)
public:
    static constexpr int kFuelRegenTimeSafetyBuffer = 2;  // seconds; the backend must have counted it already

    bool HasFuelRecord() const { return m_fuel != nullptr; }
    int FuelRemaining() const { return m_fuel ? m_fuel->remaining : 0; }
    int MaxFuel() const { return m_fuel ? m_fuel->max : 0; }
    int FuelRegenTime() const { return m_fuelRegenTime; }  // seconds a pip; -1 until it is known
    static bool IsUpgraded();                              // the tank, for good
    bool CanSpendFuel(int cost) const { return m_fuel && m_fuel->remaining >= cost; }
    int GetGoldCostToTopUpFuel() const { return (MaxFuel() - FuelRemaining()) * m_goldCostPerPip; }
    Duration GetTimeUntilNextFuel() const;  // zero while full

    // At exactly half a tank, once until a full one has been received.
    bool CanShowHalfFuelPopup() const { return m_canShowHalfFuelPopup && FuelRemaining() == MaxFuel() / 2; }
    void SetCanShowHalfFuelPopup(bool canShow) { m_canShowHalfFuelPopup = canShow; }

    // Both buy the missing pips for gold.
    void TopUpFuel(std::function<void()> onSuccess = nullptr);
    void Refillfuel(std::function<void()> onSuccess = nullptr);

    // Adds the pips that are due. Time left over counts towards the next one.
    static void CalculateFuelGain(Fuel& fuel, DateTime now, int secondsPerPip);

    // ---- for developers
    void DebugNetworkSetFuel(int remaining);
    void DebugNetworkPermanentUpgrade();
    bool IsWaitingForDebugRequest() const { return m_debugRequest.IsWaiting(); }

    void OnUpdate() override;

protected:
    void Subscribe() override;

private:
    void ReceiveFuel(const Shared<Fuel>& fuel);
    void Regenerate(Fuel& fuel) const;
    template <class Endpoint>
    void BuyFuel(const Endpoint& endpoint, std::function<void()> onSuccess);
    template <class Endpoint, class Body>
    void SendDebugRequest(const Endpoint& endpoint, const Body& body);

    Shared<Fuel> m_fuel;  // none before the first response
    int m_fuelRegenTime = -1;
    int m_goldCostPerPip = 10;
    bool m_canShowHalfFuelPopup = true;
    RequestHandle m_debugRequest;
};

}  // namespace torvex::game
