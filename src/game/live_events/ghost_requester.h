// Fetches the recorded drive of another player. It always ends with a way to drive the opponent: by the recording, or
// by a computer that takes its place.
#pragma once

#include "engine/engine.h"
#include "game/data/ghosts/ghost_config.h"

namespace torvex::game {

class GhostRequester {
public:
    static constexpr int k_numGhostDownloadAttempts = 7;
    static constexpr double k_ghostDownloadBackoffStrategy[] = {0.2, 1, 2, 3, 5, 10};  // seconds between them
    static constexpr double kTimeout = 31;            // seconds of one attempt
    static constexpr size_t kLargestGhost = 1 << 20;  // bytes, also unpacked; a real one has at most 83 KB

    struct FailedAttempt {
        int status = 0;  // 0 when no usable answer came
        std::string error;
    };
    struct Result {
        GhostConfig config;
        std::vector<FailedAttempt> failures;
    };
    enum class AfterTimeout : uint8_t { TryAgain, GiveUp };

    // Calls back once, in the routine's last step.
    static Routine GetGhost(std::string url, AfterTimeout afterTimeout,
                            std::function<void(const Result&)> callback);
};

}  // namespace torvex::game
