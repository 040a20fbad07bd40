/*
 * Puts ladders, which are climbed rung by rung against a grid of opponents, on the map and carries
 * the player's requests about them to the server. The ladder event brings the current rung itself
 * and the player's entry brings its number; the two must match, as CreateRaceEventData builds one
 * race from both. Responses are handed to Receive before listeners are told. The usual path is
 * NetworkRegister, NetworkRaceStart, whose token TakeStart takes over, and NetworkRaceEnd, until
 * NetworkCompleteLadder removes the entry.
 */
#include "game/live_events/pve_ladder_manager.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/screens/screen_base.h"
#include "game/base/live_event_analytics.h"
#include "game/customisation/car_customisation.h"
#include "game/data/api/ladders.h"
#include "game/data/wire/sync_response.h"
#include "game/live_events/end_race_content.h"
#include "game/live_events/race_messages.h"
#include "game/player/season_goals.h"

namespace torvex::game {
namespace {

using Category = Analytics::CurrencyContextCategory;
// Used for the warning in AddOpponents; it does not limit how many opponents are added.
constexpr int kGridSlots = 8;

void SetCurrencyContext(Category category, const LadderEvent& ladder, bool withTier = true) {
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::PvE, category, ladder.name.value_or(""),
                                  ladder.id.ToString(), withTier ? Format("{0}", ladder.tier) : "");
}

// "Halden_Coupe/Default" is how the car leaves the factory, "Halden_Coupe/Rival1" a look of its own. Empty when there is
// no such look.
std::string VariantNamed(const std::string& name, const Shared<CarData>& car) {
    // For a look of its own each slash becomes two underscores, so "Halden_Coupe/Rival1" is loaded
    // as "Halden_Coupe__Rival1". The load just proves that the asset exists; what is returned is
    // its name. A missing car or a name without a slash gives the empty string, which AddOpponents
    // takes as a reason to leave the opponent out.
    const size_t slash = name.find('/');
    if (!car || slash == name.npos) return "";
    if (name.substr(slash + 1) == "Default") return car->BaseVariantName;
    std::string asset;
    for (const char letter : name) asset += letter == '/' ? std::string("__") : std::string(1, letter);
    return CarVariant::Load(asset) ? asset : "";
}

void AddOpponents(const LadderRung& rung, const std::string& ladderName, RaceEventData& race) {
    // Slot numbers start at 1 at the lowest, even if the rung says 0 or less. An opponent's
    // position is added to this start: with start 3, position 0 stands in slot 3 and position 2 in
    // slot 5.
    const int32_t start = std::max(rung.opponentsStartIndex, 1);
    for (const Shared<LadderOpponent>& opponent : rung.opponents) {
        if (!opponent) continue;
        const std::string variant = opponent->variant.value_or("");
        const Shared<CarData> car =
            opponent->carGUID().IsValid() ? CarDatabase::GetByGUID(opponent->carGUID()) : nullptr;
        const std::string look = VariantNamed(variant, car);
        // Tested before the first Add, so an opponent that is left out adds to none of the four
        // lists below.
        if (look.empty()) {
            Debug::LogError("Could not add opponent {0}-{1} specified for PVE ladder {2}", opponent->carId,
                            variant, ladderName);
            continue;
        }
        // The four lists belong together by index: entry 2 of each describes the same opponent.
        // Whoever adds to one must add to the others, which is why even the unused params get an
        // empty string.
        race.OpponentCarModels.Add(car->ModelName);
        race.OpponentCarVariants.Add(look);
        race.OpponentCarParams.Add("");
        race.OpponentGridSlotsInUse.Add(start + opponent->position);
    }
    // Counts the opponents really added, which can be fewer than the rung names.
    const int32_t count = race.NumOpponentCarVariantsInUse = race.OpponentCarVariants.Count();
    // Reckons with opponents in consecutive slots, so the last one is start + count - 1. From
    // start 3, six opponents end in slot 8 and fit; seven would need slot 9 and are logged. They
    // stay in the race all the same.
    if (count + start - 1 > kGridSlots)
        Debug::Log("There are more opponents {0} than available grid slots (total {1}) with start index {2}",
                   count, kGridSlots, start);
}

}  // namespace

