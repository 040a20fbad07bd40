// The races of ghost events: who is offered, the ghost's way here, the result, and other tries.
#include "core/events/game_event_codes.h"
#include "engine/uikit/screens/screen_base.h"
#include "game/base/kept_requests.h"
#include "game/base/live_event_analytics.h"
#include "game/base/race_analytics.h"
#include "game/cars/car_controller.h"
#include "game/clubs/club_manager.h"
#include "game/data/api/pvg.h"
#include "game/data/cars/car_rules.h"
#include "game/data/wire/economy.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/end_race_content.h"
#include "game/live_events/ghost_race_result.h"
#include "game/live_events/ghost_requester.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/live_events/race_messages.h"
#include "game/player/season_goals.h"

namespace torvex::game {
namespace {

using Category = Analytics::CurrencyContextCategory;

// Takes a ghost race from the offer of opponents to its result, and handles quits, retries,
// rematches and tickets. Matchmaking turns the backend's records into opponents, NetworkRaceStart
// fetches the recording of the chosen one, and SetRaceStartData puts that opponent into the
// payload of the current race. NetworkRaceEnd prepares the result and returns the function that
// sends it. A retry or rematch comes back through TakeRestart, which gives a copy of the payload
// the new token and calls SetRaceStartData again. Answers with an event and an entry pass through
// ReceivePVGNetworkResponse.
void SetCurrencyContext(Category category, const PvGEvent& event, bool withTier = true) {
    // Only the race reward leaves the tier out; its last field is then empty.
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::PvG, category, event.name.value_or(""),
                                  event.id.ToString(), withTier ? Format("{0}", event.tier) : "");
}

// Retries, rematches and ticket refills send this along. Registering does its own check, which
// includes the goal of entering an event.
bool MaySpendGoalsProgress() { return IsGoalTypeActive({GoalTypeEnum::Spend, GoalTypeEnum::Hold}); }

}  // namespace

// ---------------------------------------------------------------- opponents

void PVGEventManager::NetworkMatchmake(const Shared<PvGEvent>& event, const Shared<UserCar>& car) {
    if (!event || !car) return;
    const auto& club = Game::ClubManager()->UserClub();
    // A player without a club sends a default Guid.
    const Guid clubId = club && club->Club ? club->Club->clubId : Guid();
    Ask(Api::PvGMatchmake, {event->id, car->userCarId, clubId})
        .OnSuccess(this, [this](const PvGMatchmakeResponse& response) {
            Receive(response.pvgEventPlayerData);
            if (response.fuel) EventRouter::Route(GameEventCode::Network_ReceivedFuel, response.fuel);
            const auto offer = Make<PVGMatchmakeSucessData>();
            offer->m_race_token = response.raceToken;
            offer->m_player_score = response.playerScore;
            offer->m_race_opponents = CreateRaceOpponentData(response.opponents);
            EventRouter::Route(GameEventCode::PVG_MatchmakeSuccess, offer);
        });
}

// Null records and those whose car isn't in the database are logged and skipped. The result can
// therefore be shorter than the offer, and an index in it needn't be the slot that the backend
// used.
List<Shared<PVGRaceOpponentData>> PVGEventManager::CreateRaceOpponentData(
    const List<Shared<PvGMatchmakeOpponent>>& offered) const {
    const auto opponents = List<Shared<PVGRaceOpponentData>>::New();
    for (int i = 0; i < offered.Count(); ++i) {
        const Shared<PvGMatchmakeOpponent>& record = offered[i];
        if (!record) {
            Debug::LogError("PVGEventManager:CreateRaceOpponentData - null opponent received in slot {0}", i);
            continue;
        }
        const Shared<CarData> car = CarDatabase::GetByGUID(record->carId);
        if (!car) {
            Debug::LogError(
                "PVGEventManager:CreateRaceOpponentData - null CarData ({0}) for opponent in slot {1}",
                record->carId, i);
            continue;
        }
        const auto opponent = Make<PVGRaceOpponentData>();
        opponent->m_opponent = record;
        opponent->m_car = car;
        opponent->m_carVariant = GhostOpponent::VariantOf(car, *record);
        const auto most = static_cast<float>(CarRules::CalculateMaxPPWithoutAugments(car));
        // Rounds down, then keeps the value within what the car can have. With limits of 300 and
        // 500, 412.7 becomes 412, 530 becomes 500 and 250 becomes 300. It is written into the
        // record that the opponent shares, so SetRaceStartData later enters the race with the
        // corrected value.
        record->pp = std::max(std::min(std::floor(record->pp), most),
                              static_cast<float>(CarRules::CalculateMinPP(car)));
        opponents.Add(opponent);
    }
    return opponents;
}

