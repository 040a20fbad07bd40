/*
 * Tells the backend when a race starts, is retried or ends, and hands its answers to the game as
 * routed events. The answer to a start puts a race token into the current payload, and retries and
 * results send that token back. The end has two stages: the result is collected, sealed and
 * prepared while the race can still be read, and the function returned for it sends it later. A
 * field has to be set before the seal is made, as the seal is computed from the encoded result.
 * The latest request is kept in lastRequest.
 */
#include "game/live_events/race_messages.h"

#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "game/base/race_analytics.h"
#include "game/cars/car_controller.h"
#include "game/data/api/races.h"
#include "game/data/race_seal.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/rewarded_ads.h"
#include "game/data/wire/user_tier.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/end_race_content.h"
#include "game/player/season_goals.h"

namespace torvex::game {
namespace {

// Shared by start, retry and rematch, so the response of each endpoint used here must be an
// IStartRaceResponse. The request is returned so that a caller can add a handler of its own, as
// the rematch does.
template <class Q, class T>
PendingRequest<T> AskForRace(const Endpoint<Q, T>& endpoint, const Q& entry) {
    const PendingRequest<T> request = Request(endpoint, entry);
    RaceMessages::lastRequest = request;
    return request.OnSuccess(&RaceMessages::ReceiveStartRaceResponse)
        .OnFailure([path = endpoint.path](const RequestFailure& failure) {
            Debug::LogWarning("{0}: {1} {2}", path, failure.status, failure.message);
        });
}

// Some races of a class are entered with a second car, one of that class. Nothing for all others.
std::optional<Guid> GetValidUserCarID2Param(const RaceEventPayload& payload) {
    const RaceEventType kind = payload.RaceEventType();
    // A daily race of any class needs the second car, a boss race only in TracksAndLaps. If the
    // player has no car of the class, the request goes out without one.
    const bool needsSecond = kind == RaceEventType::DailyClass ||
                             (kind == RaceEventType::Boss && payload.CarClass() == CarClass::TracksAndLaps);
    const Shared<UserCar> car =
        needsSecond ? Game::UserCarManager()->GetUserCarInCarClass(payload.CarClass()) : nullptr;
    return car ? std::optional(car->userCarId) : std::nullopt;
}

// Which race, and with which cars. None when either is missing.
std::optional<StartRaceRequest> EntryFor(const Shared<RaceEventPayload>& payload) {
    // The payload may be missing too. A missing second car, however, doesn't stop the entry.
    const Shared<RaceEventData> race = payload ? payload->RaceEvent() : nullptr;
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    if (!race || !car) return std::nullopt;
    return StartRaceRequest{race->ID, car->userCarId, GetValidUserCarID2Param(*payload)};
}

// Live events have goals that other races don't advance.
bool IsGoalOfEventActive(const Shared<RaceEventPayload>& payload) {
    using Kinds = RaceEventTypeExtensions;
    if (!payload) return false;
    const RaceEventType kind = payload->RaceEventType();
    // The goal has to fit the kind: a live ladder race doesn't count for a goal of placing in a
    // PvG event.
    return (Kinds::IsLiveLadderEvent(kind) &&
            IsGoalTypeActive({GoalTypeEnum::CompleteLadder, GoalTypeEnum::ReachLadderRung})) ||
           (Kinds::IsPvGEvent(kind) && IsGoalTypeActive({GoalTypeEnum::PlaceInPvGEvent}));
}

void AddGoalProgress(const CurrentRace& race, RaceResult& result) {
    using Action = CarSkillActionTracking::TrackedAction;
    using enum GoalTypeEnum;
    // The flag tells whether the skill figures below were filled in. Without tracking, without a
    // game or with no fitting goal, it is false and they keep their defaults.
    result.haveGoalsProgressed =
        race.PlayerCar->SkillActionTracking && Game::Exists() &&
        (IsGoalTypeActive({Overtake, Drift, DriftSeconds, Draft, DraftSeconds, Airtime, AirtimeSeconds,
                           Collide, BeatTime, GoalTypeEnum::Race, UseNitros, WinRace, TorvexBonus, Earn, Hold,
                           AttainCar}) ||
         IsGoalOfEventActive(CurrentRace::RaceEventPayload()));
    if (!result.haveGoalsProgressed) return;

    const CarSkillActionTracking& skills = *race.PlayerCar->SkillActionTracking;
    result.numberOfOvertakes = skills.TrackerTotalActionDistance(Action::Overtaking);
    result.driftDistance = skills.TrackerTotalActionDistance(Action::Drifting);
    result.driftSeconds = skills.TrackerTotalActionTime(Action::Drifting);
    result.draftDistance = skills.TrackerTotalActionDistance(Action::Drafting);
    result.draftSeconds = skills.TrackerTotalActionTime(Action::Drafting);
    result.airtimeDistance = skills.TrackerTotalActionDistance(Action::Jumping);
    result.airtimeSeconds = skills.TrackerTotalActionTime(Action::Jumping);
    result.numberOfCollisions = race.NumOpponentCollisions;
}

// The backend judges some races by a skill, whatever the season pass counts.
void AddSkillToWinWith(const CurrentRace& race, RaceResult& result) {
    const Shared<RaceEventWinCondition> condition = race.RaceWinCondition();
    // A race won by position needs no skill figure, so whatever AddGoalProgress has set stays. For
    // any other condition, these three values replace the tracked ones, also when no goal is
    // active; the seconds of drifting and drafting are left alone.
    if (!condition || condition->Type == RaceEventWinConditionType::Position) return;
    result.driftDistance = race.DriftingDistance;
    result.draftDistance = race.DraftingDistance;
    result.airtimeSeconds = race.AirTime;
}

void ReceivePrizes(const Shared<Prizes>& prizes, const Shared<Refunds>& refunds) {
    // Without prizes nothing is announced, and the refunds are not reported either.
    if (!prizes) return;
    prizes->BroadcastNetworkReceivedEvents();
    Analytics::Race::RaceBonus(prizes, refunds);
}

}  // namespace

// True means that a request has gone out, not that the backend has accepted it. False means that
// the race or the selected car is missing and nothing was sent.
bool RaceMessages::NetworkRaceStart(const Shared<RaceEventPayload>& payload) {
    const auto request = EntryFor(payload);
    if (request) AskForRace(Api::StartRace, *request);
    return request.has_value();
}

bool RaceMessages::NetworkRaceRetry(const Shared<RaceEventData>& raceEvent) {
    const Shared<RaceEventPayload>& payload = CurrentRace::RaceEventPayload();
    // The token comes from the answer to the start, so a retry before that has arrived sends
    // nothing and gives false.
    if (!raceEvent || !payload || !payload->NetworkRaceToken.IsValid()) return false;
    AskForRace(Api::RetryRace, RetryRaceRequest{raceEvent->ID, payload->NetworkRaceToken});
    return true;
}

bool RaceMessages::NetworkRaceRematchForAd(const Shared<RaceEventPayload>& payload) {
    const auto request = EntryFor(payload);
    if (!request) return false;
    // The entry is the same as for a plain start, and the answer also passes through
    // ReceiveStartRaceResponse, which renews the token. The handler added here only announces the
    // rewarded ad.
    AskForRace(Api::RematchForAd, *request).OnSuccess([](const RematchAdResponse& response) {
        EventRouter::Route(GameEventCode::Network_RaceRematchAdCompleted,
                           Make<TypedRewardedAd>(TypedRewardedAd::RewardType::Rematch, response.rewardedAd));
    });
    return true;
}

void RaceMessages::ReceiveStartRaceResponse(const IStartRaceResponse& response) {
    // The payload is looked up when the answer arrives, not when the request is sent. If there is
    // none by then, the token is dropped, but fuel and user tier are still passed on.
    if (const auto& payload = CurrentRace::RaceEventPayload()) payload->NetworkRaceToken = response.raceToken;
    if (response.fuel) EventRouter::Route(GameEventCode::Network_ReceivedFuel, response.fuel);
    if (response.userTier) EventRouter::Route(GameEventCode::Network_ReceivedUserTier, response.userTier);
}

// ---------------------------------------------------------------- the result

std::function<void()> RaceMessages::NetworkRaceEnd(const CurrentRace& race) {
    EndRaceRequest result;
    FillRaceResult(race, result);
    result.raceEventId = race.RaceEvent->ID;
    // Both the race event and the current payload must exist here.
    if (RaceEventTypeExtensions::IsDailyRace(CurrentRace::RaceEventPayload()->RaceEventType()))
        result.dailyRaceCarId = race.RaceEvent->PlayerCarVariantDataGuid;
    // Keep this after the last field is set: the seal is made from the result as encoded at this
    // point, so a later change would no longer match it. The seal's own field is still unset in
    // what is encoded.
    AddPayloadHash(result, EncodeRequest(Api::EndRace, &result).payload);

    // Holds the event and the prepared request instead of the race, so sending reads nothing more
    // from the race. The event is needed for its name and ID in the currency context, which is set
    // before the request goes out and so ahead of the prizes in its answer.
    return [event = race.RaceEvent, report = Prepare(Api::EndRace, result)] {
        Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Campaign,
                                      Analytics::CurrencyContextCategory::CampaignRaceReward, event->Name,
                                      event->ID.ToString());
        lastRequest = report.Send(kQuiet).OnSuccess(
            [](const EndRaceResponse& response) { ReceiveEndRaceResponseContent(response); });
    };
}