DESCRIBE(PVELadderManager, IRaceEventManager) {}

PVELadderManager::PVELadderManager()
    : IRaceEventManager({.type = RaceEventType::LiveLadder,
                         .criteriaName = "PVELadder",
                         .slots = &TierData::PvELadderEventSlotted,
                         .hubList = &TierData::PvELadderEventHubList,
                         .candidateSlots = {MapSlotIndex::LiveLadder1, MapSlotIndex::LiveLadder2,
                                            MapSlotIndex::LiveLadderGlobal1, MapSlotIndex::LiveLadderGlobal2,
                                            MapSlotIndex::LiveLadderGlobal3},
                         .removed = GameEventCode::PVE_EventRemoved,
                         .isSetUpOnArrival = true}) {}

void PVELadderManager::Subscribe() {
    IRaceEventManager::Subscribe();
    Follow(GameEventCode::Network_ReceivedPVELadders, GameEventCode::Network_ReceivedPVELaddersPlayerData,
           &SyncEventsResponse::ladderEvents, &SyncEventsResponse::ladderPlayerData);
}

// ---------------------------------------------------------------- on the map

int32_t PVELadderManager::RungOf(const EventBase& event) const {
    // Rungs count from 0, so a player without an entry is treated like one on the first rung.
    const auto entry = PlayerDataForEvent(GetEvent(event.id));
    return entry ? entry->rung : 0;
}

Shared<LiveEventRace> PVELadderManager::NextRace(const EventBase& event) const {
    // The rung is part of the event and is not looked up by the player's number. After a step on
    // the ladder the event therefore has to be received again along with the entry.
    return static_cast<const LadderEvent&>(event).currentRung;
}

std::vector<Shared<RaceEventReward>> PVELadderManager::CreateRewards(const EventBase& event) const {
    // The list keeps the order of the event's rewards, because CreateRaceEventData picks from it
    // with the rung's number as index.
    std::vector<Shared<RaceEventReward>> rewards;
    for (const Shared<LiveEventRaceReward>& reward : static_cast<const LadderEvent&>(event).rewards)
        rewards.push_back(LiveEventUtil::CreateRaceEventReward(reward, event.name.value_or("")));
    return rewards;
}

Shared<RaceEventData> PVELadderManager::CreateRaceEventData(const EventBase& event, const Placed& placed) {
    const auto& ladder = static_cast<const LadderEvent&>(event);
    const Shared<LadderRung>& rung = ladder.currentRung;
    if (!rung) return nullptr;
    const int32_t index = RungOf(event);

    const Shared<RaceEventData> race = RaceFrom(*rung);
    // The rung is shown from 1 and held at the total. In a ladder of 10 in tier 3, rung 4 gives
    // "T3", the display name and "5/10"; a completed one, with rung 10, gives "10/10" and not
    // "11/10".
    race->Name = Format("T{0} {1} {2}/{3}", ladder.tier, placed.tierEvent->DisplayName,
                        std::min(index + 1, ladder.totalRungs), ladder.totalRungs);
    // The rung's number goes into the id along with the ladder's, as all the rungs share the one
    // event.
    race->ID = LiveEventUtil::CreateRaceEventGUID(ladder.id, index);
    race->Tier = ladder.tier;
    AddOpponents(*rung, ladder.name.value_or(""), *race);
    race->OpponentUpgradeMin = rung->opponentsMinUpgradeProgression;
    race->OpponentUpgradeMax = rung->opponentsMaxUpgradeProgression;
    race->OpponentSeed = rung->seed;
    const auto place = static_cast<size_t>(index);
    // A completed ladder has a rung number equal to its total, which can lie behind the last
    // reward. RewardID is then left as RaceFrom made it.
    if (place < placed.rewards.size() && placed.rewards[place]) race->RewardID = placed.rewards[place]->m_id;
    AddEntryCriteria(*race, rung->entryCriteria);
    return race;
}

