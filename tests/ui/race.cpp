// The race on screen: what the display shows, and what the thumbs do.
#include "allocations.h"
#include "caught_log.h"
#include "core/events/game_event_codes.h"
#include "developer_page.h"
#include "engine/render/camera.h"
#include "engine/uikit/drawing.h"
#include "game/cars/tilt_controls.h"
#include "game/data/events/milestone_event.h"
#include "game/data/races/boss_database.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/prizes.h"
#include "game/popups/ftue_step_data.h"
#include "ui/race/hud.h"
#include "ui/race/smash_bar.h"
#include "ui/race_on_screen.h"
#include "ui/results/result_screen.h"

namespace torvex::game {
namespace {

using eRaceState = CarController::eRaceState;

// Runs races in the real screens and reads back the texts, pictures and states that a player would
// see. A test may first choose the kind of race with Pend and the lessons learnt with Learn; Race
// then builds the scene, Go starts it and RunFor lets time pass. Input comes as taps and keys,
// while race figures are often written straight into the controller or the car. Where a test
// changes the event or the rival after Race, it does so before Go, and several send HUD_Reset so
// that the display reads them again. Settings such as the display's size are shared by the tests
// and are put back by those that change them.
TEST_F(RaceOnScreen, AppearsWithTheStart) {
    Race(3);
    const Ref<VantorScreenBase> display = ScreenManager::Get()->GetScreenInstance(ScreenNames::HUD);
    ASSERT_TRUE(display);
    EXPECT_EQ(display->CanvasGroup()->Alpha(), 0);
    EXPECT_TRUE(IsShown("HUD/InputBlocker"));
    Go();
    EXPECT_FALSE(IsShown("HUD/InputBlocker"));
    EventRouter::Route(VantorUIEventCode::RefreshContent);  // as after a change of language
    EXPECT_EQ(display->CanvasGroup()->Alpha(), 1);
    EXPECT_EQ(TextAt("HUD/Position/Number"), "3");
    EXPECT_EQ(TextAt("HUD/Position/Roundel/Total"), "/3");
    EXPECT_EQ(TextAt("HUD/Facts/Lap/Number") + TextAt("HUD/Facts/Lap/Total"), "1/3");
    // The announcement is checked at two moments after the start: still full after 1 second, gone
    // after 2.5. Other tests wait as long before they look at what takes its place.
    const Ref<CanvasGroup> objective = display->FindNode("Intro/Top")->Find<CanvasGroup>();
    RunFor(1);
    EXPECT_EQ(objective->Alpha(), 1);
    RunFor(1.5f);
    EXPECT_EQ(objective->Alpha(), 0);
    SavePicture("hud");
}

TEST_F(RaceOnScreen, TakesThumbsAndKeys) {
    const Ref<RaceController> race = Race(1);
    Go();
    const Ref<Node> display = NodeAt("HUD");
    EXPECT_EQ(TextAt("HUD/Facts/Lap/Number"), "");  // one lap needs no counter

    // The key is held for 0.4 seconds, so the first look, after 0.2, finds it down and the second,
    // after 0.6, finds it released.
    InputScript::Play("- {key: Left, for: 0.4}", "");
    RunFor(0.2f);
    EXPECT_TRUE(display->FindNode("Steering/Left/Down")->IsActive());
    EXPECT_FALSE(display->FindNode("Steering/Right/Down")->IsActive());
    EXPECT_LT(race->PlayerCar->SteerAngle, 0);
    RunFor(0.4f);
    EXPECT_FALSE(display->FindNode("Steering/Left/Down")->IsActive());

    // A charge of 0.99 must not be enough, or the button would work before it is full. With
    // exactly 1 even a press of 0.05 seconds sets the boost off.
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

TEST_F(RaceOnScreen, StandsStillBehindEveryDebugPage) {
    const Ref<RaceController> race = Race(3);
    Go();
    RunFor(1);
    const OpenDeveloperPage page("Race display");
    DebugPanel::Close();
    RunFor(0.5f);

    // Catches the log from here on, so an error raised while a section is shown or drawn in the
    // frames below fails the test.
    const CaughtLog log;
    for (const std::string& name : DebugPanel::Instance()->SectionNames())
        DebugPanel::Instance()->ShowSection(name);
    // The place is taken after the sections have been opened, and ten frames must not move the
    // car.
    const Vector3 place = race->PlayerCar->GetNode()->Position();
    for (int i = 0; i < 10; ++i) App::RunFrame();
    EXPECT_EQ(log.errors, 0) << Join(log.lines, "\n");
    EXPECT_EQ(race->PlayerCar->GetNode()->Position(), place);

    // Once the panel is closed the car must move again, which shows that the panel held it and not
    // something else.
    page.Press("Close Debug");
    RunFor(1);
    EXPECT_NE(race->PlayerCar->GetNode()->Position(), place);
}

// The mark on the road comes a second before its lesson.
TEST_F(RaceOnScreen, ALessonComesWhateverIsPressedBeforeIt) {
    // This switch is shared by the tests, so it has to be put back at the end or the following
    // ones would run with it set.
    InputScript::standsForPlayer = true;
    // The delays run from the moment of the mark to just before the lesson, since the key may come
    // at any point of that second.
    for (const float seconds : {0.0f, 0.1f, 0.3f, 0.5f, 0.7f, 0.9f}) {
        SCOPED_TRACE(seconds);
        Learn(FTUEStep::SteeringTutorial);
        Pend(RaceEventType::FTUE);
        const Ref<RaceController> race = Race(1);
        Go();
        race->PlayerCar->Boost = 1;
        RunFor(0.4f);
        EventRouter::Route(GameUIEventCode::FTUE_ShowBoostOverlay);
        RunFor(seconds);
        // The back key would normally open the pause. Here it falls between the mark and the
        // lesson, and the lesson must still appear and hold the race.
        InputScript::Play("- {key: Escape}", "");
        RunFor(1.5f);
        EXPECT_TRUE(IsShown("FTUEHudOverlay/Boost"));
        EXPECT_TRUE(Game::IsGamePaused()) << "it holds the race";
        EventRouter::Route(VantorUIEventCode::CloseOverlay, OverlayNames::FTUEHudOverlay);
        RunFor(0.5f);
        EXPECT_FALSE(Game::IsGamePaused());
        // Clears the overlays and the scene, so that the next delay meets a new race and no lesson
        // left open.
        EventRouter::Route(VantorUIEventCode::DestroyAllOverlays);
        EndScene();
    }
    InputScript::standsForPlayer = false;
}

TEST_F(RaceOnScreen, KeysPressNothingInAPause) {
    const Ref<RaceController> race = Race(3);
    Go();
    race->PlayerCar->Boost = 1;
    Tap("HUD/Pause");
    for (const char* key : {"Left", "Right", "A", "D", "Space"}) {
        SCOPED_TRACE(key);
        InputScript::Play(std::string("- {for: 0.1, key: ") + key + "}", "");
        RunFor(0.5f);
        EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::PauseRacePopup));
        // The confirmation popup would open if a key reached the Quit button behind the player's
        // back, so it must stay closed as well.
        EXPECT_FALSE(ScreenManager::Get()->IsPopupOpen(PopupNames::ConfirmationPopup));
        EXPECT_FALSE(race->PlayerCar->Boosting);
    }
}

TEST_F(RaceOnScreen, WaitsForWhoLeftDuringTheFilmBeforeTheStart) {
    Race(3);
    // The app is left before the race starts. The race must then begin paused, and the popup
    // follows when the player is back.
    App::SetPaused(true);
    Go();
    EXPECT_TRUE(Game::IsGamePaused());
    App::SetPaused(false);
    RunFor(0.4f);
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::PauseRacePopup));
}

