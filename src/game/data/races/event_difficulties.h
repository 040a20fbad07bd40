// How hard a race is for a car: its PP on the race's track against the opponents' PP.
#pragma once

#include "game/data/cars/car_rules.h"
#include "game/data/races/race_event_data.h"

namespace torvex::game {

// A difficulty index runs from 0 (easy) to 3 (out of reach).
inline constexpr int32_t kEasyDifficulty = 0, kMediumDifficulty = 1, kHardDifficulty = 2,
                         kHardestDifficulty = 3;

// The thresholds are multiples of the opponents' PP that the player must reach.
int32_t DifficultyIndex(float playerPP, float opponentPP, float easy, float medium, float hard);

struct EventDifficultiesAsset : Record {
    REGISTERED(EventDifficultiesAsset)
public:
    static constexpr const char* ResourceName = "EventDifficulties";
    using CarTrackData = game::CarTrackData;
    using TrackCarDataDictionary = Dictionary<std::string, CarTrackData>;  // by the layout's name

    Dictionary<Guid, TrackCarDataDictionary> m_car_track_data;  // by catalogue car
    Dictionary<Guid, float> m_event_pp_data;                    // the opponents' PP, by race

    static const Shared<EventDifficultiesAsset>& Get();  // loads on first use; empty when that fails
    static void Forget();

    const CarTrackData* CarTrackDataForCarData(const CarData& car, const std::string& track) const;
    std::optional<float> TryGetEventPPData(const Guid& raceEventID) const;

    // ---- The rest needs the tuning and the player's augments, so the backend doesn't have it.
    // A race's DifficultyOverride wins unless it is ignored. Missing data counts as easy and logs a warning.
    // Thresholds are the given ones, else the race's own, else those of its tier.
    using Thresholds = Shared<DifficultyThresholdOverride>;
    int32_t CalculateRaceEventDifficultyIndex(const RaceEventData& race,
                                              const Shared<UserCar>& userCar) const;
    int32_t CalculateRaceEventDifficultyIndex(const RaceEventData& race, const Shared<UserCar>& userCar,
                                              float opponentPP, const Thresholds& difficultyOverride,
                                              bool ignoreDifficultyOverrides = false) const;
    int32_t CalculateRaceEventDifficultyIndex(const RaceEventData& race, float playerPP,
                                              bool ignoreDifficultyOverrides) const;
    int32_t CalculateRaceEventDifficultyIndex(const RaceEventData& race, float playerPP, float opponentPP,
                                              const Thresholds& difficultyOverride,
                                              bool ignoreDifficultyOverrides) const;

    // The opponents' PP divided by the player's; 1 when either is unknown.
    float GetOpponentPPMultiplierForRace(const RaceEventData& race, const Shared<UserCar>& userCar) const;
    float GetOpponentPPMultiplierForRace(const RaceEventData& race,
                                         const Guid& playerCarGUID) const;  // a lent car
};

}  // namespace torvex::game
