// The seal of a race's result: a digest of its rounded values, encrypted with a key that joins a setting and the
// race's token. Game and backend compute it with this code.
#pragma once

#include "core/json.h"

namespace torvex::game {

// What "raceEndId" must hold for these values; none when the keys and token don't fit together. Members that travel
// beside the result ("raceEndId", "hash", "file") don't count.
std::optional<std::string> SealRaceEnd(const JsonObject& body, const std::string& raceToken,
                                       const std::string& key, const std::string& vector);

// The text that is sealed.
std::string RoundedRaceEnd(const JsonObject& body);

}  // namespace torvex::game
