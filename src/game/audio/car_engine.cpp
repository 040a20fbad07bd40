/*
 * Advances an engine by one frame at a time: SetState gives the starting revs, then Update lets
 * EngineRevving or Drive move revs and load, depending on the state. Drive takes the revs from the
 * gear chosen earlier and then lets ChooseGear pick the next one. TrackSpeed comes last and leaves
 * the trend and acceleration that ChooseGear reads in the following frame. Limits and ranges for
 * random draws come from CarEngineAudioParams.
 */
#include "game/audio/car_engine.h"

#include "engine/engine.h"

namespace torvex::game {
namespace {

float Draw(float from, float to) { return Random::Effects().Range(from, to); }

}  // namespace

DESCRIBE_VALUE(CarEngineAudioParams::Gear) {
    FIELDS(MinRPM, DownshiftRPM, MinSpeedNormalised, MaxSpeedNormalised);
}
DESCRIBE(CarEngineAudioParams, Component) {
    FIELDS(Gears, MinTopSpeedMPH, MaxTopSpeedMPH, MinTorqueRange, MaxTorqueRange);
    FIELDS(IdleRPM, MinRPM, MaxRPM, LimitRPM, MaxRPMMinCeiling, MaxRPMMaxCeiling, MinPeakTorqueRPM,
           MaxPeakTorqueRPM);
    FIELDS(InfiniteGears, InfiniteGearBaseRPM, InfiniteGearAcceleration, InfiniteGearDeceleration,
           InfiniteGearMinRPMMinCeiling, InfiniteGearMinRPMMaxCeiling);
    FIELDS(RevvingAcceleration, RevvingDecceleration, RevvingMaxPeakTorqueRPMCeiling,
           RevvingAccelerationMinDuration, RevvingAccelerationMaxDuration, RevvingDeccelerationMinDuration,
           RevvingDeccelerationMaxDuration, PlayGearChangeSFX);
}

CarEngine::CarEngine(const Ref<CarEngineAudioParams>& params, float topSpeed)
    : m_engineAudioParams(params), m_topSpeedEstimate(topSpeed) {}

void CarEngine::SetState(eState state) {
    // Lets a caller repeat the state in each frame without setting the revs back.
    if (m_engineState == state) return;
    m_engineState = state;
    const CarEngineAudioParams& params = *m_engineAudioParams;
    switch (state) {
        case eState::None: return Stand(0);
        case eState::Idle: return Stand(params.IdleRPM);
        case eState::Revving:
            m_load = 1;
            m_RPM = params.MinPeakTorqueRPM;
            // A new object starts with a rise and fresh durations. Update dereferences it while
            // the state is Revving, so it has to be set here.
            m_revving.emplace(params);
            return;
        case eState::Driving:
            // The gear isn't touched. After Idle it is 0, and ChooseGear takes first gear once the
            // car moves.
            m_load = 0;
            m_RPM = params.MinRPM;
            return;
    }
}

void CarEngine::Update(float throttle, float speed, float skidPressure, float step) {
    m_changedGearThisFrame = false;
    // TrackSpeed divides by the step, so a frame without time has to end here. The flag is cleared
    // before that, or an old gear change would be reported again.
    if (!m_engineAudioParams || step <= 0) return;
    m_time += step;
    if (m_engineState == eState::Revving) {
        m_RPM = m_revving->Update(*m_engineAudioParams, m_RPM, step);
        m_load = m_revving->IsAccelerating() ? 1 : 0;
    }
    if (m_engineState == eState::Driving) Drive(throttle, speed, skidPressure, step);
    TrackSpeed(speed, step);
}

void CarEngine::Stand(float rpm) {
    m_RPM = rpm;
    m_load = m_prevSpeed = m_acceleration = 0;
    m_startedSpeedChange = false;
    m_speedState = eSpeedState::Accelerating;
    m_currentGear = 0;
    m_currentGearMinRPM = m_currentGearMaxRPM = m_currentGearDownshitfRPM = 0;
    m_infiniteGear = {};
}

// A short dip in speed is no change of mind, but one that has begun is carried through.
void CarEngine::TrackSpeed(float speed, float step) {
    const eSpeedState seen = speed < m_prevSpeed ? eSpeedState::Decelerating : eSpeedState::Accelerating;
    // A pending change is neither restarted nor cancelled. A dip first seen at 10 s makes the
    // trend Decelerating in the first update after 10.25 s, even if the speed has risen again; the
    // rise then waits just as long.
    if (seen != m_speedState && !m_startedSpeedChange) {
        m_startedSpeedChange = true;
        m_nextSpeedState = seen;
        m_startedSpeedChangeTime = m_time;
    }
    if (m_startedSpeedChange && m_time - m_startedSpeedChangeTime > kTimeBetweenGearChanges) {
        m_speedState = m_nextSpeedState;
        m_startedSpeedChange = false;
    }
    m_acceleration = (speed - m_prevSpeed) / step;
    m_prevSpeed = speed;
}

// ---------------------------------------------------------------- on the start line

void EngineRevving::DrawDurations(const CarEngineAudioParams& params) {
    m_accelerationDuration =
        Draw(params.RevvingAccelerationMinDuration, params.RevvingAccelerationMaxDuration);
    m_deccelerationDuration =
        Draw(params.RevvingDeccelerationMinDuration, params.RevvingDeccelerationMaxDuration);
}

float EngineRevving::Update(const CarEngineAudioParams& params, float rpm, float step) {
    // With the default values this is min(5000 + 500, 6500) = 5500.
    const float ceiling =
        std::min(params.MaxPeakTorqueRPM + params.RevvingMaxPeakTorqueRPMCeiling, params.MaxRPM);
    m_time += step;
    const bool goesOn = m_isAccelerating ? m_time <= m_accelerationDuration && rpm < ceiling
                                         : m_time <= m_deccelerationDuration && rpm > params.MinPeakTorqueRPM;
    if (!goesOn) {
        m_isAccelerating = !m_isAccelerating;
        m_time = 0;
        // One draw covers a rise and the fall after it. By default a rise of 0.2 s from 2000 adds
        // 10500 * 0.2 = 2100 and gets to about 4100.
        if (m_isAccelerating) DrawDurations(params);
    }
    rpm += (m_isAccelerating ? params.RevvingAcceleration : -params.RevvingDecceleration) * step;
    return std::clamp(rpm, params.MinPeakTorqueRPM, ceiling);
}

// ---------------------------------------------------------------- on the road

void CarEngine::Drive(float throttle, float speed, float skidPressure, float step) {
    const CarEngineAudioParams& params = *m_engineAudioParams;
    const float speedShare = Clamp01(speed / m_topSpeedEstimate);
    // With an estimate of 150 mph, anything below 1.5 mph counts as standing. Stand also drops the
    // gear and the load.
    if (speedShare < 0.01f) return Stand(params.IdleRPM);

    const bool isInTopGear =
        params.InfiniteGears && m_currentGear + 1 == static_cast<int>(params.Gears.size());
    if (isInTopGear) {
        const int before = m_infiniteGear.Count();
        m_RPM = m_infiniteGear.Update(params, m_RPM, speedShare, throttle, step);
        m_changedGearThisFrame = m_infiniteGear.Count() != before;
    } else {
        // Forgets the count and the slowed climb, so the next stay in the top gear begins afresh.
        m_infiniteGear = {};
        if (m_currentGear > 0) m_RPM = RevsInGear(speedShare);
    }
    ChooseGear(speedShare, throttle, isInTopGear);

    // Off the throttle the revs stand in for it: by default 4250 lies halfway between 2000 and
    // 6500 and gives 0.5.
    const float push = throttle > 0 ? throttle : Fraction(m_RPM, params.MinPeakTorqueRPM, params.MaxRPM);
    m_load = (1 - skidPressure) * params.TorqueShape(m_RPM) * push;
}

// Maps the place within the gear's speed range to the limits set by TakeGear. By default second
// gear covers 0.2 to 0.65, so a share of 0.425 is halfway; between 2250 and a drawn 6700 that
// makes 4475.
float CarEngine::RevsInGear(float speedShare) const {
    const CarEngineAudioParams::Gear& gear = m_engineAudioParams->Gears[static_cast<size_t>(m_currentGear)];
    return Lerp(m_currentGearMinRPM, m_currentGearMaxRPM,
                Fraction(speedShare - gear.MinSpeedNormalised, 0, gear.SpeedRangeNormalised()));
}

void CarEngine::TakeGear(int gear, bool mayExceed) {
    const CarEngineAudioParams& params = *m_engineAudioParams;
    m_currentGear = gear;
    m_currentGearMinRPM = params.Gears[static_cast<size_t>(gear)].MinRPM;
    // A drawn top lies above MaxRPM, by default at 6650 to 6800, so the revs reach the threshold
    // for shifting up before the gear's speed range ends.
    m_currentGearMaxRPM = mayExceed ? params.DrawTopRPM() : std::min(params.MaxRPM, params.LimitRPM);
    m_currentGearDownshitfRPM = params.Gears[static_cast<size_t>(gear)].DownshiftRPM;
    m_changedGearThisFrame = true;
}

void CarEngine::ChooseGear(float speedShare, float throttle, bool isInTopGear) {
    const CarEngineAudioParams& params = *m_engineAudioParams;
    const auto gear = [&]() -> const CarEngineAudioParams::Gear& {
        return params.Gears[static_cast<size_t>(m_currentGear)];
    };
    // The last gear is left out unless it is the endless one: of five gears, 4 is the highest with
    // InfiniteGears and 3 without.
    const int highest = static_cast<int>(params.Gears.size()) - (params.InfiniteGears ? 1 : 2);
    if (m_currentGear == 0) {
        TakeGear(1, true);
    } else if (isInTopGear) {
        // gear() looks up the current gear anew in each pass. By default a share of 0.5 leads from
        // gear 4 (from 0.87) past 3 (from 0.55) to 2 (from 0.2).
        while (speedShare < gear().MinSpeedNormalised && m_currentGear > 0)
            TakeGear(m_currentGear - 1, false);
    } else if (m_RPM >= params.MaxRPM && m_speedState == eSpeedState::Accelerating && throttle > 0) {
        while (m_currentGear < highest) {
            TakeGear(m_currentGear + 1, true);
            // Passes over gears that are too low: from first gear at 0.7, second ends at 0.65, so
            // it stops in third, which ends at 0.97.
            if (gear().MaxSpeedNormalised >= speedShare) break;
        }
    } else if (m_speedState == eSpeedState::Decelerating && m_acceleration >= kDownshiftAcceleration) {
        while (m_RPM <= m_currentGearDownshitfRPM && m_currentGear > 1) {
            TakeGear(m_currentGear - 1, false);
            // The loop tests the revs, so they must follow the new gear. By default, going from
            // third to second at 0.56 gives 2250 + 0.8 * 4250 = 5650, which is above 4500 and ends
            // it.
            m_RPM = RevsInGear(speedShare);
        }
    }
}

float InfiniteGear::Enter(const CarEngineAudioParams& params) {
    ++m_count;
    m_minRPM = params.InfiniteGearBaseRPM +
               Draw(params.InfiniteGearMinRPMMinCeiling, params.InfiniteGearMinRPMMaxCeiling);
    m_maxRPM = params.DrawTopRPM();
    return m_minRPM;
}

float InfiniteGear::Update(const CarEngineAudioParams& params, float rpm, float speedShare, float throttle,
                           float step) {
    if (m_count == 0) rpm = Enter(params);
    // Runs from 0 at the top gear's lowest speed to 1 at top speed. By default 0.935 is halfway,
    // so full throttle adds 225 rpm per second at first.
    const float rate = Fraction(speedShare, params.Gears.back().MinSpeedNormalised, 1) * m_accelScale;
    rpm += rate * step *
           (throttle > 0 ? params.InfiniteGearAcceleration * throttle : -params.InfiniteGearDeceleration);
    rpm = std::clamp(rpm, m_minRPM, m_maxRPM);
    if (rpm < m_maxRPM) return rpm;
    // The factors multiply: after three virtual gears the climb has 0.51 to 0.73 of its first
    // rate.
    m_accelScale *= Draw(0.8f, 0.9f);
    return Enter(params);
}

float CarEngineAudioParams::GuessTopSpeed(float motorTorque) const {
    // By default a torque of 1500 is halfway and gives 140 mph.
    return Lerp(MinTopSpeedMPH, MaxTopSpeedMPH, Fraction(motorTorque, MinTorqueRange, MaxTorqueRange));
}

float CarEngineAudioParams::DrawTopRPM() const {
    return std::min(MaxRPM + Draw(MaxRPMMinCeiling, MaxRPMMaxCeiling), LimitRPM);
}

// The pieces meet at their borders, so the load doesn't jump there: 0.5 at MinRPM, 1 between the
// peaks, 0.5 at MaxRPM, 0.1 at LimitRPM. By default 1600 gives 0.75 and 6750 gives 0.3.
float CarEngineAudioParams::TorqueShape(float rpm) const {
    if (rpm < MinPeakTorqueRPM) return 0.5f + 0.5f * Fraction(rpm, MinRPM, MinPeakTorqueRPM);
    if (rpm <= MaxRPM) return 1 - 0.5f * Fraction(rpm, MaxPeakTorqueRPM, MaxRPM);
    return 0.5f - 0.4f * Fraction(rpm, MaxRPM, LimitRPM);
}

}  // namespace torvex::game
