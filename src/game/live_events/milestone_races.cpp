// The races of milestones, from entering the event to claiming its prizes.
#include "core/events/game_event_codes.h"
#include "engine/uikit/screens/screen_base.h"
#include "game/base/live_event_analytics.h"
#include "game/data/api/milestones.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/rewarded_ads.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/end_race_content.h"
#include "game/live_events/ghost_race_result.h"
#include "game/live_events/ghost_requester.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/race_messages.h"
#include "game/player/season_goals.h"
#include "game/popups/splash_screen_data.h"

namespace torvex::game {
namespace {

using Category = Analytics::CurrencyContextCategory;

// The tier goes along for registration and tickets, and is left empty for rewards. Callers set the
// context just before their request is sent.
void SetCurrencyContext(Category category, const MilestoneEvent& event, bool withTier) {
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::PvM, category, event.name.value_or(""),
                                  event.id.ToString(), withTier ? Format("{0}", event.tier) : "");
}

bool MaySpendGoalsProgress() { return IsGoalTypeActive({GoalTypeEnum::Spend, GoalTypeEnum::Hold}); }

}  // namespace

void MilestoneEventManager::NetworkRegister(const Shared<EventBase>& base, const Shared<UserCar>& car) {
    // A base event that is not a milestone becomes null here and ends the call, like a missing
    // car, before the currency context is touched.
    const Event event = base.As<MilestoneEvent>();
    if (!event || !car) return;
    SetCurrencyContext(Category::PvMRegistration, *event, true);
    Ask(Api::MilestoneRegister, {event->id, car->userCarId, MaySpendGoalsProgress()})
        .OnSuccess(this, [this, event, car](const MilestoneEventRegisterResponse& response) {
            // The entry and the event are handed to Receive before the registration is routed, so
            // that listeners which turn to this manager meet the new state and not the one before
            // registration.
            Receive(response.milestoneEventPlayerData);
            Receive(response.milestoneEvent);
            Analytics::MilestoneEvents::Register(event, car);
            EventRouter::Route(GameEventCode::Milestone_RegisteredForEvent,
                               List<Value>{event, response.milestoneEventPlayerData});
        });
}

// ---------------------------------------------------------------- the start

namespace {

// The start's overlay goes with its response, so the ghost has one of its own.
Routine FetchGhost(std::string url, std::function<void(const GhostRequester::Result&)> finish) {
    // The parameters are taken by value because the coroutine goes on after its caller has
    // returned; references would dangle at the first wait. The frame waited for lets the overlay
    // of the start request go before this one opens, so the two do not get mixed up.
    constexpr OverlayNames kOverlay = OverlayNames::NetworkRequestOverlay;
    co_await NextFrame();
    EventRouter::Route(VantorUIEventCode::OpenOverlay,
                       List<Value>{kOverlay, Make<EndPointPayload>(Api::MilestoneStartRace.path)});
    co_await GhostRequester::GetGhost(url, GhostRequester::AfterTimeout::TryAgain, finish);
    EventRouter::Route(VantorUIEventCode::CloseOverlay, kOverlay);
}

}  // namespace

// A retry meets the same ghost.
void MilestoneEventManager::NetworkStartRace(const Event& event, const Shared<UserCar>& car,
                                             const Shared<RaceEventPayload>& payload, bool isRetry) {
    // Done ahead of the checks, so that a start refused below does not leave the flags of an
    // earlier request for the caller to read.
    ResetNetworkResponseBools();
    const Shared<MilestoneEventPlayerData> entry = GetPlayerData(event);
    if (!event || !car || !payload || !entry)
        return Debug::LogError(
            "MilestoneEventManager:NetworkStartRace - could not find player data for event {0}",
            event ? event->id : Guid());
    // Level and stage come from the stored entry and not from the payload, so the entry has to be
    // up to date before a start is asked for.
    const MilestoneStartRaceRequest request{event->id, car->userCarId, entry->currentLevel,
                                            entry->currentStage};
    // Used by the retry and the first start alike. The payload is captured as a shared pointer and
    // so outlives the caller; the token written into it here is the one the race goes on with.
    const auto take = [this, payload](const MilestoneEventStartRaceResponse& response) {
        if (response.fuel) EventRouter::Route(GameEventCode::Network_ReceivedFuel, response.fuel);
        Receive(response.milestoneEventPlayerData);
        payload->NetworkRaceToken = response.raceToken;
    };
    // A retry needs a new token but no download: the opponent data from the first start is still
    // in the payload and is left as it is.
    if (isRetry) {
        Ask(Api::MilestoneStartRace, request).OnSuccess(this, take);
        return;
    }

    // One handle spans the request and the ghost's download. It becomes m_request at once, so
    // whoever waits for this manager goes on waiting after the server has answered, until the
    // ghost is there, too. Both the end of the download and a failed request must end it; a new
    // way out of this sequence has to do the same, or the wait would not end.
    const RequestHandle whole = m_request = RequestHandle::Begin();
    const auto finish = [this, event, payload, whole](const GhostRequester::Result& result) {
        // The level is looked up again and not taken from before the request, because the response
        // has brought a newer entry by now. Without a level, Create is given no opponent ghost.
        const Shared<MilestoneLevel> level = GetCurrentLevel(GetMilestoneEvent(event->id));
        payload->MilestoneEventRaceOpponentData = game::MilestoneEventRaceOpponentData::Create(
            level ? level->opponentGhost : nullptr, result.config);
        whole.End(true);
    };
    const auto fetchGhost = [this, take, finish](const MilestoneEventStartRaceResponse& response) {
        // The entry and token are taken before the download starts, as finish reads the player's
        // level from that entry.
        take(response);
        const std::string url = response.opponent ? response.opponent->ghostURL.value_or("") : "";
        Start("Fetch ghost", FetchGhost(url, finish));
    };
    Request(Api::MilestoneStartRace, request)
        .OnSuccess(this, fetchGhost)
        .OnFailure([whole](const RequestFailure&) { whole.End(false); });
}