TEST_F(RaceOnScreen, PausesOnceWhenAnotherWindowGetsTheKeys) {
    Race(3);
    Go();
    // A finger is still down when the focus goes. The window won't be told of its release, so the
    // touch must be dropped or it would stay down.
    Touches::Feed({WindowEvent::Kind::PointerDown, 1, Vector2(10)});
    App::RunFrame();
    App::SetFocused(false);
    RunFor(0.2f);
    EXPECT_TRUE(Touches::All().empty()) << "the other window hears of its end";
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::PauseRacePopup));
    InputScript::Play("- {tap: /Game/ScreenManager/PauseRacePopup/Resume}", "");
    RunFor(0.6f);
    EXPECT_FALSE(Game::IsGamePaused());
    // The focus is shared by the tests, so it is given back for the next one.
    App::SetFocused(true);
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

    int opened = 0;
    // The subscription is declared after its counter and so ends before it, which keeps the
    // handler from writing to a variable that is gone.
    const auto hears = EventRouter::Global().Subscribe<VantorUIEventCode>(EventHandler(
        [&](const EventCode& code, const Value&) { opened += code == VantorUIEventCode::OpenPopup; }));
    // Leaving pauses the race at once, but the popup waits for the return. The second leaving
    // finds the popup open already and must not open another, so the count stays at 1.
    App::SetPaused(true);
    EXPECT_TRUE(Game::IsGamePaused());
    EXPECT_EQ(opened, 0);
    App::SetPaused(false);
    RunFor(0.2f);
    App::SetPaused(true);
    App::SetPaused(false);
    RunFor(0.2f);
    EXPECT_EQ(opened, 1);
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::PauseRacePopup));
}

TEST_F(RaceOnScreen, TellsPlaceTimeAndReward) {
    const Ref<RaceController> race = Race(1);
    Go();
    race->RaceWon = true;
    race->RacePlayerFinishPosition = 1;
    // 75.5 seconds must read "01:15:500", with the milliseconds after a colon.
    race->RaceDuration = 75.5f;
    race->OvertakesTracked = 2;
    race->OvertakingPoints = 2000;
    // 84.4 metres are shown without their fraction, as "84m", while the air time keeps its two
    // decimals.
    race->DriftingDistance = 84.4f;
    race->DriftingPoints = 350;
    race->AirTime = 1.25f;
    race->TotalTorvexPoints = 2350;
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::ResultScreen);
    RunFor(0.8f);
    EXPECT_EQ(TextAt("ResultScreen/Banner/Title"), "Well driven");
    EXPECT_EQ(TextAt("ResultScreen/Banner/Time"), "01:15:500");
    // Until the backend's breakdown has come the screen tells that it is waiting; the event below
    // must empty this text.
    EXPECT_NE(TextAt("ResultScreen/Waiting"), "");
    RunFor(2);  // the points count up
    EXPECT_EQ(TextAt("ResultScreen/Skills/First/Amount"), "x2");
    EXPECT_EQ(TextAt("ResultScreen/Skills/First/Points"), "2,000");
    EXPECT_EQ(TextAt("ResultScreen/Skills/Second/Amount"), "84m");
    EXPECT_EQ(TextAt("ResultScreen/Skills/Fourth/Amount"), "1.25s");
    EXPECT_EQ(TextAt("ResultScreen/Skills/Total/Number"), "2,350");

    const auto reward = Make<RaceEventRewardBreakdown>();
    // Both sums of cash are shown as one, 2000 + 350 = "2,350", and the experience follows under
    // its own label. Two labels are therefore expected and not three.
    reward->cash = 2000;
    reward->cashForPoints = 350;
    reward->xp = 40;
    EventRouter::Route(GameEventCode::RaceEnd_ReceivedRewardsBreakdown, reward);
    RunFor(2);  // the prizes, too
    EXPECT_EQ(TextAt("ResultScreen/Waiting"), "");
    std::vector<std::string> paid;
    for (const Ref<Label>& amount : NodeAt("ResultScreen/Rewards")->FindAllInChildren<Label>())
        paid.push_back(amount->GetText());
    EXPECT_EQ(paid, (std::vector<std::string>{"2,350", "40"}));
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
        FTUEStep learnt;
        // The panels are written in the order of the list that is probed below, each followed by a
        // space, because the two strings are compared as they are.
        const char *panels, *progress;  // that are seen
    };
    constexpr FTUEStep kAll = FTUEStep::DriftingTutorial;
    const Case cases[] = {
        {"one_lap", 1, 0, Type::Position, kAll, "Position Time/Number Objective ChangeCamera ",
         "Overtakes (0/2)"},
        {"three_laps", 3, 0, Type::Position, kAll,
         "Position Facts/Lap LapTimes Time/Number Objective ChangeCamera ", "Overtakes (0/2)"},
        {"timed", 1, 60, Type::DriftingDistance, kAll, "Position Time/Number ChangeCamera ", "Drift (0/1)"},
        {"smash", 1, 60, Type::SmashPoints, kAll, "Smash Time/Left Time/Icon ChangeCamera ", ""},
        {"very_first", 1, 0, Type::Position, FTUEStep::SteeringTutorial, "Time/Number ", "Overtakes (0/2)"}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Learn(c.learnt);
        const Ref<RaceController> race = Race(c.laps);
        race->RaceEvent->RaceTimeout = c.timeout;
        // The goal of first place is put in after Race has built the event. From third on the grid
        // it asks for 3 - 1 = 2 overtakes, hence "(0/2)" in the cases that aim at a position.
        race->RaceEvent->WinCondition = Make<RaceEventWinCondition>(c.goal, 1);
        // The event was changed after the display had been built, so the display has to read it
        // again before the start.
        EventRouter::Route(GameUIEventCode::HUD_Reset);
        Go();
        std::string seen;
        // The brake and the speed are probed although no case expects them, so either of them
        // showing up by mistake fails every case.
        for (const char* panel : {"Position", "Smash", "Facts/Lap", "LapTimes", "Time/Number", "Time/Left",
                                  "Time/Icon", "Objective", "ChangeCamera", "Brake", "Debug/Speed"})
            if (IsShown("HUD/" + std::string(panel))) seen += std::string(panel) + " ";
        EXPECT_EQ(seen, c.panels);
        EXPECT_EQ(TextAt("HUD/Facts/Progress/Text"), c.progress);
        RunFor(0.3f);
        SavePicture("hud_" + std::string(c.name));
    }
}

TEST_F(RaceOnScreen, CountsNoMoreOvertakesThanItAsksFor) {
    const Ref<RaceController> race = Race(1);
    // Second place needs one overtake from third. The player is then put ahead of everyone and so
    // has made two, and the counter must stop at "(1/1)".
    race->RaceEvent->WinCondition = Make<RaceEventWinCondition>(RaceEventWinConditionType::Position, 2);
    Go();
    race->PlayerCar->IsAnimated = true;
    race->PlayerCar->GetNode()->SetPosition({0, 0.5f, 500});
    RunFor(0.1f);
    // The car was moved by hand, so its place along the track and the order of the cars must be
    // worked out again before the position can be read.
    race->PlayerCar->SplineTracker->Reset(false);
    race->StartRacePositionData();
    RunFor(0.1f);
    ASSERT_EQ(race->GetPlayerRacePosition(), 1);
    EXPECT_EQ(TextAt("HUD/Facts/Progress/Text"), "Overtakes (1/1)");
}