// ---------------------------------------------------------------- the start

namespace {

// Whether a recording lasts as long as the rival's card says, so that nobody meets a drive that can't be beaten.
bool KeepsTime(const Ghost& drive, float promised) {
    constexpr float kTolerance = 1;  // seconds
    // Without a promised time there is nothing to compare, and the recording passes.
    if (promised <= 0) return true;
    const auto& samples = drive.TransformSamples.Samples();
    // The samples have to reach nearly to the finish. For a promised 12.5 seconds the last one
    // must be later than 11.5, so a recording that breaks off at 8 fails, as does one without
    // samples.
    const bool isWhole = !samples.empty() && samples.back().Time > promised - kTolerance;
    // A duration of 0 or less counts as not given, and the samples alone decide. Otherwise it must
    // differ by less than a second: for 12.5 promised, 13.2 passes and 13.5 doesn't.
    return isWhole && (drive.RaceDuration <= 0 || std::abs(drive.RaceDuration - promised) < kTolerance);
}

}  // namespace

// The screen goes on once the opponent has a ghost configuration.
void PVGEventManager::NetworkRaceStart(const Shared<PvGEvent>& event,
                                       const Shared<PVGRaceOpponentData>& opponent) {
    // The callback keeps its own copy of the handle, so it ends this request even if m_request has
    // since moved on to another. The opponent must have its record by now, as the address and the
    // promised time come from it.
    const RequestHandle request = m_request = RequestHandle::Begin();
    const auto finish = [event, opponent, request](const GhostRequester::Result& result) {
        // Attempts that failed before a usable recording arrived aren't reported, only those that
        // left the rival to be replayed as AI.
        if (!result.failures.empty() && result.config.ReplayAsAI()) {
            // The two lists run in parallel: the same index means the same attempt.
            std::vector<int> codes;
            std::vector<std::string> messages;
            for (const GhostRequester::FailedAttempt& attempt : result.failures) {
                codes.push_back(attempt.status);
                messages.push_back(attempt.error);
            }
            Analytics::PvGEvents::GhostDownloadFailed(event, opponent->m_opponent, codes, messages);
        }
        const Shared<Ghost>& drive = result.config.Ghost;
        // A result without a recording passes, since there is no drive to check, and its
        // configuration is kept as it came.
        const bool isHonest = !drive || KeepsTime(*drive, opponent->m_opponent->finishTime);
        if (!isHonest)
            Debug::LogError("The recording of {0} isn't the drive that was promised.", drive->VantorID);
        // The opponent gets a configuration in either case, a default one if the recording was
        // turned down, because the screen waits for it. It is set before the request ends, so
        // whoever reacts to the end finds it in place.
        opponent->SetGhostConfig(isHonest ? result.config : GhostConfig());
        request.End(true);
    };
    Start("Fetch ghost", GhostRequester::GetGhost(opponent->m_opponent->ghostURL.value_or(""),
                                                  GhostRequester::AfterTimeout::GiveUp, finish));
}

void PVGEventManager::SetRaceStartData(const Shared<PvGEvent>& event,
                                       const Shared<PVGRaceOpponentData>& opponent,
                                       const Shared<RaceEventPayload>& payload) {
    const Shared<TierEvent> races = GetTierEventForEvent(event);
    // If the event has no race on the map, this step is left out and the opponent still goes into
    // the payload.
    if (races && !races->RaceEvents.IsEmpty())
        if (const auto race =
                RaceEventsDatabase::GetRaceEventByGUID(races->RaceEvents.First()->RaceEventGuid))
            opponent->EnterRace(*race, opponent->m_opponent->pp);
    // Replaces the whole list, so that a restart doesn't add a second rival. NetworkRaceEnd takes
    // the first one.
    payload->PVGRaceOpponents = {opponent};
    CurrentRace::SetRaceEventPayload(payload);
}

