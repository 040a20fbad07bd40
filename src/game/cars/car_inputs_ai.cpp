/*
 * Drives a computer car along its own racing lines or, without them, along the course's main
 * spline. Init chooses parameters, lines and a boost volume; Reset brings back the state of the
 * start. Each fixed step waits for activation, updates the brakes' view of other cars, then either
 * steers away from a car at its side or follows the line, and both send their command to the car's
 * wheels. Contacts and boost volumes leave flags and times behind, on which the fixed step and
 * OnUpdate act later.
 */
#include "game/cars/car_inputs_ai.h"

#include "game/base/game.h"
#include "game/cars/car_controller.h"
#include "game/cars/car_racing_spline_generator.h"
#include "game/cars/current_race.h"
#include "game/tracks/collision_layers.h"

namespace torvex::game {
namespace {

using eRaceState = CarController::eRaceState;
using eDriftingState = CarController::eDriftingState;

constexpr float kStep = Clock::kFixedStep;
constexpr float kBoostWindowDuration = 1;                    // seconds
constexpr float kSteerIntoDriftAngleAlignmentTolerance = 5;  // degrees

bool IsDrifting(const CarController& car) { return car.DriftingState == eDriftingState::Drifting; }
bool IsOnItsWheels(const CarController& car) { return car.NumWheelsOnGround == CarWheel::Count; }

// From one heading to another, positive to the right.
float TurnTo(float heading, float from) { return std::remainder(heading - from, 360.0f); }

// The set of that name; without one, or when it is missing, the usual one for the player's class of cars.
Shared<AICarParams> ChooseParams(const std::string& name, CarClass playerClass) {
    if (!Game::Exists()) {
        Debug::LogWarning(Topic::Cars, "Game does not exist, so falling back to default AICarParams.");
        return Resources::Load<AICarParams>("AICarParams");
    }
    // Empty entries are passed over, and the first set with the name wins.
    for (const Asset<AICarParams>& params : Game::AllAICarParams())
        if (params && params->Name() == name) return params.Get();
    const Shared<AICarParams>& usual =
        playerClass == CarClass::TracksAndLaps ? Game::DefaultTLAICarParams() : Game::DefaultAICarParams();
    // An empty name is an ordinary request for the usual set, so only a name that wasn't found is
    // reported. The usual set may itself be missing, which Init makes up for.
    if (usual && !name.empty())
        Debug::LogWarning(Topic::Cars, "No computer driver is called {0}; {1} drives instead.", name,
                          usual->Name());
    return usual;
}

}  // namespace

DESCRIBE(CarInputsAI, CarInputs) {}

// ---------------------------------------------------------------- creation

void CarInputsAI::Init(const Setup& setup) {
    // The player's car and its data must exist, as its class chooses the parameters below.
    PlayerCar = setup.PlayerCar;
    MaxThrottle = setup.MaxThrottle;
    ActivateCollider = setup.ActivateCollider;
    ActivateAtPlayerDistanceOnSpline = setup.ActivateAtPlayerDistanceOnSpline;
    CarParams = ChooseParams(setup.ParamsName, PlayerCar->CarData->CarClass);
    // From here on CarParams isn't null; the callbacks that test it may run before Init.
    if (!CarParams) CarParams = Make<AICarParams>();
    const AICarParams& params = *CarParams;

    Random& random = Random::Game();
    // The game's generator is borrowed: its state is saved here and restored below, so the draws
    // for this driver don't shift those of the rest of the game.
    const uint64_t before = random.Save();
    const Ref<CurrentRace>& race = CurrentRace::Get();
    if (race) {
        // The same event and car index give the same seed, and another index gives another: seed 5
        // with index 3 gives 6, with index 2 it gives 7. Adding or reordering draws below changes
        // how a known opponent drives.
        const int32_t seed = race->RaceEvent ? race->RaceEvent->OpponentSeed : 0;
        random.Seed(static_cast<uint32_t>(seed ^ setup.CarIndex));
    }

    // A ghost keeps m_braking empty, and the other methods take that as the sign that it avoids
    // nobody.
    if (!Controller->IsReplayingGhost()) LearnToAvoidOthers();

    if (RacingLineSteeringEnabled)
        m_racing_splines = CarRacingSplineGenerator::GenerateRacingSplines(
            setup.CarIndex, setup.MainSplines, GetNode()->Position(),
            params.CarRacingLineDriftPerSegmentPercentMin, params.CarRacingLineDriftPerSegmentPercentMax,
            setup.ForceFastestRacingLine || params.UseFastestRacingLine);
    // Without lines no tracker is made, and Steer then uses the car's own tracker.
    if (RacingLineSteeringEnabled && m_racing_splines.empty())
        Debug::LogError({Topic::Cars, this},
                        "No racing spline(s) generated for AI car {0}, so falling back to following the main "
                        "spline.",
                        setup.CarIndex);
    SteeringPIDController.Setup(params.CarSteeringPIDControllerKp, params.CarSteeringPIDControllerKi,
                                params.CarSteeringPIDControllerKd);
    if (race && !race->TrackBoostVolumes.empty()) {
        const auto& volumes = race->TrackBoostVolumes;
        // The forced first volume takes no draw. The chosen one stays for the driver's life, as
        // Reset doesn't choose again.
        const int chosen = setup.ForceFirstBoostVolume ? 0 : random.Index(static_cast<int>(volumes.size()));
        m_boostVolume = volumes[static_cast<size_t>(chosen)];
    }
    random.Restore(before);
    // Must follow the making of the lines, because it puts the tracker on the first of them.
    Reset();
}

// A ghost goes through other cars, so it has no use for this.
void CarInputsAI::LearnToAvoidOthers() {
    const AICarParams& params = *CarParams;
    Random& random = Random::Game();
    using Mode = CarInputsAIBraking::DetectionMode;
    // The order has two uses: m_braking is read by fixed indexes elsewhere, and Brake takes the
    // first entry that brakes.
    m_braking = {{params.AIvPlayerBrakingParams, Mode::PlayerHeadOnCollison},
                 {params.AIvAIBrakingParams, Mode::AIHeadOnCollison},
                 {params.AIvPlayerPredictiveCollisionBrakingParams, Mode::PlayerPredictiveCollision},
                 {params.AIvPlayerSideOnCollisionBrakingParams2, Mode::PlayerSideOnCollision}};
    if (params.AIvPlayerPredictiveCollisionBrakingParams.CarAvoidanceBrakingEnabled &&
        !CurrentRace::IsGhostTest())
        MakeCollisionDetector();
    // Delay and duration are drawn once for each driver, so opponents differ but one of them
    // reacts alike at each knock.
    CarAvoidanceSideOnCollisionSteerAwayDelay =
        random.Range(params.CarAvoidanceSideOnCollisionSteerAwayDelayMin,
                     params.CarAvoidanceSideOnCollisionSteerAwayDelayMax);
    CarAvoidanceSideOnCollisionSteerAwayDuration =
        random.Range(params.CarAvoidanceSideOnCollisionSteerAwayDurationMin,
                     params.CarAvoidanceSideOnCollisionSteerAwayDurationMax);
}

// Meets only the one across the player's rear.
void CarInputsAI::MakeCollisionDetector() {
    const Asset<MeshFile>& body = Controller->Physics->BodyCollider->Mesh();
    // Without a body mesh there is no detector, so its users test for null.
    if (!body) return;
    const auto [low, high] = body->data.Bounds();
    CollisionDetector = Node::Make("PlayerCollisionDetector", GetNode());
    CollisionDetector->SetLayer(CollisionLayers::kAICollisionDetection);
    const Ref<BoxCollider> box = CollisionDetector->Add<BoxCollider>();
    box->SetTrigger(true);
    // The box has the size of the whole body and is centred on its node, which OnUpdate moves
    // along the car's velocity.
    box->Set(Vector3(0), high - low);
}

void CarInputsAI::OnDestroy() {
    CarInputs::OnDestroy();
    // The lines were made for this driver in Init, so their nodes go with it; those already gone
    // are skipped.
    for (const Ref<SplinePath>& line : m_racing_splines)
        if (line) Destroy(line->GetNode());
    m_racing_splines.clear();
}

// The driver has to be activated anew after this. Parameters, lines, drawn delays and the chosen
// boost volume are kept.
void CarInputsAI::Reset() {
    IsDriving = false;
    SteeringPIDController.Reset();
    IsPerformingSideOnCollisionSteeringAvoidance = SideOnCollisionFromRight = false;
    SideOnCollisionSteeringAvoidanceStartTime = 0;
    m_current_racing_spline_index = 0;
    m_racing_spline_tracker.reset();
    if (!m_racing_splines.empty()) m_racing_spline_tracker.emplace(Controller, m_racing_splines.front());
    m_boostWindowIsOpen = m_useNextAvailableBoostVolume = false;
    m_boostWindowStartTime = 0;
    for (CarInputsAIBraking& braking : m_braking) braking.Reset();
    CollisionStayTimer = 0;
    if (CollisionDetector) CollisionDetector->SetLocalPose({});
    m_has_entered_drift_zone = m_has_steered_into_drift = false;
}

// Stays on the present line, unlike Reset, which returns to the first.
void CarInputsAI::RestartCarOnTrack() {
    if (m_racing_spline_tracker) m_racing_spline_tracker->Reset(false);
}

void CarInputsAI::UpdateCurrentSplineSegment() {
    if (!m_racing_spline_tracker) return;
    const bool isAtEnd = m_racing_spline_tracker->TotalFragment() >= 1;
    // With three lines the index goes from 0 to 2; at the end of the last, 2 + 1 < 3 fails and
    // that line is simply followed on.
    if (isAtEnd && m_current_racing_spline_index + 1 < m_racing_splines.size())
        m_racing_spline_tracker.emplace(Controller, m_racing_splines[++m_current_racing_spline_index]);
    else
        m_racing_spline_tracker->UpdateSpline();
}

// ---------------------------------------------------------------- a step

void CarInputsAI::OnFixedUpdate() {
    if (!Controller || !CarParams || Controller->RaceState == eRaceState::Intro) return;
    // Asked again in each step until it succeeds; afterwards only Reset makes the driver wait.
    if (!IsDriving) Activate();
    if (!IsDriving) return;

    for (CarInputsAIBraking& braking : m_braking) braking.UpdateBraking(*Controller, *PlayerCar);
    if (Controller->RaceState == eRaceState::Racing) {
        const bool isOnItsWheels = IsOnItsWheels(*Controller);
        if (isOnItsWheels) {
            // The brake is set before any steering command, so the command of this step already
            // meets the new value.
            Brake();
            // It has sent its own command, and a second one from Steer would replace or double it.
            if (SteerAway()) return;
        }
        // With a wheel off the ground, or without a tracker, no command is sent, so the progress
        // on the course is followed here instead.
        if (!isOnItsWheels || !Steer()) Controller->UpdateCurrentSplineSegment();
    } else if (Controller->RaceState != eRaceState::RestartingPosition) {
        // Before the start and after the finish an avoidance is dropped and the wheels are held
        // straight. While the car is being put back on the road nothing is commanded.
        IsPerformingSideOnCollisionSteeringAvoidance = false;
        Controller->AiBrakePercent = 0;
        Steer();
    }
}

void CarInputsAI::Activate() {
    // A player without a tracker counts as 0 metres along, so a driver with a distance of 0 starts
    // at once.
    const std::optional<CarSplineTracker>& player = PlayerCar->SplineTracker;
    const float distance = player ? player->CurrentSplineDistance() : 0;
    // With a collider given, the distance plays no part and only the player's entering it starts
    // the driver.
    IsDriving = !ActivateCollider && distance >= ActivateAtPlayerDistanceOnSpline;
}

void CarInputsAI::OnPlayerCarEntersTrigger(const Ref<Collider>& collider) {
    // The first test matters: without a collider of its own, a null one would compare equal and
    // start the driver.
    if (ActivateCollider && collider == ActivateCollider) IsDriving = true;
}

void CarInputsAI::Brake() {
    // Cleared in each step so that a brake doesn't outlast its cause; a drifting car stays
    // unbraked.
    Controller->AiBrakePercent = 0;
    if (IsDrifting(*Controller)) return;
    // The first braking entry alone decides; the percentages aren't added up.
    const auto braking = std::find_if(m_braking.begin(), m_braking.end(),
                                      [](const CarInputsAIBraking& one) { return one.IsBraking(); });
    if (braking != m_braking.end()) Controller->AiBrakePercent = braking->CurrentBrakePercent();
}

// ---------------------------------------------------------------- steering

bool CarInputsAI::Steer() {
    const std::optional<CarSplineTracker>& tracker =
        m_racing_spline_tracker ? m_racing_spline_tracker : Controller->SplineTracker;
    if (!tracker) return false;
    const bool isRacing = Controller->RaceState == eRaceState::Racing;
    // Outside the race the steering is 0, yet the command still goes out and counts as steering.
    Command(isRacing ? std::clamp(CalculateSteering(*tracker), -1.0f, 1.0f) : 0);
    return true;
}

// The throttle stays at its limit; slowing down goes through AiBrakePercent.
void CarInputsAI::Command(float steering) const { Controller->UpdateWheelForces(steering, MaxThrottle, 0); }

// With 10 metres at 50 mph and 30 at 150, a car at 100 mph looks 20 metres ahead. Used only while
// the PID controller is off.
float CarInputsAI::CalculateLookahead() const {
    const AICarParams& params = *CarParams;
    return Lerp(params.SplineOffsetLookaheadMinDistance, params.SplineOffsetLookaheadMaxDistance,
                Fraction(Controller->SpeedMPH, params.SplineOffsetLookaheadMinMPH,
                         params.SplineOffsetLookaheadMaxMPH));
}

float CarInputsAI::CalculateSteering(const CarSplineTracker& tracker) {
    if (!SteeringPIDControllerEnabled) return tracker.GetSplineSteerAngle(CalculateLookahead());
    const bool isDrifting = IsDrifting(*Controller);
    // A drift zone's own steering goes first; when it gives none, the controller below takes over
    // in the same step.
    if (isDrifting && CarParams->AlternativeDriftZoneSteering)
        if (const auto steering = SteerIntoDriftZone(tracker)) return *steering;

    const float lookAhead = isDrifting ? CarParams->CarSteeringDriftingPIDLookaheadDistance
                                       : CarParams->CarSteeringDefaultPIDLookaheadDistance;
    // The controller works over time, so it must get the length of the fixed step in which this
    // runs.
    const float output = SteeringPIDController.Update(tracker.GetCarRelativeSplineAngle(lookAhead), kStep);
    // Steering by the controller means that no zone is being steered, so the next one starts
    // afresh.
    m_has_entered_drift_zone = m_has_steered_into_drift = false;
    // From degrees to a share of the full lock: 12 of 30 becomes 0.4. Steer limits it to -1 and 1.
    return output / Controller->CurrentSteeringSettings().MaxSteerAngle;
}

// Fully to the inside of the bend until the car looks along its end, then straight on. None once it is time to pull
// out again.
std::optional<float> CarInputsAI::SteerIntoDriftZone(const CarSplineTracker& tracker) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    const int index = Controller->DriftTriggeredZoneIndex;
    // A negative index stands for no zone and must not reach the list.
    if (!race || !race->TrackDriftZones || index < 0) return std::nullopt;
    const TrackDriftZones::ZoneData& zone = race->TrackDriftZones->Zones()[static_cast<size_t>(index)];
    // For a zone from 0.40 to 0.50 with steering out at 0.8, this happens from 0.48 on.
    if (tracker.TotalFragment() >= Lerp(zone.m_startTF, zone.m_endTF, zone.m_steerOutNormalisedTF))
        return std::nullopt;

