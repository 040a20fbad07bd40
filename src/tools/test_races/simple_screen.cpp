/*
 * Puts a test race together from panels, then starts it, saves it or loads another. The panels are
 * given the payload that the base class holds, and what they change comes back as routed events,
 * to which the screen answers by refreshing figures or by locking and turning switches. Its switch
 * handlers build on those of the base class: they store the choice and show or hide what depends
 * on it. A loaded payload goes through SetupFor, which replaces the old one and sets all four
 * panels up again.
 */
#include "tools/test_races/simple_screen.h"

#include "engine/app/time_utils.h"
#include "engine/object/node_path.h"
#include "game/base/game.h"
#include "game/cars/ai_car_params.h"
#include "tools/test_races/car_select_popup.h"
#include "tools/test_races/test_race_settings.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

using Choices = TestRaceChoices;

DESCRIBE(TestRaceSimpleScreen, TestRaceSetupScreen) {
    FIELDS(m_ghostCar, m_testRaceUpgradesPanel, m_testRaceTrackPanel, m_testRaceOpponentPanel,
           m_testRaceCustomizationPanel, m_lastResult1Label, m_lastResult2Label, m_lastResult3Label,
           m_lastResult4Label, m_saveStateText, m_ghostModeUseSameUpgradesToggle, m_ghostCarUpgradesLabel);
    OPERATIONS(OnRaceClicked, OnPlayerCarSelectorPressed, OnOpponentCarSelectorPressed, OnSavePressed,
               OnSaveAsPressed, OnLoadPressed, OnGhostUseSameUpgradesToggleChanged);
}

void TestRaceSimpleScreen::OnWillTransitionIn() {
    TestRaceSetupScreen::OnWillTransitionIn();
    using Code = TestRaceUIEventCode;
    SubscribeTo(Code::CarUpgradeLevelChanged, &TestRaceSimpleScreen::OnCarUpgradeLevelChanged);
    SubscribeTo(Code::CarUpgradeAugmentChanged, &TestRaceSimpleScreen::OnCarUpgradeAugmentChanged);
    SubscribeTo(Code::TrackChanged, &TestRaceSimpleScreen::OnTrackChanged);
    SubscribeTo(Code::RaceEventChanged, [this] { OnRaceEventChanged(); });
    SubscribeTo(Code::EventModeChanged, [this](const Value& isOn) { OnEventModeChanged(isOn.As<bool>()); });
    SubscribeTo(Code::SmashEventToggled, [this](const Value& isOn) { OnSmashEventToggle(isOn.As<bool>()); });
    // A chosen side of the track and the fastest line exclude each other. SetOn is used rather
    // than the quiet way, so that the switch's handler clears the payload and the stored choice as
    // well.
    SubscribeTo(Code::PickSplineSideToggled, [this](const Value& isOn) {
        if (isOn.As<bool>()) m_fastestRacingLineToggle->SetOn(false);
    });
}

// ---------------------------------------------------------------- set-up

void TestRaceSimpleScreen::LoadSavedVantorPrefs() {
    TestRaceSetupScreen::LoadSavedVantorPrefs();
    TestRacePayload& test = *m_testRacePayload;
    // Not a stored choice: this screen sets up full races, and the controller picks the race event
    // by this flag when nothing more special is asked for.
    test.FullRace = true;
    // The display follows the driver, as it does when the switch is turned by hand.
    test.PlayerControlled = test.ShowHUD = Choices::IsOn(kTestRacePlayerControlledNameKey);
    test.UseFastestRacingLine = Choices::IsOn(kTestRaceUseFastestRacingLineKey);
    test.GhostMode = Choices::IsOn(kTestRaceGhostModeKey);
    test.GhostModeMatchUpgrades = Choices::IsOn(kTestRaceGhostModeMatchUpgradesKey, true);

    TestRaceUpgradesPanel::LoadVantorPrefs(m_testRacePayload);
    TestRaceOpponentPanel::LoadVantorPrefs(m_testRacePayload);
    m_testRaceTrackPanel->LoadVantorPrefs(m_testRacePayload);  // the opponents of a race come before others
}

