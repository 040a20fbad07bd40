/*
 * Prepares a race in which obstacles are smashed for points, explains it to the player and keeps
 * what was hit. Setup hides the track's usual props, spawns obstacles from the event's seed and
 * raises a flag that makes the race routine pause for the explanation. At the finish the hit
 * obstacles are stored under the same seed, along with the score, and a later setup can leave from
 * there. A restart puts props and obstacles back without spawning them anew.
 */
#include "game/race/race_smash.h"

#include "game/cars/car_controller.h"
#include "game/live_events/smash_event_manager.h"
#include "game/popups/smash_event_intro_popup_data.h"
#include "game/race/race_controller.h"
#include "game/tracks/prop_controller.h"
#include "game/tracks/smash_obstacles.h"

namespace torvex::game {
namespace {

// In earlier races of the player's event, as the backend tells; else as the device remembers.
std::vector<int32_t> ObstaclesHitBefore(const Shared<RaceEventPayload>& payload, int32_t seed) {
    // The device's memory is used only when there is no tier event or no game to ask. An event
    // without player data counts as nothing hit, not as a reason to fall back.
    if (!payload || !payload->TierEvent() || !Game::Exists())
        return SmashEventManager::GetAlreadyHitObstacles(seed);
    const SmashEventManager& events = *Game::SmashEventManager();
    const auto player = events.PlayerDataForEvent(events.SmashEventForTierEvent(payload->TierEvent()));
    if (!player) return {};

    std::vector<int32_t> numbers(player->lowValueObjectsHit.begin(), player->lowValueObjectsHit.end());
    numbers.insert(numbers.end(), player->highValueObjectsHit.begin(), player->highValueObjectsHit.end());
    // Joining the two lists does not keep an order: low {2, 7} and high {5} become {2, 7, 5}, and
    // sorted {2, 5, 7}.
    std::ranges::sort(numbers);
    return numbers;
}

}  // namespace

DESCRIBE(SmashEventIntroPopupData, VantorPopupData) {}

// The throttle is taken over even without a spawner; the rest needs one. RaceEvent must be set by
// then, as it supplies the seed.
void SetupSmashEvent(RaceController& race) {
    if (const Ref<SmashEventManager> events = Game::Exists() ? Game::SmashEventManager() : nullptr)
        race.PlayerThrottle = events->SmashThrottleMultiplier;
    if (!race.SmashObstacleSpawner) return;
    // The ordinary props are switched off before the obstacles are spawned, so only the latter
    // stand on the track.
    for (const Ref<PhysicalProp>& prop : race.PhysicalProps) prop->GetNode()->SetActive(false);
    for (const Ref<PropController>& prop : race.PropControllers) prop->GetNode()->SetActive(false);
    const int32_t seed = race.RaceEvent->SmashSeed;
    race.SmashObstacleSpawner->SpawnProps(seed, ObstaclesHitBefore(RaceController::RaceEventPayload(), seed));
    race.RaceWaitingForSmashIntro = true;
}

// A popup tells what each thing is worth, and clears the flag when it closes.
Routine RaceController::ExplainSmashing() {
    const auto data = Make<SmashEventIntroPopupData>();
    data->m_obstaclePoints = SmashObstacleSpawner->GetObstaclePointValues();
    const PopupNames popup = RaceEvent->TrackScene == SmashEventManager::kOldSmashEventScene
                                 ? PopupNames::SmashEventIntroPopup
                                 : PopupNames::SmashEventIntroPopupNew;
    // Without values to show, or with the player away, no popup opens and nobody would clear the
    // flag, so the wait is skipped too.
    if (!data->m_obstaclePoints.empty() && !IsPlayerAway()) {
        EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{popup, data});
        co_await Until([this] { return !RaceWaitingForSmashIntro; });
    }
    RaceWaitingForSmashIntro = false;
}

// Needs a spawner, which RaceFinished tests before the call. New and earlier hits are passed
// separately, and the best score is touched only if the player's car tracks smash points.
void KeepSmashResult(const RaceController& race) {
    const RaceSmashObstacleSpawner& obstacles = *race.SmashObstacleSpawner;
    SmashEventManager::RegisterHitObstacles(obstacles.GetSmashedObstacleIndexes(),
                                            obstacles.AlreadySmashedObstacleIndexes(),
                                            race.RaceEvent->SmashSeed);
    if (const CarSmashPointsTracking* smashed = race.PlayerSmashTracking())
        SmashEventManager::SetEventBestScore(smashed->CurrentPoints);
}

// Called by Restart(). Props that no longer exist are skipped.
void ResetProps(const RaceController& race) {
    for (const Ref<PhysicalProp>& prop : race.PhysicalProps)
        if (prop) prop->ResetPos();
    for (const Ref<PropController>& prop : race.PropControllers)
        if (prop) prop->ResetProp();
    if (race.SmashObstacleSpawner) race.SmashObstacleSpawner->ResetProps();
}

bool RaceController::HasAllSmashStars() const {
    const Shared<game::RaceEventPayload>& payload = RaceEventPayload();
    const Shared<SmashEvent> event =
        payload && Game::Exists() ? Game::SmashEventManager()->SmashEventForTierEvent(payload->TierEvent())
                                  : nullptr;
    // Each point step is worth one star here: with three steps, three stars give true and two give
    // false.
    return SmashEventManager::GetNumStarsForSmashEvent(event, GetPlayerSmashPoints()) >=
           std::ssize(SmashEventManager::GetPointStepsForSmashEvent(event));
}

}  // namespace torvex::game
