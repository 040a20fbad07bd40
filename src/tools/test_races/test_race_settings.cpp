/*
 * Turns a test race payload into a record that can be written as JSON, and such a record back into
 * a payload. Saving builds a TestRaceSaveData from the payload, turns it into text and replaces
 * the file with it; loading reads and parses the text, then lets the record fill a new payload
 * step by step. Both directions share the switch table and rely on positions in lists, for upgrade
 * types, slots and opponents alike. Errors thrown by the helpers end in LoadData, which logs them
 * and keeps what was filled in before. The two dialog functions wrap the same load and save once a
 * path is chosen.
 */
#include "tools/test_races/test_race_settings.h"

#include "core/complete_json.h"
#include "core/files.h"
#include "core/path.h"
#include "engine/store/data_folder.h"
#include "game/data/cars/car_rules.h"
#include "game/data/races/race_database.h"
#include "tools/file_dialog.h"

namespace torvex::game {
namespace {

using Save = TestRaceSaveData;

Save::Id IdOf(const Guid& id) { return id.ToString(); }
// An empty text is stored as null. Loading turns null back into an empty text with value_or, so
// the payload sees no difference.
Save::Id TextOrNone(const std::string& text) { return text.empty() ? std::nullopt : Save::Id(text); }
Save::Id NameOfLook(const Shared<CarVariant>& look) { return look ? Save::Id(look->Name) : std::nullopt; }

// Throws instead of returning an empty id, so a damaged id stops the loading at this point and
// gets into the log with its text.
Guid ParseId(const std::string& text) {
    const auto id = Guid::Parse(text);
    if (!id) throw Error("\"" + text + "\" is no GUID");
    return *id;
}

// A slash in the name becomes two underscores before the resource is loaded, so "a/b/c" is looked
// up as "a__b__c". The search goes on from the place of the last replacement, which holds an
// underscore by then, so the loop ends.
Shared<CarVariant> LoadLook(std::string name) {
    for (size_t slash = name.find('/'); slash != name.npos; slash = name.find('/', slash))
        name.replace(slash, 1, "__");
    return CarVariant::Load(name);
}

// Pairs each saved switch with its place in the payload. Saving and loading both walk this table,
// so a new switch needs a line here as well as a key in DESCRIBE below; without the line it would
// keep its default in the file and be ignored on loading.
constexpr std::pair<bool Save::*, bool TestRacePayload::*> kSwitches[] = {
    {&Save::m_playerControlled, &TestRacePayload::PlayerControlled},
    {&Save::m_oneVersusOne, &TestRacePayload::OneVersusOne},
    {&Save::m_fullRace, &TestRacePayload::FullRace},
    {&Save::m_showHUD, &TestRacePayload::ShowHUD},
    {&Save::m_useFastestRacingLine, &TestRacePayload::UseFastestRacingLine},
    {&Save::m_ghostMode, &TestRacePayload::GhostMode},
    {&Save::m_ghostModeMatchUpgrades, &TestRacePayload::GhostModeMatchUpgrades},
    {&Save::m_matchPlayerUpgrades, &TestRacePayload::MatchPlayerUpgrades},
    {&Save::m_forceFactoryWheelColor, &TestRacePayload::ForceFactoryWheelColor},
    {&Save::m_pickSplineSide, &TestRacePayload::PickSplineSide},
    {&Save::m_isSuperBoostBossEvent, &TestRacePayload::IsSuperBoostEvent},
    {&Save::m_seeRaceStartCameras, &TestRacePayload::SeeRaceStartCameras},
    {&Save::m_simulateStartlineGhostOffset, &TestRacePayload::SimulateStartlineGhostOffset},
    {&Save::m_seeRaceFinish, &TestRacePayload::SeeRaceFinish},
    {&Save::m_playerSuperBoostModeActive, &TestRacePayload::PlayerSuperBoostModeActive},
    {&Save::m_smashRace, &TestRacePayload::SmashRace},
};

Save::Levels LevelsOf(const CarDebugUpgradeLevels& levels) {
    return Save::Levels(std::vector(levels.GetUpgradeLevels().begin(), levels.GetUpgradeLevels().end()));
}

// Adds one list per upgrade type in the order of GetAllAugments, because LoadAugments takes the
// position as the CarUpgradeType.
Save::Augments AugmentsOf(const CarDebugUpgradeLevels& levels) {
    const auto augments = Save::Augments::New();
    for (const auto& slots : levels.GetAllAugments()) augments.Add(List<Save::Id>(slots));
    return augments;
}

// Position i is the level of upgrade type i. Both checks come before the first level is set, so a
// list that is null or too long changes nothing; a shorter one leaves the remaining types as they
// were.
void LoadLevels(const Save::Levels& saved, CarDebugUpgradeLevels& levels) {
    if (!saved.Exists()) throw Error("the upgrade levels are null");
    if (saved.Count() > CarRules::kNumCarUpgradeTypes)
        throw Error(Format("there are {0} upgrade levels, expected {1}", saved.Count(),
                           CarRules::kNumCarUpgradeTypes));
    for (int i = 0; i < saved.Count(); ++i) levels.SetUpgradeLevel(static_cast<CarUpgradeType>(i), saved[i]);
}

void LoadAugments(const Save::Augments& saved, CarDebugUpgradeLevels& levels) {
    if (!saved.Exists()) throw Error("the augments are null");
    // Types beyond the known ones are skipped here, whereas LoadLevels refuses a list that is too
    // long.
    for (int type = 0; type < std::min(saved.Count(), CarRules::kNumCarUpgradeTypes); ++type) {
        const List<Save::Id>& slots = saved[type];
        for (int slot = 0; slot < slots.Count(); ++slot) {
            const Save::Id& id = slots[slot];
            // A null or empty id means an empty slot and is not parsed, while a malformed one
            // throws. Without an augment nothing is set, so the slot keeps what the payload had.
            const auto augment = id && !id->empty() ? CarUpgradesDatabase::GetAugment(ParseId(*id)) : nullptr;
            if (augment) levels.SetAugmentLevel(static_cast<CarUpgradeType>(type), slot, augment);
        }
    }
}

}  // namespace

// The texts are the keys in the file. A member can be renamed freely as long as its key stays, but
// a changed key no longer matches files saved earlier.
DESCRIBE(TestRaceSaveData, Record) {
    KEYS("m_carDataGuid", m_carDataGuid, "m_ghostCarDataGuid", m_ghostCarDataGuid, "m_carVariantName",
         m_carVariantName, "m_raceEventGuid", m_raceEventGuid, "m_carUpgradeLevelsPerType",
         m_carUpgradeLevelsPerType, "m_carUpgradeAugmentPerType", m_carUpgradeAugmentPerType,
         "m_ghostCarUpgradeLevelsPerType", m_ghostCarUpgradeLevelsPerType, "m_ghostCarUpgradeAugmentPerType",
         m_ghostCarUpgradeAugmentPerType, "m_trackName", m_trackName, "m_trackPrefab", m_trackPrefab);
    KEYS("m_playerControlled", m_playerControlled, "m_oneVersusOne", m_oneVersusOne, "m_fullRace", m_fullRace,
         "m_showHUD", m_showHUD, "m_useFastestRacingLine", m_useFastestRacingLine, "m_ghostMode", m_ghostMode,
         "m_ghostModeMatchUpgrades", m_ghostModeMatchUpgrades, "m_matchPlayerUpgrades", m_matchPlayerUpgrades,
         "m_forceFactoryWheelColor", m_forceFactoryWheelColor, "m_pickSplineSide", m_pickSplineSide);
    KEYS("m_isSuperBoostBossEvent", m_isSuperBoostBossEvent, "m_seeRaceStartCameras", m_seeRaceStartCameras,
         "m_simulateStartlineGhostOffset", m_simulateStartlineGhostOffset, "m_seeRaceFinish", m_seeRaceFinish,
         "m_playerSuperBoostModeActive", m_playerSuperBoostModeActive, "m_smashRace", m_smashRace,
         "m_race_opponents", m_race_opponents);
}
DESCRIBE(TestRaceSaveData::OpponentData, Record) {
    KEYS("CarDataGuid", CarDataGuid, "CarVariantName", CarVariantName, "OpponentParams", OpponentParams,
         "GridSlot", GridSlot);
}

// Expects a fresh record: car and look are written only if the opponent has them, and otherwise
// stay as they are, null in a new record.
void TestRaceSaveData::OpponentData::SetSaveData(const TestRacePayload::OpponentData& opponent) {
    if (opponent.CarData) CarDataGuid = IdOf(opponent.CarData->Guid);
    if (opponent.CarVariant) CarVariantName = opponent.CarVariant->Name;
    OpponentParams = TextOrNone(opponent.OpponentParams);
    GridSlot = opponent.GridSlot;
}

// Car and look are replaced only when the file names them; parameters and grid slot are
// overwritten in any case, with an empty text for null.
void TestRaceSaveData::OpponentData::LoadSaveData(TestRacePayload::OpponentData& opponent) const {
    if (CarDataGuid && !CarDataGuid->empty())
        opponent.CarData = CarDatabase::GetByGUID(ParseId(*CarDataGuid));
    if (CarVariantName && !CarVariantName->empty()) opponent.CarVariant = LoadLook(*CarVariantName);
    opponent.OpponentParams = OpponentParams.value_or("");
    opponent.GridSlot = GridSlot;
}

// Gives the lists their full size from the start: a zero level and an augment list for each
// upgrade type, and a null for each possible opponent. The other constructor delegates to this
// one, so a save without a payload still has lists of these lengths.
TestRaceSaveData::TestRaceSaveData()
    : m_carUpgradeLevelsPerType(std::vector<int32_t>(CarRules::kNumCarUpgradeTypes)),
      m_ghostCarUpgradeLevelsPerType(std::vector<int32_t>(CarRules::kNumCarUpgradeTypes)),
      m_carUpgradeAugmentPerType(Augments::Items(CarRules::kNumCarUpgradeTypes)),
      m_ghostCarUpgradeAugmentPerType(Augments::Items(CarRules::kNumCarUpgradeTypes)),
      m_race_opponents(std::vector<Shared<OpponentData>>(TestRacePayload::kNumOpponents)) {}

TestRaceSaveData::TestRaceSaveData(const Shared<TestRacePayload>& payload) : TestRaceSaveData() {
    if (!payload) return;
    const TestRacePayload& from = *payload;
    if (from.CarData()) m_carDataGuid = IdOf(from.CarData()->Guid);
    if (from.GhostCarData()) m_ghostCarDataGuid = IdOf(from.GhostCarData()->Guid);
    m_carVariantName = NameOfLook(from.CarVariant);
    if (from.RaceEventData) m_raceEventGuid = IdOf(from.RaceEventData->ID);
    m_carUpgradeLevelsPerType = LevelsOf(from.CarDebugUpgradeLevels);
    m_carUpgradeAugmentPerType = AugmentsOf(from.CarDebugUpgradeLevels);
    m_ghostCarUpgradeLevelsPerType = LevelsOf(from.CarDebugGhostUpgradeLevels);
    m_ghostCarUpgradeAugmentPerType = AugmentsOf(from.CarDebugGhostUpgradeLevels);
    m_trackName = TextOrNone(from.TrackName);
    m_trackPrefab = TextOrNone(from.TrackPrefab);
    for (const auto& [saved, wish] : kSwitches) this->*saved = from.*wish;
    // An opponent keeps its position: if the one at 1 is null, 1 stays null in the record and the
    // next is still written at 2. The smaller count is the limit because a payload filled from a
    // race has as many entries as that race, not necessarily kNumOpponents.
    for (int i = 0; i < std::min(m_race_opponents.Count(), from.RaceOpponents.Count()); ++i) {
        if (!from.RaceOpponents[i]) continue;
        m_race_opponents[i] = Make<OpponentData>();
        m_race_opponents[i]->SetSaveData(*from.RaceOpponents[i]);
    }
}

// The order of the steps decides what survives a bad file. If an augment id of the player's car is
// malformed, for example, the cars, look, race and the player's levels are already loaded, but the
// ghost's upgrades, track, switches and opponents are not.
void TestRaceSaveData::LoadTestRacePayload(TestRacePayload& payload) const {
    const auto isSet = [](const Id& id) { return id && !id->empty(); };
    if (isSet(m_carDataGuid)) payload.SetCarData(CarDatabase::GetByGUID(ParseId(*m_carDataGuid)));
    if (isSet(m_ghostCarDataGuid))
        payload.SetGhostCarData(CarDatabase::GetByGUID(ParseId(*m_ghostCarDataGuid)));
    if (isSet(m_carVariantName)) payload.CarVariant = LoadLook(*m_carVariantName);
    if (isSet(m_raceEventGuid))
        payload.RaceEventData = RaceEventsDatabase::GetRaceEventByGUID(ParseId(*m_raceEventGuid));
    LoadLevels(m_carUpgradeLevelsPerType, payload.CarDebugUpgradeLevels);
    LoadAugments(m_carUpgradeAugmentPerType, payload.CarDebugUpgradeLevels);
    LoadLevels(m_ghostCarUpgradeLevelsPerType, payload.CarDebugGhostUpgradeLevels);
    LoadAugments(m_ghostCarUpgradeAugmentPerType, payload.CarDebugGhostUpgradeLevels);
    payload.TrackName = m_trackName.value_or("");
    payload.TrackPrefab = m_trackPrefab.value_or("");
    for (const auto& [saved, wish] : kSwitches) payload.*wish = this->*saved;

    // Checked last, so a file without opponents still delivers everything else.
    if (!m_race_opponents.Exists()) throw Error("the opponents are null");
    for (int i = 0; i < std::min(m_race_opponents.Count(), payload.RaceOpponents.Count()); ++i) {
        Shared<TestRacePayload::OpponentData>& opponent = payload.RaceOpponents[i];
        // A null in the file empties the payload's place, while places beyond the end of the
        // file's list are left alone.
        if (!m_race_opponents[i])
            opponent = nullptr;
        else {
            // An opponent that is already there is filled in place, so others who share it see the
            // loaded values.
            if (!opponent) opponent = Make<TestRacePayload::OpponentData>();
            m_race_opponents[i]->LoadSaveData(*opponent);
        }
    }
}

// ---------------------------------------------------------------- the file

Shared<TestRacePayload> TestRaceDataLoader::LoadData(const std::string& filePath) {
    // Without a readable file the answer is null, with nothing logged here.
    const std::optional<std::string> text = ReadFile(filePath);
    if (!text) return nullptr;
    Shared<TestRaceSaveData> saved;
    try {
        // An empty text is not given to the parser. The record stays null and is reported below,
        // and the caller gets a new payload with its defaults rather than null.
        if (!text->empty()) saved = ParseJson<TestRaceSaveData>(*text);
    } catch (const JsonError& error) {
        // Text that can't be parsed yields no payload at all, unlike an error in the second part,
        // where the half-filled payload is still returned.
        Debug::LogException(error, "reading {0}", filePath);
        return nullptr;
    }
    const auto payload = Make<TestRacePayload>();
    try {
        if (!saved) throw Error("the file is empty");
        saved->LoadTestRacePayload(*payload);
    } catch (const Error& error) {
        Debug::LogException(error, "loading the test race of {0}", filePath);
    }
    return payload;
}

bool TestRaceDataLoader::SaveData(const Shared<TestRacePayload>& payload, const std::string& filePath) {
    return ReplaceFile(filePath, ToCompleteJson(TestRaceSaveData(payload)));
}

void TestRaceDataLoader::TryLoadData(
    std::function<void(const Shared<TestRacePayload>& payload, const std::string& path)> done) {
    FileDialog::OpenFile("Load Test Race Settings...", DataFolder(), "json",
                         [done](const std::optional<std::string>& path) {
                             // Cancelling gives null and an empty path; a file that failed to load
                             // gives null with its path, so the receiver can tell the two apart.
                             done(path ? LoadData(*path) : nullptr, path.value_or(""));
                         });
}

void TestRaceDataLoader::TrySaveAsData(const Shared<TestRacePayload>& payload,
                                       std::function<void(bool isSaved, const std::string& path)> done) {
    // The dialog gets the extension separately, so "TestRaceSettings.json" is offered as
    // "TestRaceSettings".
    FileDialog::SaveFile("Save Test Race Settings...", DataFolder(),
                         Path::GetFileNameWithoutExtension(kDefaultFileName), "json",
                         [payload, done](const std::optional<std::string>& path) {
                             // Nothing is written after a cancel, as the missing path ends the
                             // condition first. The payload is held by the callback, so the file
                             // receives its state at the moment of the choice, not at the opening
                             // of the dialog.
                             done(path && SaveData(payload, *path), path.value_or(""));
                         });
}

}  // namespace torvex::game
