/*
 * Holds the player's tiers in one list per car class and derives from them the race totals and
 * each class's ladder. A full set from the backend rebuilds everything; single tiers, whether from
 * a message, a purchase or a debug request, replace the held tier of the same number or are
 * appended. The totals and ladders are computed from the lists, so they have to be refreshed after
 * the lists change. The last entry of a list counts as the class's current tier, which makes the
 * order of the lists matter to the queries further down.
 */
#include "game/player/user_tier_manager.h"

#include "core/events/game_event_codes.h"
#include "core/sort.h"
#include "game/base/game.h"
#include "game/data/api/account.h"
#include "game/data/races/race_database.h"
#include "game/data/races/race_turns.h"
#include "game/player/ftue_manager.h"
#include "game/player/payloads.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

// Position 0 of this list belongs to tier 1; GetSuperBoostProductIDForTier does the shift.
DESCRIBE(UserTierManager, EventSubscriber) { FIELDS(m_superBoostProductsPerTier); }

void UserTierManager::Subscribe() {
    SubscribeTo(GameEventCode::Network_ReceivedUserTiers, &UserTierManager::OnReceivedUserTiers);
    SubscribeTo(GameEventCode::Network_ReceivedUserTier, [this](const Value& payload) {
        ReceiveUserTier(RecordPayload<UserTier>(
            payload, "UserTierManager:OnReceivedUserTier - expected to receive a UserTier."));
    });
    SubscribeTo(GameEventCode::Network_ReceivedUnlockedUserTiers,
                &UserTierManager::OnReceivedUnlockedUserTiers);
    SubscribeTo(GameEventCode::Network_SyncSucceeded, [this] { UpdateEventsIntroduced(); });
    // The same purchase event also feeds UserProfileManager, which reads the profile from the
    // response. Only the "userTier" part matters here.
    SubscribeTo(GameEventCode::IAP_ValidationSucceeded, [this](const Value& payload) {
        const JsonObject response = StorePurchaseResponse(payload, "UserTierManager");
        ReceiveUserTier(Game::NetworkDeserializeObject<UserTier>(response, "userTier"));
    });
}

// ---------------------------------------------------------------- receiving

void UserTierManager::OnReceivedUserTiers(const Value& payload) {
    const auto tiers = ListPayload<UserTier>(
        payload, "UserTierManager:OnReceivedUserTiers - expected to receive a List<UserTier>.");
    if (!tiers.Exists()) return;

    // Both maps are emptied together, so a class that is missing from the new set loses its ladder
    // along with its tiers. The ladder collections are made anew, and one that a caller kept from
    // before is no longer refreshed.
    m_userTiers.clear();
    m_carClassCarLadderEvents.clear();
    // The first tier of a class creates its list, and later ones find it there.
    for (const Shared<UserTier>& tier : tiers)
        m_userTiers.try_emplace(tier->carClass, List<Shared<UserTier>>::New()).first->second.Add(tier);
    // The order of arrival doesn't matter: tiers 3, 1, 2 become 1, 2, 3. Without the sort, the
    // current tier, which is read from the end of the list, would be 2.
    for (const auto& [carClass, list] : m_userTiers) {
        SortOn(list, [](const Shared<UserTier>& tier) { return tier->tierIndex; });
        RefreshCarLadder(carClass);
    }
    RefreshTotals();
    EventRouter::Route(GameEventCode::UserTier_TiersChanged, tiers);
}

void UserTierManager::OnReceivedUnlockedUserTiers(const Value& payload) {
    const auto tiers = ListPayload<UserTier>(
        payload, "UserTierManager:OnReceivedUnlockedUserTiers - expected to receive a UserTier[].");
    // The false puts off the totals and ladders, which are then refreshed after the whole batch is
    // in, not once for each tier.
    for (const Shared<UserTier>& tier : tiers) ReceiveUserTier(tier, false);
    if (tiers.IsEmpty()) return;

    // One race can unlock tiers of several classes, and each needs its ladder.
    RefreshTotals();
    for (const Shared<UserTier>& tier : tiers) RefreshCarLadder(tier->carClass);
}

