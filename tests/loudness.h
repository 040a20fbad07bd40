// Measures recordings as EBU R 128 does, also as a phone's loudspeaker plays them.
#pragma once

#include <array>
#include <cmath>
#include <span>
#include <vector>

namespace torvex {

struct Biquad {
    double b0, b1, b2, a1, a2;
    double x1 = 0, x2 = 0, y1 = 0, y2 = 0;

    double Run(double x) {
        const double y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
        x2 = std::exchange(x1, x), y2 = std::exchange(y1, y);
        return y;
    }
};

// Mean square in each tenth of a second, weighted like the ear, of samples at 48,000 a second. A phone plays little
// below 450 Hz.
inline std::vector<double> Energies(std::span<const float> samples, bool isOnPhone) {
    constexpr size_t kTenth = 4800;
    constexpr double kTurn = 0.0589048622548086;  // 450 Hz, in radians per sample
    const double alpha = std::sin(kTurn) / std::sqrt(2.0), cosine = std::cos(kTurn), a0 = 1 + alpha;
    std::array filters{
        Biquad{1.53512485958697, -2.69169618940638, 1.19839281085285, -1.69065929318241, 0.73248077421585},
        Biquad{1, -2, 1, -1.99004745483398, 0.99007225036621},
        Biquad{(1 + cosine) / 2 / a0, -(1 + cosine) / a0, (1 + cosine) / 2 / a0, -2 * cosine / a0,
               (1 - alpha) / a0}};
    std::vector<double> energies;
    double sum = 0;
    for (size_t i = 0; i < samples.size(); ++i) {
        double x = filters[1].Run(filters[0].Run(static_cast<double>(samples[i])));
        if (isOnPhone) x = filters[2].Run(x);
        sum += x * x;
        if ((i + 1) % kTenth == 0) energies.push_back(std::exchange(sum, 0) / kTenth);
    }
    return energies;
}

// LUFS of both ears together, when both hear the samples. Silence counts for nothing.
inline double Loudness(std::span<const float> samples, bool isOnPhone = false) {
    const std::vector<double> energies = Energies(samples, isOnPhone);
    double gate = 1e-7, loudness = -100;
    for (int pass = 0; pass < 2; ++pass) {
        double sum = 0;
        size_t count = 0;
        for (const double energy : energies)
            if (energy > gate) sum += energy, ++count;
        if (count == 0) break;
        loudness = -0.691 + 10 * std::log10(2 * sum / static_cast<double>(count));
        gate = sum / static_cast<double>(count) / 10;
    }
    return loudness;
}

// dBTP: the highest point of the curve through the samples, which lies between two of them. Four points stand for it.
inline double TruePeak(std::span<const float> samples) {
    constexpr int kTaps = 12, kPhases = 4;
    std::array<std::array<double, kTaps>, kPhases> filters;
    for (int phase = 0; phase < kPhases; ++phase)
        for (int tap = 0; tap < kTaps; ++tap) {
            const double x = tap - kTaps / 2 + 1 - phase / double(kPhases), turn = x * 3.14159265358979;
            const double window = 0.5 + 0.5 * std::cos(turn / (kTaps / 2.0));
            filters[size_t(phase)][size_t(tap)] = x == 0 ? 1 : std::sin(turn) / turn * window;
        }
    double peak = 1e-9;
    for (size_t i = 0; i + kTaps <= samples.size(); ++i) {
        // Between quiet samples lies no peak.
        if (std::abs(samples[i + kTaps / 2 - 1]) < 0.5f && std::abs(samples[i + kTaps / 2]) < 0.5f) continue;
        for (const auto& filter : filters) {
            double sum = 0;
            for (size_t tap = 0; tap < kTaps; ++tap) sum += filter[tap] * static_cast<double>(samples[i + tap]);
            peak = std::max(peak, std::abs(sum));
        }
    }
    return 20 * std::log10(peak);
}

// The longest time without a sound, in seconds.
inline double LongestSilence(std::span<const float> samples) {
    int longest = 0, now = 0;
    for (const double energy : Energies(samples, false))
        longest = std::max(longest, now = energy < 1e-7 ? now + 1 : 0);
    return longest / 10.0;
}

}  // namespace torvex
