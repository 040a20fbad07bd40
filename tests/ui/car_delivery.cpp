/*
 * Queues cars with AddPendingCar, opens the delivery screen for the same PendingCarsToReveal list
 * and steps through the reveal with Skip, Next and the back button. Run and RunUntil let time pass
 * between the touches, since the buttons and stars follow the screen's timeline. The cars must be
 * queued before GoToCarDelivery.
 */
#include "game/hub/car_delivery.h"
#include "caught_log.h"
#include "game/base/game.h"
#include "game/garage/user_car_manager.h"
#include "ui/main/destinations.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

using Delivery = SampleGame;

TEST_F(Delivery, ShowsEachCarInTurnAndLeadsHome) {
    Boot("mid");
    Await(m_preview->Prepare({.name = PopupNames::MessagePopup}));
    const Shared<UserCar> first = Game::UserCarManager()->UserCars()[7],
                          last = Game::UserCarManager()->UserCars()[8];
    const CaughtLog log;
    // The random id in the middle belongs to no car, so the screen has to get past an entry
    // without car data.
    for (const Guid& car : {first->userCarId, Guid::Random(), last->userCarId})
        Game::Get()->AddPendingCar(PendingCarsToReveal::LevelUpCars, car);
    GoToCarDelivery(PendingCarsToReveal::LevelUpCars);
    Run(3);
    EXPECT_EQ(CarDelivery::Get()->UserCar(), first);
    EXPECT_FALSE(IsShown("CarDeliveryScreen/Next"));

    Tap("CarDeliveryScreen/Skip");
    Run(0.5);
    Tap("CarDeliveryScreen/Next");
    Run(0.5);
    EXPECT_FALSE(CarDelivery::Get()->CarData());
    EXPECT_TRUE(IsShown("CarDeliveryScreen/Next")) << "a car that can't be loaded holds nobody up";

    // Back moves on to the next car here, as Next does.
    PressBack();
    Run(11);
    EXPECT_EQ(CarDelivery::Get()->UserCar(), last);
    Tap("CarDeliveryScreen/Next");
    EXPECT_TRUE(RunUntil([] { return ScreenManager::Get()->IsCurrentScreen(ScreenNames::CarScreen); }, 200));
}

TEST_F(Delivery, StarsDropInOneByOneUnlessSkipped) {
    Boot("mid");
    Await(m_preview->Prepare({.name = PopupNames::MessagePopup}));
    Game::Get()->AddPendingCar(PendingCarsToReveal::PrizeCars,
                               Game::UserCarManager()->UserCars()[7]->userCarId);
    GoToCarDelivery(PendingCarsToReveal::PrizeCars);
    const auto scaleOf = [](int star) {
        return NodeAt("CarDeliveryScreen/Card/Line/Stars/Star" + std::to_string(star))->LocalScale().x;
    };
    // Past 7.25 the second star has landed and the third hasn't begun to grow.
    ASSERT_TRUE(
        RunUntil([] { return CarDelivery::Exists() && CarDelivery::Get()->TimelineTime() > 7.25f; }, 2000));
    EXPECT_EQ(scaleOf(2), 1);
    EXPECT_EQ(scaleOf(3), 0);
    Tap("CarDeliveryScreen/Skip");
    EXPECT_EQ(scaleOf(5), 1);
}

}  // namespace
}  // namespace torvex::game
