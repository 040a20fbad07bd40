/*
 * Prepares a race between two cars on one track, each with its own upgrades, augments and, if
 * wanted, a recorded drive. The screen and its two configure panels share one payload: the screen
 * sets track, cars and ghosts, and the panels change the upgrade levels inside it. A panel reports
 * a change by event, and the screen answers by dropping that car's recording. Track, cars, levels
 * and augments are kept in the settings and read back when the screen is set up; the choice of a
 * recording is not.
 */
#include "tools/test_races/pvg_screen.h"

#include "game/base/game.h"
#include "game/cars/ghost_recording.h"
#include "game/popups/splash_screen_data.h"
#include "tools/test_races/pvg_test_race_controller.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Choices = TestRaceChoices;

}  // namespace

// ---------------------------------------------------------------- one car's upgrades

DESCRIBE(PvGTestRaceCarConfigurePanel, Component) {
    FIELDS(m_upgradeRows);
    OPERATIONS(OnResetSliders);
}

// Gives a reference into the payload, so a change made through it is what the race gets, with
// nothing to copy back.
CarDebugUpgradeLevels& PvGTestRaceCarConfigurePanel::Levels() const {
    return m_pvgTestRacePayload->CarDebugUpgradeLevels.at(static_cast<size_t>(m_carIndex));
}

void PvGTestRaceCarConfigurePanel::SaveUpgradeLevel(CarUpgradeType type, int32_t level) const {
    // The key holds the car's position, 0 or 1, and not the car itself. Another car put in the
    // same position therefore starts from the levels saved there.
    Choices::Settings().SetInt(Format(kPvGTestRaceUpgradesLevelKey, m_carIndex, NameOf(type)), level);
}

std::string PvGTestRaceCarConfigurePanel::AugmentKey(CarUpgradeType type, int32_t slot) const {
    return Format(kPvGTestRaceAugmentKey, m_carIndex, NameOf(type), slot);
}

void PvGTestRaceCarConfigurePanel::SaveAugmentID(CarUpgradeType type, int32_t slot,
                                                 const Guid& augment) const {
    // An empty slot is kept as a missing key, so an invalid id deletes what was saved.
    if (augment.IsValid())
        Choices::Settings().SetString(AugmentKey(type, slot), augment.ToString());
    else
        Choices::Settings().Delete(AugmentKey(type, slot));
}

void PvGTestRaceCarConfigurePanel::RefreshData(const Shared<PvGTestRacePayload>& payload, int carIndex) {
    m_pvgTestRacePayload = payload;
    m_carIndex = carIndex;
    // The level decides how many augment slots are open, so the augments are checked again after
    // each change. RestoreAugments reads the level from the payload, which must hold the new one
    // by then.
    m_upgradeRows->onLevelChanged = [this](CarUpgradeType type, int32_t level) {
        SaveUpgradeLevel(type, level);
        RestoreAugments(type);
        // The receiver expects exactly two values with the car's position first, and ignores a
        // list of another length.
        EventRouter::Route(GameUIEventCode::PvGTestRaceCarUpgradeValueChanged,
                           List<Value>{m_carIndex, level});
    };
    m_upgradeRows->onAugmentChanged = [this](CarUpgradeType type, int32_t slot, int32_t choice) {
        // The choice is a position in the rows' list for this type. A null entry there means no
        // augment and is saved as an invalid id.
        const auto& augment = m_upgradeRows->AugmentsOf(type)[static_cast<size_t>(choice)];
        SaveAugmentID(type, slot, augment ? augment->id : Guid());
        EventRouter::Route(GameUIEventCode::PvGTestRaceCarAugmentValueChanged,
                           List<Value>{m_carIndex, augment});
    };

    const Shared<CarData>& car = payload->Cars.at(static_cast<size_t>(carIndex));
    if (!car) return;
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes) {
        const auto level = Choices::SavedLevel(
            Format(kPvGTestRaceUpgradesLevelKey, carIndex, NameOf(type)), *car,
            Format("Saved {0} upgrade level for car {1} is out of range!", NameOf(type), carIndex));
        // The level goes in before the augments, because RestoreAugments works out the open slots
        // from it. Without a usable saved level the part starts at 0.
        Levels().SetUpgradeLevel(type, level.value_or(0));
        RestoreAugments(type);
    }
    // Comes after the loop, so the rows are given levels and augments that are already restored.
    m_upgradeRows->Edit(car, Levels());
}

