/*
 * Turns a recorded drive into bytes and back. Writing puts a version byte, the samples and then
 * each field in one fixed order; reading takes them in that same order and lets the version decide
 * which of the later fields are there, the others keeping their defaults. A reader that runs short
 * goes on giving zeros, so the fields are read without checks and its state is looked at before
 * the ghost is built. A change to the order on one side needs the same change on the other.
 */
#include "game/data/ghosts/ghost.h"

#include "core/debug.h"
#include "core/files.h"
#include "game/data/ghosts/byte_stream.h"

namespace torvex::game {

// Members are set up in the order of their declaration, where the single boost times stand before
// the lists. So front() is read before the lists are moved from; swapping those declarations would
// read emptied vectors.
Ghost::Ghost(uint8_t version, game::TransformSamples samples, std::vector<float> boostStartTimes,
             std::vector<float> boostEndTimes, uint8_t boostCount, std::vector<float> lapTimes,
             uint8_t lapCount)
    : Version(version),
      TransformSamples(std::move(samples)),
      BoostStartTime(boostStartTimes.empty() ? 0 : boostStartTimes.front()),
      BoostEndTime(boostEndTimes.empty() ? 0 : boostEndTimes.front()),
      BoostStartTimes(std::move(boostStartTimes)),
      BoostEndTimes(std::move(boostEndTimes)),
      BoostCount(boostCount),
      LapTimes(std::move(lapTimes)),
      LapCount(lapCount) {}

// Takes lap after lap off the time and counts those that leave something over. With laps of 30, 32
// and 31 seconds, 62.5 leaves 32.5, 0.5 and -30.5, which is 2 laps; exactly 62 leaves 32, 0 and
// -31, so a lap counts only once its end has passed.
int Ghost::LapsDoneBy(float raceTime) const {
    int laps = 0;
    for (const float lap : LapTimes) laps += (raceTime -= lap) > 0;
    return laps;
}

std::string Ghost::SerialiseToBinary() const {
    if (TransformSamples.SamplesExceeded() || TransformSamples.Count() == 0) return "";
    // Room for the whole file at once: 110 bytes are the fixed fields and the count bytes of the
    // five lists. The string still grows if the sum falls short.
    ByteWriter to(110 + TransformSamples.SizeInBytes() + UpgradeLevels.size() + 16 * AugmentIds.size() +
                  4 * (BoostStartTimes.size() + BoostEndTimes.size() + LapTimes.size()));
    // Not the ghost's own Version: one read from an older file is written in the newest layout,
    // with all fields.
    to.Put(k_version);
    TransformSamples.SerialiseToBinary(to);
    to.Put(BoostStartTime);
    to.Put(BoostEndTime);
    to.Put(CarID);
    to.Put(NumAugments);
    to.PutList(UpgradeLevels);
    to.Put(RaceEventID);
    to.Put(VantorID);
    to.Put(RaceDuration);
    to.Put(FinishPenetration);
    to.Put(DataVersion);
    to.Put(MotorTorque);
    to.PutList(AugmentIds);
    to.Put(AugmentBoost);
    to.Put(AugmentTorque);
    to.Put(BoostForce);
    to.Put(BoostDrainDuration);
    to.Put(OpponentGhostId);
    to.Put(BoostCount);
    to.PutList(BoostStartTimes);
    to.PutList(BoostEndTimes);
    to.PutList(LapTimes);
    to.Put(LapCount);
    return to.Take();
}

// Each version added fields at the end.
Shared<Ghost> Ghost::DeserialiseFromBinary(std::string_view bytes) {
    if (bytes.empty()) return nullptr;
    ByteReader from(bytes);
    const auto version = from.Take<uint8_t>();
    if (version < 1) {
        Debug::LogError("Ghost version must be 1 or greater. Read version {0} from the bytestream.", version);
        return nullptr;
    }
    auto samples = TransformSamples::DeserialiseFromBinary(from);
    // None from a sound reader means a refused version or count. If the bytes ran out instead,
    // reading goes on with zeros until the check below logs it.
    if (!samples && from.IsSound()) return nullptr;

    const auto boostStart = from.Take<float>(), boostEnd = from.Take<float>();
    GhostMetaData data;
    data.CarID = from.Take<Guid>();
    data.NumAugments = from.Take<uint8_t>();
    data.UpgradeLevels = from.TakeList<uint8_t>();
    if (version >= 2) {
        data.RaceEventID = from.Take<Guid>();
        data.VantorID = from.Take<Guid>();
    }
    if (version >= 3) data.RaceDuration = from.Take<float>();
    if (version >= 4) data.FinishPenetration = from.Take<float>();
    if (version >= 5) {
        data.DataVersion = from.Take<uint8_t>();
        data.MotorTorque = from.Take<float>();
        data.AugmentIds = from.TakeList<Guid>();
        data.AugmentBoost = from.Take<float>();
        data.AugmentTorque = from.Take<float>();
        data.BoostForce = from.Take<float>();
        data.BoostDrainDuration = from.Take<float>();
        data.OpponentGhostId = from.Take<Guid>();
    }
    const auto boostCount = version >= 6 ? from.Take<uint8_t>() : uint8_t{0};
    std::vector<float> boostStarts, boostEnds, lapTimes;
    uint8_t lapCount = 0;
    if (version >= 7) {
        boostStarts = from.TakeList<float>();
        boostEnds = from.TakeList<float>();
        lapTimes = from.TakeList<float>();
        lapCount = from.Take<uint8_t>();
    }
    // Must come before samples is dereferenced: it is empty here only if the reader has failed.
    // Bytes left over after the last known field are ignored.
    if (!from.IsSound()) {
        Debug::LogError("A ghost of {0} bytes ends too early, or holds times that are no numbers",
                        bytes.size());
        return nullptr;
    }

    const auto ghost = Make<Ghost>(version, std::move(*samples), std::move(boostStarts), std::move(boostEnds),
                                   boostCount, std::move(lapTimes), lapCount);
    // The constructor takes the single boost from the lists and sets 0 without them, so the file's
    // own value is put back for drives that have no lists, such as those before version 7.
    if (ghost->BoostStartTimes.empty()) ghost->BoostStartTime = boostStart;
    if (ghost->BoostEndTimes.empty()) ghost->BoostEndTime = boostEnd;
    ghost->SetMetaData(std::move(data));
    return ghost;
}

Shared<Ghost> Ghost::DeserialiseFromFilePath(const std::string& path) {
    const std::optional<std::string> bytes = ReadFile(path);
    return bytes ? DeserialiseFromBinary(*bytes) : nullptr;
}

}  // namespace torvex::game
