/*
 * Simulates the speed of a car that isn't there and turns it into revs, load and gear for an
 * engine's sound. Each frame the throttle moves the speed; with an engine loaded and started,
 * UpdateEngine either revs it at a standstill or drives it through the gears. The results go to
 * labels, graphs and the sound event's parameters. The gear methods read m_engineAudioParams
 * without a test, so LoadEngine has to succeed first.
 */
#include "tools/car_engine_audio_tester.h"

#include "core/letter_case.h"
#include "engine/audio/audio.h"
#include "engine/devgui/pages.h"
#include "engine/engine.h"
#include "engine/uikit/effects/image_effects.h"
#include "engine/uikit/label.h"

namespace torvex::game {

DESCRIBE(CarEngineAudioTester, Component) {
    FIELDS(m_engine, m_maxSpeedMPH, m_engineLabel, m_RPMLabel, m_loadLabel, m_gearLabel, m_speedLabel);
    FIELDS(m_RPMLine, m_speedLine);
    OPERATIONS(OnStartEngineClicked, OnEngineThrottleOn, OnEngineThrottleOff);
    DEVELOPER_PAGE("Engine audio");
}

// ---------------------------------------------------------------- the engine's sounds

void CarEngineAudioTester::LoadEngine() {
    if (m_engineAudioParams) return;
    const std::string name = NameOf(m_engine);
    SetText(m_engineLabel, ToUpper(name));
    Audio::Prepare(SFX::EventName(m_engine));
    const Ref<Node> engine = Instantiate(name, GetNode());
    const Ref<CarEngineAudioParams> params = engine ? engine->Find<CarEngineAudioParams>() : nullptr;
    // Three entries are the least the gear code can work with: 0 for standing, 1 for the first
    // driven gear, and a last one that must not be gear 1.
    if (!params || params->Gears.size() < 3)
        return Debug::LogError({Topic::Audio, this}, "No CarEngineAudioParams found!");
    m_engineAudioParams = params;
    m_RPM = params->IdleRPM;
}

void CarEngineAudioTester::UnloadEngine() {
    Audio::Post(SFX::EventName(m_engine), AudioAction::Stop);
    // The member is emptied before its node is destroyed, so OnUpdate finds no engine rather than
    // one that is going away.
    if (m_engineAudioParams) Destroy(std::exchange(m_engineAudioParams, nullptr)->GetNode());
}

void CarEngineAudioTester::OnStartEngineClicked() {
    Audio::Post(SFX::EventName(m_engine));
    m_engineStarted = true;
}

void CarEngineAudioTester::ChooseEngine(SFX::Engine engine) {
    // Has to come before m_engine changes, because the event to stop is named after it.
    UnloadEngine();
    m_engine = engine;
    m_currentGear = 0;
    m_infiniteGear = {};
    // Built from the old engine's parameters, so the next standstill must make a new one.
    m_revving.reset();
    LoadEngine();
    if (m_engineStarted) OnStartEngineClicked();
}

void CarEngineAudioTester::OnDeveloperPage() {
    std::vector<std::string> names;
    for (const auto& member : DescribeEnum(m_engine).Members()) names.emplace_back(member.first);
    const auto chosen = static_cast<SFX::Engine>(Gui::SelectionGrid(static_cast<int>(m_engine), names, 3));
    if (chosen != m_engine) ChooseEngine(chosen);
}

// ---------------------------------------------------------------- a frame

void CarEngineAudioTester::OnUpdate() {
    const float step = Clock::Step();
    UpdateSpeed(step);
    if (m_engineAudioParams) {
        if (m_engineStarted) UpdateEngine(step);
        m_RPMGraph.Add(m_RPMLine, m_RPM, m_engineAudioParams->MaxRPM);
    }
    m_speedGraph.Add(m_speedLine, m_speed, m_maxSpeedMPH);
    ShowNumbers();

    const std::string event = SFX::EventName(m_engine);
    Audio::SetParameter(event, "rpm", m_RPM);
    Audio::SetParameter(event, "load", m_load);
}

void CarEngineAudioTester::UpdateSpeed(float step) {
    // Without throttle the car slows at the same rate. From 0 to 200 mph takes 200 / 17.5, about
    // 11.4 seconds.
    const float change = (m_throttle > 0 ? kAcceleration : -kAcceleration) * step;
    m_speed = std::clamp(m_speed + change, 0.0f, m_maxSpeedMPH);
}

void CarEngineAudioTester::UpdateEngine(float step) {
    const float speedShare = Clamp01(m_speed / m_maxSpeedMPH);
    // Below a hundredth of the top speed the car counts as standing; with 200 mph that is under 2
    // mph.
    if (speedShare >= 0.01f) return Drive(speedShare, step);

    if (!m_revving) {
        // Just the first standstill begins at these revs; later ones carry on from where driving
        // left m_RPM.
        m_RPM = m_engineAudioParams->MinPeakTorqueRPM;
        m_revving.emplace(*m_engineAudioParams);
    }
    m_RPM = m_revving->Update(*m_engineAudioParams, m_RPM, step);
    m_load = m_revving->IsAccelerating() ? 1 : 0;
    m_currentGear = 0;
    m_infiniteGear = {};
}

void CarEngineAudioTester::ShowNumbers() {
    SetText(m_RPMLabel, Format("{0:F2}", m_RPM));
    SetText(m_loadLabel, Format("{0:F2}", m_load));
    SetText(m_speedLabel, Format("{0:F2}", m_speed));
    const int cycles = m_infiniteGear.Count();
    SetText(m_gearLabel, cycles > 0 ? Format("{0} (INF)", cycles) : Format("{0}", m_currentGear));
}

void CarEngineAudioTester::Graph::Add(const Ref<NormalisedLineRenderer>& line, float value, float maximum) {
    if (!line) return;
    // Read anew each time, so a narrower line drops its oldest samples at once. Until it is full,
    // the samples spread over the whole width: four lie at x = 0, 0.25, 0.5 and 0.75.
    const auto capacity = static_cast<size_t>(line->Find<Rectangle>()->Extent().x);
    samples.push_back(value);
    while (samples.size() > capacity) samples.pop_front();

    std::vector<Vector2> points;
    for (const float sample : samples)
        points.emplace_back(static_cast<float>(points.size()) / static_cast<float>(samples.size()),
                            sample / maximum);
    line->SetNormalisedPoints(std::move(points));
}

// ---------------------------------------------------------------- gears

void CarEngineAudioTester::Drive(float speedShare, float step) {
    const CarEngineAudioParams& params = *m_engineAudioParams;
    ChooseGear(speedShare);
    if (IsInTopGear()) {
        m_RPM = m_infiniteGear.Update(params, m_RPM, speedShare, m_throttle, step);
    } else {
        m_infiniteGear = {};
        m_RPM = Lerp(m_currentGearMinRPM, m_currentGearMaxRPM,
                     Fraction(speedShare, Gear().MinSpeedNormalised, Gear().MaxSpeedNormalised));
    }
    // Off the throttle the revs themselves push: nothing at MinPeakTorqueRPM, fully at MaxRPM.
    const float push = m_throttle > 0 ? m_throttle : Fraction(m_RPM, params.MinPeakTorqueRPM, params.MaxRPM);
    m_load = params.TorqueShape(m_RPM) * push;
}

// A real car's engine also looks at how hard it brakes; here the speed alone decides.
void CarEngineAudioTester::ChooseGear(float speedShare) {
    const CarEngineAudioParams& params = *m_engineAudioParams;
    // Of seven entries, 6 is the highest to shift up to with infinite gears and 5 without, which
    // leaves the last entry out of reach.
    const int highest = static_cast<int>(params.Gears.size()) - (params.InfiniteGears ? 1 : 2);
    if (m_currentGear == 0) return EnterGear(1);
    if (IsInTopGear()) {
        if (speedShare < Gear().MinSpeedNormalised) ShiftDownTo(speedShare);
        return;
    }

    // Not clamped, so that a speed beyond the gear gives revs beyond the limit. With a minimum of
    // 0.2, a range of 0.2, MinRPM 3000 and MaxRPM 8000, a share of 0.42 gives 1.1 and then 8500,
    // which shifts up.
    const float inGear = (speedShare - Gear().MinSpeedNormalised) / Gear().SpeedRangeNormalised();
    const float rpm = Gear().MinRPM + inGear * (params.MaxRPM - Gear().MinRPM);
    if (rpm > params.MaxRPM && m_throttle > 0 && m_currentGear < highest) {
        do EnterGear(m_currentGear + 1);
        while (m_currentGear < highest && speedShare > Gear().MaxSpeedNormalised);
    } else if (rpm < params.MinPeakTorqueRPM && m_currentGear > 1) {
        ShiftDownTo(speedShare);
    }
}

void CarEngineAudioTester::EnterGear(int gear) {
    m_currentGear = gear;
    m_currentGearMinRPM = Gear().MinRPM;
    // Drawn once for each gear entered and kept until the next shift, so the revs climb towards a
    // fixed top.
    m_currentGearMaxRPM = m_engineAudioParams->DrawTopRPM();
}

// By one gear, and on until the speed suits it.
void CarEngineAudioTester::ShiftDownTo(float speedShare) {
    // Lowers the gear before it tests, so callers must be in gear 2 or higher.
    do --m_currentGear;
    while (m_currentGear > 1 && speedShare < Gear().MinSpeedNormalised);
    m_currentGearMinRPM = Gear().MinRPM;
    m_currentGearMaxRPM = std::min(m_engineAudioParams->MaxRPM, m_engineAudioParams->LimitRPM);
}

const CarEngineAudioParams::Gear& CarEngineAudioTester::Gear() const {
    return m_engineAudioParams->Gears[static_cast<size_t>(m_currentGear)];
}

bool CarEngineAudioTester::IsInTopGear() const {
    return m_currentGear + 1 == static_cast<int>(m_engineAudioParams->Gears.size());
}

}  // namespace torvex::game
