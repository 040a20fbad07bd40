/*
 * Runs coroutines in steps, each on behalf of a host component. Start adds a routine to g_running
 * and takes its first step at once. Run then serves one phase at a time and resumes the routines
 * whose wait names that phase and is over. Stopping only sets a flag; the outermost Run takes
 * ended routines out of the list when its walk is done.
 */
#include "engine/object/routine.h"

#include "engine/app/clock.h"
#include "engine/object/component.h"

namespace torvex {

struct RunningRoutine {
    Ref<Component> host;
    Routine routine;
    std::string name;
    bool isStopped = false, isStepping = false, isDone = false;

    // Host and owners are asked anew each time, so a routine ends by itself once one of them is
    // destroyed.
    bool HasEnded() const { return isDone || isStopped || !host || !routine.HasOwners(); }
};

namespace {

std::vector<std::shared_ptr<RunningRoutine>> g_running;
int g_walks = 0;  // a routine's step may start others, and destroy objects, while the list is walked

void Step(RunningRoutine& running) {
    // Keeps a nested Run from resuming or freeing a coroutine that is still on the stack.
    running.isStepping = true;
    const Ref<Component> host = running.host;
    try {
        running.isDone = running.routine.Step();
    } catch (const std::exception& error) {
        LogFailure(host.Get(), "a routine", error);
        running.isDone = true;
    }
    running.isStepping = false;
}

void StopWhere(const std::function<bool(const RunningRoutine&)>& matches) {
    for (const auto& running : g_running)
        if (matches(*running)) running->isStopped = true;
}

}  // namespace

DESCRIBE(RoutineHost, Component) {}

// Resumes the innermost routine, the leaf, until something has to wait or the root is done. If A
// awaits B, the leaf changes from A to B and B runs at once; when B is done, A continues within
// the same step, so a child costs no extra frame.
bool Routine::Step() {
    Promise& root = m_handle.promise();
    for (;;) {
        root.wait = {};
        const Handle leaf = root.leaf;
        leaf.resume();
        if (root.leaf != leaf) continue;  // it began to wait for a child: run that one
        if (!leaf.done()) return false;
        if (leaf == m_handle) {
            if (root.error) std::rethrow_exception(root.error);
            return true;
        }
        root.leaf = leaf.promise().parent;  // the child is done: back to who waits for it
    }
}

// Goes from the leaf up to the root: one dead owner in the chain ends the whole routine. isMember
// tells a routine whose owner died from one that never had any.
bool Routine::HasOwners() const {
    for (Handle handle = m_handle.promise().leaf;; handle = handle.promise().parent) {
        const Promise& promise = handle.promise();
        if (promise.isMember && !promise.owner) return false;
        if (handle == m_handle) return true;
    }
}

bool RoutineHandle::IsRunning() const {
    const auto running = m_routine.lock();
    return running && !running->HasEnded();
}

RoutineHandle Routines::Start(Component& host, Routine routine, std::string name) {
    if (!host.GetNode()->IsActive()) throw Error("a routine can't start on an inactive node");
    // A name is unique among a host's running routines: a new one replaces the old. Routines
    // without a name may run side by side.
    if (!name.empty()) Stop(host, name);
    auto running =
        std::make_shared<RunningRoutine>(RunningRoutine{&host, std::move(routine), std::move(name)});
    // Listed before its first step, so that a stop by name or host from within that step finds it.
    g_running.push_back(running);
    Step(*running);
    return RoutineHandle(running);
}

void Routines::Stop(const RoutineHandle& handle) {
    if (const auto running = handle.m_routine.lock()) running->isStopped = true;
}

void Routines::Stop(const Component& host, std::string_view name) {
    StopWhere(
        [&](const RunningRoutine& running) { return running.host.Get() == &host && running.name == name; });
}

void Routines::StopAll(const Component& host) {
    StopWhere([&](const RunningRoutine& running) { return running.host.Get() == &host; });
}

void Routines::Run(RoutinePhase phase) {
    ++g_walks;
    // Nothing is erased while g_walks is above zero, so the indices stay valid even if a step
    // calls Run again.
    for (size_t i = 0, count = g_running.size(); i < count;
         ++i) {  // those started meanwhile have had their step
        // A copy of the pointer, as a step may add to the list and move its elements.
        const auto running = g_running[i];
        if (running->isStepping || running->HasEnded()) continue;
        const Wait& wait = running->routine.WaitsFor();
        // After NextFrame in frame 7, fromFrame is 8, so another pass in frame 7 leaves the
        // routine alone.
        if (wait.phase != phase || Clock::Frame() < wait.fromFrame) continue;
        bool isReady = true;
        if (wait.ready) {
            try {
                isReady = wait.ready();
            } catch (const std::exception& error) {
                LogFailure(running->host.Get(), "a routine's condition", error);
                // A condition that throws ends its routine; otherwise it would fail again on each
                // pass.
                running->isDone = true;
                continue;
            }
        }
        if (isReady) Step(*running);
    }
    if (--g_walks == 0) {
        // Freeing a routine may run destructors that start or stop others: take them out of the list first.
        std::vector<std::shared_ptr<RunningRoutine>> ended;
        std::erase_if(g_running, [&](const auto& running) {
            const bool isOver = !running->isStepping && running->HasEnded();
            if (isOver) ended.push_back(running);
            return isOver;
        });
    }
}

// Includes routines that have ended but wait for the next Run to remove them.
int Routines::Count() { return static_cast<int>(g_running.size()); }

Wait NextFrame() { return {RoutinePhase::Frame, nullptr, Clock::Frame() + 1}; }
Wait EndOfFrame() { return {RoutinePhase::EndOfFrame, nullptr, 0}; }
Wait FixedStep() { return {RoutinePhase::FixedStep, nullptr, 0}; }
// Time adds up frames: rounding must not make the same wait a frame longer later on.
static constexpr double kRounding = 1e-4;

// The end is fixed when this is called, not when the wait begins: called at 2.0 with 0.5, it is
// over from 2.4999 on.
Wait Seconds(double seconds) {
    return {RoutinePhase::Frame, [end = Clock::Time() + seconds] { return Clock::Time() >= end - kRounding; },
            0};
}
Wait RealSeconds(double seconds) {
    return {RoutinePhase::Frame,
            [end = Clock::RealTime() + seconds] { return Clock::RealTime() >= end - kRounding; }, 0};
}

}  // namespace torvex
