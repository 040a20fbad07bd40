/*
 * Lets a developer choose the car, upgrades, track or race event, drivers and mode of a test race,
 * and shows how the last one went. Setup fills the lists and restores saved choices; after that
 * the handlers write each change to the settings, the payload or both, and refresh the save path
 * and what else depends on it. Modes that exclude each other are kept apart by switching the other
 * toggles off. OnRaceClicked passes the payload on to start the race, and TestRaceEndScreen leads
 * out of it.
 */
#include "tools/test_races/test_race_screen.h"

#include "engine/store/data_folder.h"
#include "game/base/game.h"
#include "game/data/races/race_database.h"
#include "tools/test_races/test_race_controller.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Choices = TestRaceChoices;

// The key names the upgrade type but no car, so all cars share one saved level for each type, and
// SetupUpgrades has to check it against the car at hand.
std::string UpgradeKey(CarUpgradeType type) {
    return Format(Choices::kTestRaceUpgradesLevelKey, NameOf(type));
}
std::string AugmentKey(CarUpgradeType type, int32_t slot) {
    return Format(Choices::kTestRaceAugmentKey, NameOf(type), slot);
}

// With its name beside it.
void ShowList(const Ref<VantorDropdown>& list, bool isShown) {
    SetActive(list->GetNode()->Parent(), isShown);
}

}  // namespace

DESCRIBE(TestRaceScreen, TestRaceSetupScreen) {
    FIELDS(m_trackDropDown, m_raceEventDropDown, m_aiParamsDropDown, m_upgradeRows, m_saveNameLabel,
           m_saveFolderLabel, m_lastResult1Label, m_lastResult2Label, m_eventUnlockedLabel,
           m_oneVersusOneToggle, m_fullRaceToggle, m_matchPlayerUpgradesToggle, m_pickSplineSideToggle);
    OPERATIONS(OnRaceClicked, OnResetUpgradesClicked, OnTrackDropdownValueChanged,
               OnRaceEventDropdownValueChanged, OnAIParamsDropdownValueChanged, OnOneVersusOneToggleChanged,
               OnFullRaceToggleChanged, OnMatchPlayerUpgradesToggleChanged, OnPickSplineSideToggleChanged,
               OnUseRaceEventToggle);
}
DESCRIBE(TestRaceEndScreen, VantorScreenBase) { OPERATIONS(OnContinue); }

// ---------------------------------------------------------------- set-up

void TestRaceScreen::LoadSavedVantorPrefs() {
    TestRaceSetupScreen::LoadSavedVantorPrefs();
    m_testRacePayload->RaceOpponents = nullptr;  // each race brings its own
}

void TestRaceScreen::Setup() {
    TestRaceSetupScreen::Setup();
    // Stays hidden until OnGhostModeToggleChanged switches the ghost on.
    ShowList(m_ghostCarDropDown, false);

    m_trackNames = Choices::AllTracks();
    m_trackDropDown->SetOptions(m_trackNames);
    m_trackDropDown->ChooseQuietly(Choices::PositionOf(Choices::kTestRaceTrackNameKey, m_trackNames,
                                                       "Saved track name does not exist!"));
    // The payload gets its track directly here. OnTrackDropdownValueChanged would also write the
    // setting back and rebuild the save path. There must be at least one track, as at throws on an
    // empty list.
    Choices::SetTrack(*m_testRacePayload, m_trackNames.at(static_cast<size_t>(m_trackDropDown->Chosen())));

    // Keeps the order of RaceEventsDatabase::All, because StoreRaceEvent uses the position in this
    // list as an index into the database.
    m_raceEventNames = Map(RaceEventsDatabase::All(), [](const auto& race) { return race->Name; });
    m_raceEventDropDown->SetOptions(m_raceEventNames);
    ShowList(m_raceEventDropDown, false);
    SetActive(m_eventUnlockedLabel, false);

    m_aiParamsNames = Map(Game::AllAICarParams(), [](const auto& params) { return params.Name(); });
    m_aiParamsDropDown->SetOptions(m_aiParamsNames);
    m_aiParamsDropDown->ChooseQuietly(Choices::PositionOf(kTestRaceAIParamsNameKey, m_aiParamsNames,
                                                          "Saved AICarParams name does not exist!"));
    StoreAIParams(m_aiParamsDropDown->Chosen());

    // Only the setting is written here. RestoreAugments takes the level from the payload's levels,
    // which SetupUpgrades handed to the rows, and it has to run before the updates so that they
    // see the augments that fit the new level.
    m_upgradeRows->onLevelChanged = [this](CarUpgradeType type, int32_t level) {
        Choices::Settings().SetInt(UpgradeKey(type), level);
        RestoreAugments(type);
        UpdateDifficulty();
        UpdateSavePath();
        UpdateCarPP();
        UpdateEventUnlockedText();
    };
    m_upgradeRows->onAugmentChanged = [this](CarUpgradeType type, int32_t slot, int32_t choice) {
        Choices::Settings().SetInt(AugmentKey(type, slot), choice);
        UpdateDifficulty();
        UpdateSavePath();
    };
    SetupUpgrades();
}

