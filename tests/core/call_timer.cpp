// Timing calls: measurements, their report, and functions that remember results.
#include "core/call_timer.h"

#include <gtest/gtest.h>

#include "caught_log.h"
#include "core/list.h"
#include "core/memoise.h"

namespace torvex {
namespace {

// It isn't set back between tests, so they have to look at differences and not at its value.
int64_t g_now = 0;  // ticks

// A measurement on a clock that only moves when it is told to.
class CallTiming : public testing::Test {
protected:
    CallTiming() {
        CallTimer::SetClock([] { return g_now; });
    }
    ~CallTiming() override {
        // A test that ended halfway may leave a measurement running, which the next test would
        // join. Stopping comes before the clock is given back, and m_log, destroyed after this
        // body, still catches what is logged.
        CallTimer::ForceStop("the test is over");
        CallTimer::SetClock(nullptr);
    }
    static void Wait(int milliseconds) { g_now += milliseconds * (CallTimer::kFrequency / 1000); }
    static void Time(const char* name, int milliseconds) {
        const ScopedTimer timer(name);
        Wait(milliseconds);
    }
    // All that was logged since the last call, without headers and without the moment of the report.
    static std::string Logged() {
        std::string text;
        for (const std::string& line : std::exchange(CaughtLog::lines, {})) {
            std::string plain = line.substr(line.find_first_of("]|", 1) + 2);
            // Keeps the 4 characters of " at " and cuts the 24 of the moment behind it, which is
            // why the expected report has two spaces in "at  after".
            if (const size_t at = plain.find(" at 20"); at != plain.npos) plain.erase(at + 4, 24);
            text += plain + "\n";
        }
        return text;
    }
    static std::string ErrorOf(const std::function<void()>& action) {
        try {
            action();
        } catch (const Error& error) {
            return error.what();
        }
        return "none";
    }

