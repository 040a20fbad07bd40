/*
 * Runs the smash events: it turns an event into a playable race, talks to the backend about its
 * start, end and completion, and takes over the player data that comes back. A run is opened by a
 * free start or a store purchase. At its end NetworkRaceEnd gathers and hashes the result at once
 * but returns a function that does the sending, so the report can wait until the caller is ready.
 * Events may have vanished by the time they are looked up, which is why most methods accept a null
 * one. The last group of functions serves runs without an event and keeps its record in the player
 * preferences.
 */
#include "game/live_events/smash_event_manager.h"

#include <sstream>

#include "core/events/game_event_codes.h"
#include "game/base/analytics.h"
#include "game/cars/car_smash_points_tracking.h"
#include "game/data/api/smash.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/wire/sync_response.h"
#include "game/live_events/end_race_content.h"
#include "game/live_events/race_messages.h"
#include "game/player/payloads.h"
#include "game/player/user_profile_manager.h"
#include "game/tracks/smash_obstacles.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
DESCRIBE(SmashEventManager, IRaceEventManager) { FIELDS(SmashThrottleMultiplier, m_smashEventIapIdByTier); }

SmashEventManager::SmashEventManager()
    : IRaceEventManager({.type = RaceEventType::Smash,
                         .criteriaName = "SmashEvent",
                         .slots = &TierData::SmashEventSlotted,
                         .hubList = &TierData::SmashEventHubList,
                         .candidateSlots = {MapSlotIndex::Smash},
                         .removed = GameEventCode::Smash_EventRemoved,
                         .ended = GameEventCode::Smash_EventEnded}) {}

void SmashEventManager::Subscribe() {
    // The base class makes its own subscriptions, so an override has to call it.
    IRaceEventManager::Subscribe();
    Follow(GameEventCode::Network_ReceivedSmashEvents, GameEventCode::Network_ReceivedSmashEventsPlayerData,
           &SyncEventsResponse::smashEvents, &SyncEventsResponse::smashPlayerData);
    // A paid run.
    SubscribeTo(GameEventCode::IAP_ValidationSucceeded, [this](const Value& payload) {
        const JsonObject response = StorePurchaseResponse(payload, "SmashEventManager");
        if (!response.Exists()) return;
        const auto entry = Game::NetworkDeserializeObject<SmashEventPlayerData>(response, "smashPlayerData");
        // An entry is taken only when its event is known here; a purchase without a usable entry
        // is passed over.
        if (entry && GetEvent(entry->eventId)) Receive(entry);
    });
}

// ---------------------------------------------------------------- on the map

// A layout of the player's own, the same on every attempt.
int32_t SmashEventManager::CreatePlayerSeedForSmashEvent(int32_t seed) {
    const auto profile = Game::Exists() ? Game::UserProfileManager()->UserProfile() : nullptr;
    // Without a profile the event's own seed is used, so the layout is not personal then.
    if (!profile) return seed;
    const Guid::Bytes& id = profile->vantorId.ToByteArray();
    uint32_t offset = 0;
    // Reads the last four bytes of the id as one number, highest byte first: 00 00 01 02 gives
    // 258, and a seed of 1000 becomes 1258. Another byte order or another choice of bytes would
    // give players a different layout in a running event.
    for (size_t i = id.size() - 4; i < id.size(); ++i) offset = offset << 8 | id[i];
    // Added as unsigned so that a large sum wraps around; signed overflow would be undefined.
    return static_cast<int32_t>(static_cast<uint32_t>(seed) + offset);
}

