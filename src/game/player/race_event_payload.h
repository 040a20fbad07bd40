// Which race the player is about to run. A screen makes it when he picks a race; it outlives the change of scene, and
// the race, the backend's messages and the results read it.
#pragma once

#include "engine/uikit/screens/names.h"
#include "game/data/cars/car_data.h"
#include "game/data/races/race_database.h"
#include "game/data/races/race_event_type.h"
#include "game/player/race_opponents.h"

namespace torvex::game {

// Where a race was opened.
ENUM(RaceEventOpenContext, int32_t, WorldMap, EventHub)

class RaceEventPayload : public Record {
    REGISTERED(RaceEventPayload)
public:
    RaceEventPayload() = default;
    // Without a tier event, the player's next one of that kind is looked up.
    RaceEventPayload(game::CarClass carClass, int32_t tier, game::RaceEventType raceEventType,
                     game::MapSlotIndex mapSlotIndex, Guid liveEventId, Shared<game::TierEvent> tierEvent,
                     int32_t currentCarPP, RaceEventOpenContext openContext,
                     bool overrideSuperBoostRaceAvailable);
    // Of a tier of the map.
    RaceEventPayload(game::CarClass carClass, int32_t tier, game::RaceEventType raceEventType,
                     int32_t currentCarPP, RaceEventOpenContext openContext,
                     bool overrideSuperBoostRaceAvailable)
        : RaceEventPayload(carClass, tier, raceEventType, game::MapSlotIndex::None, {}, nullptr, currentCarPP,
                           openContext, overrideSuperBoostRaceAvailable) {}
    // The same race, not started yet.
    static Shared<RaceEventPayload> Copy(const Shared<RaceEventPayload>& payload);
    // Of a race of any tier, as the tables name it; none when there is no such race.
    static Shared<RaceEventPayload> ForRace(const std::string& raceEventName);

    game::CarClass CarClass() const { return m_carClass; }
    int32_t Tier() const { return m_tier; }
    const Shared<game::TierEvent>& TierEvent() const { return m_tierEvent; }
    game::RaceEventType RaceEventType() const { return m_raceEventType; }
    game::MapSlotIndex MapSlotIndex() const { return m_mapSlotIndex; }
    const Guid& LiveEventId() const { return m_liveEventId; }
    int32_t CurrentCarPP() const { return m_currentCarPP; }

    int32_t RaceEventIndex = 0;  // in the tier event's list
    Guid NetworkRaceToken;       // from the backend once it let the race start; not valid before
    bool PlayerSuperBoostModeActive = false;
    bool IsFreeRace = false;  // of a smash event
    RaceEventOpenContext OpenContext = RaceEventOpenContext::WorldMap;
    std::vector<Shared<PVGRaceOpponentData>> PVGRaceOpponents;  // the first is to be beaten
    Shared<game::MilestoneEventRaceOpponentData> MilestoneEventRaceOpponentData;

    Shared<RaceEventData> RaceEvent() const;  // none without a tier event
    bool SuperBoostBossRaceAvailable() const;
    bool IsAttemptingSuperBoostBossRace() const;
    bool CouldRestartSuperBoostRace() const;

    Shared<GhostOpponent> Ghost() const;  // whose recorded drive is raced; none in other races
    // Who is to be beaten. Only people whose recorded drive is raced have an id.
    std::string GetSocialId() const;
    std::string GetOpponentName() const;

    void Refresh();  // after progress: the next race of its kind
    bool IsValidCarTier(const CarData& selectedUserCarData) const;

    // The map that leads back to it.
    ScreenNames GetSourceScreen() const;
    static ScreenNames GetSourceScreenForCarClass(game::CarClass carClass);

private:
    Shared<game::TierEvent> GetNextTierEvent() const;
    int32_t GetNextRaceEventIndex() const;
    int32_t PickByDifficulty(int32_t attempts) const;

    game::CarClass m_carClass = game::CarClass::None;
    int32_t m_tier = 0;
    Shared<game::TierEvent> m_tierEvent;
    game::RaceEventType m_raceEventType = game::RaceEventType::Boss;
    Guid m_liveEventId;
    int32_t m_currentCarPP = 0;  // performance points of the player's car when this was made
    bool m_overrideSuperBoostRaceAvailable = false;
    game::MapSlotIndex m_mapSlotIndex = game::MapSlotIndex::None;
};

// For the screen after a scene change: which race to open again.
struct RaceEventOpenPayload : Record {
    REGISTERED(RaceEventOpenPayload)
public:
    RaceEventOpenPayload() = default;
    RaceEventOpenPayload(game::CarClass carClass, int32_t tier, game::RaceEventType raceEventType,
                         game::MapSlotIndex mapSlotIndex, Guid liveEventId)
        : CarClass(carClass),
          Tier(tier),
          RaceEventType(raceEventType),
          MapSlotIndex(mapSlotIndex),
          LiveEventID(liveEventId) {}

    explicit RaceEventOpenPayload(const RaceEventPayload& race)
        : RaceEventOpenPayload(race.CarClass(), race.Tier(), race.RaceEventType(), race.MapSlotIndex(),
                               race.LiveEventId()) {}

    game::CarClass CarClass = game::CarClass::None;
    int32_t Tier = 0;
    game::RaceEventType RaceEventType = game::RaceEventType::None;
    game::MapSlotIndex MapSlotIndex = game::MapSlotIndex::None;
    Guid LiveEventID;
};

}  // namespace torvex::game
