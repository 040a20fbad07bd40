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

DESCRIBE(TestRaceSimpleScreen, TestRaceToolScreen) {
    FIELDS(m_carDropDown, m_ghostCarDropDown, m_ghostCar, m_testRaceUpgradesPanel, m_testRaceTrackPanel,
           m_testRaceOpponentPanel, m_testRaceCustomizationPanel, m_lastResult1Label, m_lastResult2Label,
           m_lastResult3Label, m_lastResult4Label, m_raceDifficultyNA, m_carPPLabel, m_saveStateText,
           m_raceDifficultyImage, m_ghostCarUpgrades);
    FIELDS(m_playerControlledToggle, m_fastestRacingLineToggle, m_ghostModeToggle,
           m_ghostModeUseSameUpgradesToggle, m_usePlayerSuperBoostToggle, m_seeRaceFinishToggle,
           m_seeStartCamerasToggle, m_simulateStartlineGhostOffsetToggle, m_ignoreDifficultyOverridesToggle);
    OPERATIONS(OnRaceClicked, OnPlayerCarDropdownValueChanged, OnGhostCarDropdownValueChanged,
               OnPlayerCarSelectorPressed, OnOpponentCarSelectorPressed, OnSavePressed, OnSaveAsPressed,
               OnLoadPressed);
    OPERATIONS(OnPlayerControlledToggleChanged, OnFastestRacingLineToggleChanged, OnGhostModeToggleChanged,
               OnGhostUseSameUpgradesToggleChanged, OnUsePlayerSuperBoostModeToggle,
               OnSeeRaceFinishToggleChanged, OnIgnoreDifficultyOverridesToggleChanged,
               OnSeeStartCamerasToggleChanged, OnSimulateStartlineGhostOffsetToggleChanged);
}

void TestRaceSimpleScreen::RefreshContent(const Value& payload) {
    TestRaceToolScreen::RefreshContent(payload);
    if (!m_setup) {
        m_testRacePayload = Make<TestRacePayload>();
        m_testRacePayload->FullRace = true;
        LoadSavedVantorPrefs();
        Setup();
        ShowSaveState(SaveState::None, "");
    }
    UpdateCarPP();
    m_testRacePayload->UpdateStatsSavePath();
    ShowLastResults();
    Clock::SetScale(1);
}

void TestRaceSimpleScreen::OnWillTransitionIn() {
    TestRaceToolScreen::OnWillTransitionIn();
    using Code = TestRaceUIEventCode;
    SubscribeTo(Code::CarUpgradeLevelChanged, [this] {
        UpdateDifficulty();
        UpdateCarPP();
        m_testRacePayload->UpdateStatsSavePath();
    });
    SubscribeTo(Code::CarUpgradeAugmentChanged, [this] {
        UpdateDifficulty();
        m_testRacePayload->UpdateStatsSavePath();
    });
    SubscribeTo(Code::TrackChanged, [this] { UpdateDifficulty(); });
    SubscribeTo(Code::RaceEventChanged, [this] { OnRaceEventChanged(); });
    SubscribeTo(Code::EventModeChanged, [this](const Value& isOn) { OnEventModeChanged(isOn.As<bool>()); });
    SubscribeTo(Code::SmashEventToggled, [this](const Value& isOn) { OnSmashEventToggle(isOn.As<bool>()); });
    SubscribeTo(Code::PickSplineSideToggled, [this](const Value& isOn) {
        if (isOn.As<bool>()) m_fastestRacingLineToggle->SetOn(false);
    });
}

// ---------------------------------------------------------------- set-up

void TestRaceSimpleScreen::LoadSavedVantorPrefs() {
    TestRacePayload& test = *m_testRacePayload;
    const auto savedCar = [](const char* key) {
        const auto id = Guid::Parse(Choices::Settings().GetString(key));
        return id ? CarDatabase::GetByGUID(*id) : nullptr;
    };
    test.SetCarData(savedCar(Choices::kTestRaceCarGUIDKey));
    test.SetGhostCarData(savedCar(Choices::kTestRaceGhostCarGUIDKey));

    test.PlayerControlled = test.ShowHUD = Choices::IsOn(kTestRacePlayerControlledNameKey);
    test.SeeRaceFinish = Choices::IsOn(Choices::kTestRaceSeeRaceFinishNameKey);
    test.SeeRaceStartCameras = Choices::IsOn(Choices::kTestRaceSeeStartCamerasNameKey);
    test.SimulateStartlineGhostOffset = Choices::IsOn(Choices::kTestRaceSimulateStartlineGhostOffsetNameKey);
    test.UseFastestRacingLine = Choices::IsOn(kTestRaceUseFastestRacingLineKey);
    test.GhostMode = Choices::IsOn(kTestRaceGhostModeKey);
    test.GhostModeMatchUpgrades = Choices::IsOn(kTestRaceGhostModeMatchUpgradesKey, true);

    TestRaceUpgradesPanel::LoadVantorPrefs(m_testRacePayload);
    TestRaceOpponentPanel::LoadVantorPrefs(m_testRacePayload);
    m_testRaceTrackPanel->LoadVantorPrefs(m_testRacePayload);  // the opponents of a race come before others
}

