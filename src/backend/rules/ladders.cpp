// Ladders: a race against up to five rivals on each rung, and its reward.
#include "backend/rules/event_rows.h"
#include "backend/rules/live_criteria.h"
#include "game/data/races/race_database.h"

namespace torvex::backend {
namespace {

using namespace game;

struct LadderRow : EventRow {
    REGISTERED_VALUE(LadderRow)
    int32_t totalRungs = 0;
    EventForegroundImageType frontImageType = EventForegroundImageType::Null;
    std::string frontImageValue;
    bool isSpecialEvent = false, focusOnMap = false;
};
DESCRIBE_VALUE(LadderRow) {
    EVENT_KEYS;
    MEMBER_KEYS(totalRungs, frontImageType, frontImageValue, isSpecialEvent, focusOnMap);
}

// The rungs of all ladders share one sheet; event tells whose rung a row is.
struct RungRow : RaceColumns, RewardColumns {
    REGISTERED_VALUE(RungRow)
    std::string event;
    int32_t rung = 0;      // from 1
    int32_t minStars = 1;  // of the player's car
    RaceEventWinConditionType winConditionType = RaceEventWinConditionType::Position;
    int32_t winConditionRequirement = 0;
    float opponentsMinUpgradeProgression = 0, opponentsMaxUpgradeProgression = 0;
    int32_t opponentsStartIndex = 0, seed = 0;
    struct Opponent {
        Guid carId;  // none for an empty place
        std::string variant;
        float pp = 0;
        int32_t position = 0;
    };
    Opponent opponents[5];
    std::string lootCrateId;
    int32_t lootCrateWinProbability = 0;
};
// The number goes both into the column names and into the index: OPPONENT_KEYS(2) reads
// "opponent2carId" into opponents[1]. The array's size and the calls below have to change
// together.
#define OPPONENT_KEYS(number)                                                                   \
    KEYS("opponent" #number "carId", opponents[number - 1].carId, "opponent" #number "variant", \
         opponents[number - 1].variant, "opponent" #number "pp", opponents[number - 1].pp,      \
         "opponent" #number "position", opponents[number - 1].position)
DESCRIBE_VALUE(RungRow) {
    RACE_KEYS;
    REWARD_KEYS;
    MEMBER_KEYS(event, rung, minStars, winConditionType, winConditionRequirement,
                opponentsMinUpgradeProgression, opponentsMaxUpgradeProgression, opponentsStartIndex, seed,
                lootCrateId, lootCrateWinProbability);
    OPPONENT_KEYS(1);
    OPPONENT_KEYS(2);
    OPPONENT_KEYS(3);
    OPPONENT_KEYS(4);
    OPPONENT_KEYS(5);
}

// Rungs count from 1 in the sheet and from 0 here, so rung 4 gets rungIndex 3. The stars travel as
// text, as the values of entry conditions do.
Shared<CarRequirement> RequirementOf(const RungRow& row) {
    const auto requirement = Make<CarRequirement>();
    requirement->rungIndex = row.rung - 1;
    requirement->restrictionType = LiveEventEntryCriteriaType::MinStars;
    requirement->restrictionValue = std::to_string(row.minStars);
    return requirement;
}

// Keeps entryRule itself and may add a condition to it, so the caller must hand over a rule that
// nothing else uses. For a rung with minStars above 1 it must not be null.
Shared<LadderRung> RungOf(const Shared<LiveEventEntryCriteria>& entryRule, const RungRow& row) {
    const auto rung = RaceOf<LadderRung>(row);
    rung->entryCriteria = entryRule;
    // One star is the default of the sheet and adds no condition.
    if (row.minStars > 1) AdmitOnlyStars(*entryRule, row.minStars);
    rung->winConditionType = row.winConditionType;
    rung->winConditionRequirement = row.winConditionRequirement;
    rung->opponentsMinUpgradeProgression = row.opponentsMinUpgradeProgression;
    rung->opponentsMaxUpgradeProgression = row.opponentsMaxUpgradeProgression;
    rung->opponentsStartIndex = row.opponentsStartIndex;
    rung->seed = row.seed;
    rung->opponents = List<Shared<LadderOpponent>>::New();
    for (const RungRow::Opponent& one : row.opponents) {
        // Empty places are left out, so the list may be shorter than five and an index in it is
        // not a place in the row. The position comes from its own column.
        if (!one.carId.IsValid()) continue;
        const auto opponent = Make<LadderOpponent>();
        opponent->carId = one.carId;
        opponent->variant = one.variant;
        opponent->pp = one.pp;
        opponent->position = one.position;
        rung->opponents.Add(opponent);
    }
    return rung;
}

Shared<LiveEventRaceReward> RewardOf(const RungRow& row) {
    const auto reward = WithReward(row);
    reward->lootCrateId = Guid::Parse(row.lootCrateId);
    // A chance of 0 leaves the field as WithReward returned it.
    if (row.lootCrateWinProbability > 0) reward->lootCrateWinProbability = row.lootCrateWinProbability;
    reward->raceEventRewardId = row.raceEventRewardId;
    return reward;
}

// Goes through the sheet once for three things: the rewards of all rungs of this ladder, the rungs
// where the stars asked for change, and the full race of the rung numbered next. If the player has
// done them all, no row matches next and currentRung is left alone.
void AddRungs(const Tables& tables, const LadderRow& row, const EventWindow& window, int32_t next,
              LadderEvent& ladder) {
    ladder.rewards = List<Shared<LiveEventRaceReward>>::New();
    ladder.carRequirements = List<Shared<CarRequirement>>::New();
    int32_t stars = 0;
    for (const RungRow& rung : tables.Rows<RungRow>("LadderRungs")) {
        if (rung.event != row.event) continue;
        ladder.rewards.Add(RewardOf(rung));
        // exchange stores this rung's stars and returns those of the rung before, so only a change
        // adds a requirement. Stars of 1, 1, 2, 2, 3 give requirements for rungs 1, 3 and 5.
        // Starting from 0 makes the first rung count as a change. The rows of a ladder have to be
        // in the order of their rungs.
        if (std::exchange(stars, rung.minStars) != rung.minStars)
            ladder.carRequirements.Add(RequirementOf(rung));
        // EntryRuleOf builds a new rule here, so the stars that RungOf adds don't get into the
        // entry rule of the ladder as a whole.
        if (rung.rung == next) ladder.currentRung = RungOf(EntryRuleOf(tables, row, window), rung);
    }
}

}  // namespace

List<Shared<LadderEvent>> RunningLadders(const Tables& tables, DateTime now,
                                         const std::function<int32_t(const Guid&)>& rungsDone, Runs runs) {
    const auto add = [&](LadderEvent& ladder, const LadderRow& row, const EventWindow& window) {
        ladder.totalRungs = row.totalRungs;
        ladder.isSpecialEvent = row.isSpecialEvent;
        // Joined with "or", so that a true set by AddSpecials is not lost to a false in the row.
        ladder.focusOnMap |= row.focusOnMap;
        // Dress sets middleImage and DressForHub the hub's front image, so these values last only
        // if this runs after both.
        if (row.frontImageType == EventForegroundImageType::Car) {  // it stands on a stripe
            ladder.middleImage = "Event_middle_06";
            ladder.frontImageType = row.frontImageType;
            ladder.frontImageValue = row.frontImageValue;
            // A text that is no Guid becomes an empty one for the lookup. If no car is found, the
            // hub goes on showing the tier.
            if (const auto car = CarDatabase::GetByGUID(Guid::Parse(row.frontImageValue).value_or(Guid()))) {
                ladder.eventHubFrontImageType = row.frontImageType;
                ladder.eventHubFrontImageValue = car->ImageName;
            }
        }
        // With no rungs done the next is rung 1. The count is asked for by the ladder's id, which
        // Schedule must have set by now.
        AddRungs(tables, row, window, rungsDone(ladder.id) + 1, ladder);
    };
    return RunningEvents<LadderEvent, LadderRow>(tables, LiveEventType::Ladder, "LadderEvents", now, runs,
                                                 add);
}

}  // namespace torvex::backend
