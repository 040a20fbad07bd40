/*
 * Runs an action later, or frame by frame over a duration. The deferred routines go through
 * RunGuarded, which logs an exception instead of letting it out of the routine.
 */
#include "engine/object/deferred_action.h"

#include "engine/app/clock.h"

namespace torvex {
namespace {

void RunGuarded(const std::function<void()>& action, const std::string& name) {
    try {
        action();
    } catch (const std::exception& error) {
        Debug::LogException(error, "during deferred execution of {0}", name);
    }
}

}  // namespace

DESCRIBE(RoutineHelperBehaviour, Component) {}

Routine DeferredAction::RunAfter(float seconds, Action action, std::string name) {
    co_await Seconds(seconds);
    RunGuarded(action, name);
}

Routine DeferredAction::RunAfterRealTime(float seconds, Action action, std::string name) {
    for (const double end = Clock::RealTime() + seconds; Clock::RealTime() <= end;) co_await NextFrame();
    RunGuarded(action, name);
}

Routine DeferredAction::RunInNextFrame(Action action, std::string name) {
    co_await NextFrame();
    RunGuarded(action, name);
}

Routine RoutineLoop::Run(float duration, Action action) {
    // With a duration of 1 and steps of 0.25 the action gets 0, 0.25, 0.5, 0.75 and at last 1. A
    // duration of 0 skips the loop, and so the division.
    for (float elapsed = 0; elapsed < duration;) {
        action(elapsed / duration);
        elapsed += Clock::Step();
        co_await NextFrame();
    }
    action(1);
}

}  // namespace torvex
