// The events of one race. What happens on the road is kept until the race ends, so that nothing is sent while the
// player drives. A copy of the completion event is stored meanwhile: if the game is killed, the next start sends it.
#pragma once

#include "game/base/analytics.h"

namespace torvex::game {

class CarSkillActionTracking;
class RaceEventPayload;

// The event names of one kind of race. An event without a name is not sent.
struct AnalyticsRaceEvent {
    std::string RaceStartEventName, RaceQuitEventName, RaceCompleteEventName, RaceWallCollisionEventName,
        RaceOppCollisionEventName, RaceBoostEventName, RaceMidPointEventName, RaceBonusEventName,
        RaceRestartEventName, RacePauseEventName;

    static AnalyticsRaceEvent GetAnalyticsForRaceType(RaceEventType type);
    static AnalyticsRaceEvent AnalyticsFTUEEvent();  // for every race before the fixer's introduction
    // The block of the live event that the race belongs to; empty for other races.
    static Analytics::Payload GetSupplementalDefaultPayload(const RaceEventPayload& race);
    void RaceAnalyticsSetup(const Shared<RaceEventPayload>& payload) const;
};

// Times are seconds since the start of the race.
struct Analytics::Race {
    static constexpr const char *EventNameKey = "__analytics_event_name__",
                                *CrashPayloadKey = "RaceCrashPayload";
    NESTED_ENUM(CompletionState, int32_t, Finished, Killed)

    // ---- what the race records
    struct BoostEventData {
        float Time = 0, Speed = 0, Distance = 0;  // the speed in miles per hour
        Vector3 Position{0};
    };
    struct CollisionEventData {
        float Time = 0;
        Vector3 Position{0};
    };
    struct MidPointEventData {
        float Time = 0;
        int NumWallCollisions = 0, NumOpponentCollisions = 0;
        Payload SupplementalDefaultPayload;
    };
    static inline std::optional<BoostEventData> PendingBoostEvent;
    static inline std::optional<MidPointEventData> PendingMidPointEvent;
    static inline std::vector<CollisionEventData> PendingWallCollisionEvents, PendingOpponentCollisionEvents;
    static constexpr float kNoFrameRate = std::numeric_limits<float>::max();
    static inline float MinFrameRate = kNoFrameRate, MaxFrameRate = 0, MeanFrameRate = 0;

    // How things stand in a race that is paused or broken off.
    struct Standing {
        float time = 0;
        int currentPosition = 0, numWallCollisions = 0, numOpponentCollisions = 0;
    };
    struct Rewards {
        int cashReward = 0, goldReward = 0, clubPointsReward = 0;
        float passiveClubBonus = 1;
    };
    struct Result {
        bool won = false;
        float finishTime = 0;
        int finishPosition = 0, lapCount = 0, restarts = 0;
        float opponentFinishTime = 0, opponentPercentCompletion = 0, opponentEstimatedFinishTime = 0;
        int opponentFinishPosition = 0;
        const CarSkillActionTracking* carSkillActionTracking = nullptr;
        std::vector<float> raceTimes, raceSpeeds;  // samples, read up to the shortest of the four lists
        std::vector<int> raceXCoords, raceZCoords;
        int numWallCollisions = 0, numOpponentCollisions = 0;
        float boostLength = 0;  // seconds
        int boostActivatedAmount = 0;
        bool superBoostUsed = false;
    };

    // ---- in the order of a race
    static void Setup(const AnalyticsRaceEvent& names, const Payload& supplemental);
    static void RaceStart();  // the only one that clears the samples
    static void RacePause(const Standing& standing);
    static void RaceRestart(const Standing& standing);
    static void RaceReset();  // the frame rates
    static void RaceQuit(const Standing& standing);
    static void RaceComplete(const Result& result, const Rewards& rewards, const Payload& supplemental = {});
    static void RaceBonus(const Shared<Prizes>& prizes, const Shared<Refunds>& refunds);

    // ---- another try against a ghost
    static void RaceRematchGold(int rematchForGoldAmount, const Payload& supplemental);
    static void RaceRematchAd(const Payload& supplemental);
    static void RaceRetryGold(int retryForGoldAmount, const Payload& supplemental);
    static void RaceRetryAd(const Payload& supplemental);

    static void ResendCrashPayload();  // at the facade's start
};

}  // namespace torvex::game
