// A race through things that break: they take the place of the track's own props.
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
    if (!payload || !payload->TierEvent() || !Game::Exists())
        return SmashEventManager::GetAlreadyHitObstacles(seed);
    const SmashEventManager& events = *Game::SmashEventManager();
    const auto player = events.PlayerDataForEvent(events.SmashEventForTierEvent(payload->TierEvent()));
    if (!player) return {};

    std::vector<int32_t> numbers(player->lowValueObjectsHit.begin(), player->lowValueObjectsHit.end());
    numbers.insert(numbers.end(), player->highValueObjectsHit.begin(), player->highValueObjectsHit.end());
    std::ranges::sort(numbers);
    return numbers;
}

}  // namespace

DESCRIBE(SmashEventIntroPopupData, VantorPopupData) {}

bool RaceController::IsSmashRace() const {
    const Shared<RaceEventWinCondition> condition = RaceWinCondition();
    return condition && condition->Type == RaceEventWinConditionType::SmashPoints;
}

void RaceController::SetupSmashEvent() {
    if (!SmashObstacleSpawner) return;
    for (const Ref<PhysicalProp>& prop : PhysicalProps) prop->GetNode()->SetActive(false);
    for (const Ref<PropController>& prop : PropControllers) prop->GetNode()->SetActive(false);
    SmashObstacleSpawner->SpawnProps(RaceEvent->SmashSeed,
                                     ObstaclesHitBefore(g_payload, RaceEvent->SmashSeed));
    RaceWaitingForSmashIntro = true;
}

// A popup tells what each thing is worth, and clears the flag when it closes.
Routine RaceController::ExplainSmashing() {
    const auto data = Make<SmashEventIntroPopupData>();
    data->m_obstaclePoints = SmashObstacleSpawner->GetObstaclePointValues();
    const PopupNames popup = RaceEvent->TrackScene == SmashEventManager::kOldSmashEventScene
                                 ? PopupNames::SmashEventIntroPopup
                                 : PopupNames::SmashEventIntroPopupNew;
    if (!data->m_obstaclePoints.empty() && !IsPlayerAway() && CanShow(popup)) {
        EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{popup, data});
        co_await Until([this] { return !RaceWaitingForSmashIntro; });
    }
    RaceWaitingForSmashIntro = false;
}

void RaceController::KeepSmashResult() const {
    SmashEventManager::RegisterHitObstacles(SmashObstacleSpawner->GetSmashedObstacleIndexes(),
                                            SmashObstacleSpawner->AlreadySmashedObstacleIndexes(),
                                            RaceEvent->SmashSeed);
    if (const CarSmashPointsTracking* smashed = PlayerSmashTracking())
        SmashEventManager::SetEventBestScore(smashed->CurrentPoints);
}

void RaceController::ResetProps() const {
    for (const Ref<PhysicalProp>& prop : PhysicalProps)
        if (prop) prop->ResetPos();
    for (const Ref<PropController>& prop : PropControllers)
        if (prop) prop->ResetProp();
    if (SmashObstacleSpawner) SmashObstacleSpawner->ResetProps();
}

// ---------------------------------------------------------------- questions of the race display

const CarSmashPointsTracking* RaceController::PlayerSmashTracking() const {
    return PlayerCar && PlayerCar->SmashPointsTracking ? &*PlayerCar->SmashPointsTracking : nullptr;
}

int RaceController::GetPlayerSmashPoints() const {
    return PlayerSmashTracking() ? PlayerSmashTracking()->CurrentPoints : -1;
}

Vector3 RaceController::GetLastSmashPropPosition() const {
    return PlayerSmashTracking() ? PlayerSmashTracking()->LastHitPosition : Vector3(0);
}

Vector3 RaceController::GetLastSmashPropVelocity() const {
    return PlayerSmashTracking() ? PlayerSmashTracking()->LastHitVelocity : Vector3(0);
}

}  // namespace torvex::game
