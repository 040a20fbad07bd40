// Look-ups of races and tiers. Both load on first use; what is unknown gives none, without a word.
#pragma once

#include <span>

#include "game/data/races/race_event_data.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

class RaceEventsDatabase {
public:
    static Shared<RaceEventData> GetRaceEventByGUID(const Guid& raceId);  // of two, the later
    static Shared<RaceEventData> GetRaceEventByName(const std::string& name);
    static Shared<RaceEventReward> GetRewardByGUID(const Guid& id);
    static Shared<CarData> GetCarPrize(const RaceEventData& race);  // none when its reward has no car
    static std::span<const Shared<RaceEventData>> All() { return {RaceEvents().begin(), RaceEvents().end()}; }
    static const List<Shared<RaceEventData>>& RaceEvents();
    // Races that live events bring while the game runs.
    static void AddRaceEventData(const Shared<RaceEventData>& race);
    static void RemoveRaceEventData(const Shared<RaceEventData>& race);
    static void AddRaceEventReward(const Shared<RaceEventReward>& reward);
    static void RemoveRaceEventReward(const Shared<RaceEventReward>& reward);
    static Shared<RaceEventEntryCriteria> GetEntryCriteriaByGUID(const Guid& id);
    static void AddRaceEventEntryCriteria(const Shared<RaceEventEntryCriteria>& criteria);
    static void RemoveRaceEventEntryCriteria(const Shared<RaceEventEntryCriteria>& criteria);
    static void RemoveRaceEventEntryCriteria(const Shared<RaceEventData>& race);  // those that it names

    static void Forget();  // the next look-up loads them again
};

struct TierDataUtils {
    // Daily and double-payout races open after enough wins against bosses, and stay open once tried.
    static bool IsBossLockedRaceUnlocked(RaceEventType kind, const Shared<TierData>& tier,
                                         const Shared<UserTier>& userTier);
};

class TierDatabase {
public:
    static constexpr const char* kResourceName = "TierDatabase";
    static constexpr const char* kTierStrings[] = {"D", "C", "B", "A", "S", "GT"};

    static const List<Shared<TierData>>& All();  // those that are enabled
    static int Count() { return All().Count(); }
    static int HighestInClassTierCount() { return static_cast<int>(std::size(kTierStrings)); }
    static std::string GetString(int32_t tier);                         // "NA" for what is no tier
    static List<Shared<TierData>> GetCarClassTiers(CarClass carClass);  // none when the class has none
    static Shared<TierData> Get(CarClass carClass, int32_t tier);
    static int32_t InClassTierCount(CarClass carClass);
    static int32_t MinTierInClass(CarClass carClass);  // the largest number when the class has none

    // Of all tiers of a class, or of as many as it has numbers.
    static List<Shared<TierRaceEventData>> GetCarClassLadderRacesEvents(CarClass carClass,
                                                                        bool includeExtraTiers);
    static List<Shared<TierEvent>> GetCarClassBossLadderEvents(CarClass carClass, bool includeExtraTiers);
    static List<Shared<TierEvent>> GetCarClassBossEvents(CarClass carClass, bool includeExtraTiers);
    static std::vector<int32_t> GetAvailableTiersForEventType(CarClass carClass, RaceEventType kind);

    static void Forget();  // the next look-up loads them again
};

}  // namespace torvex::game