// A completed one is listed on request, and one that is over for this player, too.
bool PVELadderManager::IsActive(const EventBase& event, bool isOpen, bool includeCompletedEvents) const {
    const auto& ladder = static_cast<const LadderEvent&>(event);
    const auto entry = PlayerDataForEvent(GetEvent(event.id));
    // Rung 9 of 10 is still to be raced, rung 10 means that the ladder is done. Without an entry
    // an open ladder is always listed.
    if (isOpen) return includeCompletedEvents || !entry || entry->rung < ladder.totalRungs;
    // The time that counts here is the end in the player's entry, so a closed ladder the player
    // never entered is not listed even on request.
    return includeCompletedEvents && entry && Game::ServerUtcDateTime() > entry->endDateTime;
}

void PVELadderManager::CarryOver(const EventBase& older, EventBase& newer) const {
    auto& requirements = static_cast<LadderEvent&>(newer).carRequirements;
    // A newer event that brings requirements keeps its own. Just when it has none are those of the
    // older one taken over, so that an update without them does not lose what was known.
    if (!requirements.IsEmpty()) return;
    const auto& known = static_cast<const LadderEvent&>(older).carRequirements;
    if (known.IsEmpty()) return;
    // A new list is filled with clones, so the older and the newer event share neither the list
    // nor the requirements, and a change to one leaves the other alone.
    requirements = List<Shared<CarRequirement>>::New();
    for (const Shared<CarRequirement>& requirement : known) requirements.Add(requirement.Clone());
}

// ---------------------------------------------------------------- questions

bool PVELadderManager::IsEventCompleted(const Shared<LadderEvent>& event) const {
    const auto entry = PlayerDataForEvent(event);
    // The rung counts from 0, so it equals the total once the last rung, total - 1, has been won.
    return entry && entry->rung == event->totalRungs;
}

std::vector<Shared<RaceEventReward>> PVELadderManager::RaceEventRewardsForLadderEvent(
    const Shared<LadderEvent>& event) const {
    const Placed* placed = FindPlaced(event);
    // Returns a copy, so callers may change it without touching the placed ladder. One that is not
    // placed gives an empty list.
    return placed ? placed->rewards : std::vector<Shared<RaceEventReward>>();
}

DateTime PVELadderManager::GetEventEndDate(const Shared<EventBase>& event) const {
    const auto entry = PlayerDataForEvent(event);
    // The player's own end goes before the event's, which applies as long as there is no entry.
    return entry ? entry->endDateTime : IRaceEventManager::GetEventEndDate(event);
}

IRaceEventManager::Ending PVELadderManager::HasEventEndedOrCompleted(const Shared<EventBase>& event) const {
    // The base class answers for the ending; what is replaced here is the part about completion,
    // which depends on the player's rung.
    Ending ending = IRaceEventManager::HasEventEndedOrCompleted(event);
    ending.completed = IsEventCompleted(event.As<LadderEvent>());
    return ending;
}

bool PVELadderManager::OpenedEventHasEndedPopup(const Shared<RaceEventPayload>& payload) const {
    if (!payload || !RaceEventTypeExtensions::IsLiveLadderEvent(payload->RaceEventType())) return false;
    const Shared<LadderEvent> ladder = LadderEventForTierEvent(payload->TierEvent());
    // The player's progress is asked about along with the time, where the milestones' version of
    // this method looks at the end date alone.
    if (!HasEventEndedOrCompleted(ladder)) return false;
    OpenEventHasEndedPopup(*ladder, LocalisationKeys::LADDER_REMATCH_AFTER_EVENT_END_POPUP_MESSAGE);
    return true;
}

// ---------------------------------------------------------------- requests

