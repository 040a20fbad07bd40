// Runs the platform's automated tests: ./play --scene TestRunner. Pick and order tests of a suite, run them, and find
// the report in the data folder. The run ends the program, with 1 when a test has failed; --suite starts it at once.
#pragma once

#include "core/list.h"
#include "engine/uikit/image.h"
#include "tools/platform/platform_test.h"

namespace torvex::game {

class TestRunner : public Component {
    REGISTERED(TestRunner)
public:
    static constexpr const char* kReportFile = "TestResults.json";

    struct TestResult {
        REGISTERED_VALUE(TestResult)
        std::string Name;
        bool Passed = false;
        std::string FailReason;  // "NA" for one that passed
    };
    struct TestReport : Record {
        REGISTERED(TestReport)
    public:
        int32_t NumberOfTests = 0, NumberOfPasses = 0, NumberOfFailures = 0;
        bool AllTestsPassed = false;
        std::vector<TestResult> TestResults;
    };

    void OnStart() override;
    Routine RunTests(std::vector<Ref<PlatformTest>> testsToRun);

private:
    Routine RunSuite(std::string name);
    void AddResultToReport(const PlatformTest& test);
    bool WriteTestReport() const;  // true when it is written and all have passed

    std::vector<TestResult> m_testResults;
};

// The tests of one suite, made while it is enabled, and the order in which some of them shall run.
class TestGroups : public Component {
    REGISTERED(TestGroups)
public:
    static constexpr std::string_view kAllTests = "All Tests";

    // An entry of a list and its test, at the same place in both.
    struct TestList {
        Ref<Node> container;
        std::vector<Ref<PlatformTest>> tests;
    };

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void CallUI(int32_t index);  // by the buttons

    TestList FullTestList, PartialTestList;
    const std::string& Collection() const { return collection; }

private:
    std::string collection{kAllTests};  // the suite
    std::string testTextPrefab = "TestRunnerEntry";
    Ref<Node> allTestContainer, partialTestContainer;
};

// What the list's buttons do with the selected entry.
class UIManager : public Component {
    REGISTERED(UIManager)
public:
    enum class Button : int32_t { Add, Remove, MoveUp, MoveDown, RunChosen, RunAll };

    void Show(const Ref<TestGroups>& groups);
    void OnUpdate() override;
    void ManageButtonFunctions(Button button);
    void Select(const Ref<Node>& entry);
    const Ref<Node>& ActiveTestName() const { return activeTestName; }
    bool IsRunning() const { return m_run.IsRunning(); }

private:
    void RestoreTestNameObject() const { Highlight(0.2f); }
    void StoreTestNameObject() const { Highlight(0.3f); }
    void Highlight(float alpha) const;
    TestGroups::TestList* ListOfSelected() const;
    void AddSelected();
    void RemoveSelected();
    void MoveSelected(int places);
    void Run(const TestGroups::TestList& list);

    Ref<Node> activeTestName;  // the selected entry
    Ref<TestGroups> testGroups;
    Ref<TestRunner> testRunner;
    RoutineHandle m_run;
};

// From the manual tests to the automated ones and back.
class SceneNavigation : public Component {
    REGISTERED(SceneNavigation)
public:
    void GoToManual();
    void GoToAutomation();
};

}  // namespace torvex::game