// Fills what doesn't depend on the endpoint. The caller adds its own fields, such as the event's
// ID, and then calls AddPayloadHash, which needs the token set here.
void RaceMessages::FillRaceResult(const CurrentRace& race, RaceResult& result) {
    const CarController& car = *race.PlayerCar;
    if (const auto& payload = CurrentRace::RaceEventPayload()) result.raceToken = payload->NetworkRaceToken;
    result.finishTime = race.RaceDuration;
    result.lapTimes = car.LapTime;
    result.position = race.RacePlayerFinishPosition;
    result.rivalPosition = race.RaceRivalFinishPosition;

    result.overtakePoints = race.OvertakingPoints;
    result.driftPoints = race.DriftingPoints;
    result.draftPoints = race.DraftingPoints;
    result.airTimePoints = race.AirTimePoints;
    result.boostActivatedSpline = car.BoostActivatedSpline;
    result.boostDuration = car.BoostDuration;
    result.boostActivatedTimes = car.BoostActivatedTime;

    const CarUpgrades& upgrades = car.Upgrades();
    result.playerCarIntakeUpgradePercent = upgrades.IntakeUpgradePercent;
    result.playerCarEngineUpgradePercent = upgrades.EngineUpgradePercent;
    result.playerCarExhaustUpgradePercent = upgrades.ExhaustUpgradePercent;
    result.playerCarBoostUpgradePercent = upgrades.BoostUpgradePercent;
    result.playerCarGearboxUpgradePercent = upgrades.GearboxUpgradePercent;
    result.playerCarTyresUpgradePercent = upgrades.TiresUpgradePercent;
    // The order matters: AddSkillToWinWith overwrites the drift, draft and airtime values that
    // goal progress has put in. The other way round, a race judged by drifting would send the
    // tracked distance instead of the race's own.
    AddGoalProgress(race, result);
    AddSkillToWinWith(race, result);
}

