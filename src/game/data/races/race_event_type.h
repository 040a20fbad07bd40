// Which races are alike, and which kind stands where on the map.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

struct RaceEventTypeExtensions {
    static bool IsPvGEvent(RaceEventType kind);  // against another player's recorded drive
    static bool IsSmashEvent(RaceEventType kind) { return kind == RaceEventType::Smash; }
    static bool IsMilestoneEvent(RaceEventType kind) { return kind == RaceEventType::Milestone; }
    static bool IsLiveLadderEvent(RaceEventType kind);
    static bool IsLiveEvent(RaceEventType kind);
    static bool IsDailyRace(RaceEventType kind) {
        return kind == RaceEventType::Daily || kind == RaceEventType::DailyClass;
    }
    static bool IsSingleOpponentRace(RaceEventType kind) {
        return IsPvGEvent(kind) || IsMilestoneEvent(kind);
    }
    static bool ShouldRecordRace(RaceEventType kind) { return IsSingleOpponentRace(kind); }
    static bool IsUnusedEventType(RaceEventType kind);

    static const std::vector<MapSlotIndex>& GetMapSlotIndices(RaceEventType kind);  // None for most kinds
    static bool IsGlobalSlotIndex(MapSlotIndex slot);
    static RaceEventType ToRaceEventType(MapSlotIndex slot);
};

struct RaceEventUtils {
    static const std::vector<RaceEventType>& kRaceEventTypes();  // with None
    static int kNumRaceEventTypes() { return static_cast<int>(kRaceEventTypes().size()); }
};

}  // namespace torvex::game
