// What the scripted player decides in garages that few careers lead to.
#include "tools/career_plan.h"

#include "game/campaign.h"
#include "game/data/cars/car_rules.h"
#include "game/synced_player.h"

namespace torvex::game {
namespace {

// Builds a garage car by car and checks how the text of CareerPlan's next step begins. Own sends a
// car to the game as a network event, Fuse makes it busy, and NextStepWith selects a car before it
// asks. The plan takes no garage as an argument, so cars, tier and selection have to be in the
// game's state beforehand.
class CareerPlans : public SyncedPlayer {
protected:
    void SetUp() override {
        Boot();
        SetTutorial(FTUEStory::MainFTUE, FTUEStep::FirstBossRaceAvailable, FTUEStep::FirstBossRaceAvailable);
        FirstTier().easyMoneyRacesAttempted = FirstTier().ladderRacesAttempted = 1;
    }
    // A reference into the game's own tier, so what a test writes here is what the game reads.
    static UserTier& FirstTier() { return *Game::UserTierManager()->GetUserTier(CarClass::Road, 1); }
    static Shared<UserCar> Own(const std::string& model, int32_t levels = 0) {
        const auto car = Make<UserCar>();
        car->userCarId = Guid::Random();
        car->carId = CarDatabase::GetByModel(model)->Guid;
        // Counted before the car joins, so the first gets slot 0 and the second slot 1.
        car->garageSlot = Garage().NumUserCars();
        // LevelOf names the field as a pointer to member; the loop thus writes the same level for
        // each type.
        for (const CarUpgradeType type : CarRules::kCarUpgradeTypes) (*car).*(car->LevelOf(type)) = levels;
        // Sent last, as the handlers should meet a car that is filled in.
        EventRouter::Route(GameEventCode::Network_ReceivedUserCar, car);
        return car;
    }
    static void Fuse(const Shared<UserCar>& car) {
        // An hour ahead of the server's time, so the fusion can't end while the test runs.
        car->fusionCompletionTime = Game::ServerUtcDateTime().AddSeconds(3600);
    }
    static std::string NextStepWith(const Shared<UserCar>& selected) {
        Garage().SetSelectedUserCar(selected);
        return CareerPlan().NextStep(false).ToString();
    }
};

// In the hub he passes it on his way, and it is selected for that moment.
TEST_F(CareerPlans, LeadPastACarThatIsBeingFused) {
    const auto weak = Own("Monomark_Tuppence_1_Star"), fused = Own("Kalder_Skerry_1_Star"),
               strong = Own("Wisp_Lantern_1_Star");
    Fuse(fused);
    for (const Shared<UserCar>& selected : {weak, fused})
        EXPECT_TRUE(NextStepWith(selected).starts_with("change to Wisp Lantern for "))
            << NextStepWith(selected);
    // With the strong car selected there is nothing to change to, so the advice moves on to
    // upgrades.
    EXPECT_TRUE(NextStepWith(strong).starts_with("upgrade Wisp Lantern for ")) << NextStepWith(strong);
}

// Otherwise the map would ask for the car.
TEST_F(CareerPlans, LeaveACarThatIsBeingFusedBeforeARace) {
    Own("Wisp_Lantern_1_Star", 3);
    const auto italian = Own("Pip_City_1_Star");
    EXPECT_TRUE(NextStepWith(italian).starts_with("race Wisp Lantern for ")) << NextStepWith(italian);
    // Nothing but the fusion differs between the two questions, so the new answer comes from it
    // alone.
    Fuse(italian);
    EXPECT_TRUE(NextStepWith(italian).starts_with("change to Wisp Lantern for ")) << NextStepWith(italian);
}

// All upgrades are fitted; the last boss of the first tier asks for 276 PP.
TEST_F(CareerPlans, SpendGoldWhenNoCarCanBecomeStrongEnoughForTheLastBoss) {
    struct Case {
        const char *name, *model;
        int32_t bossesBeaten;
        const char* expected;
    };
    // The first and last case own the same car of 268 PP, 8 short of the 276; they differ in the
    // bosses beaten, 6 or 2, and so in whether he buys or races.
    const Case cases[] = {
        {"268 PP are too few", "Larkspur_Swallowtail_1_Star", 6, "buy Wisp Lantern"},
        {"276 PP are enough", "Kalder_Skerry_1_Star", 6, "race Kalder Skerry"},
        {"a boss may still give him his car", "Larkspur_Swallowtail_1_Star", 2, "race Larkspur Swallowtail"},
    };
    GiveMoney(0, 90);
    for (const Case& c : cases) {
        // Otherwise the Skerry of the second case, strong enough with its 276 PP, would still be
        // there in the third.
        Garage().UserCars().Clear();
        FirstTier().bossRacesWon = c.bossesBeaten;
        const std::string step = NextStepWith(Own(c.model, 3));
        EXPECT_TRUE(step.starts_with(c.expected)) << c.name << ": " << step;
    }
}

}  // namespace
}  // namespace torvex::game
