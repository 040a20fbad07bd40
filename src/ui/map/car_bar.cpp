/*
 * Keeps the bar's car in step with the player's selection, redrawing it whenever one of four
 * garage events arrives.
 */
#include "ui/map/car_bar.h"

#include "core/events/game_event_codes.h"
#include "game/garage/user_car_manager.h"
#include "ui/cars/car_card.h"

namespace torvex::game {

DESCRIBE(CarBar, VantorScreenBase) { FIELDS(m_carInfoBar); }

void CarBar::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    using enum GameEventCode;
    for (const GameEventCode code :
         {UserCar_SelectedCarChanged, UserCar_CarRemoved, UserCar_CarAdded, UserCar_CarUpgradeFinished})
        SubscribeTo(code, &CarBar::ShowSelectedCar);
    // The events only report later changes, so the first picture is drawn here.
    ShowSelectedCar();
}

void CarBar::ShowSelectedCar() { m_carInfoBar->RefreshData(Game::UserCarManager()->SelectedUserCar()); }

}  // namespace torvex::game