void TestRaceSimpleScreen::Setup() {
    // Has to come first: it gives a payload without cars the first car of the database, which the
    // panels below then find there.
    TestRaceSetupScreen::Setup();
    const TestRacePayload& test = *m_testRacePayload;
    ShowGhostSettings();
    m_testRaceOpponentPanel->Setup(m_testRacePayload);
    m_testRaceUpgradesPanel->Setup(m_testRacePayload);
    m_testRaceTrackPanel->Setup(m_testRacePayload);

    // The payload has no say in this one, so each set-up turns it on. SetupFor works out the
    // difficulty after Setup, and so already counts it.
    m_ignoreDifficultyOverridesToggle->SetOnQuietly(true);
    m_ghostModeUseSameUpgradesToggle->SetOnQuietly(test.GhostModeMatchUpgrades);
    // A race event rules out ghost mode and the forced racing line; OnEventModeChanged locks the
    // same two switches when the mode changes later.
    m_ghostModeToggle->SetInteractable(!test.RaceEventData);
    m_fastestRacingLineToggle->SetInteractable(!test.RaceEventData);
    m_carDropDown->SetInteractable(!Choices::LentCar(test));
    // Hiding the switch leaves its value in the payload as it was.
    SetActive(m_simulateStartlineGhostOffsetToggle, test.SeeRaceStartCameras);

    m_testRaceCustomizationPanel->Setup([this](const auto& look) { OnCarVariantSet(look); });
    m_testRaceCustomizationPanel->RefreshData(test.CarData(), test.CarVariant);
    // The empty path also forgets the last file, so that Save asks for a new one. After a load,
    // OnLoadPressed puts the path back.
    ShowSaveState(SaveState::None, "");
}

void TestRaceSimpleScreen::ShowGhostSettings() {
    const TestRacePayload& test = *m_testRacePayload;
    SetActive(m_ghostCar, test.GhostMode);
    SetActive(m_ghostModeUseSameUpgradesToggle, test.GhostMode);
    // With ghost mode on and equal upgrades on, the car and the switch show but this link doesn't;
    // it appears when equal upgrades go off.
    SetActive(m_ghostCarUpgradesLabel, test.GhostMode && !test.GhostModeMatchUpgrades);
}

// ---------------------------------------------------------------- cars

// The panels follow first: a car with fewer levels has others.
void TestRaceSimpleScreen::OnPlayerCarChanged() {
    const Shared<CarData>& car = m_testRacePayload->CarData();
    // A look belongs to one car and can't stay on another. With none in the payload and no car
    // lent by a race, the controller takes the default look of the new car.
    m_testRacePayload->CarVariant = nullptr;
    m_testRaceCustomizationPanel->RefreshData(car, nullptr);
    EventRouter::Route(TestRaceUIEventCode::CarChanged, car);
}

// The answer goes through the list, so a car picked in the popup takes the same way as one picked
// in the list: its handler stores it and updates the rest. The list is checked because it may be
// gone when the popup answers.
void TestRaceSimpleScreen::OpenCarPicker(const Shared<CarData>& chosen, const Ref<VantorDropdown>& list) {
    Navigation::OpenPopup(PopupNames::TestRaceCarSelectPopup,
                          Make<TestRaceCarSelectPopupData>(chosen, [list](const Shared<CarData>& car) {
                              if (list) list->Choose(CarDatabase::GetIndexByGUID(car->Guid));
                          }));
}
void TestRaceSimpleScreen::OnPlayerCarSelectorPressed() {
    // The button follows the lock of the list beside it, so a lent car can't be swapped through
    // the popup either.
    if (m_carDropDown->CanBePressed()) OpenCarPicker(m_testRacePayload->CarData(), m_carDropDown);
}
void TestRaceSimpleScreen::OnOpponentCarSelectorPressed() {
    OpenCarPicker(m_testRacePayload->GhostCarData(), m_ghostCarDropDown);
}

void TestRaceSimpleScreen::OnCarVariantSet(const Shared<CarVariant>& look) {
    m_testRacePayload->CarVariant = look;
    m_testRaceCustomizationPanel->RefreshData(m_testRacePayload->CarData(), look);
}

// ---------------------------------------------------------------- what the panels tell

void TestRaceSimpleScreen::OnCarUpgradeLevelChanged() {
    UpdateDifficulty();
    UpdateCarPP();
    UpdateSavePath();
}
// The PP label is left alone here, unlike after a change of level.
void TestRaceSimpleScreen::OnCarUpgradeAugmentChanged() {
    UpdateDifficulty();
    UpdateSavePath();
}

