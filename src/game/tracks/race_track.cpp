/*
 * Fills the race's own record of its track from the track's data, and settles the two colliders at
 * the finish. SetTrack copies the plain settings first. On the way it looks up the finish collider
 * by its tag and puts it on the finish layer. From that collider and the spline it then builds a
 * second trigger a little earlier on the course, so those two must be set before the last step.
 */
#include "game/tracks/race_track.h"

#include "game/tracks/collision_layers.h"
#include "game/tracks/smash_obstacles.h"

namespace torvex::game {
namespace {

// The one that the track names, else the first around its finish line.
Ref<Collider> FindFinishLineCollider(const TrackData& track) {
    // Starting from the parent takes in colliders that stand beside the finish line node, not just
    // those below it. A finish line without a parent leaves nothing to search.
    const Ref<Node> around = track.FinishLine() ? track.FinishLine()->Parent() : track.GetNode();
    std::vector<Ref<Collider>> colliders{track.FinishLineCollider()};
    const auto isFinish = [](const Ref<Collider>& one) { return one && one->GetNode()->Tag() == "Finish"; };
    // The collider that the track names counts only if it carries the tag "Finish"; otherwise the
    // search result replaces it. With nothing to search, the unfit one stays in the list and fails
    // the test below, which ends in the error.
    if (!isFinish(colliders.front()) && around)
        colliders = around->FindAllInChildren<Collider>(Inactive::Too);
    const auto found = std::ranges::find_if(colliders, isFinish);
    if (found == colliders.end()) {
        Debug::LogError("No finish line collider found for {0}", track.GetNode()->Name());
        return nullptr;
    }
    (*found)->GetNode()->SetLayer(CollisionLayers::kFinishLine);
    return *found;
}

// The player's car meets it just before the line.
Ref<Collider> CreateCloseFinishCollider(const RaceTrack& track) {
    // Needs a box, since its centre and size are copied below. Another shape, or a track without a
    // spline, gets no close finish collider.
    const auto finish = dynamic_cast<const BoxCollider*>(track.FinishLineCollider.Get());
    if (!finish || !track.Spline) return nullptr;
    const Ref<Node> line = finish->GetNode();
    const Ref<Node> node = Node::Make("CloseFinish", line->Parent());
    node->SetTag("CloseFinish");
    // FindFinishLineCollider has already put the finish on its layer, so this one lands on the
    // same.
    node->SetLayer(line->Layer());
    const Spline& course = track.Spline->InWorld();
    const Vector3 ahead = course.At(std::max(course.Nearest(line->Position()), 0.0f)).tangent;
    // Steps back against the direction of the course: where it runs along +z and the line lies at
    // z = 500, the trigger stands at z = 490.
    node->SetWorldPose({line->Position() - ahead * RaceTrack::kCloseFinishThreshold, line->Rotation()});
    const Ref<BoxCollider> box = node->Add<BoxCollider>();
    box->SetTrigger(true);
    box->Set(finish->Centre(), finish->Size());
    return box;
}

}  // namespace

void RaceTrack::SetTrack(const TrackData& track) {
    Spline = track.Spline();
    RacingLine = track.RacingLine();
    FinishLine = track.FinishLine();
    FinishLineCollider = FindFinishLineCollider(track);
    MaxFinishingDistance = track.MaxFinishingDistance();
    RaceStartData = track.RaceStartData();
    TrackDriftZones = track.TrackDriftZones();
    TrackBrakingZones = track.TrackBrakingZones();
    TrackThrottleZones = track.TrackThrottleZones();
    TrackSpeedLimitZones = track.TrackSpeedLimitZones();
    TrackBoostVolumes = track.TrackBoostVolumes();
    SmashObstacleSpawner = track.TrackSmashObstacleSpawner();
    IgnoreWrongWayCarReset = track.IgnoreWrongWayCarReset();
    ResetCarOnSamePosition = track.ResetCarOnSamePosition();
    ApplyCarSpecificSpeedLimit = track.ApplyCarSpecificSpeedLimit();
    CarHeadlightsOn = track.CarHeadlightsOn();
    EnableFinishingSkidz = track.EnableFinishingSkidz();
    DefaultRaceEventName = track.DefaultRaceEventName();
    DefaultCarVariant = track.DefaultCarVariant();
    DefaultLapCount = track.DefaultLapCount();
    DefaultPlayerToAI = track.DefaultPlayerToAI();
    DefaultCarUpgrade = track.DefaultCarUpgrade();
    DefaultToSmashEvent = track.DefaultToSmashEvent();
    DefaultSmashSeed = track.DefaultSmashEventSeed();
    DefaultSmashTimeout = track.DefaultSmashEventTimeout();
    RaceFurnitureArray = track.RaceFurnitureArray();
    SmashFurnitureArray = track.SmashFurnitureArray();
    DayFurnitureArray = track.DayFurnitureArray();
    NightFurnitureArray = track.NightFurnitureArray();
    StartLineFurnitureArray = track.StartLineFurnitureArray();
    FinishLineFurnitureArray = track.FinishLineFurnitureArray();
    HalloweenTrackDressing = track.HalloweenTrackDressing();
    StartCam = track.m_startCam;
    FinishLineCam = track.m_finishLineCam;
    EstablishingShot = track.m_establishingShot;
    EstablishingShotBoss = track.m_establishingShotBoss;
    EstablishingShotFTUE = track.m_establishingShotFTUE;
    EstablishingShotSmash = track.m_establishingShotSmash;
    // Stays last, as it reads the Spline and FinishLineCollider set above.
    CloseFinishCollider = CreateCloseFinishCollider(*this);
}

}  // namespace torvex::game