    const CaughtLog m_log;
};

constexpr const char* kHeader =
    ">>>   "
    "      Total |    Percent |      Count |    Average |        Min |        Max | Description \n"
    ">>>   "
    "------------+------------+------------+------------+------------+------------+------------\n";

TEST_F(CallTiming, OneNameIsOneRow) {
    CallTimer::Start("laps");
    for (const int length : {100, 200, 300}) Time("L", length);
    Wait(600);
    // 100 + 200 + 300 + 600 ms are 1.2 s, at 10,000 ticks to the millisecond. The row L has half
    // of it, 0.6 s.
    EXPECT_EQ(CallTimer::Stop(), 12'000'000);
    const std::string header(kHeader), rule = header.substr(header.find('\n') + 1);
    EXPECT_EQ(
        Logged(),
        ">>> CallTimer starting to gather timing information for \"laps\"...\n"
        ">>> CallTimer timings collected at  after 1.200s for \"laps\":\n"
        ">>>\n" +
            header +
            ">>>        0.600s |     50.00% |          3 |     0.200s |     0.100s |     0.300s | L\n" +
            rule +
            ">>>        0.600s |     50.00% |          3 |     0.200s |     0.100s |     0.300s | TOTAL \n"
            ">>>\n");
}

TEST_F(CallTiming, WhatRunsInsideIsATree) {
    CallTimer::Start("", true);
    {
        const ScopedTimer track("Track");
        Time("Road", 1);
        {
            const ScopedTimer trees("Trees");
            Time("Oak", 2);
        }
        Time("Road", 1);
    }
    CallTimer::Stop();
    const std::string report = Logged();
    // Round brackets hold shares of Track, curly ones shares of Trees, one level further in. Road
    // twice and Trees once make 3 calls in 4 ms, so the average is 1.333 ms.
    const std::string rows[] = {
        "4.000ms |    100.00% |          1 |    4.000ms |    4.000ms |    4.000ms | Track\n",
        "(2.000ms)|    (50.00%)|         (2)|   (1.000ms)|   (1.000ms)|   (1.000ms)|  +- Road\n",
        "(2.000ms)|    (50.00%)|         (1)|   (2.000ms)|   (2.000ms)|   (2.000ms)|  +- Trees\n",
        "{2.000ms}|   {100.00%}|         {1}|   {2.000ms}|   {2.000ms}|   {2.000ms}|  | `- Oak\n",
        "(4.000ms)|   (100.00%)|         (3)|   (1.333ms)|   (1.000ms)|   (2.000ms)|  `- (total)\n",
    };
    size_t at = 0;
    for (const std::string& row : rows) {
        // Searching on from the row before checks the order of the rows as well as their presence.
        at = report.find(row, at);
        ASSERT_NE(at, report.npos) << row << report;
    }

    CallTimer::Start("", true);
    Wait(1);
    CallTimer::Stop();
    EXPECT_NE(
        Logged().find("0.000ms |      0.00% |          0 |          - |          - |          - | TOTAL"),
        std::string::npos)
        << "the next measurement begins with nothing";
}

TEST_F(CallTiming, MeasurementsJoinAndPause) {
    CallTimer::Start("a");
    Time("A", 10);
    CallTimer::Start("b");
    EXPECT_EQ(CallTimer::ElapsedMilliseconds(), 10) << "joining doesn't reset the clock";
    CallTimer::Start("c");
    CallTimer::Pause();
    // Neither the clock of the measurement nor its rows take in these 50 ms.
    Time("while it is paused", 50);
    EXPECT_EQ(ErrorOf(CallTimer::Pause), "Trying to pause CallTimer, but it's already paused");
    CallTimer::Unpause();
    CallTimer::Stop();
    CallTimer::Stop();
    Time("A", 10);
    // Three Starts need three Stops. The first two only count down; the third returns 200,000
    // ticks, the 10 ms before the joining and the 10 ms after it, without the pause.
    EXPECT_EQ(CallTimer::Stop(), 200'000);
    const std::string log = Logged();
    for (const char* text :
         {"Combining CallTimer for \"b\" with timing for \"a\"\n",
          "Combining CallTimer for \"c\" with timing for \"b\" and 1 other\n",
          "waiting for 2 other timings to finish\n", "waiting for 1 other timing to finish\n",
          " |    100.00% |          2 |   10.000ms |   10.000ms |   10.000ms | A\n"})
        EXPECT_NE(log.find(text), log.npos) << text << log;
    EXPECT_EQ(log.find("while it is paused"), log.npos);
}

TEST_F(CallTiming, MistakesAreNamed) {
    EXPECT_EQ(ErrorOf([] { CallTimer::Stop(); }), "Trying to stop CallTimer, but it's not running");
    CallTimer::Pop("nothing runs");

    CallTimer::Start("", true);
    EXPECT_EQ(ErrorOf([] { CallTimer::Pop("A"); }), "Trying to pop \"A\", but the timing stack is empty");
    CallTimer::Push("A");
    EXPECT_EQ(ErrorOf(CallTimer::Pause), "Trying to pause CallTimer with 1 timing in progress");
    CallTimer::Push("B");
    EXPECT_EQ(ErrorOf([] { CallTimer::Stop(); }),
              "Trying to stop CallTimer with 2 timings in progress, topmost: B");
    Wait(3);
    // Popping what isn't on top throws and also ends the measurement, so no Stop follows here.
    EXPECT_EQ(ErrorOf([] { CallTimer::Pop("A"); }),
              "Finished timing \"A\", but \"B\" is the current timing (\"A\")");
    EXPECT_FALSE(CallTimer::Running());
    const std::string log = Logged();
    EXPECT_NE(log.find("at a depth of 1 due to mismatched timing names:\nA\n"), log.npos) << log;
    EXPECT_NE(log.find("`- B\n"), log.npos) << "the report is written all the same";

    CallTimer::Start("", true);
    {
        const ScopedTimer mismatched("C");
        // D is left open, so C isn't on top when its timer ends. An exception that leaves a
        // destructor would normally terminate the program, so the mistake goes to the log.
        CallTimer::Push("D");
    }
    EXPECT_NE(Logged().find("Finished timing \"C\", but \"D\""), std::string::npos)
        << "a destructor only logs";
}

TEST_F(CallTiming, ATimingCanBeRenamedAfterwards) {
    CallTimer::Start("", true);
    for (const char* name : {"S", "N"}) {
        CallTimer::Push("S");
        Time("inner", 5);
        // The first round renames S to itself, the second to N. If the second inner timing stayed
        // under S, there would be two of them in one row, and the report would show (2).
        CallTimer::PopRename("S", name);
    }
    CallTimer::Stop();
    const std::string log = Logged();
    for (const char* text : {"|          1 |    5.000ms |    5.000ms |    5.000ms | S\n",
                             "|          1 |    5.000ms |    5.000ms |    5.000ms | N\n"})
        EXPECT_NE(log.find(text), log.npos) << text << log;
    EXPECT_EQ(log.find("(2)"), log.npos) << "what was timed inside moves along";
}

struct Brake {
    explicit Brake(int force) : force(force) {}
    static int Press(int force) {
        Wait2();
        if (force > 9) throw RangeError("too hard");
        return force * 2;
    }
    // 20,000 ticks are 2 ms. Press waits before it checks the force, so a call that throws takes
    // as long as one that returns.
    static void Wait2() { g_now += 20'000; }
    int force;
};

TEST_F(CallTiming, CallsAreTimedWhetherTheyReturnOrThrow) {
    // Without a running measurement the function is still called, but no row comes of it.
    EXPECT_EQ(CallTimer::Return("untimed", Brake::Press, 4), 8);
    CallTimer::Start("", true);
    EXPECT_EQ(CallTimer::Return("Press", Brake::Press, 4), 8);
    EXPECT_THROW(CallTimer::Call("Press", Brake::Press, 10), RangeError);
    // No name is given from here on; the report then shows a function, a constructor or a place in
    // the source file instead.
    CallTimer::Call({}, Brake::Wait2);
    EXPECT_EQ(CallTimer::Construct<Brake>(3).force, 3);
    { const ScopedTimer timer(ScopedTimer::Yes); }
    CallTimer::Stop();
    const std::string log = Logged();
    for (const char* text : {"|          2 |    2.000ms |    2.000ms |    2.000ms | Press\n",
                             "::TestBody()\n", "::Brake()\n", "| call_timer.cpp:"})
        EXPECT_NE(log.find(text), log.npos) << text << log;
    EXPECT_EQ(log.find("untimed"), log.npos);
}

TEST_F(CallTiming, ARememberedResultIsComputedOnce) {
    int calls = 0;
    const auto none = Memoise([&] { return ++calls; });
    // Computed once, both calls give 1; a second computation would make the sum 3.
    EXPECT_EQ(none() + none(), 2);

    const auto one = Memoise(
        [&](int number) {
            if (++calls == 2) throw Error("the first time");
            return number * 2;
        },
        "Double");
    // An exception isn't remembered. calls was 1, so this try makes it 2 and throws; the next
    // one(5) computes 10, the one after repeats it, and one(6) gives 12, together 32.
    EXPECT_THROW(one(5), Error);
    CallTimer::Start("", true);
    EXPECT_EQ(one(5) + one(5) + one(6), 32);
    CallTimer::Stop();
    EXPECT_EQ(calls, 4);
    // Two computations ran during the measurement, and the remembered result adds no count. They
    // take 0 ms because nothing moves the clock.
    EXPECT_NE(Logged().find("|          2 |    0.000ms |    0.000ms |    0.000ms | Double\n"),
              std::string::npos);

    calls = 0;
    const auto three = Memoise(
        [&](int a, const std::string& b, bool c) { return ++calls, b + (c ? "!" : "") + std::to_string(a); });
    // A different number alone is enough for a new computation; the repeated call is answered from
    // memory.
    EXPECT_EQ(three(1, "a", true) + three(1, "a", true) + three(2, "a", true), "a!1a!1a!2");
    EXPECT_EQ(calls, 2);
}

}  // namespace
}  // namespace torvex
