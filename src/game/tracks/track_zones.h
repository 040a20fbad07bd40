// Stretches of a track where cars get help or limits. Places are fractions of the track's spline (TF), speeds
// miles per hour. The first zone that holds a car counts.
#pragma once

#include "engine/engine.h"
#include "engine/object/spline_path.h"

namespace torvex::game {

// Bends: a car is slowed until it leaves each with its target speed.
class TrackBrakingZones : public Component {
    REGISTERED(TrackBrakingZones)
public:
    struct ZoneData {
        REGISTERED_VALUE(ZoneData)
        float m_exitSplineTF = 0;
        int32_t m_exitInnerSpeed = 0,
                m_exitCentreSpeed = 0;  // on the inside edge and in the middle of the exit
        int32_t m_exitOuterSpeed = 0;   // below 1: as in the middle
        float m_exitInsideWidth = 0,
              m_exitOutsideWidth = 0;             // metres from the spline to the edges of the exit
        bool m_useOverrideEntryDistance = false;  // else the car's speed decides where it begins
        float m_overrideEntryDistance = 40;       // metres before the exit
        Colour m_gizmoTextColor{0, 1, 0, 1};

        // ---- found by Setup
        bool m_isSetup = false;
        Vector3 m_exitSplinePosition{0};
        float m_exitSplineDistance = 0;
        Vector3 m_exitSplineRight{0};
        Vector3 m_exitApexDirection{0};  // to the inside of the bend; zero where the road is straight

        void Setup(const Spline& spline);
        // Miles per hour for a car that heads for this place in the exit.
        float CalculateBrakingZoneTargetSpeed(const Vector3& carPosition) const;
    };
    void OnCreate() override;  // below the track's TrackData

    const std::vector<ZoneData>& Zones() const { return m_zones; }
    bool IsSetup() const { return m_isSetup; }

private:
    std::vector<ZoneData> m_zones;
    bool m_isSetup = false;
};

// Bends to slide through.
class TrackDriftZones : public Component {
    REGISTERED(TrackDriftZones)
public:
    struct ZoneData {
        REGISTERED_VALUE(ZoneData)
        float m_startTF = 0;                             // for the player and fast computer drivers
        float m_indentTF = 0;                            // for slow computer drivers
        float m_minEntrySpeed = 0, m_maxEntrySpeed = 0;  // between them the start moves from indent to start
        float m_endTF = 0;
        float m_steerOutNormalisedTF = 0.75f;  // where computer drivers steer out, as a fraction of the zone
        Colour m_gizmoColor{0, 1, 1, 1}, m_gizmoTextColor{1, 0, 1, 1};
    };
    const std::vector<ZoneData>& Zones() const { return m_zones; }

private:
    std::vector<ZoneData> m_zones;
};

class TrackSpeedLimitZones : public Component {
    REGISTERED(TrackSpeedLimitZones)
public:
    struct ZoneData {
        REGISTERED_VALUE(ZoneData)
        float m_startTF = 0, m_centerTF = 0, m_endTF = 0.1f;
        float m_startSpeedLimit = 200, m_centerSpeedLimit = 200, m_exitSpeedLimit = 200;
        float EntrySpeedLimit() const { return m_startSpeedLimit; }
        float CenterSpeedLimit() const { return m_centerSpeedLimit; }
        float ExitSpeedLimit() const { return m_exitSpeedLimit; }
        float m_leftWidth = 10, m_rightWidth = 10;  // metres
        Colour m_gizmoTextColor{1, 0, 0, 1};
    };
    const std::vector<ZoneData>& Zones() const { return m_zones; }

private:
    std::vector<ZoneData> m_zones;
};

class TrackThrottleZones : public Component {
    REGISTERED(TrackThrottleZones)
public:
    struct ZoneData {
        REGISTERED_VALUE(ZoneData)
        float m_startTF = 0, m_centerTF = 0, m_endTF = 0.1f;
        float m_entryThrottle = 1, m_centerThrottle = 1, m_exitThrottle = 1;
        float m_leftWidth = 10, m_rightWidth = 10;      // metres
        float m_leftThrottle = 1, m_rightThrottle = 1;  // at the edges; both factors multiply
        Colour m_gizmoTextColor{1, 0.92156863f, 0.015686275f, 1};
    };
    const std::vector<ZoneData>& Zones() const { return m_zones; }

private:
    std::vector<ZoneData> m_zones;
};

}  // namespace torvex::game