// A new tier goes to the end of its list, whatever its number.
void UserTierManager::ReceiveUserTier(const Shared<UserTier>& tier, bool updateStatistics) {
    if (!tier) return;
    // isNewClass is true only if the class had no list until now, that is, when this is its first
    // tier.
    const auto [entry, isNewClass] = m_userTiers.try_emplace(tier->carClass, List<Shared<UserTier>>::New());
    const List<Shared<UserTier>> list = entry->second;

    // A tier is known by its number within the class, not by its position in the list.
    const auto known =
        std::ranges::find_if(list, [&](const auto& held) { return held->tierIndex == tier->tierIndex; });
    if (known != list.end()) {
        *known = tier;
        EventRouter::Route(GameEventCode::UserTier_TierChanged, tier);
    } else {
        // The appended tier becomes the current one of its class until a full set sorts the list
        // again.
        list.Add(tier);
        if (isNewClass) VantorPlayerPrefs::SetBool(kUnlockedNewCarClassKey, true);
        // These notes are left only for a tier that was added, not for one that was replaced. The
        // prefs have room for a single class and number, so when a batch adds two tiers, the later
        // one is what remains.
        VantorPlayerPrefs::SetBool(kUnlockedNewTierKey, true);
        VantorPlayerPrefs::SetInt(kUnlockedNewTierClassKey, static_cast<int32_t>(tier->carClass));
        VantorPlayerPrefs::SetInt(kUnlockedNewTierIndexKey, tier->tierIndex);
        EventRouter::Route(GameEventCode::UserTier_TierAdded, tier);
    }

    if (!updateStatistics) return;
    RefreshTotals();
    RefreshCarLadder(tier->carClass);
}

void UserTierManager::RefreshTotals() {
    // Counted from zero each time, because a received tier carries its full counts. If a tier with
    // 5 wins is replaced by one with 6, the total must be 6 and not 11.
    m_totalNumRacesWon = m_totalNumRacesAttempted = 0;
    for (const auto& [carClass, tiers] : m_userTiers)
        for (const Shared<UserTier>& tier : tiers) {
            m_totalNumRacesWon += tier->getTotalNumRacesWon();
            m_totalNumRacesAttempted += tier->getTotalNumRacesAttempted();
        }
}

void UserTierManager::RefreshCarLadder(CarClass carClass) {
    // The lookup adds an empty entry for a new class, which the next line fills. An existing
    // collection is refreshed in place, so those who hold it see the new state.
    auto& ladders = m_carClassCarLadderEvents[carClass];
    if (!ladders) ladders = Make<CarClassCarLadderEventCollection>(carClass);
    ladders->RefreshData(GetCarClassBossesLadderDefeated(carClass));
}

// ---------------------------------------------------------------- tiers and counters

List<Shared<UserTier>> UserTierManager::GetClassUserTiers(CarClass carClass) const {
    // A class without tiers gives a null list, which the callers here loop over or ask for IsEmpty
    // just like an empty one.
    const auto found = m_userTiers.find(carClass);
    return found == m_userTiers.end() ? nullptr : found->second;
}

Shared<UserTier> UserTierManager::GetUserTier(CarClass carClass, int32_t tier) const {
    for (const Shared<UserTier>& held : GetClassUserTiers(carClass))
        if (held->tierIndex == tier) return held;
    return nullptr;
}

int32_t UserTierManager::GetCurrentTierInCarClass(CarClass carClass) const {
    const auto tiers = GetClassUserTiers(carClass);
    // Tiers are numbered from 1, so 0 stands for a class in which the player has none.
    return tiers.IsEmpty() ? 0 : tiers.Last()->tierIndex;
}

Shared<UserTier> UserTierManager::CurrentCampaignUserTier() const {
    const auto tiers = GetClassUserTiers(kCampaignCarClass);
    return tiers.IsEmpty() ? nullptr : tiers.Last();
}

int32_t UserTierManager::Sum(CarClass carClass, int32_t UserTier::*counter) const {
    int32_t sum = 0;
    // The counter is a pointer to a member, so one loop serves the getters below. Tiers with 5, 5
    // and 2 boss wins add up to 12.
    for (const Shared<UserTier>& tier : GetClassUserTiers(carClass)) sum += *tier.*counter;
    return sum;
}