    float steering = 0;
    if (!m_has_steered_into_drift) {
        const Spline& line = tracker.Spline()->InWorld();
        const Spline::Frame start = line.At(zone.m_startTF), end = line.At(zone.m_endTF);
        // The difference is taken the short way round: from heading 350 to 10 it is 20 to the
        // right, not 340 to the left.
        const float missing = TurnTo(Heading(end.tangent), Heading(GetNode()->Forward()));
        // Once aligned within 5 degrees the flag stays, so the car runs straight on and doesn't
        // swing back and forth about the limit.
        m_has_steered_into_drift = std::abs(missing) <= kSteerIntoDriftAngleAlignmentTolerance;
        // The side comes from the zone's whole course: if the line from its start to its end lies
        // right of the tangent at the start, the car steers fully right.
        if (!m_has_steered_into_drift)
            steering =
                TurnTo(Heading(end.position - start.position), Heading(start.tangent)) > 0 ? 1.0f : -1.0f;
    }
    // Done in the first step of a zone, so errors gathered before the drift don't pull the wheel
    // when the controller takes over at its end.
    if (!std::exchange(m_has_entered_drift_zone, true)) SteeringPIDController.Reset();
    return steering;
}

// ---------------------------------------------------------------- knocks from the side

void CarInputsAI::OnContactBegin(const Contact& contact) {
    if (const Ref<CarController> other = contact.other->FindInParents<CarController>())
        TestSideOnCollision(*other, true);
}

