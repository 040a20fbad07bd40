// Work that takes longer than a frame. A routine is a function that waits with co_await; it belongs to the
// component that started it and ends with it.
//
//     Routine Countdown(std::string word) {
//         co_await Seconds(1);
//         …
//     }
//     m_running = Start(Countdown("go"));
//
// A routine outlives its call, so it takes values and Ref<…>; the compiler refuses the rest.
#pragma once

#include <coroutine>

#include "engine/object/object.h"

namespace torvex {

class Component;

enum class RoutinePhase : uint8_t { Frame, FixedStep, EndOfFrame };

// What a routine waits for; made by the functions below.
struct Wait {
    RoutinePhase phase = RoutinePhase::Frame;
    std::function<bool()> ready;  // none: the next time that the phase comes
    int64_t fromFrame = 0;        // not before this frame

    bool await_ready() const noexcept { return false; }
    template <class Handle>
    void await_suspend(Handle handle) {
        handle.promise().root->wait = std::move(*this);
    }
    void await_resume() const noexcept {}
};

class [[nodiscard("start it with Start(…) or wait for it with co_await")]] Routine {
public:
    struct Promise;
    using Handle = std::coroutine_handle<Promise>;
    struct Promise {
        Promise* root = this;  // the routine that was started; it holds what all wait for
        Handle leaf, parent;   // root: the innermost running one; child: who waits for it
        Wait wait;
        std::exception_ptr error;
        Ref<Object> owner;  // whose member the routine is
        bool isMember = false;

        Promise() = default;
        template <class First, class... Rest>
        requires std::is_convertible_v < std::remove_reference_t<First>
        *, Object* > explicit Promise(First& first, Rest&...) : owner(&first), isMember(true) {}

        Routine get_return_object() {
            leaf = Handle::from_promise(*this);
            return Routine(leaf);
        }
        std::suspend_always initial_suspend() const noexcept { return {}; }
        std::suspend_always final_suspend() const noexcept { return {}; }
        void return_void() const noexcept {}
        void unhandled_exception() noexcept { error = std::current_exception(); }
    };
    using promise_type = Promise;

    explicit Routine(Handle handle) : m_handle(handle) {}
    Routine(Routine && other) noexcept : m_handle(std::exchange(other.m_handle, nullptr)) {}
    ~Routine() {
        if (m_handle) m_handle.destroy();
    }

    // Runs until the next wait. True once everything is done; throws what the routine threw.
    bool Step();
    const Wait& WaitsFor() const { return m_handle.promise().wait; }
    // False once an object is gone whose member one of the waiting functions is.
    bool HasOwners() const;

    // co_await Other(): the child is part of the waiting expression, so it dies with its parent.
    bool await_ready() const noexcept { return false; }
    void await_suspend(Handle parent) {
        m_handle.promise().parent = parent;
        m_handle.promise().root = parent.promise().root;
        m_handle.promise().root->leaf = m_handle;
    }
    void await_resume() const {
        if (const auto& error = m_handle.promise().error) std::rethrow_exception(error);
    }

private:
    Handle m_handle;
};

struct RunningRoutine;

// A started routine. Harmless once it has ended; it can be waited for.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(std::weak_ptr<RunningRoutine> routine) : m_routine(std::move(routine)) {}
    bool IsRunning() const;

    bool await_ready() const noexcept { return !IsRunning(); }
    template <class Handle>
    void await_suspend(Handle handle) const {
        handle.promise().root->wait = {RoutinePhase::Frame,
                                       [routine = *this] { return !routine.IsRunning(); }, 0};
    }
    void await_resume() const noexcept {}

private:
    friend class Routines;
    std::weak_ptr<RunningRoutine> m_routine;
};

// All that run. Components start theirs with Component::Start.
class Routines {
public:
    // Runs the first step before it returns. A name replaces the host's routine of that name.
    static RoutineHandle Start(Component& host, Routine routine, std::string name = {});
    // A routine that is on the stack runs on to its next wait and ends there.
    static void Stop(const RoutineHandle& handle);
    static void Stop(const Component& host, std::string_view name);
    static void StopAll(const Component& host);

    static void Run(RoutinePhase phase);
    static int Count();
};

Wait NextFrame();
Wait EndOfFrame();
Wait FixedStep();
Wait Seconds(double seconds);      // of game time
Wait RealSeconds(double seconds);  // goes on in a pause

inline Wait Until(std::function<bool()> isReady) { return {RoutinePhase::Frame, std::move(isReady), 0}; }

// A result that comes in a later frame: `Ref<Node> hub = co_await LoadTemplate("Hub");`
template <class T>
class Answer {
public:
    Answer() : m_state(std::make_shared<State>()) {}
    void Give(T value) const {
        m_state->value = std::move(value);
        m_state->isReady = true;
    }
    bool IsReady() const { return m_state->isReady; }
    const T& Get() const { return m_state->value; }

    bool await_ready() const noexcept { return IsReady(); }
    template <class Handle>
    void await_suspend(Handle handle) const {
        handle.promise().root->wait = {RoutinePhase::Frame, [state = m_state] { return state->isReady; }, 0};
    }
    T await_resume() const { return m_state->value; }

private:
    struct State {
        bool isReady = false;
        T value{};
    };
    std::shared_ptr<State> m_state;
};

namespace detail {

template <class T>
constexpr bool kIsValue =
    !std::is_reference_v<T> &&
    (!std::is_pointer_v<T> || std::is_same_v<T, const char*>)&&!std::is_same_v<T, std::string_view>;
template <class First>
constexpr bool kIsOwner =
    std::is_lvalue_reference_v<First>&& std::is_convertible_v<std::remove_reference_t<First>*, Object*>;
template <class... Args>
struct CheckArguments : std::true_type {};
template <class First, class... Rest>
struct CheckArguments<First, Rest...> {
    static constexpr bool value = (kIsValue<First> || kIsOwner<First>)&&(kIsValue<Rest> && ...);
};

}  // namespace detail
}  // namespace torvex

template <class... Args>
struct std::coroutine_traits<torvex::Routine, Args...> {
    static_assert(torvex::detail::CheckArguments<Args...>::value,
                  "A routine outlives its call: take values and Ref<…>, no references, pointers, views or "
                  "lambda captures.");
    using promise_type = torvex::Routine::Promise;
};
