// The world map introduces a newly unlocked race, and moves to a live event that asks for it, only once.
#include "core/enum_utils.h"
#include "game/data/races/race_database.h"
#include "game/live_events/live_events_manager.h"
#include "game/player/user_tier_manager.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

// The patterns are keys of stored preferences: changing one makes the device forget what it has
// introduced.
constexpr const char* kTierIntroduced = "UserTierIntroduced_{0}_{1}_{2}";
// The value under this key and the next is the ID of one event, so each map slot remembers only
// the latest.
constexpr const char* kLastLiveEventIntroduced = "LastLiveEventIntroduced_{0}_{1}_{2}_{3}";
constexpr const char* kLastLiveEventFocused = "LastLiveEventFocused_{0}_{1}_{2}_{3}";
constexpr const char* kAirportIntroduced = "AirportIntroduced";

// These flags number a class's tiers by their positions in its list.
void ForEachRaceType(const std::map<CarClass, List<Shared<UserTier>>>& userTiers,
                     const std::function<void(CarClass, int32_t position, RaceEventType)>& visit) {
    for (const auto& [carClass, tiers] : userTiers)
        for (int32_t position = 1; position <= tiers.Count(); ++position)
            for (const RaceEventType type : RaceEventUtils::kRaceEventTypes())
                if (type != RaceEventType::None) visit(carClass, position, type);
}

}  // namespace

bool UserTierManager::IsEventIntroduced(CarClass carClass, int32_t tier, RaceEventType type) {
    return VantorPlayerPrefs::GetBool(Format(kTierIntroduced, carClass, tier, type));
}

void UserTierManager::SetEventIntroduced(CarClass carClass, int32_t tier, RaceEventType type,
                                         bool isIntroduced) {
    VantorPlayerPrefs::SetBool(Format(kTierIntroduced, carClass, tier, type), isIntroduced);
}

// A type with several map slots has one flag, and its last slot decides.
void UserTierManager::UpdateEventsIntroduced() const {
    // Brings each flag in line with the present state. A race that is unlocked now counts as
    // introduced, and one that isn't loses its flag, so that it can be introduced when it unlocks
    // later.
    ForEachRaceType(m_userTiers, [](CarClass carClass, int32_t tier, RaceEventType type) {
        const MapSlotIndex slot = RaceEventTypeExtensions::GetMapSlotIndices(type).back();
        const bool isUnlocked = GetEventState(carClass, tier, type, slot, {}) == RaceEventState::Unlocked;
        // Written only on a change, which spares the preferences a write for each unchanged race.
        if (isUnlocked != IsEventIntroduced(carClass, tier, type))
            SetEventIntroduced(carClass, tier, type, isUnlocked);
    });
}

void UserTierManager::ClearEventsIntroduced() const {
    ForEachRaceType(m_userTiers, [](CarClass carClass, int32_t tier, RaceEventType type) {
        SetEventIntroduced(carClass, tier, type, false);
    });
}

bool UserTierManager::IsAirportIntroduced() { return VantorPlayerPrefs::GetBool(kAirportIntroduced); }

void UserTierManager::SetAirportIntroduced(bool isIntroduced) {
    VantorPlayerPrefs::SetBool(kAirportIntroduced, isIntroduced);
}

// ---------------------------------------------------------------- live events

bool UserTierManager::IsLiveEventIntroduced(CarClass carClass, int32_t tier, RaceEventType type,
                                            MapSlotIndex slot, const Guid& liveEventId) {
    // The hub's events are remembered one by one in the save data of LiveEventsManager, while a
    // map slot is compared with the single ID stored last.
    if (slot == MapSlotIndex::Hub) return Game::LiveEventsManager()->IsHubEventIntroduced(liveEventId);
    return VantorPlayerPrefs::GetString(Format(kLastLiveEventIntroduced, carClass, tier, type, slot)) ==
           liveEventId.ToString();
}

void UserTierManager::SetLastLiveEventIntroduced(CarClass carClass, int32_t tier, RaceEventType type,
                                                 MapSlotIndex slot, const Guid& liveEventId) {
    if (slot == MapSlotIndex::Hub) return Game::LiveEventsManager()->AddHubEventIntroduced(liveEventId);
    // Replaces the ID of the slot's previous event. After event A and then B, asking for A gives
    // false again.
    VantorPlayerPrefs::SetString(Format(kLastLiveEventIntroduced, carClass, tier, type, slot),
                                 liveEventId.ToString());
}

// Unlike the introduction, this has no branch for the hub, whose focused events are kept by
// LiveEventsManager. RefreshEventToFocus leaves hub events out before it asks.
bool UserTierManager::WasLiveEventFocused(CarClass carClass, int32_t tier, RaceEventType type,
                                          MapSlotIndex slot, const Guid& liveEventId) {
    return VantorPlayerPrefs::GetString(Format(kLastLiveEventFocused, carClass, tier, type, slot)) ==
           liveEventId.ToString();
}

void UserTierManager::SetLastLiveEventFocused(CarClass carClass, int32_t tier, RaceEventType type,
                                              MapSlotIndex slot, const Guid& liveEventId) {
    VantorPlayerPrefs::SetString(Format(kLastLiveEventFocused, carClass, tier, type, slot),
                                 liveEventId.ToString());
}

// Tries each combination of class, tier, kind and slot with both patterns, and HasKey passes over
// those that were never stored. Tier numbers run to one common limit for all classes. The save
// data of the hub is not touched.
void UserTierManager::ClearFocusedLiveEvents() {
    for (const CarClass carClass : EnumUtils::GetValues<CarClass>())
        for (int32_t tier = 1; tier <= TierDatabase::HighestInClassTierCount(); ++tier)
            for (const RaceEventType type : kLiveEventRaceEventTypes)
                for (const MapSlotIndex slot : RaceEventTypeExtensions::GetMapSlotIndices(type))
                    for (const char* pattern : {kLastLiveEventIntroduced, kLastLiveEventFocused})
                        if (const auto key = Format(pattern, carClass, tier, type, slot);
                            VantorPlayerPrefs::HasKey(key))
                            VantorPlayerPrefs::DeleteKey(key);
}

// Picks at most one event: the first that passes all the checks, by the order of the kinds and
// then of each manager's list. It doesn't mark the event, so the same one can be found again until
// SetLastLiveEventFocused stores its ID.
void UserTierManager::RefreshEventToFocus(const std::vector<Shared<EventBase>>& shown) {
    // Cleared first, so that nothing stale remains when no event qualifies.
    m_eventToFocus = nullptr;
    const DateTime now = Game::ServerUtcDateTime();
    for (const RaceEventType type : kLiveEventRaceEventTypes) {
        const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(type);
        for (const Shared<EventBase>& event : manager->GetUnlockedActiveEvents()) {
            if (!event->focusOnMap || event->slotIndex == MapSlotIndex::Hub) continue;
            // An event that the caller doesn't show would give the map nothing to move to.
            if (std::ranges::find(shown, event) == shown.end()) continue;
            // Registration still counts as open at its very last moment: only a later time rules
            // the event out.
            if (manager->IsRegisteredForEvent(event) || now > event->registrationEndDateTime) continue;
            if (WasLiveEventFocused(event->carClass, event->tier, type, event->slotIndex, event->id))
                continue;
            m_eventToFocus = event;
            return;
        }
    }
}

}  // namespace torvex::game