void CarInputsAI::OnContactStay(const Contact& contact) {
    if (!CarParams) return;
    const Ref<CarController> other = contact.other->FindInParents<CarController>();
    if (!other) return;
    CollisionStayTimer += kStep;
    const bool isPlayer = other->PlayerType == CarController::ePlayerType::Local;
    // After a long touch the angle isn't tested, so leaning on a car in any direction counts.
    // Between two computer cars this needs its own setting.
    if (CollisionStayTimer >= CarParams->CarAvoidanceSideOnCollisionStayTimer &&
        (isPlayer || CarParams->CarAvoidanceSideOnCollisionStayAIvsAIEnabled))
        TestSideOnCollision(*other, false);
}

void CarInputsAI::OnContactEnd(const Contact& contact) {
    if (contact.other->FindInParents<CarController>()) CollisionStayTimer = 0;
}

void CarInputsAI::TestSideOnCollision(const CarController& other, bool testsAngle) {
    // An empty m_braking is tested first, as before Init there are no parameters to read. A
    // running avoidance isn't started over by further knocks.
    if (m_braking.empty() || !CarParams->CarAvoidanceSideOnCollisionEnabled || CurrentRace::IsGhostTest() ||
        IsPerformingSideOnCollisionSteeringAvoidance)
        return;
    const bool isPlayer = other.PlayerType == CarController::ePlayerType::Local;
    if (!isPlayer && !CarParams->CarAvoidanceSideOnCollisionWithAIEnabled) return;
    if (!IsOnItsWheels(*Controller) || Controller->RaceState != eRaceState::Racing) return;

    const Vector3 to = other.GetNode()->Position() - GetNode()->Position();
    // 0 is straight ahead, 90 to the right, -90 to the left. A car 2 metres to the right and 1
    // ahead is at about 63 degrees.
    const float angle = Degrees(std::atan2(Dot(to, GetNode()->Right()), Dot(to, GetNode()->Forward())));
    if (testsAngle && (std::abs(angle) < CarParams->CarAvoidanceSideOnCollisionZoneBeginDegrees ||
                       std::abs(angle) > CarParams->CarAvoidanceSideOnCollisionZoneEndDegrees))
        return;
    // Nothing is steered here: SteerAway picks this up in a later fixed step, when the delay has
    // passed.
    IsPerformingSideOnCollisionSteeringAvoidance = true;
    SideOnCollisionSteeringAvoidanceStartTime = Clock::Time();
    SideOnCollisionFromRight = angle >= 0;
}

