/*
 * Drives cars alone over the courses that the event sheets name, saves a ghost file for each
 * successful drive and quits with an exit code. DriveAll takes the courses one after another; the
 * shorter Drive picks the cars of a course and makes up to three passes over them, and the longer
 * one runs a single pass as one race. They share m_left, the indices of entries still without a
 * file: a pass drives what is in it and removes an index once its file is written, so the next
 * pass repeats just the failures.
 */
#include "tools/ghost_drives.h"

#include <cstdio>
#include <numeric>
#include <ranges>

#include "core/csv.h"
#include "core/enum_utils.h"
#include "core/files.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "game/cars/ghost_recording.h"
#include "game/data/cars/car_rules.h"
#include "game/race/player_upgrades.h"
#include "tools/quit_on_error.h"
#include "tools/solo_race.h"
#include "tools/thumb_inputs.h"

namespace torvex::game {
namespace {

struct EventRow {
    REGISTERED_VALUE(EventRow)
    std::string event, raceTrack;
    int32_t tier = 0;
};
DESCRIBE_VALUE(EventRow) { KEYS("event", event, "raceTrack", raceTrack, "tier", tier); }
struct MilestoneRow {
    REGISTERED_VALUE(MilestoneRow)
    std::string event;
    int32_t tier = 0;
};
DESCRIBE_VALUE(MilestoneRow) { KEYS("event", event, "tier", tier); }
// Has no tier of its own; CoursesOfEvents looks it up by the event's name among the milestone
// rows.
struct LevelRow {
    REGISTERED_VALUE(LevelRow)
    std::string event, raceTrack;
};
DESCRIBE_VALUE(LevelRow) { KEYS("event", event, "raceTrack", raceTrack); }

// A sheet that can't be read is treated as empty text.
template <class Row>
std::vector<Row> ReadSheet(const std::string& sheet) {
    return ReadCsv<Row>(ReadFile(Resources::FolderOf("tables") + "/" + sheet + ".csv").value_or(""), sheet);
}

// As evenly as they go.
std::array<uint8_t, 6> Spread(int32_t levels) {
    std::array<uint8_t, 6> spread;
    // Adding i before the division hands the remainder to the last places, and the sum stays the
    // same: 8 levels become 1, 1, 1, 1, 2, 2.
    for (size_t i = 0; i < spread.size(); ++i)
        spread[i] =
            static_cast<uint8_t>((levels + static_cast<int32_t>(i)) / static_cast<int32_t>(spread.size()));
    return spread;
}

// The levels are indexed by the value of CarUpgradeType. What a level is worth depends on the
// car's tier and stars.
CarUpgrades UpgradesOf(const Shared<CarData>& model, const std::array<uint8_t, 6>& levels) {
    const Shared<TierUpgradesData> tier = CarUpgradesDatabase::GetUpgradesData(model->Tier);
    return UpgradesBy([&](CarUpgradeType type) {
        return tier->GetUpgradePercent(levels[static_cast<size_t>(type)], model->Stars);
    });
}

}  // namespace

DESCRIBE(GhostDrives, Component) {}

void GhostDrives::OnStart() {
    SoloRace::Prepare();
    Start(QuitOnError(DriveAll(Arguments::Text("into", "content/ghosts"))));
}

std::set<GhostDrives::Course> GhostDrives::CoursesOfEvents() {
    // A set, so a track that several events use in the same tier is driven once.
    std::set<Course> courses;
    for (const EventRow& row : ReadSheet<EventRow>("PvGEvents")) courses.emplace(row.raceTrack, row.tier);
    // Has to be complete before the levels are read, as these take their tier from it.
    std::map<std::string, int32_t> tiers;
    for (const MilestoneRow& row : ReadSheet<MilestoneRow>("MilestoneEvents")) tiers[row.event] = row.tier;
    for (const LevelRow& row : ReadSheet<LevelRow>("MilestoneLevels"))
        courses.emplace(row.raceTrack, tiers[row.event]);
    return courses;
}

// From the weakest car of the tier as it comes to the strongest one with everything.
std::vector<GhostDrives::Entry> GhostDrives::EntriesOf(int32_t tier) {
    constexpr int kDrives = 20;
    std::vector<Shared<CarData>> cars;
    for (const Shared<CarData>& car : CarDatabase::GetAllByTier(tier))
        if (car->ContainsCarClass(CarClass::Road)) cars.push_back(car);
    // std::ranges::min and max need at least one element, so a tier that is named in the sheets
    // must have a road car.
    const auto weakest = std::ranges::min(cars, {}, &CarRules::CalculateMinPP);
    const auto strongest = std::ranges::max(cars, {}, &CarRules::CalculateMaxPPWithoutAugments);
    const auto low = static_cast<float>(CarRules::CalculateMinPP(weakest)),
               high = static_cast<float>(CarRules::CalculateMaxPPWithoutAugments(strongest));
    std::vector<Entry> entries;
    for (int i = 0; i < kDrives; ++i) {
        // More of them where players begin in a tier.
        const float share = std::pow(static_cast<float>(i) / (kDrives - 1), 1.5f);
        // The exponent crowds the targets towards the low end: i = 10 is past the middle of the 20
        // drives but has a share of only about 0.38, while i = 0 and i = 19 hit low and high.
        const int32_t power = ToInt32(Lerp(low, high, share));
        std::vector<Shared<CarData>> able = cars;
        // Leaves the cars whose range, from no upgrades to full ones, includes the target power.
        std::erase_if(able, [&](const Shared<CarData>& car) {
            return CarRules::CalculateMinPP(car) > power ||
                   CarRules::CalculateMaxPPWithoutAugments(car) < power;
        });
        if (able.empty()) continue;
        // Steps of seven vary the car between neighbouring targets: with five able cars, the
        // drives 0, 1, 2, 3 take the cars 0, 2, 4, 1.
        const Shared<CarData>& model = able[static_cast<size_t>(i * 7) % able.size()];
        // Finds the smallest number of levels that reaches the target. The filter above has
        // removed cars that can't get there, which is what lets the search end.
        int32_t levels = 0;
        while (CarRules::CalculateUpgradedPP(model, levels) < power) ++levels;
        entries.push_back({model, Spread(levels)});
    }
    return entries;
}

// Like the other routines here, it takes its arguments by value: a coroutine goes on after its
// caller's temporaries are gone.
Routine GhostDrives::DriveAll(std::string folder) {
    std::set<Course> courses = CoursesOfEvents();
    const std::string only = Arguments::Text("only");
    // Keeps the tracks whose name contains the text. An empty text is found in any name and so
    // keeps them all.
    std::erase_if(courses, [&](const Course& course) { return course.first.find(only) == only.npos; });
    if (courses.empty()) LogError("No event's track is called like " + only);
    for (const Course& course : courses) co_await Drive(course, folder);
    // The exit code is 1 when no course matched or when any course lacks a drive after its last
    // pass.
    App::Quit(courses.empty() || m_isMissingDrives ? 1 : 0);
}

// Who leaves the road leaves no recording. Then somebody steadier drives that car.
Routine GhostDrives::Drive(Course course, std::string folder) {
    const std::vector<Entry> entries = EntriesOf(course.second);
    // Starts each course with all of its entries open, as the indices 0 to size - 1.
    m_left.resize(entries.size());
    std::iota(m_left.begin(), m_left.end(), 0);
    for (const Thumb& hands : {Thumb(0.3f, 12), Thumb(0.2f, 9), Thumb(0.1f, 5)})
        if (!m_left.empty()) co_await Drive(course, entries, hands, folder);
    // Gathered with |= so that a later complete course can't hide an earlier gap.
    m_isMissingDrives |= !m_left.empty();
    std::puts(Format("{0}, tier {1}: {2} of {3} drives", course.first, course.second,
                     entries.size() - m_left.size(), entries.size())
                  .c_str());
    // Output to a pipe or file is buffered, so without this the progress would show up late.
    std::fflush(stdout);
}

Routine GhostDrives::Drive(Course course, std::vector<Entry> entries, Thumb hands, std::string folder) {
    constexpr float kStart = 5;        // metres along the course, where the player starts, too
    constexpr double kRollOut = 1.75;  // seconds behind the line that a recording goes on
    constexpr double kPatience = 400;
    const SoloRace::Stage stage(course.first);
    co_await Seconds(0.1);  // then the road bears
    std::map<size_t, Ref<CarController>> cars;
    // The cars are keyed by the index of their entry, which leads back to the levels and the file
    // name when they finish.
    for (const size_t i : m_left) {
        const Entry& entry = entries[i];
        cars[i] = stage.race->LineUp(entry.model, UpgradesOf(entry.model, entry.levels), kStart,
                                     GhostConfig{GhostConfig::GhostMode::RecordGhostData});
        cars[i]->Find<ThumbInputs>()->thumb = hands;
    }
    const auto drivers = cars | std::ranges::views::values;
    co_await stage.race->StartCars({drivers.begin(), drivers.end()});
    const double start = stage.race->RaceStartTime;

    while (!cars.empty() && Clock::Time() - start < kPatience) {
        co_await NextFrame();
        stage.race->FinishingRecords.clear();  // nobody compares them
        // The predicate also does the work: it saves the drive of a car that is done, destroys the
        // car and drops it from the map. At a finish time of 60 seconds that happens from 61.75
        // on, so the recording runs on past the line.
        std::erase_if(cars, [&](const auto& entry) {
            const auto& [i, car] = entry;
            if (!car->Finished || Clock::Time() - start < car->FinishTime + kRollOut) return false;
            car->CreateGhost();
            // Without a recording, or when the file can't be written, the car goes but its index
            // stays in m_left for the next pass.
            if (const Shared<Ghost> drive = car->RecordedGhost()) {
                drive->UpgradeLevels.assign(entries[i].levels.begin(), entries[i].levels.end());
                // The number is the entry's place counted from 1, so a repeated drive keeps its
                // name: the first entry on "Tier1_1_CliffBeach" in tier 1 gives
                // "Tier1_1_CliffBeach.1.1.dat".
                const std::string name = Format("{0}.{1}.{2}.dat", course.first, course.second, i + 1);
                if (ReplaceFile(folder + "/" + name, drive->SerialiseToBinary())) std::erase(m_left, i);
            }
            DestroyNow(car->GetNode());
            return true;
        });
    }
    // These ran out of time; their indices are still in m_left.
    for (const auto& [i, car] : cars) DestroyNow(car->GetNode());
}

}  // namespace torvex::game
