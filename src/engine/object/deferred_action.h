// Work across frames for code that has no component of its own.
//
//     DeferredAction::Invoke(2, [car] { car->Honk(); });      after two seconds of game time
#pragma once

#include "core/type_names.h"
#include "engine/object/singleton.h"

namespace torvex {

class RoutineHelperBehaviour : public PersistentSingleton<RoutineHelperBehaviour> {
    REGISTERED(RoutineHelperBehaviour)
};

// Routines that live as long as the game.
struct RoutineHelper {
    static RoutineHandle StartRoutine(Routine routine) {
        return RoutineHelperBehaviour::Create()->Start(std::move(routine));
    }
    static void StopRoutine(const RoutineHandle& handle) { Routines::Stop(handle); }
};

// An action runs once and can't be taken back. When it throws, one report tells where it came from.
class DeferredAction {
public:
    template <class F>
    static void Invoke(float seconds, F action) {  // of game time: a pause holds it
        RoutineHelper::StartRoutine(RunAfter(seconds, std::move(action), TypeUtils::Name<F>(true)));
    }
    template <class F>
    static void InvokeAfterRealTime(float seconds, F action) {
        RoutineHelper::StartRoutine(RunAfterRealTime(seconds, std::move(action), TypeUtils::Name<F>(true)));
    }
    template <class F>
    static void InvokeNextFrame(F action) {
        RoutineHelper::StartRoutine(RunInNextFrame(std::move(action), TypeUtils::Name<F>(true)));
    }

private:
    using Action = std::function<void()>;
    static Routine RunAfter(float seconds, Action action, std::string name);
    static Routine RunAfterRealTime(float seconds, Action action, std::string name);
    static Routine RunInNextFrame(Action action, std::string name);
};

// Tells an action once per frame how far a duration of game time has gone, from 0 to exactly 1.
class RoutineLoop {
public:
    using Action = std::function<void(float progress)>;
    RoutineLoop(float duration, Action action) : m_duration(duration), m_action(std::move(action)) {}

    RoutineHandle Start() {
        return m_runningRoutine = RoutineHelper::StartRoutine(Run(m_duration, m_action));
    }
    void Stop() { RoutineHelper::StopRoutine(m_runningRoutine); }

private:
    static Routine Run(float duration, Action action);

    float m_duration;
    Action m_action;
    RoutineHandle m_runningRoutine;
};

}  // namespace torvex
