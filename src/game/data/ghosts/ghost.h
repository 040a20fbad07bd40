// One recorded drive of one car. It travels as bytes: up with a race's result, and down to whoever races against it.
#pragma once

#include "core/guid.h"
#include "core/shared.h"
#include "game/data/ghosts/transform_samples.h"

namespace torvex::game {

// Who drove, in which car and where, in the order of the file.
struct GhostMetaData {
    Guid CarID;
    uint8_t NumAugments = 0;
    std::vector<uint8_t> UpgradeLevels;  // by CarUpgradeType
    Guid RaceEventID, VantorID;
    float RaceDuration = 0;       // seconds; 0 when unknown, and it plays until its samples run out
    float FinishPenetration = 0;  // metres across the line at that moment
    uint8_t DataVersion = 0;      // of the game's tables
    float MotorTorque = 0;
    std::vector<Guid> AugmentIds;
    float AugmentBoost = 0;   // seconds that the augments add to a boost
    float AugmentTorque = 0;  // fraction of the base torque
    float BoostForce = 0, BoostDrainDuration = 0;
    Guid OpponentGhostId;  // whom this drive raced against
};

struct Ghost : Record, GhostMetaData {
    static constexpr uint8_t k_version = 7;

    Ghost() = default;
    // The single boost becomes the first one of the lists.
    Ghost(uint8_t version, game::TransformSamples samples, std::vector<float> boostStartTimes,
          std::vector<float> boostEndTimes, uint8_t boostCount, std::vector<float> lapTimes,
          uint8_t lapCount);

    uint8_t Version = k_version;  // of the file that it was read from
    game::TransformSamples TransformSamples;
    float BoostStartTime = 0, BoostEndTime = 0;  // seconds; only used without the lists
    std::vector<float> BoostStartTimes, BoostEndTimes;
    uint8_t BoostCount = 0;       // may be more than the lists hold
    std::vector<float> LapTimes;  // seconds of each
    uint8_t LapCount = 0;

    void SetMetaData(GhostMetaData data) { static_cast<GhostMetaData&>(*this) = std::move(data); }
    int LapsDoneBy(float raceTime) const;

    std::string SerialiseToBinary() const;  // empty when the drive isn't whole
    // None, with an error in the log, for bytes that aren't a ghost.
    static Shared<Ghost> DeserialiseFromBinary(std::string_view bytes);
    static Shared<Ghost> DeserialiseFromFilePath(const std::string& path);  // none when the file is missing
};

}  // namespace torvex::game
