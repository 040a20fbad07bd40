// What the cars run into, as far as the race cares.
#include "core/events/game_event_codes.h"
#include "engine/uikit/screens/names.h"
#include "engine/uikit/screens/screen_base.h"
#include "game/base/game.h"
#include "game/base/race_analytics.h"
#include "game/cameras/race_cameras.h"
#include "game/cars/car_audio.h"
#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_ai.h"
#include "game/player/ftue_manager.h"
#include "game/race/race_controller.h"
#include "game/tracks/collision_layers.h"
#include "game/tracks/physical_prop.h"

namespace torvex::game {
namespace {

// Bit n of the mask stands for layer n, so another kind of wall needs only one more shifted term
// here and IsWall follows.
constexpr uint32_t WallLayerMask = 1u << CollisionLayers::kDefault | 1u << CollisionLayers::kWallCollision;

// Shifts the mask down by the layer number, which brings that layer's own bit to bit 0 for the
// test. The layer has to lie between 0 and 31, because a longer shift of a 32-bit value is
// undefined.
bool IsWall(const Node& node) { return (WallLayerMask >> node.Layer() & 1) != 0; }

// A cone that has just been sent flying is on another layer already.
bool IsProp(const Node& node) { return node.Layer() == CollisionLayers::kProp || node.Find<PhysicalProp>(); }

// Close: the rival is just ahead, or so near behind that his speed could still bring him past.
void FilmCloseFinish(const RaceController& race) {
    using eRaceState = CarController::eRaceState;
    constexpr float kMostAhead = 5, kMostBehind = 30;  // metres
    const Ref<CarController>& rival = race.RivalAICar;
    // A rival who has left the main route or is neither racing nor finishing can't be close,
    // whatever the distances say. The null tests come first because the later ones dereference
    // him.
    const bool isRivalNear = [&] {
        if (!rival || !rival->SplineTracker || !rival->FollowingMainRaceSpline()) return false;
        if (rival->RaceState != eRaceState::Racing && rival->RaceState != eRaceState::Finishing) return false;
        const float gap = race.PlayerCar->SplineTracker->CurrentLapSplineDistance() -
                          rival->SplineTracker->CurrentLapSplineDistance();
        // The gap is negative while the rival leads. A rival 4 metres ahead gives -4 and is near,
        // one exactly 5 metres ahead is not. Behind the player, a tenth of his speed in mph is
        // read as metres: 120 mph allows 12 metres unless the threshold is larger, and from 300
        // mph the limit stays at 30.
        return gap < 0
                   ? -gap < kMostAhead
                   : gap < std::clamp(rival->SpeedMPH / 10, RaceTrack::kCloseFinishThreshold, kMostBehind);
    }();
    if (isRivalNear) rival->InCloseFinish = true;
    if (isRivalNear && race.RaceCameras) race.RaceCameras->OnCloseFinish();
    PlaySound(isRivalNear ? SoundClipNames::CloseFinish : SoundClipNames::PreFinish);
}

// Scraping along the same thing isn't hitting it again.
bool IsNewCollision(Ref<Node>& lastObject, double& lastTime, const Ref<Node>& other, double secondsApart) {
    // Time runs from the last collision that counted, and an ignored one doesn't refresh it. With
    // a window of 2 seconds, touches of one wall at 0, 0.5 and 1.9 seconds count once, and a touch
    // at 2 seconds counts again. Another object counts at once and replaces the remembered one.
    if (other == lastObject && Clock::Time() - lastTime < secondsApart) return false;
    lastObject = other;
    lastTime = Clock::Time();
    return true;
}

void CountCollision(RaceController& race, const Ref<Node>& other) {
    constexpr double kAnalyticsCollisionDelay = 2;  // seconds
    // The memory is updated before the kind of object is looked at. A prop or the road touched
    // between two hits on one wall therefore makes the second hit new, even within the 2 seconds.
    if (!IsNewCollision(race.Recorder.LastAnalyticsCollisionObject, race.Recorder.LastAnalyticsCollisionTime,
                        other, kAnalyticsCollisionDelay))
        return;
    // The collider may sit on a part below the car's own node, so the search goes up through the
    // parents.
    const bool isCar = static_cast<bool>(other->FindInParents<CarController>());
    if (!race.WillBroadcastAnalytics || !(isCar || IsWall(*other))) return;
    // A car is tested for first, so one whose node is also on a wall layer counts as an opponent.
    // The counter and the list of pending events have to choose by the same test to stay in step.
    ++(isCar ? race.NumOpponentCollisions : race.NumWallCollisions);
    (isCar ? Analytics::Race::PendingOpponentCollisionEvents : Analytics::Race::PendingWallCollisionEvents)
        .push_back({race.ElapsedTime(), race.PlayerCar->GetNode()->Position()});
}

// The road below is no obstacle.
void HearCollision(RaceController& race, const CarController& car, const Ref<Node>& other, float loudness) {
    constexpr double kAudioCollisionDelay = 1;  // seconds
    // Unlike in CountCollision, the filter comes before the memory, so road touched between two
    // scrapes doesn't make the same wall sound again.
    if (!IsWall(*other) && !IsProp(*other) && !other->FindInParents<CarController>()) return;
    // The collision is remembered even when the car has no audio, since IsNewCollision is
    // evaluated first.
    if (IsNewCollision(race.Recorder.LastAudioCollisionObject, race.Recorder.LastAudioCollisionTime, other,
                       kAudioCollisionDelay) &&
        car.Audio)
        car.Audio->PlayCollisionSound(other, loudness);
}

// A touch is quieter than a crash: what counts is how fast they came together.
float LoudnessOf(const Contact& collision) {
    constexpr float kTouch = 1, kCrash = 9;  // metres per second
    // Without a contact point there is no normal to measure along, so the hit gets full loudness.
    if (collision.points.empty()) return 1;
    // Only the speed along the normal counts: a fast car sliding along a wall is still quiet. The
    // sign depends on which way the normal points, hence the absolute value.
    const float speed = std::abs(glm::dot(collision.relativeVelocity, collision.points.front().normal));
    return Lerp(0.35f, 1, Fraction(speed, kTouch, kCrash));
}

}  // namespace

void RaceController::OnPlayerCarEntersTrigger(const Ref<CarController>& playerCar,
                                              const Ref<Collider>& collider) {
    const std::string& tag = collider->GetNode()->Tag();
    if (tag == "CloseFinish") {
        // With three laps the finish is filmed once CurrentLap is 2 or more; the trigger is
        // ignored on earlier passes.
        if (playerCar->CurrentLap >= TotalLapCount() - 1) FilmCloseFinish(*this);
    } else if (tag == "FTUETrigger") {
        // Without a Game every step passes for done, so no lesson is shown and the manager isn't
        // asked for.
        const auto isDone = [](FTUEStep step) {
            return !Game::Exists() || Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, step);
        };
        const auto teach = [](GameUIEventCode lesson, FTUEStep step) {
            EventRouter::Route(lesson);
            // With nobody at the wheel there is no one to work through the overlay, so the step is
            // completed here.
            if (IsPlayerAway())
                Game::FTUEManager()->CompleteFTUEStep(FTUEStory::MainFTUE, step, nullptr, true);
        };
        if (!isDone(FTUEStep::FixerIntroduction))
            teach(GameUIEventCode::FTUE_ShowBoostOverlay, FTUEStep::BoostTutorial);
        else if (!isDone(FTUEStep::DriftingTutorial))
            teach(GameUIEventCode::FTUE_ShowDriftOverlay, FTUEStep::DriftingTutorial);
    } else {
        // Opponents driven by anything other than CarInputsAI give a null driver and are passed
        // over.
        for (const Ref<CarController>& car : OpponentCars)
            if (const Ref<CarInputsAI> driver = car->Inputs.As<CarInputsAI>())
                driver->OnPlayerCarEntersTrigger(collider);
        constexpr float kLight = 0.5f;  // what flies off is no crash
        // Shares its memory with real collisions, so a prop that is both triggered and hit within
        // a second is heard once.
        if (IsProp(*collider->GetNode())) HearCollision(*this, *playerCar, collider->GetNode(), kLight);
    }
}