int32_t UserTierManager::GetCarClassBossesDefeated(CarClass carClass) const {
    return Sum(carClass, &UserTier::bossRacesWon);
}

// RefreshCarLadder passes this sum to the ladder, so a ladder is only as recent as the last
// refresh.
int32_t UserTierManager::GetCarClassBossesLadderDefeated(CarClass carClass) const {
    return Sum(carClass, &UserTier::bossLadderRacesWon);
}

int32_t UserTierManager::GetCarClassLadderEventsWon(CarClass carClass) const {
    return Sum(carClass, &UserTier::ladderRacesWon);
}

int32_t UserTierManager::GetDailyCarClassEventsAttempted(CarClass carClass) const {
    return Sum(carClass, &UserTier::dailyClassRacesAttempted);
}

Shared<CarClassCarLadderEventCollection> UserTierManager::GetCarClassCarLadderEventCollection(
    CarClass carClass) const {
    // Found only after the class's ladder has been refreshed once; asking doesn't create it.
    const auto found = m_carClassCarLadderEvents.find(carClass);
    return found == m_carClassCarLadderEvents.end() ? nullptr : found->second;
}

Shared<CarClassCarLadderEvent> UserTierManager::GetCarClassCarLadderEvent(CarClass carClass,
                                                                          RaceEventType type) const {
    const auto ladders = GetCarClassCarLadderEventCollection(carClass);
    return ladders ? ladders->GetCarClassCarLadderEvent(type) : nullptr;
}

// ---------------------------------------------------------------- super boost and campaigns

bool UserTierManager::OwnsSuperBoostForTier(CarClass carClass, int32_t tier) const {
    // A tier that the player hasn't reached counts as not owned.
    const Shared<UserTier> held = GetUserTier(carClass, tier);
    return held && held->purchasedSuperBoost;
}

bool UserTierManager::IsSuperBoostAvailableForTier(CarClass carClass, int32_t tier) const {
    const Shared<UserTier> held = GetUserTier(carClass, tier);
    const Shared<TierData> data = TierDatabase::Get(carClass, tier);
    return held && data && IsSuperBoostRaceOpen(*data, *held);
}

std::string UserTierManager::GetSuperBoostProductIDForTier(CarClass carClass, int32_t tier) const {
    // Products exist for the campaign class alone. With 5 of them, tier 1 reads position 0 and
    // tier 5 position 4, while tiers 0 and 6 fall outside and give an empty id.
    const bool isSold =
        carClass == kCampaignCarClass && tier >= 1 && tier <= std::ssize(m_superBoostProductsPerTier);
    return isSold ? m_superBoostProductsPerTier[static_cast<size_t>(tier - 1)] : "";
}

// The number of tiers doubles as the number of the last one. If that is tier 5 and it has 4 boss
// events, the player must be in tier 5 with 4 boss wins there. The order of the tests matters: the
// player's tier is null without campaign tiers, and is read only after the others have passed.
bool UserTierManager::IsCampaignCompleted() const {
    const int32_t numTiers = TierDatabase::InClassTierCount(kCampaignCarClass);
    const Shared<TierData> last = TierDatabase::Get(kCampaignCarClass, numTiers);
    return last && CurrentCampaignTier() == numTiers &&
           CurrentCampaignUserTier()->bossRacesWon == last->BossEvents.Count();
}

bool UserTierManager::IsTracksAndLapsCampaignUnlocked() const {
    return IsLapsCampaignOpen(GetClassUserTiers(kCampaignCarClass));
}

// Both are needed: an unlocked Italy class doesn't open the airport while the boss race step is
// still incomplete.
bool UserTierManager::IsAirportUnlocked() const {
    return Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::FirstBossRaceAvailable) &&
           IsCarClassUnlocked(CarClass::Italy);
}

// ---------------------------------------------------------------- for developers

void UserTierManager::DebugNetworkUnlockTier(CarClass carClass, int32_t tier, bool isQuiet) {
    // One handle serves all classes and tiers, so a second unlock is refused while the first is
    // under way.
    if (DebugNetworkUnlockTierRequested())
        return Debug::LogWarning(
            "UserTierManager:DebugNetworkUnlockTier - debug network unlock tier already in progress for tier "
            "{0}",
            tier);
    // The tier in the response is received like one from the backend's own messages, with the same
    // events and prefs.
    m_debugUnlockRequest =
        Request(Api::DebugUnlockTier, {carClass, tier}, isQuiet)
            .OnSuccess(this, [this](UpdateTierResponse& response) { ReceiveUserTier(response.userTier); });
}