void TestRaceSimpleScreen::Setup() {
    m_setup = false;
    TestRacePayload& test = *m_testRacePayload;
    if (!test.CarData()) test.SetCarData(CarDatabase::Get(0));
    if (!test.GhostCarData()) test.SetGhostCarData(CarDatabase::Get(0));
    for (const auto& [list, car] :
         {std::pair(m_carDropDown, test.CarData()), std::pair(m_ghostCarDropDown, test.GhostCarData())}) {
        list->SetOptions(CarDatabase::DisplayNames(true));
        list->ChooseQuietly(CarDatabase::GetIndexByGUID(car->Guid));
    }
    ShowGhostSettings();
    m_ignoreDifficultyOverridesToggle->SetOnQuietly(true);

    m_testRaceOpponentPanel->Setup(m_testRacePayload);
    m_testRaceUpgradesPanel->Setup(m_testRacePayload);
    m_testRaceTrackPanel->Setup(m_testRacePayload);

    for (const auto& [toggle, isOn] :
         {std::pair(m_playerControlledToggle, test.PlayerControlled),
          std::pair(m_seeRaceFinishToggle, test.SeeRaceFinish), std::pair(m_ghostModeToggle, test.GhostMode),
          std::pair(m_ghostModeUseSameUpgradesToggle, test.GhostModeMatchUpgrades),
          std::pair(m_seeStartCamerasToggle, test.SeeRaceStartCameras),
          std::pair(m_simulateStartlineGhostOffsetToggle, test.SimulateStartlineGhostOffset),
          std::pair(m_fastestRacingLineToggle, test.UseFastestRacingLine),
          std::pair(m_usePlayerSuperBoostToggle, test.PlayerSuperBoostModeActive)})
        toggle->SetOnQuietly(isOn);
    m_usePlayerSuperBoostToggle->SetInteractable(test.PlayerControlled);
    m_ghostModeToggle->SetInteractable(!test.RaceEventData);
    m_fastestRacingLineToggle->SetInteractable(!test.RaceEventData);
    m_carDropDown->SetInteractable(!Choices::LentCar(test));
    SetActive(m_simulateStartlineGhostOffsetToggle, test.SeeRaceStartCameras);

    m_testRaceCustomizationPanel->Setup([this](const auto& look) { OnCarVariantSet(look); });
    m_testRaceCustomizationPanel->RefreshData(test.CarData(), test.CarVariant);
    UpdateDifficulty();
    m_setup = true;
}

void TestRaceSimpleScreen::ShowGhostSettings() {
    const TestRacePayload& test = *m_testRacePayload;
    SetActive(m_ghostCar, test.GhostMode);
    SetActive(m_ghostModeUseSameUpgradesToggle, test.GhostMode);
    SetActive(m_ghostCarUpgrades, test.GhostMode && !test.GhostModeMatchUpgrades);
}

// ---------------------------------------------------------------- cars

void TestRaceSimpleScreen::OnPlayerCarDropdownValueChanged(int32_t index) {
    if (m_setup) OnPlayerCarChanged(CarDatabase::Get(index));
}
void TestRaceSimpleScreen::OnGhostCarDropdownValueChanged(int32_t index) {
    SetGhostCar(CarDatabase::Get(index));
}

void TestRaceSimpleScreen::OnPlayerCarChanged(const Shared<CarData>& car) {
    Choices::Settings().SetString(Choices::kTestRaceCarGUIDKey, car->Guid.ToString());
    m_testRacePayload->SetCarData(car);
    m_testRacePayload->CarVariant = nullptr;
    m_testRaceCustomizationPanel->RefreshData(car, nullptr);
    UpdateDifficulty();
    UpdateCarPP();
    m_testRacePayload->UpdateStatsSavePath();
    EventRouter::Route(TestRaceUIEventCode::CarChanged, car);
}