// ---------------------------------------------------------------- the end

namespace {

void ReportMissingDrive(const CurrentRace& race, const Shared<PvGEvent>& event,
                        const PVGRaceOpponentData& opponent) {
    using enum Analytics::PvGEvents::GhostUploadSkippedReason;
    // Tells the two causes of an empty drive apart: a ghost that exists couldn't be turned into
    // bytes, and one that is missing is put down to a reset of the car.
    const bool isRecorded = static_cast<bool>(race.PlayerCar->RecordedGhost());
    Debug::LogWarning(isRecorded ? "PVGEventManager:NetworkRaceEnd - unable to serialise the ghost to binary "
                                   "data, so it can't be uploaded."
                                 : "PVGEventManager:NetworkRaceEnd - ghost is null, probably due to car "
                                   "reset, so it can't be uploaded.");
    Analytics::PvGEvents::GhostUploadSkipped(
        event, opponent.m_opponent, {opponent.m_carLevels, opponent.m_carAugmentsEquipped}, race.RaceDuration,
        isRecorded ? UnableToSerialize : PlayerResetDuringRace);
}

}  // namespace

// Works in two steps. The call itself fills in and prepares the result; the returned function adds
// the recorded drive and sends it. A null function means that there is nothing to send.
std::function<void()> PVGEventManager::NetworkRaceEnd(const CurrentRace& race,
                                                      const Shared<RaceEventPayload>& payload) {
    const Shared<PvGEvent> event = PVGEventForTierEvent(payload->TierEvent());
    const Shared<PvGEventPlayerData> entry = PlayerDataForEvent(event);
    if (!event || !entry || payload->PVGRaceOpponents.empty()) {
        Debug::LogError("PVGEventManager:NetworkRaceEnd - the race's event, entry or opponent is gone.");
        return nullptr;
    }
    const Shared<PVGRaceOpponentData> opponent = payload->PVGRaceOpponents.front();
    const Shared<PvGMatchmakeOpponent>& ghost = opponent->m_opponent;

    PvGEndRaceRequest result;
    if (!FillGhostRaceResult(race, *opponent, ghost->ghostId, ghost->ghostURL, result)) return nullptr;
    result.eventId = event->id;
    result.bucketId = entry->bucketId;
    // The hash is made from the encoded request, so the event and bucket must be filled in before
    // this. A field changed afterwards would no longer match it.
    RaceMessages::AddPayloadHash(result, EncodeRequest(Api::PvGEndRace, &result).payload);

    const auto take = [this](const PvGEndRaceResponse& response) {
        RaceMessages::ReceiveEndRaceResponseContent(response);
        ReceivePVGNetworkResponse(response.pvgEvent, response.pvgEventPlayerData, response.leaderboard);
        ReceivePVGRaceHistoryEntries(response.pvgEvent, response.raceHistory);
    };
    // The race is held by reference and has to outlive the returned function; the opponent, event
    // and ghost are held as shared copies. Prepare runs at once, when the function is made, not
    // when it is called.
    return [=, this, &race, report = Prepare(Api::PvGEndRace, result)]() mutable {
        const std::string drive = TakeRecordedDrive(race, ghost->ghostId);
        // A missing drive is only reported. The result is sent all the same, with nothing recorded
        // attached.
        if (drive.empty()) ReportMissingDrive(race, event, *opponent);
        report.Attach(drive);
        SetCurrencyContext(Category::PvGRaceReward, *event, false);
        m_request = report.Send(kQuiet).OnSuccess(this, take);
    };
}

// Shared by results, quits and restarts, so that all three take over entry, event and standings in
// the same order.
void PVGEventManager::ReceivePVGNetworkResponse(const Shared<PvGEvent>& event,
                                                const Shared<PvGEventPlayerData>& playerData,
                                                const Leaderboard& leaderboard) {
    Receive(playerData);
    Receive(event);
    ReceivePVGEventLeaderboardEntries(event, leaderboard);
}

