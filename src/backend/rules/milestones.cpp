// Milestones: their stages, with the levels and the reward of each, and a ghost on every level.
#include "backend/rules/event_rows.h"
#include "backend/rules/simulated_players.h"

namespace torvex::backend {
namespace {

using namespace game;

struct MilestoneRow : EventRow {
    REGISTERED_VALUE(MilestoneRow)
    int32_t goldRetry = 0;
};
DESCRIBE_VALUE(MilestoneRow) {
    EVENT_KEYS;
    MEMBER_KEYS(goldRetry);
}

struct MilestoneLevelRow : RaceColumns, RewardColumns {
    // The race and reward columns come from the two bases, so RaceOf and WithReward can read them
    // straight from the row.
    REGISTERED_VALUE(MilestoneLevelRow)
    std::string event;
    int32_t stage = 0;  // from 1; the rows are in their order
    RaceEventWinConditionType winConditionType = RaceEventWinConditionType::Position;
    int32_t winConditionRequirement = 1, ghostPercentile = 0, carPP = 0;
    int32_t ghostPlaceFromSlowest = 1;  // among the recorded drives of the track and tier
    std::string lootCrateId;
    int32_t lootCrateWinProbability = 0;
};
DESCRIBE_VALUE(MilestoneLevelRow) {
    RACE_KEYS;
    REWARD_KEYS;
    MEMBER_KEYS(event, stage, winConditionType, winConditionRequirement, ghostPercentile, carPP,
                ghostPlaceFromSlowest, lootCrateId, lootCrateWinProbability);
}

struct StageRewardRow : RewardColumns {
    REGISTERED_VALUE(StageRewardRow)
    std::string event;
    int32_t stage = 0;
};
DESCRIBE_VALUE(StageRewardRow) {
    REWARD_KEYS;
    MEMBER_KEYS(event, stage);
}

// The first place is the slowest drive's. Where fewer were recorded, the fastest takes the places beyond. None without a
// recording.
const RecordedDrive* DriveInPlace(const std::vector<RecordedDrive>& drives, int32_t placeFromSlowest) {
    if (drives.empty()) return nullptr;
    // Pointers are sorted instead of the drives themselves, so the caller's vector keeps its
    // order. The result points into that vector and is good only while it lives unchanged.
    std::vector<const RecordedDrive*> slowestFirst;
    for (const RecordedDrive& drive : drives) slowestFirst.push_back(&drive);
    // Longest time first. The sort is stable, so drives with equal times keep their recorded order
    // and a place means the same drive at each call.
    std::ranges::stable_sort(slowestFirst, std::greater(), &RecordedDrive::seconds);
    // With drives of 60, 70 and 80 s, place 1 is the one of 80 s and place 3 the one of 60 s;
    // place 5 is clamped to 3, and 0 or less to 1.
    const auto place = std::clamp<int64_t>(placeFromSlowest, 1, std::ssize(slowestFirst));
    return slowestFirst[static_cast<size_t>(place - 1)];
}

// A simulated opponent, the same for everybody. Without a recording on that track a computer drives for it.
Shared<MilestoneEventGhostInfo> GhostOf(const Tables& tables, const MilestoneEvent& event,
                                        const MilestoneLevelRow& row, int32_t number) {
    const auto ghost = Make<MilestoneEventGhostInfo>();
    // Both ids are made from the event's name, the level's number and the start date, and the dice
    // from the first id. Nothing here depends on the player or the time of the call, which keeps
    // the opponent the same. The person is drawn before the car, and swapping the two would change
    // both.
    ghost->vantorId = IdOf(row.event + " ghost " + std::to_string(number), event.startDate);
    ghost->ghostId = IdOf(row.event + " drive " + std::to_string(number), event.startDate);
    Random dice = DiceOf(ghost->vantorId);
    const SimulatedPerson person = SimulatePerson(dice);
    ghost->socialName = person.name;
    ghost->socialId = person.socialId;
    // The sheet's value goes in first because SimulatedCar below chooses by it. A recorded drive
    // replaces it with its own, along with the provisional ghostId.
    ghost->pp = static_cast<float>(row.carPP);
    ghost->isBot = true;
    ghost->ghostURL = "";
    const RecordedDrive* drive =
        DriveInPlace(tables.Drives().Of(row.raceTrack, event.tier), row.ghostPlaceFromSlowest);
    if (drive) {
        ghost->ghostId = drive->id;
        ghost->carId = drive->carId;
        ghost->pp = drive->pp;
        ghost->finishTime = drive->seconds;
    } else {
        ghost->carId = SimulatedCar(event.carClass, event.tier, ghost->pp, dice)->Guid;
    }
    ghost->creationDate = ghost->visibilityTime = event.startDate;
    return ghost;
}

// Builds the stages from the level rows in one pass, then hangs the stage rewards on them. It
// reads the event's start date, class, tier and entry criteria, so these must be set before the
// call.
void AddStages(const Tables& tables, const std::string& name, MilestoneEvent& event) {
    event.stages = List<Shared<MilestoneStage>>::New();
    // Counts through the whole event and doesn't start again with a stage, so level ids and the
    // ghosts' ids stay distinct within it.
    int32_t number = 0;
    for (const MilestoneLevelRow& row : tables.Rows<MilestoneLevelRow>("MilestoneLevels")) {
        if (row.event != name) continue;
        // A stage is opened when a row's number exceeds the count so far: rows of stages 1, 1, 2
        // make two stages, with two levels and one. The numbers must therefore start at 1 and rise
        // without gaps, since later lines put the level into the last stage, whatever its number.
        if (row.stage > event.stages.Count()) {
            event.stages.Add(Make<MilestoneStage>());
            event.stages.Last()->levels = List<Shared<MilestoneLevel>>::New();
            event.stages.Last()->rewards = List<Shared<LiveEventReward>>::New();
        }
        const auto level = WithReward(row, RaceOf<MilestoneLevel>(row));
        level->id = ++number;
        level->entryCriteria = event.entryCriteria;
        level->winConditionType = row.winConditionType;
        level->winConditionRequirement = row.winConditionRequirement;
        level->ghostPercentile = row.ghostPercentile;
        level->carPP = row.carPP;
        // Text that isn't a Guid, such as an empty cell, becomes a default Guid and raises no
        // error.
        level->lootCrateId = Guid::Parse(row.lootCrateId).value_or(Guid());
        level->lootCrateWinProbability = row.lootCrateWinProbability;
        level->raceEventRewardId = row.raceEventRewardId;
        level->opponentGhost = GhostOf(tables, event, row, number);
        event.stages.Last()->levels.Add(level);
    }
    // Needs the finished stages, as it finds them by index: stage 1 is element 0. A reward row's
    // stage must lie between 1 and the number of stages that the level rows made.
    for (const StageRewardRow& row : tables.Rows<StageRewardRow>("MilestoneStageRewards"))
        if (row.event == name) event.stages[row.stage - 1]->rewards.Add(WithReward<LiveEventReward>(row));
}

}  // namespace

// The shared RunningEvents gets a callback for what milestones have beyond other events: the price
// of a retry and the stages.
List<Shared<MilestoneEvent>> RunningMilestones(const Tables& tables, DateTime now, Runs runs) {
    const auto add = [&](MilestoneEvent& event, const MilestoneRow& row, const EventWindow&) {
        event.goldRetry = row.goldRetry;
        AddStages(tables, row.event, event);
    };
    return RunningEvents<MilestoneEvent, MilestoneRow>(tables, LiveEventType::Milestone, "MilestoneEvents",
                                                       now, runs, add);
}

}  // namespace torvex::backend
