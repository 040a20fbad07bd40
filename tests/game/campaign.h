// Puts the booted game's player into a state that the backend never hears of.
#pragma once

#include "core/events/game_event_codes.h"
#include "game/data/wire/economy.h"
#include "game/entry/race_facts.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_tier_manager.h"

namespace torvex::game {

// Builds races and feeds the game messages shaped like the backend's, so that a test can set the
// player's classes, cars, fuel, tutorial and live ladder. EnterClass, SetFuel and StartLiveLadder
// fill an object and route it under a network event code, as if it had been received; SetTutorial
// hands its progress straight to the manager. StartLiveLadder also writes to the race database and
// the tier's slot once its event is routed. EntryLog only listens, from its construction until it
// is destroyed.
inline Shared<RaceEventPayload> NextRace(RaceEventType kind, int32_t tier, CarClass carClass = CarClass::Road,
                                         int32_t carPP = 9999) {
    // The kind needs at least one map slot, as front() of an empty list is undefined.
    const MapSlotIndex slot = RaceEventTypeExtensions::GetMapSlotIndices(kind).front();
    return MapRace(carClass, tier, kind, slot, {}, carPP);
}

inline void SetTutorial(FTUEStory story, FTUEStep started, FTUEStep completed) {
    const auto progress = Make<FTUEProgress>();
    progress->ftueStory = story;
    progress->lastStepStarted = started;
    progress->lastStepComplete = completed;
    Game::FTUEManager()->UpdateFTUEProgress(progress);
}

// Opens a class beside the road, with a car for it. Its ladder opens with the first try at its daily race.
inline Shared<UserCar> EnterClass(CarClass carClass, int32_t dailyRacesTried = 0) {
    const auto tier = Make<UserTier>();
    tier->carClass = carClass;
    tier->tierIndex = TierDatabase::MinTierInClass(carClass);
    tier->dailyClassRacesAttempted = dailyRacesTried;
    EventRouter::Route(GameEventCode::Network_ReceivedUnlockedUserTiers, List<Shared<UserTier>>{tier});
    // The lookup goes by tier index alone, so models of other classes are passed over; the first
    // that fits becomes the car.
    for (const Shared<CarData>& model : CarDatabase::GetAllByTier(tier->tierIndex)) {
        if (!model->ContainsCarClass(carClass)) continue;
        const auto car = Make<UserCar>();
        car->userCarId = Guid::Random();
        car->carId = model->Guid;
        // Counted before the car is routed: with three cars owned, the new one gets slot 3.
        car->garageSlot = Game::UserCarManager()->NumUserCars();
        EventRouter::Route(GameEventCode::Network_ReceivedUserCar, car);
        return car;
    }
    // With no fitting model the caller gets null, though the tier has been routed by then.
    return nullptr;
}

inline void SetFuel(int32_t pips) {
    const auto fuel = Make<Fuel>();
    fuel->remaining = pips;
    fuel->max = 10;
    fuel->timer = Game::ServerUtcDateTime();
    EventRouter::Route(GameEventCode::Network_ReceivedFuel, fuel);
}

// In the first slot of a road tier, open for an hour, on the races of that tier's ladder.
inline Shared<LadderEvent> StartLiveLadder(int32_t tier) {
    const auto event = Make<LadderEvent>();
    event->id = Guid::Random();
    event->name = "Harbour Steps";
    event->tier = tier;
    event->totalRungs = 10;
    event->slotIndex = MapSlotIndex::LiveLadder1;
    // Begun 100 seconds ago and lasting 3700, so 3600 remain.
    event->startDate = event->registrationStartDateTime = Game::ServerUtcDateTime().AddSeconds(-100);
    event->endDate = event->registrationEndDateTime = event->startDate.AddSeconds(3700);
    EventRouter::Route(GameEventCode::Network_ReceivedPVELadders, List<Shared<LadderEvent>>{event});
    const TierData& data = *TierDatabase::Get(CarClass::Road, tier);
    const Shared<TierEvent> races = data.GetTierEvent(RaceEventType::LiveLadder, event->slotIndex);
    for (const Shared<TierRaceEventData>& rung : data.LadderEvent->RaceEvents) {
        // The clone gets its own ID, so the ladder's original race stays as it was in the
        // database.
        const auto race = RaceEventsDatabase::GetRaceEventByGUID(rung->RaceEventGuid).Clone();
        race->ID = Guid::Random();
        RaceEventsDatabase::AddRaceEventData(race);
        races->AddRaceEvent(Make<TierRaceEventData>(rung->RaceEventName, race->ID, false));
    }
    return event;
}

// The popups that are asked for while it lives, and "start" for each race that is announced.
class EntryLog {
public:
    // Both handlers capture this, so the log must stay where it was built.
    EntryLog()
        : m_popups(EventRouter::Global().Subscribe<VantorUIEventCode>(
              [this](const EventCode& code, const Value& payload) {
                  if (code == EventCode(VantorUIEventCode::OpenPopup))
                      Add(NameOf(payload.As<List<Value>>()[0].As<PopupNames>()));
              })),
          m_starts(EventRouter::Global().Subscribe<GameUIEventCode>([this](const EventCode& code) {
              if (code == EventCode(GameUIEventCode::RaceStarted)) Add("start");
          })) {}
    // Empties the log too, so the next call tells only what came since.
    std::string Take() { return std::exchange(m_words, ""); }

private:
    void Add(const std::string& word) { m_words += (m_words.empty() ? "" : " ") + word; }

    // Declared before the subscriptions, so it exists before a handler can run and outlives them
    // both.
    std::string m_words;
    RouterSubscription m_popups, m_starts;
};

}  // namespace torvex::game
