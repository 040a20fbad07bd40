// What the race tells the backend, and what comes back.
#include "game/analytics/race_analytics.h"
#include "game/cars/car_controller.h"
#include "game/data/race_seal.h"
#include "game/main/game.h"
#include "game/main/login_manager.h"
#include "game/player/user_car_manager.h"
#include "game/popups/network_request_payloads.h"
#include "game/race/race_controller.h"

namespace torvex::game {
namespace {

// Ends the wait that AskForRace or NetworkRaceEnd began. The outcome is stored before the waiting
// flag drops, so code that sees WaitingForNetworkResponse turn false already finds the right value
// in ReceivedNetworkResponse. Both flags are static, which lets the callbacks use them without
// holding a controller.
void FinishWaiting(bool hasAnswer) {
    RaceController::ReceivedNetworkResponse = hasAnswer;
    RaceController::WaitingForNetworkResponse = false;
}

// Some races of a class are entered with a second car, one of that class. Nothing for all others.
Value GetValidUserCarID2Param(const RaceEventPayload& payload) {
    const RaceEventType kind = payload.RaceEventType();
    // DailyClass asks for a second car whatever the class, Boss only when the class is
    // TracksAndLaps. A Boss race of another class skips the lookup and yields an empty Value.
    const bool needsSecond = kind == RaceEventType::DailyClass ||
                             (kind == RaceEventType::Boss && payload.CarClass() == CarClass::TracksAndLaps);
    const Shared<UserCar> car =
        needsSecond ? Game::UserCarManager()->GetUserCarInCarClass(payload.CarClass()) : nullptr;
    return car ? Value(car->userCarId.ToString()) : Value();
}

// Which race, and with which cars. False when either is missing.
bool AddEntry(JsonObject& body, const Shared<RaceEventPayload>& payload) {
    // Both lookups come before the first Set, so a false return leaves the body untouched. A race
    // that was found also proves that payload is not null, which is what allows *payload further
    // down.
    const Shared<RaceEventData> race = payload ? payload->RaceEvent() : nullptr;
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    if (!race || !car) return false;
    body.Set("raceEventId", race->ID.ToString());
    body.Set("userCarId", car->userCarId.ToString());
    // The key is set even when there is no second car; it then carries an empty Value.
    body.Set("userCarId2", GetValidUserCarID2Param(*payload));
    return true;
}

}  // namespace

// Shared by start, retry and rematch. Response must convert to IStartRaceResponse, because each
// answer goes through ReceiveStartRaceResponse. The template body lives in this source file, so a
// call from another one would need an explicit instantiation here. As then is a plain function
// pointer, a lambda handed in may not capture anything.
template <class Response>
void RaceController::AskForRace(const std::string& endPoint, const JsonObject& body,
                                void (*then)(const Response&)) {
    ReceivedNetworkResponse = false;
    // The order matters to listeners: the flags are settled first, then the race token is stored
    // and fuel and tier are announced, and only then does the caller's own step run. A rematch
    // event therefore goes out when the new token is already in the payload.
    const auto onSuccess = [then](const Shared<Response>& response) {
        FinishWaiting(true);
        ReceiveStartRaceResponse(*response);
        if (then) then(*response);
    };
    // endPoint is captured by value, since the answer may come after the caller's string is gone.
    const auto onFailure = [endPoint](int status, const std::string& message) {
        FinishWaiting(false);
        Debug::LogWarning("{0}: {1} {2}", endPoint, status, message);
    };
    // The wait lasts only if the request reports that it is under way. If it returns false, both
    // flags are false, the same state that a failed answer leaves behind.
    WaitingForNetworkResponse = Game::NetworkRequest<Response>(endPoint, body, onSuccess, onFailure, false);
}

// True means that the body was complete and the request was handed over, not that the race was
// granted. The outcome shows later in the two network flags. The same holds for the retry and the
// rematch.
bool RaceController::NetworkRaceStart(const Shared<game::RaceEventPayload>& payload) {
    auto body = JsonObject::New();
    if (!AddEntry(body, payload)) return false;
    AskForRace<StartRaceResponse>("api/game/startracev2", body);
    return true;
}

// A retry is tied to the token of the race before it, so it sends no cars and needs a valid token
// in g_payload. The answer then replaces that token.
bool RaceController::NetworkRaceRetry(const Shared<RaceEventData>& raceEvent) {
    if (!raceEvent || !g_payload || !g_payload->NetworkRaceToken.IsValid()) return false;
    AskForRace<StartRaceResponse>(
        "api/game/retryrace",
        {{"raceEventId", raceEvent->ID.ToString()}, {"raceToken", g_payload->NetworkRaceToken.ToString()}});
    return true;
}

// The body already holds adType when AddEntry adds the race and the cars; if they are missing,
// nothing is sent.
bool RaceController::NetworkRaceRematchForAd(const Shared<game::RaceEventPayload>& payload) {
    JsonObject body{{"adType", Value("rematch")}};
    if (!AddEntry(body, payload)) return false;
    AskForRace<RematchAdResponse>("api/game/rewardedad", body, [](const RematchAdResponse& response) {
        EventRouter::Route(GameEventCode::Network_RaceRematchAdCompleted,
                           Make<TypedRewardedAd>(TypedRewardedAd::RewardType::Rematch, response.rewardedAd));
    });
    return true;
}

// The token kept here is the one that NetworkRaceRetry and NetworkRaceEnd send back. Fuel and tier
// are optional, and an event goes out only for what the answer contains.
void RaceController::ReceiveStartRaceResponse(IStartRaceResponse& response) {
    if (g_payload) g_payload->NetworkRaceToken = response.GetRaceToken();
    if (response.GetFuel()) EventRouter::Route(GameEventCode::Network_ReceivedFuel, response.GetFuel());
    if (response.GetUserTier())
        EventRouter::Route(GameEventCode::Network_ReceivedUserTier, response.GetUserTier());
}

// ---------------------------------------------------------------- the result

void RaceController::NetworkRaceEnd() {
    // Needs g_payload, RaceEvent and PlayerCar, and belongs after RaceFinished, which fills in the
    // duration and both positions. Before that the positions still hold the -1 from RaceStarted.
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
                    {"playerCarTyresUpgradePercent", upgrades.TiresUpgradePercent}};
    AddGoalProgress(body);
    if (RaceEventTypeExtensions::IsDailyRace(g_payload->RaceEventType()))
        body.Set("dailyRaceCarId", RaceEvent->PlayerCarVariantDataGuid.ToString());
    // Has to follow the last field of the body, because the seal is made from the body as it
    // stands at this point.
    AddPayloadHash(body, token);

