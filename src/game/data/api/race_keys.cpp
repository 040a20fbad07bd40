// The wire keys of the requests and responses of races and live events.
#include "game/data/api/ladders.h"
#include "game/data/api/live_events.h"
#include "game/data/api/milestones.h"
#include "game/data/api/pvg.h"
#include "game/data/api/races.h"
#include "game/data/api/smash.h"
#include "game/data/events/milestone_event.h"
#include "game/data/events/smash_event.h"
#include "game/data/wire/clubs.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/prizes.h"
#include "game/data/wire/user_tier.h"

namespace torvex::game {

// Runs of keys that the race results have in common. A seal depends on their order.
#define RACE_SKILL_KEYS                                                                                      \
    MEMBER_KEYS(overtakePoints, driftPoints, draftPoints, airTimePoints, boostActivatedSpline,               \
                boostDuration, boostActivatedTimes, playerCarIntakeUpgradePercent,                           \
                playerCarEngineUpgradePercent, playerCarExhaustUpgradePercent, playerCarBoostUpgradePercent, \
                playerCarGearboxUpgradePercent, playerCarTyresUpgradePercent)
// Fits types that derive from GhostRaceResult. The recording is not in this run, because the
// requests describe file separately through FIELDS, and the three ids are left to each request,
// which places them itself.
#define RACE_GHOST_KEYS                                                                          \
    MEMBER_KEYS(bodyPaintKey, wheelColourKey, caliperColourKey, decalKey, noDecal, scene, track, \
                failedToDownloadGhost)
// haveGoalsProgressed has a value in every result, while the eight measurements after it are
// optional and stay unset unless a goal counts them.
#define RACE_GOAL_KEYS                                                                              \
    MEMBER_KEYS(haveGoalsProgressed, numberOfOvertakes, driftDistance, driftSeconds, draftDistance, \
                draftSeconds, airtimeDistance, airtimeSeconds, numberOfCollisions)

// What the end of any race answers. The game finds them by name, so their order doesn't matter. A new prize goes into
// the test Results.ShowAllThatTheBackendPays too, which fails when the game doesn't find it here.
#define RACE_REWARD_KEYS MEMBER_KEYS(rewardsBreakdown, prizes, refunds, lootCratePrizes, levelUpPrizes)

// ---------------------------------------------------------------- races

DESCRIBE_VALUE(StartRaceRequest) { MEMBER_KEYS(raceEventId, userCarId, userCarId2); }
DESCRIBE_VALUE(RetryRaceRequest) { MEMBER_KEYS(raceEventId, raceToken); }
DESCRIBE_VALUE(EndRaceRequest) {
    // The lists below are joined in the order they are called, and the seal follows that order.
    // Moving a key, or swapping two of the runs, would give a different seal for the same race.
    MEMBER_KEYS(raceEventId, raceToken, finishTime, lapTimes, position, rivalPosition);
    RACE_SKILL_KEYS;
    RACE_GOAL_KEYS;
    // raceEndId is the seal itself, so it isn't among the keys that it covers. dailyRaceCarId is
    // covered, and comes after the goal keys.
    MEMBER_KEYS(dailyRaceCarId, raceEndId);
}
DESCRIBE(StartRaceResponse, BaseResponse) { MEMBER_KEYS(raceToken, fuel, userTier); }
// IStartRaceResponse has no description of its own, so its three keys are listed for both replies.
// A member added to it must be named in both places, or one of them leaves it at its default.
DESCRIBE(RematchAdResponse, AdResponse) { MEMBER_KEYS(raceToken, fuel, userTier); }
DESCRIBE(EndRaceResponse, BaseResponse) {
    MEMBER_KEYS(userTier, unlockedTiers);
    // Needs prizes, refunds and the rest as members of the type. Here most come from RaceRewards,
    // and lootCratePrizes is declared in EndRaceResponse itself.
    RACE_REWARD_KEYS;
}

// ---------------------------------------------------------------- live events

DESCRIBE_VALUE(EventRequest) { MEMBER_KEYS(eventId); }
DESCRIBE_VALUE(EventTransactionRequest) { MEMBER_KEYS(eventId, haveGoalsProgressed); }
DESCRIBE_VALUE(EventCarRequest) { MEMBER_KEYS(eventId, userCarId); }
DESCRIBE_VALUE(EventRegisterRequest) { MEMBER_KEYS(eventId, userCarId, haveGoalsProgressed); }
DESCRIBE_VALUE(CompleteEventsRequest) { MEMBER_KEYS(eventIds); }
DESCRIBE_VALUE(DebugEventRaceRequest) { MEMBER_KEYS(eventType, userCarId); }
// The request gives just a type of event, so the reply has to say which event was picked, along
// with the token and the ghost.
DESCRIBE(DebugEventRaceResponse, BaseResponse) { MEMBER_KEYS(eventId, raceToken, ghostId); }

// ---------------------------------------------------------------- ladders

DESCRIBE_VALUE(LadderRetryRequest) { MEMBER_KEYS(eventId, raceToken); }
DESCRIBE_VALUE(LadderEndRaceRequest) {
    // The same six kinds of key as in EndRaceRequest, but with the positions ahead of the times.
    // The difference matters to the seal, so the two lists can't be merged into one run.
    MEMBER_KEYS(eventId, raceToken, position, rivalPosition, finishTime, lapTimes);
    RACE_SKILL_KEYS;
    RACE_GOAL_KEYS;
    MEMBER_KEYS(raceEndId);
}
DESCRIBE(LadderRegisterResponse, BaseResponse) { MEMBER_KEYS(ladderPlayerData, ladderEvent); }
DESCRIBE(LadderStartRaceResponse, BaseResponse) { MEMBER_KEYS(ladderPlayerData, raceToken, fuel); }
// The same three keys as an ordinary ladder start, repeated because this reply derives from
// AdResponse.
DESCRIBE(LiveLadderAdRematchResponse, AdResponse) { MEMBER_KEYS(ladderPlayerData, raceToken, fuel); }
DESCRIBE(LadderEndRaceResponse, BaseResponse) {
    // rungLootCratePrizes is a crate apart from the lootCratePrizes in the common reward keys, so
    // a result can bring both.
    MEMBER_KEYS(ladderPlayerData, ladderEvent, rungLootCratePrizes, clubPointsSubbedOut);
    RACE_REWARD_KEYS;
}
DESCRIBE(LadderRefillTicketsResponse, BaseResponse) { MEMBER_KEYS(ladderPlayerData); }
DESCRIBE(LadderCompleteResponse, BaseResponse) { MEMBER_KEYS(events); }
DESCRIBE(LadderChangeRungResponse, BaseResponse) { MEMBER_KEYS(ladderPlayerData, ladderEvent); }

// ---------------------------------------------------------------- smash

DESCRIBE_VALUE(EndSmashRaceRequest) {
    // A smash race reports hits and points in place of times and positions, and uses none of the
    // shared runs. It still has a raceToken and ends with raceEndId, as the other sealed results
    // do.
    MEMBER_KEYS(eventId, raceToken, lowValueObjectsHit, highValueObjectsHit, points, raceEndId);
}
DESCRIBE_VALUE(SmashSkipPurchaseRequest) { MEMBER_KEYS(smashEventTier); }
DESCRIBE(StartSmashRaceResponse, BaseResponse) { MEMBER_KEYS(raceToken, smashPlayerData); }
DESCRIBE(EndSmashRaceResponse, BaseResponse) {
    MEMBER_KEYS(smashPlayerData);
    RACE_REWARD_KEYS;
}
DESCRIBE(SmashCompleteResponse, BaseResponse) { MEMBER_KEYS(events); }
DESCRIBE(SmashPlayerDataResponse, BaseResponse) {}
DESCRIBE(SmashSkipPurchaseResponse, BaseResponse) { MEMBER_KEYS(raceToken, smashPlayerData); }

// ---------------------------------------------------------------- pvg

DESCRIBE_VALUE(PvGMatchmakeRequest) { MEMBER_KEYS(eventId, userCarId, clubId); }
DESCRIBE_VALUE(PvGEndRaceRequest) {
    // rivalPosition is inherited from RaceResult but not sent here. bucketId stands between
    // userCarId and opponentGhostId; without it this would be the list that
    // MilestoneEndRaceRequest has.
    MEMBER_KEYS(eventId, raceToken, finishTime, lapTimes, position, userCarId, bucketId, opponentGhostId);
    RACE_SKILL_KEYS;
    RACE_GHOST_KEYS;
    RACE_GOAL_KEYS;
    MEMBER_KEYS(raceEndId);
    // The recording is described as a field of the form and not as one of the member keys.
    FIELDS(file);
}
DESCRIBE_VALUE(PvGQuitRaceRequest) { MEMBER_KEYS(eventId, bucketId, opponentGhostId); }
DESCRIBE_VALUE(PvGRetryRequest) { MEMBER_KEYS(eventId, userCarId, raceToken, haveGoalsProgressed); }
DESCRIBE_VALUE(PvGRematchRequest) {
    MEMBER_KEYS(eventId, bucketId, opponentGhostId, userCarId, rematchToken, historyKey, haveGoalsProgressed);
}
DESCRIBE_VALUE(PvGBucketRequest) { MEMBER_KEYS(eventId, bucketId); }
DESCRIBE_VALUE(PvGLeaderboardUpdateRequest) { MEMBER_KEYS(eventId, bucketId, trophiesDelta); }
DESCRIBE(PvGRegisterResponse, BaseResponse) { MEMBER_KEYS(pvgEventPlayerData, pvgEvent); }
DESCRIBE(PvGMatchmakeResponse, BaseResponse) {
    MEMBER_KEYS(opponents, raceToken, fuel, pvgEventPlayerData, playerScore);
}
DESCRIBE(PvGEndRaceResponse, BaseResponse) {
    MEMBER_KEYS(pvgEventPlayerData, pvgEvent, leaderboard, raceHistory, clubPointsSubbedOut);
    RACE_REWARD_KEYS;
}
DESCRIBE(PvGQuitRaceResponse, BaseResponse) {
    MEMBER_KEYS(pvgEventPlayerData, pvgEvent, leaderboard, raceHistory);
}
// This and the next three replies list the members of PvGRaceRestart, which has no description of
// its own. A member added there has to be named in all four.
DESCRIBE(PvGRetryResponse, BaseResponse) { MEMBER_KEYS(pvgEvent, pvgEventPlayerData, raceToken); }
DESCRIBE(PvGRematchResponse, BaseResponse) { MEMBER_KEYS(pvgEvent, pvgEventPlayerData, raceToken); }
DESCRIBE(PvGRewardedAdRetryResponse, AdResponse) { MEMBER_KEYS(pvgEvent, pvgEventPlayerData, raceToken); }
DESCRIBE(PvGRewardedAdRematchResponse, AdResponse) { MEMBER_KEYS(pvgEvent, pvgEventPlayerData, raceToken); }
DESCRIBE(PvGRefillTicketsResponse, BaseResponse) { MEMBER_KEYS(pvgEventPlayerData); }
DESCRIBE(AdPvGTicketResponse, AdResponse) { MEMBER_KEYS(eventPlayerData); }
DESCRIBE(PvGClaimPrizesResponse, BaseResponse) {
    // No race ends with this claim, so it doesn't use the common reward keys: its prizes are split
    // into levelUpPrizes and eventPrizes.
    MEMBER_KEYS(finalScore, finalPosition, numEntrants, eventName, levels, levelUpPrizes, eventPrizes,
                refunds, contextLeaderboard);
}
DESCRIBE(PvGLeaderboardResponse, BaseResponse) { MEMBER_KEYS(leaderboard); }
DESCRIBE(RaceHistoryResponse, BaseResponse) { MEMBER_KEYS(raceHistory); }
DESCRIBE(PvGLeaderboardUpdateResponse, BaseResponse) { MEMBER_KEYS(playerLeaderboardEntry); }

// ---------------------------------------------------------------- milestones

DESCRIBE_VALUE(MilestoneStartRaceRequest) { MEMBER_KEYS(eventId, userCarId, level, stage); }
DESCRIBE_VALUE(MilestoneRetryRequest) { MEMBER_KEYS(eventId, raceToken, haveGoalsProgressed); }
DESCRIBE_VALUE(MilestoneEndRaceRequest) {
    // Ghost requests share the runs below, in the order skill, ghost, goals. Keep this order when
    // adding a run, since the seal depends on it.
    MEMBER_KEYS(eventId, raceToken, finishTime, lapTimes, position, userCarId, opponentGhostId);
    RACE_SKILL_KEYS;
    RACE_GHOST_KEYS;
    RACE_GOAL_KEYS;
    MEMBER_KEYS(raceEndId);
    FIELDS(file);
}
DESCRIBE(MilestoneEventRegisterResponse, BaseResponse) {
    MEMBER_KEYS(milestoneEventPlayerData, milestoneEvent);
}
DESCRIBE(MilestoneEventStartRaceResponse, BaseResponse) {
    // opponent is a single one, where player-versus-ghost matchmaking answers with a list under
    // opponents.
    MEMBER_KEYS(fuel, milestoneEventPlayerData, raceToken, tickets, opponent);
}
DESCRIBE(MilestoneEventEndRaceResponse, BaseResponse) {
    MEMBER_KEYS(milestoneEventPlayerData, milestoneEvent, clubPointsSubbedOut);
    RACE_REWARD_KEYS;
}
DESCRIBE(MilestoneEventRetryRaceResponse, BaseResponse) {
    // A retry brings the opponent again together with a ghostUrl, which the start reply doesn't
    // have.
    MEMBER_KEYS(milestoneEventPlayerData, opponent, ghostUrl, fuel, raceToken);
}
DESCRIBE(MilestoneAdRematchResponse, AdResponse) {
    // The advert reply has other key names than the retry above: milestonePlayerData for
    // milestoneEventPlayerData, and milestoneOpponent for opponent. Copying the names from one to
    // the other would leave those members unread.
    MEMBER_KEYS(milestonePlayerData, milestoneOpponent, raceToken, fuel);
}
DESCRIBE(MilestoneEventRefillTicketsResponse, BaseResponse) { MEMBER_KEYS(milestoneEventPlayerData); }
DESCRIBE(MilestoneEventClaimPrizesResponse, BaseResponse) {
    // The player's data comes back under a key that marks the event as completed, not under
    // milestoneEventPlayerData.
    MEMBER_KEYS(levels, eventName, levelUpPrizes, eventPrizes, refunds, clubPlayerData,
                completedMilestoneEventPlayerData);
}
// Both debug level changes answer as a registration does, with the player's data and the event.
DESCRIBE(MilestoneEventDebugIncreaseLevelResponse, MilestoneEventRegisterResponse) {}
DESCRIBE(MilestoneEventDebugDecreaseLevelResponse, MilestoneEventRegisterResponse) {}

}  // namespace torvex::game
