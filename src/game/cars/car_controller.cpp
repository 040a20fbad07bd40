#include "game/cars/car_controller.h"

#include "game/base/game.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/camera_override_asset.h"
#include "game/cars/car_audio.h"
#include "game/cars/current_race.h"

namespace torvex::game {

DESCRIBE_VALUE(CarController::SteeringSettings) {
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
    if (setup.Variant) return setup.Variant;
    const Shared<game::CarVariant> named = game::CarVariant::Load(setup.CarVariant);
    return named || !setup.CarData ? named : setup.CarData->BaseVariant();
}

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
    if (car && setup.Transform) {
        if (setup.Transform->ParentTransform) node->SetParent(setup.Transform->ParentTransform);
        node->SetLocalPose({setup.Transform->Position, setup.Transform->Orientation});
        node->SetLocalScale(setup.Transform->Scale);
    }
    if (car && car->IsEnabled()) car->Init(setup, resources);
    if (car && car->IsEnabled()) return car;
    DestroyNow(node);  // half a car is none
    return nullptr;
}

std::string CarController::WhatIsMissing() const {
    if (!Rigidbody) return "a Rigidbody";
    if (!Physics) return "a CarPhysics";
    if (!Attributes) return "a CarAttributes";
    if (!Physics->BodyCollider) return "a body collider";
    const auto& wheels = Physics->WheelColliders;
    if (wheels.size() != CarWheel::Count || std::find(wheels.begin(), wheels.end(), nullptr) != wheels.end())
        return "one of its four wheels";
    // The default curve ends at one turn a minute.
    if (TorqueCurve.keys.size() < 2 || TorqueCurve.keys.back().time <= 1)
        return "a TorqueCurve over wheel rpm";
    return "";
}

void CarController::OnCreate() {
    Rigidbody = FindInChildren<torvex::Rigidbody>(Inactive::Too);
    Physics = Find<CarPhysics>();
    Visuals = Find<CarVisuals>();
    LightingNodes = All<SplineLightingNode>();
    Attributes = Find<CarAttributes>();
    if (const std::string part = WhatIsMissing(); !part.empty()) {
        Debug::LogError({Topic::Cars, this}, "{0} is missing {1}!", GetNode()->Name(), part);
        SetEnabled(false);
        return;
    }
    Rigidbody->SetCentreOfMass(CentreOfMass);
    static const FloorMaterial none;
    for (size_t i = 0; i < CarWheel::Count; ++i)
        m_wheelHitInfos[i] = {&none, false, Physics->WheelColliders[i]};
    FloorMaterialTypesCurrent.fill(eFloorMaterial::None);
    for (auto* list : {&BoostActivatedTime, &BoostDuration, &LapTime}) list->reserve(32);
    BoostActivatedSpline.reserve(32);
}

void CarController::Init(const Setup& setup, const Shared<CarResources>& resources) {
    if (!setup.CarData) {
        Debug::LogError({Topic::Cars, this}, "{0} received a null CarData!", GetNode()->Name());
        SetEnabled(false);
        return;
    }
    CarData = setup.CarData;
    m_carVariant = setup.CarVariant;
    Event = setup.RaceEvent;
    TierData = setup.TierData;
    PlayerType = setup.PlayerType;
    GlobalParams =
        Game::Exists() ? Game::GlobalCarParams() : Resources::Load<GlobalCarParams>("GlobalCarParams");
    if (!GlobalParams) GlobalParams = Make<GlobalCarParams>();
    m_splines = setup.Splines;
    m_enableFinishingSkidz = setup.EnableFinishingSkidz;
    EnableSpeedLimit = setup.EnableCarSpecificSpeedLimit;
    m_carHeadlightsOnInRace = setup.CarHeadlightsOnInRace;
    if (setup.GhostConfig) InitGhost(*setup.GhostConfig);
    UpdateCarUpgradeSettings(setup.Upgrades);
    for (const Ref<WheelCollider>& wheel : Physics->WheelColliders) wheel->dampingRate = DampingRate;

    if (Visuals) InitVisuals(setup, resources);
    StartPos = GetNode()->Position();
    StartRot = GetNode()->Rotation();
    PlaceOnFloor();
    const bool isRacing = PlayerType != ePlayerType::Frontend;
    if (!isRacing) VisualSteerAngleL = VisualSteerAngleR = FrontEndSteerAngle;
    SkidmarkRendererPrefab = resources->SkidmarkRendererPrefab;
    if (isRacing && Visuals) CreateEffects();
    if (IsLocalPlayerOrTestRaceAIPlayer()) {
        Audio = GetNode()->Add<CarAudio>();
        Audio->Init(this);
    }
    if (Visuals) InitLights();
    Reset(false);
}

