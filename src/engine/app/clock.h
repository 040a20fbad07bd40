// The only source of time. A headless run has frames of equal length and goes as fast as the machine can;
// all clocks, also the date, then follow the simulated time.
#pragma once

#include "core/date.h"

namespace torvex {

class Clock {
public:
    static constexpr float kFixedStep = 0.02f;
    static constexpr float kLongestStep = 0.0667f;  // of game time, after a stall
    static constexpr float kHeadlessFrame = 0.04f;  // two fixed steps

    static int64_t Frame();       // counts up from 1
    static float Step();          // seconds of game time in this frame; 0 while paused
    static double Time();         // game time since the start
    static float UnscaledStep();  // seconds in this frame, also while paused
    static double RealTime();     // since the start, goes on in a pause
    static constexpr float FixedStep() { return kFixedStep; }
    // How far game time has gone from the last fixed step towards the next, 0 to 1.
    static float FixedFraction();
    static DateTime UtcNow();

    static float Scale();
    static void SetScale(float scale);  // 0 pauses the game
    static bool IsHeadless();

    // Held by whoever waits for the outside: a request, a socket, a download. While one exists, simulated time
    // runs no faster than real time.
    class Hold {
    public:
        Hold();
        Hold(const Hold&) : Hold() {}
        Hold& operator=(const Hold&) { return *this; }
        ~Hold();
    };
    static bool IsHeld();

    // For the frame loop.
    static void Start(bool headless);
    static void BeginFrame();
    static int TakeFixedSteps();              // how many are due in this frame
    static void SetInFixedStep(bool inside);  // game time then moves by fixed steps
};

// Measures true time, for figures only.
class Stopwatch {
public:
    Stopwatch() { Restart(); }
    void Restart();
    double Seconds() const;

private:
    int64_t m_start = 0;
};

}  // namespace torvex
