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

DESCRIBE(TestRaceScreen, TestRaceToolScreen) {
    FIELDS(m_carDropDown, m_ghostCarDropDown, m_trackDropDown, m_raceEventDropDown, m_aiParamsDropDown,
           m_upgradeRows, m_saveNameLabel, m_saveFolderLabel, m_lastResult1Label, m_lastResult2Label,
           m_carPPLabel, m_eventUnlockedLabel, m_raceDifficultyNA, m_raceDifficultyImage);
    FIELDS(m_playerControlledToggle, m_oneVersusOneToggle, m_fullRaceToggle, m_fastestRacingLineToggle,
           m_ghostModeToggle, m_matchPlayerUpgradesToggle, m_pickSplineSideToggle,
           m_usePlayerSuperBoostToggle, m_seeRaceFinishToggle, m_seeStartCamerasToggle,
           m_simulateStartlineGhostOffsetToggle, m_ignoreDifficultyOverridesToggle);
    OPERATIONS(OnRaceClicked, OnResetUpgradesClicked, OnPlayerCarDropdownValueChanged,
               OnGhostCarDropdownValueChanged, OnTrackDropdownValueChanged, OnRaceEventDropdownValueChanged,
               OnAIParamsDropdownValueChanged);
    OPERATIONS(OnPlayerControlledToggleChanged, OnOneVersusOneToggleChanged, OnFullRaceToggleChanged,
               OnFastestRacingLineToggleChanged, OnGhostModeToggleChanged, OnMatchPlayerUpgradesToggleChanged,
               OnPickSplineSideToggleChanged, OnUseRaceEventToggle, OnUsePlayerSuperBoostModeToggle,
               OnSeeRaceFinishToggleChanged, OnSeeStartCamerasToggleChanged,
               OnSimulateStartlineGhostOffsetToggleChanged, OnIgnoreDifficultyOverridesToggleChanged);
}
DESCRIBE(TestRaceEndScreen, VantorScreenBase) { OPERATIONS(OnContinue); }

void TestRaceScreen::RefreshContent(const Value& payload) {
    TestRaceToolScreen::RefreshContent(payload);
    if (!m_setup) Setup();
    UpdateCarPP();
    UpdateSavePath();
    ShowLastResults();
    Clock::SetScale(1);
}

// ---------------------------------------------------------------- set-up

void TestRaceScreen::Setup() {
    m_testRacePayload = Make<TestRacePayload>();
    const std::vector<std::string> cars = CarDatabase::DisplayNames(true);
    for (const auto& [list, key] : {std::pair(m_carDropDown, Choices::kTestRaceCarGUIDKey),
                                    std::pair(m_ghostCarDropDown, Choices::kTestRaceGhostCarGUIDKey)}) {
        list->SetOptions(cars);
        list->ChooseQuietly(Choices::PositionOfCar(key, "Saved car GUID does not exist!"));
    }
    m_testRacePayload->SetCarData(CarDatabase::Get(m_carDropDown->Chosen()));
    m_testRacePayload->SetGhostCarData(CarDatabase::Get(m_ghostCarDropDown->Chosen()));
    ShowList(m_ghostCarDropDown, false);

    m_trackNames = Choices::AllTracks();
    m_trackDropDown->SetOptions(m_trackNames);
    m_trackDropDown->ChooseQuietly(Choices::PositionOf(Choices::kTestRaceTrackNameKey, m_trackNames,
                                                       "Saved track name does not exist!"));
    Choices::SetTrack(*m_testRacePayload, m_trackNames.at(static_cast<size_t>(m_trackDropDown->Chosen())));

    m_raceEventNames = Map(RaceEventsDatabase::All(), [](const auto& race) { return race->Name; });
    m_raceEventDropDown->SetOptions(m_raceEventNames);
    ShowList(m_raceEventDropDown, false);
    SetActive(m_eventUnlockedLabel, false);

    m_aiParamsNames = Map(Game::AllAICarParams(), [](const auto& params) { return params.Name(); });
    m_aiParamsDropDown->SetOptions(m_aiParamsNames);
    m_aiParamsDropDown->ChooseQuietly(Choices::PositionOf(kTestRaceAIParamsNameKey, m_aiParamsNames,
                                                          "Saved AICarParams name does not exist!"));
    StoreAIParams(m_aiParamsDropDown->Chosen());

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

    for (const auto& [toggle, key] :
         {std::pair(m_seeRaceFinishToggle, Choices::kTestRaceSeeRaceFinishNameKey),
          std::pair(m_seeStartCamerasToggle, Choices::kTestRaceSeeStartCamerasNameKey),
          std::pair(m_simulateStartlineGhostOffsetToggle,
                    Choices::kTestRaceSimulateStartlineGhostOffsetNameKey)})
        toggle->SetOn(Choices::IsOn(key));
    UpdateDifficulty();
    m_setup = true;
}