void PVELadderManager::NetworkRegister(const Shared<EventBase>& event, const Shared<UserCar>& car) {
    const Shared<LadderEvent> ladder = event.As<LadderEvent>();
    // The two checks come before the currency context is set, so a refused call leaves the context
    // of an earlier request as it was.
    if (!ladder || !car) return;
    SetCurrencyContext(Category::PvERegistration, *ladder);
    const bool hasGoals =
        IsGoalTypeActive({GoalTypeEnum::EnterLadderEvent, GoalTypeEnum::Spend, GoalTypeEnum::Hold});
    Ask(Api::LadderRegister, {ladder->id, car->userCarId, hasGoals})
        .OnSuccess(this, [this, ladder, car](const LadderRegisterResponse& response) {
            Analytics::PvELadder::Register(ladder, car);
            Receive(response.ladderPlayerData);
            Receive(response.ladderEvent);
            // The payload is a list in which the ladder comes first and the entry second;
            // listeners depend on that order. Both have been received by now.
            EventRouter::Route(GameEventCode::PVE_RegisteredForLadder,
                               List<Value>{response.ladderEvent, response.ladderPlayerData});
        });
}

void PVELadderManager::TakeStart(const ILadderStartRaceResponse& response) {
    // A start, a rematch for an ad and a retry all end up here, since their responses share this
    // base. A change to how a race is taken over therefore applies to the three of them.
    Receive(response.ladderPlayerData);
    TakeRace(response.raceToken, response.fuel);
}

void PVELadderManager::NetworkRaceStart(const Shared<TierEvent>& tierEvent, const Shared<UserCar>& car) {
    const Shared<LadderEvent> ladder = LadderEventForTierEvent(tierEvent);
    // The flags are reset when nothing is sent, so that a caller who looks at them next does not
    // take an older response for the one to this call.
    if (!ladder || !car) return ResetNetworkResponseBools();
    Ask(Api::LadderStartRace, {ladder->id, car->userCarId})
        .OnSuccess(this, [this](const LadderStartRaceResponse& response) { TakeStart(response); });
}

void PVELadderManager::NetworkRaceRematchForAd(const Shared<TierEvent>& tierEvent,
                                               const Shared<UserCar>& car) {
    const Shared<LadderEvent> ladder = LadderEventForTierEvent(tierEvent);
    if (!ladder || !car) return ResetNetworkResponseBools();
    Ask(Api::LadderRematchForAd, {ladder->id, car->userCarId})
        .OnSuccess(this, [this](const LiveLadderAdRematchResponse& response) {
            // Comes before the ad is reported, so that the new token has been taken when listeners
            // hear of it.
            TakeStart(response);
            EventRouter::Route(
                GameEventCode::Network_RaceRematchAdCompleted,
                Make<TypedRewardedAd>(TypedRewardedAd::RewardType::Rematch, response.rewardedAd));
        });
}

void PVELadderManager::NetworkRaceRetry(const Shared<TierEvent>& tierEvent) {
    const Shared<LadderEvent> ladder = LadderEventForTierEvent(tierEvent);
    // A retry belongs to the race that is running, whose token is in the current payload. Without
    // that payload there is nothing to name to the server, and the call ends like one without a
    // ladder.
    const Shared<RaceEventPayload>& pending = CurrentRace::RaceEventPayload();
    if (!ladder || !pending) return ResetNetworkResponseBools();
    Ask(Api::LadderRetryRace, {ladder->id, pending->NetworkRaceToken})
        .OnSuccess(this, [this](const LadderStartRaceResponse& response) { TakeStart(response); });
}

