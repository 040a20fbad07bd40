// What the player's car sounds like: engine, wind, tyres, hits and boost.
#pragma once

#include "game/audio/car_engine.h"
#include "game/data/cars/car_data.h"

namespace torvex {
struct Contact;
}

namespace torvex::game {

class CarController;
class PitchMatchedFade;

class CarAudio : public Component {
    REGISTERED(CarAudio)
public:
    using eState = CarEngine::eState;

    void Init(const Ref<CarController>& controller);
    void StartEngine();
    void StopEngine();
    void SetState(eState state);
    // Once a frame. Throttle and pressure on the skid marks go from 0 to 1, the speed is in mph.
    void Process(float throttle, float speed, float skidPressure, eFloorMaterial surface);

    float RPM() const { return m_engine ? m_engine->RPM() : 0; }
    int CurrentGear() const { return m_engine ? m_engine->CurrentGear() : 0; }

    void PlayCollisionSound(const Ref<Node>& other, float loudness);  // by what it is made of; 0 to 1
    void PlayTradingPaintSound();
    void StopTradingPaintSound();
    void PlayBoostingSound();
    void StopBoostingSound();

    void OnDestroy() override;

private:
    void LoadEngine();
    void FindSkids();
    void FollowSpeed(float speed);
    void SpinWheels(bool areSpinning);
    void RollOn(eFloorMaterial surface);

    Ref<CarController> m_controller;
    std::string m_engineEvent, m_enginePrefab;
    std::optional<CarEngine> m_engine;
    Ref<Node> m_engineObject;
    Ref<PitchMatchedFade> m_softSkidFader, m_hardSkidFader;
    bool m_engineLoaded = false, m_engineStarted = false, m_playGearChange = false;
    bool m_areWheelsSpinning = false;
    eFloorMaterial m_currentFloorMaterial = eFloorMaterial::None;
};

}  // namespace torvex::game
