/*
 * Edits the upgrades of the test race's player car or ghost car and keeps them in the settings for
 * later runs. LoadVantorPrefs brings saved choices into the payload, and Setup shows those of the
 * player's car in m_upgradeRows. The rows write each change into the payload; the callbacks set in
 * OnCreate then save it and route an event. m_targetCar decides whose keys and levels are used, so
 * it has to match the car that the rows show.
 */
#include "tools/test_races/upgrades_panel.h"

#include "engine/uikit/label.h"

namespace torvex::game {

using Choices = TestRaceChoices;

DESCRIBE(TestRaceUpgradesPanel, EventSubscriber) {
    FIELDS(m_upgradeRows, m_upgradeTotal);
    OPERATIONS(OnResetUpgradesClicked);
}

std::string TestRaceUpgradesPanel::LevelKey(TargetCar target, CarUpgradeType type) {
    return Format(
        target == TargetCar::Ghost ? kTestRaceGhostUpgradesLevelKey : Choices::kTestRaceUpgradesLevelKey,
        NameOf(type));
}
// The part's name and the slot are put together without a separator: for a part named X, slot 1 of
// the ghost is "TestRaceGhostAugmentX1".
std::string TestRaceUpgradesPanel::AugmentKey(TargetCar target, CarUpgradeType type, int32_t slot) {
    return Format(target == TargetCar::Ghost ? kTestRaceGhostAugmentKey : Choices::kTestRaceAugmentKey,
                  NameOf(type), slot);
}

void TestRaceUpgradesPanel::LoadVantorPrefs(const Shared<TestRacePayload>& payload) {
    const auto load = [](TargetCar target, const Shared<CarData>& car, CarDebugUpgradeLevels& levels) {
        for (const CarUpgradeType type : CarRules::kCarUpgradeTypes) {
            // A payload may lack one of the cars; the levels for it then stay as they are.
            if (!car) return;
            // Without a usable saved level the payload keeps the one it has.
            if (const auto level =
                    Choices::SavedLevel(LevelKey(target, type), *car,
                                        "Saved " + NameOf(type) + " upgrade level is out of range!"))
                levels.SetUpgradeLevel(type, *level);
            // The settings hold a place in this list and not the augment itself, so the list of
            // the same car and part is needed to read it back.
            const Choices::Augments augments = Choices::CollectAugments(*car, type);
            for (int32_t slot = 0; slot < levels.GetAugmentSlotAmount(type); ++slot)
                levels.SetAugmentLevel(type, slot,
                                       Choices::SavedAugment(AugmentKey(target, type, slot), augments));
        }
    };
    load(TargetCar::MainCar, payload->CarData(), payload->CarDebugUpgradeLevels);
    load(TargetCar::Ghost, payload->GhostCarData(), payload->CarDebugGhostUpgradeLevels);
}

void TestRaceUpgradesPanel::OnCreate() {
    EventSubscriber::OnCreate();
    // The rows have already changed the payload when this runs, so ShowTotal counts the new level.
    m_upgradeRows->onLevelChanged = [this](CarUpgradeType type, int32_t level) {
        Choices::Settings().SetInt(LevelKey(m_targetCar, type), level);
        ShowTotal();
        EventRouter::Route(TestRaceUIEventCode::CarUpgradeLevelChanged, List<Value>{type, level});
    };
    m_upgradeRows->onAugmentChanged = [this](CarUpgradeType type, int32_t slot, int32_t choice) {
        // The place in the list is saved, while the event carries the augment found there.
        Choices::Settings().SetInt(AugmentKey(m_targetCar, type, slot), choice);
        const auto& augment = m_upgradeRows->AugmentsOf(type)[static_cast<size_t>(choice)];
        EventRouter::Route(TestRaceUIEventCode::CarUpgradeAugmentChanged, List<Value>{type, slot, augment});
    };
}

void TestRaceUpgradesPanel::Subscribe() {
    using Code = TestRaceUIEventCode;
    // The first two events say that a car was replaced, and redraw the rows only if it is the one
    // being edited. The other two switch the rows to a car.
    SubscribeTo(Code::CarChanged, &TestRaceUpgradesPanel::OnCarChanged);
    SubscribeTo(Code::GhostCarChanged, &TestRaceUpgradesPanel::OnGhostCarChanged);
    SubscribeTo(Code::ConfigureMainCar, &TestRaceUpgradesPanel::OnOpenConfigureMainCar);
    SubscribeTo(Code::ConfigureGhostCar, &TestRaceUpgradesPanel::OnOpenConfigureGhostCar);
}

void TestRaceUpgradesPanel::Setup(const Shared<TestRacePayload>& payload) {
    m_testRacePayload = payload;
    if (payload) Edit(TargetCar::MainCar);
}

CarDebugUpgradeLevels& TestRaceUpgradesPanel::LevelsOf(TargetCar target) const {
    return target == TargetCar::Ghost ? m_testRacePayload->CarDebugGhostUpgradeLevels
                                      : m_testRacePayload->CarDebugUpgradeLevels;
}

// It may have fewer levels than the one before it.
void TestRaceUpgradesPanel::TakeOther(TargetCar target) {
    // A car may be chosen before Setup has supplied a payload; there is nothing to save then.
    if (!m_testRacePayload) return;
    // Saves what the payload now holds for this car, whether or not it is on show. Otherwise the
    // keys would keep the levels of the car before it.
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes)
        Choices::Settings().SetInt(LevelKey(target, type), LevelsOf(target).GetUpgradeLevel(type));
    if (m_targetCar == target) Edit(target);
}

void TestRaceUpgradesPanel::Edit(TargetCar target) {
    // Set first, because ShowTotal and the callbacks of the rows go by it.
    m_targetCar = target;
    // The rows keep a pointer to these levels, which lie inside the payload, so m_testRacePayload
    // must hold on to it while they are in use.
    m_upgradeRows->Edit(
        target == TargetCar::Ghost ? m_testRacePayload->GhostCarData() : m_testRacePayload->CarData(),
        LevelsOf(target));
    ShowTotal();
}

void TestRaceUpgradesPanel::ShowTotal() {
    const int32_t total = LevelsOf(m_targetCar).GetTotalUpgradeLevel();
    // Adds one for each part, as the sliders count from 1: a total of 4 over six parts reads "10
    // levels".
    SetText(m_upgradeTotal, Format("{0} levels", total + CarRules::kNumCarUpgradeTypes));
}

}  // namespace torvex::game
