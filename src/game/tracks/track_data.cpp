/*
 * Lists the fields of a track's data and of a scene's list of layouts, and answers two small
 * lookups on them. The header only declares the animator and the smash spawner, so their full
 * types come in here.
 */
#include "game/tracks/track_data.h"

#include "engine/animation/animator.h"
#include "game/tracks/smash_obstacles.h"

namespace torvex::game {

// TrackData names only m_defaultCarUpgrade; the six levels inside it are listed here.
DESCRIBE_VALUE(TrackData::DefaultUpgradeData) {
    FIELDS(IntakeLevel, ExhaustLevel, EngineLevel, BoostLevel, GearboxLevel, TyresLevel);
}
// A type without a case falls through to 0, which looks the same as a level that was never set.
int32_t TrackData::DefaultUpgradeData::GetUpgradeLevel(CarUpgradeType type) const {
    switch (type) {
        case CarUpgradeType::Intake: return IntakeLevel;
        case CarUpgradeType::Exhaust: return ExhaustLevel;
        case CarUpgradeType::Engine: return EngineLevel;
        case CarUpgradeType::Boost: return BoostLevel;
        case CarUpgradeType::Gearbox: return GearboxLevel;
        case CarUpgradeType::Tyres: return TyresLevel;
    }
    return 0;
}

DESCRIBE(TrackData, Component) {
    FIELDS(m_startCam, m_finishLineCam, m_establishingShot, m_establishingShotBoss, m_establishingShotFTUE,
           m_establishingShotSmash);
    FIELDS(m_spline, m_racingLine, m_finishLine, m_finishLineCollider, m_maxFinishingDistance,
           m_raceStartData, m_trackDriftZones, m_trackBrakingZones, m_trackThrottleZones,
           m_trackSpeedLimitZones, m_trackBoostVolumes, m_trackCheckpointVolumes, m_raceSmashObstacleSpawner);
    FIELDS(m_applyCarSpecificSpeedLimit, m_carHeadlightsOn, m_ignoreWrongWayCarReset,
           m_resetCarOnSamePosition, m_enableFinishingSkidz);
    FIELDS(m_raceFurniture, m_smashFurniture, m_dayFurniture, m_nightFurniture, m_startLineFurniture,
           m_finishLineFurniture, m_halloweenTrackDressing);
    FIELDS(m_defaultRaceEventName, m_defaultToSmashEvent, m_defaultSmashEventSeed, m_defaultSmashEventTimeout,
           m_defaultCarVariant, m_defaultPlayerToAI, m_defaultCarUpgrade, m_defaultLapCount);
}

// This DefaultLapCount belongs to one entry of the list and is separate from the m_defaultLapCount
// of TrackData.
DESCRIBE_VALUE(TrackList::TrackSimpleData) {
    FIELDS(TrackPrefabName, BoostSplineTF, DefaultLapCount, ExcludeInResolver);
}
DESCRIBE(TrackList, DataAsset) { FIELDS(m_sceneName, m_trackPrefabData); }

// Keeps the order of the list and filters nothing: entries A, with ExcludeInResolver set, and B
// give A, B.
std::vector<std::string> TrackList::TrackPrefabNames() const {
    std::vector<std::string> names;
    for (const TrackSimpleData& track : m_trackPrefabData) names.push_back(track.TrackPrefabName);
    return names;
}

}  // namespace torvex::game