void RaceMessages::AddPayloadHash(SealedResult& result, const JsonObject& payload) {
    const Ref<LoginManager> login = LoginManager::Get();
    // The token goes into the seal separately, besides the encoded payload, so it must be in the
    // result already. Key and vector come from the login. If no seal can be made, this only logs
    // the error, and the caller goes on with a result that has no raceEndId.
    result.raceEndId =
        SealRaceEnd(payload, result.raceToken.ToString(), login->EncryptionKey(), login->EncryptionVector());
    if (!result.raceEndId)
        Debug::LogError(
            "The race result has no seal and will be refused: the encryption key or vector is missing or of "
            "the wrong length.");
}

// The results screen takes these in this order.
void RaceMessages::ReceiveEndRaceResponseContent(const EndRaceContent& response) {
    if (response.userTier) EventRouter::Route(GameEventCode::Network_ReceivedUserTier, response.userTier);
    if (response.unlockedTiers.Exists())
        EventRouter::Route(GameEventCode::Network_ReceivedUnlockedUserTiers, response.unlockedTiers);
    if (const auto& breakdown = response.rewardsBreakdown) {
        EventRouter::Route(GameEventCode::RaceEnd_ReceivedRewardsBreakdown, breakdown);
        // Zero points are not announced as a prize, though the breakdown itself still is.
        if (breakdown->clubPoints > 0)
            EventRouter::Route(ClubEventCode::Network_ReceivedUserClubPointsPrize, breakdown->clubPoints);
    }

    // The lists are created here and filled below; the const holds for the struct, not for the
    // lists it refers to.
    const RacePrizes won{List<Shared<Prizes>>::New(), response.refunds, List<Guid>::New(),
                         response.clubPointsSubbedOut};
    if (response.prizes) {
        won.prizes.Add(response.prizes);
        ReceivePrizes(response.prizes, response.refunds);
    }
    for (const Shared<LootCratePrizes>& crate : response.lootCratePrizes) {
        if (!crate) continue;
        won.prizes.Add(crate->prizes);
        // A crate without an ID adds an empty one, so the IDs keep step with the crates. With a
        // race prize and two crates there are three prizes and two IDs, and the first crate's
        // prizes are second in the list. The rung crate's prizes come last and have no ID.
        won.lootCrateIds.Add(crate->id.value_or(Guid()));
        ReceivePrizes(crate->prizes, response.refunds);
    }
    // Received like the others but left out of the race's list, since they get an event of their
    // own at the end.
    if (response.levelUpPrizes) ReceivePrizes(response.levelUpPrizes, response.refunds);
    if (response.rungLootCratePrizes) {
        won.prizes.Add(response.rungLootCratePrizes);
        ReceivePrizes(response.rungLootCratePrizes, response.refunds);
    }
    // All prizes have been received by now, before either event goes out. With level-up prizes
    // alone the list is empty, and only the second event is routed.
    if (!won.prizes.IsEmpty()) EventRouter::Route(GameEventCode::RaceEnd_ReceivedRacePrizes, ToPayload(won));
    if (response.levelUpPrizes)
        EventRouter::Route(GameEventCode::RaceEnd_ReceivedLevelUpPrizes,
                           ToPayload(RaceLevelUpPrizes{response.levelUpPrizes, response.refunds}));
}

}  // namespace torvex::game
