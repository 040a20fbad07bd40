/*
 * Rebuilds the rounds of a class's ladder from its tiers and the number of races won. RefreshData
 * walks the tiers in order and AddRaces groups their races by the opponent's car, while one shared
 * count of wins runs down across all of them. The order of tiers, events and races therefore
 * decides which rounds are completed, open or locked.
 */
#include "game/data/races/car_ladder.h"

#include "core/debug.h"
#include "game/data/races/race_database.h"

namespace torvex::game {

DESCRIBE(CarLadderRound, Record) {}

void CarClassCarLadderEvent::RefreshData(int32_t racesWon) {
    RefreshData(TierDatabase::GetCarClassTiers(m_carClass), racesWon);
}

void CarClassCarLadderEvent::RefreshData(const List<Shared<TierData>>& tiers, int32_t racesWon) {
    // Cleared before the type is checked, so an unsupported type leaves no rounds from an earlier
    // call.
    m_roundDictionary.Clear();
    m_roundArray = List<Shared<CarLadderRound>>::New();
    if (m_raceEventType != RaceEventType::Ladder && m_raceEventType != RaceEventType::BossLadder)
        return Debug::LogError("CarLadderPanel is not prepared to handle {0} race type.", m_raceEventType);

    int32_t winsLeft = racesWon;
    for (const Shared<TierData>& tier : tiers) {
        if (m_raceEventType == RaceEventType::Ladder)
            AddRaces(tier->LadderEvent, tier->Tier, winsLeft);
        else
            for (const Shared<TierEvent>& event : tier->BossLadderEvents)
                AddRaces(event, tier->Tier, winsLeft);
    }
}

// Each race uses up one of the player's wins. Below 0, the ladder is ahead of the player.
void CarClassCarLadderEvent::AddRaces(const Shared<TierEvent>& event, int32_t tier, int32_t& winsLeft) {
    if (!event) return;
    for (const Shared<TierRaceEventData>& entry : event->RaceEvents) {
        const auto race = entry ? RaceEventsDatabase::GetRaceEventByGUID(entry->RaceEventGuid) : nullptr;
        // A race that is skipped here or below uses up no win.
        if (!race || race->OpponentCarModels.IsEmpty()) continue;
        if (race->OpponentCarModels.First().empty()) {
            Debug::LogWarning("No boss car model name specified for {0}", entry->RaceEventName);
            continue;
        }
        const Shared<CarData> car = CarDatabase::GetByModel(race->OpponentCarModels.First());
        if (!car) continue;

        // A car met again, even in a later tier, adds its race to the round it already has.
        Shared<CarLadderRound>& round = m_roundDictionary[car->Guid];
        if (!round) {
            round = Make<CarLadderRound>();
            round->RoundCarData = car;
            round->RoundIndex = m_roundArray.Count();
            round->Tier = tier;
            // With 4 wins and rounds of 3 races, the first starts at 4 and is completed, the
            // second starts at 1 and is open, and the third starts at -2 and is locked. A start at
            // exactly 0 is open.
            round->Locked = winsLeft < 0;
            round->CurrentCarLadderIndex = std::max(winsLeft, 0);
            m_roundArray.Add(round);
        }
        round->TierRaceEventDataList.Add(race);
        --winsLeft;
    }
}

Shared<CarLadderRound> CarClassCarLadderEvent::GetCurrentRound() const {
    for (const Shared<CarLadderRound>& round : m_roundArray)
        if (!round->Completed()) return round;
    return m_roundArray.IsEmpty() ? nullptr : m_roundArray.Last();
}

}  // namespace torvex::game
