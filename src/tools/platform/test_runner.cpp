/*
 * Runs suites of platform tests one by one, writes a report and quits with an exit code.
 * TestGroups makes a test and a line on screen for each type of its suite when it is enabled;
 * UIManager lets the user copy, remove and reorder lines, then passes a list to TestRunner. With
 * the "suite" argument, TestRunner opens the suite through the menu and runs its full list.
 * Throughout, the position of a line in its container must equal the position of its test in the
 * vector.
 */
#include "tools/platform/test_runner.h"

#include "core/files.h"
#include "core/json.h"
#include "core/text.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/input/touches.h"
#include "engine/object/clone.h"
#include "engine/store/data_folder.h"
#include "engine/uikit/canvas.h"
#include "tools/platform/test_agent.h"
#include "tools/platform/test_app.h"
#include "tools/quit_on_error.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

// ---------------------------------------------------------------- the run

DESCRIBE(TestRunner, Component) {}
DESCRIBE_VALUE(TestRunner::TestResult) { KEYS("Name", Name, "Passed", Passed, "FailReason", FailReason); }
DESCRIBE(TestRunner::TestReport, Record) {
    KEYS("NumberOfTests", NumberOfTests, "NumberOfPasses", NumberOfPasses, "NumberOfFailures",
         NumberOfFailures, "AllTestsPassed", AllTestsPassed, "TestResults", TestResults);
}

void TestRunner::OnStart() {
    if (Arguments::Has("suite")) Start(QuitOnError(RunSuite(Arguments::Text("suite"))));
}

// The name is taken by value because the routine outlives the call that starts it; a reference
// could dangle after the first co_await.
Routine TestRunner::RunSuite(std::string name) {
    co_await NextFrame();  // the menu makes the suites
    // The menu leaves its screens inactive, so a search of active nodes alone would miss the
    // suites.
    for (const Ref<TestGroups>& suite : GetNode()->FindAllInChildren<TestGroups>(Inactive::Too)) {
        if (suite->Collection() != name) continue;
        // Opening the screen enables the suite, and its OnEnable fills FullTestList, so this has
        // to precede the run.
        Find<MainMenu>()->ButtonPressed(suite->GetNode());
        co_await RunTests(suite->FullTestList.tests);
        co_return;
    }
    throw Error("there is no suite " + Quote(name));
}

// Works on its own copy of the list, so the screen can change or empty its lists during a run.
Routine TestRunner::RunTests(std::vector<Ref<PlatformTest>> testsToRun) {
    for (auto test = testsToRun.begin(); test != testsToRun.end(); ++test) {
        co_await (*test)->StartTest();
        AddResultToReport(**test);
        co_await NextFrame();
        // A test may be listed more than once. With A, B, A the first A is kept because it comes
        // again, and its node goes after the third step.
        const bool runsAgain = std::find(test + 1, testsToRun.end(), *test) != testsToRun.end();
        if (!runsAgain) Destroy((*test)->GetNode());
    }
    const bool isSound = WriteTestReport();
    co_await NextFrame();
    App::Quit(isSound ? 0 : 1);
}

void TestRunner::AddResultToReport(const PlatformTest& test) {
    m_testResults.push_back({test.Name(), !test.HasFailed(), test.HasFailed() ? test.FailureReason() : "NA"});
}

// Returns true only if the file was written and no test failed; RunTests turns that into the exit
// code. Of 5 results with 3 passes, 2 count as failures.
bool TestRunner::WriteTestReport() const {
    const auto passes = std::ranges::count(m_testResults, true, &TestResult::Passed);
    const auto report = Make<TestReport>();
    report->NumberOfTests = static_cast<int32_t>(m_testResults.size());
    report->NumberOfPasses = static_cast<int32_t>(passes);
    report->NumberOfFailures = report->NumberOfTests - report->NumberOfPasses;
    report->AllTestsPassed = report->NumberOfFailures == 0;
    report->TestResults = m_testResults;
    Debug::Log("Total tests: {0} -- Passed: {1} -- Failed: {2}", report->NumberOfTests,
               report->NumberOfPasses, report->NumberOfFailures);
    // The file is written first, whatever the results. With the operands the other way round, &&
    // would skip the report as soon as a test failed.
    return ReplaceFile(DataFolder() + "/" + kReportFile, ToJson(report)) && report->AllTestsPassed;
}

// ---------------------------------------------------------------- the suite

DESCRIBE(TestGroups, Component) {
    FIELDS(collection, testTextPrefab, allTestContainer, partialTestContainer);
    OPERATIONS(CallUI);
}

// Looks up the Java class that RunUIAutomation needs, before a test can ask for it.
void TestGroups::OnCreate() { AutomaticInteraction::Initialize(); }

void TestGroups::OnEnable() {
    FullTestList.container = allTestContainer;
    PartialTestList.container = partialTestContainer;
    for (const Type* type : AllTypes()) {
        const std::vector<std::string> suites = type->GetAttributes(PlatformTest::kSuite);
        // The collection for all tests takes each type that names at least one suite; any other
        // takes just the types that name it.
        const bool isWanted =
            collection == kAllTests ? !suites.empty() : std::ranges::find(suites, collection) != suites.end();
        if (!isWanted) continue;
        // The line and its test are added in the same pass, which is what makes child i of the
        // container belong to tests[i].
        SetText(Instantiate(testTextPrefab, allTestContainer)->FindInChildren<Label>(), type->name);
        const auto test = Node::Make(type->fullName)->AddComponent(*type).As<PlatformTest>();
        test->SetName(type->name);
        FullTestList.tests.push_back(test);
    }
    // Comes last because Show selects the first line, which must exist by then.
    if (const Ref<UIManager> manager = FindInParents<UIManager>()) manager->Show(this);
}