void TestRaceSimpleScreen::SetGhostCar(const Shared<CarData>& car) {
    Choices::Settings().SetString(Choices::kTestRaceGhostCarGUIDKey, car->Guid.ToString());
    m_testRacePayload->SetGhostCarData(car);
    m_testRacePayload->UpdateStatsSavePath();
    EventRouter::Route(TestRaceUIEventCode::GhostCarChanged, car);
}

void TestRaceSimpleScreen::OpenCarPicker(const Shared<CarData>& chosen, const Ref<VantorDropdown>& list) {
    Navigation::OpenPopup(PopupNames::TestRaceCarSelectPopup,
                          Make<TestRaceCarSelectPopupData>(chosen, [list](const Shared<CarData>& car) {
                              if (list) list->Choose(CarDatabase::GetIndexByGUID(car->Guid));
                          }));
}
void TestRaceSimpleScreen::OnPlayerCarSelectorPressed() {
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

// A race that lends a car leaves no choice of another.
void TestRaceSimpleScreen::OnRaceEventChanged() {
    TestRacePayload& test = *m_testRacePayload;
    const Shared<CarData> lent = Choices::LentCar(test);
    if (lent) {
        m_carDropDown->Choose(CarDatabase::GetIndexByGUID(lent->Guid));
        test.CarVariant = CarVariant::Load(test.RaceEventData->PlayerCarVariant);
    }
    m_carDropDown->SetInteractable(!lent);
    m_testRaceCustomizationPanel->RefreshData(test.CarData(), test.CarVariant);
    UpdateDifficulty();
}

void TestRaceSimpleScreen::OnEventModeChanged(bool isRaceEvent) {
    for (const Ref<Toggle>& mode : {m_ghostModeToggle, m_fastestRacingLineToggle}) {
        mode->SetOn(false);
        mode->SetInteractable(!isRaceEvent);
    }
    if (!isRaceEvent) m_carDropDown->SetInteractable(true);
}

void TestRaceSimpleScreen::OnSmashEventToggle(bool isOn) {
    if (!isOn) return;
    m_testRaceOpponentPanel->ClearOpponents();
    m_playerControlledToggle->SetOn(true);
}

// ---------------------------------------------------------------- switches

void TestRaceSimpleScreen::OnPlayerControlledToggleChanged(bool isOn) {
    if (!m_setup) return;
    m_testRacePayload->PlayerControlled = m_testRacePayload->ShowHUD = isOn;
    Choices::SetOn(kTestRacePlayerControlledNameKey, isOn);
    if (isOn) m_ghostModeToggle->SetOn(false);
    m_usePlayerSuperBoostToggle->SetInteractable(isOn);
    if (!isOn) m_usePlayerSuperBoostToggle->SetOn(false);
    m_testRacePayload->UpdateStatsSavePath();
}

void TestRaceSimpleScreen::OnFastestRacingLineToggleChanged(bool isOn) {
    if (!m_setup) return;
    TestRacePayload& test = *m_testRacePayload;
    test.UseFastestRacingLine = isOn && (!test.PlayerControlled || test.OneVersusOne);
    test.UpdateStatsSavePath();
    Choices::SetOn(kTestRaceUseFastestRacingLineKey, test.UseFastestRacingLine);
    EventRouter::Route(TestRaceUIEventCode::FastestRacingLineToggled, test.UseFastestRacingLine);
}

void TestRaceSimpleScreen::OnGhostModeToggleChanged(bool isOn) {
    if (!m_setup) return;
    if (isOn) {
        m_playerControlledToggle->SetOn(false);
        m_fastestRacingLineToggle->SetOn(true);
        // A race event may have taken it away.
        if (!m_testRacePayload->GhostCarData()) SetGhostCar(CarDatabase::Get(m_ghostCarDropDown->Chosen()));
    }
    m_testRacePayload->GhostMode = isOn;
    Choices::SetOn(kTestRaceGhostModeKey, isOn);
    ShowGhostSettings();
    m_testRacePayload->UpdateStatsSavePath();
}

void TestRaceSimpleScreen::OnGhostUseSameUpgradesToggleChanged(bool isOn) {
    if (!m_setup) return;
    m_testRacePayload->GhostModeMatchUpgrades = isOn;
    Choices::SetOn(kTestRaceGhostModeMatchUpgradesKey, isOn);
    ShowGhostSettings();
}

void TestRaceSimpleScreen::OnUsePlayerSuperBoostModeToggle(bool isOn) {
    if (!m_setup) return;
    m_testRacePayload->PlayerSuperBoostModeActive = isOn;
    m_testRacePayload->UpdateStatsSavePath();
}

void TestRaceSimpleScreen::OnSeeRaceFinishToggleChanged(bool isOn) {
    if (!m_setup) return;
    m_testRacePayload->SeeRaceFinish = isOn;
    Choices::SetOn(Choices::kTestRaceSeeRaceFinishNameKey, isOn);
}

void TestRaceSimpleScreen::OnSeeStartCamerasToggleChanged(bool isOn) {
    if (!m_setup) return;
    m_testRacePayload->SeeRaceStartCameras = isOn;
    Choices::SetOn(Choices::kTestRaceSeeStartCamerasNameKey, isOn);
    SetActive(m_simulateStartlineGhostOffsetToggle, isOn);
}

void TestRaceSimpleScreen::OnSimulateStartlineGhostOffsetToggleChanged(bool isOn) {
    if (!m_setup) return;
    m_testRacePayload->SimulateStartlineGhostOffset = isOn;
    Choices::SetOn(Choices::kTestRaceSimulateStartlineGhostOffsetNameKey, isOn);
}

// ---------------------------------------------------------------- what it shows

void TestRaceSimpleScreen::UpdateDifficulty() {
    Choices::ShowDifficulty(*m_testRacePayload, m_ignoreDifficultyOverridesToggle, m_raceDifficultyImage,
                            m_raceDifficultyNA);
}

void TestRaceSimpleScreen::UpdateCarPP() {
    SetText(m_carPPLabel, Format("PP: {0}", Choices::CarPP(*m_testRacePayload)));
}

void TestRaceSimpleScreen::ShowLastResults() {
    const TestRacePayload& test = *m_testRacePayload;
    std::array<std::string, 4> results;
    results.fill("N/A");
    if (!test.LastCarName().empty()) {
        const std::string layout = test.TrackPrefab.empty() ? "" : " - " + test.TrackPrefab;
        results = {test.LastCarName() + " - " + test.LastCarUpgrades(), test.TrackName + layout,
                   Format("time {0:F2}s, top speed {1:F2}MPH", test.LastTime, test.LastTopSpeed),
                   Format("0-60 in {0:F2}s, 0-100 in {1:F2}s", test.LastTimeToSixty, test.LastTimeToHundred)};
    }
    const Ref<Label> labels[] = {m_lastResult1Label, m_lastResult2Label, m_lastResult3Label,
                                 m_lastResult4Label};
    for (size_t i = 0; i < results.size(); ++i) SetText(labels[i], "Last result: " + results[i]);
}

// ---------------------------------------------------------------- the race, and files

void TestRaceSimpleScreen::OnRaceClicked() {
    TestRacePayload& test = *m_testRacePayload;
    const bool isItaly = !test.RaceEventData && test.TrackName == "ItalyTown";
    test.AIParamsName = isItaly ? Game::DefaultItalyAICarParams()->Name() : "";
    Choices::StartRace(m_testRacePayload, ScreenName());
}

void TestRaceSimpleScreen::OnSavePressed() {
    if (m_lastSavePath.empty()) return OnSaveAsPressed();
    if (TestRaceDataLoader::TrySaveData(m_testRacePayload, m_lastSavePath))
        ShowSaveState(SaveState::Saved, m_lastSavePath);
}

void TestRaceSimpleScreen::OnSaveAsPressed() {
    TestRaceDataLoader::TrySaveAsData(m_testRacePayload, [screen = Ref(this)](const std::string& path) {
        if (screen && !path.empty()) screen->ShowSaveState(SaveState::Saved, path);
    });
}

void TestRaceSimpleScreen::OnLoadPressed() {
    TestRaceDataLoader::TryLoadData(
        [screen = Ref(this)](const Shared<TestRacePayload>& payload, const std::string& path) {
            if (!screen || path.empty()) return;
            if (payload) {
                screen->m_testRacePayload = payload;
                screen->Setup();
                screen->UpdateCarPP();
                payload->UpdateStatsSavePath();
            }
            screen->ShowSaveState(payload ? SaveState::Loaded : SaveState::LoadFailed, path);
        });
}

void TestRaceSimpleScreen::ShowSaveState(SaveState state, const std::string& path) {
    m_lastSavePath = path;
    const std::string file = "\"" + path + "\"";
    switch (state) {
        case SaveState::None: return SetText(m_saveStateText, "Unsaved");
        case SaveState::Loaded: return SetText(m_saveStateText, "Loaded from " + file);
        case SaveState::LoadFailed: return SetText(m_saveStateText, "Failed loading from " + file);
        case SaveState::Saved:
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
