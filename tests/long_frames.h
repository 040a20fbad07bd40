// Watches how long the game's own thread works in each frame, and what it does where that takes too long. Time in which
// it waits, or in which other programs run, doesn't count.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace torvex {

double OwnWork();  // milliseconds that this thread has worked so far

class LongFrames {
public:
    struct Frame {
        double milliseconds = 0;
        std::string place;  // where the game stood then
        std::string calls;  // that most of the frame's time went to, the innermost last
    };

    // The place is asked for after each frame; with an empty one it doesn't count.
    LongFrames(double milliseconds, std::function<std::string()> place);
    LongFrames(const LongFrames&) = delete;
    ~LongFrames();
    const std::string& Place() const { return m_lastPlace; }  // of the last frame
    std::vector<Frame> Longest(size_t count) const;

private:
    void EndFrame();

    const double m_least;
    const std::function<std::string()> m_place;
    double m_begin;
    std::string m_lastPlace;
    std::vector<Frame> m_frames;
};

}  // namespace torvex
