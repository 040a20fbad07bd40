/*
 * Rewrites the tank's amount and the time to the next unit on each update, straight from the fuel
 * manager, with no throttle or stored state.
 */
#include "ui/fuel/out_of_fuel_popup.h"

#include "engine/uikit/localisation/texts.h"
#include "game/main/game.h"
#include "game/player/fuel_manager.h"

namespace torvex::game {

DESCRIBE(OutOfFuelPopup, VantorScreenBase) { FIELDS(m_fuelAmountLabel, m_nextFuelLabel); }

void OutOfFuelPopup::OnUpdate() {
    const FuelManager& fuel = *Game::FuelManager();
    const int seconds = ToInt32(fuel.GetTimeUntilNextFuel().TotalSeconds());
    SetText(m_fuelAmountLabel, Format("{0}/{1}", fuel.FuelRemaining(), fuel.MaxFuel()));
    // Minutes aren't wrapped into hours, so 3,725 seconds show as 62:05. A tank at or above its
    // maximum shows the full text instead.
    SetText(m_nextFuelLabel, fuel.FuelRemaining() >= fuel.MaxFuel()
                                 ? Localise(LocalisationKeys::FUEL_FULL)
                                 : LocaliseFormat(LocalisationKeys::FUEL_POPUP_NEXT_FUEL_IN,
                                                  Format("{0:D2}:{1:D2}", seconds / 60, seconds % 60)));
}

}  // namespace torvex::game
