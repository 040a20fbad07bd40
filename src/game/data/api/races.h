// Starting, repeating and ending a plain race, and what the end of every race reports.
#pragma once

#include "game/data/api/endpoint.h"
#include "game/data/wire/race_rewards.h"

namespace torvex::game {

// What the race-end seal needs. The seal covers all other keys of the request, in their order.
struct SealedResult {
    Guid raceToken;
    std::optional<std::string> raceEndId;  // the seal
};

// What the end of every race against opponents reports. Each request lists these keys in its own order.
struct RaceResult : SealedResult {
    float finishTime = 0;  // seconds
    std::vector<float> lapTimes;
    int32_t position = 0;        // from 1
    int32_t rivalPosition = -1;  // -1 without somebody to beat
    int32_t overtakePoints = 0, driftPoints = 0, draftPoints = 0, airTimePoints = 0;

    // One entry for each boost: where, in hundredths of a lap; how long; and when, in seconds of the race.
    std::vector<int32_t> boostActivatedSpline;
    std::vector<float> boostDuration, boostActivatedTimes;

    // 0 to 1
    float playerCarIntakeUpgradePercent = 0, playerCarEngineUpgradePercent = 0,
          playerCarExhaustUpgradePercent = 0, playerCarBoostUpgradePercent = 0,
          playerCarGearboxUpgradePercent = 0, playerCarTyresUpgradePercent = 0;

    // The rest is only sent while a season-pass goal counts it, or to win with it.
    bool haveGoalsProgressed = false;
    std::optional<float> numberOfOvertakes, driftDistance, driftSeconds, draftDistance, draftSeconds,
        airtimeDistance, airtimeSeconds;
    std::optional<int32_t> numberOfCollisions;
};

// The end of a race against a ghost also uploads the player's own recording.
struct GhostRaceResult : RaceResult {
    Guid eventId, userCarId, opponentGhostId;
    std::string bodyPaintKey, wheelColourKey, caliperColourKey, decalKey;
    bool noDecal = false;
    std::string scene, track;
    bool failedToDownloadGhost = false;  // a computer driver raced in its place
    std::string file;                    // the recording; empty without one
};

struct StartRaceRequest {
    REGISTERED_VALUE(StartRaceRequest)
    Guid raceEventId, userCarId;
    std::optional<Guid> userCarId2;  // some races of a class ask for a car of that class too
};

struct RetryRaceRequest {
    REGISTERED_VALUE(RetryRaceRequest)
    Guid raceEventId, raceToken;
};

struct EndRaceRequest : RaceResult {
    REGISTERED_VALUE(EndRaceRequest)
    Guid raceEventId;
    std::optional<Guid> dailyRaceCarId;
};

// A start, a retry and a rematch for an advert all bring this, so that one handler takes them.
struct IStartRaceResponse {
    Guid raceToken;
    Shared<Fuel> fuel;
    Shared<UserTier> userTier;
};

struct StartRaceResponse : BaseResponse, IStartRaceResponse {
    REGISTERED(StartRaceResponse)
};

struct RematchAdResponse : AdResponse, IStartRaceResponse {
    REGISTERED(RematchAdResponse)
};

struct EndRaceResponse : BaseResponse, RaceRewards {
    REGISTERED(EndRaceResponse)
public:
    Shared<UserTier> userTier;
    List<Shared<UserTier>> unlockedTiers;
    Shared<LootCratePrizes> lootCratePrizes;
};

namespace Api {

inline const Endpoint<StartRaceRequest, StartRaceResponse> StartRace{Method::Post, "api/game/startracev2"};
inline const Endpoint<RetryRaceRequest, StartRaceResponse> RetryRace{Method::Post, "api/game/retryrace"};
inline const Endpoint<StartRaceRequest, RematchAdResponse> RematchForAd{RewardedAdType{"rematch"}};
inline const Endpoint<EndRaceRequest, EndRaceResponse> EndRace{Method::Post, "api/game/endracev2", kIsKept};

// Any race, whatever the player has done before.
inline const Endpoint<StartRaceRequest, StartRaceResponse> DebugOpenRace{Method::Post, "debug/backend/race"};

}  // namespace Api
}  // namespace torvex::game
