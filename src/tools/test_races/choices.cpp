/*
 * Builds the lists that the test-race screens offer, reads back remembered choices and fills the
 * payload for a race. Lists can change between runs, so remembered positions, levels and augments
 * are checked against the current data, and those that don't fit are deleted. A payload is aimed
 * at a bare track by SetTrack or at a race by SetRaceEvent; StartRace then hands it to the
 * controller and changes the scene.
 */
#include "tools/test_races/choices.h"

#include <filesystem>

#include "engine/uikit/control.h"
#include "game/cars/ghost_recording.h"
#include "game/data/races/event_difficulties.h"
#include "game/data/races/race_database.h"
#include "game/popups/splash_screen_data.h"
#include "tools/test_races/test_race_controller.h"
#include "tools/test_races/test_scenes.h"
#include "tools/test_races/track_select.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// The list may hold empty entries, which are skipped.
bool Holds(const TierEvent::Races& races, const Guid& id) {
    return std::ranges::any_of(races, [&](const auto& race) { return race && race->RaceEventGuid == id; });
}

}  // namespace

// ---------------------------------------------------------------- remembered

bool TestRaceChoices::IsOn(const std::string& key, bool otherwise) {
    const auto text = Settings().TryGetString(key);
    // The fallback counts only when nothing is saved; a saved text other than "YES" means off.
    return text ? *text == "YES" : otherwise;
}
void TestRaceChoices::SetOn(const std::string& key, bool isOn) {
    Settings().SetString(key, isOn ? "YES" : "NO");
}

int TestRaceChoices::PositionOf(const std::string& key, const std::vector<std::string>& entries,
                                const char* error) {
    const auto saved = Settings().TryGetString(key);
    if (!saved) return 0;
    const auto found = std::ranges::find(entries, *saved);
    if (found != entries.end()) return static_cast<int>(found - entries.begin());
    Debug::LogError("{0}", error);
    // With the key gone, the next call returns 0 at once, without logging the error again.
    Settings().Delete(key);
    return 0;
}

int TestRaceChoices::PositionOfCar(const std::string& key, const std::string& error) {
    const auto saved = Settings().TryGetString(key);
    if (!saved) return 0;
    // Text that can't be parsed is looked up as a default Guid, so it needs no error path of its
    // own.
    const int position = CarDatabase::GetIndexByGUID(Guid::Parse(*saved).value_or(Guid()));
    if (position >= 0) return position;
    Debug::LogError("{0}", error);
    Settings().Delete(key);
    return 0;
}

std::optional<int32_t> TestRaceChoices::SavedLevel(const std::string& key, const CarData& car,
                                                   const std::string& error) {
    const auto saved = Settings().TryGetInt(key);
    const auto upgrades = CarUpgradesDatabase::GetUpgradesData(car.Tier);
    // Without upgrade data the saved level can't be judged, so it is kept and no error is logged.
    if (!saved || !upgrades) return std::nullopt;
    // Levels count from 0, so a car's number of levels stands for its last one.
    const int32_t levels = upgrades->NumLevels(car.Stars);
    // With 5 levels, a saved 4 stays 4, 5 becomes 4, and 6 is forgotten. The inner max keeps the
    // result at 0 for a car without levels.
    if (*saved >= 0 && *saved <= levels) return std::min(*saved, std::max(levels - 1, 0));
    Debug::LogError("{0}", error);
    Settings().Delete(key);
    return std::nullopt;
}

// ---------------------------------------------------------------- tracks

std::vector<std::string> TestRaceChoices::TrackScenes() {
    return Filter(Resources::Names("scenes"),
                  [](const std::string& scene) { return !TrackSelect::TrackPrefabNames(scene).empty(); });
}

std::vector<std::string> TestRaceChoices::TracksIn(const std::string& scene) {
    auto tracks = Map(TrackSelect::TrackPrefabNames(scene),
                      [&](const std::string& layout) { return scene + "-" + layout; });
    std::ranges::sort(tracks);
    return tracks;
}

std::vector<std::string> TestRaceChoices::AllTracks() {
    std::vector<std::string> all;
    for (const std::string& scene : TrackScenes()) all = Concatenate(std::move(all), TracksIn(scene));
    // Each scene's tracks are sorted already, but they were joined in the order of the scenes, so
    // the whole list needs its own sort.
    std::ranges::sort(all);
    return all;
}

