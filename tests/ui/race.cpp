// The race on screen: what the display shows, and what the thumbs do.
#include "core/files.h"
#include "engine/app/app.h"
#include "engine/app/display.h"
#include "engine/input/script.h"
#include "engine/object/life.h"
#include "engine/render/camera.h"
#include "engine/uikit/label.h"
#include "engine/uikit/picture.h"
#include "game/cars/car_inputs_local.h"
#include "game/data/wire/economy.h"
#include "game/driving/cars.h"
#include "game/main/game.h"
#include "ui/main/screen_manager.h"
#include "ui/race/hud.h"
#include "ui/race/result_screen.h"

namespace torvex::game {
namespace {

using eRaceState = CarController::eRaceState;

void RunFor(float seconds) {
    for (int i = 0; i < static_cast<int>(seconds * kSecond / 2); ++i) App::RunFrame();
}
void SavePicture(const std::string& name) {
    const Pixels picture = PictureOfUi(1136, 640, *Colour::FromHex("#59544C"));
    EXPECT_TRUE(ReplaceFile(TORVEX_BUILD "/pictures/" + name + ".png", ToPng(picture)));
}
// What is written there; empty when nobody sees it.
std::string TextAt(const std::string& path) {
    const Ref<Node> node = ScreenManager::Get()->FindNode(path);
    return node && node->IsActive() ? node->Find<Label>()->GetText() : "";
}

class RaceOnScreen : public testing::Test {
protected:
    void SetUp() override {
        Display::Pretend({1136, 640});
        Game::Create();
        ScreenManager::Create();
    }
    void TearDown() override {
        EndScene();
        Life::DestroyChildren(Life::KeptRoot());
        Clock::SetScale(1);
        App::RunFrame();
        Display::Pretend({1280, 720});
    }
    // A race of that many laps against two others, on its way.
    static Ref<RaceController> Race(int laps) {
        const Ref<RaceController> race = NewRace(TestTrack(Straight(2000)), laps);
        race->RaceEvent->WinCondition = Make<RaceEventWinCondition>(RaceEventWinConditionType::Position, 1);
        const Shared<CarData> car = CarDatabase::GetByModel("Halden_Coupe_1_Star");
        race->PlayerCar = AddCar(car, 0, {{0, 0, 20}}, CarController::ePlayerType::Local);
        race->PlayerCar->GetNode()->Add<CarInputsLocal>();
        race->OpponentCars = {AddCar(car, 0, {{4, 0, 40}}, CarController::ePlayerType::AI),
                              AddCar(car, 0, {{-4, 0, 60}}, CarController::ePlayerType::AI)};
        race->StartRacePositionData();
        EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::HUD);
        RunFor(0.2f);
        return race;
    }
    static void Go() {
        StartRace();
        EventRouter::Route(GameUIEventCode::HUD_Enable, 1);
        RunFor(0.2f);
    }
};

TEST_F(RaceOnScreen, AppearsWithTheStart) {
    Race(3);
    const Ref<VantorScreenBase> display = ScreenManager::Get()->GetScreenInstance(ScreenNames::HUD);
    ASSERT_TRUE(display);
    EXPECT_EQ(display->CanvasGroup()->Alpha(), 0);
    Go();
    EXPECT_EQ(display->CanvasGroup()->Alpha(), 1);
    EXPECT_EQ(TextAt("HUD/Position/Number"), "3");
    EXPECT_EQ(TextAt("HUD/Position/Total"), "/3");
    EXPECT_EQ(TextAt("HUD/Lap/Number") + TextAt("HUD/Lap/Total"), "1/3");
    RunFor(2);
    SavePicture("hud");
}

TEST_F(RaceOnScreen, TakesThumbsAndKeys) {
    const Ref<RaceController> race = Race(1);
    Go();
    const Ref<Node> display = ScreenManager::Get()->FindNode("HUD");
    EXPECT_EQ(TextAt("HUD/Lap/Number"), "");  // one lap needs no counter

    InputScript::Play("- {key: Left, for: 0.4}", "");
    RunFor(0.2f);
    EXPECT_TRUE(display->FindNode("Steering/Left/Down")->IsActive());
    EXPECT_FALSE(display->FindNode("Steering/Right/Down")->IsActive());
    EXPECT_LT(race->PlayerCar->SteerAngle, 0);
    RunFor(0.4f);
    EXPECT_FALSE(display->FindNode("Steering/Left/Down")->IsActive());

    race->PlayerCar->Boost = 0.99f;
    InputScript::Play("- {tap: /Game/ScreenManager/HUD/MiddleRight/Boost}", "");
    RunFor(0.4f);
    EXPECT_FALSE(race->PlayerCar->Boosting);
    race->PlayerCar->Boost = 1;
    InputScript::Play("- {key: Space, for: 0.05}", "");
    RunFor(0.4f);
    EXPECT_TRUE(race->PlayerCar->Boosting);
    SavePicture("hud_boosting");
}

TEST_F(RaceOnScreen, StandsStillInAPause) {
    const Ref<RaceController> race = Race(3);
    Go();
    InputScript::Play("- {tap: /Game/ScreenManager/HUD/Pause}", "");
    RunFor(1);
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::PauseRacePopup));
    SavePicture("pause");
    const std::string time = TextAt("HUD/Time/Number");
    const Vector3 place = race->PlayerCar->GetNode()->Position();
    RunFor(0.5f);
    EXPECT_EQ(TextAt("HUD/Time/Number"), time);
    EXPECT_EQ(race->PlayerCar->GetNode()->Position(), place);

    InputScript::Play("- {tap: /Game/ScreenManager/PauseRacePopup/Resume}", "");
    RunFor(0.6f);
    EXPECT_FALSE(ScreenManager::Get()->IsPopupOpen(PopupNames::PauseRacePopup));
    EXPECT_NE(TextAt("HUD/Time/Number"), time);
    EXPECT_EQ(ScreenManager::Get()->CurrentScreen()->CanvasGroup()->Alpha(), 1);

    App::SetPaused(true);
    App::SetPaused(false);
    RunFor(0.2f);
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::PauseRacePopup));
}

