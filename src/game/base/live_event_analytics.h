// Events of ladders, ghost races, smash runs and milestones. Each kind's event block also goes into all events of its
// races. "Shown" is sent once for each event and installation.
#pragma once

#include "game/base/analytics.h"

namespace torvex::game {

// Declared without their definitions, as the signatures below use them through references and
// Shared handles alone. A source that reads their fields has to include the data headers itself.
struct EventBase;
struct EventPlayerDataBase;
struct LadderEvent;
struct LiveEventEntryCriteria;
struct LiveEventRaceReward;
struct LiveEventReward;
struct MilestoneEvent;
struct MilestoneEventCompletedPlayerData;
struct MilestoneEventGhostInfo;
struct MilestoneEventPlayerData;
struct PvGEvent;
struct PvGMatchmakeOpponent;
struct RaceEventData;
struct SmashEvent;

// Blocks that all kinds share. The tag is the prefix of their keys: "PvE", "PvG", "PvM" or "Smash".
struct Analytics::LiveEvent {
    // Ladders, ghost races and milestones take this enum over by alias, so a change here reaches
    // all three. SmashEvents declares no registration and has no alias for it.
    NESTED_ENUM(UnableToRegisterType, int32_t, NotEnoughCurrency, FailedEntryCriteria)

    // What an opponent's recording tells of his car; all 0 without one.
    struct OpponentCar {
        // The position alone tells which part a level belongs to, so whoever fills the array must
        // keep this order. {2, 0, 1, 0, 0, 3} stands for intake 2, engine 1 and tyres 3.
        std::array<int32_t, 6> upgradeLevels{};  // intake, exhaust, engine, boost, gearbox, tyres
        int32_t augmentsEquipped = 0;

        int32_t TotalUpgradeLevels() const;
        std::string Upgrades() const;
    };

    // The first three conditions, as "PvECriteriaTypeA", "PvECriteriaValueA", "PvECriteriaOpA" and so on.
    static void AddEventEntryCriteriaPayload(Payload& payload,
                                             const Shared<LiveEventEntryCriteria>& entryCriteria,
                                             const std::string& eventTag);
    // The prefix is the whole start of the keys, not the bare event tag: a caller joins the tag
    // and the prize's role first, as AddTopPrizePayload does.
    static void AddPrizePayload(Payload& payload, const Shared<LiveEventReward>& prize,
                                const std::string& prefix, bool addTier);
    static void AddTopPrizePayload(Payload& payload, const Shared<LiveEventReward>& topPrize,
                                   const std::string& eventTag, bool addTier) {
        // The tag "PvG" gives the prefix "PvGTopPrize".
        AddPrizePayload(payload, topPrize, eventTag + "TopPrize", addTier);
    }
    // Takes a race's reward, another type than the prize above, and leaves the caller no choice
    // about the tier.
    static void AddTopPrizeWithCratePayload(Payload& payload, const Shared<LiveEventRaceReward>& topPrize,
                                            const std::string& eventTag);
    // The event comes by reference and so has to exist: a caller with a Shared handle must check
    // it before dereferencing it. AddTicketPurchasePayload takes the handles themselves.
    static void AddEntryCostPayload(Payload& payload, const EventBase& event, const std::string& eventTag);
    static void AddTicketPurchasePayload(Payload& payload, const Shared<EventBase>& event,
                                         const Shared<EventPlayerDataBase>& playerData);

    static std::string MinutesUntil(DateTime end);  // "0" once it has passed
};

// All calls are static and the struct holds nothing between them, so whatever an event needs must
// come in as an argument. Those about opening and entering want the car as well as the ladder.
struct Analytics::PvELadder {
    using UnableToRegisterType = LiveEvent::UnableToRegisterType;
    using Event = Shared<LadderEvent>;
    static void Shown(const Event& ladderEvent);
    static void Opened(const Event& ladderEvent, const Shared<UserCar>& userCar);
    static void Register(const Event& ladderEvent, const Shared<UserCar>& userCar);
    static void UnableToRegister(const Event& ladderEvent, const Shared<UserCar>& userCar,
                                 UnableToRegisterType type);
    static void TicketPurchase(const Event& ladderEvent);

    // Fills a payload that the caller owns instead of returning one, so the same block can go into
    // the ladder's own events and into those of its races.
    static void AddLadderEventPayload(Payload& payload, const Event& ladderEvent);
};

// An opponent comes in two parts: the matchmaking entry, and the car that his recording tells of.
// Without a recording, a default-constructed OpponentCar is the right argument, as its fields
// start at 0.
struct Analytics::PvGEvents {
    using UnableToRegisterType = LiveEvent::UnableToRegisterType;
    using Event = Shared<PvGEvent>;
    using Opponent = Shared<PvGMatchmakeOpponent>;
    using OpponentCar = LiveEvent::OpponentCar;
    // Belongs to ghost races alone, unlike the shared registration enum above; GhostUploadSkipped
    // takes it.
    NESTED_ENUM(GhostUploadSkippedReason, int32_t, UnableToSerialize, PlayerResetDuringRace)