// The player's car is made first, while the race has none yet.
bool CarController::IsLocalPlayerOrTestRaceAIPlayer() const {
    if (PlayerType != ePlayerType::AI) return PlayerType == ePlayerType::Local;
    const Ref<CurrentRace>& race = CurrentRace::Get();
    return race && race->Test.ComputerMayDrivePlayer && (!race->PlayerCar || race->PlayerCar.Get() == this);
}

// A template's wheels may be of any size, but all cars drive on the same ones. Only the eye sees the difference.
void CarController::PlaceOnFloor() {
    const bool isRacing = PlayerType != ePlayerType::Frontend;
    const bool isExact = isRacing && UseAccurateStartPositionOffset && ForceWheelCollidersToUniformSize;
    const float radius = Physics->WheelColliders[CarWheel::FrontLeft]->radius;
    Physics->GetCarFloorPos(StartPos, StartRot, isExact ? radius - UniformWheelRadius : 0);
    if (!isRacing || !ForceWheelCollidersToUniformSize) return;
    if (Visuals) {
        const float rearRadius = Physics->WheelColliders[CarWheel::RearLeft]->radius;
        Visuals->WheelRadiusOffset = rearRadius - UniformWheelRadius;
        Visuals->FrontWheelRadiusOffset = radius - rearRadius;
        Visuals->ApplyBodyRollTransform(kRight, 0, 0);
    }
    for (const Ref<WheelCollider>& wheel : Physics->WheelColliders) wheel->radius = UniformWheelRadius;
}

// ---------------------------------------------------------------- back to the start

void CarController::Reset(bool restarting) {
    if (restarting) StopGhost();
    Stop("Restart");
    Stop("Refill boost");
    GetNode()->SetWorldPose({StartPos, StartRot});
    m_last_update_position = StartPos;
    Rigidbody->SetVelocity({0, 0, 0});
    Rigidbody->SetAngularVelocity({0, 0, 0});
    if (!restarting && AutoAdjustBodyColliderClearance) AdjustBodyColliderClearance();
    SetWheelTorques(0, BrakeTorque);
    for (const Ref<WheelCollider>& wheel : Physics->WheelColliders) {
        wheel->Stop();
        wheel->steerAngle = 0;
    }
    SteerAngle = TargetSteerAngle = VisualSteerAngle = 0;

    m_current_spline_index = 0;
    SplineTracker.reset();
    if (!m_splines.empty()) SplineTracker.emplace(this, m_splines.front());

    TotalBoostActiveDuration = CurrentBoostDuration = 0;
    BoostActivatedAmount = CompletedBoostCount = 0;
    Boost = 1;
    BoostDrainDuration = BoostDrainDurationUnmodified;
    Boosting = HasHitFirstBoostVolume = HasSuperBoosted = FinishedBoostStats = false;
    BoostActivatedSpline.clear();
    BoostActivatedTime.clear();
    BoostDuration.clear();

    RaceState = eRaceState::Intro;
    LastTradingPaintCollisionObject = nullptr;
    if (Audio) {
        Audio->StopTradingPaintSound();
        Audio->StopBoostingSound();
        Audio->StartEngine();
        Audio->SetState(CarAudio::eState::Idle);
    }
    m_startlineWheelSpin = false;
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
    if (PlayerType != ePlayerType::Local) return;
    SmashPointsTracking.emplace();
    SkillActionTracking.emplace(this);
}

