/*
 * Exercises event routing, the payloads and subscribers around it, the log with its exception and
 * crash reports, and the topics and settings that outlive a run. Handlers append words to one
 * global string, and Heard hands it over and empties it, so a check compares the order of calls
 * and also prepares the next step. Log lines arrive in the list of CaughtLog. Each fixture has its
 * own router, but the static Route, the topics and the settings store are shared, so tests that
 * change topics or the store set them back.
 */
#include <csignal>
#include <filesystem>
#include <thread>

#include "caught_log.h"
#include "core/enum_utils.h"
#include "core/events/event_payload.h"
#include "core/events/event_subscriber_disposable.h"
#include "core/events/game_event_codes.h"
#include "core/list.h"
#include "engine/app/main_thread.h"
#include "engine/engine.h"
#include "engine/object/lifecycle.h"
#include "engine/store/preferences.h"

namespace torvex {
namespace {

std::string g_heard;

void Hear(const std::string& word) { g_heard += (g_heard.empty() ? "" : " ") + word; }
std::string Heard() { return std::exchange(g_heard, ""); }
// The handler keeps its own copy of the word, so it may outlive the caller's string.
auto Say(std::string word) {
    return [word] { Hear(word); };
}

std::vector<std::string>& g_lines = CaughtLog::lines;

class Events : public testing::Test {
protected:
    // Drops words that an earlier test left unread.
    void SetUp() override { Heard(); }
    CaughtLog log;
    EventRouter router;
};

constexpr auto kStarted = GameEventCode::Race_Started;

// The subscriptions are made from the widest to the narrowest but are heard the other way round,
// so it is the kind of subscription that decides and not its age.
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
    // The enumeration is part of a code's identity: equal numbers don't reach the handlers of
    // GameEventCode.
    router.RouteEvent(VantorUIEventCode::GoToScreen);  // the same number
    EXPECT_EQ(Heard(), "all");
    // A string is a code too. It reaches those who asked for this string and those who hear
    // everything, but no handler of an enumeration.
    router.RouteEvent("hello");
    EXPECT_EQ(Heard(), "hello all");
}

TEST_F(Events, CarryListsOfValues) {
    const auto token = router.Subscribe([](const Value& payload) {
        const auto values = payload.As<List<Value>>();
        Hear(NameOf(values[0].As<Topic>()) + " " + values[1].As<std::string>());
    });
    // The enumerator and the literal are each wrapped in a Value; the literal is read back as
    // std::string.
    router.RouteEvent(VantorUIEventCode::GoToScreen, List<Value>{Topic::UI, "garage"});
    EXPECT_EQ(Heard(), "UI garage");
}

struct Parcel {
    std::string name;
    int32_t price = 1;
    Value sender;
    // The order here is the order in the payload's list, and the number of members is the length
    // that FromPayload asks for.
    static constexpr std::tuple kItems{&Parcel::name, &Parcel::price, &Parcel::sender};
};

TEST_F(Events, CarryRecordsAsLists) {
    struct Case {
        const char* name;
        Value payload;
        std::string read;  // name and price; "none" when it is ignored
        size_t complaints;
    };
    // An empty Value leaves the member's default without a word, so the price stays 1. A value of
    // the wrong type does the same but is logged. A list of two items for three members, or no
    // list at all, gives no record.
    const Case cases[] = {
        {"as it was packed", ToPayload(Parcel{"car", 5, Topic::UI}), "car 5", 0},
        {"nothing counts as absent", List<Value>{"car", Value(), Value()}, "car 1", 0},
        {"so does a wrong type, which is logged", List<Value>{"car", "5", Value()}, "car 1", 1},
        {"too short", List<Value>{"car", 5}, "none", 1},
        {"no list", 5, "none", 1},
        {"nothing", Value(), "none", 1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Emptied for each case, so the count below belongs to that case alone.
        g_lines.clear();
        const auto parcel = FromPayload<Parcel>(c.payload, "Postman");
        EXPECT_EQ(parcel ? parcel->name + " " + std::to_string(parcel->price) : "none", c.read);
        // Stops before g_lines[0] is read from an empty list.
        ASSERT_EQ(g_lines.size(), c.complaints);
        if (c.complaints > 0) EXPECT_NE(g_lines[0].find("Postman"), std::string::npos) << g_lines[0];
    }
}

TEST_F(Events, AFailingHandlerStopsNobody) {
    const std::vector<EventCode> codes{kStarted};
    // The payload is a number, so As<std::string> throws in the first handler. The router logs
    // this under the name of the code and goes on to the second.
    const auto a = router.Subscribe([](const Value& payload) { Hear(payload.As<std::string>()); }, codes);
    const auto b = router.Subscribe(Say("b"), codes);
    router.RouteEvent(kStarted, 5);
    EXPECT_EQ(Heard(), "b");
    ASSERT_GE(g_lines.size(), 2u);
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
    // Kept by name because the same handler is added below and removed from inside the event.
    const EventHandler removed(&b, &Listener::Quiet);
    // Bound to no object, unlike the one above, and this is why the two fare differently when they
    // are removed during an event.
    static const EventHandler isStatic([] { Hear("static"); });

    // Runs first and changes the list that is being walked. The nested event is finished before
    // the outer one goes on, so "inner" comes second. The handler without an object is still
    // called once after its removal, and the newly added one has to wait for the next event.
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
    // The first call takes the subscription out, or "late" would be heard in the next event. The
    // second must do no harm.
    late.Dispose();
    late.Dispose();
    // The first handler subscribes "late" once more and removes handlers that are already gone.
    // Neither adds a word to this event.
    router.RouteEvent(kStarted);
    EXPECT_EQ(Heard(), "a inner");
}

TEST_F(Events, EqualHandlersLeaveOneByOne) {
    // The code is named twice, so the handler is added twice and called twice. A removal that
    // names the code once takes out one of them.
    const std::vector<EventCode> codes{kStarted, kStarted};
    Listener twice{"x"};
    router.AddHandlerForValues(codes, EventHandler(&twice, &Listener::Quiet));
    router.RouteEvent(kStarted);
    EXPECT_EQ(Heard(), "x x");
    // This is a new EventHandler, not the one that was added: equality goes by the object and the
    // method.
    router.RemoveHandlerForValues(std::vector<EventCode>{kStarted}, EventHandler(&twice, &Listener::Quiet));
    router.RouteEvent(kStarted);
    EXPECT_EQ(Heard(), "x");
}

}  // namespace

// A component that listens on the shared router. With m_other set, its last handler destroys
// another listener while the event is still on its way.
class Ear : public EventSubscriber {
    REGISTERED(Ear)
public:
    void Subscribe() override {
        SubscribeTo(GameEventCode::Race_Started, &Ear::OnStarted);
        // The payload names the listener to call, so every subscribed Ear calls the same one.
        SubscribeTo(GameEventCode::Race_Quit,
                    [](const Value& payload) { payload.As<Ref<Ear>>()->OnStarted(); });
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
    // Points to the owner of another listener, so that resetting it destroys that listener in the
    // middle of an event. Null destroys nobody.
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
    // Two from the start, which both hear, and two more because both handlers of Race_Quit call
    // the first Ear.
    EXPECT_EQ(Heard(), "ear ear ear ear");
    one->m_other = two;
    // The first one destroys the second before its turn. Had the second still heard the event, it
    // would have said "kills" as well.
    EventRouter::Route(GameEventCode::Race_Finished);
    EXPECT_EQ(Heard(), "kills");
    DestroyNow(one->GetNode());
    Lifecycle::EndFrame();
    EventRouter::Route(GameEventCode::Race_Started);
    EXPECT_EQ(Heard(), "");

    // Declared before the killer, which keeps a pointer to this variable and so must be destroyed
    // first. The killer is also the first to subscribe, so it hears the event while the victim
    // still waits for its turn.
    std::unique_ptr<PlainEar> victim;
    const auto killer = MakeSubscriber<PlainEar>(&victim);
    victim = MakeSubscriber<PlainEar>(nullptr);
    EventRouter::Route(GameEventCode::Race_Started);
    EXPECT_EQ(Heard(), "plain");
}

// New ones go to the end.
TEST_F(Events, CodesKeepTheirNumbers) {
    // A code inserted before one of these shifts its number and fails here. One added after the
    // last of them in its enumeration goes unnoticed.
    const auto has = [](auto code, int number) { EXPECT_EQ(static_cast<int>(code), number) << NameOf(code); };
    has(GameEventCode::UserCar_CarAdded, 77);
    has(GameEventCode::Boot_SceneReady, 165);
    has(GameEventCode::MoreGamesPanelOpened, 179);
    has(GameUIEventCode::CarModelNamesApplied, 70);
    has(VantorUIEventCode::DestroyAllScreensWithoutPrewarm, 38);
    has(VantorAudioEventCode::StopOneShotSound, 1);
    has(TestRaceUIEventCode::ConfigureGhostCar, 13);
    has(TXBattlePassEventCode::ClaimPrizesReceived, 0);
    has(BattlePassEventCode::Network_ReceivedClaimPrizes, 6);
    has(SocketEventCode::Network_RequestMissingMessage, 2);
    has(ClubEventCode::Club_MemberDemoted, 40);
    has(ClubReportingEventCode::Player_Reported, 1);
    has(ClubSeasonLeaderboardEventCode::Club_SeasonClaimReward, 9);
}

// ---------------------------------------------------------------- the log

TEST_F(Events, LinesTellFrameSeverityAndTopic) {
    // Lines carry the frame in which they were written, so the expected texts are built from the
    // current one.
    const std::string frame = "f" + std::to_string(Clock::Frame());
    // Topic UI is off at this point. That silences Log but not the warning that follows.
    Debug::Log(Topic::UI, "off");
    // The text ends in a line break, so it makes three lines, the last of them empty. Only the
    // first opens with "[" and only the last closes with "]", which shows where a message begins
    // and ends.
    Debug::LogWarning(Topic::UI, "{0}\nb\n", "a");
    // Without values a text isn't filled, so braces pass through as they are, even the single one
    // in the next line.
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
    // The node passed beside the topic adds nothing to the line; the path comes from the node
    // given as a value.
    Debug::LogWarning({Topic::Cars, node.Get()}, "{0} has none", node);
    Debug::LogError(node.Get(), "no place");
    EXPECT_EQ(g_lines,
              (std::vector{"[" + frame + ":W::Cars] /Car has none", "[" + frame + ":E::_] no place"}));
    DestroyNow(node);

    g_lines.clear();
    // Off the main thread the prefix starts with t, not with f and a frame.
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
        const std::string report = Debug::FormatException(error, "while loading cars");
        std::vector<std::string> shown;  // without the calls that led to the test
        // The calls depend on who started the test, so only those in this file are kept, cut to
        // the 21 characters of its path. That drops the line numbers, which change with every edit
        // above.
        for (const std::string& line : SplitLines(report)) {
            const bool isCall = line.find(" (at ") != line.npos;
            const size_t file = line.find("tests/core/events.cpp");
            if (!isCall || file != line.npos) shown.push_back(isCall ? line.substr(file, 21) : line);
        }
        EXPECT_EQ(Join(shown, "|"),
                  "Got exception while loading cars:|   RangeError: first|   "
                  "second|At:|tests/core/events.cpp|Wrapped "
                  "by:|   ContentError: outer|At:|tests/core/events.cpp")
            << report;
    }
    // An exception that isn't one of the engine's own has no calls to show, so the "At:" part is
    // missing.
    EXPECT_EQ(Debug::FormatException(std::logic_error("plain")), "Got exception:\n   logic_error: plain");
}

TEST_F(Events, AnExceptionNamesTheGamesOwnCalls) {
#if __has_feature(address_sanitizer)
    GTEST_SKIP() << "The sanitizer adds a call of its own.";
#endif
    // Going through std::function puts calls of the standard library on the stack, and these must
    // not appear in the report.
    const std::function<void()> fail = [] { throw RangeError("42 wheels"); };
    try {
        fail();
        ADD_FAILURE();
    } catch (const std::exception& error) {
        const std::string calls = Callstack::MungeExceptionString(error, "");
        EXPECT_EQ(calls.find("Error"), calls.npos) << calls;  // the making of the exception
        EXPECT_EQ(calls.find("_Function_handler"), calls.npos) << calls;

        // Outside debug builds the calls are raw addresses. The flag is global; EXPECT goes on
        // after a failure, so it is still set back.
        Debug::isDebugBuild = false;
        EXPECT_TRUE(Callstack::MungeExceptionString(error).starts_with("   0x"));
        Debug::isDebugBuild = true;
    }
}

TEST(EventsDeathTest, UnhandledExceptionsAreToldBeforeTheEnd) {
    // An exception that leaves a thread's function ends the process, and EXPECT_DEATH runs this in
    // a child process. The handler installed here therefore doesn't stay for the other tests.
    const auto fail = [] {
        Debug::LogUnhandledExceptions();
        std::thread([] { throw RangeError("gone"); }).join();
    };
    EXPECT_DEATH(fail(), "from thread .* which wasn't handled .IsTerminating = True.:\n.*RangeError: gone");
}

// Recurses until the stack is used up. The volatile array takes at least 1000 bytes per call, and
// adding to the result after the call keeps it from becoming a loop. Depth grows from 1, so the
// stack ends long before it could turn negative.
int Sink(int depth) {
    volatile char room[1000];
    room[0] = static_cast<char>(depth);
    return depth < 0 ? 0 : Sink(depth + 1) + room[0];
}

TEST(EventsDeathTest, ACrashTellsWhereItHappened) {
#if __has_feature(address_sanitizer)
    GTEST_SKIP() << "The sanitizer reports crashes in its own way.";
#endif
    struct Case {
        const char* name;
        void (*crash)();
        const char* report;
    };
    // The second case needs the standard library's assertions to be switched on, as they are what
    // aborts on the bad index. In the third no stack is left, so the report can only be written
    // from a separate one.
    const Case cases[] = {{"nothing there", [] { raise(SIGSEGV); }, "Segmentation fault\n.*events.cpp"},
                          {"an assertion", [] { std::vector<int>()[1] = 1; }, "Aborted\n.*events.cpp"},
                          {"no end", [] { Sink(1); }, "Segmentation fault\n.*Sink.*events.cpp"}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_DEATH(c.crash(), c.report);
    }
}

TEST_F(Events, CallstacksAreMadeShort) {
    struct Case {
        const char* text;
        std::vector<std::string> expected;
    };
    // Parameter names, offsets and the path before src/ are dropped, but a line number of 0 stays.
    // Where Java calls and the program's own follow each other, a heading marks each part.
    const Case cases[] = {
        {"at Foo.Load (int slot, string name) [0x00012] in /home/me/racing/src/game/foo.cpp:42",
         {"Foo.Load(int, string) (at src/game/foo.cpp:42)"}},
        {"at Foo.Load ()", {"Foo.Load()"}},
        {"  at Foo.Load () [0x0] in X.cpp:0", {"Foo.Load() (at X.cpp:0)"}},
        {"at (wrapper managed-to-native) Foo.Bar (.Object)", {"Foo.Bar(Object)"}},
        {"java.lang.IllegalStateException: boom\n\tat com.example.Foo.bar(Foo.java:10)\n  at Foo.Load ()",
         {"[Java]", "java.lang.IllegalStateException: boom", "  at com.example.Foo.bar(Foo.java:10)", "[C++]",
          "Foo.Load()"}},
    };
    for (const Case& c : cases) EXPECT_EQ(Callstack::FromException(c.text), c.expected);
    // As many calls go from the end as the number says: three less two leaves A, and one less one
    // leaves none.
    EXPECT_EQ(Callstack::FromException("at A ()\nat B ()\nat C ()", 2), std::vector<std::string>{"A()"});
    EXPECT_TRUE(Callstack::FromException("at A ()", 1).empty());
    // The well-formed texts above logged nothing, so the first line below is the complaint about
    // "nonsense".
    EXPECT_TRUE(g_lines.empty());
    EXPECT_TRUE(Callstack::FromException("nonsense").empty());
    EXPECT_TRUE(g_lines[0].ends_with(":E::_] Malformed exception callstack line 0: \"nonsense\""));
}

TEST_F(Events, AssertionsTellWhatTheyGot) {
    EXPECT_NO_THROW(Debug::AssertEqual(2, 2, "number of wheels"));
    try {
        // The value that was got comes first and the expected one second, as the message shows.
        Debug::AssertEqual(std::string("a"), "b", "name");
        ADD_FAILURE();
    } catch (const AssertionFailed& error) {
        EXPECT_STREQ(error.what(), "Bad name - expected \"b\", got \"a\"");
    }
    EXPECT_THROW(Debug::AssertNotEqual(4, 4, "number of wheels"), AssertionFailed);
}

// ---------------------------------------------------------------- topics

TEST_F(Events, TopicsAreKeptForTheNextStart) {
    const std::string file = testing::TempDir() + "settings.json";
    std::filesystem::remove(file);
    // Static, so the lambda below can read it without a capture, and changes made later are seen
    // by the next Load.
    static std::vector<std::string> list;
    list = {"Cars", "_", "Nonsense"};
    LogTopics::SetLists([](const std::string&) { return std::optional(list); });
    // Plays the start of the program. The overrides are laid over the loaded list, so Load has to
    // come first.
    const auto start = [&](Preferences& store) {
        LocalSettings::SetStore(&store);
        LogTopics::Load();
        LogTopics::ApplyOverrides(true);
        return LogTopics::AsString();
    };
    {
        Preferences store(file);
        EXPECT_EQ(start(store), "_, Cars");
        EXPECT_TRUE(g_lines[0].ends_with("Ignoring unrecognised debug topic \"Nonsense\""));
        LogTopics::Enable(Topic::UI);
        LogTopics::Disable(Topic::Cars);
        // This only puts the changes into the store; Save writes them to the file, which the
        // second store reads.
        LogTopics::SaveOverrides();
        store.Save();
    }
    Preferences store(file);
    // The list still says Cars. The remembered changes, UI on and Cars off, turn it into "_, UI".
    EXPECT_EQ(start(store), "_, UI");
    list = {"_", "UI"};  // the list has caught up: nothing is left to remember
    EXPECT_EQ(start(store), "_, UI");
    EXPECT_FALSE(LocalSettings("Topics").TryGetBool("UI"));
    {
        // Both topics are on inside this block. At its end each returns to what it was: Cars goes
        // off again, but UI stays on because it was on before.
        const TopicEnable cars(Topic::Cars), ui(Topic::UI);
        EXPECT_TRUE(LogTopics::Enabled(Topic::Cars));
    }
    EXPECT_EQ(LogTopics::AsString(), "_, UI");

    // Without a source of lists Load reports false and leaves only the topic "_".
    LogTopics::SetLists(nullptr);
    EXPECT_FALSE(LogTopics::Load());
    EXPECT_EQ(LogTopics::AsString(), "_");
    // The store is a local variable, so the global pointer to it must go before it does.
    LocalSettings::SetStore(nullptr);
}

TEST_F(Events, SettingsComeBackAsTheyWere) {
    const std::string file = testing::TempDir() + "settings.json";
    std::filesystem::remove(file);
    {
        Preferences store(file);
        LocalSettings::SetStore(&store);
        LocalSettings settings("DebugPanel", "Options");
        settings.SetFloat("Width", 0.1f);
        // A whole number must still be readable as a float after its way through the file.
        settings.SetFloat("Height", 2);
        settings.SetInt("Two", 2);
        settings.SetStringList("Pins", {"a", "b"}, ';');
        settings.SetStringList("None", {});
        settings.SetEnum("Topic", Topic::UI);
        settings.SetString("Gone", "x");
        settings.Delete("Gone");
        settings.Save();
    }
    Preferences store(file);
    LocalSettings::SetStore(&store);
    const LocalSettings settings("DebugPanel", "Options");
    EXPECT_EQ(settings.GetFloat("Width"), 0.1f);
    EXPECT_EQ(settings.GetFloat("Height"), 2);
    // Any type that fits may read an entry: the integer 2 counts as true.
    EXPECT_TRUE(settings.GetBool("Two"));
    EXPECT_EQ(settings.GetStringList("Pins", ';'), (std::vector<std::string>{"a", "b"}));
    // An empty list comes back as one empty string, so a reader can't tell the two apart.
    EXPECT_EQ(settings.GetStringList("None"), std::vector<std::string>{""});
    EXPECT_EQ(settings.GetEnum("Topic", Topic::_), Topic::UI);
    EXPECT_EQ(settings.GetString("Gone", "default"), "default");
    // The same key under another name is a separate entry.
    EXPECT_FALSE(LocalSettings("Other").TryGetInt("Two"));
    LocalSettings::SetStore(nullptr);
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
    // Topic Cars is off, so this measures what a log call costs when its line is thrown away.
    for (int i = 0; i < kRounds; ++i) Debug::Log(Topic::Cars, "{0} of {1}", i, calls);
    std::printf("one dropped line: %.1f ns\n", lines.Seconds() * 1e9 / kRounds);
    EXPECT_EQ(calls, kRounds * 10);
}

}  // namespace
}  // namespace torvex