TEST_F(RaceOnScreen, NamesTheOneToBeat) {
    struct Case {
        RaceEventType kind;
        const char* race;
        // The announcement and the lasting objective can differ: a milestone says "Defeat Ada"
        // first and "Beat Ada" later, and the first race of a new player announces nothing.
        std::string intro, objective;
        bool wearsTag;
    };
    const char* const kPlain = "Road D Easy Money Easy 1";
    const std::string madeUp = HUD::GetOpponentName(RaceEventPayload::ForRace(kPlain)->RaceEvent());
    // Held in a variable of its own because the case keeps just a pointer into it, and that
    // pointer must stay valid through the loop.
    const std::string boss =
        TierDatabase::Get(CarClass::Road, 1)->BossEvents[0]->RaceEvents[0]->RaceEventName;
    const Case cases[] = {{RaceEventType::EasyMoney, kPlain, "Beat " + madeUp, "Beat " + madeUp, true},
                          {RaceEventType::Boss, boss.c_str(), "Defeat Benny", "Defeat Benny", true},
                          {RaceEventType::Milestone, kPlain, "Defeat Ada", "Beat Ada", true},
                          {RaceEventType::PvG, kPlain, "Defeat Ada", "Beat Ada", false},
                          {RaceEventType::FTUE, kPlain, "", "Beat " + madeUp, true}};
    for (const Case& c : cases) {
        SCOPED_TRACE(NameOf(c.kind));
        Pend(c.kind, c.race);
        const Ref<RaceController> race = Race(1);
        race->RivalAICar = race->OpponentCars[0];
        // The tag hangs in the scene, so it needs a camera that has the rival in view; without one
        // its opacity would say nothing.
        Node::Make("Camera")->Add<Camera>()->GetNode()->SetPosition({0, 2, 14});
        Go();
        EXPECT_EQ(TextAt("HUD/Intro/Grid/Stripe/Objective"), c.intro);
        EXPECT_EQ(TextAt("HUD/Intro/Top/Objective"), c.intro);
        EXPECT_EQ(TextAt("HUD/Objective/Text"), c.objective);
        EXPECT_EQ(NodeAt("CarMarker")->Find<CanvasGroup>()->Alpha() > 0, c.wearsTag);
    }
}

TEST_F(RaceOnScreen, MakesUpNamesWithoutTheGamesDice) {
    const auto nameOf = [](const std::string& race) {
        return HUD::GetOpponentName(RaceEventPayload::ForRace(race)->RaceEvent());
    };
    // The states of both random generators are compared before and after. If inventing a name drew
    // from them, showing a name would change the course of the race that follows.
    const auto dice = std::pair(Random::Game().Save(), Random::Effects().Save());
    EXPECT_EQ(nameOf("Road D Easy Money Easy 1"), "Imani Rook");
    EXPECT_EQ(nameOf("Road D Easy Money Easy 2"), "Hedda Quist");
    // The first race is asked for again after another one, so a name that depended on the order of
    // the calls would be noticed.
    EXPECT_EQ(nameOf("Road D Easy Money Easy 1"), "Imani Rook");
    EXPECT_EQ(std::pair(Random::Game().Save(), Random::Effects().Save()), dice);
}

TEST_F(RaceOnScreen, AnnouncesEachFullCharge) {
    Race(1);
    Go();
    const Ref<Node> node = NodeAt("HUD/MiddleRight/Boost");
    // The screen would write the car's real charge into the button each frame, over the value the
    // test sets.
    ScreenManager::Get()->CurrentScreen()->SetEnabled(false);  // the test tells the charge
    node->SetActive(false);
    node->SetActive(true);
    // Once full, the button stays "Full" at a charge of 0.4 and goes back to "Charging" at 0. From
    // there 0.9 changes nothing, 1 plays the intro and the next step finds it "Full". After being
    // switched on it starts with the intro, even at half a charge.
    const std::pair<float, const char*> steps[] = {{0.5f, "FullIntro"}, {1, "Full"},        {0.4f, "Full"},
                                                   {0, "Charging"},     {0.9f, "Charging"}, {1, "FullIntro"},
                                                   {1, "Full"}};
    for (const auto& [charge, state] : steps) {
        node->Find<BoostButton>()->UpdateBoost(charge);
        App::RunFrame();
        EXPECT_EQ(node->Find<Animator>()->State(), state) << charge;
        EXPECT_EQ(node->FindNode("Charge")->Find<Image>()->Fill(), charge);
    }
}

TEST_F(RaceOnScreen, TheResultNamesABossAndTellsThatHeIsStillRacing) {
    Pend(RaceEventType::Boss, "Road D Boss 1");
    const Ref<RaceController> race = Race(1);
    race->RivalAICar = race->OpponentCars.front();
    race->RaceFinished(1, 2, 0);
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::ResultScreen);
    RunFor(3);
    EXPECT_EQ(TextAt("ResultScreen/Objective"), "Defeat Benny");
    const std::vector<Ref<Label>> labels = NodeAt("ResultScreen")->FindAllInChildren<Label>();
    // Searches all the labels by their text, so the test does not depend on the row in which the
    // boss stands.
    EXPECT_TRUE(
        std::ranges::any_of(labels, [](const auto& label) { return label->GetText() == "Still racing"; }));
}

TEST_F(RaceOnScreen, CountsWhatIsSmashed) {
    Pend(RaceEventType::Smash);
    const Ref<RaceController> race = Race(1);
    race->RaceEvent->RaceTimeout = 50;
    race->RaceEvent->WinCondition = Make<RaceEventWinCondition>(RaceEventWinConditionType::SmashPoints, 1);
    // Gives the car an empty count of its own, which the display can compare with the later ones
    // to find what was gained.
    race->PlayerCar->SmashPointsTracking.emplace();
    Node::Make("Camera")->Add<Camera>()->GetNode()->SetPosition({0, 2, 14});
    EventRouter::Route(GameUIEventCode::HUD_Reset);
    Go();
    const Ref<Node> smash = NodeAt("HUD/Smash");
    const auto stars = [] {
        // Adds three truths as numbers, so two stars won give 2.
        return IsShown("HUD/Smash/Stars/Star1/Won") + IsShown("HUD/Smash/Stars/Star2/Won") +
               IsShown("HUD/Smash/Stars/Star3/Won");
    };
    race->PlayerCar->SmashPointsTracking = {70, {-3, 1, 30}, {0, 3, 0}};
    RunFor(0.1f);
    // The total rises from 70 to 250, so the label that floats up must show the gain, 180, and not
    // the total.
    race->PlayerCar->SmashPointsTracking = {250, {500, 1, 20}, {}};  // far to the right
    RunFor(0.1f);
    // A tenth of a second later the number is still on its way up, so it must lie strictly between
    // 0 and 250.
    const int counted = std::stoi(TextAt("HUD/Smash/Number"));
    EXPECT_TRUE(counted > 0 && counted < 250) << counted;
    RunFor(0.6f);
    SavePicture("hud_smashing");
    EXPECT_EQ(TextAt("HUD/Smash/Number"), "250");
    EXPECT_EQ(stars(), 2);
    // Halfway from 200 to 300 points the bar stands halfway from 0.6 to 1: 0.6 + 0.5 * 0.4 = 0.8.
    // That agrees with the two stars above.
    EXPECT_NEAR(smash->FindNode("Bar/Fill")->Find<Image>()->Fill(), 0.8f, 0.001f);
    // The unused labels are inactive and must be asked for. There are five in all, of which two
    // have been filled.
    const auto gains = NodeAt("HUD/Smashed")->FindAllInChildren<Label>(Inactive::Too);
    ASSERT_EQ(gains.size(), 5u);
    EXPECT_EQ(gains[0]->GetText() + " " + gains[1]->GetText(), "70 180");
    // The place lies far outside the picture, so the label is held at three quarters of the width,
    // 1136 * 3 / 4 = 852.
    EXPECT_EQ(gains[1]->GetNode()->Parent()->Find<Rectangle>()->position.x, 1136 * 3 / 4);

    // An empty count must show at once as 0, with no counting down, and the stars have to go out
    // again.
    race->PlayerCar->SmashPointsTracking.emplace();  // as after a restart
    App::RunFrame();
    EXPECT_EQ(TextAt("HUD/Smash/Number"), "0");
    RunFor(0.2f);
    EXPECT_EQ(stars(), 0);
}