// A slot that is closed, or whose augment doesn't fit this car, is emptied and forgotten.
void PvGTestRaceCarConfigurePanel::RestoreAugments(CarUpgradeType type) {
    const CarData& car = *Levels().Car();
    const int32_t unlocked = Choices::UnlockedSlots(car, type, Levels().GetUpgradeLevel(type));
    const Choices::Augments augments = Choices::CollectAugments(car, type);
    for (int32_t slot = 0; slot < Levels().GetAugmentSlotAmount(type); ++slot) {
        const auto saved = Guid::Parse(Choices::Settings().GetString(AugmentKey(type, slot)));
        // With two slots unlocked, slots 0 and 1 may keep their augment, while slot 2 gets none.
        // Since its key is deleted too, a higher level later opens the slot empty.
        const auto augment = saved && slot < unlocked ? CarUpgradesDatabase::GetAugment(*saved) : nullptr;
        // The database may know an augment that isn't for this car or part, so it also has to be
        // in the list collected for them.
        const bool fits = augment && std::ranges::count(augments, augment);
        if (!fits) SaveAugmentID(type, slot, {});
        Levels().SetAugmentLevel(type, slot, fits ? augment : nullptr);
    }
}

// Levels are chosen before augments, as they decide which slots are open. The recorded levels are
// indexed by the number of the upgrade type; if the list is too short, the remaining parts keep
// their level.
void PvGTestRaceCarConfigurePanel::RefreshFromGhost(const Ghost& ghost) {
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes)
        if (const auto part = static_cast<size_t>(type); part < ghost.UpgradeLevels.size())
            m_upgradeRows->ChooseLevel(type, ghost.UpgradeLevels[part]);

    // The recording lists augments without their slots, so each type counts its own from 0. Two
    // augments of one type and then one of another go to slots 0, 1 and 0. An id that finds no
    // augment takes up no slot.
    std::array<int32_t, CarRules::kNumCarUpgradeTypes> nextSlots{};
    for (const Guid& id : ghost.AugmentIds)
        if (const auto augment = CarUpgradesDatabase::GetAugment(id)) {
            const CarUpgradeType type = augment->carupgradetype;
            m_upgradeRows->ChooseAugment(type, nextSlots.at(static_cast<size_t>(type))++, id);
        }
}

// ---------------------------------------------------------------- the screen

DESCRIBE(PvGTestRaceScreen, TestRaceToolScreen) {
    FIELDS(m_trackDropDown, m_carDropDowns, m_carGhostDropDowns, m_carPPLabels, m_carGhostTimes,
           m_carConfigurePanels, m_carConfigurePanelArrows, m_carConfigurePanelButtons,
           m_carUseGhostRecordingToggles, m_carLoadSettingsButtons, m_lastResult1Label, m_lastResult2Label,
           m_lastResult3Label);
    OPERATIONS(OnRaceClicked, OnTrackDropdownValueChanged, OnCarDropdownValueChanged,
               OnCarConfigurePanelClicked, OnCarGhostDropdownValueChanged, OnCarUseGhostRecordingToggled,
               OnCarLoadSettingsFromGhostClicked);
}

void PvGTestRaceScreen::OnWillTransitionIn() {
    TestRaceToolScreen::OnWillTransitionIn();
    for (const GameUIEventCode code : {GameUIEventCode::PvGTestRaceCarUpgradeValueChanged,
                                       GameUIEventCode::PvGTestRaceCarAugmentValueChanged})
        SubscribeTo(code, &PvGTestRaceScreen::OnCarConfigureValueChanged);
}

void PvGTestRaceScreen::RefreshContent(const Value& payload) {
    TestRaceToolScreen::RefreshContent(payload);
    // Setup runs at the first refresh only. Later ones keep the payload with its choices and just
    // show the results again.
    if (!std::exchange(m_setup, true)) Setup();
    ShowLastResults();
    Clock::SetScale(1);
}

