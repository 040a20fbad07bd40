// The hub scene: how it is reached, its places, its cars and its cameras.
#include <malloc.h>

#include "caught_log.h"
#include "engine/object/node_path.h"
#include "engine/object/scene.h"
#include "engine/render/mesh.h"
#include "engine/uikit/group.h"
#include "engine/uikit/screens/navigation.h"
#include "engine/uikit/screens/screen_manager.h"
#include "game/car_body/car_visuals.h"
#include "game/hub/car_delivery.h"
#include "game/hub/frontend.h"
#include "game/hub/hub_photo_setup.h"
#include "game/hub/idle_camera.h"
#include "game/hub/shop_hub.h"
#include "game/hub/world_map.h"
#include "game/main/campaigns_manager.h"
#include "game/player/ftue_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"
#include "game/scenery/device_quality.h"
#include "game/scenery/reflection_cubemap.h"
#include "game/synced_player.h"

namespace torvex::game {
namespace {

using Screen = ScreenNames;
// Loads the real scenes with a synced player and checks which screens, places, cars and cameras
// the hub then shows. A test usually calls Enter, which finishes the tutorial, gives cars and
// loads the Start scene, and then changes the garage or goes to a screen. The subscription in the
// fixture writes the requested screens into m_opened; Load waits for CarScreen there, and Go
// returns and empties it. Slots and VisiblePlaces turn the state of the hub into short strings for
// comparison.
constexpr const char* kCoupe = "Halden_Coupe_1_Star";

// Quality, race payload and the popup switch are static and outlive a test, so TearDown puts them
// back. The scene's nodes are destroyed before that, while the player's data still exists.
class HubScene : public SyncedPlayer {
protected:
    void SetUp() override {
        SplashScreenData::skipsBootPopups = true;
        SyncedPlayer::SetUp();
    }
    void TearDown() override {
        SplashScreenData::skipsBootPopups = false;
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        RaceController::SetRaceEventPayload(nullptr);
        DeviceQuality::SetQuality(m_quality);
        SyncedPlayer::TearDown();
    }
    void Complete(FTUEStep step) {
        Game::FTUEManager()->CompleteFTUEStep(FTUEStory::MainFTUE, step, nullptr, kQuiet);
        Settle();
    }
    void Enter(int cars = 1) {
        Complete(FTUEStep::DailyBattleIntroduction);
        for (int i = 0; i < cars; ++i) m_cars.push_back(GiveCar(kCoupe));
        // A new car leaves a request to be selected at the next set-up. Without this line the
        // newest car would be lit instead of car 0, which the tests start from.
        VantorPlayerPrefs::DeleteKey(UserCarManager::kPendingChangeSelectedCar);
        Load("Start");
    }
    void Load(const std::string& scene) {
        m_opened.clear();
        Scenes::Load(scene);
        // The trailing space belongs to each recorded name. Waiting for the end of the string lets
        // other screens open on the way.
        ASSERT_TRUE(RunUntil([&] { return m_opened.ends_with("CarScreen "); }));
        Run(1);
        m_opened.clear();
    }
    // The screens that were asked for since the last time.
    std::string Go(Screen screen, const Value& data = {}) {
        Frontend::GoToScreen(screen, data);
        Run(1);
        // Hands out the record and empties it, so the next call reports its own screens alone.
        return std::exchange(m_opened, "");
    }
    // Looks at the direct children of the frontend and joins the names without a separator. If two
    // places were visible at once, the result would match no single name.
    static std::string VisiblePlaces() {
        std::string names;
        for (const Ref<Node>& child : Frontend::Get()->GetNode()->Children())
            if (child->IsActive() && (child->Find<HubPlace>() || child->Find<WorldMap>()))
                names += child->Name();
        return names;
    }
    // For each slot the number of its car in the order of purchase; a star for the lit one, a dash for an empty one.
    std::string Slots() const {
        std::string slots;
        // With five slots, car 0 lit and the second slot empty, the result is "0*-234". On the way
        // it also checks that each car hangs below the node of its own slot.
        for (size_t slot = 0; const HeroCarData& car : Hub::Get()->HeroCars()) {
            const Ref<CarController>& built = car.m_carController;
            slots +=
                built ? std::to_string(std::ranges::find(m_cars, car.m_userCar->userCarId) - m_cars.begin())
                      : "-";
            if (built && built->Visuals->MainLightTimer > 0) slots += "*";
            if (built) EXPECT_EQ(built->GetNode()->Parent(), Hub::Get()->CarNodes().at(slot)->GetNode());
            ++slot;
        }
        return slots;
    }
    // The car must stand in a slot, as its entry is used without a look.
    static Ref<CarController> Built(const Guid& car) {
        return Hub::Get()->GetHeroCarForUserCarGUID(car)->m_carController;
    }
    // The hub has one after the other to show. Its lesson on the season pass counts as heard.
    void ClosePopups() {
        for (const FTUEStep step : {FTUEStep::TorvexPassIntroduction, FTUEStep::TorvexPassProPass})
            Game::FTUEManager()->CompleteFTUEStep(FTUEStory::TorvexPass, step, nullptr, kQuiet);
        Settle();
        // Closing one popup lets the next one open within the following second, hence several
        // rounds. The overlay of the car screen is closed along with them.
        for (int i = 0; i < 6; ++i) {
            Navigation::CloseAllPopups();
            Navigation::CloseOverlay(OverlayNames::FTUECarScreenOverlay);
            Run(1);
        }
    }
    static std::string LiveCamera() { return VirtualCamera::Best()->GetNode()->Name(); }

