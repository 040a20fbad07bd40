// A car hands in its drive to be recorded, or is a ghost itself: it starts beside the player, turns see-through near
// him, and hides when he doesn't want it.
#include "engine/object/node_operations.h"
#include "engine/render/camera.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_controller.h"
#include "game/cars/car_racing_spline_generator.h"
#include "game/cars/current_race.h"
#include "game/cars/ghost_recording.h"
#include "game/player/race_options.h"
#include "game/tracks/collision_layers.h"

namespace torvex::game {
namespace {

using eRaceState = CarController::eRaceState;

constexpr float GhostStartOffsetSpacing = 0.75f;       // metres between it and the player's car
constexpr float GhostStartOffsetDuration = 3;          // seconds until it is on its recorded line
constexpr float GhostBlendMin = 4, GhostBlendMax = 6;  // metres from the player, and from the camera
constexpr float MarkerBlendMin = 5, MarkerBlendMax = 7;

// None while nobody races, or his car isn't drawn.
Ref<CarController> VisiblePlayerCar() {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    return race && race->PlayerCar && race->PlayerCar->Visuals ? race->PlayerCar : nullptr;
}

}  // namespace

// Settles the car's part from the config: recorder, replayed drive, or computer driver as a ghost.
// The flags set here decide what StartGhost, StopGhost and UpdateGhostSamples do, so it must run
// before them.
void InitGhost(CarController& car, const game::GhostConfig& config) {
    car.HideGhost = !RaceOptions::IsOn(OptionType::ShowOpponentGhost);
    // This wish waits through a forced showing, which settles only Show, and is carried out when
    // the ghost may be hidden.
    if (car.HideGhost) car.m_hideGhostTransition = CarGhost::HideGhostTransition::Hide;

    car.m_ghost_config = config;
    car.IsRecordingGhost = config.ReplayOrRecordRealGhost() && config.RecordGhostData();
    car.IsReplayingRealGhost = config.ReplayOrRecordRealGhost() && config.ReplayGhostData();
    car.IsReplayingFakeAIGhost = config.ReplayAsAI();
    if (car.IsRecordingGhost) {
        car.m_ghost_recorder = GetOrAddComponent<GhostRecorder>(*car.GetNode());
        // Without a race, or with a lap count of 0, the recorder is set up for one lap.
        car.m_ghost_recorder->Setup(CurrentRace::Exists() ? std::max(CurrentRace::Get()->TotalLapCount(), 1)
                                                          : 1);
    } else if (car.IsReplayingRealGhost) {
        car.m_ghost_player = GetOrAddComponent<GhostPlayer>(*car.GetNode());
        car.m_ghost_player->SetGhost(config.Ghost);
        // ProcessGhostSample sets the pose directly, so physics mustn't move the car as well, and
        // its colliders mustn't knock others.
        car.Rigidbody->SetKinematic(true);
        car.Physics->DisableAllColliders();
    } else if (car.IsReplayingFakeAIGhost) {
        // This ghost is still driven through its wheels, so its body only changes the collision
        // layer and stays dynamic.
        car.Physics->SetBodyCollisionLayer(CollisionLayers::kAIGhost);
    } else if (config.ReplayGhostData()) {
        Debug::LogError(&car, "GhostConfig specifies a null Ghost object!");
    }
}

// Swaps the drive but leaves the role flags from InitGhost as they are, so a car without a player
// doesn't become a replaying one here.
void CarGhost::SetGhostConfig(const game::GhostConfig& config) {
    m_ghost_config = config;
    if (m_ghost_player) m_ghost_player->SetGhost(config.Ghost);
}

// ---------------------------------------------------------------- the start

float CarController::CalculateGhostStartOffset() const {
    // An offset of 0 leaves the ghost in its own place, as when there is no drawn player's car to
    // stand beside.
    const Ref<CarController> player = VisiblePlayerCar();
    if (!player || !player->SplineTracker || !Visuals) return 0;
    const CarSplineTracker& tracker = *player->SplineTracker;
    const Vector3 room =
        tracker.Spline()->InWorld().Value(CarRacingSplineGenerator::kBoundsValue, tracker.TotalFragment());
    // Half of each car's width and the gap: with extents of 0.9 and 1.0 that is 0.9 + 1.0 + 0.75 =
    // 2.65 metres between their middles.
    const float offset = player->Visuals->LocalBodyBounds.extents.x + Visuals->LocalBodyBounds.extents.x +
                         GhostStartOffsetSpacing;
    // The bounds are for a car's middle.
    if (offset < std::abs(room.x)) return -offset;
    // The left, a negative offset, is tried first; the right is taken only when the left is too
    // narrow.
    if (offset < std::abs(room.y)) return offset;
    Debug::LogError(
        "Unable to offset the ghost car, as there is not enough space either side of the player car!");
    return 0;
}

static void OffsetAIGhostStart(CarController& car) {
    // Set whatever the offset turns out to be, so UpdateGhostSamples does this once and a start
    // without room isn't tried again in each step.
    car.m_set_ghost_start_offset = true;
    car.m_ghost_start_offset = car.CalculateGhostStartOffset();
    car.StartPos += car.StartRot * kRight * car.m_ghost_start_offset;
    // A step aside on a sloping road can change the height of the floor, so the place is corrected
    // before the car is reset.
    car.Physics->GetCarFloorPos(car.StartPos, car.StartRot, 0);
    car.Reset(false);
}

// ---------------------------------------------------------------- recording

static GhostSample GhostSampleOfNow(const CarController& car) {
    // A wheel without a mesh counts as height 0, so a car can be sampled before it has its looks.
    const auto heightOf = [&](size_t wheel) {
        return car.Visuals && car.Visuals->WheelMeshes[wheel]
                   ? car.Visuals->WheelMeshes[wheel]->LocalPosition().y
                   : 0;
    };
    // One height is kept per axle, the mean of left and right: 0.30 and 0.34 are stored as 0.32.
    return {car.GetNode()->WorldPose(), car.VisualSteerAngle,
            (heightOf(CarWheel::FrontLeft) + heightOf(CarWheel::FrontRight)) / 2,
            (heightOf(CarWheel::RearLeft) + heightOf(CarWheel::RearRight)) / 2, car.Boosting};
}

static void RecordGhostSample(CarController& car) {
    GhostRecorder::WheelTorques torques;
    for (size_t i = 0; i < CarWheel::Count; ++i) torques[i] = car.Physics->WheelColliders[i]->motorTorque;
    car.m_ghost_recorder->TakeSample(GhostSampleOfNow(car), torques);
}

void CarController::CreateGhost() {
    // A car that doesn't record, or whose recorder has nothing to give, leaves the config
    // untouched.
    const Shared<Ghost> ghost = IsRecordingGhost ? m_ghost_recorder->CreateGhost() : nullptr;
    if (!ghost) return;
    ghost->CarID = CarData->Guid;
    ghost->RaceDuration = FinishTime;
    ghost->FinishPenetration = FinishPenetration;
    ghost->MotorTorque = MotorTorque;
    ghost->AugmentBoost = m_upgrades.BoostDurationAugmentsBonus;
    ghost->AugmentTorque = m_upgrades.TorqueAugmentsBonus;
    ghost->BoostForce = BoostForce;
    ghost->BoostDrainDuration = BoostDrainDuration;
    // InitGhost filled the config before it set IsRecordingGhost, so it has a value here.
    // RecordedGhost hands out what is stored now.
    m_ghost_config->Ghost = ghost;
}

// A replaying car gives none, although its config holds the drive that it follows.
Shared<Ghost> CarGhost::RecordedGhost() const { return IsRecordingGhost ? m_ghost_config->Ghost : nullptr; }

// ---------------------------------------------------------------- replaying

// It waits at its first sample for the start, and stays at its last one. After a restart of the race it waits again.
static void GetNextGhostSample(CarController& car) {
    // A reference to the car's field, cleared first so that a sample of the step before can't be
    // used again.
    std::optional<GhostSample>& sample = car.m_currentGhostPlaySample = std::nullopt;
    if (car.m_ghost_player->IsPlaying()) {
        sample = car.m_ghost_player->Play();
        const Ref<CurrentRace>& race = CurrentRace::Get();
        const Shared<Ghost>& ghost = car.m_ghost_config->Ghost;
        // The lap is taken from the recorded lap times; without them, or without laps in the race,
        // CurrentLap keeps its value.
        if (sample && ghost && !ghost->LapTimes.empty() && race && race->TotalLapCount() > 0)
            car.CurrentLap = ghost->LapsDoneBy(car.RaceTime());
        // A recorded duration of 0 sets no end, so then only running out of samples finishes the
        // drive.
        const bool isOver =
            !sample || (ghost && ghost->RaceDuration > 0 && car.RaceTime() >= ghost->RaceDuration);
        // The check of Finished keeps the finish from being processed again in later steps.
        if (isOver && !car.Finished) car.ProcessFinishingCar(nullptr);
    } else if (!car.m_ghost_player->HasBegun()) {
        sample = car.m_ghost_player->PeekFirstSample();
        // The exchange lets this happen once, while the ghost still waits and its first sample
        // gives the place.
        if (sample && !std::exchange(car.m_set_ghost_start_offset, true)) {
            car.m_ghost_start_offset = car.CalculateGhostStartOffset();
            // The last position starts beside the player too, where the ghost is about to be put;
            // otherwise the first step would show a leap as speed.
            car.m_last_update_position = sample->pose.Point(kRight * car.m_ghost_start_offset);
        }
    }
    car.m_isLastGhostSample = !sample;
    // Even this may find nothing, which is why the caller tests the sample before using it.
    if (car.m_isLastGhostSample) sample = car.m_ghost_player->PeekLastSample();
}

// Its speed comes from its own movement.
static void ProcessGhostSample(CarController& car) {
    constexpr float kStanding = 1;  // m/s
    const Pose& pose = car.m_currentGhostPlaySample->pose;
    // The offset eases out over three seconds: after 1 second sin(30 degrees) leaves 0.5 of it,
    // after 2 seconds about 0.13, after 3 none. At the last sample it is dropped at once.
    const float aside = car.m_isLastGhostSample
                            ? 0
                            : 1 - std::sin(kPi / 2 * Clamp01(car.RaceTime() / GhostStartOffsetDuration));
    const Vector3 position = pose.Point(kRight * (aside * car.m_ghost_start_offset));
    car.GetNode()->SetWorldPose({position, pose.rotation});

    // A step of no length would divide by zero. The old position is replaced only after a real
    // move, so tiny moves add up until they count.
    const bool hasMoved = glm::distance(position, car.m_last_update_position) >= 1e-5f && Clock::Step() > 0;
    car.m_velocity = hasMoved
                         ? (position - std::exchange(car.m_last_update_position, position)) / Clock::Step()
                         : Vector3(0);
    // The speed is capped, but m_velocity keeps the full movement, for instance after a jump
    // between samples.
    car.SpeedMS = std::min(Length(car.m_velocity), CarController::MaxSpeedMS);
    car.SpeedMPH = car.SpeedMS * MathUtils::MS2MPH;
    car.CarWorldAngle = Heading(car.GetNode()->Forward());
    UpdateBodyRoll(car);
    // The recording may roll on beyond the line, so the race state ends only when the ghost has
    // nearly stopped.
    if (car.RaceState == eRaceState::Finishing && car.SpeedMS < kStanding)
        car.RaceState = eRaceState::Finished;
}

// ---------------------------------------------------------------- with the race

void StartGhost(CarController& car) {
    // Recording begins with a sample of the present pose, so the drive starts where the car
    // stands.
    if (car.IsRecordingGhost) car.m_ghost_recorder->StartRecording(GhostSampleOfNow(car));
    if (car.IsReplayingRealGhost) car.m_ghost_player->StartPlaying();
}

void StopGhost(CarController& car) {
    if (car.IsRecordingGhost) car.m_ghost_recorder->StopRecording();
    if (car.IsReplayingRealGhost) car.m_ghost_player->Reset();
}

// A car has one part per step. A computer driver's ghost is moved aside once, as soon as there is
// a race that isn't a test.
void UpdateGhostSamples(CarController& car) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    if (car.IsRecordingGhost) {
        RecordGhostSample(car);
    } else if (car.IsReplayingRealGhost) {
        GetNextGhostSample(car);
        if (car.m_currentGhostPlaySample) ProcessGhostSample(car);
    } else if (car.IsReplayingFakeAIGhost && !car.m_set_ghost_start_offset && race && !race->IsTestRace) {
        OffsetAIGhostStart(car);
    }
}