// Lifts the underside of the body's collider until it passes over the road's unevenness; its top stays.
void CarController::AdjustBodyColliderClearance() {
    const Ref<Node> body = Physics->BodyCollider->GetNode();
    if (!Physics->BodyCollider->Mesh()) return;
    const auto [low, high] = Physics->BodyCollider->Mesh()->data.Bounds();
    const WheelCollider& wheel = *Physics->WheelColliders[CarWheel::FrontRight];
    const float needed =
        GlobalParams->MinGroundClearance + wheel.suspensionDistance * (1 - wheel.targetPosition);
    const Vector3 scale = body->LocalScale(), position = body->LocalPosition();
    const float bottom = position.y + scale.y * low.y, height = high.y - low.y;
    const float gap = needed - bottom;
    if (gap < 0.001f || gap >= scale.y * height) return;
    body->SetLocalScale({scale.x, scale.y - gap / height, scale.z});
    body->SetLocalPosition({position.x, position.y + gap * high.y / height, position.z});
}

// ---------------------------------------------------------------- a step, a frame

void CarController::OnFixedUpdate() {
    // A stage holds it, or a recording moves it.
    if (PlayerType == ePlayerType::Frontend || IsReplayingRealGhost) return Rigidbody->SetKinematic(true);
    Rigidbody->SetKinematic(IsAnimated);
    if (RaceState == eRaceState::RestartingPosition) return;

    FloorMaterialResetCount = 0;
    CarWorldAngle = Heading(GetNode()->Forward());
    UpdateSideSlip();
    UpdateDrifting();
    UpdateAirTime();
    DrainBoost();
    UpdateWheelHitInfo();
    UpdateRigidbody();
    m_velocity = Rigidbody->Velocity();
    SkidmarkPressure = SideSlipAbs > SkidmarkSideSlipStart && !HideGhostVisualsActive()
                           ? Fraction(SideSlipAbs, SkidmarkSideSlipStart, SkidmarkSideSlipFull)
                           : 0;
    UpdateWheelFriction();
    UpdateWheelParticles();
    UpdateSpeed();
    UpdateBodyRoll();
    UpdateStuckTimer();
    UpdateWrongWayTimer();

    const bool isOnItsWay = RaceState == eRaceState::Intro || RaceState == eRaceState::Racing;
    if (isOnItsWay && FloorMaterialResetCount == CarWheel::Count) RestartCarOnTrack(0);
    RefillSuperBoost();
}

void CarController::OnUpdate() {
    if (Clock::Scale() == 0) return;
    const float step = Clock::Step();
    const Ref<CurrentRace>& race = CurrentRace::Get();
    UpdateGhostSamples();
    if (race && !IsReplayingGhost()) MarkerOpacity = Clamp01(2 * RaceTime());
    const bool wasFlashing = FlashTimer > 0;
    FlashTimer = std::max(FlashTimer - step, 0.0f);
    if (Visuals) UpdateVisuals(wasFlashing);
    if (IsReplayingRealGhost) return;

    if (RaceStartTorqueBoostTime > 0 && (RaceStartTorqueBoostTime -= step) <= 0) RaceStartTorqueBoost = 0;
    if (m_startlineWheelSpinTime > 0 && (m_startlineWheelSpinTime -= step) <= 0) m_startlineWheelSpin = false;

    UpdateAudio();
    if (SkillActionTracking && RaceState == eRaceState::Racing) SkillActionTracking->UpdateTrackers(step);
    if (race && RaceState != eRaceState::Intro && race->InTimedRace() && race->RaceTimeout() <= RaceTime() &&
        !Finished) {
        TimedOut = true;
        Stop("Restart");  // it would put the car back into the race
        ProcessFinishingCar(nullptr);
    }
}

float CarController::RaceTime() const {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    return race && race->RaceStartTime > 0 ? static_cast<float>(Clock::Time() - race->RaceStartTime) : 0;
}

}  // namespace torvex::game
