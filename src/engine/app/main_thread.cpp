/*
 * Moves work between threads through two queues, each under its own lock. Post collects functions
 * that the frame loop runs on its thread, and Workers hands jobs to a small pool, from which a job
 * can post its result back.
 */
#include "engine/app/main_thread.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/object/object.h"

namespace torvex {
namespace {

std::thread::id g_mainThread = std::this_thread::get_id();
std::mutex g_lock;
std::vector<std::function<void()>> g_posted;

class Pool {
public:
    Pool() {
        // Half of the hardware threads, from 1 to 4: 6 give 3 and 16 give 4. An unknown count is
        // reported as 0 and gives 1.
        const unsigned count = std::clamp(std::thread::hardware_concurrency() / 2, 1u, 4u);
        for (unsigned i = 0; i < count; ++i) m_threads.emplace_back([this] { Work(); });
    }
    // Jobs still waiting are run before the join returns, since a worker leaves only when the
    // queue is empty.
    ~Pool() {
        {
            const std::lock_guard lock(m_lock);
            m_isEnding = true;
        }
        m_changed.notify_all();
        for (std::thread& thread : m_threads) thread.join();
    }
    void Add(std::function<void()> work) {
        {
            const std::lock_guard lock(m_lock);
            m_waiting.push_back(std::move(work));
        }
        m_changed.notify_one();
    }
    void Finish() {
        std::unique_lock lock(m_lock);
        // A job that was taken off the queue may still run, hence the count. A job must not call
        // this itself: it would wait for its own end.
        m_idle.wait(lock, [this] { return m_waiting.empty() && m_busy == 0; });
    }

private:
    void Work() {
        std::unique_lock lock(m_lock);
        for (;;) {
            m_changed.wait(lock, [this] { return m_isEnding || !m_waiting.empty(); });
            if (m_waiting.empty()) return;
            const auto work = std::move(m_waiting.front());
            m_waiting.pop_front();
            // Counted under the same lock as the removal, so Finish can't see an empty queue and
            // no busy worker in between.
            ++m_busy;
            lock.unlock();
            Guard(nullptr, "a worker's job", work);
            lock.lock();
            if (--m_busy == 0 && m_waiting.empty()) m_idle.notify_all();
        }
    }

    std::mutex m_lock;
    std::condition_variable m_changed, m_idle;
    std::deque<std::function<void()>> m_waiting;
    int m_busy = 0;
    bool m_isEnding = false;
    std::vector<std::thread> m_threads;
};

Pool& Threads() {
    static Pool pool;
    return pool;
}

}  // namespace

void MainThread::Post(std::function<void()> work) {
    const std::lock_guard lock(g_lock);
    g_posted.push_back(std::move(work));
}

void MainThread::RunPosted() {
    std::vector<std::function<void()>> posted;
    {
        const std::lock_guard lock(g_lock);
        // Swapped out so that the work runs without the lock and may post again; that then waits
        // for the next call.
        posted.swap(g_posted);
    }
    for (const auto& work : posted) Guard(nullptr, "posted work", work);
}

bool MainThread::IsCurrent() { return std::this_thread::get_id() == g_mainThread; }
void MainThread::Claim() { g_mainThread = std::this_thread::get_id(); }

void Workers::Run(std::function<void()> work) { Threads().Add(std::move(work)); }
void Workers::Finish() { Threads().Finish(); }

}  // namespace torvex
