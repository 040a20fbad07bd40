// A race on a straight road with its display, for a player who has learnt to race.
#pragma once

#include "core/files.h"
#include "engine/app/display.h"
#include "engine/input/script.h"
#include "engine/object/node_path.h"
#include "engine/uikit/label.h"
#include "engine/uikit/picture.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "game/audio/audio_manager.h"
#include "game/base/game.h"
#include "game/cars/car_inputs_local.h"
#include "game/data/wire/economy.h"
#include "game/driving/cars.h"
#include "game/ghosts.h"
#include "game/player/ftue_manager.h"
#include "platform/fresh_device.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

// Drives the real game headlessly through a race and lets a test look at what the screens show.
// SetUp builds the game, records tutorial progress and sets a pending race. A test then calls Race
// to put the cars on the road and Go to start them. RunFor and Tap advance the app frame by frame,
// and the path helpers read nodes beneath the ScreenManager. The pending payload, clock scale and
// display size are global state, so TearDown puts them back for the next test.
class RaceOnScreen : public FreshDevice {
protected:
    void SetUp() override {
        // The size is set before Begin so that the screens are created at it.
        Display::Simulate({1136, 640});
        Begin();
        Learn(FTUEStep::DriftingTutorial);
        Pend(RaceEventType::EasyMoney);
    }
    // An override must still leave Game::FTUEManager() usable, because SetUp calls Learn straight
    // afterwards.
    virtual void Begin() {
        Game::Create();
        ScreenManager::Create();
    }
    void TearDown() override {
        // Any test on this fixture fails if an exception was logged on the way, even when its own
        // checks passed.
        EXPECT_EQ(LinesWith("Got exception"), 0);
        if (HasFailure())
            for (const std::string& line : CaughtLog::lines) std::puts(line.c_str());
        EndScene();
        EndGame();
        RaceController::SetRaceEventPayload(nullptr);
        Clock::SetScale(1);
        App::RunFrame();
        Display::Simulate({1280, 720});
    }

    static void Learn(FTUEStep completed, FTUEStep started = FTUEStep::None) {
        const auto progress = Make<FTUEProgress>();
        progress->ftueStory = FTUEStory::MainFTUE;
        progress->lastStepComplete = completed;
        // Keeps the started step from ranking below the completed one, so callers may leave out
        // the second argument.
        progress->lastStepStarted = std::max(started, completed);
        Game::FTUEManager()->ReceiveFTUEProgress({progress});
    }
    // One of the tables' races, as if it were of that kind. Ghosts are called Ada.
    static Shared<RaceEventPayload> Pend(RaceEventType kind,
                                         const std::string& race = "Road D Easy Money Easy 1") {
        // The name must be one the tables hold, since the result is used at once. Only its tier
        // event and index are taken over; the kind comes from the caller.
        const Shared<RaceEventPayload> found = RaceEventPayload::ForRace(race);
        const auto payload =
            Make<RaceEventPayload>(CarClass::Road, 1, kind, MapSlotIndex::None, Guid(), found->TierEvent(), 0,
                                   RaceEventOpenContext::WorldMap, false);
        payload->RaceEventIndex = found->RaceEventIndex;
        payload->PVGRaceOpponents = {GhostOf("", "Ada")};
        payload->MilestoneEventRaceOpponentData = MilestoneGhostOf("Ada");
        RaceController::SetRaceEventPayload(payload);
        return payload;
    }
    // A race of that many laps against two others, before its start.
    static Ref<RaceController> Race(int laps) {
        const Ref<RaceController> race = NewRace(TestTrack(Straight(2000)), laps);
        // Only first place wins. The player starts at 20 on the last axis, with the others ahead
        // at 40 and 60, so has to pass both.
        race->RaceEvent->WinCondition = Make<RaceEventWinCondition>(RaceEventWinConditionType::Position, 1);
        const Shared<CarData> car = CarDatabase::GetByModel("Halden_Coupe_1_Star");
        race->PlayerCar = AddCar(car, 0, {{0, 0, 20}}, CarController::ePlayerType::Local);
        race->PlayerCar->GetNode()->Add<CarInputsLocal>();
        race->OpponentCars = {AddCar(car, 0, {{4, 0, 40}}, CarController::ePlayerType::AI),
                              AddCar(car, 0, {{-4, 0, 60}}, CarController::ePlayerType::AI)};
        race->StartRacePositionData();
        EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::HUD);
        EventRouter::Route(GameUIEventCode::HUD_Reset);  // for one that is still up from the race before
        RunFor(0.2f);
        return race;
    }
    static void Go() {
        StartRace();
        EventRouter::Route(GameUIEventCode::HUD_Enable, 1);
        RunFor(0.2f);
    }

    static void RunFor(float seconds) {
        // Time is counted in frames, seconds * kSecond / 2 of them, rounded down; a short enough
        // time runs none.
        for (int i = 0; i < static_cast<int>(seconds * kSecond / 2); ++i) App::RunFrame();
    }
    static void Tap(const std::string& button) {
        // The button is a path below the ScreenManager, as for NodeAt.
        InputScript::Play("- {tap: /Game/ScreenManager/" + button + "}", "");
        RunFor(0.7f);
    }
    static void SavePicture(const std::string& name) {
        const Pixels picture = PictureOfUi(1136, 640, *Colour::FromHex("#59544C"));
        EXPECT_TRUE(WritePng(TORVEX_BUILD "/pictures/" + name + ".png", picture));
        // Sets the fixture's size again, so that the steps after a picture run on the same display
        // as those before.
        Display::Simulate({1136, 640});
    }
    static Ref<Node> NodeAt(const std::string& path) {
        return ResolvePath(*ScreenManager::Get()->GetNode(), path);
    }
    // False both for a path that leads nowhere and for a node that is inactive.
    static bool IsShown(const std::string& path) {
        const Ref<Node> node = NodeAt(path);
        return node && node->IsActive();
    }
    static bool CanPress(const std::string& button) {
        // Needs the pause popup and the button to exist; unlike IsShown, it has no answer for a
        // missing node.
        return NodeAt("PauseRacePopup/" + button)->Find<VantorButton>()->IsInteractable();
    }
    // What is written there; empty when nobody sees it.
    static std::string TextAt(const std::string& path) {
        return IsShown(path) ? NodeAt(path)->Find<Label>()->GetText() : "";
    }
};

}  // namespace torvex::game