void PvGTestRaceScreen::Setup() {
    m_pvgTestRacePayload = Make<PvGTestRacePayload>();
    m_trackNames = Choices::AllTracks();
    m_trackDropDown->SetOptions(m_trackNames);
    m_trackDropDown->ChooseQuietly(
        Choices::PositionOf(kPvGTestRaceTrackNameKey, m_trackNames, "Saved track name does not exist!"));
    // The quiet choice above runs no handler, so the track is put into the payload here.
    StoreTrack(m_trackDropDown->Chosen());

    // The added entry is number 0, so 0 means no drive and any other number is the position in
    // m_ghostNames.
    m_ghostNames = Prepend(Choices::RecordedDrives(), "No recording");

    for (size_t i = 0; i < kCars; ++i) {
        m_carDropDowns[i]->SetOptions(CarDatabase::DisplayNames(true));
        m_carDropDowns[i]->ChooseQuietly(Choices::PositionOfCar(
            Format(kPvGTestRaceCarGUIDKey, i), Format("Saved car GUID for car {0} does not exist!", i)));
        // The car has to be in the payload before the panel's RefreshData, which reads it from
        // there.
        m_pvgTestRacePayload->SetCar(CarDatabase::Get(m_carDropDowns[i]->Chosen()), static_cast<int>(i));
        m_carGhostDropDowns[i]->SetOptions(m_ghostNames);
        ShowGhost(i);
        // The panel that stays closed is filled as well, so its car gets its saved levels even if
        // nobody opens it.
        m_carConfigurePanels[i]->RefreshData(m_pvgTestRacePayload, static_cast<int>(i));
    }
    OnCarConfigurePanelClicked(0);
}

void PvGTestRaceScreen::StoreTrack(int index) {
    std::tie(m_pvgTestRacePayload->TrackName, m_pvgTestRacePayload->TrackPrefab) =
        Choices::SplitTrack(m_trackNames.at(static_cast<size_t>(index)));
}

void PvGTestRaceScreen::OnUpdate() {
    // Until Setup has run there is no payload to read. After that the labels are worked out at
    // each update, so they follow the panels without an event.
    if (!m_setup) return;
    for (size_t i = 0; i < kCars; ++i)
        SetText(
            m_carPPLabels[i],
            Format("PP: {0}", CarRules::CalculateUpgradedPP(
                                  m_pvgTestRacePayload->Cars[i],
                                  m_pvgTestRacePayload->CarDebugUpgradeLevels[i].GetTotalUpgradeLevel())));
}

void PvGTestRaceScreen::ShowLastResults() {
    const PvGTestRacePayload& test = *m_pvgTestRacePayload;
    const std::string layout = test.TrackPrefab.empty() ? "" : " - " + test.LastTrackPrefab();
    SetText(m_lastResult1Label, test.LastTrackName().empty() ? "N/A" : test.LastTrackName() + layout);
    // The first label shows the track, so car 0 goes to the second and car 1 to the third. An
    // empty car name means that there is no result to show.
    for (size_t i = 0; i < kCars; ++i)
        SetText(i == 0 ? m_lastResult2Label : m_lastResult3Label,
                test.LastCarNames[i].empty()
                    ? "N/A"
                    : Format("{0}, {1}, time - {2:F2}s, 0-60 - {3:F2}s, 0-100 - {4:F2}s",
                             test.LastCarNames[i], test.LastCarUpgrades[i], test.LastTimes[i],
                             test.LastTimesToSixty[i], test.LastTimesToHundred[i]));
}

// ---------------------------------------------------------------- choices

void PvGTestRaceScreen::OnTrackDropdownValueChanged(int32_t index) {
    Choices::Settings().SetString(kPvGTestRaceTrackNameKey, m_trackNames.at(static_cast<size_t>(index)));
    StoreTrack(index);
    // A recording was driven on one track, so another track ends it for both cars.
    for (size_t i = 0; i < kCars; ++i) ClearGhost(i);
}

void PvGTestRaceScreen::OnCarDropdownValueChanged(int32_t carIndex) {
    const auto i = static_cast<size_t>(carIndex);
    // The argument tells which of the two cars is meant; the chosen entry has to be read from its
    // list.
    const Shared<CarData> car = CarDatabase::Get(m_carDropDowns.at(i)->Chosen());
    Choices::Settings().SetString(Format(kPvGTestRaceCarGUIDKey, carIndex), car->Guid.ToString());
    m_pvgTestRacePayload->SetCar(car, carIndex);
    OnCarConfigurePanelClicked(carIndex);
    ClearGhost(i);
}

// One of the two panels is open.
void PvGTestRaceScreen::OnCarConfigurePanelClicked(int32_t carIndex) {
    for (size_t i = 0; i < kCars; ++i) {
        const bool isOpen = static_cast<int32_t>(i) == carIndex;
        SetActive(m_carConfigurePanels[i], isOpen);
        SetActive(m_carConfigurePanelArrows[i], isOpen);
        SetActive(m_carConfigurePanelButtons[i], !isOpen);
    }
    // Filled again at each opening, as the car in this position may have changed since.
    m_carConfigurePanels.at(static_cast<size_t>(carIndex))->RefreshData(m_pvgTestRacePayload, carIndex);
}

