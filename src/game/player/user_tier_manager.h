// How far the player has come in each unlocked tier, as the backend last told, and which races are open because of it.
// A tier's number and its position in the list of its class are two things: a class may begin above tier 1.
#pragma once

#include "game/base/request.h"
#include "game/data/races/car_ladder.h"
#include "game/data/wire/user_tier.h"

namespace torvex::game {

struct EventBase;

// How a race stands on the world map. A pin only marks the place where it will be.
ENUM(RaceEventState, int32_t, Pin, Hidden, Locked, Unlocked)

class UserTierManager : public EventSubscriber {
    REGISTERED(UserTierManager)
public:
    static constexpr CarClass kCampaignCarClass = CarClass::Road;
    static constexpr RaceEventType kLiveEventRaceEventTypes[] = {
        RaceEventType::PvG, RaceEventType::LiveLadder, RaceEventType::Smash, RaceEventType::Milestone};
    // Preferences that tell the world map which tier was unlocked last.
    static constexpr const char* kUnlockedNewTierKey = "UnlockedNewTier";
    static constexpr const char* kUnlockedNewCarClassKey = "UnlockedNewCarClass";
    static constexpr const char* kUnlockedNewTierClassKey = "UnlockedNewTierClass";
    static constexpr const char* kUnlockedNewTierIndexKey = "UnlockedNewTierIndex";

    // ---- tiers (user_tier_manager.cpp)
    List<Shared<UserTier>> GetClassUserTiers(CarClass carClass) const;  // none while the class is locked
    int NumClassUserTiers(CarClass carClass) const { return GetClassUserTiers(carClass).Count(); }
    bool IsCarClassUnlocked(CarClass carClass) const { return m_userTiers.contains(carClass); }
    Shared<UserTier> GetUserTier(CarClass carClass, int32_t tier) const;
    bool IsUserTierUnlocked(CarClass carClass, int32_t tier) const {
        return GetUserTier(carClass, tier) != nullptr;
    }
    int32_t GetCurrentTierInCarClass(CarClass carClass) const;  // the last of its list; 0 without one
    int32_t CurrentCampaignTier() const { return NumClassUserTiers(kCampaignCarClass); }
    Shared<UserTier> CurrentCampaignUserTier() const;

    int32_t TotalNumRacesWon() const { return m_totalNumRacesWon; }
    int32_t TotalNumRacesAttempted() const { return m_totalNumRacesAttempted; }
    int32_t GetCarClassBossesDefeated(CarClass carClass) const;
    int32_t GetCarClassBossesLadderDefeated(CarClass carClass) const;
    int32_t GetCarClassLadderEventsWon(CarClass carClass) const;
    int32_t GetDailyCarClassEventsAttempted(CarClass carClass) const;
    Shared<CarClassCarLadderEventCollection> GetCarClassCarLadderEventCollection(CarClass carClass) const;
    Shared<CarClassCarLadderEvent> GetCarClassCarLadderEvent(CarClass carClass, RaceEventType type) const;

    bool OwnsSuperBoostForTier(CarClass carClass, int32_t tier) const;
    // All bosses are beaten and the race in super boost is left. It can be tried once without owning the boost.
    bool IsSuperBoostAvailableForTier(CarClass carClass, int32_t tier) const;
    std::string GetSuperBoostProductIDForTier(CarClass carClass, int32_t tier) const;  // empty without one

    bool IsCampaignCompleted() const;
    bool IsTracksAndLapsCampaignUnlocked() const;
    bool IsAirportUnlocked() const;

    // ---- which races are open (race_event_states.cpp). Nothing is cached and nothing allocated.
    static bool IsRaceEventEnabled(CarClass carClass, int32_t tier, RaceEventType type);
    static RaceEventState GetEventState(CarClass carClass, int32_t tier, RaceEventType type,
                                        MapSlotIndex slot, const Guid& liveEventId,
                                        bool forceAllUnlocked = false);
    static RaceEventState GetEventState(CarClass carClass, int32_t tier, RaceEventType type,
                                        bool forceAllUnlocked = false);
    // The first tier in which such a race is still to be raced, else the last one; 0 for a locked class.
    int32_t GetFirstActiveTier(CarClass carClass, RaceEventType type, MapSlotIndex slot) const;
    struct TierInClass {
        CarClass carClass;
        int32_t tier;
    };
    static std::optional<TierInClass> GetFirstActiveGlobalEventTierAndCarClass(RaceEventType type,
                                                                               MapSlotIndex slot);

