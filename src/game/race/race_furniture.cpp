// What a track shows for this race: by day or night, at the start or the finish, with or without a line to follow.
#include "game/base/game.h"
#include "game/cars/car_controller.h"
#include "game/race/race_controller.h"
#include "game/test_races/test_race_controller.h"
#include "game/tracks/collision_layers.h"
#include "game/tracks/track_select.h"

namespace torvex::game {
namespace {

void ToggleFurniture(const std::vector<Ref<Node>>& furniture, bool isShown) {
    for (const Ref<Node>& node : furniture)
        if (node) node->SetActive(isShown);
}

}  // namespace

// The one that the track names, else the first around its finish line.
Ref<Collider> RaceController::FindFinishLineCollider(const TrackData& track) {
    const Ref<Node> around = track.FinishLine() ? track.FinishLine()->Parent() : track.GetNode();
    std::vector<Ref<Collider>> colliders{track.FinishLineCollider()};
    const auto isFinish = [](const Ref<Collider>& one) { return one && one->GetNode()->Tag() == "Finish"; };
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
void RaceController::CreateCloseFinishCollider() {
    const auto finish = dynamic_cast<const BoxCollider*>(FinishLineCollider.Get());
    if (!finish || !Spline) return;
    const Ref<Node> line = finish->GetNode();
    const Ref<Node> node = Node::Make("CloseFinish", line->Parent());
    node->SetTag("CloseFinish");
    node->SetLayer(line->Layer());
    const torvex::Spline& course = Spline->InWorld();
    const Vector3 ahead = course.At(std::max(course.Nearest(line->Position()), 0.0f)).tangent;
    node->SetWorldPose({line->Position() - ahead * kCloseFinishThreshold, line->Rotation()});
    const Ref<BoxCollider> box = node->Add<BoxCollider>();
    box->SetTrigger(true);
    box->Set(finish->Centre(), finish->Size());
    CloseFinishCollider = box;
}

// A theme of its own hides the furniture of plain races.
void RaceController::ShowFurniture() {
    const bool isSmash = IsSmashRace();
    const bool isSpecial = TestRaceController::TestRacePayload() ||
                           (g_payload && RaceEventTypeExtensions::IsLiveEvent(g_payload->RaceEventType()));
    const bool isSeasonal =
        HalloweenTrackDressing && isSpecial && Game::Exists() && Game::HalloweenAssetsEnabled();
    const bool isHidden = isSeasonal || (isSmash && !SmashFurnitureArray.empty());
    const bool isDay = RaceEvent->TrackScene.ends_with(TrackSelect::kDaySceneSuffix),
               isNight = RaceEvent->TrackScene.ends_with(TrackSelect::kNightSceneSuffix);
    ToggleFurniture(SmashFurnitureArray, isSmash);
    ToggleFurniture(DayFurnitureArray, isDay && !isHidden);
    ToggleFurniture(NightFurnitureArray, isNight && !isHidden);
    ToggleFurniture(RaceFurnitureArray, !isDay && !isNight && !isHidden);
    if (HalloweenTrackDressing) HalloweenTrackDressing->SetActive(isSeasonal);
    CarHeadlightsOn |= isNight || isSeasonal;
    ShowFinishFurniture(false);
}

// On a circuit both stand in the same place, so they change while the player is on the far side.
void RaceController::ShowFinishFurniture(bool isFinish) {
    if (StartLineFurnitureArray.empty() || FinishLineFurnitureArray.empty()) return;
    ToggleFurniture(StartLineFurnitureArray, !isFinish);
    ToggleFurniture(FinishLineFurnitureArray, isFinish);
}

void RaceController::ShowRacingLine(bool isVisible) {
    RacingLineVisible = isVisible;
    if (RacingLine)
        RacingLine->SetActive(isVisible);
    else if (!isVisible && RaceEvent)
        Debug::LogError("Racing Line is not hooked up in the track: {0}", RaceEvent->TrackPrefab);
}

}  // namespace torvex::game