void PvGTestRaceScreen::OnCarConfigureValueChanged(const Value& payload) {
    const auto change = payload.If<List<Value>>();
    if (change && change->Count() == 2) ClearGhost(static_cast<size_t>((*change)[0].As<int32_t>()));
}

// ---------------------------------------------------------------- recorded drives

// The car becomes that of the drive.
void PvGTestRaceScreen::OnCarGhostDropdownValueChanged(int32_t carIndex) {
    const auto i = static_cast<size_t>(carIndex);
    const int chosen = m_carGhostDropDowns.at(i)->Chosen();
    const auto ghost =
        chosen > 0 ? GhostFiles::DeserialiseFromFile(m_ghostNames.at(static_cast<size_t>(chosen))) : nullptr;
    // Without a drive, or with one whose car isn't in the database, the index is -1 and the car
    // stays. Unlike a choice in the car list, a car set here isn't saved.
    if (const int car = ghost ? CarDatabase::GetIndexByGUID(ghost->CarID) : -1; car >= 0) {
        m_carDropDowns[i]->ChooseQuietly(car);
        m_pvgTestRacePayload->SetCar(CarDatabase::Get(car), carIndex);
        OnCarConfigurePanelClicked(carIndex);
    }
    // Stored after the panel's refresh, as a change event routed during it would clear the ghost
    // again.
    m_pvgTestRacePayload->SetGhost(ghost, carIndex);
    ShowGhost(i);
}

void PvGTestRaceScreen::ShowGhost(size_t carIndex) {
    const Shared<Ghost>& ghost = m_pvgTestRacePayload->Ghosts.at(carIndex);
    // Brings the list back to "No recording" when the ghost was dropped by a change elsewhere.
    if (!ghost) m_carGhostDropDowns[carIndex]->ChooseQuietly(0);
    SetActive(m_carUseGhostRecordingToggles[carIndex], ghost != nullptr);
    SetActive(m_carLoadSettingsButtons[carIndex], ghost != nullptr);
    SetActive(m_carGhostTimes[carIndex], ghost && m_pvgTestRacePayload->UseGhostRecordings[carIndex]);
    m_carUseGhostRecordingToggles[carIndex]->SetOnQuietly(m_pvgTestRacePayload->UseGhostRecordings[carIndex]);
    if (ghost) SetText(m_carGhostTimes[carIndex], Format("{0:F2}s", ghost->RaceDuration));
}

void PvGTestRaceScreen::ClearGhost(size_t carIndex) {
    // Runs at each change of an upgrade, mostly with nothing to clear.
    if (!m_pvgTestRacePayload->Ghosts.at(carIndex)) return;
    m_pvgTestRacePayload->ClearGhost(static_cast<int>(carIndex));
    ShowGhost(carIndex);
}

void PvGTestRaceScreen::OnCarUseGhostRecordingToggled(int32_t carIndex) {
    const auto i = static_cast<size_t>(carIndex);
    m_pvgTestRacePayload->UseGhostRecordings.at(i) = m_carUseGhostRecordingToggles[i]->IsOn();
    // The time is shown only while the recording is used, so it has to be updated too.
    ShowGhost(i);
}

// The car then drives by itself: changed upgrades end the recording.
void PvGTestRaceScreen::OnCarLoadSettingsFromGhostClicked(int32_t carIndex) {
    const auto i = static_cast<size_t>(carIndex);
    // Keeps its own hold on the ghost. The first level that RefreshFromGhost changes can clear the
    // payload's one through the change event, while the rest is still being read.
    const Shared<Ghost> ghost = m_pvgTestRacePayload->Ghosts.at(i);
    if (!ghost) return;
    OnCarConfigurePanelClicked(carIndex);
    m_carConfigurePanels[i]->RefreshFromGhost(*ghost);
}

void PvGTestRaceScreen::OnRaceClicked() {
    // Hands over the screen's own payload and takes back other waiting races. This has to happen
    // before the scene changes.
    PvGTestRaceController::SetPvGTestRacePayload(m_pvgTestRacePayload);
    SplashScreenData::GoToScene(m_pvgTestRacePayload->TrackName, SplashScreenData::RevealImageType::Daytime);
}

}  // namespace torvex::game
