// What the test-race screens offer, and what they remember of it between runs.
#pragma once

#include "core/local_settings.h"
#include "engine/uikit/screens/names.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/races/race_event_data.h"

namespace torvex {
class Image;
class Label;
class Toggle;
class VantorDropdown;
}  // namespace torvex

namespace torvex::game {

struct TestRacePayload;

struct TestRaceChoices {
    // ---- remembered on this device; several screens share these keys
    static constexpr const char *kTestRaceCarGUIDKey = "TestRaceCarGUID",
                                *kTestRaceGhostCarGUIDKey = "TestRaceGhostCarGUID",
                                *kTestRaceTrackNameKey = "TestRaceTrackName",
                                *kTestRaceUpgradesLevelKey = "TestRaceUpgrade{0}Level",
                                *kTestRaceAugmentKey = "TestRaceAugment{0}{1}",
                                *kTestRaceSeeRaceFinishNameKey = "TestRaceSeeRaceFinish",
                                *kTestRaceSeeStartCamerasNameKey = "TestRaceSeeStartCameras",
                                *kTestRaceSimulateStartlineGhostOffsetNameKey =
                                    "TestRaceSimulateStartlineGhostOffset";

    static LocalSettings Settings() { return {}; }
    static bool IsOn(const std::string& key, bool otherwise = false);  // kept as "YES" or "NO"
    static void SetOn(const std::string& key, bool isOn);
    // Where the remembered text stands in a list. A text that isn't there any more is forgotten, with that error in the
    // log, and the first entry counts.
    static int PositionOf(const std::string& key, const std::vector<std::string>& entries, const char* error);
    static int PositionOfCar(const std::string& key, const std::string& error);

    // None when nothing is remembered, or, with that error, more than the car can have.
    static std::optional<int32_t> SavedLevel(const std::string& key, const CarData& car,
                                             const std::string& error);

    // ---- tracks: each layout as "BeachCoast_Day-Tier1_1_CliffBeach"
    static std::vector<std::string> TrackScenes();
    static std::vector<std::string> TracksIn(const std::string& scene);  // sorted
    static std::vector<std::string> AllTracks();                         // sorted
    static std::pair<std::string, std::string> SplitTrack(
        const std::string& track);                                             // the scene, and the layout
    static void SetTrack(TestRacePayload& payload, const std::string& track);  // in place of a race

    // ---- drives that developers have kept on this device
    static std::vector<std::string> RecordedDrives();  // sorted

    // ---- races
    // With its own track, drivers and opponents.
    static void SetRaceEvent(TestRacePayload& payload, const Shared<RaceEventData>& race);
    static Shared<CarData> LentCar(const TestRacePayload& payload);  // that the race gives to the player
    static void StartRace(const Shared<TestRacePayload>& payload, ScreenNames returnTo);
    static bool IsSuperBoostEvent(const RaceEventData& race);  // against a boss who boosts all the time
    static bool IsDailyBattle(const RaceEventData& race);
    static std::string UnlockedText(const TestRacePayload& payload);  // whether the car may enter the race
    static int32_t CarPP(const TestRacePayload& payload);
    // How hard the race is for the car; the label stands in when nobody knows.
    static void ShowDifficulty(const TestRacePayload& payload, const Ref<Toggle>& ignoresOverrides,
                               const Ref<Image>& image, const Ref<Label>& notAvailable);

    // From the factory, and as rivals drive it.
    static std::vector<Shared<CarVariant>> LooksOf(const CarData& car);

    // ---- augments that fit a part of the car: none, then the weakest first
    using Augments = std::vector<Shared<UpgradeAugmentsData>>;
    static Augments CollectAugments(const CarData& car, CarUpgradeType type);
    static std::string TextOf(const Shared<UpgradeAugmentsData>& augment);  // "+5% Cold-air intake"
    // Remembered as its place in that list. A place that has none is forgotten.
    static Shared<UpgradeAugmentsData> SavedAugment(const std::string& key, const Augments& augments);
    static int32_t UnlockedSlots(const CarData& car, CarUpgradeType type, int32_t level);
};

}  // namespace torvex::game
