/*
 * Drives a car's engine, wind, tyre and collision sounds. Init loads the engine and finds the skid
 * faders, StartEngine begins the loops, and from then on Process feeds speed and throttle to the
 * engine model and passes its results to the audio events. The model exists only if the engine's
 * parameters were found with at least three gears; without it StartEngine does nothing and Process
 * stays idle. Loops are switched only when their remembered state changes.
 */
#include "game/cars/car_audio.h"

#include "game/audio/audio_manager.h"
#include "game/audio/pitch_matched_fade.h"
#include "game/cars/car_controller.h"
#include "game/tracks/collision_layers.h"
#include "game/tracks/prop_controller.h"

namespace torvex::game {
namespace {

constexpr const char* kWind = "Car_Wind";

// Which loop a surface has, if any.
std::optional<SFX::Car> LoopOf(eFloorMaterial surface) {
    switch (surface) {
        case eFloorMaterial::DeepWater:
        case eFloorMaterial::Water: return SFX::Car::Water;
        case eFloorMaterial::Mud:
        case eFloorMaterial::DeepMud: return SFX::Car::Dirt;
        default: return std::nullopt;
    }
}

// Cars and walls ring like metal.
PropMaterial MaterialOf(const Node& thing) {
    // A loose prop names its own material, whatever layer it is on.
    if (const Ref<PhysicalProp> loose = thing.Find<PhysicalProp>()) return loose->PropMaterial;
    if (thing.Layer() != CollisionLayers::kProp) return PropMaterial::Metal;
    // The node that was hit may be just a part of the prop, so its parents are searched too.
    const Ref<PropController> prop = thing.FindInParents<PropController>();
    return prop ? prop->m_propMaterial : PropMaterial::Metal;
}

SFX::Car SoundOf(PropMaterial material) {
    switch (material) {
        case PropMaterial::Metal: return SFX::Car::CollisionVehicle;
        case PropMaterial::Wood: return SFX::Car::CollisionWood;
        case PropMaterial::Pumpkin: return SFX::Car::CollisionPumpkin;
    }
    // Reached only by a value outside the enum's named ones.
    return SFX::Car::CollisionVehicle;
}

// Few roads let a car reach the speed at which its torque runs out, so the endless last gear begins well before. A motor
// without one can still whine higher at top speed.
float SpeedInLastGear(const CarController& car, const CarEngineAudioParams& params) {
    const float share = params.InfiniteGears ? 0.85f : 1.05f;
    // With a torque curve that ends at 7000 rpm, a ratio of 1 and 40 rpm for each mph, torque runs
    // out at 175 mph. Endless gears then begin the last one at about 149 mph, others at about 184.
    const float rpmPerMPH = car.GetSpeedRPM(1);
    // Without this ratio the speed can't be derived, and dividing by it would fail, so the torque
    // serves for a guess.
    if (rpmPerMPH == 0) return params.GuessTopSpeed(car.MotorTorque);
    return share * car.TorqueCurve.keys.back().time / car.RPMCurveAdjustedRatio / rpmPerMPH;
}

}  // namespace

DESCRIBE(CarAudio, Component) {}

void CarAudio::Init(const Ref<CarController>& controller) {
    if (!controller || !controller->CarData) return;
    m_controller = controller;
    m_enginePrefab = NameOf(controller->CarData->Engine);
    m_engineEvent = SFX::EventName(controller->CarData->Engine);
    FindSkids();
    // The flag is set before loading, so a repeated Init doesn't create a second engine, nor try
    // again after a failure.
    if (!std::exchange(m_engineLoaded, true)) LoadEngine();
}

void CarAudio::LoadEngine() {
    Audio::Prepare(m_engineEvent);
    m_engineObject = Instantiate(m_enginePrefab, GetNode());
    if (!m_engineObject) return;
    const Ref<CarEngineAudioParams> params = m_engineObject->Find<CarEngineAudioParams>();
    // Leaving here keeps the engine model empty, which silences the wind as well.
    if (!params || params->Gears.size() < 3)
        return Debug::LogError({Topic::Audio, this}, "No CarEngineAudioParams found.");
    m_playGearChange = params->PlayGearChangeSFX;
    m_engine.emplace(params, SpeedInLastGear(*m_controller, *params));
}

void CarAudio::FindSkids() {
    if (!AudioManager::RaceGroup) return;
    for (const auto& fader : AudioManager::RaceGroup->GetNode()->FindAllInChildren<PitchMatchedFade>()) {
        const std::string& name = fader->GetNode()->Name();
        // The first match stays, also when Init runs again.
        if (!m_softSkidFader && name.find("Soft") != name.npos) m_softSkidFader = fader;
        if (!m_hardSkidFader && name.find("Hard") != name.npos) m_hardSkidFader = fader;
    }
    if (const Ref<AudioBlend> hard = m_hardSkidFader ? m_hardSkidFader->Find<AudioBlend>() : nullptr)
        hard->m_volume = 0;
}

void CarAudio::StartEngine() {
    // The model is tested first, so the started flag is never set without one. Process relies on
    // that when it uses the model unchecked.
    if (!m_engine || std::exchange(m_engineStarted, true)) return;
    Audio::Post(m_engineEvent);
    Audio::Post(kWind);
    FollowSpeed(0);
}

void CarAudio::StopEngine() {
    if (!std::exchange(m_engineStarted, false)) return;
    Audio::Post(m_engineEvent, AudioAction::Stop);
    Audio::Post(kWind, AudioAction::Stop);
}

void CarAudio::OnDestroy() {
    // The loops are posted to the audio system by name, so each is ended here by hand. SpinWheels
    // and RollOn send a stop only if they have something running.
    StopEngine();
    SpinWheels(false);
    RollOn(eFloorMaterial::None);
    StopTradingPaintSound();
    StopBoostingSound();
}

void CarAudio::SetState(eState state) {
    if (m_engine) m_engine->SetState(state);
}

void CarAudio::Process(float throttle, float speed, float skidPressure, eFloorMaterial surface) {
    if (!m_engineStarted) return;
    // Has to come first: the revs, load, state and gear change read below are results of this
    // update.
    m_engine->Update(throttle, speed, skidPressure, Clock::Step());
    Audio::SetParameter(m_engineEvent, "rpm", m_engine->RPM());
    Audio::SetParameter(m_engineEvent, "load", m_engine->Load());

    const eState state = m_engine->State();
    const bool isOnRoad = surface == eFloorMaterial::Road;
    // Revving on the road squeals even without skid pressure, while driving needs some. On other
    // surfaces this sound stays off.
    SpinWheels(isOnRoad && (state == eState::Revving || (state == eState::Driving && skidPressure > 0)));
    // A car that idles makes no surface noise, even in water.
    RollOn(state == eState::Idle ? eFloorMaterial::None : surface);
    if (m_engine->ChangedGearThisFrame() && m_playGearChange) AudioManager::PlaySfx(SFX::Car::GearChange);
    FollowSpeed(speed);
}

// Tyres squeal higher and the wind grows.
void CarAudio::FollowSpeed(float speed) {
    constexpr float kSkidRange = 25 * MathUtils::MPH2MS;
    for (const Ref<PitchMatchedFade>& skid : {m_softSkidFader, m_hardSkidFader})
        if (skid) skid->Frequency = Lerp(skid->MinFrequency, skid->MaxFrequency, speed / kSkidRange);

    // Wind starts at a speed of 20 and is full at 170; halfway, at 95, its volume is 0.5 and its
    // pitch 1.2.
    const float rush = Fraction(speed, 20, 170);
    Audio::SetParameter(kWind, "volume", rush);
    Audio::SetParameter(kWind, "pitch", Lerp(0.8f, 1.6f, rush));
}

void CarAudio::SpinWheels(bool areSpinning) {
    // Process calls this at every update, so without the comparison the skid would be posted again
    // each time.
    if (std::exchange(m_areWheelsSpinning, areSpinning) != areSpinning)
        AudioManager::PostEvent(SFX::Car::Skid1, areSpinning ? AudioAction::Play : AudioAction::Stop);
}

void CarAudio::RollOn(eFloorMaterial surface) {
    const eFloorMaterial before = std::exchange(m_currentFloorMaterial, surface);
    // The old loop ends before the new one starts. None has no loop, so passing it only stops what
    // was playing.
    if (before == surface) return;
    if (const auto loop = LoopOf(before)) AudioManager::StopSfx(*loop);
    if (const auto loop = LoopOf(surface)) AudioManager::PlaySfx(*loop);
}

void CarAudio::PlayCollisionSound(const Ref<Node>& other, float loudness) {
    // Knocks outside the race itself, such as before the start, stay silent.
    if (!m_controller || m_controller->RaceState != CarController::eRaceState::Racing) return;
    const SFX::Car sound = SoundOf(MaterialOf(*other));
    AudioManager::PlaySfx(sound);
    Audio::SetParameter(SFX::EventName(sound), "volume", loudness);
}

void CarAudio::PlayTradingPaintSound() { AudioManager::PlaySfx(SFX::Car::CollisionTradingPaint); }
void CarAudio::StopTradingPaintSound() { AudioManager::StopSfx(SFX::Car::CollisionTradingPaint); }
void CarAudio::PlayBoostingSound() { AudioManager::PlaySfx(SFX::Car::Boosting); }
void CarAudio::StopBoostingSound() { AudioManager::StopSfx(SFX::Car::Boosting); }

}  // namespace torvex::game
