// What the track does to a car: zones that take back the throttle or limit the speed, and the brake before bends.
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"

namespace torvex::game {
namespace {

using eBrakingState = CarZones::eBrakingState;

// The first zone that holds a place on the course; none outside all of them.
template <class Zone>
const Zone* ZoneAt(const std::vector<Zone>& zones, float tf) {
    // Both ends belong to the zone and the earlier entry wins: with zones from 0.1 to 0.2 and from
    // 0.2 to 0.3, a car at 0.2 is in the first. A zone whose end isn't beyond its start holds
    // nothing.
    const auto found = std::find_if(zones.begin(), zones.end(), [&](const Zone& zone) {
        return zone.m_startTF <= tf && tf <= zone.m_endTF && zone.m_endTF > zone.m_startTF;
    });
    // Points into the caller's vector, so it is good only as long as that vector stays unchanged.
    return found == zones.end() ? nullptr : &*found;
}

// A value that changes evenly from the start of a zone to its centre and on to its end. A half without length has none.
template <class Zone>
std::optional<float> Along(const Zone& zone, const Spline& course, float distance, float entry, float centre,
                           float exit) {
    // Works in distances along the course. With the start at 100, the centre at 150 and the end at
    // 250, and values of 1, 0.5 and 0.9, a car at 125 gets 0.75 and one at 200 gets 0.7.
    const float middle = course.Distance(zone.m_centerTF);
    const bool isBefore = distance < middle;
    const float from = isBefore ? course.Distance(zone.m_startTF) : middle;
    const float to = isBefore ? middle : course.Distance(zone.m_endTF);
    // Such a half would make the fraction divide by zero; the caller chooses what to use instead.
    if (from == to) return std::nullopt;
    return isBefore ? Lerp(entry, centre, Fraction(distance, from, to))
                    : Lerp(centre, exit, Fraction(distance, from, to));
}

// Where braking begins, that many metres before the exit of the bend; the course's start at the earliest.
float FindBrakeEntryTF(const Spline& course, float exitDistance, float entryDistance) {
    return course.TF(std::max(exitDistance - entryDistance, 0.0f));
}

}  // namespace

float CalculateThrottleInZone(const CarController& car, float throttle) {
    constexpr float kPullsAway = 20;  // mph: a car that was put back in a hairpin needs all of it
    const Ref<CurrentRace>& race = CurrentRace::Get();
    if (!car.SplineTracker || !race || !race->TrackThrottleZones || car.SpeedMPH < kPullsAway)
        return throttle;
    const CarSplineTracker& tracker = *car.SplineTracker;
    const auto* zone = ZoneAt(race->TrackThrottleZones->Zones(), tracker.TotalFragment());
    if (!zone) return throttle;

    // A half without length gives 1, which leaves only the factor across the road.
    const float along = Along(*zone, tracker.Spline()->InWorld(), tracker.CurrentSplineDistance(),
                              zone->m_entryThrottle, zone->m_centerThrottle, zone->m_exitThrottle)
                            .value_or(1);
    const Vector3 &place = tracker.CurrentSplinePosition(), &right = tracker.CurrentSplineRight();
    // The line runs from the left edge of the zone to the right one through the car's place on the
    // course, so 0 is the left edge and 1 the right.
    const float across = LineUtils::NormalisedDistanceAlongLineSegment(
        place - right * zone->m_leftWidth, place + right * zone->m_rightWidth, car.GetNode()->Position());
    // The clamp keeps a zone from adding throttle. With 0.75 along, 0.8 across and a throttle of
    // 0.8, the car gets 0.48.
    return throttle * Clamp01(along * Lerp(zone->m_leftThrottle, zone->m_rightThrottle, across));
}

float GetSpeedLimitInZone(const CarController& car) {
    // The largest float stands for no limit, so a caller can compare speeds with it without a
    // special case.
    constexpr float kNone = std::numeric_limits<float>::max();
    const Ref<CurrentRace>& race = CurrentRace::Get();
    if (!car.SplineTracker || !race || !race->TrackSpeedLimitZones) return kNone;
    const auto* zone = ZoneAt(race->TrackSpeedLimitZones->Zones(), car.SplineTracker->TotalFragment());
    if (!zone) return kNone;
    return Along(*zone, car.SplineTracker->Spline()->InWorld(), car.SplineTracker->CurrentSplineDistance(),
                 zone->EntrySpeedLimit(), zone->CenterSpeedLimit(), zone->ExitSpeedLimit())
        .value_or(kNone);
}

// ---------------------------------------------------------------- the brake before bends

static void EnterBrakingZone(CarController& car) {
    // Takes the first zone in the list whose exit is still ahead and whose braking point the car
    // has passed. The faster the car, the longer the look-ahead: with an exit at 500 m and 60 m of
    // look-ahead, braking begins at 440 m.
    const GlobalCarParams& params = *car.GlobalParams;
    const Spline& course = car.SplineTracker->Spline()->InWorld();
    const float tf = car.SplineTracker->TotalFragment();
    const float lookAhead = Lerp(
        params.AutoBrakeStraightLookAheadMinDistance, params.AutoBrakeStraightLookAheadMaxDistance,
        car.SpeedFraction(params.AutoBrakeStraightLookAheadMinMPH, params.AutoBrakeStraightLookAheadMaxMPH));
    const auto& zones = CurrentRace::Get()->TrackBrakingZones->Zones();
    for (size_t i = 0; i < zones.size(); ++i) {
        const auto& zone = zones[i];
        if (tf > zone.m_exitSplineTF) continue;
        const float entryDistance =
            zone.m_useOverrideEntryDistance ? zone.m_overrideEntryDistance : lookAhead;
        const float entryTF = FindBrakeEntryTF(course, zone.m_exitSplineDistance, entryDistance);
        // The search goes on past a zone that isn't due yet, because a later one may have a longer
        // entry distance of its own. A zone with nothing between entry and exit is passed over
        // too.
        if (entryTF > tf || zone.m_exitSplineTF <= entryTF) continue;

        // Must come before the fields are filled, since it clears them all.
        car.ResetBraking();
        car.BrakingZoneState = eBrakingState::Braking;
        car.BrakingZone = static_cast<int>(i);
        car.BrakingZoneEntrySpeedMPH = car.SpeedMPH;
        car.BrakingZoneEntryPosition = car.GetNode()->Position();
        car.BrakingZoneTargetSpeedMPH = zone.CalculateBrakingZoneTargetSpeed(car.BrakingZoneEntryPosition);
        car.BrakingZoneEntryTF = FindBrakeEntryTF(course, zone.m_exitSplineDistance, lookAhead);
        return;
    }
}

// Gives the factor for the car's speed, where 1 means no braking. It keeps its progress in the car
// and reckons with the fixed step, so it is meant to run once in each of those.
float GetAutoBrakeVelocityScale(CarController& car) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    // The zones' distances are measured on the race's own spline and mean nothing for a car that
    // follows another.
    if (!car.SplineTracker || !race || car.SplineTracker->Spline() != race->Spline ||
        !race->TrackBrakingZones || !race->TrackBrakingZones->IsSetup())
        return 1;
    // The step that enters a zone only records it; braking starts with the next one.
    if (car.BrakingZoneState == eBrakingState::Driving) {
        EnterBrakingZone(car);
        return 1;
    }