// ---------------------------------------------------------------- how much of it is seen

bool CarController::ShouldForceShowGhost() const {
    // Outside the racing itself, such as before the start, and in a close finish the ghost is
    // shown whatever its distance to the camera.
    return InCloseFinish || (RaceState != eRaceState::Racing && RaceState != eRaceState::RestartingPosition);
}

static void UpdateGhostLights(CarController& car) {
    using Transition = CarGhost::HideGhostTransition;
    // The exchange yields the answer of the frame before, so the lights are switched on a change
    // and not in each frame.
    const bool wasForced = std::exchange(car.m_isForceShowingGhost, car.ShouldForceShowGhost());
    // Clears the waiting wish only if it is the one just fulfilled; the opposite wish stays for a
    // later frame.
    const auto settle = [&](Transition done) {
        if (car.m_hideGhostTransition == done) car.m_hideGhostTransition = Transition::None;
    };
    if (car.m_isForceShowingGhost) {
        if (!wasForced) car.Visuals->UpdateLights(false, car.m_carHeadlightsOnInRace, true);
        settle(Transition::Show);
    } else if (wasForced && car.HideGhost) {
        car.Visuals->UpdateLights(false, false, true);
        settle(Transition::Hide);
    } else if (car.m_hideGhostTransition != Transition::None) {
        // Neither forced nor just released: a wish left by ChangeGhostLight is carried out once
        // and then cleared.
        car.Visuals->UpdateLights(
            false, car.m_hideGhostTransition == Transition::Show && car.m_carHeadlightsOnInRace, true);
        settle(car.m_hideGhostTransition);
    }
}