void MilestoneEventManager::StartRace(const Guid& eventId, const Shared<RaceEventPayload>& payload) {
    if (!payload) return Debug::LogError("MilestoneEventManager:StartRace - RaceEventPayload is null");
    // Needs the opponent data that NetworkStartRace puts into the payload when the ghost has come.
    // If it is absent the call is refused, and the scene stays as it is. The payload has to be the
    // current one before the scene changes.
    if (!SetStartRaceData(eventId, payload)) return;
    const Shared<RaceEventData> race = payload->RaceEvent();
    if (race) SplashScreenData::GoToScene(race->TrackSceneName(), SplashScreenData::RevealImageType::Daytime);
}

// Both refusals come before CurrentRace is changed, so a failed call leaves the earlier payload in
// place.
bool MilestoneEventManager::SetStartRaceData(const Guid& eventId, const Shared<RaceEventPayload>& payload) {
    const Shared<game::MilestoneEventRaceOpponentData>& opponent = payload->MilestoneEventRaceOpponentData;
    if (!opponent) {
        Debug::LogError(
            "MilestoneEventManager:SetStartRaceData - raceEventPayload.MilestoneEventRaceOpponentData is "
            "null");
        return false;
    }
    const Shared<TierEvent> races = GetTierEventForEvent(GetEvent(eventId));
    if (!races) {
        Debug::LogError(
            "MilestoneEventManager:SetStartRaceData - could not find tier event for event with id '{0}'",
            eventId);
        return false;
    }
    // The opponent enters the first race of the tier event, with the pp of its ghost. If there is
    // no race in the list or in the database, this step is left out and the payload still becomes
    // the current one.
    if (!races->RaceEvents.IsEmpty())
        if (const auto race =
                RaceEventsDatabase::GetRaceEventByGUID(races->RaceEvents.First()->RaceEventGuid))
            opponent->EnterRace(*race, opponent->m_ghostInfo->pp);
    CurrentRace::SetRaceEventPayload(payload);
    return true;
}

// ---------------------------------------------------------------- once more, against the same ghost

void MilestoneEventManager::TakeRestart(const Shared<MilestoneEventPlayerData>& playerData,
                                        const Guid& raceToken, const Shared<Fuel>& fuel, const char* asker) {
    // Shared by the retry and the rematch for an ad. Both keep the payload of the race before,
    // with its opponent, and get a new token; asker just names the caller in the log.
    Receive(playerData);
    TakeRace(raceToken, fuel);
    const Shared<RaceEventPayload> pending = CurrentRace::RaceEventPayload();
    if (!pending)
        return Debug::LogError("MilestoneEventManager:{0} - CurrentRace.RaceEventPayload is null", asker);
    const Event event = GetMilestoneEvent(pending->TierEvent());
    // The payload is already the current one, so what this adds is the opponent's entry into the
    // race. If the tier event no longer leads to a milestone, the id kept in the payload itself is
    // used.
    SetStartRaceData(event ? event->id : pending->LiveEventId(), pending);
}

void MilestoneEventManager::NetworkRetryRace(const Event& event, const Guid& raceToken) {
    if (!event) return ResetNetworkResponseBools();
    // The token sent is that of the running race, and the response brings the one that replaces
    // it.
    Ask(Api::MilestoneRetryRace, {event->id, raceToken, MaySpendGoalsProgress()})
        .OnSuccess(this, [this](const MilestoneEventRetryRaceResponse& response) {
            TakeRestart(response.milestoneEventPlayerData, response.raceToken, response.fuel,
                        "OnRetryRaceSuccess");
        });
}

