// What the popups are told that stand between picking a race and driving it.
#pragma once

#include "engine/uikit/screens/popup_base.h"
#include "game/data/events/live_event.h"
#include "game/player/race_event_payload.h"

namespace torvex::game {

// For each popup that needs only the race: RacePopup, WideRacePopup, HardRacePopup, RaceRewardPopup.
struct RacePopupData : VantorPopupData {
    REGISTERED(RacePopupData)
public:
    explicit RacePopupData(Shared<RaceEventPayload> payload = nullptr)
        : VantorPopupData(LocalisationKeys::None, LocalisationKeys::None),
          m_raceEventPayload(std::move(payload)) {}

    Shared<RaceEventPayload> m_raceEventPayload;
};

struct RaceEventInfoPopupData : RacePopupData {
    REGISTERED(RaceEventInfoPopupData)
public:
    explicit RaceEventInfoPopupData(Shared<RaceEventPayload> payload = nullptr, bool openRacePopup = false)
        : RacePopupData(std::move(payload)), m_openRacePopup(openRacePopup) {}

    bool m_openRacePopup;  // once the help has been read
};

// For the popups of ladders, ghost races, milestones and smash events.
struct LiveEventRacePopupData : RacePopupData {
    REGISTERED(LiveEventRacePopupData)
public:
    NESTED_ENUM(State, int32_t, PreEntry, Registered)

    LiveEventRacePopupData() = default;
    LiveEventRacePopupData(Shared<RaceEventPayload> payload, Shared<EventBase> event,
                           Shared<EventPlayerDataBase> playerData)
        : RacePopupData(std::move(payload)),
          m_state(playerData ? State::Registered : State::PreEntry),
          m_event(std::move(event)),
          m_playerData(std::move(playerData)) {}

    State m_state = State::PreEntry;
    Shared<EventBase> m_event;  // only a smash popup may be without
    Shared<EventPlayerDataBase> m_playerData;
};

// Which cars the player may choose from: those that fit the race, or that meet the criteria.
struct CarSelectPopupData : RacePopupData {
    REGISTERED(CarSelectPopupData)
public:
    explicit CarSelectPopupData(Shared<RaceEventPayload> payload = nullptr, bool openRacePopup = false)
        : RacePopupData(std::move(payload)), m_openRacePopup(openRacePopup) {}

    Shared<RaceEventEntryCriteria> m_raceEventEntryCriteria;
    Shared<EventBase> m_pvgEvent;  // that heads the popup; none for other races
    bool m_openRacePopup;          // after a choice
};

// What the player lacks: that very car, else one of the maker, else one of the class.
struct CarRequiredPopupData : VantorPopupData {
    REGISTERED(CarRequiredPopupData)
public:
    explicit CarRequiredPopupData(CarClass carClass = CarClass::None, int32_t tier = -1)
        : VantorPopupData(LocalisationKeys::None, LocalisationKeys::None),
          m_requiredCarClass(carClass),
          m_requiredTier(tier) {}

    Shared<CarData> m_requiredCarData;
    Manufacturer m_requiredManufacturer = Manufacturer::None;
    CarClass m_requiredCarClass;
    int32_t m_requiredTier;  // below 1 for any
};

}  // namespace torvex::game