TEST(RaceNumbers, AtTheirBorders) {
    const int32_t steps[] = {100, 200, 300};
    const float places[] = {0.3f, 0.6f, 1};
    // Each part of the bar is filled evenly: 50 points are half of the first 100 and give 0.15,
    // and 150 give 0.3 + 0.5 * 0.3 = 0.45. Beyond the last border the bar stays full, as for 900.
    // The second argument is the number of borders reached, at most 3.
    for (const auto& [points, fill] :
         {std::pair{0, 0.0f}, {50, 0.15f}, {150, 0.45f}, {300, 1.0f}, {900, 1.0f}})
        EXPECT_NEAR(SmashBarFill(points, std::min(points / 100, 3), steps, places), fill, 1e-5f) << points;
    std::string text;
    // 59.999 seconds must not round up to a full minute. 3725 seconds are 1 hour, 2 minutes and 5
    // seconds, of which minutes and seconds are shown.
    for (const auto& [seconds, shown] :
         {std::pair{0.0, "00:00:000"}, {59.999, "00:59:999"}, {75.0, "01:15:000"}, {3725.0, "02:05:000"}})
        EXPECT_EQ(HUD::BuildDurationString(text, Duration::FromSeconds(seconds)), shown);

    using Goal = RaceEventWinConditionType;
    // Progress is cut off and not rounded, so 199.97 metres read "199" and a goal of 200 does not
    // look reached too early. Air time keeps one decimal, but a whole 3 has none.
    for (const auto& [goal, done, shown] : {std::tuple{Goal::DriftingDistance, 199.97f, "199"},
                                            {Goal::DraftingDistance, 84.4f, "84"},
                                            {Goal::AirTime, 1.2567f, "1.2"},
                                            {Goal::AirTime, 3, "3"}})
        EXPECT_EQ(Format("{0}", HUD::ReadableProgress(goal, done)), shown);
}

TEST_F(RaceOnScreen, TeachesANewPlayerOnce) {
    std::string story;
    const auto hears = EventRouter::Global().Subscribe<VantorUIEventCode>(
        EventHandler([&](const EventCode& code, const Value& payload) {
            if (code == VantorUIEventCode::CloseOverlay) story += "closed ";
            if (code != VantorUIEventCode::OpenOverlay) return;
            // The steps come as the second entry of the overlay's list. Overlays that bring no
            // steps leave the story as it is.
            if (const auto steps = payload.As<List<Value>>()[1].If<List<Shared<FTUEStepData>>>())
                story += NameOf(steps->First()->m_step) + " ";
        }));
    Learn(FTUEStep::SteeringTutorial);
    Pend(RaceEventType::FTUE);
    Device::SetNetworkReachable(false);  // so that steps count at once
    Ref<RaceController> race = Race(1);
    Go();
    race->PlayerCar->Boost = 1;
    RunFor(0.1f);
    // The charge is full, but the button stays hidden until its lesson introduces it.
    EXPECT_FALSE(IsShown("HUD/MiddleRight/Boost"));
    story.clear();
    InputScript::standsForPlayer = true;
    // Sent twice in a row, yet the lesson may open once, so the story below has one entry.
    for (int i = 0; i < 2; ++i) EventRouter::Route(GameUIEventCode::FTUE_ShowBoostOverlay);
    RunFor(0.1f);
    EXPECT_TRUE(IsShown("HUD/MiddleRight/Boost"));
    EXPECT_EQ(std::exchange(story, ""), "BoostTutorial ");

    Learn(FTUEStep::SteeringTutorial);
    EventRouter::Route(GameUIEventCode::HUD_Reset);
    // A boost already made counts as the lesson learnt: the step is completed and no overlay
    // opens.
    race->PlayerCar->CompletedBoostCount = 1;
    EventRouter::Route(GameUIEventCode::FTUE_ShowBoostOverlay);
    EXPECT_TRUE(Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::BoostTutorial));
    EXPECT_EQ(story, "") << "he has found the button by himself";

    Learn(FTUEStep::CurrencyIntroduction);
    Go();
    EventRouter::Route(GameUIEventCode::FTUE_ShowDriftOverlay);
    Learn(FTUEStep::CurrencyIntroduction, FTUEStep::DriftingTutorial);  // as while its overlay is open
    // The first tap comes right as the lesson opens and must not close it, because the player
    // can't have read it yet. The taps after it do.
    Tap("HUD/Steering/Left");
    EXPECT_EQ(story, "DriftingTutorial ") << "too early to be an answer";
    Tap("HUD/Steering/Left");
    Tap("HUD/Steering/Left");
    EXPECT_EQ(story, "DriftingTutorial closed ");
    InputScript::standsForPlayer = false;
}

TEST_F(RaceOnScreen, WhoSteersAsTheDriftLessonComesCanReadIt) {
    InputScript::standsForPlayer = true;
    Device::SetNetworkReachable(false);  // so that steps count at once
    for (const std::string key : {"Left", "Right"}) {
        SCOPED_TRACE(key);
        Learn(FTUEStep::CurrencyIntroduction);
        const Ref<RaceController> race = Race(1);
        Go();
        // The key goes down before the lesson and is held for 3 seconds. Neither holding it nor
        // letting it go may count as the answer, since it was pressed for the race.
        InputScript::Play("- {for: 3, key: " + key + "}", "");
        RunFor(0.5f);
        EXPECT_TRUE(race->PlayerCar->Inputs.As<CarInputsLocal>()->IsSteering());
        EventRouter::Route(GameUIEventCode::FTUE_ShowDriftOverlay);
        RunFor(0.2f);
        Learn(FTUEStep::CurrencyIntroduction, FTUEStep::DriftingTutorial);  // as while its overlay is open
        RunFor(3);
        EXPECT_TRUE(IsShown("FTUEHudOverlay"));
        // The wrong side is tried first and must leave the lesson open; the left then closes it.
        // The expectation is therefore true for "Right" and false for "Left".
        for (const std::string answer : {"Right", "Left"}) {
            InputScript::Play("- {key: " + answer + "}", "");
            RunFor(0.5f);
            EXPECT_EQ(IsShown("FTUEHudOverlay"), answer == "Right") << "it asks for the left";
        }
        EventRouter::Route(VantorUIEventCode::DestroyAllOverlays);
        EndScene();
    }
    InputScript::standsForPlayer = false;
}

