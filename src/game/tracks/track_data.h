// All that a race needs to know of its track. It stands on the top node of every track template.
#pragma once

#include "game/data/enums.h"
#include "game/tracks/race_volumes.h"
#include "game/tracks/track_zones.h"

namespace torvex {
class Animator;
}

namespace torvex::game {

class RaceSmashObstacleSpawner;

class TrackData : public Component {
    REGISTERED(TrackData)
public:
    // Upgrade levels of developers' test cars.
    struct DefaultUpgradeData {
        REGISTERED_VALUE(DefaultUpgradeData)
        int32_t IntakeLevel = 0, ExhaustLevel = 0, EngineLevel = 0, BoostLevel = 0, GearboxLevel = 0,
                TyresLevel = 0;
        int32_t GetUpgradeLevel(CarUpgradeType type) const;  // 0 for no type
    };

    // ---- the course
    const Ref<SplinePath>& Spline() const { return m_spline; }
    const Ref<Node>& RacingLine() const { return m_racingLine; }
    const Ref<Node>& FinishLine() const { return m_finishLine; }
    const Ref<Collider>& FinishLineCollider() const { return m_finishLineCollider; }
    float MaxFinishingDistance() const { return m_maxFinishingDistance; }
    const Ref<game::RaceStartData>& RaceStartData() const { return m_raceStartData; }
    const Ref<game::TrackDriftZones>& TrackDriftZones() const { return m_trackDriftZones; }
    const Ref<game::TrackBrakingZones>& TrackBrakingZones() const { return m_trackBrakingZones; }
    const Ref<game::TrackThrottleZones>& TrackThrottleZones() const { return m_trackThrottleZones; }
    const Ref<game::TrackSpeedLimitZones>& TrackSpeedLimitZones() const { return m_trackSpeedLimitZones; }
    const std::vector<Ref<RaceBoostVolume>>& TrackBoostVolumes() const { return m_trackBoostVolumes; }
    const std::vector<Ref<RaceCheckpointVolume>>& TrackCheckpointVolumes() const {
        return m_trackCheckpointVolumes;
    }
    const Ref<RaceSmashObstacleSpawner>& TrackSmashObstacleSpawner() const {
        return m_raceSmashObstacleSpawner;
    }

    // ---- its own films; what is missing is filmed by the camera rig
    Ref<Node> m_startCam, m_finishLineCam;  // with a StartCam, with a FinishCam
    Ref<Animator> m_establishingShot, m_establishingShotBoss, m_establishingShotFTUE, m_establishingShotSmash;

    // ---- rules of this track
    bool ApplyCarSpecificSpeedLimit() const { return m_applyCarSpecificSpeedLimit; }
    bool CarHeadlightsOn() const { return m_carHeadlightsOn; }
    bool IgnoreWrongWayCarReset() const { return m_ignoreWrongWayCarReset; }
    bool ResetCarOnSamePosition() const { return m_resetCarOnSamePosition; }
    bool EnableFinishingSkidz() const { return m_enableFinishingSkidz; }

    // ---- furniture
    const std::vector<Ref<Node>>& RaceFurnitureArray() const { return m_raceFurniture; }
    const std::vector<Ref<Node>>& SmashFurnitureArray() const { return m_smashFurniture; }
    const std::vector<Ref<Node>>& DayFurnitureArray() const { return m_dayFurniture; }
    const std::vector<Ref<Node>>& NightFurnitureArray() const { return m_nightFurniture; }
    const std::vector<Ref<Node>>& StartLineFurnitureArray() const { return m_startLineFurniture; }
    const std::vector<Ref<Node>>& FinishLineFurnitureArray() const { return m_finishLineFurniture; }
    const Ref<Node>& HalloweenTrackDressing() const { return m_halloweenTrackDressing; }

    // ---- when the scene is started on its own
    const std::string& DefaultRaceEventName() const { return m_defaultRaceEventName; }
    bool DefaultToSmashEvent() const { return m_defaultToSmashEvent; }
    int32_t DefaultSmashEventSeed() const { return m_defaultSmashEventSeed; }
    int32_t DefaultSmashEventTimeout() const { return m_defaultSmashEventTimeout; }
    const std::string& DefaultCarVariant() const { return m_defaultCarVariant; }
    bool DefaultPlayerToAI() const { return m_defaultPlayerToAI; }
    const DefaultUpgradeData& DefaultCarUpgrade() const { return m_defaultCarUpgrade; }
    int32_t DefaultLapCount() const { return m_defaultLapCount; }

private:
    // ---- the course
    // The control points hold three values: left reset, left run-off and road width; right run-off and reset width;
    // and how far racing cars may go to the left (x, negative) and to the right (y). All in metres.
    Ref<SplinePath> m_spline;
    Ref<Node> m_racingLine, m_finishLine;
    Ref<Collider> m_finishLineCollider;  // tagged "Finish"
    float m_maxFinishingDistance = 30;   // metres that the road goes on for finished cars
    Ref<game::RaceStartData> m_raceStartData;
    Ref<game::TrackDriftZones> m_trackDriftZones;
    Ref<game::TrackBrakingZones> m_trackBrakingZones;
    Ref<game::TrackThrottleZones> m_trackThrottleZones;
    Ref<game::TrackSpeedLimitZones> m_trackSpeedLimitZones;
    std::vector<Ref<RaceBoostVolume>> m_trackBoostVolumes;
    std::vector<Ref<RaceCheckpointVolume>> m_trackCheckpointVolumes;
    Ref<RaceSmashObstacleSpawner> m_raceSmashObstacleSpawner;  // none on tracks without smash races

    // ---- rules of this track
    bool m_applyCarSpecificSpeedLimit = false;  // each car runs out at its own top speed
    bool m_carHeadlightsOn = false;
    bool m_ignoreWrongWayCarReset = false;
    bool m_resetCarOnSamePosition = false;  // a restarted car stays where it is and faces the course
    bool m_enableFinishingSkidz = true;

    // ---- shown or hidden by kind of race, time of day, and start or finish
    std::vector<Ref<Node>> m_raceFurniture, m_smashFurniture, m_dayFurniture, m_nightFurniture,
        m_startLineFurniture, m_finishLineFurniture;
    Ref<Node> m_halloweenTrackDressing;

    // ---- when the scene is started on its own
    std::string m_defaultRaceEventName, m_defaultCarVariant;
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