void TestRaceScreen::SetupUpgrades() {
    const Shared<CarData>& car = m_testRacePayload->CarData();
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes) {
        const auto level = Choices::SavedLevel(UpgradeKey(type), *car,
                                               "Saved " + NameOf(type) + " upgrade level is out of range!");
        // A saved level that can't be used becomes 0. The level goes in before the augments, since
        // RestoreAugments asks how many slots it unlocks.
        m_testRacePayload->CarDebugUpgradeLevels.SetUpgradeLevel(type, level.value_or(0));
        RestoreAugments(type);
    }
    m_upgradeRows->Edit(car, m_testRacePayload->CarDebugUpgradeLevels);
}

// A slot that closes loses its augment.
void TestRaceScreen::RestoreAugments(CarUpgradeType type) {
    const CarData& car = *m_testRacePayload->CarData();
    CarDebugUpgradeLevels& levels = m_testRacePayload->CarDebugUpgradeLevels;
    const Choices::Augments augments = Choices::CollectAugments(car, type);
    // With 3 slots and 1 unlocked, slot 0 looks up its saved augment among those of the car, while
    // slots 1 and 2 look theirs up in an empty list and so end up without one.
    const int32_t unlocked = Choices::UnlockedSlots(car, type, levels.GetUpgradeLevel(type));
    for (int32_t slot = 0; slot < levels.GetAugmentSlotAmount(type); ++slot)
        levels.SetAugmentLevel(
            type, slot,
            Choices::SavedAugment(AugmentKey(type, slot), slot < unlocked ? augments : Choices::Augments()));
}

// An empty name lets each driver have his usual set.
void TestRaceScreen::StoreAIParams(int index) {
    // The index must come from the list of m_aiParamsNames. As the default set is stored as an
    // empty name, the save path doesn't mention it either.
    const std::string& name = m_aiParamsNames.at(static_cast<size_t>(index));
    m_testRacePayload->AIParamsName = name == Game::DefaultAICarParams()->Name() ? "" : name;
}

void TestRaceScreen::StoreRaceEvent(int index) {
    TestRacePayload& test = *m_testRacePayload;
    // The earlier track, driver set and ghost car go before the index is checked, so they don't
    // linger when no race has that index.
    Choices::SetTrack(test, "");
    test.AIParamsName.clear();
    test.SetGhostCarData(nullptr);
    const auto races = RaceEventsDatabase::All();
    if (index < 0 || index >= std::ssize(races)) return;
    Choices::SetRaceEvent(test, races[static_cast<size_t>(index)]);
}

// ---------------------------------------------------------------- what follows from the choices

void TestRaceScreen::UpdateSavePath() {
    // Goes first, as the label below reads SavePath from the payload.
    TestRaceSetupScreen::UpdateSavePath();
    SetText(m_saveNameLabel, "CSV save name: " + m_testRacePayload->SavePath);
    SetText(m_saveFolderLabel, "CSV save folder: " + DataFolder());
}

