// For sound designers: plays one engine without a car and shows its revs, load and gears.
// ./play --scene CarEngineAudioTester
#pragma once

#include <deque>

#include "game/audio/car_engine.h"
#include "game/audio/sfx.h"

namespace torvex {
class Label;
class NormalisedLineRenderer;
}  // namespace torvex

namespace torvex::game {

class CarEngineAudioTester : public Component {
    REGISTERED(CarEngineAudioTester)
public:
    static constexpr float kAcceleration = 17.5f;  // mph per second, up and down

    void OnStartEngineClicked();
    void OnEngineThrottleOn() { m_throttle = 1; }
    void OnEngineThrottleOff() { m_throttle = 0; }

    void LoadEngine();
    void UnloadEngine();
    void ChooseEngine(SFX::Engine engine);  // goes on playing

    void OnStart() override { LoadEngine(); }
    void OnUpdate() override;
    void OnDeveloperPage() override;
    void OnDestroy() override { UnloadEngine(); }

private:
    // The last values, as many as the line has pixels.
    struct Graph {
        void Add(const Ref<NormalisedLineRenderer>& line, float value, float maximum);
        std::deque<float> samples;
    };

    void UpdateSpeed(float step);
    void UpdateEngine(float step);
    void Drive(float speedShare, float step);
    void ChooseGear(float speedShare);
    void EnterGear(int gear);
    void ShiftDownTo(float speedShare);
    const CarEngineAudioParams::Gear& Gear() const;
    bool IsInTopGear() const;
    void ShowNumbers();

    SFX::Engine m_engine = SFX::Engine::EightCylinder;
    float m_maxSpeedMPH = 200;
    Ref<Label> m_engineLabel, m_RPMLabel, m_loadLabel, m_gearLabel, m_speedLabel;  // any may be missing
    Ref<NormalisedLineRenderer> m_RPMLine, m_speedLine;
    Graph m_RPMGraph, m_speedGraph;

    Ref<CarEngineAudioParams> m_engineAudioParams;  // none while no engine is loaded
    bool m_engineStarted = false;
    float m_speed = 0;     // mph
    float m_throttle = 0;  // 0 or 1
    float m_RPM = 0, m_load = 0;
    int m_currentGear = 0;  // 0 while standing
    float m_currentGearMinRPM = 0, m_currentGearMaxRPM = 0;
    InfiniteGear m_infiniteGear;
    std::optional<EngineRevving> m_revving;  // since it first stood with the engine on
};

}  // namespace torvex::game
