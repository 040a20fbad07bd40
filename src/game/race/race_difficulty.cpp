/*
 * Rates how hard a race is for the player's car and works out the performance figure, PP, of the
 * rival. For the rating, the free function finds the opponent's PP in a ladder rung, a milestone
 * level or the event table. The overloads of CalculateRaceEventDifficultyIndex then add what is
 * still lacking, the player's PP on this track and the thresholds, until the last one compares the
 * two. A fixed difficulty on the event cuts this short. Missing data doesn't stop a race: it gives
 * the easy index, or a multiplier of 1.
 */
#include "game/race/race_difficulty.h"

#include "game/car_body/global_car_params.h"
#include "game/cars/car_controller.h"
#include "game/data/events/live_event_util.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/player/race_event_payload.h"

namespace torvex::game {
namespace {

// On the event, -1 stands for no override. Any other value is returned as the index without a look
// at the cars, unless the caller asks to ignore it.
bool HasFixedDifficulty(const RaceEventData& race, bool ignoreDifficultyOverrides) {
    return race.DifficultyOverride != -1 && !ignoreDifficultyOverrides;
}

// Logs a missing entry, for the difficulty index only; the multipliers ask the table directly and
// stay silent.
std::optional<float> OpponentPP(const EventDifficultiesAsset& table, const RaceEventData& race) {
    const std::optional<float> pp = table.TryGetEventPPData(race.ID);
    if (!pp) Debug::LogWarning("Event Difficulties: no race event data for {0}", race.ID);
    return pp;
}

float Multiplier(std::optional<float> opponentPP, float playerPP) {
    // An event of 600 PP against a player's 500 gives 1.2. Without an entry, or with a player's PP
    // of 0, the result is 1, which leaves the rival as he is and avoids dividing by zero.
    return opponentPP && playerPP > 0 ? *opponentPP / playerPP : 1;
}

}  // namespace

bool AlwaysCountsAsEasy(const RaceEventPayload& payload) {
    return payload.RaceEventType() == RaceEventType::EasyMoney ||
           payload.CarClass() == CarClass::TracksAndLaps;
}

int32_t GetRaceEventDifficultyIndex(const RaceEventPayload& payload, Shared<UserCar> playerCar) {
    const RaceEventType type = payload.RaceEventType();
    const Shared<RaceEventData> race = payload.RaceEvent();
    // These cases are settled before any car is looked up, so they work without a garage.
    if (!race || AlwaysCountsAsEasy(payload)) return kEasyDifficulty;
    // The caller's car goes first; the selected one only fills in when none was given.
    if (!playerCar && Game::Exists()) playerCar = Game::UserCarManager()->SelectedUserCar();
    if (!playerCar) return kEasyDifficulty;

    const EventDifficultiesAsset& table = *EventDifficultiesAsset::Get();
    if (RaceEventTypeExtensions::IsLiveLadderEvent(type)) {
        const auto ladder = Game::PVELadderManager()->LadderEventForTierEvent(payload.TierEvent());
        // On a ladder the opponent changes with the player's progress, so his PP and the
        // thresholds come from the current rung and not from the event table. A missing ladder and
        // a missing rung both end as easy.
        const Shared<LadderRung> rung = ladder ? ladder->currentRung : nullptr;
        if (!rung) return kEasyDifficulty;
        return table.CalculateRaceEventDifficultyIndex(*race, playerCar, rung->OpponentPP(),
                                                       rung->difficultyOverride);
    }
    if (RaceEventTypeExtensions::IsMilestoneEvent(type)) {
        const auto milestones = Game::MilestoneEventManager();
        const auto event = milestones->GetMilestoneEvent(payload.TierEvent());
        if (!event) return kEasyDifficulty;
        // Before entering, the player is shown the first level.
        const auto entry = milestones->GetPlayerData(event);
        // A player without an entry gets default data, and the level is worked out from that.
        const auto level = LiveEventUtil::CurrentLevel(*event, entry ? *entry : MilestoneEventPlayerData());
        if (!level || !level->opponentGhost) return kEasyDifficulty;
        // The null thresholds leave the choice to the event's own values or those of its tier.
        return table.CalculateRaceEventDifficultyIndex(*race, playerCar, level->opponentGhost->pp, nullptr);
    }
    return table.CalculateRaceEventDifficultyIndex(*race, playerCar);
}

namespace {

// PP of a recorded opponent, if the race has one. Milestone data goes before the PvG opponents, of
// whom only the first is looked at. An empty result sends GetOpponentPP on to the rival's car.
std::optional<float> GhostPP(const RaceEventPayload& race) {
    if (race.MilestoneEventRaceOpponentData && race.MilestoneEventRaceOpponentData->m_ghostInfo)
        return race.MilestoneEventRaceOpponentData->m_ghostInfo->pp;
    if (race.PVGRaceOpponents.empty() || !race.PVGRaceOpponents[0]->m_opponent) return std::nullopt;
    return race.PVGRaceOpponents[0]->m_opponent->pp;
}

// Turns the six upgrade fractions into a number of levels before asking for the PP. Six fractions
// of 0.5 add up to 3; with 5 levels to each upgrade that makes 15.
int32_t UpgradedPP(const Shared<CarData>& car, const CarUpgrades& raced) {
    const Shared<TierUpgradesData> tier = CarUpgradesDatabase::GetUpgradesData(car->Tier);
    const float fraction = raced.IntakeUpgradePercent + raced.ExhaustUpgradePercent +
                           raced.EngineUpgradePercent + raced.BoostUpgradePercent +
                           raced.GearboxUpgradePercent + raced.TiresUpgradePercent;
    // One less than the number of levels the tier has for the car's stars, and never below 0.
    // Without tier data it is 0, so the car counts as not upgraded.
    const int32_t levels = tier ? std::max(tier->NumLevels(car->Stars) - 1, 0) : 0;
    // A part of a level counts as a whole one: a sum of 2.1 with 5 levels is 10.5 and becomes 11.
    return CarRules::CalculateUpgradedPP(car, ToInt32(std::ceil(fraction * static_cast<float>(levels))));
}

}  // namespace

// The first source that applies wins: a recorded opponent, then the car at stake in a super boost
// boss race, then the rival's own car scaled by the event's multiplier. An unknown event or car
// gives 0.
int32_t GetOpponentPP(const RaceEventPayload& payload, const CarController& rival,
                      const Shared<UserCar>& playerCar) {
    const Shared<RaceEventData> race = payload.RaceEvent();
    const Shared<CarData> car = rival.CarData;
    if (!race || !car) return 0;
    // A recorded PP is rounded down and skips the limits at the end, while the computed one is
    // rounded up and held within them.
    if (const std::optional<float> pp = GhostPP(payload)) return ToInt32(std::floor(*pp));
    // If the event has no prize car, the race falls through to the ordinary calculation.
    if (payload.IsAttemptingSuperBoostBossRace())
        if (const Shared<CarData> stake = RaceEventsDatabase::GetCarPrize(*race))
            return CarRules::CalculateBasePP(stake);

    const EventDifficultiesAsset& table = *EventDifficultiesAsset::Get();
    // A daily race names the player's car itself, so the multiplier is worked out for that car and
    // not for the one passed in.
    const float multiplier = RaceEventTypeExtensions::IsDailyRace(payload.RaceEventType())
                                 ? table.GetOpponentPPMultiplierForRace(*race, race->PlayerCarVariantDataGuid)
                                 : table.GetOpponentPPMultiplierForRace(*race, playerCar);
    // The rival's upgraded PP is rounded once already, then scaled and rounded up again: 501 times
    // 1.2 is 601.2 and gives 602.
    const int32_t pp = ToInt32(std::ceil(multiplier * static_cast<float>(UpgradedPP(car, rival.Upgrades()))));
    // The minimum is applied last, so it wins should the two limits ever cross. std::clamp would
    // be undefined in that case.
    return std::max(std::min(pp, CarRules::CalculateMaxPPWithoutAugments(car)),
                    CarRules::CalculateMinPP(car));
}

// ---------------------------------------------------------------- the index

int32_t EventDifficultiesAsset::CalculateRaceEventDifficultyIndex(const RaceEventData& race,
                                                                  const Shared<UserCar>& userCar) const {
    // Tested before the table is read, so an event with a fixed difficulty needs no entry there
    // and logs no warning.
    if (HasFixedDifficulty(race, false)) return race.DifficultyOverride;
    const std::optional<float> opponentPP = OpponentPP(*this, race);
    return opponentPP ? CalculateRaceEventDifficultyIndex(race, userCar, *opponentPP, nullptr)
                      : kEasyDifficulty;
}

int32_t EventDifficultiesAsset::CalculateRaceEventDifficultyIndex(const RaceEventData& race,
                                                                  const Shared<UserCar>& userCar,
                                                                  float opponentPP,
                                                                  const Thresholds& difficultyOverride,
                                                                  bool ignoreDifficultyOverrides) const {
    // Repeated because ladders and milestones call this overload directly, without passing through
    // the one above.
    if (HasFixedDifficulty(race, ignoreDifficultyOverrides)) return race.DifficultyOverride;
    if (!userCar) return kEasyDifficulty;

    const Shared<CarData> car = CarDatabase::GetByGUID(userCar->carId);
    if (!car) {
        Debug::LogWarning("Event Difficulties: no car data for user car {0}", userCar->userCarId);
        return kEasyDifficulty;
    }
    // A car's PP depends on the track, so without data for this pair there is nothing to compare.
    const CarTrackData* curve = CarTrackDataForCarData(*car, race.TrackPrefab);
    if (!curve) {
        Debug::LogWarning("Event Difficulties: no track data for car {0} and track {1}", car->ModelName,
                          race.TrackPrefab);
        return kEasyDifficulty;
    }
    return CalculateRaceEventDifficultyIndex(race, CarDataUtils::CalculatePPForTrack(userCar, *curve),
                                             opponentPP, difficultyOverride, ignoreDifficultyOverrides);
}

// For callers that already know the player's PP and so need no car; only the opponent's side comes
// from the table.
int32_t EventDifficultiesAsset::CalculateRaceEventDifficultyIndex(const RaceEventData& race, float playerPP,
                                                                  bool ignoreDifficultyOverrides) const {
    if (HasFixedDifficulty(race, ignoreDifficultyOverrides)) return race.DifficultyOverride;
    const std::optional<float> opponentPP = OpponentPP(*this, race);
    if (!opponentPP) return kEasyDifficulty;
    return CalculateRaceEventDifficultyIndex(race, playerPP, *opponentPP, nullptr, ignoreDifficultyOverrides);
}

int32_t EventDifficultiesAsset::CalculateRaceEventDifficultyIndex(const RaceEventData& race, float playerPP,
                                                                  float opponentPP,
                                                                  const Thresholds& difficultyOverride,
                                                                  bool ignoreDifficultyOverrides) const {
    if (HasFixedDifficulty(race, ignoreDifficultyOverrides)) return race.DifficultyOverride;

    // The caller's thresholds, such as those of a ladder rung, go before the event's own, and
    // those go before the tier's. The first set found is used whole, and values from different
    // sets aren't mixed.
    Thresholds own = difficultyOverride;
    if (!own && race.ThresholdDifficultyOverride) own = race.ThresholdDifficultyOverrideValues;
    if (own)
        return DifficultyIndex(playerPP, opponentPP, own->easyDifficultyThreshold,
                               own->mediumDifficultyThreshold, own->hardDifficultyThreshold);

    // Reached only when neither the caller nor the event brings thresholds, so only then is Game
    // needed here.
    const EventDifficultyThreshold& tier = Game::GlobalCarParams()->GetEventDifficultyThreshold(race.Tier);
    return DifficultyIndex(playerPP, opponentPP, tier.EasyDifficultyThreshold, tier.MediumDifficultyThreshold,
                           tier.HardDifficultyThreshold);
}

// ---------------------------------------------------------------- the opponents' multiplier

float EventDifficultiesAsset::GetOpponentPPMultiplierForRace(const RaceEventData& race,
                                                             const Shared<UserCar>& userCar) const {
    // Each gap in the data ends in 1, which leaves the rival's PP unscaled. 0 would push him down
    // to the minimum in GetOpponentPP.
    if (!userCar) return 1;
    const Shared<CarData> car = CarDatabase::GetByGUID(userCar->carId);
    if (!car) {
        Debug::LogWarning("Event Difficulties: couldn't calculate event opponent pp multiplier {0}", race.ID);
        return 1;
    }
    const CarTrackData* curve = CarTrackDataForCarData(*car, race.TrackPrefab);
    return curve ? Multiplier(TryGetEventPPData(race.ID), CarDataUtils::CalculatePPForTrack(userCar, *curve))
                 : 1;
}

float EventDifficultiesAsset::GetOpponentPPMultiplierForRace(const RaceEventData& race,
                                                             const Guid& playerCarGUID) const {
    const Shared<CarData> car = CarDatabase::GetByGUID(playerCarGUID);
    // An unknown car and a car without data for this track both leave the curve null, so one test
    // covers them.
    const CarTrackData* curve = car ? CarTrackDataForCarData(*car, race.TrackPrefab) : nullptr;
    if (!curve) return 1;

    // One percentage stands for all upgrade types, while the calculation takes their sum, as
    // UpgradedPP does. With six types, 0.5 becomes 3.
    const float fraction = race.PlayerUpgradePercent * CarRules::kNumCarUpgradeTypes;
    return Multiplier(TryGetEventPPData(race.ID), CarRules::CalculatePPForTrack(car, *curve, fraction));
}

}  // namespace torvex::game
