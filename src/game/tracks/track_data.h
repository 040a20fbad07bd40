// All that a race needs to know of its track. It stands on the top node of every track template.
#pragma once

#include "game/race/race_volumes.h"
#include "game/tracks/track_zones.h"

namespace torvex::game {

class TrackData : public Component {
    REGISTERED(TrackData)
public:
    // Upgrade levels of developers' test cars.
    struct DefaultUpgradeData {
        REGISTERED_VALUE(DefaultUpgradeData)
        int32_t IntakeLevel = 0, ExhaustLevel = 0, EngineLevel = 0, BoostLevel = 0, GearboxLevel = 0,
                TyresLevel = 0;
    };

private:
    // ---- the course
    Ref<SplinePath> m_spline;
    Ref<Node> m_racingLine, m_finishLine;
    Ref<Collider> m_finishLineCollider;  // tagged "Finish"
    float m_maxFinishingDistance = 30;   // metres that the road goes on for finished cars
    Ref<RaceStartData> m_raceStartData;
    Ref<TrackDriftZones> m_trackDriftZones;
    Ref<TrackBrakingZones> m_trackBrakingZones;
    Ref<TrackThrottleZones> m_trackThrottleZones;
    Ref<TrackSpeedLimitZones> m_trackSpeedLimitZones;
    std::vector<Ref<RaceBoostVolume>> m_trackBoostVolumes;
    std::vector<Ref<RaceCheckpointVolume>> m_trackCheckpointVolumes;

    // ---- rules of this track
    bool m_applyCarSpecificSpeedLimit = false;
    bool m_carHeadlightsOn = false;
    bool m_ignoreWrongWayCarReset = false;
    bool m_resetCarOnSamePosition = false;  // a restarted car stays where it is and faces the course
    bool m_enableFinishingSkidz = true;

    // ---- shown or hidden by kind of race, time of day, and start or finish
    std::vector<Ref<Node>> m_raceFurniture, m_smashFurniture, m_dayFurniture, m_nightFurniture,
        m_startLineFurniture, m_finishLineFurniture;
    Ref<Node> m_halloweenTrackDressing;

    // ---- when the scene is started on its own
    std::string m_defaultRaceEventName;
    bool m_defaultToSmashEvent = false;
    int32_t m_defaultSmashEventSeed = 0, m_defaultSmashEventTimeout = 60;
    bool m_defaultPlayerToAI = false;
    DefaultUpgradeData m_defaultCarUpgrade;
    int32_t m_defaultLapCount = 0;
};

// Which track templates a scene can hold: content/data/BeachCoast_Day_TrackList.yaml.
class TrackList : public DataAsset {
    REGISTERED(TrackList)
public:
    struct TrackSimpleData {
        REGISTERED_VALUE(TrackSimpleData)
        std::string TrackPrefabName;
        int32_t BoostSplineTF = 0, DefaultLapCount = 0;
        bool ExcludeInResolver = false;
    };
    std::vector<std::string> TrackPrefabNames() const;

private:
    std::string m_sceneName;
    std::vector<TrackSimpleData> m_trackPrefabData;
};

}  // namespace torvex::game
