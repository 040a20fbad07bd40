/*
 * Runs the registered test classes inside the game and logs each check and a summary. The command
 * line argument leads to RunAfterInitialisation, which tries again each frame until the game
 * stands, and then to Run, which calls the classes in turn. Each check reports to UnitTests::Start
 * when it is constructed and to Finished when it passes or fails. Those two share the counters and
 * CurrentTest, a single name, so tests must follow one another and not nest.
 */
#include "platform/unit_tests.h"

#include <cxxabi.h>

#include "core/caller.h"
#include "core/text.h"
#include "core/time_text.h"
#include "core/type_names.h"
#include "engine/app/arguments.h"
#include "engine/app/clock.h"
#include "engine/object/deferred_action.h"

namespace torvex::game {
namespace {

std::string NameOf(const std::type_info& type) {
    // The demangled name is allocated with malloc, so it has to be released with free, not delete.
    // It is null on failure, and then the raw name is used.
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), &std::free);
    return TypeUtils::Name(name ? name.get() : type.name());
}

// "RangeError: no wheels at", and the calls that led there.
std::string Describe(const std::exception& error) {
    // Taken through a reference, typeid gives the type that was really thrown, not std::exception.
    return Format("{0}: {1} at\n{2}", NameOf(typeid(error)), error.what(),
                  Callstack::MungeExceptionString(error));
}

}  // namespace

// ---------------------------------------------------------------- one test

UnitTest<>::UnitTest(const About& about) {
    std::string function = FunctionName(about.caller);
    // Only the last separator becomes a dot: "a::B::Run" turns into "a::B.Run". Start reads the
    // description, so it has to be complete before that call.
    if (const size_t type = function.rfind("::"); type != function.npos) function.replace(type, 2, ".");
    Description = Format("{0}({1})", function, Quote(about.description));
    UnitTests::Start(*this);
}

void UnitTest<>::Run(const About& about, const Action& action) {
    UnitTest<> test(about);
    // Try has already reported a failure; reporting again would finish a test that is no longer
    // current.
    if (test.Try(action)) test.Passed("code ran without exception");
}

bool UnitTest<>::Try(const Action& action) {
    try {
        action();
        return true;
    } catch (const std::exception& error) {
        Failed("threw " + Describe(error));
        return false;
    }
}

void UnitTest<>::ExpectThrow(const About& about, const Action& action, const std::type_info& expected) {
    UnitTest<> test(about);
    try {
        action();
        test.Failed("no exception thrown, expected " + NameOf(expected));
    } catch (const std::exception& error) {
        // Compares exact types, so an exception derived from the expected one fails the test.
        if (typeid(error) == expected) return test.Passed("expected and got throw of " + NameOf(expected));
        test.Failed(Format("expected throw of {0}, but got {1}", NameOf(expected), Describe(error)));
    }
}

void UnitTest<>::Passed(const std::string& text) { UnitTests::Finished(*this, true, text); }
void UnitTest<>::Failed(const std::string& text) { UnitTests::Finished(*this, false, text); }
void UnitTest<>::Info(std::string_view prefix, const std::string& text) const {
    Debug::Log(LogTopic, "{0}: {1}: {2}", prefix, Description, text);
}
void UnitTest<>::Error(std::string_view prefix, const std::string& text) const {
    Debug::LogError(LogTopic, "{0}: {1}: {2}", prefix, Description, text);
}

void UnitTests::Start(const UnitTest<>& test) {
    // An overlap is logged but not prevented: the new test takes over the name, and the outer one
    // is reported as a mismatch when it finishes.
    if (!CurrentTest.empty())
        Debug::LogError(Topic::UnitTests, "Starting test \"{0}\", but \"{1}\" is currently running",
                        test.ToString(), CurrentTest);
    CurrentTest = test.ToString();
    ++Total;
}

void UnitTests::Finished(const UnitTest<>& test, bool passed, const std::string& message) {
    if (CurrentTest != test.ToString())
        Debug::LogError(Topic::UnitTests, "Finishing test \"{0}\", but current one is \"{1}\"",
                        test.ToString(), CurrentTest);
    CurrentTest.clear();
    if (passed) return test.Info(Pass, message);
    test.Error(Fail, message);
    ++FailedCount;
}

// ---------------------------------------------------------------- all of them

std::vector<UnitTests::TestClass>& UnitTests::Classes() {
    // Created on first use, because classes register while globals are being initialised, and the
    // order of that across source files isn't fixed.
    static std::vector<TestClass> classes;
    return classes;
}

void UnitTests::RunIfRequested() {
    const std::string action = Arguments::Get("unittests").value_or("");
    if (action == "run")
        RunAfterInitialisation(true);
    else if (!action.empty())
        Debug::LogError(Topic::UnitTests, "Unknown unittest action {0}", Quote(action));
}

void UnitTests::RunAfterInitialisation(bool forceLogging) {
    if (RuntimeInitialisationComplete) {
        // Declared outside the condition so that it lives until Run has returned.
        std::optional<TopicEnable> logging;
        if (forceLogging) logging.emplace(Topic::UnitTests);
        return Run();
    }
    // The count isn't reset between requests. After 100 postponed calls, the next one gives up.
    if (RunDelays == MaxRunDelays)
        return Debug::LogWarning(Topic::UnitTests, "Giving up on running unit tests after {0} delays",
                                 MaxRunDelays);
    ++RunDelays;
    DeferredAction::InvokeNextFrame([forceLogging] { RunAfterInitialisation(forceLogging); });
}

void UnitTests::Run() {
    const Stopwatch watch;
    FailedCount = Total = 0;
    int exceptions = 0;
    for (const TestClass& tested : std::vector(Classes())) {
        if (!tested.run) {
            Debug::LogError(Topic::UnitTests,
                            "Type {0} has attribute HasUnitTestsAttribute, but no {1} method", tested.name,
                            MethodName);
            continue;
        }
        try {
            tested.run();
        } catch (const std::exception& error) {
            // An exception that gets this far skips the rest of its class, but not the other
            // classes. Taking the name also clears it, or the next class's first test would be
            // reported as overlapping.
            const std::string test = std::exchange(CurrentTest, "");
            const std::string where = test.empty() ? Format("{0}.{1}()", tested.name, MethodName) : test;
            std::string report = Debug::FormatException(error);
            // Swaps the first line for a headline and keeps what follows. Without a line break,
            // find gives npos and the whole text is replaced.
            report.replace(0, report.find('\n'), Format("{0}: {1} threw an exception:", Exception, where));
            Debug::LogError(Topic::UnitTests, report);
            ++exceptions;
        }
    }

    const std::string all = Item(Total, "unit test"), time = StopwatchExtensions::Time(watch.Seconds());
    // Escaped exceptions are counted apart from failed checks, so one of them with no failed check
    // still reports "Failed 0 of" and the total.
    if (FailedCount == 0 && exceptions == 0)
        return Debug::Log(Topic::UnitTests, "✓ Passed all {0} in {1}", all, time);
    const char* const plural = exceptions == 1 ? "" : "s";
    const std::string thrown = exceptions == 0 ? "" : Format(" with {0:N0} exception{1}", exceptions, plural);
    const std::string skipped =
        exceptions == 0 ? ""
                        : Format(" (some tests might have been skipped due to the exception{0})", plural);
    Debug::LogError(Topic::UnitTests, "✗ Failed {0:N0} of {1}{2} in {3}{4}", FailedCount, all, thrown, time,
                    skipped);
}

}  // namespace torvex::game