TEST_F(RaceOnScreen, TellsPlaceTimeAndReward) {
    const Ref<RaceController> race = Race(1);
    Go();
    race->RaceWon = true;
    race->RacePlayerFinishPosition = 1;
    race->RaceDuration = 75.5f;
    race->OvertakesTracked = 2;
    race->OvertakingPoints = 2000;
    race->DriftingDistance = 84.4f;
    race->DriftingPoints = 350;
    race->AirTime = 1.25f;
    race->TotalTorvexPoints = 2350;
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::ResultScreen);
    RunFor(0.8f);
    EXPECT_EQ(TextAt("ResultScreen/Title"), "Goal reached");
    EXPECT_EQ(TextAt("ResultScreen/Time"), "01:15:500");
    EXPECT_NE(TextAt("ResultScreen/Waiting"), "");
    EXPECT_EQ(TextAt("ResultScreen/Points/First/Amount"), "x2");
    EXPECT_EQ(TextAt("ResultScreen/Points/First/Points"), "2,000");
    EXPECT_EQ(TextAt("ResultScreen/Points/Second/Amount"), "84m");
    EXPECT_EQ(TextAt("ResultScreen/Points/Fourth/Amount"), "1.25s");
    EXPECT_EQ(TextAt("ResultScreen/Points/Total/Number"), "2,350");

    const auto reward = Make<RaceEventRewardBreakdown>();
    reward->cash = 2000;
    reward->cashForPoints = 350;
    reward->xp = 40;
    EventRouter::Route(GameEventCode::RaceEnd_ReceivedRewardsBreakdown, reward);
    RunFor(0.2f);
    EXPECT_EQ(TextAt("ResultScreen/Waiting"), "");
    EXPECT_EQ(TextAt("ResultScreen/Rewards/First/Plate/Number"), "2,350");
    EXPECT_EQ(TextAt("ResultScreen/Rewards/Second/Plate/Number"), "40");
    EXPECT_EQ(TextAt("ResultScreen/Rewards/Third/Plate/Number"), "");
    SavePicture("results");

    InputScript::Play("- {tap: /Game/ScreenManager/ResultScreen/Continue}", "");
    RunFor(0.4f);
    EXPECT_TRUE(ScreenManager::Get()->IsScreenOpen(ScreenNames::SplashScreen));
    EXPECT_FALSE(ScreenManager::Get()->IsScreenOpen(ScreenNames::ResultScreen));
    RunFor(0.5f);
    SavePicture("splash");
}