void MilestoneEventManager::NetworkRaceRematchForAd(const Shared<TierEvent>& tierEvent,
                                                    const Shared<UserCar>& car) {
    const Event event = GetMilestoneEvent(tierEvent);
    if (!event || !car) return ResetNetworkResponseBools();
    Ask(Api::MilestoneRematchForAd, {event->id, car->userCarId})
        .OnSuccess(this, [this](const MilestoneAdRematchResponse& response) {
            // The restart is taken before the ad is reported as completed, so a listener that goes
            // straight on to the race finds it prepared.
            TakeRestart(response.milestonePlayerData, response.raceToken, response.fuel,
                        "OnRematchForAdSuccess");
            EventRouter::Route(
                GameEventCode::Network_RaceRematchAdCompleted,
                Make<TypedRewardedAd>(TypedRewardedAd::RewardType::Rematch, response.rewardedAd));
        });
}

// ---------------------------------------------------------------- the end

std::function<void()> MilestoneEventManager::NetworkRaceEnd(const CurrentRace& race,
                                                            const Shared<RaceEventPayload>& payload) {
    // The payload is read without a check, so the caller must pass one.
    const Event event = GetMilestoneEvent(payload->TierEvent());
    const auto& opponent = payload->MilestoneEventRaceOpponentData;
    const auto ghost = opponent ? opponent->m_ghostInfo : nullptr;
    MilestoneEndRaceRequest result;
    // The order of the tests matters, since FillGhostRaceResult reads the opponent and the ghost.
    // If something is missing the caller still gets a function it can call; that one shows the
    // failure and sends nothing.
    if (!event || !ghost || !FillGhostRaceResult(race, *opponent, ghost->ghostId, ghost->ghostURL, result))
        return [] {
            ShowFailure(Api::MilestoneEndRace.path,
                        {0, "MilestoneEventEndRaceRequest:ctor - received null arguments"});
        };
    // The id must be set before the hash, which is made from the encoded request. A field changed
    // after the next line would no longer agree with it.
    result.eventId = event->id;
    RaceMessages::AddPayloadHash(result, EncodeRequest(Api::MilestoneEndRace, &result).payload);

    // RaceWon is copied now, because the response comes later, when the race may hold something
    // else.
    const auto take = [this, hasWon = race.RaceWon](const MilestoneEventEndRaceResponse& response) {
        Receive(response.milestoneEventPlayerData);
        Receive(response.milestoneEvent);
        const auto& entry = response.milestoneEventPlayerData;
        // A won race that leaves the player at level 0 has completed a stage. The entry already
        // points to the next one, hence the - 1: at stage 2, level 0, the completed stage is 1.
        // When the whole event is finished the count of stages is used instead, so 3 stages give
        // 2.
        if (hasWon && entry && entry->currentLevel == 0 && response.milestoneEvent)
            Analytics::MilestoneEvents::StageComplete(
                response.milestoneEvent,
                (entry->hasFinished ? response.milestoneEvent->stages.Count() : entry->currentStage) - 1,
                Game::UserCarManager()->SelectedUserCar());
        RaceMessages::ReceiveEndRaceResponseContent(response);
    };
    // The request is prepared now, but the recorded drive is attached and the report sent when the
    // caller runs the function. The race is held by reference and must still exist at that moment.
    // Attach changes the captured report, which is why the lambda is mutable.
    return [=, this, &race, report = Prepare(Api::MilestoneEndRace, result)]() mutable {
        report.Attach(TakeRecordedDrive(race, ghost->ghostId));
        SetCurrencyContext(Category::PvMRaceReward, *event, false);
        m_request = report.Send().OnSuccess(this, take);
    };
}

// ---------------------------------------------------------------- tickets and prizes

void MilestoneEventManager::NetworkRefillTickets(const Shared<EventBase>& base) {
    const Event event = base.As<MilestoneEvent>();
    if (!event) return;
    SetCurrencyContext(Category::PvMBuyTickets, *event, true);
    Ask(Api::MilestoneRefillTickets, {event->id, MaySpendGoalsProgress()})
        .OnSuccess(this, [this, event](const MilestoneEventRefillTicketsResponse& response) {
            Analytics::MilestoneEvents::TicketPurchase(event, response.milestoneEventPlayerData);
            PlaySound(SoundClipNames::Purchase);
            // Received before the refill is routed, so that listeners read the refilled entry from
            // this manager as well as from the payload.
            Receive(response.milestoneEventPlayerData);
            EventRouter::Route(GameEventCode::Milestone_RefilledTickets, response.milestoneEventPlayerData);
        });
}

