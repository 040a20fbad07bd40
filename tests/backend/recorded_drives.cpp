/*
 * Checks that the content holds a recorded drive wherever a player races a ghost. One test samples
 * a week of running events and asks the tables for the drive nearest to each race's track, tier
 * and performance points. The other asks a ghost folder directly for the nearest drive, the next
 * one once that is taken, and drives that don't exist.
 */
#include "backend/recorded_drives.h"

#include "backend/client.h"
#include "backend/rules/live_events.h"
#include "game/data/ghosts/ghost.h"

namespace torvex::backend {
namespace {

using namespace game;

// A week has all events.
TEST(RecordedDrives, AreThereForEveryRaceAgainstAGhost) {
    const Tables tables("content/tables");
    const DateTime now = Clock::UtcNow();
    int races = 0;
    // The ASSERT leaves only this lambda, so the loops go on to the next race.
    const auto check = [&](const LiveEventRace& race, const EventBase& event, float pp) {
        ++races;
        const RecordedDrive* drive = tables.Drives().Nearest(race.raceTrack.value_or(""), event.tier, pp);
        ASSERT_TRUE(drive) << *race.raceTrack << " in tier " << event.tier;
        // For a car of 400 the drive must lie above 300 and below 500.
        EXPECT_LT(std::abs(drive->pp - pp), pp / 4) << *race.raceTrack << " in tier " << event.tier;
        EXPECT_GT(drive->seconds, 15);
    };
    for (int hour = 0; hour < 7 * 24; hour += 6) {
        const DateTime time = now.AddSeconds(hour * 3600);
        for (const auto& event : RunningPvGEvents(tables, time))
            for (const Shared<CarData>& car : CarDatabase::GetAllByTier(event->tier))
                if (car->ContainsCarClass(event->carClass))
                    check(*event->challenge, *event, static_cast<float>(car->BasePP));
        for (const auto& event : RunningMilestones(tables, time)) {
            // Both containers begin anew for each event, so two events may share a drive, but one
            // may not repeat it.
            std::set<Guid> met;
            std::map<std::string, float> lastSeconds;  // by track
            for (const auto& stage : event->stages)
                for (const auto& level : stage->levels) {
                    check(*level, *event, static_cast<float>(level->carPP));
                    EXPECT_TRUE(tables.Drives().Find(level->opponentGhost->ghostId));
                    EXPECT_TRUE(met.insert(level->opponentGhost->ghostId).second)
                        << "tier " << event->tier << " meets this drive twice, in level " << level->id;
                    const float seconds = level->opponentGhost->finishTime;
                    // emplace keeps an entry that exists, so a track's first ghost is compared
                    // with itself. After 62 seconds 60 passes, and then 61 fails.
                    float& last = lastSeconds.emplace(*level->raceTrack, seconds).first->second;
                    EXPECT_LE(seconds, last) << "tier " << event->tier << " meets a slower ghost on "
                                             << *level->raceTrack << " in level " << level->id;
                    last = seconds;
                }
        }
    }
    // Without this the test would pass when no event runs.
    EXPECT_GT(races, 0);
}

TEST(RecordedDrives, TheNearestThatIsNotTaken) {
    const RecordedDrives drives("content/ghosts");
    const RecordedDrive* first = drives.Nearest("Tier1_1_CliffBeach", 1, 0);
    ASSERT_TRUE(first);
    // Asking for 0 points makes the slowest car's drive the nearest, so the next one must have
    // more.
    const RecordedDrive* second = drives.Nearest("Tier1_1_CliffBeach", 1, 0, std::array{first->id});
    ASSERT_TRUE(second);
    EXPECT_GT(second->pp, first->pp);
    EXPECT_FALSE(drives.Nearest("Tier1_1_CliffBeach", 5, 0));
    EXPECT_EQ(Ghost::DeserialiseFromBinary(first->bytes)->CarID, first->carId);
    EXPECT_FALSE(RecordedDrives("no such folder").Nearest("Tier1_1_CliffBeach", 1, 0));
}

}  // namespace
}  // namespace torvex::backend
