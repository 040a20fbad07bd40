// The screens on which developers set up test races, by touch.
#include <filesystem>

#include "core/files.h"
#include "developer_page.h"
#include "engine/store/preferences.h"
#include "engine/uikit/widgets/wrappers.h"
#include "game/cars/ghost_recording.h"
#include "game/data/races/race_database.h"
#include "tools/test_races/choices.h"
#include "tools/test_races/names.h"
#include "tools/test_races/pvg_test_race_controller.h"
#include "tools/test_races/repeated_test_race_controller.h"
#include "tools/test_races/test_race_controller.h"
#include "tools/test_races/track_select.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

// Each test boots the game itself, shows a screen and works it through node paths. The settings
// live in a store of the fixture and the race payloads in static members of the controllers, so
// both are set back after a test.
class TestRaceScreens : public SampleGame {
protected:
    // The store is put in place before a test boots the game, so the values that screens save can
    // be read back through LocalSettings.
    void SetUp() override { LocalSettings::SetStore(&m_settings); }
    void TearDown() override {
        // The store is a member of this fixture, so the static pointer to it has to be cleared
        // before the fixture is destroyed.
        LocalSettings::SetStore(nullptr);
        // The controllers' payloads are static; a test that found one left over would start with
        // another test's cars and tracks.
        TestRaceController::SetTestRacePayload(nullptr);
        RepeatedTestRaceController::SetRepeatedTestRacePayload(nullptr);
        PvGTestRaceController::SetPvGTestRacePayload(nullptr);
        SampleGame::TearDown();
    }