    // In the order of purchase, so an index here is the digit that Slots() prints.
    std::vector<Guid> m_cars;
    std::string m_opened;
    const DeviceQuality::Quality m_quality = DeviceQuality::GetQuality();
    const RouterSubscription m_screens = EventRouter::Global().Subscribe(
        EventHandler([this](const Value& payload) {
            const auto move = payload.If<EventPayloadGoToScreen>();
            // The event comes with three kinds of payload: a struct with the target, a list that
            // starts with the screen, or the bare screen. The bare one is wrapped in a list, so
            // that [0] serves both.
            const Value name =
                move ? Value(move->m_target) : payload.If<List<Value>>().value_or(List<Value>{payload})[0];
            m_opened += NameOf(name.As<Screen>()) + " ";
        }),
        {VantorUIEventCode::GoToScreen});
};

// ---------------------------------------------------------------- scenes

TEST_F(HubScene, ANewPlayerGoesToTheTutorialRace) {
    Scenes::Load("Start");
    ASSERT_TRUE(RunUntil([] { return RaceController::Exists(); }));
    EXPECT_EQ(Scenes::Current(), "BeachCoast_Day");
    const RaceEventPayload& race = *RaceController::RaceEventPayload();
    EXPECT_EQ(
        Format("{0} {1} {2} {3}", race.CarClass(), race.Tier(), race.RaceEventType(), race.CurrentCarPP()),
        "Road 1 FTUE 100");
}

TEST_F(HubScene, WhoHasMetTheFixerSeesTheEmptyGarageThroughTheTutorialCamera) {
    // This step alone is done and no car is given, so the hub opens with empty slots.
    Complete(FTUEStep::FixerIntroduction);
    Load("Start");
    EXPECT_TRUE(Scenes::Current().starts_with("Frontend"));
    EXPECT_EQ(LiveCamera(), "TutorialCamera");
    EXPECT_FALSE(Hub::Get()->HasHeroCars());
}

TEST_F(HubScene, OpenedByItselfItBootsAndLeavesOutTheSteeringLesson) {
    // Ends the running game first, so that loading Frontend has to boot everything without passing
    // through Start.
    EndGame();
    Load("Frontend");
    EXPECT_TRUE(Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::SteeringTutorial));
}

TEST_F(HubScene, TheSwapUnpausesAndPausesWhatPolls) {
    Enter();
    EXPECT_TRUE(Game::CampaignsManager()->IsRefreshing());
    // A Ref turns false when its object is destroyed, which shows at the end that the old frontend
    // is gone.
    const Ref<Frontend> before = Frontend::Get();
    Game::PauseGame(true);
    SplashScreenData::GoToHub();
    // Stops in the scene between the two hubs, the one moment when polling must be off. Pausing
    // beforehand proves that the swap lifts the pause.
    ASSERT_TRUE(RunUntil([] { return Scenes::Current() == "SceneSwap"; }));
    EXPECT_FALSE(Game::IsGamePaused());
    EXPECT_FALSE(Game::CampaignsManager()->IsRefreshing());
    ASSERT_TRUE(RunUntil([&] { return m_opened.ends_with("CarScreen "); }));
    EXPECT_FALSE(before);
    EXPECT_EQ(Slots(), "0*");
}

// ---------------------------------------------------------------- places

TEST_F(HubScene, EachScreenShowsExactlyItsPlace) {
    Enter();
    // The delivery place shows a car that waits to be revealed, so one is queued before the tour
    // gets there.
    Game::Get()->AddPendingCar(PendingCarsToReveal::LevelUpCars, m_cars[0]);
    // The shop and the world map come up twice. The counts after the loop, which include inactive
    // objects, show that the second visit uses the same place again.
    const std::pair<Screen, const char*> kTour[] = {
        {Screen::ShopScreen, "ShopHub"},         {Screen::WorldMapScreen, "WorldMapHub"},
        {Screen::ItalyMapScreen, "ItalyMapHub"}, {Screen::CarDeliveryScreen, "CarDeliveryHub"},
        {Screen::ShopScreen, "ShopHub"},         {Screen::WorldMapScreen, "WorldMapHub"},
        {Screen::UpgradeScreen, "Hub"}};
    for (const auto& [screen, place] : kTour) {
        const Value data =
            screen == Screen::CarDeliveryScreen ? Value(PendingCarsToReveal::LevelUpCars) : Value();
        EXPECT_EQ(Go(screen, data), NameOf(screen) + " ");
        EXPECT_EQ(VisiblePlaces(), place);
    }
    EXPECT_EQ(All<ShopHub>(Inactive::Too).size(), 1u);
    EXPECT_EQ(All<WorldMap>(Inactive::Too).size(), 1u);

    EXPECT_EQ(Go(Screen::OptionsScreen), "") << "it has no place";
    // Leaving for a screen without a place still hides the place that was visible.
    EXPECT_EQ(VisiblePlaces(), "");
}

TEST_F(HubScene, AfterAPhotographInTheHubTheShopsCarMirrorsItsRoomAgain) {
    Enter();
    Go(Screen::ShopScreen);
    // One unit above the floor node, about where the car's body is, since the reflections are
    // looked up by position.
    const Vector3 place = ShopHub::Get()->ShopCarNode()->Position() + kUp;
    const Ref<ReflectionCubemap> room = ReflectionCubemaps::GetActiveReflections(place).Cubemaps[0];
    ASSERT_TRUE(room);
    Hub::Get()->SetupForScreenShotCapture();
    Hub::Get()->ReenableAfterScreenCapture();
    EXPECT_EQ(ReflectionCubemaps::GetActiveReflections(place).Cubemaps[0], room);
}

TEST_F(HubScene, ANewerChangeEndsOneThatStillLoads) {
    Enter();
    for (const Screen first : {Screen::ShopScreen, Screen::WorldMapScreen, Screen::CarDeliveryScreen}) {
        // No frame runs between the two requests, so the first change can't have finished. It must
        // neither report its screen later nor leave its place visible.
        Frontend::GoToScreen(first);
        EXPECT_EQ(Go(Screen::CarScreen), "CarScreen ");
        EXPECT_EQ(VisiblePlaces(), "Hub");
    }
}

TEST_F(HubScene, AScreenOpensWithoutAPlaceThatIsMissing) {
    Enter();
    const std::string text = "template: FrontendRoot\nset: {Frontend.m_shopHubResource: Nowhere}";
    // The intact frontend has to go at once, so that Frontend::Get() finds the one whose shop
    // resource doesn't exist.
    DestroyNow(Frontend::Get()->GetNode());
    Instantiate(*Template::FromYaml(ParseYaml(text, "Broken"), "Broken", LogContentError));
    Run(1);
    m_opened.clear();

    const CaughtLog log;
    // The failed load is logged, but the player still gets the screen and isn't left waiting.
    EXPECT_EQ(Go(Screen::ShopScreen), "ShopScreen ");
    EXPECT_TRUE(std::ranges::any_of(log.lines, [](const std::string& line) {
        return line.ends_with("Unable to load the shop hub resource: Nowhere");
    }));
}

// ---------------------------------------------------------------- hero cars

TEST_F(HubScene, TheCarsFollowTheGarage) {
    // Seven cars for five slots: cars 5 and 6 are in the garage but not built.
    Enter(7);
    EXPECT_EQ(Slots(), "0*1234");
    const Ref<CarController> second = Built(m_cars[1]), third = Built(m_cars[2]);

    Garage().ChangeGarageSlot(m_cars[1], m_cars[2]);
    Settle();
    EXPECT_EQ(Slots(), "0*2134");
    EXPECT_EQ(Built(m_cars[1]), second) << "moved, not built again";

    // Car 6 comes from beyond the slots and takes the place of car 2, whose controller is
    // destroyed. The garage order is now 0, 6, 1, 3, 4, 5, 2.
    Garage().ChangeGarageSlot(m_cars[2], m_cars[6]);
    Settle();
    EXPECT_EQ(Slots(), "0*6134");
    EXPECT_FALSE(third);

    // The argument is a position in the garage, not a car number; position 3 happens to hold car
    // 3. The cars stay where they are and just the light moves.
    Garage().SetSelectedUserCar(3);
    EXPECT_EQ(Slots(), "0613*4");
    EXPECT_TRUE(Hub::Get()->IsCarCameraTweening());
    Run(0.5);
    EXPECT_FALSE(Hub::Get()->IsCarCameraTweening());
    const Vector3 off =
        Hub::Get()->DefaultCamera()->Target->Position() - Built(m_cars[3])->GetNode()->Position();
    // The factor (1, 0, 1) drops the height, since the camera aims above the car's node.
    EXPECT_NEAR(Length(off * Vector3(1, 0, 1)), 0, 0.01f);

    Go(Screen::WorldMapScreen);
    // Sold while the hub is out of sight. The others move up, car 5 gets the free slot, and the
    // selection stays with car 3 although its position falls from 3 to 2.
    Garage().SellCar(Garage().GetUserCar(m_cars[0]));
    Settle();
    Go(Screen::CarScreen);
    EXPECT_EQ(Slots(), "613*45");
}

TEST_F(HubScene, AFusionRefillsTheSlotsOnlyAtItsEnd) {
    Enter(6);
    // From here until the success event the slots aren't filled up. The car that is used up leaves
    // a gap, and car 5 must not slide into the picture early.
    EventRouter::Route(GameUIEventCode::CarFusionStarted);
    Garage().SellCar(Garage().GetUserCar(m_cars[1]));
    Settle();
    EXPECT_EQ(Slots(), "0*-234");

    Garage().DebugNetworkFuseCar(m_cars[0]);
    Settle();
    EventRouter::Route(GameUIEventCode::CarFusionSucceeded);
    // The end of the fusion closes the gap, and car 0 is shown as the model with two stars.
    EXPECT_EQ(Slots(), "0*2345");
    EXPECT_EQ(Built(m_cars[0])->CarData->Stars, 2);
}

TEST_F(HubScene, CopesWithAnUnknownModelAndASelectionBeyondTheSlots) {
    Enter(7);
    // No model has this random id, so the first slot stays empty. Position 6 lies beyond the five
    // slots, so no car is lit and the selected height is 0.
    Garage().UserCars()[0]->carId = Guid::Random();
    Garage().SetSelectedUserCar(6);
    Go(Screen::CarScreen);
    EXPECT_EQ(Slots(), "-1234");
    EXPECT_EQ(Hub::Get()->SelectedCarHeight(), 0);
    // These two normally go by the selected car and have to work without one.
    Hub::Get()->SetCustomisationWheelAreaCamera();
    Hub::Get()->PhotoSetup()->EnablePhotoSetup();
    Run(0.2);
    EXPECT_EQ(LiveCamera(), "Orbit");
}

TEST_F(HubScene, ANewCarIsSelectedAtTheNextSetUpWithItsSpotLight) {
    Enter();
    const auto spotLights = [] {
        // The pools of light are meshes on nodes named Pool, so counting the names counts the
        // lights.
        return std::ranges::count(Hub::Get()->GetNode()->FindAllInChildren<MeshRenderer>(), "Pool",
                                  [](const auto& mesh) { return mesh->GetNode()->Name(); });
    };
    m_cars.push_back(GiveCar(kCoupe));
    // The purchase alone changes nothing on stage; going to the car screen below sets the cars up
    // again.
    EXPECT_EQ(Slots(), "0*");
    // The low quality does without the pools; from medium on, the two cars have two.
    for (const auto& [quality, lights] :
         {std::pair(DeviceQuality::Quality::Low, 0), std::pair(DeviceQuality::Quality::Medium, 2)}) {
        DeviceQuality::SetQuality(quality);
        Go(Screen::CarScreen);
        EXPECT_EQ(Slots(), "01*");
        EXPECT_EQ(spotLights(), lights);
    }
    // The request is used up, or later set-ups would keep taking the selection back to this car.
    EXPECT_FALSE(VantorPlayerPrefs::HasKey(UserCarManager::kPendingChangeSelectedCar));
}

TEST_F(HubScene, PhotoSetUpsFormARing) {
    Enter(3);
    Garage().SetSelectedUserCar(2);
    HubPhotoSetup& ring = *Hub::Get()->PhotoSetup();
    // The camera that is live hangs below its set-up, so the parent's name tells which one is
    // shown.
    const auto staging = [] { return VirtualCamera::Best()->GetNode()->Parent()->Name(); };
    ring.EnablePhotoSetup();
    EXPECT_EQ(staging(), "Alone");
    // The set-up for one car leaves just the selected car active; Wedge shows all three.
    EXPECT_EQ(All<CarController>(), std::vector{Built(m_cars[2])});
    ring.ToPrevPhotoSetup();
    EXPECT_EQ(staging(), "Wedge");
    EXPECT_EQ(All<CarController>().size(), 3u);
    ring.ToNextPhotoSetup();
    EXPECT_EQ(staging(), "Alone");

    HubCamera& camera = *VirtualCamera::Best()->Find<HubCamera>();
    camera.ZoomFactor = 0.1f;
    // Lets the camera reach the new zoom before its position is noted.
    Run(0.2);
    const Vector3 framed = camera.GetNode()->Position();
    ring.SetPhotoHubCameraControls(false);  // while the picture is taken
    Run(0.2);
    // Switching the controls off must not throw the camera back to its starting view, or the
    // picture would differ from what was framed.
    EXPECT_LT(Length(camera.GetNode()->Position() - framed), 0.01f);
    ring.DisablePhotoSetup();
    EXPECT_EQ(LiveCamera(), "HubCamera");
    EXPECT_EQ(Slots(), "012*");
}

// ---------------------------------------------------------------- the idle camera

void Touch() {
    for (const auto kind : {WindowEvent::Kind::PointerDown, WindowEvent::Kind::PointerUp}) {
        Touches::Feed({kind, 1, {640, 300}, ""});
        App::RunFrame();
        App::RunFrame();
    }
}

TEST_F(HubScene, TheIdleCameraStartsAfterTwelveSecondsAndATouchEndsIt) {
    Enter();
    ClosePopups();
    const Ref<IdleCamera> idle = First<IdleCamera>();
    // A touch restarts the waiting time, which makes this the moment the twelve seconds count
    // from. The popups have to be closed earlier, as they hold the idle camera back.
    Touch();
    Run(11.7);
    EXPECT_FALSE(idle->IsOn());
    ASSERT_TRUE(RunUntil([&] { return idle->IsOn(); }, 20));
    EXPECT_EQ(std::exchange(m_opened, ""), "EmptyScreen ");

    const Ref<VirtualCamera> camera = VirtualCamera::Best();
    const Ref<CanvasGroup> cover = ResolvePath(*idle->GetNode(), "IdleCover")->Find<CanvasGroup>();
    double shotStart = Clock::Time();
    Run(1);
    // The cover fades away during the first shot: half gone after one second, and fully by the
    // time the loop is done.
    EXPECT_NEAR(cover->Alpha(), 0.5f, 0.05f);
    for (int shot = 0; shot < 4; ++shot, shotStart = Clock::Time()) {
        const float from = camera->m_pathPosition;
        // Within a shot the camera glides along its path; a change of more than 0.5 marks the move
        // to another one. The first shot is timed from before the fade check, so its second is
        // included.
        ASSERT_TRUE(RunUntil([&] { return std::abs(camera->m_pathPosition - from) > 0.5f; }));
        EXPECT_NEAR(Clock::Time() - shotStart, 7, 1.1);
    }
    EXPECT_EQ(cover->Alpha(), 0);

    Touch();
    // Leaving the idle camera asks for the car screen again, to replace the empty one.
    EXPECT_EQ(m_opened, "CarScreen ");
    EXPECT_EQ(LiveCamera(), "HubCamera");
}

TEST_F(HubScene, TheIdleCameraWaitsForPopupsAndTutorialSteps) {
    Enter();
    const Ref<IdleCamera> idle = First<IdleCamera>();
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, Make<ConfirmationPopupData>());
    // Longer than the twelve seconds that would be enough without the popup.
    Run(14);
    EXPECT_FALSE(idle->IsOn());
    EXPECT_FALSE(Hub::Get()->DefaultCamera()->ControlsEnabled);