TEST_F(RaceOnScreen, FollowsThePlayersOptions) {
    const Ref<RaceController> race = Race(1);
    Go();
    race->PlayerCar->Boost = 1;
    RunFor(0.1f);
    // A truth instead of a number is a payload of the wrong type and must leave the button on its
    // side. The number 1 then swaps it with the one for looking back.
    EventRouter::Route(GameEventCode::SwapNitrousChanged, true);  // no number
    EXPECT_TRUE(IsShown("HUD/MiddleRight/Boost"));
    EventRouter::Route(GameEventCode::SwapNitrousChanged, 1);
    EXPECT_TRUE(IsShown("HUD/MiddleLeft/Boost") && IsShown("HUD/MiddleRight/LookBack"));

    // Reported by hand, because the option for tilting needs a sensor. It is withdrawn further
    // down so that later tests don't find one.
    Gyroscope::IsSupported = true;
    Gyroscope::Attitude = {1, 0, 0, 0};
    Tap("HUD/Pause");
    Tap("PauseRacePopup/Options/Tilt/Switch");
    Tap("PauseRacePopup/TiltResponse/Slider/Rail/Fill");
    SavePicture("pause_tilt");
    EXPECT_EQ(TextAt("PauseRacePopup/TiltResponse/Level"), "2");
    EXPECT_EQ(VantorPlayerPrefs::GetInt("TiltControlsTurnSensitivity"), 2);
    EXPECT_FALSE(IsShown("HUD/Steering"));
    // A tap on the option's name works like one on its switch, so it turns tilting off and the
    // steering buttons come back.
    Tap("PauseRacePopup/Options/Tilt/Name");
    EXPECT_TRUE(IsShown("HUD/Steering"));
    Gyroscope::IsSupported = false;
    // Three numbers are not what the handler expects. It must log one line and go on.
    EventRouter::Route(GameUIEventCode::Option_Toggled, List<Value>{1, 2, 3});
    EXPECT_EQ(LinesWith("OnOptionToggled expected"), 1);

    EventRouter::Route(VantorUIEventCode::RaycastAndBack);  // drives on
    RunFor(0.5f);
    EXPECT_FALSE(Game::IsGamePaused() || AudioManager::RacePaused);
    // Hiding the display makes it transparent, but it must still take keys: the boost below works
    // while nothing can be seen.
    VantorPlayerPrefs::SetBool("HUD.ShowHud", false);
    EventRouter::Route(GameEventCode::ShowHudOptionChanged);
    EXPECT_EQ(ScreenManager::Get()->CurrentScreen()->CanvasGroup()->Alpha(), 0);
    race->PlayerCar->Boost = 1;
    InputScript::Play("- {key: Space, for: 0.05}", "");
    RunFor(0.4f);
    EXPECT_TRUE(race->PlayerCar->Boosting);
}

TEST_F(RaceOnScreen, AllocatesNothingWhileNoNumberChanges) {
    Race(3);
    RaceController::Get()->RivalAICar = RaceController::Get()->OpponentCars[0];
    Node::Make("Camera")->Add<Camera>()->GetNode()->SetPosition({0, 2, 14});
    Go();
    // Lets the announcement end first, since a text that changes may allocate.
    RunFor(3);
    Game::PauseGame(true);
    // A few frames are run and drawn before counting, so that buffers which grow on first use have
    // their size. The pause keeps the race's numbers from changing during the twenty frames that
    // count.
    for (int i = 0; i < 3; ++i) App::RunFrame(), DrawUi();
    const auto before = Allocations();
    for (int i = 0; i < 20; ++i) App::RunFrame(), DrawUi();
    EXPECT_EQ(Allocations() - before, 0);
}

TEST_F(RaceOnScreen, ShowsDevelopersTheirFigures) {
    // Set before the race is built, so the figures are there from the start. The throttle is left
    // out on purpose, as the developer page turns it on later.
    for (const char* display : {"Speedometer", "RPMMeter", "WheelRPMMeter", "SteeringDisplay", "AutoBraking"})
        VantorPlayerPrefs::SetInt("HUD." + std::string(display) + "Enabled", 1);
    const Ref<RaceController> race = Race(1);
    Go();
    EXPECT_TRUE(TextAt("HUD/Debug/Speed").ends_with("MPH"));
    EXPECT_FALSE(IsShown("HUD/Debug/Throttle"));
    Game::PauseGame(true);
    {
        const OpenDeveloperPage page("Race display");
        page.Press("Show Throttle Meter");
        page.Press("Activate Brake Button");
        EXPECT_TRUE(page.Shows("Hide Throttle Meter"));
    }
    // Halves go to the even number: 62.5 becomes "62%" and 37.5 becomes "38%". Always rounding up
    // would give 63 for the first.
    for (const auto& [throttle, shown] : {std::pair{0.625f, "62%"}, {0.375f, "38%"}}) {
        race->PlayerCar->Throttle = throttle;
        // Called directly, so the new throttle is shown without a frame in which the game could
        // change it.
        ScreenManager::Get()->CurrentScreen()->OnUpdate();
        EXPECT_EQ(TextAt("HUD/Debug/Throttle"), shown);
    }
    EXPECT_EQ(VantorPlayerPrefs::GetInt("HUD.ThrottleMeterEnabled"), 1);
    EXPECT_TRUE(BrakeButton::Exists());
    SavePicture("hud_developer");
}

TEST_F(RaceOnScreen, CountsSkillPoints) {
    Race(1);
    Go();
    const Ref<CarSkillActionTrackingHUD> points = NodeAt("HUD/Points")->Find<CarSkillActionTrackingHUD>();
    const auto shown = [] {
        return TextAt("HUD/Points/Streak/Action") + "|" + TextAt("HUD/Points/Streak/Plate/Number") + "|" +
               TextAt("HUD/Points/Streak/Plate/Factor") + "|" + TextAt("HUD/Points/Total");
    };
    EXPECT_EQ(shown(), "|||");
    EXPECT_FALSE(points->ShowTrackPanels) << "the objective is still being announced";
    RunFor(2.5f);
    // Switched off so that its own update does not replace the figures handed to Follow. It is
    // switched on again below to let the animations end.
    points->SetEnabled(false);
    points->Follow(1200, 3, LocalisationKeys::SKILL_ACTION_DRIFTING);
    RunFor(0.5f);
    EXPECT_EQ(shown(), "Drift|1,200|x 3|");
    SavePicture("hud_points");
    points->SetEnabled(true);
    // Zero points end the streak and pay it out: 1200 * 3 = 3,600. The old streak stays readable
    // beside the total for a while.
    points->Follow(0, 1, LocalisationKeys::None);
    EXPECT_EQ(shown(), "Drift|1,200|x 3|+3,600");
    RunFor(1.5f);
    EXPECT_EQ(shown(), "|||+3,600") << "the streak goes first";
    RunFor(1);
    EXPECT_EQ(shown(), "|||");

    points->SetEnabled(false);
    // Without an action of its own the streak keeps the name of the last one, "Drift". The factor
    // shows its decimal, and 120 * 1.5 is paid out as 180.
    points->Follow(120, 1.5f, LocalisationKeys::None);
    RunFor(0.5f);
    EXPECT_EQ(shown(), "Drift|120|x 1.5|");
    points->Follow(0, 1, LocalisationKeys::None);
    EXPECT_EQ(shown(), "Drift|120|x 1.5|+180");
}

