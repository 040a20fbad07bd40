// What a race tells the backend, and what comes back. The backend opens and closes every race that counts.
#pragma once

#include "game/base/request.h"
#include "game/cars/current_race.h"

namespace torvex::game {

struct EndRaceContent;
struct IStartRaceResponse;
struct RaceResult;
struct SealedResult;

struct RaceMessages {
    // ---- the last request. Wait until it is over, then see whether it has brought anything.
    static bool WaitingForNetworkResponse() { return lastRequest.IsWaiting(); }
    static bool ReceivedNetworkResponse() { return lastRequest.HasSucceeded(); }
    static inline RequestHandle lastRequest;

    // ---- the start
    static bool NetworkRaceStart(const Shared<RaceEventPayload>& payload);  // false without a race
    // The same race again, paid again; false when the running one is none of the backend's.
    static bool NetworkRaceRetry(const Shared<RaceEventData>& raceEvent);
    static bool NetworkRaceRematchForAd(const Shared<RaceEventPayload>& payload);  // costs no fuel
    static void ReceiveStartRaceResponse(const IStartRaceResponse& response);

    // ---- the end. Races of live events are reported by their managers, with the same parts.
    // Keeps the result, and gives what tells the backend of it.
    static std::function<void()> NetworkRaceEnd(const CurrentRace& race);
    static void FillRaceResult(const CurrentRace& race, RaceResult& result);  // all but the seal
    static void AddPayloadHash(SealedResult& result,
                               const JsonObject& payload);  // payload: the result, encoded

    static void ReceiveEndRaceResponseContent(const EndRaceContent& content);
};

}  // namespace torvex::game