    // The index is valid here because EnterBrakingZone sets it together with the state.
    const auto& zone = race->TrackBrakingZones->Zones()[static_cast<size_t>(car.BrakingZone)];
    const float remaining = zone.m_exitSplineDistance - car.SplineTracker->CurrentSplineDistance();
    // Ends the zone at its exit, and also keeps the divisions by the remaining metres below from
    // meeting zero.
    if (remaining <= 0) {
        car.ResetBraking();
        return 1;
    }
    car.BrakingZoneTargetSpeedMPH = zone.CalculateBrakingZoneTargetSpeed(car.GetNode()->Position());
    const float tooFast = car.SpeedMPH - car.BrakingZoneTargetSpeedMPH;
    if (tooFast <= 0) return 1;

    // The speed shall fall evenly over the metres that are left; this step takes some of them.
    const float needed = tooFast / remaining * car.SpeedMS * Clock::kFixedStep;
    // If 30 mph must go within 60 m at 40 m/s, a step of 0.02 s needs to take 0.4 mph. When the
    // last one took only 0.3, the strength rises by 5%; had it taken 0.5, it would fall by 5%.
    const float lost = car.BrakingZoneLastSpeedMPH - car.SpeedMPH;
    float strength = car.GlobalParams->AutoBrakeStrength;
    if (car.BrakingZoneLastSpeedMPH != 0 && lost != needed)
        strength = car.BrakingZoneLastBrakeStrength * (lost < needed ? 1.05f : 0.95f);
    car.BrakingZoneLastBrakeStrength = strength;
    car.BrakingZoneLastSpeedMPH = car.SpeedMPH;
    // A strength of 0.105 with 30 mph to lose in 60 m gives a sample of 0.0525. Averaging smooths
    // the corrections, and the clamp keeps the final factor from turning negative.
    car.BrakingZoneAveragedVelocityScale.AddSample(Clamp01(strength * tooFast / remaining));
    return 1 - car.BrakingZoneAveragedVelocityScale.Value();
}

void CarZones::ResetBraking() {
    // The last speed of 0 makes the next zone begin with the global strength, and the emptied
    // average carries nothing over from this bend. The index -1 must not be used while driving.
    BrakingZoneState = eBrakingState::Driving;
    BrakingZone = -1;
    BrakingZoneEntryTF = BrakingZoneEntrySpeedMPH = BrakingZoneTargetSpeedMPH = BrakingZoneLastSpeedMPH =
        BrakingZoneLastBrakeStrength = 0;
    BrakingZoneEntryPosition = Vector3(0);
    BrakingZoneAveragedVelocityScale.Reset();
}

}  // namespace torvex::game