    using Context = Analytics::CurrencyContext;
    // Set before the request goes out, so that the context is in place when the answer reports its
    // prizes through ReceivePrizes.
    Analytics::SetCurrencyContext({Context::Source::Campaign, Context::Category::CampaignRaceReward,
                                   RaceEvent->Name, RaceEvent->ID.ToString()});
    ReceivedNetworkResponse = false;
    WaitingForNetworkResponse = Game::NetworkRequest<EndRaceResponse>(
        endPoint, body,
        [](const Shared<EndRaceResponse>& response) {
            FinishWaiting(true);
            // The values are matched by position, so their order must follow the members of
            // EndRaceContent. The single loot crate is wrapped in a list; it may be null, which
            // the receiver skips.
            ReceiveEndRaceResponseContent({response->userTier,
                                           response->unlockedTiers,
                                           response->rewardsBreakdown,
                                           response->prizes,
                                           {response->lootCratePrizes},
                                           response->levelUpPrizes,
                                           response->refunds,
                                           nullptr,
                                           0});
        },
        [endPoint](int status, const std::string& message) {
            // No prizes or tiers are announced on this path; the flags and the overlay are all
            // that tell of the failure.
            FinishWaiting(false);
            Debug::LogError("{0}: {1} {2}", endPoint, status, message);
            // The request was a quiet one, so nobody else shows what went wrong.
            EventRouter::Route(VantorUIEventCode::OpenOverlay,
                               List<Value>{OverlayNames::NetworkRequestOverlay,
                                           Make<ErrorPayload>(endPoint, status, message)});
        },
        true);
}

