// What a car sounds like. The player's is heard everywhere, with tyres, hits and boost; of an opponent only the engine
// is heard, from where it drives.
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

    // Sounds come from the object; from everywhere without one.
    void Init(const Ref<CarController>& controller, const Ref<Node>& soundObject);
    void StartEngine();
    void StopEngine();
    void SetState(eState state);
    // Once a frame. Throttle and pressure on the skid marks go from 0 to 1, the speed is in mph.
    void Process(float throttle, float speed, float skidPressure, eFloorMaterial surface);

    float RPM() const { return m_engine ? m_engine->RPM() : 0; }
    int CurrentGear() const { return m_engine ? m_engine->CurrentGear() : 0; }

    void PlayCollisionSound(const Ref<Node>& other);  // by what it is made of; the same thing once a second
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
    bool IsPlayer() const { return !m_soundObject; }

    Ref<CarController> m_controller;
    Ref<Node> m_soundObject;
    std::string m_engineEvent, m_enginePrefab;
    std::optional<CarEngine> m_engine;
    Ref<Node> m_engineObject;
    Ref<PitchMatchedFade> m_softSkidFader, m_hardSkidFader;
    bool m_engineLoaded = false, m_engineStarted = false, m_playGearChange = false;
    bool m_areWheelsSpinning = false;
    eFloorMaterial m_currentFloorMaterial = eFloorMaterial::None;
    Ref<Node> m_lastCollisionObject;
    double m_lastCollisionTime = 0;
};

}  // namespace torvex::game
