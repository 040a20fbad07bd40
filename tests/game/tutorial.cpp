// The tutorial's steps, its gifts and its shortcuts, against the backend.
#include "caught_log.h"
#include "core/events/game_event_codes.h"
#include "developer_page.h"
#include "game/customisation/car_customisations.h"
#include "game/data/races/race_database.h"
#include "game/player/ftue_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/synced_player.h"
#include "tools/player_pages/tutorial_shortcuts.h"

namespace torvex::game {
namespace {

using Story = FTUEStory;
using Step = FTUEStep;

// Each test starts as a new player whose progress has come with the boot. Steps change in the game
// at once and are confirmed by the backend later, so tests call Settle before they judge what the
// answers did, and Restart to see what the backend has kept.
class Tutorial : public SyncedPlayer {
protected:
    static FTUEManager& Steps() { return *Game::FTUEManager(); }
    static const CarData& Coupe() { return *CarDatabase::GetByModel("Halden_Coupe_1_Star"); }
    Guid ClaimCar() {
        Await(Steps().ClaimFreeStarterCar(Coupe()));
        return Garage().UserCars().Last()->userCarId;
    }
    // The batch also stops running when one of its steps fails, so a test has to check afterwards
    // what was reached.
    void AwaitBatch() {
        ASSERT_TRUE(RunUntil([] { return !TutorialShortcuts::IsBatchRunning(); }, 20'000));
    }
};

TEST_F(Tutorial, AStepStartsOnceAndIsOverWhenCompleted) {
    // The boot's sync has brought a record for each story, even though nothing has been started
    // yet.
    EXPECT_EQ(Steps().Progress().Count(), 13);
    EventLog events("FTUE");
    // The second round asks for a step that is already under way. It must change nothing, so the
    // log below holds one event and not two.
    for (int i = 0; i < 2; ++i) {
        Steps().StartFTUEStep(Story::OffRoad, Step::OffRoadLadder1, kQuiet);
        EXPECT_TRUE(Steps().IsFTUEStepStarted(Story::OffRoad, Step::OffRoadLadder1)) << "at once";
        Settle();
    }
    EXPECT_EQ(events.Take(), "StepStarted");
    EXPECT_TRUE(Steps().IsFTUEStepStarted(Story::OffRoad, Step::OffRoadLadder1));
    EXPECT_FALSE(Steps().IsFTUEStepStarted(Story::OffRoad, Step::OffRoadIntroduction));

    // Completing also ends the started state, and no other step starts by itself.
    Steps().CompleteFTUEStep(Story::OffRoad, Step::OffRoadLadder1, nullptr, kQuiet);
    Settle();
    EXPECT_FALSE(Steps().IsFTUEStepStarted(Story::OffRoad, Step::OffRoadLadder1));
    EXPECT_FALSE(Steps().IsAnyFTUEStepStarted());

    // With the progress gone, completing a step has no record to write to and must not make one
    // up. The last started step then falls back to SteeringTutorial.
    Steps().DeleteProgress();
    Steps().CompleteFTUEStep(Story::Fuel, Step::FuelIntroduction, nullptr, kQuiet);
    Settle();
    EXPECT_FALSE(Steps().Progress().Exists()) << "only a sync brings a story";
    EXPECT_EQ(Steps().GetLastFTUEStepStarted(Story::Fuel), Step::SteeringTutorial);
}

// Both requests are under way when the frames begin to run. The answer to the first knows nothing
// of the completion and must not bring the step back to merely started.
TEST_F(Tutorial, ALateResponseTakesNothingBack) {
    int covers = 0;
    // Neither call below asks to be quiet, yet no Network_RequestStarted may be routed for them.
    const RouterSubscription hears = EventRouter::Global().Subscribe(EventHandler([&] { ++covers; }),
                                                                     {GameEventCode::Network_RequestStarted});
    Steps().StartFTUEStep(Story::Fuel, Step::FuelIntroduction);
    Steps().CompleteFTUEStep(Story::Fuel, Step::FuelReminder);
    // Checking each frame matters: a step lost to the first answer could be restored by the
    // second, and a look at the end would miss it.
    for (int frame = 0; frame < 100; ++frame) {
        App::RunFrame();
        ASSERT_TRUE(Steps().IsFTUEStepCompleted(Story::Fuel, Step::FuelReminder)) << frame;
        ASSERT_FALSE(Steps().IsAnyFTUEStepStarted()) << frame;
    }
    EXPECT_EQ(covers, 0) << "the player goes on meanwhile";
}

TEST_F(Tutorial, WithoutTheBackendAStepStillClosesItsOverlays) {
    std::string closed;
    const auto listener = EventRouter::Global().Subscribe(
        EventHandler([&](const Value& overlay) { closed += NameOf(overlay.As<OverlayNames>()) + " "; }),
        {VantorUIEventCode::DestroyOverlay});
    const CaughtLog log;
    // From here on requests get no answer, so whatever happens below is done by the game alone.
    m_outage = kHangUp;
    bool isDone = false;
    Steps().CompleteFTUEStep(
        Story::MainFTUE, Step::FixerIntroduction, [&] { isDone = true; }, kQuiet);
    ASSERT_TRUE(RunUntil([&] { return isDone; }));
    // The order counts too, as the names are collected while the events arrive.
    EXPECT_EQ(closed, "FTUESteeringOverlay FTUEDialoguePhoneOverlay ");
    EXPECT_TRUE(Steps().IsFTUEStepCompleted(Story::MainFTUE, Step::FixerIntroduction));
}

// Everything is claimed twice, in two rounds, and must take effect once. The starter car has
// already been claimed before the first round, so both further claims of it come too late.
TEST_F(Tutorial, EachGiftArrivesOnceAndCompletesItsStep) {
    const Guid car = ClaimCar();
    const auto paints =
        Game::CarCustomisations().GetAvailableOptions(Garage().GetUserCar(car))->m_body_paints;
    const auto solid = paints.RecordsForPaintCategory(PaintCategory::Metallic);
    // The paint has to cost cash: if the gift were charged, the balance below would show it.
    const auto paint = std::ranges::find_if(solid, [](const auto& item) {
        return item->Purchasable() && item->CashCost() > 0 && item->StarThreshold() <= 1;
    });
    ASSERT_NE(paint, solid.end());
    // The tank is brought down to 1 first, or a refill to the maximum would not be noticed.
    Await(Request(Api::DebugSetFuel, {1}, kQuiet));
    // There is money for two cars, so a second purchase would not fail for want of cash. That the
    // balance falls by one price shows that it was not made.
    GiveMoney(Coupe().Cost * 2, 0);
    const int32_t cash = Cash();

    const CaughtLog log;
    int callbacks = 0;
    for (int round = 0; round < 2; ++round) {
        // The claims of a round are sent without waiting for each other, so they must also cope
        // with being under way together.
        Steps().ClaimFreeStarterCar(Coupe(), [&](const auto&) { ++callbacks; });
        Steps().ClaimFreeCarUpgrade(car, CarUpgradeType::Intake, nullptr);
        Steps().ClaimFreeCarCustomisation(car, (*paint)->Key());
        Steps().ClaimFreeFuel([&] { ++callbacks; });
        Steps().BuyCarAndCompleteTierFTUE(Coupe(), Currency::Type::Cash, 3,
                                          [&](const auto&) { ++callbacks; });
        Settle();
    }
    // Of six possible calls two arrive: one for the fuel and one for the purchase.
    EXPECT_EQ(callbacks, 2);

    // The first run looks at what the game holds after the answers. The restart between the runs
    // makes the second one look at what the backend has stored.
    for (int run = 0; run < 2; ++run, Restart()) {
        // The starter car and the bought one.
        EXPECT_EQ(Garage().NumUserCars(), 2);
        EXPECT_EQ(Garage().GetUserCar(car)->upgradeIntakeLevel, 1);
        EXPECT_EQ(std::ranges::count(Garage().GetUserCar(car)->customisationsPaintBody, (*paint)->Key()), 1);
        EXPECT_EQ(Game::FuelManager()->FuelRemaining(), Game::FuelManager()->MaxFuel());
        EXPECT_EQ(Cash(), cash - Coupe().Cost);
        // The purchase was made for tier 3 and completes the step of the tier before it,
        // CompleteTier2.
        for (const auto& [story, step] : {std::pair(Story::MainFTUE, Step::ClaimFreeUpgrade),
                                          std::pair(Story::Fuel, Step::FuelIntroduction),
                                          std::pair(Story::Customisations, Step::ClaimFreeCustomisation),
                                          std::pair(Story::Tiers, Step::CompleteTier2)})
            EXPECT_TRUE(Steps().IsFTUEStepCompleted(story, step)) << NameOf(step);
    }
}

// Unlike in the test of the gifts, the player is given no money first. The step is looked up after
// a restart, so neither the game nor the backend may have taken it as completed.
TEST_F(Tutorial, ARefusedPurchaseCompletesNothing) {
    const CaughtLog log;
    Steps().BuyCarAndCompleteTierFTUE(*CarDatabase::GetByModel("Cobham_Trackday_2_Star"),
                                      Currency::Type::Cash, 2);
    Settle();
    Restart();
    EXPECT_FALSE(Steps().IsFTUEStepCompleted(Story::Tiers, Step::CompleteTier1));
}

TEST_F(Tutorial, AClaimWithoutItsItemOnlyUpdatesTheProgress) {
    m_tamper = [](const std::string&, std::string& body) {
        // The key becomes "xserCar", so the answer remains valid JSON of the same length but has
        // no car under the expected name.
        if (const size_t key = body.find("\"userCar\""); key != std::string::npos) body[key + 1] = 'x';
    };
    EventLog events("FTUE");
    // Empty means that the callback hasn't run, which differs from false. The comparison below
    // therefore also proves that it was called, with no car.
    std::optional<bool> hasCar;
    Await(Steps().ClaimFreeStarterCar(Coupe(), [&](const Shared<UserCar>& car) { hasCar = car != nullptr; }));
    EXPECT_EQ(hasCar, false);
    EXPECT_EQ(events.Take(), "");
    EXPECT_TRUE(Steps().IsFTUEStepCompleted(Story::MainFTUE, Step::ChooseStarterCar));
}

TEST_F(Tutorial, AFailedStarterCarEndsTheShortcut) {
    const CaughtLog log;
    // The shortcut's first need, the starter car, is refused with a conflict. The tier's boss
    // races must then stay unwon, so the batch has not simply gone on.
    Script("api/game/ftue/claimstartercar", 409);
    TutorialShortcuts::SkipTo(TutorialShortcuts::Goal::Italy);
    AwaitBatch();
    EXPECT_EQ(Game::UserTierManager()->GetUserTier(CarClass::Road, 1)->bossRacesWon, 0);
}

TEST_F(Tutorial, TheLastShortcutCompletesTheCampaign) {
    // The button is found by its label, so this text has to match the page's.
    OpenDeveloperPage("FTUE").Press(
        "Skip To T&L Unlocked And Campaign Complete (includes all previous unlocks)");
    // Without this check a button that starts nothing would go unnoticed here, since AwaitBatch
    // returns at once when no batch runs.
    ASSERT_TRUE(TutorialShortcuts::IsBatchRunning());
    AwaitBatch();
    Restart();
    EXPECT_EQ(Garage().NumUserCars(), 2);
    for (int32_t tier = 1; tier <= TierDatabase::InClassTierCount(CarClass::Road); ++tier)
        EXPECT_EQ(Game::UserTierManager()->GetUserTier(CarClass::Road, tier)->bossRacesWon, 7) << tier;
    EXPECT_TRUE(Steps().IsFTUEStepCompleted(Story::TracksAndLaps, Step::TracksAndLapsShopIntroduction));
}

}  // namespace
}  // namespace torvex::game