    static void Shown(const Event& pvgEvent);
    static void Opened(const Event& pvgEvent, const Shared<UserCar>& userCar);
    static void Register(const Event& pvgEvent, const Shared<UserCar>& userCar);
    static void UnableToRegister(const Event& pvgEvent, const Shared<UserCar>& userCar,
                                 UnableToRegisterType type);
    // Also counts the race among those that the player has started.
    static void MatchmakingOpponent(const Event& pvgEvent, const Shared<UserCar>& userCar,
                                    const Opponent& opponent, const OpponentCar& opponentCar,
                                    const List<Opponent>& matchmakingOpponentList);
    // Codes and messages are lists, so one event can carry more than one failure for the same
    // opponent.
    static void GhostDownloadFailed(const Event& pvgEvent, const Opponent& opponent,
                                    const std::vector<int>& statusCodes,
                                    const std::vector<std::string>& errorMessages);
    // The finish time is passed in, as the race has been run by then even though its recording
    // isn't sent.
    static void GhostUploadSkipped(const Event& pvgEvent, const Opponent& opponent,
                                   const OpponentCar& opponentCar, float finishTime,
                                   GhostUploadSkippedReason reason);
    static void TicketPurchase(const Event& pvgEvent);
    // The standing comes as plain values beside the event, so the caller must have the final
    // score, position and number of entrants at hand.
    static void ClaimPrize(const Event& pvgEvent, const Guid& bucketId, int finalScore, int finalPosition,
                           int numEntrants, const Shared<Prizes>& eventPrizes,
                           const Shared<Refunds>& eventRefunds);

    static void AddPvGEventPayload(Payload& payload, const Event& pvgEvent);
    static void AddPvGOpponentPayload(Payload& payload, const Opponent& opponent,
                                      const OpponentCar& opponentCar);
    // Whether the race was won is the caller's finding; it isn't worked out from the opponent
    // here.
    static void AddPvGRaceCompletePayload(Payload& payload, bool raceWon, const Opponent& opponent);
};

// Has neither registration nor ticket calls, and none of its calls takes a car.
struct Analytics::SmashEvents {
    using Event = Shared<SmashEvent>;
    using SmashedByValue = std::map<int32_t, int>;  // an obstacle's value, and how many were smashed
    static void Shown(const Event& smashEvent);
    static void Opened(const Event& smashEvent);

    // The caller states whether a free race is running, since the event handle alone is all that
    // this otherwise gets.
    static void AddSmashEventPayload(Payload& payload, const Event& smashEvent, bool currentlyInFreeRace);
    // The points and the obstacles come separately. The map {{10, 3}, {50, 1}} means four smashed
    // obstacles, three of value 10 and one of value 50.
    static void AddSmashRaceMidpointPayload(Payload& payload, const Event& smashEvent, int smashPoints,
                                            const SmashedByValue& smashedObstaclesByValue);
    // Takes the same arguments as the midpoint block, so a race can hand over its running tally at
    // both moments.
    static void AddSmashRaceCompletePayload(Payload& payload, const Event& smashEvent, int smashPoints,
                                            const SmashedByValue& smashedObstaclesByValue);
};

// Besides the event, several calls here want the player's own data on it, which ladders and ghost
// races don't ask for.
struct Analytics::MilestoneEvents {
    using UnableToRegisterType = LiveEvent::UnableToRegisterType;
    using Event = Shared<MilestoneEvent>;
    using PlayerData = Shared<MilestoneEventPlayerData>;
    using CompletedPlayerData = Shared<MilestoneEventCompletedPlayerData>;
    static void Shown(const Event& milestoneEvent);
    static void Opened(const Event& milestoneEvent, const Shared<UserCar>& userCar);
    static void Register(const Event& milestoneEvent, const Shared<UserCar>& userCar);
    static void UnableToRegister(const Event& milestoneEvent, const Shared<UserCar>& userCar,
                                 UnableToRegisterType type);
    // The stage is given by its index, so the caller must pass the one that was completed and not
    // the one that follows.
    static void StageComplete(const Event& milestoneEvent, int stageIndex, const Shared<UserCar>& userCar);
    // Takes the player's data in both forms, the running one and that of the completed event; they
    // are separate types and can't stand in for each other.
    static void ClaimPrize(const Event& milestoneEvent, const PlayerData& playerData,
                           const CompletedPlayerData& completed, const Shared<Prizes>& prizes,
                           const Shared<Refunds>& refunds);
    static void TicketPurchase(const Event& milestoneEvent, const PlayerData& playerData);

    // Needs the player's data too, so a race that adds this block has to hold on to both handles.
    static void AddEventPayload(Payload& payload, const Event& milestoneEvent, const PlayerData& playerData);
    // The race's difficulty is left out without a race or a selected car.
    static void AddOpponentPayload(Payload& payload, const Shared<MilestoneEventGhostInfo>& opponent,
                                   const LiveEvent::OpponentCar& opponentCar,
                                   const Shared<RaceEventData>& raceEventData);
};

}  // namespace torvex::game