    // ---- what the world map has shown already (introduced_events.cpp); kept in the preferences
    static bool IsEventIntroduced(CarClass carClass, int32_t tier, RaceEventType type);
    static void SetEventIntroduced(CarClass carClass, int32_t tier, RaceEventType type, bool isIntroduced);
    static bool IsLiveEventIntroduced(CarClass carClass, int32_t tier, RaceEventType type, MapSlotIndex slot,
                                      const Guid& liveEventId);
    static void SetLastLiveEventIntroduced(CarClass carClass, int32_t tier, RaceEventType type,
                                           MapSlotIndex slot, const Guid& liveEventId);
    static bool WasLiveEventFocused(CarClass carClass, int32_t tier, RaceEventType type, MapSlotIndex slot,
                                    const Guid& liveEventId);
    static void SetLastLiveEventFocused(CarClass carClass, int32_t tier, RaceEventType type,
                                        MapSlotIndex slot, const Guid& liveEventId);
    static void ClearFocusedLiveEvents();  // and the introduced ones
    static bool IsAirportIntroduced();
    static void SetAirportIntroduced(bool isIntroduced);
    void UpdateEventsIntroduced() const;  // exactly what is unlocked now counts as introduced
    void ClearEventsIntroduced() const;
    // Among the events on the map's signs. Another one would close all signs, and none could be pressed.
    void RefreshEventToFocus(const std::vector<Shared<EventBase>>& shown);
    const Shared<EventBase>& GetEventToFocus() const { return m_eventToFocus; }  // that the map moves to

    // ---- for developers
    void DebugNetworkUnlockTier(CarClass carClass, int32_t tier, bool isQuiet);
    Routine DebugUnlockMultipleTiers(CarClass carClass, int32_t firstTier, int32_t lastTier);
    void DebugNetworkSetTierCounters(CarClass carClass, int32_t tier, RaceEventType type,
                                     int32_t racesWonDelta, int32_t racesAttemptedDelta, bool isQuiet);
    void DebugNetworkSetTierDates(CarClass carClass, int32_t tier, RaceEventType type,
                                  std::optional<DateTime> lastWon, std::optional<DateTime> lastAttempt,
                                  bool isQuiet);
    void DebugNetworkSetTierFlags(CarClass carClass, int32_t tier, bool wonSuperBoost,
                                  bool attemptedSuperBoost, bool purchasedSuperBoost, bool isQuiet);
    bool DebugNetworkUnlockTierRequested() const { return m_debugUnlockRequest.IsWaiting(); }
    bool DebugNetworkSetTierDataRequested(CarClass carClass, int32_t tier) const;

protected:
    void Subscribe() override;

private:
    void OnReceivedUserTiers(const Value& payload);
    void OnReceivedUnlockedUserTiers(const Value& payload);
    void ReceiveUserTier(const Shared<UserTier>& tier, bool updateStatistics = true);
    void RefreshTotals();
    void RefreshCarLadder(CarClass carClass);
    int32_t Sum(CarClass carClass, int32_t UserTier::*counter) const;
    template <class Endpoint, class Body>
    void DebugNetworkSetTierData(const Endpoint& endpoint, const Body& body, bool isQuiet);

    std::vector<std::string> m_superBoostProductsPerTier;  // store ids, from road tier 1

    std::map<CarClass, List<Shared<UserTier>>> m_userTiers;
    std::map<CarClass, Shared<CarClassCarLadderEventCollection>> m_carClassCarLadderEvents;
    int32_t m_totalNumRacesWon = 0, m_totalNumRacesAttempted = 0;
    Shared<EventBase> m_eventToFocus;
    RequestHandle m_debugUnlockRequest;
    std::map<std::pair<CarClass, int32_t>, RequestHandle> m_debugSetDataRequests;
};

}  // namespace torvex::game
