// Plays touches and keys from a file, by time: the same script gives the same game each time.
//
//     # Places are units of a screen of 1136 x 640 from the lower left corner, or the path of something to press.
//     - {at: 1.5, tap: /Hub/Go}
//     - {at: 2, press: [200, 300]}
//     - {at: 2.5, move: [600, 300], in: 0.5}     # slides there within half a second
//     - {at: 3, release: true}
//     - {at: 4, key: Left, for: 0.8}
//     - {at: 5, press: [100, 100], finger: 2}
//     - {at: 6, quit: true}
#pragma once

#include "core/math.h"

namespace torvex {

class InputScript {
public:
    // Starts with the next frame. Throws ContentError for what it can't read.
    static void Play(const std::string& text, const std::string& file);
    static void PlayFile(const std::string& path);
    static bool IsPlaying();

    // Somebody feeds input for the whole run, so a headless game waits for touches as it would for a person's.
    static inline bool standsForPlayer = false;

    // Finds what a path names, in pixels; set by the UI kit.
    static std::function<std::optional<Vector2>(const std::string& path)> findPlace;

    static void BeginFrame();  // by the frame loop
};

}  // namespace torvex
