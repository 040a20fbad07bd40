// Every campaign race starts here: from the map, from a race popup, and from the results.
#pragma once

#include "game/player/race_event_payload.h"

namespace torvex::game {

// Checks the car, its strength, the fuel and the race's criteria, in this order. Either routes RaceStarted, or opens
// the one popup that tells what is missing. It spends nothing.
void TryRaceStart(const Shared<RaceEventPayload>& payload);
// Routes RaceStarted without a check. The open screen (map, events or results) takes it, closes what is in the way and
// goes on with race_start.h, which asks the backend and loads the track.
void AnnounceRaceStart(const Shared<RaceEventPayload>& payload);

bool HasEnoughFuel(int fuelCost);  // when not, the fuel popup has opened
bool IsEventOver(
    const Shared<RaceEventPayload>& payload);            // of a rung or level; the player has then been told
bool HasEnoughTickets(const RaceEventPayload& payload);  // when not, the tickets' popup has opened
bool IsHardRaceEventDifficulty(const RaceEventPayload& payload);  // out of the selected car's reach
bool SelectedCarFits(const RaceEventPayload& payload);            // by class and tier; live ladders take any
void OpenCarTooWeakMessage(const RaceEventPayload& payload);

// "Who may race: 6 upgrades in all"; empty when anybody may.
std::string EntryCriteriaText(const Guid& criteriaId);

}  // namespace torvex::game