// True when it steered in this step.
bool CarInputsAI::SteerAway() {
    const bool isDrifting = IsDrifting(*Controller);
    // The avoidance isn't cancelled by a drift, but its time runs on meanwhile.
    if (isDrifting && !CarParams->CarAvoidanceSideOnCollisionSteerAwayDriftingEnabled) return false;
    if (!IsPerformingSideOnCollisionSteeringAvoidance) return false;
    // Counted from the end of the delay: a knock at 10.0 seconds with delay 0.2 and duration 0.5
    // is answered from 10.2 to 10.7. Before that the normal steering goes on.
    const double since =
        Clock::Time() - SideOnCollisionSteeringAvoidanceStartTime - CarAvoidanceSideOnCollisionSteerAwayDelay;
    if (since < 0) return false;
    if (since > CarAvoidanceSideOnCollisionSteerAwayDuration) {
        IsPerformingSideOnCollisionSteeringAvoidance = false;
        return false;
    }
    const float angle = isDrifting ? CarParams->CarAvoidanceSideOnCollisionSteerAwayAngleDegreesDrifting
                                   : CarParams->CarAvoidanceSideOnCollisionSteerAwayAngleDegreesStraights;
    // An angle of 6 with a lock of 30 gives 0.2. A car on the right turns it into -0.2, to the
    // left.
    const float steering = angle / Controller->CurrentSteeringSettings().MaxSteerAngle;
    Command(SideOnCollisionFromRight ? -steering : steering);
    // The drift steering was interrupted, so it has to find its alignment again.
    m_has_entered_drift_zone = m_has_steered_into_drift = false;
    return true;
}