Shared<RaceEventData> SmashEventManager::CreateRaceEventData(const EventBase& base, const Placed& placed) {
    // The cast is unchecked, so only smash events may be passed in.
    const auto& event = static_cast<const SmashEvent&>(base);
    // An event without a track gives no race, and callers get null.
    if (event.raceTrack.value_or("").empty()) return nullptr;
    const std::string name = event.name.value_or("");

    LiveEventRace run;
    run.raceScene = event.raceScene;
    run.raceTrack = event.raceTrack;
    run.lapCount = 1;
    run.winConditionType = RaceEventWinConditionType::SmashPoints;
    // The first step is all that winning takes: with steps of 100, 200 and 300, a run of 100
    // points wins and the rest only earns more stars.
    run.winConditionRequirement =
        event.prizePoints.IsEmpty() ? kUsualPointSteps[0] : event.prizePoints.First();
    const Shared<RaceEventData> race = RaceFrom(run);
    race->Name =
        Format("T{0} {1} {2}", event.tier, placed.tierEvent->DisplayName, name.empty() ? "N/A" : name);
    race->ID = LiveEventUtil::CreateRaceEventGUID(event.id, 0);
    race->Tier = event.tier;
    race->SmashSeed = CreatePlayerSeedForSmashEvent(event.seed);
    // A duration below 1 counts as not set and gives way to the usual one.
    race->RaceTimeout =
        static_cast<float>(event.roundDuration < 1 ? SmashEvent::kUsualRoundDuration : event.roundDuration);
    // When the car is not in the database, the race keeps its default car fields and is still
    // returned.
    if (const Shared<CarData> car = CarDatabase::GetByGUID(event.carId)) {
        race->PlayerCarVariant = car->BaseVariantName;
        race->PlayerCarVariantDataGuid = car->Guid;
        race->PlayerUpgradePercent = event.carUpgrade;
    }
    AddEntryCriteria(*race, event.entryCriteria);
    return race;
}

IRaceEventManager::Ending SmashEventManager::HasEventEndedOrCompleted(const Shared<EventBase>& event) const {
    Ending ending = IRaceEventManager::HasEventEndedOrCompleted(event);
    // The base class decides the rest of the ending; only completed is replaced by the rule for
    // prizes.
    ending.completed = IsEventCompleted(event.As<SmashEvent>());
    return ending;
}

bool SmashEventManager::IsEventCompleted(const Shared<SmashEvent>& event) const {
    const auto entry = PlayerDataForEvent(event);
    // Compares counts, not which prizes were won: 2 of 3 is not complete, 3 of 3 is. Both lists
    // have to exist, so that missing data is not taken for a completed event.
    return entry && entry->prizesWon.Exists() && event->prizes.Exists() &&
           entry->prizesWon.Count() == event->prizes.Count();
}

std::string SmashEventManager::IapIdForSmashEvent(const Shared<SmashEvent>& event) const {
    // Tier 1 is place 0. A missing event or tier 0 gives -1, which turns into a huge unsigned
    // number, so the single comparison below rejects both ends of the range.
    const auto place = static_cast<size_t>(event ? event->tier - 1 : -1);
    return place < m_smashEventIapIdByTier.size() ? m_smashEventIapIdByTier[place] : "";
}

Guid SmashEventManager::RaceTokenOf(const JsonObject& storeResponse) {
    const auto token = storeResponse.Find("raceToken");
    // A token that is absent, not a string or not a readable id gives a default Guid.
    return token ? Guid::Parse(token->If<std::string>().value_or("")).value_or(Guid()) : Guid();
}

std::vector<int32_t> SmashEventManager::GetPointStepsForSmashEvent(const Shared<SmashEvent>& event) {
    if (!event || event->prizePoints.IsEmpty())
        return {std::begin(kUsualPointSteps), std::end(kUsualPointSteps)};
    return {event->prizePoints.begin(), event->prizePoints.end()};
}

int SmashEventManager::GetNumStarsForSmashEvent(const Shared<SmashEvent>& event, int32_t points) {
    const std::vector<int32_t> steps = GetPointStepsForSmashEvent(event);
    // The index of the first step not reached is the number of stars. With steps of 100, 200 and
    // 300, 250 points give 2, exactly 200 also give 2, and 300 or more find no missed step and
    // give 3. This needs the steps in ascending order.
    const auto missed = std::ranges::find_if(steps, [&](int32_t step) { return points < step; });
    return static_cast<int>(missed - steps.begin());
}

// ---------------------------------------------------------------- requests

void SmashEventManager::NetworkStartFreeRace(const Shared<TierEvent>& tierEvent) {
    const Shared<SmashEvent> event = SmashEventForTierEvent(tierEvent);
    // Nothing is sent without an event, so the response state is reset in place of a request.
    if (!event) return ResetNetworkResponseBools();
    Ask(Api::SmashStartRace, {event->id}).OnSuccess(this, [this](const StartSmashRaceResponse& response) {
        TakeRace(response.raceToken, nullptr);
        Receive(response.smashPlayerData);
    });
}

