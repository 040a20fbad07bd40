// The race on screen: what the display shows, and what the thumbs do.
#include "core/files.h"
#include "engine/app/app.h"
#include "engine/app/display.h"
#include "engine/input/script.h"
#include "engine/object/life.h"
#include "engine/uikit/label.h"
#include "engine/uikit/picture.h"
#include "game/cars/car_inputs_local.h"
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
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::ResultScreen);
    RunFor(0.8f);
    EXPECT_EQ(TextAt("ResultScreen/Title"), "Goal reached");
    EXPECT_EQ(TextAt("ResultScreen/Time"), "01:15:500");
    EXPECT_NE(TextAt("ResultScreen/Waiting"), "");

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

}  // namespace
}  // namespace torvex::game
