/*
 * Keeps a tank readout current from the frame update: the amount, the capacity and the time to the
 * next unit. The full refresh is held to once per second of real time, but a running count
 * animation writes the amount before that check, so it stays smooth.
 */
#include "ui/fuel/fuel_element.h"

#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/player/currency_animation_manager.h"
#include "game/player/fuel_manager.h"

namespace torvex::game {

DESCRIBE(FuelElement, Component) { FIELDS(m_fuelCurrentAmount, m_fuelMaxAmount, m_fuelTimer); }

void FuelElement::OnUpdate() {
    // Forgetting the time while the canvas is disabled makes the first update after it is enabled
    // again skip the one-second hold.
    if (m_parentCanvas && m_parentCanvas->IsEnabled() && Game::Exists())
        UpdateFuel(false);
    else
        m_lastUpdateTime.reset();
}

void FuelElement::UpdateFuel(bool force) {
    const Ref<CurrencyAnimationManager> counting = Game::CurrencyAnimationManager();
    const bool isCounting = counting && counting->CanUpdateFuel() && m_fuelCurrentAmount;
    if (isCounting) m_fuelCurrentAmount->SetText(std::to_string(counting->Fuel()));
    if (!force && m_lastUpdateTime && Clock::RealTime() - *m_lastUpdateTime < 1) return;
    m_lastUpdateTime = Clock::RealTime();

    const FuelManager& fuel = *Game::FuelManager();
    if (!isCounting) SetText(m_fuelCurrentAmount, std::to_string(fuel.FuelRemaining()));
    SetText(m_fuelMaxAmount, Format("/{0}", fuel.MaxFuel()));
    if (fuel.FuelRemaining() == fuel.MaxFuel()) SetText(m_fuelTimer, Localise(LocalisationKeys::FUEL_FULL));
    if (fuel.FuelRemaining() >= fuel.MaxFuel()) return;

    constexpr double kDay = 86'400;
    // Clamping before the conversion turns a negative wait into 00:00. A wait of 754 seconds shows
    // as 12:34.
    const int seconds = ToInt32(std::clamp(fuel.GetTimeUntilNextFuel().TotalSeconds(), 0.0, kDay));
    SetText(m_fuelTimer, Format("{0:D2}:{1:D2}", seconds / 60 % 60, seconds % 60));
}

}  // namespace torvex::game
