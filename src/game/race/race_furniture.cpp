/*
 * Switches groups of track nodes on and off to suit the race. ShowFurniture weighs the kind of
 * race, the suffix of the scene's name and the seasonal dressing, then puts the start line in
 * place; the finish and the racing line have calls of their own. It reads race.RaceEvent
 * unchecked, so the event must be set before the call.
 */
#include "game/race/race_furniture.h"

#include "game/base/game.h"
#include "game/race/race_controller.h"
#include "game/tracks/track_scene_names.h"

namespace torvex::game {
namespace {

void ToggleFurniture(const std::vector<Ref<Node>>& furniture, bool isShown) {
    for (const Ref<Node>& node : furniture)
        if (node) node->SetActive(isShown);
}

}  // namespace

// A theme of its own hides the furniture of plain races.
void ShowFurniture(RaceController& race) {
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const bool isSmash = race.IsSmashRace();
    const bool isSpecial = race.Test.TakesSeasonalTrack ||
                           (payload && RaceEventTypeExtensions::IsLiveEvent(payload->RaceEventType()));
    const bool isSeasonal =
        race.HalloweenTrackDressing && isSpecial && Game::Exists() && Game::HalloweenAssetsEnabled();
    // A smash race on a track without smash furniture keeps the day, night or plain set.
    const bool isHidden = isSeasonal || (isSmash && !race.SmashFurnitureArray.empty());
    const bool isDay = race.RaceEvent->TrackScene.ends_with(TrackSceneNames::kDaySceneSuffix),
               isNight = race.RaceEvent->TrackScene.ends_with(TrackSceneNames::kNightSceneSuffix);
    ToggleFurniture(race.SmashFurnitureArray, isSmash);
    ToggleFurniture(race.DayFurnitureArray, isDay && !isHidden);
    ToggleFurniture(race.NightFurnitureArray, isNight && !isHidden);
    ToggleFurniture(race.RaceFurnitureArray, !isDay && !isNight && !isHidden);
    if (race.HalloweenTrackDressing) race.HalloweenTrackDressing->SetActive(isSeasonal);
    // Or-ed in, so headlights that were already on stay on by day.
    race.CarHeadlightsOn |= isNight || isSeasonal;
    ShowFinishFurniture(race, false);
}

void ShowFinishFurniture(const RaceController& race, bool isFinish) {
    // Both sets are needed for a swap; with one of them missing, the line stays as the track has
    // it.
    if (race.StartLineFurnitureArray.empty() || race.FinishLineFurnitureArray.empty()) return;
    ToggleFurniture(race.StartLineFurnitureArray, !isFinish);
    ToggleFurniture(race.FinishLineFurnitureArray, isFinish);
}

void ShowRacingLine(RaceController& race, bool isVisible) {
    race.RacingLineVisible = isVisible;
    if (race.RacingLine)
        race.RacingLine->SetActive(isVisible);
    else if (!isVisible && race.RaceEvent)
        Debug::LogError("Racing Line is not hooked up in the track: {0}", race.RaceEvent->TrackPrefab);
}

}  // namespace torvex::game
