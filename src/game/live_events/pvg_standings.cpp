// Where the player stands in a ghost event: leaderboard, race history, trophy bands and the prizes at the end.
#include "core/events/game_event_codes.h"
#include "core/sort.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/live_event_analytics.h"
#include "game/data/api/pvg.h"
#include "game/data/wire/prizes.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/season_goals.h"
#include "game/player/user_profile_manager.h"

namespace torvex::game {
namespace {

// An event that was never fetched, or a null one, counts as old, so the first fetch isn't held
// back. The bound is inclusive: with 30 seconds, a record stamped at 100 is still fresh at 129 and
// old at 130.
template <class Fetched>
bool IsOlderThan(const Fetched& known, const Shared<PvGEvent>& event, double seconds) {
    const auto found = event ? known.find(event->id) : known.end();
    return found == known.end() || Clock::RealTime() - found->second.time >= seconds;
}

// Gives a default-constructed list for a null event or one without a record, so callers can count
// and loop without a check of their own.
template <class Fetched>
auto EntriesOf(const Fetched& known, const Shared<PvGEvent>& event) {
    const auto found = event ? known.find(event->id) : known.end();
    return found == known.end() ? decltype(found->second.entries)() : found->second.entries;
}

// Goes by the request kept in the event's record. Without a record nothing can be waiting.
template <class Fetched>
bool IsOnItsWay(const Fetched& known, const Shared<PvGEvent>& event) {
    const auto found = event ? known.find(event->id) : known.end();
    return found != known.end() && found->second.request.IsWaiting();
}

}  // namespace

// ---------------------------------------------------------------- the leaderboard

void PVGEventManager::NetworkRefreshLeaderboard(const Shared<PvGEvent>& event) {
    // The request needs the player's bucket. Without player data nothing is sent and no
    // PVG_ReceivedLeaderboard follows, so a caller must not wait for one.
    const Shared<PvGEventPlayerData> entry = PlayerDataForEvent(event);
    if (!entry) return;
    // Stamped when sending, not just on arrival, so CanRefreshLeaderboardForEvent holds back a
    // second request while this one runs, and also after it fails. Entries fetched earlier stay
    // readable in the meantime.
    m_leaderboards[event->id].time = Clock::RealTime();
    m_leaderboards[event->id].request =
        Request(Api::PvGLeaderboard, {event->id, entry->bucketId}, kQuiet)
            .OnSuccess(this,
                       [this, event](const PvGLeaderboardResponse& response) {
                           ReceivePVGEventLeaderboardEntries(event, response.leaderboard);
                       })
            .OnFailure([event](const RequestFailure&) {
                // Listeners hear about a failure too, with an empty leaderboard as payload. The
                // stored entries are not cleared, so LeaderboardForEvent may still return older
                // ones.
                EventRouter::Route(GameEventCode::PVG_ReceivedLeaderboard, List<Value>{event, Leaderboard()});
            });
}

void PVGEventManager::ReceivePVGEventLeaderboardEntries(const Shared<PvGEvent>& event,
                                                        const Leaderboard& entries) {
    // A list that doesn't exist is dropped without a word: the stored entries stay and no event is
    // routed.
    if (!event || !entries.Exists()) return;
    // Replaces the whole record, its request included, and restarts the refresh interval from the
    // arrival.
    m_leaderboards[event->id] = {entries, Clock::RealTime()};
    if (const Shared<PvGEventPlayerData> player = PlayerDataForEvent(event))
        for (int i = 0; i < entries.Count(); ++i)
            if (entries[i] && entries[i]->vantorId == player->vantorId) {
                // The rank is the place in the list, counted from one: a match at index 2 gives
                // position 3. The entries must therefore arrive sorted, best first. A player who
                // isn't listed keeps his earlier position.
                player->position = i + 1;
                break;
            }
    // Routed last, so listeners already find the new entries and the player's new position in
    // place.
    EventRouter::Route(GameEventCode::PVG_ReceivedLeaderboard, List<Value>{event, entries});
}

// Despite its name the field is a minimum gap in seconds, not a rate, and CanRefreshRaceHistory
// uses it as well.
bool PVGEventManager::CanRefreshLeaderboardForEvent(const Shared<PvGEvent>& event) const {
    return IsOlderThan(m_leaderboards, event, m_min_leaderboard_refresh_frequency);
}

bool PVGEventManager::IsFetchingLeaderboard(const Shared<PvGEvent>& event) const {
    return IsOnItsWay(m_leaderboards, event);
}

PVGEventManager::Leaderboard PVGEventManager::LeaderboardForEvent(const Shared<PvGEvent>& event) const {
    return EntriesOf(m_leaderboards, event);
}

// Searches the stored entries only and starts no fetch. The player is recognised by his profile,
// so no event player data is needed. The rank counts from one, and a default result means no
// profile or no matching row.
PVGEventManager::RankedEntry PVGEventManager::GetPlayerLeaderboardEntry(const Shared<PvGEvent>& event) const {
    const auto& profile = Game::UserProfileManager()->UserProfile();
    const Leaderboard entries = LeaderboardForEvent(event);
    for (int i = 0; i < entries.Count(); ++i)
        if (profile && entries[i] && entries[i]->vantorId == profile->vantorId) return {entries[i], i + 1};
    return {};
}

// ---------------------------------------------------------------- the race history

void PVGEventManager::NetworkRefreshRaceHistoryList(const Shared<PvGEvent>& event) {
    const Shared<PvGEventPlayerData> entry = PlayerDataForEvent(event);
    if (!entry) return;
    // As with the leaderboard, stamping before the answer also spaces out attempts after a
    // failure.
    m_raceHistories[event->id].time = Clock::RealTime();
    m_raceHistories[event->id].request =
        Request(Api::PvGRaceHistory, {event->id, entry->bucketId}, kQuiet)
            .OnSuccess(this,
                       [this, event](const RaceHistoryResponse& response) {
                           ReceivePVGRaceHistoryEntries(event, response.raceHistory);
                       })
            .OnFailure([event](const RequestFailure&) {
                // The empty history goes only to the listeners. What RaceHistoryForEvent returns
                // is left as it was.
                EventRouter::Route(GameEventCode::PVG_ReceivedRaceHistory, List<Value>{event, RaceHistory()});
            });
}

void PVGEventManager::ReceivePVGRaceHistoryEntries(const Shared<PvGEvent>& event,
                                                   const RaceHistory& entries) {
    if (!event || !entries.Exists()) return;
    // The stamp moves from the sending to the arrival, and the finished request is dropped with
    // the old record.
    m_raceHistories[event->id] = {entries, Clock::RealTime()};
    EventRouter::Route(GameEventCode::PVG_ReceivedRaceHistory, List<Value>{event, entries});
}

// The interval is shared with the leaderboard but the time stamp isn't, so refreshing one doesn't
// delay the other.
bool PVGEventManager::CanRefreshRaceHistory(const Shared<PvGEvent>& event) const {
    return IsOlderThan(m_raceHistories, event, m_min_leaderboard_refresh_frequency);
}

bool PVGEventManager::IsFetchingRaceHistory(const Shared<PvGEvent>& event) const {
    return IsOnItsWay(m_raceHistories, event);
}

PVGEventManager::RaceHistory PVGEventManager::RaceHistoryForEvent(const Shared<PvGEvent>& event) const {
    return EntriesOf(m_raceHistories, event);
}

// ---------------------------------------------------------------- trophy bands and prize tiers

std::string PVGEventManager::GetTrophyBandName(int32_t trophyBandIndex) {
    // The name keys must follow one another in LocalisationKeys, starting at
    // PVG_TROPHY_BAND_NAME_1. Index 0 gives the first and 6 the seventh; 9 is clamped to 6 and -1
    // to 0. Another band needs its key right after these and a higher count here.
    constexpr int32_t kNames = 7;
    return Localise(
        static_cast<LocalisationKeys>(static_cast<int32_t>(LocalisationKeys::PVG_TROPHY_BAND_NAME_1) +
                                      std::clamp(trophyBandIndex, 0, kNames - 1)));
}

Shared<PvGEventRewardTrophyGroup> PVGEventManager::RewardTrophyGroupForTrophies(const Shared<PvGEvent>& event,
                                                                                int32_t trophies) const {
    // The band doubles as the index into the event's reward groups. An event with five groups has
    // none for band 5, and the caller gets null.
    const int32_t band = CalculateTrophyBandIndex(trophies);
    return event && band < event->rewardTrophyGroups.Count() ? event->rewardTrophyGroups[band] : nullptr;
}

// ---------------------------------------------------------------- the prizes

// Without the player's data the event leaves the map with the next look at it.
void PVGEventManager::NetworkCompleteEvent(const Shared<PvGEvent>& event) {
    if (!event) return;
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::PvG,
                                  Analytics::CurrencyContextCategory::PvGEventPrize, event->name.value_or(""),
                                  event->id.ToString());
    // Worked out when the claim is sent, so a goal that changes before the answer has no effect on
    // it.
    const bool hasGoals = IsGoalTypeActive({GoalTypeEnum::Earn, GoalTypeEnum::Hold, GoalTypeEnum::AttainCar});
    Ask(Api::PvGClaimPrizes, {event->id, hasGoals})
        .OnSuccess(this, [this, event](const PvGClaimPrizesResponse& response) {
            // Must be fetched before RemovePlayerData, after which the lookup finds nothing. The
            // shared pointer keeps the data alive for the analytics and the payload below. It can
            // be null, in which case an empty Guid is reported as the bucket.
            const Shared<PvGEventPlayerData> entry = PlayerDataForEvent(event);
            RemovePlayerData(event->id);
            Analytics::PvGEvents::ClaimPrize(event, entry ? entry->bucketId : Guid(), response.finalScore,
                                             response.finalPosition, response.numEntrants,
                                             response.eventPrizes, response.refunds);
            // The claim carries the player data itself, because listeners can no longer look it up
            // in the manager.
            EventRouter::Route(GameEventCode::PVG_ClaimedPrizes,
                               ToPayload(PvGClaim{
                                   .event = event,
                                   .player = entry,
                                   .score = response.finalScore,
                                   .position = response.finalPosition,
                                   .levelUpPrizes = response.levelUpPrizes,
                                   .prizes = response.eventPrizes,
                                   .refunds = response.refunds,
                                   .leaderboard = response.contextLeaderboard,
                               }));
        });
}

