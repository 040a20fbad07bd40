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

CarEngine::CarEngine(const Ref<CarEngineAudioParams>& params, float motorTorque)
    : m_engineAudioParams(params),
      m_topSpeedEstimate(Lerp(params->MinTopSpeedMPH, params->MaxTopSpeedMPH,
                              Fraction(motorTorque, params->MinTorqueRange, params->MaxTorqueRange))) {}

void CarEngine::SetState(eState state) {
    if (m_engineState == state) return;
    m_engineState = state;
    const CarEngineAudioParams& params = *m_engineAudioParams;
    switch (state) {
        case eState::None: return Stand(0);
        case eState::Idle: return Stand(params.IdleRPM);
        case eState::Revving:
            m_revvingTime = 0;
            m_revvingIsAccelerating = true;
            m_load = 1;
            m_RPM = params.MinPeakTorqueRPM;
            return DrawRevvingDurations();
        case eState::Driving:
            m_load = 0;
            m_RPM = params.MinRPM;
            return;
    }
}

void CarEngine::Update(float throttle, float speed, float skidPressure, float step) {
    m_changedGearThisFrame = false;
    if (!m_engineAudioParams || step <= 0) return;
    m_time += step;
    if (m_engineState == eState::Revving) Rev(step);
    if (m_engineState == eState::Driving) Drive(throttle, speed, skidPressure, step);
    TrackSpeed(speed, step);
}

void CarEngine::Stand(float rpm) {
    m_RPM = rpm;
    m_load = m_prevSpeed = m_acceleration = 0;
    m_startedSpeedChange = false;
    m_speedState = eSpeedState::Accelerating;
    m_currentGear = m_infiniteGear = 0;
    m_currentGearMinRPM = m_currentGearMaxRPM = m_currentGearDownshitfRPM = 0;
    m_infiniteGearAccelScale = 1;
}