// Another suite may be looked at while this one runs.
void TestGroups::OnDisable() {
    const Ref<UIManager> manager = FindInParents<UIManager>();
    const bool isRunning = manager && manager->IsRunning();
    for (TestList* list : {&FullTestList, &PartialTestList}) {
        for (const Ref<Node>& entry : list->container->Children()) Destroy(entry);
        // During a run the nodes are left alone, since RunTests still uses them and destroys them
        // itself. The partial list refers to the same tests as the full one, and references that
        // have become empty are passed over.
        for (const Ref<PlatformTest>& test : std::exchange(list->tests, {}))
            if (test && !isRunning) Destroy(test->GetNode());
    }
}

// The index is the numeric value of a Button. One that matches no case does nothing, as the switch
// has no default.
void TestGroups::CallUI(int32_t index) {
    if (const Ref<UIManager> manager = FindInParents<UIManager>())
        manager->ManageButtonFunctions(static_cast<UIManager::Button>(index));
}

// ---------------------------------------------------------------- the lists

DESCRIBE(UIManager, Component) { FIELDS(testRunner); }

void UIManager::Show(const Ref<TestGroups>& groups) {
    testGroups = groups;
    if (!groups->FullTestList.tests.empty()) Select(groups->FullTestList.container->Child(0));
}

void UIManager::Select(const Ref<Node>& entry) {
    activeTestName = entry;
    StoreTestNameObject();
}

void UIManager::Highlight(float alpha) const {
    if (activeTestName) SetTint(activeTestName->FindInChildren<Image>(), {0, 0, 1, alpha});
}

void UIManager::OnUpdate() {
    const auto pressed = std::ranges::find(Touches::All(), TouchPhase::Began, &Touch::phase);
    // A press elsewhere doesn't clear activeTestName, so a press on a button keeps the selection
    // that the button works on.
    if (!testGroups || pressed == Touches::All().end()) return;
    RestoreTestNameObject();
    for (const Canvas::Hit& hit : Canvas::HitsAt(pressed->position)) {
        const Ref<Node> entry = hit.graphic->GetNode(), list = entry->Parent();
        // Only direct children of the two containers count as lines; a hit on something nested
        // inside a line is passed over.
        if (list == testGroups->FullTestList.container || list == testGroups->PartialTestList.container)
            Select(entry);
    }
}

// Tells the list by the parent of the selected line. Gives null when nothing is selected or the
// line belongs to neither list of the current suite.
TestGroups::TestList* UIManager::ListOfSelected() const {
    if (!activeTestName || !testGroups) return nullptr;
    for (TestGroups::TestList* list : {&testGroups->FullTestList, &testGroups->PartialTestList})
        if (activeTestName->Parent() == list->container) return list;
    return nullptr;
}

void UIManager::ManageButtonFunctions(Button button) {
    switch (button) {
        case Button::Add: return AddSelected();
        case Button::Remove: return RemoveSelected();
        case Button::MoveUp: return MoveSelected(-1);
        case Button::MoveDown: return MoveSelected(1);
        // Runs the whole partial list, not just the selected line.
        case Button::RunChosen: return Run(testGroups->PartialTestList);
        case Button::RunAll: return Run(testGroups->FullTestList);
    }
}

void UIManager::AddSelected() {
    if (ListOfSelected() != &testGroups->FullTestList)
        return Debug::LogWarning("Nothing was added: select a test in the list on the left");
    const auto index = static_cast<size_t>(activeTestName->SiblingIndex());
    const Ref<Node> copy = Clone(*activeTestName, testGroups->PartialTestList.container);
    SetTint(copy->FindInChildren<Image>(), {0, 0, 1, 0.2f});
    // Adds a reference to the same test, not a second one, so a test added twice runs twice on one
    // component.
    testGroups->PartialTestList.tests.push_back(testGroups->FullTestList.tests.at(index));
}

void UIManager::RemoveSelected() {
    if (ListOfSelected() != &testGroups->PartialTestList) return;
    const int index = activeTestName->SiblingIndex();
    Debug::Log("Destroy");
    Debug::Log("The index of this object is {0}", index);
    auto& tests = testGroups->PartialTestList.tests;
    tests.erase(tests.begin() + index);
    // The line must leave the container at once: after B goes from A, B, C, C has to be at 1 both
    // on screen and in the vector. The exchange also clears the selection.
    DestroyNow(std::exchange(activeTestName, nullptr));
}

// One that stands at the end already stays there.
void UIManager::MoveSelected(int places) {
    TestGroups::TestList* const list = ListOfSelected();
    if (!list) return;
    const int from = activeTestName->SiblingIndex(), to = from + places;
    if (to < 0 || to >= std::ssize(list->tests)) return;
    Debug::Log(places < 0 ? "We are moving An Item up the list" : "We are moving An Item Down the list");
    activeTestName->SetSiblingIndex(to);
    // A swap matches SetSiblingIndex only for neighbours, so places must be 1 or -1. Moving A by 2
    // in A, B, C would show B, C, A but store C, B, A.
    std::swap(list->tests[static_cast<size_t>(from)], list->tests[static_cast<size_t>(to)]);
}

void UIManager::Run(const TestGroups::TestList& list) {
    // One run at a time: a press during a run is ignored.
    if (!m_run.IsRunning()) m_run = Start(testRunner->RunTests(list.tests));
}

// ---------------------------------------------------------------- scenes

DESCRIBE(SceneNavigation, Component) { OPERATIONS(GoToManual, GoToAutomation); }

void SceneNavigation::GoToManual() { Scenes::Load("PlatformTests"); }  // it starts the services first
void SceneNavigation::GoToAutomation() { Scenes::Load("TestRunner"); }

}  // namespace torvex::game