void RaceController::OnCarEntersCollision(const Ref<CarController>& car, const Contact& collision) {
    if (RaceCameras) RaceCameras->OnCarCollisionEnter(car, collision);
    if (!collision.other) return;
    const Ref<Node> other = collision.other->GetNode();
    // A computer driver in the player's place neither counts collisions nor makes their sounds.
    // The wall callback below is for every car.
    if (car == PlayerCar && car->PlayerType == ePlayerType::Local) {
        CountCollision(*this, other);
        HearCollision(*this, *car, other, LoudnessOf(collision));
    }
    // Impulse divided by the length of a physics step is the mean force in newtons, and the 1000
    // turns it into kilonewtons. With a step of 0.02 seconds, 600 newton seconds would give 30.
    if (IsWall(*other)) OnCarCollidedWithWall(car, Length(collision.impulse) / Clock::kFixedStep / 1000);
}

void RaceController::OnCarFinishedRace(const Ref<CarController>& car) {
    const bool isComputers = car->PlayerType == ePlayerType::AI;
    // This loop only logs ties and changes no order. It runs before the new record is added, so
    // the car isn't compared with itself.
    for (const FinishingRecord& other : FinishingRecords)
        if (other.Time == car->FinishTime)
            Debug::LogWarning(
                "Resolving the positions of {0} ({1}) and {2} ({3}) using the finish penetration distance.",
                car->GetNode()->Name(), car->FinishPenetration, other.CarController->GetNode()->Name(),
                other.CarController->FinishPenetration);
    FinishingRecords.push_back(
        {car->FinishTime, car->CarData->Guid, isComputers ? car->CarVariant() : "", car});
    if (isComputers) EventRouter::Route(GameEventCode::Opponent_FinishedRace);
    if (car == PlayerCar) RaceEndTime = Clock::Time();
}

void RaceController::OnPlayerCarReset() {
    if (RaceCameras) RaceCameras->OnPlayerCarReset();
}

}  // namespace torvex::game