    static Ref<Toggle> Switch(const std::string& path) { return NodeAt(path)->Find<Toggle>(); }
    static Ref<Dropdown> List(const std::string& path) { return NodeAt(path)->Find<Dropdown>(); }
    // The caption of a closed list shows the entry that is chosen.
    static std::string Shown(const std::string& list) { return TextAt(list + "/Caption"); }
    // Opens a list and taps one of the rows that are in sight.
    void Choose(const std::string& list, int row) {
        Tap(list);
        // The rows exist below the list's own node: row 1 of ".../Slot1" is
        // ".../Slot1/List/Plate/Rows/Window/Content/1". The first tap has to open the list before
        // the second can hit it.
        Tap(Format("{0}/List/Plate/Rows/Window/Content/{1}", list, row));
    }
    // Sets the list without touch, so it also reaches rows that are out of sight. The entries must
    // be in the order of the list's rows and must contain the entry; otherwise the index is one
    // past the last.
    static void ChooseByName(const std::string& list, const std::vector<std::string>& entries,
                             const std::string& entry) {
        List(list)->Choose(static_cast<int>(std::ranges::find(entries, entry) - entries.begin()));
    }
    // The race that has been started by touch, from the loading screen to the screen that shows its results.
    void SeeTheRaceThrough(ScreenNames results) {
        // A failed ASSERT_TRUE returns from this helper only, and the calling test goes on.
        ASSERT_TRUE(
            RunUntil([] { return RaceController::Exists() && RaceController::Get()->IsTestRace; }, 20'000));
        // The race is sped up once it exists, to shorten the wait for its results.
        Clock::SetScale(4);
        ASSERT_TRUE(RunUntil([&] { return ScreenManager::Get()->IsScreenOpen(results); }, 200'000));
        // Nothing here sets the scale back, so this proves that the game does so when the race
        // ends.
        EXPECT_EQ(Clock::Scale(), 1);
        Run(1);
    }

    // A member and not part of the game, so it stays through an EndGame and a second Boot within
    // one test, as a restart needs.
    Preferences m_settings{DataFolder() + "/settings.json"};
};

TEST_F(TestRaceScreens, ARaceRunsAndItsResultsComeBack) {
    Boot("mid");
    ASSERT_TRUE(Show("TestRaceScreen"));
    EXPECT_EQ(TextAt("TestRaceScreen/Result1"), "Last result: N/A");
    ChooseByName("TestRaceScreen/Track/List", TestRaceChoices::AllTracks(),
                 TestRaceChoices::AllTracks().front());
    Tap("TestRaceScreen/Race");
    SeeTheRaceThrough(ScreenNames::TestRaceScreen);
    // The six digits give the level of each upgrade type, counted from 1: a car without upgrades,
    // with level 0 in all of them, reads 111111.
    EXPECT_TRUE(TextAt("TestRaceScreen/Result1")
                    .starts_with("Last result: " + CarDatabase::Get(0)->ModelName + ", 111111, "))
        << TextAt("TestRaceScreen/Result1");
    const auto& test = TestRaceController::TestRacePayload();
    // Only lower bounds are checked, as the exact time and speed depend on the drive.
    EXPECT_GT(test->LastTime, 10);
    EXPECT_GT(test->LastTopSpeed, 60);
    EXPECT_EQ(LinesWith("Test race CSV saved to: "), 1);

    Tap("TestRaceScreen/Back");
    EXPECT_TRUE(RunUntil([] { return ScreenManager::Get()->IsScreenOpen(ScreenNames::CarScreen); }, 20'000));
}

TEST_F(TestRaceScreens, SwitchesFollowEachOther) {
    Boot("mid");
    ASSERT_TRUE(Show("TestRaceScreen"));
    const std::string screen = "TestRaceScreen/";
    // The save name tells which line the race will use, whatever the switch itself shows; the two
    // differ while the player steers.
    const auto usesFastestLine = [&] {
        return TextAt(screen + "SaveName").find("_FASTLINE") != std::string::npos;
    };
    Tap(screen + "PlayerControlled");
    Tap(screen + "FastestLine");
    EXPECT_FALSE(usesFastestLine()) << "the player steers";
    // FastestLine has stayed on since the tap above. It has no effect with the player alone, takes
    // effect for a single opponent, and does so again once the computer drives.
    Tap(screen + "OneVersusOne");
    EXPECT_TRUE(usesFastestLine()) << "the one opponent takes it";
    Tap(screen + "OneVersusOne");
    Tap(screen + "PlayerControlled");
    EXPECT_TRUE(usesFastestLine()) << "a computer drives again";

    // Brings in the two modes that don't go with a ghost, player control and the full race, so
    // that GhostMode has something to switch off.
    Tap(screen + "PlayerControlled");
    EXPECT_TRUE(Switch(screen + "SuperBoost")->IsInteractable());
    Tap(screen + "FullRace");
    Tap(screen + "GhostMode");
    // Under EXPECT_FALSE the parts joined by "or" must all be false: both switches are off and
    // SuperBoost is locked.
    EXPECT_FALSE(Switch(screen + "PlayerControlled")->IsOn() || Switch(screen + "FullRace")->IsOn() ||
                 Switch(screen + "SuperBoost")->IsInteractable());
    EXPECT_TRUE(Switch(screen + "FastestLine")->IsOn());
    EXPECT_TRUE(IsShown(screen + "GhostCar/List"));
    EXPECT_NE(TextAt(screen + "SaveName").find("_GHOST_" + CarDatabase::Get(0)->ModelName),
              std::string::npos);

    // A race event brings its own track, so the list of tracks disappears, and ghost mode is
    // switched off and locked as well.
    Tap(screen + "UseRaceEvent");
    EXPECT_FALSE(IsShown(screen + "Track/List") || Switch(screen + "GhostMode")->IsOn() ||
                 Switch(screen + "GhostMode")->IsInteractable());
    // The first event of the database is in use without having been chosen.
    EXPECT_NE(TextAt(screen + "SaveName").find("_RACEEVENT_" + RaceEventsDatabase::All()[0]->Name),
              std::string::npos);
    EXPECT_FALSE(TextAt(screen + "Unlocked").empty());
    Tap(screen + "UseRaceEvent");
    EXPECT_TRUE(IsShown(screen + "Track/List") && Switch(screen + "GhostMode")->IsInteractable());
}

TEST_F(TestRaceScreens, UpgradesOpenSlotsAndAreRemembered) {
    Boot("mid");
    ASSERT_TRUE(Show("TestRaceScreen"));
    const std::string engine = "TestRaceScreen/Upgrades/Engine/";
    EXPECT_FALSE(IsShown(engine + "Slot1"));
    // The slider counts from 1 and the saved level from 0: 4 on the slider is stored as 3. This
    // level is also enough to open the first slot.
    NodeAt(engine + "Slider")->Find<Slider>()->SetValue(4);
    EXPECT_TRUE(IsShown(engine + "Slot1"));
    Choose(engine + "Slot1", 1);
    EXPECT_TRUE(Shown(engine + "Slot1").starts_with("+")) << Shown(engine + "Slot1");
    EXPECT_EQ(LocalSettings().TryGetInt("TestRaceUpgradeEngineLevel"), 3);
    // The key counts slots from 0, so Slot1 is saved as Engine0. The value is the row that was
    // tapped.
    EXPECT_EQ(LocalSettings().TryGetInt("TestRaceAugmentEngine0"), 1);
    Tap("TestRaceScreen/Reset");
    EXPECT_FALSE(IsShown(engine + "Slot1"));
    // The result must hold no value at all, so the key itself has to be gone and not merely be 0.
    EXPECT_FALSE(LocalSettings().TryGetInt("TestRaceAugmentEngine0")) << "a closed slot is forgotten";
}

TEST_F(TestRaceScreens, PanelsShareOneRace) {
    Boot("mid");
    ASSERT_TRUE(Show("TestRaceSimpleScreen"));
    const std::string screen = "TestRaceSimpleScreen/";
    Tap(screen + "Field");
    // The panels take turns in the same space: opening the field hides the upgrade rows.
    EXPECT_TRUE(IsShown(screen + "Places/Item 0") && !IsShown(screen + "Rows/Engine"));
    // Items and setting keys count from 0 while grid slots count from 1, so Item 2 is the third
    // place, is saved as Opponent2 and starts in slot 3.
    const std::string third = screen + "Places/Item 2/";
    Tap(third + "Active");
    EXPECT_EQ(Shown(third + "Car"), CarDatabase::Get(0)->DisplayNameWithStars());
    EXPECT_EQ(Shown(third + "GridSlot"), "3");
    EXPECT_EQ(LocalSettings().TryGetInt("TestRaceOpponent2GridSlot"), 3);

    Tap(third + "Pick");
    ASSERT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::TestRaceCarSelectPopup));
    const Shared<CarData> picked = CarDatabase::GetByModel("Auric_Solidus_3_Star");
    NodeAt("TestRaceCarSelectPopup/Search")->Find<InputField>()->SetText("solidus");
    Run(0.5);
    // The pick is sent as the event for a selected car. It carries the car and no place, so the
    // popup has to remember that the third place opened it.
    EventRouter::Route(GameUIEventCode::CarSelected, picked);
    Tap("TestRaceCarSelectPopup/Close");
    EXPECT_EQ(Shown(third + "Car"), picked->DisplayNameWithStars());

    Tap(screen + "CarLooks");
    EXPECT_EQ(Shown(screen + "Looks/Look/List"), "Custom");
    Choose(screen + "Looks/Look/List", 1);
    EXPECT_EQ(Shown(screen + "Looks/Look/List"), "Halden_Coupe__Factory");
    EXPECT_FALSE(IsShown(screen + "Paint")) << "only a custom look has paints";
    // The checks on the race's opponents below need the field's panel to be in sight again.
    Tap(screen + "Field");

    Tap(screen + "UseRaceEvent");
    const std::string race = Shown(screen + "Races/List");
    // Switching to race events saves the race that is shown at once, without a choice by the user.
    EXPECT_EQ(LocalSettings().TryGetString("TestRaceRaceEventName"), race);
    const int opponents = RaceEventsDatabase::GetRaceEventByName(race)->OpponentCarVariants.Count();
    // With n opponents the places 0 to n - 1 are shown and place n is not, so these two lines fix
    // the exact number.
    EXPECT_TRUE(IsShown(Format("{0}Places/Item {1}", screen, opponents - 1)));
    EXPECT_FALSE(IsShown(Format("{0}Places/Item {1}", screen, opponents)));
    Tap(screen + "Races/Next");
    EXPECT_NE(Shown(screen + "Races/List"), race);

    const std::string next = Shown(screen + "Races/List");
    // Plays a restart: the scene and the game go, while the settings store of the fixture stays.
    // The race must therefore come back from the settings.
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    EndGame();
    Boot("mid");
    ASSERT_TRUE(Show("TestRaceSimpleScreen"));
    EXPECT_EQ(Shown(screen + "Races/List"), next) << "after a restart";
    // The race event is on again after the restart, too, and that keeps ghost mode locked.
    EXPECT_FALSE(Switch(screen + "GhostMode")->IsInteractable() || IsShown(screen + "Smash"));
}

TEST_F(TestRaceScreens, ACarWithFewerLevelsTakesAsManyAsItHas) {
    Boot("mid");
    ASSERT_TRUE(Show("TestRaceSimpleScreen"));
    const std::string screen = "TestRaceSimpleScreen/";
    const Ref<Slider> engine = NodeAt(screen + "Upgrades/Rows/Engine/Slider")->Find<Slider>();
    // The rows of the car list are in the order of the database, so the car's index there is also
    // its row.
    const auto choose = [&](const char* model) {
        List(screen + "Race/Car/List")
            ->Choose(CarDatabase::GetIndexByGUID(CarDatabase::GetByModel(model)->Guid));
    };
    choose("Halden_Coupe_3_Star");
    // Far above the range, so the slider stops at the highest level this car has.
    engine->SetValue(100);
    const float highest = engine->Value();
    choose("Halden_Coupe_1_Star");
    EXPECT_LT(engine->Value(), highest);
    // The lower value has to reach the settings, too; otherwise they would keep a level that the
    // new car lacks.
    EXPECT_EQ(LocalSettings().TryGetInt("TestRaceUpgradeEngineLevel"), ToInt32(engine->Value()) - 1);
    NodeAt(screen + "Start")->Find<Button>()->Press();
    const auto& test = TestRaceController::TestRacePayload();
    EXPECT_EQ(test->CarDebugUpgradeLevels.GetUpgradeLevel(CarUpgradeType::Engine),
              ToInt32(engine->Value()) - 1);
    // The engine is the third of the six digits, and the name takes the slider's value without
    // subtracting 1: a slider at 4 gives "_114111_" while the payload holds level 3.
    EXPECT_NE(test->SavePath.find(Format("_11{0}111_", engine->Value())), std::string::npos)
        << test->SavePath;
}

TEST_F(TestRaceScreens, NoCarHasMoreLevelsThanItsSliderShows) {
    Boot("mid");
    ASSERT_TRUE(Show("TestRaceScreen"));
    const Ref<Slider> engine = NodeAt("TestRaceScreen/Upgrades/Engine/Slider")->Find<Slider>();
    const auto choose = [&](const char* model) {
        List("TestRaceScreen/Car/List")
            ->Choose(CarDatabase::GetIndexByGUID(CarDatabase::GetByModel(model)->Guid));
    };
    choose("Halden_Coupe_2_Star");  // has one level more
    // Takes the highest level of the car that has one more, which the next car can't have.
    engine->SetValue(100);
    choose("Halden_Coupe_1_Star");
    // Makes sure that the second car has upgrades at all; with a slider at 1 the check of the name
    // would prove little.
    EXPECT_GT(engine->Value(), 1);
    EXPECT_NE(TextAt("TestRaceScreen/SaveName").find(Format("_11{0}111_", engine->Value())),
              std::string::npos)
        << TextAt("TestRaceScreen/SaveName");
}

TEST_F(TestRaceScreens, TheLastResultKeepsItsTrack) {
    Boot("mid");
    ASSERT_TRUE(Show("TestRaceSimpleScreen"));
    const std::string screen = "TestRaceSimpleScreen/";
    NodeAt(screen + "Start")->Find<Button>()->Press();
    ASSERT_TRUE(RunUntil([] { return ScreenManager::Get()->IsScreenOpen(ScreenNames::HUD); }, 20'000));
    const Shared<TestRacePayload> test = TestRaceController::TestRacePayload();
    // Copied into a string, because the screen changes the same payload when another track is
    // chosen.
    const std::string driven = test->TrackName + " - " + test->TrackPrefab;
    // The race is left after it has begun and isn't driven to its end.
    ASSERT_TRUE(Show("TestRaceSimpleScreen"));
    List(screen + "Tracks/List")->Choose(1);
    // Guards the last check: if track 1 were the one just driven, it couldn't tell the old track
    // from the new one.
    EXPECT_NE(test->TrackName + " - " + test->TrackPrefab, driven);
    ASSERT_TRUE(Show("TestRaceSimpleScreen"));
    EXPECT_EQ(TextAt(screen + "Result2"), "Last result: " + driven);
}

TEST_F(TestRaceScreens, ARaceShowsItsOpponentsOnAPanelThatWasClosed) {
    Boot("mid");
    ASSERT_TRUE(Show("TestRaceSimpleScreen"));
    const std::string screen = "TestRaceSimpleScreen/";
    // The race is chosen while the field's panel is still closed, so the panel has to take over
    // the opponents when it opens.
    Tap(screen + "UseRaceEvent");
    const auto race = RaceEventsDatabase::GetRaceEventByName(Shown(screen + "Races/List"));
    Tap(screen + "Field");
    EXPECT_TRUE(IsShown(Format("{0}Places/Item {1}", screen, race->OpponentCarVariants.Count() - 1)));
    // Place 0 shows the race's own first opponent and not the car last set there by hand.
    EXPECT_EQ(Shown(screen + "Places/Item 0/Car"),
              CarDatabase::GetByModel(race->OpponentCarModels[0])->DisplayNameWithStars());
    Tap(screen + "UseRaceEvent");
    EXPECT_TRUE(IsShown(Format("{0}Places/Item {1}", screen, TestRacePayload::kNumOpponents - 1)))
        << "without the race there is room for all again";
}

TEST_F(TestRaceScreens, ASetUpComesBackFromItsFile) {
    Boot("mid");
    ASSERT_TRUE(Show("TestRaceSimpleScreen"));
    const std::string screen = "TestRaceSimpleScreen/";
    const auto press = [&](const std::string& button) { NodeAt(screen + button)->Find<Button>()->Press(); };
    Tap(screen + "SeeStart");
    // The pages that ask for a file are answered through this object, which has to exist while
    // Save and Load are pressed.
    const OpenDeveloperPage page("Files");
    press("Save");
    Run(0.5);
    // Cancelling must leave the state at "Unsaved"; the second try goes through.
    OpenDeveloperPage::Press("Cancel");
    EXPECT_EQ(TextAt(screen + "SaveState"), "Unsaved");
    press("Save");
    Run(0.5);
    OpenDeveloperPage::Press("Save");
    EXPECT_TRUE(TextAt(screen + "SaveState").starts_with("Saved to \"" + DataFolder()));

    // Switched off after saving, so that finding it on again can only come from the file.
    Switch(screen + "SeeStart")->SetOn(false);
    press("Load");
    Run(0.5);
    OpenDeveloperPage::Press("TestRaceSettings.json");
    EXPECT_TRUE(TextAt(screen + "SaveState").starts_with("Loaded from ")) << TextAt(screen + "SaveState");
    EXPECT_TRUE(Switch(screen + "SeeStart")->IsOn() && IsShown(screen + "GhostOffset"));
    press("Start");
    EXPECT_FALSE(TestRaceController::TestRacePayload()->SavePath.empty())
        << "its first race writes results, too";

    const std::string file = DataFolder() + "/TestRaceSettings.json";
    // A directory takes the file's name, which makes writing there fail. The file has to go first,
    // as no directory can be made over it.
    std::filesystem::remove(file);
    std::filesystem::create_directory(file);
    // The screen knows its file by now, so Save writes at once and no page needs an answer.
    press("Save");
    EXPECT_EQ(TextAt(screen + "SaveState"), "Failed saving to \"" + file + "\"");
}

TEST_F(TestRaceScreens, BatchesTakeCarsAndTracksOfATier) {
    Boot("mid");
    ASSERT_TRUE(Show("RepeatedTestRaceScreen"));
    const std::string screen = "RepeatedTestRaceScreen/";
    EXPECT_EQ(TextAt(screen + "Cars/Names"), CarDatabase::Get(0)->DisplayNameWithStars());
    // The tiers follow the single cars: with n cars, row n is tier 1 and row n + 1 is tier 2.
    List(screen + "Car/List")->Choose(CarDatabase::Count() + 1);
    EXPECT_EQ(Shown(screen + "Car/List"), "All Tier 2 Cars");
    // The names stand one to a line without a line break at the end, so there is one more name
    // than there are breaks.
    EXPECT_EQ(std::ranges::count(TextAt(screen + "Cars/Names"), '\n') + 1,
              CarDatabase::GetAllByTier(2).Count());
    const auto numTracks = static_cast<int>(TestRaceChoices::AllTracks().size());
    List(screen + "Track/List")->Choose(numTracks);
    const std::string ofTier = TextAt(screen + "Tracks/Names");
    // The track list has the same build with one more row: the tracks, a row for each tier, then
    // all tracks together.
    List(screen + "Track/List")->Choose(numTracks + TierDatabase::Count());
    EXPECT_EQ(Shown(screen + "Track/List"), "All Tracks");
    EXPECT_GT(TextAt(screen + "Tracks/Names").size(), ofTier.size());
    NodeAt(screen + "TimeScale/Field")->Find<InputField>()->SetText("8");
    EXPECT_NE(
        TextAt(screen + "SaveName").find("REPEAT_All_Tier_2_Cars_All_Tracks_RLOFFSET_OFF_FASTLINE_OFF_TS_8_"),
        std::string::npos)
        << TextAt(screen + "SaveName");

    Tap(screen + "Race");
    const auto& test = RepeatedTestRaceController::RepeatedTestRacePayload();
    ASSERT_TRUE(test);
    // A batch begins with the first car of the chosen tier.
    EXPECT_EQ(test->CarData(), CarDatabase::GetAllByTier(2)[0]);
    EXPECT_EQ(RepeatedTestRaceController::UnattendedTimeScale, 8);
    // Copied, because the next batch replaces the path.
    const std::string first = test->SavePath;
    // The file is there as soon as the batch starts and holds just the header line until results
    // come in.
    EXPECT_EQ(ReadFile(DataFolder() + "/" + first),
              std::string(RepeatedTestRaceController::kResultsHeader) + "\n");
    ASSERT_TRUE(Show("RepeatedTestRaceScreen"));
    Run(1);
    NodeAt(screen + "Race")->Find<Button>()->Press();
    EXPECT_NE(test->SavePath, first) << "each batch has a file of its own";
}

TEST_F(TestRaceScreens, TwoCarsAreSetUpInTurn) {
    Ghost drive;
    drive.CarID = CarDatabase::Get(5)->Guid;
    // The second number is the exhaust's level, which TakeUpgrades has to bring over below.
    drive.UpgradeLevels = {0, 3, 0, 0, 1, 0};
    drive.RaceDuration = 61.5f;
    drive.TransformSamples = TransformSamples(1);
    drive.TransformSamples.AddSample(0, {}, 0);
    // The recording is written before the game boots, so it is there when the screen fills its
    // lists.
    ASSERT_TRUE(GhostFiles::SerialiseToFile(drive, "Lap"));
    Boot("mid");
    ASSERT_TRUE(Show("PvGTestRaceScreen"));
    const std::string screen = "PvGTestRaceScreen/";
    // The first car is the one being set up at the start, so its upgrades are open and its
    // Configure button is hidden.
    EXPECT_TRUE(IsShown(screen + "FirstUpgrades") && !IsShown(screen + "SecondUpgrades"));
    EXPECT_FALSE(IsShown(screen + "First/Configure"));
    Tap(screen + "Second/Configure");
    EXPECT_TRUE(!IsShown(screen + "FirstUpgrades") && IsShown(screen + "SecondUpgrades"));
    const std::string before = TextAt(screen + "Second/PP");
    NodeAt(screen + "SecondUpgrades/Rows/Boost/Slider")->Find<Slider>()->SetValue(3);
    Run(0.1);
    EXPECT_NE(TextAt(screen + "Second/PP"), before);
    // Cars count from 0 in the keys, so the second one is Car1, and 3 on its slider is level 2.
    EXPECT_EQ(LocalSettings().TryGetInt("PvGTestRaceCar1UpgradeBoostLevel"), 2);

    Choose(screen + "Second/Recording/List", 1);
    // Choosing a recording also takes over the car that drove it.
    EXPECT_EQ(Shown(screen + "Second/Car/List"), CarDatabase::Get(5)->DisplayNameWithStars());
    EXPECT_EQ(TextAt(screen + "Second/Time"), "61.50s");
    Tap(screen + "Second/TakeUpgrades");
    EXPECT_EQ(LocalSettings().TryGetInt("PvGTestRaceCar1UpgradeExhaustLevel"), 3);
    EXPECT_EQ(Shown(screen + "Second/Recording/List"), "No recording") << "the car is another one now";
}

TEST_F(TestRaceScreens, ADriveFromTheHubLeadsBackThere) {
    Boot("mid");
    TrackSelect::SetTestRacePayload(CarDatabase::Get(0), "BeachCoast_Day", "Tier1_1_CliffBeach");
    // Marks the payload as coming from the hub.
    EXPECT_TRUE(TestRaceController::TestRacePayload()->FromFrontend);
}

TEST_F(TestRaceScreens, TheTestRoadChangesItsGround) {
    Boot("mid");
    ASSERT_TRUE(Show("HUDStraightRoadTestOverlay"));
    std::vector<int32_t> surfaces;
    // The handler writes to the local vector. The subscription is declared after it and so ends
    // first, which keeps the handler from writing to a vector that is gone.
    const RouterSubscription subscription = EventRouter::Global().Subscribe(
        [&](const Value& surface) { surfaces.push_back(surface.As<int32_t>()); },
        std::vector<EventCode>{GameUIEventCode::StraightRoadTest_SurfaceChanged});
    Tap("HUDStraightRoadTestOverlay/Beach");
    ASSERT_FALSE(surfaces.empty());
    // Looks at the last event, as a tap may send more than one.
    EXPECT_EQ(surfaces.back(), 13);
}

}  // namespace
}  // namespace torvex::game
