// Runs a routine that loads something, and keeps what it gave last.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

template <class T>
class AsyncLoader {
public:
    // The function gets the answer that its routine is to give.
    template <class MakeRoutine>
    AsyncLoader(Component& owner, MakeRoutine makeRoutine) : m_routine(owner.Start(makeRoutine(m_answer))) {}

    const RoutineHandle& Coroutine() const { return m_routine; }  // to wait for, or to stop
    const T& Result() const { return m_answer.Get(); }            // none until there is one

private:
    Answer<T> m_answer;
    RoutineHandle m_routine;
};

}  // namespace torvex::game
