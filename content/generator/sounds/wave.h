// A sound while it is made, and the tools that most sounds share.
#pragma once

#include "generator/forms/numbers.h"

namespace torvex::generator {

constexpr int kRate = 32000;  // samples per second
using Samples = std::vector<float>;

inline size_t SamplesIn(float seconds) { return size_t(seconds * kRate); }

struct Wave {
    Samples left, right;  // one channel when the right one is empty
    bool isLoop = false;  // the end goes on at the start

    // Adds a sound at a time in seconds. In a loop, what runs over the end is heard at the start.
    void Add(const Samples& sound, float at, float volume, float pan = 0);
    // 16 bits; a loop carries its mark. The loudness is that of the loudest part, 0 to 1; peaks bend before they clip.
    std::string ToWav(float loudness) const;
    // Packed to about a tenth; the game plays it as a loop. Comments such as "BAR=1.875" go along.
    std::string ToOgg(float loudness, const std::vector<std::string>& comments) const;
};

Wave OneShot(Samples samples);
// The end fades into the beginning, over as many seconds as are lost.
Wave LoopOf(const Samples& samples, float fade = 0.4f);

// Splits a sound at a frequency in hertz.
struct Filter {
    float low = 0, band = 0, high = 0;
    void Run(float in, float frequency, float sharpness = 0.7f);

private:
    float m_one = 0, m_two = 0;
};

inline float Hertz(float note) { return 440 * std::exp2((note - 69) / 12); }  // 60 is the middle C
inline float Wiggle(Dice& dice) { return dice.Unit() * 2 - 1; }               // noise

}  // namespace torvex::generator