MilestoneEventManager::Event MilestoneEventManager::CanClaimMilestoneEventPrize() const {
    // The order of AllEvents decides which one is claimed first. Events the player has not entered
    // are passed over, however they ended.
    for (const Shared<EventBase>& event : AllEvents())
        if (IsRegisteredForEvent(event) && HasEventEndedOrCompleted(event)) return event.As<MilestoneEvent>();
    return nullptr;
}

void MilestoneEventManager::NetworkClaimPrize(const Event& event) {
    if (!event) return;
    SetCurrencyContext(Category::PvMStageReward, *event, false);
    const bool hasGoals = IsGoalTypeActive({GoalTypeEnum::Earn, GoalTypeEnum::Hold, GoalTypeEnum::AttainCar});
    Ask(Api::MilestoneClaimPrizes, {event->id, hasGoals})
        .OnSuccess(this, [this, event](MilestoneEventClaimPrizesResponse& response) {
            // The entry has to be fetched before it is removed on the next line: the analytics
            // need it, and so does the hasFinished of the claim.
            const Shared<MilestoneEventPlayerData> entry = GetPlayerData(event);
            RemovePlayerData(event->id);
            Analytics::MilestoneEvents::ClaimPrize(event, entry, response.completedMilestoneEventPlayerData,
                                                   response.eventPrizes, response.refunds);
            // The callback captures by reference, so it is good only while this handler is
            // running. The response is taken as non-const because the claim goes on sharing it
            // with the listeners.
            Forget(event, [&] {
                EventRouter::Route(
                    GameEventCode::Milestone_Completed,
                    ToPayload(MilestoneClaim{event, Shared(&response), entry && entry->hasFinished}));
            });
        });
}

// ---------------------------------------------------------------- developers

void MilestoneEventManager::DebugUnregister(const Shared<EventBase>& event) {
    if (!event) return;
    Ask(Api::DebugMilestoneUnregister, {event->id}, kQuiet)
        .OnSuccess(this, [this, event](const BaseResponse&) {
            // The response carries no entry that could be received, so the old one is dropped here
            // by the event's id.
            RemovePlayerData(event->id);
            EventRouter::Route(GameEventCode::LiveEvents_SyncedEvents);
        });
}

void MilestoneEventManager::DebugRefillTickets(const Shared<EventBase>& event) {
    if (!event) return;
    Ask(Api::DebugMilestoneRefillTickets, {event->id}, kQuiet)
        .OnSuccess(this, [this](const MilestoneEventRefillTicketsResponse& response) {
            Receive(response.milestoneEventPlayerData);
            EventRouter::Route(GameEventCode::Milestone_RefilledTickets, response.milestoneEventPlayerData);
        });
}

void MilestoneEventManager::DebugChangeProgress(const Shared<EventBase>& event, bool forward) {
    if (!event) return;
    // Both directions answer with the same type as a registration, so one handler serves them.
    const auto take = [this](const MilestoneEventRegisterResponse& response) {
        Receive(response.milestoneEventPlayerData);
        Receive(response.milestoneEvent);
        EventRouter::Route(GameEventCode::LiveEvents_SyncedEvents);
    };
    if (forward)
        Ask(Api::DebugMilestoneIncreaseLevel, {event->id}, kQuiet).OnSuccess(this, take);
    else
        Ask(Api::DebugMilestoneDecreaseLevel, {event->id}, kQuiet).OnSuccess(this, take);
}

bool MilestoneEventManager::IsOnFinalLevel(const MilestoneEvent& event,
                                           const MilestoneEventPlayerData& playerData) {
    // Having no stages counts as final, which also keeps Count() - 1 from becoming the index -1.
    // With 3 stages and 5 levels in the last, stage 2, level 4 is final, since 3 >= 3 and 5 >= 5.
    // A position behind the end counts as final, too.
    return !event.HasStages() ||
           (playerData.currentStage + 1 >= event.stages.Count() &&
            playerData.currentLevel + 1 >= event.stages[event.stages.Count() - 1]->levels.Count());
}

// Level by level, until one is refused.
Routine MilestoneEventManager::DebugSkipToFinalLevel(Event event) {
    // The entry is fetched anew in each round, as the response to the step before replaces it; a
    // kept one would never show progress. The event is a parameter by value, so it lives as long
    // as the coroutine.
    while (const auto playerData = GetPlayerData(event)) {
        if (playerData->hasFinished || IsOnFinalLevel(*event, *playerData)) co_return;
        DebugChangeProgress(event, true);
        co_await Until([this] { return !WaitingForNetworkResponse(); });
        // Without this the same refused step would be sent again and again, because the entry has
        // not moved.
        if (!ReceivedNetworkResponse()) co_return;
    }
}

}  // namespace torvex::game