TEST_F(RaceOnScreen, TicksInTheLastSeconds) {
    std::string heard;
    const auto hears = EventRouter::Global().Subscribe<VantorAudioEventCode>(
        EventHandler([&](const EventCode& code, const Value& payload) {
            if (payload.If<SoundClipNames>() == SoundClipNames::ClockTickingLoop)
                heard += code == VantorAudioEventCode::PlayOneShotSound ? "on " : "off ";
        }));
    const Ref<RaceController> race = Race(1);
    // With 11 seconds there is no ticking at the start, but after 1 second 10 are left, and the
    // loop and the other colour must set in.
    race->RaceEvent->RaceTimeout = 11;
    Go();
    const Ref<Label> clock = NodeAt("HUD/Time/Number")->Find<Label>();
    const Colour usual = clock->Tint();
    EXPECT_EQ(heard, "");
    RunFor(1);
    EXPECT_EQ(heard, "on ");
    EXPECT_FALSE(clock->Tint() == usual);
    // A pause has to stop the loop and going on has to start it again, so the story gets one "off"
    // and one "on" for the two.
    EventRouter::Route(VantorUIEventCode::RaycastAndBack);  // the back key pauses
    RunFor(0.5f);
    EXPECT_EQ(heard, "on off ");
    InputScript::Play("- {tap: /Game/ScreenManager/PauseRacePopup/Resume}", "");
    RunFor(0.6f);
    EXPECT_EQ(heard, "on off on ");
    RunFor(10);  // time is up
    EXPECT_EQ(heard, "on off on off ");
    // Once the time is up the clock must stand still and not run below zero or start afresh.
    const std::string last = clock->GetText();
    RunFor(1);
    EXPECT_EQ(clock->GetText(), last);

    Race(1)->RaceEvent->RaceTimeout = 5;
    heard.clear();
    Go();
    // Leaving the display while it ticks must stop the loop as well, because the display is then
    // no longer there to do it when the time is up.
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::EmptyScreen);  // as a close finish does
    RunFor(0.2f);
    EXPECT_EQ(heard, "on off ");
}

TEST_F(RaceOnScreen, IsntStartedByWhoLeavesDuringTheCountdown) {
    const Ref<RaceController> race = Race(1);
    race->RaceWaitingForRaceStart = true;
    race->RaceStartCountdown = 3;
    std::string heard;
    const auto hears = EventRouter::Global().Subscribe(
        [&](const Value& sound) { heard += NameOf(sound.As<SoundClipNames>()) + " "; },
        {VantorAudioEventCode::PlayOneShotSound});
    RunFor(0.1f);
    // The countdown is set by hand, and each of its two numbers plays the same sound. Ending the
    // scene in the middle must add no third one, as a start would.
    race->RaceStartCountdown = 2;
    RunFor(0.1f);
    EndScene();
    RunFor(0.1f);
    EXPECT_EQ(heard, "ThreeTwoOne ThreeTwoOne ");
}

TEST_F(RaceOnScreen, StaysAwayFromACloseFinish) {
    Race(1);
    Go();
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::EmptyScreen);
    RunFor(0.5f);
    // The back key must not bring the display back or open a pause over the close finish.
    InputScript::Play("- {key: Escape}", "");
    RunFor(0.5f);
    EXPECT_TRUE(ScreenManager::Get()->IsScreenOpen(ScreenNames::EmptyScreen));
    EXPECT_FALSE(ScreenManager::Get()->IsScreenOpen(ScreenNames::HUD));
}

TEST_F(RaceOnScreen, HasBannersOnlyWithLaps) {
    const auto alphaOf = [](const std::string& banner) {
        return IsShown(banner) ? NodeAt(banner)->Find<CanvasGroup>()->Alpha() : 0;
    };
    for (const int laps : {1, 3}) {
        Race(laps);
        Go();
        // The race with three laps runs after the one with a single lap, so a banner must begin
        // hidden each time.
        EXPECT_EQ(alphaOf("HUD/CheckpointMissed"), 0) << "nothing is left of the race before";
        EventRouter::Route(GameUIEventCode::HUD_ShowCheckpointMissed);
        // The number is that of the lap just finished; the banner names the next one, hence "Lap
        // 2".
        EventRouter::Route(GameUIEventCode::HUD_ShowLapComplete, 1);
        RunFor(0.5f);
        EXPECT_EQ(alphaOf("HUD/CheckpointMissed"), laps > 1 ? 1 : 0);
        EXPECT_EQ(TextAt("HUD/LapComplete/Text"), laps > 1 ? "Lap 2" : "");
    }
}

TEST_F(RaceOnScreen, LetsOutOnlyWhoHasLearntToRace) {
    struct Case {
        const char* name;
        FTUEStep learnt;
        bool isTest, isFromScene, canQuit, canRestart;
    };
    // A test race lets the player out whatever has been learnt. One started from its track can be
    // restarted but not left.
    const Case cases[] = {
        {"before the drifting lesson", FTUEStep::CurrencyIntroduction, false, false, false, false},
        {"after it", FTUEStep::DriftingTutorial, false, false, true, true},
        {"a test race", FTUEStep::None, true, false, true, true},
        {"one started from its track", FTUEStep::None, true, true, false, true}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Learn(c.learnt);
        const Ref<RaceController> race = Race(1);
        race->IsTestRace = c.isTest;
        race->IsPlayingFromScene = c.isFromScene;
        Go();
        Tap("HUD/Pause");
        EXPECT_EQ(CanPress("Quit"), c.canQuit);
        EXPECT_EQ(CanPress("Restart"), c.canRestart);
        // Goes on before the next case, so that the new race does not start in the pause of the
        // old one.
        Tap("PauseRacePopup/Resume");
    }
}

TEST_F(RaceOnScreen, PausesOverAPictureOfTheScene) {
    Race(1);
    const Ref<Camera> camera = Node::Make("Camera")->Add<Camera>();
    Go();
    Tap("HUD/Pause");
    const Ref<Node> pause = NodeAt("PauseRacePopup");
    const Ref<RawImage> blur = pause->FindNode("Blur")->Find<RawImage>();
    // The pause shows a still picture, and the camera counts as covered while it does. Its target
    // must be given back after the picture is taken, or the scene would go on being drawn into the
    // texture.
    EXPECT_TRUE(blur->IsEnabled() && blur->GetTexture());
    EXPECT_TRUE(camera->m_isCovered);
    EXPECT_FALSE(camera->m_target);
    EXPECT_EQ(TextAt("PauseRacePopup/Race/Name"), Localise(LocalisationKeys::Tier1_5_BeachUTurn));
    EXPECT_EQ(pause->FindNode("Race/Place/Picture")->Find<Image>()->GetSprite()->Name(), "place_beach_town");
    Tap("PauseRacePopup/Resume");
    EXPECT_FALSE(camera->m_isCovered || blur->IsEnabled());

    Tap("HUD/Pause");
    // The popup can vanish without being closed. It must uncover the camera even then, or the
    // scene would stay hidden.
    DestroyNow(pause);
    EXPECT_FALSE(camera->m_isCovered);
}

TEST_F(RaceOnScreen, AsksBeforeItLeaves) {
    Race(1);
    Go();
    bool hasQuit = false;
    // Once set, the flag stays set, so a quit is noticed whatever events follow it.
    const auto hears = EventRouter::Global().Subscribe<GameEventCode>(EventHandler(
        [&](const EventCode& code, const Value&) { hasQuit |= code == GameEventCode::Race_Quit; }));
    Tap("HUD/Pause");
    Tap("PauseRacePopup/Quit");
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::ConfirmationPopup));
    SavePicture("pause_question");
    // Cancelling leads back to the pause, with the race still held. Confirming must quit, end the
    // pause and change the screen.
    Tap("ConfirmationPopup/Plate/Cancel");
    EXPECT_FALSE(hasQuit);
    EXPECT_TRUE(Game::IsGamePaused());
    Tap("PauseRacePopup/Quit");
    Tap("ConfirmationPopup/Plate/Confirm");
    EXPECT_TRUE(hasQuit);
    EXPECT_FALSE(Game::IsGamePaused());
    EXPECT_TRUE(ScreenManager::Get()->IsScreenOpen(ScreenNames::SplashScreen));
}