// Unlocks one tier after another, as DebugNetworkUnlockTier would turn down a second request made
// too early. From 2 to 4 it asks for 2, 3 and 4; if firstTier is above lastTier, it does nothing.
// The arguments are taken by value, so they outlast each wait.
Routine UserTierManager::DebugUnlockMultipleTiers(CarClass carClass, int32_t firstTier, int32_t lastTier) {
    for (int32_t tier = firstTier; tier <= lastTier; ++tier) {
        DebugNetworkUnlockTier(carClass, tier, kQuiet);
        co_await Until([this] { return !DebugNetworkUnlockTierRequested(); });
    }
}

bool UserTierManager::DebugNetworkSetTierDataRequested(CarClass carClass, int32_t tier) const {
    const auto request = m_debugSetDataRequests.find({carClass, tier});
    return request != m_debugSetDataRequests.end() && request->second.IsWaiting();
}

// Shared by the three setters below, whose bodies must have a carClass and a tier. As the template
// is defined here, other source files can't instantiate it.
template <class Endpoint, class Body>
void UserTierManager::DebugNetworkSetTierData(const Endpoint& endpoint, const Body& body, bool isQuiet) {
    // A locked class is passed over silently, while a locked tier in an open class logs a warning.
    if (!IsCarClassUnlocked(body.carClass)) return;
    if (!IsUserTierUnlocked(body.carClass, body.tier))
        return Debug::LogWarning(
            "UserTierManager:DebugNetworkSetTierData - cannot debug set data for locked tier {0}", body.tier);
    if (DebugNetworkSetTierDataRequested(body.carClass, body.tier))
        return Debug::LogWarning(
            "UserTierManager:DebugNetworkSetTierData - debug network set tier data already in progress for "
            "tier {0}",
            body.tier);

    // The key is class and tier, so different tiers can be changed at once, but counters, dates
    // and flags of the same tier have to wait for each other. The response is routed as an event
    // and reaches OnReceivedUnlockedUserTiers, which stores the tier and refreshes what depends on
    // it.
    m_debugSetDataRequests[{body.carClass, body.tier}] =
        Request(endpoint, body, isQuiet).OnSuccess([](UpdateTierResponse& response) {
            EventRouter::Route(GameEventCode::Network_ReceivedUnlockedUserTiers,
                               List<Shared<UserTier>>{response.userTier});
        });
}

void UserTierManager::DebugNetworkSetTierCounters(CarClass carClass, int32_t tier, RaceEventType type,
                                                  int32_t racesWonDelta, int32_t racesAttemptedDelta,
                                                  bool isQuiet) {
    DebugNetworkSetTierData(Api::DebugSetTierCounters,
                            SetTierCountersRequest{carClass, tier, type, racesWonDelta, racesAttemptedDelta},
                            isQuiet);
}

// A date left empty is put into the request as empty; no other date is filled in for it.
void UserTierManager::DebugNetworkSetTierDates(CarClass carClass, int32_t tier, RaceEventType type,
                                               std::optional<DateTime> lastWon,
                                               std::optional<DateTime> lastAttempt, bool isQuiet) {
    DebugNetworkSetTierData(Api::DebugSetTierDates,
                            SetTierDatesRequest{carClass, tier, type, lastWon, lastAttempt}, isQuiet);
}

// All three flags are sent each time, so a caller must give a value even for those that it doesn't
// mean to change.
void UserTierManager::DebugNetworkSetTierFlags(CarClass carClass, int32_t tier, bool wonSuperBoost,
                                               bool attemptedSuperBoost, bool purchasedSuperBoost,
                                               bool isQuiet) {
    DebugNetworkSetTierData(
        Api::DebugSetTierFlags,
        SetTierFlagsRequest{carClass, tier, wonSuperBoost, attemptedSuperBoost, purchasedSuperBoost},
        isQuiet);
}

}  // namespace torvex::game
