/*
 * Builds a car from a setup and a prefab, puts it back to the start, and runs its fixed step and
 * its frame. Create instantiates the prefab, OnCreate finds the parts, and Init fills in data,
 * looks and sound before it ends in Reset. A car that fails on the way is disabled, and Create
 * takes that flag as the sign to destroy it. OnFixedUpdate hands the state of the physics from one
 * helper to the next in a fixed order, while OnUpdate sees to looks, sound and countdowns. Both
 * work on fields of the car itself, so state that changes during a race has to be put back in
 * Reset.
 */
#include "game/cars/car_controller.h"

#include "game/base/game.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/camera_override_asset.h"
#include "game/cars/car_audio.h"
#include "game/cars/current_race.h"

namespace torvex::game {

DESCRIBE_VALUE(CarTuning::SteeringSettings) {
    FIELDS(MaxSteerAngle, MaxSteerAngleCurve, MaxSteerAngleCurveMinSpeedMPH, MaxSteerAngleCurveMaxSpeedMPH,
           SteerAngleRateChange, SteerAngleRateMultiplier, SteerAngleRateChangeMode,
           SteerAngleRateChangeCurve, SteerAngleRateChangeCurveMinSpeedMPH,
           SteerAngleRateChangeCurveMaxSpeedMPH, SteerAngleRateChangeCurveTime);
}
DESCRIBE(CarController, Component) {
    FIELDS(ChaseCameraOverride, DriftCameraOverride);
    FIELDS(CentreOfMass, AngVelMax, AutoAdjustBodyColliderClearance, ForceWheelCollidersToUniformSize,
           UseAccurateStartPositionOffset);
    FIELDS(TorqueCurve, BrakeTorque, MaxUpgradeWheelSlip, HardCapTopSpeed, AdjustTorqueCurveUpwards,
           AdjustTorqueCurveDownwards);
    FIELDS(DefaultSteeringSettings, TrackedDriftingSteeringSettings, VisualSteerAngleRateChange);
    FIELDS(OverrideFrontWheelStiffness, FrontWheelStiffnessMin, FrontWheelStiffnessMax,
           FrontWheelStiffnessMinSpeedMPH, FrontWheelStiffnessMaxSpeedMPH, FrontWheelStiffnessCurve);
    FIELDS(DriftAssistSideSlipStart, DriftAssistSideSlipEnd, DriftAssistMinScale, DriftAssistMaxScale,
           DriftAssistCurve, DriftAssistMinSpeed, DriftAssistMaxSpeed, DriftCounterSideSlipStart,
           DriftCounterMinScale, DriftCounterMaxScale, DriftCounterCurve, DriftCounterMinSpeed,
           DriftCounterMaxSpeed);
    FIELDS(UseDriftZonesForTracking, TrackedDriftingFrictionMultiplier, TrackedDriftingEaseOutToDriftTime,
           TrackedDriftingEaseInFromDriftTime, TrackedDriftingEaseInFromDriftTimePlayerMultiplier,
           TrackedDriftingEaseOutToDriftCurve, TrackedDriftingEaseInFromDriftCurve, BoostFillSideSlipStart,
           SkidmarkSideSlipStart, SkidmarkSideSlipFull);
    FIELDS(DownForce, DownForceInAirScaler, DownForceInMaxScaleTime);
}

// ---------------------------------------------------------------- creation

Shared<game::CarVariant> CarController::VariantOf(const Setup& setup) {
    // The variant object in the setup comes first, then the one loaded by name, then the base
    // variant of the car's data. Without any of these the result is null, which Create allows for.
    if (setup.Variant) return setup.Variant;
    const Shared<game::CarVariant> named = game::CarVariant::Load(setup.CarVariant);
    return named || !setup.CarData ? named : setup.CarData->BaseVariant();
}

// A template's wheels may be of any size, but all cars drive on the same ones. Only the eye sees the difference.
static void PlaceOnFloor(CarController& car) {
    const bool isRacing = car.PlayerType != ePlayerType::Frontend;
    const bool isExact =
        isRacing && car.UseAccurateStartPositionOffset && car.ForceWheelCollidersToUniformSize;
    // Read before the loop at the end makes all radii alike. If the template's front radius were
    // 0.40 and the uniform one 0.35, the floor position would be asked for with an offset of 0.05.
    const float radius = car.Physics->WheelColliders[CarWheel::FrontLeft]->radius;
    car.Physics->GetCarFloorPos(car.StartPos, car.StartRot,
                                isExact ? radius - CarController::UniformWheelRadius : 0);
    if (!isRacing || !car.ForceWheelCollidersToUniformSize) return;
    if (car.Visuals) {
        // The visuals keep the differences that the colliders are about to lose. With a front
        // radius of 0.40, a rear one of 0.42 and a uniform one of 0.35, the general offset is 0.07
        // and the front wheels get another -0.02, which makes 0.05 for them.
        const float rearRadius = car.Physics->WheelColliders[CarWheel::RearLeft]->radius;
        car.Visuals->WheelRadiusOffset = rearRadius - CarController::UniformWheelRadius;
        car.Visuals->FrontWheelRadiusOffset = radius - rearRadius;
        car.Visuals->ApplyBodyRollTransform(kRight, 0, 0);
    }
    for (const Ref<WheelCollider>& wheel : car.Physics->WheelColliders)
        wheel->radius = CarController::UniformWheelRadius;
}

// Runs once, on a car whose OnCreate has found all parts. The order matters: the player type
// decides about floor, effects and sound, and Reset at the end needs the start pose, the splines
// and the audio.
static void Init(CarController& car, const CarSetup& setup, const Shared<CarResources>& resources) {
    constexpr float FrontEndSteerAngle = -30;  // degrees; on a stage the front wheels show their rims
    if (!setup.CarData) {
        Debug::LogError({Topic::Cars, &car}, "{0} received a null CarData!", car.GetNode()->Name());
        // Create reads the disabled state as failure and destroys the node.
        car.SetEnabled(false);
        return;
    }
    car.CarData = setup.CarData;
    car.m_carVariant = setup.CarVariant;
    car.Event = setup.RaceEvent;
    car.TierData = setup.TierData;
    car.PlayerType = setup.PlayerType;
    car.GlobalParams =
        Game::Exists() ? Game::GlobalCarParams() : Resources::Load<GlobalCarParams>("GlobalCarParams");
    // Later code uses the parameters without a test, so a failed load is replaced by default
    // values.
    if (!car.GlobalParams) car.GlobalParams = Make<GlobalCarParams>();
    car.m_splines = setup.Splines;
    car.m_enableFinishingSkidz = setup.EnableFinishingSkidz;
    car.EnableSpeedLimit = setup.EnableCarSpecificSpeedLimit;
    car.m_carHeadlightsOnInRace = setup.CarHeadlightsOnInRace;
    if (setup.GhostConfig) InitGhost(car, *setup.GhostConfig);
    car.UpdateCarUpgradeSettings(setup.Upgrades);
    for (const Ref<WheelCollider>& wheel : car.Physics->WheelColliders) wheel->dampingRate = car.DampingRate;

    if (car.Visuals) InitVisuals(car, setup, resources);
    // Create has already set parent and pose, so this is the final place on the grid. Reset moves
    // the car back to it.
    car.StartPos = car.GetNode()->Position();
    car.StartRot = car.GetNode()->Rotation();
    PlaceOnFloor(car);
    const bool isRacing = car.PlayerType != ePlayerType::Frontend;
    if (!isRacing) car.VisualSteerAngleL = car.VisualSteerAngleR = FrontEndSteerAngle;
    car.SkidmarkRendererPrefab = resources->SkidmarkRendererPrefab;
    if (isRacing && car.Visuals) CreateEffects(car);
    // Has to come after PlayerType is set and before Reset, which starts the engine through Audio.
    if (car.IsLocalPlayerOrTestRaceAIPlayer()) {
        car.Audio = car.GetNode()->Add<CarAudio>();
        car.Audio->Init(&car);
    }
    if (car.Visuals) InitLights(car);
    car.Reset(false);
}

// Settles the variant first and passes it on in a copy of the setup, so that prefab, decal and
// Init all go by the same one. Without a variant the prefab comes from the car's data and there is
// no decal.
Ref<CarController> CarController::Create(const Setup& setup) {
    Setup dressed = setup;
    dressed.Variant = VariantOf(setup);
    const std::string prefabName = dressed.Variant ? dressed.Variant->PrefabName
                                   : setup.CarData ? setup.CarData->PrefabName
                                                   : "";
    const std::string decal = dressed.Variant ? dressed.Variant->DecalAlbedo : "";
    return Create(dressed, CarResources::Load(prefabName, decal, setup.PlayerType, setup.Lod));
}

Ref<CarController> CarController::Create(const Setup& setup, const Shared<CarResources>& resources) {
    if (!resources->CarPrefab) {
        Debug::LogError(Topic::Cars, "Failed to instantiate prefab \"{0}\"",
                        setup.CarData ? setup.CarData->PrefabName : "");
        return nullptr;
    }
    const Ref<Node> node = Instantiate(*resources->CarPrefab);
    const std::string name = resources->CarPrefab->TopName();
    node->SetName(Format("{0} [{1}]", name, NameOf(setup.PlayerType)));
    const Ref<CarController> car = node->Find<CarController>();
    if (!car) Debug::LogError({Topic::Cars, node.Get()}, "Failed to get CarController on \"{0}\"", name);
    // The parent is set before the pose, because position and orientation are meant relative to
    // it.
    if (car && setup.Transform) {
        if (setup.Transform->ParentTransform) node->SetParent(setup.Transform->ParentTransform);
        node->SetLocalPose({setup.Transform->Position, setup.Transform->Orientation});
        node->SetLocalScale(setup.Transform->Scale);
    }
    // A car that OnCreate disabled for a missing part skips Init, which would use that part. The
    // second test also catches a car that Init itself disabled.
    if (car && car->IsEnabled()) Init(*car, setup, resources);
    if (car && car->IsEnabled()) return car;
    DestroyNow(node);  // half a car is none
    return nullptr;
}

// Names the first missing part, or gives an empty string for a complete car. Physics is tested
// before the collider and wheels that are reached through it.
static std::string WhatIsMissing(const CarController& car) {
    if (!car.Rigidbody) return "a Rigidbody";
    if (!car.Physics) return "a CarPhysics";
    if (!car.Attributes) return "a CarAttributes";
    if (!car.Physics->BodyCollider) return "a body collider";
    const auto& wheels = car.Physics->WheelColliders;
    // The count must be exact and no entry null, since the wheels are used by index and without
    // further tests.
    if (wheels.size() != CarWheel::Count || std::find(wheels.begin(), wheels.end(), nullptr) != wheels.end())
        return "one of its four wheels";
    // The default curve ends at one turn a minute.
    if (car.TorqueCurve.keys.size() < 2 || car.TorqueCurve.keys.back().time <= 1)
        return "a TorqueCurve over wheel rpm";
    return "";
}

void CarController::OnCreate() {
    Rigidbody = FindInChildren<torvex::Rigidbody>(Inactive::Too);
    Physics = Find<CarPhysics>();
    Visuals = Find<CarVisuals>();
    LightingNodes = All<SplineLightingNode>();
    Attributes = Find<CarAttributes>();
    if (const std::string part = WhatIsMissing(*this); !part.empty()) {
        Debug::LogError({Topic::Cars, this}, "{0} is missing {1}!", GetNode()->Name(), part);
        SetEnabled(false);
        return;
    }
    Rigidbody->SetCentreOfMass(CentreOfMass);
    // Static, because the hit infos keep its address after this call. Each wheel thus has a
    // material to point to before it has touched any ground.
    static const FloorMaterial none;
    for (size_t i = 0; i < CarWheel::Count; ++i)
        m_wheelHitInfos[i] = {&none, false, Physics->WheelColliders[i]};
    FloorMaterialTypesCurrent.fill(eFloorMaterial::None);
    // Room for 32 entries up front, so that the lists needn't grow in the middle of a race.
    // Clearing them in Reset keeps the room.
    for (auto* list : {&BoostActivatedTime, &BoostDuration, &LapTime}) list->reserve(32);
    BoostActivatedSpline.reserve(32);
}

// The player's car is made first, while the race has none yet.
bool CarController::IsLocalPlayerOrTestRaceAIPlayer() const {
    if (PlayerType != ePlayerType::AI) return PlayerType == ePlayerType::Local;
    const Ref<CurrentRace>& race = CurrentRace::Get();
    return race && race->Test.ComputerMayDrivePlayer && (!race->PlayerCar || race->PlayerCar.Get() == this);
}

// ---------------------------------------------------------------- back to the start

// Lifts the underside of the body's collider until it passes over the road's unevenness; its top stays.
static void AdjustBodyColliderClearance(CarController& car) {
    // Say the clearance is 0.1, the suspension 0.2 with its target at 0.5, and the mesh reaches
    // from 0.1 to 1.1 at scale 1 and position 0. Then 0.2 is needed, the bottom is at 0.1 and the
    // gap is 0.1. The scale becomes 0.9 and the position 0.11, which puts the bottom at 0.11 +
    // 0.09 = 0.2 and leaves the top at 0.11 + 0.99 = 1.1.
    const Ref<Node> body = car.Physics->BodyCollider->GetNode();
    if (!car.Physics->BodyCollider->Mesh()) return;
    const auto [low, high] = car.Physics->BodyCollider->Mesh()->data.Bounds();
    const WheelCollider& wheel = *car.Physics->WheelColliders[CarWheel::FrontRight];
    const float needed =
        car.GlobalParams->MinGroundClearance + wheel.suspensionDistance * (1 - wheel.targetPosition);
    const Vector3 scale = body->LocalScale(), position = body->LocalPosition();
    const float bottom = position.y + scale.y * low.y, height = high.y - low.y;
    const float gap = needed - bottom;
    // Under a millimetre, or with room to spare, nothing needs doing. A gap as large as the
    // collider's height would shrink it to nothing or turn it over.
    if (gap < 0.001f || gap >= scale.y * height) return;
    body->SetLocalScale({scale.x, scale.y - gap / height, scale.z});
    body->SetLocalPosition({position.x, position.y + gap * high.y / height, position.z});
}

// Serves both the end of Init and each restart, so it can't count on anything from an earlier race
// being there. Parts that a car may lack, such as Visuals, Audio, Inputs and the tracker, are
// tested first.
void CarController::Reset(bool restarting) {
    if (restarting) StopGhost(*this);
    // Both routines wait for something and then act. Left running, they could move the car or fill
    // its charge after it is back on the grid.
    Stop("Restart");
    Stop("Refill boost");
    GetNode()->SetWorldPose({StartPos, StartRot});
    m_last_update_position = StartPos;
    Rigidbody->SetVelocity({0, 0, 0});
    Rigidbody->SetAngularVelocity({0, 0, 0});
    // The collider's new shape outlasts a restart, so it is fitted just once, when the car is
    // made.
    if (!restarting && AutoAdjustBodyColliderClearance) AdjustBodyColliderClearance(*this);
    SetWheelTorques(*this, 0, BrakeTorque);
    for (const Ref<WheelCollider>& wheel : Physics->WheelColliders) {
        wheel->Stop();
        wheel->steerAngle = 0;
        wheel->sidewaysFriction.stiffness = 1;  // until it has seen the ground
    }
    Throttle = SteerAngle = TargetSteerAngle = VisualSteerAngle = 0;

    m_current_spline_index = 0;
    // The old tracker may be on a later spline, so a new one starts on the first. A car without
    // splines has none.
    SplineTracker.reset();
    if (!m_splines.empty()) SplineTracker.emplace(this, m_splines.front());

    ResetBoost();
    RaceState = eRaceState::Intro;
    RestingPose.reset();
    StepsOnGrid = 0;
    LastTradingPaintCollisionObject = nullptr;
    if (Audio) {
        Audio->StopTradingPaintSound();
        Audio->StopBoostingSound();
        Audio->StartEngine();
        Audio->SetState(CarAudio::eState::Idle);
    }
    m_startlineWheelSpin = false;
    // Below zero the countdown in OnUpdate rests until RaceStarted sets it.
    m_startlineWheelSpinTime = -1;
    m_startlineWheelSpeedNormalised = 0;
    if (Visuals && restarting) Visuals->UpdateLights(false, m_carHeadlightsOnInRace, true);
    if (Visuals) Visuals->Reset();
    SpeedMS = SpeedMPH = 0;
    m_velocity = Vector3(0);
    AiBrakePercent = 0;
    RaceStartTorqueBoost = RaceStartTorqueBoostTime = 0;
    TimeOnRoof = TimeOnSide = TimeInAir = 0;
    FinishingDist = FinishingBreakingDist = FinishingBreakingAcceleration = FinishedBreakingAcceleration = 0;
    FinishedSteering = FinishedAfterTime = FinishPenetration = FinishTime = 0;
    Finished = TimedOut = InCloseFinish = false;

    const bool isCircuit = !m_splines.empty() && m_splines.front()->InWorld().IsClosed();
    CurrentLap = isCircuit ? -1 : 0;  // the grid lies behind the line
    LapStartTime = 0;
    LapTime.clear();
    ResetBraking();
    ResetDrifting();
    if (Inputs) Inputs->Reset();
    if (SplineTracker) SplineTracker->Reset(true);
    MarkerOpacity = 0;
    ResetLapTracker();
    SkillActionTracking.reset();
    // For other cars SkillActionTracking stays empty, and OnUpdate skips it by that.
    if (PlayerType != ePlayerType::Local) return;
    SmashPointsTracking.emplace();
    SkillActionTracking.emplace(this);
}

// ---------------------------------------------------------------- a step, a frame

void CarController::OnFixedUpdate() {
    // A stage holds it, or a recording moves it.
    if (PlayerType == ePlayerType::Frontend || IsReplayingRealGhost) return Rigidbody->SetKinematic(true);
    // Set anew in each step, so that a change of IsAnimated takes effect in the next one and a car
    // whose replay is over moves by physics again.
    Rigidbody->SetKinematic(IsAnimated);
    // While the car is being put back on the road the whole step rests, so a boost neither drains
    // nor refills.
    if (RaceState == eRaceState::RestartingPosition) return;

    RestOnGrid(*this);
    // Must be zero before the calls below. The test at the end of the step compares it with the
    // number of wheels, and counts left from earlier steps would spoil it.
    FloorMaterialResetCount = 0;
    CarWorldAngle = Heading(GetNode()->Forward());
    UpdateSideSlip(*this);
    UpdateDrifting(*this);
    UpdateAirTime(*this);
    DrainBoost(*this);
    UpdateWheelHitInfo(*this);
    UpdateRigidbody(*this);
    m_velocity = Rigidbody->Velocity();
    // Up to the start angle there is no pressure, nor while the ghost's visuals are hidden; beyond
    // it the pressure follows the slip towards the full angle.
    SkidmarkPressure = SideSlipAbs > SkidmarkSideSlipStart && !HideGhostVisualsActive()
                           ? Fraction(SideSlipAbs, SkidmarkSideSlipStart, SkidmarkSideSlipFull)
                           : 0;
    UpdateWheelFriction(*this);
    UpdateWheelParticles(*this);
    UpdateSpeed(*this);
    UpdateBodyRoll(*this);
    UpdateStuckTimer(*this);
    UpdateWrongWayTimer(*this);

    const bool isOnItsWay = RaceState == eRaceState::Intro || RaceState == eRaceState::Racing;
    // One wheel on the road is enough to stay in play. With all of them on such ground the car is
    // put back with no speed left, but not once it is finishing.
    if (isOnItsWay && FloorMaterialResetCount == CarWheel::Count) RestartCarOnTrack(0);
    // Comes after DrainBoost, so a super boost that ran out in this step is charged again by its
    // end.
    RefillSuperBoost(*this);
}

void CarController::OnUpdate() {
    // While time stands still nothing here moves, neither countdowns nor visuals nor sound.
    if (Clock::Scale() == 0) return;
    const float step = Clock::Step();
    const Ref<CurrentRace>& race = CurrentRace::Get();
    UpdateGhostSamples(*this);
    // Fades the marker in over the first half second: at 0.25 s it is at 0.5.
    if (race && !IsReplayingGhost()) MarkerOpacity = Clamp01(2 * RaceTime());
    // Taken before the countdown, so that UpdateVisuals can tell the frame in which the flash
    // ends: was flashing, but the timer is now 0.
    const bool wasFlashing = FlashTimer > 0;
    FlashTimer = std::max(FlashTimer - step, 0.0f);
    if (Visuals) UpdateVisuals(*this, wasFlashing);
    // A replayed recording needs its looks, but none of the torque, sound or timeout below.
    if (IsReplayingRealGhost) return;

    // Counts down within the condition, so the torque is cleared once. With 0.01 s left and a
    // frame of 0.016 s the time falls to -0.006 and the boost ends; in the next frame the first
    // test already fails.
    if (RaceStartTorqueBoostTime > 0 && (RaceStartTorqueBoostTime -= step) <= 0) RaceStartTorqueBoost = 0;
    if (m_startlineWheelSpinTime > 0 && (m_startlineWheelSpinTime -= step) <= 0) m_startlineWheelSpin = false;

    UpdateAudio(*this);
    if (SkillActionTracking && RaceState == eRaceState::Racing) SkillActionTracking->UpdateTrackers(step);
    // Time running out finishes the car where it is. A car still in its intro, or one that has
    // already finished, is left alone.
    if (race && RaceState != eRaceState::Intro && race->InTimedRace() && race->RaceTimeout() <= RaceTime() &&
        !Finished) {
        TimedOut = true;
        Stop("Restart");  // it would put the car back into the race
        ProcessFinishingCar(nullptr);
    }
}

float CarController::RaceTime() const {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    // A start time of 0 stands for a race that hasn't begun.
    return race && race->RaceStartTime > 0 ? static_cast<float>(Clock::Time() - race->RaceStartTime) : 0;
}

}  // namespace torvex::game