// A race that lends a car leaves no choice of another.
void TestRaceSimpleScreen::OnRaceEventChanged() {
    TestRacePayload& test = *m_testRacePayload;
    const Shared<CarData> lent = Choices::LentCar(test);
    if (lent) {
        // Choosing runs the list's handler, which clears CarVariant through OnPlayerCarChanged.
        // The look of the race therefore has to be loaded after it, or it would be lost.
        m_carDropDown->Choose(CarDatabase::GetIndexByGUID(lent->Guid));
        test.CarVariant = CarVariant::Load(test.RaceEventData->PlayerCarVariant);
    }
    m_carDropDown->SetInteractable(!lent);
    m_testRaceCustomizationPanel->RefreshData(test.CarData(), test.CarVariant);
    // Needed even when no car is lent, since the list's handler hasn't run then and the race
    // itself has changed.
    UpdateDifficulty();
}

void TestRaceSimpleScreen::OnEventModeChanged(bool isRaceEvent) {
    // Both go off whichever way the mode changes. They are turned off with their handlers running,
    // so the payload and the stored choices follow.
    for (const Ref<Toggle>& mode : {m_ghostModeToggle, m_fastestRacingLineToggle}) {
        mode->SetOn(false);
        mode->SetInteractable(!isRaceEvent);
    }
    // When a race event begins, the list is left to OnRaceEventChanged, which knows whether a car
    // is lent.
    if (!isRaceEvent) m_carDropDown->SetInteractable(true);
}

void TestRaceSimpleScreen::OnSmashEventToggle(bool isOn) {
    // Turning it off brings back neither the opponents nor the former driver.
    if (!isOn) return;
    m_testRaceOpponentPanel->ClearOpponents();
    // Through its handler this also ends ghost mode.
    m_playerControlledToggle->SetOn(true);
}

// ---------------------------------------------------------------- switches

void TestRaceSimpleScreen::OnPlayerControlledToggleChanged(bool isOn) {
    if (!m_setup) return;
    Choices::SetOn(kTestRacePlayerControlledNameKey, isOn);
    // The base class calls OnFastestRacingLineToggleChanged, which is virtual, so the override
    // below runs too and stores what became of the racing line.
    TestRaceSetupScreen::OnPlayerControlledToggleChanged(isOn);
}

void TestRaceSimpleScreen::OnFastestRacingLineToggleChanged(bool isOn) {
    if (!m_setup) return;
    TestRaceSetupScreen::OnFastestRacingLineToggleChanged(isOn);
    // Read back from the payload because the base class may refuse the wish. If the player drives
    // alone and the switch goes on, isOn is true but false is stored and routed.
    const bool isUsed = m_testRacePayload->UseFastestRacingLine;
    Choices::SetOn(kTestRaceUseFastestRacingLineKey, isUsed);
    EventRouter::Route(TestRaceUIEventCode::FastestRacingLineToggled, isUsed);
}

void TestRaceSimpleScreen::OnGhostModeToggleChanged(bool isOn) {
    if (!m_setup) return;
    TestRaceSetupScreen::OnGhostModeToggleChanged(isOn);
    Choices::SetOn(kTestRaceGhostModeKey, isOn);
    // Reads GhostMode from the payload, so it must follow the base class, which writes it there.
    ShowGhostSettings();
}

void TestRaceSimpleScreen::OnGhostUseSameUpgradesToggleChanged(bool isOn) {
    if (!m_setup) return;
    m_testRacePayload->GhostModeMatchUpgrades = isOn;
    Choices::SetOn(kTestRaceGhostModeMatchUpgradesKey, isOn);
    ShowGhostSettings();
}

void TestRaceSimpleScreen::OnSeeStartCamerasToggleChanged(bool isOn) {
    if (!m_setup) return;
    TestRaceSetupScreen::OnSeeStartCamerasToggleChanged(isOn);
    SetActive(m_simulateStartlineGhostOffsetToggle, isOn);
}

// ---------------------------------------------------------------- what it shows

