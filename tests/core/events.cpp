#include "core/events/event_subscriber_disposable.h"
#include "engine/app/main_thread.h"
#include "engine/engine.h"
#include "engine/object/life.h"

namespace torvex {
namespace {

std::string g_heard;

void Hear(const std::string& word) { g_heard += (g_heard.empty() ? "" : " ") + word; }
std::string Heard() { return std::exchange(g_heard, ""); }
auto Say(std::string word) {
    return [word] { Hear(word); };
}

std::vector<std::string> g_lines;

// Catches the log instead of showing it.
class Events : public testing::Test {
protected:
    void SetUp() override {
        Heard();
        g_lines.clear();
        Debug::RemoveListener(&Debug::WriteToConsole);
        Debug::AddListener(&Catch);
    }
    void TearDown() override {
        Debug::RemoveListener(&Catch);
        Debug::AddListener(&Debug::WriteToConsole);
    }
    static void Catch(Severity, const Object*, std::span<const std::string> lines) {
        g_lines.insert(g_lines.end(), lines.begin(), lines.end());
    }
    EventRouter router;
};

constexpr auto kStarted = GameEventCode::Race_Started;

TEST_F(Events, ReachTheCodeThenItsEnumerationThenEverybody) {
    const auto all = router.Subscribe(Say("all"));
    const auto type = router.Subscribe<GameEventCode>([](const EventCode& code) { Hear(code.ToString()); });
    const auto value = router.Subscribe(
        [](const EventCode& code, const Value& payload) {
            Hear(std::to_string(payload.As<int>()) + (code == kStarted ? "!" : "?"));
        },
        std::vector<EventCode>{kStarted, GameEventCode::Race_Quit});
    const auto text =
        router.SubscribeToStrings([](const std::string& name) { Hear(name); }, {"hello", "bye"});

    router.RouteEvent(kStarted, 7);
    EXPECT_EQ(Heard(), "7! GameEventCode.Race_Started all");
    router.RouteEvent(GameEventCode::Save_Reset);
    EXPECT_EQ(Heard(), "GameEventCode.Save_Reset all");
    router.RouteEvent(VantorUIEventCode::GoToScreen);  // the same number
    EXPECT_EQ(Heard(), "all");
    router.RouteEvent("hello");
    EXPECT_EQ(Heard(), "hello all");
}

TEST_F(Events, CarryListsOfValues) {
    const auto token = router.Subscribe([](const Value& payload) {
        const auto values = payload.As<List<Value>>();
        Hear(NameOf(values[0].As<Topic>()) + " " + values[1].As<std::string>());
    });
    router.RouteEvent(VantorUIEventCode::GoToScreen, List<Value>{Topic::UI, "garage"});
    EXPECT_EQ(Heard(), "UI garage");
}

TEST_F(Events, AFailingHandlerStopsNobody) {
    const std::vector<EventCode> codes{kStarted};
    const auto a = router.Subscribe([](const Value& payload) { Hear(payload.As<std::string>()); }, codes);
    const auto b = router.Subscribe(Say("b"), codes);
    router.RouteEvent(kStarted, 5);
    EXPECT_EQ(Heard(), "b");
    ASSERT_EQ(g_lines.size(), 2u);
    EXPECT_TRUE(g_lines[0].ends_with("Got exception while a function handled GameEventCode.Race_Started:"));
    EXPECT_NE(g_lines[1].find("PayloadError: expected"), std::string::npos);
}

struct Listener {
    void Quiet() { Hear(name); }
    std::string name;
};

TEST_F(Events, ChangesDuringAnEvent) {
    const std::vector<EventCode> codes{kStarted};
    Listener b{"b"};
    RouterSubscription late;
    const EventHandler removed(&b, &Listener::Quiet);
    static const EventHandler isStatic([] { Hear("static"); });

    const auto a = router.Subscribe(
        [&] {
            Hear("a");
            router.RemoveHandlerForValues(codes, removed);
            router.RemoveHandlerForValues(codes, isStatic);
            late = router.Subscribe(Say("late"), codes);
            router.RouteEvent(GameEventCode::Save_Reset);
        },
        codes);
    router.AddHandlerForValues(codes, isStatic);
    router.AddHandlerForValues(codes, removed);
    const auto inner = router.Subscribe(Say("inner"), {GameEventCode::Save_Reset});
    router.RouteEvent(kStarted);
    // Nobody knows whether b still exists, so it is left out at once.
    EXPECT_EQ(Heard(), "a inner static");
    late.Dispose();
    late.Dispose();
    router.RouteEvent(kStarted);
    EXPECT_EQ(Heard(), "a inner");
}

TEST_F(Events, EqualHandlersLeaveOneByOne) {
    const std::vector<EventCode> codes{kStarted, kStarted};
    Listener twice{"x"};
    router.AddHandlerForValues(codes, EventHandler(&twice, &Listener::Quiet));
    router.RouteEvent(kStarted);
    EXPECT_EQ(Heard(), "x x");
    router.RemoveHandlerForValues(std::vector<EventCode>{kStarted}, EventHandler(&twice, &Listener::Quiet));
    router.RouteEvent(kStarted);
    EXPECT_EQ(Heard(), "x");
}

}  // namespace

class Ear : public EventSubscriber {
    REGISTERED(Ear)
public:
    void Subscribe() override {
        SubscribeTo(GameEventCode::Race_Started, &Ear::OnStarted);
        SubscribeTo(GameEventCode::Race_Quit,
                    [this](const Value& payload) { payload.As<Ref<Ear>>()->OnStarted(); });
        SubscribeTo(GameEventCode::Race_Finished, &Ear::OnFinished);
    }
    void OnStarted() { Hear("ear"); }
    void OnFinished(const EventCode&, const Value&) {
        Hear("kills");
        if (m_other) DestroyNow(m_other);
    }
    Ref<Ear> m_other;
};
DESCRIBE(Ear, EventSubscriber) {}

namespace {

class PlainEar : public EventSubscriberDisposable {
public:
    explicit PlainEar(std::unique_ptr<PlainEar>* other) : m_other(other) {}
    void Subscribe() override { SubscribeTo(GameEventCode::Race_Started, &PlainEar::OnStarted); }
    void OnStarted() {
        Hear("plain");
        if (m_other) m_other->reset();
    }
    std::unique_ptr<PlainEar>* m_other;
};

TEST_F(Events, TheDeadHearNothing) {
    const Ref<Ear> one = Node::Make("One")->Add<Ear>(), two = Node::Make("Two")->Add<Ear>();
    EventRouter::Route(GameEventCode::Race_Started);
    EventRouter::Route(GameEventCode::Race_Quit, one);
    EXPECT_EQ(Heard(), "ear ear ear ear");
    one->m_other = two;
    EventRouter::Route(GameEventCode::Race_Finished);
    EXPECT_EQ(Heard(), "kills");
    DestroyNow(one->GetNode());
    Life::EndFrame();
    EventRouter::Route(GameEventCode::Race_Started);
    EXPECT_EQ(Heard(), "");

    std::unique_ptr<PlainEar> victim;
    const auto killer = MakeSubscriber<PlainEar>(&victim);
    victim = MakeSubscriber<PlainEar>(nullptr);
    EventRouter::Route(GameEventCode::Race_Started);
    EXPECT_EQ(Heard(), "plain");
}

TEST_F(Events, CodesHaveTheirNumbers) {
    EXPECT_EQ(DescribeEnum(GameEventCode{}).Members().size(), 181u);
    EXPECT_EQ(static_cast<int>(GameEventCode::MoreGamesPanelOpened), 179);
    EXPECT_EQ(static_cast<int>(GameUIEventCode::CarModelNamesApplied), 70);
    EXPECT_EQ(static_cast<int>(VantorUIEventCode::DestroyAllScreensWithoutPrewarm), 38);
    EXPECT_EQ(static_cast<int>(ClubEventCode::Club_MemberDemoted), 40);
    EXPECT_EQ(static_cast<int>(GameEventCode::UserCar_CarAdded), 77);
    EXPECT_EQ(static_cast<int>(GameEventCode::Boot_SceneReady), 165);
}

// ---------------------------------------------------------------- the log

TEST_F(Events, LinesTellFrameSeverityAndTopic) {
    const std::string frame = "f" + std::to_string(Clock::Frame());
    Debug::Log(Topic::UI, "off");
    Debug::LogWarning(Topic::UI, "{0}\nb\n", "a");
    Debug::Log("{0}");
    LogError("from below {");
    LogTopics::Enable(Topic::UI);
    Debug::Log(Topic::UI, "on");
    LogTopics::Disable(Topic::UI);
    const std::vector<std::string> expected{
        "[" + frame + ":W::UI| a",  "|" + frame + ":W::UI| b",           "|" + frame + ":W::UI] ",
        "[" + frame + ":i::_] {0}", "[" + frame + ":E::_] from below {", "[" + frame + ":i::UI] on"};
    EXPECT_EQ(g_lines, expected);

    g_lines.clear();
    const Ref<Node> node = Node::Make("Car");
    Debug::LogWarning({Topic::Cars, node.Get()}, "{0} has none", node);
    Debug::LogError(node.Get(), "no place");
    EXPECT_EQ(g_lines,
              (std::vector{"[" + frame + ":W::Cars] /Car has none", "[" + frame + ":E::_] no place"}));
    DestroyNow(node);

    g_lines.clear();
    Workers::Run([] { Debug::LogError("away"); });
    Workers::Finish();
    ASSERT_EQ(g_lines.size(), 1u);
    EXPECT_TRUE(g_lines[0].starts_with("[t")) << g_lines[0];
}

TEST_F(Events, ReportsOfExceptionsBeginWithTheInnermost) {
    try {
        try {
            throw RangeError("first\nsecond");
        } catch (...) {
            std::throw_with_nested(ContentError("outer"));
        }
    } catch (const std::exception& error) {
        EXPECT_EQ(Debug::FormatException(error, "while loading cars"),
                  "Got exception while loading cars:\n   RangeError: first\n   second\nWrapped by:\n   "
                  "ContentError: outer");
    }
    if constexpr (Debug::isDebugBuild) {
        EXPECT_THROW(Debug::Assert(false, "oops!"), AssertionFailed);
    }
}

// ---------------------------------------------------------------- benchmarks

TEST(Benchmark, EventsAndDroppedLines) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    EventRouter router;
    int calls = 0;
    std::vector<RouterSubscription> subscriptions;
    for (int i = 0; i < 10; ++i)
        subscriptions.push_back(router.Subscribe([&calls] { ++calls; }, std::vector<EventCode>{kStarted}));
    constexpr int kRounds = 100'000;
    const Stopwatch events;
    for (int i = 0; i < kRounds; ++i) router.RouteEvent(kStarted);
    std::printf("one event to ten handlers: %.0f ns\n", events.Seconds() * 1e9 / kRounds);
    const Stopwatch lines;
    for (int i = 0; i < kRounds; ++i) Debug::Log(Topic::Cars, "{0} of {1}", i, calls);
    std::printf("one dropped line: %.1f ns\n", lines.Seconds() * 1e9 / kRounds);
    EXPECT_EQ(calls, kRounds * 10);
}

}  // namespace
}  // namespace torvex