std::function<void()> SmashEventManager::NetworkRaceEnd(const CurrentRace& race,
                                                        const Shared<RaceEventPayload>& payload) {
    const Shared<SmashEvent> event = SmashEventForTierEvent(payload->TierEvent());
    EndSmashRaceRequest result;
    // The event may be gone from the slot when the race ends; the id in the payload still lets the
    // run be reported.
    result.eventId = event ? event->id : payload->LiveEventId();
    result.raceToken = payload->NetworkRaceToken;
    // A negative score is reported as 0.
    result.points = std::max(race.GetPlayerSmashPoints(), 0);
    if (race.SmashObstacleSpawner)
        race.SmashObstacleSpawner->GetSplitValueSmashedObstacleIndexes(result.lowValueObjectsHit,
                                                                       result.highValueObjectsHit);
    // Has to follow every other field, because the hash is made from the encoded result. A field
    // changed after this would no longer match it.
    RaceMessages::AddPayloadHash(result, EncodeRequest(Api::SmashEndRace, &result).payload);

    // Captures the event by shared pointer, which keeps it alive until the answer comes, even if
    // the slot has changed by then.
    const auto take = [this, event](const EndSmashRaceResponse& response) {
        RaceMessages::ReceiveEndRaceResponseContent(response);
        Receive(response.smashPlayerData);
        for (const Shared<LootCratePrizes>& crate : response.lootCratePrizes)
            if (crate) ReportCrate(event, *crate, response.refunds);
    };
    // Prepare runs now, as the function is made, and only Send waits for the call. Nothing refers
    // to race or payload any more, so both may be gone by then, but the manager itself has to
    // outlive the function.
    return [=, this, report = Prepare(Api::SmashEndRace, result)] {
        // The context is set right before sending, not when the result is gathered, and is left
        // alone when the event is unknown.
        if (event)
            Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Smash,
                                          Analytics::CurrencyContextCategory::SmashRaceReward,
                                          event->name.value_or(""), event->id.ToString());
        m_request = report.Send(kQuiet).OnSuccess(this, take);
    };
}

void SmashEventManager::ReportCrate(const Shared<SmashEvent>& event, const LootCratePrizes& prizes,
                                    const Shared<Refunds>& refunds) {
    constexpr const char* kCrateOpenedPrizeBandNames[] = {"Bronze", "Silver", "Gold"};
    const Guid id = prizes.id.value_or(Guid());
    const Shared<LootCrateData> crate = LootCratesDatabase::GetLootCrateByGUID(id);
    // A crate that is not in the database is not reported at all.
    if (!crate) return;
    Analytics::Payload band;
    if (event && id.IsValid()) {
        // The place among the event's prizes picks the band name; an id that is not listed gives
        // the count of prizes.
        const auto place = static_cast<size_t>(std::ranges::find(event->prizes, id) - event->prizes.begin());
        // Both limits are needed. With two prizes an unlisted id gives place 2, which the count
        // rejects although a third name exists; with four prizes the last has place 3, which the
        // number of names rejects. Such a crate is reported without a band.
        if (place < std::min(std::size(kCrateOpenedPrizeBandNames), size_t(event->prizes.Count())))
            band["PrizeBand"] = kCrateOpenedPrizeBandNames[place];
    }
    Analytics::CrateOpened(id, crate->m_displayName, prizes.prizes, refunds,
                           Analytics::CrateOpenedSource::SmashEvent, band);
}

// The next look at the events then finds nobody who still waits for this one.
void SmashEventManager::NetworkCompleteEvent(const Shared<SmashEvent>& event) {
    if (!event) return;
    Ask(Api::SmashComplete, {{event->id}}).OnSuccess(this, [this](const SmashCompleteResponse& response) {
        for (const Shared<SmashEvent>& completed : response.events) {
            if (!completed) continue;
            // Only events named in the answer are finished: the new state is taken in first, then
            // the player's entry is dropped. If the request fails, the entry stays.
            Receive(completed);
            RemovePlayerData(completed->id);
        }
    });
}

