// Automated tests of the platform's services that take longer than a frame. The scene TestRunner finds and runs them.
//
//     class AdTest : public PlatformTest {
//         REGISTERED(AdTest)
//         Routine Test() override { co_await AssertTrue(VantorAds::Get()->IsRewardedVideoAvailable(), "no advert"); }
//     };
//     DESCRIBE(AdTest, PlatformTest) { ATTRIBUTE(TestSuiteName, "Ads"); }
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class TestAgent;

// It passes unless it is aborted.
class PlatformTest : public Component {
    REGISTERED(PlatformTest)
public:
    static constexpr std::string_view kSuite = "TestSuiteName";  // the attribute of all that are run

    // The three stages. A test overrides what it needs.
    virtual Routine Before() { co_await NextFrame(); }
    virtual Routine Test() { co_await NextFrame(); }
    virtual Routine After() { co_await NextFrame(); }

    Routine StartTest();

    const std::string& Name() const { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }
    void SetAgent(const Ref<TestAgent>& agent) { m_testAgent = agent; }
    bool HasFailed() const { return m_hasFailed; }
    const std::string& FailureReason() const { return m_failureReason; }

protected:
    // A failed one ends the stage Test.
    Routine Assert(bool condition, std::string message);
    Routine AssertTrue(bool condition, std::string message) { return Assert(condition, std::move(message)); }
    Routine AssertFalse(bool condition, std::string message) {
        return Assert(!condition, std::move(message));
    }
    Routine AbortTest(std::string reason);

    static Routine WaitForSeconds(float time);
    static Routine WaitForNotNull(std::function<bool()> isSet, std::string waitMessage);

    Ref<TestAgent> m_testAgent;

private:
    std::string m_name, m_failureReason;
    bool m_hasFailed = false;
    std::optional<RoutineHandle> m_activeStage;  // Test, once it has begun
};

}  // namespace torvex::game
