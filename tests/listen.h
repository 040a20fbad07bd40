// Hears what a player would.
#pragma once

#include <filesystem>

#include "engine/app/app.h"
#include "engine/audio/audio.h"
#include "engine/audio/sound.h"

namespace torvex {

// Real time is used, so this also ends while the game's clock stands still. It can run over by
// part of a frame.
inline void RunFor(float seconds) {
    for (const double end = Clock::RealTime() + seconds; Clock::RealTime() < end;) App::RunFrame();
}

// What sounds meanwhile, in one channel of 48,000 samples a second, from -1 to 1.
inline std::vector<float> Listen(const std::function<void()>& play) {
    // A random name keeps tests that run side by side from writing to the same file.
    const std::string file =
        (std::filesystem::temp_directory_path() / (Guid::Random().ToString() + ".wav")).string();
    Audio::Record(file);
    play();
    // The recording has to be finished before the file is read, or its end could be missing.
    Audio::Finish();
    const Shared<Sound> heard = Sound::FromFile(file);
    std::filesystem::remove(file);
    std::vector<float> samples;
    // Each frame holds a left and a right sample. Two full ones of 32767 add up to 65534 and give
    // 1, so a sound on one side alone comes out at half its strength.
    for (size_t i = 0; i < heard->frames; ++i)
        samples.push_back(static_cast<float>(heard->samples[2 * i] + heard->samples[2 * i + 1]) / 65534);
    return samples;
}

// No samples at all give 0, the same as silence.
inline float Peak(std::span<const float> samples) {
    float peak = 0;
    for (const float sample : samples) peak = std::max(peak, std::abs(sample));
    return peak;
}

// How strong a tone is in them.
inline float Strength(std::span<const float> samples, float hertz) {
    // The samples are weighed against a cosine and a sine of the wanted pitch, and the length of
    // both sums together doesn't depend on where the tone starts. Other pitches nearly cancel out
    // over a long recording.
    Vector2 sum(0);
    for (size_t i = 0; i < samples.size(); ++i) {
        const double turn = 2 * kPi * hertz * static_cast<double>(i) / 48000;
        sum += samples[i] * Vector2(std::cos(turn), std::sin(turn));
    }
    // A tone of height 0.5 sums to about a quarter of the number of samples, and twice that over
    // the number gives 0.5 again. There must be at least one sample.
    return 2 * glm::length(sum) / static_cast<float>(samples.size());
}

}  // namespace torvex