void RaceController::AddGoalProgress(JsonObject& body) const {
    using Action = CarSkillActionTracking::TrackedAction;
    // hasRaceGoals is a callback that may be unset, so it is tested before it is called.
    // haveGoalsProgressed is sent either way, while the figures below follow only when it is true.
    const bool hasGoals = hasRaceGoals && hasRaceGoals() && PlayerCar->SkillActionTracking;
    body.Set("haveGoalsProgressed", hasGoals);
    if (!hasGoals) return;
    const CarSkillActionTracking& skills = *PlayerCar->SkillActionTracking;
    body.Set("numberOfOvertakes", skills.TrackerTotalActionDistance(Action::Overtaking));
    // Each name is the stem of two keys: "drift" gives driftDistance and driftSeconds, and jumps
    // are sent as airtimeDistance and airtimeSeconds.
    for (const auto& [name, action] :
         {std::pair{"drift", Action::Drifting}, {"draft", Action::Drafting}, {"airtime", Action::Jumping}}) {
        body.Set(name + std::string("Distance"), skills.TrackerTotalActionDistance(action));
        body.Set(name + std::string("Seconds"), skills.TrackerTotalActionTime(action));
    }
    body.Set("numberOfCollisions", NumOpponentCollisions);
}

void RaceController::AddPayloadHash(JsonObject& body, const std::string& raceToken) {
    const Ref<LoginManager> login = LoginManager::Get();
    // raceEndId is added after the seal is computed, so it is not part of what was sealed. If
    // SealRaceEnd gives no value, the key is left out.
    if (const auto seal = SealRaceEnd(body, raceToken, login->EncryptionKey(), login->EncryptionVector()))
        body.Set("raceEndId", *seal);
}

// The results screen takes these in this order.
void RaceController::ReceiveEndRaceResponseContent(const EndRaceContent& response) {
    if (response.userTier) EventRouter::Route(GameEventCode::Network_ReceivedUserTier, response.userTier);
    if (response.unlockedTiers.Exists())
        EventRouter::Route(GameEventCode::Network_ReceivedUnlockedUserTiers, response.unlockedTiers);
    if (const auto& breakdown = response.rewardsBreakdown) {
        EventRouter::Route(GameEventCode::RaceEnd_ReceivedRewardsBreakdown, breakdown);
        // Club points are part of the breakdown event too; this second event goes out only for an
        // amount above zero.
        if (breakdown->clubPoints > 0)
            EventRouter::Route(ClubEventCode::Network_ReceivedUserClubPointsPrize, breakdown->clubPoints);
    }

    // Both lists are gathered for one event at the end. They do not run in parallel: race prizes
    // plus one crate make two entries in prizes but one in crates.
    const auto prizes = List<Shared<Prizes>>::New();
    const auto crates = List<Guid>::New();
    if (response.prizes) {
        prizes.Add(response.prizes);
        ReceivePrizes(response.prizes, response.refunds);
    }
    for (const Shared<LootCratePrizes>& crate : response.lootCratePrizes) {
        if (!crate) continue;
        prizes.Add(crate->prizes);
        // A crate without an id still adds an empty Guid, so the ids keep the order and number of
        // the crates that are not null.
        crates.Add(crate->id.value_or(Guid()));
        ReceivePrizes(crate->prizes, response.refunds);
    }
    // Level-up prizes are received like the others but stay out of the list, because they have an
    // event of their own after the race prizes.
    if (response.levelUpPrizes) ReceivePrizes(response.levelUpPrizes, response.refunds);
    if (response.rungLootCratePrizes) {
        prizes.Add(response.rungLootCratePrizes);
        ReceivePrizes(response.rungLootCratePrizes, response.refunds);
    }
    // By now ReceivePrizes has handled every set, so its network events precede the two that
    // announce the prizes of the race.
    if (!prizes.IsEmpty())
        EventRouter::Route(GameEventCode::RaceEnd_ReceivedRacePrizes,
                           List<Value>{prizes, response.refunds, crates, response.clubPointsSubbedOut});
    if (response.levelUpPrizes)
        EventRouter::Route(GameEventCode::RaceEnd_ReceivedLevelUpPrizes,
                           List<Value>{response.levelUpPrizes, response.refunds});
}

// Takes null, so callers may pass on a crate's prizes untested. Without refunds the analytics get
// a count of 0.
void RaceController::ReceivePrizes(const Shared<Prizes>& prizes, const Shared<Refunds>& refunds) {
    if (!prizes) return;
    prizes->BroadcastNetworkReceivedEvents();
    Analytics::Race::RaceBonus(prizes->cash, prizes->gold, refunds ? refunds->userResources.Count() : 0);
}

}  // namespace torvex::game
