// The ladder of a car class as its screens show it: in rounds, one for each boss car.
#pragma once

#include "game/data/cars/car_data.h"
#include "game/data/races/race_event_data.h"

namespace torvex::game {

struct CarLadderRound : Record {
    REGISTERED(CarLadderRound)
public:
    List<Shared<RaceEventData>> TierRaceEventDataList = List<Shared<RaceEventData>>::New();
    Shared<CarData> RoundCarData;
    int32_t RoundIndex = 0;
    // These three follow from the round's first race.
    int32_t Tier = 0;
    bool Locked = false;
    int32_t CurrentCarLadderIndex = 0;  // races won since the round began; may exceed its length

    bool Completed() const { return !Locked && CurrentCarLadderIndex >= TierRaceEventDataList.Count(); }
};

class CarClassCarLadderEvent : public Record {
public:
    // Of the type Ladder or BossLadder.
    CarClassCarLadderEvent(CarClass carClass, RaceEventType raceEventType)
        : m_carClass(carClass), m_raceEventType(raceEventType) {}

    void RefreshData(int32_t racesWon);  // in all tiers of the class
    void RefreshData(const List<Shared<TierData>>& tiers, int32_t racesWon);

    const OrderedMap<Guid, Shared<CarLadderRound>>& RoundDictionary() const {
        return m_roundDictionary;
    }  // by car
    const List<Shared<CarLadderRound>>& RoundArray() const { return m_roundArray; }
    Shared<CarLadderRound> GetCurrentRound() const;  // the first that isn't completed, else the last

private:
    void AddRaces(const Shared<TierEvent>& event, int32_t tier, int32_t& winsLeft);

    CarClass m_carClass;
    RaceEventType m_raceEventType;
    OrderedMap<Guid, Shared<CarLadderRound>> m_roundDictionary;
    List<Shared<CarLadderRound>> m_roundArray;
};

// The ladders of a class that are shown in rounds. So far that is only its boss ladder.
class CarClassCarLadderEventCollection : public Record {
public:
    explicit CarClassCarLadderEventCollection(CarClass carClass)
        : m_bossLadder(Make<CarClassCarLadderEvent>(carClass, RaceEventType::BossLadder)) {}

    void RefreshData(int32_t bossLadderRacesWon) { m_bossLadder->RefreshData(bossLadderRacesWon); }
    Shared<CarClassCarLadderEvent> GetCarClassCarLadderEvent(RaceEventType type) const {
        return type == RaceEventType::BossLadder ? m_bossLadder : nullptr;
    }

private:
    Shared<CarClassCarLadderEvent> m_bossLadder;
};

}  // namespace torvex::game