TEST_F(RaceOnScreen, CostsFuelAgain) {
    const Ref<RaceController> race = Race(1);
    const Shared<RaceEventPayload> payload = RaceEventPayload::ForRace("Road D Easy Money Easy 1");
    // A valid token marks the race as one known to the backend, so a restart must ask there again
    // and can't just begin.
    payload->NetworkRaceToken = Guid::Random();
    RaceController::SetRaceEventPayload(payload);
    Go();
    InputScript::Play("- {tap: /Game/ScreenManager/HUD/Pause}", "");
    RunFor(0.7f);
    SavePicture("pause_paid");

    // Tells the game through its own event how much fuel there is, out of 10, then taps the
    // restart. The timer is set to now, so no time has passed that could add to the fuel.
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
    InputScript::Play("- {tap: /Game/ScreenManager/OutOfFuelPopup/Plate/Close}", "");
    RunFor(0.7f);
    // The fuel now suffices, but there is no answer. The race must stay paused with its popup and
    // count no restart.
    restart(10);  // but the backend can't be asked
    EXPECT_EQ(race->Restarts, 0);
    EXPECT_TRUE(Game::IsGamePaused());
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::PauseRacePopup));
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
        float looks = 0;      // degrees to the side
        bool isHiddenGhost = false;
        float finishTime = 0;
    };
    // The sign is hidden at 3 metres and at 51, and shown at 4.5 and 49. Distances are cut off to
    // whole metres and count sideways too: 30 aside and 5 behind are about 30.4, shown as "30m".
    const Case cases[] = {{"too near", 0, 3, ""},
                          {"near", 0, 4.5f, "4m"},
                          {"side by side", 10, 0.5f, ""},
                          {"far", 3, 49, "49m"},
                          {"too far", 0, 51, ""},
                          {"in view, looking back", 0, 20, "", 180},
                          {"a ghost that is switched off", 0, 20, "", 0, true},
                          {"finished", 0, 20, "", 0, false, 60},
                          {"at the side", 30, 5, "30m"},
                          {"ahead", 0, -20, ""}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        race->PlayerCar->IsAnimated = race->RivalAICar->IsAnimated = true;
        race->PlayerCar->GetNode()->SetPosition({0, 0.5f, 500});
        race->RivalAICar->GetNode()->SetPosition({c.aside, 0.5f, 500 - c.behind});
        // The cars are placed first and get a moment to settle. After that their places along the
        // track and the order of the cars are worked out from where they stand.
        RunFor(0.1f);
        for (const Ref<CarController>& car : {race->PlayerCar, race->RivalAICar})
            car->SplineTracker->Reset(false);
        race->RivalAICar->FinishTime = c.finishTime;
        race->StartRacePositionData();
        // Turning the camera by 180 degrees brings the rival into the picture, so the sign that
        // points to him has to go.
        camera->GetNode()->SetRotation(FromEuler({0, c.looks, 0}));
        race->RivalAICar->HideGhost = race->RivalAICar->IsReplayingFakeAIGhost = c.isHiddenGhost;
        RunFor(0.1f);
        // Taken back at once, so that the ghost's state does not spill over into the next case.
        race->RivalAICar->IsReplayingFakeAIGhost = false;
        EXPECT_EQ(TextAt("HUD/Behind/Shown/Plate/Distance"), c.text);
        SavePicture("hud_behind");
    }
    EXPECT_EQ(TextAt("CarMarker/Plate/Texts/Distance"), "(20m)");
}

TEST_F(RaceOnScreen, HangsATagOverTheRival) {
    Pend(RaceEventType::Boss, "Road D Boss 1");
    const Ref<RaceController> race = Race(1);
    race->RivalAICar = race->OpponentCars[0];
    const Ref<Camera> camera = Node::Make("Camera")->Add<Camera>();
    camera->GetNode()->SetPosition({0, 2, 14});
    const Ref<Node> marker = NodeAt("CarMarker"), face = marker->FindNode("Plate/Face/Picture");
    const Ref<Canvas> canvas = marker->Find<Canvas>();
    // During the wait for the start the tag belongs to the scene: it is on layer 0 and has no
    // place in pixels. After the start it moves to layer 5 and is laid over the picture.
    race->RaceWaitingForRaceStart = true;
    RunFor(0.1f);
    EXPECT_EQ(face->Layer(), 0);
    EXPECT_FALSE(canvas->ToPixels());

    race->RaceWaitingForRaceStart = false;
    Go();
    EXPECT_EQ(face->Layer(), 5);
    const Vector3 above = marker->Position() - race->RivalAICar->GetNode()->Position();
    EXPECT_TRUE(above.y > 1.5f && Length({above.x, 0, above.z}) < 0.01f);
    ASSERT_TRUE(canvas->ToPixels());
    // The middle and a point off it are both tested, since a wrong scale or turn would leave the
    // middle in place. The two ways to the screen may differ by less than 2 pixels.
    for (const Vector3& point : {Vector3(0), Vector3(90, 64, 0)}) {
        const Vector2 seen =
            Vector2(camera->ToScreen(marker->ToWorld(point))) / camera->TargetSize() * Display::Size();
        EXPECT_LT(glm::distance(Vector2(*canvas->ToPixels() * Vector4(point, 1)), seen), 2);
    }
    // Waits for the boss's picture, which need not be there as soon as the race begins.
    EXPECT_TRUE(RunUntil([&] { return face->Find<Image>()->GetSprite()->Name() == "BossTier1_01_Thumb"; }));
    SavePicture("hud_boss");

    race->RivalAICar->IsAnimated = true;
    // At 200 metres the name would be too small to read and is left out; at 20 it is back.
    for (const float metres : {200.0f, 20.0f}) {
        race->RivalAICar->GetNode()->SetPosition(race->PlayerCar->GetNode()->Position() + kForward * metres);
        RunFor(0.1f);
        EXPECT_EQ(NodeAt("CarMarker/Plate/Texts/Name")->IsActive(), metres < 150) << "his name is readable";
    }

    EventRouter::Route(GameEventCode::ShowOpponentTagOptionChanged, false);
    RunFor(0.1f);
    EXPECT_EQ(marker->Find<CanvasGroup>()->Alpha(), 0);
    // With the camera turned away there is no place on the screen, and a projection without this
    // check would show the tag mirrored in front.
    camera->GetNode()->SetRotation(FromEuler({0, 180, 0}));
    RunFor(0.1f);
    EXPECT_FALSE(canvas->ToPixels()) << "behind the camera";

    Pend(RaceEventType::EasyMoney);
    EventRouter::Route(GameUIEventCode::HUD_Reset);
    EXPECT_EQ(face->Find<Image>()->GetSprite()->Name(), "picture_rival");
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::EmptyScreen);
    RunFor(0.5f);
    // Leaving the display switches off the tag's own camera too, or it would go on drawing for
    // nothing.
    EXPECT_FALSE(marker->IsActive() || canvas->m_worldCamera->IsEnabled());
}

