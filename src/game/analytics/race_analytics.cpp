#include "game/analytics/race_analytics.h"

#include "core/format.h"

namespace torvex::game {
namespace {

std::string Text(float number) { return Format("{0:F2}", number); }
std::string Text(int number) { return std::to_string(number); }
std::string Text(const Vector3& place) { return Format("{0:F0},{1:F0},{2:F0}", place.x, place.y, place.z); }

}  // namespace

void Analytics::Race::RaceStart(Payload race) {
    g_race = std::move(race);
    RaceReset();
    constexpr size_t kUsualMost = 64;  // collisions are noted within a fixed step, which allocates nothing
    PendingWallCollisionEvents.reserve(kUsualMost);
    PendingOpponentCollisionEvents.reserve(kUsualMost);
    Log("Race.Start", {});
}

void Analytics::Race::RaceComplete(Payload result) {
    if (const auto& boost = PendingBoostEvent)
        Log("Race.Boost", {{"Time", Text(boost->time)},
                           {"Speed", Text(boost->speedMPH)},
                           {"Distance", Text(boost->distance)},
                           {"Place", Text(boost->position)}});
    if (const auto& middle = PendingMidPointEvent) {
        Payload payload = middle->ofItsKind;
        payload["Time"] = Text(middle->time);
        payload["WallCollisions"] = Text(middle->wallCollisions);
        payload["OpponentCollisions"] = Text(middle->opponentCollisions);
        Log("Race.MidPoint", std::move(payload));
    }
    for (const auto& [name, collisions] : {std::pair{"Race.WallCollision", &PendingWallCollisionEvents},
                                           {"Race.OpponentCollision", &PendingOpponentCollisionEvents}})
        for (const CollisionEventData& collision : *collisions)
            Log(name, {{"Time", Text(collision.time)}, {"Place", Text(collision.position)}});
    result.insert({{"MinFrameRate", Text(MinFrameRate)},
                   {"MaxFrameRate", Text(MaxFrameRate)},
                   {"MeanFrameRate", Text(MeanFrameRate)}});
    Log("Race.Complete", std::move(result));
    RaceReset();
}

void Analytics::Race::RaceBonus(int cash, int gold, int refundedResources) {
    Log("Race.Bonus", {{"Cash", Text(cash)}, {"Gold", Text(gold)}, {"Refunded", Text(refundedResources)}});
}

void Analytics::Race::RaceReset() {
    PendingBoostEvent.reset();
    PendingMidPointEvent.reset();
    PendingWallCollisionEvents.clear();
    PendingOpponentCollisionEvents.clear();
    MinFrameRate = MaxFrameRate = MeanFrameRate = 0;
}

void Analytics::Race::RacePause(const Standing& standing) {
    Log("Race.Pause", {{"RacePosition", Text(standing.position)},
                       {"PosTime", Text(standing.time)},
                       {"WallCollisions", Text(standing.wallCollisions)},
                       {"OpponentCollisions", Text(standing.opponentCollisions)}});
}

void Analytics::Race::BreakOff(const std::string& name, const Standing& standing) {
    Log(name, {{"Time", Text(standing.time)},
               {"Position", Text(standing.position)},
               {"WallCollisions", Text(standing.wallCollisions)},
               {"OpponentCollisions", Text(standing.opponentCollisions)}});
}

void Analytics::Race::Log(const std::string& name, Payload payload) {
    payload.insert(g_race.begin(), g_race.end());
    LogEvent(name, payload);
}

}  // namespace torvex::game
