/*
 * Splits a loop into shares that the calling thread and a fixed set of helpers take in turn. One
 * mutex guards the list of loops and their counters; it is released while work runs, so work may
 * start loops of its own. The caller takes shares until none are left, then waits for those still
 * running elsewhere.
 */
#include "generator/forms/parallel.h"

#include <condition_variable>
#include <cstdlib>
#include <exception>
#include <list>
#include <mutex>
#include <thread>

namespace torvex::generator {
namespace {

struct Loop {
    int count, share, next = 0, running = 0;
    const std::function<void(int, int)>& work;
    std::exception_ptr failure;
};

class Team {
public:
    Team() {
        const char* wanted = std::getenv("TORVEX_JOBS");
        m_size = wanted ? std::atoi(wanted) : int(std::thread::hardware_concurrency());
        // Text that isn't a number, or an unknown count of cores, gives 0 and becomes 1; the
        // caller then does all the work alone.
        m_size = std::clamp(m_size, 1, 64);
        for (int i = 1; i < m_size; ++i) std::thread([this] { HelpForever(); }).detach();
    }

    void Run(int count, const std::function<void(int, int)>& work) {
        // With a team of 8 and a count of 1000 a share is 1000 / 32 = 31, which makes 33 shares,
        // enough to even out slow ones.
        Loop loop{count, std::max(1, count / (m_size * 4)), 0, 0, work, nullptr};
        std::unique_lock lock(m_mutex);
        m_loops.push_back(&loop);
        m_changed.notify_all();
        while (loop.next < loop.count) TakeShare(loop, lock);
        m_loops.remove(&loop);
        // The loop lives on this stack, so it has to stay until the last helper is done with it.
        m_changed.wait(lock, [&] { return loop.running == 0; });
        if (loop.failure) std::rethrow_exception(loop.failure);
    }

private:
    void TakeShare(Loop& loop, std::unique_lock<std::mutex>& lock) {
        const int first = loop.next, last = std::min(first + loop.share, loop.count);
        // Moved on while the lock is still held, so no two threads get the same share.
        loop.next = last;
        ++loop.running;
        lock.unlock();
        std::exception_ptr failure;
        try {
            loop.work(first, last);
        } catch (...) {
            failure = std::current_exception();
        }
        lock.lock();
        if (failure && !loop.failure) loop.failure = failure;
        // After a failure no further shares are handed out; those already running finish.
        if (failure) loop.next = loop.count;
        if (--loop.running == 0) m_changed.notify_all();
    }

    void HelpForever() {
        std::unique_lock lock(m_mutex);
        for (;;) {
            const auto open = [](const Loop* loop) { return loop->next < loop->count; };
            // The newest loop first: somebody further up waits for it.
            const auto found = std::find_if(m_loops.rbegin(), m_loops.rend(), open);
            if (found != m_loops.rend())
                TakeShare(**found, lock);
            else
                m_changed.wait(lock);
        }
    }

    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::list<Loop*> m_loops;
    int m_size;
};

}  // namespace

void InParallel(int count, const std::function<void(int, int)>& work) {
    static Team& team = *new Team;  // its threads outlive the end of main
    if (count > 0) team.Run(count, work);
}

}  // namespace torvex::generator
