// What a race tells the backend, and what comes back. The backend opens and closes every race that counts.
//
// Each request clears the first flag and sets the second while it waits; who asks looks at them.
#pragma once

#include "game/cars/current_race.h"

namespace torvex::game {

struct EndRaceContent;
struct IStartRaceResponse;
struct RaceResult;
struct SealedResult;

struct RaceMessages {
    static inline bool ReceivedNetworkResponse = false, WaitingForNetworkResponse = false;

    // ---- the start
    static bool NetworkRaceStart(const Shared<RaceEventPayload>& payload);  // false without a race
    // The same race again, paid again; false when the running one is none of the backend's.
    static bool NetworkRaceRetry(const Shared<RaceEventData>& raceEvent);
    static bool NetworkRaceRematchForAd(const Shared<RaceEventPayload>& payload);  // costs no fuel
    static void ReceiveStartRaceResponse(const IStartRaceResponse& response);

    // ---- the end. Races of live events are reported by their managers, with the same parts.
    static void NetworkRaceEnd(const CurrentRace& race);
    static void FillRaceResult(const CurrentRace& race, RaceResult& result);  // all but the seal
    static void AddPayloadHash(SealedResult& result,
                               const JsonObject& payload);  // payload: the result, encoded

    static void ReceiveEndRaceResponseContent(const EndRaceContent& content);
};

}  // namespace torvex::game
