/*
 * Runs a test through its three stages over several frames and records whether it was aborted.
 * StartTest awaits Before and After directly but starts Test as a routine of its own, whose handle
 * lets AbortTest stop that stage alone.
 */
#include "tools/platform/platform_test.h"

#include "tools/platform/test_agent.h"

namespace torvex::game {

DESCRIBE(PlatformTest, Component) {}

Routine PlatformTest::StartTest() {
    m_hasFailed = false;  // it may run again
    m_failureReason.clear();
    // A handle left from an earlier run would let AbortTest stop the wrong routine instead of
    // waiting for the new one.
    m_activeStage.reset();
    co_await Before();
    co_await NextFrame();
    m_activeStage = Start(Test());
    for (int i = 0; i < 2; ++i) co_await NextFrame();
    co_await *m_activeStage;
    for (int i = 0; i < 2; ++i) co_await NextFrame();
    co_await After();
}

// A condition that holds still costs one frame. An empty message is replaced so that a failure has
// a reason to show.
Routine PlatformTest::Assert(bool condition, std::string message) {
    if (!condition) co_await AbortTest(message.empty() ? "Assert failed" : message);
    co_await NextFrame();
}

Routine PlatformTest::AbortTest(std::string reason) {
    // Test may fail in its first steps, before Start has returned and the handle is stored.
    co_await Until([this] { return m_activeStage.has_value(); });
    // The result is recorded before Stop, because the routine being stopped is the one waiting for
    // this call.
    m_hasFailed = true;
    m_failureReason = reason;
    Stop(*m_activeStage);
}

Routine PlatformTest::WaitForSeconds(float time) { co_await Seconds(time); }

Routine PlatformTest::WaitForNotNull(std::function<bool()> isSet, std::string waitMessage) {
    while (!isSet()) {
        if (!waitMessage.empty()) Debug::Log("{0}", waitMessage);
        co_await NextFrame();
    }
}

// ---------------------------------------------------------------- tests of the runner itself

namespace {

class MockTest : public PlatformTest {
public:
    Routine Test() override { return AssertTrue(true, "Mock Test Failed"); }
};

}  // namespace

class AdTest1 : public MockTest {
    REGISTERED(AdTest1)
};
class AdTest2 : public MockTest {
    REGISTERED(AdTest2)
};
class AnalyticsTest1 : public MockTest {
    REGISTERED(AnalyticsTest1)
};
class AnalyticsTest2 : public MockTest {
    REGISTERED(AnalyticsTest2)
};
class SocialMockTests : public MockTest {
    REGISTERED(SocialMockTests)
};

DESCRIBE(AdTest1, PlatformTest) { ATTRIBUTE(TestSuiteName, "Ads"); }
DESCRIBE(AdTest2, PlatformTest) { ATTRIBUTE(TestSuiteName, "Ads"); }
DESCRIBE(AnalyticsTest1, PlatformTest) { ATTRIBUTE(TestSuiteName, "Analytics"); }
DESCRIBE(AnalyticsTest2, PlatformTest) { ATTRIBUTE(TestSuiteName, "Analytics"); }
DESCRIBE(SocialMockTests, PlatformTest) { ATTRIBUTE(TestSuiteName, "Mock Test"); }

}  // namespace torvex::game
