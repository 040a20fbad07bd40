/*
 * Pairs the members of the milestone records with their string keys, and turns a level's flat
 * reward fields into the reward record that races share. The records nest: an event lists stages,
 * a stage lists levels, and a level holds its opponent's ghost, while the player's data points
 * into these lists by index from 0. A level's reward passes through ToLiveEventRaceReward on its
 * way to LiveEventUtil::CreateRaceEventReward.
 */
#include "game/data/events/milestone_event.h"

#include "core/debug.h"

namespace torvex::game {

// Empty because the badge adds no members to PvGClubBadge.
DESCRIBE(MilestoneClubBadge, PvGClubBadge) {}
DESCRIBE(MilestoneEventGhostInfo, Record) {
    KEYS("ghostId", ghostId, "vantorId", vantorId, "carId", carId, "socialId", socialId, "sceneTrack",
         sceneTrack, "socialName", socialName, "finishTime", finishTime, "pp", pp, "position", position,
         "bodyPaintKey", bodyPaintKey, "wheelColourKey", wheelColourKey, "caliperColourKey", caliperColourKey,
         "decalKey", decalKey, "noDecal", noDecal, "variant", variant, "region", region, "creationDate",
         creationDate, "visibilityTime", visibilityTime, "isBot", isBot, "ghostURL", ghostURL, "clubBadge",
         clubBadge);
}
// The last six keys are the reward. ToLiveEventRaceReward copies the same six by hand, so a reward
// member added here has to be added there too.
DESCRIBE(MilestoneLevel, LiveEventRace) {
    KEYS("id", id, "ghostPercentile", ghostPercentile, "opponentUpgrades", opponentUpgrades, "carPP", carPP,
         "opponentGhost", opponentGhost, "rewardType", rewardType, "rewardId", rewardId, "rewardAmount",
         rewardAmount, "lootCrateId", lootCrateId, "lootCrateWinProbability", lootCrateWinProbability,
         "raceEventRewardId", raceEventRewardId);
}
DESCRIBE(MilestoneStage, Record) {
    KEYS("rewards", rewards, "levels", levels, "entryCriteria", entryCriteria,
         "opponentMinUpgradeProgression", opponentMinUpgradeProgression, "opponentMaxUpgradeProgression",
         opponentMaxUpgradeProgression, "opponentCar", opponentCar);
}
DESCRIBE(MilestoneEvent, EventBase) { KEYS("stages", stages, "goldRetry", goldRetry); }
DESCRIBE(MilestoneEventPlayerData, EventPlayerDataBase) {
    KEYS("currentLevel", currentLevel, "currentStage", currentStage, "hasFinished", hasFinished);
}
DESCRIBE(MilestoneEventCompletedPlayerData, Record) {
    KEYS("vantorId", vantorId, "eventId", eventId, "entryDateTime", entryDateTime, "region", region,
         "timePrizeClaimed", timePrizeClaimed, "eventVersion", eventVersion, "highestStageIndex",
         highestStageIndex, "highestLevelIndex", highestLevelIndex, "rewards", rewards);
}

// With noDecal set the result is true even if all four keys are missing or empty.
bool MilestoneEventGhostInfo::HasCustomisation() const {
    return noDecal || HasAnyKey({bodyPaintKey, wheelColourKey, caliperColourKey, decalKey});
}

Shared<LiveEventRaceReward> MilestoneLevel::ToLiveEventRaceReward(const Shared<MilestoneLevel>& level) {
    // A null level is logged and gives null, so callers have to expect a missing reward.
    if (!level) {
        Debug::LogError("MilestoneLevel:ToLiveEventRaceReward - argument `milestoneLevel` is null");
        return nullptr;
    }
    // A new record on each call, so setting its members leaves the level as it was.
    const auto reward = Make<LiveEventRaceReward>();
    reward->rewardType = level->rewardType;
    reward->rewardId = level->rewardId;
    reward->rewardAmount = level->rewardAmount;
    reward->lootCrateId = level->lootCrateId;
    reward->lootCrateWinProbability = level->lootCrateWinProbability;
    reward->raceEventRewardId = level->raceEventRewardId;
    return reward;
}

}  // namespace torvex::game