void TestRaceScreen::SetupUpgrades() {
    const Shared<CarData>& car = m_testRacePayload->CarData();
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes) {
        const auto level = Choices::SavedLevel(UpgradeKey(type), *car,
                                               "Saved " + NameOf(type) + " upgrade level is out of range!");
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
    const int32_t unlocked = Choices::UnlockedSlots(car, type, levels.GetUpgradeLevel(type));
    for (int32_t slot = 0; slot < levels.GetAugmentSlotAmount(type); ++slot)
        levels.SetAugmentLevel(
            type, slot,
            Choices::SavedAugment(AugmentKey(type, slot), slot < unlocked ? augments : Choices::Augments()));
}

// An empty name lets each driver have his usual set.
void TestRaceScreen::StoreAIParams(int index) {
    const std::string& name = m_aiParamsNames.at(static_cast<size_t>(index));
    m_testRacePayload->AIParamsName = name == Game::DefaultAICarParams()->Name() ? "" : name;
}

void TestRaceScreen::StoreRaceEvent(int index) {
    TestRacePayload& test = *m_testRacePayload;
    Choices::SetTrack(test, "");
    test.AIParamsName.clear();
    test.SetGhostCarData(nullptr);
    const auto races = RaceEventsDatabase::All();
    if (index < 0 || index >= std::ssize(races)) return;
    Choices::SetRaceEvent(test, races[static_cast<size_t>(index)]);
}

// ---------------------------------------------------------------- what follows from the choices

void TestRaceScreen::UpdateDifficulty() {
    Choices::ShowDifficulty(*m_testRacePayload, m_ignoreDifficultyOverridesToggle, m_raceDifficultyImage,
                            m_raceDifficultyNA);
}

void TestRaceScreen::UpdateSavePath() {
    m_testRacePayload->UpdateStatsSavePath();
    SetText(m_saveNameLabel, "CSV save name: " + m_testRacePayload->SavePath);
    SetText(m_saveFolderLabel, "CSV save folder: " + DataFolder());
}

void TestRaceScreen::UpdateCarPP() {
    SetText(m_carPPLabel, Format("PP: {0}", Choices::CarPP(*m_testRacePayload)));
}

void TestRaceScreen::UpdateEventUnlockedText() {
    if (m_testRacePayload->RaceEventData)
        SetText(m_eventUnlockedLabel, Choices::UnlockedText(*m_testRacePayload));
}

void TestRaceScreen::ShowLastResults() {
    const TestRacePayload& test = *m_testRacePayload;
    if (test.LastCarName().empty()) {
        for (const Ref<Label>& label : {m_lastResult1Label, m_lastResult2Label})
            SetText(label, "Last result: N/A");
        return;
    }
    const std::string layout = test.TrackPrefab.empty() ? "" : " " + test.LastTrackPrefab();
    SetText(m_lastResult1Label, Format("Last result: {0}, {1}, {2}{3}", test.LastCarName(),
                                       test.LastCarUpgrades(), test.LastTrackName(), layout));
    SetText(m_lastResult2Label,
            Format("Last result: time {0:F2}s, 0-60 in {1:F2}s, 0-100 in {2:F2}s, top speed {3:F2}MPH",
                   test.LastTime, test.LastTimeToSixty, test.LastTimeToHundred, test.LastTopSpeed));
}

// ---------------------------------------------------------------- lists

void TestRaceScreen::OnPlayerCarDropdownValueChanged(int32_t index) {
    const Shared<CarData> car = CarDatabase::Get(index);
    Choices::Settings().SetString(Choices::kTestRaceCarGUIDKey, car->Guid.ToString());
    m_testRacePayload->SetCarData(car);
    SetupUpgrades();
    UpdateDifficulty();
    UpdateSavePath();
    UpdateCarPP();
    UpdateEventUnlockedText();
}

void TestRaceScreen::OnGhostCarDropdownValueChanged(int32_t index) {
    const Shared<CarData> car = CarDatabase::Get(index);
    Choices::Settings().SetString(Choices::kTestRaceGhostCarGUIDKey, car->Guid.ToString());
    m_testRacePayload->SetGhostCarData(car);
    UpdateSavePath();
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
    const Shared<CarData> lent = Choices::LentCar(*m_testRacePayload);
    if (lent) m_carDropDown->Choose(CarDatabase::GetIndexByGUID(lent->Guid));
    SetInteractable(m_carDropDown, !lent);
    UpdateDifficulty();
    UpdateSavePath();
    UpdateEventUnlockedText();
}

// ---------------------------------------------------------------- switches

void TestRaceScreen::OnPlayerControlledToggleChanged(bool isOn) {
    m_testRacePayload->PlayerControlled = m_testRacePayload->ShowHUD = isOn;
    if (isOn) m_ghostModeToggle->SetOn(false);
    m_usePlayerSuperBoostToggle->SetInteractable(isOn);
    if (!isOn) m_usePlayerSuperBoostToggle->SetOn(false);
    UpdateSavePath();
}