// It is in the player's way sooner before him than beside him, and where it falls back through the camera it would fill
// the picture. Look and marker come in with the race's first second.
void UpdateGhostLook(CarController& car) {
    // Comes before the early return, since a hidden ghost still has lights to switch off.
    UpdateGhostLights(car);
    if (car.HideGhost) return car.Visuals->SetGhostOpacity(0);
    const Ref<CarController> player = VisiblePlayerCar();
    if (!player) return;
    const Pose other = player->Visuals->VisualBodyTransform->WorldPose();
    const Vector3 way = car.Visuals->VisualBodyTransform->Position() - other.position,
                  right = other.Direction(kRight);
    // Sideways distance counts one and a half times: 4 metres beside the player becomes 6, while 4
    // metres ahead stays 4.
    const float away = Length(way + right * (0.5f * Dot(way, right)));
    // At 4 metres the value is 1, at 5 it is 0.5 and at 6 it is 0.
    float opacity = 1 - Fraction(away, GhostBlendMin, GhostBlendMax), density = 1;
    if (const Ref<Camera> camera = car.ShouldForceShowGhost() ? nullptr : Camera::Main()) {
        constexpr float kBlend = 1.5f;  // metres
        const Vector3 eye = camera->GetNode()->Position();
        const float toPlayer = glm::distance(eye, other.position),
                    toGhost = glm::distance(eye, other.position + way);
        // Raises the value for a ghost near the line of sight: with the player 8 metres from the
        // camera, a ghost at 8 gives 1, at 8.75 gives 0.5 and at 9.5 gives 0.
        opacity = std::max(opacity, 1 - Fraction(toGhost, toPlayer, toPlayer + kBlend));
        // Only a ghost nearer to the camera than the player is thinned; 5 metres from the camera
        // gives 0.5.
        if (toGhost < toPlayer) density = Fraction(toGhost, GhostBlendMin, GhostBlendMax);
    }
    // Thinning takes the place of the opacity and doesn't wait for the race time.
    if (density < 1)
        car.Visuals->ThinGhost(density);
    else
        car.Visuals->SetGhostOpacity(std::min(car.RaceTime(), opacity));
    // At 5 metres the marker goes from 1 at the start to 0 after one second; at 6 metres it stops
    // at 0.5, and at 7 it stays 1.
    car.MarkerOpacity = 1 - std::min(car.RaceTime(), 1 - Fraction(away, MarkerBlendMin, MarkerBlendMax));
}

// Only notes the wish, which UpdateGhostLights fulfils in a later frame; a second call before that
// replaces the first.
void CarGhost::ChangeGhostLight(bool lightsEnabled) {
    m_hideGhostTransition = lightsEnabled ? HideGhostTransition::Show : HideGhostTransition::Hide;
}

}  // namespace torvex::game
