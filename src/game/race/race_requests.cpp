// What the race tells the backend, and what comes back.
#include "game/cars/car_controller.h"
#include "game/data/race_seal.h"
#include "game/main/game.h"
#include "game/main/login_manager.h"
#include "game/player/user_car_manager.h"
#include "game/popups/network_request_payloads.h"
#include "game/race/race_controller.h"

namespace torvex::game {
namespace {

void FinishWaiting(bool hasAnswer) {
    RaceController::ReceivedNetworkResponse = hasAnswer;
    RaceController::WaitingForNetworkResponse = false;
}

// Some races of a class are entered with a second car, one of that class. Nothing for all others.
Value GetValidUserCarID2Param(const RaceEventPayload& payload) {
    const RaceEventType kind = payload.RaceEventType();
    const bool needsSecond = kind == RaceEventType::DailyClass ||
                             (kind == RaceEventType::Boss && payload.CarClass() == CarClass::TracksAndLaps);
    const Shared<UserCar> car =
        needsSecond ? Game::UserCarManager()->GetUserCarInCarClass(payload.CarClass()) : nullptr;
    return car ? Value(car->userCarId.ToString()) : Value();
}

}  // namespace

bool RaceController::NetworkRaceStart(const Shared<game::RaceEventPayload>& payload) {
    const Shared<RaceEventData> race = payload ? payload->RaceEvent() : nullptr;
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    if (!race || !car) return false;
    AskForRace("api/game/startracev2", {{"raceEventId", race->ID.ToString()},
                                        {"userCarId", car->userCarId.ToString()},
                                        {"userCarId2", GetValidUserCarID2Param(*payload)}});
    return true;
}

bool RaceController::NetworkRaceRetry(const Shared<RaceEventData>& raceEvent) {
    if (!raceEvent || !g_payload || !g_payload->NetworkRaceToken.IsValid()) return false;
    AskForRace("api/game/retryrace", {{"raceEventId", raceEvent->ID.ToString()},
                                      {"raceToken", g_payload->NetworkRaceToken.ToString()}});
    return true;
}

void RaceController::AskForRace(const std::string& endPoint, const JsonObject& body) {
    ReceivedNetworkResponse = false;
    const auto onSuccess = [](const Shared<StartRaceResponse>& response) {
        FinishWaiting(true);
        ReceiveStartRaceResponse(*response);
    };
    const auto onFailure = [endPoint](int status, const std::string& message) {
        FinishWaiting(false);
        Debug::LogWarning("{0}: {1} {2}", endPoint, status, message);
    };
    WaitingForNetworkResponse =
        Game::NetworkRequest<StartRaceResponse>(endPoint, body, onSuccess, onFailure, false);
}

void RaceController::ReceiveStartRaceResponse(IStartRaceResponse& response) {
    if (g_payload) g_payload->NetworkRaceToken = response.GetRaceToken();
    if (response.GetFuel()) EventRouter::Route(GameEventCode::Network_ReceivedFuel, response.GetFuel());
    if (response.GetUserTier())
        EventRouter::Route(GameEventCode::Network_ReceivedUserTier, response.GetUserTier());
}

// ---------------------------------------------------------------- the result

void RaceController::NetworkRaceEnd() {
    const std::string endPoint = "api/game/endracev2", token = g_payload->NetworkRaceToken.ToString();
    const CarController& car = *PlayerCar;
    const CarUpgrades& upgrades = car.Upgrades();
    JsonObject body{{"raceEventId", RaceEvent->ID.ToString()},
                    {"raceToken", token},
                    {"finishTime", RaceDuration},
                    {"lapTimes", List<float>(car.LapTime)},
                    {"position", RacePlayerFinishPosition},
                    {"rivalPosition", RaceRivalFinishPosition},
                    {"overtakePoints", OvertakingPoints},
                    {"driftPoints", DriftingPoints},
                    {"draftPoints", DraftingPoints},
                    {"airTimePoints", AirTimePoints},
                    {"boostActivatedSpline", List<int>(car.BoostActivatedSpline)},
                    {"boostDuration", List<float>(car.BoostDuration)},
                    {"boostActivatedTimes", List<float>(car.BoostActivatedTime)},
                    {"playerCarIntakeUpgradePercent", upgrades.IntakeUpgradePercent},
                    {"playerCarEngineUpgradePercent", upgrades.EngineUpgradePercent},
                    {"playerCarExhaustUpgradePercent", upgrades.ExhaustUpgradePercent},
                    {"playerCarBoostUpgradePercent", upgrades.BoostUpgradePercent},
                    {"playerCarGearboxUpgradePercent", upgrades.GearboxUpgradePercent},
                    {"playerCarTyresUpgradePercent", upgrades.TiresUpgradePercent},
                    {"haveGoalsProgressed", false}};
    if (RaceEventTypeExtensions::IsDailyRace(g_payload->RaceEventType()))
        body.Set("dailyRaceCarId", RaceEvent->PlayerCarVariantDataGuid.ToString());
    const Ref<LoginManager> login = LoginManager::Get();
    if (const auto seal = SealRaceEnd(body, token, login->EncryptionKey(), login->EncryptionVector()))
        body.Set("raceEndId", *seal);

    ReceivedNetworkResponse = false;
    WaitingForNetworkResponse = Game::NetworkRequest<EndRaceResponse>(
        endPoint, body,
        [](const Shared<EndRaceResponse>& response) {
            FinishWaiting(true);
            ReceiveEndRaceResponseContent(*response);
        },
        [endPoint](int status, const std::string& message) {
            FinishWaiting(false);
            Debug::LogError("{0}: {1} {2}", endPoint, status, message);
            // The request was a quiet one, so nobody else shows what went wrong.
            EventRouter::Route(VantorUIEventCode::OpenOverlay,
                               List<Value>{OverlayNames::NetworkRequestOverlay,
                                           Make<ErrorPayload>(endPoint, status, message)});
        },
        true);
}

// The results screen takes these in this order.
void RaceController::ReceiveEndRaceResponseContent(const EndRaceResponse& response) {
    if (response.userTier) EventRouter::Route(GameEventCode::Network_ReceivedUserTier, response.userTier);
    if (response.unlockedTiers.Exists())
        EventRouter::Route(GameEventCode::Network_ReceivedUnlockedUserTiers, response.unlockedTiers);
    if (const auto& breakdown = response.rewardsBreakdown) {
        EventRouter::Route(GameEventCode::RaceEnd_ReceivedRewardsBreakdown, breakdown);
        if (breakdown->clubPoints > 0)
            EventRouter::Route(ClubEventCode::Network_ReceivedUserClubPointsPrize, breakdown->clubPoints);
    }

    const auto prizes = List<Shared<Prizes>>::New();
    const auto crates = List<Guid>::New();
    if (response.prizes) {
        prizes.Add(response.prizes);
        ReceivePrizes(response.prizes, response.refunds);
    }
    if (const auto& crate = response.lootCratePrizes) {
        prizes.Add(crate->prizes);
        crates.Add(crate->id.value_or(Guid()));
        ReceivePrizes(crate->prizes, response.refunds);
    }
    if (response.levelUpPrizes) ReceivePrizes(response.levelUpPrizes, response.refunds);
    if (!prizes.IsEmpty())
        EventRouter::Route(GameEventCode::RaceEnd_ReceivedRacePrizes,
                           List<Value>{prizes, response.refunds, crates, 0});
    if (response.levelUpPrizes)
        EventRouter::Route(GameEventCode::RaceEnd_ReceivedLevelUpPrizes,
                           List<Value>{response.levelUpPrizes, response.refunds});
}

void RaceController::ReceivePrizes(const Shared<Prizes>& prizes, const Shared<Refunds>&) {
    for (const Shared<UserCar>& car : prizes ? prizes->userCars : nullptr)
        EventRouter::Route(GameEventCode::Network_ReceivedUserCar, car);
}

}  // namespace torvex::game
