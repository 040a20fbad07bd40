// The test application of the platform's services, and the runner of its automated tests.
#include <filesystem>

#include "caught_log.h"
#include "core/json.h"
#include "engine/object/node_path.h"
#include "engine/store/data_folder.h"
#include "engine/uikit/screen.h"
#include "platform/device/android_bridge.h"
#include "platform/fresh_device.h"
#include "tools/platform/platform_setup.h"
#include "tools/platform/social_testers.h"
#include "tools/platform/test_agent.h"
#include "tools/platform/test_runner.h"

namespace torvex::game {

// Fails in its own way by what it is called.
class StagedTest : public PlatformTest {
    REGISTERED(StagedTest)
public:
    // Static, so it outlives the components that write to it; whoever starts a test clears it
    // first, or the stages of the previous case stay in front.
    static inline std::string log;
    Routine Before() override { return Note("before "); }
    // A check that fails ends the routine at its co_await, so "on " reaches the log only if the
    // checks before it held. After is still run: "aborts" leaves "before test after ".
    Routine Test() override {
        log += "test ";
        // The message is empty, so the failure reason falls back to the general "Assert failed".
        if (Name() == "asserts") co_await Assert(false, "");
        if (Name() == "aborts") co_await AbortTest("no network");
        co_await AssertFalse(Name() == "differs", "it differs");
        log += "on ";
    }
    Routine After() override { return Note("after "); }

private:
    // The text is taken by value because a coroutine may go on after its caller has returned. With
    // a reference it would point to the temporary string made in Before or After.
    static Routine Note(std::string text) {
        log += text;
        // The stage lasts beyond the frame it starts in, so a started test needs running time
        // before its result can be read.
        co_await NextFrame();
    }
};
DESCRIBE(StagedTest, PlatformTest) {}

namespace {

class PlatformTesters : public UiTest {};

TEST_F(PlatformTesters, ATestEndsWhereItFails) {
    struct Case {
        const char *name, *reason, *stages;
    };
    const Case cases[] = {
        {"passes", "", "before test on after "},
        {"asserts", "Assert failed", "before test after "},
        {"aborts", "no network", "before test after "},
        {"differs", "it differs", "before test after "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        StagedTest::log.clear();
        // The name has to be set before the start, as Test chooses its way to fail by Name().
        const Ref<StagedTest> test = Node::Make("Test")->Add<StagedTest>();
        test->SetName(c.name);
        test->Start(test->StartTest());
        RunFor(1);
        EXPECT_EQ(test->FailureReason(), c.reason);
        // An empty reason begins with the terminating zero and means a pass: "" expects
        // HasFailed() to be false, "no network" expects true.
        EXPECT_EQ(test->HasFailed(), *c.reason != 0);
        EXPECT_EQ(StagedTest::log, c.stages);
    }
}

// CallUI takes the number of a command: 0 adds to the partial list, 1 removes, 2 moves up and 3
// moves down. The commands act on what the manager has selected.
TEST_F(PlatformTesters, ListsASuiteAndOrdersWhatShallRun) {
    const CaughtLog log;
    const Ref<Node> app = Instantiate("PlatformTestRunner");
    App::RunFrame();
    const Ref<UIManager> manager = app->Find<UIManager>();
    const Ref<Node> ads = app->FindNode("Viewport/TestSuiteAds");
    app->Find<MainMenu>()->ButtonPressed(ads);
    const Ref<TestGroups> groups = ads->Find<TestGroups>();
    const auto names = [](const TestGroups::TestList& list) {
        std::string text;
        for (size_t i = 0; i < list.tests.size(); ++i) {
            const std::string& name = list.tests[i]->Name();
            text += name + " ";
            // The list and its rows are kept separately, so row i has to show the name of test i;
            // a command that changed one without the other would fail here.
            EXPECT_EQ(list.container->Child(static_cast<int>(i))->FindInChildren<Label>()->GetText(), name);
        }
        return text;
    };
    EXPECT_EQ(names(groups->FullTestList), "AdTest1 AdTest2 ");

    groups->CallUI(0);
    manager->Select(groups->FullTestList.container->Child(1));
    groups->CallUI(0);
    // The selected entry still belongs to the full list, so the command to remove leaves both
    // lists as they are.
    groups->CallUI(1);
    EXPECT_EQ(names(groups->PartialTestList), "AdTest1 AdTest2 ") << "one of all tests isn't removed";
    manager->Select(groups->PartialTestList.container->Child(1));
    groups->CallUI(3);
    EXPECT_EQ(names(groups->PartialTestList), "AdTest1 AdTest2 ") << "it is the last one already";
    groups->CallUI(2);
    EXPECT_EQ(names(groups->PartialTestList), "AdTest2 AdTest1 ");
    // The selection follows the test and not its position: AdTest2, moved from place 1 to place 0,
    // is the one removed. Going by the old position would have removed AdTest1.
    groups->CallUI(1);
    EXPECT_EQ(names(groups->PartialTestList), "AdTest1 ");
    EXPECT_FALSE(manager->ActiveTestName());

    // Null stands for leaving the suite, which empties its list of tests.
    app->Find<MainMenu>()->ButtonPressed(nullptr);
    EXPECT_TRUE(groups->FullTestList.tests.empty());
}

TEST_F(PlatformTesters, HandTheActivityToTheAgent) {
    std::string calls;
    // Makes a fake method that records its name and argument count, such as "run/2 ". The name is
    // copied because the method outlives this call, while the record is shared by reference.
    const auto note = [&](const std::string& call) {
        return [&calls, call](const std::vector<Value>& arguments) {
            calls += Format("{0}/{1} ", call, arguments.size());
            return Value("context");
        };
    };
    const auto activity = Make<AndroidClass>(), player = Make<AndroidClass>(), agent = Make<AndroidClass>(),
               automation = Make<AndroidClass>();
    activity->methods["getApplicationContext"] = note("context");
    player->fields["currentActivity"] = activity;
    agent->methods = {{"receiveActivityInstance", note("activity")}, {"StartCheckerService", note("start")}};
    automation->methods["RunUiAutomation"] = note("run");
    // The fakes are registered under their class names before the agent is made, since its first
    // frame already calls into them.
    AndroidClass::Register(AndroidClass::kPlayer, player);
    AndroidClass::Register("com.vantor.testagent.AgentBootstrap", agent);
    AndroidClass::Register("com.vantor.autointeraction.InteractionInterface", automation);

    Node::Make("Agent")->Add<TestAgent>();
    App::RunFrame();
    AutomaticInteraction::Initialize();
    AutomaticInteraction::RunUIAutomation("Login");
    // The order matters as much as the calls: the agent receives the activity before its service
    // starts, and the context is fetched before the automation runs.
    EXPECT_EQ(calls, "activity/1 start/0 context/0 run/2 ");
    // The fake methods refer to the local record of calls, so they must be gone before it is.
    AndroidClass::UnregisterAll();
}

TEST_F(PlatformTesters, TellWhetherADecisionWasKept) {
    // The nodes are fetched by position below: child 0 is the label with the result, child 1 the
    // setup.
    const Ref<Node> screen = Show(R"(
  - {node: Result, components: [{Label: {m_richText: true}}, {DebugMessaging: {m_debugText: "."}}]}
  - {template: TesterSetup, node: Setup})");
    App::RunFrame();
    const auto result = [&] { return screen->Child(0)->Find<Label>()->GetText(); };
    const Ref<PlatformSetup> setup = screen->Child(1)->Find<PlatformSetup>();
    setup->OnDataUsageDecisionUpdated(1);
    EXPECT_TRUE(result().starts_with("Result: <color=green>Pass</color>\nDecision: DontLimitDataUse"));
    // The same handler is called again with the opposite decision; after the 1 that was kept, a 0
    // counts as a failure.
    setup->OnDataUsageDecisionUpdated(0);
    EXPECT_TRUE(result().starts_with("Result: <color=red>Fail</color>")) << "a decision can't be taken back";
}

class SocialTesters : public FreshDevice {};

TEST_F(SocialTesters, ReadScoresAndProgressFromTheField) {
    using enum ESocialProvider;
    const Ref<VantorSocial_New> social = VantorSocial_New::Create();
    void* owner = social.Get();
    // The settings are reached by field name through reflection. FindField gets the address of
    // owner and can redirect it to the object that holds the field, so In must use owner
    // afterwards. The cast isn't checked: the field has to be a SocialConfig.
    const Field* config = VantorSocial_New::StaticType().FindField("m_socialConfig", &owner);
    auto& settings = *static_cast<SocialConfig*>(config->In(owner));
    settings.m_bGooglePlayGameServicesActive = true;
    settings.m_GPGLeaderboardIds = {
        {"TestTime", "board-1", EScoreFormatType::k_eElapsedTimeHun}};
    social->Awake_Leaderboards(k_eGooglePlayGameServices);
    const Ref<SocialTester> tester = Instantiate("TesterGooglePlay")->Find<SocialTester>();
    const auto enter = [&](const std::string& text) {
        tester->GetNode()->FindInChildren<InputField>(Inactive::Too)->SetText(text);
    };
    // Reads the console and empties it, so that each check sees only what was written since the
    // one before.
    const auto console = [&] {
        const std::string text = ResolvePath(*tester->GetNode(), "Console")->Find<Label>()->GetText();
        tester->CleanConsole();
        return text;
    };
    tester->ReportScoreInteger();
    EXPECT_EQ(console(), "<color=#ffff00ff>You are not logged in, please login first</color>\n");
    tester->Login();
    ASSERT_TRUE(RunUntil([&] { return social->IsLoggedIn(k_eGooglePlayGameServices); }));

    enter("00:01:30.25");
    tester->ReportScoreElapsedTimeToHundredthOfSecond();
    // The text is hours, minutes, seconds and hundredths: 1 minute and 30.25 seconds are 60000 +
    // 30250 = 90250.
    EXPECT_EQ(social->AppOf(k_eGooglePlayGameServices)->Scores["board-1"], 90250) << "in milliseconds";
    console();

    // One field carries both values, the achievement's name and its percentage, parted by a space.
    enter("drift 50");
    tester->ReportAchievementPercentage();
    EXPECT_NE(console().find("achievement: drift, percentage: 50, provider"), std::string::npos);
    enter("drift");
    const CaughtLog log;
    // Without a number after the name the report throws, yet the console still tells the user to
    // check the format.
    EXPECT_THROW(tester->ReportAchievementPercentage(), RangeError);
    EXPECT_NE(console().find("Please check the format"), std::string::npos);

    const Ref<SocialApp> nextStart = Node::Make("Next start")->Add<SocialApp>();
    nextStart->RestoreAccount(NameOf(k_eGooglePlayGameServices));
    EXPECT_FALSE(nextStart->Account) << "the game couldn't log in with it";
}

}  // namespace
}  // namespace torvex::game