std::pair<std::string, std::string> TestRaceChoices::SplitTrack(const std::string& track) {
    const std::vector<std::string> names = Split(track, '-');
    // Undoes the joining in TracksIn and relies on neither name having a "-" in it, as only the
    // first two pieces are used. A text without "-" gives an empty layout.
    return {names[0], names.size() > 1 ? names[1] : ""};
}

void TestRaceChoices::SetTrack(TestRacePayload& payload, const std::string& track) {
    // StartRace prefers the scene of a race event, so one left in the payload would win over the
    // track chosen here.
    payload.RaceEventData = nullptr;
    payload.IsSuperBoostEvent = false;
    std::tie(payload.TrackName, payload.TrackPrefab) = SplitTrack(track);
}

std::vector<std::string> TestRaceChoices::RecordedDrives() {
    std::vector<std::string> names;
    std::error_code error;  // nobody has recorded one yet
    // With the error argument, a folder that can't be opened gives an empty loop instead of an
    // exception.
    for (const auto& file : std::filesystem::directory_iterator(GhostFiles::GhostFolderPath(), error))
        if (file.path().extension() == ".dat") names.push_back(file.path().stem());
    std::ranges::sort(names);
    return names;
}

// ---------------------------------------------------------------- races

void TestRaceChoices::SetRaceEvent(TestRacePayload& payload, const Shared<RaceEventData>& race) {
    payload.RaceEventData = race;
    payload.IsSuperBoostEvent = IsSuperBoostEvent(*race);
    // Puts the options into a fixed state, so that settings from an earlier test on a bare track
    // don't carry over into the event.
    payload.FullRace = true;
    payload.OneVersusOne = payload.UseFastestRacingLine = payload.GhostMode = payload.MatchPlayerUpgrades =
        payload.PickSplineSide = false;
}

Shared<CarData> TestRaceChoices::LentCar(const TestRacePayload& payload) {
    const Shared<RaceEventData>& race = payload.RaceEventData;
    // None both without a race and when the race names no variant for the player.
    const bool lendsOne = race && !race->PlayerCarVariant.empty();
    return lendsOne ? CarDatabase::GetByVariant(CarVariant::Load(race->PlayerCarVariant)) : nullptr;
}

void TestRaceChoices::StartRace(const Shared<TestRacePayload>& payload, ScreenNames returnTo) {
    TestRace::screenOfLastRace = returnTo;
    // The payload has to be handed over before the scene change below, which passes on only the
    // scene's name.
    TestRaceController::SetTestRacePayload(payload);
    SplashScreenData::GoToScene(
        payload->RaceEventData ? payload->RaceEventData->TrackSceneName() : payload->TrackName,
        SplashScreenData::RevealImageType::Daytime);
}

bool TestRaceChoices::IsSuperBoostEvent(const RaceEventData& race) {
    for (const Shared<TierData>& tier : TierDatabase::All())
        for (const Shared<TierEvent>& boss : tier->BossEvents)
            for (const Shared<TierRaceEventData>& reference : boss->RaceEvents)
                if (reference && reference->RaceEventGuid == race.ID) return reference->IsBossSuperBoostEvent;
    return false;
}

bool TestRaceChoices::IsDailyBattle(const RaceEventData& race) {
    return std::ranges::any_of(TierDatabase::All(), [&](const Shared<TierData>& tier) {
        return tier->DailyBattleEvent && Holds(tier->DailyBattleEvent->RaceEvents, race.ID);
    });
}

std::string TestRaceChoices::UnlockedText(const TestRacePayload& payload) {
    // The payload must have a race event here, as it is used without a test.
    const RaceEventData& race = *payload.RaceEventData;
    // A daily battle takes cars of other tiers, so for it only the PP below count. Without a car
    // there is no mismatch to report.
    if (payload.CarData() && payload.CarData()->Tier != race.Tier && !IsDailyBattle(race))
        return "Event Unlocked: N/A - Tier mismatch";
    // Reaching the minimum exactly is enough: with a MinPP of 300, 300 is unlocked and 299 is not.
    return CarPP(payload) < race.MinPP ? "Event Unlocked: No" : "Event Unlocked: Yes";
}

int32_t TestRaceChoices::CarPP(const TestRacePayload& payload) {
    return CarRules::CalculateUpgradedPP(payload.CarData(),
                                         payload.CarDebugUpgradeLevels.GetTotalUpgradeLevel());
}

