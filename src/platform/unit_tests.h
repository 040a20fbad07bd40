// Self tests that run inside the game: "./play -unittests run". Each class of tests marks itself:
//
//     struct BrakeTests {
//         static void RunUnitTests() {
//             UnitTest<>::Expect("a full stop", [] { return BrakingDistance(0); }, 0.0f);
//             UnitTest<>::Throw<RangeError>("no wheels", [] { return BrakingDistance(-1); });
//         }
//     };
//     const bool kIsTested = HasUnitTestsAttribute<BrakeTests>();
#pragma once

#include <source_location>

#include "core/debug.h"

namespace torvex::game {

template <class T = void>
class UnitTest;

// One check. Each of these starts a test, runs the code, and ends the test as passed or failed.
template <>
class UnitTest<void> {
public:
    static constexpr Topic LogTopic = Topic::UnitTests;

    // What is tested. The function around it is named too.
    struct About {
        std::string description;
        std::source_location caller;
        About(const char* text, std::source_location place = std::source_location::current())
            : description(text), caller(place) {}
    };
    using Action = std::function<void()>;

    static void Run(const About& about, const Action& action);  // passes unless it throws
    template <class E>
    static void Throw(const About& about, const Action& action) {  // passes when it throws exactly an E
        ExpectThrow(about, action, typeid(E));
    }
    template <class F, class T>
    static void Expect(const About& about, F function, const T& expected);

    explicit UnitTest(const About& about);
    UnitTest(const UnitTest&) = delete;

    const std::string& ToString() const { return Description; }  // "BrakeTests.RunUnitTests("a full stop")"
    void Info(std::string_view prefix, const std::string& text) const;
    void Error(std::string_view prefix, const std::string& text) const;

protected:
    void Passed(const std::string& text);
    void Failed(const std::string& text);

private:
    static void ExpectThrow(const About& about, const Action& action, const std::type_info& expected);
    // False when it threw, which ends the test.
    bool Try(const Action& action);

    std::string Description;
};

// A test until the end of its block, which hands over what came out with SetResult.
template <class T>
class UnitTest : public UnitTest<> {
public:
    UnitTest(T expected, const char* description,
             std::source_location caller = std::source_location::current())
        : UnitTest<>(About(description, caller)), ExpectedResult(std::move(expected)) {}
    ~UnitTest() {
        const std::string expected = ValueUtils::ToString(ExpectedResult);
        if (!Result)
            Failed(Format("expected {0}, but got no result", expected));
        else if (*Result == ExpectedResult)
            Passed("expected and got " + expected);
        else
            Failed(Format("expected {0}, but got {1}", expected, ValueUtils::ToString(*Result)));
    }
    void SetResult(T value) { Result = std::move(value); }

private:
    const T ExpectedResult;
    std::optional<T> Result;
};

template <class F, class T>
void UnitTest<>::Expect(const About& about, F function, const T& expected) {
    UnitTest<> test(about);
    std::optional<std::decay_t<decltype(function())>> result;
    if (!test.Try([&] { result = function(); })) return;
    const std::string got = ValueUtils::ToString(*result);
    if (*result == expected) return test.Passed("got expected result of " + got);
    test.Failed(Format("got result of {0}, but expected result of {1}", got, ValueUtils::ToString(expected)));
}

class UnitTests {
public:
    static constexpr const char* MethodName = "RunUnitTests";
    static constexpr int MaxRunDelays = 100;  // frames
    static constexpr const char *Pass = "✓ Pass", *Fail = "✗ Fail", *Exception = "☢ Exception";

    static inline bool RuntimeInitialisationComplete = false;  // the first scene and the game stand

    static void RunIfRequested();  // by the argument "unittests"
    // Waits for the game to stand. The log then tells of each test, whether its topic is on or not.
    static void RunAfterInitialisation(bool forceLogging);
    static void Run();

    struct TestClass {
        std::string_view name;
        void (*run)();  // none when it lacks its method
    };
    static std::vector<TestClass>& Classes();

private:
    friend class UnitTest<void>;
    static void Start(const UnitTest<>& test);
    static void Finished(const UnitTest<>& test, bool passed, const std::string& message);

    static inline int RunDelays = 0, FailedCount = 0, Total = 0;
    static inline std::string CurrentTest;  // empty between tests
};

template <class T>
bool HasUnitTestsAttribute() {
    void (*run)() = nullptr;
    if constexpr (requires { T::RunUnitTests(); }) run = &T::RunUnitTests;
    UnitTests::Classes().push_back({TypeNameOf<T>(), run});
    return true;
}

}  // namespace torvex::game