TEST_F(RaceOnScreen, ShowsWhatItsKindNeeds) {
    using Type = RaceEventWinConditionType;
    struct Case {
        const char* name;
        int laps;
        float timeout;
        Type goal;
        const char* panels;  // that are seen
    };
    const Case cases[] = {{"one_lap", 1, 0, Type::Position, "Position Time Objective "},
                          {"three_laps", 3, 0, Type::Position, "Position Lap LapTimes Time Objective "},
                          {"timed", 1, 60, Type::Position, "Position Time Time/Icon Objective "},
                          {"smash", 1, 60, Type::SmashPoints, "Time Time/Icon "}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Ref<RaceController> race = Race(c.laps);
        race->RaceEvent->RaceTimeout = c.timeout;
        race->RaceEvent->WinCondition = Make<RaceEventWinCondition>(c.goal, 1);
        EventRouter::Route(GameUIEventCode::HUD_Reset);
        Go();
        std::string seen;
        for (const char* panel : {"Position", "Lap", "LapTimes", "Time", "Time/Icon", "Objective"})
            if (ScreenManager::Get()->FindNode("HUD/" + std::string(panel))->IsActive())
                seen += std::string(panel) + " ";
        EXPECT_EQ(seen, c.panels);
        SavePicture("hud_" + std::string(c.name));
        Display::Pretend({1136, 640});
    }
}

TEST_F(RaceOnScreen, CountsSkillPoints) {
    Race(1);
    Go();
    const Ref<CarSkillActionTrackingHUD> points =
        ScreenManager::Get()->FindNode("HUD/Points")->Find<CarSkillActionTrackingHUD>();
    const auto shown = [] {
        return TextAt("HUD/Points/Streak/Action") + "|" + TextAt("HUD/Points/Streak/Plate/Number") + "|" +
               TextAt("HUD/Points/Streak/Plate/Factor") + "|" + TextAt("HUD/Points/Total");
    };
    EXPECT_EQ(shown(), "|||");
    points->Follow(1200, 3, LocalisationKeys::SKILL_ACTION_DRIFTING);
    EXPECT_EQ(shown(), "Drift|1,200|x 3|");
    RunFor(0.1f);
    SavePicture("hud_points");
    points->Follow(1200, 3, LocalisationKeys::None);
    points->Follow(0, 1, LocalisationKeys::None);
    EXPECT_EQ(shown(), "Drift|1,200|x 3|+3,600");
    RunFor(1.5f);
    EXPECT_EQ(shown(), "|||+3,600") << "the streak goes first";
    RunFor(1);
    EXPECT_EQ(shown(), "|||");
}

TEST_F(RaceOnScreen, TicksInTheLastSeconds) {
    std::string heard;
    const auto hears = EventRouter::Global().Subscribe<VantorAudioEventCode>(
        EventHandler([&](const EventCode& code, const Value& payload) {
            if (payload.If<SoundClipNames>() == SoundClipNames::ClockTickingLoop)
                heard += code == VantorAudioEventCode::PlayOneShotSound ? "on " : "off ";
        }));
    const Ref<RaceController> race = Race(1);
    race->RaceEvent->RaceTimeout = 11;
    Go();
    const Ref<Label> clock = ScreenManager::Get()->FindNode("HUD/Time/Number")->Find<Label>();
    const Colour usual = clock->Tint();
    EXPECT_EQ(heard, "");
    RunFor(1);
    EXPECT_EQ(heard, "on ");
    EXPECT_FALSE(clock->Tint() == usual);
    EventRouter::Route(VantorUIEventCode::RaycastAndBack);  // the back key pauses
    RunFor(0.5f);
    EXPECT_EQ(heard, "on off ");
    InputScript::Play("- {tap: /Game/ScreenManager/PauseRacePopup/Resume}", "");
    RunFor(0.6f);
    EXPECT_EQ(heard, "on off on ");
    RunFor(10);  // time is up
    EXPECT_EQ(heard, "on off on off ");
}

TEST_F(RaceOnScreen, AsksBeforeItLeaves) {
    Race(1);
    Go();
    bool hasQuit = false;
    const auto hears = EventRouter::Global().Subscribe<GameEventCode>(EventHandler(
        [&](const EventCode& code, const Value&) { hasQuit |= code == GameEventCode::Race_Quit; }));
    const auto tap = [](const std::string& button) {
        InputScript::Play("- {tap: /Game/ScreenManager/" + button + "}", "");
        RunFor(0.7f);
    };
    tap("HUD/Pause");
    tap("PauseRacePopup/Quit");
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::ConfirmationPopup));
    SavePicture("pause_question");
    Display::Pretend({1136, 640});
    tap("ConfirmationPopup/Plate/Cancel");
    EXPECT_FALSE(hasQuit);
    EXPECT_TRUE(Game::IsGamePaused());
    tap("PauseRacePopup/Quit");
    tap("ConfirmationPopup/Plate/Confirm");
    EXPECT_TRUE(hasQuit);
    EXPECT_FALSE(Game::IsGamePaused());
    EXPECT_TRUE(ScreenManager::Get()->IsScreenOpen(ScreenNames::SplashScreen));
}

