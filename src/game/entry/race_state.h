// Whether a race can be entered now, and why not.
#pragma once

#include "game/data/wire/forward.h"
#include "game/player/race_event_payload.h"
#include "game/player/race_lessons.h"

namespace torvex::game {

struct RaceState {
    bool isLocked = false;
    bool inFTUELock = false;   // the tutorial wants another race; it is locked too
    bool inFocusLock = false;  // the map is showing the player another event
    bool isCompleted = false;

    bool IsOpen() const { return !isLocked && !isCompleted; }
    bool IsHeldBack() const { return inFTUELock || inFocusLock; }
    bool operator==(const RaceState&) const = default;
};

RaceState DetermineState(const RaceEventPayload& payload);

// A tap on it leads to no popup. A boss that only asks for a stronger car can still be looked at.
bool IsUnavailable(const RaceEventPayload& payload, const RaceState& state);
bool IsClassLessonRunning();  // a class beside the road sends the player to one race
bool IsOnTheWayToItaly();     // such a race is there
// The tutorial or a focused event asks the player to tap it.
bool IsRecommended(const RaceEventPayload& payload, const RaceState& state);
bool IsLapsCampaignClosed(CarClass carClass);  // false for the other classes
bool OwnsAttemptedSuperBoost(const RaceEventPayload& payload);
// All bosses of the tier are beaten, but the last one still has his car.
bool IsSuperBoostForSale(const RaceEventPayload& payload);
Shared<EventBase> FocusedEventHere();  // none unless it belongs on the map that is shown

// The story of the laps class speaks before the first race against its boss, and again after it.
enum class LapsIntroductionStage { NotRunning, BeforeFirstRace, AfterFirstRace };
LapsIntroductionStage LapsIntroduction();

}  // namespace torvex::game
