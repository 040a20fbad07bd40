/*
 * Answers questions about smash events from the base class's lists: whether all prizes are won,
 * which product belongs to a tier, and how many stars a score brings. Runs without an event use
 * the device's preferences instead, where the seed, the obstacles hit and the best score are kept.
 * The obstacle record belongs to one seed, so both are written together and read back only for
 * that same seed.
 */
#include "game/events/smash_event_manager.h"

#include <sstream>

#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

constexpr const char *kSeedOverrideKey = "TestSmashHitSeedOverride", *kSeedKey = "TestSmashHitSeedRecord",
                     *kObstaclesKey = "TestSmashHitObstacleRecord", *kBestScoreKey = "TestSmashBestScore";

}  // namespace

DESCRIBE(SmashEventManager, LiveEventManager) {}

void SmashEventManager::Subscribe() {
    Follow<SmashEvent, SmashEventPlayerData>(GameEventCode::Network_ReceivedSmashEvents,
                                             GameEventCode::Network_ReceivedSmashEventsPlayerData);
}

bool SmashEventManager::IsEventCompleted(const Shared<SmashEvent>& event) const {
    const Shared<SmashEventPlayerData> entry = PlayerDataForEvent(event);
    // Compares only the counts, so it relies on prizesWon holding each prize once. A missing list
    // on either side means not completed.
    return entry && entry->prizesWon.Exists() && event->prizes.Exists() &&
           entry->prizesWon.Count() == event->prizes.Count();
}

std::string SmashEventManager::IapIdForSmashEvent(const Shared<SmashEvent>& event) const {
    constexpr int32_t kTiersWithProduct = 5;
    // Only tiers 1 to 5 have a product; tier 3 gives "torvex_racing_smash_event_tier_3".
    if (!event || event->tier < 1 || event->tier > kTiersWithProduct) return "";
    return Format("torvex_racing_smash_event_tier_{0}", event->tier);
}

std::vector<int32_t> SmashEventManager::GetPointStepsForSmashEvent(const Shared<SmashEvent>& event) {
    if (!event || !event->prizePoints.Exists()) return {140, 220, 280};
    std::vector<int32_t> steps(event->prizePoints.begin(), event->prizePoints.end());
    // GetNumStarsForSmashEvent searches these steps by halves and needs them in rising order.
    std::ranges::sort(steps);
    return steps;
}

int SmashEventManager::GetNumStarsForSmashEvent(const Shared<SmashEvent>& event, int32_t score) {
    const std::vector<int32_t> steps = GetPointStepsForSmashEvent(event);
    // Counts the steps that the score has reached, where an exact hit counts. With 140, 220 and
    // 280, a score of 139 brings 0 stars, 220 brings 2 and 300 brings 3.
    return static_cast<int>(std::ranges::upper_bound(steps, score) - steps.begin());
}

// ---------------------------------------------------------------- runs without an event

Shared<RaceEventData> SmashEventManager::GetTestSmashEvent(int32_t smashSeed, int32_t raceTimeout) {
    const auto race = Make<RaceEventData>();
    race->Name = "Smash";
    race->ID = Guid::Random();
    // A seed stored under the override key goes before the caller's.
    race->SmashSeed = VantorPlayerPrefs::GetInt(kSeedOverrideKey, smashSeed);
    race->LapCount = 1;
    race->RaceTimeout = static_cast<float>(raceTimeout);
    race->WinCondition = Make<RaceEventWinCondition>(RaceEventWinConditionType::SmashPoints,
                                                     GetPointStepsForSmashEvent(nullptr).front());
    return race;
}

std::vector<int32_t> SmashEventManager::GetAlreadyHitObstacles(int32_t smashSeed) {
    if (!VantorPlayerPrefs::HasKey(kSeedKey) || VantorPlayerPrefs::GetInt(kSeedKey) != smashSeed) return {};
    std::vector<int32_t> numbers;
    std::istringstream record(VantorPlayerPrefs::GetString(kObstaclesKey));
    // Reads "3,7,12" number by number, with ignore() skipping each comma. The loop ends when no
    // further number can be read, so an empty record gives an empty list.
    for (int32_t number = 0; record >> number; record.ignore()) numbers.push_back(number);
    return numbers;
}

void SmashEventManager::RegisterHitObstacles(const std::vector<int32_t>& hit,
                                             const std::vector<int32_t>& alreadyHit, int32_t smashSeed) {
    std::vector<int32_t> all;
    // Both lists must be sorted, or the union is wrong. {3, 7} and {7, 12} become 3, 7, 12,
    // without the double. The result overwrites the stored record, so earlier hits survive only if
    // the caller passes them in alreadyHit.
    std::ranges::set_union(hit, alreadyHit, std::back_inserter(all));
    std::string record;
    for (const int32_t number : all) record += (record.empty() ? "" : ",") + std::to_string(number);
    VantorPlayerPrefs::SetInt(kSeedKey, smashSeed);
    VantorPlayerPrefs::SetString(kObstaclesKey, record);
}

int32_t SmashEventManager::GetEventBestScore() { return VantorPlayerPrefs::GetInt(kBestScoreKey); }

void SmashEventManager::SetEventBestScore(int32_t bestScore) {
    if (bestScore > GetEventBestScore()) VantorPlayerPrefs::SetInt(kBestScoreKey, bestScore);
}

}  // namespace torvex::game