// ---------------------------------------------------------------- boost, and what the detector finds

void CarInputsAI::OnTriggerEnter(Ref<Collider> other) {
    const Ref<Node>& node = other->GetNode();
    // The player's rear inside the detector concerns braking only, and a ghost passes over this
    // with its empty list.
    if (node->Tag() == c_ai_collision_tag && !m_braking.empty())
        return m_braking[PlayerPredictiveCollisionAvoidanceBraking].PlayerEnteredCollisionDetectionTrigger();
    // No window opens during a boost or when the allowed number is used up.
    if (node->Tag() != RaceBoostVolume::kTag || Controller->Boosting ||
        Controller->CompletedBoostCount >= Controller->TotalBoostsAllowed())
        return;
    // Usually only the volume drawn in Init counts; after a missed window any volume will do.
    if (!m_useNextAvailableBoostVolume && !(m_boostVolume && m_boostVolume->GetNode() == node)) return;
    m_boostWindowIsOpen = true;
    m_boostWindowStartTime = Clock::Time();
}

void CarInputsAI::OnTriggerExit(Ref<Collider> other) {
    // The collider may already be gone when the exit is reported, so it is tested before its node
    // is asked.
    if (!m_braking.empty() && other && other->GetNode()->Tag() == c_ai_collision_tag)
        m_braking[PlayerPredictiveCollisionAvoidanceBraking].PlayerLeftCollisionDetectionTrigger();
}