void TestRaceScreen::UpdateEventUnlockedText() {
    if (m_testRacePayload->RaceEventData)
        SetText(m_eventUnlockedLabel, Choices::UnlockedText(*m_testRacePayload));
}

void TestRaceScreen::ShowLastResults() {
    const TestRacePayload& test = *m_testRacePayload;
    const std::string layout = test.TrackPrefab.empty() ? "" : " " + test.LastTrackPrefab();
    // A time of 0.00s means that the speed was never reached: a car that tops out at 80 mph shows
    // 0-100 in 0.00s.
    TestRaceSetupScreen::ShowLastResults(
        {m_lastResult1Label, m_lastResult2Label},
        {Format("{0}, {1}, {2}{3}", test.LastCarName(), test.LastCarUpgrades(), test.LastTrackName(), layout),
         Format("time {0:F2}s, 0-60 in {1:F2}s, 0-100 in {2:F2}s, top speed {3:F2}MPH", test.LastTime,
                test.LastTimeToSixty, test.LastTimeToHundred, test.LastTopSpeed)});
}

// ---------------------------------------------------------------- lists

void TestRaceScreen::OnPlayerCarChanged() {
    // Another car can have other levels and slots, so the saved choices are fitted to it again.
    SetupUpgrades();
    UpdateEventUnlockedText();
}

void TestRaceScreen::OnTrackDropdownValueChanged(int32_t index) {
    const std::string& track = m_trackNames.at(static_cast<size_t>(index));
    Choices::Settings().SetString(Choices::kTestRaceTrackNameKey, track);
    Choices::SetTrack(*m_testRacePayload, track);
    UpdateDifficulty();
    UpdateSavePath();
}

void TestRaceScreen::OnAIParamsDropdownValueChanged(int32_t index) {
    Choices::Settings().SetString(kTestRaceAIParamsNameKey, m_aiParamsNames.at(static_cast<size_t>(index)));
    StoreAIParams(index);
    UpdateSavePath();
}

// A race that lends a car leaves no choice of another.
void TestRaceScreen::OnRaceEventDropdownValueChanged(int32_t index) {
    Choices::Settings().SetInt(kTestRaceRaceEventIndexKey, index);
    StoreRaceEvent(index);
    // Must follow StoreRaceEvent, because LentCar finds the race in the payload.
    const Shared<CarData> lent = Choices::LentCar(*m_testRacePayload);
    if (lent) m_carDropDown->Choose(CarDatabase::GetIndexByGUID(lent->Guid));
    // The list opens again with the next race that lends no car, or when OnUseRaceEventToggle
    // returns to plain tracks.
    SetInteractable(m_carDropDown, !lent);
    UpdateDifficulty();
    UpdateSavePath();
    UpdateEventUnlockedText();
}

// ---------------------------------------------------------------- switches

void TestRaceScreen::OnOneVersusOneToggleChanged(bool isOn) {
    m_testRacePayload->OneVersusOne = isOn;
    // Only switching on turns the other mode off. So the two handlers can't call each other in
    // circles, and both modes may be off at once.
    if (isOn) m_fullRaceToggle->SetOn(false);
    OnFastestRacingLineToggleChanged(m_fastestRacingLineToggle->IsOn());  // the player's rival may take it
    UpdateSavePath();
}

void TestRaceScreen::OnFullRaceToggleChanged(bool isOn) {
    m_testRacePayload->FullRace = isOn;
    if (isOn) m_oneVersusOneToggle->SetOn(false);
    UpdateSavePath();
}

void TestRaceScreen::OnFastestRacingLineToggleChanged(bool isOn) {
    TestRaceSetupScreen::OnFastestRacingLineToggleChanged(isOn);
    // What counts is the setting that the base class has left in the payload, not isOn.
    if (m_testRacePayload->UseFastestRacingLine) m_pickSplineSideToggle->SetOn(false);
}

void TestRaceScreen::OnGhostModeToggleChanged(bool isOn) {
    // The other modes go off before the ghost comes on. UpdateStatsSavePath looks at a full race
    // and one versus one first, so if either were still set, the file name would leave out the
    // ghost.
    if (isOn)
        for (const Ref<Toggle>& other : {m_fullRaceToggle, m_oneVersusOneToggle, m_pickSplineSideToggle})
            other->SetOn(false);
    TestRaceSetupScreen::OnGhostModeToggleChanged(isOn);
    ShowList(m_ghostCarDropDown, isOn);
}