// ---------------------------------------------------------------- giving up

void PVGEventManager::NetworkRaceQuit(const Shared<PvGEvent>& event,
                                      const Shared<PVGRaceOpponentData>& opponent, bool isQuiet) {
    const Shared<PvGEventPlayerData> entry = PlayerDataForEvent(event);
    if (!entry) return;
    // The opponent is unknown when the quit is found after a sync; a default Guid then stands in
    // for the ghost.
    const Guid ghostId = opponent && opponent->m_opponent ? opponent->m_opponent->ghostId : Guid();
    Ask(Api::PvGQuitRace, {event->id, entry->bucketId, ghostId}, isQuiet)
        .OnSuccess(this, [this](const PvGQuitRaceResponse& response) {
            ReceivePVGNetworkResponse(response.pvgEvent, response.pvgEventPlayerData, response.leaderboard);
            ReceivePVGRaceHistoryEntries(response.pvgEvent, response.raceHistory);
        });
}

// The game ended during a race, and the backend still waits for the result.
void PVGEventManager::CheckForPreviouslyQuitRaces() {
    // A kept request may hold the result of that very race. Quitting now would count as a loss a
    // race that the player may have won.
    if (!KeptRequest::OfPlayer().empty()) return;  // it may be on its way
    for (const Shared<EventBase>& event : Events(AllEvents())) {
        const Shared<PvGEventPlayerData> entry = PlayerDataForEvent(event);
        // Only an entry that the backend still lists as in progress is given up, and only while
        // its event is running. It is done quietly, as the player didn't ask for it.
        if (entry && entry->challengeInProgress && IsInTimeWindow(event))
            NetworkRaceQuit(event.As<PvGEvent>(), nullptr, kQuiet);
    }
}

// ---------------------------------------------------------------- once more

void PVGEventManager::TakeRestart(const PvGRaceRestart& response,
                                  const Shared<PVGRaceOpponentData>& opponent) {
    // The answer to a restart is passed on without standings.
    ReceivePVGNetworkResponse(response.pvgEvent, response.pvgEventPlayerData, nullptr);
    const Shared<RaceEventPayload> pending = CurrentRace::RaceEventPayload();
    // The entry and event have been taken by now; without a pending race there is just nothing to
    // start again.
    if (!pending) return;
    // The new token goes into a copy, so whoever still holds the old payload keeps the token of
    // the race it belongs to.
    const auto payload = RaceEventPayload::Copy(pending);
    payload->NetworkRaceToken = response.raceToken;
    // The answer may come without an event; the one known for the pending race then serves.
    SetRaceStartData(response.pvgEvent ? response.pvgEvent : PVGEventForTierEvent(pending->TierEvent()),
                     opponent, payload);
}

void PVGEventManager::NetworkRaceRetry(Payment payment, const Shared<PvGEvent>& event,
                                       const Shared<PVGRaceOpponentData>& opponent) {
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    const Shared<RaceEventPayload>& pending = CurrentRace::RaceEventPayload();
    // No request goes out here, so the response flags are reset rather than left as an earlier
    // request set them.
    if (!event || !car || !pending) return ResetNetworkResponseBools();
    // The race being left is named by the token in its payload, so a retry needs a pending race
    // from the start.
    const PvGRetryRequest request{event->id, car->userCarId, pending->NetworkRaceToken,
                                  MaySpendGoalsProgress()};
    if (payment == Payment::Gold) {
        SetCurrencyContext(Category::PvGRetryForGold, *event);
        Ask(Api::PvGRetryForGold, request)
            .OnSuccess(this, [this, event, opponent](const PvGRetryResponse& response) {
                Analytics::Race::RaceRetryGold(event->goldRetry, {});
                TakeRestart(response, opponent);
            });
    } else if (payment == Payment::PVGRematch) {
        SetCurrencyContext(Category::PVGRetryForAd, *event);
        Ask(Api::PvGRetryForAd, request)
            .OnSuccess(this, [this, opponent](const PvGRewardedAdRetryResponse& response) {
                Analytics::Race::RaceRetryAd({});
                TakeRestart(response, opponent);
                // Sent after TakeRestart, so that listeners already find the payload with the new
                // token.
                EventRouter::Route(GameEventCode::Network_PVGRematchAdCompleted,
                                   Make<TypedRewardedAd>(Payment::PVGRematch, response.rewardedAd));
            });
    }
}