TEST_F(RaceOnScreen, CostsFuelAgain) {
    const Ref<RaceController> race = Race(1);
    const Shared<RaceEventPayload> payload = RaceEventPayload::ForRace("Road D Easy Money Easy 1");
    payload->NetworkRaceToken = Guid::Random();
    RaceController::SetRaceEventPayload(payload);
    Go();
    InputScript::Play("- {tap: /Game/ScreenManager/HUD/Pause}", "");
    RunFor(0.7f);
    SavePicture("pause_paid");
    Display::Pretend({1136, 640});

    const auto restart = [](int pips) {
        const auto fuel = Make<Fuel>();
        fuel->remaining = pips;
        fuel->max = 10;
        fuel->timer = Clock::UtcNow();
        EventRouter::Route(GameEventCode::Network_ReceivedFuel, fuel);
        InputScript::Play("- {tap: /Game/ScreenManager/PauseRacePopup/Restart}", "");
        RunFor(0.7f);
    };
    restart(0);
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::OutOfFuelPopup));
    SavePicture("out_of_fuel");
    Display::Pretend({1136, 640});
    InputScript::Play("- {tap: /Game/ScreenManager/OutOfFuelPopup/Plate/Confirm}", "");
    RunFor(0.7f);
    restart(10);  // but the backend can't be asked
    EXPECT_EQ(race->Restarts, 0);
    EXPECT_TRUE(Game::IsGamePaused());
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::PauseRacePopup));
    RaceController::SetRaceEventPayload(nullptr);
}

TEST_F(RaceOnScreen, PointsToTheRivalBehind) {
    const Ref<RaceController> race = Race(1);
    race->RivalAICar = race->OpponentCars[0];
    const Ref<Camera> camera = Node::Make("Camera")->Add<Camera>();
    camera->GetNode()->SetPosition({0, 2, 498});
    EventRouter::Route(GameUIEventCode::HUD_Reset);
    Go();
    struct Case {
        const char* name;
        float aside, behind;  // metres
        const char* text;     // of the indicator; nothing when it is hidden
    };
    const Case cases[] = {{"too near", 0, 3, ""}, {"near", 0, 4.5f, "4m"}, {"side by side", 10, 0.5f, ""},
                          {"far", 3, 49, "49m"},  {"too far", 0, 51, ""},  {"ahead", 0, -20, ""}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        race->PlayerCar->IsAnimated = race->RivalAICar->IsAnimated = true;
        race->PlayerCar->GetNode()->SetPosition({0, 0.5f, 500});
        race->RivalAICar->GetNode()->SetPosition({c.aside, 0.5f, 500 - c.behind});
        RunFor(0.1f);
        for (const Ref<CarController>& car : {race->PlayerCar, race->RivalAICar})
            car->SplineTracker->Reset(false);
        race->StartRacePositionData();
        RunFor(0.1f);
        EXPECT_EQ(TextAt("HUD/Behind/Shown/Distance"), c.text);
        SavePicture("hud_behind");
        Display::Pretend({1136, 640});
    }
    EXPECT_EQ(TextAt("HUD/Rival/Texts/Distance"), "(20m)");
}

TEST(CarMarker, KeepsAReadableSize) {
    const Ref<OpponentBehindIndicator> marker = Node::Make("Marker")->Add<OpponentBehindIndicator>();
    marker->GetNode()->Add<Rectangle>()->size = {72, 72};
    EXPECT_NEAR(marker->SizeFactor(4 * 4), 0.65f, 0.01f);
    EXPECT_NEAR(marker->SizeFactor(50 * 50), 1.64f, 0.01f);
    EXPECT_NEAR(marker->SizeFactor(200 * 200), 4.25f, 0.01f);
    EXPECT_EQ(marker->Opacity(5, 1), 0);
    EXPECT_EQ(marker->Opacity(6, 1), 0.5f);
    EXPECT_EQ(marker->Opacity(20, 0.3f), 0.3f);

    Display::Pretend({1136, 640});
    const Vector2 canvas(1136, 640);
    EXPECT_EQ(marker->PlaceFor({0, 0, 10}, canvas, 1).position.x, 0);
    EXPECT_LT(marker->PlaceFor({3, 0, 10}, canvas, 1).position.x, 0);  // he lies to the left
    const auto side = marker->PlaceFor({-10, 0, 1}, canvas, 1);
    EXPECT_FALSE(side.isOnBottomEdge);
    EXPECT_GT(side.position.x, 500);
    Display::Pretend({1280, 720});
    DestroyNow(marker->GetNode());
}

}  // namespace
}  // namespace torvex::game
