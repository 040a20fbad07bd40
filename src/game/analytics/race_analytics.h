// What is told of a race. Moments on the road are kept until it ends, so that nothing is sent while the player drives.
#pragma once

#include "core/math.h"
#include "game/analytics/analytics.h"

namespace torvex::game {

// Times are seconds since the start.
struct Analytics::Race {
    struct BoostEventData {
        float time = 0, speedMPH = 0, distance = 0;
        Vector3 position{0};
    };
    struct MidPointEventData {
        float time = 0;
        int wallCollisions = 0, opponentCollisions = 0;
        Payload ofItsKind;
    };
    struct CollisionEventData {
        float time = 0;
        Vector3 position{0};
    };
    // Of a race that is broken off.
    struct Standing {
        float time = 0;
        int position = 0, wallCollisions = 0, opponentCollisions = 0;
    };

    static inline std::optional<BoostEventData> PendingBoostEvent;
    static inline std::optional<MidPointEventData> PendingMidPointEvent;
    static inline std::vector<CollisionEventData> PendingWallCollisionEvents, PendingOpponentCollisionEvents;
    static inline float MinFrameRate = 0, MaxFrameRate = 0, MeanFrameRate = 0;  // 0 before the first frame

    static void RaceStart(Payload race);  // every event up to the next start repeats which race it is
    static void RaceRestart(const Standing& standing) { BreakOff("Race.Restart", standing); }
    static void RaceQuit(const Standing& standing) { BreakOff("Race.Quit", standing); }
    static void RacePause(const Standing& standing);
    static void RaceComplete(Payload result);
    static void RaceBonus(int cash, int gold, int refundedResources);
    static void RaceReset();  // forgets what is pending

private:
    static void BreakOff(const std::string& name, const Standing& standing);
    static void Log(const std::string& name, Payload payload);

    static inline Payload g_race;
};

}  // namespace torvex::game