TEST_F(RaceOnScreen, TheRivalsTagIsNeverUnderAButton) {
    Pend(RaceEventType::Boss, "Road D Boss 1");
    const Ref<RaceController> race = Race(1);
    race->RivalAICar = race->OpponentCars[0];
    race->PlayerCar->IsAnimated = race->RivalAICar->IsAnimated = true;
    const Ref<Camera> camera = Node::Make("Camera")->Add<Camera>();
    Go();
    race->RivalAICar->GetNode()->SetPosition(race->PlayerCar->GetNode()->Position() + kForward * 30.0f);
    camera->GetNode()->SetPosition(race->PlayerCar->GetNode()->Position() + Vector3(0, 2, -5));
    const Ref<Node> marker = NodeAt("CarMarker");
    // Half the width of the plate, since the limits below apply to its outer ends and not to its
    // middle.
    const float half = NodeAt("CarMarker/Plate")->Find<Rectangle>()->Extent().x / 2;
    // Three shapes of screen, from 4:3 to 20:9. The notch is simulated where the width is more
    // than twice the height, which here is true for 2400 by 1080 alone.
    for (const Vector2 size : {Vector2(1024, 768), Vector2(1280, 720), Vector2(2400, 1080)}) {
        Display::Simulate(size);
        Display::SimulateNotch(size.x > 2 * size.y);
        int seen = 0;
        for (float degrees = -60; degrees <= 60; degrees += 15) {
            SCOPED_TRACE(Format("{0} pixels wide, he is {1} degrees aside", size.x, degrees));
            // The camera turns the opposite way, which moves the rival to the side that the
            // degrees name.
            camera->GetNode()->SetRotation(FromEuler({0, -degrees, 0}));
            RunFor(0.04f);
            if (marker->Find<CanvasGroup>()->Alpha() == 0) continue;
            ++seen;
            const auto pixel = [&](float x) {
                return (*marker->Find<Canvas>()->ToPixels() * Vector4(x, 0, 0, 1)).x;
            };
            // The plate must end right of the left buttons and left of the right ones, with one
            // pixel allowed for rounding.
            EXPECT_GE(pixel(-half) + 1, NodeAt("HUD/MiddleLeft")->Find<Rectangle>()->WorldCorners()[3].x);
            EXPECT_LE(pixel(half) - 1, NodeAt("HUD/MiddleRight")->Find<Rectangle>()->WorldCorners()[0].x);
        }
        // Nine directions are tried from -60 to 60. In at least five the tag must show, so the
        // limits above are really tested, and in at least one it must be hidden.
        EXPECT_GE(seen, 5);
        EXPECT_LT(seen, 9) << "it stays when he has left the picture";
    }
    Display::SimulateNotch(false);
    Display::Simulate({1280, 720});
}

TEST_F(RaceOnScreen, HasAPictureOfEveryBoss) {
    const std::string table = ReadFile(TORVEX_SOURCE "/content/tables/Bosses.csv").value();
    int pictures = 0;
    // Each hit ends a picture's name, and the comma before it marks the beginning. If there is
    // none, rfind gives npos and adding 1 wraps to 0, the start of the table. The next search
    // begins one character further on, so the loop moves forward.
    for (size_t end = 0; (end = table.find("_Thumb,", end + 1)) != std::string::npos; ++pictures) {
        const size_t begin = table.rfind(',', end) + 1;
        const std::string name = table.substr(begin, end - begin) + "_Thumb";
        EXPECT_NE(Resources::PathOf(Sprite::kFolder, name), "") << name;
    }
    // A table with other names or columns would give no hits and pass unseen, so at least one
    // picture must have been found.
    EXPECT_GT(pictures, 0);
}

TEST_F(RaceOnScreen, CanShowAPlaceOverAnyCar) {
    const Ref<RaceController> race = Race(1);
    const Ref<Node> node = Node::Make("Place");
    node->Add<Canvas>()->m_mode = Canvas::Mode::World;
    node->Add<HUDOpponentPositionMarker>()->Setup(race->OpponentCars[1], 2);
    Node::Make("Camera")->Add<Camera>()->GetNode()->SetPosition({-4, 2, 10});
    RunFor(0.1f);
    EXPECT_NEAR(node->Position().z, 60, 0.1f);
    // The camera stands at 10 and the sign at 60 along the track, so about 50 metres apart. The
    // scale is the one that the size test below expects for 50.
    EXPECT_NEAR(node->LocalScale().x, 1.64f, 0.01f);
}

TEST_F(RaceOnScreen, ASignIsNotStretchedAtThePicturesSide) {
    const Ref<RaceController> race = Race(1);
    const Ref<Node> sign = Node::Make("Place");
    sign->Add<Canvas>()->m_mode = Canvas::Mode::World;
    sign->Add<HUDOpponentPositionMarker>()->Setup(race->OpponentCars[1], 2);
    const Ref<Camera> camera = Node::Make("Camera")->Add<Camera>();
    const auto widthFrom = [&](float degrees) {
        // The camera keeps its direction and is moved around the car at 9 metres, so the sign
        // wanders to the side of the picture while its distance stays the same.
        const Vector3 way = AngleAxis(degrees, kUp) * Vector3(0, 0, 9);
        camera->GetNode()->SetPosition(race->OpponentCars[1]->GetNode()->Position() + kUp - way);
        RunFor(0.04f);
        // Both ends of the sign are projected and subtracted, which gives its width in pixels as
        // seen.
        const Vector3 half = sign->Right() * sign->LocalScale().x;
        return camera->ToScreen(sign->Position() + half).x - camera->ToScreen(sign->Position() - half).x;
    };
    const float middle = widthFrom(0);
    // Makes sure that the sign is really in the picture before the other widths are divided by
    // this one.
    EXPECT_GT(middle, 20);
    for (const float degrees : {-50.0f, 30.0f, 50.0f})
        EXPECT_NEAR(widthFrom(degrees) / middle, 1, 0.1f) << degrees;
}

TEST(CarMarker, KeepsAReadableSize) {
    const Ref<OpponentBehindIndicator> marker = Node::Make("Marker")->Add<OpponentBehindIndicator>();
    marker->GetNode()->Add<Rectangle>()->size = {72, 72};
    // The factor takes the square of the distance, so callers need no root. It grows with the
    // distance, but more slowly: from 50 to 200 metres it rises from 1.64 to 4.25, not fourfold.
    EXPECT_NEAR(marker->SizeFactor(4 * 4), 0.65f, 0.01f);
    EXPECT_NEAR(marker->SizeFactor(50 * 50), 1.64f, 0.01f);
    EXPECT_NEAR(marker->SizeFactor(200 * 200), 4.25f, 0.01f);
    // At 5 the sign is still invisible and at 6 it is half there. Further on the second argument
    // is the limit, as 0.3 is at 20.
    EXPECT_EQ(marker->Opacity(5, 1), 0);
    EXPECT_EQ(marker->Opacity(6, 1), 0.5f);
    EXPECT_EQ(marker->Opacity(20, 0.3f), 0.3f);

    // The display gets the size of the canvas, so that positions on both agree.
    Display::Simulate({1136, 640});
    const Vector2 canvas(1136, 640);
    EXPECT_EQ(marker->PlaceFor({0, 0, 10}, canvas, 1).position.x, 0);
    EXPECT_LT(marker->PlaceFor({3, 0, 10}, canvas, 1).position.x, 0);  // he lies to the left
    // Far to the side and hardly behind, the direction meets the side of the picture before its
    // bottom. The place is then close to the right end, half of 1136 being 568.
    const auto side = marker->PlaceFor({-10, 0, 1}, canvas, 1);
    EXPECT_FALSE(side.isOnBottomEdge);
    EXPECT_GT(side.position.x, 500);
    // Puts back the size with which the other tests reckon.
    Display::Simulate({1280, 720});
    DestroyNow(marker->GetNode());
}

}  // namespace
}  // namespace torvex::game