void TestRaceChoices::ShowDifficulty(const TestRacePayload& payload, const Ref<Toggle>& ignoresOverrides,
                                     const Ref<Image>& image, const Ref<Label>& notAvailable) {
    if (!image || !notAvailable) return;
    const Shared<RaceEventData>& race = payload.RaceEventData;
    const auto& difficulties = EventDifficultiesAsset::Get();
    // Stays null without a race, without a car, or when the asset has no data for this car on this
    // layout; the label then takes the place of the image.
    const CarTrackData* const track = race && payload.CarData() ? difficulties->CarTrackDataForCarData(
                                                                      *payload.CarData(), race->TrackPrefab)
                                                                : nullptr;
    if (track) {
        const CarDebugUpgradeLevels& levels = payload.CarDebugUpgradeLevels;
        const float playerPP =
            CarRules::CalculatePPForTrack(*track, levels.GetTotalUpgradeLevel(), levels.GetAugmentTotalPP());
        image->SetSprite(
            SpritesPalette::GetRaceDifficultySprite(difficulties->CalculateRaceEventDifficultyIndex(
                *race, playerPP, ignoresOverrides && ignoresOverrides->IsOn())));
    }
    // Both are set on each call, so a widget hidden for an earlier choice comes back.
    SetVisible(image, track != nullptr);
    SetVisible(notAvailable, track == nullptr);
}

std::vector<Shared<CarVariant>> TestRaceChoices::LooksOf(const CarData& car) {
    const auto names = Filter(Resources::Names("data"), [&](const std::string& name) {
        // The "__" keeps out cars whose names only begin alike: "Coupe" finds "Coupe__Red" but not
        // "CoupeGT__Red".
        return name.starts_with(car.PrefabName + "__");
    });
    return Map(names, &CarVariant::Load);
}

// ---------------------------------------------------------------- augments

TestRaceChoices::Augments TestRaceChoices::CollectAugments(const CarData& car, CarUpgradeType type) {
    // The leading null is the "None" entry; it makes place 0 in the list mean no augment.
    Augments augments{nullptr};
    for (const Manufacturer maker : {Manufacturer::None, car.Manufacturer})
        for (const auto& augment : CarUpgradesDatabase::GetAugments(type, maker)) augments.push_back(augment);
    // Sorting starts behind the null entry, because the comparison reads through both pointers.
    // Entries that compare equal keep the order in which they were collected.
    std::ranges::stable_sort(augments.begin() + 1, augments.end(), [](const auto& a, const auto& b) {
        if (a->torque != 0 && b->torque != 0) return a->torque < b->torque;
        if (a->boostduration != 0 && b->boostduration != 0) return a->boostduration < b->boostduration;
        return a->category < b->category;
    });
    return augments;
}

std::string TestRaceChoices::TextOf(const Shared<UpgradeAugmentsData>& augment) {
    if (!augment) return "None";
    // A positive boost duration is shown in preference to torque. A value of 0.05 becomes "+5%",
    // and a negative torque is shown as 0.
    const float bonus = augment->boostduration > 0 ? augment->boostduration : augment->torque;
    return Format("+{0:0.##}% {1}", std::max(bonus, 0.0f) * 100, augment->displayname);
}

Shared<UpgradeAugmentsData> TestRaceChoices::SavedAugment(const std::string& key, const Augments& augments) {
    const auto place = Settings().TryGetInt(key);
    // Place 0 means none, so it is dropped just like a place beyond the end; both give null. The
    // place has a meaning only in a list built the same way as when it was saved.
    if (place && *place > 0 && *place < std::ssize(augments)) return augments[static_cast<size_t>(*place)];
    Settings().Delete(key);
    return nullptr;
}

int32_t TestRaceChoices::UnlockedSlots(const CarData& car, CarUpgradeType type, int32_t level) {
    const auto upgrades = CarUpgradesDatabase::GetUpgradesData(car.Tier);
    // Counts the slots that are open at this level: if they open at 1, 3 and 5, level 3 gives 2.
    // Without upgrade data there are none.
    return upgrades ? static_cast<int32_t>(
                          std::ranges::count_if(upgrades->GetSlotLevels(type, car.Stars),
                                                [level](int32_t opensAt) { return opensAt <= level; }))
                    : 0;
}

}  // namespace torvex::game
