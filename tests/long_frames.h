// Watches how long a thread works in each frame, and what it does where that takes too long. Time in which it waits, or
// in which other programs run, doesn't count.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace torvex {

double OwnWork();  // milliseconds that this thread has worked so far

class LongFrames {
public:
    // The work is in milliseconds so far; it may hold that of threads that help the one with this id.
    LongFrames(int thread, std::function<double()> work);
    ~LongFrames();
    // With an empty place it doesn't count.
    void EndFrame(const std::string& place);
    // With their places, and the calls that most of the time went to, the innermost last.
    void PrintLongest(const char* title) const;

private:
    struct Samples;
    struct Frame;

    const std::function<double()> m_work;
    const std::unique_ptr<Samples> m_samples;
    double m_begin;
    std::vector<Frame> m_longest;
};

}  // namespace torvex