void SmashEventManager::NetworkDebugSkipPurchase(const Shared<TierEvent>& tierEvent) {
    const Shared<SmashEvent> event = SmashEventForTierEvent(tierEvent);
    if (!event) return ResetNetworkResponseBools();
    // Asks by tier and not by event id; the answer is handled just as for a free start.
    Ask(Api::DebugSmashSkipPurchase, {event->tier}, kQuiet)
        .OnSuccess(this, [this](const StartSmashRaceResponse& response) {
            TakeRace(response.raceToken, nullptr);
            Receive(response.smashPlayerData);
        });
}

void SmashEventManager::DebugUnregister(const Shared<EventBase>& event) {
    if (!event) return;
    // The local entry is removed only after the backend has agreed, and the captured pointer keeps
    // the event alive until then.
    Ask(Api::DebugSmashUnregister, {event->id}, kQuiet)
        .OnSuccess(this, [this, event](const SmashPlayerDataResponse&) { RemovePlayerData(event->id); });
}

// ---------------------------------------------------------------- runs without an event

Shared<RaceEventData> SmashEventManager::GetTestSmashEvent(int32_t smashSeed, int32_t raceTimeout) {
    const auto race = Make<RaceEventData>();
    race->Name = "Smash";
    // A new id on each call, so two test runs never count as the same race by id, even with equal
    // seeds.
    race->ID = Guid::Random();
    // A seed stored in the preferences wins over the one passed in.
    race->SmashSeed = VantorPlayerPrefs::GetInt(kTestSmashHitSeedOverrideKey, smashSeed);
    race->LapCount = 1;
    race->RaceTimeout = static_cast<float>(raceTimeout);
    race->WinCondition = Make<RaceEventWinCondition>(RaceEventWinConditionType::SmashPoints,
                                                     GetPointStepsForSmashEvent(nullptr).front());
    return race;
}

std::vector<int32_t> SmashEventManager::GetAlreadyHitObstacles(int32_t smashSeed) {
    // The record belongs to one seed, and obstacle numbers from another layout would mean nothing
    // here. The key is checked first so that the default for a missing seed cannot pass for a
    // match.
    if (!VantorPlayerPrefs::HasKey(kTestSmashHitSeedRecordKey) ||
        VantorPlayerPrefs::GetInt(kTestSmashHitSeedRecordKey) != smashSeed)
        return {};
    std::vector<int32_t> numbers;
    std::istringstream record(VantorPlayerPrefs::GetString(kTestSmashHitObstacleRecordKey));
    // Each step reads a number and then skips one character, the comma: "3,17,42" gives 3, 17 and
    // 42. The loop ends when no further number can be read, so an empty record gives an empty
    // list.
    for (int32_t number = 0; record >> number; record.ignore()) numbers.push_back(number);
    return numbers;
}

void SmashEventManager::RegisterHitObstacles(const std::vector<int32_t>& hit,
                                             const std::vector<int32_t>& alreadyHit, int32_t smashSeed) {
    std::vector<int32_t> all;
    // Both lists have to be sorted in ascending order. Numbers in both appear once: 2, 5 and 5, 9
    // give 2, 5, 9. The result is sorted too, so what is read back can serve as alreadyHit next
    // time.
    std::ranges::set_union(hit, alreadyHit, std::back_inserter(all));
    std::string record;
    for (const int32_t number : all) record += (record.empty() ? "" : ",") + std::to_string(number);
    // Seed and numbers are written together and replace the former record, so alreadyHit should
    // come from the same seed.
    VantorPlayerPrefs::SetInt(kTestSmashHitSeedRecordKey, smashSeed);
    VantorPlayerPrefs::SetString(kTestSmashHitObstacleRecordKey, record);
}

int32_t SmashEventManager::GetEventBestScore() { return VantorPlayerPrefs::GetInt(kTestSmashHitTopScoreKey); }

void SmashEventManager::SetEventBestScore(int32_t bestScore) {
    // Only a higher score is stored: after 120, a run of 90 or another 120 writes nothing.
    if (bestScore > GetEventBestScore()) VantorPlayerPrefs::SetInt(kTestSmashHitTopScoreKey, bestScore);
}

}  // namespace torvex::game