std::function<void()> PVELadderManager::NetworkRaceEnd(const CurrentRace& race,
                                                       const Shared<RaceEventPayload>& payload) {
    const Shared<LadderEvent> ladder = LadderEventForTierEvent(payload->TierEvent());
    LadderEndRaceRequest result;
    RaceMessages::FillRaceResult(race, result);
    // The result can be sent even if the tier event no longer leads to a ladder, as the payload
    // keeps the event's id. It has to be set before the hash on the next line, which is made from
    // the encoded request.
    result.eventId = ladder ? ladder->id : payload->LiveEventId();
    RaceMessages::AddPayloadHash(result, EncodeRequest(Api::LadderEndRace, &result).payload);

    const auto take = [this](const LadderEndRaceResponse& response) {
        RaceMessages::ReceiveEndRaceResponseContent(response);
        Receive(response.ladderPlayerData);
        Receive(response.ladderEvent);
    };
    // The request is prepared now and sent when the caller runs the function. Nothing in the
    // lambda uses the race, so unlike the milestones' version it may be called after the race is
    // gone.
    return [=, this, report = Prepare(Api::LadderEndRace, result)] {
        // Without a ladder the currency context is left as it is, but the result still goes out.
        if (ladder) SetCurrencyContext(Category::PvERaceReward, *ladder, false);
        m_request = report.Send(kQuiet).OnSuccess(this, take);
    };
}

void PVELadderManager::NetworkRefillTickets(const Shared<EventBase>& event) {
    const Shared<LadderEvent> ladder = event.As<LadderEvent>();
    if (!ladder) return;
    SetCurrencyContext(Category::PvEBuyTickets, *ladder);
    Ask(Api::LadderRefillTickets, {ladder->id, IsGoalTypeActive({GoalTypeEnum::Spend, GoalTypeEnum::Hold})})
        .OnSuccess(this, [this, ladder](const LadderRefillTicketsResponse& response) {
            Analytics::PvELadder::TicketPurchase(ladder);
            PlaySound(SoundClipNames::Purchase);
            // The refilled entry is received first and then routed, so this manager and the
            // event's payload tell listeners the same.
            Receive(response.ladderPlayerData);
            EventRouter::Route(GameEventCode::PVE_RefilledTicketsForLadder, response.ladderPlayerData);
        });
}

void PVELadderManager::NetworkCompleteLadder(const Shared<LadderEventPlayerData>& playerData) {
    if (!playerData) return;
    Ask(Api::LadderComplete, {{playerData->eventId}})
        .OnSuccess(this, [this, playerData](const LadderCompleteResponse& response) {
            // The entry goes even when the response names no ladder; in that case the method ends
            // on the next line, and PVE_CompletedLadder is not routed.
            RemovePlayerData(playerData->eventId);
            if (response.events.IsEmpty() || !response.events.First()) return;
            const Shared<LadderEvent>& ladder = response.events.First();
            // The callback refers to the ladder inside the response and is good only while this
            // handler runs. The entry has been removed by now, so listeners get the captured one.
            Forget(ladder, [&] {
                EventRouter::Route(GameEventCode::PVE_CompletedLadder, List<Value>{ladder, playerData});
            });
        });
}

// ---------------------------------------------------------------- developers

void PVELadderManager::DebugUnregister(const Shared<EventBase>& event) {
    if (!event) return;
    Ask(Api::DebugLadderUnregister, {event->id}, kQuiet).OnSuccess(this, [this, event](const BaseResponse&) {
        // The response has no entry to receive, so the old one is removed by the event's id. The
        // event is captured to keep it alive until then.
        RemovePlayerData(event->id);
    });
}

void PVELadderManager::DebugRefillTickets(const Shared<EventBase>& event) {
    if (!event) return;
    Ask(Api::DebugLadderRefillTickets, {event->id}, kQuiet)
        .OnSuccess(this, [this](const LadderRefillTicketsResponse& response) {
            Receive(response.ladderPlayerData);
            EventRouter::Route(GameEventCode::PVE_RefilledTicketsForLadder, response.ladderPlayerData);
        });
}

void PVELadderManager::DebugChangeProgress(const Shared<EventBase>& event, bool forward) {
    if (!event) return;
    Ask(forward ? Api::DebugLadderIncreaseRung : Api::DebugLadderDecreaseRung, {event->id}, kQuiet)
        .OnSuccess(this, [this](const LadderChangeRungResponse& response) {
            // Entry and ladder are both taken, because the number of the rung is in the one and
            // the rung itself in the other. With just the entry, the map would show the new number
            // on the old race.
            Receive(response.ladderPlayerData);
            Receive(response.ladderEvent);
        });
}

}  // namespace torvex::game