void PVGEventManager::NetworkRaceRematch(Payment payment, const Shared<PvGEvent>& event,
                                         const Shared<PVGRaceOpponentData>& opponent) {
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    const Shared<PvGEventPlayerData> entry = PlayerDataForEvent(event);
    if (!car || !entry) return ResetNetworkResponseBools();
    const Guid ghostId = opponent && opponent->m_opponent ? opponent->m_opponent->ghostId : Guid();
    // A finished race is named by its ghost and by the rematch token and history key of the
    // player's entry, not by the payload's token as in a retry. The entry must therefore be the
    // one that followed the result.
    const PvGRematchRequest request{event->id,
                                    entry->bucketId,
                                    ghostId,
                                    car->userCarId,
                                    entry->rematchToken,
                                    entry->historyKey.value_or(""),
                                    MaySpendGoalsProgress()};
    if (payment == Payment::Gold) {
        SetCurrencyContext(Category::PvGRematchForGold, *event);
        Ask(Api::PvGRematchForGold, request)
            .OnSuccess(this, [this, event, opponent](const PvGRematchResponse& response) {
                Analytics::Race::RaceRematchGold(event->goldRetry, {});
                TakeRestart(response, opponent);
            });
    } else if (payment == Payment::PVGRematch) {
        // As with a retry, a payment other than gold or this advert sends nothing.
        SetCurrencyContext(Category::PVGRematchForAd, *event);
        Ask(Api::PvGRematchForAd, request)
            .OnSuccess(this, [this, opponent](const PvGRewardedAdRematchResponse& response) {
                Analytics::Race::RaceRematchAd({});
                TakeRestart(response, opponent);
                EventRouter::Route(GameEventCode::Network_PVGRematchAdCompleted,
                                   Make<TypedRewardedAd>(Payment::PVGRematch, response.rewardedAd));
            });
    }
}

// ---------------------------------------------------------------- tickets

void PVGEventManager::NetworkRefillTickets(const Shared<EventBase>& base) {
    const Shared<PvGEvent> event = base.As<PvGEvent>();
    if (!event) return;
    // Reported when the player asks for the tickets; the sound and the event wait for the
    // backend's answer.
    Analytics::PvGEvents::TicketPurchase(event);
    SetCurrencyContext(Category::PvGBuyTickets, *event);
    Ask(Api::PvGRefillTickets, {event->id, MaySpendGoalsProgress()})
        .OnSuccess(this, [this](const PvGRefillTicketsResponse& response) {
            PlaySound(SoundClipNames::Purchase);
            Receive(response.pvgEventPlayerData);
            EventRouter::Route(GameEventCode::PVG_RefilledTicketsForEvent, response.pvgEventPlayerData);
        });
}

void PVGEventManager::NetworkAddTicket(Payment payment, const Shared<PvGEvent>& event) {
    // Tickets for gold go through NetworkRefillTickets; here any payment but the ticket advert is
    // ignored.
    if (!event || payment != Payment::PVGTicket) return;
    SetCurrencyContext(Category::PVGAdForTicket, *event);
    Ask(Api::PvGTicketForAd, {event->id})
        .OnSuccess(this, [this, payment](const AdPvGTicketResponse& response) {
            Receive(response.eventPlayerData);
            // The entry is received first, then the new tickets are announced, and the advert's
            // completion comes last, so its listeners run when the tickets are already there.
            EventRouter::Route(GameEventCode::PVG_RefilledTicketsForEvent, response.eventPlayerData);
            EventRouter::Route(GameEventCode::Network_PVGTicketAdCompleted,
                               Make<TypedRewardedAd>(payment, response.rewardedAd));
        });
}

}  // namespace torvex::game
