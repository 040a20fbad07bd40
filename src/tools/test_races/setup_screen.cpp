/*
 * Keeps one test-race payload and the widgets that edit it in step with each other. The first
 * refresh makes the payload, fills it from the stored choices and shows it through SetupFor; later
 * refreshes just bring the figures up to date. After that, the widget handlers write each new
 * choice to the payload, and some also store it for the next run. The handlers share m_setup as a
 * guard: it is false while Setup fills the widgets, so nothing they report then is taken for a
 * choice.
 */
#include "tools/test_races/setup_screen.h"

#include "ui/kit/widgets.h"

namespace torvex::game {

using Choices = TestRaceChoices;

DESCRIBE(TestRaceSetupScreen, TestRaceToolScreen) {
    FIELDS(m_carDropDown, m_ghostCarDropDown, m_raceDifficultyNA, m_carPPLabel, m_raceDifficultyImage,
           m_playerControlledToggle, m_fastestRacingLineToggle, m_ghostModeToggle,
           m_usePlayerSuperBoostToggle, m_seeRaceFinishToggle, m_seeStartCamerasToggle,
           m_simulateStartlineGhostOffsetToggle, m_ignoreDifficultyOverridesToggle);
    OPERATIONS(OnPlayerCarDropdownValueChanged, OnGhostCarDropdownValueChanged,
               OnPlayerControlledToggleChanged, OnFastestRacingLineToggleChanged, OnGhostModeToggleChanged,
               OnSeeStartCamerasToggleChanged, OnUsePlayerSuperBoostModeToggle, OnSeeRaceFinishToggleChanged,
               OnSimulateStartlineGhostOffsetToggleChanged, OnIgnoreDifficultyOverridesToggleChanged);
}

void TestRaceSetupScreen::RefreshContent(const Value& payload) {
    TestRaceToolScreen::RefreshContent(payload);
    // Once set up, the payload stays across later refreshes, so coming back from a race keeps the
    // choices and the last results. The calls below read the payload and need it to exist by then.
    if (!m_setup) {
        m_testRacePayload = Make<TestRacePayload>();
        LoadSavedVantorPrefs();
        SetupFor(m_testRacePayload);
    }
    UpdateCarPP();
    UpdateSavePath();
    ShowLastResults();
    Clock::SetScale(1);
}

// ---------------------------------------------------------------- set-up

void TestRaceSetupScreen::LoadSavedVantorPrefs() {
    TestRacePayload& test = *m_testRacePayload;
    // A stored key gives a position in the car database, and the position gives the car. If that
    // yields no car, Setup puts the first one in.
    const auto savedCar = [](const char* key) {
        return CarDatabase::Get(Choices::PositionOfCar(key, "Saved car GUID does not exist!"));
    };
    test.SetCarData(savedCar(Choices::kTestRaceCarGUIDKey));
    test.SetGhostCarData(savedCar(Choices::kTestRaceGhostCarGUIDKey));
    test.SeeRaceFinish = Choices::IsOn(Choices::kTestRaceSeeRaceFinishNameKey);
    test.SeeRaceStartCameras = Choices::IsOn(Choices::kTestRaceSeeStartCamerasNameKey);
    test.SimulateStartlineGhostOffset = Choices::IsOn(Choices::kTestRaceSimulateStartlineGhostOffsetNameKey);
}

void TestRaceSetupScreen::SetupFor(const Shared<TestRacePayload>& test) {
    // On a second call, as when a file is loaded, the flag is still true from the first. It has to
    // fall before Setup touches the widgets and rise once the difficulty is shown.
    m_setup = false;
    m_testRacePayload = test;
    Setup();
    UpdateDifficulty();
    m_setup = true;
}

void TestRaceSetupScreen::Setup() {
    TestRacePayload& test = *m_testRacePayload;
    // The loop below reads car->Guid without a check, so both cars must be there before it runs.
    if (!test.CarData()) test.SetCarData(CarDatabase::Get(0));
    if (!test.GhostCarData()) test.SetGhostCarData(CarDatabase::Get(0));
    // An entry's place in either list is the car's index in the database, which lets the handlers
    // pass the chosen index straight to CarDatabase::Get. The names go in before the choice, which
    // refers to them.
    for (const auto& [list, car] :
         {std::pair(m_carDropDown, test.CarData()), std::pair(m_ghostCarDropDown, test.GhostCarData())}) {
        list->SetOptions(CarDatabase::DisplayNames(true));
        list->ChooseQuietly(CarDatabase::GetIndexByGUID(car->Guid));
    }
    for (const auto& [toggle, isOn] :
         {std::pair(m_playerControlledToggle, test.PlayerControlled),
          std::pair(m_fastestRacingLineToggle, test.UseFastestRacingLine),
          std::pair(m_ghostModeToggle, test.GhostMode),
          std::pair(m_usePlayerSuperBoostToggle, test.PlayerSuperBoostModeActive),
          std::pair(m_seeRaceFinishToggle, test.SeeRaceFinish),
          std::pair(m_seeStartCamerasToggle, test.SeeRaceStartCameras),
          std::pair(m_simulateStartlineGhostOffsetToggle, test.SimulateStartlineGhostOffset)})
        toggle->SetOnQuietly(isOn);
    // Super boost is open to a player who drives; OnPlayerControlledToggleChanged keeps the same
    // rule later.
    m_usePlayerSuperBoostToggle->SetInteractable(test.PlayerControlled);
}

// ---------------------------------------------------------------- cars

void TestRaceSetupScreen::OnPlayerCarDropdownValueChanged(int32_t index) {
    if (!m_setup) return;
    const Shared<CarData> car = CarDatabase::Get(index);
    Choices::Settings().SetString(Choices::kTestRaceCarGUIDKey, car->Guid.ToString());
    m_testRacePayload->SetCarData(car);
    // Comes after the payload has the new car, because overrides read it from there, and before
    // the figures, because an override may change what they are worked out from.
    OnPlayerCarChanged();
    UpdateDifficulty();
    UpdateCarPP();
    UpdateSavePath();
}

// The car must not be null, as its Guid is read at once. The event goes out last, so that
// listeners find the payload already changed.
void TestRaceSetupScreen::SetGhostCar(const Shared<CarData>& car) {
    Choices::Settings().SetString(Choices::kTestRaceGhostCarGUIDKey, car->Guid.ToString());
    m_testRacePayload->SetGhostCarData(car);
    UpdateSavePath();
    EventRouter::Route(TestRaceUIEventCode::GhostCarChanged, car);
}

// ---------------------------------------------------------------- switches

void TestRaceSetupScreen::OnPlayerControlledToggleChanged(bool isOn) {
    if (!m_setup) return;
    m_testRacePayload->PlayerControlled = m_testRacePayload->ShowHUD = isOn;
    // Ghost mode and a driving player exclude each other. Each handler turns the other switch off
    // just when its own goes on, so the two can't chase each other.
    if (isOn) m_ghostModeToggle->SetOn(false);
    OnFastestRacingLineToggleChanged(m_fastestRacingLineToggle->IsOn());  // it depends on who drives
    m_usePlayerSuperBoostToggle->SetInteractable(isOn);
    if (!isOn) m_usePlayerSuperBoostToggle->SetOn(false);
    UpdateSavePath();
}

void TestRaceSetupScreen::OnFastestRacingLineToggleChanged(bool isOn) {
    if (!m_setup) return;
    TestRacePayload& test = *m_testRacePayload;
    // The switch may stay on while the payload says no. With the switch on and the player driving
    // alone, this gives false; once the player gives up the wheel, the handler runs again and
    // gives true. In a one-versus-one race it is true either way.
    test.UseFastestRacingLine = isOn && (!test.PlayerControlled || test.OneVersusOne);
    UpdateSavePath();
}

void TestRaceSetupScreen::OnGhostModeToggleChanged(bool isOn) {
    if (!m_setup) return;
    if (isOn) {
        // With the player no longer driving, the racing line switched on next is accepted by its
        // handler.
        m_playerControlledToggle->SetOn(false);
        m_fastestRacingLineToggle->SetOn(true);
        // A race event may have taken it away.
        if (!m_testRacePayload->GhostCarData()) SetGhostCar(CarDatabase::Get(m_ghostCarDropDown->Chosen()));
    }
    // The handlers set off above have already updated the save path, but with the old GhostMode;
    // the call after this line sees the final state.
    m_testRacePayload->GhostMode = isOn;
    UpdateSavePath();
}

void TestRaceSetupScreen::OnUsePlayerSuperBoostModeToggle(bool isOn) {
    if (!m_setup) return;
    m_testRacePayload->PlayerSuperBoostModeActive = isOn;
    UpdateSavePath();
}

void TestRaceSetupScreen::OnSeeRaceFinishToggleChanged(bool isOn) {
    if (!m_setup) return;
    m_testRacePayload->SeeRaceFinish = isOn;
    // Stored under the key that LoadSavedVantorPrefs reads, so the next run begins with this
    // choice.
    Choices::SetOn(Choices::kTestRaceSeeRaceFinishNameKey, isOn);
}

void TestRaceSetupScreen::OnSeeStartCamerasToggleChanged(bool isOn) {
    if (!m_setup) return;
    m_testRacePayload->SeeRaceStartCameras = isOn;
    Choices::SetOn(Choices::kTestRaceSeeStartCamerasNameKey, isOn);
}

void TestRaceSetupScreen::OnSimulateStartlineGhostOffsetToggleChanged(bool isOn) {
    if (!m_setup) return;
    m_testRacePayload->SimulateStartlineGhostOffset = isOn;
    Choices::SetOn(Choices::kTestRaceSimulateStartlineGhostOffsetNameKey, isOn);
}

// ---------------------------------------------------------------- what it shows

void TestRaceSetupScreen::UpdateDifficulty() {
    Choices::ShowDifficulty(*m_testRacePayload, m_ignoreDifficultyOverridesToggle, m_raceDifficultyImage,
                            m_raceDifficultyNA);
}

void TestRaceSetupScreen::UpdateCarPP() {
    SetText(m_carPPLabel, Format("PP: {0}", Choices::CarPP(*m_testRacePayload)));
}

void TestRaceSetupScreen::ShowLastResults(const std::vector<Ref<Label>>& labels,
                                          const std::vector<std::string>& lines) const {
    // An empty car name means that no race has been run with this payload yet.
    const bool hasResults = !m_testRacePayload->LastCarName().empty();
    // Once there are results, each label needs a line of its own, or lines.at throws. Before that
    // the lines aren't read.
    for (size_t i = 0; i < labels.size(); ++i)
        SetText(labels[i], "Last result: " + (hasResults ? lines.at(i) : "N/A"));
}

}  // namespace torvex::game