void TestRaceSimpleScreen::ShowLastResults() {
    const TestRacePayload& test = *m_testRacePayload;
    // A track without a layout shows just its name; with one, the line reads "name - layout".
    const std::string layout = test.LastTrackPrefab().empty() ? "" : " - " + test.LastTrackPrefab();
    // The class name is needed: the override without parameters hides the base class's version
    // that takes labels and lines. Four lines go with four labels, and figures are cut to two
    // decimals, so 12.346 s shows as 12.35.
    TestRaceSetupScreen::ShowLastResults(
        {m_lastResult1Label, m_lastResult2Label, m_lastResult3Label, m_lastResult4Label},
        {test.LastCarName() + " - " + test.LastCarUpgrades(), test.LastTrackName() + layout,
         Format("time {0:F2}s, top speed {1:F2}MPH", test.LastTime, test.LastTopSpeed),
         Format("0-60 in {0:F2}s, 0-100 in {1:F2}s", test.LastTimeToSixty, test.LastTimeToHundred)});
}

// ---------------------------------------------------------------- the race, and files

void TestRaceSimpleScreen::OnRaceClicked() {
    TestRacePayload& test = *m_testRacePayload;
    // The special driver settings are for ItalyTown chosen as a plain track, not as part of a race
    // event. The name is written on each start, so one left from an earlier race is cleared when
    // the track changes.
    const bool isItaly = !test.RaceEventData && test.TrackName == "ItalyTown";
    test.AIParamsName = isItaly ? Game::DefaultItalyAICarParams()->Name() : "";
    Choices::StartRace(m_testRacePayload, ScreenName());
}

void TestRaceSimpleScreen::OnSavePressed() {
    // Without a known file, saving has to ask for one. A failed save keeps its path, so pressing
    // again tries the same file.
    if (m_lastSavePath.empty()) return OnSaveAsPressed();
    const bool isSaved = TestRaceDataLoader::TrySaveData(m_testRacePayload, m_lastSavePath);
    ShowSaveState(isSaved ? SaveState::Saved : SaveState::SaveFailed, m_lastSavePath);
}

void TestRaceSimpleScreen::OnSaveAsPressed() {
    // The answer may come after the screen has gone, hence the reference that is checked first. An
    // empty path changes neither the text nor the remembered file.
    TestRaceDataLoader::TrySaveAsData(
        m_testRacePayload, [screen = Ref(this)](bool isSaved, const std::string& path) {
            if (screen && !path.empty())
                screen->ShowSaveState(isSaved ? SaveState::Saved : SaveState::SaveFailed, path);
        });
}

void TestRaceSimpleScreen::OnLoadPressed() {
    TestRaceDataLoader::TryLoadData(
        [screen = Ref(this)](const Shared<TestRacePayload>& payload, const std::string& path) {
            if (!screen || path.empty()) return;
            // If loading fails, the payload in use stays and just the message changes.
            if (payload) {
                // SetupFor refreshes the difficulty but not the PP figure or the save path, so
                // both follow here. It also resets the save state to None, which is why the real
                // state is shown at the very end.
                screen->SetupFor(payload);
                screen->UpdateCarPP();
                screen->UpdateSavePath();
            }
            screen->ShowSaveState(payload ? SaveState::Loaded : SaveState::LoadFailed, path);
        });
}

void TestRaceSimpleScreen::ShowSaveState(SaveState state, const std::string& path) {
    // OnSavePressed passes m_lastSavePath itself, and assigning a string to itself leaves it
    // whole. The path is kept in every state, and None comes with an empty one.
    m_lastSavePath = path;
    const std::string file = "\"" + path + "\"";
    switch (state) {
        case SaveState::None: return SetText(m_saveStateText, "Unsaved");
        case SaveState::Loaded: return SetText(m_saveStateText, "Loaded from " + file);
        case SaveState::LoadFailed: return SetText(m_saveStateText, "Failed loading from " + file);
        case SaveState::SaveFailed: return SetText(m_saveStateText, "Failed saving to " + file);
        case SaveState::Saved:
            // The time tells one save from the next when both go to the same file.
            return SetText(m_saveStateText,
                           Format("Saved to {0}, at {1:h:mm:ss tt}", file, TimeUtils::Now()));
    }
}

namespace {

// On the race of a boss, with those who drive in it.
const ScreenSample kOpponentsSample(
    {.name = ScreenNames::TestRaceSimpleScreen, .variant = "opponents", .then = [] {
         const Ref<Node> screen = ScreenManager::Get()->CurrentScreen()->GetNode();
         ResolvePath(*screen, "UseRaceEvent")->Find<Toggle>()->SetOn(true);
         ResolvePath(*screen, "Field")->Find<Button>()->Press();
     }});

}  // namespace

}  // namespace torvex::game