void CarInputsAI::OnUpdate() {
    if (!CarParams || Controller->RaceState == eRaceState::Intro) return;
    if (m_boostWindowIsOpen) {
        // Half a step of tolerance keeps rounding in the clock from moving the end of the window
        // by a whole step.
        constexpr double kRounding = kStep / 2;
        const bool isLate = Clock::Time() - m_boostWindowStartTime >= kBoostWindowDuration - kRounding;
        // A driver without braking entries, such as a ghost, is never blocked.
        const bool isBlocked =
            !m_braking.empty() && (m_braking[PlayerAvoidanceBraking].CarInAvoidanceZone() ||
                                   m_braking[AIAvoidanceBraking].CarInAvoidanceZone());
        // The boost waits while a car is in the way. A window opened at 20.0 seconds and clear at
        // 20.4 boosts then; at about 21.0 it is given up even if the way has just become clear.
        if (isLate || !isBlocked) {
            m_boostWindowIsOpen = false;
            // A missed window allows the next volume, and a boost that was begun takes this
            // permission back.
            m_useNextAvailableBoostVolume = isLate;
            if (!isLate) Controller->OnBoostClick();
        }
    }
    if (CollisionDetector) {
        const float ahead = CarParams->AIvPlayerPredictiveCollisionBrakingParams
                                .CarAvoidanceBrakingPredictiveCollisionLookaheadTime;
        // The detector hangs on the car's node, so the velocity has to be turned from the world's
        // axes into the car's.
        const Vector3 velocity = glm::inverse(GetNode()->Rotation()) * Controller->Rigidbody->Velocity();
        // At 30 m/s and 0.5 seconds the box sits 15 metres along the car's path, so it meets the
        // player's rear before the car does.
        CollisionDetector->SetLocalPosition(velocity * ahead);
    }
}

}  // namespace torvex::game