void TestRaceScreen::OnMatchPlayerUpgradesToggleChanged(bool isOn) {
    m_testRacePayload->MatchPlayerUpgrades = isOn;
    UpdateSavePath();
}

void TestRaceScreen::OnPickSplineSideToggleChanged(bool isOn) {
    // The racing line goes off before PickSplineSide is set, because
    // OnFastestRacingLineToggleChanged switches this toggle off for as long as that line is in
    // use.
    if (isOn) m_fastestRacingLineToggle->SetOn(false);
    m_testRacePayload->PickSplineSide = isOn;
    UpdateSavePath();
}

// One of the game's races brings its own drivers.
void TestRaceScreen::OnUseRaceEventToggle(bool isOn) {
    for (const Ref<Toggle>& mode :
         {m_fullRaceToggle, m_oneVersusOneToggle, m_ghostModeToggle, m_pickSplineSideToggle,
          m_fastestRacingLineToggle, m_matchPlayerUpgradesToggle}) {
        // Happens in both directions, so no mode carries over between race events and plain
        // tracks. Only the lock depends on isOn.
        mode->SetOn(false);
        mode->SetInteractable(!isOn);
    }
    ShowList(m_raceEventDropDown, isOn);
    SetActive(m_eventUnlockedLabel, isOn);
    ShowList(m_trackDropDown, !isOn);
    m_aiParamsDropDown->SetInteractable(!isOn);
    if (isOn) {
        // The saved race is restored only the first time; from then on the list itself remembers
        // the choice.
        if (!std::exchange(m_setInitialRaceEventDropDownIndex, true)) RestoreRaceEvent();
        // Called by hand, since the payload must take the race even when the choice in the list
        // hasn't changed.
        OnRaceEventDropdownValueChanged(m_raceEventDropDown->Chosen());
        return;
    }
    // StoreRaceEvent has replaced the track and the driver set. Their lists were only hidden or
    // locked meanwhile, so the earlier choices are read back from them.
    Choices::SetTrack(*m_testRacePayload, m_trackNames.at(static_cast<size_t>(m_trackDropDown->Chosen())));
    m_testRacePayload->FullRace = m_fullRaceToggle->IsOn();
    StoreAIParams(m_aiParamsDropDown->Chosen());
    // A race that lent its car may have left the list locked.
    m_carDropDown->SetInteractable(true);
    UpdateDifficulty();
    UpdateSavePath();
}

void TestRaceScreen::RestoreRaceEvent() {
    const int32_t saved = Choices::Settings().GetInt(kTestRaceRaceEventIndexKey);
    // The setting holds a position, which may not fit the races there are now. With 40 races 0 to
    // 39 are kept; 40 or -1 is logged and deleted, and the first race is chosen.
    // OnUseRaceEventToggle then has that position saved.
    const bool isThere = saved >= 0 && saved < std::ssize(m_raceEventNames);
    if (!isThere) {
        Debug::LogError("Saved race event name does not exist!");
        Choices::Settings().Delete(kTestRaceRaceEventIndexKey);
    }
    m_raceEventDropDown->ChooseQuietly(isThere ? saved : 0);
}

// ---------------------------------------------------------------- buttons

void TestRaceScreen::OnResetUpgradesClicked() { m_upgradeRows->Reset(); }

void TestRaceScreen::OnRaceClicked() { Choices::StartRace(m_testRacePayload, ScreenName()); }

void TestRaceEndScreen::OnContinue() {
    // Without a race controller the button does nothing. Otherwise the controller decides where to
    // go; a TestRaceController does so in Leave.
    if (RaceController::Exists()) RaceController::Get()->PerformRaceExitSceneChange();
}

namespace {

const ScreenSample kEndSample({.name = ScreenNames::TestRaceEndScreen, .stage = ScreenSample::Stage::Race});

}  // namespace

}  // namespace torvex::game