// A short dip in speed is no change of mind, but one that has begun is carried through.
void CarEngine::TrackSpeed(float speed, float step) {
    const eSpeedState seen = speed < m_prevSpeed ? eSpeedState::Decelerating : eSpeedState::Accelerating;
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

void CarEngine::DrawRevvingDurations() {
    const CarEngineAudioParams& params = *m_engineAudioParams;
    m_revvingAccelerationDuration =
        Draw(params.RevvingAccelerationMinDuration, params.RevvingAccelerationMaxDuration);
    m_revvingDeccelerationDuration =
        Draw(params.RevvingDeccelerationMinDuration, params.RevvingDeccelerationMaxDuration);
}

void CarEngine::Rev(float step) {
    const CarEngineAudioParams& params = *m_engineAudioParams;
    const float ceiling =
        std::min(params.MaxPeakTorqueRPM + params.RevvingMaxPeakTorqueRPMCeiling, params.MaxRPM);
    m_revvingTime += step;
    const bool goesOn =
        m_revvingIsAccelerating
            ? m_revvingTime <= m_revvingAccelerationDuration && m_RPM < ceiling
            : m_revvingTime <= m_revvingDeccelerationDuration && m_RPM > params.MinPeakTorqueRPM;
    if (!goesOn) {
        m_revvingIsAccelerating = !m_revvingIsAccelerating;
        m_revvingTime = 0;
        if (m_revvingIsAccelerating) DrawRevvingDurations();
    }
    m_load = m_revvingIsAccelerating ? 1 : 0;
    m_RPM += (m_revvingIsAccelerating ? params.RevvingAcceleration : -params.RevvingDecceleration) * step;
    m_RPM = std::clamp(m_RPM, params.MinPeakTorqueRPM, ceiling);
}

// ---------------------------------------------------------------- on the road

void CarEngine::Drive(float throttle, float speed, float skidPressure, float step) {
    const CarEngineAudioParams& params = *m_engineAudioParams;
    const float speedShare = Clamp01(speed / m_topSpeedEstimate);
    if (speedShare < 0.01f) return Stand(params.IdleRPM);

    const bool isInTopGear =
        params.InfiniteGears && m_currentGear + 1 == static_cast<int>(params.Gears.size());
    if (isInTopGear) {
        ClimbEndlessly(speedShare, throttle, step);
    } else {
        m_infiniteGear = 0;
        m_infiniteGearAccelScale = 1;
        if (m_currentGear > 0) m_RPM = RevsInGear(speedShare);
    }
    ChooseGear(speedShare, throttle, isInTopGear);

    const float push = throttle > 0 ? throttle : Fraction(m_RPM, params.MinPeakTorqueRPM, params.MaxRPM);
    m_load = (1 - skidPressure) * TorqueShape() * push;
}

float CarEngine::RevsInGear(float speedShare) const {
    const CarEngineAudioParams::Gear& gear = m_engineAudioParams->Gears[static_cast<size_t>(m_currentGear)];
    return Lerp(m_currentGearMinRPM, m_currentGearMaxRPM,
                Fraction(speedShare - gear.MinSpeedNormalised, 0, gear.SpeedRangeNormalised()));
}

void CarEngine::TakeGear(int gear, bool mayExceed) {
    const CarEngineAudioParams& params = *m_engineAudioParams;
    const float ceiling = mayExceed ? Draw(params.MaxRPMMinCeiling, params.MaxRPMMaxCeiling) : 0;
    m_currentGear = gear;
    m_currentGearMinRPM = params.Gears[static_cast<size_t>(gear)].MinRPM;
    m_currentGearMaxRPM = std::min(params.MaxRPM + ceiling, params.LimitRPM);
    m_currentGearDownshitfRPM = params.Gears[static_cast<size_t>(gear)].DownshiftRPM;
    m_changedGearThisFrame = true;
}

void CarEngine::ChooseGear(float speedShare, float throttle, bool isInTopGear) {
    const CarEngineAudioParams& params = *m_engineAudioParams;
    const auto gear = [&]() -> const CarEngineAudioParams::Gear& {
        return params.Gears[static_cast<size_t>(m_currentGear)];
    };
    const int highest = static_cast<int>(params.Gears.size()) - (params.InfiniteGears ? 1 : 2);
    if (m_currentGear == 0) {
        TakeGear(1, true);
    } else if (isInTopGear) {
        while (speedShare < gear().MinSpeedNormalised && m_currentGear > 0)
            TakeGear(m_currentGear - 1, false);
    } else if (m_RPM >= params.MaxRPM && m_speedState == eSpeedState::Accelerating && throttle > 0) {
        while (m_currentGear < highest) {
            TakeGear(m_currentGear + 1, true);
            if (gear().MaxSpeedNormalised >= speedShare) break;
        }
    } else if (m_speedState == eSpeedState::Decelerating && m_acceleration >= kDownshiftAcceleration) {
        while (m_RPM <= m_currentGearDownshitfRPM && m_currentGear > 1) {
            TakeGear(m_currentGear - 1, false);
            m_RPM = RevsInGear(speedShare);
        }
    }
}

void CarEngine::EnterVirtualGear() {
    const CarEngineAudioParams& params = *m_engineAudioParams;
    ++m_infiniteGear;
    m_infiniteGearMinRPM = params.InfiniteGearBaseRPM +
                           Draw(params.InfiniteGearMinRPMMinCeiling, params.InfiniteGearMinRPMMaxCeiling);
    m_infiniteGearMaxRPM =
        std::min(params.MaxRPM + Draw(params.MaxRPMMinCeiling, params.MaxRPMMaxCeiling), params.LimitRPM);
    m_RPM = m_infiniteGearMinRPM;
    m_changedGearThisFrame = true;
}

void CarEngine::ClimbEndlessly(float speedShare, float throttle, float step) {
    const CarEngineAudioParams& params = *m_engineAudioParams;
    if (m_infiniteGear == 0) EnterVirtualGear();
    const float rate =
        Fraction(speedShare, params.Gears.back().MinSpeedNormalised, 1) * m_infiniteGearAccelScale;
    m_RPM += rate * step *
             (throttle > 0 ? params.InfiniteGearAcceleration * throttle : -params.InfiniteGearDeceleration);
    m_RPM = std::clamp(m_RPM, m_infiniteGearMinRPM, m_infiniteGearMaxRPM);
    if (m_RPM < m_infiniteGearMaxRPM) return;
    EnterVirtualGear();
    m_infiniteGearAccelScale *= Draw(0.8f, 0.9f);
}

// Full between its peaks, half at idle and at the upshift, next to nothing at the limit.
float CarEngine::TorqueShape() const {
    const CarEngineAudioParams& params = *m_engineAudioParams;
    if (m_RPM < params.MinPeakTorqueRPM)
        return 0.5f + 0.5f * Fraction(m_RPM, params.MinRPM, params.MinPeakTorqueRPM);
    if (m_RPM <= params.MaxRPM) return 1 - 0.5f * Fraction(m_RPM, params.MaxPeakTorqueRPM, params.MaxRPM);
    return 0.5f - 0.4f * Fraction(m_RPM, params.MaxRPM, params.LimitRPM);
}

}  // namespace torvex::game
