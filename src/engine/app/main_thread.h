// Posts work from other threads to the main thread. It runs in a later frame, in order of arrival.
#pragma once

#include "core/prelude.h"

namespace torvex {

class MainThread {
public:
    static void Post(std::function<void()> work);  // from any thread
    static void RunPosted();                       // by the frame loop
    static bool IsCurrent();
    static void Claim();  // the calling thread is the main one
};

// Work off the main thread, on a few threads of its own.
class Workers {
public:
    static void Run(std::function<void()> work);
    static void Finish();  // waits for all that was given
};

}  // namespace torvex