void TestRaceScreen::OnOneVersusOneToggleChanged(bool isOn) {
    m_testRacePayload->OneVersusOne = isOn;
    if (isOn) m_fullRaceToggle->SetOn(false);
    UpdateSavePath();
}

void TestRaceScreen::OnFullRaceToggleChanged(bool isOn) {
    m_testRacePayload->FullRace = isOn;
    if (isOn) m_oneVersusOneToggle->SetOn(false);
    UpdateSavePath();
}

void TestRaceScreen::OnFastestRacingLineToggleChanged(bool isOn) {
    TestRacePayload& test = *m_testRacePayload;
    const bool isUsed = isOn && (!test.PlayerControlled || test.OneVersusOne);
    if (isUsed) m_pickSplineSideToggle->SetOn(false);
    test.UseFastestRacingLine = isUsed;
    UpdateSavePath();
}

void TestRaceScreen::OnGhostModeToggleChanged(bool isOn) {
    if (isOn) {
        for (const Ref<Toggle>& other :
             {m_fullRaceToggle, m_oneVersusOneToggle, m_playerControlledToggle, m_pickSplineSideToggle})
            other->SetOn(false);
        m_fastestRacingLineToggle->SetOn(true);
        // A race event may have taken it away.
        m_testRacePayload->SetGhostCarData(CarDatabase::Get(m_ghostCarDropDown->Chosen()));
    }
    ShowList(m_ghostCarDropDown, isOn);
    m_testRacePayload->GhostMode = isOn;
    UpdateSavePath();
}

void TestRaceScreen::OnMatchPlayerUpgradesToggleChanged(bool isOn) {
    m_testRacePayload->MatchPlayerUpgrades = isOn;
    UpdateSavePath();
}

void TestRaceScreen::OnPickSplineSideToggleChanged(bool isOn) {
    if (isOn) m_fastestRacingLineToggle->SetOn(false);
    m_testRacePayload->PickSplineSide = isOn;
    UpdateSavePath();
}

void TestRaceScreen::OnUsePlayerSuperBoostModeToggle(bool isOn) {
    m_testRacePayload->PlayerSuperBoostModeActive = isOn;
    UpdateSavePath();
}

void TestRaceScreen::OnSeeRaceFinishToggleChanged(bool isOn) {
    m_testRacePayload->SeeRaceFinish = isOn;
    Choices::SetOn(Choices::kTestRaceSeeRaceFinishNameKey, isOn);
}

void TestRaceScreen::OnSeeStartCamerasToggleChanged(bool isOn) {
    m_testRacePayload->SeeRaceStartCameras = isOn;
    Choices::SetOn(Choices::kTestRaceSeeStartCamerasNameKey, isOn);
}

void TestRaceScreen::OnSimulateStartlineGhostOffsetToggleChanged(bool isOn) {
    m_testRacePayload->SimulateStartlineGhostOffset = isOn;
    Choices::SetOn(Choices::kTestRaceSimulateStartlineGhostOffsetNameKey, isOn);
}

// One of the game's races brings its own drivers.
void TestRaceScreen::OnUseRaceEventToggle(bool isOn) {
    for (const Ref<Toggle>& mode :
         {m_fullRaceToggle, m_oneVersusOneToggle, m_ghostModeToggle, m_pickSplineSideToggle,
          m_fastestRacingLineToggle, m_matchPlayerUpgradesToggle}) {
        mode->SetOn(false);
        mode->SetInteractable(!isOn);
    }
    ShowList(m_raceEventDropDown, isOn);
    SetActive(m_eventUnlockedLabel, isOn);
    ShowList(m_trackDropDown, !isOn);
    m_aiParamsDropDown->SetInteractable(!isOn);
    if (isOn) {
        if (!std::exchange(m_setInitialRaceEventDropDownIndex, true)) RestoreRaceEvent();
        OnRaceEventDropdownValueChanged(m_raceEventDropDown->Chosen());
        return;
    }
    Choices::SetTrack(*m_testRacePayload, m_trackNames.at(static_cast<size_t>(m_trackDropDown->Chosen())));
    m_testRacePayload->FullRace = m_fullRaceToggle->IsOn();
    StoreAIParams(m_aiParamsDropDown->Chosen());
    m_carDropDown->SetInteractable(true);
    UpdateDifficulty();
    UpdateSavePath();
}

void TestRaceScreen::RestoreRaceEvent() {
    const int32_t saved = Choices::Settings().GetInt(kTestRaceRaceEventIndexKey);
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
    if (RaceController::Exists()) RaceController::Get()->PerformRaceExitSceneChange();
}

namespace {

const ScreenSample kEndSample({.name = ScreenNames::TestRaceEndScreen, .stage = ScreenSample::Stage::Race});

}  // namespace

}  // namespace torvex::game
