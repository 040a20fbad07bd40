#include "game/events/pvg_event_manager.h"

#include "game/data/wire/event_responses.h"
#include "game/player/user_car_manager.h"
#include "game/race/race_controller.h"

namespace torvex::game {

DESCRIBE(PVGEventManager, LiveEventManager) {}

void PVGEventManager::Subscribe() {
    Follow<PvGEvent, PvGEventPlayerData>(GameEventCode::Network_ReceivedPVGEvents,
                                         GameEventCode::Network_ReceivedPVGEventsPlayerData);
    SubscribeTo(GameEventCode::Network_ReceivedPVGConfig, [this](const Value& payload) {
        m_config = payload.If<Shared<game::PvGConfig>>().value_or(nullptr);
    });
}

template <class Response>
void PVGEventManager::TakeRetry(const Response& response) {
    Take(response.pvgEvent);
    Take(response.pvgEventPlayerData);
    if (const auto& pending = RaceController::RaceEventPayload())
        RaceController::SetRaceEventPayload(RaceEventPayload::Copy(pending));
    TakeRace(response.raceToken, nullptr);
}

void PVGEventManager::NetworkRaceRetry(TypedRewardedAd::RewardType payment, const PvGEvent& event) {
    using Type = TypedRewardedAd::RewardType;
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    const JsonObject body{{"eventId", event.id.ToString()},
                          {"userCarId", (car ? car->userCarId : Guid()).ToString()},
                          {"raceToken", PendingRaceToken()},
                          {"haveGoalsProgressed", false}};
    if (payment == Type::Gold) {
        Send<PvGRetryResponse>("api/game/pvg/retryrace", body, false,
                               [this](const PvGRetryResponse& response) { TakeRetry(response); });
    } else if (payment == Type::PVGRematch) {
        Send<PvGRewardedAdRetryResponse>(
            "api/game/pvg/retryracerewardedad", body, false,
            [this](const PvGRewardedAdRetryResponse& response) {
                TakeRetry(response);
                EventRouter::Route(GameEventCode::Network_PVGRematchAdCompleted,
                                   Make<TypedRewardedAd>(Type::PVGRematch, response.rewardedAd));
            });
    }
}

void PVGEventManager::NetworkRaceQuit(const PvGEvent& event, const PvGEventPlayerData& playerData,
                                      const GhostOpponent& opponent, bool isQuiet) {
    Send<PvGQuitRaceResponse>("api/game/pvg/quitrace",
                              {{"eventId", event.id.ToString()},
                               {"bucketId", playerData.bucketId.ToString()},
                               {"opponentGhostId", opponent.ghostId.ToString()}},
                              isQuiet, [this](const PvGQuitRaceResponse& response) {
                                  Take(response.pvgEvent);
                                  Take(response.pvgEventPlayerData);
                              });
}

}  // namespace torvex::game