    // An open tutorial step holds the idle camera back even after the popups are closed, but the
    // player can turn the hub camera again.
    Game::FTUEManager()->StartFTUEStep(FTUEStory::Fuel, FTUEStep::FuelIntroduction, kQuiet);
    Settle();
    ClosePopups();
    Run(14);
    EXPECT_FALSE(idle->IsOn());
    EXPECT_TRUE(Hub::Get()->DefaultCamera()->ControlsEnabled);

    Game::FTUEManager()->CompleteFTUEStep(FTUEStory::Fuel, FTUEStep::FuelIntroduction, nullptr, kQuiet);
    ClosePopups();
    Run(14);
    EXPECT_TRUE(idle->IsOn());
}

// ---------------------------------------------------------------- delivery

TEST_F(HubScene, ADeliveryPlaysItsTimelineAndCountsTheStars) {
    Enter();
    std::string sounds;
    // Keeps the delivery's own clips, as other sounds can play meanwhile.
    const auto listener = EventRouter::Global().Subscribe(
        EventHandler([&](const Value& clip) {
            if (const std::string name = NameOf(clip.As<SoundClipNames>()); name.starts_with("CarDelivery"))
                sounds += name + " ";
        }),
        {VantorAudioEventCode::PlayOneShotSound});
    // A prize is queued by its model, not by a car in the garage, which is why UserCar() has
    // nothing to give below.
    const Guid model = CarDatabase::GetByModel("Halden_Coupe_3_Star")->Guid;
    Game::Get()->AddPendingCar(PendingCarsToReveal::PrizeCars, model);
    Go(Screen::CarDeliveryScreen, PendingCarsToReveal::PrizeCars);

    CarDelivery& delivery = *CarDelivery::Get();
    EXPECT_FALSE(delivery.UserCar());
    EXPECT_EQ(First<CarController>()->Visuals->MainLightTimer, 0);
    ASSERT_TRUE(RunUntil([&] { return !delivery.IsTimelinePlaying(); }));
    EXPECT_GT(delivery.TimelineTime(), CarDelivery::kSkipTime);
    // One star sound for each of the three stars, the last with its own long clip.
    EXPECT_EQ(sounds, "CarDelivery CarDeliveryStarShort CarDeliveryStarShort CarDeliveryStarLongFinalStar ");

    delivery.Setup(m_cars[0], true);
    Run(3);
    EXPECT_EQ(delivery.UserCar()->userCarId, m_cars[0]);
    // After three seconds the timeline is still before kSkipTime, so the skip jumps there. The
    // second call has nothing left to skip and says so.
    EXPECT_TRUE(delivery.SkipTimeline());
    EXPECT_EQ(delivery.TimelineTime(), CarDelivery::kSkipTime);
    EXPECT_FALSE(delivery.SkipTimeline());
    Run(0.2);
    // The prize car from the first delivery must be gone once another is set up.
    ASSERT_EQ(All<CarController>().size(), 1u);
    EXPECT_EQ(First<CarController>()->Visuals->MainLightTimer, 1);

    // Height, then the blend for 16:9 and for 4:3. The height runs from 0.48 to 1.3, so 0.89 is
    // (0.89 - 0.48) / 0.82 = 0.5 of the way. The tablet's range is 0.4 to 0.75, where half way is
    // 0.4 + 0.5 * 0.35 = 0.575.
    const std::tuple<float, float, float> kBlends[] = {
        {0.48f, 0, 0.4f}, {0.89f, 0.5f, 0.575f}, {1.3f, 1, 0.75f}};
    for (const auto& [height, wide, tablet] : kBlends) {
        EXPECT_NEAR(delivery.CameraBlend(height, 16.0f / 9), wide, 1e-4f);
        EXPECT_NEAR(delivery.CameraBlend(height, 4.0f / 3), tablet, 1e-4f);
    }
}

