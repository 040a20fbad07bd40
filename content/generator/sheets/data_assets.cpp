/*
 * Lists the jobs that turn sheets into data files, and holds the writers that have no file of
 * their own: tiers, season goals and track lists. DataJobs binds each writer to the sheets that it
 * reads, and nothing is read or written before a job gets its Output. WriteTiers works in two
 * passes, first the tiers and then the races, which it sorts into the events of their tier. The
 * track lists are a separate job, since they also depend on which tracks are drawn.
 */
#include "generator/sheets/data_assets.h"

#include <sstream>

#include "core/format.h"
#include "core/stored_json.h"
#include "game/data/goal_type.h"
#include "game/data/races/race_event_data.h"
#include "generator/sheets/car_assets.h"
#include "generator/sheets/crates.h"
#include "generator/sheets/looks.h"
#include "generator/sheets/race_assets.h"
#include "generator/sheets/sheet_records.h"

namespace torvex::generator {
namespace {

using namespace game;

// Nothing counts these yet, so the season pass can't ask for them.
constexpr GoalTypeEnum kUncountedGoals[] = {GoalTypeEnum::None, GoalTypeEnum::Hold, GoalTypeEnum::BeatTime,
                                            GoalTypeEnum::Collide, GoalTypeEnum::MaxUpgrades};

// The event of a tier that a race belongs to; boss races have several, in the order of their numbers.
Shared<TierEvent> EventOf(const TierData& tier, RaceEventType kind, size_t number) {
    // The other kinds have one event for each tier, and the number is ignored. The result can be
    // null, which WriteTiers refuses.
    if (kind != RaceEventType::Boss && kind != RaceEventType::BossLadder) return tier.GetTierEvent(kind);
    // A reference to the tier's own list, so that events added below stay in the tier. Number 3 on
    // an empty list makes three events, and the first two stay empty until their races come. The
    // number must be at least 1.
    const auto& events = kind == RaceEventType::Boss ? tier.BossEvents : tier.BossLadderEvents;
    while (events.Count() < static_cast<int>(number)) events.Add(Make<TierEvent>());
    return events[static_cast<int64_t>(number) - 1];
}

// The game finds a race of a difficulty by counting those before it: easy ones come first, hard ones last.
void AddByDifficulty(TierEvent& event, const Shared<TierRaceEventData>& race, const Sheet& races,
                     size_t row) {
    // Compared letter by letter, so "easy" is refused.
    const std::string& difficulty = races.Cell(row, "difficulty");
    if (difficulty != "Easy" && difficulty != "Medium" && difficulty != "Hard")
        races.Refuse(row, "difficulty", "\"" + difficulty + "\" is neither Easy, Medium nor Hard");
    // Easy can't follow Medium or Hard, and Medium can't follow Hard. Hard fits anywhere, as
    // nothing comes after it.
    if ((difficulty == "Easy" && !event.RaceEventsMedium.IsEmpty()) ||
        (difficulty != "Hard" && !event.RaceEventsHard.IsEmpty()))
        races.Refuse(row, "difficulty", "it stands behind a harder race of its event");

    // Just one of the three applies, as other texts were refused above.
    if (difficulty == "Easy") event.AddRaceEventEasy(race);
    if (difficulty == "Medium") event.AddRaceEventMedium(race);
    if (difficulty == "Hard") event.AddRaceEventHard(race);
}

void WriteTiers(Output& output, const std::string& tables) {
    const Sheet races(tables, "TierImport"), tiers(tables, "Tiers");
    const Type type = SheetType<TierData>(
        tiers, {{"Guid", "tierid"}, {"DisplayName", "tiername"}, {"EnabledInGame", "tierenabledingame"}});
    TierDatabaseAsset asset;
    // Keeps the order of the sheet, so a row number of Tiers is also the index of its tier in
    // Data. The lookup below relies on that.
    for (size_t row = 0; row < tiers.Rows(); ++row) asset.Data.Add(FromRow<TierData>(tiers, type, row));

    for (size_t row = 0; row < races.Rows(); ++row) {
        const TierData& tier = *asset.Data[static_cast<int64_t>(
            tiers.Find("tierid", races.Cell(row, "tierid"), races, row, "tierid"))];
        // Only the exact text "TRUE" counts; an empty cell or "true" means no.
        const auto race =
            Make<TierRaceEventData>(races.Cell(row, "raceeventname"), races.Id(row, "raceeventid"),
                                    races.Cell(row, "isbosssuperboost") == "TRUE");

        const auto kind = races.Choice<RaceEventType>(row, "raceeventtype");
        // An index of 0 or less counts as 1, because EventOf subtracts 1 to reach its list.
        const auto number = static_cast<size_t>(std::max(races.Whole(row, "tiereventindex"), 1));
        const Shared<TierEvent> event = EventOf(tier, kind, number);
        if (!event) races.Refuse(row, "raceeventtype", "a tier has no races of this kind");
        // Each race sets the name again, so the last row of an event decides it.
        event->DisplayName = races.Cell(row, "tierevent");
        event->AddRaceEvent(race);
        // The races of these two kinds are filed a second time, by difficulty.
        if (kind == RaceEventType::EasyMoney || kind == RaceEventType::DoublePayout)
            AddByDifficulty(*event, race, races, row);
    }
    output.Write("data/TierDatabase.json", ToStoredJson(asset));
    output.Say(Format("{0} tiers", asset.Data.Count()));
}

// The backend reads the sheet itself. A goal that nobody counts would never move.
void CheckSeasonGoals(Output&, const std::string& tables) {
    // Writes nothing. It is a job like the others so that a wrong goal stops the run, and takes an
    // Output only to fit their signature.
    const Sheet goals(tables, "SeasonPassGoals");
    for (size_t row = 0; row < goals.Rows(); ++row)
        if (std::ranges::count(kUncountedGoals, goals.Choice<game::GoalTypeEnum>(row, "type")) > 0)
            goals.Refuse(row, "type", "nobody counts " + goals.Cell(row, "type"));
}

// ---------------------------------------------------------------- tracks

// The layouts of each scene, as far as they are drawn.
void WriteTrackLists(Output& output, const std::string& tables, const std::vector<std::string>& drawn) {
    const Sheet tracks(tables, "Tracks");
    // Sorted by scene, so the files come out in the same order whatever the order of the rows.
    std::map<std::string, std::string> lists;
    for (size_t row = 0; row < tracks.Rows(); ++row) {
        const std::string& name = tracks.Cell(row, "trackprefab");
        if (std::find(drawn.begin(), drawn.end(), name) == drawn.end()) continue;
        std::istringstream scenes(tracks.Cell(row, "trackscenes"));
        // One cell can name several scenes: "A;B" adds the track to both lists. A semicolon at the
        // end adds no empty scene.
        for (std::string scene; std::getline(scenes, scene, ';');)
            lists[scene] +=
                "    - {TrackPrefabName: " + name + ", DefaultLapCount: " + tracks.Cell(row, "laps") + "}\n";
    }
    // A scene without any drawn track has no entry here, so no file is written for it.
    for (const auto& [scene, list] : lists)
        output.Write("data/" + scene + "_TrackList.yaml",
                     "TrackList:\n  m_sceneName: " + scene + "\n  m_trackPrefabData:\n" + list);
}

}  // namespace

std::vector<Job> DataJobs(const std::string& tables) {
    using Sheets = std::vector<std::string>;
    // The sheets are taken by value so that the names in more can be added to them.
    const auto job = [&](const char* name, void (*write)(Output&, const std::string&), Sheets sheets,
                         const Sheets& more = {}) {
        sheets.insert(sheets.end(), more.begin(), more.end());
        // Copies the writer and the path into the job, which can then run after this function and
        // its arguments are gone.
        return Job{name, FilesOf(tables, sheets), [=](Output& output) { write(output, tables); }};
    };
    // Each list has to name the sheets that its writer opens, also those that it only looks things
    // up in. When a writer starts to use another sheet, its name belongs here too.
    return {job("CarDatabase", WriteReplaceable, {"Cars", "Variants", "CustomisationSets"}, SheetsOfCrates()),
            job("CarUpgradesDatabase", WriteUpgrades,
                {"TierMaxLevel", "ImportedIntake", "ImportedExhaust", "ImportedEngine", "ImportedBoost",
                 "ImportedGearbox", "ImportedTyres", "ImportedUpgradesResources", "UpgradeAugments",
                 "UpgradeResources", "Cars", "Localization"}),
            job("ManufacturerDatabase", WriteManufacturers, {"Manufacturers"}),
            job("EventDifficulties", WriteCarDifficulties,
                {"Cars", "Variants", "CustomisationSets", "CarModels", "Tracks", "TierImport", "Tiers",
                 "TierMaxLevel", "LapTimes", "RaceTrials"}),
            job("BossDatabase", WriteBosses, {"Bosses"}),
            job("RaceEventsDatabase", WriteRaces,
                {"TierImport", "TestRaces", "RaceEventsImport", "RaceEventsRewardsImport",
                 "RaceEventsEntryCriteriaImport", "EntryCriteriaConditionsImport", "Tiers", "Tracks",
                 "Localization", "Cars", "Variants", "UpgradeResources", "UpgradeAugments", "CrateInfo"},
                LookKeys::Sheets()),
            job("TierDatabase", WriteTiers, {"TierImport", "Tiers"}),
            job("Levelling", WriteLevels,
                {"LevelsImport", "CostToSkip", "CrateInfo", "Cars", "UpgradeAugments", "UpgradeResources"}),
            job("SeasonGoals", CheckSeasonGoals, {"SeasonPassGoals"}),
            LooksJob(tables)};
}

// The drawn names are copied into the job, as it runs later.
Job TrackListsJob(const std::string& tables, const std::vector<std::string>& drawn) {
    // The sheet alone doesn't tell which tracks are drawn, so their names go along as text. A
    // newly drawn track changes this text while Tracks.csv stays the same.
    std::string facts;
    for (const std::string& name : drawn) facts += name + " ";
    return {"TrackLists",
            {tables + "/Tracks.csv"},
            [=](Output& output) { WriteTrackLists(output, tables, drawn); },
            facts};
}

}  // namespace torvex::generator
