// Events of ladders, ghost races, smash runs and milestones.
#pragma once

#include "game/analytics/analytics.h"

namespace torvex::game {

// Forward declarations are enough here, as these types appear only inside Shared and List
// parameters. A source file that reads their members has to include the full definitions.
struct LadderEvent;
struct LiveEventEntryCriteria;
struct LiveEventReward;
struct MilestoneEvent;
struct MilestoneEventCompletedPlayerData;
struct MilestoneEventPlayerData;
struct PvGEvent;
struct PvGMatchmakeOpponent;
struct SmashEvent;

// Blocks that all kinds share.
struct Analytics::LiveEvent {
    // Ladders, ghost races and milestones share this enum through an alias. Its value is sent as
    // text by NameOf, so renaming an enumerator changes what is reported.
    NESTED_ENUM(UnableToRegisterType, int32_t, NotEnoughCurrency, FailedEntryCriteria)

    // The first three conditions, as "PvECriteriaTypeA", "PvECriteriaValueA", "PvECriteriaOpA" and so on.
    static void AddEventEntryCriteriaPayload(Payload& payload,
                                             const Shared<LiveEventEntryCriteria>& entryCriteria,
                                             const std::string& eventTag);
    // The prefix is put in front of "ID", "Type", "Name" and "Amount", and of "Tier" if addTier is
    // set. A null prize adds nothing.
    static void AddPrizePayload(Payload& payload, const Shared<LiveEventReward>& prize,
                                const std::string& prefix, bool addTier);
    // Fixes the prefix for top prizes: the tag "PvE" leads to keys such as "PvETopPrizeID". The
    // crate variant builds on it and relies on the same prefix.
    static void AddTopPrizePayload(Payload& payload, const Shared<LiveEventReward>& topPrize,
                                   const std::string& eventTag, bool addTier) {
        AddPrizePayload(payload, topPrize, eventTag + "TopPrize", addTier);
    }
};

// TODO(live events): the builders below get their bodies with the managers that they read. "Shown" is sent once for
// each event: AnalyticsSaveData keeps the lists. Ghost events need TrophiesRank, the name of a trophy band.

struct Analytics::PvELadder {
    using UnableToRegisterType = LiveEvent::UnableToRegisterType;
    // A null ladder sends nothing and isn't remembered. There is no car parameter, as this report
    // carries no car data.
    static void Shown(const Shared<LadderEvent>& ladderEvent);
    // Can be sent again for the same ladder. A null car doesn't stop the report; it only leaves
    // out the car keys.
    static void Opened(const Shared<LadderEvent>& ladderEvent, const Shared<UserCar>& userCar);
    // Adds the last reward of the ladder as the top prize, with its loot crate if it has one. A
    // ladder without rewards is reported without these keys.
    static void Register(const Shared<LadderEvent>& ladderEvent, const Shared<UserCar>& userCar);
    // The type goes out under "PvEUnableToRegisterType", next to the entry cost that the player
    // would have paid.
    static void UnableToRegister(const Shared<LadderEvent>& ladderEvent, const Shared<UserCar>& userCar,
                                 UnableToRegisterType type);
    // Looks up the player's data itself, and its TimeRemaining can go below zero, which it doesn't
    // in the other ladder reports.
    static void TicketPurchase(const Shared<LadderEvent>& ladderEvent);
};

struct Analytics::PvGEvents {
    using UnableToRegisterType = LiveEvent::UnableToRegisterType;
    using Opponent = Shared<PvGMatchmakeOpponent>;
    NESTED_ENUM(GhostUploadSkippedReason, int32_t, UnableToSerialize, PlayerResetDuringRace)

    static void Shown(const Shared<PvGEvent>& pvgEvent);
    // Takes the car explicitly, as the ladder version does, so the caller decides which one is
    // meant.
    static void Opened(const Shared<PvGEvent>& pvgEvent, const Shared<UserCar>& userCar);
    static void Register(const Shared<PvGEvent>& pvgEvent, const Shared<UserCar>& userCar);
    static void UnableToRegister(const Shared<PvGEvent>& pvgEvent, const Shared<UserCar>& userCar,
                                 UnableToRegisterType type);
    static void MatchmakingOpponent(const Shared<PvGEvent>& pvgEvent, const Shared<UserCar>& userCar,
                                    const Opponent& opponent, const List<Opponent>& matchmakingOpponentList);
    // Status codes and messages come as two separate vectors, and nothing in the signature ties
    // their lengths together.
    static void GhostDownloadFailed(const Shared<PvGEvent>& pvgEvent, const Opponent& opponent,
                                    const std::vector<int>& statusCodes,
                                    const std::vector<std::string>& errorMessages);
    static void GhostUploadSkipped(const Shared<PvGEvent>& pvgEvent, const Opponent& opponent,
                                   float finishTime, GhostUploadSkippedReason reason);
    static void TicketPurchase(const Shared<PvGEvent>& pvgEvent);
    // Prizes and refunds travel as a pair, in the form that AddPrizeItemsPayload takes.
    static void ClaimPrize(const Shared<PvGEvent>& pvgEvent, const Guid& bucketId, int finalScore,
                           int finalPosition, int numEntrants, const Shared<Prizes>& eventPrizes,
                           const Shared<Refunds>& eventRefunds);
    // Takes the payload from its caller, where its neighbours take the event that they are about.
    static void AddPvGRaceCompletePayload(Payload& payload, bool raceWon, const Opponent& opponent);
};

struct Analytics::MilestoneEvents {
    using UnableToRegisterType = LiveEvent::UnableToRegisterType;
    using Event = Shared<MilestoneEvent>;
    static void Shown(const Event& milestoneEvent);
    // The alias Event has to be declared above its first use in this struct.
    static void Opened(const Event& milestoneEvent, const Shared<UserCar>& userCar);
    static void Register(const Event& milestoneEvent, const Shared<UserCar>& userCar);
    static void UnableToRegister(const Event& milestoneEvent, const Shared<UserCar>& userCar,
                                 UnableToRegisterType type);
    static void StageComplete(const Event& milestoneEvent, int stageIndex, const Shared<UserCar>& userCar);
    static void ClaimPrize(const Event& milestoneEvent, const Shared<MilestoneEventPlayerData>& playerData,
                           const Shared<MilestoneEventCompletedPlayerData>& completed,
                           const Shared<Prizes>& prizes, const Shared<Refunds>& refunds);
    // The caller brings the player's data along, while the ladder version asks its manager for it.
    static void TicketPurchase(const Event& milestoneEvent,
                               const Shared<MilestoneEventPlayerData>& playerData);
};

// The map keeps obstacle values sorted and unique, which gives the score breakdown its fixed
// ascending order.
struct Analytics::SmashEvents {
    using SmashedByValue = std::map<int32_t, int>;  // an obstacle's value, and how many were smashed
    // Once per event, remembered in SmashEventsShown, a list apart from that of the ladders.
    static void Shown(const Shared<SmashEvent>& smashEvent);
    static void Opened(const Shared<SmashEvent>& smashEvent);
    // Writes the same keys as the half-way sample and adds the entry cost. It doesn't write the
    // id, name or tier of the event.
    static void AddSmashRaceCompletePayload(Payload& payload, const Shared<SmashEvent>& smashEvent,
                                            int smashPoints, const SmashedByValue& smashedObstaclesByValue);

    // This one is built: the race adds it to its half-way sample.
    static void AddSmashRaceMidpointPayload(Payload& payload, const Shared<SmashEvent>& smashEvent,
                                            int smashPoints, const SmashedByValue& smashedObstaclesByValue);
};

}  // namespace torvex::game