// ---------------------------------------------------------------- developers

void PVGEventManager::DebugRefillTickets(const Shared<EventBase>& event) {
    if (!event) return;
    Ask(Api::DebugPvGRefillTickets, {event->id}, kQuiet)
        .OnSuccess(this, [this](const PvGRefillTicketsResponse& response) {
            // Stored before routing, so listeners who ask the manager see the refilled data.
            Receive(response.pvgEventPlayerData);
            EventRouter::Route(GameEventCode::PVG_RefilledTicketsForEvent, response.pvgEventPlayerData);
        });
}

void PVGEventManager::DebugLeaderboardUpdate(const Shared<PvGEvent>& event, int32_t trophiesDelta) {
    const Shared<PvGEventPlayerData> player = PlayerDataForEvent(event);
    if (!player) return;
    Ask(Api::DebugPvGLeaderboardUpdate, {event->id, player->bucketId, trophiesDelta}, kQuiet)
        .OnSuccess(this, [this, event](const PvGLeaderboardUpdateResponse& response) {
            // The answer holds just the player's own row, which is patched into the entries
            // fetched earlier. Without an earlier fetch there is no row to replace and the update
            // ends in the error below.
            const Leaderboard entries = LeaderboardForEvent(event);
            const Shared<PvGLeaderboardEntry>& newer = response.playerLeaderboardEntry;
            const auto known = std::ranges::find_if(entries, [&](const auto& entry) {
                return newer && entry && entry->vantorId == newer->vantorId;
            });
            if (known == entries.end())
                return Debug::LogError(
                    "PVGEventManager:DebugLeaderboardUpdate - unable to determine the players current "
                    "leaderboard index.");
            *known = newer;
            // Ranks are read from the list order, so the changed row has to move to its new place:
            // a score of 300 goes before one of 200.
            Sort(entries.All(), [](const auto& a, const auto& b) { return a->eventScore > b->eventScore; });
            // Going through the normal receiver updates the player's position, restarts the
            // refresh interval and tells the listeners, as for a fetched leaderboard.
            ReceivePVGEventLeaderboardEntries(event, entries);
        });
}

}  // namespace torvex::game