TEST_F(HubScene, ADeliveryWithoutItsCarStillLetsTheScreenOpen) {
    Enter();
    const CaughtLog log;
    // A random id belongs to no model, so there is no car to build. The place still has to count
    // as set up, because the screen waits for that before it opens.
    Game::Get()->AddPendingCar(PendingCarsToReveal::PrizeCars, Guid::Random());
    EXPECT_EQ(Go(Screen::CarDeliveryScreen, PendingCarsToReveal::PrizeCars), "CarDeliveryScreen ");
    EXPECT_TRUE(CarDelivery::Get()->IsSetup());
    EXPECT_FALSE(CarDelivery::Get()->IsTimelinePlaying());
    EXPECT_GT(log.errors, 0);
}

TEST_F(HubScene, SwapBenchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Enter(5);
    for (int swap = 1; swap <= 10; ++swap) {
        m_opened.clear();
        const Stopwatch watch;
        const double start = Clock::RealTime();
        SplashScreenData::GoToHub();
        ASSERT_TRUE(RunUntil([&] { return m_opened.ends_with("CarScreen "); }));
        // Two measures of one swap: the game's clock includes time spent waiting for frames, the
        // stopwatch the work done in the process.
        const double seconds = Clock::RealTime() - start, work = watch.Seconds();
        Run(1);
        // The first and the last swap are enough to compare; memory that grows between them points
        // to something a swap leaves behind.
        if (swap == 1 || swap == 10)
            std::printf("hub to hub, swap %2d: %.2f s on the game's clock, %.0f ms of work, %.1f MB in use\n",
                        swap, seconds, work * 1e3, static_cast<double>(mallinfo2().uordblks) / 1e6);
    }
}

}  // namespace
}  // namespace torvex::game
